// Actions on colonies and revolts: spheres of influence, the status of an area, and who rises where.
#include "factions/UFaction.h"
#include "factions/colonies/UAdvRevolts.h"
#include "factions/colonies/UColonialModule.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "script/UActionParams.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

// --- Spheres of influence and status

/// Gives each pair of a colonial area and a value to `apply`, up to the first that is none.
void ApplySOIPairs(TCall& call, TFaction& faction, auto apply) {
    const std::string name = Concat("=> ", call.Keyword, ':');
    for (int index = 0; index < call.Count(); index += 2) {
        const TArea* area = FindArea(call.Int(index));
        if (!call.Check(area, {name, "The Area UID is not valid."}) ||
            !call.Check(
                GameSim->Colonies->FindArea(area->UID),
                {name, "The Area alias is not colonial area, see the file ColonialAreas.ini", call.Text(index)}))
            return;
        apply(*area, Bounded(call.Int(index + 1)));
    }
    faction.BuildSOIArray();
}

void SetSOIVals(TCall& call) {
    TFaction* faction = TakeFactionOfPairs(call);
    if (!faction) return;
    TDoubleList& spheres = faction->Diplomacy.SpheresOfInfluence;
    spheres.Clear();
    ApplySOIPairs(call, *faction, [&](const TArea& area, int value) {
        if (value == colSOIValDefault) return;
        spheres.SetValue(area.UID, value, Accumulate::Yes);
        call.Report({"SetSOIVals", faction->GetName(), area.UID, area.Name, "SOI Val is", value});
    });
}

void ChgSOIVals(TCall& call) {
    TFaction* faction = TakeFactionOfPairs(call);
    if (!faction) return;
    TDoubleList& spheres = faction->Diplomacy.SpheresOfInfluence;
    ApplySOIPairs(call, *faction, [&](const TArea& area, int change) {
        spheres.SetValue(area.UID, change, Accumulate::Yes);
        if (const int value = spheres.GetValue(area.UID); value > colSOIValDefault)
            return call.Report({"ChgSOIVals", faction->GetName(), area.UID, area.Name, "SOI Val is now", value});
        spheres.Delete(spheres.IndexOfKey(area.UID));
        call.Report({"ChgSOIVals", faction->GetName(), area.UID, area.Name,
                     "SOI Val is now at default value (unreferenced from list)"});
    });
}

void SetColStatusArea(TCall& call) {
    const int uid = call.Int(0, NoUID);
    const TColonialArea* colony = GameSim->Colonies->FindArea(uid);
    call.Check(call.Count() == 2,
               {"=> SetColonialStatusArea command, syntax is: SetColonialStatusArea = <ColAreaUID>;<Status>"});
    RequireFaction(call, "SetColonialStatusArea");
    call.Check(FindArea(uid), {"=> SetColonialStatusArea: Area alias is not correct:", call.Text(0)});
    call.Check(colony && RegionDefs.IsRegion(colony->CapitalUID),
               {"=> SetColonialStatusArea: The Area alias is not colonial area, see the file ColonialAreas.ini",
                call.Text(0)});
    if (call.Failed()) return;

    const int status = call.Int(1);
    call.Faction().Regions->At(colony->CapitalUID).SetColonialStatus(status);
    GameSim->Regions->Update(colony->CapitalUID);
    GameSim->Colonies->SetColonyStatus(uid, RivalDecay::No);
    call.Report(
        {"SetColonialStatusArea", uid, colony->Area->Name, "Colonial status set to", ColonialTypeLabel(status)});
}

// --- Revolts

void SetRevoltersInfos(TCall& call) {
    const TUnitDef* def = UnitDefs.TryGet(call.Int(0));
    if (!call.Check(call.Count() == 4, {"=> SetRevoltersInfos, Syntax is SetRevolterInfos = "
                                        "RevolterUID|CityRaiseChance|DismissChance|ConvertChance"}) ||
        !call.NeedFaction("SetRevoltersInfos") ||
        !call.Check(def, {"=> SetRevoltersInfos command, the UnitDef UID given is either negative or above the units "
                          "definitions UID. ",
                          call.Int(0)}))
        return;
    call.Faction().SetRevoltersInfos({def->UID, call.Int(1), call.Int(2), call.Int(3)});
    call.Report({"SetRevoltersInfos", call.Faction().GetName(), "Revolter Unit (UID/Name) is", def->UID, def->Name});
}

void SetUprisingInfos(TCall& call) {
    const TUnitDef* city = UnitDefs.TryGet(call.Int(0));
    const TUnitDef* wild = UnitDefs.TryGet(call.Int(1));
    const TUnitDef* other = UnitDefs.TryGet(call.Int(2));
    const TFactionDef* receiver = FactionDefs.GetByTag(call.Text(3));
    if (!call.Check(call.Count() == 5, {"=> SetUprisingInfos, Syntax is SetUprisingInfos = "
                                        "UnitUID_City;UnitUID_Wild;UnitUID_Other;FactionTag;PopPerUnit"}) ||
        !call.NeedFaction("SetUprisingInfos") ||
        !call.Check(city && wild && other, {"=> SetUprisingInfos command, One of the UnitDef UID given is either "
                                            "negative or above the units definitions UID. ",
                                            call.Int(0), call.Int(1), call.Int(2)}) ||
        !call.Check(receiver, {"=> SetUprisingInfos command, FactionDef UID given is either negative or above the "
                               "Factions definitions UID. "}))
        return;
    call.Faction().SetUprisingInfos(city->UID, wild->UID, other->UID, receiver->UID, call.Int(4));
    call.Report({"SetUprisingInfos", call.Faction().GetName(), "Uprising Units (UID/Name) are", city->UID, city->Name,
                 wild->UID, wild->Name, other->UID, other->Name, "Receiving Faction", receiver->UID, receiver->Name,
                 "Pop needed per unit", call.Int(4)});
}

