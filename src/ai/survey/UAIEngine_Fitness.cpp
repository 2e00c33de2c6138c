// How well a group suits an attack on a region or its defence: best when it is just strong enough, and near.
#include "ai/UAIEngine.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"

#include <cmath>

namespace {

/// One group weighed for one operation.
struct TMatch {
    const TFaction& Faction;
    const TArea& Theater;
    const TGroup& Group;
    const TRegion& Target;
    bool Defends;
    int Strength;

    /// The fitness that a group of a suitable size is raised to; 0 when its size is no recommendation.
    int SizeFactor() const {
        const int need = Target.AI.AINeed;
        const int line = Group.CountLineUnits(CountUnitsBy::Size);
        const bool small = line <= ldrCommandMaximaRank1 / 2;
        const bool medium = line >= ldrCommandMaximaRank1 / 2 && line <= ldrCommandMaximaRank2 / 2;
        const bool balanced = Group.CountSupportUnits() <= Group.CountLineUnits();
        const bool enough = Strength >= need;
        const auto strategic = [&] {
            return GameSim->Regions->GetStrategicValue(Faction, Target.UID, ValueFor::Faction) > 0;
        };

        if (small && balanced && enough) return 65;
        if (medium && balanced && enough) return 50;
        if (Defends) return (small && balanced && strategic()) || (medium && Target.FindFort()) ? 65 : 0;
        if (!enough) return 0;
        if (need >= GreatNeed()) return 65;
        return strategic() ? 75 : 0;
    }

    /// Nearly the greatest of the theater.
    int GreatNeed() const {
        if (!Theater.IsKindZero()) return Strength + 1;
        return MulDiv(Faction.Regions->At(Theater.AI.MaxNeedRegion).AI.AINeed, 90, 100);
    }

    /// More is needed where the ground does not suit the troops.
    int NeedOnThatGround() const {
        if (Group.IsGHQStack()) return Target.AI.AINeed;
        const int fire =
            Defends ? Group.GetAverageDefenseFirePercent(Target.UID) : Group.GetAverageAttackFirePercent(Target.UID);
        return Round(double(Target.AI.AINeed) / std::max(1, fire) * 100);
    }

    double FitnessByStrength() const {
        constexpr double SurplusExponent = 0.75;
        constexpr int InPlacePercent = 135;
        const int need = Target.AI.AINeed, adjustedNeed = NeedOnThatGround();
        double fitness = Strength > need ? std::pow(double(need) / Strength, SurplusExponent) * 100
                                         : double(Strength) / std::max(1, adjustedNeed) * 100;
        if (Defends && Group.StartSubSpace == Target.UID) fitness = fitness * InPlacePercent / 100;

        const bool tooWeak = Strength < adjustedNeed && Faction.IsAtWarWith(Target.GetCmn().Owner);
        if (tooWeak || GameSim->Regions->HasHostileTroops(Faction.UID, Target.UID)) fitness = fitness * fitness / 100;
        const int factor = SizeFactor();
        return factor > 0 ? std::min<double>(fitness * 2, factor) : fitness;
    }
};

double InTheWeatherOf(int regionUID, double fitness) {
    switch (HarshnessOfRegion(regionUID)) {
    case Harshness::Harsh: return Round(fitness * 80 / 100);
    case Harshness::VeryHarsh: return Round(fitness * 60 / 100);
    default: return fitness;
    }
}

bool IsLongJourney(const TGroup& group, int days) {
    constexpr int LongTurns = 3;
    return days >= LongTurns * DaysPerTurn || double(days) / DaysPerTurn > group.GetSupplyDays(SupplyType::General);
}

} // namespace

int TAIEngine::GetGroupFitness(const TFaction& faction, const TArea& theater, int extraStrength, TGroup& group,
                               Operation type, TRegion& target) {
    if (!group.CanAllUnitsMove(target.UID, WithPartner::Yes)) return 0;
    target.AI.AINeed = std::max(0, target.AI.AINeed);
    if (target.AI.AINeed == 0 && faction.IsAtPeaceWith(target.GetCmn().Owner)) return 0;
    const int strength = group.GetStrengthWithChildHQs(CorpsAtHandRadius) + extraStrength;
    if (strength == 0) return 0;

    const int least = GetLeastFitness(type);
    double fitness = TMatch{faction, theater, group, target, type == Operation::Defend, strength}.FitnessByStrength();
    // Who is stronger than an attack needs may go all the same before he stands idle.
    if (type == Operation::Attack && strength >= target.AI.AINeed && group.GetAgendas().IsEmpty())
        fitness = std::max<double>(fitness, least);
    if (fitness < least) return 0;
    const int days = GetPathCost(group, target.UID);
    if (days >= Impassable) return 0;

    if (type == Operation::Attack) fitness = InTheWeatherOf(group.StartSubSpace, fitness);
    fitness = InTheWeatherOf(target.UID, fitness);
    if (days > DaysPerTurn && IsLongJourney(group, days))
        fitness = ApplyTimePenalty(days - DaysPerTurn, aiGGF_LandGroupTimePen, fitness);
    return Trunc(fitness);
}

int GetLeastFitness(Operation type) {
    return type == Operation::Defend ? aiGGF_FitDiscardDef : aiGGF_FitDiscardAtk;
}
