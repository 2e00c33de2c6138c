// Raising units: where a faction may, what happens when it does, and calling up or sending home many at once.
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "factions/military/UPathProbe.h"
#include "factions/military/URecruitRefusals.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "script/UScriptEngine.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cmath>

namespace {

/// TUnitDef::RaiseRule: the sort of place that a unit needs.
namespace RaiseIn {
enum : int { Town, Harbor, Industry, Shipyard, Objective, Wilderness, AnyCity, Capital, RailwayCity, Fort };
}

constexpr int NavalBaseRequired = 2; ///< of bldNavalBaseNeeds

// --- Where a unit may be raised

bool LiesInRecruitingArea(const TUnitDef& def, int regionUID) {
    return def.Area == NoUID || Areas.RegionInList(def.Area, regionUID) ||
           (def.AltArea != NoUID && Areas.RegionInList(def.AltArea, regionUID));
}

/// What is only ordered can still be taken back, and recruits are raised before its works begin.
const TStructure* IfBegun(const TStructure* structure) {
    return structure && !structure->IsNotStarted() ? structure : nullptr;
}

int CheckRaiseRule(int rule, const TRegion& view) {
    using namespace RecruitRefusal;
    const auto need = [](bool given, int refusal) { return given ? None : refusal; };
    const auto makesWarSupplies = [&] { return view.GetAssetsProduction(TRegion::OnlyWhenDue::No).WSU != 0; };
    const TStructure *city = IfBegun(view.FindCity()), *harbor = IfBegun(view.FindHarbor());

    switch (rule) {
    case RaiseIn::Town: return city ? need(city->Level > 1, SmallCity) : NoCity;
    case RaiseIn::AnyCity: return need(city, NoCity);
    case RaiseIn::Harbor: return need(harbor, NoHarbor);
    case RaiseIn::Wilderness: return need(!GameSim->Regions->GetCityStructure(view.UID), NotWild);
    case RaiseIn::Capital: return need(view.IsKeyRegion(), NotCapital);
    case RaiseIn::Objective:
        return need(GameSim->Regions->GetStrategicValue(view.GetFaction(), view.UID, ValueFor::Faction) != 0,
                    NotStrategic);
    case RaiseIn::Industry: return need(makesWarSupplies(), NoIndustry);
    case RaiseIn::RailwayCity: return need(city && view.GetCmn().HasRailway(), NoRailwayCity);
    case RaiseIn::Fort: return need(IfBegun(view.FindFort()), NoFort);
    case RaiseIn::Shipyard: return need(harbor && makesWarSupplies(), NoShipyard);
    default: return None;
    }
}

bool HasNeededStructures(const TUnitDef& def, const TRegion& view) {
    if (bldNavalBaseNeeds == NavalBaseRequired && def.GetKind() == ForceKind::Naval &&
        !view.Structures.HasAttribute("*NavalBuild*", OnlyBuilt::Yes))
        return false;
    for (const TAttributes::TEntry& need : def.BuildAttributes.Entries())
        if (view.Structures.GetMaxAttribute(need.Tag, OnlyBuilt::Yes) < need.Value) return false;
    return true;
}

/// What a region has against a unit, whatever the force pool says.
int CheckPlace(const TFaction& faction, int regionUID, int unitDefUID) {
    using namespace RecruitRefusal;
    if (!RegionDefs.IsLandRegion(regionUID)) return WaterRegion;

    const TUnitDef& def = *UnitDefs.Get(unitDefUID);
    const TRegion& view = faction.Regions->At(regionUID);
    TRegionCmn& region = view.GetCmn();
    const bool partisans = def.RaiseRule == RaiseIn::Wilderness;

    if (region.IsBlocked()) return Blocked;
    if (region.Owner != &faction && !partisans) return NotOwned;
    if (view.Control < bldMinControlBuildUnit) return LowControl;
    if (view.GetLoyalty() < bldMinLoyaltyBuildUnit) return LowLoyalty;
    if (!partisans && view.IsContested()) return Contested;
    if (view.SumBuildWeight(def.GetClass()) < faction.GetUsedBuildCapacity(regionUID, def.GetClass()) + def.BuildWeight)
        return NoCapacity;
    if (!LiesInRecruitingArea(def, regionUID)) return OutsideArea;
    if (const int refusal = CheckRaiseRule(def.RaiseRule, view); refusal != None) return refusal;
    if (!HasNeededStructures(def, view)) return MissingStructure;
    if (rulSocialMode >= RuleMode::Simple && region.GetPopTotal() == 0 &&
        faction.GetUnitDefCost(unitDefUID).Conscripts > 0)
        return NoPopulation;
    return None;
}

// --- Raising one

TGroup* GroupForRecruits(TFaction& faction, TRegion& view, int kind) {
    for (TGroup* group : view.Groups) {
        const auto isBeingRaised = [](const TUnit* unit) { return unit->HasMarkedElement(); };
        if (group->GetKind() == kind && !group->IsFull() &&
            std::all_of(group->Units.begin(), group->Units.end(), isBeingRaised))
            return group;
    }
    const bool sheltered = kind == ForceKind::Land && view.FindCityScape();
    return faction.CreateGroup(view, NewUID, Posture::Passive, sheltered ? Shelter::InStructure : Shelter::No, 0, kind,
                               GenName);
}

template <class Test>
std::vector<TUnit*> ListUnitsBySoonestReady(const TFaction& faction, Test test) {
    std::vector<TUnit*> units = faction.GetAllUnits();
    std::erase_if(units, [&](const TUnit* unit) { return !test(*unit); });
    std::stable_sort(units.begin(), units.end(), TUnit::CompareByRecoveryDays);
    return units;
}

// --- Choosing the place

/// CheckPlace, or what asks the force pool too.
using TRefusalTest = int(const TFaction& faction, int regionUID, int unitDefUID);

TRegion* DrawObjectiveFor(TFaction& faction, const TUnitDef& def, TRefusalTest test) {
    TRandomBag bag;
    for (const auto& objective : faction.Victory.Objectives) {
        TRegion* view = faction.Regions->Fetch(objective.Key);
        if (view && !view->IsContested() && (def.GetKind() != ForceKind::Naval || view->HarborOperating))
            bag.Add(view->UID, objective.Value);
    }
    while (TRegion* view = faction.Regions->Find(bag.DrawOnce()))
        if (test(faction, view->UID, def.UID) == RecruitRefusal::None) return view;
    return nullptr;
}

/// In the words of the script command SelectRegInArea.
std::string_view SelectionCriteria(int rule) {
    switch (rule) {
    case RaiseIn::Town: return "OwnedCities;NotEnemy;Squared";
    case RaiseIn::Harbor: return "OpenHarbor;NotEnemy;Squared";
    case RaiseIn::Industry: return "WarSupplies;NotEnemy;Squared";
    case RaiseIn::Shipyard: return "OpenHarborWSU;NotEnemy;Squared";
    case RaiseIn::Wilderness: return "WildTerrains;NotEnemy";
    case RaiseIn::AnyCity: return "OwnedCitiesEmptyFirst;NotEnemy";
    case RaiseIn::Objective:
    case RaiseIn::Capital: return "OwnedObjCities;NotEnemy";
    default: return "NotEnemy";
    }
}

TRegion* DrawRegionOfAreaFor(TFaction& faction, const TUnitDef& def, TRefusalTest test) {
    constexpr int Attempts = 4, AttemptsInFirstArea = 2;
    for (int attempt = 0; attempt < Attempts; ++attempt) {
        const bool inAltArea = def.Area == NoUID || (attempt >= AttemptsInFirstArea && def.AltArea != NoUID);
        TRegion* view = def.RaiseRule == RaiseIn::Capital ? faction.Territory.CapitalRegion : nullptr;
        if (!view)
            view = TScriptEngine::SelectRegionInArea(faction, inAltArea ? def.AltArea : def.Area,
                                                     SelectionCriteria(def.RaiseRule));
        if (view && test(faction, view->UID, def.UID) == RecruitRefusal::None) return view;
    }
    return nullptr;
}

TRegion* DrawPlaceFor(TFaction& faction, const TUnitDef& def, TRefusalTest test) {
    return def.Area == NoUID && def.AltArea == NoUID ? DrawObjectiveFor(faction, def, test)
                                                     : DrawRegionOfAreaFor(faction, def, test);
}

/// The depot, not yet listed, where the most senior of such commanders stands; -1 when there is none.
template <class Test>
int FindSeniorCommandersDepot(const TFaction& faction, const std::vector<int>& listed, Test test) {
    const TSubUnit* best = nullptr;
    for (const TRegion* view : *faction.Regions) {
        if (!view->FindDepot() || Contains(listed, view->UID)) continue;
        for (const TGroup* group : view->Groups) {
            const TSubUnit* commander = group->GetCommander();
            if (commander && test(*commander) && (!best || commander->GetSeniority() < best->GetSeniority()))
                best = commander;
        }
    }
    return best ? best->GetRegionUID() : NoUID;
}

bool MatchesFilter(const TUnitDef& def, std::string_view filter) {
    return filter.empty() || def.Attributes.HasAnyTag(filter);
}

void SendHome(TFaction& faction, TUnit& unit) {
    TGroup& group = Need(unit.GetParentGroup(), "group");
    const int regionUID = group.StartSubSpace;
    faction.AddAssets(faction.GetUnitDefCost(unit.UnitType));
    faction.Events->MakeUnitDismissedEvent(unit.GetDisplayName(), regionUID);
    group.RemoveUnit(unit);
    faction.Caches.UnitDefCounts.clear();
    if (group.IsEmpty())
        faction.KillGroup(group, KillWhen::Always);
    else
        group.Update(UpdateLevel::Full);
    GameSim->Regions->Update(regionUID);
}

/// What a unit is to a reduction: those that stay count among the number that it is a share of.
enum class Fate { NotMeant, Stays, MayGo };
enum class Leaders : bool { GoToo, Stay };

template <class Judge>
int DisbandShare(TFaction& faction, int percent, const char* operation, Leaders leaders, Judge judge) {
    int disbanded = 0;
    Guarded({operation, FullDebug ? Critical : Reporting}, [&] {
        int meant = 0;
        TRandomPntBag<TUnit> bag;
        for (const TGroup* group : faction.Groups)
            for (TUnit* unit : group->Units) {
                const Fate fate = judge(*unit);
                meant += fate != Fate::NotMeant;
                if (fate == Fate::MayGo) bag.Add(unit);
            }

        const int wanted = RandomRound(double(meant) * percent / 100);
        while (disbanded < wanted && !bag.IsEmpty()) {
            TUnit& unit = *bag.DrawOnce();
            if (leaders == Leaders::Stay && unit.HasLeader()) unit.SliceToElements(SliceOff::Leaders);
            if (leaders == Leaders::Stay && unit.HasLeader()) continue;
            SendHome(faction, unit);
            ++disbanded;
        }
    });
    return disbanded;
}

} // namespace

