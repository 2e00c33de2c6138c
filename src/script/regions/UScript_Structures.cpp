// Actions on structures: their pool, type, level, breaches, names, place and removal.
#include "factions/UFaction.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UStrucDef.h"
#include "script/UActionParams.h"
#include "script/conditions/UStructureTest.h"
#include "world/regions/URegionCommon.h"
#include "world/structures/UStructures.h"
#include "world/views/URegion.h"

namespace {

void ChangeStrucPool(TCall& call) {
    if (!call.Check(call.Count() == 2, {"=> ChangeStrucPool, need to have exactly two parameters: Alias of StrucDef "
                                        "and variation of Force Pool"}) ||
        !call.NeedFaction("ChangeStrucPool"))
        return;
    const TStrucDef* def = StrucDefs.TryGet(call.Int(0, NoUID));
    if (!call.Check(def, {"=> ChangeStrucPool command, the StrucDef UID given is either negative or above the "
                          "structures definitions UID. ",
                          call.Int(0, NoUID)}))
        return;
    TFaction& faction = call.Faction();
    faction.ChangeStructurePool(def->UID, call.Int(1));
    call.Report({"ChangeStrucPool", faction.GetName(), "New Force Pool for structure (UID/Name) is", def->UID,
                 def->Name, faction.GetStructurePoolMax(def->UID)});
}

const TStrucDef* ReadTypeToChange(TCall& call, int index, std::string_view which) {
    const int uid = call.Int(index, NotANumber);
    const TStrucDef* def = StrucDefs.TryGet(uid);
    call.Check(def, {"=> ChangeStrucType command, the", which,
                     "StrucDef UID given is either negative or above the structures definitions UID. ", uid});
    return def;
}

void Retype(TCall& call, const TRegion& region, const TStrucDef& from, const TStrucDef& to) {
    if (!region.FindStructureOfDef(from.UID)) return;
    for (TStructure* structure : region.Structures) {
        if (structure->DefUID != from.UID) continue;
        if (!to.CanDuplicate && region.FindStructureOfDef(to.UID)) {
            call.Report({"[WARNING] ChangeStrucType command", "In Region", region.UID, region.GetName(),
                         "there is already a structure of type", to.UID, to.Name});
            break;
        }
        call.Report({"ChangeStrucType command", "In Region", region.UID, region.GetName(), "Structure:",
                     structure->Name, "of type", from.UID, "converted to type", to.UID, "Database Name:", to.Name});
        structure->DefUID = to.UID;
        if (structure->Name == from.Name) structure->Name = to.Name;
    }
    GameSim->Regions->Update(region.UID);
}

void ChangeStrucType(TCall& call) {
    if (!call.Check(call.Count() >= 2 && call.Count() <= 4,
                    {"=> ChangeStrucType, need to have from 2 to 4 parameters: ChangeStrucType = "
                     "<OldStrucDef>;<NewStrucDef>[;FP][;REGorAREA_AreaUID]"}) ||
        !call.NeedFaction("ChangeStrucType"))
        return;
    const std::vector<TRegion*> regions = RegionsInScope(call, "ChangeStrucType");
    if (call.Failed()) return;
    const TStrucDef* from = ReadTypeToChange(call, 0, "Old");
    const TStrucDef* to = from ? ReadTypeToChange(call, 1, "New") : nullptr;
    if (!to) return;

    for (const TRegion* region : regions) Retype(call, *region, *from, *to);
    if (call.Has("FP") && call.Faction().MoveStructurePool(from->UID, to->UID, -1))
        call.Report(
            {"ChangeStrucType command", "Force Pool conversion of", from->UID, from->Name, "to", to->UID, to->Name});
}

/// The options that say which structures a command means. One that holds is enough.
struct TStrucSelection {
    explicit TStrucSelection(const TCall& call)
        : ByDef(call.FindOption("ByDefUID")), ByAttribute(call.FindOption("ByAttrib")),
          ByKind(call.FindOption("ByKind")) {}

    bool Check(TCall& call) const {
        return call.Check(ByDef || ByAttribute || ByKind, {"=>", call.Keyword, "command, no selection type selected"});
    }

