// Who made the game.
#include "windows/menus/UGUICredits.h"

#include "foundation/UBaseSettings.h"
#include "foundation/texts/ULabels.h"

void TGUICredits::Init() {
    constexpr int firstCredit = 2;
    SetText("lbTitle", GetLocalString("strCredits0"));
    SetText("lbVersion", DescribeGame());
    ForEach<TZekGraphicButton>("imgCredit", [](TZekGraphicButton& credit, int index) {
        credit.SetCaption(GetLocalString(Concat("strCredits", firstCredit + index)));
    });
}
