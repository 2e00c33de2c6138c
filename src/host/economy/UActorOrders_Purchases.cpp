// The game actors that buy something: replacements, loyalty, new units, works in an area, and transport.
#include "factions/military/UReplacements.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/URepeats.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "host/economy/UActorOrders.h"
#include "host/economy/UEconomyPhase.h"
#include "host/military/UMilitaryPhase.h"
#include "rules/UMerchandise.h"
#include "script/UScriptEngine.h"
#include "world/map/UArea.h"

namespace {

/// For the actors whose entry is a bare number.
void ClearCountedOrder(TFaction& faction, int uid) {
    std::erase_if(faction.Economy.BuiltActors.Pairs, [&](const auto& entry) { return entry.Key == uid; });
}

/// The area that the order names, when the faction has a city there.
const TArea* AreaOf(const TFaction& faction, const TActorOrder& order) {
    const int areaUID = SafeStrToInt(order.Actor.SubType, NoUID);
    if (order.Actor.Count < 1 || !Areas.IsArea(areaUID)) return nullptr;
    const int cities = GameSim->Regions->SumCityLevelsOfFactionInArea(faction.UID, areaUID, BlockedRegions::Ignored);
    return cities > 0 ? Areas.Get(areaUID) : nullptr;
}

// --- Replacements

constexpr TAssetBook ReplacementBooks[] = {
    {Stat::VPReplacements, Asset::VP},       {Stat::MoraleReplacements, Asset::Morale},
    {Stat::MoneyReplacements, Asset::Money}, {Stat::ConscriptsReplacements, Asset::Conscript},
    {Stat::WSUReplacements, Asset::WSU},     {Stat::MfgReplacements, Asset::Mfg}};

/// The stronger computer opponents often get two for the price of one.
int ReplacementsPerPurchase(const TFaction& faction) {
    const int chance = faction.AILevel == PlayedBy::HardAI ? 40 : faction.AILevel == PlayedBy::VeryHardAI ? 80 : 0;
    return chance > 0 && RollChance(chance) ? 2 : 1;
}

/// Gives how many could not be paid for.
int FillReplacementSlot(TFaction& faction, const TActorOrder& order) {
    const std::string& tag = order.Actor.SubType;
    const int family = SafeStrToInt(order.Actor.SubKey, NoUID);
    if (!IsIndexOf(family, TRempls().Counters)) {
        RejectActorOrder(faction, order, "Replacements Segment");
        return 0;
    }
    const int count = Repeats(std::min(order.Actor.Count, CountReplacementsToBuy(faction, tag, family)));
    const TCosts cost = faction.GetReplacementCost(tag, family);
    int bought = 0;
    for (; bought < count && !AssetsAreEmpty(cost) && TryToPay(faction, cost); ++bought) {
        ChangeActorOrder(faction, order, -1);
        faction.ChangeRemplNumber(tag, family, ReplacementList::Current, ReplacementsPerPurchase(faction));
    }
    if (bought < count || count < 1) ClearActorOrder(faction, order);
    return AssetsAreEmpty(cost) ? 0 : std::max(0, count - bought);
}

// --- Loyalty

/// Level 1 or 2: it moves loyalty by as many points, away from either end of the scale.
void Campaign(TFaction& faction, const TArea& area, int level) {
    constexpr int MinControl = 51, MarginPerLevel = 15;
    for (int regionUID : area) {
        const TRegion& view = faction.Regions->At(regionUID);
        if (view.GetOwnerControl() < MinControl) continue;
        if (view.GetLoyalty() < MarginPerLevel * level)
            GameSim->Regions->ChangeLoyalty(&faction, regionUID, level);
        else if (view.GetLoyalty() > 100 - MarginPerLevel * level)
            GameSim->Regions->ChangeLoyalty(&faction, regionUID, -level);
        if (const int price = level * view.GetCmn().VP; price > 0) SpendVP(faction, price);
    }
}

// --- Reinforcements

class TReinforcements {
public:
    explicit TReinforcements(TFaction& faction) : Faction(faction) {}

