// What happens when a region is taken: to its structures, its stocks, and the morale of both sides.
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/messages/UNews.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/UArea.h"
#include "world/views/URegion.h"

namespace {

constexpr const char* Transferring = "TRegionCmns.TransfertStruc";
/// What is left of stocks that are burnt, or that no troops are there to seize.
constexpr int SalvagedPercent = 10;
constexpr int MostWarScore = 50;

// --- Structures

bool Qualifies(const TStructure& structure, const TFaction& taker, const TStrucTransfer& transfer) {
    const TFaction& owner = *structure.Faction;
    return &owner != &taker && (transfer.FromFaction == NoUID || transfer.FromFaction == owner.UID) &&
           (!transfer.ExclusiveOnly || structure.IsExclusive()) && (!transfer.EnemiesOnly || owner.IsEnemyOf(taker));
}

/// What a friend or a peace hands over is not stormed, though the war that the peace ends may still be in the list.
bool IsGivenUpFreely(const TFaction& taker, const TFaction& loser) {
    return !taker.IsAtWarWith(loser) || GameSim->DiploObjects->Joins(taker.UID, loser.UID, DiploTrait::PeaceIE);
}

/// Only a storm takes from enemies alone. Rebels who join a nation bring their stocks and depots along.
bool IsStormed(const TFaction& taker, const TFaction& loser, const TStrucTransfer& transfer) {
    return transfer.EnemiesOnly && !IsGivenUpFreely(taker, loser);
}

void ExpelGroups(TRegion& view) {
    for (TGroup* group : view.Groups) {
        group->SetInStructure(false);
        if (group->HasFixedUnit()) group->UnfixUnits();
    }
    view.CheckEjectFleets(TRegion::AllowCapture::No);
}

/// The loser's guests find themselves behind the walls of an enemy.
void ExpelGuests(const TRegionCmn& record, const TFaction& taker) {
    for (TGroup* group : record.Groups)
        if (group->IsSheltered() && taker.IsEnemyOfUID(group->FactionUID)) group->SetInStructure(false);
}

bool IsScorched(const TStructure& structure, const TFaction& loser) {
    const TScorchEarthInfos chances = loser.GetScorchEarthInfos();
    const bool isSmall = structure.Level == 1;
    return (structure.IsDepot() && chances.DepotBurnChance >= Dice(100)) ||
           (structure.IsFort() && isSmall && chances.FortBurnChance >= Dice(100)) ||
           (structure.IsCity() && isSmall && chances.VillageBurnChance >= Dice(100));
}

bool IsUselessTo(const TFaction& taker, const TStructure& structure) {
    return rulEconomyMode == RuleMode::Advanced && structure.GetDef().DestroyedNoFP &&
           taker.GetStructurePoolMax(structure.DefUID) == 0;
}

/// The one that cannot stand beside it.
TStructure* FindRival(const TRegion& view, const TStructure& structure) {
    if (structure.CanDuplicate()) return nullptr;
    const TRegionCmns& records = view.GetCmn().Commons;
    TStructure* rival = structure.IsExclusive() ? records.FindSimilarStructure(view.UID, structure.GetDef(), &structure)
                                                : records.FindSameDefStructure(view.UID, structure.DefUID, &structure);
    if (rival) return rival;
    // A frozen record does not know what the taker has just got.
    return view.Structures.FindFirst(
        [&](const TStructure& other) { return &other != &structure && other.DefUID == structure.DefUID; });
}

/// Of two that cannot both stand, the one of the higher level stays.
void KeepBetter(TStructure& structure, TRegion& takersView, const TFaction& loser, const TStrucTransfer& transfer) {
    TGameEvents& messages = *takersView.GetFaction().Events;
    const bool tell = transfer.WithMessages && !structure.IsHarbor();
    TStructure* rival = FindRival(takersView, structure);
    if (!rival) {
        LogMsg({Transferring, "Check Structure Owner : structure", structure.Name, "in region", takersView.Name,
                "has been lost by", loser.GetName(), "and transferred to", takersView.GetFaction().GetName()},
               Reporting, HostLog);
        if (tell) messages.MakeStrucGainedEvent(structure.Name, loser.UID, takersView.UID, transfer.Day);
    } else if (rival->Level < structure.Level) {
        Need(rival->GetRegion(), "region of the structure").RemoveStructure(*rival);
        if (tell) messages.MakeStrucExchangedEvent(structure.GetDef().Name, loser.UID, takersView.UID, transfer.Day);
    } else {
        if (tell) messages.MakeStrucNoNeedEvent(structure.GetDef().Name, loser.UID, takersView.UID, transfer.Day);
        takersView.RemoveStructure(structure);
    }
}

/// That of a town opens a page, unless it was handed over.
void TellOfLoss(const TStructure& structure, TFaction& loser, const TFaction& taker, int day) {
    TGameEvent* message = loser.Events->MakeStrucLostEvent(structure.Name, taker.UID, structure.GetRegionUID(), day);
    if (!message || !structure.IsCity() || IsGivenUpFreely(taker, loser)) return;
    message->ShowAsPage(taker.IsNation() ? "strTownLostPage" : "strTownLostToRebelsPage");
}

void TakeStructure(TStructure& structure, TRegion& losersView, TRegion& takersView, const TStrucTransfer& transfer) {
    TFaction& loser = losersView.GetFaction();
    TFaction& taker = takersView.GetFaction();
    TRegionCmn& record = takersView.GetCmn();

    // It is the taker's from here on, even if it is to be burnt: the loser's fleets and the people go by that.
    structure.SetFaction(taker.UID);
    structure.UpdateActiveState(Activate::Yes); // the loser may have closed it
    takersView.Structures.Add(losersView.Structures.Extract(structure));
    record.Update(Refresh::Structures);
    losersView.CalcOperatingHarbor();
    losersView.UpdateContested();

    if (transfer.WithMessages) TellOfLoss(structure, loser, taker, transfer.Day);
    ExpelGroups(losersView);
    if (structure.IsExclusive()) ExpelGuests(record, taker);
    if (structure.IsCity()) record.Commons.LoyaltyOnCaptureCity(taker, record.UID);
    if (losersView.ColonialCP == FullColonialCP) {
        takersView.SetColonialCP(FullColonialCP);
        if (record.LegitOwner != &loser) losersView.GiveUpClaim();
    }

    const bool isScorched = IsStormed(taker, loser, transfer) && IsScorched(structure, loser);
    if (!isScorched && !IsUselessTo(taker, structure)) return KeepBetter(structure, takersView, loser, transfer);
    if (transfer.WithMessages)
        taker.Events->MakeStructureOrderEvent(structure.Name, loser.GetName(), record.UID, transfer.Day);
    takersView.RemoveStructure(structure);
}

// --- Stocks

void CutStocksTo(TRegionCmn& record, int percent) {
    for (int type = 0; type < SupplyType::Count; ++type)
        record.SetStock(type, MulDiv(record.GetStock(type), percent, 100));
}

int RollPlunderedPercent(const TGroup& plunderer, int lossPercent) {
    const int notDestroyed = 100 - Dice(lossPercent / 2) - lossPercent / 2;
    return std::max(0, std::min({plunderer.GetEvasionValue() * supEvaCoeffPlunder, 100, notDestroyed}));
}

// --- Objectives

/// A capital is worth to the taker at least what it is to the loser.
int GetValueToTaker(const TFaction& taker, const TFaction& loser, int region) {
    const int value = taker.GetObjectiveValue(region);
    return loser.IsCapital(region) ? std::max(value, loser.GetObjectiveValue(region)) : value;
}

struct TCapture {
    TFaction& Taker;
    TFaction& Loser;
    const TRegionCmn& Record;
    std::string_view Place;

