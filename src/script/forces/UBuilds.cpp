// Building the groups, units, elements and structures that creation blocks describe.
#include "script/forces/UBuilds.h"

#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "script/regions/URegionActions.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int AllElements = -1, Finished = 100;
/// Most units have no limit of their own, and a mistyped count must not fill the memory.
constexpr int MostElementsAtOnce = 256;

/// That of the oldest alias whose object is not built yet, else a new one.
int TakeUID(TScriptEngine& engine) {
    if (engine.PendingUIDs.empty()) return NewUID;
    const int uid = engine.PendingUIDs.front();
    engine.PendingUIDs.erase(engine.PendingUIDs.begin());
    return uid;
}

/// The selected faction's view of the current region. A region that a random choice did not find is no error.
TRegion* FindPlace(TCall& call, std::string_view build, std::string_view noRegionLine) {
    call.NeedFaction(build);
    if (!call.Engine.CurRegion) {
        call.Report({noRegionLine});
        return nullptr;
    }
    if (!call.Failed()) return &call.Faction().Regions->At(call.Region().UID);
    call.Engine.ResetCreationRecord();
    return nullptr;
}

// --- Units and elements

/// A misspelt alias reads as 0, so a game may keep the definitions of that UID for showing such slips.
void ReportZeroModels(TCall& call, std::string_view build, const TUnit& unit) {
    for (const TSubUnit* element : unit.Elements)
        if (element->ModelUID == 0)
            call.Error({"=>", build, "command", element->GetName(), "in", unit.GetDisplayName(),
                        "is using Erroneous Model of UID 0 at line", call.Engine.GetCurLine(),
                        "(see ScriptPostParse.txt to identify this line)"});
}

/// Troops may be aboard a fleet that has transports for them. Whoever mixes them otherwise has mistaken a name, and
/// these lines tell him.
void NoteMixedForce(TCall& call, const TGroup& group, const TUnitDef& def) {
    const TModel* first = def.GetFirstModel();
    if (!first || SumOver(group.Units, &TUnit::GetTransportCapacity) > 0) return;
    const bool isFleet = call.Engine.Pending.Kind == ForceKind::Naval || (!group.IsEmpty() && group.IsNaval());
    if (first->IsLeader()) {
        if (isFleet ? !first->NavalLeader : !first->LandLeader)
            call.Report({"=>", def.Name, "can't command", isFleet ? "the fleet" : "the army", group.GetName()});
        return;
    }
    const bool isShip = def.GetKind() == ForceKind::Naval;
    if (isShip && !isFleet) call.Report({"=>", def.Name, "is naval, and can't join the army", group.GetName()});
    if (!isShip && isFleet) call.Report({"=>", def.Name, "is no ship, and can't join the fleet", group.GetName()});
}

void NotePlace(TCall& call, const TRegion& place, int kind) {
    const bool isLand = RegionDefs.IsLandRegion(place.UID);
    if (kind == ForceKind::Naval && isLand && GameSim->Regions->GetHarborLevel(place.UID) == 0)
        call.Report({"=>", place.GetName(), "has no harbor for the fleet", call.Engine.Pending.Name});
    if (kind == ForceKind::Land && !isLand)
        call.Report({"=>", place.GetName(), "is no land for the army", call.Engine.Pending.Name});
}

TUnit* AddUnit(TCall& call, TGroup& group) {
    const TPendingObject& pending = call.Engine.Pending;
    if (const TUnitDef* def = UnitDefs.TryGet(pending.Type)) NoteMixedForce(call, group, *def);
    const int uid = TakeUID(call.Engine);
    TUnit* unit = UnitDefs.TryGet(pending.Type) ? group.CreateUnit(pending.Type, uid, pending.Name) : nullptr;
    if (!call.Check(unit, {"=> ApplyCreateUnit command, failed to create unit in group", group.GetName()}))
        return nullptr;

    group.RefreshAfterScript = true;
    unit->Fixed = pending.FixTurns;
    if (!pending.FlavorName.empty()) unit->LeaderTitle = pending.FlavorName;
    if (GameSim->IsTutorial) unit->Activated = 1;
    if (sysErroneousZero && pending.Type == 0)
        call.Error({"=> ApplyCreateUnit command", unit->GetDisplayName(), "is using Erroneous UnitDef of UID 0 at line",
                    call.Engine.GetCurLine(), "(see ScriptPostParse.txt to identify this line)"});
    call.Report({unit->GetDisplayName(), "created in group", group.GetName()});
    return unit;
}

