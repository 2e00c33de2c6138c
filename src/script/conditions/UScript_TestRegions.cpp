// Conditions on who holds a region, and on its state and its people.
#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/conditions/UConditions.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

// --- A region that the line names

bool CheckNamedRegion(TCall& call, int mostParams, std::string_view syntax) {
    call.Check(call.Count() >= 1 && call.Count() <= mostParams,
               {"=>", call.Keyword, "command, syntax is:", call.Keyword, "=", syntax});
    CheckFaction(call);
    call.Check(
        call.Count() == 0 || RegionDefs.IsRegion(call.StrictInt(0)),
        {Concat("=> ", call.Keyword, ": Param0 is not a known region (check if the alias is valid):"), call.Text(0)});
    return !call.Failed();
}

void RequireOfNamedRegion(TCall& call, bool value, const char* plainText, const char* negatedText) {
    const int region = call.StrictInt(0);
    const bool negated = call.Has("NOT");
    call.Require(value != negated);
    call.Report({Concat(call.Keyword, ':'), "Checking", region, RegionName(region), negated ? negatedText : plainText,
                 call.Satisfied()});
}

void EvalRgnOwned(TCall& call) {
    if (!CheckNamedRegion(call, 4, "RegionUID  [;NOT] [;FriendToo] [;UpdateSel]")) return;
    const int region = call.StrictInt(0);
    TFaction* owner = GameSim->Regions->GetOwner(region);
    const bool owned = owner == &call.Faction() || (owner && call.Has("FriendToo") && owner->IsAllyOf(call.Faction()));
    if (owned && call.Has("UpdateSel")) {
        call.Engine.CurFaction = owner;
        call.Engine.SetCurRegion(owner->Regions->Fetch(region));
    }
    RequireOfNamedRegion(call, owned, "is owned", "is not owned");
}

void NotEnemy(TCall& call) {
    if (!CheckNamedRegion(call, 1, "RegionUID")) return;
    const TRegion& view = call.Faction().Regions->At(call.StrictInt(0));
    call.Require(!IsHeldByEnemy(view));
    call.Report({"NotEnemy:", "Checking", view.UID, view.GetName(), "Not Enemy to ",
                 Concat(call.Faction().GetName(), ": result is "), call.Satisfied()});
}

void EvalRgnVP(TCall& call) {
    if (!CheckNamedRegion(call, 2, "RegionUID [;NOT]")) return;
    RequireOfNamedRegion(call, GameSim->Regions->GetOwnedVP(call.Faction(), call.StrictInt(0)) != 0,
                         "for the presence of VP", "for the absence of VP");
}

void EvalRgnObj(TCall& call) {
    if (!CheckNamedRegion(call, 2, "RegionUID [;NOT]")) return;
    RequireOfNamedRegion(call, GameSim->Regions->IsObjectiveHeld(call.Faction(), call.StrictInt(0)),
                         "for the presence of objective", "for the absence of objective");
}

void EvalRgnWeather(TCall& call) {
    const int region = call.StrictInt(0);
    if (!call.Check(call.Count() == 3 && RegionDefs.IsRegion(region),
                    {"=> Evaluate Region Weahter command, syntax is: EvalRgnWeather = <RegionUID>;<Operator>;<Value>"}))
        return;
    call.Require(CompareOrRoll(GameSim->Weather->GetWeather(region), call.Text(1), call.Int(2)));
    call.Report({"EvalRgnWeather:", "Weather in region", region, RegionName(region), "against", call.Int(2),
                 " - Operator:", call.Text(1), "Result:", call.Satisfied()});
}

// --- The selected region

bool CheckSyntaxAndRegion(TCall& call, bool wellFormed, std::string_view syntaxLine) {
    CheckSyntaxAndFaction(call, wellFormed, syntaxLine);
    CheckRegion(call);
    return !call.Failed();
}

void EvalRgnOwnerKind(TCall& call) {
    if (!CheckSyntaxAndRegion(call, call.Count() == 1 || call.Count() == 2,
                              "=> EvalRgnOwnerKind command, syntax is: EvalRgnOwnerKind = <FactionKind> [;<NOT>]"))
        return;
    const int kind = call.Int(0);
    if (kind < FactionKind::Major || kind > FactionKind::Tribal) {
        ++call.Errors;
        return;
    }
    const TRegion& region = call.Region();
    const TFaction* owner = region.GetCmn().Owner;
    const bool negated = SameText(call.Text(1), "NOT");
    call.Require((owner && owner->GetKind() == kind) != negated);
    call.Report({"EvalRgnOwnerKind:", region.UID, region.GetName(),
                 negated ? "NOT owned by a faction kind of value" : "owned by a faction kind of value", kind,
                 call.Satisfied()});
}

