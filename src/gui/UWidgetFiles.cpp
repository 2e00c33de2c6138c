// Reading the widgets from their files. These look like those of a form designer: blocks that begin with
// "object Name: Class" and hold "key = value" lines. The widgets of a form stand between its own block and the block
// with its data, which comes last.
#include "foundation/UGuard.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFiles.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UScreenVariants.h"
#include "gui/UZekBars.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "gui/UZekTables.h"

#include <algorithm>

namespace {

constexpr std::string_view FormClass = "tmainform", FormDataClass = "tzekdxformdatad";

struct TWidgetClass {
    std::string_view Keyword, LogName;
    std::unique_ptr<TZekDxComponent> (*Make)();
};

template <class Widget>
std::unique_ptr<TZekDxComponent> Make() {
    return std::make_unique<Widget>();
}

constexpr TWidgetClass WidgetClasses[] = {
    {"tzekimaged", "ZEK IMAGE", Make<TZekImage>},
    {"tzeklabeld", "ZEK LABEL", Make<TZekLabel>},
    {"tzekbuttond", "ZEK BUTTON", Make<TZekGraphicButton>},
    {"tzekcomboboxd", "ZEK COMBOBOX", Make<TZekComboBox>},
    {"tzekgripbard", "ZEK GRIP BAR", Make<TZekGripBar>},
    {"tzekcheckboxd", "ZEK CHECKBOX", Make<TZekCheckBox>},
    {"tzekeditboxd", "ZEK EDIT BOX", Make<TZekEditBox>},
    {"tzekscrollbard", "ZEK SCROLL BAR", Make<TZekScrollBar>},
    {"tzekstringgridd", "ZEK STRING GRID", Make<TZekStringGrid>},
    {"tzekchartd", "ZEK CHART", Make<TZekChart>},
    {"tzekradiogroupd", "ZEK RADIO GROUP", Make<TZekRadioGroup>},
    {"tzektrackbard", "ZEK TRACK BAR", Make<TZekTrackBar>},
};

std::string Unquoted(std::string_view text) {
    for (const char quote : {'"', '\''})
        if (text.starts_with(quote)) return RemoveChar(text, quote);
    return std::string(text);
}

bool OpensBlock(std::string_view line) {
    return Contains(line, ':') && SameText(Trim(line.substr(0, 6)), "object");
}

} // namespace

class TWidgetFileReader {
public:
    explicit TWidgetFileReader(TZekDxComponentList& list) : List(list) {}

    bool DfmLoadFrontEnd(const std::string& path) {
        Path = path;
        Text = ReadLines(path).value_or(Lines());
        if (Text.empty()) {
            LogMsg({"TZekDxComponentList.dfmLoadFrontEnd", "Incorrect File:", path}, Error);
            return false;
        }
        for (std::string& line : Text) line = Trim(line);
        return Guarded("TZekDxComponentList.dfmLoadFrontEnd", false, [&] {
            for (Line = 0; Line < CountOf(Text);) {
                if (OpensBlock(Text[Line]))
                    ParseObject();
                else
                    ++Line;
            }
            return true;
        });
    }

    /// Single keys without a text are slips of a game's makers. Where many are, a part of the texts is gone.
    void CheckTexts() const {
        constexpr int mostSlips = 10; // percent
        const bool wereRead = !CurrentLocalFile.empty();
        if (!wereRead || TextsMissing * 100 <= TextsNamed * mostSlips) return;
        NoteLoss(Concat(ShownPath(CurrentLocalFile), " is damaged: it lacks ", TextsMissing, " texts of the windows."));
        LogMsg({"TZekDxComponentList.Create", DataFault()}, Critical);
    }

private:
    void ParseObject() {
        const std::string opening = Text[Line];
        const std::size_t colon = opening.find(':');
        const std::string keyword = LowerCase(Unquoted(Trim(std::string_view(opening).substr(colon + 1))));
        const auto* widgetClass = std::ranges::find(WidgetClasses, keyword, &TWidgetClass::Keyword);

        std::string_view logName;
        try {
            if (keyword.starts_with(FormClass)) {
                logName = "ZEK MAIN FORM";
                ReadForm();
            } else if (keyword == FormDataClass) {
                logName = "ZEK DX FORM DATA";
                ReadFormData();
            } else if (widgetClass != std::end(WidgetClasses)) {
                logName = widgetClass->LogName;
                ReadWidget(widgetClass->Make(), Trim(std::string_view(opening).substr(6, colon - 6)));
            } else {
                ++Line;
            }
        } catch (const std::exception& failure) {
            LogMsg({"TZekDxComponentList.ParseObject", "Exception caught:", failure.what(), Path, opening, logName},
                   Error);
        }
    }