    bool Takes(const TStructure& structure) const {
        const int number = (ByKind ? ByKind : ByDef).Int(0); // the two share it
        return (ByDef && structure.DefUID == number) || (ByAttribute && structure.HasAttribute(ByAttribute.Word(0))) ||
               (ByKind && structure.GetKind() == number);
    }

    TOption ByDef, ByAttribute, ByKind;
};

/// A change of levels or breaches below this is a slip, and so is a word.
constexpr int LowestChange = -99;

void ChangeStrucLevel(TCall& call) {
    const TStrucSelection selection(call);
    const int change = call.Int(1, LowestChange - 1);
    if (!call.Check(call.Count() == 2, {"=> ChangeStrucLevel, need to have 2 parameters: ChangeStrucLevel = "
                                        "<SelectionType Value>;<LevelChange>"}) ||
        !call.NeedFaction("ChangeStrucLevel") || !call.NeedRegion("ChangeStrucLevel") ||
        !call.Check(change >= LowestChange, {"=> ChangeStrucLevel command, Level Change is not valid."}) ||
        !selection.Check(call))
        return;
    for (TStructure* structure : call.Region().GetCmn().Structures) {
        if (!selection.Takes(*structure)) continue;
        structure->SetLevel(Plus(structure->Level, change));
        call.Report({"ChangeStrucLevel command, structure:", structure->UID, structure->Name,
                     "new level is:", structure->Level});
    }
}

/// The first such structure takes the breaches, and all are reported. False when there is none.
bool Breach(TCall& call, bool (TStructure::*isWalled)() const, int amount) {
    bool found = false;
    for (TStructure* structure : call.Region().GetCmn().Structures) {
        if (!(structure->*isWalled)()) continue;
        if (!std::exchange(found, true)) structure->Breaches = Plus(structure->Breaches, amount);
        call.Report({"ChangeFortBreach command, structure:", structure->UID, structure->Name,
                     "breaches are now at:", structure->Breaches});
    }
    return found;
}

void ChangeFortBreach(TCall& call) {
    const int amount = call.Int(0, LowestChange - 1);
    if (!call.Check(call.Count() == 1,
                    {"=> ChangeFortBreach, need to have 1 parameter: ChangeFortBreach = <Amount>"}) ||
        !call.NeedFaction("ChangeFortBreach") || !call.NeedRegion("ChangeFortBreach") ||
        !call.Check(amount >= LowestChange, {"=> ChangeFortBreach command, Breach Change is not valid."}))
        return;
    if (!Breach(call, &TStructure::IsFort, amount) && amount > 0) Breach(call, &TStructure::IsCity, amount);
}

void SetStructureCustomNames(TCall& call) {
    call.Check(
        call.Count() >= 2,
        {"=> SetStructureCustomNames: Syntax is SetStructureCustomNames = <sfmFamily>;<Name1>;<Name2>;<Name3>;.."});
    CheckFaction(call);
    if (call.Failed()) return;
    for (int index = 1; index < call.Count(); ++index) call.Faction().mdlStrucCustName(call.Int(0), call.Text(index));
    call.Report({call.Count() - 1, " Structure Custom Names Set for ", call.Faction().GetName(), " for the family ",
                 call.Text(0)});
}

// --- Moving

bool HasStance(const TCall& call, const TStructure& structure) {
    const TFaction& faction = call.Faction();
    if (!call.Has("StanceSelf")) {
        if (call.Has("StanceFriend")) return faction.IsAllyOf(structure.Faction);
        if (call.Has("StanceEnemy")) return faction.IsEnemyOf(structure.Faction);
        if (call.Has("StanceAll")) return true;
    }
    return structure.Faction == &faction;
}

/// The source only when the list holds nothing else.
int DrawDestination(const std::vector<int>& regions, int source) {
    if (std::count(regions.begin(), regions.end(), source) == CountOf(regions)) return source;
    for (;;)
        if (const int drawn = regions[Dice(CountOf(regions)) - 1]; drawn != source) return drawn;
}

void MoveStruc(TCall& call) {
    call.Check(call.Count() == 3,
               {"=> MoveStruc command, syntax is: MoveStruc = <DestArea>; <FactionStance>; <StructureSearchType (one "
                "of STRUCKIND, STRUCDEF, STRUCSUB, STRUCFAM, STRUCATR) value >"});
    call.NeedFaction("MoveStruc");
    if (!call.Check(call.Engine.CurRegion,
                    {"=> MoveStruc command, no region selected, will be used as the source region"}))
        return;
    const TRegion& source = call.Region();

    const std::string picking = Concat(call.Text(0), ";Squared;OwnedCities");
    TCall picker(call.Engine, "SelectRegInArea", picking);
    call.Engine.RegionList.clear();
    SelectInArea(picker, {.Control = true});
    if (!call.Check(!call.Engine.RegionList.empty(),
                    {"=> MoveStruc, No region added in Current Regions List can be used as destinations regions"}))
        return;

    std::vector<TStructure*> moving = source.GetCmn().Structures.Snapshot();
    std::erase_if(moving, [&](const TStructure* structure) {
        return !HasStance(call, *structure) || !TStructureTest(call)(*structure);
    });
    if (moving.empty())
        return call.Report({"[WARNING] MoveStruc, No structure selected in region", source.UID, source.GetName()});

    const int destination = DrawDestination(call.Engine.RegionList, source.UID);
    call.Report({"MoveStruc, structures", CountOf(moving), "selected in region", source.UID, source.GetName(),
                 "moving them to", destination, RegionName(destination)});
    for (TStructure* structure : moving) structure->GetRegion()->MoveStructureTo(*structure, destination);
}

// --- Removing

void Demolish(TCall& call, TStructure& structure) {
    const bool losesLevel = call.Has("LEVEL") && structure.Level > 1;
    call.Engine.SetCurRegion(structure.GetRegion());
    call.Report({"RemoveStructure command, structure:", structure.UID, structure.Name, "owned by",
                 structure.Faction->GetName(), losesLevel ? "will lose one level." : "will be removed"});
    if (losesLevel)
        structure.SetLevel(structure.Level - 1);
    else
        call.Region().RemoveStructure(structure);
}

void RemoveStructure(TCall& call) {
    const TStrucSelection selection(call);
    const bool all = SameText(call.Text(1), "ALL"), anyOwner = SameText(call.Text(2), "ANYFAC");
    if (!call.Check(call.Count() == 3 || call.Count() == 4,
                    {"=> RemoveStructure, need to have 3 or 4 parameters: RemoveStructure = <SelectionType(=ByDefUID "
                     "or ByAttrib or ByKind) Value>;<ALL_OR_RANDOM_KEYWORD>;<ANYFAC_OR_SINGLEFAC_KEYWORD>[;LEVEL]"}) ||
        (!anyOwner && !call.NeedFaction("RemoveStructure")) || !call.NeedRegion("RemoveStructure") ||
        !selection.Check(call))
        return;

    std::vector<TStructure*> present = call.Region().GetCmn().Structures.Snapshot();
    std::reverse(present.begin(), present.end());
    TRandomPntBag<TStructure> candidates;
    for (TStructure* structure : present) {
        call.Engine.SetCurRegion(structure->GetRegion());
        if (!selection.Takes(*structure) || (!anyOwner && structure->Faction != call.Engine.CurFaction)) continue;
        all ? Demolish(call, *structure) : candidates.Add(structure);
    }
    if (TStructure* drawn = candidates.Draw()) Demolish(call, *drawn);
}

constexpr TKeyword Keywords[] = {
    {"ChangeStrucPool", InActions, ChangeStrucPool},
    {"ChangeStrucType", InActions, ChangeStrucType},
    {"ChangeStrucLevel", InActions, ChangeStrucLevel},
    {"ChangeFortBreach", InActions, ChangeFortBreach},
    {"SetStructureCustomNames", InActions, SetStructureCustomNames},
    {"MoveStruc", InActions, MoveStruc},
    {"RemoveStructure", InActions, RemoveStructure},
};

} // namespace

std::span<const TKeyword> StructuresKeywords() {
    return Keywords;
}
