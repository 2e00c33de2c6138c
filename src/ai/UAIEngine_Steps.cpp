// What the computer does for a faction, in order.
#include "ai/UAIStep.h"
#include "factions/UFaction.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "world/map/UArea.h"

namespace {

using AI = TAIEngine;

template <class Method>
struct TRow {
    Method Run;
    const char* Dump = nullptr; ///< the agendas are dumped under this label afterwards
    int Progress = 0;           ///< reached afterwards, in percent
};
using TFactionRow = TRow<bool (AI::*)(TFaction&)>;
using TTheaterRow = TRow<bool (AI::*)(TFaction&, TArea&)>;

constexpr TFactionRow Policy[] = {
    {&AI::HandleFinancialsOptions},
    {&AI::HandleDraftingOptions},
    {&AI::HandlePoliticalOptions, nullptr, 15},
    {&AI::BuildReplacements},
    {&AI::HandleAdvancedFinances},
    {&AI::HandleAdvancedCommerce, nullptr, 16},
    {&AI::HandleAdvancedDiplomacy, nullptr, 17},
    {&AI::HandleAdvancedStructures, nullptr, 18},
    {&AI::HandleRegionsDecisions},
    {&AI::HandleEconomicalOptions},
    {&AI::BuildNewUnits},
};

constexpr TFactionRow Preparation[] = {
    {&AI::ManageFleetsComposition},
    {&AI::CallFleet},
    {&AI::LockFixedGroups, nullptr, 19},
    {&AI::SplitStaticUnits},
    {&AI::DefendPrizes},
    {&AI::TakeTownsNextDoor},
    {&AI::GarrisonBorders, nullptr, 20},
    {&AI::CalcPlannedLandingRegions, nullptr, 21},
    {&AI::EnableStagingRegions, nullptr, 22},
    {&AI::ProcessAgents, "_PCA_ end", 24},
};

constexpr TTheaterRow InEveryTheater[] = {
    {&AI::PrepStratRedeployment},
    {&AI::ExecStratRedeployment},
};

constexpr TTheaterRow InLandTheaters[] = {
    {&AI::PoolToGHQStack},
    {&AI::ManageGHQ, "_GHQ_ end"},
    {&AI::CombineUnitsHQ},
    {&AI::PrivilegedCombine},
    {&AI::DefendCapitalRegion},
    {&AI::ReconAndRaids},
    {&AI::SplitGroups, "_SPG_ end"},
    {&AI::CheckBesiegedGroups},
    {&AI::DetachDamagedUnits},
    {&AI::GarrisonObjectives},
    {&AI::RepairRailNetwork},
    {&AI::CheckBesieging},
    {&AI::EvacuateForce},
    {&AI::CheckSimpleLanding},
    {&AI::CheckLeaders},
    {&AI::MakeSuperiorGroup, "_MSG_ end"},
    {&AI::AmpibiousStaging},
    {&AI::AmphibiousLaunching},
    {&AI::AssignFleetsOperations},
    {&AI::BuildAssets},
    {&AI::SplitSupports},
    {&AI::CheckForLandResupply},
    {&AI::KeepPosition},
    {&AI::ReinforceFront},
    {&AI::ConcentrateStacks, "_CSS_ end"},
};

void RunRows(AI& engine, const auto& rows, TFaction& faction, auto&... theater) {
    for (const auto& row : rows) {
        (engine.*row.Run)(faction, theater...);
        if (row.Dump) AI::DumpAgendas(row.Dump, faction);
        if (row.Progress > 0) engine.SetProgress(row.Progress);
    }
}

std::vector<TArea*> ActiveLandTheaters(const AI::TPass& pass) {
    std::vector<TArea*> active;
    for (const auto& [area, prevalence] : pass.Theaters)
        if (area->IsKindZero() && (prevalence != 0 || area->AI.OwnLandPower != 0)) active.push_back(area);
    return active;
}

void PlanLandTheaters(AI& engine, TFaction& faction) {
    for (TArea* theater : ActiveLandTheaters(engine.Pass)) {
        AI::LogAI({" "});
        AI::LogAI({"*** Theaters algorithms", theater->UID, theater->Name, "***"});
        RunRows(engine, InLandTheaters, faction, *theater);
        AI::LogAI({" "});
        engine.AddProgress(std::max(1, RandomRound(50.0 / CountOf(engine.Pass.Theaters))), 75);
    }
    for (TArea* theater : ActiveLandTheaters(engine.Pass)) {
        AI::LogAI({" "});
        AI::LogAI({"*** Pre Iterations algorithms, Extended Theater", theater->UID, theater->Name, "***"});
        engine.DistantGarrison(faction, *theater);
        engine.AddProgress(1, 76);
        AI::LogAI({" "});
    }
    if (faction.Groups.IsEmpty()) return;
    faction.UpdateGroupNames();
    const AI::TPass& pass = engine.Pass;
    AI::LogAI({"All theaters prepared, AllOwnPowLand:", pass.AllOwnPowLand, "AllOppPowLand:", pass.AllOppPowLand,
               "AllOwnPowNav:", pass.AllOwnPowNav, "AllOppPowNav", pass.AllOppPowNav});
}

} // namespace

bool TAIEngine::RunSteps(TFaction& faction) {
    LogAI({"*** Faction-wide algorithms ***"});
    RunRows(*this, Policy, faction);
    if (Pass.Dormant) return true;

    RunRows(*this, Preparation, faction);
    for (const auto& theater : Pass.Theaters) RunRows(*this, InEveryTheater, faction, *theater.Area);
    DumpAgendas("_STR_ end", faction);
    PlanLandTheaters(*this, faction);

    SetProgress(77);
    if (!Pass.AtPeaceWithAll) AttackAndDefend(faction);
    SetProgress(95);
    for (const auto& theater : Pass.Theaters) {
        if (theater.Area->IsKindZero()) continue;
        if (theater.Area->AI.OwnNavalPower != 0) AssignFleetsOperations(faction, *theater.Area);
        CheckForLandResupply(faction, *theater.Area); // the garrisons of colonies, and who is held up on a river
    }
    for (const auto& theater : Pass.Theaters)
        if (theater.Area->IsKindZero()) CheckLocalOpportunities(faction, *theater.Area);
    CollectLeaders(faction);

    DumpAgendas("_Apply Agenda_ start", faction);
    SetProgress(97);
    return faction.Groups.IsEmpty() || ApplyAgenda(faction);
}

// --- The frame

bool TAIStep::IsOpen(const TAIEngine::TPass& pass, const TArea* theater) const {
    const bool needsEnemy = Needs == Gate::Enemy || Needs == Gate::TroopsAndEnemy;
    const bool needsTroops = Needs == Gate::Troops || Needs == Gate::TroopsAndEnemy;
    return !(needsEnemy && pass.AtPeaceWithAll) && !(needsTroops && theater->AI.OwnCoreLandPower == 0);
}

void TAIStep::LogEnd(const TStopwatch& stopwatch) const {
    if (End && WithTime == Timed::Yes)
        TAIEngine::LogAI({End, stopwatch.Milliseconds(), "ms"});
    else if (End)
        TAIEngine::LogAI({End});
}

void TAIStep::LogFailure(const TAIEngine::TPass& pass, const std::exception& failure) const {
    TAIEngine::LogAI({Concat("TAIEngine.", Name), "Exception caught:", failure.what(), "Faction",
                      pass.Faction ? pass.Faction->GetName() : ""},
                     Error);
}
