// What a faction's structures and its land produce in a turn.
#include "factions/UFaction.h"

#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UMissingMoney.h"
#include "factions/economy/UStockArrival.h"
#include "factions/messages/UNews.h"
#include "foundation/UDates.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int MinCapitalCityLevel = 5, MaxIntrinsicBase = 25;
/// Each so many units in stock take one from the base of what the land gives.
constexpr int StockThatSlowsProduction = 20;
constexpr int EcoBaseOfMajor = 100, EcoBaseOfMinor = 50;

/// The faction's views with structures in an area; NoUID is everywhere.
std::vector<TRegion*> RegionsWithStructures(const TFaction& faction, int areaUID) {
    std::vector<TRegion*> views;
    for (TRegion* view : *faction.Regions)
        if (view->HasStructures() && (areaUID == NoUID || Areas.RegionInList(areaUID, view->UID)))
            views.push_back(view);
    return views;
}

bool HasWorkingTradeArea(const TRegion& view) {
    const TTradeAreaInfo* tradeArea = view.GetTradeArea();
    return tradeArea && view.GetFaction().GetTradeAreaState(tradeArea->AreaUID) > TradeAreaState::Unlinked;
}

bool IsNearCollectionPoint(const TRegion& view) {
    return view.IsNearCapitalOrKey(OnlyUncontested::Yes);
}

bool RunsForFree(const TStructure& structure) {
    return structure.GetDef().IsSpecial() || structure.IsDepot() || !structure.HasInputs();
}

/// His orders are booked, and not yet carried out.
bool IsPlanning(const TFaction& faction) {
    return &faction == GameSim->PlayerFaction && !GameSim->Host->Hosting;
}

/// The land gives its yield before the works take theirs, and some orders are paid after that.
TDoubleList GetChangeBeforeWorks(const TFaction& faction) {
    TDoubleList change = faction.GetIntrinsicProds();
    if (IsPlanning(faction)) AddAmounts(change, GetPricePaidLast(faction));
    return change;
}

/// `change` is what comes to the stocks after the orders, or leaves them.
TDoubleList Missing(const TFaction& faction, const TDoubleList& inputs, const TDoubleList& change) {
    TDoubleList missing;
    for (const auto& [merchUID, amount] : inputs)
        if (GetStockAfterOrders(faction, merchUID) + change.GetValue(merchUID) < amount) missing.Add(merchUID, amount);
    return missing;
}

/// Why the structure must close. Towns, and what makes nothing, stay open.
Obstacle FindObstacle(const TStructure& structure, const TRegion& view) {
    const TStrucDef& def = structure.GetDef();
    const TRegionCmn& region = view.GetCmn();
    if (def.IsSpecial()) return Obstacle::None;
    if (structure.HasInputs()) {
        if (structure.GetPopBehaviourProdCoeff() == 0) return Obstacle::Strike;
        if (!def.IsDepot && !HasWorkingTradeArea(view)) return Obstacle::CutOff;
        if (!def.IsDepot && !IsNearCollectionPoint(view)) return Obstacle::Remote;
    }
    if (region.Owner && !view.GetFaction().HasInvestmentRightIn(*region.Owner) &&
        !GameSim->Regions->IsColonialRegion(view.UID))
        return Obstacle::NoRights;
    if (def.ResourceNeed != NoUID && GameSim->Regions->GetResourcesFound(view.UID, def.ResourceNeed) <= 0)
        return Obstacle::NoResource;
    return region.LacksLabourFor(def) ? Obstacle::NoWorkers : Obstacle::None;
}

/// Tells the faction why the structure must close and gives the reason for the log; nothing when it may work.
const char* ReportObstacle(const TStructure& structure, TRegion& view) {
    TGameEvents& messages = *view.GetFaction().Events;
    auto tell = [&](const TNewsKind& news, const char* reason) {
        messages.AddMessage(news, view.UID, {view.Name, structure.Name});
        return reason;
    };
    switch (FindObstacle(structure, view)) {
    case Obstacle::Strike: messages.MakeOnStrikeProdSiteEvent(structure.Name, view.UID); return "is now on strike.";
    case Obstacle::CutOff:
        messages.MakeIsolatedProdSiteEvent(structure.Name, view.UID);
        return "is isolated Trade area deactivated.";
    case Obstacle::Remote:
        messages.MakeNoCPForProdSiteEvent(structure.Name, view.UID);
        return "not nearby a CP, deactivated.";
    case Obstacle::NoRights: return tell(News::WorksLackRights, "no investment rights.");
    case Obstacle::NoResource: return tell(News::WorksLackResource, "lack of natural ressource.");
    case Obstacle::NoWorkers: return tell(News::WorksLackWorkers, "No population at all and some needed.");
    default: return nullptr;
    }
}