/// The owner's view, when it has a structure there that can be besieged.
const TRegion* ViewOfHolder(int region) {
    const TFaction* owner = GameSim->Regions->GetOwner(region);
    const TRegion* view = owner ? owner->Regions->Find(region) : nullptr;
    return view && view->Structures.GetMainStructure() ? view : nullptr;
}

void EvalBesieged(TCall& call) {
    if (!CheckSyntaxAndRegion(call, call.Count() <= 2,
                              "=> EvalBesieged command, syntax is: EvalBesieged = [ALL] [;NOT]"))
        return;
    const TRegion& region = call.Region();
    const TRegion* view = call.Has("ALL") ? ViewOfHolder(region.UID) : &region;
    call.Require((view && view->Contested) != call.Has("NOT"));
    const std::string whose =
        view ? Concat("is this faction is under siege: ", view->GetFaction().UID, ' ', view->GetFaction().GetName())
             : "no faction owns a structure here";
    call.Report({"EvalBesieged:", "Checking", region.UID, region.GetName(), whose, call.Satisfied()});
}

void EvalBlockaded(TCall& call) {
    if (!CheckSyntaxAndRegion(call, call.Count() <= 2,
                              "=> EvalBlockaded command, syntax is: EvalBlockaded = ALL [;NOT]"))
        return;
    const TRegion& region = call.Region();
    const TFaction* faction = call.Has("ALL") ? GameSim->Regions->GetCityOwner(region.UID) : &call.Faction();
    call.Require((faction && faction->Regions->At(region.UID).HasBlockadedHarbor()) != call.Has("NOT"));
    const std::string whose = faction ? Concat(' ', faction->UID, ' ', faction->GetName()) : "";
    call.Report({"EvalBlockaded:", "Checking", region.UID, region.GetName(),
                 Concat("if this faction is under blockade", whose), call.Satisfied()});
}

void ReportRegionValue(TCall& call, const char* label, int value) {
    call.Report({label, call.Region().GetName(), "for", call.Faction().GetName(), "Test done:", value, call.Text(0),
                 call.Text(1), ":", call.Satisfied()});
}

void RequireRegionValue(TCall& call, const char* label, int value) {
    call.Require(CompareOrRoll(value, call.Text(0), call.Int(1)));
    ReportRegionValue(call, label, value);
}

void EvalLoyalty(TCall& call) {
    if (CheckSyntaxAndRegion(call, call.Count() == 2,
                             "=> Evaluate Loyalty command, syntax is: EvalLoyalty = <Operator>;<Value>"))
        RequireRegionValue(call, "EvalLoyalty:", call.Region().GetLoyalty());
}

void EvalControl(TCall& call) {
    if (CheckSyntaxAndRegion(call, call.Count() == 2,
                             "=> Evaluate Control command, syntax is: EvalControl = <Operator>;<Value>"))
        RequireRegionValue(call, "EvalControl (with allies):", call.Region().GetOwnerControl());
}

void EvalTransportLvl(TCall& call) {
    if (!CheckSyntaxAndRegion(call, call.Count() == 3,
                              "=> Evaluate Transport Level command, syntax is: EvalTransportLvl = "
                              "<Operator>;<Value>;<Both / OnlyFuncRR / OnlyDestRR>"))
        return;
    const TRegionCmn& record = call.Region().GetCmn();
    const int network = record.TransportLvl;
    const bool builtRail = GameSim->Regions->HasStructureAttribute(record.UID, "*Railroad1*");
    const bool builtDoubleRail = GameSim->Regions->HasStructureAttribute(record.UID, "*Railroad2*");
    int level = record.HasBrokenRailway() ? network - Transport::Destroyed : network;
    if (level < Transport::Rail && builtRail) level = Transport::Rail;
    if (level < Transport::Rail && builtDoubleRail) level = Transport::DoubleRail;

    const bool ruledOut =
        (call.Has("OnlyFuncRR") && (network == Transport::DestroyedRail || builtRail || builtDoubleRail)) ||
        (call.Has("OnlyDestRR") && network < Transport::DestroyedRail);
    call.Require(!ruledOut && CompareOrRoll(level, call.Text(0), call.Int(1)));
    ReportRegionValue(call, "EvalTransportLvl:", level);
}

// --- The people

