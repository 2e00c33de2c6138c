// The keywords that select a faction and regions.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/conditions/UConditions.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int TopWeight = 100;
constexpr int LowControl = 50;
constexpr int LocalRatioRange = 3; ///< links

void SwitchFaction(TScriptEngine& engine, TFaction* faction) {
    if (faction == engine.CurFaction) return;
    // The event of a game object stays in that object's region, whoever it acts for.
    const bool keepsRegion = engine.SubScript && faction && engine.CurRegion;
    engine.SetCurRegion(keepsRegion ? faction->Regions->Fetch(engine.CurRegion->UID) : nullptr);
    engine.CurGroup = engine.LastGroup = nullptr;
    engine.CurUnit = nullptr;
    engine.CurFaction = faction;
}

void SelectFaction(TCall& call) {
    TScriptEngine& engine = call.Engine;
    int lastUID = 0;
    for (std::string_view param : call.All()) {
        TFaction* faction = nullptr;
        if (const auto uid = ParseInt(param)) {
            lastUID = *uid;
            faction = GameSim->Factions->GetFactionByUID(lastUID, IfMissing::Log);
            if (!call.Check(faction, {"=> SelectFaction, no faction selected, criteria: ", lastUID})) return;
        } else {
            faction = TScriptEngine::GetFactionByTag(param);
        }
        engine.NoFaction = SameText(param, FactionTag::Common);
        SwitchFaction(engine, engine.NoFaction ? nullptr : faction);
    }
    if (engine.CurFaction)
        call.Report({"SelectFaction, selected:", engine.CurFaction->GetName()});
    else if (!engine.NoFaction)
        call.Report({"[WARNING] SelectFaction, no faction selected, criteria: ", lastUID});
    call.Check(call.Count() > 0, {"=> SelectFaction, no valid parameter"});
}

void AddFreeNeighbours(TRegion& region, int weight, TRandomBag& bag) {
    for (const TRegion* neighbour : FreeLandNeighbours(region)) bag.Add(neighbour->UID, weight);
}

void SelectAndList(TScriptEngine& engine, TRegion& region) {
    engine.SetCurRegion(&region);
    engine.RegionList.push_back(region.UID);
}

void SelectFreeNeighbour(TCall& call, TRegion& region) {
    TRandomBag bag;
    AddFreeNeighbours(region, 1, bag);
    if (bag.IsEmpty()) return;
    SelectAndList(call.Engine, call.Faction().Regions->At(bag.Draw()));
    call.Report({"SelectRegion,", call.Region().GetName(), "selected"});
}

void SelectRegion(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (!engine.CurFaction) {
        call.Report({"SelectRegion, at least one faction must be selected, selecting first faction"});
        if (GameSim->Factions->Count() > 0) engine.CurFaction = GameSim->Factions->Get(0);
    }
    const int uid = call.StrictInt(0);
    if (!call.Check(call.Count() >= 1 && call.Count() <= 4,
                    {"=> SelectRegion, erroneous number of params", call.Count(),
                     "Syntax: SelectRegion RgnUID[;NotEnemy][;NotAdj][;CondSkip]"}) ||
        !call.Check(uid >= 0, {"=> SelectRegion, First parameter must be a region UID (check if the alias was "
                               "translated correctly):",
                               call.Text(0)}))
        return;
    if (call.Has("CondSkip") && !engine.RegionList.empty()) return;
    TRegion* region = engine.CurFaction ? engine.CurFaction->Regions->Fetch(uid) : nullptr;
    if (!call.Check(region, {"=> SelectRegion, Internal Error, no region found, criteria: ", uid})) return;

    const bool notEnemy = call.Has("NotEnemy");
    if (!notEnemy || !IsHeldByEnemy(*region)) {
        SelectAndList(engine, *region);
        call.Report({"SelectRegion,", uid, region->GetName(),
                     notEnemy ? "selected (NotEnemy mode but region is friendly)" : "selected (simple mode)"});
    } else if (call.Has("NotAdj")) {
        engine.SetCurRegion(nullptr);
        call.Report({"SelectRegion, no valid selection, Selection is now empty."});
    } else {
        SelectFreeNeighbour(call, *region);
    }
}

void SelectRegInArea(TCall& call) {
    SelectInArea(call, {});
}

