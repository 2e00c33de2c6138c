// What one exchange of a day's battle costs must hardly grow with the size of the battle.
#include "SampleWar.h"
#include "combat/UBattleEngine.h"
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <benchmark/benchmark.h>
#include <chrono>

namespace {

constexpr int SmallSide = 40, LargeSide = 400; ///< elements
constexpr double MostGrowth = 12;
constexpr int ElementsPerBrigade = 4;

/// One army in place of all that the nation had.
void Deploy(TFaction& nation, int region, int posture, std::string_view brigade, int elements) {
    for (TGroup* group : nation.Groups.Snapshot()) nation.KillGroup(*group, KillWhen::Always);
    nation.Events->Clear();
    nation.SetMorale(100);
    TGroup& army =
        *nation.CreateGroup(nation.Regions->At(region), NewUID, posture, Shelter::No, 0, ForceKind::Land, "Army");
    for (int count = 0; count < elements; count += ElementsPerBrigade) army.CreateUnit(Id(brigade))->Reinforce();
    army.CreateUnit(Id("uniMarshal"))->Reinforce();
    army.Update(UpdateLevel::Full);
    GameSim->Regions->Update(region, Refresh::Groups);
}

/// Fights one battle. Gives its microseconds for each exchange, or 0 when there was none.
double TimeExchanges(int elements) {
    const int field = Id("rgnRedferry");
    Deploy(Nation("CDV"), field, Posture::Offensive, "uniLineBrigade", elements);
    Deploy(Nation("MRV"), field, Posture::Defensive, "uniMrvLineBrigade", elements);
    ReleaseRetired();
    RandSeed = 1;
    RetreatRule = false;

    TBattleEngine& engine = *GameSim->Host->BattleEngine;
    std::vector<TFaction*> involved;
    const auto start = std::chrono::steady_clock::now();
    const bool fought = engine.CheckBattles(field, 1, involved);
    const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
    return fought && engine.Battle.Actions > 0 ? time.count() / engine.Battle.Actions : 0;
}

void Exchange(benchmark::State& state) {
    double small = 0, large = 0;
    for ([[maybe_unused]] auto run : state) {
        small += TimeExchanges(SmallSide);
        large += TimeExchanges(LargeSide);
    }
    if (small == 0 || large == 0) return state.SkipWithError("no battle was fought");
    state.counters["small_us"] = {small, benchmark::Counter::kAvgIterations};
    state.counters["large_us"] = {large, benchmark::Counter::kAvgIterations};
    if (large > MostGrowth * small) state.SkipWithError("an exchange of the large battle costs too much");
}

} // namespace

BENCHMARK(Exchange)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv) {
    return RunInSampleWar(argc, argv);
}
