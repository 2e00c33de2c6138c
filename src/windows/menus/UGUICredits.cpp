// Who made the game.
#include "windows/menus/UGUICredits.h"

void TGUICredits::Init() {
    constexpr int firstCredit = 2;
    SetText("lbTitle", GetLocalString("strCredits0"));
    SetText("lbVersion", Concat(GetLocalString("strCredits1"), " (", strVersionLabel, ")"));
    ForEach<TZekGraphicButton>("imgCredit", [](TZekGraphicButton& credit, int index) {
        credit.SetCaption(GetLocalString(Concat("strCredits", firstCredit + index)));
    });
}
