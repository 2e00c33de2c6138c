// Elements whose ability raises units, and the end of such offspring when they lose their parent.
#include "host/military/UMilitaryPhase.h"

namespace {

/// The parameters of a spawning ability.
struct TSpawning {
    struct TOffspring {
        int UnitDefUID, Chance;
    };

    explicit TSpawning(const TAbiDef& def)
        : Offspring{{def.Params[0], def.Params[1]}, {def.Params[2], def.Params[3]}, {def.Params[4], def.Params[5]}},
          PerLivingOffspring(def.Params[6]), OnlyInSiege(def.Params[7] != 0), InOpenTerrain(def.Params[8]),
          InWildTerrain(def.Params[9]) {}

    TOffspring Offspring[3];
    int PerLivingOffspring;
    bool OnlyInSiege;
    int InOpenTerrain, InWildTerrain;
};

TSubUnits ElementsOfFaction(const TFaction& faction) {
    TSubUnits elements;
    for (const TGroup* group : faction.Groups)
        for (TSubUnit* element : group->Elements()) elements.push_back(element);
    return elements;
}

/// Counts it with its parent. False when it cannot last where it is.
bool Lasts(TSubUnit& child, const TFaction& faction) {
    const bool staysNearParent = child.HasAttribute("*SpawnKillNoRegion*");
    if (TSubUnit* parent = faction.GetSubUnitByUID(child.SpawnerUID)) {
        if (staysNearParent && parent->GetRegionUID() != child.GetRegionUID()) return false;
        ++parent->SpawnCount;
    } else {
        child.SpawnerUID = NoUID;
        if (staysNearParent || child.HasAttribute("*SpawnKillNoParent*")) return false;
    }
    return !child.HasAttribute("*SpawnKillNoBesiege*") || child.GetGroup()->CanSeizeEnemyStructures();
}

void RemoveOrphans(TFaction& faction) {
    const TSubUnits elements = ElementsOfFaction(faction);
    for (TSubUnit* element : elements) element->SpawnCount = 0;
    TSubUnits doomed;
    for (TSubUnit* element : elements)
        if (element->SpawnerUID >= 1 && !Lasts(*element, faction)) doomed.push_back(element);
    for (TSubUnit* element : doomed) faction.RemoveSubUnit(*element);
}

/// NoUID when nothing comes of it this turn.
int RollOffspring(const TSubUnit& parent, const TSpawning& spawning, const TTerrainDef& terrain) {
    const int modifier = parent.SpawnCount * spawning.PerLivingOffspring +
                         (terrain.IsWildTerrain() ? spawning.InWildTerrain : 0) +
                         (terrain.IsOpenTerrain() ? spawning.InOpenTerrain : 0);
    LogDebug({"Ability conditions on Siege and Terrains ok", "ProbaMod is", modifier});
    TRandomBag kinds;
    int total = 0, number = 0;
    for (const TSpawning::TOffspring& offspring : spawning.Offspring) {
        // A pair that the definition leaves out has no chance, however favourable the ground.
        const bool isGiven = offspring.UnitDefUID > 0 || offspring.Chance != 0;
        const int chance = isGiven ? std::max(0, offspring.Chance + modifier) : 0;
        LogDebug({Concat("Chance for Unit", ++number, ":"), chance, "UID", offspring.UnitDefUID});
        kinds.Add(offspring.UnitDefUID, chance);
        total += chance;
    }
    return total >= Dice(100) ? kinds.Draw() : NoUID;
}

void Spawn(const TSubUnit& parent, TFaction& faction) {
    const TAbiSubU* ability = parent.GetBestAbility(Appliance::Self, AbilityKind::Spawning);
    if (!ability) return;
    TGroup& group = *parent.GetGroup();
    const TRegionCmn& region = RecordOf(group);
    LogDebug({"Ability", ability->Def->Name, "found on", parent.GetName(), "in", region.Name});
    const TSpawning spawning(*ability->Def);
    const TTerrainDef& terrain = Need(region.GetDef().GetTerrainDef(), "terrain");
    if ((spawning.OnlyInSiege && !group.CanSeizeEnemyStructures()) || !ability->Def->AllowsValue(terrain.UID)) return;

    const TUnitDef* def = UnitDefs.TryGet(RollOffspring(parent, spawning, terrain));
    if (!def || group.IsFull()) return;
    LogDebug({"Creating unit Def", def->Name, "in", group.GetName()});
    const TUnit& unit = RaiseUnit(group, def->UID);
    for (TSubUnit* element : unit.Elements) element->SpawnerUID = parent.UID;
    faction.Events->AddMessage(News::UnitSpawned, region.UID, {region.Name, unit.GetDisplayName(), group.GetName()});
    LogDebug({"Creating", faction.GetName(), " - ", unit.GetName(), "in region", region.Name});
}

} // namespace

bool THost::DoUnitsSpawningFromAbi() {
    return Phase("DoUnitsSpawningFromAbi", [] {
        for (TFaction* faction : *GameSim->Factions) {
            RemoveOrphans(*faction);
            // The newborn wait for the next turn: they may be spawners themselves.
            for (const TSubUnit* element : ElementsOfFaction(*faction)) Spawn(*element, *faction);
        }
    });
}
