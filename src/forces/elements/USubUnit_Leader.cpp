// Leaders: rank, seniority, ratings, promotion, and who takes command before whom.
#include "forces/UForceRules.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UFactionDef.h"

namespace {

constexpr int MaxRating = 7;

/// What a leader in a group gains or loses on one of his ratings.
struct TRatingRule {
    int Distraction; ///< Lost while his combined unit is not yet integrated, and again while he redeploys.
    int LandSlot, NavalSlot;
    int Modifier;
};

constexpr TRatingRule StrategicRule{2, CicSlot::LandStrategic, CicSlot::NavalStrategic, Modifier::LeaderStrategic};
constexpr TRatingRule OffensiveRule{2, CicSlot::LandOffensive, CicSlot::NavalCombat, Modifier::LeaderOffensive};
constexpr TRatingRule DefensiveRule{1, CicSlot::LandDefensive, CicSlot::NavalCombat, Modifier::LeaderDefensive};

int RatingInGroup(const TSubUnit& leader, int rating, const TRatingRule& rule) {
    const TUnit& unit = *leader.GetUnit();
    if (unit.HasCombiKind() && unit.Privileged == 0) rating -= rule.Distraction;
    if (unit.RedeployRegion != NoUID) rating -= rule.Distraction;
    rating += leader.GetCicBonus(leader.IsLandLeader() ? rule.LandSlot : rule.NavalSlot);
    return leader.WithPercentModifier(rating, rule.Modifier);
}

/// The sum of a model's value and its offset, which is raised for good where the sum would not be above 0.
int AtLeastOne(int modelValue, int& offset) {
    offset = std::max(offset, 1 - modelValue);
    return ClampToInt(std::int64_t{modelValue} + offset);
}

/// The best stay the best and the worst get no worse.
int FitRandomOffset(int rating, int offset) {
    if (rating == MaxRating || rating == MaxRating - 1) offset = MaxRating;
    if (rating >= 0 && rating <= 2) offset = std::max(0, offset);
    return Clamp(rating + offset, 0, MaxRating) - rating;
}

std::string DescribeGroup(const TGroup* group) {
    return group
               ? Concat(group->UID, " ", group->GetName(), " ", group->StartSubSpace, " ", group->GetStartRegionName())
               : std::string();
}

} // namespace

int TSubUnit::GetLeaderRank() const {
    const int rank = ClampToInt(std::int64_t{GetModel().LeaderRank} + Promotions);
    if (rank > MaxLeaderRank) --Promotions;
    return std::min(rank, MaxLeaderRank);
}

bool TSubUnit::IsLandLeader() const {
    return GetModel().LandLeader;
}

bool TSubUnit::IsNavalLeader() const {
    return GetModel().NavalLeader;
}

bool TSubUnit::IsLeader() const {
    const TModel& model = GetModel();
    return (model.LandLeader || model.NavalLeader) && GetLeaderRank() > 0;
}

bool TSubUnit::IsLeaderWithTroops() const {
    return IsLeader() && GetModel().Hits > 1;
}

bool TSubUnit::IsLeaderOnly() const {
    return GetModel().Hits == 1 && IsLeader();
}

bool TSubUnit::CanCommandKind(int kind) const {
    return (kind == ForceKind::Land && IsLandLeader()) || (kind == ForceKind::Naval && IsNavalLeader());
}

bool TSubUnit::IsGHQCommander() const {
    return GetGroup() && GetGroup()->GetGHQLeader() == this;
}

bool TSubUnit::IsHQCommander() const {
    return GetGroup() && GetGroup()->GetHQLeader() == this;
}

int TSubUnit::GetSeniority() const {
    // It is asked of troops, too, when they are only looked at; they keep none.
    int ofTroops = SeniorityMod;
    return AtLeastOne(GetModel().Seniority, IsLeader() ? SeniorityMod : ofTroops);
}

int TSubUnit::GetDeathChance() const {
    return AtLeastOne(GetModel().DeathChance, DeathChanceMod);
}

int TSubUnit::StrategicRating() const {
    int rating = std::min(MaxRating, GetModel().Strategic + StrategicRnd) + GHQStrBonus;
    if (const TFaction* faction = GetFaction())
        rating += faction->AILevel == PlayedBy::VeryHardAI ? 2 : faction->AILevel == PlayedBy::HardAI ? 1 : 0;
    if (IsOutsideHomeArea()) rating += areaOutsideHomeStr;
    if (!GetGroup()) return rating;

    rating = RatingInGroup(*this, rating, StrategicRule);
    if (rating < 6 && GetExperienceLevel() > 4) ++rating;
    return std::max(0, rating);
}

int TSubUnit::OffensiveRating() const {
    int rating = std::min(MaxRating, GetModel().Offensive + GetExperienceLevel() / 2 + OffensiveRnd) + GHQOffBonus;
    if (IsOutsideHomeArea()) rating += areaOutsideHomeOff;
    return GetGroup() ? std::max(0, RatingInGroup(*this, rating, OffensiveRule)) : rating;
}

int TSubUnit::DefensiveRating() const {
    int rating =
        std::min(MaxRating, GetModel().Defensive + (GetExperienceLevel() + 1) / 2 + DefensiveRnd) + GHQDefBonus;
    if (IsOutsideHomeArea()) rating += areaOutsideHomeDef;
    return GetGroup() ? std::max(0, RatingInGroup(*this, rating, DefensiveRule)) : rating;
}

