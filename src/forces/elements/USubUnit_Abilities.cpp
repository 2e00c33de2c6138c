// An element's abilities and attributes, how it stands up to the weather, and its home area.
#include "forces/UForceRules.h"
#include "foundation/texts/UFields.h"
#include "world/map/UArea.h"

namespace {

bool IsInEffect(const TAbiDef& def, const TUnit* unit) {
    if (!unit || def.GetEffectivity() == Effectivity::Always) return true;
    return def.GetEffectivity() ==
           (unit->GetActivationValue() != 0 ? Effectivity::WhenActive : Effectivity::WhenInactive);
}

/// Abilities that serve only the element or its unit lose levels away from home.
int LevelOffset(const TSubUnit& element, const TAbiDef& def) {
    const bool servesGroup = def.Appliance == Appliance::Group || def.Appliance == Appliance::Leader;
    if (servesGroup || def.Kind == AbilityKind::HomeBound) return 0;
    return element.IsOutsideHomeArea() ? areaOutsideHomeAbi : 0;
}

int LevelsGained(const TSubUnit& element, const TAbiModel& ability) {
    return ability.ProgRate == 0 ? 0 : element.GetExperienceLevel() / ability.ProgRate;
}

int ScaledByWeather(const TSubUnit& element, int loss, WeatherShield shield) {
    return RandomRound(static_cast<double>(loss) * element.GetWeatherLossPercent(shield) / 100);
}

} // namespace

void TSubUnit::RebuildAbilities() {
    const std::vector<TAbiModel>& listed = GetModel().Abilities;
    Abilities.clear();
    Abilities.reserve(listed.size());
    AbiKind21Params.clear();
    for (const TAbiModel& source : listed) {
        TAbiSubU& ability = Abilities.emplace_back();
        ability.Assign(source);
        ability.AbiName = source.Def->Name;
        ability.Source = &source;
        ability.Value = GetAbiValue(source);
        ability.UsesLeft = GetAbiUses(source);

        if (source.Def->Kind != AbilityKind::Composite) continue;
        const auto& params = source.Def->Params;
        AbiKind21Params.insert(AbiKind21Params.end(), params.begin(), std::find(params.begin(), params.end(), -1));
    }
    if (pUnit) pUnit->ResetAllCaches();
}

int TSubUnit::GetAbiValue(const TAbiModel& ability) const {
    return ability.Level + LevelsGained(*this, ability);
}

int TSubUnit::GetAbiUses(const TAbiModel& ability) const {
    return ability.MaxUse == 0 ? 0 : ability.MaxUse + LevelsGained(*this, ability);
}

TAbilityList TSubUnit::GetAbilities(int appliance, int kind) const {
    TAbilityList found;
    for (const TAbiSubU& ability : Abilities) {
        const TAbiDef& def = *ability.Def;
        if (def.Kind != kind || def.Appliance != appliance) continue;
        ability.Value = GetAbiValue(ability) + LevelOffset(*this, def);
        ability.UsesLeft = GetAbiUses(ability);
        if (ability.Value > 0 && IsInEffect(def, pUnit)) found.Add(ability);
    }
    return found;
}

const TAbiSubU* TSubUnit::GetBestAbility(int appliance, int kind) const {
    return GetAbilities(appliance, kind).Best();
}

const std::string& TSubUnit::GetAttributes() const {
    return GetModel().Attributes.Text();
}

bool TSubUnit::HasAttribute(std::string_view tag) const {
    return GetModel().HasAttribute(tag);
}

bool TSubUnit::MatchesFilter(std::string_view filter) const {
    if (filter.empty()) return true;
    const TAttributes& attributes = GetModel().Attributes;
    if (attributes.IsEmpty()) return false;
    return attributes.HasAnyTag(filter) || SameText(Trim(GetField(attributes.Text(), 1, ' ')), Trim(filter));
}

int TSubUnit::GetAttributeValue(std::string_view tag) const {
    return GetModel().Attributes.GetValue(tag);
}

int TSubUnit::GetWinterResist() const {
    return GetAttributeValue("*Winterized*") + GetAttributeValue("*WeatherResist1*");
}

int TSubUnit::GetTropicalResist() const {
    return GetAttributeValue("*Tropicalized*") + GetAttributeValue("*WeatherResist2*");
}

int TSubUnit::GetDesertResist() const {
    return GetAttributeValue("*DesertTrained*") + GetAttributeValue("*WeatherResist3*");
}

int TSubUnit::GetWeatherLossPercent(WeatherShield shield) const {
    const TGroup* group = GetGroup();
    if (!group || HarshnessOfRegion(group->StartSubSpace) == Harshness::None || !group->GetFaction()) return 100;

    double percent = 100;
    auto change = [&](int points) { percent = percent * (100 + points) / 100; };
    if (shield == WeatherShield::Group || shield == WeatherShield::GroupAndUnit)
        change(group->GetHarshWeatherProtection());
    if (shield == WeatherShield::Unit || shield == WeatherShield::GroupAndUnit) change(pUnit->GetWeatherAbilityBonus());
    if (const TTerrainDef* terrain = TerrainDefs.Get(TerrainOfRegion(GetRegionUID()))) {
        if (const int resist = GetWinterResist(); resist && terrain->IsWinterizedTerrain()) change(-resist);
        if (const int resist = GetTropicalResist(); resist && terrain->IsTropicalizedTerrain()) change(-resist);
        if (const int resist = GetDesertResist(); resist && terrain->IsDesertTerrain()) change(-resist);
    }
    return std::max(0, Round(percent));
}

bool TSubUnit::ApplyWeatherHitLoss(int loss, WeatherShield shield) {
    SetHits(Hits - ScaledByWeather(*this, loss, shield));
    return Hits == 0;
}

bool TSubUnit::ApplyWeatherCohesionLoss(int loss, WeatherShield shield) {
    ChangeCohesion(-ScaledByWeather(*this, loss, shield));
    return GetEffectiveCohesion() == 0;
}

int TSubUnit::GetHomeArea() const {
    const int area = GetModel().HomeArea;
    // A definition whose alias did not resolve has none.
    return area == NoUID && pUnit ? std::max(NoUID, pUnit->GetUnitDef().HomeArea) : area;
}

bool TSubUnit::IsInHomeArea(int regionUID) const {
    const int area = GetHomeArea();
    return area != NoUID && Areas.RegionInList(area, regionUID);
}

bool TSubUnit::IsOutsideHomeArea(int regionUID) const {
    if (!pUnit || GetHomeArea() == NoUID) return false;
    const TFaction* faction = GetFaction();
    return faction && !faction->Loading && !IsInHomeArea(regionUID);
}

int TSubUnit::CountAttributeMatches(std::string_view tags) const {
    if (!HasAttribute(GetField(tags, 1))) return 0;
    int carried = 0;
    for (std::string_view tag : Fields(tags)) carried += HasAttribute(tag);
    return carried;
}
