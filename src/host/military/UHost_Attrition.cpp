// What weather and hard country cost the troops at the start of a turn.
#include "host/military/UMilitaryPhase.h"
#include "world/weather/UShelter.h"

namespace {

// The percent of the weather's damage that is left by each comfort.
constexpr int WithSupplyTrain = 90, InDevelopedLand = 80, PerTrenchLevel = 80;
constexpr int DevelopedTier = 2;

/// `home` is the view of the region's owner, when that is an ally.
bool IsSheltered(const TGroup& group, const TRegion& home) {
    if (group.IsNaval()) return home.GetCmn().Structures.FindHarbor();
    return group.IsLand() && SheltersTroops(home);
}

int WeatherHitsOn(const TGroup& group, const TRegion* home) {
    if (home && IsSheltered(group, *home)) return 0;
    double hits = group.GetWeatherAttritionBase() * NumTurnsInRow;
    if (group.IsLand() && group.CountSupplySources() > 0) hits = hits * WithSupplyTrain / 100;
    if (RecordOf(group).GetDevelopmentTier() >= DevelopedTier) hits = hits * InDevelopedLand / 100;
    if (group.Entrenchment > 0) hits = hits * CompoundPercent(PerTrenchLevel, group.Entrenchment) / 100;
    if (home) hits = hits * (ControlForShelter - home->Control) / 100;
    return Round(hits);
}

void Expose(TGroup& group, const TFaction* owner) {
    const bool atHome = owner && owner->IsAllyOfUID(group.FactionUID);
    TDamageRecord weather{.Hits = WeatherHitsOn(group, atHome ? &owner->Regions->At(group.StartSubSpace) : nullptr),
                          .Attrition = true};
    if (weather.Hits <= 0) return;

    TFaction& faction = FactionOf(group);
    const std::string name = group.GetName();
    TLossScope losses(faction, LossCause::Weather);
    const bool destroyed = group.MakeDamage(weather);
    if (!group.HasFixedUnit() && weather.Losses > 0)
        faction.Events->MakeWeatherDamagesEvent(name, group.StartSubSpace, weather.Losses);
    if (destroyed)
        RemoveIfEmpty(group);
    else
        group.Turn.HarshnessHits += weather.Losses;
}

/// A tutorial spares its pupil.
template <class Body>
bool HardshipPhase(const TPhaseNames& names, Body body) {
    if (!GameSim->IsTutorial) return NamedPhase(names, body);
    LogPhaseStart(names.Starting);
    return true;
}

} // namespace

bool THost::CheckHarshnessDamage() {
    return HardshipPhase({"CheckHarshnessDamage", "CheckHarshnessDamage"}, [] {
        for (const TRegionCmn* region : *GameSim->Regions) {
            if (region->Groups.empty() || region->GetDef().IsMarket || HarshnessOfRegion(region->UID) <= 0) continue;
            const TFaction* owner = GameSim->Regions->GetStructureOwner(region->UID);
            ForEachGroupOf(region->Groups, [&](TGroup& group) { Expose(group, owner); });
        }
    });
}

bool THost::ApplyHardenedAttrition() {
    if (HardAttrition == 0) return true;
    return HardshipPhase({"ApplyHardenedAttrition", "Apply Hardened Attrition"}, [] {
        for (const TFaction* faction : *GameSim->Factions) {
            if (!SuffersHardAttrition(*faction)) continue;
            int losses = 0;
            for (TUnit* unit : faction->GetAllUnits()) losses += unit->ApplyHardAttrition(unit->StartSubSpace);
            Log({"Apply Hardened Attrition", faction->GetName(), "had", losses,
                 "Element(s) suffering from Attrition."});
        }
    });
}