int TSubUnit::GetRatingFor(int posture) const {
    return posture == Posture::Offensive ? OffensiveRating() : DefensiveRating();
}

int TSubUnit::GetLeaderRatingSum() const {
    return IsLeader() ? StrategicRating() + OffensiveRating() + DefensiveRating() : 0;
}

int TSubUnit::GetLeaderValue() const {
    const int ratings = StrategicRating() + OffensiveRating() + DefensiveRating();
    return Round(ratings * cbtLeaderBonus / 2.5 + 100) + cbtLeaderBonus * GetModel().CountBattleAbilities();
}

int TSubUnit::PoliticalValue() const {
    constexpr int PercentPerSeniorityGained = 5;
    const TModel& model = GetModel();
    const int base = std::max(0, model.POLValue + PoliticalMod);
    const int value = base + PercentOf(base, (model.Seniority - GetSeniority()) * PercentPerSeniorityGained);
    return GetFaction() ? std::max(0, WithPercentModifier(value, Modifier::LeaderPolitical)) : value;
}

int TSubUnit::GetCommand() const {
    const int byRank[MaxLeaderRank] = {ldrCommandMaximaRank1, ldrCommandMaximaRank2, ldrCommandMaximaRank3};
    const int rank = GetLeaderRank();
    return (rank > 0 ? byRank[rank - 1] : rank) +
           GetCicBonus(IsLandLeader() ? CicSlot::LandCommand : CicSlot::NavalCommand);
}

std::string TSubUnit::GetRankTitle() const {
    const TFaction* faction = GetFaction();
    if (Promotions == 0 || !faction || !IsLeader()) return GetModel().Title;
    const TFactionDef& def = faction->GetDef();
    const int rank = GetLeaderRank();
    if (!IsLandLeader()) return GetLocalString(Concat("strNavalRank", rank)); // a nation names those of its army only
    return rank == 1 ? def.LeaderRank1 : rank == 2 ? def.LeaderRank2 : def.LeaderRank3;
}

bool TSubUnit::CanBePromoted() const {
    const TModel& model = GetModel();
    if (rulGenericPromotions && model.GenPromotable > GetLeaderRank()) return true;
    return model.TechUpg != NoUID || model.TrainUpg != NoUID;
}

bool TSubUnit::IsPromotable() const {
    constexpr int TopSeniority = 2, SeniorityToGain = 4;
    if (!IsLeader() || PromoteFlag != 1 || GetLeaderRank() >= MaxLeaderRank || !CanBePromoted()) return false;
    const int seniority = GetSeniority();
    return seniority <= TopSeniority || GetModel().Seniority - SeniorityToGain >= seniority;
}

bool TSubUnit::Promote() {
    constexpr int SeniorityLostInNewRank = 4, ExperienceKeptPercent = 50;
    if (!IsLeader()) return false;

    const TModel& model = GetModel();
    if (const int upgrade = model.TechUpg != NoUID ? model.TechUpg : model.TrainUpg; upgrade != NoUID) {
        ChangeModelType(upgrade, RenameElement::Yes);
        SeniorityMod = 0;
    } else if (GetLeaderRank() < MaxLeaderRank) {
        ++Promotions;
        SeniorityMod = SeniorityLostInNewRank;
    } else {
        return false;
    }
    SetExperience(PercentOf(Experience, ExperienceKeptPercent));
    return true;
}

void TSubUnit::RandomizeLeader() {
    if (rulRandomGenerals == 0 || !IsLeader()) return;
    const int spread = rulRandomGenerals == 2 || rulRandomGenerals == 3 ? rulRandomGenerals : 1;
    auto draw = [&] { return Dice(2 * spread + 1) - spread - 1; };

    const TModel& model = GetModel();
    StrategicRnd = FitRandomOffset(model.Strategic, draw());
    OffensiveRnd = FitRandomOffset(model.Offensive, draw());
    DefensiveRnd = FitRandomOffset(model.Defensive, draw());
    PoliticalMod = Round(draw() * model.POLValue / 10.0);
    DeathChanceMod = Round(draw() * model.DeathChance / 10.0);
}

bool TSubUnit::LeaderIsPrevalent(const TSubUnit* other, int kind, HQRule rule) const {
    if (!other) {
        LogMsg({"TSubUnit.LeaderIsPrevalent", "While checking", UID, GetName(), "Other leader was found nil", "for",
                DescribeGroup(GetGroup())},
               ErrorWhenDebugging());
        return false;
    }
    if (!IsLeader() && !other->IsLeader())
        LogMsg({"TSubUnit.LeaderIsPrevalent", "this subunit", UID, GetName(), other->GetName(), "is not a leader in",
                DescribeGroup(GetGroup())},
               Error);
    if (!IsLeader() || !other->IsLeader()) return IsLeader();
    if (!CanCommandKind(kind) || !other->CanCommandKind(kind)) return CanCommandKind(kind);

    if (const int rank = GetLeaderRank(), otherRank = other->GetLeaderRank(); rank != otherRank)
        return rank > otherRank;
    if (rule == HQRule::Yes) {
        if (IsGHQCommander() != other->IsGHQCommander()) return IsGHQCommander();
        if (IsHQCommander() != other->IsHQCommander()) return IsHQCommander();
    }
    return GetSeniority() < other->GetSeniority();
}