    void ReadForm() {
        auto form = std::make_unique<TZekMainForm>();
        ReadBlock([&](std::string_view key, std::string_view value) { form->ReadKey(key, value); });
        Form = form.get();
        Orphans.clear();
        List.Items.push_back(std::move(form));
    }

    void ReadWidget(std::unique_ptr<TZekDxComponent> widget, std::string_view name) {
        widget->Name = name;
        ReadBlock([&](std::string_view key, std::string_view value) { widget->ReadKey(key, value); });
        widget->FinishReading();
        Orphans.push_back(widget.get());
        List.Items.push_back(std::move(widget));
    }

    void ReadFormData() {
        ReadBlock([&](std::string_view key, std::string_view value) {
            if (Form) Form->ReadDataKey(key, value);
        });
        if (!Form) return;
        if (Form->UID < 0) Form->UID = MakeSystemUID();
        if (WidgetHooks.BindFrontEndVariable) WidgetHooks.BindFrontEndVariable(Form->Name, Form->UID);
        for (TZekDxComponent* widget : Orphans) widget->SetOwner(*Form);
        Orphans.clear();
    }

    /// Leaves `Line` on the line that ends the block: the next one with a colon, wherever it stands in it.
    template <class TakeKey>
    void ReadBlock(TakeKey&& take) {
        for (++Line; Line < CountOf(Text) && !Contains(Text[Line], ':'); ++Line) {
            const std::string_view line = Text[Line];
            const std::size_t equals = line.find('=');
            if (equals == line.npos) continue;
            const std::string key = LowerCase(Trim(line.substr(0, equals)));
            const std::string value = key == "items.strings" ? ReadItems() : Unquoted(Trim(line.substr(equals + 1)));
            CountText(value);
            take(key, value);
        }
    }

    void CountText(std::string_view value) {
        if (!value.starts_with('$')) return;
        ++TextsNamed;
        TextsMissing += GetLocalString(value) == value;
    }

    /// The lines up to the one with the closing bracket.
    std::string ReadItems() {
        Lines items;
        for (bool last = false; !last && Line + 1 < CountOf(Text);) {
            const std::string& line = Text[++Line];
            last = Contains(line, ')');
            items.push_back(RemoveChar(RemoveChar(line, '\''), ')'));
        }
        return Join(items, "\n");
    }

    TZekDxComponentList& List;
    std::string Path;
    Lines Text;
    int Line = 0, TextsNamed = 0, TextsMissing = 0;
    TZekMainForm* Form = nullptr;
    /// Widgets that wait for the data of their form.
    std::vector<TZekDxComponent*> Orphans;
};

void TZekDxComponentList::Load(std::string_view folder, int screenWidth) {
    Clear();
    const Lines files = FindFiles(Concat(folder, "\\*.dfm"), Recurse::Yes);
    int loaded = 0;
    const OnExit report([&] {
        LogMsg({"TZekDxComponentList.Create ", loaded, " frontend definitions loaded, from", files.size(),
                " frontend files."});
    });

    TWidgetFileReader reader(*this);
    for (const std::string& file : files) {
        if (IsScreenVariant(file)) continue;
        const std::string variant = VariantForScreen(file, screenWidth);
        reader.DfmLoadFrontEnd(FileExists(variant) ? variant : file);
        ++loaded;
    }
    reader.CheckTexts();
    SortByName();
}

void TZekDxComponentList::SortByName() {
    std::ranges::stable_sort(Items, [](const auto& a, const auto& b) { return CompareText(a->Name, b->Name) < 0; });
    for (const auto& item : Items) {
        ByName.emplace(item->Name, item.get());
        if (auto* form = dynamic_cast<TZekMainForm*>(item.get()))
            Forms.push_back(form);
        else if (item->Form)
            item->Form->AddWidget(*item);
    }
}