void ReportAdded(TCall& call) {
    call.Report({"Add to Region List: Added", call.Count(), "in the current regions list, for a total of",
                 CountOf(call.Engine.RegionList)});
}

void AddToRegList(TCall& call) {
    std::vector<int> regions;
    for (std::string_view param : call.All())
        if (const auto uid = ParseInt(param)) regions.push_back(*uid);
    // Every keyword that walks the list counts on its regions to exist.
    const bool allExist = std::all_of(regions.begin(), regions.end(), [](int uid) { return RegionDefs.IsRegion(uid); });
    if (!call.Check(call.Count() > 0 && allExist,
                    {"=> Add to Region List: need to have a list of regions UID as an argument (alias allowed): "
                     "AddToRegList UID1;UID2;UID3"}))
        return;
    call.Engine.RegionList.insert(call.Engine.RegionList.end(), regions.begin(), regions.end());
    ReportAdded(call);
}

void AddToRegListFromAreas(TCall& call) {
    if (!call.Check(call.Count() > 0,
                    {"=> AddToRegListFromAreas: need to have a list of Area UID as an argument (alias allowed): "
                     "AddToRegListFromAreas = AreaUID1;AreaUID2;AreaUID3[;<AreaCapitalOnly>]"}))
        return;
    std::vector<int>& list = call.Engine.RegionList;
    const bool capitalsOnly = call.Has("AreaCapitalOnly");
    for (int index = 0; index < call.Count() - capitalsOnly; ++index) {
        const TArea* area = FindArea(call.StrictInt(index));
        if (!call.Check(area, {"=> AddToRegListFromAreas:", "Unknown area alias", call.Text(index)})) return;
        if (!capitalsOnly)
            list.insert(list.end(), area->begin(), area->end());
        else if (!area->IsEmpty())
            list.push_back(area->GetMostValuableRegion());
    }
    ReportAdded(call);
}

// --- Picking from the list

/// Entries near the start of the list are favoured.
int PlaceBias(int index, int count) {
    return std::min(2 * (count - index), TopWeight);
}

double LocalRatio(const TRegion& view) {
    return GameSim->Regions->GetPowerRatioAround(view.GetFaction(), view.UID, LocalRatioRange);
}

struct TFavor {
    const char* Option;
    double (*Apply)(double weight, const TRegion& view);
};

constexpr TFavor Favors[] = {
    {"FavorLocalRatio", [](double weight, const TRegion& view) { return weight * LocalRatio(view); }},
    {"FavorLackLocalRatio", [](double weight, const TRegion& view) { return weight / LocalRatio(view); }},
    {"FavorCityLevel",
     [](double weight, const TRegion& view) { return weight * GameSim->Regions->GetCityLevel(view.UID); }},
    {"FavorHarborLevel",
     [](double weight, const TRegion& view) { return weight * GameSim->Regions->GetHarborLevel(view.UID); }},
    {"FavorFortLevel",
     [](double weight, const TRegion& view) { return weight * GameSim->Regions->GetFortLevel(view.UID); }},
    {"FavorLoyalty", [](double weight, const TRegion& view) { return weight * view.GetLoyalty(); }},
    {"FavorLackLoyalty", [](double weight, const TRegion& view) { return weight * (100 - view.GetLoyalty()); }},
    {"FavorVP", [](double weight, const TRegion& view) { return weight * view.GetCmn().VP; }},
    {"FavorOwnOBJ",
     [](double weight, const TRegion& view) { return weight * view.GetFaction().GetObjectiveValue(view.UID); }},
    {"FavorColPen", [](double weight, const TRegion& view) { return weight * view.ColonialCP; }},
    {"FavorLackColPen", [](double weight, const TRegion& view) { return weight * (100 - view.ColonialCP); }},
};

bool IsRejected(const TCall& call, const TRegion& view) {
    return (call.Has("NotEnemy") && IsHeldByEnemy(view)) || (call.Has("NoLowMC") && view.Control < LowControl) ||
           (view.GetCmn().IsBlocked() && !call.Has("AllowBlocked"));
}

