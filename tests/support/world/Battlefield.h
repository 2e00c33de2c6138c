// The ground for tests of combat: Caldrevin at war with Mervanth, while the host resolves a day.
#pragma once

#include "combat/UBattleEngine.h"
#include "combat/records/UBattleSummary.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UBaseSettings.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

class Battlefield : public World {
protected:
    Battlefield() {
        DeclareWar("CDV", "MRV");
        GameSim->Host->Hosting = true;
        FoWActivated = false;
        DelayedCommit = 0; // whoever attacks does so today
        LogBatch = 1000;
        ClearField();
    }

    /// Takes all forces off the map and gives each side its ground again, so that a test can fight many battles.
    void ClearField() {
        for (TFaction* faction : *GameSim->Factions) {
            for (TGroup* group : faction->Groups.Snapshot()) faction->KillGroup(*group, KillWhen::Always);
            faction->Events->Clear();
            faction->SetMorale(100);
            faction->Battle.Summary->Reset();
            faction->Battle.LossesTowardsMorale = 0;
        }
        ReleaseRetired();
        Own("MRV", Field);
        Own("MRV", Rgn("Dustmarket"));
        Own("CDV", Rgn("Lockspan"));
    }

    /// So many units of one sort, and the others given.
    static TGroup& Army(std::string_view tag, int region, int count, std::string_view unit,
                        std::initializer_list<std::string_view> others = {}) {
        TGroup& group = Raise(tag, region, {unit});
        const auto add = [&](std::string_view name) { group.CreateUnit(Id(Concat("uni", name)))->Reinforce(); };
        for (int index = 1; index < count; ++index) add(unit);
        for (std::string_view other : others) add(other);
        for (TUnit* member : group.Units) member->Activated = 1;
        group.Update(UpdateLevel::Full);
        return group;
    }

    static TGroup& Attacking(TGroup& group) {
        group.SetPosture(Posture::Offensive);
        return group;
    }

    bool Fight(int region) { return Engine.CheckBattles(region, 1, Involved); }

    static int HitsOf(const TFaction& faction) {
        int hits = 0;
        for (const TGroup* group : faction.Groups) hits += group->GetTotalHits();
        return hits;
    }

    /// From now on every die of 100 shows `hundred`, and every other die `other`.
    static void FixDice(int hundred, int other = 1) {
        static int faces[2];
        faces[0] = hundred;
        faces[1] = other;
        SetLoadedDice([](int sides) { return std::min(sides, faces[sides == 100 ? 0 : 1]); });
    }

    TBattleEngine& Engine = *GameSim->Host->BattleEngine;
    TFaction &Blue = Nation("CDV"), &Red = Nation("MRV");
    const int Field = Rgn("Redferry"); ///< Red's; Blue's Lockspan lies across the river
    std::vector<TFaction*> Involved;
};
