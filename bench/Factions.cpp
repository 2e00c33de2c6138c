// Finding a faction, group or unit, and reading a modifier, cost the same however many there are.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "rules/UFactionMods.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int FirstGroupUID = 2'000'000, FirstUnitUID = 3'000'000;

void FindByUID(benchmark::State& state) {
    constexpr int groupsPerFaction = 83;
    const int groups = static_cast<int>(state.range(0));
    TFactions factions;
    TFaction* faction = nullptr;
    for (int index = 0; index < groups; ++index) {
        if (index % groupsPerFaction == 0) faction = factions.CreateEmpty();
        auto group = std::make_unique<TGroup>();
        group->UID = FirstGroupUID + index;
        group->FactionUID = faction->UID;
        group->Units.Add(std::make_unique<TUnit>())->UID = FirstUnitUID + index;
        faction->AddGroup(std::move(group));
    }

    int index = 0;
    for ([[maybe_unused]] auto run : state) {
        const TGroup* group = factions.GetGroupByUID(FirstGroupUID + index);
        benchmark::DoNotOptimize(factions.GetFactionByUID(group->FactionUID));
        benchmark::DoNotOptimize(factions.GetUnitByUID(FirstUnitUID + index));
        if (++index == groups) index = 0;
    }
}

void ReadModifier(benchmark::State& state) {
    TFactions factions;
    TFaction& faction = *factions.CreateEmpty();
    FactionMods.Clear();
    for (int uid = 0; uid < state.range(0); ++uid) {
        TFactionMod& group = *FactionMods.Add(std::make_unique<TFactionMod>());
        group.Scope = {Family::LineInfantry};
        group.Modifiers = {{Modifier::MaxHits, 1}};
        faction.AddFacModGroup(uid, Recalc::No);
    }
    faction.CalcFactionModifiers();

    for ([[maybe_unused]] auto run : state)
        benchmark::DoNotOptimize(faction.FM_GetFacModValue(Modifier::MaxHits, Family::LineInfantry));
}

} // namespace

BENCHMARK(FindByUID)->Arg(100)->Arg(5000);
BENCHMARK(ReadModifier)->Arg(1)->Arg(500);
BENCHMARK_MAIN();