/// The structures that may work this turn. Those that may not are switched off.
std::vector<TStructure*> OpenStructures(const TFaction& faction, int areaUID) {
    std::vector<TStructure*> open;
    for (TRegion* view : RegionsWithStructures(faction, areaUID)) {
        for (TStructure* structure : view->Structures) structure->Supplied = 0;
        if (view->Contested) {
            TEcoResources::LogEco({"Region", view->UID, view->Name, "besieged, no structure upkeep&production."});
            continue;
        }
        for (TStructure* structure : view->Structures.Snapshot()) {
            if (!structure->IsBuilt() || !structure->IsActive()) continue;
            if (const char* obstacle = ReportObstacle(*structure, *view)) {
                structure->UpdateActiveState(Activate::No);
                TEcoResources::LogEco({"Region", view->UID, view->Name, structure->Name, obstacle});
            } else {
                open.push_back(structure);
            }
        }
    }
    return open;
}

/// Another of them stands idle in each turn, so that only a shortage that is worse than in the last half year is news.
bool IsNewShortage(TFactionHistory& history, int merchUID) {
    const int stat = Stat::WorksIdleFor + merchUID, now = GameSim->CurrentTurn;
    history.Record(stat, 1);
    const int idle = history.GetOverTurnsData(stat, now);
    for (int turn = now - 1; turn >= now - TurnsPerYear / 2; --turn)
        if (history.GetOverTurnsData(stat, turn) >= idle) return false;
    return true;
}

/// When only capital is short the banks create some, at the price of inflation.
bool PayUpkeep(TFaction& faction, TStructure& structure, int ecoBase) {
    if (structure.PayInputs()) return true;
    if (ecoBase <= 0) return false;
    const int capital = AssetMerchandise[Asset::Capital];
    faction.ChangeResource(capital, ecoBase);
    if (!structure.PayInputs()) {
        faction.ChangeResource(capital, -ecoBase);
        return false;
    }
    faction.SetInflation(faction.GetInflation() + 1);
    faction.Events->AddMessage(News::CapitalCreated, NoUID, {WriteFigure(ecoBase)});
    return true;
}

void GatherOutput(TEcoResources& output, const TStructure& structure, int areaUID) {
    const TRegion& view = *structure.GetRegion();
    for (const auto& [merchUID, quantity] : structure.BuildOutputList()) {
        TEcoResourceInfos& entry = output.Fetch(merchUID, areaUID, view.GetFaction().UID);
        entry.Qty += quantity;
        if (Verbosity_Econ && GameSim->Host->Hosting)
            TEcoResources::LogEco({"Production:", view.UID, view.Name, structure.Name,
                                   "Resource type:", entry.GetMerchName(), "Qte:", quantity});
    }
}

/// Why nothing leaves the region.
Obstacle FindBlockade(const TRegion& view) {
    if (view.Contested) return Obstacle::Besieged;
    if (!HasWorkingTradeArea(view)) return Obstacle::CutOff;
    return IsNearCollectionPoint(view) ? Obstacle::None : Obstacle::Remote;
}

bool CanDeliver(const TRegion& view) {
    return FindBlockade(view) == Obstacle::None;
}

/// What those structures make that can deliver and pass the test.
template <class Test>
void GatherOutputs(const TFaction& faction, TEcoResources& output, int areaUID, Test works) {
    for (TRegion* view : RegionsWithStructures(faction, areaUID)) {
        if (!CanDeliver(*view)) continue;
        for (TStructure* structure : view->Structures)
            if (structure->IsBuilt() && structure->IsActive() && works(*structure))
                GatherOutput(output, *structure, areaUID);
    }
}

void GatherOutputsOf(const TFedWorks& fed, TEcoResources& output, int areaUID) {
    for (const TStructure* work : fed.Works)
        if (areaUID == NoUID || Areas.RegionInList(areaUID, work->GetRegionUID())) GatherOutput(output, *work, areaUID);
}

