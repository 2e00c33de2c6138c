// The question before the program ends.
#include "windows/menus/UGUIQuitDialog.h"

#include "commands/UDialogs.h"
#include "commands/UTurnCommands.h"

void TGUIQuitDialog::Init() {
    // Breaking off a hosted turn harms nothing: the game stays as it was before.
    OnClick("btnYes", QuitWithSplash, WhileHosting::Answer);
}

void TGUIQuitDialog::Fill() {
    SetText("lbTitle", GetQuitQuestion());
}
