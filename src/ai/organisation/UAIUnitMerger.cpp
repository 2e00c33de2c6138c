// Which units the computer opponent merges into a division, under either rule of combination.
#include "ai/organisation/UAIUnitMerger.h"

#include "ai/UAIEngine.h"
#include "ai/UAIGroups.h"
#include "foundation/lists/URandomBag.h"

bool TAIUnitMerger::CanMergeIntoUnit(TUnit& partner) const {
    using namespace Family;
    constexpr int MostSkirmishers = 2, MostHorse = 3;
    const bool byLeader = Regime == DivisionsBy::Leader;
    if (!Division.CanCombineWith(partner)) return false;
    if (partner.CountElementsOfFamilies({Leader, GHQ, HQDiv, Raider, Supply, Goods, Service, Engineer, NavalEngineer}) >
        0)
        return false;
    if (byLeader && partner.CountElementsOfFamilies({SuperHeavyVehicle, HeavyArtillery, ArmoredTrain}) > 0)
        return false;

    const auto together = [&](const TCodeSet& families) {
        return Division.CountElementsOfFamilies(families) + partner.CountElementsOfFamilies(families);
    };
    const bool isLight = Division.CountElementsOfFamilies({Leader, HQDiv, LightInfantry, Skirmisher, Raider, Cavalry,
                                                           HeavyCavalry}) == Division.Count();
    if (!isLight && together({LightInfantry, Skirmisher}) > MostSkirmishers) return false;
    if (isLight && (byLeader || Division.CountElementsOfType(HeavyCavalry) == 0)) return true;
    return together({Cavalry, HeavyCavalry}) <= MostHorse;
}

bool TAIUnitMerger::MergeIntoUnit(TUnit* partner) {
    if (!partner || !CanMergeIntoUnit(*partner)) return false;
    const std::string name = partner->GetDisplayName();
    if (!Division.CombineWith(*partner)) return false;
    const TGroup& group = *Division.GetParentGroup();
    const bool byLeader = Regime == DivisionsBy::Leader;
    TAIEngine::LogAI(
        {byLeader ? "_PCO_" : "_CUH_", name, "has been merged into",
         byLeader ? Concat(Named(Division), " (", Division.GetSubUnit(0)->GetName(), ')') : Named(Division), "in",
         Named(group), Named(HomeOf(group))});
    return true;
}

bool TAIUnitMerger::MergeDrawnUnit() {
    return MergeIntoUnit(DrawPartner(WeighByHits::Yes)) || MergeIntoUnit(DrawPartner(WeighByHits::No));
}

TUnit* TAIUnitMerger::DrawPartner(WeighByHits byHits) const {
    const bool needsLine = Division.IsSupportUnit();
    TRandomPntBag<TUnit> bag;
    for (TUnit* unit : Division.GetParentGroup()->Units)
        if (unit != &Division && !unit->IsLeaderOnly() && (!needsLine || unit->IsLineUnit()))
            bag.Add(unit, byHits == WeighByHits::Yes ? std::min(MaxBagWeight, unit->GetTotalHits()) : 1);
    return bag.Draw();
}

bool IsSmallerThan(const TUnit& unit, int percent) {
    return unit.Count() * 100 < subMaxNbPerUnit * percent;
}

bool IsOpenDivision(const TUnit& unit) {
    return unit.IsCombatUnit() && unit.Count() < subMaxNbPerUnit;
}

TGroup* DrawHostFor(const TUnit& division) {
    const TGroup& own = *division.GetParentGroup();
    TGroup* host = HomeOf(own).PickRandomGroup(PickMask::ByLineUnits);
    const bool suits =
        host && host != &own && host->IsLand() && host->GetNonCombatSize() > DivisionFodder && IsMobile(*host);
    return suits ? host : nullptr;
}

void TransferDivision(const char* tag, TUnit& division, TGroup& host) {
    TAIEngine::LogAI({tag, Named(division), "has been transferred into", Named(host), Named(HomeOf(host))});
    TransferUnit(division, host);
}
