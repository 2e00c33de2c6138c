// The question about missing orders.
#include "windows/messages/UGUIAITakeOver.h"

#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"

void TGUIAITakeOver::Init() {
    SetText("lbTitle", GetLocalString("strGUI_AIT_Title"));
    SetText("lbMessage", GetLocalString("strDialogTitleRevertToAI"));
    const auto bind = [&](std::string_view name, const std::string& caption, std::function<void()> click) {
        auto* button = Find<TZekGraphicButton>(name, Missing::Ignore);
        if (!button) return;
        button->SetCaption(caption);
        OnClick(*button, std::move(click));
    };
    bind("btnAccept", strBtnYesCaption, EndTurnWithoutMissingOrders);
    bind("btnCancel", strBtnCancelCaption, [] {
        GameSim->SkipOrdersCheck = false;
        GameStates.Show(stGUIAITakeOver, false);
    });
}
