// What can be asked for at a peace, and what it costs in war score.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "factions/economy/UEconomy.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int WorthOfNothing = 9999;
/// A faction that holds no land any more cannot ask more for a region.
constexpr int MaxWorthWhenLandless = 100;
constexpr int PayablePercent = 80;
/// The colonial status of a land whose own nation lives on as a vassal.
constexpr int VassalStatus = 3;

int Percent(double value, int percent) {
    return Round(value * percent / 100);
}

/// The percentage of its value that a region is worth to the faction.
int Attachment(const TFaction& faction, int regionUID) {
    if (faction.IsCapital(regionUID))
        return faction.GetLegitRegions().Count() == 1 ? dipWSCoeffCapitalAlone : dipWSCoeffCapital;
    if (faction.GetDeJureRegions().Contains(regionUID)) return dipWSDeJure;
    if (faction.GetNationalRegions().Contains(regionUID)) return dipWSNational;
    return faction.GetClaimedRegions().Contains(regionUID) ? dipWSClaimed : 100;
}

} // namespace

TDoubleList TFaction::GetClaimableRegions(const TFaction& holder) const {
    TIntList wanted = GetClaimedRegions();
    for (int region : GetNationalRegions()) wanted.AddUnique(region);
    for (int region : GetDeJureRegions()) wanted.AddUnique(region);

    const OwnerHoldsLand holdsLand{holder.OwnsAnyRegion()};
    TDoubleList claimable;
    for (int region : wanted)
        if (holder.GetLegitRegions().Contains(region) && !GetLegitRegions().Contains(region))
            claimable.Add(region, holder.GetRegionWorth(region, holdsLand));
    return claimable;
}

std::vector<TColonialArea*> TFaction::GetColoniesHeldBy(const TFaction& holder) const {
    std::vector<TColonialArea*> colonies = holder.GetOwnedColonialAreas();
    std::erase_if(colonies, [](const TColonialArea* colony) { return colony->GetStatus() > ColonyStatus::Colony; });
    return colonies;
}

std::vector<TFaction*> TFaction::GetFreeableNations(const TFaction& holder) const {
    std::vector<TFaction*> nations;
    for (TFaction* nation : *GameSim->Factions)
        if (nation != &holder && !nation->IsTribal() && !nation->Territory.CapitalRegion &&
            holder.GetLegitRegions().Contains(KeyRegionOf(nation)))
            nations.push_back(nation);

    for (const TColonialArea* colony : holder.GetOwnedColonialAreas()) {
        if (colony->GetStatus() != VassalStatus) continue;
        for (TFaction* tribe : GameSim->Regions->GetFactionsInRegion(colony->CapitalUID))
            if (tribe->IsTribal() && KeyRegionOf(tribe) == colony->CapitalUID) nations.push_back(tribe);
    }
    return nations;
}

int TFaction::GetRegionWorth(int regionUID, OwnerHoldsLand holdsLand, GainedByWar byWar) const {
    int worth = Percent(GameSim->Regions->GetRegionValue(regionUID), Attachment(*this, regionUID));
    worth = Clamp(worth, dipWSMinWorth, dipWSMaxWorth);
    if (holdsLand == OwnerHoldsLand::No) worth = std::min(worth, MaxWorthWhenLandless);
    return byWar == GainedByWar::Yes ? Percent(worth, dipWSGainFromWar) : worth;
}

int TFaction::SumRegionsValue(std::span<const int> regionUIDs) const {
    int sum = 0;
    for (int region : regionUIDs) sum += GameSim->Regions->GetRegionValue(region);
    return 2 * sum;
}

int TFaction::GetCapitalWorth(const TFaction* nation) const {
    const int capital = KeyRegionOf(nation);
    return capital == NoUID ? WorthOfNothing : nation->GetRegionWorth(capital, OwnerHoldsLand{OwnsAnyRegion()});
}

int TFaction::GetWealth() const {
    const double liquid = double(GetMoney()) + GetTradeableStockValue() + GetCapital();
    double built = 0;
    for (const TStructure* structure : ListStructures()) {
        TCosts price = structure->GetDef().Cost;
        price.Days = 0; // a time, which has no market value
        built += GameSim->Economy->GetListValue(CostRecordToResourceList(price));
    }
    return Percent(Percent(liquid, 2) + Percent(built, 10), 5);
}

int TFaction::GetPayableAmount(int amount) const {
    return std::min(amount, Percent(GetMoney(), PayablePercent));
}

int TFaction::CalcDiminishingCost(int amount, int payments) const {
    // The first five payments count a twentieth each, the next five a thirtieth, later ones a fiftieth.
    constexpr std::int64_t Denominator = 300;
    const std::int64_t first = Clamp(payments, 0, 5), second = Clamp(payments, 5, 10) - 5;
    const std::int64_t later = Clamp(payments, 10, 1'000'000) - 10;
    const std::int64_t shares = first * (Denominator / 20) + second * (Denominator / 30) + later * (Denominator / 50);
    return ClampToInt((std::max(amount, 0) * shares + Denominator - 1) / Denominator);
}

int TFaction::GetDemobilizationCost(int first, int second) const {
    constexpr int WeightByProjection[] = {100, 125, 200};
    const int projection = Attributes.GetValue(FacAttrib::Projection);
    const double firstWeight = GetNationalRegions().Count() * 10 + 50;
    const double secondWeight = IsIndexOf(projection, WeightByProjection) ? WeightByProjection[projection] : 50;
    return Round((first * firstWeight + second * secondWeight) / 100);
}
