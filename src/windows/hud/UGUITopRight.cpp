// The bar of the turn.
#include "windows/hud/UGUITopRight.h"

#include "commands/UClickSounds.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"

void TGUITopRight::Init() {
    Bind(
        {
            {"btn_act_EndTurn", "$NextTurn", EndTurn},
            {"btn_act_SaveTurn", "$SaveYourGame",
             [] { OnSaveGame(RenderInfos.Ctrl ? AskForName::Yes : AskForName::No); }},
            {"btn_act_MainMenu", "$ToMainMenu", [] { GameStates.Show(stMainMenu, true); }},
        },
        TickSound);
    // Orders may have come since the last look.
    if (auto* button = Find("btn_act_EndTurn"))
        button->OnEnter = MakeEvent([this] { SetHint("btn_act_EndTurn", Join(DescribeEndOfTurn(), "\n")); });
}

void TGUITopRight::LightTurnEnd(bool isLit) const {
    if (auto* button = Find<TZekGraphicButton>("btn_act_EndTurn", Missing::Ignore))
        isLit ? button->ShowNormal() : button->ShowDisabled();
}

void TGUITopRight::Fill() {
    SetText("lb_Date", TurnDateLabel(GameSim->CurrentTurn, WithComma::Yes));
    if (auto* button = Find<TZekGraphicButton>("btn_act_EndTurn"))
        button->SetCaption(GetLocalString(FindVerdict() ? "$strVerdict" : "$strEndTurn"));
}
