// Who is most likely to revolt in each region, and how likely that is.
#include "factions/colonies/UColonialModule.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/colonies/UAdvRevolts.h"
#include "factions/military/UKnowledge.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// Whoever has this much control has no need to revolt.
constexpr int ControlWithoutRevolt = 95;

struct TCandidate {
    TFaction* Faction;
    int Weight;
};
using TCandidates = std::vector<TCandidate>;

/// By region UID: the factions whose revolt locations name it.
std::vector<TCandidates> ScriptedCandidates() {
    std::vector<TCandidates> byRegion(GameSim->Regions->Count());
    for (TFaction* faction : *GameSim->Factions) {
        const TAdvRevolts& revolts = *faction->Diplomacy.Revolts;
        if (revolts.RevoltStrength == 0) continue;
        for (const auto& [region, weight] : revolts.Locations)
            if (IsIndexOf(region, byRegion)) byRegion[region].push_back({faction, weight});
    }
    return byRegion;
}

/// Adds those who have loyal people in the region, and units for them to become.
void AddPopularCandidates(TCandidates& candidates, const TRegionCmn& region) {
    for (TFaction* faction : GameSim->Regions->GetFactionsInRegion(region.UID)) {
        const TAdvRevolts& revolts = *faction->Diplomacy.Revolts;
        const bool hasUnits = faction == region.Owner ? revolts.CityUp != NoUID || revolts.CountryUp != NoUID
                                                      : !revolts.ForcePool.IsEmpty();
        if (!hasUnits) continue;
        const TRegion& view = faction->Regions->At(region.UID);
        if (view.GetLoyalty() == 0 || view.Control >= ControlWithoutRevolt) continue;

        const int weight = ApplyPercent(view.GetLoyalty(), faction->FM_GetFacModValue(Modifier::TribalRevolt));
        const auto known = std::find_if(candidates.begin(), candidates.end(),
                                        [&](const TCandidate& candidate) { return candidate.Faction == faction; });
        if (known == candidates.end())
            candidates.push_back({faction, weight});
        else
            known->Weight = PercentOf(known->Weight, weight);
    }
}

bool MayRevolt(const TFaction& faction, const TRegionCmn& region) {
    const TFaction& owner = *region.Owner;
    const int loyalty = faction.Regions->At(region.UID).GetLoyalty();
    // Colonial land revolts by its tribes, all other land by its nations.
    if (loyalty == 0 || faction.IsTribal() != GameSim->Regions->IsColonialRegion(region.UID)) return false;
    if (faction.IsTribal()) return &faction != &owner && (!owner.IsTribal() || faction.GetRelationship(owner) < 0);
    if (loyalty < popAdvRevoltMinLoyalty) return false;
    const bool peopleRise =
        region.PopBehaviour == Behaviour::LightRevolt || region.PopBehaviour == Behaviour::SevereRevolt;
    return &faction != &owner || (rulSocialMode >= RuleMode::Advanced && peopleRise);
}

/// What the owner's troops and his friends' structures add to any risk; mostly negative.
int Suppression(const TRegionCmn& region) {
    const TFaction& owner = *region.Owner;
    const int force = std::max(GameSim->Regions->GetPoliceValue(region.UID, owner.UID),
                               GameSim->Regions->GetAlliedPower(owner, region.UID, ForceKind::Land));
    int change = force * popAdvRevoltModCbtSupprH;
    for (const TStructure* structure : region.Structures)
        if (structure->IsBuilt() && owner.IsAllyOf(structure->Faction))
            change += structure->GetDef().ColRRChange * structure->Level;
    return change;
}

int RiskOf(const TCandidate& candidate, const TRegionCmn& region) {
    const bool ownPeople = candidate.Faction == region.Owner;
    const int relationship = ownPeople ? 0 : candidate.Faction->GetRelationship(*region.Owner);
    const int base = popAdvRevoltBaseChanceH + (relationship > 0 ? relationship * popAdvRevoltModRelPosH
                                                                 : -relationship * popAdvRevoltModRelNegH);
    const bool halved = ownPeople && region.PopBehaviour == Behaviour::LightRevolt;
    return Round(double(base) * candidate.Weight / (halved ? 200 : 100)) + Suppression(region);
}

} // namespace

bool TColonialModule::CheckTribalRevolts() {
    RevoltRisks.assign(GameSim->Regions->Count(), {});
    return Guarded("THost.CheckTribalRevolts", false, [&] {
        std::vector<TCandidates> candidates = ScriptedCandidates();
        for (const TRegionCmn* region : *GameSim->Regions) {
            if (!region->Owner || AreForcesLeftOut(*region->Owner)) continue;
            AddPopularCandidates(candidates[region->UID], *region);
            TRevoltRisk& highest = RevoltRisks[region->UID];
            for (const TCandidate& candidate : candidates[region->UID]) {
                if (!MayRevolt(*candidate.Faction, *region)) continue;
                if (const int risk = RiskOf(candidate, *region); risk > highest.Risk)
                    highest = {candidate.Faction->UID, risk};
            }
        }
        return true;
    });
}

TFaction* TColonialModule::GetRevoltCandidate(int regionUID) const {
    return IsIndexOf(regionUID, RevoltRisks) ? GameSim->Factions->GetFactionByUID(RevoltRisks[regionUID].FactionUID)
                                             : nullptr;
}

int TColonialModule::GetRevoltRisk(int regionUID) const {
    return IsIndexOf(regionUID, RevoltRisks) ? RevoltRisks[regionUID].Risk : 0;
}
