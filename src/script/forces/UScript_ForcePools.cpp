// Actions on what a faction may raise: force pools, types of units, generations, leaders and mobilisation.
#include "factions/UFaction.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UActionParams.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

const TUnitDef* ReadPoolUnitDef(TCall& call) {
    const int uid = call.Int(0, NoUID);
    const TUnitDef* def = UnitDefs.TryGet(uid);
    call.Check(def, {"=>", call.Keyword,
                     "command, the UnitDef UID given is either negative or above the units definitions UID. ", uid});
    return def;
}

void ChangeUnitPool(TCall& call) {
    if (!call.Check(
            call.Count() == 2,
            {"=> ChangeUnitPool, need to have exactly two parameters: Alias of UnitDef and variation of Force Pool"}) ||
        !call.NeedFaction("ChangeUnitPool") || call.Int(1) == 0)
        return;
    // One event serves every nation that masters a research, and not all of them have such a unit.
    if (call.Engine.SubScript && call.Int(0, NoUID) == NoUID)
        return call.Report(
            {"[Warning] ChangeUnitPool command, the current faction don't have such unit, exiting silently."});
    const TUnitDef* def = ReadPoolUnitDef(call);
    if (!def) return;

    TFaction& faction = call.Faction();
    faction.AddToForcePool(def->UID, call.Int(1));
    call.Report({"ChangeUnitPool", faction.GetName(), "New Force Pool for unit (UID/Name) is", def->UID, def->Name,
                 faction.GetForcePoolAvailable(def->UID)});
}

void ApplyUnitPoolInfos(TCall& call, void (TFaction::*apply)(int, int), std::string_view syntaxError) {
    constexpr int UsualRatio = 100;
    if (!call.Check(call.Count() >= 2, {syntaxError}) || !call.NeedFaction(call.Keyword)) return;
    const TUnitDef* def = ReadPoolUnitDef(call);
    if (!def) return;

    TFaction& faction = call.Faction();
    const int ratio = call.Count() == 3 ? call.Int(2) : UsualRatio;
    (faction.*apply)(def->UID, call.Int(1));
    faction.AI.PoolRatios.SetValue(def->UID, ratio, Accumulate::No, DropBelowOne::Yes);
    call.Report({call.Keyword, faction.GetName(), "New Force Pool for unit (UID/Name) is", def->UID, def->Name,
                 faction.GetForcePoolAvailable(def->UID), "New Pool Ratio is", ratio, "%"});
}

void SetUnitPoolInfos(TCall& call) {
    ApplyUnitPoolInfos(call, &TFaction::SetForcePool,
                       "=> SetUnitPoolInfos, need to have exactly 3 parameters: Alias of UnitDef, variation of Force "
                       "Pool [, AI Pool Ratios]");
}

void ChgUnitPoolInfos(TCall& call) {
    ApplyUnitPoolInfos(call, &TFaction::AddToForcePool,
                       "=> ChgUnitPoolInfos, need to have 2 or 3 parameters: Alias of UnitDef, variation of Force "
                       "Pool[, AI Pool Ratios]");
}

// --- One type of unit becomes another

/// The regions whose units are converted, which are none without "OnMap". Nothing when the command ends here.
std::optional<std::vector<TRegion*>> BeginConversion(TCall& call, std::string_view firstTwoParams) {
    if (!call.Check(call.Count() >= 2 && call.Count() <= 5,
                    {"=> ChangeUnitType, need to have from 2 to 6 parameters: ChangeUnitType =",
                     Concat(firstTwoParams, "[;InFP][;OnMap][;REGorAREA_AreaUID]")}) ||
        !call.NeedFaction("ChangeUnitType"))
        return std::nullopt;
    std::vector<TRegion*> regions = RegionsInScope(call, "ChangeUnitType");
    call.Check(call.Has("InFP") || call.Has("OnMap"),
               {"=> ChangeUnitType command, Must be either InFp or OnMap, or both."});
    if (!call.Has("OnMap")) regions.clear();
    return regions;
}

