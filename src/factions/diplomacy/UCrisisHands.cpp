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
/// An odd number has a middle. With far fewer games the forecast would be a matter of luck.
constexpr int GamesForeseen = 99;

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

/// What a side would think of the end: the stake counts more than a part of it, and war is no victory.
double JudgeHands(const TDiploObject& crisis, std::span<const TCrisisSeat> seats, int side) {
    const TCrisisRounds rounds = PlayOut(crisis, seats);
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

/// As the computer decides for a nation.
TCrisisHand ChooseCards(const TFaction& nation, const TDiploObject& crisis, int side) {
    if (side == Neither) return ChooseThirdPartyCard(nation, crisis);
    return ChooseHand(nation, side == Initiator ? *crisis.GetToFaction() : *crisis.GetFromFaction(), crisis, side);
}

TCrisisHand FindOrders(const TFaction& nation, const TDiploObject& crisis, int side) {
    if (const TDiploObject* plan = nation.FindCrisisPlanWith(*crisis.GetFromFaction()))
        return ReadPlan(nation, *plan, crisis, CrisisRole{side != Neither});
    return nation.IsComputerPlayer() ? ChooseCards(nation, crisis, side) : TCrisisHand{};
}

/// The initiator, the target, and the third parties, each with the cards that are found for it.
template <class Find>
std::vector<TCrisisSeat> SeatAll(const TDiploObject& crisis, const Find& findCards) {
    std::vector<TCrisisSeat> seats;
    const auto seat = [&](TFaction& nation, int side) {
        seats.push_back({.Nation = &nation, .Side = side, .Cards = findCards(nation, crisis, side)});
    };
    seat(*crisis.GetFromFaction(), Initiator);
    seat(*crisis.GetToFaction(), Target);
    for (int place = 0; place < CrisisMaxParticipants; ++place)
        if (TFaction* third = crisis.GetParticipant(place)) seat(*third, Neither);
    return seats;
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
    return SeatAll(crisis, FindOrders);
}

TCrisisRounds PlayOut(const TDiploObject& crisis, std::span<const TCrisisSeat> seats) {
    TCrisisRounds rounds(crisis.GetCrisisValues(), CountCrisisRounds(seats[Initiator].Cards, seats[Target].Cards));
    while (!rounds.IsOver()) {
        std::vector<TLaidCard> laid;
        for (const TCrisisSeat& seat : seats)
            if (const TDiplomacyDef* card = seat.GetCard(rounds.CountPlayed() + 1))
                laid.push_back({card, seat.GetSideOf(*card)});
        rounds.Play(laid);
    }
    return rounds;
}

std::vector<TCrisisRounds> ForeseeCrisis(const TDiploObject& crisis, const TFaction& nation, const TCrisisHand& cards) {
    const ScopedValue seed(RandSeed, 1u);
    const ScopedValue preRolled(PreRolledIndex, -1);
    const auto findCards = [&](const TFaction& each, const TDiploObject&, int side) {
        return &each == &nation ? cards : ChooseCards(each, crisis, side);
    };
    std::vector<TCrisisRounds> games;
    for (int game = 0; game < GamesForeseen; ++game) games.push_back(PlayOut(crisis, SeatAll(crisis, findCards)));
    return games;
}

TForeseenFigure FindLikely(std::span<const TCrisisRounds> games, const std::function<int(const TCrisisRounds&)>& read) {
    std::vector<int> figures;
    for (const TCrisisRounds& game : games) figures.push_back(read(game));
    std::ranges::sort(figures);
    const std::size_t sixth = figures.size() / 6;
    return {figures.at(sixth), figures.at(figures.size() / 2), figures.at(figures.size() - 1 - sixth)};
}
