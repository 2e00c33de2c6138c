// The keywords that take units and elements out of play. The engine then drops them from the selection.
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/conditions/UConditions.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

TGuard RemovalGuard(const char* keyword) {
    return {keyword, FullDebug ? Error : Reporting};
}

void SelectHome(TScriptEngine& engine, TGroup& group) {
    engine.CurFaction = group.GetFaction();
    engine.SetCurRegion(engine.CurFaction->Regions->Fetch(group.StartSubSpace));
}

void SettleAfterLoss(TGroup& group) {
    const int region = group.StartSubSpace;
    if (group.IsEmpty())
        group.GetFaction()->KillGroup(group);
    else
        group.Update(UpdateLevel::Full);
    GameSim->Regions->Update(region);
}

void RemoveCuUnit(TCall& call) {
    if (call.Count() > 0) call.Report({"[Warning] Remove Current Unit: There is no argument in this command."});
    TUnit* unit = call.Engine.CurUnit;
    if (!unit) return call.Report({"[Warning] Remove Current Unit: No Selected unit."});
    Guarded(RemovalGuard("RemoveCuUnit"), [&] {
        const std::string text = Concat(unit->GetDisplayName(), " (InternalName: ", unit->Name, ')');
        TGroup& group = Need(unit->GetParentGroup(), "group");
        call.Engine.CurGroup = &group;
        SelectHome(call.Engine, group);
        group.RemoveUnit(*unit);
        SettleAfterLoss(group);
        call.Report({"Unit ", text, "removed from play."});
    });
}

bool HasPartNamed(const TUnit& unit, std::string_view name) {
    for (const TCombinedEntry& entry : unit.GetCombinedEntries())
        if (entry.Name == name) return true;
    return false;
}

/// Removes the unit, or the part of it, that has the name. False when there is neither.
bool RemoveNamed(TCall& call, TUnit& unit, std::string_view name) {
    const bool whole = unit.GetDisplayName() == name;
    if (!whole && !HasPartNamed(unit, name)) return false;
    TGroup& group = *unit.GetParentGroup();
    call.Engine.CurGroup = &group;
    SelectHome(call.Engine, group);
    if (whole) {
        call.Report({"RemoveUnqUnit, operation done on ", name, "in region", group.GetStartRegionName(),
                     "Removed entirely the unit."});
    } else {
        const int before = unit.Count();
        unit.RemoveCombinedByName(name);
        call.Engine.CurUnit = &unit;
        call.Report({"RemoveUnqUnit, operation done on ", name, "in region", group.GetStartRegionName(), "Removed",
                     before - unit.Count(), "SUs within the unit."});
    }
    if (whole || unit.Count() == 0) group.RemoveUnit(unit);
    SettleAfterLoss(group);
    return true;
}

void RemoveUnqUnit(TCall& call) {
    call.Check(call.Count() == 1, {"[Warning] Remove Unique Unit: Need exactly one argument in this command. Syntax is "
                                   "RemoveUnqUnit = UnitName or RemUnqUnit = UnitName"});
    if (!call.Check(call.Engine.CurFaction, {"[Warning] Remove Unique Unit: No Selected Faction."}) ||
        call.Count() == 0)
        return;
    Guarded(RemovalGuard("RemoveUnqUnit"), [&] {
        for (TGroup* group : call.Faction().Groups)
            for (TUnit* unit : group->Units)
                if (RemoveNamed(call, *unit, call.Text(0))) return;
    });
}

void RemoveCuSubUnit(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (call.Count() > 0 && call.Text(0) != NullText)
        call.Report({"[Warning] Remove Current Sub Unit: There is no need for an argument in this command. Syntax is "
                     "RemoveCuSubUnit"});
    TSubUnit* element = std::exchange(engine.CurSubUnit, nullptr);
    if (!element || !element->GetGroup())
        return call.Report({"[Warning] RemoveCuSubUnit: No Selected SubUnit, skipping."});
    Guarded(RemovalGuard("RemoveCuSubUnit"), [&] {
        engine.CurUnit = element->GetUnit();
        engine.CurGroup = element->GetGroup();
        SelectHome(engine, *engine.CurGroup);
        const std::string text = Concat(element->GetName(), " Unit: ", engine.CurUnit->GetDisplayName(),
                                        " Group: ", engine.CurGroup->GetName(), " Faction: ", call.Faction().GetName(),
                                        " in region: ", call.Region().GetName());
        call.Faction().RemoveSubUnit(*element);
        call.Report({"RemoveCuSubUnit, operation done on ", text});
    });
}

void RemoveSubUnits(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (call.Count() > 0 && !ContainsStr(call.Text(0), NullText))
        call.Report({"[Warning] Remove Sub Units: There is no need for an argument in this command, the list of "
                     "currently selected SUs will be used. Syntax is RemoveSubUnits"});
    if (engine.SubUnitList.empty()) return call.Report({"[Warning] Remove Sub Units: Empty List."});
    for (TSubUnit* element : std::exchange(engine.SubUnitList, {})) {
        engine.CurSubUnit = element;
        RemoveCuSubUnit(call);
    }
    engine.SetCurRegion(nullptr);
}

constexpr TKeyword Keywords[] = {
    {"RemoveCuUnit", InActions, RemoveCuUnit},     {"RemoveUnqUnit", InActions, RemoveUnqUnit},
    {"RemUnqUnit", InActions, RemoveUnqUnit},      {"RemoveCuSubUnit", InActions, RemoveCuSubUnit},
    {"RemoveSubUnits", InActions, RemoveSubUnits},
};

} // namespace

std::span<const TKeyword> RemoveForcesKeywords() {
    return Keywords;
}
