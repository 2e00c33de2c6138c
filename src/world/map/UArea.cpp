// Areas and theaters: which regions they hold, and which of them touch or overlap.
#include "world/map/UArea.h"

#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

#include <unordered_set>

TAreas Areas;
TTheaters Theaters;

namespace {

using TRegionSet = std::unordered_set<int>;

bool IsLinkedTo(const TArea& candidate, const TRegionSet& regions) {
    for (const int region : candidate)
        if (const TRegionDef* def = RegionDefs.Get(region))
            for (const TRegionLink& link : def->Links)
                if (regions.contains(link.UID)) return true;
    return false;
}

std::vector<TArea*> KeepAdjacent(std::vector<TArea*> candidates, const TArea& area, int hierarchy) {
    if (hierarchy != AreaLevel::Any && hierarchy != area.Hierarchy) return {};
    const TRegionSet regions(area.begin(), area.end());
    std::erase_if(candidates, [&](const TArea* other) {
        return !other || other == &area || other->Hierarchy != area.Hierarchy || !IsLinkedTo(*other, regions);
    });
    return candidates;
}

} // namespace

bool TArea::ContainsRegion(int region) const {
    return Contains(region);
}

bool TArea::IsCoreRegion(int region) const {
    return CoreRegions.Contains(region);
}

int TArea::CountLandRegions(OnlyCore core) const {
    int count = 0;
    for (const int region : core == OnlyCore::Yes ? CoreRegions : *this) count += RegionDefs.IsLandRegion(region);
    return count;
}

int TArea::GetMostValuableRegion() const {
    return GameSim->Regions->GetMostValuableRegion(*this);
}

void TArea::ResetAIFigures() {
    AI = {.OwnCoreTotalPower = AI.OwnCoreTotalPower,
          .CombatElements = AI.CombatElements,
          .SupportElements = AI.SupportElements,
          .TransportPoints = AI.TransportPoints,
          .CorePowerPerElement = AI.CorePowerPerElement};
}

void TArea::AssignInts(const TArea& source) {
    TIntList::AssignInts(source);
    UID = source.UID;
    Name = source.Name;
    Hierarchy = source.Hierarchy;
    Color = source.Color;
    Kind = source.Kind;
    InternalName = source.InternalName;
    OverallHarshness = source.OverallHarshness;
    SubAreas = source.SubAreas;
    AdjacentAreas = source.AdjacentAreas;
}

void TArea::ExpandByLinks(int depth, RebuildText rebuild, RegionSpan excluded) {
    if (!empty()) RegionDefs.ExtendRegionsList(front(), *this, depth, excluded);
    if (rebuild == RebuildText::Yes) RebuildListText();
}

void TArea::RebuildListText() {
    ListText = ToStr();
}

void TAreas::Clear() {
    Items.Clear();
    RegionCachePriority.clear();
}

TArea* TAreas::Get(int uid) const {
    if (!IsArea(uid)) LogMsg({"TAreas.Get", "Out of bounds Area UID", uid}, Error);
    return Items.TryGet(uid);
}

TArea* TAreas::GetByUID(int uid) const {
    for (TArea* area : Items)
        if (area->UID == uid) return area;
    return nullptr;
}

bool TAreas::RegionInList(int area, int region) const {
    if (IsArea(area)) return Items[area]->ContainsRegion(region);
    LogMsg({"TAreas.RegionInList", "Out of bounds AreaUID", area}, Error);
    return false;
}

TArea* TAreas::GetGrandAreaOfRegion(int region) const {
    return RegionDefs.IsRegion(region) ? Items.TryGet(RegionDefs.Get(region)->GrandArea) : nullptr;
}

TArea* TAreas::GetMidAreaOfRegion(int region) const {
    const TRegionDef* def = RegionDefs.Get(region);
    return def ? Get(def->MidArea) : nullptr;
}

int TAreas::GetRegionCachePriority(int region) const {
    return IsIndexOf(region, RegionCachePriority) ? RegionCachePriority[region] : 0;
}

void TAreas::SetRegionCachePriority(int region, int priority) {
    if (IsIndexOf(region, RegionCachePriority)) RegionCachePriority[region] = priority;
}

std::vector<TArea*> TAreas::GetOverlappingAreas(const TArea& area) const {
    const TRegionSet regions(area.begin(), area.end());
    std::vector<TArea*> overlapping;
    for (TArea* other : Items)
        if (other != &area && other->Hierarchy == area.Hierarchy &&
            std::any_of(other->begin(), other->end(), [&](int region) { return regions.contains(region); }))
            overlapping.push_back(other);
    return overlapping;
}

std::vector<TArea*> TAreas::GetAdjacentAreas(const TArea& area, int hierarchy) const {
    return KeepAdjacent(Items.Snapshot(), area, hierarchy);
}

std::vector<TArea*> TAreas::GetAdjacentAreasAmong(const TArea& area, std::span<const int> candidates,
                                                  int hierarchy) const {
    std::vector<TArea*> areas;
    for (const int uid : candidates) areas.push_back(Get(uid));
    return KeepAdjacent(std::move(areas), area, hierarchy);
}

void TAreas::FindAdjacentTheaters() {
    for (TArea* area : Items) area->AdjacentAreas = GetAdjacentAreas(*area, AreaLevel::Grand);
}

void TTheaters::Fill(const TAreas& areas) {
    Items.clear();
    for (TArea* area : areas)
        if (area->IsTheater()) Items.push_back(area);
}

int TTheaters::IndexOf(const TArea* theater) const {
    const auto found = std::find(begin(), end(), theater);
    return found == end() ? -1 : static_cast<int>(found - begin());
}

TArea* TTheaters::GetTheaterOfRegion(int region) const {
    if (const TRegionDef* def = RegionDefs.Get(region))
        for (TArea* theater : Items)
            if (theater->UID == def->GrandArea) return theater;
    return nullptr;
}
