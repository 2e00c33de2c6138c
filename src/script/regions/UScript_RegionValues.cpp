// The values of a region that belong to no faction: development, roads, victory points, blocking and resource sites.
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "script/regions/URegionActions.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

/// Checks "[ALL;] Value" and gives the value.
int ReadLevel(TCall& call, std::string_view name, std::string_view keyword, std::string_view what) {
    call.NeedSyntax(1, 2, name, Concat(keyword, " = [ALL;] Value"));
    call.Check(call.Engine.CurRegion || call.Has("ALL"),
               {"=>", name, "command, no region selected (and no ALL flag specified)"});
    return NeedInteger(call, call.Count() - 1, name, what);
}

void SetCivLevel(TCall& call) {
    const int level = ReadLevel(call, "SetCivLevel", "CivLevel", "CivLevel");
    if (call.Failed()) return;
    if (call.Count() == 2) {
        for (TRegionCmn* region : *GameSim->Regions)
            if (RegionDefs.IsLandRegion(region->UID)) region->SetCivLevel(level);
        return call.Report({"SetCivLevel", "all regions set to", level, "CivLevel"});
    }
    TRegionCmn& region = CurrentRecord(call);
    if (IsAtSea(call))
        return call.Report({"SetCivLevel ignored:", region.Name, "can't set the civ level of a non land region"});
    region.SetCivLevel(level);
    call.Report({"SetCivLevel", region.Name, "set to", level});
}

void SetTransport(TCall& call) {
    const int level = ReadLevel(call, "Transport", "Transport", "TransportLvl");
    if (call.Failed()) return;
    if (call.Count() == 2) {
        for (TRegionCmn* region : *GameSim->Regions)
            if (RegionDefs.IsLandRegion(region->UID)) region->TransportLvl = level;
        return call.Report({"Transport Level", "all regions set to", level, "Transport level"});
    }
    TRegionCmn& region = CurrentRecord(call);
    if (IsAtSea(call))
        return call.Report(
            {"Transport Level ignored:", region.Name, "can't set the transport level of a non land region"});
    region.TransportLvl = std::max(region.TransportLvl, level);
    call.Report({"Transport Level", region.Name, "set to", level});
}

void SetRegionStyle(TCall& call) {
    call.Check(call.Count() == 1,
               {"=> SetCityStyle/SetRegionStyle command, erroneous number of params, Syntax is: CityStyle = Value"});
    call.NeedRegion("SetRegionStyle (SetCityStyle)");
    if (call.Failed()) return;
    TRegionCmn& region = CurrentRecord(call);
    region.CityStyle = call.Int(0);
    call.Report({"SetRegionStyle", region.UID, region.Name, "set to", region.CityStyle});
}

void SetVP(TCall& call) {
    const int points = ReadRegionValue(call, "SetVP", "VP", "VP");
    if (call.Failed()) return;
    CurrentRecord(call).VP = points;
    call.Report({"SetVP", CurrentRecord(call).Name, "set to", points, "VP(s)"});
}

void SetBlockState(TCall& call) {
    constexpr std::string_view syntax = "BlockState = <Value> [;<AreaAlias>]";
    call.NeedSyntax(1, 2, "BlockState", syntax);
    call.Check(call.Count() != 1 || call.Engine.CurRegion,
               {"=> BlockState command, no region selected and no area specified."});
    const int state = NeedInteger(call, 0, "BlockState", "BlockState");
    const int area = call.StrictInt(1);
    call.Check(call.Count() != 2 || Areas.IsArea(area), {"=> BlockState command, Syntax is:", syntax, call.Text(1)});
    if (call.Failed()) return;

    const auto block = [&](TRegionCmn& region) {
        region.BlockState = state;
        call.Report({"BlockState", region.UID, region.Name, "set to", state});
    };
    if (call.Count() == 1) return block(CurrentRecord(call));
    for (int uid : *Areas.Get(area))
        if (TRegionCmn* region = GameSim->Regions->Fetch(uid)) block(*region);
}

