// The options of the ledger: loans, drafts, policies, a new capital, and the exchange of prisoners.
//
// What the parameters of an option's pool entry mean:
//   finance        Param1, Param2: the size of the income    SParam1: the message to the master
//   draft          Param1: the size of the draft             Cost.Money, Cost.WSU: for one conscript
//                                                           SParam1: the message in place of MsgString where it is free
//   minorities     Param1: percent added to drafts           Param2: victory points a turn
//   new capital    Param1: its priority
//   prisoners      Param1: percent released a turn           SParam1: the message to the enemy
//   foreign entry  Param1: the chance   Param2: the gain on success   Param3: the loss on failure
//                  MsgString, SParam1: success, to the faction and its master   SParam2, SParam3: failure
#include "foundation/UDates.h"
#include "foundation/maths/URepeats.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULabels.h"
#include "host/economy/UActorOrders.h"
#include "host/economy/UEconomyPhase.h"
#include "world/views/URegion.h"

std::vector<TActorOrder> ListActorOrders(const TFaction& faction, int firstUID, int lastUID) {
    std::vector<TActorOrder> orders;
    for (const auto& [uid, text] : faction.Economy.BuiltActors)
        if (uid >= firstUID && uid <= lastUID) orders.push_back({uid, TFaction::ParseComplexActor(text)});
    std::reverse(orders.begin(), orders.end());
    return orders;
}

void ChangeActorOrder(TFaction& faction, const TActorOrder& order, int count, int active) {
    TComplexActor change = order.Actor;
    change.Count = count;
    change.Active = active;
    faction.ChangeComplexActorBuilt(order.UID, change);
}

void ClearActorOrder(TFaction& faction, const TActorOrder& order) {
    const int count = faction.GetComplexActor(order.UID, order.Actor.SubType, order.Actor.SubKey).Count;
    ChangeActorOrder(faction, order, -std::max(0, count));
}

void RejectActorOrder(TFaction& faction, const TActorOrder& order, std::string_view segment) {
    if (FullDebug)
        LogMsg({"THost.CheckGameActorsTransaction", Concat('[', segment, "] Erroneous request for ActorUID"), order.UID,
                faction.GetName()},
               Error);
    ClearActorOrder(faction, order);
}

bool TryToPay(TFaction& faction, const TCosts& cost) {
    if (!faction.CanChangeAssets(cost)) return false;
    faction.PayAssets(cost);
    return true;
}

void SpendVP(TFaction& faction, int points) {
    faction.SetVP(faction.GetVP() - points);
    faction.History->Record(Stat::VPActorOptions, -points);
}

