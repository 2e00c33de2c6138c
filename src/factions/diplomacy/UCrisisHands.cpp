// Reading what the players have planned for a crisis, and planning for the computer.
#include "factions/diplomacy/UCrisisHands.h"

#include "factions/UFaction.h"
#include "factions/diplomacy/UCrisisRounds.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "foundation/maths/UDice.h"

namespace {

using namespace CrisisSide;

/// The values of Crisis3PSide that back a side.
constexpr int BacksInitiator = 1, BacksTarget = -1;

/// Third parties are heard from the second round on.
constexpr int FirstRoundOfThirdParties = 2;
/// The computer tries a hand of each strategy against so many that the other side may have.
constexpr int HandsFeared = 4;
/// An odd number has a middle.
constexpr int GamesForeseen = 15;

/// What only fills up the agenda is no move. Later cards move up.
TCrisisHand HandOf(const TCrisisAgenda& agenda) {
    TCrisisHand hand;
    for (int uid : agenda)
        if (const TDiplomacyDef* card = DiplomacyDefs.TryGet(uid); card && !card->HasAttribute("*CrisisPH*"))
            hand.push_back(card);
    return hand;
}

/// Without the cards that he may no longer play: the fleet has left, or a treaty has ended.
TCrisisHand ReadPlan(const TFaction& planner, const TDiploObject& plan, const TDiploObject& crisis, CrisisRole role) {
    const TCrisisHand playable = planner.GetCrisisCards(crisis, role);
    TCrisisHand hand;
    for (int place = 1; place <= AgendaSize(role); ++place)
        if (const TDiplomacyDef* card = plan.GetPlanOption(place); Contains(playable, card) && !Contains(hand, card))
            hand.push_back(card);
    return hand;
}

/// The initiator and the target come first, as in SeatCrisis.
TCrisisRounds PlayOut(const TDiploObject& crisis, std::span<const TCrisisSeat> seats, CrisisRisk risk) {
    TCrisisRounds rounds(crisis.GetCrisisValues(), CountCrisisRounds(seats[Initiator].Cards, seats[Target].Cards),
                         risk);
    while (!rounds.IsOver()) {
        std::vector<TLaidCard> laid;
        for (const TCrisisSeat& seat : seats)
            if (const TDiplomacyDef* card = seat.GetCard(rounds.CountPlayed() + 1))
                laid.push_back({card, seat.GetSideOf(*card)});
        rounds.Play(laid);
    }
    return rounds;
}

/// What a side would think of the end: the stake counts more than a part of it, and war is no victory.
double JudgeHands(const TDiploObject& crisis, std::span<const TCrisisSeat> seats, int side) {
    const TCrisisRounds rounds = PlayOut(crisis, seats, CrisisRisk::Rolled);
    if (rounds.GetAttacker() != Neither) return 0.5;
    const double share =
        double(rounds.GetShare(side)) / std::max(1, rounds.GetShare(Initiator) + rounds.GetShare(Target));
    return share + (rounds.GetWinner() == side) - (rounds.GetWinner() == OtherSide(side));
}

TCrisisHand ChooseHand(const TFaction& nation, const TFaction& opponent, const TDiploObject& crisis, int side) {
    std::array<TCrisisHand, HandsFeared> feared;
    for (TCrisisHand& hand : feared)
        hand = HandOf(opponent.PlanCrisisStrategy(nation, crisis, CrisisRole::MainParty, AnyCrisisType));
    TCrisisHand best;
    double bestValue = -1e9;
    for (int strategy = 0; strategy < CrisisCardTypes; ++strategy) {
        std::array seats{TCrisisSeat{.Side = Initiator}, TCrisisSeat{.Side = Target}};
        seats[side].Cards = HandOf(nation.PlanCrisisStrategy(opponent, crisis, CrisisRole::MainParty, strategy));
        double value = 0;
        for (const TCrisisHand& hand : feared) {
            seats[OtherSide(side)].Cards = hand;
            value += JudgeHands(crisis, seats, side);
        }
        if (value <= bestValue) continue;
        bestValue = value;
        best = seats[side].Cards;
    }
    return best;
}

/// A friend of both brings them to one table, anybody else backs the side that he likes better.
TCrisisHand ChooseThirdPartyCard(const TFaction& nation, const TDiploObject& crisis) {
    const TFaction &initiator = *crisis.GetFromFaction(), &target = *crisis.GetToFaction();
    const bool isFriendOfBoth = nation.IsAllyOf(&initiator) && nation.IsAllyOf(&target);
    const int liked =
        nation.GetRelationship(initiator) >= nation.GetRelationship(target) ? BacksInitiator : BacksTarget;
    const TCrisisHand cards = nation.GetCrisisCards(crisis, CrisisRole::ThirdParty);
    const auto find = [&](auto test) -> TCrisisHand {
        const auto found = std::ranges::find_if(cards, test);
        return found == cards.end() ? TCrisisHand{} : TCrisisHand{*found};
    };
    const TCrisisHand backing = find([&](const TDiplomacyDef* card) { return card->Crisis3PSide == liked; });
    if (!isFriendOfBoth && !backing.empty()) return backing;
    return find([](const TDiplomacyDef* card) {
        return card->Crisis3PSide != BacksInitiator && card->Crisis3PSide != BacksTarget;
    });
}

TCrisisSeat Seat(TFaction& nation, const TDiploObject& crisis, int side) {
    TFaction &initiator = *crisis.GetFromFaction(), &target = *crisis.GetToFaction();
    const CrisisRole role{side != Neither};
    TCrisisSeat seat{.Nation = &nation, .Side = side};
    if (const TDiploObject* plan = nation.FindCrisisPlanWith(initiator))
        seat.Cards = ReadPlan(nation, *plan, crisis, role);
    else if (nation.IsComputerPlayer())
        seat.Cards = role == CrisisRole::ThirdParty
                         ? ChooseThirdPartyCard(nation, crisis)
                         : ChooseHand(nation, side == Initiator ? target : initiator, crisis, side);
    return seat;
}

} // namespace