void SetAdvRevolt(TCall& call) {
    constexpr int Values = 7;
    if (!call.Check(call.Count() == Values || call.Count() == Values + 1,
                    {"SetAdvRevolt", "Syntax is either SetAdvRevolt = FacTag; RevoltStrength; RegenAmount; MaxRegen; "
                                     "LosePerc; WinPerc; CityUp; CountryUp OR Same as first syntax, without FacTag"}))
        return;
    const std::string written = ParamsText(call, CRLF);
    const TFaction* faction = TakeFaction(call, LeadingTag{call.Count() > Values});
    if (!faction) return;

    TAdvRevolts& revolts = *faction->Diplomacy.Revolts;
    revolts.RevoltStrength = call.Int(0);
    revolts.RegenAmount = call.Int(1);
    revolts.MaxRegen = call.Int(2);
    revolts.LosePerc = call.Int(3);
    revolts.WinPerc = call.Int(4);
    revolts.CityUp = call.Int(5, NoUID);
    revolts.CountryUp = call.Int(6, NoUID);
    call.Report({"SetAdvRevolt", faction->GetName(), "Advanced revolts set with", written});
}

/// `defs` is the list of definitions that the keys belong to.
void FillRevoltList(TCall& call, TDoubleList TAdvRevolts::* which, const auto& defs, std::string_view noun,
                    std::string_view label) {
    const TFaction* faction = TakeFactionOfPairs(call);
    if (!faction) return;
    TDoubleList& list = *faction->Diplomacy.Revolts.*which;
    list.Clear();
    for (int index = 0; index < call.Count(); index += 2) {
        const int uid = call.Int(index, NoUID), value = call.Int(index + 1);
        if (!call.Check(
                uid >= (sysErroneousZero ? 1 : 0) && uid < defs.Count(),
                {Concat("=> ", call.Keyword, ": The"), noun, "UID is not valid (check your alias).", call.Text(index)}))
            return;
        list.SetValue(uid, value, Accumulate::Yes, DropBelowOne::Yes);
        call.Report({call.Keyword, faction->GetName(), uid, defs.Get(uid)->Name, label, value});
    }
}

void SetAdvRevoltFP(TCall& call) {
    FillRevoltList(call, &TAdvRevolts::ForcePool, UnitDefs, "Unit", "in pool, quantity:");
}

void SetAdvRevoltLoc(TCall& call) {
    FillRevoltList(call, &TAdvRevolts::Locations, RegionDefs, "Region", "is a revolt region with a coefficient of ");
}

void TriggerTribalRevolt(TCall& call) {
    constexpr RevoltType Scripted[] = {RevoltType::Primary, RevoltType::Secondary, RevoltType::Tertiary};
    if (!call.Check(call.Count() == 1, {"=> Syntax is TriggerAdvRev = <RevoltTypeUID>"}) ||
        !RequireFaction(call, "TriggerAdvRev"))
        return;
    if (!call.Engine.CurRegion) return call.Report({"=> TriggerAdvRev, No region center selected"});
    TFaction& faction = call.Faction();
    TAdvRevolts& revolts = *faction.Diplomacy.Revolts;
    if (revolts.HasNoRevolt()) return call.Report({"[WARNING] TriggerAdvRev, The faction don't have a revolt defined"});
    const RevoltType type{call.Int(0, -1)};
    if (!call.Check(Contains(Scripted, type), {"=> TriggerAdvRev, Alias unknown", call.Text(0)})) return;

    faction.TriggerAdvRevolt(revolts, call.Region().UID, type);
    call.Report({"TriggerAdvRev", faction.UID, faction.GetName(), "revolt triggered, of type", type, "around",
                 call.Region().GetName()});
}

constexpr TKeyword Keywords[] = {
    {"SetSOIVals", InActions, SetSOIVals},
    {"ChgSOIVals", InActions, ChgSOIVals},
    {"SetColStatusArea", InActions, SetColStatusArea},
    {"SetRevoltersInfos", InActions, SetRevoltersInfos},
    {"SetUprisingInfos", InActions, SetUprisingInfos},
    {"SetAdvRevolt", InActions, SetAdvRevolt},
    {"SetAdvRevoltFP", InActions, SetAdvRevoltFP},
    {"SetAdvRevoltLoc", InActions, SetAdvRevoltLoc},
    {"TriggerTribalRevolt", InActions, TriggerTribalRevolt},
};

} // namespace

std::span<const TKeyword> ColoniesKeywords() {
    return Keywords;
}