std::string DescribeRefusal(const TFaction& faction, int region, const TUnitDef& def, int refusal) {
    using namespace RecruitRefusal;
    if (refusal != NoCapacity) return TGameSim::GetUnitBuildCondText(refusal);
    const TRegion& view = faction.Regions->At(region);
    const int room = view.SumBuildWeight(def.GetClass());
    const bool isNaval = def.GetKind() == ForceKind::Naval;
    // Where nothing gives room, the player is told what would; but some units are raised only where there is no town.
    if (room == 0 && def.RaiseRule != RaiseIn::Wilderness && !(isNaval ? view.FindHarbor() : view.FindCity()))
        return TGameSim::GetUnitBuildCondText(isNaval ? NoHarbor : NoCity);
    return TGameSim::GetUnitBuildCondText(refusal, room - faction.GetUsedBuildCapacity(region, def.GetClass()),
                                          def.BuildWeight);
}

int TFaction::CanRecruitUnitIn(int regionUID, int unitDefUID) const {
    const int allowed = GetForcePoolAvailable(unitDefUID);
    if (allowed - GetUnitDefCounts(unitDefUID) <= 0) return RecruitRefusal::PoolExhausted;
    return CheckPlace(*this, regionUID, unitDefUID);
}

int TFaction::GetUsedBuildCapacity(int regionUID, int unitClass) const {
    const TRegion* view = Regions->Find(regionUID);
    if (!view) return 0;
    int used = 0;
    for (const TGroup* group : view->Groups)
        for (const TUnit* unit : group->Units)
            if (unit->HasMarkedElement() && (unitClass == AnyKind || unit->GetUnitDef().GetClass() == unitClass))
                used += unit->GetUnitDef().BuildWeight;
    return used;
}

