// The buttons of the main menu.
#include "windows/menus/UGUIMainMenu.h"

#include "commands/UClickSounds.h"
#include "commands/game/UPickers.h"
#include "commands/game/UTurnCommands.h"
#include "commands/program/UUpdate.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"
#include "game/UGameSim.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

constexpr int UsableLogo = 1, LockedLogo = 2; ///< storage values of the form

struct TMenuButton {
    std::string_view Name, Caption;
    void (*Click)();
};

/// A game can do without their window; then the classic list shows them.
void OpenReplays() {
    inoCanUseReplay ? GameStates.Show(stGUILoadReplay, true) : PickFile(PickFor::Replay);
}

constexpr TMenuButton MenuButtons[] = {
    {"btnContinue", "$ContinueGame", [] { ContinueGame(); }},
    {"btnNewGame", "$NewGame", [] { GameStates.Show(stGUINewScen, true); }},
    {"btnLoadGame", "$LoadGame", [] { GameStates.Show(stGUILoadGame, true); }},
    {"btnReplay", "$Replay", OpenReplays},
    {"btnOptions", "$GeneralOptions", [] { GameStates.Show(stGUIMenuOptions, true); }},
    {"btnCommunity", "$btnCommunity", OpenPatchPage},
    {"btnCredits", "$btnCredits", [] { GameStates.Show(stGUICredits, true); }},
    {"btnQuit", "$QuitGame", [] { GameStates.Show(stGUIQuitDialog, true); }},
};

} // namespace

TGUIMainMenu::TGUIMainMenu() : TGUIWindow("GUIMainMenu") {
    Root->DesignWidth = Root->Width;
    Root->DesignHeight = Root->Height;
    for (int place = 0; place < CountOf(MenuButtons); ++place) {
        auto* button = Find<TZekGraphicButton>(MenuButtons[place].Name);
        if (!button) continue;
        button->KeepOnScreen = true;
        OnClick(*button, [this, place] {
            PlayTick();
            MenuButtons[GetRowAt(place)].Click();
        });
    }
    if (auto* logo = Find("imgLogo")) logo->KeepOnScreen = true;
    if (sysPatchURL.empty()) LeaveOut("btnCommunity"); // it could only say that there is no page
    ShowCaptions();
}

/// Those below move up.
void TGUIMainMenu::LeaveOut(std::string_view name) {
    auto* hidden = Find<TZekGraphicButton>(name);
    if (!hidden) return;
    hidden->ClearImages();
    hidden->OnClick = nullptr;
    int free = hidden->Top;
    for (const TMenuButton& row : MenuButtons)
        if (auto* button = Find<TZekGraphicButton>(row.Name); button && button->Top > hidden->Top)
            std::swap(button->Top, free);
}

/// The first button is the one that catches the eye. Whoever has not played yet finds "New game" there.
int TGUIMainMenu::GetRowAt(int place) const {
    constexpr int newGame = 1;
    return !HasGame && place <= newGame ? newGame - place : place;
}

void TGUIMainMenu::ShowCaptions() const {
    for (int place = 0; place < CountOf(MenuButtons); ++place)
        if (auto* button = Find<TZekGraphicButton>(MenuButtons[place].Name))
            button->SetCaption(GetLocalString(MenuButtons[GetRowAt(place)].Caption));
}

/// Another program may delete the file while the menu is open; the player does so elsewhere.
void TGUIMainMenu::OnFrame() {
    for (TZekDxComponent* widget : Root->GetWidgets()) widget->Show(!IsMenuPageOpen());
    constexpr int interval = 25; // frames
    const bool isNews = std::exchange(LookedFor, LastPlayedGame) != LastPlayedGame;
    if ((isNews || RenderInfos.FrameCounter % interval == 0) && HasGame != GameSim->CanContinue())
        LockButtons(IsLocked);
}

void TGUIMainMenu::LockButtons(bool locked) {
    IsLocked = locked;
    if (const bool hadGame = std::exchange(HasGame, GameSim->CanContinue()); hadGame != HasGame) ShowCaptions();
    for (int place = 0; place < CountOf(MenuButtons); ++place) {
        const bool isUseless = !HasGame && GetRowAt(place) == 0;
        if (auto* button = Find<TZekGraphicButton>(MenuButtons[place].Name))
            locked || isUseless ? button->ShowDisabled() : button->ShowNormal();
    }
    SetImage("imgLogo", Root->GetStorageValue(locked ? LockedLogo : UsableLogo));
}
