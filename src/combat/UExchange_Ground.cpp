// What the ground does to an exchange: terrain, walls and their breaches, trenches, rivers and beaches.
#include "combat/UExchange.h"
#include "combat/plans/UBattlePlanDef.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/structures/UStructures.h"

#include <cmath>

struct TExchange::TObstacle {
    bool TBattlePlanDef::*IgnoresOwnTQ, TBattlePlanDef::*IgnoresOppTQ;
    int Event, Sample;
    const char *Doing, *Trace, *TraceInStructure;
};

bool TExchange::ReadGround() {
    static constexpr TObstacle River{
        &TBattlePlanDef::ModIgnoreTQCrossing,
        &TBattlePlanDef::ModIgnoreOppTQCrossing,
        BattleEvent::MakeCrossing,
        CombatSample::CrossesRiver,
        "crossing:",
        "The group of the firing/assaulting unit is crossing a river, adjusted Terrains effects are:",
        "The group of the firing/assaulting unit is crossing an obstacle, but exchange is in a structure"};
    static constexpr TObstacle Beach{
        &TBattlePlanDef::ModIgnoreTQLanding,
        &TBattlePlanDef::ModIgnoreOppTQLanding,
        BattleEvent::MakeLanding,
        CombatSample::Lands,
        "landing:",
        "The group of the firing/assaulting unit is landing on a beach, adjusted Terrains effects are:",
        "The group of the firing/assaulting unit is landing, but exchange is in a structure"};

    const int riverUID = Firer.Group.Battle.CrossingTerrain;
    const TTerrainDef* river = TerrainDefs.TryGet(riverUID);
    if (riverUID != NoUID && !river && !Setting.Structure) {
        LogMsg({"TBattleEngine.MakeDamage", "Erroneous logic, this group", Firer.Group.GetName(),
                "is supposed to cross a river, but no river found"},
               Critical);
        return false;
    }

    ReadTerrainTables();
    IgnoreTerrainTQ(Firer.Planned(&TBattlePlanDef::ModIgnoreTQSieging),
                    Firer.Planned(&TBattlePlanDef::ModIgnoreOppTQSieging), "sieging:");
    if (Setting.Structure && Setting.Structure->IsFullyBreached()) StormBreach();
    TraceGround();
    if (Receiver.HoldsStructure && TerrainProtection.Defending > 0)
        Sample(Receiver, CombatSample::StructureProtection, TerrainProtection.Defending);

    ReadTrenches();
    if (river) CrossObstacle(*river, Firer.Bonuses.CrossingPerc, River);
    if (Setting.Terrain == TerrainDefs.Beach) CrossObstacle(*TerrainDefs.Beach, Firer.Bonuses.LandingPerc, Beach);
    return true;
}

/// Each level of a fort counts once more, in all but the attacker's fire.
void TExchange::ReadTerrainTables() {
    const int level = Setting.Structure && Setting.Structure->IsFort() ? Setting.Structure->Level : 1;
    const TTerrainDef& terrain = *Setting.Terrain;
    const int weather = Setting.Weather;

    TerrainFire = {terrain.GetATKFire(weather, Firer.Model.SubType),
                   terrain.GetDEFFire(weather, Firer.Model.SubType, level)};
    TerrainProtection = {terrain.GetATKProt(weather, Receiver.Model.SubType, level),
                         terrain.GetDEFProt(weather, Receiver.Model.SubType, level)};
    for (TSide* side : {&Firer, &Receiver})
        side->TerrainTQ = {terrain.GetATKTQ(weather, side->Model.SubType, level),
                           terrain.GetDEFTQ(weather, side->Model.SubType, level)};
}

/// As the firer's plan may.
void TExchange::IgnoreTerrainTQ(bool own, bool opponents, const char* when) {
    const auto ignore = [&](TSide& side, const char* what) {
        side.TerrainTQ = {};
        if (FullDebug)
            Engine.Log(
                {Concat("The group of the actor unit has a BPL removing TQ ", what, " when ", when), Firer.Plan->UID});
    };
    if (own) ignore(Firer, "penalty");
    if (opponents) ignore(Receiver, "bonus of defender");
}

