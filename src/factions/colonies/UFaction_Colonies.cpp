// A faction's spheres of influence, the prestige that colonies bring it, and its lists of colonial areas.
#include "factions/UFaction.h"

#include "factions/colonies/UColonialModule.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// In a contest over an area its capital counts for so many regions.
constexpr int ContestCapitalWeight = 10;

template <class Test>
std::vector<TColonialArea*> ColonialAreasWhere(Test test) {
    std::vector<TColonialArea*> found;
    for (TColonialArea* colony : GameSim->Colonies->ColonialAreas)
        if (test(*colony)) found.push_back(colony);
    return found;
}

} // namespace

void TFaction::BuildSOIArray() {
    std::vector<int>& values = Diplomacy.NationalValues;
    values.clear();
    if (rulColonialMode < RuleMode::Advanced || Diplomacy.SpheresOfInfluence.IsEmpty()) return;

    auto set = [&](int region, int level) {
        const bool partOfNation = GameSim->Regions->GetMaxColonialStatus(region) > ColonyStatus::Dominion;
        values.at(region) = partOfNation ? 0 : rulUIExtSOI > 0 ? std::max(level, 0) : level;
    };
    values.resize(RegionDefs.Count());
    for (int region = 0; region < RegionDefs.Count(); ++region) set(region, rulUIExtSOI > 0 ? 0 : colSOIValDefault);
    for (const auto& sphere : Diplomacy.SpheresOfInfluence)
        if (const TArea* area = Areas.Get(sphere.Key))
            for (int region : *area) set(region, sphere.Value);
}

int TFaction::GetRegionSOIValue(int regionUID) const {
    return IsIndexOf(regionUID, Diplomacy.NationalValues) ? Diplomacy.NationalValues[regionUID] : colSOIValDefault;
}

int TFaction::GetRegionColonialGain(int regionUID) const {
    const TRegion* view = Regions->Find(regionUID);
    if (!view || view->ColonialCP == 0 || view->ColonialCP == FullColonialCP) return 0;
    // Outside its spheres of influence a faction earns nothing.
    const int influence = GetRegionSOIValue(regionUID);
    if (influence <= 0) return 0;

    double gain = (FM_GetFacModValue(Modifier::SOIValue) + 100) * (influence * view->ColonialCP / 100.0) / 100;
    if (view->ColonialStatus < ColonyStatus::Protectorate) gain = gain * colSOIValCoeffNoProt / 100;
    if (view->ColonialStatus == ColonyStatus::Protectorate) gain = gain * colSOIValCoeffProt / 100;
    return Round(gain);
}

int TFaction::GetColonialVPGain() const {
    if (Diplomacy.NationalValues.empty()) return 0;
    double gain = 0;
    for (const TRegion* view : *Regions) gain += GetRegionColonialGain(view->UID);
    return Round(gain * colVPGainFromColCoeff / 100);
}

std::vector<TColonialArea*> TFaction::GetOwnedColonialAreas() const {
    return ColonialAreasWhere(
        [&](const TColonialArea& colony) { return IsColonyStatus(colony.GetStatus()) && colony.GetOwner() == this; });
}

std::vector<TColonialArea*> TFaction::GetInfluencedAreas() const {
    return ColonialAreasWhere([&](const TColonialArea& colony) {
        return colony.GetStatus() == ColonyStatus::Influence && colony.GetOwner() == this;
    });
}

std::vector<TColonialArea*> TFaction::GetContestedAreas(const TFaction& other, int minAverageCP) const {
    return ColonialAreasWhere([&](const TColonialArea& colony) {
        const int influence = GetRegionSOIValue(colony.CapitalUID);
        return colony.GetStatus() < ColonyStatus::Protectorate && (influence > 0 || (influence == 0 && rulUIExtSOI)) &&
               colony.GetAverageCP(*this, ContestCapitalWeight) >= minAverageCP &&
               colony.GetAverageCP(other, ContestCapitalWeight) >= minAverageCP;
    });
}

std::vector<TRegion*> TFaction::GetRegionsAtRevoltRisk(int minRisk) {
    const TColonialModule& colonies = *GameSim->Colonies;
    std::vector<TRegion*> endangered;
    for (int region = 0; region < RegionDefs.Count(); ++region) {
        if (colonies.GetRevoltRisk(region) < minRisk) continue;
        TRegion& view = Regions->At(region);
        if (view.ColonialCP >= colCPFractionKeepCol || colonies.GetRegionAreaOwner(region) == this)
            endangered.push_back(&view);
    }
    return endangered;
}
