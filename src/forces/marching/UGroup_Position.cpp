// Where a group stands, what it is called and whose it is.
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/UPassengers.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "script/UScriptEngine.h"
#include "world/map/UArea.h"

namespace {

constexpr int UsualPlace = -1;

TRegion* RegionOnMainMap(const TGroup& group, const char* operation, int space, int regionUID) {
    if (space != MainMapUID) {
        LogMsg({operation, group.UID, group.GetName(), "not on main map"}, Critical);
        return nullptr;
    }
    TFaction* faction = group.GetFaction();
    return faction ? faction->Regions->Fetch(regionUID) : nullptr;
}

std::string NameOfRegion(const TGroup& group, const char* operation, const TRegion* region, int space, int regionUID) {
    if (region) return region->GetName();
    LogMsg({operation, "Exception caught:", group.UID, group.GetName(), space, regionUID, "no such region"}, Error);
    return {};
}

bool MayChange(const TGroup& group, const char* operation, const char* refusal, int current) {
    if (!group.PositionChangeAllowed)
        LogMsg({operation, "Group (UID, Name):", group.UID, group.GetName(), refusal, current}, Critical);
    return group.PositionChangeAllowed;
}

TPoint PlaceIn(const TGroup& group, int regionUID) {
    return GameSim->GetCoo(group.GetFaction(), regionUID, group.GetKind());
}

/// It marches, now or when its recruits are ready, or all of it is still in training.
bool IsBusy(const TGroup& group) {
    return group.IsMoving() || group.DelayedMoveTarget > 0 || AllWhere(group.Units, &TUnit::HasMarkedElement);
}

TGroup* CentreMapOn(TGroup* group) {
    Display().CentreMap(group->StartX, group->StartY);
    return group;
}

} // namespace

// --- Faction and regions

TFaction* TGroup::GetFaction() const {
    return GameSim->Factions->GetFactionByUID(FactionUID);
}

std::string TGroup::GetFactionName() const {
    const TFaction* faction = GetFaction();
    return faction ? faction->GetName() : std::string();
}

TRegion* TGroup::pStartRegion() const {
    return RegionOnMainMap(*this, "TGroup.pStartRegion", StartGameSpace, StartSubSpace);
}

TRegion* TGroup::pEndRegion() const {
    return RegionOnMainMap(*this, "TGroup.pEndRegion", EndGameSpace, EndSubSpace);
}

TRegion* TGroup::GetPrevRegion() const {
    const TFaction* faction = GetFaction();
    return faction && PrevSubSpace != NoUID ? faction->Regions->Fetch(PrevSubSpace) : nullptr;
}

std::string TGroup::GetStartRegionName() const {
    return NameOfRegion(*this, "TGroup.GetStartRegionName", pStartRegion(), StartGameSpace, StartSubSpace);
}

std::string TGroup::GetEndRegionName() const {
    return NameOfRegion(*this, "TGroup.GetEndRegionName", pEndRegion(), EndGameSpace, EndSubSpace);
}

int TGroup::GetTerrainType() const {
    return TerrainOfRegion(StartSubSpace);
}

int TGroup::GetWeather() const {
    return WeatherOfRegion(StartSubSpace);
}

const TArea* TGroup::GetGrandArea() const {
    return Areas.GetGrandAreaOfRegion(StartSubSpace);
}

bool TGroup::IsInArea(const TArea& area) const {
    return area.ContainsRegion(StartSubSpace);
}

TArea* TGroup::GetFactionArea() const {
    const TFaction* faction = GetFaction();
    const TArea* theater = GetGrandArea();
    if (!faction || !faction->AI.Theaters || !theater) return nullptr;
    return FirstWhere(*faction->AI.Theaters, [&](const TArea& own) { return own.UID == theater->UID; });
}

bool TGroup::IsInHarbor() const {
    const TRegion* region = IsNaval() ? pStartRegion() : nullptr;
    return region && region->IsPort();
}

