// What is derived from the world, and worked out anew after a load, after a turn and after a script.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileParser.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// The language whose region names stand among the strings, not in the region files.
constexpr int LanguageWithOwnRegionNames = 4;

void ReportDuplicateUIDs(const auto& objects, const char* complaint) {
    std::unordered_set<int> seen;
    for (const auto* object : objects)
        if (!seen.insert(object->UID).second) LogMsg({"TGameSim.CalcRegionCommons", complaint, object->UID}, Warning);
}

void TranslateRegionNames(const TRegionCmns& regions) {
    if (Language != LanguageWithOwnRegionNames || !TFileParser::FindAlias("RegionName0")) return;
    for (TRegionCmn* region : regions)
        region->Name = region->GetDef().Name = GetLocalString(Concat("$RegionName", region->UID));
}

/// -1 without an airfield of the player, else whether he has aircraft there.
int AirfieldMark(const TFaction* player, int region) {
    const TRegion* view = player ? player->Regions->Find(region) : nullptr;
    if (!view || !view->HasAirbase()) return -1;
    return view->HasAirElements();
}

} // namespace

bool TGameSim::FinalizeLoading() {
    return Guarded("TGameSim.FinalizeLoading", false, [&] {
        GameLoaded = true;
        for (TFaction* faction : *Factions) faction->UpdateRightsCaches();
        CalcRegionCommons();
        Regions->ZekLanesUpdates();
        // Only now is it known which harbours are open. Of other nations a turn file has the figures, not the forces.
        for (TFaction* faction : *Factions)
            if (GameFileKind != GameFile::Turn || sysNFS || faction == PlayerFaction) faction->CalcPowerAndOOBHistory();
        if (PlayerFaction) {
            RefreshPlayerEconomy();
            PlayerFaction->Economy.PowerUse = PlayerFaction->GetAllPowerUsage();
        }
        // Each turn has dice of its own, and the same ones however often it is hosted.
        RandSeed = std::max(0, Seed) + CurrentTurn;

        for (TFaction* faction : *Factions) {
            faction->Diplomacy.MasterFaction = faction->FindStrongestEnemy(StrengthKind::All);
            faction->BuildSOIArray();
            // The markets show the flags of those who are at home there.
            faction->CalcNationalTradeAreasMembership();
            faction->CalcNationalTradeAreasAdjMembership();
        }
        TranslateRegionNames(*Regions);
        Colonies->CheckTribalRevolts();
        BuildDecisionLookups();
        Factions->RebuildKindLists();
        if (Display().IsPresent()) CalcUserInterfaceLookups();
        Display().Notify(GameMoment::WorldLoaded);
        return true;
    });
}

void TGameSim::RefreshPlayerEconomy() {
    PlayerFaction->RebuildPathfinderLinks();
    PlayerFaction->CalcTradeAreas();
    PlayerFaction->CalcPopNeeds();
    PlayerFaction->CalcPopBuyAllMarkets(StockBase::Current);
    PlayerFaction->UpdateBalance();
}

void TGameSim::StoreSummaries(TFaction& faction) {
    faction.Economy.RegionsProduction = faction.GetRegionsProduction(NoUID);
    faction.Economy.RegionsIncome = faction.SumRegionIncomeInArea(NoUID);
    faction.Economy.AssetsWithRegionStocks = faction.GetAssetsWithRegionStocks(NoUID);
}

void TGameSim::RefreshPlayerFaction() {
    if (!PlayerFaction) return;
    PlayerFaction->UpdateRightsCaches();
    RefreshPlayerEconomy();
    StoreSummaries(*PlayerFaction);
    if (Display().IsPresent()) CalcUserInterfaceLookups();
}

void TGameSim::CalcRegionCommons() {
    Guarded({"TGameSim.CalcRegionCommons", Critical}, [&] {
        Regions->BaseUpdates();
        Regions->BlockadeUpdates();
        if (PlayerFaction) StoreSummaries(*PlayerFaction);
        for (TFaction* faction : *Factions) faction->CalcTheaterIntelMods();
        if (!FullDebug) return;
        for (const TRegionCmn* region : *Regions) {
            ReportDuplicateUIDs(region->Groups, "Duplicate UID found for group");
            ReportDuplicateUIDs(region->Structures, "Duplicate UID found for structure");
        }
    });
}

void TGameSim::CalcUserInterfaceLookups() {
    Guarded({"TGameSim.CalcUserInterfaceLookups", Critical}, [&] {
        ConvoyBoxRegions.clear();
        BlockadeBoxRegions.clear();
        BlockadeSeaRegions.clear();
        for (const TFaction* faction : *Factions) {
            for (const auto& zone : faction->Trade.CommerceZones) ConvoyBoxRegions.push_back(zone.Key);
            for (const auto& zone : faction->Trade.BlockadeZones) BlockadeBoxRegions.push_back(zone.Key);
        }
        for (TRegionCmn* region : *Regions) {
            const bool hasHarbor = RegionDefs.IsLandRegion(region->UID) && region->Structures.FindHarbor();
            region->AirfieldMark = AirfieldMark(PlayerFaction, region->UID);
            if (!hasHarbor) continue;
            for (int water : RegionDefs.GetAdjWaterRegionsList(region->UID))
                if (!Contains(BlockadeSeaRegions, water)) BlockadeSeaRegions.push_back(water);
        }
    });
}

bool TGameSim::IsRegionFogged(int regionUID) const {
    if (!FoWActivated || EditorMode) return false;
    TRegionCmn& region = Regions->GetItem(regionUID);
    if (!PlayerFaction || region.BlockState == Block::ForGood) return true;
    if (region.FogCache == NotComputed) {
        const int kind = RegionDefs.GetForceKind(regionUID);
        region.FogCache = Regions->GetNeighbourhoodValue(regionUID, *PlayerFaction, kind) == 0;
    }
    return region.FogCache == 1;
}

void TGameSim::BuildDecisionLookups() {
    DecisionLookups.assign(Regions->Count(), {});
    for (TFaction* faction : *Factions)
        for (const TTakenDecision& taken : faction->GetTakenDecisions())
            if (IsIndexOf(taken.RegionUID, DecisionLookups))
                DecisionLookups[taken.RegionUID].push_back({faction, taken.DecisionUID});
}

int TGameSim::GetDecisionCount(int regionUID) const {
    return IsIndexOf(regionUID, DecisionLookups) ? CountOf(DecisionLookups[regionUID]) : 0;
}

TPendingDecision TGameSim::GetDecision(int regionUID, int index) const {
    return index >= 0 && index < GetDecisionCount(regionUID) ? DecisionLookups[regionUID][index] : TPendingDecision{};
}

TGameSim::LabelStyle TGameSim::GetZoomLabelStyle(int zoomPercent) {
    const int nudge = zoomPercent == 60 ? 2 : zoomPercent == 30 ? 4 : 0;
    return {zoomPercent < 80 ? "6" : zoomPercent <= 120 ? "0" : "1", (zoomPercent / 10 - 10) / 2 - nudge};
}
