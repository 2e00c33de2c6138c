// One window and its widgets, in the format that the game reads.
#include "makegame/forms/WidgetFile.h"

#include "makegame/Nearest.h"
#include "makegame/forms/Placement.h"

#include <algorithm>

namespace makegame {

namespace {

struct TState {
    std::string_view Name;
    int Number;
};
constexpr TState States[] = {
#define GAME_STATE(name, number) {#name, number},
#include "gui/GameStates.inc"
#undef GAME_STATE
};

constexpr std::string_view WordsOfTheScreen[] = {
#include "WordsOfTheScreen.inc"
};

bool IsWordOfTheScreen(std::string_view word) {
    return std::ranges::any_of(WordsOfTheScreen, [&](std::string_view known) {
        return known.size() == word.size() && UpperCased(known) == UpperCased(word);
    });
}

/// A window's UID is this and the number of its state, unless the source gives another.
constexpr int FirstWindowUID = 50100;

// Levels: below the first the map begins, and the last is the tooltip. A window uses those up to the next step.
constexpr int LowestLayer = 90, HighestLayer = 190, LayerStep = 5;

constexpr int ArrowSize = 16, ThumbLength = 48, KnobWidth = 12, CheckSize = 18;

class TWindowWriter {
public:
    TWindowWriter(const TNode& window, const TDesign& design, TGameFolder& game, TTakenNumbers& taken)
        : Design(design), Game(game), Taken(taken), Looks(game.Pictures), Window(BuildWindow(window, design)) {}

    TWindowFile Write() {
        if (!IsName(Window.Name)) throw TSlip(Window.Place, "expected \"== Name\"");
        const TPlacement placement(Window, Looks);
        Line("object " + Window.Name + ": TMainForm");
        WriteFormKeys();
        for (const TPlacedWidget& widget : placement.Widgets) Tolerating([&] { WriteWidget(widget); });
        WriteData(placement);
        Line("end");
        return {Window.Name, std::move(File)};
    }

private:
    // --- The file

    void Line(const std::string& text) { File += text + "\r\n"; }

    void Key(const std::string& key, const std::string& value) { Line(Indent + key + " = " + value); }
    void Key(const std::string& key, int value) { Key(key, std::to_string(value)); }
    void KeyUnless0(const std::string& key, int value) {
        if (value != 0) Key(key, value);
    }

    void TextKey(const std::string& key, const std::string& value, const TPlace& place) {
        if (value.find_first_of(":'\"") != std::string::npos)
            throw TSlip(place, "a text in a window cannot hold a colon or a quote; put it into data/strings/");
        CheckTexts(value, place);
        Key(key, "'" + value + "'");
    }
    void CheckTexts(const std::string& value, const TPlace& place) const {
        for (const std::string& part : Split(value, '|'))
            if (part.starts_with('$') && !Game.HasText(part.substr(1))) throw TSlip(place, "there is no text " + part);
    }
    /// The option of the widget, if it has it.
    void TextOption(const std::string& key, const TElement& element, const std::string& option) {
        if (element.Has(option)) TextKey(key, element.Text(option), element.Place);
    }
    void Switch(const std::string& key, const TElement& element, const std::string& option) {
        if (element.Has(option)) Key(key, "True");
    }
    void Choice(const std::string& key, const TElement& element, const std::string& option,
                std::initializer_list<std::pair<std::string_view, std::string_view>> choices) {
        if (!element.Has(option)) return;
        const std::string value = element.Text(option);
        for (const auto& [word, name] : choices) {
            if (word != value) continue;
            if (!name.empty()) Key(key, std::string(name));
            return;
        }
        std::string words;
        for (const auto& [word, name] : choices) words += (words.empty() ? "" : ", ") + std::string(word);
        throw TSlip(element.Place,
                    "\"" + value + "\" is no " + option + " of a " + element.Kind + "; it can be " + words);
    }
    void PictureKey(const std::string& key, const std::string& picture) { Key(key, "'" + picture + "'"); }

