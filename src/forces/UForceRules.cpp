// What the rules of elements, units and groups all ask of the world, and the rules that they share.
#include "forces/UForceRules.h"

#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

int TerrainOfRegion(int region) {
    return RegionDefs.IsRegion(region) ? RegionDefs.Get(region)->GetTerrainType() : Terrain::Clear;
}

int WeatherOfRegion(int region) {
    return GameSim->Weather->GetWeather(region);
}

int HarshnessOfRegion(int region) {
    return RegionDefs.IsRegion(region) ? GameSim->Weather->GetHarshness(region) : Harshness::None;
}

bool TurnIsBeingHosted() {
    return GameSim && GameSim->Host && GameSim->Host->Hosting;
}

int PercentOfMaximum(int value, int maximum) {
    return maximum <= 0 ? 0 : Clamp(MulDiv(value, 100, maximum), 0, 100);
}

int WeightByAttribute(int hits, int matches, WeighByHits byHits, WeighByMatches byMatches) {
    int weight = byHits == WeighByHits::Yes ? hits : 1;
    if (byMatches == WeighByMatches::Yes) weight *= matches;
    if (byHits == WeighByHits::Yes && byMatches == WeighByMatches::Yes) weight = Round(weight / 10.0);
    return Clamp(weight, 1, MaxBagWeight);
}

int WeatherLossChange(const TAbilityList& hardiness, int harshness) {
    const int param =
        harshness == Harshness::Harsh ? HardinessParam::InHarshWeather : HardinessParam::InVeryHarshWeather;
    return SumOver(hardiness, [&](const TAbiSubU& ability) { return ability.Def->GetParam(param); });
}

TDecayProtection DecayProtectionOf(const TAbilityList& hardiness) {
    TDecayProtection protection;
    for (const TAbiSubU* ability : hardiness) {
        const TAbiDef& def = *ability->Def;
        if (const int ceiling = def.GetParam(HardinessParam::DecayCeiling); protection.Percent < ceiling)
            protection.Percent = std::min(protection.Percent + def.GetParam(HardinessParam::DecayStep), ceiling);
        protection.SafeAmount += def.GetParam(HardinessParam::SafeAmount);
    }
    return protection;
}

bool SuffersHardAttrition(const TFaction& faction) {
    constexpr int HumansOnly = 1;
    if (HardAttrition == 0 || faction.AILevel == PlayedBy::VeryHardAI) return false;
    return HardAttrition != HumansOnly || !faction.IsComputerPlayer();
}
