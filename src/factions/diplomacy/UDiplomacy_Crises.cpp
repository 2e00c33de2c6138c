// How a crisis between two nations comes about, and who has a say in it.
#include "factions/diplomacy/UDiplomacy.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploPoints.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"

#include <optional>

namespace {

constexpr const char* Operation = "TDiplomacy.GenerateNewCrisis";
constexpr std::string_view CrisisAttribute = "*CrisisMain*";

constexpr int CrisisTurns = 2;
/// The average of colonial points that both must have for an area to be worth a quarrel.
constexpr int MinInfluenceAtStake = 15;
constexpr int MaxPrestigeStaked = 500;
constexpr int MinIntensity = 5;

/// Values of faction attributes under which nations keep out of the world's quarrels.
constexpr int ClosedTrade = 2, NoProjection = 3;

struct TStake {
    int Kind, Value;
};

/// The colonial area of one of the faction's running contests, by chance.
const TColonialArea* DrawContestedArea(const TFaction& faction) {
    if (!RgnDecisionDefs.FindByAttribute(ContestStake)) return nullptr;
    return GameSim->Colonies->GetAreaOfRegion(
        faction.RandomRegionWithDecisionAttrib(ContestStake, TakenWhen::EarlierTurn));
}

bool IsFreeForCrisis(const TFaction& faction) {
    return faction.Territory.CapitalRegion && faction.GetTreatyAttribWithAny(CrisisAttribute).empty();
}

bool WouldQuarrel(const TFaction& initiator, const TFaction& target) {
    return initiator.Attributes.GetValue(FacAttrib::Trade) != ClosedTrade &&
           initiator.Attributes.GetValue(FacAttrib::Projection) != NoProjection &&
           target.Attributes.GetValue(FacAttrib::Trade) != ClosedTrade &&
           initiator.GetRelationship(target) < dipCrisisRelNo;
}

int RollCrisisChance(const TFaction& initiator, const TFaction& target) {
    const int relationship = initiator.GetRelationship(target);
    int chance = relationship < 0 ? RandomRound(-relationship * dipCrisisPercHRelNeg / 100.0) : 0;
    chance = std::max(chance, dipCrisisMinChance);
    if (target.GetKind() == FactionKind::Minor) chance = RandomRound(chance * dipCrisisTwMinors / 100.0);
    if (target.GetKind() == FactionKind::Unstable) chance = RandomRound(chance * dipCrisisTwDisorg / 100.0);
    return chance;
}

std::optional<TStake> DrawAnyStake(const TFaction& initiator, const TFaction& target) {
    if (const auto areas = initiator.GetContestedAreas(target, MinInfluenceAtStake); !areas.empty())
        return TStake{CrisisStake::Region, areas[Dice(CountOf(areas)) - 1]->CapitalUID};
    if (dipCrisisNumGeneric > 0 && Contains(initiator.GetNeighbourFactions(NeighbourReach::Wide), &target))
        return TStake{CrisisStake::Generic, Dice(dipCrisisNumGeneric)};
    return std::nullopt;
}

/// Nothing when the two do not come to a crisis.
std::optional<TStake> FindQuarrel(const TFaction& initiator, const TFaction& target, bool forced, int stakeRegionUID) {
    if (&initiator == &target || !IsFreeForCrisis(initiator) || !IsFreeForCrisis(target) ||
        initiator.IsAtWarWith(target))
        return std::nullopt;
    if (!forced && !WouldQuarrel(initiator, target)) return std::nullopt;

    const int chance = RollCrisisChance(initiator, target);
    const TColonialArea* contested = forced ? nullptr : DrawContestedArea(initiator);
    if (contested && contested->GetOwner() != &target) contested = nullptr;
    if (!forced && !contested && Dice(100) > chance) return std::nullopt;

    if (RegionDefs.IsRegion(stakeRegionUID)) return TStake{CrisisStake::Region, stakeRegionUID};
    if (contested) return TStake{CrisisStake::Region, contested->CapitalUID};
    return DrawAnyStake(initiator, target);
}

/// Takes victory points from both sides. What is played for has little to do with them: the world's attention counts.
void RaiseStakes(TDiploObject& crisis, TFaction& initiator, TFaction& target) {
    crisis.Staked = std::min(Round((initiator.GetVP() + target.GetVP()) / 20.0) / 2, MaxPrestigeStaked);
    for (TFaction* party : {&initiator, &target}) ChangeVPByDiplomacy(*party, -crisis.Staked);

    TCrisisValues values{.JustCause = -1};
    values.PrestigeStash = crisis.Staked + Dice(50);
    values.StartDominance = target.GetVP() < initiator.GetVP() ? 1 : target.GetVP() > 2 * initiator.GetVP() ? -1 : 0;
    values.Intensity = std::max(MinIntensity, Dice(50) - initiator.GetRelationship(target) / 5 + 10);
    crisis.SetCrisisValues(values);
}

void AnnounceCrisis(const TDiploObject& crisis) {
    const int stake = crisis.Stake, staked = crisis.Staked;
    const TFaction &initiator = *crisis.GetFromFaction(), &target = *crisis.GetToFaction();
    if (crisis.StakeKind == CrisisStake::Region) {
        initiator.Events->MakeCrisisPlanningRegionEvent(CrisisParty::Initiator, target.UID, stake, staked);
        target.Events->MakeCrisisPlanningRegionEvent(CrisisParty::Target, initiator.UID, stake, staked);
        TellThirdParties(initiator, target, News::QuarrelOverLand,
                         {initiator.GetName(), target.GetName(), RegionDefs.Get(stake)->Name}, stake);
    } else {
        initiator.Events->MakeCrisisPlanningStageEvent(CrisisParty::Initiator, target.UID, stake, staked);
        target.Events->MakeCrisisPlanningStageEvent(CrisisParty::Target, initiator.UID, stake, staked);
        TellThirdParties(initiator, target, News::QuarrelOverPrestige.Numbered(stake),
                         {initiator.GetName(), target.GetName()});
    }
}

/// The best friend of the side who may have a say: he is at peace with both, and has not been asked yet.
TFaction* FindFriend(const TFaction& side, const TDiploObject& crisis) {
    TFaction* best = nullptr;
    for (TFaction* nation : *GameSim->Factions) {
        if (nation->GetKind() > FactionKind::Minor || nation->IsRebelOrNeutral() || !nation->Territory.CapitalRegion ||
            nation->UID == crisis.FromFactionUID || nation->UID == crisis.ToFactionUID ||
            nation->IsAtWarWith(crisis.GetFromFaction()) || nation->IsAtWarWith(crisis.GetToFaction()) ||
            !nation->IsAllyOf(&side) || crisis.IsParticipant(*nation))
            continue;
        if (!best || nation->GetRelationship(side) > best->GetRelationship(side)) best = nation;
    }
    return best;
}

void InviteFriends(TDiploObject& crisis) {
    for (const TFaction* side : {crisis.GetFromFaction(), crisis.GetToFaction()}) {
        TFaction* third = FindFriend(*side, crisis);
        if (!third) continue;
        crisis.Participants += Concat(crisis.Participants.empty() ? "" : "&", third->GetTag());
        if (crisis.StakeKind == CrisisStake::Region)
            third->Events->MakeCrisisThirdPartyRegionEvent(crisis.FromFactionUID, crisis.ToFactionUID, crisis.Stake);
        else
            third->Events->MakeCrisisThirdPartyStageEvent(crisis.FromFactionUID, crisis.ToFactionUID, crisis.Stake);
    }
}

void BeginCrisis(TFaction& initiator, TFaction& target, const TDiplomacyDef& option, const TStake& stake) {
    TDiploObject& crisis = GameSim->DiploObjects->AddFromStruc(
        TDiploObjectStruc::Starting(initiator, target, option, DiploState::InEffect));
    crisis.EndTurn = crisis.StartTurn + CrisisTurns;
    crisis.StakeKind = stake.Kind;
    crisis.Stake = stake.Value;
    RaiseStakes(crisis, initiator, target);
    AnnounceCrisis(crisis);
    InviteFriends(crisis);
}

} // namespace

