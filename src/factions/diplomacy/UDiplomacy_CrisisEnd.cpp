// Playing a crisis out: its rounds, the war or the prize that it leads to, and telling the world.
#include "factions/diplomacy/UDiplomacy.h"

#include "factions/UFactions.h"
#include "factions/diplomacy/UCrisisHands.h"
#include "factions/diplomacy/UCrisisPrize.h"
#include "factions/diplomacy/UCrisisRounds.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploOrders.h"
#include "factions/diplomacy/UDiploPoints.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"

namespace {

using namespace CrisisSide;

/// Both sides have had one turn to plan their moves.
bool IsDue(const TDiploObject& crisis) {
    if (crisis.State != DiploState::InEffect || crisis.CrisisItem != 0 || !crisis.Has(DiploTrait::CrisisMain) ||
        crisis.StartTurn + 1 != GameSim->CurrentTurn)
        return false;
    const TFaction *initiator = crisis.GetFromFaction(), *target = crisis.GetToFaction();
    return initiator && target && initiator->Territory.CapitalRegion && target->Territory.CapitalRegion &&
           !initiator->IsAtWarWith(target) &&
           (crisis.StakeKind != CrisisStake::Region || RegionDefs.IsRegion(crisis.Stake));
}

class TCrisisEnd {
public:
    explicit TCrisisEnd(TDiploObject& crisis)
        : Crisis(crisis), Seats(SeatCrisis(crisis)),
          Rounds(crisis.GetCrisisValues(), CountCrisisRounds(Seats[Initiator].Cards, Seats[Target].Cards)) {}

    void Run() {
        while (!Rounds.IsOver()) PlayRound();
        const bool isWar = BeginWar();
        if (Rounds.IsOutOfControl() && !isWar) EndThreatenedTreaties();
        for (int side : {Initiator, Target}) ChangeVPByDiplomacy(NationOf(side), Rounds.GetShare(side));
        TCrisisPrize prize;
        if (isWar || Rounds.GetWinner() == Neither)
            TellOfDraw();
        else
            prize = HandOver(Rounds.GetWinner());
        RewardApplause();
        WriteOutcome(isWar, prize);
        SendReports();
        ForgetPlans();
    }

private:
    TFaction& NationOf(int side) const { return *Seats[side].Nation; }

    void PlayRound() {
        const int round = Rounds.CountPlayed() + 1;
        std::vector<TLaidCard> laid;
        TCrisisRoundSave saved;
        for (TCrisisSeat& seat : Seats) {
            const TDiplomacyDef* card = seat.GetCard(round);
            if (!card) continue;
            const int side = seat.GetSideOf(*card);
            laid.push_back({card, side});
            NoteCard(saved, seat, *card, side);
            ChangeMoods(*seat.Nation, *card, side);
            seat.Applause += std::max(0, card->CrisisPrestige);
            if (side != Neither) Seats[OtherSide(side)].Applause += std::max(0, card->CrisisPrestigeOth);
        }
        Rounds.Play(laid);

        const TDiplomacyDef* waiting = DiplomacyDefs.GetByAttribute("*CrisisPH*");
        for (int* card : {&saved.InitiatorCard, &saved.TargetCard})
            if (*card == NoUID && waiting) *card = waiting->UID;
        Rounds.NoteFigures(saved);
        Crisis.AddCrisisRound(saved);
    }

    /// The friends of the target stand beside him, and all others beside the initiator, as long as there is room.
    static void NoteCard(TCrisisRoundSave& saved, const TCrisisSeat& seat, const TDiplomacyDef& card, int side) {
        if (seat.Side != Neither) {
            (side == Initiator ? saved.InitiatorCard : saved.TargetCard) = card.UID;
            return;
        }
        const bool isFourth = side == Target ? saved.FourthPartyCard == NoUID : saved.ThirdPartyCard != NoUID;
        (isFourth ? saved.FourthPartyCard : saved.ThirdPartyCard) = card.UID;
        (isFourth ? saved.FourthPartyTag : saved.ThirdPartyTag) = seat.Nation->GetTag();
    }

    void ChangeMoods(TFaction& nation, const TDiplomacyDef& card, int side) const {
        for (int each : {Initiator, Target})
            if (each != side && card.CrisisRelChange != 0)
                nation.AlterRelationship(NationOf(each), card.CrisisRelChange, RelationChange::Add);
        if (card.CrisisRelChangeAll == 0) return;
        for (const TFaction* other : *GameSim->Factions)
            if (other->IsNation()) nation.AlterRelationship(*other, card.CrisisRelChangeAll, RelationChange::Add);
    }

    /// At once, and without its costs.
    static void Impose(const TFaction& from, const TFaction& to, const TDiplomacyDef& option) {
        TDiploObjectList& inEffect = *GameSim->DiploObjects;
        TDiploObject request(TDiploObjectStruc::Starting(from, to, option, DiploState::New));
        const TDiploObjectStruc imposed = inEffect.ProcessDiploRequest(request);
        if (imposed.DefUID != NoUID) inEffect.AddFromStruc(imposed);
    }