bool FillUnit(TCall& call, TUnit& unit) {
    TPendingObject& pending = call.Engine.Pending;
    if (pending.CustomUnit) {
        if (pending.Count == AllElements) pending.Count = 1;
        call.Report({pending.Count, "SubUnit(s) created from template in unit", unit.GetDisplayName()});
    } else if (!unit.Reinforce(pending.Count, pending.Health, pending.Level, pending.Cohesion)) {
        call.Error({"=> ApplyCreateUnit command, failed to create all SubUnits from template"});
        return false;
    }
    Fields names(pending.ElementNames);
    for (TSubUnit* element : unit.Elements)
        if (!names.AtEnd()) element->Name = names.Next();
    return call.Check(unit.Count() > 0,
                      {"=> ApplyCreateUnit command, the unit", unit.GetDisplayName(), "has not subunits"});
}

// --- Structures

void RemoveHarbors(TCall& call, const TRegionCmn& record) {
    const std::vector<TStructure*> structures = record.Structures.Snapshot();
    for (auto each = structures.rbegin(); each != structures.rend(); ++each) {
        TStructure& harbor = **each;
        if (!harbor.IsHarbor()) continue;
        call.Report({"[WARNING] ApplyCreateStruc command", "An harbor is already there, owner:",
                     harbor.Faction->GetName(), "keeping harbor for faction", harbor.Faction->UID, "fixing issue."});
        harbor.GetRegion()->RemoveStructure(harbor);
    }
}

void ReportDuplicate(TCall& call, const TStrucDef& added, const TStructure& existing) {
    call.Error({"=> ApplyCreateStruc command", "Duplicate issue when adding", added.UID, added.Name, "while testing",
                existing.Name, existing.GetDef().Name, "Check Kind, Family, IsDuplicate"});
}

/// One of two that should not stand together, or the one that would make the faction's list refuse the new one.
const TStructure* FindDuplicate(const TRegion& place, const TStrucDef& added) {
    const TStructure* clashing = place.GetCmn().Structures.FindFirst([&](const TStructure& structure) {
        return !structure.CanDuplicate() && GameSim->Regions->StrucHasDuplicate(place.UID, structure);
    });
    return clashing || added.CanDuplicate ? clashing : place.FindStructureOfDef(added.UID);
}

bool AddStructure(const TPendingObject& pending, int uid, TRegion& place) {
    TStructureStruc record = InitStructureStruc(pending.Type, place.GetFaction().UID);
    record.UID = uid;
    record.Level = pending.Level;
    record.BuiltPercent = Clamp(pending.Health, 0, Finished);
    record.Name = pending.Name;
    std::unique_ptr<TStructure> structure = TStructure::Create(&place.Structures, record);
    if (!structure) return false;
    structure->UpdateActiveState(Activate{record.BuiltPercent == Finished});
    return place.AddStructure(std::move(structure));
}

bool CheckExclusiveOwner(TCall& call, const TStructureList& structures) {
    const TStructure* first = structures.FindExclusive();
    const TStructure* rival = structures.FindFirst(
        [&](const TStructure& other) { return other.IsExclusive() && other.FactionUID != first->FactionUID; });
    if (rival)
        call.Error({"=> ApplyCreateStruc command", "2 factions have exclusive structures", "Latest addition",
                    rival->Name, "UID of Owner", rival->FactionUID, "Conflicting with (UID of Owner)",
                    first->FactionUID, "Check also between the Setup tab and the primary controler in the Cities Tab"});
    return !rival;
}

} // namespace

