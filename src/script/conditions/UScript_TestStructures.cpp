// Conditions on the structures of regions and on what they produce.
#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "script/conditions/UConditions.h"
#include "script/conditions/UStructureTest.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr std::string_view AllFactions = "FACALL";

/// Without a faction, those of all.
const TStructureList* StructuresIn(int region, const TFaction* faction) {
    if (!faction) return &GameSim->Regions->GetItem(region).Structures;
    const TRegion* view = faction->Regions->Find(region);
    return view ? &view->Structures : nullptr;
}

void EvalRgnStruc(TCall& call) {
    TScriptEngine& engine = call.Engine;
    TFaction* faction = TScriptEngine::GetFactionByTag(call.Text(1));
    int region = call.StrictInt(0);
    call.Check((call.Count() == 3 || call.Count() == 4) && (faction || call.Text(1) == AllFactions),
               {"=> EvalRgnStruc command, syntax is: EvalRgnStruc = RegionUID; <FactionValue>; <StructureSearchType "
                "(one of STRUCKIND, STRUCDEF, STRUCSUB, STRUCFAM, STRUCATR) value >[;NOT]"});
    call.Check(call.Count() == 0 || region == NoUID || RegionDefs.IsRegion(region),
               {"=> EvalRgnStruc: Param0 is not a known region (check if the alias is valid):", call.Text(0)});
    if (call.Failed()) return;
    if (region == NoUID && engine.CurRegion) region = engine.CurRegion->UID;
    if (region == NoUID) return call.Report({"[Warning] EvalRgnStruc", "The region is still at -1, exiting silently."});

    const TStructureList* structures = StructuresIn(region, faction);
    const TStructure* found = structures ? structures->FindFirst(TStructureTest(call)) : nullptr;
    if (!faction && found) faction = found->Faction;
    if (faction) {
        engine.CurFaction = faction;
        engine.SetCurRegion(faction->Regions->Find(region));
    }
    const bool negated = call.Has("NOT");
    call.Require((found != nullptr) != negated);
    call.Report({"EvalRgnStruc:", "Checking", region, RegionName(region),
                 negated ? "for the absence of a particular structure" : "for the presence of a particular structure",
                 call.Satisfied()});
}

void EvalStrucCount(TCall& call) {
    TFaction* faction = TScriptEngine::GetFactionByTag(call.Text(1));
    const TArea* area = FindArea(call.StrictInt(0));
    call.Check(call.Count() == 5 && (faction || call.Text(1) == AllFactions),
               {"=> EvalStrucCount command, syntax is: EvalStrucCount = AreaUID_or_MAP; <FactionValue>; "
                "<StructureSearchCriteria (one of STRUCKIND, STRUCDEF, STRUCSUB, STRUCFAM, STRUCATR) value > "
                "<Operator> <ValueToCompareWith>"});
    call.Check(call.Count() == 0 || area || call.Text(0) == "MAP",
               {"=> EvalStrucCount: Param0 is not a known Area (check if the alias is valid):", call.Text(0)});
    if (call.Failed()) return;

    const std::vector<int> regions = area ? std::vector<int>(*area) : AllRegionUIDs();
    const TStructureTest matches(call);
    int count = 0;
    for (int region : regions)
        if (const TStructureList* structures = StructuresIn(region, faction)) count += structures->CountIf(matches);
    if (faction) {
        call.Engine.CurFaction = faction;
        call.Engine.SetCurRegion(regions.empty() ? nullptr : faction->Regions->Fetch(regions.back()));
    }
    RequireComparison(call, count, call.Text(3), call.Int(4));
    AddToActiveRegistry(call, "EvalStrucCount", count);
    call.Report({"EvalStrucCount:", faction ? faction->GetName() : "FAC ALL", "Count of structures in area",
                 area ? area->Name : "MAP", "found", count, "Evaluating", count, call.Text(3), call.Int(4), ":",
                 call.Satisfied()});
}

void EvalStrucProduction(TCall& call) {
    if (!CheckSyntaxAndFaction(call, call.Count() == 3,
                               "=> Evaluate Structure Production command, syntax is: EvalStrucProduction = <$merAlias> "
                               "; <Operator (one of: < <= = >= >) >; <Value>"))
        return;
    const int uid = call.Int(0, NoUID);
    const TMerchandise* merchandise = Merchandises.TryGet(uid);
    if (!call.Check(merchandise, {"=> EvalStrucProduction: Unknown merchandise", uid})) return;

    // Not into the faction's own list, which holds real goods on their way to the markets.
    TEcoResources production;
    call.Faction().CalcProduction(production, NoUID, WhichStructures::AllActive);
    const int quantity = production.SumQty(uid);
    RequireComparison(call, quantity, call.Text(1), call.Int(2));
    AddToActiveRegistry(call, "EvalStrucProduction", quantity);
    call.Report({"EvalStrucProduction:", call.Faction().GetName(), "production of", merchandise->Name, "is", quantity,
                 "Evaluating", quantity, call.Text(1), call.Int(2), ":", call.Satisfied()});
}

constexpr TKeyword Keywords[] = {
    {"EvalRgnStruc", InConditions, EvalRgnStruc},
    {"EvalStrucCount", InBoth, EvalStrucCount},
    {"EvalStrucProduction", InBoth, EvalStrucProduction},
};

} // namespace

std::span<const TKeyword> TestStructuresKeywords() {
    return Keywords;
}
