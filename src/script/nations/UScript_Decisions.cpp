// Actions on regional decisions: how many a faction has, where they are barred, and which are under way.
#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"
#include "script/UActionParams.h"
#include "world/map/UArea.h"
#include "world/views/URegion.h"

namespace {

void ChgRgnDecisionFP(TCall& call) {
    if (!CheckPairs(call, "ChgRgnDecisionFP", "RgnDecisionUID|Variation")) return;
    TFaction& faction = call.Faction();
    for (const auto& [uid, change] : ReadPairs(call)) {
        const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(uid);
        if (!call.Check(def, {"=> Syntax is ChgRgnDecisionFP = [;<RgnDecisionUID|Variation>] ..", uid})) return;
        faction.ChangeDecisionLimit(uid, change);
        call.Report({"ChgRgnDecisionFP: Current Region Decisions allowed", def->Name, faction.GetDecisionsLeft(uid)});
    }
}

void RequireFactionAndRegion(TCall& call) {
    RequireFaction(call, call.Keyword);
    call.Check(call.Engine.CurRegion, {Concat("=> ", call.Keyword, ", No region selected")});
}

int ReadStartTurn(const TCall& call) {
    if (SameText(call.Text(1), "CURRENT")) return GameSim->CurrentTurn;
    return CountOf(call.Text(1)) == DateLength ? call.Turn(1) : -1;
}

void Record(TCall& call, const TRgnDecisionDef& def, int start) {
    TFaction& faction = call.Faction();
    const TRegion& region = call.Region();
    const int now = GameSim->CurrentTurn;
    if (start > now)
        call.Report({"[WARNING] AddRgnDecisionAct, the decision can't be added in the future", def.Name, "Turn Added",
                     start, "Current Turn", now});
    else if (now >= start + def.GetDuration())
        call.Report({"[WARNING] AddRgnDecisionAct, the decision is already too old, compared to its duration", def.Name,
                     "Turn Added", start, "Current Turn", now, "Duration", def.GetDuration()});
    else if (faction.CanTakeRegionDecision(region.UID, def.UID, now, DecisionCheck::NewRequest) != DecisionCode::Valid)
        call.Report(
            {"[WARNING] AddRgnDecisionAct, the decision can't be added, some conditions are not met", def.Name});
    else if (faction.AddTakenDecision(region.UID, def.UID, start))
        call.Report({"AddRgnDecisionAct", "The decision", def.Name, "is now active in", region.UID, region.GetName(),
                     "with a start turn of", start, "(current turn is:", now, ")"});
    else
        call.Report({"[WARNING] AddRgnDecisionAct",
                     "the decision was not added, an identical decision was already there", def.Name});
}

void AddRgnDecisionAct(TCall& call) {
    if (!call.Check(call.Count() >= 2, {"=> Syntax is AddRgnDecisionAct = <RgnDecisionUID>;<yyyy/mm/dd_or_CURRENT>"}))
        return;
    const int uid = call.Int(0), start = ReadStartTurn(call);
    RequireFactionAndRegion(call);
    call.Check(start >= 1, {"=> AddRgnDecisionAct, Invalid turn added, erroneous date, turn added", start});
    call.Check(uid >= 1 && uid < RgnDecisionDefs.Count(), {"=> AddRgnDecisionAct, Invalid decision, UID found", uid});
    if (!call.Failed()) Record(call, *RgnDecisionDefs.Get(uid), start);
}

void RemRgnDecisionAct(TCall& call) {
    if (!call.Check(call.Count() > 0, {"=> Syntax is RemRgnDecisionAct = <RgnDecisionDefUID_or_Attribute>"})) return;
    const int uid = call.Int(0, 0);
    RequireFactionAndRegion(call);
    call.Check(uid <= 0 || uid < RgnDecisionDefs.Count(), {"=> RemRgnDecisionAct, Invalid decision, UID found", uid});
    if (call.Failed()) return;

    const TRegion& region = call.Region();
    if (uid > 0) {
        const std::string& name = RgnDecisionDefs.Get(uid)->Name;
        if (call.Faction().RemoveTakenDecision(region.UID, uid))
            call.Report(
                {"RemRgnDecisionAct", "The decision", name, "has been removed in", region.UID, region.GetName()});
        else
            call.Report({"[WARNING] RemRgnDecisionAct", "No such decision to remove in the current region", name,
                         region.UID, region.GetName()});
    } else if (call.Faction().RemoveTakenDecisionWithAttrib(region.UID, call.Text(0))) {
        call.Report({"RemRgnDecisionAct", "The decision with attribute", call.Text(0), "has been removed in",
                     region.UID, region.GetName()});
    } else {
        call.Report(
            {"[WARNING] RemRgnDecisionAct", "The decision with attribute", call.Text(0), region.UID, region.GetName()});
    }
}

const TArea* ReadExcludedArea(TCall& call, int lowestUID) {
    call.Check(call.Count() == 1, {"=> Syntax is", call.Keyword, "= <AreaUID>"});
    RequireFaction(call, call.Keyword);
    if (call.Failed()) return nullptr;
    const int uid = call.Int(0, lowestUID - 1);
    const TArea* area = uid >= lowestUID ? FindArea(uid) : nullptr;
    call.Check(area, {Concat("=> ", call.Keyword, ", Invalid Area, UID found"), uid});
    return area;
}

void AddRgnDecisionExcl(TCall& call) {
    const TArea* area = ReadExcludedArea(call, 0);
    if (!area) return;
    call.Faction().Economy.DecisionExcludedAreas.AddUnique(area->UID);
    call.Report({"AddRgnDecisionExcl, Area", area->UID, area->Name, "added"});
}

void RemRgnDecisionExcl(TCall& call) {
    const TArea* area = ReadExcludedArea(call, 1);
    if (!area) return;
    call.Faction().Economy.DecisionExcludedAreas.RemoveInt(area->UID);
    call.Report({"RemRgnDecisionExcl, Area", area->UID, area->Name, "deleted"});
}

constexpr TKeyword Keywords[] = {
    {"ChgRgnDecisionFP", InActions, ChgRgnDecisionFP},     {"AddRgnDecisionAct", InActions, AddRgnDecisionAct},
    {"RemRgnDecisionAct", InActions, RemRgnDecisionAct},   {"AddRgnDecisionExcl", InActions, AddRgnDecisionExcl},
    {"RemRgnDecisionExcl", InActions, RemRgnDecisionExcl},
};

} // namespace

std::span<const TKeyword> DecisionsKeywords() {
    return Keywords;
}
