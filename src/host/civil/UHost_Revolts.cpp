// Revolts break out, grow and are decided; tribes call up their warriors.
#include "factions/colonies/UAdvRevolts.h"
#include "factions/colonies/UColonialModule.h"
#include "host/civil/UPeoplePhase.h"

namespace {

constexpr int ContentmentToJoin = 50;
/// A tribe recruits in a smaller region as in one of so many people.
constexpr int PeoplePerRecruitChance = 1000;

// --- Running revolts

/// For the rebels, and for their opponents.
struct TOutcomeNews {
    const TNewsKind &OfOurs, &OfOthers;
};

TOutcomeNews FindNewsOfOutcome(bool colonial, bool won) {
    if (colonial && won) return {News::OurColonialRevoltWon, News::ColonialRevoltWon};
    if (colonial) return {News::OurColonialRevoltLost, News::ColonialRevoltLost};
    if (won) return {News::OurNationalRevoltWon, News::NationalRevoltWon};
    return {News::OurNationalRevoltLost, News::NationalRevoltLost};
}

void AnnounceOutcome(TFaction& rebels, const std::vector<TFaction*>& opponents, int regionUID, bool won) {
    const auto [ofOurs, ofOthers] = FindNewsOfOutcome(GameSim->Regions->IsColonialRegion(regionUID), won);
    const std::string& place = GameSim->Regions->GetItem(regionUID).Name;

    rebels.Events->AddMessage(ofOurs, regionUID, {place});
    for (const TFaction* opponent : opponents)
        opponent->Events->AddMessage(ofOthers, regionUID, {rebels.GetNameField5(), place, opponent->GetNameField5()});
}

/// Those who have risen over a decision of this turn have not fought yet.
bool IsToBeJudged(const TAdvRevolts& revolt) {
    return revolt.Underway && revolt.StartTurn != GameSim->CurrentTurn;
}

void JudgeRevolt(TFaction& rebels) {
    TAdvRevolts& revolt = *rebels.Diplomacy.Revolts;
    const TRegion* capital = rebels.Territory.CapitalRegion;
    const bool listed = !revolt.Locations.IsEmpty();
    const TDoubleList regions = listed || !capital
                                    ? revolt.Locations
                                    : rebels.GetRegionsInRevoltReach(capital->UID, popAdvRevoltMaxDistanceHeur);
    if (regions.IsEmpty()) return;

    int held = 0;
    std::vector<TFaction*> opponents;
    for (const auto& [regionUID, weight] : regions) {
        TFaction* owner = GameSim->Regions->GetOwner(regionUID);
        if (!owner) continue;
        held += owner->IsAllyOf(rebels);
        if (owner != &rebels && !Contains(opponents, owner)) opponents.push_back(owner);
    }
    const double percentHeld = held * 100.0 / regions.Count();
    const TFaction* capitalOwner = capital ? capital->GetCmn().Owner : nullptr;
    const bool won = capitalOwner && capitalOwner->IsAllyOf(rebels) && percentHeld >= revolt.WinPerc;
    if (!won && percentHeld > revolt.LosePerc) return;

    revolt.Underway = false;
    const int namedRegion = listed ? regions.KeyAt(0) : capital->UID;
    if (!won)
        ForEachGroupOf(rebels.Groups, [&](TGroup& group) { rebels.KillGroup(group, KillWhen::Always); });
    else if (capitalOwner != &rebels)
        GameSim->Regions->TransfertStruc(rebels, capital->UID, {});
    AnnounceOutcome(rebels, opponents, namedRegion, won);
}

void ReinforceRevolt(TFaction& rebels) {
    TAdvRevolts& revolt = *rebels.Diplomacy.Revolts;
    if (!revolt.Underway || revolt.Regenerated >= revolt.MaxRegen || !RollChance(popAdvRevoltReinforcePerc)) return;
    const int hits = std::min(revolt.RegenAmount, revolt.MaxRegen - revolt.Regenerated);
    revolt.Regenerated += hits;
    revolt.Strength += hits;
    rebels.TriggerAdvRevolt(revolt, NoUID, RevoltType::Regeneration);
}

// --- New revolts

void RollForRevolt(const TRegionCmn& region) {
    TFaction* natives = GameSim->Colonies->GetRevoltCandidate(region.UID);
    int risk = GameSim->Colonies->GetRevoltRisk(region.UID);
    if (!natives || risk <= 0) return;
    TAdvRevolts& revolt = *natives->Diplomacy.Revolts;
    if (revolt.Underway) risk = PercentOf(risk, popAdvRevoltCoeffActive);
    if (Dice(10000) > risk) return;

    TFaction* rebels = GameSim->Factions->GetRebelFaction();
    if (region.Owner == natives) {
        if (!rebels) return;
        rebels->TriggerAdvRevolt(revolt, region.UID, RevoltType::Tertiary);
        return THost::Log(
            {"A tertiary revolt occurs in", region.UID, region.Name, "from", natives->UID, natives->GetName()});
    }
    TFaction& rising = !rebels || natives->IsAtWarWith(region.Owner) ? *natives : *rebels;
    const bool primary = !revolt.Underway;
    rising.TriggerAdvRevolt(revolt, region.UID, primary ? RevoltType::Primary : RevoltType::Secondary);
    THost::Log({primary ? "A primary revolt occurs in" : "A secondary revolt occurs in", region.UID, region.Name,
                "from", rising.UID, rising.GetName()});
}

/// Of the two factions with most control there, the first that owns land next to the region.
TFaction* FindNationToJoin(const TRegionCmn& region, const TFaction& rebels) {
    const TRegionCmns& regions = *GameSim->Regions;
    for (TFaction* nation :
         {regions.GetDominantHostileFaction(region.UID), regions.GetSecondControlFaction(region.UID)})
        if (nation && nation != &rebels)
            for (int neighbour : RegionDefs.GetAdjLandRegionsList(region.UID))
                if (regions.GetOwner(neighbour) == nation) return nation;
    return nullptr;
}

void RollForJoining(TRegionCmn& region, TFaction& rebels) {
    if (region.Owner != &rebels || GameSim->Regions->IsColonialRegion(region.UID) ||
        region.Contentment < ContentmentToJoin || !RollChance(popRebelsJoinChance))
        return;
    TFaction* nation = FindNationToJoin(region, rebels);
    if (!nation) return;

    TRegion& theirs = rebels.Regions->At(region.UID);
    TRegion& ours = nation->Regions->At(region.UID);
    ours.SetControl(ours.Control + theirs.Control);
    ours.SetLoyalty(ours.GetLoyalty() + theirs.GetLoyalty());
    theirs.SetControl(0);
    theirs.SetLoyalty(0);
    ForEachGroupOf(theirs.Groups, [&](TGroup& group) { rebels.KillGroup(group, KillWhen::Always); });
    GameSim->Regions->TransfertStruc(*nation, region.UID, {.FromFaction = rebels.UID});
    region.Update(Refresh::Structures);
    TGameEvents::AddMessageToAll(News::RebelsJoinNation, region.UID, {region.Name, nation->GetNameField5()});
}

void RecruitWarriors(const TRegionCmn& region) {
    TFaction* tribe = region.Owner;
    if (!tribe || !tribe->IsTribal()) return;
    TAdvRevolts& revolt = *tribe->Diplomacy.Revolts;
    if (revolt.RegenAmount == 0 || revolt.Underway) return;
    const double loyalty = tribe->Regions->At(region.UID).GetLoyalty() / 100.0;
    const int people = std::max(PeoplePerRecruitChance, region.GetPopTotal());
    if (!RollChance(RandomRound(loyalty * people / PeoplePerRecruitChance * popTribalRecBaseChance))) return;
    tribe->TriggerAdvRevolt(revolt, region.UID, RevoltType::TribalRecruitment);
    THost::Log({"A tribal recruitment occurs in", region.UID, region.Name, "for", tribe->UID, tribe->GetName()});
}

} // namespace

bool THost::CheckAdvancedRevolts() {
    return Phase("CheckAdvancedRevolts", [] {
        GameSim->Colonies->CheckTribalRevolts();
        for (TFaction* faction : SnapshotOf(*GameSim->Factions))
            if (IsToBeJudged(*faction->Diplomacy.Revolts)) JudgeRevolt(*faction);
        for (const TRegionCmn* region : *GameSim->Regions) RollForRevolt(*region);
        for (TFaction* faction : *GameSim->Factions) ReinforceRevolt(*faction);
        if (TFaction* rebels = GameSim->Factions->GetRebelFaction())
            for (TRegionCmn* region : *GameSim->Regions) RollForJoining(*region, *rebels);
    });
}

bool THost::CheckTribalReinforcements() {
    if (!IsTurnOfPeriod(popTribalRecFreq)) return true;
    return Phase("CheckTribalReinforcements", [] { ForEachLandRegion("Region ", RecruitWarriors); });
}
