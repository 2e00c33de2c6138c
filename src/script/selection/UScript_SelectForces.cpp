// The keywords that select a group, a unit or one element.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/conditions/UConditions.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// With its group, its faction and that faction's view of its region.
void SelectWithHome(TScriptEngine& engine, TUnit& unit) {
    engine.CurUnit = &unit;
    engine.CurGroup = unit.GetParentGroup();
    engine.CurFaction = engine.CurGroup->GetFaction();
    engine.SetCurRegion(&engine.CurFaction->Regions->At(engine.CurGroup->StartSubSpace));
}

void ClearForcesAndRegions(TScriptEngine& engine) {
    engine.CurSubUnit = nullptr;
    engine.CurUnit = nullptr;
    engine.CurGroup = nullptr;
    engine.SetCurRegion(nullptr);
    engine.RegionList.clear();
}

// --- By UID

int UIDOrAlias(const TCall& call, std::string_view param) {
    const auto uid = ParseInt(param);
    return uid ? *uid : call.Engine.ResolveAliasInt(param);
}

void SelectGroup(TCall& call) {
    if (!call.Check(call.Engine.CurFaction, {"=> SelectGroups, at least one faction must be selected"})) return;
    TGroup*& group = call.Engine.CurGroup;
    int uid = 0;
    for (std::string_view param : call.All()) {
        uid = UIDOrAlias(call, param);
        group = call.Faction().GetGroupByUID(uid);
    }
    if (call.Check(group, {"=> SelectGroups, no groups selected, criteria: ", uid}))
        call.Report({"SelectGroups, 1 Group selected:", group->GetName()});
    call.Check(call.Count() > 0, {"=> SelectGroups, no valid parameter"});
}

void SelectUnit(TCall& call) {
    if (!call.Check(call.Engine.CurGroup, {"=> SelectUnits, at least one group must be selected"})) return;
    TUnit*& unit = call.Engine.CurUnit;
    int uid = 0;
    for (std::string_view param : call.All()) {
        uid = UIDOrAlias(call, param);
        unit = call.Engine.CurGroup->GetUnitByUID(uid, OnMiss::Log);
    }
    if (call.Check(unit, {"=> SelectUnits, no units selected, criteria: ", uid}))
        call.Report({"SelectUnits, 1 Unit selected:", unit->GetDisplayName()});
    call.Check(call.Count() > 0, {"=> SelectUnits, no valid parameter"});
}

// --- By chance

void SelUnitsInArea(TCall& call) {
    const int areaUID = call.StrictInt(0), subType = call.Int(1);
    if (!call.Check(call.Engine.CurFaction, {"=> SelectUnitInArea, at least one faction must be selected"}) ||
        !call.Check(call.Count() == 3, {"=> SelectUnitInArea, erroneous number of params", call.Count(),
                                        "Syntax: SelUnitsInArea AreaUID [; SubTypeUID][; HomeAreaUID]"}) ||
        !call.Check(areaUID >= 0, {"=> SelectUnitInArea, First parameter must be an area UID"}) ||
        !call.Check(!FullDebug, {"=> SelectUnitInArea, This command is deprecated, use PickUnit"}) ||
        !call.Check(FindArea(areaUID), {"=> SelectUnitInArea, Unknown Area, UID:", areaUID}))
        return;
    TRandomPntBag<TUnit> bag;
    for (int region : *FindArea(areaUID))
        if (const TRegion* view = call.Faction().Regions->Find(region))
            for (const TGroup* group : view->Groups)
                for (TUnit* unit : group->Units)
                    if (subType == -1 || unit->GetSubType() == subType) bag.Add(unit);
    if (bag.IsEmpty()) return;
    call.Engine.CurUnit = bag.Draw();
    call.Report({"SelectUnitInArea,", call.Engine.CurUnit->GetDisplayName(), "selected"});
}

