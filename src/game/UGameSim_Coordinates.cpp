// Where on the map the counters and marks of a region are drawn.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UNumbers.h"
#include "game/UCounterSize.h"
#include "game/UGameSim.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cmath>

namespace {

constexpr int GridStep = 10;
/// As the horizontal shift that is in use: counters are centred on their slots.
constexpr int NoShift = -999;

bool IsCounter(int kind) {
    return kind == ForceKind::Land || kind == ForceKind::Naval;
}

int SlotOfIndicator(int kind) {
    switch (kind) {
    case Indicator::Cityscape: return riCityscape;
    case Indicator::Countryscape: return riCountryscape;
    case Indicator::Pillage: return riPillage;
    case Indicator::MiniFlag: return riMiniFlag;
    case Indicator::Siege: return riSiege;
    case Indicator::Rail: return riRail;
    case Indicator::Decision: return riRD;
    case Indicator::Resource: return riResource;
    case Indicator::Blockade: return riBlockade;
    case Indicator::Population: return riPopulation;
    case Indicator::Airfield: return riAirfield;
    case Indicator::MapAlea: return riMapAlea;
    case Indicator::Waypoint: return riWaypoint;
    default: return riHarbor;
    }
}

/// The berth that the faction has in a market region. The search begins at its own number, so that its fleets lie at
/// the same place whoever is asked for first. Latecomers share the last.
int ClaimBerth(TRegionCmn& market, int factionUID) {
    const int count = CountOf(market.Berths), own = std::max(factionUID, 0);
    for (int step = 0; step < count; ++step) {
        const int berth = (own + step) % count;
        if (market.Berths[berth] == NoUID) market.Berths[berth] = factionUID;
        if (market.Berths[berth] == factionUID) return berth;
    }
    return count - 1;
}

TPoint PointOfSlot(const TRegionDef& def, int slot) {
    if (def.DisplaySlots.empty()) return {def.XC, def.YC};
    const TCoo& point = def.DisplaySlots[std::min(slot, def.DisplaySlots.Count() - 1)];
    return {point.X, point.Y};
}

TPoint CounterOffset(int kind) {
    const bool isFleet = kind == ForceKind::Naval;
    const TPoint flat = isFleet ? TPoint{ino2DFleetShiftX, ino2DFleetShiftY} : TPoint{ino2DArmyShiftX, ino2DArmyShiftY},
                 raised =
                     isFleet ? TPoint{ino3DFleetShiftX, ino3DFleetShiftY} : TPoint{ino3DArmyShiftX, ino3DArmyShiftY};
    const TPoint shift = Use3D ? raised : flat;
    if (shift.X != NoShift) return shift;
    const TSize frame = GetCounterSize(kind);
    return {-frame.Width / 2, -frame.Height / 2};
}

} // namespace

int TGameSim::GetIndicatorSlot(const TFaction& faction, const TRegion& region, int mapState, int kind) const {
    if (mapState != ScreenState::None && !ScreenState::IsOfMap(mapState)) return -1;
    if (!IsCounter(kind)) return SlotOfIndicator(kind);
    if (!RegionDefs.IsLandRegion(region.UID)) return &faction == PlayerFaction ? riCityscape : riEnemyForce;
    if (kind == ForceKind::Naval) return riHarbor;
    const TFaction* owner = Regions->GetOwner(region.UID);
    return !owner || owner->IsAllyOf(faction) ? riCityscape : riEnemyForce;
}

TPoint TGameSim::GetCoo(const TFaction* faction, int regionUID, int kind) const {
    if (!RegionDefs.IsRegion(regionUID)) {
        LogMsg({"TGameSim.GetCoo", "Region not found", regionUID}, Critical);
        return {};
    }
    const TRegionDef& def = *RegionDefs.Get(regionUID);
    const TPoint centre{def.XC, def.YC};
    if (!faction) return centre;

    const auto counterAt = [&](int slot) {
        const TPoint point = PointOfSlot(def, slot), offset = CounterOffset(kind);
        return TPoint{point.X + offset.X, point.Y + offset.Y};
    };
    if (kind == ForceKind::Naval && def.IsMarket)
        return counterAt(ClaimBerth(Regions->GetItem(regionUID), faction->UID));

    const TRegion& view = faction->Regions->At(regionUID);
    const int slot = GetIndicatorSlot(*faction, view, Display().GetOpenMapState(), kind);
    if (!IsCounter(kind)) return IsIndexOf(slot, def.DisplaySlots) ? PointOfSlot(def, slot) : centre;
    if (slot < 0) {
        LogMsg({"TGameSim.GetCoo", "Coordinate not found for region", regionUID, "Indic #", kind}, Error);
        return centre;
    }
    return counterAt(slot);
}

bool TGameSim::HasIndicatorSlot(int mapState, int kind) const {
    auto hasViews = [](const TFaction* faction) { return faction && faction->Regions->Count() > 0; };
    const TFaction* faction = PlayerFaction;
    for (const TFaction* other : *Factions)
        if (!hasViews(faction)) faction = other;
    return hasViews(faction) && GetIndicatorSlot(*faction, *faction->Regions->GetRegion(0), mapState, kind) != -1;
}

TPoint TGameSim::SnapToGrid(int x, int y) {
    return {x / GridStep * GridStep, y / GridStep * GridStep};
}

int TGameSim::GridDistance(int x1, int y1, int x2, int y2) {
    const TPoint a = SnapToGrid(x1, y1), b = SnapToGrid(x2, y2);
    return Round(std::hypot(double(a.X) - b.X, double(a.Y) - b.Y));
}

bool TGameSim::IsInMapBounds(int x, int y) {
    return x >= 0 && y >= 0 && x <= sysGameSimWidth && y <= sysGameSimHeight;
}

bool TGameSim::IsRegionOffScreen(int regionUID) {
    const TRegionDef* def = RegionDefs.Get(regionUID);
    const std::optional<TRect> view = Display().GetVisibleMapArea();
    return !def || !view || def->DrawMaxX < view->Left || def->DrawMinX > view->Right || def->DrawMaxY < view->Top ||
           def->DrawMinY > view->Bottom;
}
