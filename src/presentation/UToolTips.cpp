// Hints beside the mouse, once it has rested.
#include "drawing/UTooltips.h"
#include "commands/UButtonCommands.h"
#include "commands/UScreen.h"
#include "drawing/UHintCard.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UMarkup.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "settings/UInterfaceSettings.h"
#include "windows/UGameStates.h"

namespace {

constexpr TColor Paper = MakeRGBA(239, 227, 196, 255), Rim = MakeRGBA(91, 69, 45, 255);

bool HasMouseRested() {
    return platform::Milliseconds() - RenderInfos.LastMoveTime >= std::int64_t(ToolTipDelay) * ToolTipDelayInc;
}

/// While a turn is hosted only the windows of its battles have hints there.
bool MayOpenWindow() {
    return !IsHosting() || GameStates.IsInState(stGUIAdvBattleReport) || GameStates.IsInState(stGUIBattleSummary) ||
           GameStates.IsInState(stGUIBattlePlanner);
}

/// False when there is no tooltip window.
bool ShowInWindow(const Lines& lines) {
    Screen.Tooltip = Join(lines, "\xA7");
    GameStates.Show(stGUITooltip, true);
    if (!GameStates.IsInState(stGUITooltip)) return false;
    Screen.TooltipShownFrame = RenderInfos.FrameCounter;
    Display().RefreshWindow("TGUITooltip");
    return true;
}

/// Where a box of that length starts on the axis: behind the mouse, or before it where the window ends.
int PlaceBeside(int mouse, int length, int windowLength, int gap) {
    constexpr int margin = 15, edge = 4;
    return mouse + gap + length + margin < windowLength ? mouse + gap : std::max(mouse - length - margin, edge);
}

/// The box knows no pictures, and no colours but that of numbers, which "@" marks.
std::string WithoutTags(std::string_view text) {
    constexpr std::string_view color = "@color=", image = "@image=";
    const std::string numbers = NumberColorTag();
    const auto findTag = [&] { return std::min(text.find(color), text.find(image)); };
    std::string plain;
    for (std::size_t at = findTag(); at != text.npos; at = findTag()) {
        const std::size_t end = text.find('@', at + color.size());
        plain += text.substr(0, at);
        if (text.substr(at).starts_with(numbers)) plain += '@';
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
    }
    return plain.append(text);
}

/// Gives the width of the heading; 0 when the block has none.
int EmphasizeHeading(const TTextBlock& block, std::string_view firstLine) {
    if (block.LineCount < 2 || !IsHintHeading(firstLine)) return 0;
    int width = 0;
    for (TSlaveThing& piece : block.Elt.Slaves) {
        auto* words = std::get_if<TDrawText>(&piece.Drawing);
        if (piece.Y > 0 || !words) break;
        words->FontID = HintHeadingFontID;
        piece.X = width;
        width += TextWidthByFont(words->Text, words->FontID);
    }
    return width;
}

void DrawBox(TListThings& list, Lines lines) {
    constexpr int wrapWidth = 80;
    if (lines.empty()) return;
    for (std::string& line : lines) line = WithoutTags(line);
    TGameElt& box = AddPlainGameElt(list, Level::ToolTip - 1, 0, 0, NoPicture);
    const TTextBlock text = AddTextBlock(list, lines,
                                         {.Level = Level::ToolTip,
                                          .FontID = ToolTipFontID,
                                          .Color = LimitAlpha(colToolTip, 255),
                                          .WrapWidth = wrapWidth});
    const int width =
        std::max(text.Width, EmphasizeHeading(text, TextBefore(lines.front(), "\xA7"))) + 2 * HintPaddingX;
    const int height = text.LineCount * LineStepById(ToolTipFontID) + 2 * HintPaddingY;
    box.X = PlaceBeside(RenderInfos.MouseX, width, RenderInfos.ScreenWidth, 35);
    box.Y = PlaceBeside(RenderInfos.MouseY, height, RenderInfos.ScreenHeight, 20);
    AddCard(box, width, height, Rim, Paper);
    text.Elt.X = box.X + HintPaddingX;
    text.Elt.Y = box.Y + HintPaddingY;
    for (TSlaveThing& piece : text.Elt.Slaves)
        if (auto* words = std::get_if<TDrawText>(&piece.Drawing)) words->Color = InkOnPaper(words->Color);
}

} // namespace

void HoldToolTips() {
    RenderInfos.LastMoveTime = std::numeric_limits<std::int64_t>::max();
}

void ShowDelayedToolTip(TListThings& list, const Lines& lines, bool plain) {
    if (!HasMouseRested()) return;
    if (plain && inoUseNewWindowsCW && (!MayOpenWindow() || ShowInWindow(lines))) return;
    DrawBox(list, lines);
}

void ExportButtonTooltip(TListThings& list) {
    const int uid = RenderInfos.HoveredUID;
    if (uid < 0 || !Buttons.IsButton(uid)) return;
    const std::string hint = Buttons.GetHint(uid);
    if (Trim(hint).empty() || hint == "NoHint" || hint == "NoActionCoded") return;
    const TButtonState state = GetBtnState(uid);
    if (state == TButtonState::Disabled || state == TButtonState::Hidden) return;
    ShowDelayedToolTip(list, {GetLocalString(hint)}, false);
}

/// Those of texts in panels, which were drawn before.
void ExportAutoToolTips(TListThings& list) {
    if (const std::string* text = Tooltips().FindByUID(RenderInfos.HoveredUID))
        ShowDelayedToolTip(list, {*text}, false);
}
