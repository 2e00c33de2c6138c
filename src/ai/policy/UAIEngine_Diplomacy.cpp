// The computer's diplomacy: it answers requests, sues for peace, follows its allies and proposes treaties.
#include "ai/UAIStep.h"

#include "ai/UAIFactionGuide.h"
#include "ai/policy/UAnswers.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/UPolicyTurns.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UFreedLand.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "factions/military/ULendings.h"
#include "forces/UForceRules.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <optional>

namespace {

using AI = TAIEngine;

constexpr int Unbiased = 100;

bool IsMajor(const TFaction& faction) {
    return faction.GetKind() == FactionKind::Major;
}

/// Tribes and subdued minors take no initiative.
bool HasOwnPolicy(const TFaction& faction) {
    return !faction.IsTribal() && !faction.IsSubduedMinor();
}

/// What their relationship adds to a chance.
int Goodwill(const TFaction& faction, const TFaction& other) {
    return PercentOf(faction.GetRelationship(other), 33);
}

/// What the length of a war adds to the wish for peace.
int Weariness(const TDiploObject& war) {
    return (GameSim->CurrentTurn - war.StartTurn) / 3;
}

/// Two equal requests would stand in each other's way, and the host would drop both; and so it would one that a treaty
/// forbids.
bool MaySend(const TFaction& faction, const TFaction& other, const TDiplomacyDef& option) {
    return GameSim->DiploObjects->CheckProposal(faction, other, AtOnce::No, option) == DiploCheck::Valid &&
           TDiplomacy::MeetsPrerequisites(faction, other, option);
}

// --- Answering

TBlocPower PowerAlone(const TFaction& faction) {
    return {.LandAir = faction.Power.LandAir, .Naval = faction.Power.Naval};
}

enum class Disagree : bool { No, Yes };

int WillToSign(const TFaction& faction, const TFaction& sender, const TDiplomacyDef& option, Disagree disagree) {
    int will = Goodwill(faction, sender) + option.AIAcceptMod;
    if (IsMajor(faction) != IsMajor(sender)) will = PercentOf(will, IsMajor(faction) ? 50 : 133);
    const Odds odds = OddsOf(PowerAlone(faction), PowerAlone(sender));
    if (odds != Odds::Even) will = PercentOf(will, odds == Odds::Dwarfed ? 150 : 133);
    return disagree == Disagree::No ? will + 50 : will;
}

bool HasLostCapital(const TFaction& faction) {
    const TRegion* capital = faction.GetCapitalRegion();
    return capital && faction.IsAtWarWith(GameSim->Regions->GetOwner(capital->UID));
}

/// `weight` when the other is half as strong again, as much less in the opposite case.
int Fear(int own, int other, int weight) {
    return other > own * 1.5 ? weight : own > other * 1.5 ? -weight : 0;
}

int ByMorale(const TFaction& faction, int nearCollapse, int nearVictory) {
    if (faction.Victory.MoraleLoseLevel * 1.5 >= faction.GetMorale()) return nearCollapse;
    return faction.GetMorale() >= faction.Victory.MoraleWinLevel * 0.9 ? nearVictory : 0;
}

/// Nothing when the two are not at war.
std::optional<int> WillToMakePeace(const TDiploObject& proposal) {
    const TFaction &faction = *proposal.GetToFaction(), &sender = *proposal.GetFromFaction();
    const TDiploObject* war = faction.GetWarObject(sender);
    const TFaction* loser = war ? war->GetLoser() : nullptr;
    if (!loser) return std::nullopt;
    const int bitterness = Need(war->GetDefinition(), "kind of war").GetAttributeLevel("*War*");

    int will = 50 - 15 * bitterness + PercentOf(std::abs(war->Warscore), 33);
    if (loser == &faction)
        will += 3 * std::abs(war->GetPeaceMargin());
    else if (bitterness > 2 && HasLostCapital(*loser))
        will += 15;
    will += Fear(faction.Power.LandAir, sender.Power.LandAir, 20) + Fear(faction.Power.Naval, sender.Power.Naval, 10);

    const TBlocPower enemies = faction.SumWarOpponentsPower(), allies = faction.SumAlliancePower(IncludeSelf::Yes);
    const Odds odds = OddsOf(allies, enemies);
    if (odds != Odds::Even) will += odds == Odds::Dwarfed ? 15 : 10;
    will += ByMorale(faction, 15, -5) + ByMorale(sender, -10, 10);
    return will + (will > 0 ? std::min(will, Weariness(*war)) : Weariness(*war)) - GetPriceLacking(proposal);
}

/// What it makes of that will, by its liking for the sender and for such treaties.
double ChanceToAccept(const TFaction& faction, const TFaction& sender, const TDiplomacyDef& option, int will) {
    const TAIFactionGuide& guide = *faction.AI.Guide;
    const std::string_view family = option.GetMainFamily();
    const int bias = family.empty() ? guide.GetFactionFactor(sender) : guide.GetDiploItemBias(sender, family);
    return double(will) * bias / 100;
}

void Answer(TFaction& faction, TDiploObject& request) {
    TFaction* sender = request.GetFromFaction();
    const TDiplomacyDef* option = request.GetDefinition();
    if (!sender || !option || FindBareLender(faction, *sender, *option)) return;
    const auto disagree = [&] { return Disagree{faction.PickContentiousMatter(*sender) != 0}; };
    const std::optional<int> will =
        option->Has(DiploTrait::Peace) ? WillToMakePeace(request) : WillToSign(faction, *sender, *option, disagree());
    if (!will) return;

    const int chance = RandomRound(ChanceToAccept(faction, *sender, *option, *will));
    const int roll = Dice(100);
    if (chance >= roll) {
        request.State = DiploState::Yes;
        request.ReplyMargin = request.SendMargin;
    } else if (faction.GetRelationship(*sender) > 0 || roll <= 3 * chance) {
        request.State = DiploState::No;
    }
}

// --- Suing for peace

bool IsAnniversary(const TDiploObject& war) {
    const int turns = GameSim->CurrentTurn - war.StartTurn;
    return turns > 0 && turns % NonZero(TurnsPerYear) == 0;
}

/// The things of one sort that the winner would take, and those that are given.
struct TConcessions {
    TDoubleList Candidates; ///< UID -> worth
    std::vector<int> Given;

