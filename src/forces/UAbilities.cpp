// Lists of abilities and the tests that all their users share.
#include "forces/UAbilities.h"

#include "forces/elements/USubUnit.h"

void TAbilityList::KeepBestOfFamily(const TAbiSubU& ability) {
    const int family = ability.Def->Family;
    const TAbiSubU** place =
        std::find_if(Items, Items + Used, [&](const TAbiSubU* kept) { return kept->Def->Family >= family; });
    if (place != Items + Used && (*place)->Def->Family == family) {
        if (ability.Value > (*place)->Value) *place = &ability;
    } else if (Used < Capacity) {
        std::copy_backward(place, Items + Used, Items + Used + 1);
        *place = &ability;
        ++Used;
    }
}

const TAbiSubU* TAbilityList::Best() const {
    const TAbiSubU* best = nullptr;
    for (const TAbiSubU* ability : *this)
        if (!best || ability->Value > best->Value) best = ability;
    return best;
}

bool AbilityApplies(const TAbiSubU& ability, int terrain, const TSubUnit* element) {
    const TAbiDef& def = *ability.Def;
    if (!def.AllowsValue(terrain)) return false;
    return !element || (def.InList1(element->GetSubType()) && def.InList2(element->GetFamily()));
}

int MoveBonusOf(const TAbiSubU& ability) {
    constexpr int PointsPerLevel = 5;
    return ability.Def->Params[0] + (ability.Value - 1) * PointsPerLevel;
}

int TTerrainCache::Put(int terrain, int value) {
    if (terrain < 0) return value;
    if (terrain >= CountOf(Values)) Values.resize(terrain + 1, Unknown);
    return Values[terrain] = value;
}
