// The careers of leaders: promotion, seniority, death and retirement, and the new men who fill the ranks.
#include "factions/military/USlights.h"
#include "forces/groups/ULostCommander.h"
#include "foundation/maths/URepeats.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "host/military/UMilitaryPhase.h"

namespace {

constexpr int MeritToSeniorityPercent = 40, MaxSeniorityChange = 5;
constexpr int DeathDie = 10000;
constexpr int NavalQuotaOffset = 10;

/// In the order of the groups.
TSubUnits LeadersOf(const TFaction& faction) {
    TSubUnits leaders;
    for (const TGroup* group : faction.Groups)
        for (TSubUnit* element : group->Elements())
            if (element->IsLeader()) leaders.push_back(element);
    return leaders;
}

// --- Promotion

TSubUnits TakePromotionRequests(const TFaction& faction) {
    const TSubUnits candidates = ListPromoted(faction);
    for (TGroup* group : faction.Groups) {
        if (!group->HasSpecOrder(SpecialOrder::PromoteLeader)) continue;
        // Who cannot be promoted after all does not go on asking.
        for (TUnit* unit : group->Units) unit->PromotionRequest = 0;
        group->SetSpecOrder(SpecialOrder::PromoteLeader, false);
    }
    return candidates;
}

void AngerRival(TFaction& faction, const TSubUnit& candidate, const TSubUnits& candidates) {
    TSubUnit* rival = FindAngeredByPromotion(candidate, candidates);
    if (!rival) return;
    const TCosts price = GetPriceOfPromotionBefore(*rival);
    faction.Events->MakePOLCostLowerSenNewRankEvent(rival->GetName(), candidate.GetName(), candidate.GetRankTitle(),
                                                    candidate.GetRegionUID(), price.VP, price.Morale);
    ChangeStanding(faction, -price.VP, Stat::VPLeaderPromotions, -price.Morale, Stat::MoraleLeaderPromotions);
    rival->SeniorityMod += Dice(SeniorityMargin);
    THost::Log({"CheckLeaderPromotion", rival->GetName(), "is angered by", candidate.GetName(), "promotion."});
}

bool Promote(TFaction& faction, TSubUnit& leader) {
    if (!leader.Promote()) return false;
    if (TGroup* group = leader.GetGroup()) group->Update(UpdateLevel::Full); // his rank may give him the command
    faction.Events->MakeLeaderPromotedEvent(leader.GetName(), leader.GetRankTitle(), leader.GetRegionUID());
    return true;
}

void CarryOutPromotions(TFaction& faction) {
    const TSubUnits candidates = TakePromotionRequests(faction);
    for (const TSubUnit* candidate : candidates) AngerRival(faction, *candidate, candidates);
    for (TSubUnit* candidate : candidates)
        if (Promote(faction, *candidate))
            THost::Log({"CheckLeaderPromotion", candidate->GetName(), "has been promoted"});

    // Old merit fades.
    if (TurnInYear(GameSim->CurrentTurn) != 0) return;
    for (TSubUnit* leader : LeadersOf(faction))
        if (leader->IsPromotable() && leader->GetSeniority() < leader->GetModel().Seniority) ++leader->SeniorityMod;
}

// --- Seniority

void RewardMerit(TFaction& faction, TSubUnit& leader) {
    const int merit = std::exchange(leader.Turn.MeritPoints, 0);
    const int change =
        Clamp(-RandomRound(merit * MeritToSeniorityPercent / 100.0), -MaxSeniorityChange, MaxSeniorityChange);
    const int before = leader.GetSeniority();
    leader.SeniorityMod += change;
    const int now = leader.GetSeniority();
    if (now == before) return;

    THost::Log({"CheckSeniority", leader.GetName(), "seniority will change by", change, "(negative is good)."});
    THost::Log({"CheckSeniority", leader.GetName(), "seniority is now at", now});
    if (now < before && leader.IsPromotable())
        faction.Events->MakeLeaderPromotionEvent(leader, leader.GetRegionUID());
    else
        faction.Events->MakeLeaderSeniorityEvent(now < before ? MessageTrend::Gain : MessageTrend::Loss,
                                                 leader.GetName(), now, leader.GetRegionUID());
}

// --- Death and retirement

bool LeavesService(const TSubUnit& leader, TFaction& faction) {
    const std::string& lastDay = leader.GetModel().DateOut;
    if (!leader.IsLeader() || leader.Hits <= 0 || lastDay == NullText) return false;
    const int chance = leader.GetDeathChance();
    const bool dies = chance >= Dice(DeathDie);
    if (!dies && DateToTurn(lastDay) >= GameSim->CurrentTurn) return false;

    const std::string_view key = dies ? "strDeathBySickness" : "strDeathByRetreat";
    THost::Log({Concat(key, "_"), leader.GetName(), dies ? "is dead. DeathChance was" : "has retired. DeathChance was",
                chance});
    TGameEvent* message = faction.Events->MakeScriptEventMessage(
        {.Title = GetLocalString(key), .RegionUID = leader.GetRegionUID(), .Args = {leader.GetName()}});
    if (const TGroup* group = leader.GetGroup()) TellOfLostCommander(message, *group, leader);
    return true;
}

/// His troops stay behind.
void PartFromTroops(TUnit& unit) {
    if (!unit.CanSplitCombined()) {
        unit.SliceToElements(SliceOff::AllElements);
        return;
    }
    while (unit.CanSplitCombined() && unit.HasLeader() && unit.SplitCombined()) {
    }
}

void RetireLeaders(TGroup& group) {
    TFaction& faction = FactionOf(group);
    for (int scansLeft = group.Count(); scansLeft > 0; --scansLeft) {
        TSubUnit* leaver = nullptr;
        for (TSubUnit* element : group.Elements())
            if (!leaver && LeavesService(*element, faction)) leaver = element;
        if (!leaver) return;
        leaver->SetHits(0);
        if (TUnit& unit = *leaver->GetUnit(); unit.Count() > 1) PartFromTroops(unit);
        GameSim->Regions->Update(group.StartSubSpace);
    }
}

void ClearAwayTheDead(TGroup& group) {
    const int elementsBefore = group.GetSubUnitCount();
    for (TUnit* unit : LastToFirst(group.Units)) {
        // Noted while he is still there: he must not come back as a new man.
        if (const TSubUnit* leader = unit->GetLeader(); leader && leader->IsDestroyed())
            FactionOf(group).NoteModelSeen(*unit);
        if (unit->RemoveDestroyedElements(UpdateGroup::No) == DamageResult::Survives) continue;
        FactionOf(group).NoteModelSeen(*unit);
        if (unit->GetParentGroup() == &group) group.RemoveUnit(*unit);
    }
    if (RemoveIfEmpty(group) || group.GetSubUnitCount() == elementsBefore) return;
    group.Update(UpdateLevel::Full);
    GameSim->Regions->Update(group.StartSubSpace);
}

// --- New leaders

/// The leaders of one arm of a faction.
class TOfficerCorps {
public:
    TOfficerCorps(TFaction& faction, int kind) : Faction(faction), Kind(kind) {
        for (const TGroup* group : LastToFirst(faction.Groups))
            for (const TUnit* unit : LastToFirst(group->Units))
                if (TSubUnit* leader = unit->GetLeader(); leader && Serves(leader->GetModel()))
                    Leaders.push_back(leader);
    }

