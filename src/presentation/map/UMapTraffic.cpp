// Which regions send ships and trains, what these are called, and what they carry.
#include "presentation/map/UMapTraffic.h"

#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULocalize.h"
#include "presentation/map/UMapView.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"

namespace {

enum Definition { Ship = 1, Train = 3 }; ///< of particles

constexpr int MapLevel = 2; ///< above the rails, below towns and forces
constexpr int Never = std::numeric_limits<int>::min() / 2;

/// The chance of each is its weight; -1 when none has any.
template <class Items, class Weight>
int PickWeighted(const Items& items, Weight weightOf) {
    int sum = 0;
    for (const auto& item : items) sum += weightOf(item);
    int roll = sum > 0 ? ShowDice(sum) : 0, index = 0;
    if (roll == 0) return -1;
    for (const auto& item : items) {
        roll -= weightOf(item);
        if (roll <= 0) return index;
        ++index;
    }
    return -1;
}

std::string PickFrom(std::string_view names) {
    const int count = 1 + int(std::ranges::count(names, '|'));
    return std::string(GetField(names, ShowDice(count), '|'));
}

/// Lanes lead from town to town; a ship keeps to the water.
TListCoo WithoutLand(TListCoo way) {
    const auto isWater = [](const TCoo& point) {
        const int region = RegionDefs.FindRegionAt(point.X, point.Y);
        return region != NoUID && RegionDefs.IsWaterRegion(region);
    };
    way.erase(way.begin(), std::find_if(way.begin(), way.end(), isWater));
    way.erase(std::find_if(way.rbegin(), way.rend(), isWater).base(), way.end());
    return way;
}

/// Without the given length at the beginning.
TListCoo WithoutStart(const TListCoo& way, int length) {
    double left = length;
    for (std::size_t next = 1; next < way.size(); ++next) {
        const TCoo &from = way[next - 1], &to = way[next];
        const double step = std::hypot(to.X - from.X, to.Y - from.Y);
        if (step > left) {
            const double share = left / step;
            TListCoo rest{{from.X + Round((to.X - from.X) * share), from.Y + Round((to.Y - from.Y) * share), from.Z}};
            rest.insert(rest.end(), way.begin() + std::ptrdiff_t(next), way.end());
            return rest;
        }
        left -= step;
    }
    return {};
}

/// Rails end in the middle of towns; a train keeps clear of the houses.
TListCoo WithoutTowns(TListCoo way) {
    constexpr int halfTownAndTrain = 76;
    for (int end = 0; end < 2; ++end) {
        way = WithoutStart(way, halfTownAndTrain);
        std::ranges::reverse(way);
    }
    return way;
}

// --- Their names

/// Merchantmen of the nation have names of their own.
const TModel* PickMerchantman(const TFaction& faction) {
    const TDoubleList& pool = faction.Military.ForcePool;
    const auto merchantman = [](int unitDef) {
        const TUnitDef* def = UnitDefs.TryGet(unitDef);
        const TModel* model = def ? def->GetFirstModel() : nullptr;
        return model && model->HasAttribute(CommerceShipTag) ? model : nullptr;
    };
    const int picked =
        PickWeighted(pool, [&](const auto& entry) { return merchantman(entry.Key) ? std::max(entry.Value, 0) : 0; });
    return picked < 0 ? nullptr : merchantman((pool.begin() + picked)->Key);
}

std::string GetShipName(int origin) {
    const TFaction* owner = GameSim->Regions->GetItem(origin).Owner;
    const TModel* model = owner ? PickMerchantman(*owner) : nullptr;
    if (model && !model->CustomNames.IsEmpty())
        return model->CustomNames.TextAt(ShowDice(model->CustomNames.Count()) - 1);
    return PickFrom(GetLocalString("strMerchantmen"));
}

std::string GetTrainName(int origin, int destination) {
    switch (ShowDice(3)) {
    case 1: return FormatLocal(GetLocalString("strTrainExpress"), {NameOfPlace(destination)});
    case 2: return FormatLocal(GetLocalString("strTrainCompany"), {NameOfPlace(origin), NameOfPlace(destination)});
    default: return FormatLocal(GetLocalString("strTrainBullet"), {NameOfPlace(origin)});
    }
}

std::string GetCargo() {
    constexpr int weights[] = {4, 2, 1}; // by kind
    const int picked = PickWeighted(Merchandises, [&](const TMerchandise* goods) {
        return goods->CanTrade && !goods->Immaterial && IsIndexOf(goods->Kind, weights) ? weights[goods->Kind] : 0;
    });
    return picked < 0 ? std::string() : Merchandises.Get(picked)->Name;
}

} // namespace

bool TZekLanes::HasRested(int region) const {
    constexpr int rest = 500;
    const int frame = RenderInfos.FrameCounter;
    return LastLaunch[region] > frame || LastLaunch[region] + rest < frame; // the frames may have begun anew
}

void TZekLanes::Update() {
    constexpr int framesBetweenLaunches = 5, busiest = 255;
    Particles.Update();
    if (RenderInfos.FrameCounter % framesBetweenLaunches != 0 || Particles.Count() >= MostAtOnce) return;
    LastLaunch.resize(RegionDefs.Count(), Never);
    const std::vector<int>& regions = GameSim->ExportedRegions;
    const int picked = PickWeighted(regions, [&](int region) {
        const TRegionCmn& record = GameSim->Regions->GetItem(region);
        const bool canSend = IsRegionExplored(region) && HasRested(region);
        return canSend ? std::clamp(record.LaneLevel + record.LandLaneCapacity, 0, busiest) : 0;
    });
    if (picked >= 0) Launch(regions[picked]);
}

/// Two on the same rails would pass through each other.
bool TZekLanes::IsTaken(const TListCoo& way) const {
    return std::ranges::any_of(Particles, [&](const TParticle* particle) {
        const auto* other = std::get_if<TSplineEquation>(&particle->Trajectory);
        return other && other->Points == way;
    });
}

/// From that region, also on a lane that leads to it.
void TZekLanes::Launch(int region) {
    LastLaunch[region] = RenderInfos.FrameCounter;
    const TRegionCmn& record = GameSim->Regions->GetItem(region);
    const bool inward = record.OutLanes.empty() || (!record.InLanes.empty() && ShowDice(2) == 1);
    const std::vector<int>& lanes = inward ? record.InLanes : record.OutLanes;
    if (lanes.empty()) return;
    const int lane = lanes[ShowDice(CountOf(lanes)) - 1];
    const TMap::TLane& way = RegionDefs.SeaLanes[lane];
    const bool isShip = way.Kind == LaneKind::Sea;
    const TListCoo points = isShip ? WithoutLand(way.Points) : WithoutTowns(way.Points);
    if (points.empty() || IsTaken(points)) return;
    const TCoo& start = inward ? points.back() : points.front();
    TParticle* particle = Particles.AddParticle(isShip ? Ship : Train, MapLevel, float(start.X), float(start.Y));
    if (!particle) return;
    particle->Speed = 1;
    particle->Trajectory = TSplineEquation(points, inward);
    const int origin = RegionDefs.GetSeaLaneOrigin(lane), destination = RegionDefs.GetSeaLaneDestination(lane);
    if (isShip)
        particle->Hints = {GetShipName(origin), GetCargo()};
    else
        particle->Hints = {GetTrainName(origin, destination)};
    std::erase(particle->Hints, "");
}
