// Rows of options: a name, and a switch or a slider with up to five steps.
#include "windows/menus/UGUIMenuOptions.h"

#include "commands/UClickSounds.h"
#include "commands/program/UOptionTable.h"
#include "drawing/UPalette.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

/// Storage values of the form.
constexpr int TabsValue = 1, RowsValue = 2;

struct TSliderLook {
    std::string_view Picture;
    int Width;
};

/// By the number of steps, from three on. All are as long: each width is that of five steps.
constexpr TSliderLook Sliders[] = {{"SliderThree", 300}, {"SliderFour", 225}, {"SliderFive", 180}};
constexpr int SwitchWidth = 175, FewestSliderSteps = 3;

std::string JoinPictures(std::string_view name, int steps, std::string_view look) {
    std::string pictures;
    for (int step = 1; step <= steps; ++step)
        pictures += Concat(step > 1 ? "|" : "", "GameOptions_", name, "_", step, "_", look, ".png");
    return pictures;
}

/// The first step of a switch is "on".
void ShowSwitch(TZekRadioGroup& group, bool on) {
    group.IsSlider = false;
    const std::string active = Concat("GameOptions_Switch", on ? "Left" : "Right", "_Active.png");
    group.Width = SwitchWidth;
    group.SetItemImages("GameOptions_SwitchLeft_OFF.png|GameOptions_SwitchRight_OFF.png");
    group.SetItemDownImages(active + "|" + active);
    group.SetItemIndex(on ? 0 : 1);
}

void ShowSlider(TZekRadioGroup& group, int steps, int step) {
    const TSliderLook& look = Sliders[steps - FewestSliderSteps];
    group.IsSlider = true;
    group.Width = look.Width;
    group.SetItemImages(JoinPictures(look.Picture, steps, "OFF"));
    group.SetItemDownImages(JoinPictures(look.Picture, steps, "ON"));
    constexpr int none = -1; // a value that only a settings file can hold
    group.SetItemIndex(step >= 0 && step < steps ? step : none);
}

void ShowSteps(TZekRadioGroup& group, int steps) {
    for (int index = 0; auto* button = group.GetButton(index); ++index) button->Show(index < steps);
}

std::string TabPicture(int page, std::string_view look) {
    return Concat("GameOptionsCategory_", page, look, ".png");
}

} // namespace

void TGUIMenuOptions::Init() {
    for (int page = 0; page < Root->GetStorageInt(TabsValue); ++page)
        OnChoice(Concat("btnTab", page), [this, page] { Page = page; });
    for (int row = 0; row < Root->GetStorageInt(RowsValue); ++row)
        if (auto* group = Find<TZekRadioGroup>(Concat("rgOption", row)))
            OnClick(*group, [this, row, group] { Choose(row, group->GetItemIndex()); });
    OnClick("btnRestore", [this] { RestoreDefaults(); });
    SetText("lbUserPath", Concat(GetLocalString(UserPathMode ? "$strGUIMenuUserPath" : "$strGUIMenuSavePath"), " ",
                                 WholePath(UserPathMode ? UserFolder : SavesFolder)));
}

void TGUIMenuOptions::Fill() {
    for (int page = 0; page < Root->GetStorageInt(TabsValue); ++page) {
        auto* tab = Find<TZekGraphicButton>(Concat("btnTab", page));
        if (!tab) continue;
        // Many games have none of their own.
        tab->Show(page != static_cast<int>(OptionPage::Scripts) || !inoScriptOption.empty());
        tab->SetDefaultImage(TabPicture(page, page == Page ? "ON" : "OFF"));
        tab->SetOverImage(TabPicture(page, page == Page ? "ON" : "HL"));
        tab->SetDownImage(TabPicture(page, "ON"));
        tab->SetDisabledImage(TabPicture(page, "DIS"));
        tab->SetCaptionColor(page == Page ? InkColor : PanelTextColor);
    }
    const bool isOfScripts = Page == static_cast<int>(OptionPage::Scripts);
    SetText("lbTitle", GetLocalString(isOfScripts ? "strGUIMO_Tab4" : "strGUIMO_Title")); // whose events they are
    // Scripts have no defaults.
    if (auto* restore = Find<TZekGraphicButton>("btnRestore"))
        isOfScripts ? restore->ShowDisabled() : restore->ShowNormal();
    SpaceRows(isOfScripts ? CountOf(inoScriptOption) : CountOf(GetShownOptions(OptionPage(Page))));
    for (int row = 0; row < Root->GetStorageInt(RowsValue); ++row) ShowRow(row);
}

