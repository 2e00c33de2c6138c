// The leaders who are passed over, by appointments and by promotions.
#include "factions/military/USlights.h"

#include "factions/UFaction.h"
#include "forces/UForceTypes.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"

namespace {

/// So many points of a slighted leader's political value cost one point of morale.
constexpr int PoliticalValuePerMorale = 5;

} // namespace

TCosts GetPriceOfSlight(const TSubUnit& leader) {
    return {.Morale = leader.PoliticalValue() / PoliticalValuePerMorale,
            .VP = leader.GetFaction()->ScaleByVP(leader.PoliticalValue())};
}

TSubUnit* FindPassedOver(const TSubUnit& chosen) {
    const int kind = chosen.IsLandLeader()    ? ForceKind::Land
                     : chosen.IsNavalLeader() ? ForceKind::Naval
                                              : chosen.GetGroup()->GetKind();
    return chosen.GetFaction()->FindPrevalentLeader(chosen, kind, HQRule::No, ExcludeGHQ::Yes);
}

std::vector<TSubUnit*> ListPromoted(const TFaction& faction) {
    std::vector<TSubUnit*> promoted;
    for (const TGroup* group : faction.Groups) {
        if (!group->HasSpecOrder(SpecialOrder::PromoteLeader)) continue;
        for (TSubUnit* element : group->Elements()) {
            const TUnit* unit = element->GetUnit();
            const bool isFirst = promoted.empty() || promoted.back()->GetUnit() != unit;
            if (element->IsLeader() && element->IsPromotable() && unit->PromotionRequest == 1 && isFirst)
                promoted.push_back(element);
        }
    }
    return promoted;
}

TSubUnit* FindAngeredByPromotion(const TSubUnit& leader, const std::vector<TSubUnit*>& promoted) {
    std::vector<int> excluded;
    for (const TSubUnit* other : promoted) excluded.push_back(other->UID);
    const int kind = leader.IsNavalLeader() ? ForceKind::Naval : ForceKind::Land;
    TSubUnit* rival =
        leader.GetFaction()->FindSeniorLeader(leader.GetNationTag(), leader.GetLeaderRank(), excluded, kind);
    return rival && rival->GetSeniority() + SeniorityMargin < leader.GetSeniority() ? rival : nullptr;
}

TCosts GetPriceOfPromotionBefore(const TSubUnit& rival) {
    constexpr int angerPercent = 50;
    TCosts price = GetPriceOfSlight(rival);
    price.Morale = Round(1.0 * rival.PoliticalValue() / PoliticalValuePerMorale * angerPercent / 100);
    return price;
}