void TGroup::RefreshAdjacentRegions() {
    Move.AdjacentRegions =
        IsLand() ? RegionDefs.GetAdjLandRegionsList(StartSubSpace) : RegionDefs.GetAdjWaterRegionsList(StartSubSpace);
}

// --- Setting its place

void TGroup::SetStartGameSpace(int space) {
    if (MayChange(*this, "TGroup.SetStartGameSpace", "not allowed to modify StartGameSpace property:", StartGameSpace))
        StartGameSpace = space;
}

void TGroup::SetStartSubSpace(int regionUID) {
    if (!MayChange(*this, "TGroup.SetStartSubSpace", "not allowed to modify StartSubSpace property:", StartSubSpace))
        return;
    StartSubSpace = regionUID;
    for (TUnit* unit : Units) {
        unit->StartSubSpace = regionUID;
        unit->DaysSpent = 0;
    }
}

void TGroup::SetEndSubSpace(int regionUID) {
    if (MayChange(*this, "TGroup.SetEndSubSpace", "not allowed to modify EndSubSpace property:", EndSubSpace))
        EndSubSpace = regionUID;
}

void TGroup::SetDestination(int regionUID) {
    EndSubSpace = regionUID;
}

void TGroup::SetStartX(int x) {
    StartX = x == UsualPlace ? PlaceIn(*this, StartSubSpace).X : x;
}

void TGroup::SetStartY(int y) {
    StartY = y == UsualPlace ? PlaceIn(*this, StartSubSpace).Y : y;
}

void TGroup::SetEndX(int x) {
    EndX = x == UsualPlace ? PlaceIn(*this, EndSubSpace).X : x;
}

void TGroup::SetEndY(int y) {
    EndY = y == UsualPlace ? PlaceIn(*this, EndSubSpace).Y : y;
}

void TGroup::ResetEndPosition() {
    SetEndX(UsualPlace);
    SetEndY(UsualPlace);
}

void TGroup::ResetCounterPositions() {
    // Whoever is in a town or a harbour stays there, and his way leads out of it.
    const bool isInside = IsInStructureOrHarbor();
    if (!isInside) {
        SetStartX(UsualPlace);
        SetStartY(UsualPlace);
    }
    if (!isInside || EndSubSpace != StartSubSpace) ResetEndPosition();
}

// --- Identity

int TGroup::GetROE() const {
    return rulROE ? ROE : Engagement::Normal;
}

void TGroup::SetROE(int roe) {
    if (rulROE) ROE = roe;
}

void TGroup::SetUID(int uid) {
    UID = uid;
    for (TUnit* unit : Units) unit->ParentGroupUID = uid;
}

const TFactionDef* TGroup::GetDisplayFaction() const {
    if (IsEmpty()) return GetFactionDef();
    if (!Caches.DisplayFaction) Caches.DisplayFaction = Units[0]->GetNationDef();
    return Caches.DisplayFaction;
}

void TGroup::SetName(std::string_view name) {
    Name = name;
    if (GameSim->Script && GameSim->Script->Parsing) {
        const TSubUnit* commander = GetCommander();
        const std::string_view leader = commander ? std::string_view(commander->GetName()) : NoLeaderName;
        DebugName = Concat(Name, '|', leader, '|', StartSubSpace, '|', CountWithoutPassengers(*this), '|');
    }
    if (!TurnIsBeingHosted()) UpdateDisplay();
}

int TGroup::GetNumberFromName() const {
    const TFaction* faction = GetFaction();
    if (faction && faction->GetGroupNumbering() != 0) return FirstIntInString(GetName());
    const std::string numeral = LeadingRomanNumeral(GetName());
    return numeral.empty() ? -1 : RomanToInt(numeral);
}

// --- Its units

bool TGroup::HasUnitOfKind(int kind, SkipLoneLeaders skip) const {
    return AnyWhere(Units, [&](const TUnit& unit) {
        return unit.GetKind() == kind && !(skip == SkipLoneLeaders::Yes && unit.IsLeaderOnly());
    });
}

