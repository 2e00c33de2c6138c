// A box as large as its text.
#include "windows/hud/UGUITooltip.h"

#include "commands/UScreen.h"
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
}