TRandomBag BagOfListedRegions(const TCall& call) {
    const std::vector<int>& list = call.Engine.RegionList;
    TIntList regions, weights;
    for (int index = 0; index < CountOf(list); ++index) {
        const TRegion* view = call.Faction().Regions->Fetch(list[index]);
        if (!view || IsRejected(call, *view)) continue;
        int weight = call.Has("NoBasicBias") ? TopWeight : PlaceBias(index, CountOf(list));
        for (const TFavor& favor : Favors)
            if (call.Has(favor.Option)) weight = Round(favor.Apply(weight, *view));
        regions.push_back(view->UID);
        weights.push_back(weight);
    }
    weights.ScaleToMax(TopWeight);
    TRandomBag bag;
    for (int index = 0; index < regions.Count(); ++index) bag.Add(regions[index], weights[index]);
    return bag;
}

TRandomBag BagOfNeighbours(const TCall& call) {
    const std::vector<int>& list = call.Engine.RegionList;
    TRandomBag bag;
    for (int index = 0; index < CountOf(list); ++index)
        if (TRegion* view = call.Faction().Regions->Fetch(list[index]))
            AddFreeNeighbours(*view, PlaceBias(index, CountOf(list)), bag);
    return bag;
}

void PickFromRegList(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (!engine.CurFaction) return call.Report({"[Warning]  Pick From Region List: No faction selected"});
    engine.SetCurRegion(nullptr);
    if (engine.RegionList.empty()) return call.Report({"[Warning] Pick From Region List: No region in the pick list."});

    const bool notAdjacent = call.Has("NotAdj");
    TRandomBag bag = BagOfListedRegions(call);
    if (bag.IsEmpty() && !notAdjacent) bag = BagOfNeighbours(call);
    if (bag.IsEmpty()) {
        engine.RegionList.clear();
        return call.Report({notAdjacent ? "PickFromRegList, no valid selection, Region Selector is now nil and "
                                          "Selection List is now empty.."
                                        : "Pick From Region List: no qualified region, Region Selector is now nil and "
                                          "Selection List is now empty."});
    }
    engine.SetCurRegion(call.Faction().Regions->Fetch(bag.Draw()));
    call.Report({"Pick From Region List:", call.Region().GetName(), "selected"});
}

constexpr TKeyword Keywords[] = {
    {"SelectFaction", Anywhere, SelectFaction},   {"SelectRegion", InBoth, SelectRegion},
    {"SelectRegInArea", InBoth, SelectRegInArea}, {"SelRegFromArea", InBoth, SelectRegInArea},
    {"AddToRegList", InBoth, AddToRegList},       {"AddToRegListFromAreas", InBoth, AddToRegListFromAreas},
    {"PickFromRegList", InBoth, PickFromRegList},
};

} // namespace

void SelectInArea(TCall& call, TBuildTests tests) {
    std::vector<int>& list = call.Engine.RegionList;
    const int area = call.StrictInt(0);
    if (!call.Check(call.Engine.CurFaction, {"=> SelectRegInArea, at least one faction must be selected"}) ||
        !call.Check(call.Count() > 0,
                    {"=> SelectRegInArea, erroneous number of params", call.Count(),
                     "Syntax: SelectRegInArea AreaUID[;CondSkip][;NotEnemy][;OpenHarbor][;OwnedVPCities]"
                     "[;OwnedObjCities][;OwnedCities][;OwnedCitiesEmptyFirst][;Squared][;WildTerrains]"}) ||
        !call.Check(area >= 0, {"=> SelectRegInArea, First parameter must be an area UID"}))
        return;
    if (call.Has("CondSkip") && !list.empty())
        return call.Report({"SelectRegInArea, CondSkip and List is not empty, exiting, List count:", CountOf(list)});
    if (!call.Check(FindArea(area), {"=> SelectRegInArea, Unknown Area, UID:", area})) return;

    const std::string options = Join(Lines(call.All().begin(), call.All().end()), ";");
    const TAreaDraw draw = TScriptEngine::DrawRegionInArea(call.Faction(), area, options, tests);
    list.insert(list.end(), draw.Candidates.begin(), draw.Candidates.end());
    if (!draw.Region) return call.Report({"SelectRegInArea, no region selected"});
    call.Engine.SetCurRegion(draw.Region);
    call.Report(
        {"SelectRegInArea,", draw.Region->GetName(), "selected & Regions List has now ", CountOf(list), "regions."});
}

std::span<const TKeyword> SelectRegionsKeywords() {
    return Keywords;
}