/// Once the walls are down they count for little.
void TExchange::StormBreach() {
    constexpr int LeastFirePercent = 80;
    for (int* percent : {&TerrainFire.Attacking, &TerrainFire.Defending})
        *percent = std::max(*percent, LeastFirePercent);
    for (TByRole* points : {&TerrainProtection, &Firer.TerrainTQ, &Receiver.TerrainTQ}) {
        ClampVar(points->Attacking, -1, 1);
        ClampVar(points->Defending, -1, 1);
    }
    Tell(BattleEvent::EnterBreach, Firer);
    if (!Firer.HoldsStructure) Sample(Firer, CombatSample::EntersBreach, 1);
}

void TExchange::TraceGround() const {
    if (!FullDebug) return;
    Engine.Log({"Terrain:", Setting.Terrain->Name, "Weather:", Setting.Terrain->GetWeatherName(Setting.Weather)});
    Engine.Log({"Complete list of values from TEC:"});
    Engine.Log({Firer.Element.GetName(), "(Fire:", TerrainFire.Attacking, TerrainFire.Defending,
                "TQ:", Firer.TerrainTQ.Attacking, Firer.TerrainTQ.Defending, ")"});
    Engine.Log({Receiver.Element.GetName(), "(Prot:", TerrainProtection.Attacking, TerrainProtection.Defending,
                "TQ:", Receiver.TerrainTQ.Attacking, Receiver.TerrainTQ.Defending, ")"});
}

void TExchange::ReadTrenches() {
    const int level = Receiver.Group.Entrenchment;
    if (Receiver.Group.Posture == Posture::Offensive || level <= 0) return;

    TrenchBonus = std::min(level, bmbMinEntrenchLevel - 1) + 1;
    TrenchPenalty = -RandomRound(std::sqrt(level));
    if (const int ignored = Firer.Planned(&TBattlePlanDef::ModIgnoreTrench)) {
        TrenchBonus = std::max(0, TrenchBonus - ignored);
        Engine.Trace({"The group of the firing/assaulting unit has a BPL adjusting defender trenches, value:",
                      Firer.Plan->UID, ignored});
    }
    Sample(Receiver, CombatSample::Entrenchment, level);
}

/// Its tables come on top of the terrain's. Of its fire penalty only `sharePercent` applies.
void TExchange::CrossObstacle(const TTerrainDef& terrain, int sharePercent, const TObstacle& obstacle) {
    if (Setting.Structure) return Engine.Trace({obstacle.TraceInStructure});

    const int weather = Setting.Weather;
    const auto hamper = [&](int& fire, int percent) {
        fire = fire * (100 - sharePercent * (100 - percent) / 100) / 100;
    };
    hamper(TerrainFire.Attacking, terrain.GetATKFire(weather, Firer.Model.SubType));
    hamper(TerrainFire.Defending, terrain.GetDEFFire(weather, Firer.Model.SubType));
    TerrainProtection.Attacking += terrain.GetATKProt(weather, Receiver.Model.SubType);
    TerrainProtection.Defending += terrain.GetDEFProt(weather, Receiver.Model.SubType);
    for (TSide* side : {&Firer, &Receiver}) {
        side->TerrainTQ.Attacking += terrain.GetATKTQ(weather, side->Model.SubType);
        side->TerrainTQ.Defending += terrain.GetDEFTQ(weather, side->Model.SubType);
    }
    IgnoreTerrainTQ(Firer.Planned(obstacle.IgnoresOwnTQ), Firer.Planned(obstacle.IgnoresOppTQ), obstacle.Doing);

    Engine.Trace({obstacle.Trace});
    // A beach is the ground of both sides, but whoever defends it has not landed there.
    if (obstacle.Sample != CombatSample::Lands || Firer.Group.Battle.Terrain == terrain.UID) {
        Tell(obstacle.Event, Firer);
        Sample(Firer, obstacle.Sample, 1);
    }
    const auto report = [&](const TSide& side, const char* label, const TByRole& value) {
        const bool offensive = side.Group.Posture == Posture::Offensive;
        Engine.Log({side.Element.GetName(), label, value.For(offensive), "TQ:", side.TerrainTQ.For(offensive)});
    };
    report(Firer, "Fire:", TerrainFire);
    report(Receiver, "Prot:", TerrainProtection);
}
