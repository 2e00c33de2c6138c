// The options of the classic interface, with a mark for each value, and the player's password.
#include "commands/UOptionTable.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UScreenTexts.h"
#include "platform/Passwords.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "settings/USettings.h"

namespace {

enum Place { TitlePlace = 0, FirstDecoration, SecondDecoration, ValueShift, PasswordPlace, RemarkShift, StepNameShift };
enum Picture { ChosenValue = 0, OtherValue, SecondPicture = 3, FirstPicture = 5, PasswordField };

void AddOption(const TPanelView& panel, int row, const TMenuOption& option) {
    const int valueStep = Media ? Media->GetImageWidth(panel.Def.GetStrParam(OtherValue)) + 1 : 0;
    const auto place = panel.Row(row);
    if (!place) return;
    // A file changed by hand can give a value that has no mark.
    const bool hasMark = !option.StepValues.empty() || (option.GetStep() >= 0 && option.GetStep() < option.Steps);
    if (!hasMark) option.Restore();
    const int uid = GetSlotUID(PanelSlot::OptionRow, row);
    panel.AddText(GetLocalString(option.Label), Font::Large, *place, InkColor);
    const auto addValue = [&](int step, bool chosen) {
        panel.AddPicture(panel.Def.GetStrParam(chosen ? ChosenValue : OtherValue),
                         *place + panel.Place(ValueShift) + TPoint{step * valueStep, 0}, uid);
    };
    constexpr int stepsOfSwitch = 2;
    if (option.Steps == stepsOfSwitch) {
        addValue(0, option.GetStep() != 0);
    } else {
        for (int step = 0; step < option.Steps; ++step) addValue(step, step == option.GetStep());
        if (panel.Place(StepNameShift) != TPoint{})
            panel.AddText(option.GetStepName(), Font::Large, *place + panel.Place(StepNameShift), InkColor);
    }
    // Some panels have room for the words. On others they are a hint.
    if (const TPoint remark = panel.Place(RemarkShift); remark != TPoint{})
        panel.AddText(option.GetHint(), Font::Note, *place + remark, InkTitleColor);
    else
        panel.AddHint(uid, {option.GetHint()});
}

// --- The password stays in memory as it is typed. The file gets its key, and that of the one before.

void TypePassword() {
    constexpr char backspace = 8;
    constexpr std::size_t longest = 30;
    const char key = std::exchange(GameStates.LastKey, '\0');
    const std::string file = JoinPath(SettingsFolder, "General.opt");
    const bool isStored = platform::IsPasswordKey(Password);
    std::string typed = isStored ? "" : Password;
    if (key == backspace && !Password.empty())
        typed = typed.substr(0, typed.empty() ? 0 : typed.size() - 1);
    else if (IsNameChar(key) && typed.size() < longest)
        typed += key;
    else
        return;
    if (isStored) TFileParser::WriteValue(file, "OldPassword", OldPassword = Password);
    Password = typed;
    TFileParser::WriteValue(file, "Password", typed.empty() ? "" : platform::MakePasswordKey(typed));
}

void AddPassword(const TPanelView& panel) {
    constexpr TPoint labelShift{0, -22}, textShift{12, 6};
    constexpr int framesPerBlink = 10, starsOfDigest = 8;
    TypePassword();
    const TPoint place = panel.Place(PasswordPlace);
    const bool isStored = platform::IsPasswordKey(Password);
    const bool caret = RenderInfos.FrameCounter % framesPerBlink == 0;
    panel.AddText(GetLocalString("strPasswordEdit"), Font::Large, place + labelShift, InkColor);
    panel.AddPicture(panel.Def.GetStrParam(PasswordField), place);
    panel.AddText(std::string(isStored ? starsOfDigest : Password.size(), '*') + (caret ? "_" : ""), Font::Large,
                  place + textShift, InkColor);
}

void AddTitle(const TPanelView& panel) {
    constexpr int titleOnPicture = 0;
    const std::string title = GetLocalString("$GeneralOptions");
    const TPoint place = panel.Place(TitlePlace);
    if (panel.Def.GetParam(titleOnPicture, false) > 0)
        panel.AddText(title, Font::Title, place, GiltColor, {.Shadow = true});
    else
        panel.AddText(title, Font::Heading, place, InkTitleColor);
}

void AddDecoration(const TPanelView& panel, int picture, int place) {
    if (const std::string name = panel.Def.GetStrParam(picture); name != NullText) panel.AddPicture(name, place);
}

} // namespace

void ExportOptions(TListThings& list) {
    if (!GameStates.IsInState(stOptions)) return;
    const auto panel = TPanelView::Find(list, "OPTIONS");
    if (!panel) return;
    if (panel->HasPlace(TitlePlace)) AddTitle(*panel);
    AddDecoration(*panel, FirstPicture, FirstDecoration);
    AddDecoration(*panel, SecondPicture, SecondDecoration);
    const OptionPage page = OptionPage(std::clamp(Screen.Pages.Options, 0, int(OptionPage::System)));
    const std::vector<const TMenuOption*> options = GetShownOptions(page);
    for (int row = 0; row < CountOf(options); ++row) AddOption(*panel, row, *options[row]);
    if (page == OptionPage::General && UseZip)
        AddPassword(*panel);
    else
        GameStates.LastKey = 0;
}
