// Queries on one region cost the same with 10 groups in the rest of the world as with 5,000.
#include "SampleWar.h"
#include "forces/groups/UGroup.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

void FillUp(TFaction& nation, int region, std::string_view unit, int groups) {
    while (nation.Groups.Count() < groups)
        nation
            .CreateGroup(nation.Regions->At(region), NewUID, Posture::Defensive, Shelter::No, 0, ForceKind::Land,
                         "Army")
            ->CreateUnit(Id(unit))
            ->Reinforce();
    GameSim->CalcRegionCommons();
}

void QueryOneRegion(benchmark::State& state) {
    const int here[] = {Id("rgnRedferry")};
    TFaction& holder = Nation("MRV");
    FillUp(holder, here[0], "uniMrvLineBrigade", 5);
    FillUp(Nation("CDV"), Id("rgnGullspire"), "uniLineBrigade", static_cast<int>(state.range(0)));

    TRegionCmns& regions = *GameSim->Regions;
    for ([[maybe_unused]] auto run : state) {
        regions.Update(here[0], Refresh::Groups);
        benchmark::DoNotOptimize(regions.CountGroupsOfKind(ForceKind::Land, here[0]));
        benchmark::DoNotOptimize(regions.GetPoliceValue(here[0], holder.UID));
        benchmark::DoNotOptimize(regions.GetEnemyPowerInRegions(here, holder.UID, UsualFixedWeights, ForceKind::Land));
    }
}

} // namespace

BENCHMARK(QueryOneRegion)->Arg(10)->Arg(5000);

int main(int argc, char** argv) {
    return RunInSampleWar(argc, argv);
}
