// The question before the program ends.
#include "windows/menus/UGUIQuitDialog.h"

#include "commands/clicks/UDialogs.h"
#include "commands/game/UTurnCommands.h"

void TGUIQuitDialog::Init() {
    // Breaking off a hosted turn harms nothing: the game stays as it was before.
    OnClick("btnYes", QuitWithSplash, WhileHosting::Answer);
}

void TGUIQuitDialog::Fill() {
    SetText("lbTitle", GetQuitQuestion());
}
