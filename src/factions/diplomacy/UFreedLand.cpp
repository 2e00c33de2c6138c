// What becomes of land that one nation has taken from the enemy of its owner.
#include "factions/diplomacy/UFreedLand.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

bool FreesLandFor(const TFaction& nation, const TFaction& owner) {
    if (owner.HasTreatyAttribWith(nation, "*Military*")) return true;
    // Without a pact its troops may not stay, and what they have taken would be left without a garrison.
    return owner.IsAtPeaceWith(&nation) && AnyWhere(*GameSim->Factions, [&](const TFaction& other) {
               return other.GetWarObject(owner) && other.GetWarObject(nation);
           });
}

int GetChanceOfSeizure(const TFaction& owner, const TFaction& guest, int region) {
    constexpr int dislikePerPercent = 20;
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties || &owner == &guest || !owner.IsAtPeaceWith(&guest) ||
        GameSim->Regions->IsColonialRegion(region))
        return 0;
    const int dislike = Relationship::Allied - owner.GetRelationship(guest);
    return dislike > 0 ? dislike / dislikePerPercent + 1 : 0;
}

bool IsHeldByFriendsOf(const TFaction& owner, const TFaction& enemy, int region) {
    const TRegionCmn& land = GameSim->Regions->GetItem(region);
    const auto isFriend = [&](const TFaction* nation) {
        return nation && nation != &owner && nation->IsNation() && nation->IsAtWarWith(enemy);
    };
    if (land.Owner != &owner) return isFriend(land.Owner);
    const auto hasTroopsOf = [&](const auto& isTheirs) {
        return AnyWhere(land.Groups, [&](const TGroup* group) {
            return group->IsLand() && group->CountLineUnits() > 0 && isTheirs(group->GetFaction());
        });
    };
    return hasTroopsOf(isFriend) && !hasTroopsOf([&](const TFaction* nation) { return nation == &owner; });
}

TDoubleList GetCedableRegions(const TFaction& owner, const TFaction& enemy) {
    TDoubleList cedable;
    for (const auto& [region, worth] : enemy.GetClaimableRegions(owner))
        if (!IsHeldByFriendsOf(owner, enemy, region)) cedable.Add(region, worth);
    return cedable;
}
