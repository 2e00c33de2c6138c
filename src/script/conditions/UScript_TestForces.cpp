// Conditions on what is selected, on the number and power of forces, and on what the war has brought.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/conditions/UConditions.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

// --- The selection

void RequireSelected(TCall& call, const void* selected, const char* caption) {
    call.Require((selected != nullptr) != call.Has("NOT"));
    call.Report({caption, call.Satisfied()});
}

void EvalFactionSel(TCall& call) {
    RequireSelected(call, call.Engine.CurFaction, "Evaluate Faction Selected :");
}

void EvalRegionSel(TCall& call) {
    RequireSelected(call, call.Engine.CurRegion, "Evaluate Region Selected :");
}

void EvalGroupSel(TCall& call) {
    RequireSelected(call, call.Engine.CurGroup, "Evaluate Froup Selected :");
}

void EvalUnitSel(TCall& call) {
    RequireSelected(call, call.Engine.CurUnit, "Evaluate Unit Selected :");
}

void EvalSubUnitSel(TCall& call) {
    RequireSelected(call, call.Engine.CurSubUnit, "Evaluate Sub Unit Selected :");
}

void EvalSubUnitCount(TCall& call) {
    if (!call.Check(call.Count() == 1 || call.Count() == 2,
                    {"=> Evaluate SubUnit Count command, syntax is: EvalSubUnitCount = <Operator>;<Value>"}))
        return;
    const std::string_view comparator = call.Text(0);
    const int count = CountOf(call.Engine.SubUnitList), reference = call.Count() == 2 ? call.Int(1) : 100;
    call.Require(SameText(comparator, "DICE_NOT") ? Dice(reference) >= count
                                                  : CompareOrRoll(count, comparator, reference));
    call.Report({"EvalSubUnitCount:", "Selected SUs:", count, "against", reference, " - Operator:", comparator,
                 "Result:", call.Satisfied()});
}

// --- Numbers of units

/// The comparison of CountUnits and CountUnitDef. Against a die, it is a low count that holds.
void RequireCount(TCall& call, int count, std::string_view comparator, int reference) {
    const std::string caption = Concat(call.Keyword, " evaluated:");
    if (comparator == "DICE") {
        const int roll = Dice(reference);
        call.Require(count < roll);
        return call.Report({caption, "Checking", count, "vs Dice Roll of ", roll, call.Satisfied()});
    }
    const auto holds = Compare(count, comparator, reference);
    if (!holds) return;
    call.Require(*holds);
    if (comparator == "=") return call.Report({caption, "Checking", reference, "equal to", count, call.Satisfied()});
    const char* relation = comparator == "<="   ? "at most equal to"
                           : comparator == ">=" ? "at least equal to"
                           : comparator == "<"  ? "lower than"
                                                : "greater than";
    call.Report({caption, "Checking", count, relation, reference, call.Satisfied()});
}

template <class Count>
int SumOverViews(const TFaction& faction, RegionSpan regions, Count count) {
    int sum = 0;
    for (int region : regions)
        if (const TRegion* view = faction.Regions->Find(region)) sum += count(*view);
    return sum;
}

void CountUnits(TCall& call) {
    const int place = call.StrictInt(0), subType = call.Int(3);
    const bool inArea = call.Flag(1);
    if (!call.Check(call.Count() == 6 && (inArea || RegionDefs.IsRegion(place)),
                    {"=> CountUnits command, need to have 6 parameters, syntax is: EvalUnits = AreaOrRegionUID; "
                     "UIDType; FacUID; SubTypeUID; Operator; Value"}))
        return;
    const auto factionUID = ParseInt(call.Text(2));
    const TFaction* faction = factionUID ? GameSim->Factions->GetFactionByUID(*factionUID, IfMissing::Log)
                                         : TScriptEngine::GetFactionByTag(call.Text(2));
    call.Check(!inArea || FindArea(place), {"=> CountUnits command, the Area", call.Int(0), "is unknown."});
    call.Check(faction, {"=> CountUnits command, the Faction", call.Int(2, 0), "is unknown."});
    call.Check(subType < SubType::Count, {"=> CountUnits command, SubType too high.", subType});
    if (call.Failed()) return;

    const TCodeSet subTypes{subType == -1 ? EveryMember : subType};
    const int count = SumOverViews(*faction, inArea ? RegionSpan(*FindArea(place)) : RegionSpan(&place, 1),
                                   [&](const TRegion& view) { return view.CountUnitsOfSubTypes(subTypes); });
    // This keyword knows no strict comparisons.
    if (const std::string_view comparator = call.Text(4); comparator != "<" && comparator != ">")
        RequireCount(call, count, comparator, call.Int(5));
}

