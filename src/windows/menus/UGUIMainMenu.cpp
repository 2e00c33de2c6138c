// The buttons of the main menu.
#include "windows/menus/UGUIMainMenu.h"

#include "commands/UClickSounds.h"
#include "commands/UPickers.h"
#include "commands/UTurnCommands.h"
#include "commands/UUpdate.h"
#include "commands/states/UGameStates.h"

namespace {

constexpr int UsableLogo = 1, LockedLogo = 2; ///< storage values of the form

struct TMenuButton {
    std::string_view Name, Caption;
    void (*Click)();
};

constexpr TMenuButton MenuButtons[] = {
    {"btnContinue", "$ContinueGame", [] { ContinueGame(); }},
    {"btnNewGame", "$NewGame", [] { GameStates.Show(stGUINewScen, true); }},
    {"btnLoadGame", "$LoadGame", [] { GameStates.Show(stGUILoadGame, true); }},
    {"btnReplay", "$Replay", [] { PickFile(PickFor::Replay); }},
    {"btnOptions", "$GeneralOptions", [] { GameStates.Show(stGUIMenuOptions, true); }},
    {"btnCommunity", "$btnCommunity", OpenPatchPage},
    {"btnCredits", "$btnCredits", [] { GameStates.Show(stGUICredits, true); }},
    {"btnQuit", "$QuitGame", [] { GameStates.Show(stGUIQuitDialog, true); }},
};

} // namespace

TGUIMainMenu::TGUIMainMenu() : TGUIWindow("GUIMainMenu") {
    Root->DesignWidth = Root->Width;
    Root->DesignHeight = Root->Height;
    for (const TMenuButton& row : MenuButtons) {
        auto* button = Find<TZekGraphicButton>(row.Name);
        if (!button) continue;
        button->SetCaption(GetLocalString(row.Caption));
        button->KeepOnScreen = true;
        OnClick(*button, [click = row.Click] {
            PlayTick();
            click();
        });
    }
    if (auto* logo = Find("imgLogo")) logo->KeepOnScreen = true;
}

void TGUIMainMenu::LockButtons(bool locked) {
    for (const TMenuButton& row : MenuButtons)
        if (auto* button = Find<TZekGraphicButton>(row.Name)) locked ? button->ShowDisabled() : button->ShowNormal();
    SetImage("imgLogo", Root->GetStorageValue(locked ? LockedLogo : UsableLogo));
}
