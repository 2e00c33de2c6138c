// What becomes of a leader whose troops are gone: he is killed, captured, or brought to a friendly city.
#include "factions/messages/UNews.h"
#include "forces/UForceRules.h"
#include "forces/groups/ULostCommander.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"

namespace {

/// A chance of 0 rolls no die.
bool Befalls(int percent) {
    return percent > 0 && Dice(100) <= percent;
}

bool IsKilled(const TUnit& unit, const TGroup& group) {
    if (Befalls(cbtLdrRecovPreKillSiege) && group.IsBesieged()) return true;
    if (Befalls(cbtLdrRecovPreKillWater) && RegionDefs.IsNavigableWater(group.StartSubSpace, group.GetWeather()))
        return true;
    return unit.GetLeaderRecoveryChance() < Dice(100);
}

void ReviveElements(const TUnit& unit) {
    for (TSubUnit* element : unit.Elements) element->SetHits(std::max(1, element->Hits));
}

TGroup& CreateGroupFor(const TUnit& unit, TFaction& faction, int regionUID) {
    return Need(faction.CreateGroup(faction.Regions->At(regionUID), NewUID, Posture::Defensive, Shelter::No, 0,
                                    unit.GetKind(), unit.GetDisplayName()),
                "new group");
}

/// True when an enemy in the region has taken him.
bool TryCapture(TUnit& unit) {
    const TGroup* enemy = GameSim->Regions->DrawGroupInRegion(unit.FactionUID, unit.StartSubSpace, unit.GetKind());
    if (!unit.HasLeader() || !enemy || !Befalls(cbtLdrPrisonerPerc)) return false;
    TFaction& captor = Need(enemy->GetFaction(), "captor");
    const std::string leader = unit.GetLeader()->GetName();
    if (captor.Military.PrisonersRegion <= 0 || !unit.TakePrisoner(captor, captor.Military.PrisonersRegion))
        return false;
    TGameEvents::AddMessageToAll(News::LeaderTakenPrisoner, enemy->StartSubSpace,
                                 {enemy->GetStartRegionName(), leader, captor.GetName()});
    return true;
}

} // namespace

DamageResult TUnit::ResolveLeaderFate() {
    const DamageResult result = RemoveDestroyedElements(UpdateGroup::Yes);
    if (result != DamageResult::OnlyLeadersLeft) return result;

    return Guarded("TUnit.ResolveLeaderFate", DamageResult::Destroyed, [&] {
        TGroup& group = Need(pParentGroup, "group");
        const int here[] = {StartSubSpace};
        TRegion* refuge = IsKilled(*this, group) ? nullptr : GetRegionForInstantRedeploy(here);
        if (TryCapture(*this) || (refuge && Evacuate(refuge))) return DamageResult::OnlyLeadersLeft;

        TellOfLostCommander(
            Need(GetFaction(), "faction").Events->MakeLeaderLostEvent(GetLeader()->GetName(), StartSubSpace), group,
            *GetLeader());
        group.CalcCommander();
        group.CollectBattleAbilities();
        return DamageResult::Destroyed;
    });
}

int TUnit::GetLeaderRecoveryChance() const {
    const TSubUnit* leader = Elements.TryGet(0);
    if (!leader || !leader->IsLeader()) return 0;
    if (leader->GetCombatDeathChance() <= 0) return 100;

    const int byRank[] = {cbtLdrRecovBaseRank1Perc, cbtLdrRecovBaseRank2Perc, cbtLdrRecovBaseRank3Perc};
    const int rank = leader->GetLeaderRank();
    const bool headsTheArmy = rank == TSubUnit::MaxLeaderRank && leader->GetSeniority() == 1;
    return std::min(byRank[rank - 1] + (headsTheArmy ? cbtLdrRecovHRAOBonusPerc : 0), cbtLdrRecovMaximalPerc);
}

TRegion* TUnit::GetRegionForInstantRedeploy(std::span<const int> excludedRegions) const {
    if (!pParentGroup) return nullptr;
    return Guarded({"TBattleEngine.GetRegionForInstantRedeploy", Critical}, nullptr, [&]() -> TRegion* {
        const TFaction& faction = Need(GetFaction(), "faction");
        TRandomPntBag<TRegion> refuges;
        auto searchWithin = [&](int distance, OnlyVPHeld held) {
            const std::vector<int> near = RegionDefs.GetRegionsList(pParentGroup->StartSubSpace, distance);
            for (int uid : GameSim->Regions->GetFriendlyCitiesInRegionList(near, held, FactionUID)) {
                TRegion& region = faction.Regions->At(uid);
                if (!Contains(excludedRegions, uid) && !region.Contested &&
                    pParentGroup->GetMoveCost(uid, uid, WithCrossing::No) < Impassable)
                    refuges.Add(&region);
            }
        };
        searchWithin(cbtLdrShortRedeployDist, OnlyVPHeld::No);
        if (refuges.IsEmpty()) searchWithin(cbtLdrLongRedeployDist, OnlyVPHeld::Yes);
        // A capital that has fallen shelters nobody.
        return refuges.IsEmpty() ? faction.GetCapitalRegion(NeedCity::Yes) : refuges.Draw();
    });
}

bool TUnit::Evacuate(TRegion* region) {
    if (!region) {
        LogMsg({"TUnit.Evacuate", "no region defined when evacuating unit", GetDisplayName()}, Error);
        return false;
    }
    return Guarded("TUnit.Evacuate", false, [&] {
        TFaction& faction = Need(GetFaction(), "faction");
        TGroup& group = CreateGroupFor(*this, faction, region->UID);
        ReviveElements(*this);
        group.AddUnit(*this, UpdateLevel::Full);
        group.UpdateName();
        if (const TSubUnit* leader = GetLeader()) {
            faction.Events->MakeLeaderRecoverEvent(leader->GetName(), region->UID);
            Fixed = Dice(cbtLdrLockedByWoundDice);
        }
        return true;
    });
}

bool TUnit::TakePrisoner(TFaction& captor, int regionUID) {
    return Guarded("TUnit.TakePrisoner", false, [&] {
        TGroup& prison =
            CreateGroupFor(*this, cbtLrdPrisonerFacChange ? captor : Need(GetFaction(), "faction"), regionUID);
        ReviveElements(*this);
        for (TSubUnit* element : Elements) element->CapturedFromFactionUID = FactionUID;
        if (cbtLrdPrisonerFacChange) {
            prison.BorrowUnit(*this, FreeEmpty::No, TakeOver::Yes);
        } else {
            prison.AddUnit(*this, UpdateLevel::Full);
            prison.SetUnitsFixed(FixedForGood);
        }
        prison.UpdateName();
        return true;
    });
}
