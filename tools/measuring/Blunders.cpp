// Finding hopeless attacks, abandoned places, hunger and idle troops.
#include "Blunders.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "platform/System.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// Fewer enemies than this frighten nobody.
constexpr int Handful = 30;

void Tell(int turn, std::string_view kind, const TFaction& faction, int region, int own, int enemies) {
    const std::string name = ReplaceEach(GameSim->Regions->GetItem(region).Name, " ", "_");
    platform::PrintLine(Join({"blunder", std::to_string(turn), std::string(kind), faction.GetTag(), name,
                              std::to_string(own), std::to_string(enemies)},
                             " "));
}

bool IsPrize(const TFaction& faction, int region) {
    return faction.IsCapital(region) || faction.IsObjectiveRegion(region);
}

int EnemiesIn(const TFaction& faction, int region, OnlySeen seen = OnlySeen::Yes) {
    return GameSim->Regions->GetEnemyPower(faction, region, CountTrenches::No, seen, ForceKind::Land);
}

int TroopsAboard(const TGroup& fleet) {
    return SumOver(fleet.Units,
                   [](const TUnit& unit) { return unit.GetKind() == ForceKind::Land ? unit.GetPower() : 0; });
}

int EnemiesAround(const TFaction& faction, int region) {
    int power = EnemiesIn(faction, region);
    for (int near : RegionDefs.GetAdjLandRegionsList(region)) power += EnemiesIn(faction, near);
    for (int water : RegionDefs.GetAdjWaterRegionsList(region))
        for (const TGroup* fleet : GameSim->Regions->GetItem(water).Groups)
            if (fleet->IsNaval() && faction.IsAtWarWith(fleet->GetFaction()) && fleet->IsSeenBy(faction))
                power += TroopsAboard(*fleet);
    return power;
}

/// Who follows another group of his nation goes where that one goes.
const TGroup& GuideOf(const TGroup& group) {
    const TUnit* unit = group.InterceptFactionUID == group.FactionUID
                            ? group.GetFaction()->GetUnitByUID(group.InterceptUnitUID)
                            : nullptr;
    return unit ? *unit->GetParentGroup() : group;
}

/// Where the group will meet enemies first; its destination when the way is free.
int FindBattlefield(const TFaction& faction, const TGroup& group) {
    const TGroup& guide = GuideOf(group);
    for (int region : guide.Path)
        if (region != guide.StartSubSpace && RegionDefs.IsLandRegion(region) && EnemiesIn(faction, region) > 0)
            return region;
    return guide.EndSubSpace;
}

void JudgeAttacks(const TFaction& faction, int turn) {
    struct TParty {
        int Power = 0;
        bool Attacks = false;
    };
    std::map<int, TParty> parties; // by region UID
    for (const TFaction* other : *GameSim->Factions) {
        if (other != &faction && !faction.IsAllyOfOther(other)) continue;
        for (const TGroup* group : other->Groups) {
            if (!group->IsLand()) continue;
            TParty& party = parties[FindBattlefield(*other, *group)];
            party.Power += group->GetStrength();
            party.Attacks |= other == &faction && group->Posture == Posture::Offensive && group->GetStrength() > 0;
        }
    }
    for (const auto& [region, party] : parties) {
        if (!party.Attacks || !RegionDefs.IsLandRegion(region)) continue;
        if (const int enemies = EnemiesIn(faction, region); enemies >= Handful && enemies > 3 * party.Power)
            Tell(turn, "hopeless", faction, region, party.Power, enemies);
    }
}

void JudgeDepartures(const TFaction& faction, int turn) {
    for (const TRegionCmn* region : *GameSim->Regions) {
        if (region->Owner != &faction || !IsPrize(faction, region->UID)) continue;
        int before = 0, after = 0;
        for (const TGroup* group : faction.Groups) {
            if (!group->IsLand()) continue;
            const bool here = group->StartSubSpace == region->UID;
            const bool sallies = here && EnemiesIn(faction, FindBattlefield(faction, *group)) > 0;
            if (here) before += group->GetStrength();
            if (GuideOf(*group).EndSubSpace == region->UID || sallies) after += group->GetStrength();
        }
        if (before < Handful) continue;
        if (const int enemies = EnemiesAround(faction, region->UID);
            enemies >= Handful && 3 * before >= enemies && 4 * after < std::min(before, enemies))
            Tell(turn, "abandoned", faction, region->UID, before, enemies);
    }
}