    void WriteFormKeys() {
        Indent = "  ";
        if (Window.Has("at")) {
            const std::vector<std::string> parts = Split(Window.Text("at"), ',');
            if (parts.size() != 2) throw TSlip(Window.Place, "expected \"at=x,y\"");
            Key("Left", ToNumber(parts[0], Window.Place));
            Key("Top", ToNumber(parts[1], Window.Place));
        }
        Key("Caption", "'" + Window.Name + "'");
        Key("ClientWidth", Window.Box.Width);
        Key("ClientHeight", Window.Box.Height);
    }

    void WriteWidget(const TPlacedWidget& widget) {
        struct TWriter {
            std::string_view Kind, Class;
            void (TWindowWriter::*Write)(const TElement&);
        };
        static constexpr TWriter writers[] = {
            {"label", "TZekLabelD", &TWindowWriter::WriteLabel},
            {"button", "TZekButtonD", &TWindowWriter::WriteButton},
            {"image", "TZekImageD", &TWindowWriter::WriteImage},
            {"check", "TZekCheckBoxD", &TWindowWriter::WriteCheck},
            {"radio", "TZekRadioGroupD", &TWindowWriter::WriteRadio},
            {"edit", "TZekEditBoxD", &TWindowWriter::WriteEdit},
            {"scroll", "TZekScrollBarD", &TWindowWriter::WriteScroll},
            {"track", "TZekTrackBarD", &TWindowWriter::WriteTrack},
            {"cells", "TZekStringGridD", &TWindowWriter::WriteCells},
            {"chart", "TZekChartD", &TWindowWriter::WriteChart},
            {"grip", "TZekGripBarD", &TWindowWriter::WriteGrip},
        };
        const TElement& element = *widget.Element;
        const TWriter& writer = *std::ranges::find(writers, element.Kind, &TWriter::Kind);

        Line("  object " + element.Name + ": " + std::string(writer.Class));
        Indent = "    ";
        Key("Left", widget.FromRight ? Window.Box.Width - widget.Box.Right() : widget.Box.X);
        Key("Top", widget.Box.Y);
        if (widget.FromRight) Key("ZekAnchors", "aaTopRight");
        (this->*writer.Write)(element);
        TextOption("Hint", element, "hint");
        WriteSlot(element);
        KeyUnless0("LevelOffset", widget.LevelOffset);
        Line("  end");
    }

    /// Some windows read a negative slot as a number of their own.
    void WriteSlot(const TElement& element) {
        const int slot = element.Number("slot");
        if (slot >= 2048) throw TSlip(element.Place, "slots go up to 2047");
        if (slot > 0) Taken.Slots.Add(std::to_string(slot), element.Place);
        KeyUnless0("DatasetIdx", slot);
    }

    void WriteSize(const TElement& element) {
        Key("Width", element.Box.Width);
        Key("Height", element.Box.Height);
    }

    /// Without a colour the game draws text that nobody sees.
    void WriteFont(const TElement& element) {
        for (const char* option : {"font", "color"})
            if (!element.Has(option)) throw TSlip(element.Place, element.Name + " needs a " + option);
        Key("FontID", Design.FontID(element.Text("font"), element.Place));
        Key("FontColor", "'" + Design.Color(element.Text("color"), element.Place) + "'");
    }

    void WriteAlignment(const std::string& across, const std::string& down, const TElement& element) {
        Choice(across, element, "align", {{"left", ""}, {"center", "taCenter"}, {"right", "taRightJustify"}});
        Choice(down, element, "valign", {{"top", ""}, {"center", "tlCenter"}, {"bottom", "tlBottom"}});
    }