    void FillRanks() {
        for (int rank = TSubUnit::MaxLeaderRank; rank >= 1; --rank) {
            TRegion* capital =
                Vacancies(rank) > 0 ? Faction.GetCapitalRegion(NeedCity::Yes, NotContested::Yes) : nullptr;
            if (!capital) continue;
            if (rank == TSubUnit::MaxLeaderRank)
                for (int missing = Repeats(Vacancies(rank)); missing > 0; --missing) PromoteMostSenior(rank - 1);
            TRandomBag candidates = FindCandidates(rank);
            while (!candidates.IsEmpty() && Vacancies(rank) > 0) Appoint(candidates.DrawOnce(), *capital);
        }
    }

private:
    bool Serves(const TModel& model) const { return Kind == ForceKind::Land ? model.LandLeader : model.NavalLeader; }

    int Vacancies(int rank) const {
        const int quota =
            Faction.Military.LeadersPool.GetValue(Kind == ForceKind::Land ? rank : rank + NavalQuotaOffset);
        return quota - CountWhere(Leaders, [&](TSubUnit* leader) { return leader->GetLeaderRank() == rank; });
    }

    void PromoteMostSenior(int rank) {
        TSubUnit* best = nullptr;
        for (TSubUnit* leader : Leaders)
            if (leader->GetLeaderRank() == rank && leader->CanBePromoted() &&
                (!best || leader->GetSeniority() < best->GetSeniority()))
                best = leader;
        if (best && Promote(Faction, *best)) THost::Log({best->GetName(), "has been promoted to fill the rank"});
    }

