// Short ways to post the generic messages of diplomacy.
#pragma once

#include "factions/UFaction.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/messages/UNews.h"

inline void TellOfDiplomacy(TFaction& faction, const TNewsKind& news, const TMessageArgs& args) {
    faction.Events->AddMessage(news, NoUID, args);
}

inline void TellThirdParties(const TFaction& first, const TFaction& second, const TNewsKind& news,
                             const TMessageArgs& args, int regionUID = NoUID) {
    TGameEvents::AddMessageToAllBut(news, regionUID, args, &first, &second);
}

/// Each party reads the name of the other, then the two further texts.
inline void TellBothParties(TFaction& first, const TNewsKind& toFirst, TFaction& second, const TNewsKind& toSecond,
                            std::string_view text, std::string_view moreText = {}) {
    TellOfDiplomacy(first, toFirst, {second.GetName(), text, moreText});
    TellOfDiplomacy(second, toSecond, {first.GetName(), text, moreText});
}

/// Each party reads the name of the object, then that of the other. One that the game lacks tells nobody.
inline void TellPartiesOfObject(const TDiploObject& object, const TNewsKind& toSender, const TNewsKind& toTarget) {
    TFaction* sender = object.GetFromFaction();
    TFaction* target = object.GetToFaction();
    if (!sender || !target) return;
    TellOfDiplomacy(*sender, toSender, {object.GetName(), target->GetName()});
    TellOfDiplomacy(*target, toTarget, {object.GetName(), sender->GetName()});
}

// --- With the requests: factions/diplomacy/UDiploObject_Requests.cpp

/// Tell everybody that an option has come into effect, without an answer or after one.
void AnnounceUnilateral(TFaction& from, TFaction& to, const TDiplomacyDef& option);
void AnnounceAccepted(TFaction& from, TFaction& to, const TDiplomacyDef& option);
