// What regions and structures bring into the national stocks, and the upkeep that the forces take out.
#include "factions/economy/UEcoResources.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UTaxes.h"
#include "foundation/texts/UFigures.h"
#include "host/economy/UEconomyPhase.h"
#include "host/military/UMilitaryPhase.h"
#include "rules/UMerchandise.h"

namespace {

// --- Production

void RunStructureScripts(const TRegionCmn& region) {
    for (const TStructure* structure : region.Structures.Snapshot()) {
        const TStrucDef& def = structure->GetDef();
        // An earlier script may have removed it.
        if (def.ScriptFileName.empty() || !region.Structures.Contains(*structure)) continue;
        structure->TriggerScript(def.ScriptFileName, def.ScriptName, region.UID, Need(structure->Faction, "owner"));
    }
}

void CollectSimpleProduction(const TRegionCmn& region) {
    TFaction* owner = GameSim->Regions->GetStructureOwner(region.UID);
    const TRegion* view = owner ? owner->Regions->Find(region.UID) : nullptr;
    if (!view) return;
    const TCosts yield = view->GetAssetsProduction(TRegion::OnlyWhenDue::Yes);
    owner->SetMoney(owner->GetMoney() + NumTurnsInRow * yield.Money);
    owner->SetWSU(owner->GetWSU() + NumTurnsInRow * yield.WSU);
    owner->SetConscripts(owner->GetConscripts() + NumTurnsInRow * yield.Conscripts);
}

void ProduceInArea(TFaction& faction, TTradeAreaInfo& area, int state) {
    TEcoResources& production = *faction.Trade.TradeProduction;
    faction.CalcStructuresProduction(production, area.AreaUID);
    for (const TEcoResourceInfos* entry : production)
        if (entry->AreaUID == area.AreaUID)
            area.TransportVolume += state == TradeAreaState::SeaExport ? entry->Qty : entry->Qty / 2;
}

/// Leaves all that the faction can sell in its TradeProduction, from where the market brings the rest back.
void ProduceForTheMarket(TFaction& faction) {
    faction.LocateCapital();
    const TRegion* capital = faction.Territory.CapitalRegion;
    if (capital)
        TEcoResources::LogEco({"Capital for ", faction.UID, faction.GetName(), ":", capital->UID, capital->Name});
    if (!faction.CalcTradeAreas()) throw TFault(Concat(faction.UID, ' ', faction.GetName(), " CalcAllTradeAlgorithms"));

    faction.Trade.TradeProduction->Clear();
    const TTradeAreaInfo* homeMarket = nullptr;
    for (TTradeAreaInfo* area : GameSim->Economy->TradeAreas) {
        const int state = faction.GetTradeAreaState(area->AreaUID);
        if (state == TradeAreaState::Unlinked)
            TEcoResources::LogEco({"Trade Area", area->AreaUID, area->Name, "without any CP, ignored."});
        if (state == TradeAreaState::Unowned || state == TradeAreaState::Unlinked) continue;
        ProduceInArea(faction, *area, state);
        if (faction.IsCapitalTradeArea(area->AreaUID)) homeMarket = area;
    }

    if (homeMarket) {
        faction.AddStocksToTradeProduction(ZeroStocks::Yes);
        TEcoResources::LogEco(
            {"Adding all factions stocks to Area", homeMarket->AreaUID, homeMarket->Name, "transactions."});
    }
    if (capital) faction.UpdateMarketOffers(CapOffers::Yes, RefreshPrices::Yes, CountDown::No);
}

// --- Upkeep

/// The percentage of the units that suffer.
int UnpaidShare(int unpaid, int due) {
    return due < 1 ? 0 : RandomRound(100.0 * unpaid / due);
}

/// The points that each of their elements loses.
int LossFor(int unpaid) {
    constexpr double UnpaidPerPoint = 10;
    return std::min(Round(unpaid / UnpaidPerPoint), milMilitaryUnitUpkeepMaxAttrition);
}

/// Want of pay and equipment costs cohesion; want of men costs hits.
void PunishShortfall(TFaction& faction, const TUnitUpkeep& due, const TUnitUpkeep& paid) {
    const int unpaidMeans = due.Money + due.Goods - paid.Money - paid.Goods;
    const int unpaidMen = due.Conscripts + due.Officers - paid.Conscripts - paid.Officers;
    if (unpaidMeans == 0 && unpaidMen == 0) return;
    THost::Log({faction.GetName(), "Differentials:", paid.Money - due.Money, "money,", paid.Goods - due.Goods, "goods,",
                paid.Conscripts - due.Conscripts, "conscripts,", paid.Officers - due.Officers, "officers"});
    THost::Log({faction.GetName(), "Not enough resources to pay upkeep, creating penalty."});

    TUpkeepShock shock{.CohesionLoss = LossFor(unpaidMeans), .HitsLoss = LossFor(unpaidMen)};
    shock.CohesionShare = UnpaidShare(unpaidMeans, due.Money + due.Goods);
    shock.HitsShare = UnpaidShare(unpaidMen, due.Conscripts + due.Officers);
    const int affected = faction.ApplyUpkeepShock(shock);
    ReportFigures(faction, News::UpkeepUnpaid, affected);
    THost::Log({faction.GetName(), "Total number of units affected:", affected});
}

/// Gives what was there to take.
int Charge(TFaction& faction, int asset, int amount) {
    const int paid = std::min(amount, faction.GetResource(AssetMerchandise[asset]));
    if (paid != 0) faction.ChangeResource(AssetMerchandise[asset], -paid);
    return paid;
}

void PayUnitUpkeep(TFaction& faction, int turns) {
    const TUnitUpkeep rate = faction.GetUnitUpkeep();
    const TUnitUpkeep due{turns * rate.Money, turns * rate.Goods, turns * rate.Conscripts, turns * rate.Officers};
    THost::Log({faction.GetName(), "UnitUpkeep:", due.Money, "Money,", due.Goods, "Goods,", due.Conscripts,
                "Conscripts,", due.Officers, "Officers"});

    const TUnitUpkeep paid{Charge(faction, Asset::Money, due.Money), Charge(faction, Asset::Mfg, due.Goods),
                           Charge(faction, Asset::Conscript, due.Conscripts),
                           Charge(faction, Asset::Officer, due.Officers)};
    PunishShortfall(faction, due, paid);

    faction.Events->AddMessage(
        News::UpkeepPaid, NoUID,
        {WriteFigure(paid.Money), WriteFigure(paid.Goods), WriteFigure(paid.Conscripts), WriteFigure(paid.Officers)});
    faction.History->Record(Stat::MoneyUpkeep, -paid.Money);
    faction.History->Record(Stat::ConscriptsUpkeep, -paid.Conscripts);
}

} // namespace

