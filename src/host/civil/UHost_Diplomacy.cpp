// The diplomatic turn: moods drift, wars are scored, requests are settled, and treaties run their course.
#include "ai/UAIEngine.h"
#include "ai/policy/UAnswers.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UCrisisRounds.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploPoints.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UTribes.h"
#include "factions/military/ULendings.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/UFacAttribDef.h"

namespace {

/// What a capital scores each turn when its nation has no land left.
constexpr int ScoreOverBeatenNation = 5;
constexpr int LoyaltyOfScoringObjective = 50, ChancePerObjectivePoint = 5;
/// Lent forces are made up on the treaty's anniversary, and so many turns after it.
constexpr int SecondTopUpTurn = 12;
/// The value of the Trade attribute whose nations do not mind tariffs.
constexpr int TradeWithoutGrudge = 2;

TDiploObjectList& InEffect() {
    return *GameSim->DiploObjects;
}

// --- Relationships

void Drift(TFaction& first, TFaction& second) {
    if (first.IsRebelOrNeutral()) return first.AlterRelationship(second, Relationship::Min, RelationChange::Set);
    const int relationship = first.GetRelationship(second);
    if (RollChance(std::abs(relationship))) ChangeRelations(first, second, relationship < 0 ? 1 : -1);
}

/// A tribe resents foreign troops in its capital, until its land is a protectorate.
void ReactToVisitors(TFaction& tribe) {
    TFaction* visitor = FindVisitor(tribe);
    if (!visitor) return;

    const bool subdued = IsSubdued(tribe);
    const int change = subdued ? 1 : -1;
    tribe.AlterRelationship(*visitor, change, RelationChange::Add);
    if (tribe.GetRelationship(*visitor) != change || (subdued && visitor->IsAtWarWith(tribe))) return;
    visitor->Events->AddMessage(subdued ? News::TribeAtPeace : News::TribeAtWar, tribe.GetCapitalRegion()->UID,
                                {tribe.GetNameField4()});
}

void MoveRelationships() {
    const TFactions& factions = *GameSim->Factions;
    for (int index = 0; index < factions.Count(); ++index) {
        TFaction& faction = *factions.Get(index);
        for (int later = index + 1; later < factions.Count(); ++later) Drift(faction, *factions.Get(later));
        if (faction.IsTribal()) ReactToVisitors(faction);
    }
}

void ResentTariffs(TFaction& faction) {
    if (!faction.IsNation() || !faction.OwnsAnyRegion()) return;
    const int chance = std::max(1, Round(faction.GetTariffTax() / 10.0));
    if (!RollChance(chance)) return;
    THost::Log({faction.GetName(),
                "Reducing relations with other factions because of Tariffs level (check value failed:", chance, ")"});
    for (const TFaction* other : *GameSim->Factions) {
        if (other == &faction || !other->IsNation() ||
            other->Attributes.GetValue(FacAttrib::Trade) == TradeWithoutGrudge || other->HasInvestmentRightIn(faction))
            continue;
        faction.AlterRelationship(*other, -1, RelationChange::Add);
        THost::Log({faction.GetName(), "reduced relation with", other->GetName()});
    }
}

// --- War score

int RollConquestScore(const TFaction& victor, const TFaction& enemy) {
    auto isHeld = [&](int regionUID) {
        const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
        return region && region->Owner == &victor;
    };
    int score = 0;
    for (const auto& [regionUID, priority] : enemy.Victory.KeyRegions)
        if (isHeld(regionUID)) score += enemy.OwnsAnyRegion() ? 1 : ScoreOverBeatenNation;

    for (const auto& [regionUID, value] : enemy.Victory.Objectives) {
        if (!isHeld(regionUID)) continue;
        const TRegion& view = enemy.Regions->At(regionUID);
        if (view.GetLoyalty() < LoyaltyOfScoringObjective || !RollChance(ChancePerObjectivePoint * value)) continue;
        ++score;
        THost::Log({"Warscore change from obj.:", view.Name, "is controlled by", victor.GetName(), "against",
                    enemy.GetName()});
    }
    return score;
}

void ScoreWars(TFaction& faction) {
    for (TFaction* enemy : faction.GetWarEnemies(WarSide::Either)) {
        const TDiploObject* war = enemy && !enemy->IsTribal() ? faction.GetWarObject(*enemy) : nullptr;
        const int score = war ? RollConquestScore(faction, *enemy) : 0;
        if (score == 0) continue;
        InEffect().ChangeWarBalance(faction, *enemy, score);
        TellOfDiplomacy(faction, News::WarScoreRises,
                        {Concat(war->GetBalanceFor(faction)), Concat(score), enemy->GetName()});
        TellOfDiplomacy(*enemy, News::WarScoreFalls,
                        {Concat(war->GetBalanceFor(*enemy)), Concat(-score), faction.GetName()});
    }
}

// --- Requests

/// What the option needs or excludes may have come or gone since the order was given.
bool IsStillOpen(const TDiploObject& request) {
    return TDiplomacy::MeetsPrerequisites(*request.GetFromFaction(), *request.GetToFaction(), *request.GetDefinition());
}

/// Why it has been declined. Nobody knows the reasons of a person, and in a war the usual ones count for nothing.
TNewsKind FindReason(const TFaction& target, const TDiploObject& request) {
    if (!target.IsComputerPlayer()) return News::ProposalDeclined;
    if (request.Has(DiploTrait::Peace)) return News::PeaceDeclined;
    return News::ProposalDeclinedFor.Numbered(target.PickContentiousMatter(*request.GetFromFaction()));
}

void SettleAnswer(TFaction& target, TDiploObject& request) {
    const bool isValid = InEffect().CheckObject(request) == DiploCheck::Valid,
               accepted = request.State == DiploState::Yes;
    if (isValid && accepted && request.HasWarTurned())
        return TellPartiesOfObject(request, News::OurPeaceOvertaken, News::TheirPeaceOvertaken);
    if (!isValid || (accepted && !IsStillOpen(request)))
        return TellPartiesOfObject(request, News::OurTreatyVoid, News::TheirTreatyVoid);

    if (request.State != DiploState::Yes && request.Has(DiploTrait::PeaceLoseProp)) request.NoteRefusal();
    if (request.State == DiploState::AwaitingAnswer) {
        const bool hasNone = FindBareLender(target, *request.GetFromFaction(), *request.GetDefinition()) == &target;
        TellPartiesOfObject(request, hasNone ? News::NoForcesToLend : News::OurProposalUnanswered,
                            News::TheirProposalUnanswered);
    } else if (request.State == DiploState::Yes) {
        const TDiploObjectStruc treaty = InEffect().ProcessDiploRequest(request);
        if (treaty.DefUID != NoUID) InEffect().AddFromStruc(treaty);
    } else if (request.State == DiploState::No) {
        TellPartiesOfObject(request, FindReason(target, request), News::TheirProposalDeclined);
    }
}

void SettleAnswers(TFaction& target) {
    for (TDiploObject* request : target.Diplomacy.Incoming->Snapshot()) SettleAnswer(target, *request);
    target.Diplomacy.Incoming->Clear();
}

void PayForFailure(TFaction& sender, const TFaction& target, const TDiplomacyDef& option) {
    const int points = RandomRound(option.GetLossByFailure(sender, option.PrestigeCost)),
              diplomats = RandomRound(option.GetLossByFailure(sender, option.DiplomatCost));
    ChangeVPByDiplomacy(sender, -points);
    sender.SetDiplomats(sender.GetDiplomats() - diplomats);
    TellOfDiplomacy(sender, News::ProposalBungled,
                    {target.GetName(), option.Name, TDiplomacyDef::ListLosses(Concat(points), Concat(diplomats))});
}

void SendRequest(TFaction& sender, TDiploObject& request) {
    const DiploCheck check = InEffect().CheckObject(request);
    if (check == DiploCheck::Over) return;
    if (check != DiploCheck::Valid || (request.State != DiploState::CrisisPlan && !IsStillOpen(request)))
        return TellPartiesOfObject(request, News::OurProposalOvertaken, News::TheirProposalOvertaken);

    TFaction& target = *request.GetToFaction();
    const TDiplomacyDef& option = *request.GetDefinition();
    if (!request.CanPayCosts(sender))
        return TellOfDiplomacy(sender, News::ProposalUnaffordable, {target.GetName(), option.Name});
    if (!request.RollSuccess()) return PayForFailure(sender, target, option);
    request.PayCosts(sender);
    if (request.State == DiploState::CrisisPlan) return;
    const TDiploObjectStruc sent = InEffect().ProcessDiploRequest(request);
    if (sent.DefUID != NoUID) (option.Unilateral ? InEffect() : *target.Diplomacy.Incoming).AddFromStruc(sent);
}

void SendRequests(TFaction& sender) {
    TFaction::TDiplomacyState& state = sender.Diplomacy;
    for (TDiploObject* request : state.Outgoing->Snapshot()) SendRequest(sender, *request);
    for (const TDiploObject* request : LastToFirst(*state.Outgoing))
        if (request->State != DiploState::CrisisPlan || InEffect().CheckObject(*request) != DiploCheck::Valid)
            state.Outgoing->Remove(request);

    sender.NoteWarState();
}

// --- What is in effect

void ChargeForEnding(const TDiploObject& treaty) {
    if (treaty.GetDefinition()->PrestigePercCostEnd == 0) return;
    TFaction& sender = *treaty.GetFromFaction();
    const int cost = treaty.GetDefinition()->GetCostOfRunningOut(sender);
    TGameEvents::AddMessageToAll(
        cost < 1 ? News::EndGainsPoints : News::EndCostsPoints, NoUID,
        {Concat(std::abs(cost)), sender.GetName(), treaty.GetToFaction()->GetName(), treaty.GetName()});
    ChangeVPByDiplomacy(sender, -cost);
}

/// Nobody has won what both have staked on their quarrel.
void DivideStake(const TDiploObject& crisis) {
    TFaction &initiator = *crisis.GetFromFaction(), &target = *crisis.GetToFaction();
    const int half = GetHalfOfStake(crisis.GetCrisisValues());
    for (TFaction* party : {&initiator, &target}) ChangeVPByDiplomacy(*party, half);
    TellOfDiplomacy(initiator, News::CrisisSettled, {target.GetName(), Concat(half), Concat(crisis.Staked)});
    TellOfDiplomacy(target, News::CrisisSettled, {initiator.GetName(), Concat(half), Concat(crisis.Staked)});
}

void EndIfOver(const TDiploObject& treaty) {
    const DiploCheck check = InEffect().CheckObject(treaty);
    if (check == DiploCheck::Valid) return;
    if (check == DiploCheck::Expired || check == DiploCheck::Over)
        ChargeForEnding(treaty);
    else
        TellPartiesOfObject(treaty, News::OurTreatyVoid, News::TheirTreatyVoid);

    if (check == DiploCheck::Expired && treaty.Has(DiploTrait::CrisisMain))
        DivideStake(treaty);
    else if (check == DiploCheck::Expired && treaty.GetDefinition()->Reciprocal)
        TellPartiesOfObject(treaty, News::TreatyOver, News::TreatyOver);
    else if (check == DiploCheck::Expired)
        TellPartiesOfObject(treaty, News::OurRightExpired, News::TheirRightExpired);
    InEffect().Remove(&treaty);
}

/// What the receiver of reparations reads, and what the payer does.
struct TNewsOfPayment {
    const TNewsKind &Gain, &Payment;
};
constexpr TNewsOfPayment PaidInFull{News::ReparationsReceived, News::ReparationsPaid},
    PaidLater{News::ReparationsLateToUs, News::ReparationsLateFromUs},
    PaidInPart{News::ReparationsCutToUs, News::ReparationsCutFromUs};

/// The more is left unpaid, the likelier the treaty runs a year longer.
void PayReparations(TDiploObject& treaty, TermSide side, TFaction& receiver, TFaction& payer) {
    const auto [amount, payments] = treaty.GetReparations();
    if (amount <= 0 || payments <= 0) return;
    const int paid = payer.GetPayableAmount(amount);
    const bool postponed = paid != amount && Dice(100) >= Round(paid * 100.0 / amount);
    receiver.SetMoney(receiver.GetMoney() + paid);
    payer.SetMoney(payer.GetMoney() - paid);

    const auto& [gain, payment] = paid == amount ? PaidInFull : postponed ? PaidLater : PaidInPart;
    const std::string date = TurnDateLabel(treaty.EndTurn, WithComma::No);
    TellOfDiplomacy(receiver, gain, {date, treaty.GetName(), payer.GetName()});
    TellOfDiplomacy(payer, payment, {date, treaty.GetName(), receiver.GetName()});
    if (postponed) {
        treaty.EndTurn += TurnsPerYear;
    } else {
        treaty.RemoveTerm(Term::Reparations.Of(side));
        if (payments > 1) treaty.AddReparationsTerm(side, amount, payments - 1);
    }
}

void TopUpLentForces(const TDiplomacyDef& option, TFaction& sender, TFaction& target) {
    for (const TLending& lending : Lendings) {
        const bool gets = option.HasAttribute(lending.Get);
        if (!gets && !option.HasAttribute(lending.Give)) continue;
        TFaction& provider = gets ? target : sender;
        TFaction& receiver = gets ? sender : target;
        const int required = provider.GetPowerValue(lending.Power);
        const int shortfall = required - receiver.GetLentPower(provider, lending.Kind);
        if (shortfall <= 0 || shortfall >= required / 2) continue;
        const int units = provider.LeaseGroups(receiver, shortfall, lending.Flags, lending.Kind, DryRun::No).UnitsMoved;
        if (units > 0)
            TGameEvents::AddMessageToAll(lending.Sent, NoUID, {provider.GetName(), receiver.GetName(), Concat(units)});
    }
}

/// Whoever was let into a town as a friend does not hold out in it as an enemy.
void LeaveTowns(const TFaction& guest, const TFaction& owner) {
    for (TGroup* group : guest.Groups)
        if (group->IsSheltered() && GameSim->Regions->GetStructureOwner(group->StartSubSpace) == &owner)
            group->SetInStructure(false);
}

void RunTreaty(TDiploObject& treaty) {
    // The script of a treaty may end any treaty, also its own.
    auto hasEnded = [&] { return InEffect().IndexOf(&treaty) < 0; };
    if (hasEnded()) return;
    const TDiplomacyDef& option = Need(treaty.GetDefinition(), "option");
    TFaction& sender = Need(treaty.GetFromFaction(), "first party");
    TFaction& target = Need(treaty.GetToFaction(), "second party");
    if (treaty.Has(DiploTrait::War) && treaty.StartTurn == GameSim->CurrentTurn) {
        LeaveTowns(sender, target);
        LeaveTowns(target, sender);
    }
    const int sinceAnniversary = (GameSim->CurrentTurn - treaty.StartTurn) % NonZero(TurnsPerYear);

    if (sinceAnniversary == 0 && treaty.HasTerm(Term::Reparations.Ask))
        PayReparations(treaty, TermSide::Ask, sender, target);
    else if (sinceAnniversary == 0 && treaty.HasTerm(Term::Reparations.Give))
        PayReparations(treaty, TermSide::Give, target, sender);

    if (option.RelChangeRecurring != 0) ChangeRelations(sender, target, RandomRound(option.GetRelChangeEachTurn()));
    if (!option.ScriptNameR.empty()) {
        treaty.TriggerScript(option.ScriptFileNameR, option.ScriptNameR, target, sender);
        if (hasEnded()) return;
    }
    if (sinceAnniversary == 0 || sinceAnniversary == SecondTopUpTurn) TopUpLentForces(option, sender, target);
}

/// The computer would leave its armies with the ally whom they helped. Persons see to theirs themselves.
bool HasNoFurtherUseAbroad(const TFaction& faction) {
    return GameSim->Host->AIEngine->PlaysForGood(faction) && faction.IsNation() && faction.IsAtPeace();
}

} // namespace

bool THost::CheckDiplomacy() {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return true;
    return Phase("CheckDiplomacy", [] {
        const TFactions& factions = *GameSim->Factions;
        MoveRelationships();
        for (TFaction* faction : factions) ScoreWars(*faction);
        for (TFaction* faction : SnapshotOf(factions)) SettleAnswers(*faction);
        for (TFaction* faction : SnapshotOf(factions)) SendRequests(*faction);
        GameSim->Diplomacy->ProcessCrises();
        for (const TDiploObject* treaty : LastToFirst(InEffect())) EndIfOver(*treaty);
        for (TDiploObject* treaty : LastToFirst(InEffect())) RunTreaty(*treaty);
        if (rulEconomyMode == RuleMode::Advanced)
            for (TFaction* faction : factions) ResentTariffs(*faction);
        GameSim->Diplomacy->CleanUpObjects();
        for (TFaction* faction : factions)
            if (HasNoFurtherUseAbroad(*faction)) GameSim->Diplomacy->RecallExpeditions(*faction);
        // The marches of this turn go by the rights as they stand now.
        for (TFaction* faction : factions) faction->UpdateRightsCaches();
    });
}