    /// The game puts many names of labels together: "lb", "Enm" and "Name". What it doesn't know in this way may still
    /// be right, unless it is nearly the name of another.
    static void AskForMisspelt(const TElement& element) {
        if (element.Has("text") || element.Number("slot") != 0 || IsKnownToTheScreen(element.Name)) return;
        const std::string_view name = element.Name,
                               rest = name.substr(std::min(name.size(), name.find_first_not_of("lb_")));
        for (std::size_t end = 1; end <= rest.size(); ++end)
            if (IsWordOfTheScreen(rest.substr(0, end)) && (end == rest.size() || IsWordOfTheScreen(rest.substr(end))))
                return;
        std::vector<std::string_view> labels;
        std::ranges::copy_if(WordsOfTheScreen, std::back_inserter(labels),
                             [](std::string_view word) { return word.starts_with("lb"); });
        if (const std::string perhaps = Perhaps(element.Name, labels); !perhaps.empty())
            Ask(element.Place, "is " + element.Name + " meant?" + perhaps);
    }

    void WriteLabel(const TElement& element) {
        AskForMisspelt(element);
        WriteSize(element);
        WriteFont(element);
        WriteAlignment("Alignment", "Layout", element);
        Switch("MultiLines", element, "lines");
        Switch("AdvText", element, "rich");
        Switch("Shadow", element, "shadow");
        Switch("Emboss", element, "emboss");
        TextOption("Caption", element, "text");
    }

    /// The heads of a table need no code of their own.
    void WriteButton(const TElement& element) {
        if (!element.Has("closes") && element.Number("slot") == 0 && !element.Name.starts_with("btnHead") &&
            !IsKnownToTheScreen(element.Name))
            TNotedSlips::Add({element.Place, "nothing happens on a click on " + element.Name +
                                                 ": the game knows no button of that name"});
        if (element.Has("picture"))
            PictureKey("DefaultImage", element.Text("picture"));
        else if (element.Has("paint"))
            WriteLooks(element);
        else
            WriteSize(element);
        TextOption("Caption", element, "text");
        WriteFont(element);
        if (element.Has("ticked")) Key("CaptionAlign", "taLeftJustify");
        Choice("CaptionAlign", element, "align",
               {{"center", ""}, {"left", "taLeftJustify"}, {"right", "taRightJustify"}});
        if (element.Has("closes")) Key("ModalResult", 2);
        Switch("TwoStates", element, "toggle");
        Switch("Checked", element, "checked");
    }

    void WriteLooks(const TElement& element) {
        const auto pictures = Looks.OrderStates(element);
        for (std::size_t i = 0; i < pictures.size(); ++i) PictureKey(PartLooks[i].first, pictures[i]);
    }

    void WriteImage(const TElement& element) {
        if (element.Has("picture"))
            PictureKey("Image", element.Text("picture"));
        else if (element.Has("paint"))
            PictureKey("Image", Looks.Order(element, "", {}));
        WriteSize(element);
        if (element.Has("color")) Key("Color", "'" + Design.Color(element.Text("color"), element.Place) + "'");
        if (element.Has("fixed")) Key("CannotMove", 1);
        Choice("Mirror", element, "facing", {{"left", "1"}, {"right", ""}});
    }

    void WriteCheckImages(const TElement& element, const std::string& prefix) {
        const std::string off = Looks.OrderPart(element, "check", CheckSize, CheckSize, {"off"});
        PictureKey(prefix + "DefaultImg", off);
        PictureKey(prefix + "CheckedImg", Looks.OrderPart(element, "check", CheckSize, CheckSize, {"on"}));
        PictureKey(prefix + "DisableImg", off);
    }

    void WriteCheck(const TElement& element) {
        WriteSize(element);
        WriteCheckImages(element, "CB");
        WriteFont(element);
        TextOption("Caption", element, "text");
    }

    void WriteRadio(const TElement& element) {
        WriteSize(element);
        WriteCheckImages(element, "RB");
        WriteFont(element);
        TextOption("Caption", element, "text");
        Key("Columns", element.Number("columns", 1));
        Switch("DisplayBox", element, "boxed");
        Key("ItemIndex", element.Number("selected", -1));
        if (!element.Has("items")) throw TSlip(element.Place, element.Name + " needs items=first|second");
        const std::vector<std::string> items = Split(element.Text("items"), '|');
        Line(Indent + "Items.Strings = (");
        for (const std::string& item : items) {
            if (item.find_first_of("')") != std::string::npos)
                throw TSlip(element.Place, "an item cannot hold \"'\" or \")\"");
            CheckTexts(item, element.Place);
            Line(Indent + "  '" + item + "'" + (&item == &items.back() ? ")" : ""));
        }
    }

