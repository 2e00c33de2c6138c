// Typing one line: names of games and groups, and the region finder.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/UGlobConst.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UDialogPanels.h"
#include "presentation/parts/UFoundRegions.h"

namespace {

using Input = TGameStatesHandler::Input;

constexpr char Backspace = 8;
constexpr TColor SelectedTextColor = MakeRGBA(47, 88, 102, 80); // black letters stand on it
constexpr int LongestName = TGameStatesHandler::LongestName;

bool IsAnyChar(char c) {
    return static_cast<unsigned char>(c) >= ' ';
}

bool IsFileNameChar(char c) {
    return IsAnyChar(c) && IsPlainFileName({&c, 1});
}

struct TPurpose {
    Input For;
    const std::string& Title;
    /// The window of it, which shows the typed text anew.
    std::string_view Window;
    bool (*IsAllowed)(char c) = nullptr; ///< nothing is typed without it
    int MaxLength = 0;
    /// What the languages of the East may type besides, as long as the text is shorter than this.
    bool (*IsAllowedInEast)(char c) = nullptr;
    int PanelLength = 0, WindowLength = 0;
};

const TPurpose Purposes[] = {
    {Input::DeleteGame, strDialogTitleDeleteSave, ""},
    {Input::RestoreGame, strDialogTitleRestoreSave, ""},
    {Input::RenameGame, strDialogTitleRenameSave, "TGUIRenameGame", IsNameChar, LongestName, IsFileNameChar, 29, 29},
    {Input::NameGame, strDialogTitleNameNewGame, "TGUINameNewGame", IsNameChar, LongestName, IsFileNameChar, 20,
     LongestName},
    {Input::RenameGroup, strDialogTitleGroupRename, "TGUIRenameGroup", IsTextChar, LongestName, IsAnyChar, 20,
     LongestName},
    {Input::FindRegion, strDialogTitleRgnLocator, "TGUIRegionFinder", IsAnyChar, std::numeric_limits<int>::max()},
};

const TPurpose* GetPurpose() {
    const auto found = std::ranges::find(Purposes, GameStates.InputKind, &TPurpose::For);
    return found == std::end(Purposes) ? nullptr : &*found;
}

bool IsAccepted(char c, const TPurpose& purpose, int easternLength) {
    const int length = CountOf(GameStates.InputText);
    const bool isLetter = static_cast<unsigned char>(c) >= '0';
    if (LanguageLacksAccents() && isLetter && purpose.IsAllowedInEast && purpose.IsAllowedInEast(c) &&
        length < easternLength)
        return true;
    return purpose.IsAllowed(c) && length < purpose.MaxLength;
}

/// True when a key was used up.
bool TypeKey(const TPurpose& purpose, int easternLength) {
    if (!purpose.IsAllowed || GameStates.LastKey == 0) return false;
    std::string& text = GameStates.InputText;
    const char c = std::exchange(GameStates.LastKey, 0);
    const std::string selected = std::exchange(GameStates.InputIsSelected, false) ? std::exchange(text, "") : "";
    if (c == Backspace) {
        if (!text.empty()) text.pop_back();
    } else if (IsAccepted(c, purpose, easternLength)) {
        text += c;
    } else if (!selected.empty()) {
        text = selected;
        GameStates.InputIsSelected = true;
    }
    return true;
}

// --- The classic panel

/// Moves the map to the first region that fits. Gives the colour of the typed text.
TColor ShowFoundRegions(TListThings& list, const TThing& panel, const TFrontEndDef& def) {
    constexpr int resultPlace = 4, width = 360;
    const std::vector<TNamedRegion> found = RegionDefs.FindRegionsByPrefix(GameStates.InputText);
    if (found.empty()) return colRed;
    const TRegionDef& first = *RegionDefs.Get(found.front().UID);
    Screen.Map.Jump = {.Middle = {first.XC, first.YC}};

    int x = 0, y = 0;
    def.GetVariousCoo(resultPlace, x, y);
    const bool single = found.size() == 1;
    AddTextBlock(list, {single ? FormatLocal(strDialogRegionFound, {found.front().Name}) : ListFoundRegions(found)},
                 {.X = panel.X + x,
                  .Y = panel.Y + y,
                  .Level = panel.Level + 1,
                  .FontID = Font::Text,
                  .Color = colBlack,
                  .Room = width});
    return colBlack;
}

void DrawTypedText(TListThings& list, TThing& panel, const TFrontEndDef& def) {
    constexpr int fieldPlace = 2, textPlace = 3, fieldPicture = 1, framesPerBlink = 10;
    int x = 0, y = 0;
    def.GetVariousCoo(fieldPlace, x, y);
    panel.AddImage(def.GetStrParam(fieldPicture), x, y);
    TColor color = colBlack;
    if (GameStates.InputKind == Input::FindRegion) {
        if (GameStates.InputText.empty()) return;
        color = ShowFoundRegions(list, panel, def);
    }
    const bool caret = !GameStates.InputIsSelected && RenderInfos.FrameCounter % framesPerBlink == 0;
    def.GetVariousCoo(textPlace, x, y);
    if (GameStates.InputIsSelected)
        panel.AddRectangle(x, y, TextWidthByFont(GameStates.InputText, Font::Text), FontHeightById(Font::Text),
                           colTransparent, SelectedTextColor);
    panel.AddFormattedText(GameStates.InputText + (caret ? "_" : ""), Font::Text, x, y, color, {});
}

/// Of the saved game that he is asked about.
void DrawGameName(TFrontEndElt& panel) {
    constexpr int place = 5;
    if (!IsIndexOf(Screen.Files.Chosen, Screen.Files.Rows)) return;
    panel.AddFEETextFormatted({.CooIndex = place,
                               .Text = Screen.Files.Rows[Screen.Files.Chosen].Title,
                               .FontID = Font::Large,
                               .Color = InkColor,
                               .Centre = true});
}

void DrawPanel(TListThings& list, const TPurpose& purpose) {
    const TFrontEndDef* def = FrontEnds.GetFED("STRINGEDIT", false);
    TFrontEndElt* panel = def ? FrontEnds.GetFEEByUID(def->UID, true) : nullptr;
    if (!panel) return;
    TypeKey(purpose, purpose.PanelLength);
    // Without a chosen game, that in play is saved under a second name.
    const bool isCopy = purpose.For == Input::RenameGame && Screen.Files.Chosen < 0;
    panel->AddFEETextFormatted({.Text = isCopy ? strDialogTitleNameNewGame : purpose.Title,
                                .FontID = Font::Strong,
                                .Color = colBlack,
                                .Shadow = true,
                                .Centre = true});
    AddValidateButton(list, *panel, *def, PanelSlot::StringEditValidate);
    purpose.IsAllowed ? DrawTypedText(list, *panel, *def) : DrawGameName(*panel);
}

// --- The windows

bool IsInputWindowOpen() {
    constexpr int windows[] = {stGUIRegionFinder, stGUIRenameGame, stGUIRenameGroup, stGUIChangeUserPath,
                               stGUINameNewGame};
    return std::ranges::any_of(windows, [](int state) { return GameStates.IsInState(state); });
}

} // namespace

void ExportStringEdit(TListThings& list) {
    const bool inPanel = GameStates.IsInState(stStringEdit);
    if (!inPanel && !IsInputWindowOpen()) return;
    if (inPanel && GameStates.InputKind == Input::None) {
        LogMsg({"TGameSim.ExportStringEdit", "String Edit Dialog visible, but in uninvoked state"}, Error);
        GameStates.Show(stStringEdit, false);
        return;
    }
    const TPurpose* purpose = GetPurpose();
    if (!purpose) return;
    if (inPanel)
        DrawPanel(list, *purpose);
    else if (TypeKey(*purpose, purpose->WindowLength))
        Display().RefreshWindow(purpose->Window);
}
