// The line of news.
#include "windows/hud/UGUIStatusMsg.h"

#include "commands/UScreen.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "windows/states/LargeWindows.h"

/// It covers no more of the map than its text needs.
void TGUIStatusMsg::Fill() {
    constexpr int padding = 20, mostWidth = 560;
    auto* label = Find<TZekLabel>("lbTitle", Missing::Ignore);
    if (!label) return;
    label->Width = label->DesignWidth = std::min(TextWidthByFont(Screen.Status.Text, label->FontID), mostWidth);
    label->Left = padding;
    label->SetCaption(Screen.Status.Text);
    Root->Width = label->Width + 2 * padding;
    Root->PlainBox = true;
    Root->BoxFill = CardColor;
    Root->BoxRim = CardRimColor;
}

/// Below the bars of the map. Large windows have their titles there, and the main menu its name: below those then.
void TGUIStatusMsg::OnFrame() {
    constexpr int edge = 2;
    const bool atBottom = IsLargeWindowOpen() || !OpenStates.IsInSubState();
    Root->Anchor = atBottom ? TAnchor::DownCenter : TAnchor::TopCenter;
    Root->Top = atBottom ? -edge : TopOnMap;
}
