// The line of news.
#include "windows/hud/UGUIStatusMsg.h"

#include "commands/UScreen.h"
#include "commands/states/LargeWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"

/// It covers no more of the map than its text needs.
void TGUIStatusMsg::Fill() {
    constexpr int padding = 20, mostWidth = 560, lineHeight = 24;
    auto* label = Find<TZekLabel>("lbTitle", Missing::Ignore);
    if (!label) return;
    label->Width = label->DesignWidth = std::min(TextWidthByFont(Screen.Status.Text, label->FontID), mostWidth);
    label->Left = padding;
    label->MultiLines = true;
    label->SetCaption(Screen.Status.Text);
    const int height = std::max(lineHeight, label->GetTextHeight());
    Root->Height += height - label->Height;
    label->Height = height;
    Root->Width = label->Width + 2 * padding;
    Root->PlainBox = true;
    Root->BoxFill = CardColor;
    Root->BoxRim = CardRimColor;
}

/// Below the bars; closer to them, or over the lower one, where a window or dialog begins there.
int TGUIStatusMsg::GetTopOnMap() const {
    constexpr int firstWindow = 110, lastDialog = 170, endOfBars = 86, topOnBar = 48, windowShadow = 12;
    const int left = (RenderInfos.ScreenWidth - Root->Width) / 2;
    int top = TopOnMap;
    for (const TWindowRow& row : Windows.GetRows()) {
        const TGUIWindow* window = OpenStates.IsInState(row.State) ? Windows.Find(row.State) : nullptr;
        const TZekMainForm* form = window ? window->GetRoot() : nullptr;
        if (!form || form->Layer < firstWindow || form->Layer > lastDialog) continue;
        const TRect place = form->GetPlaceOnScreen();
        if (place.Left < left + Root->Width && place.Right > left && place.Top < TopOnMap + Root->Height &&
            place.Bottom > TopOnMap)
            top = std::min(top, place.Top + windowShadow - Root->Height);
    }
    return top >= endOfBars ? top : topOnBar;
}

/// Large windows have their titles in its place on the map, and the main menu its name: below those then.
void TGUIStatusMsg::OnFrame() {
    constexpr int edge = 2;
    const bool onMap = OpenStates.IsInSubState() || GameStates.IsInState(stReplay);
    const bool atBottom = IsLargeWindowOpen() || !onMap;
    Root->Anchor = atBottom ? TAnchor::DownCenter : TAnchor::TopCenter;
    Root->Top = atBottom ? -edge : GetTopOnMap();
}