    int ValueToLoser() const { return Loser.GetObjectiveValue(Record.UID); }
    int ValueToTaker() const { return GetValueToTaker(Taker, Loser, Record.UID); }
    /// How great the news is. That of a capital always is.
    int GetTier(int value) const {
        constexpr int highest = 3;
        return Loser.IsCapital(Record.UID) ? highest : TRegionCmns::GetValueTier(value);
    }
};

void ChangeMorale(TFaction& faction, int change, const TCapture& capture, const TArea& midArea) {
    faction.SetMorale(faction.GetMorale() + change);
    faction.SetVP(faction.GetVP() + change);
    faction.History->RecordForHostedTurn(Stat::VPStructuresLost, change);
    faction.History->RecordForHostedTurn(Stat::MoraleObjectives, change);
    if (IsGivenUpFreely(capture.Taker, capture.Loser)) {
        if (change > 0)
            faction.Events->AddMessage(News::ObjectiveReceived, capture.Record.UID, {capture.Place, midArea.Name});
        return; // who gives it up has read what all of it costs him
    }
    faction.Events->MakeMoraleObjectiveEvent(change > 0 ? MessageTrend::Gain : MessageTrend::Loss,
                                             capture.GetTier(std::abs(change)), capture.Place, midArea.Name,
                                             capture.Record.UID);
}

void TellOthers(const TCapture& capture, int tier) {
    constexpr const TNewsKind *toAllies[] = {&News::AllyTakesTown, &News::AllyTakesCity, &News::AllyTakesKeyCity},
                              *toOthers[] = {&News::OthersTakeTown, &News::OthersTakeCity, &News::OthersTakeKeyCity};
    const auto& [taker, loser, record, place] = capture;
    for (const TFaction* other : *GameSim->Factions) {
        if (other == &taker || other == &loser) continue;
        if (taker.IsMilitaryAllyOf(other))
            other->Events->AddMessage(*toAllies[tier - 1], record.UID,
                                      {place, record.Name, loser.GetName(), taker.GetName()});
        else
            other->Events->AddMessage(*toOthers[tier - 1], record.UID,
                                      {taker.GetName(), loser.GetName(), place, record.Name});
    }
}

/// A town that a friend frees, or loses again, counts in its lawful owner's war too.
void ChangeWarScores(const TCapture& capture, int score) {
    TDiploObjectList& inEffect = *GameSim->DiploObjects;
    const auto& [taker, loser, record, place] = capture;
    inEffect.ChangeWarBalance(taker, loser, score);
    const TFaction* owner = record.LegitOwner;
    if (!owner || owner == &taker || owner == &loser) return;
    if (!owner->IsEnemyOf(taker)) inEffect.ChangeWarBalance(*owner, loser, score);
    if (!owner->IsEnemyOf(loser)) inEffect.ChangeWarBalance(taker, *owner, score);
}

double GetEngagementWorth(int objectiveValue) {
    return double(objectiveValue) * eptEngagementPtsCaptObj / 100;
}

void ChangeEngagement(TFaction& faction, int objectiveValue, MessageTrend trend) {
    if (objectiveValue <= 0) return;
    const int points = RandomRound(GetEngagementWorth(objectiveValue)), before = faction.GetEP();
    faction.SetEP(before + (trend == MessageTrend::Gain ? points : -points));
    const int change = faction.GetEP() - before; // who has few loses no more than these
    faction.History->RecordForHostedTurn(Stat::EPObjectives, change);
    if (change > 0)
        faction.Events->MakeEngagementPtsGainEvent(change);
    else if (change < 0)
        faction.Events->MakeEngagementPtsLossEvent(-change);
}

std::string_view NameOfPlace(const TRegionCmn& record) {
    const TRegionCmns& records = record.Commons;
    const TStructure* landmark = records.GetCityStructure(record.UID);
    if (!landmark) landmark = records.GetMainStructure(record.UID);
    return landmark ? landmark->Name : record.Name;
}

/// `first` is the town, or the first of the works when they stand in another's land.
void TellOfGift(const TStructure& first, const TFaction& taker, const TRegionCmn& record) {
    const TFaction& giver = *first.Faction;
    const TCosts loss = record.Commons.GetLossWith(record.UID, giver, taker);
    const TArea* midArea = Areas.GetMidAreaOfRegion(record.UID);
    if (loss.VP > 0)
        giver.Events->AddMessage(News::ObjectiveGivenUp, record.UID,
                                 {first.IsExclusive() ? NameOfPlace(record) : std::string_view(first.Name),
                                  midArea ? midArea->Name : record.Name, Concat(loss.VP), Concat(loss.Morale)});
}

/// What changes hands when the holder loses the region. Its value as an objective goes with what is exclusive.
std::vector<const TStructure*> ListEstate(const TRegionCmn& record, const TFaction& holder) {
    std::vector<const TStructure*> estate;
    for (const TStructure* structure : record.Structures)
        if (structure->Faction == &holder) estate.push_back(structure);
    return estate;
}

} // namespace