    void WriteEdit(const TElement& element) {
        PictureKey("Image", Looks.Order(element, "", {}));
        WriteSize(element);
        WriteFont(element);
        if (element.Has("password")) Key("EditBoxType", "edtPassword");
        if (element.Has("email")) Key("EditBoxType", "edtEmail");
        Key("MaxLength", element.Number("max", 30));
        TextOption("Text", element, "text");
    }

    static constexpr std::pair<const char*, const char*> PartLooks[] = {
        {"DefaultImage", "off"}, {"OverImage", "over"}, {"DownImage", "down"}, {"DisaImage", "disabled"}};

    void WriteArrow(const TElement& element, const std::string& key, const std::string& direction) {
        for (const auto& [suffix, look] : PartLooks)
            PictureKey(key + suffix, Looks.OrderPart(element, "scroll", ArrowSize, ArrowSize, {direction, look}));
    }

    void WriteCursor(const TElement& element, int width, int height) {
        const std::string thumb = Looks.OrderPart(element, "thumb", width, height, {});
        for (const auto& [suffix, look] : PartLooks) PictureKey(std::string("Cursor") + suffix, thumb);
    }

    void WriteScroll(const TElement& element) {
        const bool isAcross = element.Has("across");
        WriteSize(element);
        Key("Kind", isAcross ? "sbHorizontal" : "sbVertical");
        PictureKey("ScrollBarBGImage", Looks.Order(element, "", {}));
        WriteArrow(element, "UpArrow", isAcross ? "left" : "up");
        WriteArrow(element, "DownArrow", isAcross ? "right" : "down");
        // The game shortens that of an upright bar to the part of the list that is seen.
        const int track = std::max(element.Box.Height - 2 * ArrowSize, ArrowSize);
        WriteCursor(element, isAcross ? ThumbLength : ArrowSize, isAcross ? ArrowSize : track);
    }

    void WriteTrack(const TElement& element) {
        WriteSize(element);
        PictureKey("TrackBarImage", Looks.Order(element, "", {}));
        WriteCursor(element, KnobWidth, element.Box.Height);
        const int least = element.Number("min"), most = element.Number("max", 100);
        if (most <= least) throw TSlip(element.Place, "max must be above min");
        Key("Min", least);
        Key("Max", most);
        Key("Frequency", element.Number("step", std::max(1, (most - least) / 10)));
        Key("PageSize", element.Number("page", 1));
        Key("LineSize", 0);
        Key("TickMarks", "tmBoth");
    }

    /// The rows are as high, and the columns as wide, as the pictures of the cells.
    void WriteCells(const TElement& element) {
        const int columns = element.Number("columns"), rows = element.Number("rows");
        if (columns < 1 || rows < 1) throw TSlip(element.Place, element.Name + " needs columns and rows");
        WriteSize(element);
        WriteFont(element);
        Key("Headers", element.Has("headless") ? "False" : "True");
        if (element.Has("down")) Key("FillsDown", "True");
        Key("ColCount", columns);
        Key("RowCount", rows);
        Key("DefaultColWidth", element.Box.Width / columns);
        Key("DefaultRowHeight", element.Box.Height / rows);
        Key("GridLineWidth", element.Number("lines"));
        WriteAlignment("CellAlign", "CellLayout", element);
        TextOption("Text", element, "text");
    }

    void WriteChart(const TElement& element) {
        WriteSize(element);
        if (element.Has("color")) Key("EdgeColor", "'" + Design.Color(element.Text("color"), element.Place) + "'");
        if (element.Has("pie")) Key("PieSize", element.Number("pie"));
        if (element.Has("bar")) Key("BarHeight", element.Number("bar"));
        if (!element.Has("font")) return;
        Key("FontID", Design.FontID(element.Text("font"), element.Place));
        Key("FontColor", "'" + Design.Color(element.Text("ink"), element.Place) + "'");
    }

