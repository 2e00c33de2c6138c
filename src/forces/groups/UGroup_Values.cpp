// A group's sums and averages, its values in a siege, and what it is worth to its faction.
#include "forces/groups/UGroup_Common.h"
#include "game/UGameSim.h"

namespace {

/// `percentOf` reads the terrain's table for a weather and a sub type.
int AverageFirePercent(const TGroup& group, int regionUID, int (TTerrainDef::*percentOf)(int, int, int) const) {
    const TTerrainDef* terrain = RegionDefs.GetTerrainDef(regionUID);
    if (!terrain) return 0;
    const int weather = WeatherOfRegion(regionUID);
    int sum = 0, count = 0;
    for (const TSubUnit* element : group.Elements()) {
        if (element->IsLeader() && !element->IsLeaderWithTroops()) continue;
        if (element->GetSubType() == SubType::Supply) continue;
        sum += (terrain->*percentOf)(weather, element->GetSubType(), 1);
        ++count;
    }
    return sum / NonZero(count);
}

/// `side` is the EngineeringParam that an ability needs to count.
int GetSiegeValue(TGroup& group, int side) {
    group.CollectBattleAbilities();
    const TTerrainDef* terrain = group.GetBattleTerrain().Terrain;
    const double guns = SumOver(group.Elements(), [&](const TSubUnit& element) {
        if (element.GetSubType() != SubType::Artillery) return 0.0;
        const TBattleBonusAbiDesc bonus = group.GetBattleBonuses(terrain ? terrain->UID : NoUID, element);
        return element.GetPower() * (side == EngineeringParam::HelpsBesieger ? bonus.Off : bonus.Def) / 100;
    });
    int value =
        RandomRound(guns * (100 - group.GetStackCmdPenaltyDefault()) / 100 / std::max(1, sieValueForSiegeBonus));
    for (const TAbiSubU* ability : group.GetGroupAbilities(AbilityKind::Engineering))
        if (ability->Def->GetParam(side) == 1)
            value += ability->Value - 1 + ability->Def->GetParam(EngineeringParam::SiegeBonus);
    return value;
}

} // namespace

// --- Men and material

int TGroup::GetMenCount() const {
    return SumOver(Units, &TUnit::GetMenCount);
}

int TGroup::GetGunsCount() const {
    return SumOver(Units, &TUnit::GetGunsCount);
}

int TGroup::GetHorsesCount() const {
    return SumOver(Units, &TUnit::GetHorsesCount);
}

int TGroup::GetPlanesCount() const {
    return SumOver(Units, &TUnit::GetPlanesCount);
}

int TGroup::GetArmouredCount() const {
    return SumOver(Units, &TUnit::GetArmouredCount);
}

int TGroup::GetVehiclesCount() const {
    return SumOver(Units, &TUnit::GetVehiclesCount);
}

int TGroup::GetShipCount() const {
    return SumOver(Units, &TUnit::GetShipCount);
}

// --- Averages

int TGroup::GetAverageTQ() const {
    const int count = GetSubUnitCount();
    if (count == 0) return 1;
    const double mean = double(SumOver(Elements(), &TSubUnit::TQ)) / count;
    return Round((mean + MaxOver(Elements(), &TSubUnit::TQ)) / 2);
}

int TGroup::GetAverageAttackFirePercent(int regionUID) const {
    return AverageFirePercent(*this, regionUID, &TTerrainDef::GetATKFire);
}

int TGroup::GetAverageDefenseFirePercent(int regionUID) const {
    return AverageFirePercent(*this, regionUID, &TTerrainDef::GetDEFFire);
}

double TGroup::GetAverageLocalDayCost(TroopRole role, int terrain) const {
    if (terrain == NoUID) terrain = GetTerrainType();
    int sum = 0, count = 0;
    for (const TSubUnit* element : Elements()) {
        if (element->IsLeader() || element->IsSupport() != (role == TroopRole::Support)) continue;
        sum += element->GetLocalDayCost(terrain, GetWeather());
        ++count;
    }
    return double(sum) / NonZero(count);
}

// --- Sieges