int TGroup::CountElementsWithAttribute(std::string_view tag) const {
    return SumOver(Elements(), [&](const TSubUnit& element) { return element.GetAttributeValue(tag); });
}

int TGroup::CountUnitsFitting(int firstIndex, int slots) const {
    int fitting = 0;
    for (int index = std::max(0, firstIndex); index < Count() && slots > 0; ++index) {
        slots -= Units[index]->GetUnitDef().DoubleLength ? 2 : 1;
        if (slots >= 0) ++fitting;
    }
    return fitting;
}

void TGroup::CalcMainUnitDef(int modelClass, SkipSupport skip) const {
    if (!IsIndexOf(modelClass, Caches.MainUnitDef)) return;
    const bool lineOnly = skip == SkipSupport::Yes && CountLineUnits() > 0;
    const auto strongest = [&](auto qualifies) {
        int defUID = NoUID, highest = -1;
        for (const TUnit* unit : Units) {
            if (!qualifies(*unit) || (lineOnly && unit->IsSupportUnit())) continue;
            if (const int power = unit->GetPower(); power > highest) {
                highest = power;
                defUID = unit->UnitType;
            }
        }
        return defUID;
    };
    const int ofClass = strongest([&](const TUnit& unit) { return unit.GetMainClass() == modelClass; });
    Caches.MainUnitDef[modelClass] = ofClass != NoUID ? ofClass : strongest([](const TUnit&) { return true; });
}

void TGroup::ResetCaches() {
    Caches.Weight = Caches.ShippingWeight = NotComputed;
    Caches.HideValue = Caches.DetectLand = Caches.DetectSea = Caches.Evasion = NotComputed;
    Caches.Patrol = Caches.FriendlyPatrol = Caches.EnemyPatrol = NotComputed;
    for (TUnit* unit : Units) unit->ResetValueCaches();
}

void TGroup::CopyOrdersFrom(const TGroup& source) {
    using namespace SpecialOrder;
    SetPosture(source.Posture);
    if (source.StartSubSpace != source.EndSubSpace) {
        SetDestination(source.EndSubSpace);
        SetEndX(source.EndX);
        SetEndY(source.EndY);
        PathExists(EndSubSpace);
    }
    for (int order : {ForcedMarch, RiverTransport, RailMove, SynchMove, Assault, Bombard, EvadeCombat})
        if (source.HasSpecOrder(order) && CanUseSpecOrder(order)) SetSpecOrder(order, true);
    CopyAgendasFrom(source);
    NameSeed = source.NameSeed;
}

// --- Cycling through the faction's groups

bool TGroup::IsInCycle(const TGroupCycle& filter) const {
    return GetKind() == filter.Kind && Sentry == 0 && HasFixedUnit() == filter.FixedOnly &&
           !(filter.SkipMoving && IsBusy(*this));
}

TGroup* TGroup::CycleNext(const TGroupCycle& filter) {
    const TOwnedList<TGroup>& groups = OwnerOf(*this).Groups;
    const int own = std::max(0, groups.IndexOf(this));
    for (int step = 1; step <= groups.Count(); ++step)
        if (TGroup* group = groups[(own + step) % groups.Count()]; group->IsInCycle(filter)) return CentreMapOn(group);
    return CentreMapOn(this);
}

TGroup* TGroup::CyclePrevious(const TGroupCycle& filter) {
    const TOwnedList<TGroup>& groups = OwnerOf(*this).Groups;
    const int own = std::max(0, groups.IndexOf(this));
    for (int step = 1; step <= groups.Count(); ++step) {
        TGroup* group = groups[(own - step + groups.Count()) % groups.Count()];
        const bool wrapped = step > own;
        if (!wrapped && filter.SkipFixed && group->HasFixedUnit()) continue;
        if (group->IsInCycle(filter)) return CentreMapOn(group);
    }
    return CentreMapOn(this);
}
