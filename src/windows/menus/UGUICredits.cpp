// Who made the game.
#include "windows/menus/UGUICredits.h"

#include "foundation/UBaseSettings.h"

void TGUICredits::Init() {
    constexpr int firstCredit = 2;
    SetText("lbTitle", GetLocalString("strCredits0"));
    SetText("lbVersion", DescribeGame());
    ForEach<TZekGraphicButton>("imgCredit", [](TZekGraphicButton& credit, int index) {
        credit.SetCaption(GetLocalString(Concat("strCredits", firstCredit + index)));
    });
}

std::string DescribeGame() {
    const std::string_view version = Trim(std::string_view(strVersionLabel).substr(GameAcronym.size()));
    return FormatLocal(GetLocalString("strCreditsVersion"), {GetLocalString("strCredits1"), version});
}