TCosts TRegionCmns::GetLossWith(int region, const TFaction& holder, const TFaction& taker) const {
    const std::vector<const TStructure*> estate = ListEstate(GetItem(region), holder);
    const int value = AnyWhere(estate, &TStructure::IsExclusive) ? holder.GetObjectiveValue(region) : 0;
    TCosts loss;
    loss.VP = SumOver(estate, [&](const TStructure* structure) { return structure->GetVPLost(&taker); });
    if (rulNationalMorale > 0) {
        loss.Morale = value;
        loss.VP += value;
    }
    if (rulEngagementPts > 0) loss.EP = Round(GetEngagementWorth(value));
    return loss;
}

int TRegionCmns::GetVPWonWith(int region, const TFaction& holder, const TFaction& taker) const {
    const std::vector<const TStructure*> estate = ListEstate(GetItem(region), holder);
    const int won = SumOver(estate, &TStructure::GetVPWon);
    return rulNationalMorale > 0 && AnyWhere(estate, &TStructure::IsExclusive)
               ? won + GetValueToTaker(taker, holder, region)
               : won;
}

bool TRegionCmns::TransfertStruc(TFaction& taker, int region, const TStrucTransfer& transfer) {
    bool anyTaken = false;
    Guarded(Transferring, [&] {
        if (const TFaction* owner = GetStructureOwner(region); owner && IsStormed(taker, *owner, transfer))
            OnCaptureSupply(taker.UID, region);
        if (!HasStructures(region)) return;

        TRegion& takersView = taker.Regions->At(region);
        std::vector<TStructure*> structures = GetItem(region).Structures.Snapshot();
        // The capture is judged by the first: the town, even if somebody else has works beside it.
        std::stable_partition(structures.begin(), structures.end(),
                              [](const TStructure* structure) { return structure->IsExclusive(); });
        for (TStructure* structure : structures) {
            const bool wasRemoved = !structure->Owner;
            if (wasRemoved || !Qualifies(*structure, taker, transfer)) continue;
            TFaction& loser = *structure->Faction;
            TRegion* losersView = loser.Regions->Find(region);
            if (!losersView || !losersView->Structures.Contains(*structure)) {
                LogMsg({Transferring, "Unable to find region of UID", region, "for Faction (UID/Name)", loser.UID,
                        loser.GetName()},
                       Error);
                continue;
            }

            if (!anyTaken && transfer.Cost == CostsLoser::Yes && IsGivenUpFreely(taker, loser))
                TellOfGift(*structure, taker, GetItem(region));
            structure->OnLost(&taker, transfer.Cost);
            if (!std::exchange(anyTaken, true))
                MoraleEventOnCaptureRegion(taker, loser, AsObjective(structure->IsExclusive()), region, transfer.Cost);
            TakeStructure(*structure, *losersView, takersView, transfer);
        }
        if (anyTaken) takersView.CalcOperatingHarbor();
    });
    return anyTaken;
}

