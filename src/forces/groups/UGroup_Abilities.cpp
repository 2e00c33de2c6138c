// The abilities that work for a whole group: those of its commander, and the group-wide ones of its elements.
#include "forces/groups/UGroup_Common.h"

namespace {

bool WorksFor(const TAbiSubU& ability, const TGroup& group, const TSubUnit* element) {
    return AbilityApplies(ability, group.GetTerrainType(), element) && ability.Def->AllowsRegion(group.StartSubSpace);
}

} // namespace

TAbilityList TGroup::GetUnitAbilities(int kind, const TSubUnit* element) const {
    TAbilityList best;
    for (const TSubUnit* holder : Elements()) {
        if (holder->Abilities.empty()) continue;
        for (const TAbiSubU* ability : holder->GetAbilities(Appliance::Group, kind))
            if (WorksFor(*ability, *this, element)) best.KeepBestOfFamily(*ability);
    }
    return best;
}

TAbilityList TGroup::GetCommanderAbilities(int kind, const TSubUnit* element) const {
    TAbilityList found;
    if (const TSubUnit* commander = GetCommander())
        for (const TAbiSubU* ability : commander->GetAbilities(Appliance::Leader, kind))
            if (WorksFor(*ability, *this, element)) found.Add(*ability);
    return found;
}

const TAbiSubU* TGroup::GetBestCommanderAbility(int kind, const TSubUnit* element) const {
    return GetCommanderAbilities(kind, element).Best();
}

/// Kept apart, since it is seldom needed to answer HasEntriesAt, which is asked millions of times in a turn.
[[gnu::noinline]] TAbilityList TGroup::GetGroupAbilities(int kind, const TSubUnit* element) const {
    TAbilityList found = GetCommanderAbilities(kind, element);
    found.Append(GetUnitAbilities(kind, element));
    return found;
}

bool TGroup::HasEntriesAt(int abilityKind) const {
    return Caches.AbilityKinds.Has(abilityKind, [&] { return !GetGroupAbilities(abilityKind).IsEmpty(); });
}

// --- Movement

void TGroup::ResetTerrainMoveBonuses() {
    Caches.LeaderTerrainMoveBonus.Reset();
    Caches.UnitsTerrainMoveBonus.Reset();
}

int TGroup::GetLeaderTerrainMoveBonus(int terrain) const {
    if (const int known = Caches.LeaderTerrainMoveBonus.Get(terrain); known != TTerrainCache::Unknown) return known;
    const TSubUnit* commander = GetCommander();
    const TAbiSubU* ability = commander ? commander->GetMoveAbility(Appliance::Leader, terrain) : nullptr;
    if (!ability || !ability->Def->AllowsRegion(StartSubSpace)) return 0;
    return Caches.LeaderTerrainMoveBonus.Put(terrain, MoveBonusOf(*ability));
}

int TGroup::GetUnitsTerrainMoveBonus(int terrain) const {
    if (const int known = Caches.UnitsTerrainMoveBonus.Get(terrain); known != TTerrainCache::Unknown) return known;
    TAbilityList best;
    for (const TSubUnit* element : Elements())
        if (const TAbiSubU* ability = element->GetMoveAbility(Appliance::Group, terrain))
            best.KeepBestOfFamily(*ability);
    return Caches.UnitsTerrainMoveBonus.Put(terrain, SumOver(best, MoveBonusOf));
}
