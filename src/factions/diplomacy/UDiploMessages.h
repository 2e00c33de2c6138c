// Short ways to post the generic messages of diplomacy.
#pragma once

#include "factions/UFaction.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/messages/UNews.h"

inline void TellOfDiplomacy(TFaction& faction, std::string_view key, const TMessageArgs& args) {
    faction.Events->AddMessage(key, NoUID, MessageCategory::Politics, args);
}

inline void TellAllOfDiplomacy(std::string_view key, const TMessageArgs& args, int regionUID = NoUID) {
    TGameEvents::AddMessageToAll(key, regionUID, MessageCategory::Politics, args);
}

inline void TellThirdParties(const TFaction& first, const TFaction& second, std::string_view key,
                             const TMessageArgs& args, int regionUID = NoUID) {
    TGameEvents::AddMessageToAllBut(key, regionUID, MessageCategory::Politics, args, &first, &second);
}

/// Each party reads the name of the other, then the two further texts.
inline void TellBothParties(TFaction& first, std::string_view firstKey, TFaction& second, std::string_view secondKey,
                            std::string_view text, std::string_view moreText = {}) {
    TellOfDiplomacy(first, firstKey, {second.GetName(), text, moreText});
    TellOfDiplomacy(second, secondKey, {first.GetName(), text, moreText});
}

/// Each party reads the name of the object, then that of the other. One that the game lacks tells nobody.
inline void TellPartiesOfObject(const TDiploObject& object, std::string_view senderKey, std::string_view targetKey) {
    TFaction* sender = object.GetFromFaction();
    TFaction* target = object.GetToFaction();
    if (!sender || !target) return;
    TellOfDiplomacy(*sender, senderKey, {object.GetName(), target->GetName()});
    TellOfDiplomacy(*target, targetKey, {object.GetName(), sender->GetName()});
}

// --- With the requests: factions/diplomacy/UDiploObject_Requests.cpp

/// Tell everybody that an option has come into effect, without an answer or after one.
void AnnounceUnilateral(TFaction& from, TFaction& to, const TDiplomacyDef& option);
void AnnounceAccepted(TFaction& from, TFaction& to, const TDiplomacyDef& option);
