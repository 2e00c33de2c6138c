// Drawing a region of an area by its cities, harbors and the like, for scripts and for the raising of units.
#include "factions/UFaction.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "script/conditions/UConditions.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int TopWeight = 100;
constexpr int ProductionSiteWorth = 10; ///< in points of war supply
constexpr int StrongpointFactor = 10;

bool PassesBuildTests(const TRegion& view, TBuildTests tests) {
    return (!tests.Control || view.GetOwnerControl() >= bldMinControlBuildUnit) &&
           (!tests.Loyalty || view.GetCurrentLoyalty() >= bldMinLoyaltyBuildUnit);
}

int WarSupplyOf(const TRegion& view) {
    return view.GetCmn().WSUProd + (view.Structures.HasKind(StrucKind::ProdSite) ? ProductionSiteWorth : 0);
}

int ShipwrightFactor(const TRegion& view) {
    return view.CountMatchingElements({Family::NavalEngineer}) > 0 ? 2 : 1;
}

/// The regions still in the draw. Each option drops some and may give the others a new weight.
class TCandidates {
public:
    TCandidates(TFaction& faction, const TArea& area, std::string_view options, TBuildTests tests)
        : Faction(faction), Options(options), Tests(tests), Squared(Has("Squared")) {
        for (int region : area)
            if (RegionDefs.IsRegion(region) && !Commons.GetItem(region).IsBlocked() &&
                (area.IsKindZero() ? RegionDefs.IsLandRegion(region) : RegionDefs.IsWaterRegion(region)))
                Weights.Add(region, 1);
    }

    void ApplyOptions() {
        if (Has("NotEnemy")) Apply(&TCandidates::NotEnemy);
        if (Has("OpenHarbor")) Apply(Has("OpenHarborWSU") ? &TCandidates::OpenHarborWSU : &TCandidates::OpenHarbor);
        if (Has("WarSupplies")) Apply(&TCandidates::WarSupplies);
        if (Has("OwnedVPCities")) Apply(&TCandidates::OwnedVPCity);
        if (Has("OwnedFort")) Apply(&TCandidates::OwnedFort);
        if (Has("HasRR")) Apply(&TCandidates::Railway);
        if (Has("OwnedObjCities")) Apply(&TCandidates::OwnedObjective);
        if (Has("OwnedCities") && !(Has("OwnedCitiesEmptyFirst") && ApplyIfAnyLeft(&TCandidates::EmptyCity)))
            Apply(&TCandidates::OwnedCity);
        if (Has("WildTerrains")) Apply(&TCandidates::Wilderness);
    }

    TAreaDraw Draw() const {
        TIntList scaled;
        for (const auto& candidate : Weights) scaled.push_back(candidate.Value);
        scaled.ScaleToMax(TopWeight);

        TAreaDraw draw;
        TRandomBag bag;
        for (int index = 0; index < Weights.Count(); ++index) {
            const int region = Weights.KeyAt(index);
            if ((Tests.Control || Tests.Loyalty) && !PassesBuildTests(Faction.Regions->At(region), Tests)) continue;
            bag.Add(region, scaled[index]);
            draw.Candidates.push_back(region);
        }
        if (!bag.IsEmpty()) draw.Region = Faction.Regions->Fetch(bag.Draw());
        return draw;
    }

private:
    /// Nothing drops the region.
    using Weight = std::optional<double>;
    using Rule = Weight (TCandidates::*)(const TRegion& view, int weight) const;

    bool Has(std::string_view option) const { return ContainsText(Options, option); }
    double Sized(double value) const { return Squared ? value * value : value; }
    bool OwnsCity(const TRegion& view) const { return Commons.GetCityOwner(view.UID) == &Faction; }
    static Weight KeepIf(bool keep, double weight) { return keep ? Weight(weight) : std::nullopt; }

