// The fog of war from a faction's side: the regions that it has explored, and how much it sees of foreign stacks.
#include "factions/UFaction.h"
#include "factions/military/UKnowledge.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr char Known = '1', Unknown = '0';

std::vector<bool>& KnownFlags(const TFaction& faction) {
    std::vector<bool>& flags = faction.Military.KnownRegions;
    if (flags.empty()) {
        const std::string& text = faction.Slots[Slot::KnownRegions];
        for (int region = 0; region < RegionDefs.Count(); ++region)
            flags.push_back(IsIndexOf(region, text) && text[region] == Known);
    }
    return flags;
}

void Mark(TFaction& faction, int regionUID, char state) {
    faction.Military.KnownRegions.clear();
    std::string& text = faction.Slots[Slot::KnownRegions];
    if (IsIndexOf(regionUID, text)) text[regionUID] = state;
}

} // namespace

bool TFaction::IsRegionKnown(int regionUID) const {
    return rulExploration == ExplorationMode::None || !RegionDefs.IsRegion(regionUID) || KnownFlags(*this)[regionUID];
}

void TFaction::SetRegionKnown(int regionUID) {
    Mark(*this, regionUID, Known);
}

void TFaction::SetRegionUnknown(int regionUID) {
    Mark(*this, regionUID, Unknown);
}

void TFaction::SetAllRegionsKnown() {
    Slots[Slot::KnownRegions].assign(RegionDefs.Count(), Known);
    Military.KnownRegions.clear();
}

void TFaction::MergeKnownRegions(const TFaction& other) {
    if (rulExploration == ExplorationMode::None) return;
    std::vector<bool>& own = KnownFlags(*this);
    const std::vector<bool>& theirs = KnownFlags(other);
    for (int region = 0; region < CountOf(own); ++region)
        if (theirs[region]) own[region] = true;
}

int TFaction::GetStackVisibility(const TGroup& group) const {
    if (EditorMode || GameSim->SeeAll || group.FactionUID == UID) return StackVisibility::Full;
    const TFaction* owner = group.GetFaction();
    if (owner && ReceivesIntelFrom(*owner)) return StackVisibility::Full;
    if (group.IsLeadersOnly()) return StackVisibility::Presence;

    const int level = std::min(StackVisibility::Full, group.GetSeenLevel(*this, group.GetWeather()));
    const bool keepsSecrets = !IsComputerPlayer() && owner && owner->AILevel == PlayedBy::VeryHardAI;
    return keepsSecrets && level == StackVisibility::Full ? level - 1 : level;
}

bool KnowsOfForce(const TFaction& faction, const TGroup& group) {
    const TRegionDef* region = RegionDefs.Get(group.StartSubSpace);
    const TFaction* owner = group.GetFaction();
    return (region && region->IsMarket) || (owner && faction.ReceivesIntelFrom(*owner)) ||
           group.IsSeenBy(faction, group.GetWeather());
}

bool AreForcesLeftOut(const TFaction& nation) {
    const TFaction* player = GameSim->PlayerFaction;
    return GameSim->GameFileKind == GameFile::Turn && !sysNFS && player && !player->ReceivesIntelFrom(nation);
}

void TFaction::CalcTheaterIntelMods() {
    Military.TheaterKnowledge.assign(Theaters.Count(), {});
    if (!IsPlayerOrMajor()) return;

    for (int index = 0; index < Theaters.Count(); ++index) {
        const TSubUnit* spymaster =
            GameSim->Regions->GetLeaderByAbiInArea(Theaters.Get(index)->UID, UID, AbilityKind::Intelligence);
        const TAbiSubU* ability =
            spymaster ? spymaster->GetBestAbility(Appliance::Leader, AbilityKind::Intelligence) : nullptr;
        for (int subType = 0; subType < SubType::Count; ++subType)
            Military.TheaterKnowledge[index].push_back(
                ability && ability->Def->InList1(subType) ? ability->Def->GetParam0() : 0);
    }
}

int TFaction::GetTheaterIntelMod(int theaterIndex, int subType) const {
    const auto& rows = Military.TheaterKnowledge;
    return IsIndexOf(theaterIndex, rows) && IsIndexOf(subType, rows[theaterIndex]) ? rows[theaterIndex][subType] : 0;
}