bool PickUnitIn(TCall& call, int region, const char* caption) {
    if (GameSim->Regions->GetItem(region).IsBlocked()) return false;
    TUnit* unit = call.Faction().Regions->At(region).PickRandomUnit(call.Int(2), BareLeaders::Ignored);
    if (!unit) return false;
    SelectWithHome(call.Engine, *unit);
    call.Report({caption, unit->GetDisplayName(), "in group", call.Engine.CurGroup->GetName(), "in region",
                 call.Region().GetName()});
    return true;
}

void PickUnitInArea(TCall& call, const TArea& area) {
    TRandomBag bag;
    for (int region : area)
        if (RegionDefs.IsRegion(region) && !GameSim->Regions->GetItem(region).IsBlocked()) bag.Add(region);
    while (!bag.IsEmpty())
        if (const int region = bag.DrawOnce(); PickUnitIn(call, region, "PickUnit command (Area), picked this unit"))
            return call.Engine.RegionList.push_back(region);
    call.Report({"PickUnit command, failed to Pick a unit with these parameters (Blocked regions discarded)",
                 call.Text(0), call.Text(1), call.Text(2), "Group, Unit, Region selectors set to nil now."});
}

void PickUnit(TCall& call) {
    TScriptEngine& engine = call.Engine;
    const int place = call.StrictInt(0);
    const bool inArea = call.Flag(1);
    const bool wellFormed = call.Check(
        call.Count() == 3 && (inArea || RegionDefs.IsRegion(place)),
        {"=> PickUnit command, need to have 3 parameters, syntax is: PickUnit = AreaOrRegionUID; UIDType; SubTypeUID"});
    call.NeedFaction("PickUnit");
    if (!wellFormed) return;
    call.Check(!inArea || FindArea(place), {"=> PickUnit command, the Area", call.Text(0), "is unknown."});
    call.Check(call.Int(2) < SubType::Count, {"=> PickUnit command, SubType too high.", call.Int(2)});
    if (call.Failed()) return;

    engine.CurGroup = nullptr;
    engine.CurUnit = nullptr;
    engine.SetCurRegion(nullptr);
    engine.RegionList.clear();
    if (inArea)
        PickUnitInArea(call, *FindArea(place));
    else
        PickUnitIn(call, place, "PickUnit command, picked this unit");
}

// --- By name

/// In the order of the faction's list of units.
std::vector<TUnit*> UnitsNamed(TFaction& faction, std::string_view name) {
    faction.FillUnitsList();
    std::vector<TUnit*> units;
    for (TUnit* unit : faction.Listed.UnitsList)
        if (Trim(unit->Name) == name) units.push_back(unit);
    return units;
}

/// Each faction is only asked for its first element of that name.
template <class Test>
TSubUnit* FindElementNamed(std::string_view name, Test accepts) {
    for (const TFaction* faction : *GameSim->Factions)
        if (TSubUnit* element = faction->GetSubUnitByName(name); element && accepts(*element->GetUnit()))
            return element;
    return nullptr;
}

bool KeepsSelectedGroup(const TCall& call) {
    return call.Engine.CurGroup && (call.Has("NoSelGroup") || call.Has("CondSkip"));
}

void FailIfCondition(TCall& call) {
    if (!call.Engine.Event.InConditions) return;
    call.Require(false);
    call.Report({"We were in Conditions block, Conditions are now False."});
}

