// Actions that set a faction's military parameters: transport, scorched earth, sea zones, morale levels, capitals and
// limits.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UActionParams.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

void SetTrsAssetsInfos(TCall& call) {
    const int rail = call.Int(0), river = call.Int(1), supply = call.Int(2);
    const bool hasNaval = call.Count() > 3;
    const int naval = hasNaval ? call.Int(3) : NoUID;
    const auto exists = [&](std::string_view asset, int uid, int lowest) {
        return call.Check(uid >= lowest && UnitDefs.TryGet(uid),
                          {"=> SetTRSAssetsInfos command, the", asset, "Asset UnitDef UID given is either",
                           lowest > 0 ? "equals to zero (suspicious), negative" : "negative",
                           "or above the units definitions UID. ", uid});
    };
    if (!call.Check(call.Count() >= 3,
                    {"=> SetTRSAssetsInfos, need to have exactly 3 parameters: Alias of UnitDef of the Locomotive "
                     "Asset, Riverine Asset, Supply Net Unit (adv supply only), Naval Transport asset"}) ||
        !call.NeedFaction("SetTRSAssetsInfos") || !exists("Rail", rail, 0) || !exists("River", river, 0) ||
        !exists("Supply", supply, 1) || (hasNaval && !exists("Naval", naval, 1)))
        return;
    call.Faction().SetTransportAssetsUnitDef(rail, river, supply, naval);
    call.Report({"SetTRSAssetsInfos", call.Faction().GetName(), "New UIDs for Rail, River, Supply assets are:", rail,
                 river, supply});
}

void SetScorchEarthInfos(TCall& call) {
    if (!call.Check(call.Count() == 1 || call.Count() == 9,
                    {"=> SetScorchEarthInfos, Syntax is either SetScorchEarthInfos = "
                     "SupplyLossPercent|PillageChance|DepotBurnChance|FortBurnChance|VillageBurnChance|PlaceHolder1|"
                     "PlaceHolder2|PlaceHolder3|PlaceHolder4 OR SetScorchEarthInfos = NULL"}) ||
        !call.NeedFaction("SetScorchEarthInfos"))
        return;
    if (call.Count() == 1) call.Replace(5, "0");
    call.Faction().SetScorchEarthInfos({call.Int(0), call.Int(1), call.Int(2), call.Int(3), call.Int(4)});
    call.Report({"SetScorchEarthInfos", call.Faction().GetName(), "SupplyLossPercent:", call.Text(0),
                 "PillageChance:", call.Text(1), "DepotBurnChance:", call.Text(2), "FortBurnChance:", call.Text(3),
                 "VillageBurnChance:", call.Text(4)});
}

// --- The sea

/// A faction's list of regions with a number each.
struct TRegionValues {
    const char* Name;
    TDoubleList TFaction::TTrade::* List;
    const char* Value;
    const char* Label;
};

constexpr TRegionValues NavalPools{"SetNavalPools:", &TFaction::TTrade::CommerceZones, "value.", "Naval Pools set to:"};
constexpr TRegionValues Blockades{"SetBlockades:", &TFaction::TTrade::BlockadeZones, "value.", "Naval Pools set to:"};
constexpr TRegionValues OpenHarbors{"AddHarborNoBlock:", &TFaction::TTrade::HarborOpenMods, "modifier.",
                                    "Blockade modifier set to:"};
constexpr TRegionValues BlockedHarbors{"AddHarborBlockaded:", &TFaction::TTrade::HarborBlockedMods, "modifier.",
                                       "Blockade modifier set to:"};

template <const TRegionValues& values>
void SetRegionValues(TCall& call) {
    if (!call.Engine.CurFaction) return call.Report({"[Warning]", values.Name, "No faction selected"});
    if (!call.Check(call.Count() % 2 == 0, {"=>", values.Name, "Need to give pairs of Region UID &", values.Value}))
        return;
    TDoubleList& list = call.Faction().Trade.*values.List;
    for (const auto& [region, value] : ReadPairs(call)) {
        if (!call.Check(RegionDefs.IsRegion(region), {"=>", values.Name, "The Region UID is not valid."})) return;
        list.Delete(list.IndexOfKey(region));
        if (value != 0) list.Add(region, value);
        call.Report({values.Name, call.Faction().GetName(), RegionName(region), values.Label, value});
    }
}

