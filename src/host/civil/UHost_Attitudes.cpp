// The people's mood: militancy, contentment and the unrest that follows from it, education, faith and nationality.
#include "factions/colonies/UColonialModule.h"
#include "factions/economy/UEconomy.h"
#include "foundation/maths/URepeats.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/UMerchandise.h"
#include "world/regions/UPopularMood.h"

namespace {

/// Above this the militancy in the computer's regions falls by itself.
constexpr int MilitancyOfComputer = 15;
/// Where the contentment of regions outside the nation tends to.
constexpr int Indifference = 50;

bool IsNational(const TRegionCmn& region, const TFaction& faction) {
    return faction.GetNationalRegions().Contains(region.UID);
}

/// A run of six modifiers, each passed through `scale`.
template <class Scale>
TClassValues ByClass(const TFaction& faction, int firstModifier, Scale scale) {
    TClassValues values;
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        values[socialClass] = scale(faction.FM_GetFacModValue(firstModifier + socialClass));
    return values;
}

TClassValues ByClass(const TFaction& faction, int firstModifier) {
    return ByClass(faction, firstModifier, [](int value) { return value; });
}

/// The modifier of that kinship, which is in hundredths.
int RollByKinship(const TFaction& faction, int firstModifier, Kinship kinship) {
    return RandomRound(faction.FM_GetFacModValue(firstModifier + static_cast<int>(kinship)) / 100.0);
}

// --- Militancy

bool CalmsDown(const TRegionCmn& region, const TFaction& faction) {
    if (region.Militancy <= 0) return false;
    return GameSim->Regions->IsColonialRegion(region.UID) || (!IsNational(region, faction) && Dice(10) == 1) ||
           (region.Militancy > MilitancyOfComputer && faction.IsComputerPlayer());
}

void Police(TRegionCmn& region, const TFaction& faction) {
    const double police = GameSim->Regions->GetPoliceValue(region.UID, faction.UID) / 100.0;
    const double effect = faction.FM_GetFacModValue(Modifier::PoliceEffect) / 100.0;
    const int calmed = std::min(RandomRound(police * effect * (region.Militancy / 100.0 + 25)), region.Militancy);
    const int resented = std::min(
        RandomRound(double(calmed) * faction.FM_GetFacModValue(Modifier::PoliceDiscontent) / 100), region.Contentment);
    region.PopChanges.MilitancyByPolice = -calmed;
    region.PopChanges.ContentmentByPolice = -resented;
    region.SetMilitancy(region.Militancy - calmed);
    region.SetContentment(region.Contentment - resented);
}

void UpdateMilitancy(TRegionCmn& region, const TFaction& faction) {
    TPopChanges& changes = region.PopChanges;
    changes.Militancy = changes.MilitancyByPolice = changes.ContentmentByPolice = 0;
    if (twkMilitancyResetTo != -1) return region.SetMilitancy(twkMilitancyResetTo);
    if (CalmsDown(region, faction)) return region.SetMilitancy(region.Militancy - 1);

    const int before = region.Militancy;
    const auto byEducation = [&](int value) { return RandomRound(value * (region.Education + 50.0) / 100); };
    region.ChangeMilitancyByClass(ByClass(faction, Modifier::MilitancyByClass, byEducation), MoodScale::PerTenThousand);
    changes.Militancy = region.Militancy - before;
    if (faction.Regions->At(region.UID).IsMilitancyHigh()) Police(region, faction);
}

// --- Contentment

void UpdateContentment(TRegionCmn& region, const TFaction& faction) {
    TPopChanges& changes = region.PopChanges;
    changes.ContentmentByClass = changes.ContentmentByMilitancy = 0;
    changes.ContentmentByReligion = changes.ContentmentByEthnic = 0;
    auto add = [&](int points) { region.SetContentment(region.Contentment + points); };
    if (!IsNational(region, faction)) return add(Clamp(Indifference - region.Contentment, -1, 1));

    // The better off they are, the sooner people want more.
    if (faction.AILevel < PlayedBy::NormalAI && RollChance(region.Contentment)) add(-1);

    auto takeChange = [&, last = region.Contentment]() mutable {
        return region.Contentment - std::exchange(last, region.Contentment);
    };
    region.ChangeContentmentByClass(ByClass(faction, Modifier::ContentmentByClass), MoodScale::PerTenThousand);
    changes.ContentmentByClass = takeChange();

    const auto byMilitancy = [&](int value) { return -RandomRound(value / 100.0 * region.Militancy / 100); };
    region.ChangeContentmentByClass(ByClass(faction, Modifier::ContentmentByMilitancy, byMilitancy),
                                    MoodScale::Percent);
    changes.ContentmentByMilitancy = takeChange();

    const TRegion& view = faction.Regions->At(region.UID);
    add(RollByKinship(faction, Modifier::ContentmentByReligion, view.GetReligionRelation()));
    changes.ContentmentByReligion = takeChange();
    add(RollByKinship(faction, Modifier::ContentmentByEthnic, view.GetNationalityRelation()));
    changes.ContentmentByEthnic = takeChange();
}

// --- Unrest

bool IsHeldDown(const TRegionCmn& region, const TFaction& faction) {
    int police = GameSim->Regions->GetPoliceValue(region.UID, faction.UID);
    if (faction.Regions->At(region.UID).IsMilitancyHigh())
        police += PercentOf(police, faction.FM_GetFacModValue(Modifier::PoliceEffect));
    return police >= PopBhv_PolicePtForBhvMod;
}

/// The percentage of the region's share of the national stocks that the mob goes for.
int GetPlunderPercent(int behaviour) {
    switch (behaviour) {
    case Behaviour::LightRiot: return PopBhv_StockDestRiotLight;
    case Behaviour::SevereRiot: return PopBhv_StockDestRiotSevere;
    case Behaviour::LightRevolt: return PopBhv_StockDestRevoltLight;
    case Behaviour::SevereRevolt: return PopBhv_StockDestRevoltSevere;
    default: return 0;
    }
}

/// At most one unit of each merchandise is lost.
void Plunder(const TRegionCmn& region, TFaction& faction, int percent) {
    const int share =
        Round(double(faction.GetTradeableStockValue()) / std::max(1, faction.GetNationalRegions().Count()));
    const int damage = PercentOf(share, percent);
    TRandomBag goods;
    for (const auto& [uid, stock] : faction.GetResourcesList())
        if (const TMerchandise* def = Merchandises.TryGet(uid); def && def->CanTrade)
            goods.Add(uid, LargeBag::Yes, stock / 10.0);

    int destroyed = 0;
    for (int left = damage; left > 0 && destroyed < damage && !goods.IsEmpty(); ++destroyed) {
        const int uid = goods.DrawOnce();
        faction.ChangeResource(uid, -1);
        left -= GameSim->Economy->GetPrice(uid);
    }
    if (destroyed > 0) faction.Events->MakeStockpilePlunderedEvent(region.UID, destroyed);
}

void UpdateBehaviour(TRegionCmn& region, TFaction& faction) {
    // Land that has been taken would keep its last mood for ever.
    if (!IsNational(region, faction)) {
        region.PopBehaviour = Behaviour::Normal;
        return;
    }
    const std::span<const int> chances = GetMoodChances(region.Contentment);
    TRandomBag moods;
    for (int behaviour = Behaviour::Enthusiast; behaviour <= Behaviour::SevereRevolt; ++behaviour)
        moods.Add(behaviour, chances[behaviour - Behaviour::Enthusiast]);
    if (moods.IsEmpty()) return;

    int behaviour = moods.Draw();
    if (std::abs(region.PopBehaviour - behaviour) >= PopBhvRubberBandThres)
        behaviour += behaviour < region.PopBehaviour ? 1 : -1;
    if (behaviour > Behaviour::Demonstration && IsHeldDown(region, faction)) --behaviour;
    region.PopBehaviour = behaviour;
    if (const int percent = GetPlunderPercent(behaviour)) Plunder(region, faction, percent);
}

// --- Education and conversion

void UpdateEducation(TRegionCmn& region, const TFaction& faction) {
    if (!IsNational(region, faction)) return;
    const TClassValues ceilings = ByClass(faction, Modifier::EducationCeiling);
    double sum = 0;
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        sum += double(region.GetClassPerc(socialClass)) * ceilings[socialClass];
    const int ceiling = Round(sum / 100 / SocialClass::Count);

    const int before = region.Education;
    if (before > ceiling) {
        region.SetEducation(before - 1);
        region.PopChanges.Education = -1;
    } else {
        region.ChangeEducationByClass(ByClass(faction, Modifier::EducationByClass), MoodScale::PerTenThousand);
        region.PopChanges.Education = std::min(region.Education, ceiling) - before;
    }
}

/// Moves so many points of a region's shares to the nation's own group.
void Convert(int regionUID, int points, Kinship kinship, int own, decltype(&TRegionCmns::GetRandomEthnic) draw,
             decltype(&TRegionCmns::AddEthnicShare) add) {
    TRegionCmns& regions = *GameSim->Regions;
    for (int point = 0; point < Repeats(points); ++point) {
        const int drawn = (regions.*draw)(regionUID, TRegionCmns::ExceptTop{kinship == Kinship::Own});
        if (drawn < 0 || drawn == own) continue;
        (regions.*add)(regionUID, drawn, -1);
        (regions.*add)(regionUID, own, 1);
    }
}

void Assimilate(const TRegionCmn& region, const TFaction& faction) {
    if (!IsNational(region, faction)) return;
    const int religion = faction.GetCapitalReligion();
    const int nationality = faction.GetNationality();
    if (religion == NoUID || nationality == NoUID) return;
    const TRegion& view = faction.Regions->At(region.UID);

    const Kinship faith = view.GetReligionRelation();
    const int converts = RollByKinship(faction, Modifier::ReligiousConversion, faith);
    if (converts == 0) return;
    Convert(region.UID, converts, faith, religion, &TRegionCmns::GetRandomReligion, &TRegionCmns::AddReligionShare);

    const Kinship descent = view.GetNationalityRelation();
    Convert(region.UID, RollByKinship(faction, Modifier::EthnicAssimilation, descent), descent, nationality,
            &TRegionCmns::GetRandomEthnic, &TRegionCmns::AddEthnicShare);
}

/// The people's behaviour is drawn once in a longer period. Whether that happens before the next look at their mood.
bool IsBehaviourDrawnSoon() {
    const std::optional<int> turns = CountTurnsToNewMoods(GameSim->CurrentTurn + 1);
    return turns && *turns < stcPopMiliContFreq;
}

template <class Visit>
bool RegionPhase(std::string_view name, int period, std::string_view step, Visit visit) {
    if (!IsSocietyAlive(period) || !IsTurnOfPeriod(period)) return true;
    return Phase(name, [&] { ForEachControlledRegion(step, visit); });
}

} // namespace