void SelUnqUnit(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (!call.Check(call.Count() >= 1 && call.Count() <= 4,
                    {"=> Select Unique Unit command, need to have a unique name as an argument & Optionnaly a search "
                     "mode. Syntax: SelUnqUnit = Name [;CondSkip][;OnlyUnfixed][;OnlyFixed] [;RestrictFac]"}))
        return;
    if (KeepsSelectedGroup(call))
        return call.Report({"[Warning] Select Unique unit: Evaluation skipped, NoSelGroup/CondSkip parameter & a group "
                            "is already selected"});
    ClearForcesAndRegions(engine);
    const std::string_view name = call.Text(0);
    const auto accepts = [&](const TUnit& unit) {
        return !call.Has(unit.IsFixed() ? "OnlyUnfixed" : "OnlyFixed") &&
               (!call.Has("RestrictFac") || unit.GetParentGroup()->GetFaction() == engine.CurFaction);
    };
    const auto select = [&](TUnit& unit) {
        SelectWithHome(engine, unit);
        engine.RegionList.push_back(engine.CurRegion->UID);
    };

    for (TFaction* faction : *GameSim->Factions) {
        const std::vector<TUnit*> units = UnitsNamed(*faction, name);
        const auto last = std::find_if(units.rbegin(), units.rend(), [&](const TUnit* unit) { return accepts(*unit); });
        if (last == units.rend()) continue;
        select(**last);
        return call.Report({"Select Unique Unit, found:", faction->GetName(), engine.CurGroup->GetName(),
                            engine.CurUnit->GetDisplayName(), "in", call.Region().GetName()});
    }
    if ((engine.CurSubUnit = FindElementNamed(name, accepts))) {
        select(*engine.CurSubUnit->GetUnit());
        return call.Report({"Select Unique unit:", "found into a unit as a sub unit of name:", name,
                            call.Faction().GetName(), engine.CurGroup->GetName(), engine.CurUnit->GetDisplayName(),
                            "in", call.Region().GetName()});
    }
    call.Report({"Select Unique unit:", name, " not found"});
    FailIfCondition(call);
}

/// None stands for the whole map.
std::vector<int> SearchRegionsOf(TCall& call) {
    if (const TOption option = call.FindOption("Area")) {
        const TArea* area = FindArea(option.Int(0, NoUID));
        if (call.Check(area, {"=> SelUnqSubUnit, Area specified but no Area UID"})) return {area->begin(), area->end()};
    } else if (const TOption region = call.FindOption("Region")) {
        const int uid = region.Int(0, NoUID);
        if (call.Check(RegionDefs.IsRegion(uid), {"=> SelectSubUnits, Region specified but no Region UID"}))
            return {uid};
    }
    return {};
}

void SelUnqSubUnit(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (!call.Check(call.Count() >= 1 && call.Count() <= 3,
                    {"=> Select Unique Sub Unit command, Syntax is : SelUnqSubUnit = Name [;Region RgnUID] [;Area "
                     "AreaUID] [;CondSkip or NoSelGroup]"}))
        return;
    if (KeepsSelectedGroup(call))
        return call.Report({"[Warning] Select Unique Sub unit: Evaluation skipped, NoSelGroup/CondSkip parameter & a "
                            "group is already selected"});
    ClearForcesAndRegions(engine);
    engine.CurFaction = nullptr;
    const std::vector<int> regions = SearchRegionsOf(call);
    if (call.Failed()) return;
    if (!regions.empty())
        call.Report({"Note: Search was limited to", CountOf(regions), regions.size() == 1 ? "region." : "regions."});

    const std::string_view name = call.Text(0);
    TSubUnit* element = FindElementNamed(
        name, [&](const TUnit& unit) { return regions.empty() || Contains(regions, unit.StartSubSpace); });
    if (!element) {
        call.Report(
            {"Select Unique SubUnit:", name, " not found", regions.empty() ? "on map" : "in the region(s) list."});
        return FailIfCondition(call);
    }
    SelectWithHome(engine, *element->GetUnit());
    engine.CurSubUnit = element;
    engine.RegionList = {engine.CurRegion->UID};
    engine.SubUnitList = {element};
    call.Report({"Select Unique sub unit, found:", call.Faction().GetName(), engine.CurGroup->GetName(),
                 engine.CurUnit->GetDisplayName(), element->GetName(), "in", call.Region().GetName()});
}

bool FixationFits(const TUnit& unit, std::string_view wanted) {
    if (SameText(wanted, "FIXED")) return unit.IsFixed();
    return unit.Fixed == ReadNumber(wanted, unit.Fixed);
}

