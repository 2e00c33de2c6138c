// Actions that move a unit elsewhere, add to it, or hand units to another faction and back.
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UActionParams.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

TGroup* CreateGroupFor(TFaction& faction, int regionUID, const TUnit& unit, std::string_view name) {
    return faction.CreateGroup(faction.Regions->At(regionUID), NewUID, Posture::Defensive, Shelter::No, 0,
                               unit.GetKind(), name);
}

// --- The selected unit

TRegion* DrawFreeNeighbour(TCall& call, TRegion& region) {
    call.Report({"MoveUnit", region.GetName(), "is enemy controlled"});
    TRandomPntBag<TRegion> free;
    for (TRegion* neighbour : FreeLandNeighbours(region)) free.Add(neighbour);
    TRegion* drawn = free.Draw();
    drawn ? call.Report({"MoveUnit", drawn->GetName(), "selected"})
          : call.Report({"MoveUnit, no region can be selected"});
    return drawn;
}

void MoveUnit(TCall& call) {
    constexpr std::string_view NoRegion = "=> MoveUnit command, no region selected";
    call.Check(call.Count() == 1 || call.Count() == 2, {NoRegion});
    TUnit* unit = call.Engine.CurUnit;
    if (!unit) return call.Report({"[WARNING] MoveUnit command, no unit selected"});
    if (call.Failed()) return;
    TFaction& owner = *unit->GetFaction();
    TRegion* region = owner.Regions->Fetch(call.Int(0));
    if (!call.Check(region, {NoRegion})) return;

    if (call.Has("NotEnemy") && IsHeldByEnemy(*region)) region = DrawFreeNeighbour(call, *region);
    call.Engine.CurFaction = &owner;
    call.Engine.SetCurRegion(region);
    if (!region || unit->GetRegion() == region) return;

    TGroup& left = *unit->GetParentGroup();
    TGroup* group = CreateGroupFor(owner, region->UID, *unit, unit->GetDisplayName());
    if (!group) return;
    group->AddUnit(*unit, UpdateLevel::Full);
    if (left.IsEmpty() && !left.Killed) owner.KillGroup(left);
    call.Report({"MoveUnit:", unit->GetDisplayName(), "is now in region", region->GetName()});
}

void AddToUnitSel(TCall& call) {
    call.Check(
        call.Count() == 4 || call.Count() == 5,
        {"=> Syntax needs 1 parameters AddToUnitSel = <Model>;<HealthPerc>;<CohPerc>;<FixLength>[;<CustomName>]"});
    CheckFaction(call);
    call.Check(call.Engine.CurUnit, {"=> AddToUnitSel: No current unit in selection"});
    const int model = call.Int(0);
    if (call.Failed() ||
        !call.Check(model > 0 && model < Models.Count(), {"=> AddToUnitSel: Erroneous Model, UID was", model}))
        return;

    TUnit& unit = *call.Engine.CurUnit;
    if (!unit.CreateSubUnits(model, 1, Clamp(call.Int(1), 0, 100), Clamp(call.Int(2), 0, 100),
                             call.Count() == 5 ? call.Text(4) : GenName))
        return call.Report({"AddToUnitSel: Failed to create new sub-unit in ", unit.GetDisplayName()});
    unit.Fixed = std::max(unit.Fixed, call.Int(3));
    call.Report({"AddToUnitSel: Created new sub-unit in ", unit.GetDisplayName()});
    unit.GetParentGroup()->Update(UpdateLevel::Full);
}

void SetPromFlag(TCall& call) {
    const TUnit* unit = call.Engine.CurUnit;
    if (!unit) return call.Report({"[Warning] SetPromoteFlag: No unit selected"});
    if (!call.Check(call.Count() == 1, {"=> SetPromoteFlag: Need 1 or 0 as value."})) return;
    TSubUnit* leader = unit->GetLeader();
    if (!leader) return call.Report({"[Warning] SetPromoteFlag: No leader in selected unit."});
    leader->PromoteFlag = call.Int(0);
    call.Report({"SetPromoteFlag:", leader->GetName(), "in unit", unit->GetDisplayName(), "has the promote flag set to",
                 leader->PromoteFlag == 1});
}

// --- The selected elements

bool HeadsItsUnit(const TSubUnit* element) {
    return element->GetUnit()->GetSubUnit(0) == element;
}

bool CommandsItsGroup(const TSubUnit* element) {
    return element->GetGroup()->GetCommander() == element;
}

/// The selected elements that pass the test; none comes with a warning.
TSubUnits KeepSelected(TCall& call, auto test) {
    const TSubUnits& selected = call.Engine.SubUnitList;
    TSubUnits kept;
    std::copy_if(selected.begin(), selected.end(), std::back_inserter(kept), test);
    if (selected.empty())
        call.Report({"[WARNING] No subunits in selection, exiting."});
    else if (kept.empty())
        call.Report({"[WARNING]", CountOf(selected),
                     "SubUnits in initial selection, but 0 remaining after filtering, exiting."});
    return kept;
}

