// A box as large as its text, which stays on the screen.
#include "windows/hud/UGUITooltip.h"

#include "commands/UScreen.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "gui/UHintText.h"

TGUITooltip::TGUITooltip() : TGUIWindow("GUITooltip") {
    constexpr int boxColorStored = 1;
    Root->PlainBox = true;
    Root->BoxFill = StrToRGBA(Root->GetStorageValue(boxColorStored));
    Root->BoxRim = StrToRGBA(Root->GetStorageValue(boxColorStored + 1));
    if (const auto* text = Find<TZekLabel>("lb1")) {
        colToolTip = text->FontColor;
        ToolTipFontID = text->FontID;
    }
}

void TGUITooltip::Fill() {
    auto* text = Find<TZekLabel>("lb1");
    if (!text) return;
    const TSize size = WriteHint(*text, Screen.Tooltip);
    Root->Width = size.Width;
    Root->Height = size.Height;
    Place();
}

void TGUITooltip::Place() const {
    constexpr int below = 15, margin = 15, above = 20, edge = 4;
    const int right = Screen.Drag.EltUID == NoUID ? 30 : 56; // beside what the mouse carries
    const auto inOwnPixels = [zoom = Root->GetZoom()](int length) { return MulDiv(length, NaturalSize, zoom); };
    const TPoint mouse = Root->GetMouse();
    Root->Left = mouse.X + right;
    Root->Top = mouse.Y + below;
    if (Root->Left + Root->Width >= inOwnPixels(RenderInfos.ScreenWidth) - margin)
        Root->Left = std::max(mouse.X - (right - margin) - Root->Width, edge);
    if (Root->Top + Root->Height >= inOwnPixels(RenderInfos.ScreenHeight) - margin)
        Root->Top = std::max(Root->Top - Root->Height - above, edge);
}