void SetDevelopment(TCall& call) {
    const int development = ReadRegionValue(call, "SetDevelopment", "Development", "Development");
    WarnIfAtSea(call, "SetDevelopment");
    if (call.Failed()) return;
    NoteRange(call, "Development", development, 0, 100);
    CurrentRecord(call).SetDevelopment(development);
    call.Report({"SetDevelopment", CurrentRecord(call).Name, "set to", development});
}

void SetPlannedCityName(TCall& call) {
    call.NeedSyntax(1, 1, "SetPlannedCityName", "PlanCityName = Name");
    call.NeedRegion("SetPlannedCityName");
    WarnIfAtSea(call, "SetPlannedCityName");
    if (call.Failed()) return;
    CurrentRecord(call).CityName = call.Text(0);
    call.Report({"SetPlannedCityName", CurrentRecord(call).Name, "set to", call.Text(0)});
}

// --- Resource sites

bool CheckSitePairs(TCall& call, std::string_view syntax, bool paired) {
    call.Check(call.Count() > 0, {syntax});
    call.Check(paired, {"=>", Concat(call.Keyword, ','), "Specify a list of paired values: Res_SiteAlias|Value"});
    call.NeedRegion(call.Keyword);
    return !call.Failed();
}

void ChgResSites(TCall& call) {
    constexpr std::string_view syntax = "=> ChgResSites: Syntax is ChgResSites = [;<Res_SiteAlias|Value>] ..";
    if (!CheckSitePairs(call, syntax, call.Count() % 2 == 0)) return;
    TRegionCmn& region = CurrentRecord(call);
    for (int pair = 0; pair < call.Count(); pair += 2) {
        const TMerchandise* resource = Merchandises.TryGet(call.Int(pair));
        if (!resource) return call.Error({syntax, call.Text(pair)});
        region.ResourcesPotential.SetValue(resource->UID, call.Int(pair + 1), Accumulate::Yes, DropBelowOne::Yes);
        call.Report({"ChgResSites", region.Name, "Resource Site", resource->Name, "changed by:", call.Int(pair + 1)});
    }
}

void DiscoverAllOrNone(TCall& call, TRegionCmn& region) {
    constexpr int forgetAll = -999;
    const bool forget = call.Int(0) == forgetAll;
    region.ResourcesFound = forget ? TDoubleList() : region.ResourcesPotential;
    call.Report({"DiscoverResSites", region.Name,
                 forget ? "All Resources Sites unknown." : "All Resources Sites defined so far known."});
}

void DiscoverResSites(TCall& call) {
    constexpr std::string_view syntax = "=> DiscoverResSites: Syntax is DiscoverResSites = [;<Res_SiteAlias|Value>] .. "
                                        "OR DiscoverResSites = -999/999";
    if (!CheckSitePairs(call, syntax, call.Count() == 1 || call.Count() % 2 == 0)) return;
    TRegionCmn& region = CurrentRecord(call);
    if (call.Count() == 1) return DiscoverAllOrNone(call, region);
    for (int pair = 0; pair < call.Count(); pair += 2) {
        const TMerchandise* resource = Merchandises.TryGet(call.Int(pair));
        if (!resource) return call.Error({syntax, call.Text(pair)});
        const int change = call.Int(pair + 1);
        const int known = std::min(Plus(region.ResourcesFound.GetValue(resource->UID), change),
                                   region.ResourcesPotential.GetValue(resource->UID));
        region.ResourcesFound.SetValue(resource->UID, known, Accumulate::No, DropBelowOne::Yes);
        call.Report(
            {"DiscoverResSites", region.Name, "# of known Resource Site", resource->Name, "changed by:", change});
    }
}

constexpr TKeyword Keywords[] = {
    {"CivLevel", InActions, SetCivLevel},
    {"Transport", InActions, SetTransport},
    {"SetTransport", InActions, SetTransport},
    {"RegionStyle", InActions, SetRegionStyle},
    {"CityStyle", InActions, SetRegionStyle},
    {"VP", InActions, SetVP},
    {"BlockState", InActions, SetBlockState},
    {"Development", InActions, SetDevelopment},
    {"PlannedCityName", InActions, SetPlannedCityName},
    {"ChgResSites", InActions, ChgResSites},
    {"DiscoverResSites", InActions, DiscoverResSites},
};

} // namespace

std::span<const TKeyword> RegionValuesKeywords() {
    return Keywords;
}