bool TDiplomacy::GenerateNewCrisis(TFaction* initiator, TFaction* target, int stakeRegionUID) {
    if (GameSim->IsTutorial || rulDiplomacyMode < DiplomacyMode::ByTreaties) return false;
    const TDiplomacyDef* option = DiplomacyDefs.GetByAttribute(CrisisAttribute);
    if (!option) {
        LogMsg({Operation, "Can't generate new crisis, the Diplomacy DB don't have the required crisis items."});
        return false;
    }
    const bool forced = initiator != nullptr;
    if (forced && !target) {
        LogMsg({Operation, "If the initiator is forced, the target must be too."}, Error);
        return false;
    }

    TRandomPntBag<TFaction> candidates;
    for (TFaction* faction :
         forced ? std::vector{initiator, target} : std::vector(GameSim->Factions->begin(), GameSim->Factions->end()))
        if (faction->GetKind() <= FactionKind::Minor && !GetCrisisInEffect(*faction)) candidates.Add(faction);

    bool begun = false;
    while (candidates.Count() >= 2) {
        TFaction* drawn = candidates.DrawOnce();
        if (drawn->GetKind() != FactionKind::Major) continue;
        if (!forced) {
            initiator = drawn;
            const TColonialArea* contested = DrawContestedArea(*drawn);
            target = contested ? contested->GetOwner() : candidates.DrawOnce();
            if (!target) continue;
        }
        if (const std::optional<TStake> stake = FindQuarrel(*initiator, *target, forced, stakeRegionUID)) {
            BeginCrisis(*initiator, *target, *option, *stake);
            begun = true;
        }
    }
    return begun;
}

TDiploObject* TDiplomacy::GetCrisisInEffect(const TFaction& faction) const {
    for (TDiploObject* crisis : faction.GetTreatyAttribWithAny(CrisisAttribute))
        if (crisis->State == DiploState::InEffect) return crisis;
    return nullptr;
}

TDiploObject* TDiplomacy::GetFinishedCrisis(const TFaction& faction, int turn) const {
    for (TDiploObject* crisis : faction.GetTreatyAttribWithAny(CrisisAttribute))
        if (crisis->State == DiploState::CrisisEnded && crisis->StartTurn + CrisisTurns == turn) return crisis;
    return nullptr;
}
