// Who made the game.
#include "windows/menus/UGUICredits.h"

#include "foundation/UBaseSettings.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"

void TGUICredits::Init() {
    constexpr int firstCredit = 2;
    SetText("lbTitle", GetLocalString("strCredits0"));
    SetText("lbVersion", DescribeGame());
    ForEach<TZekGraphicButton>("imgCredit", [this](TZekGraphicButton& credit, int index) {
        std::string text = GetLocalString(Concat("strCredits", firstCredit + index));
        // What was done stands beside who did it.
        constexpr std::string_view colon = ": ";
        const std::size_t end = text.find(colon);
        auto* role = Find<TZekLabel>(Concat("lbRole", index), Missing::Ignore);
        if (role && end != std::string::npos) {
            role->SetCaption(text.substr(0, end));
            text = Capitalised(text.substr(end + colon.size()));
        }
        credit.SetCaption(text);
    });
}