TUnit* TFaction::RecruitUnit(int regionUID, int unitDefUID, CheckRecruit check, PayRecruit pay) {
    const TUnitDef* def = UnitDefs.Get(unitDefUID);
    TRegion* view = Regions->Fetch(regionUID);
    if (!def || !view) return nullptr;
    if (check == CheckRecruit::Yes && CanRecruitUnitIn(regionUID, unitDefUID) != RecruitRefusal::None) return nullptr;
    const TCosts cost = GetUnitDefCost(unitDefUID);
    if (pay == PayRecruit::Yes && !CanChangeAssets(cost)) return nullptr;

    TGroup* group = GroupForRecruits(*this, *view, def->GetKind());
    TUnit* unit = group ? group->CreateUnit(unitDefUID) : nullptr;
    if (!unit) {
        if (group && group->IsEmpty()) KillGroup(*group);
        return nullptr;
    }
    if (pay == PayRecruit::Yes) PayAssets(cost);

    unit->Reinforce();
    if (!unit->IsLeaderOnly()) {
        unit->SetCohesionAll(1);
        unit->SetHitsAll(1);
        unit->SetElementsMarked(true);
    }
    Caches.UnitDefCounts.clear();
    group->Update(UpdateLevel::Full);
    GameSim->Regions->Update(regionUID);
    return unit;
}