bool SuitsStrategy(const TDiplomacyDef& card, int strategy) {
    constexpr int pleading = 2, threatening = 4; // the types of cards rise from patient to ruthless
    return strategy >= threatening || card.CrisisType <= std::max(strategy, pleading);
}

int CountCrisisRounds(const TCrisisHand& first, const TCrisisHand& second) {
    return std::max(TCrisisRounds::Least, CountOf(first.size() < second.size() ? first : second));
}

const TDiplomacyDef* TCrisisSeat::GetCard(int round) const {
    const int place = round - (Side == Neither ? FirstRoundOfThirdParties : 1);
    return IsIndexOf(place, Cards) ? Cards[place] : nullptr;
}

int TCrisisSeat::GetSideOf(const TDiplomacyDef& card) const {
    if (Side != Neither) return Side;
    return card.Crisis3PSide == BacksInitiator ? Initiator : card.Crisis3PSide == BacksTarget ? Target : Neither;
}

std::vector<TCrisisSeat> SeatCrisis(const TDiploObject& crisis) {
    std::vector seats{Seat(*crisis.GetFromFaction(), crisis, Initiator), Seat(*crisis.GetToFaction(), crisis, Target)};
    for (int place = 0; place < CrisisMaxParticipants; ++place)
        if (TFaction* third = crisis.GetParticipant(place)) seats.push_back(Seat(*third, crisis, Neither));
    return seats;
}

TCrisisRounds ForeseeCrisis(const TDiploObject& crisis, TFaction& nation, const TCrisisHand& cards) {
    TFaction &initiator = *crisis.GetFromFaction(), &target = *crisis.GetToFaction();
    const auto seat = [&](TFaction& party, TFaction& opponent, int side) {
        return TCrisisSeat{&party, side, &party == &nation ? cards : ChooseHand(party, opponent, crisis, side)};
    };
    std::vector<TCrisisRounds> games;
    for (int game = 0; game < GamesForeseen; ++game) {
        std::vector seats{seat(initiator, target, Initiator), seat(target, initiator, Target)};
        if (&nation != &initiator && &nation != &target) seats.push_back({&nation, Neither, cards});
        games.push_back(PlayOut(crisis, seats, CrisisRisk::LeftOut));
    }
    std::vector<const TCrisisRounds*> byShare;
    for (const TCrisisRounds& game : games) byShare.push_back(&game);
    std::ranges::stable_sort(byShare, {}, [](const TCrisisRounds* game) { return game->GetShare(Initiator); });
    return *byShare[GamesForeseen / 2];
}