void TRegionCmns::OnCaptureSupply(int takerUID, int region) {
    if (rulSupply == SupplyMode::Simple) return;
    TFaction* taker = GameSim->Factions->GetFactionByUID(takerUID, IfMissing::Log);
    const TRegion* view = taker ? taker->Regions->Find(region) : nullptr;
    const TStructure* main = view ? GetMainStructure(region) : nullptr;
    if (!main) return;
    const TFaction& loser = *GetStructureOwner(region);
    if (!loser.IsEnemyOf(taker))
        return LogMsg({"TRegionCmns.OnCaptureSupply",
                       "No exclusive structure owner or owner is not an enemy in Region:", region,
                       "Gaining Faction:", taker->GetName()},
                      Error);

    TRegionCmn& record = GetItem(region);
    const TGroup* plunderer = view->PickRandomGroup(PickMask::NotPassive | PickMask::ByLineUnits);
    if (!plunderer) return CutStocksTo(record, SalvagedPercent);

    auto report = [&](auto make, int percent) {
        const int supply = MulDiv(record.SupplyStock, percent, 100), ammo = MulDiv(record.AmmoStock, percent, 100);
        const std::string& place = main->Name == main->GetDef().Name ? record.Name : main->Name;
        if (supply > 0 || ammo > 0) (*taker->Events.*make)(place, region, supply, ammo);
    };
    // A column that is only passing through burns what it finds.
    if (plunderer->HasSpecOrder(SpecialOrder::EvadeCombat) && plunderer->IsMoving()) {
        report(&TGameEvents::MakeSupplyBurnedEvent, 100 - SalvagedPercent);
        return CutStocksTo(record, SalvagedPercent);
    }

    const TScorchEarthInfos scorching = loser.GetScorchEarthInfos();
    const int percent = RollPlunderedPercent(*plunderer, scorching.SupplyLossPercent);
    if (scorching.PillageChance >= Dice(100)) record.SetForage(1);
    report(&TGameEvents::MakeSupplyCapturedEvent, percent);
    CutStocksTo(record, percent);
}