bool THost::CheckStructureScriptsAndSimpleProd() {
    return Phase("CheckStructureScriptsAndSimpleProd", [] {
        for (TFaction* faction : *GameSim->Factions) BookStocks(*faction, Stat::ChangeByStructures, -1);
        for (const TRegionCmn* region : *GameSim->Regions) {
            if (region->Structures.IsEmpty()) continue;
            RunStructureScripts(*region);
            if (rulEconomyMode == RuleMode::Simple) CollectSimpleProduction(*region);
        }
        for (TFaction* faction : *GameSim->Factions) BookStocks(*faction, Stat::ChangeByStructures, +1);
    });
}

bool THost::CheckIntrinsicProduction() {
    if (rulEconomyMode != RuleMode::Advanced) return true;
    return Phase("CheckIntrinsicProduction", [] {
        for (TFaction* faction : *GameSim->Factions) {
            const TDoubleList yield = faction->GetIntrinsicProds();
            for (int turn = 0; turn < NumTurnsInRow; ++turn) faction->AddResourcesList(yield);
        }
    });
}

bool THost::CheckStructureProductions() {
    if (rulEconomyMode != RuleMode::Advanced) return true;
    return Phase("CheckStructureProductions", [&] {
        TraceData("CheckStructureUpkeepAndProductions");
        for (TTradeAreaInfo* area : GameSim->Economy->TradeAreas) area->TransportVolume = 0;
        for (TFaction* faction : NationsWithEconomy()) ProduceForTheMarket(*faction);
        TraceData("CheckStructureUpkeepAndProductions", 1);
    });
}

bool THost::CalcUpkeepCosts() {
    const int turns = CountTurnsOfUpkeepDue();
    if (turns == 0) return true;
    return Phase("CalcUpkeepCosts", [turns] {
        for (TFaction* faction : NationsWithEconomy())
            if (faction->GetTag() != FactionTag::Rebels) PayUnitUpkeep(*faction, turns);
    });
}