    /// Gives at most one, and none that is worth much more than what is owed.
    void Concede(int chance, int attempts, int& owed) {
        if (owed <= 0 || Dice(100) > chance) return;
        for (; attempts > 0 && !Candidates.IsEmpty(); --attempts) {
            const int index = Dice(Candidates.Count()) - 1;
            if (Candidates.ValueAt(index) >= owed * 1.5) continue;
            owed -= Candidates.ValueAt(index);
            Given.push_back(Candidates.KeyAt(index));
            return Candidates.Delete(index);
        }
    }
};

/// A nation without land doesn't haggle over what it has lost, and has no income to pay from.
void AttachTerms(TDiploObject& offer, const TFaction& faction, const TFaction& winner, OwnerHoldsLand holdsLand,
                 int owed) {
    constexpr int Rounds = 5, Attempts = 6;
    const bool isLandless = holdsLand == OwnerHoldsLand::No;
    TConcessions regions, colonies, nations;
    // Land that the winner holds already counts twice: he would have given it back.
    for (const int region : faction.GetLegitRegions()) owed += PriceConquest(region, winner, faction);
    for (const auto& [region, worth] : GetCedableRegions(faction, winner))
        regions.Candidates.Add(region, worth + PriceConquest(region, winner, faction));
    for (const TColonialArea* colony : winner.GetColoniesHeldBy(faction))
        colonies.Candidates.Add(colony->UID, faction.SumRegionsValue(*colony->Area));
    for (const TFaction* nation : winner.GetFreeableNations(faction))
        nations.Candidates.Add(nation->UID, faction.GetCapitalWorth(nation));

    for (int round = 1; round <= Rounds; ++round) {
        regions.Concede(isLandless ? 100 : 120 - 20 * round, Attempts, owed);
        colonies.Concede(50 - 7 * round, Attempts, owed);
        nations.Concede(20 - 2 * round, 1, owed);
    }
    if (!regions.Given.empty()) offer.AddClaimsTerm(TermSide::Give, regions.Given);
    if (!colonies.Given.empty()) offer.AddColoniesTerm(TermSide::Give, colonies.Given);
    if (!nations.Given.empty()) offer.AddFreeNationsTerm(TermSide::Give, nations.Given);
    if (owed <= 0 || isLandless) return;

    const int amount = faction.GetWealth() / 3;
    const int mostPayments = MostReparationPayments(Need(offer.GetDefinition(), "peace proposal"));
    int payments = 1;
    while (payments < mostPayments && faction.CalcDiminishingCost(amount, payments) < owed) ++payments;
    offer.AddReparationsTerm(TermSide::Give, amount, payments);
}

void SueForPeace(TFaction& faction) {
    if (!HasOwnPolicy(faction) || !faction.IsAtWar()) return;
    const OwnerHoldsLand holdsLand{faction.OwnsAnyRegion()};
    TDiploObjects wars = GameSim->DiploObjects->FetchAllDiploObjectsThisAttrib(faction, "*War*");
    if (holdsLand == OwnerHoldsLand::No)
        std::erase_if(wars, [](const TDiploObject* war) { return !IsAnniversary(*war); });
    if (wars.empty()) return;
    const TDiploObject& war = *wars[Dice(CountOf(wars)) - 1];
    const TFaction& enemy = Need(war.GetOtherSide(faction), "enemy");
    const int balance = war.GetBalanceFor(faction);

    int bias = faction.AI.Guide->GetDiploItemBias(enemy, "*Peace*");
    if (bias == Unbiased) bias = faction.AI.Guide->GetFactionFactor(enemy);
    const int urge = RandomRound(2.0 * std::abs(balance) * bias / 100);
    if (urge + std::min(urge, Weariness(war)) < Dice(100)) return;

    const TDiplomacyDef* option = DiplomacyDefs.GetByAttribute("*PeaceLoseProp*");
    if (!option || balance >= 0 || !MaySend(faction, enemy, *option)) return;
    TDiploObject& offer = faction.CreatePlanObject(enemy, option->UID);
    offer.Warscore = balance;
    AttachTerms(offer, faction, enemy, holdsLand, -balance);
    if (holdsLand == OwnerHoldsLand::No && offer.Terms.empty()) faction.Diplomacy.Outgoing->Remove(&offer);
}

// --- Following allies

constexpr const char* AsSubdued = "as this is a subdued minor and they have a def treaty with";
constexpr const char* AsAlly = "as they have a def treaty with";

void JoinWar(TFaction& faction, const TFaction& ally, const TFaction& enemy, const TDiplomacyDef& declaration) {
    if (!MaySend(faction, enemy, declaration)) return;
    if (faction.IsSubduedMinor()) {
        AI::LogAI({"_HAD_ Send DOW", faction.GetName(), "sent", declaration.Name, "toward", enemy.GetName(), AsSubdued,
                   ally.GetName(), "which is already at war."});
    } else {
        const int chance = faction.GetChanceDOWAgainst(enemy);
        if (chance < Dice(100)) return;
        AI::LogAI({"_HAD_ Send DOW", faction.GetName(), "sent", declaration.Name, "[DOW Chance:]", chance, "toward",
                   enemy.GetName(), AsAlly, ally.GetName(), "which is already at war and dice roll was passed"});
    }
    faction.CreatePlanObject(enemy, declaration.UID);
}

void JoinPeace(TFaction& faction, const TFaction& ally, TFaction& enemy) {
    if (faction.IsSubduedMinor()) {
        if (faction.MakeWhitePeaceWith(enemy))
            AI::LogAI({"_HAD_", faction.GetName(), "settled white peace with", enemy.GetName(), AsSubdued,
                       ally.GetName(), "which is at peace."});
    } else if (diMinorAsSubdued) {
        const int chance = 100 - faction.GetChanceDOWAgainst(enemy);
        if (chance >= Dice(100) && faction.MakeWhitePeaceWith(enemy))
            AI::LogAI({"_HAD_", faction.GetName(), "[Peace Chance:]", chance, "toward", enemy.GetName(), AsAlly,
                       ally.GetName(), "which is at peace."});
    }
}

void FollowAllies(TFaction& faction) {
    const std::vector<TFaction*> allies = faction.GetMilitaryAllies();
    if (allies.empty()) return;
    const std::vector<TFaction*> enemies = faction.GetWarEnemies(WarSide::Either);
    if (const TDiplomacyDef* declaration = DiplomacyDefs.GetByAttribute("*DOW*"))
        for (const TFaction* ally : allies)
            for (const TFaction* enemy : ally->GetWarEnemies(WarSide::Either))
                if (!Contains(enemies, enemy)) JoinWar(faction, *ally, *enemy, *declaration);

    for (const TFaction* ally : allies)
        for (TFaction* enemy : enemies)
            if (!ally->IsAtWarWith(enemy)) JoinPeace(faction, *ally, *enemy);
}

// --- Proposing

namespace Reach {
enum : int { Nobody, Neighbours }; ///< TDiplomacyDef::AIRange; higher is anybody
}

std::vector<TFaction*> ListPartners(const TFaction& faction, const std::vector<TFaction*>& neighbours) {
    const int projection = faction.Attributes.GetValue(FacAttrib::Projection);
    const bool worldPower = projection == 1 || projection == 2;
    if (!worldPower) return IsMajor(faction) ? faction.GetNeighbourFactions(NeighbourReach::Wide) : neighbours;
    std::vector<TFaction*> all;
    for (TFaction* other : *GameSim->Factions)
        if (other != &faction && !other->IsRebelOrNeutral()) all.push_back(other);
    return all;
}

int ChanceToSeekCause(const TFaction& faction, const TFaction& target) {
    const int opposition = target.SumSupportersPower() / 4 + target.Power.LandAir + target.SumMilitaryAlliesPower() / 2;
    if (faction.Power.LandAir * 1.5 < opposition) return 0;
    const int chance = 2 - Round(faction.GetRelationship(target) / 8.0);
    return chance > 0 ? chance + faction.GetObjectiveVPHeldBy(target, AsTiers::Yes) : chance;
}

int ChanceToPropose(const TFaction& faction, const TFaction& target, const TDiplomacyDef& option) {
    if (option.Has(DiploTrait::War)) return faction.GetChanceDOWAgainst(target);
    if (option.Has(DiploTrait::CB)) return ChanceToSeekCause(faction, target);

    const TAIFactionGuide& guide = *faction.AI.Guide;
    const std::string_view family = option.GetMainFamily();
    int bias = family.empty() ? Unbiased : guide.GetDiploItemBias(target, family);
    if (bias == Unbiased) {
        bias = guide.GetFactionFactor(target);
        if (option.Unilateral) bias = std::max(2 * Unbiased - bias, 0);
    }
    return RandomRound(double(option.AIProposeMod + Goodwill(faction, target)) * bias / 100);
}

void ProposeTo(TFaction& faction, const TFaction& target, bool isNeighbour) {
    const std::vector<const TDiplomacyDef*> options = faction.GetAvailableDiploObjects(target, DiploKind::Proposal);
    if (options.empty()) return;
    const TDiplomacyDef& option = *options[Dice(CountOf(options)) - 1];
    const bool inReach = option.AIRange != Reach::Nobody && (option.AIRange != Reach::Neighbours || isNeighbour);
    if (option.Kind != DiploKind::Proposal || !inReach || target.IsTribal() || option.Has(DiploTrait::Peace) ||
        !option.CanAfford(faction) || !MaySend(faction, target, option))
        return;

    const int chance = ChanceToPropose(faction, target, option);
    if (chance < Dice(100))
        return AI::LogAI({"_HAD_ Send Treaty", faction.GetName(), "failed sending", option.Name, "toward",
                          target.GetName(), "chance", chance});
    faction.CreatePlanObject(target, option.UID);
    AI::LogAI({"_HAD_ Send Treaty", faction.GetName(), "sent", option.Name, "toward", target.GetName()});
}

void ProposeTreaties(TFaction& faction) {
    constexpr int Rounds = 4;
    if (faction.GetDiplomats() <= 0 || !faction.GetCapitalRegion() || !faction.OwnsAnyRegion() ||
        !HasOwnPolicy(faction) || !IsPolicyTurn(faction, "HandleAdvancedDiplomacy", GameSim->CurrentTurn))
        return;
    const std::vector<TFaction*> neighbours = faction.GetNeighbourFactions(NeighbourReach::Homeland);
    const std::vector<TFaction*> partners = ListPartners(faction, neighbours);
    for (int round = 0; round < Rounds && !partners.empty(); ++round) {
        const TFaction* target = partners[Dice(CountOf(partners)) - 1];
        ProposeTo(faction, *target, Contains(neighbours, target));
    }
}

} // namespace