bool THost::CheckPopMilitantism() {
    return RegionPhase("CheckPopMilitantism", stcPopMiliContFreq, "Militantism check, Region ", UpdateMilitancy);
}

bool THost::CheckPopContentment() {
    std::vector<std::pair<TFaction*, int>> before;
    for (TFaction* faction : *GameSim->Factions)
        before.emplace_back(faction, faction->GetAvgContentmentPerc(PopRegions::NationalOnly));
    if (!RegionPhase("CheckPopContentment", stcPopMiliContFreq, "Contentment check, Region ", UpdateContentment))
        return false;
    if (!IsBehaviourDrawnSoon()) return true; // there is time to please them
    for (const auto& [faction, last] : before)
        if (const int now = faction->GetAvgContentmentPerc(PopRegions::NationalOnly); now < last && MayProtest(now))
            faction->Events->AddMessage(News::ContentmentFalls, NoUID, {Concat(last), Concat(now)});
    return true;
}

bool THost::CheckPopContentmentEffects() {
    if (!IsSocietyAlive(stcPopDynamicFreq) || !IsTurnOfPeriod(stcPopDynamicFreq)) return true;
    return Phase("CheckPopContentmentEffects", [] {
        ForEachControlledRegion("Contentment Effect check, Region ", UpdateBehaviour);
        GameSim->Colonies->CheckTribalRevolts();
    });
}

bool THost::CheckPopEducation() {
    return RegionPhase("CheckPopEducation", stcPopDynamicFreq, "Education check, Region ", UpdateEducation);
}

bool THost::CheckPopEthnicsAndReligions() {
    return RegionPhase("CheckPopEthnicsAndReligions", stcPopDynamicFreq, "Religion check, Region ", Assimilate);
}