    void Raise(const TUnitDef& def, int requested) {
        const int room = Faction.GetForcePoolAvailable(def.UID) - Faction.GetUnitDefCounts(def.UID);
        for (int left = std::min(requested, room); left > 0; --left) {
            TRegion* view = Faction.ChooseRecruitRegion(def);
            if (!view) return;
            if (!TryToPay(Faction, Faction.GetUnitDefCost(def.UID)))
                return TellOfUnpaidOrder(Faction, News::ForcesUnpaid, def.Name);
            TGroup& group = GroupFor(*view, def.GetKind());
            TUnit& unit = RaiseUnit(group, def.UID);
            if (!unit.IsLeaderOnly()) {
                unit.SetCohesionAll(1);
                unit.SetHitsAll(1);
                unit.SetElementsMarked(true);
                group.Update(UpdateLevel::Full);
            }
            Faction.AddUnitDefCount(def.UID, 1);
            Arrivals.Add(unit, view->UID);
            LogDebug({"Raising", Faction.GetName(), " - ", unit.GetName(), "in region", view->Name});
        }
    }

    TArrivals Arrivals;

private:
    TGroup& GroupFor(TRegion& view, int kind) {
        if (LastGroup && LastGroup->StartSubSpace == view.UID && LastGroup->GetKind() == kind && !LastGroup->IsFull())
            return *LastGroup;
        const Shelter shelter = kind == ForceKind::Land && view.FindCityScape() ? Shelter::InStructure : Shelter::No;
        LastGroup = &RaiseGroup(view, kind, shelter);
        LastGroup->SetPosture(Posture::Passive);
        return *LastGroup;
    }

    TFaction& Faction;
    TGroup* LastGroup = nullptr;
};

// --- Investment

/// One kind of works that an investment may bring to a city. The more the nation makes already, the rarer they are.
struct TWorks {
    int ChancePerLevel, OutputPerStep, LeastChance;
    int (*RollGain)();

    int Roll(int levels, int nationalOutput) const {
        constexpr int PercentPerStep = 95;
        const int chance =
            levels * ChancePerLevel * CompoundPercent(PercentPerStep, nationalOutput / OutputPerStep) / 100;
        return std::max(chance, LeastChance) >= Dice(100) ? RollGain() : 0;
    }
};
constexpr TWorks SupplyWorks{3, 500, 15, [] { return 26 - Dice(12); }};
constexpr TWorks AmmoWorks{2, 300, 10, [] { return 11 - Dice(5); }};
constexpr TWorks WarSupplyWorks{1, 150, 5, [] { return Dice(3) + 1; }};

/// False when nothing came of it.
bool Improve(TFaction& faction, const TRegion& view, const TStructure& city) {
    const TStructure* harbor = view.HarborOperating ? view.FindHarbor() : nullptr;
    const int levels = city.Level + (harbor ? harbor->Level : 0);
    const int supply = SupplyWorks.Roll(levels, faction.Economy.RegionsIncome.Supply);
    const int ammo = AmmoWorks.Roll(levels, faction.Economy.RegionsIncome.Ammo);
    const int warSupply = WarSupplyWorks.Roll(levels, faction.Economy.RegionsProduction.WSU);
    if (supply + ammo + warSupply == 0) return false;

    TRegionCmn& region = view.GetCmn();
    region.SupplyProd += supply;
    region.AmmoProd += ammo;
    region.SetWSUProd(region.WSUProd + warSupply);
    faction.Events->MakeEcoImpactEvent(city.Name, view.UID, supply, ammo, warSupply, 0);
    return true;
}

/// The order stands, and is paid for, turn after turn.
void Invest(TFaction& faction, const TActorOrder& order, const TArea& area) {
    const int level = order.Actor.Count;
    const TCosts cost = faction.GetAreaActorCost(area.UID, level);
    if (AssetsAreEmpty(cost)) return;
    if (!TryToPay(faction, cost)) {
        const std::string name = FormatLocal(GetLocalString("strInvestmentIn"), {area.Name});
        return TellOfUnpaidOrder(faction, News::PurchaseUnpaid, name);
    }

    std::vector<const TStructure*> improved;
    for (int projects = level == 1 ? 3 : level == 2 ? 5 : 7; projects > 0; --projects) {
        const TRegion* view = TScriptEngine::SelectRegionInArea(faction, area.UID, "OwnedCities;NotEnemy");
        if (!view) return ClearActorOrder(faction, order);
        const TStructure* city = view->FindCity();
        if (city && !Contains(improved, city) && Improve(faction, *view, *city)) improved.push_back(city);
    }
}

// --- Transport

void BuyCapacity(TFaction& faction, int uid, TAssetUnitCosts (TFaction::*price)() const, int asset, int perPurchase) {
    const int count = faction.GetActorCount(uid);
    ClearCountedOrder(faction, uid);
    if (count < 1) return;
    const TAssetUnitCosts each = (faction.*price)();
    const TCosts cost{.Money = each.Money, .WSU = each.WSU};
    // Without an asset unit there is no price, and nothing to be had.
    const TMerchandise* capacity = Merchandises.TryGet(AssetMerchandise[asset]);
    if (AssetsAreEmpty(cost) || !capacity) return;
    for (int left = Repeats(count); left > 0; --left) {
        if (!TryToPay(faction, cost)) return TellOfUnpaidOrder(faction, News::PurchaseUnpaid, capacity->Name);
        faction.ChangeResource(capacity->UID, perPurchase);
    }
}

} // namespace

