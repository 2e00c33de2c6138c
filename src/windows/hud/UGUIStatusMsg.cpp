// The line of news.
#include "windows/hud/UGUIStatusMsg.h"

#include "commands/UScreen.h"
#include "windows/states/LargeWindows.h"

void TGUIStatusMsg::Fill() {
    if (auto* label = Find<TZekLabel>("lbTitle", Missing::Ignore)) label->SetCaption(Screen.Status.Text);
}

/// Below the bars of the map. Large windows have their titles there, and the main menu its name: below those then.
void TGUIStatusMsg::OnFrame() {
    constexpr int edge = 2;
    const bool atBottom = IsLargeWindowOpen() || !OpenStates.IsInSubState();
    Root->Anchor = atBottom ? TAnchor::DownCenter : TAnchor::TopCenter;
    Root->Top = atBottom ? -edge : TopOnMap;
}