void SetDistantBlockades(TCall& call) {
    if (!call.Check(call.Count() % 2 == 0,
                    {"=> SetDistantBlockades: Need to give pairs of blockading and blockaded Regions UID."}))
        return;
    const auto isValid = [&](int region, std::string_view end) {
        if (region > 0 && RegionDefs.IsRegion(region)) return true;
        call.Error({"=> SetDistantBlockades: The", end, "UID is not valid (0 is always erroneous, check aliases too).",
                    ParamsText(call, CRLF)});
        return false;
    };
    for (const auto& [from, to] : ReadPairs(call)) {
        if (!isValid(from, "Source") || !isValid(to, "Destination")) return;
        GameSim->Regions->AddDistantBlockade(from, to);
        call.Report({"SetDistantBlockades:", from, RegionName(from), "can distant blockade", to, RegionName(to)});
    }
}

// --- Morale, capitals and foreign entry

void AlterMoraleLevels(TCall& call, std::string_view name, Accumulate add) {
    call.Check(call.Count() == 2, {"=>", name, ", Syntax is", call.Keyword, "= Lose_Level;Win_Level"});
    call.Check(call.Engine.CurFaction, {Concat("=> ", name, ": No faction selected")});
    if (call.Failed()) return;
    auto& victory = call.Faction().Victory;
    if (add == Accumulate::No) victory.MoraleLoseLevel = victory.MoraleWinLevel = 0;
    victory.MoraleLoseLevel = Plus(victory.MoraleLoseLevel, call.Int(0));
    victory.MoraleWinLevel = Plus(victory.MoraleWinLevel, call.Int(1));
    call.Report({Concat(name, ':'), call.Faction().GetName(), "Lose = ", victory.MoraleLoseLevel,
                 "Win = ", victory.MoraleWinLevel});
}

void SetCapitals(TCall& call) {
    if (!call.Check(call.Engine.CurFaction, {"=> SetCapitals: No faction selected"}) ||
        !call.Check(call.Count() % 2 == 0, {"=> SetCapitals: Need to give pairs of Region UID & coefficient."}))
        return;
    TFaction& faction = call.Faction();
    faction.Victory.KeyRegions.Clear();
    for (const auto& [region, priority] : ReadPairs(call)) {
        if (!call.Check(RegionDefs.IsRegion(region), {"=> SetCapitals: The Region UID is not valid."})) break;
        faction.SetCapital(region, priority);
        if (priority != 0)
            call.Report({"SetCapitals:", faction.GetName(), RegionName(region),
                         "is a capital region with coefficient set to:", priority});
    }
    faction.LocateCapital();
}

void ChangeForeignEntry(TCall& call) {
    call.Check(call.Count() == 1, {"=> ChangeForeignEntry , Syntax is ChangeForeignEntry = Value"});
    if (!CheckFaction(call)) return;
    TFaction* changed = &call.Faction();
    const int kind = changed->GetForeignEntryKind();
    call.Check(kind != ForeignEntryKind::None,
               {"=> ChangeForeignEntry: You can only change the Foreign Entry of a faction using Foreign Entry."});
    if (call.Failed()) return;

    std::int64_t change = call.Int(0);
    if (kind == ForeignEntryKind::Counterer) {
        changed = changed->FindStrongestEnemy(StrengthKind::All);
        if (!changed || changed->GetForeignEntryKind() != ForeignEntryKind::Seeker)
            return call.Report(
                {"[WARNING] ChangeForeignEntry: The faction don't have an enemy with allowed Foreign Entry, ignored."});
        change = -change;
    }
    changed->SetFE(ClampToInt(changed->GetFE() + change));
    call.Report({"Foreign Entry for ", changed->GetName(), " = ", changed->GetFE()});
}