bool SelectUniqueUnit(TCall& call, std::string_view name) {
    TScriptEngine& engine = call.Engine;
    const auto accepts = [&](const TUnit& unit) { return FixationFits(unit, call.Text(1)); };
    for (TFaction* faction : *GameSim->Factions)
        for (TUnit* unit : UnitsNamed(*faction, name)) {
            call.Report({"Unique unit:", name, "found"});
            if (!accepts(*unit)) {
                call.Report({"... but Fixtype differs"});
                continue;
            }
            SelectWithHome(engine, *unit);
            if (unit->Count() > 0) engine.CurSubUnit = unit->GetSubUnit(0);
            return true;
        }
    TSubUnit* element = FindElementNamed(name, accepts);
    if (!element) return false;
    SelectWithHome(engine, *element->GetUnit());
    engine.CurSubUnit = element;
    call.Report({"Select Unique unit:", "found as an unit which have a sub unit of name", name});
    return true;
}

void EvalUnqUnit(TCall& call) {
    call.Check(call.Count() >= 1 && call.Count() <= 3,
               {"=> Evaluate Unique Unit command, need to have 1 to 3 parameters: EvalUnqUnit = <UnitUniqueName> "
                "[;FixationType][;NOT]"});
    if (call.Count() == 0) return;
    const std::string_view name = call.Text(0);
    const bool found = SelectUniqueUnit(call, name);
    call.Require(found != call.Has("NOT"));
    if (!found) call.Report({"Unique unit:", name, "NOT found / FixType differs"});
}

// --- By size

TGroup* FindLargestGroup(const TCall& call, const TArea* area) {
    const TOption tag = call.FindOption("RestrictToThisTag"), kind = call.FindOption("RestrictToThisKind");
    const bool evenFixed = call.Has("EvenFixed"), byCommand = call.Has("CPCount");
    TGroup* largest = nullptr;
    int highest = -1;
    for (TGroup* group : call.Faction().Groups) {
        if ((area && !group->IsInArea(*area)) || (!evenFixed && group->HasFixedUnit())) continue;
        if (tag && group->CountElementsOfNationTag(tag.Word(0)) < group->GetSubUnitCount() / 2) continue;
        // In spite of its name the option passes over that kind; scenarios count on it.
        if (kind && group->GetKind() == kind.Int(0)) continue;
        if (const int size = byCommand ? group->GetCommandNeed() : group->GetSubUnitCount(); size > highest) {
            largest = group;
            highest = size;
        }
    }
    return largest;
}

void SelMostNumGroup(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (!call.Check(engine.CurFaction, {"=> Select Most Numerous Group: No faction selected"})) return;
    if (engine.CurGroup && call.Has("NoSelGroup"))
        return call.Report({"[Warning] Select Most Numerous Group: Evaluation skipped, NoSelGroup parameter & a group "
                            "is already selected"});
    engine.SetCurRegion(nullptr);
    const TOption within = call.FindOption("Area");
    const TArea* area = FindArea(within.Int(0, NoUID));
    if (!call.Check(!within || area,
                    {"=> Select Most Numerous Group: Area parameter but invalid Area UID (check alias)."}))
        return;

    if (TGroup* largest = FindLargestGroup(call, area)) engine.CurGroup = largest;
    const TGroup* group = engine.CurGroup;
    if (!group) return;
    engine.SetCurRegion(&call.Faction().Regions->At(group->StartSubSpace));
    engine.RegionList.push_back(group->StartSubSpace);
    engine.SubUnitList = group->RebuildElementList();
    call.Report({"Select Most Numerous Group:", group->UID, group->GetName(), "in", group->StartSubSpace,
                 call.Region().GetName()});
}

constexpr TKeyword Keywords[] = {
    {"SelectGroup", InBoth, SelectGroup},         {"SelectUnit", InBoth, SelectUnit},
    {"SelUnitsInArea", InBoth, SelUnitsInArea},   {"PickUnit", Anywhere, PickUnit},
    {"SelUnqUnit", InBoth, SelUnqUnit},           {"SelectUnqUnit", InBoth, SelUnqUnit},
    {"SelUnqSubUnit", InBoth, SelUnqSubUnit},     {"EvalUnqUnit", InConditions, EvalUnqUnit},
    {"SelMostNumGroup", InBoth, SelMostNumGroup},
};

} // namespace

std::span<const TKeyword> SelectForcesKeywords() {
    return Keywords;
}