/// NoUID is everywhere.
TDoubleList SumUpkeep(const TFedWorks& fed, int areaUID) {
    TDoubleList upkeep;
    for (const TStructure* structure : fed.Works) {
        const bool isTown = structure->IsCity() || structure->IsFort() || structure->IsHarbor();
        if (!isTown && (areaUID == NoUID || Areas.RegionInList(areaUID, structure->GetRegionUID())))
            AddAmounts(upkeep, structure->BuildInputList());
    }
    return upkeep;
}

/// What a structure adds to the size of the economy.
int EconomicWeight(const TStructure& structure) {
    const TStrucDef& def = structure.GetDef();
    if (def.IsCity) return structure.Level - 2;
    switch (def.SubKind) {
    case StrucSubKind::Industry: return Round(def.VPGainOnStcBuilt / 3.0) * structure.Level;
    case StrucSubKind::Mine: return Round(def.VPGainOnStcBuilt / 4.0) * structure.Level;
    case StrucSubKind::Farm: return Round(def.VPGainOnStcBuilt / 5.0) * structure.Level;
    }
    return 0;
}

} // namespace

int GetStockAfterOrders(const TFaction& faction, int merchUID) {
    return IsPlanning(faction) ? faction.GetBalanceValue(merchUID) : faction.GetResource(merchUID);
}

TFedWorks ListFedWorks(const TFaction& faction) {
    const int capital = AssetMerchandise[Asset::Capital], ecoBase = std::max(0, faction.GetEcoBase());
    TFedWorks fed;
    TDoubleList change = GetChangeBeforeWorks(faction);
    const auto isCovered = [&](const TDoubleList& inputs) { return Missing(faction, inputs, change).IsEmpty(); };
    const auto takeInputs = [&](const TDoubleList& inputs) {
        if (!isCovered(inputs)) { // the banks may create the capital, see PayUpkeep
            change.SetValue(capital, ecoBase, Accumulate::Yes);
            if (!isCovered(inputs)) {
                change.SetValue(capital, -ecoBase, Accumulate::Yes);
                return false;
            }
            fed.NewCapital += ecoBase;
        }
        AddAmounts(change, inputs, -1);
        return true;
    };
    std::vector<const TStructure*> idle;
    for (TRegion* view : RegionsWithStructures(faction, NoUID)) {
        if (!CanDeliver(*view)) continue;
        for (const TStructure* structure : view->Structures) {
            if (!structure->IsBuilt() || !structure->IsActive()) continue;
            if (FindObstacle(*structure, *view) != Obstacle::None) continue; // it will be closed
            const bool isFed = RunsForFree(*structure) || takeInputs(structure->BuildInputList());
            (isFed ? fed.Works : idle).push_back(structure);
        }
    }
    for (const TStructure* work : idle) AddAmounts(fed.Missing, Missing(faction, work->BuildInputList(), change));
    return fed;
}

Obstacle TFedWorks::WhyIdle(const TStructure& site) const {
    const TRegion& view = *site.GetRegion();
    const auto makesNothing = [](const auto& good) { return good.Value == 0; };
    if (Contains(Works, &site)) {
        if (!site.HasOutputs() || !std::ranges::all_of(site.BuildOutputList(), makesNothing)) return Obstacle::None;
        if (site.GetPopBehaviourProdCoeff() == 0) return Obstacle::Strike;
        return view.GetCmn().HasBrokenRailway() ? Obstacle::TornRailway : Obstacle::NoYield;
    }
    if (const Obstacle blockade = FindBlockade(view); blockade != Obstacle::None) return blockade;
    const Obstacle found = FindObstacle(site, view);
    return found == Obstacle::None ? Obstacle::NoMaterials : found;
}

TDoubleList ListMissingMaterials(const TFaction& faction, const TStrucDef& def, const TDoubleList& inputs) {
    if (def.IsSpecial() || def.IsDepot) return {};
    return Missing(faction, inputs, GetChangeBeforeWorks(faction));
}

void ForecastProduction(const TFaction& faction, TEcoResources& output, int areaUID) {
    GatherOutputsOf(ListFedWorks(faction), output, areaUID);
}

void TFaction::CalcStructuresProduction(TEcoResources& output, int areaUID) {
    std::vector<TStructure*> waiting = OpenStructures(*this, areaUID);
    const int ecoBase = waiting.empty() ? 0 : GetEcoBase();
    // They are served in random order, so that a shortage does not always hit the same ones.
    while (!waiting.empty()) {
        const auto drawn = waiting.begin() + (Dice(CountOf(waiting)) - 1);
        TStructure& structure = **drawn;
        waiting.erase(drawn);
        if (!RunsForFree(structure) && !PayUpkeep(*this, structure, ecoBase)) {
            if (IsNewShortage(*History, Economy.MissingResource))
                Events->MakeNoUpkeepProdSiteEvent(structure.Name, structure.GetRegionUID(), Economy.MissingResource);
            continue;
        }
        structure.Supplied = 1;
        GatherOutput(output, structure, areaUID);
    }
}

