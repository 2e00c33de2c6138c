// The little world with line infantry of round numbers, so that expected values can be worked out by hand.
#pragma once

#include "forces/UForceRules.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "support/world/World.h"

class Troops : public World {
protected:
    Troops() {
        Foot.OffFire = 8;
        Foot.DefFire = 16;
        Foot.Initiative = 8;
        Foot.Range = 4;
        Foot.Protection = 0;
        Foot.TQ = 8;
        Foot.Assault = 15;
        Foot.Hits = 20;
        Foot.Cohesion = 100;
        Foot.Patrol = 10;
        Foot.ProgRate = 10;
        Foot.MoveRatio = 100;
        Foot.SupplyUsage = 2;
        Foot.SupplyStore = 7;
        rulNationalMorale = -1;
        rulColonialMode = RuleMode::None;
        for (int region : {Home, Next}) Own("CDV", region);
    }
    ~Troops() override { SetLoadedDice(nullptr); }

    TGroup& Army(std::initializer_list<std::string_view> units) { return Raise("CDV", Home, units); }
    /// The group's first unit of that definition.
    static TUnit& UnitOf(const TGroup& group, std::string_view name) {
        const int def = Id(Concat("uni", name));
        return Need(FirstWhere(group.Units, [&](TUnit* unit) { return unit->UnitType == def; }), "unit");
    }
    TUnit& Lone(std::string_view name) { return *Army({name}).GetUnit(0); }
    TSubUnit& Regiment() { return *Lone("LineRegiment").GetSubUnit(0); }

    static TModel& EditModel(std::string_view name) { return Models.Edit(Id(Concat("mdl", name))); }
    /// A new ability, which elements raised from now on have.
    static TAbiDef& Teach(TModel& model, int appliance, int kind, std::initializer_list<int> params, int level = 1) {
        TAbiDef& def = *AbilityDefs.Add(std::make_unique<TAbiDef>());
        def.UID = AbilityDefs.Count() - 1;
        def.Kind = kind;
        def.Appliance = appliance;
        def.Family = 90;
        std::copy(params.begin(), params.end(), def.Params.begin());
        def.Params[TAbiDef::AreaParam] = TAbiDef::Any;
        model.Abilities.push_back({.AbiUID = def.UID, .Def = &def, .Level = level});
        return def;
    }
    /// Every die shows this, or its highest side.
    static void LoadDice(int face) {
        static int shown;
        shown = face;
        SetLoadedDice([](int sides) { return std::min(shown, sides); });
    }

    TModel& Foot = EditModel("LineInfantry");
    const int Home = Rgn("Crownharbour"), Next = Rgn("Grainheart");
};
