// Conditions on colonial status, control points and spheres of influence.
#include "factions/UFaction.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/conditions/UConditions.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

void NoteIfNoFaction(TCall& call, const char* note) {
    if (!call.Engine.CurFaction) call.Report({Concat(call.Keyword, ": No faction, this will be"), note});
}

/// False after an error, also an earlier one of the line, and for a region outside all colonial areas.
bool CheckColonialRegion(TCall& call, int region) {
    if (call.Count() == 0 || !call.Check(RegionDefs.IsRegion(region),
                                         {Concat("=> ", call.Keyword, ": Region alias is not correct:"), call.Text(0)}))
        return false;
    if (GameSim->Colonies->GetAreaOfRegion(region)) return !call.Failed();
    call.Report({Concat("[Warning] ", call.Keyword, ": The region is not in a colonial area"), region});
    return false;
}

/// Nothing after an error, also an earlier one of the line.
const TColonialArea* CheckColonialArea(TCall& call) {
    if (call.Count() == 0) return nullptr;
    const int uid = call.Int(0, NoUID);
    const TColonialArea* colony = GameSim->Colonies->FindArea(uid);
    call.Check(FindArea(uid), {Concat("=> ", call.Keyword, ": Area alias is not correct:"), call.Text(0)});
    call.Check(colony && RegionDefs.IsRegion(colony->CapitalUID),
               {Concat("=> ", call.Keyword, ": The Area alias is not colonial area, see the file ColonialAreas.ini"),
                call.Text(0)});
    return call.Failed() ? nullptr : colony;
}

/// Tests the status in the region. `uid` and `name` are those of what the line has named.
void RequireStatus(TCall& call, int region, int uid, std::string_view name) {
    const TFaction* faction = call.Engine.CurFaction;
    const int status =
        faction ? faction->Regions->At(region).ColonialStatus : GameSim->Regions->GetMaxColonialStatus(region);
    const std::string_view comparator = call.Text(1);
    RequireComparison(call, status, comparator, call.Int(2));

    const std::string label = ColonialTypeLabel(status), wanted = ColonialTypeLabel(call.Int(2));
    if (faction)
        return call.Report({call.Keyword, uid, name, "for", faction->GetName(), "Test done:", label, comparator, wanted,
                            ":", call.Satisfied()});
    const TFaction* top = GameSim->Regions->GetTopColonialFaction(region);
    call.Report({call.Keyword, uid, name, "Highest status found in the region:", label,
                 top ? Concat("from faction ", top->UID, ' ', top->GetName()) : "no faction found,",
                 "Test done:", label, comparator, comparator, wanted, ":", call.Satisfied()});
}

void EvalColStatus(TCall& call) {
    call.Check(call.Count() == 3,
               {"=> EvalColStatus command, syntax is: EvalColStatus = <RgnUID>;<Operator>;<Status>"});
    NoteIfNoFaction(call, "an absolute test");
    const int region = call.Int(0, NoUID);
    if (CheckColonialRegion(call, region)) RequireStatus(call, region, region, RegionName(region));
}

void EvalColStatusArea(TCall& call) {
    call.Check(call.Count() == 3,
               {"=> EvalColStatusArea command, syntax is: EvalColStatusArea = <ColAreaUID>;<Operator>;<Status>"});
    NoteIfNoFaction(call, "an absolute test");
    if (const TColonialArea* colony = CheckColonialArea(call))
        RequireStatus(call, colony->CapitalUID, colony->UID, colony->Area->Name);
}

void EvalColPen(TCall& call) {
    call.Check(call.Count() == 3 || call.Count() == 4,
               {"=> EvalColPen command, syntax is: EvalColPen = <RgnUID>;<Operator>;<Status>[;<ExcludeTag>]"});
    NoteIfNoFaction(call, "a global test");
    const int region = call.Int(0, NoUID);
    if (!CheckColonialRegion(call, region)) return;

    const TFaction* faction = call.Engine.CurFaction;
    const TFaction* excluded = call.Count() == 4 ? TScriptEngine::GetFactionByTag(call.Text(3)) : nullptr;
    const int points = faction ? faction->Regions->At(region).ColonialCP
                               : GameSim->Regions->GetMaxRivalColonialPoints(region, excluded);
    RequireComparison(call, points, call.Text(1), call.Int(2));
    const std::string whose =
        faction    ? Concat("for ", faction->GetName())
        : excluded ? Concat("Highest CP in the region: ", points, " excluding faction ", excluded->UID, ' ',
                            excluded->GetName())
                   : Concat("Highest CP found in the region: ", points, " no faction excluded, Test done:");
    call.Report({"EvalColPen", region, RegionName(region), whose, "Test done:", points, call.Text(1), call.Int(2), ":",
                 call.Satisfied()});
}

void EvalSOI(TCall& call) {
    call.Check(call.Count() == 3, {"=> EvalSOI command, syntax is: EvalSOI = <ColAreaUID>;<Operator>;<Value>"});
    call.NeedFaction("EvalSOI");
    const TColonialArea* colony = call.Failed() ? nullptr : CheckColonialArea(call);
    if (!colony) return;
    const int level = call.Faction().Diplomacy.SpheresOfInfluence.GetValue(colony->UID, colSOIValDefault);
    RequireComparison(call, level, call.Text(1), call.Int(2));
    call.Report({"EvalSOI", colony->UID, colony->Area->Name, "for", call.Faction().GetName(), "Test done:", level,
                 call.Text(1), call.Int(2), ":", call.Satisfied()});
}

constexpr TKeyword Keywords[] = {
    {"EvalColStatus", InConditions, EvalColStatus},
    {"EvalColStatusArea", InConditions, EvalColStatusArea},
    {"EvalColPen", InConditions, EvalColPen},
    {"EvalSOI", InConditions, EvalSOI},
};

} // namespace

std::span<const TKeyword> TestColoniesKeywords() {
    return Keywords;
}