std::vector<TUnit*> TFaction::ListUnitsInBuild() const {
    return ListUnitsBySoonestReady(*this, [](const TUnit& unit) { return unit.HasMarkedElement(); });
}

std::vector<TUnit*> TFaction::ListUnitsBeingRaised() const {
    return ListUnitsBySoonestReady(*this, [](const TUnit& unit) { return unit.IsNewRecruit(); });
}

TDoubleList TFaction::CalcListRecruitRegions(int unitDefUID, int targetUID, LandTransport transport) {
    constexpr const char* Operation = "TFaction.CalcListRecruitRegions";
    TDoubleList daysByRegion;
    Guarded(Operation, [&] {
        if (Caches.MoveRegions.empty()) BuildAccessMap();
        const int landAsset = GetSupplyNetworkUnitUID();
        if (landAsset == NoUID) return TPathProbe::ReportNoAssetUnit(Operation);

        const bool naval = Need(UnitDefs.Get(unitDefUID), "unit definition").GetKind() == ForceKind::Naval;
        const int navalAsset = naval ? GetNavalUnitUID() : NoUID;
        const auto eligibleAmong = [&](std::vector<int> regionUIDs) {
            std::erase_if(regionUIDs, [&](int region) {
                return !Regions->Find(region) || CanRecruitUnitIn(region, unitDefUID) != RecruitRefusal::None;
            });
            return regionUIDs;
        };
        // The regions are judged before the probe exists: it counts as one of the faction's units.
        const auto tryRegions = [&](const std::vector<int>& candidates) {
            const std::vector<int> eligible = eligibleAmong(candidates);
            if (eligible.empty()) return;
            const TPathProbe probe(*this, targetUID, navalAsset != NoUID ? navalAsset : landAsset,
                                   naval ? "RecruitmentNavPFUnit" : "RecruitmentLandPFUnit");
            probe.Element().Probe.PFSeaCrossing = !naval && transport == LandTransport::Yes;
            for (int region : eligible)
                if (const auto days = probe.FindWay(region, targetUID)) daysByRegion.Add(region, *days);
        };

        tryRegions(RegionDefs.GetRegionsList(targetUID, sysRegMaxListDepth / 2));
        if (daysByRegion.IsEmpty()) tryRegions(RegionDefs.GetRegionsList(targetUID, sysRegMaxListDepth));
        if (daysByRegion.IsEmpty()) {
            std::vector<int> everywhere;
            for (const TRegion* view : *Regions) everywhere.push_back(view->UID);
            tryRegions(everywhere);
        }
        daysByRegion.Sort(Descending::No, ByValue::Yes);
    });
    return daysByRegion;
}