bool IsLedByPerson(const TFaction& faction) {
    return !faction.IsComputerPlayer() && GameSim->CurrentTurn != GameSim->StartTurn;
}

TFaction* FindBareLender(TFaction& faction, TFaction& sender, const TDiplomacyDef& option) {
    constexpr struct {
        const TLending& Arm;
        std::string_view Asked, Offered;
        int LeastStrength;
    } loans[] = {{Lendings[0], "*GetExpForcesEval*", "*GiveExpForcesEval*", 50},
                 {Lendings[1], Lendings[1].Get, Lendings[1].Give, 1}};
    for (const auto& [arm, asked, offered, leastStrength] : loans) {
        const bool isAsked = option.HasAttribute(asked);
        if (!isAsked && !option.HasAttribute(offered)) continue;
        TFaction &lender = isAsked ? faction : sender, &receiver = isAsked ? sender : faction;
        if (!lender.CanLendForces(receiver, arm.Kind, lender.GetPowerValue(arm.Power), leastStrength, arm.Flags))
            return &lender;
    }
    return nullptr;
}

std::optional<TForeseenAnswer> ForeseeAnswer(const TDiploObject& proposal) {
    TFaction &faction = *proposal.GetToFaction(), &sender = *proposal.GetFromFaction();
    const TDiplomacyDef& option = *proposal.GetDefinition();
    if (IsLedByPerson(faction) || option.Unilateral || FindBareLender(faction, sender, option)) return std::nullopt;
    const TDoubleList matters = faction.GetContentiousMatters(sender);
    const std::optional<int> will = option.Has(DiploTrait::Peace)
                                        ? WillToMakePeace(proposal)
                                        : WillToSign(faction, sender, option, Disagree{!matters.IsEmpty()});
    if (!will) return std::nullopt;
    TForeseenAnswer answer{.Chance = std::clamp(Round(ChanceToAccept(faction, sender, option, *will)), 0, 100)};
    TDoubleList weights; // a matter may come several times
    for (const auto& [matter, weight] : matters) weights.SetValue(matter, weight, Accumulate::Yes);
    std::ranges::stable_sort(weights, std::greater(), &TDoubleList::Pair::Value);
    for (const auto& [matter, weight] : weights) answer.Matters.push_back(matter);
    return answer;
}

bool TAIEngine::HandleAdvancedDiplomacy(TFaction& faction) {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return true;
    constexpr TAIStep Step{"HandleAdvancedDiplomacy", "Entering HandleAdvancedDiplomacy (_HAD_)",
                           "Ended HandleAdvancedDiplomacy"};
    return RunStep(Step, Pass, nullptr, [&] {
        for (TDiploObject* request : faction.Diplomacy.Incoming->Snapshot()) Answer(faction, *request);
        SueForPeace(faction);
        FollowAllies(faction);
        ProposeTreaties(faction);
    });
}