    static bool IsOfAge(const TModel& model) {
        constexpr std::size_t FullDate = std::string_view("YYYY/MM/DD").size();
        return model.DateIn.size() == FullDate && model.DateOut.size() == FullDate &&
               DateToTurn(model.DateIn) <= GameSim->CurrentTurn && GameSim->CurrentTurn <= DateToTurn(model.DateOut);
    }

    /// One man has a model for each of his ranks; the last stands for him.
    bool IsNew(const TModel& model) const {
        const TModel& man = Models.GetLastTechModel(model);
        return !Faction.Military.ModelsSeen.HasKey(man.UID) && !AnyWhere(Leaders, [&](TSubUnit* leader) {
            return &Models.GetLastTechModel(leader->GetModel()) == &man;
        });
    }

    TRandomBag FindCandidates(int rank) const {
        TRandomBag candidates;
        for (const TUnitDef* def : UnitDefs) {
            const TModel* model =
                def->Models.empty() || (sysErroneousZero && def->UID == 0) ? nullptr : def->GetFirstModel();
            if (!model || model->LeaderRank != rank || !Serves(*model)) continue;
            const bool available =
                Faction.Military.ProvidedLeaders.Contains(def->UID) || ContainsStr(model->NationTag, Faction.GetTag());
            if (available && IsOfAge(*model) && IsNew(*model))
                candidates.Add(def->UID, std::max(1, 100 - model->Seniority));
        }
        return candidates;
    }

    void Appoint(int unitDefUID, TRegion& capital) {
        TGroup& group = RaiseGroup(capital, Kind);
        TUnit& unit = RaiseUnit(group, unitDefUID);
        TSubUnit& leader = *unit.GetSubUnit(0);
        unit.SetName(leader.GetName());
        group.SetName(unit.GetName());
        Leaders.push_back(&leader);
        THost::Log({capital.Name, Faction.GetName(), leader.GetName()});
        Faction.Events->MakeScriptEventMessage(
            {.Title = Concat(GetLocalString("strAutomatedLeaderEntry"), " ", leader.GetModel().Name, "."),
             .Body = unit.GetName(),
             .RegionUID = capital.UID});
    }

    TFaction& Faction;
    const int Kind;
    TSubUnits Leaders;
};

} // namespace

bool THost::CheckLeaderPromotion() {
    return Phase("CheckLeaderPromotion", [] {
        for (int turn = 0; turn < NumTurnsInRow; ++turn)
            for (TFaction* faction : *GameSim->Factions) CarryOutPromotions(*faction);
    });
}

bool THost::CheckSeniority() {
    return Phase("CheckSeniority", [] {
        for (TFaction* faction : *GameSim->Factions)
            for (TSubUnit* leader : LeadersOf(*faction)) RewardMerit(*faction, *leader);
    });
}

bool THost::CheckMortality() {
    if (!ldrDeathBySickness) {
        Log({"CheckMortality Disabled"});
        return true;
    }
    return Phase("CheckMortality", [] {
        for (TFaction* faction : *GameSim->Factions) {
            for (TGroup* group : faction->Groups.Snapshot()) RetireLeaders(*group);
            ForEachGroupOf(faction->Groups, ClearAwayTheDead);
            for (int kind : {ForceKind::Land, ForceKind::Naval}) TOfficerCorps(*faction, kind).FillRanks();
        }
    });
}
