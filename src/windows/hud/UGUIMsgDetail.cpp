// Filling the page of the selected message, on the writing paper of the player's nation.
#include "windows/hud/UGUIMsgDetail.h"

#include "commands/UScreen.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"

namespace {

std::string GetPicture(const TGameEvent& message) {
    const bool hasOwn = !message.Name1.empty() && message.Name1 != "NULL" && Display().ImageSize(message.Name1);
    return hasOwn ? message.Name1 : Concat("Event-img_CMN_NoImage", message.GetImportance(), ".png");
}

} // namespace

void TGUIMsgDetail::Fill() {
    const TGameEvent* message = Screen.Selection.Message;
    if (!message) return;
    const TFaction& player = *GameSim->PlayerFaction;
    const std::string paper = player.GetEventBackImage();
    if (!paper.empty())
        Root->BackImage = paper;
    else
        LogMsg({"TGUIMsgDetail.Update", player.GetName(), "doesn't have an EventBackImg"},
               FullDebug ? Error : Reporting);
    SetImage("imgPicture", GetPicture(*message));
    SetText("lbTitle", GetLocalString(message->Title));
    SetText("lbDate", TurnDateLabel(GameSim->CurrentTurn, WithComma::Yes));
    SetText("lbText", GetLocalString(message->Body));
}