void TFaction::CalcProduction(TEcoResources& output, int areaUID, WhichStructures which) const {
    GatherOutputs(*this, output, areaUID, [&](const TStructure& structure) {
        return which == WhichStructures::AllActive || structure.IsSupplied();
    });
}

TDoubleList TFaction::GetStructuresUpkeep(int areaUID) const {
    return SumUpkeep(ListFedWorks(*this), areaUID);
}

TBalance TFaction::GetProdSitesEconomics() const {
    const TFedWorks fed = ListFedWorks(*this);
    TEcoResources production;
    for (const TTradeAreaInfo* area : GameSim->Economy->TradeAreas) GatherOutputsOf(fed, production, area->AreaUID);
    TBalance sites;
    sites.Costs = SumUpkeep(fed, NoUID);
    for (const TEcoResourceInfos* entry : production)
        if (ReachesStocks(*this, *entry)) sites.Income.SetValue(entry->MerchUID, entry->Qty, Accumulate::Yes);
    sites.Net = sites.Income;
    AddAmounts(sites.Net, sites.Costs, -1);
    if (fed.NewCapital > 0) // no income, as it is paid for with inflation
        sites.Net.SetValue(AssetMerchandise[Asset::Capital], fed.NewCapital, Accumulate::Yes);
    return sites;
}

TDoubleList TFaction::GetIntrinsicProds() const {
    TDoubleList production;
    if (rulEconomyMode < RuleMode::Advanced) return production;
    for (const TMerchandise* merchandise : Merchandises)
        if (const int amount = GetIntrinsicProd(merchandise->UID)) production.Add(merchandise->UID, amount);
    return production;
}

int TFaction::GetIntrinsicProd(int merchUID) const {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    if (!merchandise || merchandise->IntrinsicProdCoeff <= 0) return 0;
    const int percent =
        FM_GetFacModValue(Modifier::IntrinsicProduction, merchUID) + GetIntrinsicProdCoeff(merchUID) + 100;
    if (percent <= 0) return 0;

    const bool funds = merchUID == AssetMerchandise[Asset::Money] || merchUID == AssetMerchandise[Asset::Capital];
    int base = GetIntrinsicBase(funds ? IntrinsicFor::Money : IntrinsicFor::Goods);
    if (!funds) base = std::max(base - GetResource(merchUID) / StockThatSlowsProduction, Round(base / 2.0));
    return Round(double(merchandise->IntrinsicProdCoeff) * base * percent / (100 * 100));
}

int TFaction::GetIntrinsicBase(IntrinsicFor purpose) const {
    int base = 0;
    if (purpose == IntrinsicFor::Money) {
        const TStructure* city = Territory.CapitalRegion ? Territory.CapitalRegion->FindCity() : nullptr;
        base = std::max(city ? city->Level : 0, MinCapitalCityLevel) / (IsTribal() ? 2 : 1);
    } else if (!IsComputerPlayer() || (GetKind() != FactionKind::Unstable && !IsTribal())) {
        base = GetNationalRegions().Count();
    }
    return std::min(base, MaxIntrinsicBase);
}

int TFaction::GetEcoBase() const {
    int base = GetKind() == FactionKind::Major ? EcoBaseOfMajor : GetKind() == FactionKind::Minor ? EcoBaseOfMinor : 0;
    for (const TStructure* structure : ListStructures()) base += EconomicWeight(*structure);
    return base;
}

int TFaction::GetInternalMarketPenalty() const {
    double rivalSkill = 0;
    int rivals = 0;
    for (const TFaction* other : *GameSim->Factions) {
        if (other->UID == UID || other->GetKind() != FactionKind::Major) continue;
        rivalSkill += other->GetTradePercA();
        ++rivals;
    }
    const int penalty = Round(rivalSkill / std::max(1, rivals)) + FM_GetFacModValue(Modifier::InternalMarketPenalty) +
                        PercentOf(GetTariffTax(), comTariffPenNegateH) - GetTradePercA() / 2;
    return Clamp(penalty, 0, comInternalMarketMaxPen);
}