    TDoubleList Weighed(Rule rule) const {
        TDoubleList kept;
        for (const auto& [region, weight] : Weights)
            if (const Weight now = (this->*rule)(Faction.Regions->At(region), weight)) kept.Add(region, Trunc(*now));
        return kept;
    }
    void Apply(Rule rule) { Weights = Weighed(rule); }
    bool ApplyIfAnyLeft(Rule rule) {
        TDoubleList kept = Weighed(rule);
        if (kept.IsEmpty()) return false;
        Weights = std::move(kept);
        return true;
    }

    Weight NotEnemy(const TRegion& view, int weight) const { return KeepIf(!IsHeldByEnemy(view), weight); }

    Weight OpenHarborWSU(const TRegion& view, int) const {
        return KeepIf(view.HarborOperating && view.FindCity(),
                      std::max(1.0, Sized(WarSupplyOf(view) + 1)) * ShipwrightFactor(view));
    }

    Weight OpenHarbor(const TRegion& view, int weight) const {
        if (!view.HarborOperating || !view.FindCity()) return std::nullopt;
        const TStructure* harbor = Commons.GetDockableHarbor(Faction, view.UID);
        return harbor ? Sized(harbor->Level) * ShipwrightFactor(view) : weight;
    }

    Weight WarSupplies(const TRegion& view, int) const {
        const int warSupply = WarSupplyOf(view);
        return KeepIf(warSupply != 0 || OwnsCity(view), Sized(warSupply + 1));
    }

    Weight OwnedVPCity(const TRegion& view, int weight) const {
        const TStructure* city = Commons.GetCityStructure(view.UID);
        return KeepIf(Commons.GetOwnedVP(Faction, view.UID) != 0, city ? Sized(city->Level) : weight);
    }

    Weight OwnedFort(const TRegion& view, int) const {
        const TStructure* fort = view.FindFort();
        return fort ? Weight(Sized(fort->Level)) : std::nullopt;
    }

    Weight Railway(const TRegion& view, int weight) const { return KeepIf(view.GetCmn().HasRailway(), weight); }

    Weight OwnedObjective(const TRegion& view, int) const {
        return KeepIf(Commons.IsObjectiveHeld(Faction, view.UID), Sized(Faction.GetObjectiveValue(view.UID)));
    }

    Weight OwnedCity(const TRegion& view, int) const {
        return KeepIf(OwnsCity(view), Sized(Commons.GetCityLevel(view.UID)));
    }

    /// A city without a garrison; the more there is to guard, the likelier.
    Weight EmptyCity(const TRegion& view, int) const {
        if (!OwnsCity(view) || (view.HasStructures() && view.HasShelteredLandGroup()) || !PassesBuildTests(view, Tests))
            return std::nullopt;
        double weight = Sized(Commons.GetCityLevel(view.UID));
        if (view.FindDepot()) weight *= StrongpointFactor;
        if (view.FindFort()) weight *= StrongpointFactor;
        if (Commons.IsObjectiveRegion(Faction, view.UID)) weight *= StrongpointFactor;
        return weight;
    }

    Weight Wilderness(const TRegion& view, int weight) const {
        const TTerrainDef* terrain = view.GetDef().GetTerrainDef();
        return KeepIf(!Commons.GetCityStructure(view.UID) && terrain && terrain->IsWildTerrain(), weight);
    }

    const TRegionCmns& Commons = *GameSim->Regions;
    TFaction& Faction;
    std::string_view Options;
    TBuildTests Tests;
    bool Squared;
    TDoubleList Weights; ///< by region UID
};

} // namespace

TAreaDraw TScriptEngine::DrawRegionInArea(TFaction& faction, int areaUID, std::string_view options, TBuildTests tests) {
    const TArea* area = FindArea(areaUID);
    if (!area) return {};
    TCandidates candidates(faction, *area, options, tests);
    candidates.ApplyOptions();
    return candidates.Draw();
}

TRegion* TScriptEngine::SelectRegionInArea(TFaction& faction, int areaUID, std::string_view options,
                                           TBuildTests tests) {
    return DrawRegionInArea(faction, areaUID, options, tests).Region;
}