void BuyReplacements(TFaction& faction) {
    BookAssets(faction, ReplacementBooks, -1);
    int unpaid = 0;
    for (const TActorOrder& order : ListActorOrders(faction, Actor::Replacements, Actor::Replacements))
        unpaid += FillReplacementSlot(faction, order);
    BookAssets(faction, ReplacementBooks, +1);
    if (unpaid > 0) faction.Events->AddMessage(News::ReplacementsUnpaid, NoUID, {Concat(unpaid)});
}

void RunLoyaltyCampaigns(TFaction& faction) {
    constexpr int HighestLevel = 2;
    for (const TActorOrder& order : ListActorOrders(faction, Actor::AreaLoyalty, Actor::AreaLoyalty)) {
        const TArea* area = AreaOf(faction, order);
        if (!area)
            ClearActorOrder(faction, order);
        else if (order.Actor.Count <= HighestLevel)
            Campaign(faction, *area, order.Actor.Count);
    }
}

void RaiseReinforcements(TFaction& faction) {
    TDoubleList requests;
    TRandomBag waiting;
    for (const auto& [uid, text] : LastToFirst(faction.Economy.BuiltActors)) {
        if (!UnitDefs.TryGet(uid)) continue;
        requests.Add(uid, SafeStrToInt(text));
        waiting.Add(uid, SafeStrToInt(text));
    }
    if (requests.IsEmpty()) return;

    BookStocks(faction, Stat::ChangeByReinforcements, -1);
    TReinforcements reinforcements(faction);
    while (!waiting.IsEmpty()) {
        const int uid = waiting.DrawOnce();
        reinforcements.Raise(*UnitDefs.Get(uid), requests.GetValue(uid));
    }
    for (const auto& request : requests) ClearCountedOrder(faction, request.Key);
    reinforcements.Arrivals.TellOwner(faction);
    BookStocks(faction, Stat::ChangeByReinforcements, +1);
}

void InvestInAreas(TFaction& faction) {
    for (const TActorOrder& order : ListActorOrders(faction, Actor::AreaInvestment, Actor::AreaInvestment)) {
        if (const TArea* area = AreaOf(faction, order))
            Invest(faction, order, *area);
        else
            ClearActorOrder(faction, order);
    }
}

void BuyTransportAssets(TFaction& faction) {
    constexpr int RailPerPurchase = 10, TransportPerPurchase = 5;
    BuyCapacity(faction, Actor::RailPurchase, &TFaction::GetRiverAssetCosts, Asset::Rail, RailPerPurchase);
    BuyCapacity(faction, Actor::TransportPurchase, &TFaction::GetSecondAssetCosts, Asset::Trspt, TransportPerPurchase);
}
