// Actions on the selected group or unit: experience, health, cohesion, upgrades and fixing.
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UAmounts.h"
#include "script/UKeywords.h"

namespace {

/// A change that has one keyword for the selected group and one for the selected unit.
struct TChange {
    void (TUnit::*Apply)(int amount, ElementsOf selection);
    std::string_view Amount, Reported;
};
constexpr TChange Experience{&TUnit::GrantExperienceLevels, "NbOfLevels", ""};
constexpr TChange Health{&TUnit::ChangeHitsPercent, "HealthVariationPerc", "health changed by"};
constexpr TChange Cohesion{&TUnit::ChangeCohesionPercent, "CohVariationPerc", "cohesion changed by"};

bool CheckSyntax(TCall& call, const TChange& change, std::string_view speaker, std::string_view name) {
    return call.Check(call.Count() == 1 || call.Count() == 2, {"=>", Concat(speaker, ':'), "Syntax is", name, "=",
                                                               change.Amount, "[;EvenToLeaders] [;OnlyToLeaders]"});
}

void Apply(const TCall& call, const TChange& change, TUnit& unit) {
    (unit.*change.Apply)(Bounded(call.Int(0)), SelectElements(call.Has("EvenToLeaders"), call.Has("OnlyToLeaders")));
}

void ChangeGroup(TCall& call, const TChange& change, std::string_view name) {
    const TGroup* group = call.Engine.CurGroup;
    if (!group) return call.Report({"[WARNING]", Concat(name, ':'), "No group selected"});
    if (!CheckSyntax(call, change, name, name)) return;
    for (TUnit* unit : group->Units) Apply(call, change, *unit);
    if (!change.Reported.empty())
        call.Report({Concat(name, ':'), group->UID, group->GetName(), group->GetStartRegionName(), change.Reported,
                     call.Int(0), "%"});
}

std::string RegionNameOf(const TUnit& unit) {
    return unit.GetParentGroup()->GetStartRegionName();
}

void ChangeUnit(TCall& call, const TChange& change, std::string_view name) {
    TUnit* unit = call.Engine.CurUnit;
    if (!unit) return call.Report({"[WARNING]", Concat(name, ':'), "No unit selected"});
    if (!CheckSyntax(call, change, &change == &Health ? "Change Unit Health" : name, name)) return;
    Apply(call, change, *unit);
    if (!change.Reported.empty())
        call.Report({Concat(name, ':'), unit->UID, unit->GetDisplayName(), RegionNameOf(*unit), change.Reported,
                     call.Int(0), "%"});
}

void SetBuildFlag(TCall& call) {
    TUnit* unit = call.Engine.CurUnit;
    if (!unit) return call.Report({"[WARNING] SetBuildFlag: No unit selected"});
    if (call.Count() != 1) return call.Error({"=> SetBuildFlag: Syntax is SetBuildFlag = 1 or 0"});
    unit->SetElementsMarked(call.Flag(0));
    call.Report(
        {"SetBuildFlag:", unit->UID, unit->GetDisplayName(), RegionNameOf(*unit), "Build flag is now", call.Flag(0)});
}

void UpgradeUnit(TCall& call) {
    if (call.Count() < 1 || call.Count() > 2)
        return call.Error({"=> UpgradeUnit command, erroneous number of params, syntax is: UpgradeUnit IsTechUpg "
                           "[;ForceTo <ModelUID>]"});
    TUnit* unit = call.Engine.CurUnit;
    if (!unit) return call.Report({"=> UpgradeUnit command, no unit selected"});
    const TOption forced = call.FindOption("ForceTo");
    const int model = forced ? forced.Int(0) : NoUID;
    if (model != NoUID && !Models.TryGet(model)) return call.Error({"=> UpgradeUnit command, unknown model", model});

    const bool byTechnology = call.Flag(0) || ContainsText(call.Text(0), "IsTechUpg");
    unit->UpgradeElements(byTechnology ? UpgradeBy::Technology : UpgradeBy::Training, model);
    call.Report({"Unit upgraded", unit->GetDisplayName()});
}

void ChgGroupFixing(TCall& call) {
    if (call.Count() != 1)
        return call.Error({"=> ChangeGroupFixing command, you need to specify the new Fixation type"});
    TGroup* group = call.Engine.CurGroup;
    if (!group) return call.Report({"[Warning] ChangeGroupFixing: No Selected Group."});
    group->SetUnitsFixed(call.Int(0));
    call.Report({"Group", group->GetName(), "has now this fixation value: ", call.Int(0), "in region",
                 group->GetStartRegionName()});
    if (group->HasFixedUnit(0)) group->CancelMove();
}

void SetFixing(TCall& call) {
    if (call.Count() != 1) return call.Error({"=> SetFixing command, you need to specify the new Fixation type"});
    TUnit* unit = call.Engine.CurUnit;
    if (!unit) return call.Report({"[Warning] SetFixing: No Selected Unit."});
    unit->Fixed = call.Int(0);
    call.Report(
        {"Unit", unit->CreationName, "has now this fixation value: ", unit->Fixed, "in region", RegionNameOf(*unit)});
    if (unit->IsFixed()) unit->GetParentGroup()->CancelMove();
}

void SubUnitCount(TCall& call) {
    TScriptEngine& engine = call.Engine;
    call.Check(call.Count() == 1, {"=> SubUnitCount command, syntax is: SubUnitCount = <esvIntVar>"});
    call.Check(engine.CurFaction, {"=> SubUnitCount: No faction selected"});
    call.Check(call.Count() == 0 || engine.IsExposedVar(call.Text(0)),
               {"=> SubUnitCount: Parameter not recognized as an exposed var", call.Text(0)});
    if (call.Failed()) return;
    engine.SetExposedVar(call.Text(0), CountOf(engine.SubUnitList));
    call.Report({"SubUnitsCount:", call.Faction().GetName(), "possess: ", CountOf(engine.SubUnitList),
                 " SU, value stored in", call.Text(0)});
}

void SetSupplyMod(TCall& call) {
    if (call.Count() != 2)
        return call.Error({"=> SetSupplyMod command: Syntax is: SetSupplyMod = <Supply Production Modifier in per "
                           "cent>;<Supply Consumption Modifier in per cent>"});
    GameSim->SupplyProductionMod = call.Int(0);
    GameSim->SupplyConsumptionMod = call.Int(1);
    call.Report({"SetSupplyMod: Global supply production changed to", call.Text(0),
                 "%, Global supply consumption changed to", call.Text(1), "%"});
}

constexpr TKeyword Keywords[] = {
    {"AddXpToGroup", InActions, [](TCall& call) { ChangeGroup(call, Experience, "AddXPToGroup"); }},
    {"AddXpToUnit", InActions, [](TCall& call) { ChangeUnit(call, Experience, "AddXPToUnit"); }},
    {"ChgGroupHealth", InActions, [](TCall& call) { ChangeGroup(call, Health, "ChgGroupHealth"); }},
    {"ChgUnitHealth", InActions, [](TCall& call) { ChangeUnit(call, Health, "ChgUnitHealth"); }},
    {"ChgGroupCoh", InActions, [](TCall& call) { ChangeGroup(call, Cohesion, "ChgGroupCohesion"); }},
    {"ChgUnitCoh", InActions, [](TCall& call) { ChangeUnit(call, Cohesion, "ChgUnitCohesion"); }},
    {"SetBuildFlag", InActions, SetBuildFlag},
    {"UpgradeUnit", InActions, UpgradeUnit},
    {"ChgGroupFixing", InActions, ChgGroupFixing},
    {"SetFixing", InActions, SetFixing},
    {"ChangeFixing", InActions, SetFixing},
    {"SubUnitCount", Anywhere, SubUnitCount},
    {"SetSupplyMod", InActions, SetSupplyMod},
    {"CreateCrisis", InActions, [](TCall&) {}},
};

} // namespace

std::span<const TKeyword> ForceChangesKeywords() {
    return Keywords;
}
