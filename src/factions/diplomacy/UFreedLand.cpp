// What becomes of land that one nation has taken from the enemy of its owner.
#include "factions/diplomacy/UFreedLand.h"

#include "factions/UFactions.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"

bool FreesLandFor(const TFaction& nation, const TFaction& owner) {
    if (owner.HasTreatyAttribWith(nation, "*Military*")) return true;
    // Without a pact its troops may not stay, and what they have taken would be left without a garrison.
    return owner.IsAtPeaceWith(&nation) && AnyWhere(*GameSim->Factions, [&](const TFaction& other) {
               return other.GetWarObject(owner) && other.GetWarObject(nation);
           });
}
