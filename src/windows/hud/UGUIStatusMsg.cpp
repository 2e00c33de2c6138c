// The line of news.
#include "windows/hud/UGUIStatusMsg.h"

#include "commands/UScreen.h"

void TGUIStatusMsg::Fill() {
    if (auto* label = Find<TZekLabel>("lbTitle", Missing::Ignore)) label->SetCaption(Screen.Status.Text);
}
