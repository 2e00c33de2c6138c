// Actions that give a leader of the computer opponent a standing mission, or take it away.
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "rules/UAIAgentDef.h"
#include "script/UActionParams.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

constexpr int MostListed = 127;
constexpr int ScriptedPriority = 500;

// The lines of AI.AddLeaderAgent arrive with their aliases as they were written.
int ReadUID(const TCall& call, int index) {
    return ReadNumber(GetLocalString(call.Text(index)));
}

/// The UIDs after an option's name. A word that names none counts as an error and is left out.
/// Nothing when there are too many.
std::optional<TIntList> ReadUIDList(TCall& call, std::string_view option, int uidCount, std::string_view invalid,
                                    std::string_view tooMany) {
    const TOption words = call.FindOption(option);
    if (!call.Check(CountOf(words.Values) <= MostListed, {tooMany, MostListed})) return std::nullopt;
    TIntList uids;
    for (std::string_view written : words.Values) {
        const std::string word = ResolveAliases(written);
        const int uid = StrToIntDef(word);
        if (call.Check(uid >= 0 && uid < uidCount, {"=> AI.AddLeaderAgent", word, invalid})) uids.AddInt(uid);
    }
    return uids;
}

/// By now the leader may have been given a better model.
const TSubUnit* FindByModel(const TFaction& faction, const TModel* model, int regionUID) {
    constexpr auto Tech = &TModel::TechUpg, Train = &TModel::TrainUpg;
    constexpr struct {
        int TModel::* Upgrade;
        int Steps;
    } Search[] = {{Tech, 0}, {Tech, 1}, {Train, 1}, {Tech, 2}, {Tech, 2}, {Train, 2}};

    for (const auto& [upgrade, steps] : Search) {
        const TModel* next = model;
        for (int step = 0; step < steps && next; ++step) next = Models.TryGet(next->*upgrade);
        if (!next) continue;
        model = next;
        if (const TSubUnit* element = faction.GetSubUnitByModel(model->UID, IfMissing::Silent, regionUID))
            return element;
    }
    return nullptr;
}

const TModel* ReadLeaderModel(TCall& call) {
    const int uid = ReadUID(call, 1);
    if (!call.Check(uid >= (sysErroneousZero ? 1 : 0), {"=> AI.AddLeaderAgent: Leader UID is too low, value", uid}))
        return nullptr;

    const TModel* model = nullptr;
    if (!call.Has("UnitRef")) {
        model = Models.TryGet(uid);
        if (model) call.Report({"Search is by Model Definition", uid, model->Name});
    } else if (const TUnitDef* def = UnitDefs.TryGet(uid); def && !def->Models.empty()) {
        model = def->GetFirstModel();
        if (model)
            call.Report({"Search is by Unit Definition", uid, def->Name, "Model found is", model->UID, model->Name});
    }
    call.Check(model, {"=> AI.AddLeaderAgent: Leader UID is unknown, value", uid});
    return model;
}

const TSubUnit* FindLeader(TCall& call) {
    if (const TSubUnit* selected = call.Engine.CurSubUnit; selected && SameText(call.Text(1), "cusubunit")) {
        const bool valid = selected->IsLeader() && selected->GetFaction() == &call.Faction();
        return call.Check(valid, {"=> AI.AddLeaderAgent: cusubunit specified but this is not a valid leader."})
                   ? selected
                   : nullptr;
    }
    const TModel* model = ReadLeaderModel(call);
    if (!model) return nullptr;

    const TRegion* region = call.Has("SelRegion") ? call.Engine.CurRegion : nullptr;
    if (region) call.Report({"Search restricted to", region->UID, region->GetName()});
    const TSubUnit* leader = FindByModel(call.Faction(), model, region ? region->UID : NoUID);
    if (!leader)
        call.Report({"[WARNING] AI.AddLeaderAgent: Leader not found, searching", model->UID, model->Name,
                     "Tech & Train Upg searched too on 2 levels deep search."});
    return leader;
}

void AddLeaderAgent(TCall& call) {
    constexpr std::string_view Syntax =
        "=> AI.AddLeaderAgent: Syntax is AI.AddLeaderAgent = <AgentUID>; <LeaderUID_or_cuSubUnit> [;<Regions UID1 UID2 "
        "UID3 ...>] [;<SelRegion>] [;<UnitRef>] [; <Areas UID1 UID2 UID3 ...>]";
    if (!call.Check(call.Count() >= 3, {Syntax}) ||
        !call.Check(call.Engine.CurFaction, {"=> AI.AddLeaderAgent: No Defined faction."}))
        return;
    const auto regions = ReadUIDList(call, "Regions", RegionDefs.Count(), "is not a valid region alias",
                                     "=> AI.AddLeaderAgent: Too many regions listed, max is");
    if (!regions) return;
    const auto areas = ReadUIDList(call, "Areas", Areas.Count(), "is not a valid Area alias",
                                   "=> AI.AddLeaderAgent: Too many Areas listed, max is");
    const int uid = ReadUID(call, 0);
    if (!areas || !call.Check(uid >= 0, {Syntax, uid}) ||
        !call.Check(uid < AIAgentDefs.Count(),
                    {"=> AI.AddLeaderAgent: Agent UID is too high, value", uid, "Max Value", AIAgentDefs.Count() - 1}))
        return;
    const TSubUnit* leader = FindLeader(call);
    if (!leader) return;

    const std::string& name = AIAgentDefs.Get(uid)->Name;
    TAIAgent* agent = call.Faction().AI.Guide->AddLeaderAgent(leader, uid);
    if (!agent)
        return call.Report(
            {"AI.AddLeaderAgent", "Failed to add Agent", uid, name, "on leader", leader->UID, leader->GetName()});
    agent->Priority = ScriptedPriority;
    agent->ObjectiveRegions = *regions;
    agent->RestrictionAreas = *areas;
    call.Report({"AI.AddLeaderAgent", "Added successfully Agent", uid, name, "on leader", leader->UID,
                 leader->GetName(), "with", regions->Count(), "regions in objectives list.", areas->Count(),
                 "areas in restriction list."});
}

void RemAgent(TCall& call) {
    constexpr std::string_view Syntax = "=> AI.RemAgent: Syntax is AI.RemAgent = <AgentUID>";
    if (!call.Check(call.Engine.CurFaction, {"=> AI.RemAgent: No Defined faction."})) return;
    const TSubUnit* leader = call.Engine.CurSubUnit;
    if (!leader) return call.Report({"[Warning] AI.RemAgent: No Defined subunit."});
    const TAIAgentDef* def = AIAgentDefs.TryGet(call.Int(0));
    if (!call.Check(call.Count() == 1, {Syntax}) || !call.Check(def, {Syntax, call.Text(0)})) return;

    const bool removed = call.Faction().AI.Guide->RemAgent(*leader, def->UID, RecalcHosts::Yes);
    call.Report({"AI.RemAgent", removed ? "Removed successfully Agent" : "Failed to remove Agent", def->UID, def->Name,
                 "on subunit", leader->UID, leader->GetName()});
}

constexpr TKeyword Keywords[] = {
    {"AI.AddLeaderAgent", InActions, AddLeaderAgent},
    {"AI.RemAgent", InActions, RemAgent},
};

} // namespace

std::span<const TKeyword> AgentsKeywords() {
    return Keywords;
}
