// Playing a round: pressure first, then what is gained, then how the stake is shared.
#include "factions/diplomacy/UCrisisRounds.h"

#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"

namespace {

using namespace CrisisSide;

constexpr int PercentPerPoint = 5;

/// For a side with a clear lead in dominance, or in cause, some cards gain more of the other.
constexpr int ClearLead = 3;

/// What the shield lets through. A loss passes none.
int PassShield(int gain, int& shield) {
    const int blocked = Clamp(gain, 0, shield);
    shield -= blocked;
    return gain - blocked;
}

} // namespace

std::vector<TCardGains> WeighCards(std::span<const TLaidCard> laid, int dominance, int justCause) {
    std::array<int, 2> dominanceShields{}, causeShields{}; // they hold for this round only
    for (const auto& [card, side] : laid) {
        if (side == Neither) continue;
        dominanceShields[side] += card->CrisisDominanceProt;
        causeShields[side] += card->CrisisJustCauseProt;
    }
    std::vector<TCardGains> gains;
    for (const auto& [card, side] : laid) {
        TCardGains& gain = gains.emplace_back();
        if (side == Neither) continue;
        const int sign = side == Initiator ? 1 : -1;
        const auto bonus = [&](bool applies, int lead) {
            return applies && sign * lead >= ClearLead ? TDiplomacyDef::CrisisBonus : 0;
        };
        const int wantedDominance = card->CrisisDominance + bonus(card->CrisisDomifJC, justCause),
                  wantedCause = card->CrisisJustCause + bonus(card->CrisisJCifDom, dominance);
        gain.Dominance = PassShield(wantedDominance, dominanceShields[OtherSide(side)]);
        gain.JustCause = PassShield(wantedCause, causeShields[OtherSide(side)]);
        gain.DominanceStopped = wantedDominance - gain.Dominance;
        gain.JustCauseStopped = wantedCause - gain.JustCause;
    }
    return gains;
}

int GetHalfOfStake(const TCrisisValues& start) {
    return std::max(0, start.PrestigeStash) / 2;
}

std::array<int, 2> GetSharesAfter(const TCrisisValues& start, const TCrisisRoundSave& played) {
    const int half = GetHalfOfStake(start), ahead = played.Prestige / 2;
    return {half + ahead, half - ahead};
}

TCrisisRounds::TCrisisRounds(const TCrisisValues& start, int lastRound, CrisisRisk risk)
    : Stake(std::max(0, start.PrestigeStash)), StartFavour(start.StartDominance + start.JustCause),
      LastRound(std::max(Least, lastRound)), Risk(risk), Dominance(start.StartDominance), JustCause(start.JustCause),
      Intensity(start.Intensity) {
    ShareOut();
}

void TCrisisRounds::Play(std::span<const TLaidCard> laid) {
    ++Played;
    AddPressure(laid);
    AddGains(laid);
    ShareOut();
    int percent = 0;
    for (const TLaidCard& each : laid) percent += each.Card->CrisisInstantOOC;
    const bool isOutOfHand = Risk == CrisisRisk::Rolled && percent > 0 && Dice(100) <= percent;
    if (Intensity >= BoilingPoint || isOutOfHand) LoseControl();
    HasEnded = IsOutOfControl() || Played >= LastRound || Share[Initiator] == 0 || Share[Target] == 0;
}

void TCrisisRounds::AddPressure(std::span<const TLaidCard> laid) {
    for (const auto& [card, side] : laid) {
        Intensity += card->CrisisIntensity;
        if (side == Neither) continue;
        Control[side] += card->CrisisControl;
        Control[OtherSide(side)] += card->CrisisControlOth;
        if (card->CrisisDOWOnOOC) Threatens[side] = true;
    }
    Intensity = std::max(0, Intensity);
}

void TCrisisRounds::AddGains(std::span<const TLaidCard> laid) {
    const std::vector<TCardGains> gains = WeighCards(laid, Dominance, JustCause);
    for (std::size_t index = 0; index < laid.size(); ++index) {
        const auto& [card, side] = laid[index];
        if (side == Neither) continue;
        const int sign = side == Initiator ? 1 : -1;
        Dominance += sign * gains[index].Dominance;
        JustCause += sign * gains[index].JustCause;
        Taken -= sign * std::min(0, card->CrisisPrestige);
    }
}

void TCrisisRounds::ShareOut() {
    const int half = Stake / 2;
    const std::int64_t favour = std::int64_t{Dominance} + JustCause - StartFavour;
    const int moved = ClampToInt(favour * Stake * PercentPerPoint / 100 + Taken);
    Share[Initiator] = half + Clamp(moved, -half, half);
    Share[Target] = 2 * half - Share[Initiator];
}

/// By who has less of it, or else more to lose. The larger share goes to the other, but nobody wins any by a war.
void TCrisisRounds::LoseControl() {
    const bool isInitiator = Control[Initiator] == Control[Target] ? Share[Initiator] >= Share[Target]
                                                                   : Control[Initiator] < Control[Target];
    LostControl = isInitiator ? Initiator : Target;
    if (GetAttacker() != Neither)
        Share = {Stake / 2, Stake / 2};
    else if (Share[LostControl] > Share[OtherSide(LostControl)])
        std::swap(Share[Initiator], Share[Target]);
}

void TCrisisRounds::NoteFigures(TCrisisRoundSave& saved) const {
    saved.Prestige = Share[Initiator] - Share[Target];
    saved.Dominance = Dominance;
    saved.JustCause = JustCause;
    saved.Intensity = Intensity;
    saved.Control = Control;
}

int TCrisisRounds::GetAttacker() const {
    if (LostControl == Neither || (!Threatens[Initiator] && !Threatens[Target])) return Neither;
    return Threatens[LostControl] ? LostControl : OtherSide(LostControl);
}

int TCrisisRounds::GetWinner() const {
    if (LostControl != Neither) return OtherSide(LostControl);
    if (Share[Initiator] == Share[Target]) return Neither;
    return Share[Initiator] > Share[Target] ? Initiator : Target;
}
