// The people of a region: their classes, how these grow and shrink, and their mood.
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

#include <numeric>

namespace {

constexpr TClassValues OwnerWeights = {25, 0, 90, 90, 100, 90};

bool CountsByClass() {
    return rulSocialMode >= RuleMode::Advanced;
}

constexpr int MostDrawnSingly = 20'000;

/// What a huge change has beyond the people who are drawn one by one goes to the classes in proportion.
/// Gives the part that is left.
int SpreadExcess(TRegionCmn& record, int change, TClassSet classes) {
    const int rest = Clamp(change, -MostDrawnSingly, MostDrawnSingly);
    if (rest == change) return change;
    double people = 0, reached = 0;
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        if (classes[socialClass]) people += record.Pop[socialClass];

    int spread = 0;
    for (int socialClass = 0; socialClass < SocialClass::Count && people > 0; ++socialClass) {
        if (!classes[socialClass]) continue;
        reached += record.Pop[socialClass];
        const int share = Round((change - rest) * (reached / people)) - spread;
        record.SetPop(socialClass, ClampToInt(std::int64_t(record.Pop[socialClass]) + share));
        spread += share;
    }
    return rest;
}

int WeighByClass(const TRegionCmn& record, const TClassValues& changes, MoodScale scale) {
    double sum = 0;
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        sum += double(changes[socialClass]) * record.GetClassPerc(socialClass);
    return RandomRound(sum / static_cast<int>(scale));
}

void ChangeByShare(TRegionCmn& record, const TDoubleList& shares, int key, int contentment, int education,
                   int militancy) {
    if (!shares.HasKey(key)) return;
    const int share = shares.GetValue(key);
    auto changed = [&](int mood, int change) { return RandomRound(change / 100.0 * share / 100 + mood); };
    record.SetContentment(changed(record.Contentment, contentment));
    record.SetEducation(changed(record.Education, education));
    record.SetMilitancy(changed(record.Militancy, militancy));
}

} // namespace

int TRegionCmn::GetPopTotal() const {
    if (CountsByClass()) PopTotal = ClampToInt(std::accumulate(Pop.begin(), Pop.end(), std::int64_t()));
    return PopTotal;
}

void TRegionCmn::SetPopTotalRaw(int people) {
    PopTotal = std::max(0, people);
}

void TRegionCmn::ResetPopulation() {
    if (CountsByClass()) Pop = {};
    PopTotal = 0;
}

void TRegionCmn::SetPop(int socialClass, int people) {
    Pop.at(socialClass) = std::max(0, people);
}

int TRegionCmn::GetClassPerc(int socialClass) const {
    const int total = GetPopTotal();
    return total > 0 ? Round(Pop.at(socialClass) * 100.0 / total) : 0;
}

void TRegionCmn::SetMilitancy(int percent) {
    Militancy = Clamp(percent, 0, 100);
}

void TRegionCmn::SetContentment(int percent) {
    Contentment = Clamp(percent, 0, 100);
}

void TRegionCmn::SetEducation(int percent) {
    Education = Clamp(percent, 0, 100);
}

int TRegionCmn::GetOwnerWeight(int socialClass) {
    return OwnerWeights.at(socialClass);
}

int TRegionCmn::GetWeightedPopulation() const {
    double hundredths = 0;
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        hundredths += double(Pop[socialClass]) * OwnerWeights[socialClass];
    return Round(hundredths / 100);
}

int TRegionCmn::GetNonWeightedPopulation() const {
    return GetPopTotal() - GetWeightedPopulation();
}

bool TRegionCmn::ChangePop(int change, TClassSet classes) {
    if (change == 0) return true;
    if (GetPopTotal() == 0) return false;

    if (classes.count() == 1) {
        int socialClass = 0;
        while (!classes[socialClass]) ++socialClass;
        const std::int64_t people = std::int64_t(Pop[socialClass]) + change;
        SetPop(socialClass, ClampToInt(people));
        GetPopTotal();
        return people >= 0;
    }

    change = SpreadExcess(*this, change, classes);

    // One by one: in each round a class gains or loses one with the chance of its share.
    const int step = change > 0 ? 1 : -1;
    const std::int64_t rounds =
        Clamp<std::int64_t>(std::int64_t(GetPopTotal()) + 1, 10 * std::int64_t(change), 10 * MostDrawnSingly);
    for (std::int64_t round = 0; round < rounds && change != 0; ++round)
        for (int socialClass = 0; socialClass < SocialClass::Count && change != 0; ++socialClass) {
            if (!classes[socialClass] || Pop[socialClass] < -step) continue;
            if (const int roll = Dice(100); GetClassPerc(socialClass) >= roll) {
                SetPop(socialClass, ClampToInt(std::int64_t(Pop[socialClass]) + step));
                change -= step;
            }
        }
    GetPopTotal();
    return change == 0;
}

void TRegionCmn::ChangePopWithShares(int change, int ethnic, int religion) {
    ChangePop(change);
    const double base = double(change) + GetPopTotal();
    if (base <= 0) return;
    const int shift = RandomRound(change * 100.0 / base);
    if (religion != NoUID) Commons.AddReligionShare(UID, religion, shift);
    if (ethnic != NoUID) Commons.AddEthnicShare(UID, ethnic, shift);
}

void TRegionCmn::ChangeMilitancyByClass(const TClassValues& changes, MoodScale scale) {
    SetMilitancy(ClampToInt(std::int64_t{Militancy} + WeighByClass(*this, changes, scale)));
}

void TRegionCmn::ChangeContentmentByClass(const TClassValues& changes, MoodScale scale) {
    SetContentment(ClampToInt(std::int64_t{Contentment} + WeighByClass(*this, changes, scale)));
}

void TRegionCmn::ChangeEducationByClass(const TClassValues& changes, MoodScale scale) {
    SetEducation(ClampToInt(std::int64_t{Education} + WeighByClass(*this, changes, scale)));
}

void TRegionCmn::ChangeByEthnic(int ethnic, int contentment, int education, int militancy) {
    ChangeByShare(*this, Ethnics, ethnic, contentment, education, militancy);
}

void TRegionCmn::ChangeByReligion(int religion, int contentment, int education, int militancy) {
    ChangeByShare(*this, Religions, religion, contentment, education, militancy);
}

int TRegionCmn::GetClassNeeds(int socialClass) const {
    int needs = 0;
    for (const TStructure* structure : Structures) needs += structure->GetPopNeeds().at(socialClass);
    return needs;
}

int TRegionCmn::GetUpperMobilityCap(KeyRegion key) const {
    const double cityFactor = key == KeyRegion::Yes ? popSocMob_UpCapCityCoeff / 100.0 : 1;
    return PercentOf(GetMiddleNeeds(), popSocMob_MidToUpCoeff) +
           Round((Commons.GetCityLevel(UID) + popSocMob_UpCityLvlMod) * cityFactor) + Commons.GetHarborLevel(UID) +
           popSocMob_UpHarborLvlMod;
}