void RequireMood(TCall& call, const char* mood, int TRegionCmn::* local, int (TFaction::*average)(PopRegions) const) {
    CheckSyntaxAndFaction(
        call, call.Count() >= 2,
        Concat("=> Evaluate ", mood, " command, syntax is: ", call.Keyword, " = <Operator><;Value>[;NOT][;ALL]"));
    const bool national = call.Has("ALL"), negated = call.Has("NOT");
    if (!national) CheckRegion(call);
    if (call.Failed()) return;
    const int percent = national ? (call.Faction().*average)(PopRegions::NationalOnly) : call.Region().GetCmn().*local;
    call.Require(CompareOrRoll(percent, call.Text(0), call.Int(1)) != negated);
    call.Report({Concat(call.Keyword, ':'), call.Faction().GetName(), "Test done in ",
                 national ? "All Nat. region" : call.Region().GetName(), ": ", percent, call.Text(0), call.Text(1), ":",
                 call.Satisfied(), negated ? "(Result was Reversed)" : ""});
}

void EvalMilitancy(TCall& call) {
    RequireMood(call, "Militancy", &TRegionCmn::Militancy, &TFaction::GetAvgMilitantismPerc);
}

void EvalContentment(TCall& call) {
    RequireMood(call, "Contentment", &TRegionCmn::Contentment, &TFaction::GetAvgContentmentPerc);
}

void EvalEducation(TCall& call) {
    RequireMood(call, "Education", &TRegionCmn::Education, &TFaction::GetAvgEducationPerc);
}

// --- Counts of what is held, into a variable

void CountCtrlAreas(TCall& call) {
    const std::string_view variable = call.Text(0);
    call.Check(call.Engine.CurFaction, {"=> Count Controlled Areas: No faction selected"});
    if (!call.Check(call.Count() >= 2, {"=> Count Controlled Areas: Need the esvIntVar where to store the result, and "
                                        "one argument for each area evaluated"}))
        return;
    call.Check(TScriptEngine::IsExposedVar(variable),
               {"=> Count Controlled Areas: not recognized as an exposed var", variable});
    if (call.Failed()) return;

    int held = 0;
    for (int index = 1; index < call.Count(); ++index) {
        const TArea* area = FindArea(call.StrictInt(index));
        if (call.Check(area, {"=> Count Controlled Areas: Area not found", call.Text(index)}))
            held += GameSim->Regions->GetOwnedVPInArea(*area, call.Faction()) == GameSim->Regions->GetVPInArea(*area);
    }
    call.Engine.SetExposedVar(variable, held);
    call.Report({"Count Controlled Areas:", call.Faction().GetName(), "controls entirely", held,
                 "area(s), value stored in", variable});
}

void CountVP(TCall& call) {
    const std::string_view variable = call.Text(0);
    call.Check(call.Engine.CurFaction, {"=> Count VP: No faction selected"});
    call.Check(call.Count() == 1, {"=> Count VP: Need the esvIntVar where to store the result"});
    call.Check(call.Count() == 0 || TScriptEngine::IsExposedVar(variable),
               {"=> Count VP: not recognized as an exposed var", variable});
    if (call.Failed()) return;
    call.Faction().RecountHeldObjectives(); // the last count may be from before the turn's conquests
    const int held = call.Faction().GetObjectivesHeld();
    call.Engine.SetExposedVar(variable, held);
    call.Report({"Count VP:", call.Faction().GetName(), "possess: ", held, " VP(s), value stored in", variable});
}

constexpr TKeyword Keywords[] = {
    {"EvalRgnOwned", InConditions, EvalRgnOwned},
    {"NotEnemy", InConditions, NotEnemy},
    {"EvalRgnVP", InConditions, EvalRgnVP},
    {"EvalRgnObj", InConditions, EvalRgnObj},
    {"EvalRgnWeather", InConditions, EvalRgnWeather},
    {"EvalRgnOwnerKind", InConditions, EvalRgnOwnerKind},
    {"EvalBesieged", InConditions, EvalBesieged},
    {"EvalBlockaded", InConditions, EvalBlockaded},
    {"EvalLoyalty", InConditions, EvalLoyalty},
    {"EvalControl", InConditions, EvalControl},
    {"EvalTransportLvl", InConditions, EvalTransportLvl},
    {"EvalMilitancy", InConditions, EvalMilitancy},
    {"EvalContentment", InConditions, EvalContentment},
    {"EvalEducation", InConditions, EvalEducation},
    {"CountCtrlAreas", Anywhere, CountCtrlAreas},
    {"CountVP", Anywhere, CountVP},
};

} // namespace

std::span<const TKeyword> TestRegionsKeywords() {
    return Keywords;
}