/// As wide apart as there is room for, and the window ends below them.
void TGUIMenuOptions::SpaceRows(int count) {
    constexpr int widest = 40;
    const auto* first = Find("lbOption0", Missing::Ignore);
    const auto* second = Find("lbOption1", Missing::Ignore);
    if (!first || !second) return;
    if (!RowHeight) RowHeight = second->Top - first->Top;
    const int rows = Root->GetStorageInt(RowsValue), height = *RowHeight * rows;
    const int step = std::clamp(height / std::max(count, 1), *RowHeight, widest);
    const int top = first->Top - FirstShift;
    FirstShift = (step - *RowHeight) / 2;
    // Its head and its tabs stay where they are.
    const int used = std::min(std::max(count, 1) * step, height), unused = height - used;
    Root->SetFold({top + used, unused});
    Root->OffsetY = -unused / 2;
    for (int row = 0; row < rows; ++row) {
        for (const char* family : {"lbOption", "rgOption", "lbState"})
            if (auto* widget = Find(Concat(family, row))) widget->Top = top + row * step + FirstShift;
        if (auto* hint = Find(Concat("lbHint", row), Missing::Ignore)) { // it may take two lines
            hint->Top = top + row * step;
            hint->Height = step - 1;
        }
        if (auto* rule = Find<TZekImage>(Concat("imgRule", row), Missing::Ignore)) {
            rule->Top = top + (row + 1) * step - 1;
            rule->Show(row + 1 < count);
        }
    }
}

void TGUIMenuOptions::ShowRow(int row) {
    auto* group = Find<TZekRadioGroup>(Concat("rgOption", row));
    if (!group) return;
    const std::string label = Concat("lbOption", row);
    ShowSteps(*group, 0);
    for (std::string_view family : {"lbOption", "lbState", "lbHint"}) SetText(Concat(family, row), "");
    const auto explain = [&](const std::string& hint) {
        group->SetHint(hint);
        SetText(Concat("lbHint", row), hint);
    };
    if (Page == static_cast<int>(OptionPage::Scripts)) {
        if (!IsIndexOf(row, inoScriptOption)) return;
        ShowSteps(*group, 2);
        ShowSwitch(*group, inoScriptOption[row]);
        SetText(Concat("lbState", row), NameOfSwitch(inoScriptOption[row]));
        SetText(label, GetLocalString(Concat("strScriptOption", row)));
        explain(GetLocalString(Concat("strScriptOptionHint", row)));
        return;
    }
    const std::vector<const TMenuOption*> options = GetShownOptions(OptionPage(Page));
    if (!IsIndexOf(row, options)) return;
    const TMenuOption& option = *options[row];
    ShowSteps(*group, option.Steps);
    if (option.Steps == 2)
        ShowSwitch(*group, option.GetStep() != 0);
    else
        ShowSlider(*group, option.Steps, option.GetStep());
    SetText(label, GetLocalString(option.Label));
    SetText(Concat("lbState", row), option.GetStepName());
    explain(option.GetHint());
}

void TGUIMenuOptions::Choose(int row, int item) {
    PlayTick();
    const std::vector<const TMenuOption*> options = GetShownOptions(OptionPage(Page));
    if (Page == static_cast<int>(OptionPage::Scripts)) {
        if (IsIndexOf(row, inoScriptOption)) inoScriptOption[row] = !inoScriptOption[row];
    } else if (IsIndexOf(row, options)) {
        const TMenuOption& option = *options[row];
        // A click anywhere on a switch turns it.
        option.SetStep(option.Steps == 2 ? option.GetStep() == 0 : item);
    }
    KeepOptions();
    Update();
}

void TGUIMenuOptions::RestoreDefaults() {
    RestoreOptions(OptionPage(Page));
    Update();
    KeepOptions();
}