// --- Limits and rules

void SetFacMaxEntrench(TCall& call) {
    if (!call.Check(call.Count() == 1, {"=> Set Faction Max Entrench Level: Syntax is SetFacMaxEntrench = Value"}))
        return;
    const int level = Bounded(call.Int(0));
    if (TFaction* faction = call.Engine.CurFaction) {
        faction->Military.MaxEntrenchBase = level;
        return call.Report({"SetFacMaxEntrench:", faction->GetName(),
                            "Max Level of entrenchments is:", faction->GetMaxEntrenchLevel()});
    }
    for (TFaction* faction : *GameSim->Factions) faction->Military.MaxEntrenchBase = level;
    call.Report({"SetFacMaxEntrench:", "All factions Max Level of entrenchments is:", call.Text(0)});
}

void SetLimits(TCall& call, Slot::Live slot, std::string_view fields, std::string_view label) {
    if (!call.NeedFaction(call.Keyword) ||
        !call.Check(call.Count() == CountFields(fields),
                    {Concat("=> ", call.Keyword, ": Syntax is"), call.Keyword, "=", fields}))
        return;
    std::string& limits = call.Faction().Slots[slot];
    limits = Join(Lines(call.All().begin(), call.All().end()), "|");
    call.Report({label, call.Faction().GetName(), " set to ", limits});
}

void SetCombiUnits(TCall& call) {
    SetLimits(call, Slot::CombiUnitsMax, "NbSmall|NbMedium|NbLarge", "Combined Units Max number for faction");
}

void SetFormedCmdMax(TCall& call) {
    SetLimits(call, Slot::FormedCommandsMax, "NbCorpsStacks|NbArmiesStacks", "SetFormedCmdMax for faction");
}

void OnAttack(TCall& call) {
    if (!call.Check(call.Count() == 2, {"=> OnAttack: need to have the name of the area and the event to trigger as "
                                        "arguments (alias allowed): OnAttack <AreaName> <EventName>"}) ||
        !call.NeedFaction("OnAttack"))
        return;
    // Saving and loading cut the entry in two, and only then does it count: the rule holds from the next turn on.
    call.Faction().Military.OnAttackRecords.push_back(Concat(call.Text(0), '|', call.Text(1)));
    call.Report({"OnAttack", call.Faction().GetName(), "AreaUID:", call.Text(0), "EventName:", call.Text(1)});
}

constexpr TKeyword Keywords[] = {
    {"SetTrsAssetsInfos", InActions, SetTrsAssetsInfos},
    {"SetScorchEarthInfos", InActions, SetScorchEarthInfos},
    {"SetNavalPool", InActions, SetRegionValues<NavalPools>},
    {"SetBlockades", InActions, SetRegionValues<Blockades>},
    {"AddHarborNoBlock", InActions, SetRegionValues<OpenHarbors>},
    {"AddHarborBlockaded", InActions, SetRegionValues<BlockedHarbors>},
    {"SetDistantBlockades", InActions, SetDistantBlockades},
    {"SetMoraleLevels", InActions, [](TCall& call) { AlterMoraleLevels(call, "Set Morale Levels", Accumulate::No); }},
    {"ChgMoraleLevels", InActions,
     [](TCall& call) { AlterMoraleLevels(call, "Change Morale Levels", Accumulate::Yes); }},
    {"SetCapitals", InActions, SetCapitals},
    {"SetCapital", InActions, SetCapitals},
    {"ChangeForeignEntry", InActions, ChangeForeignEntry},
    {"SetFacMaxEntrench", InActions, SetFacMaxEntrench},
    {"SetCombiUnits", InActions, SetCombiUnits},
    {"SetFormedCmdMax", InActions, SetFormedCmdMax},
    {"OnAttack", InActions, OnAttack},
};

} // namespace

std::span<const TKeyword> MilitaryKeywords() {
    return Keywords;
}
