// Who made the game.
#include "windows/menus/UGUICredits.h"

#include "foundation/texts/ULabels.h"

void TGUICredits::Init() {
    SetText("lbTitle", GetLocalString("strCredits0"));
    SetText("lbVersion", DescribeGame());
    ForEach<TZekGraphicButton>("imgCredit", [this](TZekGraphicButton& credit, int index) {
        const auto [role, name] = GetCredit(index);
        // What was done stands beside who did it.
        if (auto* label = Find<TZekLabel>(Concat("lbRole", index), Missing::Ignore)) label->SetCaption(role);
        credit.SetCaption(name);
    });
}