TBattleTerrain TGroup::GetBattleTerrain() const {
    // The walls may be a friend's.
    if (const TRegionCmn* region = IsSheltered() ? GameSim->Regions->Fetch(StartSubSpace) : nullptr) {
        if (const TStructure* fort = region->Structures.FindFort(); fort && !fort->IsUnderConstruction())
            return {TerrainDefs.Fort, fort->IsFullyBreached() ? 1 : fort->Level};
        if (const TStructure* city = region->Structures.FindCity(); city && !city->IsUnderConstruction())
            return {TerrainDefs.City};
    }
    return {RegionDefs.GetTerrainDef(StartSubSpace)};
}

int TGroup::GetSiegeAttackValue() {
    return GetSiegeValue(*this, EngineeringParam::HelpsBesieger);
}

int TGroup::GetSiegeDefenseValue() {
    return GetSiegeValue(*this, EngineeringParam::HelpsBesieged);
}

// --- Worth

int TGroup::GetVPValue() const {
    return SumOver(Elements(), [](const TSubUnit& element) { return element.GetModel().VPValue; });
}

int TGroup::GetConscriptCost() const {
    return GetRecruitWorth().Conscripts;
}

TCosts TGroup::GetVPWorth() const {
    TCosts worth;
    worth.VP = GetVPValue();
    worth.Morale = Round(worth.VP / 100.0);
    for (const TSubUnit* element : Elements()) {
        const int political = element->PoliticalValue();
        const int times = element->IsLeader() ? 2 : political > 0 ? 1 : 0;
        if (times == 0) continue;
        worth.VP += times * OwnerOf(*this).ScaleByVP(political);
        worth.Morale += times * Round(political / 5.0);
    }
    return worth;
}

TCosts TGroup::GetRecruitWorth() const {
    TCosts worth;
    for (const TSubUnit* element : Elements()) {
        const TCosts& cost = element->GetModel().Cost;
        worth.Money += cost.Money;
        worth.Conscripts += cost.Conscripts;
        worth.WSU += cost.WSU;
    }
    return worth;
}

// --- At sea

int TGroup::GetBlockadeValue() const {
    return Round(SumOver(Units, &TUnit::GetTotalBlockade) * OMBHandlingPercent() / 100.0);
}

bool TGroup::IsBlockadeZone() const {
    const TRegion* region = pStartRegion();
    return region && region->IsBlockadeZone();
}

bool TGroup::IsCommerceZone() const {
    const TRegion* region = pStartRegion();
    return region && region->IsCommerceZone();
}

// --- What it can do

bool TGroup::CanBreach() const {
    using namespace Family;
    return HasElementMatching("*CanDoBreach*") || HasEntriesAt(AbilityKind::Engineering) ||
           CountElementsOfFamilies({HeavyVehicle, SuperHeavyVehicle, LightArtillery, MediumArtillery, HeavyArtillery,
                                    SuperHeavyArtillery, ArmoredTrain, Engineer}) > 0;
}

bool TGroup::CanBuildRail() const {
    return CountLineUnits() > 0 || CountElementsWithAttribute("*CanBuildRail*") > 0;
}

bool TGroup::CanDestroyRail() const {
    return CountLineUnits() > 0 || CountElementsWithAttribute("*CanDestroyRail*") > 0;
}

// --- The rest

int TGroup::GetStrongestUnitDefUID(int modelClass) const {
    if (!IsIndexOf(modelClass, Caches.MainUnitDef)) return NoUID;
    if (Caches.MainUnitDef[modelClass] == NoUID)
        CalcMainUnitDef(modelClass, modelClass == ModelClass::Ground ? SkipSupport::Yes : SkipSupport::No);
    return Caches.MainUnitDef[modelClass];
}

void TGroup::AddExperience(int points, ElementsOf selection) {
    for (TSubUnit* element : Elements())
        if (element->IsAmong(selection)) element->AddExperience(points);
}

std::string TGroup::GetDebugText() const {
    return Concat(UID, " ", GetName(), ", ", StartSubSpace, " ", GetStartRegionName(), ", Pow:", GetStrength(),
                  ", Count: ", Count(), "(l ", CountLeaderUnits(), "/L ", CountLineUnits(), "/S ", CountSupportUnits(),
                  ")");
}
