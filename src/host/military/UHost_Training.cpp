// Before the turn's rules: the state that each nation starts from, and the drill and refit of troops at rest.
#include "host/military/UMilitaryPhase.h"

#include "ai/UAIEngine.h"
#include "foundation/texts/UConvert.h"
#include "host/UHost.h"
#include "host/civil/UReverses.h"

namespace {

/// The parameters of a training ability.
struct TDrill {
    explicit TDrill(const TAbiDef& def)
        : ExperiencePerLevel(def.Params[0]), TechChance(def.Params[1]), TrainChance(def.Params[2]),
          ExperienceKept(def.Params[3]), ForLeaders(def.Params[4] != 0), ForTroops(def.Params[5] != 0),
          MinExperience(def.Params[6]), MaxUpgrades(std::max(1, def.Params[7])) {}

    bool Suits(const TSubUnit& element) const {
        return element.GetUnit()->IsSupplied() && element.Refit != 1 && (element.IsLeader() ? ForLeaders : ForTroops) &&
               element.Experience >= MinExperience;
    }

    int ExperiencePerLevel, TechChance, TrainChance, ExperienceKept;
    bool ForLeaders, ForTroops;
    int MinExperience, MaxUpgrades;
};

RenameElement RenameUnlessChristened(const TSubUnit& element) {
    return element.GetName() == element.GetModel().Name ? RenameElement::Yes : RenameElement::No;
}

void ChangeModel(TSubUnit& element, int modelUID) {
    element.ChangeModelType(modelUID, RenameUnlessChristened(element));
}

void FinishUpgrade(TSubUnit& element, const TModel& before, const TGroup& group, int experienceKept) {
    element.SetExperience(MulDiv(element.Experience, experienceKept, 100));
    FactionOf(group).Events->MakeUnitUpgradedEvent(element.GetModel().Name, before.Name, group.StartSubSpace);
}

void UpgradeByDrill(const TGroup& group, const TDrill& drill) {
    if (drill.TechChance <= 0 && drill.TrainChance <= 0) return;
    int upgrades = 0;
    for (TSubUnit* element : group.RebuildElementList()) {
        if (!drill.Suits(*element)) continue;
        const TModel& model = element->GetModel();
        if (model.TechUpg != NoUID && RollChance(drill.TechChance))
            element->DoTechUpgradeUntilNotObsolete(RenameUnlessChristened(*element));
        else if (model.TrainUpg != NoUID && RollChance(drill.TrainChance))
            ChangeModel(*element, model.TrainUpg);
        else
            continue;
        FinishUpgrade(*element, model, group, drill.ExperienceKept);
        if (++upgrades >= drill.MaxUpgrades) return;
    }
}

/// Gives the experience that its drillmasters hand out.
int Drill(const TGroup& group) {
    // An upgrade rebuilds the abilities that the list points at.
    std::vector<TDrill> drills;
    int experience = 0;
    for (const TAbiSubU* ability : group.GetGroupAbilities(AbilityKind::Training))
        experience += drills.emplace_back(*ability->Def).ExperiencePerLevel * ability->Value;
    for (const TDrill& drill : drills) UpgradeByDrill(group, drill);
    return experience;
}

void LearnFromService(TSubUnit& element, const TGroup& group) {
    if (element.GetExperienceLevel() <= expAutoGainXPMaxLevel && RollChance(expAutoGainXPChance))
        element.AddExperience(1);
    const TModel& model = element.GetModel();
    const int level = element.GetExperienceLevel();
    if (model.TrainUpg == NoUID || level <= expMinLevelTrain || Dice(100) > level * expChancePerXPLevelTrain) return;
    ChangeModel(element, model.TrainUpg);
    FinishUpgrade(element, model, group, expXPLevelUpgRetainPerc);
}

// --- New equipment

bool MayRefit(const TGroup& group) {
    const TRegion& region = ViewOf(group);
    const bool human = !region.GetFaction().IsComputerPlayer();
    if (group.IsLand())
        return !(human && HardAttrition > 0 && !region.FindDepot()) && region.CanRecoverKind(ForceKind::Land);
    return !(group.IsNaval() && human && !region.IsPort() && group.Posture == Posture::Passive);
}

bool IsDueForRefit(const TSubUnit& element, const TFaction& faction) {
    const TModel& model = element.GetModel();
    return !element.IsLeader() && model.TechUpg != NoUID && faction.IsModelObsolete(model) &&
           faction.GetRemplNumber(model.NationTag, model.Family, ReplacementList::Current) > 0 &&
           element.Hits >= element.MaxHits() / 2 && element.GetEffectiveCohesion() >= element.MaxCohesion() / 2;
}

void Refit(TSubUnit& element, TUnit& unit, const TGroup& group) {
    const TModel& model = element.GetModel();
    const int wear = SafeStrToInt(model.TechUpgCost);
    element.SetHits(std::max(1, element.Hits - PercentOf(element.MaxHits(), wear)));
    element.SetCohesion(std::max(1, element.GetEffectiveCohesion() - PercentOf(element.MaxCohesion(), wear)));
    if (unit.GetKind() == ForceKind::Naval) {
        unit.SetElementsMarked(true);
        element.Upgraded = 1;
    }
    ChangeModel(element, model.TechUpg);
    FinishUpgrade(element, model, group,
                  Clamp(element.GetModifier(Modifier::UpgradeExperienceKept) + expXPLevelUpgRetainPerc, 0, 100));
}

void RefitObsolete(const TGroup& group) {
    if (!MayRefit(group)) return;
    const TFaction& faction = FactionOf(group);
    for (TUnit* unit : group.Units) {
        if (!unit->IsSupplied() || (unit->GetKind() == ForceKind::Naval && !faction.CanUpgradeUnit(*unit))) continue;
        for (TSubUnit* element : unit->Elements.Snapshot())
            if (IsDueForRefit(*element, faction)) Refit(*element, *unit, group);
    }
}

// --- Units that have outgrown their definition

void MendUpgradeChain(int TUnitDef::* next, const TUnitDef& def, std::string_view complaint) {
    if (def.*next >= NoUID) return;
    LogMsg({"THost.CheckTrainingAndUpgrades", complaint, def.UID, def.Name});
    UnitDefs.Edit(def.UID).*next = NoUID;
}

void FindFittingDefinition(TUnit& unit) {
    const TUnitDef& own = unit.GetUnitDef();
    MendUpgradeChain(&TUnitDef::TechAutoUpg, own, "Erroneous TechAutoUpg value for UnitDef");
    MendUpgradeChain(&TUnitDef::TrainAutoUpg, own, "Erroneous TrainAutoUpg value for UnitDef");
    if ((own.TechAutoUpg == NoUID && own.TrainAutoUpg == NoUID) || own.TechAutoUpg == own.UID ||
        own.TrainAutoUpg == own.UID)
        return;

    const std::vector<TElementQuota> present = unit.FillModelCounts();
    const auto mismatchOf = [&](const TUnitDef& def) {
        int mismatch = 0;
        for (const TElementQuota& quota : present)
            mismatch += def.HasModel(quota.Key) ? def.GetCountDifference(quota.Key, quota.Count) : quota.Count;
        return mismatch;
    };
    if (2 * mismatchOf(own) < unit.Count()) return;

    // One that fits no better than its own would leave veterans in a brigade whose arms they never had.
    const TUnitDef* best = &own;
    for (int TUnitDef::* next : {&TUnitDef::TechAutoUpg, &TUnitDef::TrainAutoUpg}) {
        TIntList met{own.UID};
        for (const TUnitDef* def = UnitDefs.TryGet(own.*next); def && met.AddUnique(def->UID);
             def = UnitDefs.TryGet(def->*next))
            if (mismatchOf(*def) < mismatchOf(*best)) best = def;
    }
    if (best == &own) return;
    unit.UnitType = best->UID;
    unit.ResetAllCaches();
}

void Train(TGroup& group) {
    const int experience = Drill(group);
    for (TSubUnit* element : group.RebuildElementList())
        if (!element->IsLeader() && element->GetUnit()->IsSupplied()) LearnFromService(*element, group);
    RefitObsolete(group);
    for (TUnit* unit : group.Units)
        if (unit->Count() > 0) FindFittingDefinition(*unit);
    if (experience != 0) group.AddExperience(experience, ElementsOf::Troops);
}

void NoteOpeningState(TFaction& faction) {
    faction.CalcCICAbilityMods();
    faction.Economy.TurnStartStocks = faction.GetResourcesList();
    faction.NoteWarState();
    if (!faction.IsTribal()) BookStocks(faction, Stat::StockAtStart, +1);
    NoteStanding(faction);
    // Who is only late comes back to his seat, and to his password.
    if (GameSim->Host->AIEngine->PlaysForGood(faction)) faction.Slots[Slot::GamePassword].clear();
}

} // namespace

bool THost::UpdatesBeforeGameLogic() {
    LogPhaseStart("UpdatesBeforeGameLogic");
    return QuietPhase("UpdatesBeforeGameLogic", [&] {
        for (TFaction* faction : *GameSim->Factions) NoteOpeningState(*faction);
        TraceData("UpdatesBeforeGameLogic");
    });
}

bool THost::CheckTrainingAndUpgrades() {
    if (GameSim->IsTutorial) return true;
    return Phase("CheckTrainingAndUpgrades", [] {
        for (int turn = 0; turn < NumTurnsInRow; ++turn)
            for (TFaction* faction : *GameSim->Factions) {
                faction->CalcCICAbilityMods();
                for (TGroup* group : faction->Groups.Snapshot())
                    if (!group->IsMoving()) Train(*group);
            }
    });
}