    void WriteGrip(const TElement& element) { WriteSize(element); }

    // --- The data of the window, which the game wants after the widgets

    static std::string NearestState(const std::string& name) {
        std::vector<std::string_view> names;
        for (const TState& state : States) names.push_back(state.Name);
        return Perhaps(name, names);
    }

    const TState& FindState() const {
        const std::string& name = Window.Name;
        for (const std::string& state :
             {Window.Text("state"), "st" + name, "st" + name.substr(name.starts_with("GUI") ? 3 : 0)}) {
            const auto found = std::ranges::find(States, state, &TState::Name);
            if (found != std::end(States)) return *found;
            if (Window.Has("state")) throw TSlip(Window.Place, "there is no state " + state + NearestState(state));
        }
        throw TSlip(Window.Place, "no state is called like the window; say which with \"state=stName\"");
    }

    void WriteData(const TPlacement& placement) {
        const std::vector<std::string>& backs = placement.Backs;
        const TState& state = FindState();
        const int layer = Window.Number("layer", LowestLayer),
                  uid = Window.Number("uid", FirstWindowUID + state.Number);
        if (layer < LowestLayer || layer > HighestLayer || layer % LayerStep != 0)
            throw TSlip(Window.Place, "a layer is 90, 95 and so on to 190");
        Taken.UIDs.Add(std::to_string(uid), Window.Place);

        Line("  object Data: TZekDxFormDataD");
        Indent = "    ";
        if (backs.front() != NoPicture) PictureKey("BackImage", backs.front());
        if (backs.size() > 1)
            for (std::size_t i = 0; i < backs.size(); ++i) PictureKey("BG" + std::to_string(ScreenWidths[i]), backs[i]);
        Key("GameState", std::string(state.Name));
        WriteAnchor();
        Switch("Grows", Window, "grows");
        Key("Layer", layer);
        Key("UID", uid);
        if (Window.Has("linked")) Key("LinkedForms", "'" + Window.Text("linked") + "'");
        for (int i = 1; i <= StorageValues; ++i) {
            const char letter = static_cast<char>('A' + i - 1);
            const std::string key = "Z" + std::string(1, letter) + "_StorageVal" + std::to_string(i);
            if (const auto counts = placement.FitCounts.find(i); counts != placement.FitCounts.end())
                Key(key, "'" + counts->second + "'");
            else
                TextOption(key, Window, "store" + std::to_string(i));
        }
        Line("  end");
    }

    void WriteAnchor() {
        constexpr std::string_view anchors[] = {"TopLeft",     "TopCenter", "TopRight",   "CenterLeft", "CenterCenter",
                                                "CenterRight", "DownLeft",  "DownCenter", "DownRight"};
        const std::string anchor = Window.Text("anchor", "TopLeft");
        if (std::ranges::find(anchors, anchor) == std::end(anchors))
            throw TSlip(Window.Place, "there is no anchor " + anchor + "; try CenterCenter or DownRight");
        if (anchor != anchors[0]) Key("ZekAnchors", "aa" + anchor);
    }

    const TDesign& Design;
    TGameFolder& Game;
    TTakenNumbers& Taken;
    TLooks Looks;
    TElement Window;
    std::string File, Indent;
};

} // namespace

bool IsKnownToTheScreen(std::string_view name) {
    constexpr std::size_t shortestStart = 4;
    if (name.find_first_of("0123456789") != std::string_view::npos || IsWordOfTheScreen(name)) return true;
    for (std::size_t end = shortestStart; end < name.size(); ++end)
        if (IsWordOfTheScreen(name.substr(0, end)) && IsWordOfTheScreen(name.substr(end))) return true;
    return false;
}

TWindowFile WriteWidgetFile(const TNode& window, const TDesign& design, TGameFolder& game, TTakenNumbers& taken) {
    return TWindowWriter(window, design, game, taken).Write();
}

} // namespace makegame