TRegion* TFaction::ChooseRecruitRegion(const TUnitDef& def) {
    return DrawPlaceFor(*this, def, [](const TFaction& faction, int regionUID, int unitDefUID) {
        return faction.CanRecruitUnitIn(regionUID, unitDefUID);
    });
}

std::vector<int> TFaction::ListDeploymentRegions(int maxCount) const {
    constexpr int ObjectivesTried = 7;
    std::vector<int> listed;
    const auto add = [&](int region) {
        if (region != NoUID && !Contains(listed, region)) listed.push_back(region);
    };
    const auto addObjective = [&](int index) {
        const int region = GetObjective(index);
        if (region != NoUID && GameSim->Regions->IsObjectiveHeld(*this, region)) add(region);
    };

    // Nobody is sent to a capital that has fallen.
    if (const TRegion* capital = GetCapitalRegion(); capital && capital->GetCmn().Owner == this) add(capital->UID);
    addObjective(0);
    addObjective(1);
    add(FindSeniorCommandersDepot(
        *this, listed, [](const TSubUnit& leader) { return leader.GetLeaderRank() == TSubUnit::MaxLeaderRank; }));
    addObjective(2);
    add(FindSeniorCommandersDepot(*this, listed,
                                  [](const TSubUnit& leader) { return leader.HasAttribute("*ActAsRallyPoint*"); }));
    for (int index = 3; index < ObjectivesTried; ++index) addObjective(index);

    listed.resize(Clamp(maxCount, 0, CountOf(listed)));
    return listed;
}

void TFaction::Mobilize(int percent, std::string_view filter) {
    constexpr int MaxExperienceLevels = 4;
    TRandomBag bag;
    int officersNeeded = 0;
    for (const auto& entry : GetUnitsCurrentForcePool(IgnorePeace::Yes)) {
        const TUnitDef& def = *UnitDefs.Get(entry.Key);
        if (!MatchesFilter(def, filter)) continue;
        bag.Add(def.UID, entry.Value);
        officersNeeded += GetUnitDefCost(def.UID).Officers;
    }

    // The more officers there are for each new unit, the better it is trained.
    const double officersPerPost = double(GetOfficers()) / std::max(1, PercentOf(officersNeeded, percent));
    const int levels = std::min(Round(std::sqrt(std::max(0.0, officersPerPost))), MaxExperienceLevels);

    int raises = PercentOf(bag.Count(), percent);
    while (const TUnitDef* def = UnitDefs.TryGet(bag.Draw(RemoveDrawn::Yes))) {
        if (const TRegion* view = DrawPlaceFor(*this, *def, CheckPlace)) { // reservists come in peace too
            --raises;
            if (TUnit* unit = RecruitUnit(view->UID, def->UID, CheckRecruit::No, PayRecruit::No))
                unit->GrantExperienceLevels(levels, ElementsOf::Troops);
        }
        if (raises <= 0) break;
    }
}

int TFaction::Demobilize(int percent, std::string_view filter) {
    return DisbandShare(*this, percent, "TFaction.Demobilize", Leaders::GoToo, [&](const TUnit& unit) {
        return MatchesFilter(unit.GetUnitDef(), filter) ? Fate::MayGo : Fate::NotMeant;
    });
}

int TFaction::Disarm(int kind, int percent) {
    constexpr int MostPercent = 90;
    percent = Clamp(percent, 0, MostPercent);
    return DisbandShare(*this, percent, "TFaction.Disarm", Leaders::Stay, [&](const TUnit& unit) {
        const bool ship = unit.GetKind() == ForceKind::Naval;
        if (unit.IsLeaderOnly() || ship != (kind == ForceKind::Naval)) return Fate::NotMeant;
        return ship && unit.GetParentGroup()->HasLandAndNavalUnits() ? Fate::Stays : Fate::MayGo;
    });
}