enum class RenameGroup : bool { No, Yes };

void FinishGathering(TCall& call, TGroup& group, std::string_view how, RenameGroup renaming) {
    const TRegion& region = *group.pStartRegion();
    if (group.IsEmpty()) {
        call.Faction().KillGroup(group);
    } else {
        group.Update(UpdateLevel::Full);
        if (renaming == RenameGroup::Yes) group.UpdateName();
        call.Report({call.Keyword, group.GetName(), "in", region.GetName(), "created with", group.Count(), how});
    }
    GameSim->Regions->Update(region.UID);
}

void TakeOverUnits(TCall& call) {
    call.Check(call.Count() == 1, {"=> Syntax needs 1 parameters TakeOverUnits = <ByStackLeader_or_PerUnit>"});
    CheckFaction(call);
    CheckRegion(call);
    if (call.Failed()) return;
    const bool wholeGroups = call.Has("ByStackLeader");
    const TSubUnits heads = KeepSelected(call, wholeGroups ? CommandsItsGroup : HeadsItsUnit);
    TGroup* group =
        heads.empty() ? nullptr : CreateGroupFor(call.Faction(), call.Region().UID, *heads.front()->GetUnit(), GenName);
    if (!group) return;

    for (const TSubUnit* head : heads) {
        if (head->GetGroup() == group) continue; // selected twice
        if (wholeGroups)
            group->AddGroup(*head->GetGroup(), FreeEmpty::Yes, TakeOver::Yes);
        else
            group->BorrowUnit(*head->GetUnit(), FreeEmpty::Yes, TakeOver::Yes, MarkPrevOwner::Yes);
    }
    FinishGathering(call, *group, "units taken away", RenameGroup::No);
}

void GetBackUnits(TCall& call) {
    const bool samePlace = call.Has("SamePlace");
    call.Check(call.Count() == 1, {"=> Syntax needs 1 parameter GetBackUnits = <SamePlace_or_Region>"});
    CheckFaction(call);
    call.Check(samePlace || call.Engine.CurRegion, {"=> GetBackUnits: No region selected and SamePlace not specified"});
    if (call.Failed()) return;
    const TSubUnits heads = KeepSelected(call, [&](const TSubUnit* element) {
        return HeadsItsUnit(element) && element->GetUnit()->GetPrevOwnerFactionUID() == call.Faction().UID;
    });
    if (heads.empty()) return;
    const int region = samePlace ? call.Engine.SubUnitList.front()->GetGroup()->StartSubSpace : call.Region().UID;
    TGroup* group = CreateGroupFor(call.Faction(), region, *heads.front()->GetUnit(), GenName);
    if (!group) return;

    for (const TSubUnit* head : heads)
        if (head->GetGroup() != group && group->BorrowUnit(*head->GetUnit(), FreeEmpty::Yes, TakeOver::Yes))
            call.Report({"GetBackUnits", head->UID, head->GetName(), "added back to its original nation."});
    FinishGathering(call, *group, "units taken back", RenameGroup::Yes);
}

// --- All units of another faction

TFaction* ReadFromFaction(TCall& call) {
    TFaction* from = TScriptEngine::GetFactionByTag(call.Text(0));
    call.Check(call.Count() == 1, {"=> Syntax needs 1 parameters", call.Keyword, "= <FromFaction>"});
    CheckFaction(call);
    call.Check(from && from != call.Engine.CurFaction, {Concat("=> ", call.Keyword, ": No From faction selected")});
    return call.Failed() ? nullptr : from;
}

void TakeOverAllUnits(TCall& call) {
    TFaction* from = ReadFromFaction(call);
    if (!from) return;
    const int moved =
        from->LeaseUnits(call.Faction(), AnyKind, LendFlag::KeepSeniorCommand | LendFlag::KeepCapitalGuard);
    call.Report({"TakeOverAllUnits", call.Faction().GetName(), "taking units from", from->GetName(),
                 "number borrowed:", moved});
}

void GetBackAllUnits(TCall& call) {
    TFaction* from = ReadFromFaction(call);
    if (!from) return;
    const int moved = call.Faction().GetBackUnits(*from, AnyKind);
    call.Report({"GetBackAllUnits", call.Faction().GetName(), "getting back units from", from->GetName(),
                 "number taken back:", moved});
}

constexpr TKeyword Keywords[] = {
    {"MoveUnit", InActions, MoveUnit},
    {"AddToUnitSel", InActions, AddToUnitSel},
    {"SetPromFlag", InActions, SetPromFlag},
    {"TakeOverUnits", InActions, TakeOverUnits},
    {"GetBackUnits", InActions, GetBackUnits},
    {"TakeOverAllUnits", InActions, TakeOverAllUnits},
    {"GetBackAllUnits", InActions, GetBackAllUnits},
};

} // namespace

std::span<const TKeyword> TransfersKeywords() {
    return Keywords;
}
