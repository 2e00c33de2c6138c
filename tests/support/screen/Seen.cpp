// Searching the player's log.
#include "support/screen/Seen.h"

#include "factions/UFaction.h"
#include "factions/messages/UBattleNews.h"
#include "factions/messages/UGameEvent.h"
#include "game/UGameSim.h"

TGameEvent* FindNews(const std::function<bool(const TGameEvent&)>& isWanted) {
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (isWanted(*message)) return message;
    return nullptr;
}

TGameEvent* FindNews(int subType) {
    return FindNews(subType, subType);
}

TGameEvent* FindNews(int firstSubType, int lastSubType) {
    return FindNews(
        [&](const TGameEvent& message) { return message.SubType >= firstSubType && message.SubType <= lastSubType; });
}

TGameEvent* FindNews(std::string_view text) {
    return FindNews([&](const TGameEvent& message) { return ContainsStr(message.GetDisplayText(), text); });
}

TGameEvent* FindBattle() {
    return FindNews(TellsOfBattle);
}
