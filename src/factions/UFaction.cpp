// The birth of a faction, and the recalculation of what is derived from its state.
#include "factions/UFaction.h"

#include "ai/UAIFactionGuide.h"
#include "combat/records/UBattleSummary.h"
#include "factions/UFactionHistory.h"
#include "factions/colonies/UAdvRevolts.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/economy/UEcoResources.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/URuler.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UPathFinder.h"
#include "rules/UFactionDef.h"
#include "rules/UTerrainTypes.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

/// With the full economy, everybody but the tribes trades in every market.
void RefillCommerceZones(TFaction& faction) {
    faction.Trade.CommerceZones.Clear();
    if (faction.IsTribal()) return;
    for (int region : RegionDefs.MarketRegions) faction.Trade.CommerceZones.SetValue(region, 1);
}

} // namespace

TFaction::TFaction(TFactions& owner, int uid) : UID(MakeGameUID(uid)), OwnerTable(&owner) {
    Regions = std::make_unique<TListRegions>(*this);
    Events = std::make_unique<TGameEvents>(UID);
    History = std::make_unique<TFactionHistory>(*this);
    Rulers = std::make_unique<TRulerList>(this);
    Research = std::make_unique<TResearchList>(*this);

    Economy.BalanceDetails = std::make_unique<TBalanceDetails>();
    for (auto* list : {&Trade.TradeProduction, &Trade.SellOffers, &Trade.BuyRequests, &Trade.UnsoldProduction})
        *list = std::make_unique<TEcoResources>();
    Diplomacy.Outgoing = std::make_unique<TDiploObjectList>();
    Diplomacy.Incoming = std::make_unique<TDiploObjectList>();
    Diplomacy.Revolts = std::make_unique<TAdvRevolts>();
    Military.TheaterKnowledge.resize(Theaters.Count());
    Battle.Summary = std::make_unique<TBattleSummary>();
    AI.Guide = std::make_unique<TAIFactionGuide>(*this);
    AI.Theaters = std::make_unique<TAreas>();

    constexpr float heuristicWeight = 12.0f / 220;
    Caches.PathFinder = std::make_unique<TPathFinder>(heuristicWeight, Impassable, UseHeuristic::No);
}

TFaction::~TFaction() = default;

std::unique_ptr<TFaction> TFaction::Create(TFactions& owner, int defUID) {
    auto faction = std::make_unique<TFaction>(owner);
    faction->DefUID = defUID;
    faction->SetKind(faction->GetDef().Kind);

    if (faction->GetName() == "InvalidString")
        LogMsg({"TFaction.Create", "Incomplete initialization on faction creation, no name"}, Warning);
    else if (faction->UID < 0)
        LogMsg({"TFaction.Create", "Initialization failure on faction creation, UID data"}, Critical);
    else if (defUID < 0)
        LogMsg({"TFaction.Create", "Initialization failure on faction creation, DefType data"}, Critical);
    return faction;
}

void TFaction::ResetPrecalcData() {
    Guarded({"TFaction.ResetPrecalcData", Critical}, [&] {
        CalcTransportUse();
        Caches.Connectivity.clear();

        CalcFreeHQNames();
        RefreshUnitDefCounts();
        RecountStructures();
        CalcReplacements();
        CalcFactionModifiers();

        LocateCapital();
        CalcNationalReligions();
        UpdateNationalEthnics();

        CalcPowerAndOOBHistory();
        if (!sysNFS) CalcPowerValues();
        CalcCICAbilityMods();
        SnapshotElementCohesion();

        Military.CommanderModsKnown = false;
        Caches.RailCapacity = Caches.SeaTransportCapacity = 0;
        AI.Guide->Agents.CalcAllHosts();
        if (rulEconomyMode == RuleMode::Advanced) RefillCommerceZones(*this);
    });
}

void TFaction::LocateCapital() {
    TRegion* capital = GetCapitalRegion(NeedCity::Yes);
    Territory.CapitalRegion = capital;
    Territory.CapitalTradeArea = capital ? capital->GetDef().TradeArea : nullptr;
}

int TFaction::GetPowerValue(PowerSide side) const {
    const bool major = GetKind() == FactionKind::Major;
    if (side == PowerSide::Naval) return major ? Power.Naval / 2 : Power.Naval;
    return major ? Power.LandAir / 4 : Power.LandAir;
}

bool TFaction::IsPlayerOrMajor() const {
    return !IsComputerPlayer() || GetDef().IsMajor;
}