/// An enemy's objective next door that a third of the group could take, and that nobody is taking yet; -1: none.
int FindChance(const TFaction& faction, const TGroup& group) {
    const int strength = group.GetStrength();
    if (!group.IsLand() || group.IsMoving() || group.HasFixedUnit() || strength < Handful) return NoUID;
    if (EnemiesIn(faction, group.StartSubSpace) > 0) return NoUID;
    int around = 0, chance = NoUID;
    for (int region : RegionDefs.GetAdjLandRegionsList(group.StartSubSpace)) {
        const int enemies = EnemiesIn(faction, region, OnlySeen::No);
        around += enemies;
        if (faction.IsAtWarWith(GameSim->Regions->GetOwner(region)) && IsPrize(faction, region) &&
            3 * enemies <= strength && GameSim->Regions->GetAlliedPower(faction, region, ForceKind::Land) == 0)
            chance = region;
    }
    return 2 * around <= strength ? chance : NoUID;
}

/// Whoever is shut in by a stronger enemy starves without a fault of his own.
void JudgeHunger(const TFaction& faction, const TGroup& group, int turn) {
    const int region = group.StartSubSpace, enemies = EnemiesAround(faction, region);
    const int own = GameSim->Regions->GetAlliedPower(faction, region, ForceKind::Land);
    Tell(turn, enemies > own ? "shut-in" : "starving", faction, region, group.GetStrength(), enemies);
}

} // namespace

void TBlunders::JudgeOrders(int turn) {
    constexpr int Patience = 3; // turns
    std::map<int, int> idle;
    SeenAboard.clear();
    Coasts.clear();
    for (const TRegionCmn* region : *GameSim->Regions)
        if (region->Owner && region->Owner->IsNation() && RegionDefs.IsLandRegion(region->UID))
            Coasts[region->UID] = {region->Owner->UID, 0};

    for (const TFaction* faction : *GameSim->Factions) {
        for (const TGroup* group : faction->Groups) {
            if (group->IsLand()) {
                const auto coast = Coasts.find(group->EndSubSpace);
                if (coast != Coasts.end() &&
                    !faction->IsAtWarWith(GameSim->Factions->GetFactionByUID(coast->second.OwnerUID)))
                    coast->second.Defence += group->GetStrength();
            } else if (RegionDefs.IsWaterRegion(group->StartSubSpace)) {
                for (const TUnit* unit : group->Units)
                    for (const TFaction* other : *GameSim->Factions)
                        if (unit->GetKind() == ForceKind::Land && group->IsSeenBy(*other))
                            SeenAboard[unit->UID].insert(other->UID);
            }
        }
        if (!faction->IsNation()) continue;
        JudgeAttacks(*faction, turn);
        JudgeDepartures(*faction, turn);
        std::set<int> told; // an objective counts once, however many stand idle beside it
        for (const TGroup* group : faction->Groups) {
            if (group->IsLand() && group->GetStrength() >= Handful &&
                group->GetSupplyState() == SupplyState::Unsupplied &&
                !group->HasSpecOrder(SpecialOrder::Destruct)) // or it is on its way home
                JudgeHunger(*faction, *group, turn);
            const int chance = FindChance(*faction, *group);
            if (chance == NoUID) continue;
            idle[group->UID] = IdleTurns[group->UID] + 1;
            if (idle[group->UID] == Patience && told.insert(chance).second)
                Tell(turn, "idle", *faction, chance, group->GetStrength(), EnemiesIn(*faction, chance, OnlySeen::No));
        }
    }
    IdleTurns = std::move(idle);
}

void TBlunders::JudgeLandings(int turn) {
    for (const auto& [region, coast] : Coasts) {
        const TFaction* owner = GameSim->Factions->GetFactionByUID(coast.OwnerUID);
        if (!owner) continue;
        int landed = 0;
        for (const TGroup* group : GameSim->Regions->GetItem(region).Groups)
            if (group->IsLand() && owner->IsAtWarWith(group->GetFaction()))
                for (const TUnit* unit : group->Units)
                    if (const auto seen = SeenAboard.find(unit->UID);
                        seen != SeenAboard.end() && seen->second.contains(coast.OwnerUID))
                        landed += unit->GetPower();
        if (landed >= Handful)
            Tell(turn, 4 * coast.Defence < landed ? "undefended" : "defended", *owner, region, coast.Defence, landed);
    }
}