void CountUnitDef(TCall& call) {
    constexpr int WholeMap = -1, CurrentRegion = -2;
    const bool wellFormed =
        call.Check(call.Count() == 4, {"=> CountUnitDef command, need to have 4 parameters, syntax is: CountUnitDef = "
                                       "MAPorREGorAreaUID; UnitDefType; Operator; Value"});
    call.Check(call.Engine.CurFaction, {"=> CountUnitDef command, no faction selected."});
    if (!wellFormed) return;
    const int place = call.Text(0) == "MAP" ? WholeMap : call.Text(0) == "REG" ? CurrentRegion : call.StrictInt(0);
    const TUnitDef* def = UnitDefs.TryGet(call.StrictInt(1));
    call.Check(place == WholeMap || place == CurrentRegion || FindArea(place),
               {"=> CountUnitDef command, unknown Area Alias ", call.Text(0)});
    call.Check(place != CurrentRegion || call.Engine.CurRegion, {"=> CountUnitDef command, no region selected."});
    call.Check(def, {"=> CountUnitDef command, unknown UnitDef Alias ", call.Text(1)});
    if (call.Failed()) return;

    const std::vector<int> regions = place == WholeMap        ? AllRegionUIDs()
                                     : place == CurrentRegion ? std::vector<int>{call.Region().UID}
                                                              : std::vector<int>(*FindArea(place));
    const int count = SumOverViews(call.Faction(), regions, [&](const TRegion& view) {
        return view.CountUnitsOfDef(*def, TRegion::WithCombined::Yes);
    });
    RequireCount(call, count, call.Text(2), call.Int(3));
}

// --- Power

bool HasPowerParams(const TCall& call) {
    return call.Count() == 5 || call.Count() == 6;
}

void CheckForceKind(TCall& call) {
    const std::string kind = UpperCase(call.Text(0));
    call.Check(kind == "LAND" || kind == "NAV", {Concat("=> ", call.Keyword, ": Unknown kind specified"), kind});
}

/// Tests the faction's power in percent of its enemies', and gives it. Allies count for half.
int RequirePowerRatio(TCall& call, RegionSpan regions) {
    const int kind = SameText(call.Text(0), "NAV") ? ForceKind::Naval : ForceKind::Land;
    const int forAWhile = call.Int(4), forGood = call.Count() == 6 ? call.Int(5) : forAWhile;
    const TFixedWeights fixed{forGood, forAWhile, forAWhile, forAWhile, forAWhile};
    const TRegionCmns& commons = *GameSim->Regions;
    const int faction = call.Faction().UID;
    const std::int64_t own = commons.GetFactionPowerInRegions(regions, faction, fixed, kind);
    const int allied = commons.GetAlliedPowerInRegions(regions, faction, fixed, kind);
    const int enemy = commons.GetEnemyPowerInRegions(regions, faction, fixed, kind);
    const int ratio = Round((own + (allied - own) / 2) * 100.0 / std::max(1, enemy));
    RequireComparison(call, ratio, call.Text(3), call.Int(2));
    return ratio;
}

void CheckPowerRatio(TCall& call) {
    call.Check(HasPowerParams(call), {"=> Wrong nnmber of parameters, syntax is CheckPowerRatio = "
                                      "Kind|Range|Ratio|Operator|FixedPercNoPerm|<>FixedPercPerm>"});
    CheckFaction(call);
    CheckRegion(call);
    if (HasPowerParams(call)) CheckForceKind(call);
    if (call.Failed()) return;
    const TRegion& region = call.Region();
    const int ratio = RequirePowerRatio(call, RegionDefs.GetRegionsList(region.UID, std::max(0, call.Int(1))));
    call.Report({"CheckPowerRatio", "Around", region.UID, region.GetName(), "Dist = ", call.Int(1), "for",
                 call.Faction().GetName(), "Test done:", ratio, call.Text(3), call.Int(2), ":", call.Satisfied()});
}

void EvalAreaPowerRatio(TCall& call) {
    call.Check(HasPowerParams(call), {"=> Wrong number of parameters, syntax is EvalAreaPowerRatio = "
                                      "Kind|AreaUID|Ratio|Operator|FixedPercNoPerm|<FixedPercPerm>"});
    CheckFaction(call);
    if (!HasPowerParams(call)) return;
    const TArea* area = FindArea(call.StrictInt(1));
    call.Check(area, {"=> EvalAreaPowerRatio: Invalid Area UID"});
    CheckForceKind(call);
    if (call.Failed()) return;
    const int ratio = RequirePowerRatio(call, *area);
    call.Report({"EvalAreaPowerRatio", "In", area->UID, area->Name, "for", call.Faction().GetName(),
                 "Test done:", ratio, call.Text(3), call.Int(2), ":", call.Satisfied()});
}