    /// False where nobody has threatened it, or a treaty forbids it.
    bool BeginWar() const {
        const int attacker = Rounds.GetAttacker();
        const TDiplomacyDef* declaration = DiplomacyDefs.GetByAttribute("*DOW*");
        if (attacker == Neither || !declaration || !declaration->Unilateral) return false;
        TFaction &from = NationOf(attacker), &to = NationOf(OtherSide(attacker));
        if (!TDiplomacy::MeetsPrerequisites(from, to, *declaration)) return false;
        Impose(from, to, *declaration);
        from.NoteWarState();
        to.NoteWarState();
        return from.IsAtWarWith(&to);
    }

    void EndThreatenedTreaties() const {
        for (int side : {Initiator, Target})
            for (int round = 1; round <= Rounds.CountPlayed(); ++round) {
                const TDiplomacyDef* card = Seats[side].GetCard(round);
                if (card && card->CrisisBreakMilitary) EndTreaties(side, "*Military*");
                if (card && card->CrisisBreakCommercial) EndTreaties(side, "*Commerce*");
            }
    }

    void EndTreaties(int side, std::string_view attribute) const {
        TDiploObjectList& inEffect = *GameSim->DiploObjects;
        TFaction &nation = NationOf(side), &other = NationOf(OtherSide(side));
        for (const TDiploObject* treaty : nation.GetTreatyAttribWith(other, attribute)) {
            if (inEffect.IndexOf(treaty) < 0) continue; // it has ended with another, for which they have paid already
            const TDiplomacyDef* ending = FindWayToEnd(nation, *treaty);
            if (ending && ending->Unilateral) Impose(nation, other, *ending);
            if (inEffect.IndexOf(treaty) < 0) continue;
            TellPartiesOfObject(*treaty, News::TreatyOver, News::TreatyOver);
            inEffect.Remove(treaty);
        }
    }

    /// Each reads the name of the other.
    void TellOfEnd(int side, const TNewsKind& news, std::string_view prize = {}) const {
        TellOfDiplomacy(
            NationOf(side), news,
            {NationOf(OtherSide(side)).GetName(), Concat(Rounds.GetShare(side)), Concat(Crisis.Staked), prize});
    }

    void TellOfDraw() const {
        for (int side : {Initiator, Target}) TellOfEnd(side, News::CrisisSettled);
    }

    TCrisisPrize HandOver(int winner) const {
        const TCrisisPrize prize = FindPrize(Crisis, NationOf(OtherSide(winner)));
        const std::string name = NamePrize(Crisis, prize);
        HandOverPrize(Crisis, prize, NationOf(winner), NationOf(OtherSide(winner)));
        TellOfEnd(winner, News::CrisisWon, name);
        TellOfEnd(OtherSide(winner), News::CrisisLost, name);
        return prize;
    }

    void RewardApplause() const {
        for (const TCrisisSeat& seat : Seats) {
            if (seat.Applause == 0) continue;
            ChangeVPByDiplomacy(*seat.Nation, seat.Applause);
            TellOfDiplomacy(*seat.Nation, News::CrisisApplause, {Concat(seat.Applause)});
        }
    }

    void WriteOutcome(bool isWar, const TCrisisPrize& prize) {
        TCrisisOutcome outcome{.Rounds = Rounds.CountPlayed(),
                               .IsWar = isWar,
                               .InitiatorWon = !isWar && Rounds.GetWinner() == Initiator,
                               .Prize = prize};
        if (Rounds.IsOutOfControl())
            outcome.LostControlTag = NationOf(isWar ? Rounds.GetAttacker() : Rounds.GetLoserOfControl()).GetTag();
        for (int side : {Initiator, Target})
            outcome.TakenHome[side] = {NationOf(side).GetTag(), Rounds.GetShare(side) + Seats[side].Applause};
        Crisis.SetCrisisOutcome(outcome);
        Crisis.State = DiploState::CrisisEnded;
    }

    void SendReports() const {
        for (TFaction* nation : *GameSim->Factions) {
            if (nation->IsTribal()) continue;
            const bool takesPart =
                std::ranges::any_of(Seats, [&](const TCrisisSeat& seat) { return seat.Nation == nation; });
            nation->Events->MakeCrisisReportEvent(Crisis.FromFactionUID, Crisis.ToFactionUID,
                                                  Crisis.StakeKind == CrisisStake::Region ? Crisis.Stake : NoUID,
                                                  takesPart ? MessageDisplay::PopUp : MessageDisplay::Listed);
        }
    }

    void ForgetPlans() const {
        for (const TCrisisSeat& seat : Seats)
            if (const TDiploObject* plan = seat.Nation->FindCrisisPlanWith(NationOf(Initiator)))
                seat.Nation->Diplomacy.Outgoing->Remove(plan);
    }

    TDiploObject& Crisis;
    std::vector<TCrisisSeat> Seats; ///< the two sides first
    TCrisisRounds Rounds;
};

} // namespace

void TDiplomacy::ProcessCrises() {
    for (TDiploObject* crisis : GameSim->DiploObjects->Snapshot())
        if (IsDue(*crisis)) TCrisisEnd(*crisis).Run();
}
