// What becomes of the typed text.
#include "windows/menus/UTextDialogs.h"

#include "commands/clicks/UDialogs.h"
#include "commands/game/UGameFolders.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "presentation/parts/UFoundRegions.h"
#include "windows/menus/UGUILoadGame.h"

namespace {

constexpr TColor SelectedTextColor = MakeRGBA(47, 88, 102, 255);

/// The end of what is typed, where the next letter goes.
std::string EndThatFits(std::string_view text, const TZekLabel* field) {
    while (field && !text.empty() && TextWidthByFont(text, field->FontID) > field->Width) text.remove_prefix(1);
    return std::string(text);
}

} // namespace

TTextDialog::TTextDialog(std::string_view rootName, int state, std::string_view complaint)
    : TGUIWindow(rootName), State(state), Complaint(complaint) {}

void TTextDialog::Close() const {
    GameStates.Show(State, false);
}

/// Beside the main menu, which would be cut, and else in the middle.
void TTextDialog::Init() {
    constexpr int besideMenu = 190;
    Root->OffsetX = GameStates.IsInState(stMainMenu) && !IsMenuPageOpen() ? besideMenu : 0;
    OnClick("btnAccept", [this] { Accept(); });
    OnClick("btnCancel", [this] { Close(); });
    OnClick("btnText", [] { GameStates.InputIsSelected = false; });
}

void TTextDialog::Fill() {
    SetText("lbTextInput", EndThatFits(GameStates.InputText, Find<TZekLabel>("lbTextInput")));
    SetText("lbMessage", GameStates.InputText.empty() ? GetLocalString(Complaint) : "");
    if (auto* accept = Find<TZekGraphicButton>("btnAccept"))
        GameStates.InputText.empty() ? accept->ShowDisabled() : accept->ShowNormal();
    // A key that changed nothing is not allowed here.
    const bool isFull = CountOf(GameStates.InputText) >= TGameStatesHandler::LongestName;
    if (auto* rule = Find<TZekLabel>("lbRule", Missing::Ignore))
        rule->SetCaption(Shown != GameStates.InputText ? ""
                         : isFull ? FormatLocal(GetLocalString("strNameFull"), {TGameStatesHandler::LongestName})
                                  : GetLocalString("strNameRule"));
    Shown = GameStates.InputText;
}

void TTextDialog::TellFormerName(const std::string& name) const {
    if (!name.empty() && !GameStates.InputText.empty())
        SetText("lbMessage", FormatLocal(GetLocalString("strFormerName"), {name}));
}

void TTextDialog::OnClose() {
    Shown.reset();
    SetText("lbTextInput", "");
    SetText("lbMessage", "");
    TGUIWindow::OnClose();
}

void TTextDialog::OnFrame() {
    constexpr int framesPerBlink = 12;
    const auto* field = Find<TZekLabel>("lbTextInput");
    auto *caret = Find<TZekImage>("imgCaret", Missing::Ignore),
         *selected = Find<TZekImage>("imgSelected", Missing::Ignore);
    if (!field || !caret || !selected) return;
    const ScopedValue zoom(TextZoom, field->GetZoom());
    const int width = TextWidthByFont(field->GetCaption(), field->FontID);
    const bool isSelected = GameStates.InputIsSelected && width > 0;
    selected->Show(isSelected);
    selected->Marks = {{0, 0, width, selected->Height, SelectedTextColor}};
    caret->Left = field->Left + width + 1;
    caret->Show(!isSelected && RenderInfos.FrameCounter / framesPerBlink % 2 == 0);
}

void TTextDialog::Accept() {
    const std::string text = GameStates.InputText; // closing empties it
    if (text.empty()) return;
    Confirm(text);
    Close();
}

TGUINameNewGame::TGUINameNewGame() : TTextDialog("GUINameNewGame", stGUINameNewGame, "$strGUI_NNG_InvalidName") {}

void TGUINameNewGame::Confirm(const std::string& text) {
    CopyGameInPlay(text);
}

TGUIRenameGame::TGUIRenameGame() : TTextDialog("GUIRenameGame", stGUIRenameGame, "$strGUI_RSG_InvalidName") {}

void TGUIRenameGame::Init() {
    TTextDialog::Init();
    GameFile = GameStates.InputText;
    GameStates.InputText = FormerName = GameFile.empty() ? "" : TitleOfGame(GameFile, GameSim->ReadScenInfos(GameFile));
}

void TGUIRenameGame::Fill() {
    TTextDialog::Fill();
    TellFormerName(FormerName);
}

void TGUIRenameGame::OnClose() {
    GameFile.clear();
    TTextDialog::OnClose();
}

void TGUIRenameGame::Confirm(const std::string& text) {
    if (text == FormerName) return;
    RenameSavedGameFolder(GameFile, text);
    if (auto* list = Window<TGUILoadGame>; list && GameStates.IsInState(stGUILoadGame)) list->OnOpen();
}

TGUIRenameGroup::TGUIRenameGroup() : TTextDialog("GUIRenameGroup", stGUIRenameGroup, "$strGUI_RG_InvalidName") {}

void TGUIRenameGroup::Fill() {
    TTextDialog::Fill();
    if (const TGroup* force = GetForceToName()) TellFormerName(force->GetName());
}

void TGUIRenameGroup::Confirm(const std::string& text) {
    NameForce(text);
}

TGUIRegionFinder::TGUIRegionFinder() : TTextDialog("GUIRegionFinder", stGUIRegionFinder, "$strGUI_RF_Advice") {}

void TGUIRegionFinder::Init() {
    TTextDialog::Init();
    CentreX = RenderInfos.CentreX;
    CentreY = RenderInfos.CentreY;
    IsAccepted = false;
}

void TGUIRegionFinder::Fill() {
    TTextDialog::Fill();
    if (GameStates.InputText.empty()) return;
    const std::vector<TNamedRegion> found = RegionDefs.FindRegionsByPrefix(GameStates.InputText);
    if (found.empty()) return SetText("lbMessage", GetLocalString("$strGUI_RF_NoRegionFound"));

    const TRegionDef& first = *RegionDefs.Get(found.front().UID);
    Screen.Map.Jump = {.Middle = {first.XC, first.YC}};
    if (found.size() == 1) return SetText("lbMessage", FormatLocal(strDialogRegionFound, {found.front().Name}));

    SetText("lbMessage", ListFoundRegions(found));
}

void TGUIRegionFinder::OnClose() {
    if (!IsAccepted) Screen.Map.Jump = {.Middle = {CentreX, CentreY}};
    TTextDialog::OnClose();
}

void TGUIChangeUserPath::Fill() {
    const std::string& text = Screen.Status.Text;
    SetText("lbTitle", text.empty() ? GetLocalString("strMovingSavedGames") : text);
}