/// Who bears the name of his type, as most do behind a number, gets that of the new one.
std::string RenameByType(const std::string& name, const TUnitDef& old, const TUnitDef& target) {
    const bool hasNumber =
        name.ends_with(Concat(". ", old.Name)) || (FirstIntInString(name) > 0 && name.ends_with(Concat(' ', old.Name)));
    return hasNumber || name == old.Name ? Concat(name.substr(0, name.size() - old.Name.size()), target.Name) : name;
}

void Convert(TCall& call, const TRegion& region, TUnit& unit, const TUnitDef& target) {
    const TUnitDef& old = unit.GetUnitDef();
    const std::string name = unit.GetDisplayName();
    unit.UnitType = target.UID;
    if (const std::string renamed = RenameByType(name, old, target); renamed != name) unit.SetName(renamed);
    unit.ResetAllCaches();
    unit.GetParentGroup()->RefreshAfterScript = true;
    call.Report({"ChangeUnitType command", "In Region", region.UID, region.GetName(), "Unit:", name, "of type", old.UID,
                 "converted to type", target.UID, "Database Name:", target.Name});
}

/// The units that a combined one has absorbed count towards the pool as well. False when there is none to convert.
bool ConvertParts(TUnit& unit, auto targetOf) {
    bool anyConverted = false;
    std::vector<TCombinedEntry> parts = unit.GetCombinedEntries();
    for (TCombinedEntry& part : parts) {
        const TUnitDef& old = *UnitDefs.TryGet(part.DefUID);
        const TUnitDef* target = targetOf(old);
        if (!target) continue;
        part.Name = RenameByType(part.Name, old, *target);
        part.DefUID = target->UID;
        anyConverted = true;
    }
    if (anyConverted) unit.SetCombinedEntries(parts);
    return anyConverted;
}

/// `targetOf` gives the new definition for an old one, or nothing. The answer is the last unit converted.
TUnit* ConvertUnits(TCall& call, const std::vector<TRegion*>& regions, auto targetOf) {
    TUnit* last = nullptr;
    for (const TRegion* region : regions) {
        const TUnit* lastBefore = last;
        for (const TGroup* group : region->Groups)
            for (TUnit* unit : group->Units) {
                const TUnitDef* target = targetOf(unit->GetUnitDef());
                if (target) Convert(call, *region, *unit, *target);
                if (ConvertParts(*unit, targetOf) || target) last = unit;
            }
        if (last != lastBefore) GameSim->Regions->Update(region->UID);
    }
    if (last) last->GetFaction()->RefreshUnitDefCounts();
    return last;
}

void ChangeUnitType(TCall& call) {
    const auto regions = BeginConversion(call, "<OldUnitDef>;<NewUnitDef>");
    if (!regions) return;
    const TUnitDef* from = UnitDefs.TryGet(call.Int(0, NotANumber));
    const TUnitDef* to = UnitDefs.TryGet(call.Int(1, NotANumber));
    if (!from)
        return call.Report(
            {"[Warning] ChangeUnitType command, the current faction don't have such (old) unit, exiting silently."});
    if (!to)
        return call.Report(
            {"[Warning] ChangeUnitType command, the current faction don't have such (new) unit, exiting silently."});

    if (TUnit* last = ConvertUnits(call, *regions, [&](const TUnitDef& def) { return &def == from ? to : nullptr; })) {
        call.Engine.CurUnit = last;
        call.Engine.CurGroup = last->GetParentGroup();
    }
    if (call.Has("InFP") && call.Faction().TransferForcePool(from->UID, to->UID, -1))
        call.Report(
            {"ChangeUnitType command", "Force Pool conversion of", from->UID, from->Name, "to", to->UID, to->Name});
}

void ChangeUnitTypeByGen(TCall& call) {
    const auto regions = BeginConversion(call, "<UnitGeneration>;<TechUpgPath>");
    if (!regions) return;
    const std::string_view generation = call.Text(0);
    const PoolUpgrade path = SameText(call.Text(1), "TECHUPGALT") ? PoolUpgrade::Alternative : PoolUpgrade::Main;

    ConvertUnits(call, *regions, [&](const TUnitDef& def) {
        const int successor = path == PoolUpgrade::Main ? def.TechAutoUpg : def.TechUpgAlt;
        return def.PoolGeneration == generation ? UnitDefs.TryGet(successor) : nullptr;
    });
    if (call.Has("InFP") && call.Faction().UpgradeForcePoolGeneration(generation, path))
        call.Report(
            {"ChangeUnitType command", "Force Pool conversion, units were found in FP and converted", generation});
}

