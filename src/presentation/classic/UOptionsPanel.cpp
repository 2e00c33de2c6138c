// The options of the classic interface, with a mark for each value, and the player's password.
#include "commands/UNotice.h"
#include "commands/UScreen.h"
#include "commands/program/UOptionTable.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UPasswords.h"
#include "platform/Passwords.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "settings/USettings.h"

#include <numeric>

namespace {

enum Place { TitlePlace = 0, FirstDecoration, SecondDecoration, ValueShift, PasswordPlace, RemarkShift, StepsSize };
enum Picture { ChosenValue = 0, OtherValue, SecondPicture = 3, FirstPicture = 5, PasswordField };

/// As wide as each other, unless a long name needs more. The last one ends where those of all other rows end.
std::vector<int> DivideWidth(const TMenuOption& option, int width) {
    constexpr int margin = 12;
    std::vector<int> widths;
    for (int step = 0; step < option.Steps; ++step)
        widths.push_back(TextWidthByFont(option.GetNameOfStep(step), Font::SmallBold) + margin);
    const auto getSpare = [&] { return width - std::accumulate(widths.begin(), widths.end(), 0); };
    if (const int equal = width / option.Steps; std::ranges::max(widths) <= equal)
        widths.assign(option.Steps, equal);
    else
        for (const int more = getSpare() / option.Steps; int& each : widths) each += more;
    widths.back() += getSpare();
    return widths;
}

/// All steps stand side by side with their names, where the panel tells how long and high that is.
void AddNamedSteps(const TPanelView& panel, int row, const TMenuOption& option, TPoint at, TPoint size) {
    constexpr TColor chosenGround = MakeRGBA(220, 198, 142, 255);
    const std::vector<int> widths = DivideWidth(option, size.X);
    for (int step = 0; step < option.Steps; at.X += widths[step++]) {
        const int width = widths[step];
        const bool isChosen = step == option.GetStep();
        panel.Thing.AddRectangle(at.X, at.Y, width + 1, size.Y, PaperRimColor,
                                 isChosen ? chosenGround : colTransparent);
        const std::string name = option.GetNameOfStep(step);
        const std::string_view font = isChosen ? Font::SmallBold : Font::Small;
        const TPoint toMiddle{(width - TextWidthByFont(name, font)) / 2, (size.Y - FontHeightById(font)) / 2};
        panel.AddText(name, font, at + toMiddle, InkColor);
        panel.AddClickedPlace(at, width, GetSlotUID(PanelSlot::OptionStep, row * MostOptionSteps + step));
    }
}

void AddOption(const TPanelView& panel, int row, TPoint place, const TMenuOption& option) {
    const int valueStep = Media ? Media->GetImageWidth(panel.Def.GetStrParam(OtherValue)) + 1 : 0;
    // A file changed by hand can give a value that has no mark.
    const bool hasMark = !option.StepValues.empty() || (option.GetStep() >= 0 && option.GetStep() < option.Steps);
    if (!hasMark) option.Restore();
    const int uid = GetSlotUID(PanelSlot::OptionRow, row);
    panel.AddClickedText(GetLocalString(option.Label), Font::Large, place, InkColor, uid);
    const TPoint values = place + panel.Place(ValueShift);
    const auto addValue = [&](int step, bool chosen) {
        panel.AddPicture(panel.Def.GetStrParam(chosen ? ChosenValue : OtherValue), values + TPoint{step * valueStep, 0},
                         uid);
    };
    constexpr int stepsOfSwitch = 2;
    if (option.Steps == stepsOfSwitch)
        addValue(0, option.GetStep() != 0);
    else if (const TPoint size = panel.Place(StepsSize); size != TPoint{})
        AddNamedSteps(panel, row, option, values, size);
    else
        for (int step = 0; step < option.Steps; ++step) addValue(step, step == option.GetStep());
    // Some panels have room for the words. On others they are a hint.
    if (const TPoint remark = panel.Place(RemarkShift); remark != TPoint{})
        panel.AddText(option.GetHint(), Font::Note, place + remark, InkTitleColor);
    else
        panel.AddHint(uid, {option.GetHint()});
}

/// Few options stand wider apart: the panel has one size for all pages, and covers the picture behind it.
void AddOptions(const TPanelView& panel, const std::vector<const TMenuOption*>& options, bool hasPassword) {
    constexpr int widest = 25, labelOfPassword = 30;
    const int places = panel.Def.ElementCoords.Count(), count = std::min(CountOf(options), places);
    if (places < 2 || count == 0) return;
    const TPoint first = *panel.Row(0);
    const int step = panel.Row(1)->Y - first.Y;
    int end = panel.Row(places - 1)->Y + step;
    if (hasPassword) end = std::min(end, panel.Place(PasswordPlace).Y - labelOfPassword);
    const int wider = std::clamp((end - first.Y) / count - step, 0, widest);
    for (int row = 0; row < count; ++row)
        AddOption(panel, row, *panel.Row(row) + TPoint{0, row * wider + wider / 2}, *options[row]);
}

// --- The password

/// Takes whatever the settings file takes, or who writes the same word there would be refused.
void TypePassword() {
    constexpr char backspace = 8;
    const char key = std::exchange(GameStates.LastKey, '\0');
    std::string typed = platform::IsPasswordKey(Password) ? "" : Password;
    if (key == backspace && !Password.empty())
        typed = typed.substr(0, typed.empty() ? 0 : typed.size() - 1);
    else if (static_cast<unsigned char>(key) >= ' ')
        typed += key;
    else
        return;
    ChangePassword(typed);
    ShowNotice(GetLocalString("strPasswordChanges")); // the key may have been meant for something else
}

void AddPassword(const TPanelView& panel) {
    constexpr TPoint labelShift{0, -22}, textShift{12, 6};
    constexpr int framesPerBlink = 10, starsOfDigest = 8, mostStars = 30;
    TypePassword();
    const TPoint place = panel.Place(PasswordPlace);
    const bool isStored = platform::IsPasswordKey(Password);
    const bool caret = RenderInfos.FrameCounter % framesPerBlink == 0;
    panel.AddText(GetLocalString("strPasswordEdit"), Font::Large, place + labelShift, InkColor);
    panel.AddPicture(panel.Def.GetStrParam(PasswordField), place);
    const int stars = isStored ? starsOfDigest : std::min(CountOf(Password), mostStars);
    panel.AddText(std::string(stars, '*') + (caret ? "_" : ""), Font::Large, place + textShift, InkColor);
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
    const bool hasPassword = page == OptionPage::General && UseZip;
    AddOptions(*panel, GetShownOptions(page), hasPassword);
    if (hasPassword)
        AddPassword(*panel);
    else
        GameStates.LastKey = 0;
}