// --- Battles, prisoners, replacements and generations

void EvalBattles(TCall& call) {
    if (!CheckSyntaxAndFaction(call, call.Count() == 4,
                               "=> Evaluate Battles command, syntax is: EvalBattles = <Operator>;<No. of "
                               "Battles>;<Operator>;<Value>"))
        return;
    int battles = 0;
    for (int moraleChange : call.Faction().Victory.TurnBattleValues)
        battles += Compare(moraleChange, call.Text(2), call.Int(3)).value_or(false);
    RequireComparison(call, battles, call.Text(0), call.Int(1));
    call.Report({"EvalBattles:", call.Faction().GetName(), call.Text(0), call.Int(1), "Battles with an NM change of ",
                 call.Text(2), call.Int(3), "Result:", call.Satisfied()});
}

void EvalPrisoners(TCall& call) {
    if (!CheckSyntaxAndFaction(call, call.Count() == 3,
                               "=> Evaluate Prisoners, syntax is: EvalPrisoners = FactionTag_or_XXX ; Operator (one "
                               "of: =, <, >, <=, >=, DICE) ; Value"))
        return;
    const int prisoners = call.Faction().GetPrisonersOf(call.Text(0));
    call.Require(CompareOrRoll(prisoners, call.Text(1), call.Int(2)));
    call.Report({"EvalPrisoners:", call.Faction().GetName(), "Tag (XXX means all):", call.Text(0), "Current Number",
                 prisoners, "against", call.Int(2), " - Operator:", call.Text(1), "Result:", call.Satisfied()});
}

void EvalReplacement(TCall& call) {
    if (!CheckSyntaxAndFaction(call, call.Count() == 4,
                               "=> Evaluate Replacements, syntax is: EvalReplacement = FactionTag ; FamilyUID ; "
                               "Operator (one of: =, <, >, <=, >=, DICE) ; Value"))
        return;
    const int count = call.Faction().GetRemplNumber(call.Text(0), call.Int(1), ReplacementList::Current);
    call.Require(CompareOrRoll(count, call.Text(2), call.Int(3)));
    call.Report({"EvalReplacement:", call.Faction().GetName(), "RPL:", call.Text(0), ModelFamilyLabel(call.Int(1)),
                 "Current Number", count, "against", call.Int(3), " - Operator:", call.Text(2),
                 "Result:", call.Satisfied()});
}

void RequireObsolete(TCall& call, bool (TFaction::*isObsolete)(std::string_view) const, const char* what) {
    call.Check(call.Count() == 1 || call.Count() == 2,
               {Concat("=> ", call.Keyword, ", Syntax is ", call.Keyword, " = GenerationTag [;NOT]")});
    call.NeedFaction(call.Keyword);
    if (call.Failed()) return;
    const TFaction& faction = call.Faction();
    const bool negated = call.Has("NOT");
    call.Require((faction.*isObsolete)(call.Text(0)) != negated);
    call.Report({Concat(call.Keyword, ':'), "Checking if this", what,
                 negated ? "Generation Tag is NOT obsolete" : "Generation Tag is obsolete", faction.UID,
                 faction.GetName(), call.Satisfied()});
}

void IsObsoleteModelGen(TCall& call) {
    RequireObsolete(call, &TFaction::IsObsoleteModelGen, "Model");
}

void IsObsoleteStrucGen(TCall& call) {
    RequireObsolete(call, &TFaction::IsObsoleteStrucGen, "Structure");
}

constexpr TKeyword Keywords[] = {
    {"EvalFactionSel", InConditions, EvalFactionSel},
    {"EvalRegionSel", InConditions, EvalRegionSel},
    {"EvalGroupSel", InConditions, EvalGroupSel},
    {"EvalUnitSel", InConditions, EvalUnitSel},
    {"EvalSubUnitSel", InConditions, EvalSubUnitSel},
    {"EvalSubUnitCount", InConditions, EvalSubUnitCount},
    {"CountUnits", InConditions, CountUnits},
    {"CountUnitDef", InConditions, CountUnitDef},
    {"CheckPowerRatio", InConditions, CheckPowerRatio},
    {"EvalAreaPowerRatio", InConditions, EvalAreaPowerRatio},
    {"EvalBattles", InConditions, EvalBattles},
    {"EvalPrisoners", InConditions, EvalPrisoners},
    {"EvalReplacement", InConditions, EvalReplacement},
    {"IsObsoleteModelGen", InConditions, IsObsoleteModelGen},
    {"IsObsoleteStrucGen", InConditions, IsObsoleteStrucGen},
};

} // namespace

std::span<const TKeyword> TestForcesKeywords() {
    return Keywords;
}