template <void (TFaction::*add)(std::string_view)>
void MakeObsolete(TCall& call) {
    if (!call.NeedFaction(call.Keyword)) return;
    for (std::string_view generation : call.All()) (call.Faction().*add)(generation);
}

// --- Leaders

void ChangeLeadersPool(TCall& call) {
    if (!CheckPairs(call, "ChangeLeadersPool", "LeaderRankAlias|Variation")) return;
    TDoubleList& pool = call.Faction().Military.LeadersPool;
    for (const auto& [rank, change] : ReadPairs(call)) {
        pool.SetValue(rank, change, Accumulate::Yes, DropBelowOne::Yes);
        call.Report({"Number allowed for rank", rank, ":", pool.GetValue(rank)});
    }
}

void ChangeProvLeaders(TCall& call, std::string_view done, auto change) {
    const std::string syntax = Concat("=> ", call.Keyword, ": Syntax is ", call.Keyword, " = [LdrUID1;LdrUID2;..]");
    call.Check(call.Count() > 0, {syntax});
    call.NeedFaction(call.Keyword);
    for (int index = 0; index < call.Count() && !call.Failed(); ++index) {
        const TUnitDef* def = UnitDefs.TryGet(call.Int(index));
        if (!call.Check(def, {syntax, call.Text(index)})) return;
        change(call.Faction().Military.ProvidedLeaders, def->UID);
        call.Report({call.Keyword, call.Faction().GetName(), "Leader", def->UID, def->Name, done});
    }
}

void AddProvLeaders(TCall& call) {
    ChangeProvLeaders(call, "added.", [](TIntList& leaders, int uid) { leaders.AddInt(uid); });
}

void RemProvLeaders(TCall& call) {
    ChangeProvLeaders(call, "removed.", [](TIntList& leaders, int uid) { leaders.RemoveInt(uid); });
}

// --- Mobilisation

bool BeginMobilisation(TCall& call, std::string_view what) {
    const std::string_view name = call.Keyword;
    call.Check(call.Count() == 1 || call.Count() == 2,
               {"=>", name, "command: Syntax is:", name, Concat("= <", name, "Perc> [;<Attributes Needed>]")});
    call.Check(call.Engine.CurFaction, {"=>", name, "command: No faction in selection"});
    if (call.Failed()) return false;
    call.Report({name, what, call.Faction().GetName(), "%", call.Text(0),
                 "Attributes used:", call.Count() == 2 ? call.Text(1) : "None"});
    return true;
}

void Mobilize(TCall& call) {
    if (BeginMobilisation(call, "Triggering mobilization for")) call.Faction().Mobilize(call.Int(0), call.Text(1));
}

void Demobilize(TCall& call) {
    if (BeginMobilisation(call, "Triggering demobilization for")) call.Faction().Demobilize(call.Int(0), call.Text(1));
}

constexpr TKeyword Keywords[] = {
    {"ChangeUnitPool", InActions, ChangeUnitPool},
    {"SetUnitPoolInfos", InActions, SetUnitPoolInfos},
    {"ChgUnitPoolInfos", InActions, ChgUnitPoolInfos},
    {"ChangeUnitType", InActions, ChangeUnitType},
    {"ChangeUnitTypeByGen", InActions, ChangeUnitTypeByGen},
    {"ObsoleteModelGen", InActions, MakeObsolete<&TFaction::AddObsoleteModelGen>},
    {"ObsoleteStrucGen", InActions, MakeObsolete<&TFaction::AddObsoleteStrucGen>},
    {"ChangeLeadersPool", InActions, ChangeLeadersPool},
    {"AddProvLeaders", InActions, AddProvLeaders},
    {"RemProvLeaders", InActions, RemProvLeaders},
    {"Mobilize", InActions, Mobilize},
    {"Demobilize", InActions, Demobilize},
};

} // namespace

std::span<const TKeyword> ForcePoolsKeywords() {
    return Keywords;
}