void ApplyCreateGroup(TCall& call) {
    TRegion* place = FindPlace(call, "ApplyCreateGroup", "[REPORTING] ApplyCreateGroup command, no region selected");
    if (!place) return;
    TPendingObject& pending = call.Engine.Pending;
    TFaction& faction = call.Faction();

    if (pending.Kind < ForceKind::Land || pending.Kind > ForceKind::Naval) pending.Kind = ForceKind::Land;
    if (pending.Posture < Posture::Offensive || pending.Posture > Posture::Passive)
        pending.Posture = Posture::Defensive;
    NotePlace(call, *place, pending.Kind);
    TGroup* group = faction.CreateGroup(*place, TakeUID(call.Engine), pending.Posture, Shelter{pending.InStructure},
                                        pending.Entrenchment, pending.Kind, pending.Name);
    call.Engine.CurGroup = group;
    pending.Entrenchment = 0;
    pending.InStructure = false;
    pending.Posture = Posture::Defensive;
    if (!group)
        return call.Error({"=> ApplyCreateGroup command, failed to create group in region", place->GetName(),
                           "for faction", faction.GetName()});

    group->RefreshAfterScript = true;
    call.Report({faction.GetName(), group->GetName(), "created in region", place->GetName()});
    pending.Level = 0;
}

void ApplyCreateUnit(TCall& call) {
    TScriptEngine& engine = call.Engine;
    if (!engine.CurGroup) return call.Report({"[Warning] ApplyCreateUnit command, no group selected"});
    if (engine.Pending.Type == NoUID)
        return call.Error(
            {"=> ApplyCreateUnit command, Unit creation aborted, invalid UnitDef type (check if the alias "
             "was correct)."});
    TGroup& group = *engine.CurGroup;
    TUnit* unit = engine.CurUnit = AddUnit(call, group);
    if (!unit || !FillUnit(call, *unit)) return;

    if (sysErroneousZero)
        ReportZeroModels(call, "ApplyCreateUnit", *unit);
    else
        engine.CurSubUnit = unit->GetSubUnit(0);
    engine.Pending.Count = AllElements;
    engine.Pending.Level = 0;
    group.CalcKind(); // it decides who can command
    group.CalcCommander();
    if (!CommitGroup(call)) return;

    group.CalcKind();
    if (engine.SubScript) group.Update(UpdateLevel::Full);
    // Naming it again ties the name to its present commander and size, so that it lasts until these change.
    group.SetName(std::string(group.GetName()));
}

void ApplyCreateSubUnit(TCall& call) {
    TPendingObject& pending = call.Engine.Pending;
    TUnit* unit = call.Engine.CurUnit;
    if (!call.Check(unit, {"=> ApplyCreateSubUnit command, no unit selected"}))
        return call.Engine.ResetCreationRecord();
    if (pending.Type == NoUID)
        return call.Error({"=> ApplyCreateSubUnit command, SubUnit creation aborted, invalid Model type (check if the "
                           "alias was correct)."});
    const int before = unit->Count(), count = std::min(pending.Count, MostElementsAtOnce);
    if (!Models.TryGet(pending.Type) ||
        !unit->CreateSubUnits(pending.Type, count, pending.Health, pending.Cohesion, pending.Name))
        return call.Error({"=> ApplyCreatSubUnit command, failed to create all SubUnits"});

    unit->GetParentGroup()->RefreshAfterScript = true;
    call.Report({unit->Count() - before, "SubUnit(s) created in unit", unit->GetDisplayName()});
    pending.Level = 0;
    if (sysErroneousZero) ReportZeroModels(call, "ApplyCreateSubUnit", *unit);
}

void ApplyCreateStruc(TCall& call) {
    TRegion* place = FindPlace(call, "ApplyCreateStruc", "ApplyCreateStruc command, no region selected");
    if (!place) return;
    TPendingObject& pending = call.Engine.Pending;
    const int uid = TakeUID(call.Engine);
    const TStrucDef* def = StrucDefs.TryGet(pending.Type);
    if (!def)
        return call.Error({"=> ApplyCreateStruc command", " This type:", pending.Type, "don't exists as a structure"});
    if (IsAtSea(call)) return call.Report({"[WARNING] ApplyCreateStruc command", strPhysicalNoStrucAtSea});

    if (def->IsHarbor) RemoveHarbors(call, place->GetCmn());
    if (const TStructure* duplicate = FindDuplicate(*place, *def)) return ReportDuplicate(call, *def, *duplicate);
    pending.Level = std::max(1, pending.Level);
    if (!AddStructure(pending, uid, *place))
        return call.Error({"=> ApplyCreateStruc command, failed to create", def->Name, "in region", place->GetName()});

    call.Report({call.Faction().GetName(), ",", def->Name, pending.Name == GenName ? "" : pending.Name,
                 "created in region", place->GetName()});
    if (CheckExclusiveOwner(call, place->GetCmn().Structures)) pending.Level = 0;
}