void TRegionCmns::MoraleEventOnCaptureRegion(TFaction& taker, TFaction& loser, AsObjective objective, int region,
                                             CostsLoser cost) {
    const bool isObjective = objective == AsObjective::Yes;
    const bool countsForMorale = rulNationalMorale > 0, countsForEngagement = isObjective && rulEngagementPts > 0;
    if (!countsForMorale && !countsForEngagement) return;
    const TRegionCmn& record = GetItem(region);
    if (!Areas.IsArea(record.GetDef().MidArea))
        return LogMsg({countsForMorale ? "TRegionCmns.MoraleEventOnCaptureRegion"
                                       : "TRegionCmns.EngagementPtsEventOnCaptureRegion",
                       "No mid area found for region", region},
                      Error);

    const TCapture capture{taker, loser, record, NameOfPlace(record)};
    const int gain = isObjective ? capture.ValueToTaker() : 0;
    const int loss = isObjective && cost == CostsLoser::Yes ? capture.ValueToLoser() : 0;

    if (countsForMorale) {
        const TArea& midArea = *Areas.GetMidAreaOfRegion(region);
        if (gain > 0) {
            ChangeMorale(taker, gain, capture, midArea);
            if (!IsGivenUpFreely(taker, loser)) TellOthers(capture, capture.GetTier(gain));
        }
        if (loss > 0) ChangeMorale(loser, -loss, capture, midArea);
        ChangeWarScores(capture, std::min(GetCityLevel(region) + gain, MostWarScore));
    }
    if (countsForEngagement) {
        ChangeEngagement(taker, gain, MessageTrend::Gain);
        ChangeEngagement(loser, loss, MessageTrend::Loss);
    }
}
