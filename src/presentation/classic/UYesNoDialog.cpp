// The question that a command asks the player.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/clicks/UDialogs.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekButton.h"
#include "gui/UZekMainForm.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UDialogPanels.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// Values of inoNewYesNoDialog.
constexpr int ClassicPanel = 0, WidgetForm = 1;

const std::string AskLogout = "Do you want to logout ?";

struct TQuestion {
    int Kind;
    const std::string& Text;
};

const TQuestion Questions[] = {
    {Question::RestoreGame, strDialogTitleRestoreSave},
    {Question::HostWithoutOrders, strDialogTitleRevertToAI},
    {Question::Logout, AskLogout},
    {Question::Quit, Screen.Question},
    {Question::Other, Screen.Question},
};

std::optional<std::string> GetQuestion() {
    const auto found = std::ranges::find(Questions, GameStates.YesNoKind, &TQuestion::Kind);
    return found == std::end(Questions) ? std::nullopt : std::optional(found->Text);
}

/// The form is there for all questions, and changes with them.
void FillForm(const std::string& text) {
    auto* title = Widgets.Get<TZekLabel>("YesNoDialog.Title");
    auto* ok = Widgets.Get<TZekGraphicButton>("YesNoDialog.BtnOk");
    auto* cancel = Widgets.Get<TZekGraphicButton>("YesNoDialog.BtnCancel");
    if (!title || !ok || !cancel) return;
    if (title->GetCaption() != text) title->SetCaption(text);
    // A command that words its question itself only tells something, and closes the dialog.
    const bool hasAnswer = GameStates.YesNoKind != Question::Other;
    ok->Show(hasAnswer);
    cancel->Show(hasAnswer);
    if (!ok->OnClick) ok->OnClick = [](TZekDxComponent&) { OnYesNoDialogValidate(); };
}

/// Around the height of the question's place.
void WriteLines(TFrontEndElt& panel, const TFrontEndDef& def, const std::string& text, TTextFormat format) {
    const Lines lines = SplitToList(text, '\xA7');
    const int step = LineStepById(format.FontID);
    def.GetVariousCoo(0, format.X, format.Y);
    format.Y -= (CountOf(lines) - 1) * step / 2;
    for (const std::string& line : lines) {
        format.Text = line;
        panel.AddFEETextFormatted(format);
        format.Y += step;
    }
}

void DrawPanel(TListThings& list, const std::string& text) {
    TFrontEndElt* panel = FrontEnds.GetFEEByUID(FrontEndUID("YESNODIALOG"), true);
    const TFrontEndDef* def = FrontEnds.GetFED("YESNODIALOG", false);
    if (!panel || !def || GameStates.YesNoKind == Question::RestoreGame || GameStates.YesNoKind == Question::Other)
        return;
    if (GameStates.YesNoKind == Question::HostWithoutOrders) {
        constexpr int width = 320;
        int x = 0, y = 0;
        def->GetVariousCoo(Language == LanguageId::Cyrillic ? 3 : 2, x, y);
        const TTextBlock block = AddTextBlock(list, {text},
                                              {.X = panel->X + x,
                                               .Y = panel->Y + y,
                                               .Level = panel->Level + 1,
                                               .FontID = Font::Strong,
                                               .Color = colBlack,
                                               .Room = width,
                                               .Centre = true});
        block.Elt.X = panel->X + panel->GetWidth() / 2 - block.Width; // the middle of its lines is at its right edge
    } else {
        const bool quits = GameStates.YesNoKind == Question::Quit;
        WriteLines(*panel, *def, text,
                   {.FontID = quits ? Font::Button : Font::Strong,
                    .Color = quits ? colBlack : colParchment,
                    .Shadow = quits,
                    .Centre = true});
    }
    AddValidateButton(list, *panel, *def, PanelSlot::YesNoValidate);
}

} // namespace

void AddValidateButton(TListThings& list, TThing& panel, const TFrontEndDef& def, PanelSlot slot) {
    constexpr int place = 1, picture = 0;
    int x = 0, y = 0;
    def.GetVariousCoo(place, x, y);
    const int uid = GetSlotUID(slot);
    panel.AddImage(def.GetStrParam(picture), x, y, {.HasEvent = true, .UID = uid});
    if (RenderInfos.HoveredUID == uid) ShowDelayedToolTip(list, {strValidate}, false);
}

void ExportYesNoDialog(TListThings& list) {
    if (!GameStates.IsInState(stYesNoDialog) || GameStates.YesNoKind == Question::Unknown) return;
    if (inoNewYesNoDialog == ClassicPanel && GameStates.YesNoKind == Question::NotAsked) {
        LogMsg({"TGameSim.ExportYesNoDialog", "YesNo Dialog visible, but in uninvoked state"}, Error);
        GameStates.Show(stYesNoDialog, false);
        return;
    }
    const std::optional<std::string> text = GetQuestion();
    if (!text) return;
    if (inoNewYesNoDialog == WidgetForm) FillForm(*text);
    if (inoNewYesNoDialog == ClassicPanel) DrawPanel(list, *text);
}