namespace {

/// What is unpaid waits as well.
enum class Outcome { Waits, Unpaid, Taken, Refused };
using TCarryOut = Outcome (*)(TFaction&, int uid, const TActorPoolRec&);

/// An option that is taken stays in the list, in force, until its renewal.
void RunSegment(TFaction& faction, std::string_view segment, int firstUID, int lastUID, TCarryOut carryOut) {
    for (TActorOrder& order : ListActorOrders(faction, firstUID, lastUID)) {
        // These options have no keys: under other keys, or listed twice, one could be taken again and again.
        if (order.Actor.Count < 1 || !order.Actor.SubType.empty() || !order.Actor.SubKey.empty()) {
            RejectActorOrder(faction, order, segment);
            continue;
        }
        order.Actor = faction.GetComplexActor(order.UID);
        const TActorPoolRec pool = faction.GetActorPool(order.UID);
        if (order.Actor.Count < 1 || order.Actor.Count > pool.MaxUse || order.Actor.Count <= order.Actor.Active)
            continue;

        const Outcome outcome = carryOut(faction, order.UID, pool);
        if (outcome == Outcome::Taken) ChangeActorOrder(faction, order, 0, 1);
        if (outcome == Outcome::Refused) ClearActorOrder(faction, order);
        if (outcome == Outcome::Unpaid) TellOfUnpaidOrder(faction, News::OrderUnpaid, pool.Title);
    }
}

void Tell(TFaction* faction, std::string_view text, const TMessageArgs& args = {}, int regionUID = NoUID) {
    if (faction && HasText(text))
        faction->Events->MakeScriptEventMessage({.Title = text, .RegionUID = regionUID, .Args = args});
}

bool PayPoliticalPrice(TFaction& faction, const TCosts& cost, int victoryPoints) {
    if (!TryToPay(faction, cost)) return false;
    SpendVP(faction, victoryPoints);
    return true;
}

// --- Money and men

Outcome AdoptPolicy(TFaction& faction, int, const TActorPoolRec& pool) {
    const TCosts cost{
        .Money = pool.Cost.Money, .Inflation = pool.Cost.Inflation, .Morale = pool.Cost.Morale, .WSU = pool.Cost.WSU};
    if (!PayPoliticalPrice(faction, cost, pool.Cost.VP)) return Outcome::Unpaid;
    Tell(&faction, pool.MsgString);
    return Outcome::Taken;
}

Outcome RaiseMoney(TFaction& faction, int, const TActorPoolRec& pool) {
    if (!PayPoliticalPrice(faction, {.Inflation = pool.Cost.Inflation, .Morale = pool.Cost.Morale}, pool.Cost.VP))
        return Outcome::Unpaid;
    const int income = faction.CalcIncomeActorGain(pool.Param1, pool.Param2);
    faction.SetMoney(faction.GetMoney() + income);
    faction.History->Record(Stat::MoneyActorOptions, income);
    Tell(&faction, pool.MsgString, {Concat(income)});
    Tell(faction.Diplomacy.MasterFaction, pool.SParam1, {Concat(income)});
    return Outcome::Taken;
}

Outcome DraftConscripts(TFaction& faction, int, const TActorPoolRec& pool) {
    const int most = Repeats(faction.CalcDraftActorFactor(pool.Param1));
    for (int conscripts = most; conscripts > 0; --conscripts) {
        const TCosts cost{.Money = ApplyPercent(conscripts * pool.Cost.Money, faction.GetInflation()),
                          .Morale = pool.Cost.Morale,
                          .WSU = conscripts * pool.Cost.WSU};
        if (!PayPoliticalPrice(faction, cost, pool.Cost.VP)) continue;
        faction.SetConscripts(faction.GetConscripts() + conscripts);
        faction.History->Record(Stat::ConscriptsActorOptions, conscripts);
        faction.History->Record(Stat::MoneyActorOptions, -cost.Money);
        if (cost.Money == 0 && HasText(pool.SParam1))
            Tell(&faction, pool.SParam1, {Concat(conscripts)});
        else
            Tell(&faction, pool.MsgString, {Concat(cost.Money), Concat(conscripts)});
        return Outcome::Taken;
    }
    return most > 0 ? Outcome::Unpaid : Outcome::Waits;
}

// --- Politics

/// A nation with one capital moves it; one that may have several adds another, which outranks the rest.
Outcome MoveCapital(TFaction& faction, int uid, const TActorPoolRec& pool) {
    const int limit = faction.GetMaxCapitalNb();
    if (limit < 1 || (limit > 1 && faction.Victory.KeyRegions.Count() >= limit)) return Outcome::Refused;
    const std::vector<TRegion*> candidates =
        faction.FillBestObjectiveCities(Actor::LastMoveCapital - Actor::FirstMoveCapital + 1);
    if (candidates.empty()) return Outcome::Refused;
    if (!PayPoliticalPrice(faction, {.Money = pool.Cost.Money}, pool.Cost.VP)) return Outcome::Unpaid;

    const TRegion& seat = *candidates[std::min(uid - Actor::FirstMoveCapital, CountOf(candidates) - 1)];
    const int priority = faction.FindCapitalRegion(NeedCity::No, NotContested::No).Priority + (limit > 1);
    faction.SetCapital(seat.UID, std::max({1, priority, pool.Param1}));
    faction.LocateCapital();
    Tell(&faction, pool.MsgString, {seat.GetMainStructureName(), seat.Name}, seat.UID);
    return Outcome::Taken;
}

Outcome OfferPrisoners(TFaction& faction, int, const TActorPoolRec& pool) {
    if (!PayPoliticalPrice(faction, {.Money = pool.Cost.Money, .Morale = pool.Cost.Morale}, pool.Cost.VP))
        return Outcome::Unpaid;
    faction.Economy.ActorValue = pool.Param1;
    return Outcome::Taken;
}

/// One kind of faction courts the foreign powers for itself; the other keeps them from its master.
Outcome CourtForeignPowers(TFaction& faction, int, const TActorPoolRec& pool) {
    constexpr int NoMoneyNeeded = -999;
    const int kind = faction.GetForeignEntryKind();
    if (kind != ForeignEntryKind::Seeker && kind != ForeignEntryKind::Counterer) {
        LogMsg({"THost.CheckGameActorsTransaction", "[Foreign Entry Segment] The Faction can't alter Foreign Entry",
                faction.GetName()},
               Error);
        return Outcome::Refused;
    }
    const int money = pool.Cost.Money == NoMoneyNeeded ? 0 : pool.Cost.Money;
    if (!PayPoliticalPrice(faction, {.Money = money, .Morale = pool.Cost.Morale}, pool.Cost.VP)) return Outcome::Unpaid;

    const bool success = pool.Param1 >= Dice(100);
    const int half = (success ? pool.Param2 : pool.Param3) / 2;
    const int amount = Dice(half + 1) + half - 1;
    const int gain = success ? amount : -amount;
    TFaction* master = faction.Diplomacy.MasterFaction;
    if (kind == ForeignEntryKind::Seeker)
        faction.SetFE(faction.GetFE() + gain);
    else if (master)
        master->SetFE(master->GetFE() - gain);
    Tell(&faction, success ? pool.MsgString : pool.SParam2, {Concat(amount)});
    Tell(master, success ? pool.SParam1 : pool.SParam3, {Concat(amount)});
    return Outcome::Taken;
}

void KeepUpAndRenew(TFaction& faction) {
    for (const TActorOrder& order : ListActorOrders(faction, Actor::FirstVolunteers, Actor::ForeignEntrySpecial)) {
        if (order.UID == Actor::RailPurchase || order.UID == Actor::TransportPurchase || order.Actor.Active < 1)
            continue;
        const TActorPoolRec pool = faction.GetActorPool(order.UID);
        if (order.UID == Actor::FirstMinorityPolicy || order.UID == Actor::LastMinorityPolicy)
            SpendVP(faction, pool.Param2);
        // With the last month of a year, so that it can be had once in each.
        if (pool.ResetFreq > 0 && (TurnInYear(GameSim->CurrentTurn) + 1) % pool.ResetFreq == 0)
            ClearActorOrder(faction, order);
    }
}

void CarryOutOptions(TFaction& faction) {
    const int inflation = faction.GetInflation();
    faction.FillUnitsList();
    faction.RefreshUnitDefCounts();
    faction.CalcReplacements();
    faction.Economy.ActorValue = 0;
    TGameSim::StoreSummaries(faction);

    using namespace Actor;
    RunSegment(faction, "Financial assets Segment", FirstFinance, LastFinance, RaiseMoney);
    RunSegment(faction, "Minority Segment", FirstMinorityPolicy, LastMinorityPolicy, AdoptPolicy);
    RunSegment(faction, "Volunteers & Draft Segment", FirstVolunteers, LastDraft, DraftConscripts);
    BuyReplacements(faction);
    RunLoyaltyCampaigns(faction);
    RaiseReinforcements(faction);
    InvestInAreas(faction);
    BuyTransportAssets(faction);
    RunSegment(faction, "Move Capital Segment", FirstMoveCapital, LastMoveCapital, MoveCapital);
    RunSegment(faction, "Exchange Prisoners Segment", ExchangePrisoners, ExchangePrisoners, OfferPrisoners);
    RunSegment(faction, "Foreign Entry Segment", ForeignEntrySpecial, ForeignEntrySpecial, CourtForeignPowers);
    RunSegment(faction, "Foreign Entry Segment", FirstForeignEntry, LastForeignEntry, CourtForeignPowers);
    KeepUpAndRenew(faction);

    // The inflation of an option only makes this turn's purchases dearer.
    if (faction.GetInflation() != inflation) faction.SetInflation(inflation);
}

/// Economy.ActorValue is the percentage of its prisoners that a faction has offered in this turn.
void ReleasePrisoners(TFaction& captor, TFaction& enemy) {
    const TActorPoolRec pool = captor.GetActorPool(Actor::ExchangePrisoners);
    for (std::string_view tag : Fields(enemy.GetGroupTag())) {
        const int released = PercentOf(captor.GetPrisonersOf(tag), captor.Economy.ActorValue);
        if (released <= 0) continue;
        captor.AddPrisonersOf(tag, -released);
        enemy.SetConscripts(enemy.GetConscripts() + released);
        Tell(&captor, pool.MsgString, {enemy.GetShortName(), Concat(released)});
        Tell(&enemy, pool.SParam1, {captor.GetShortName(), Concat(released)});
    }
}

/// It takes two: whoever offers what no enemy does is told so.
void ExchangePrisonersOf(TFaction& captor) {
    if (captor.Economy.ActorValue <= 0) return;
    bool exchanged = false;
    for (TFaction* other : *GameSim->Factions) {
        if (&captor == other || other->Economy.ActorValue <= 0 || !captor.IsEnemyOf(other)) continue;
        ReleasePrisoners(captor, *other);
        exchanged = true;
    }
    if (!exchanged) Tell(&captor, "strActPrisonersKept", {});
}

} // namespace

bool THost::CheckGameActorsTransaction() {
    return Phase("CheckGameActorsTransaction", [] {
        for (TFaction* faction : *GameSim->Factions) CarryOutOptions(*faction);
        for (TFaction* captor : *GameSim->Factions) ExchangePrisonersOf(*captor);
    });
}

bool THost::ResetGenericOptionsTransaction() {
    LogPhaseStart("ResetGenericOptionsTransaction");
    return QuietPhase("ResetGenericOptionsTransaction", [] {
        for (TFaction* faction : *GameSim->Factions) {
            for (const TActorOrder& order :
                 ListActorOrders(*faction, Actor::FirstGenericOption, Actor::LastGenericOption)) {
                if (order.Actor.Count < 1 && FullDebug)
                    LogMsg({"THost.ResetGenericOptionsTransaction", "Erroneous request for ActorUID", order.UID,
                            faction->GetName()},
                           Error);
                ClearActorOrder(*faction, order);
            }
        }
    });
}
