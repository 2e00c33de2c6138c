// Structures, the stops of a march, regional decisions, the tabs of forces, and sending a force by a click.
#include "commands/clicks/UMapClicks.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/forces/UCorpsInStep.h"
#include "commands/forces/USendingForces.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/nation/URegionOrders.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UScreenTexts.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

using Planning = TGameStatesHandler::Planning;

/// The player chooses cards of that kind. The classic panels have no states of their own for them.
bool IsPlanning(Planning kind) {
    return GameStates.GetPlanning() == kind;
}

// --- Structures

TStructure* FindExportedStructure(int uid) {
    for (const int region : GameSim->ExportedRegions)
        if (TStructure* structure = GameSim->Regions->GetItem(region).Structures.FindByUID(uid)) return structure;
    return nullptr;
}

void ShowEconomyOf(TStructure& structure) {
    if (rulEconomyMode > RuleMode::Simple && !GameStates.IsInState(stEconomy)) GameStates.ToState(stEconomy);
    UnSelectStructure();
    SelectStructure(structure);
}

/// In the military mode a click on a town has chosen who shelters there, and with Ctrl opened its panel.
bool BelongsToTown(const TStructure& structure) {
    return structure.IsCity() || structure.IsHarbor() || structure.IsFort() || structure.IsDepot();
}

void ClickStructure(TStructure& structure) {
    const bool inEconomy = GameStates.IsInState(stEconomy);
    if (!IsLeftClick()) {
        if (inEconomy && !GameStates.IsBuildingSubMode()) UnSelectStructure();
    } else if (RenderInfos.Ctrl && inoUseNewWindowsCW) {
        return;
    } else if (!RenderInfos.Ctrl && BelongsToTown(structure)) {
        if (!GameStates.IsInState(stMilitary)) GameStates.ToState(stMilitary);
    } else if (!inEconomy || !GameStates.IsBuildingSubMode()) {
        ShowEconomyOf(structure);
    }
}

// --- Tabs

/// A locked force takes nobody in who is dropped on it.
void ToggleTab(TGroup& group) {
    group.SetTabOpen(!group.IsTabOpen());
    UpdateAfterOrder();
}

void Rename(const TGroup& group) {
    GameStates.ForceToName = group.UID;
    if (inoUseNewWindowsCW) {
        GameStates.Show(stGUIRenameGroup, false); // it may be open for another force
        GameStates.InputText = group.GetName();
        return GameStates.Show(stGUIRenameGroup, true);
    }
    GameStates.Show(stStringEdit, true);
    GameStates.InputText = group.GetName();
    GameStates.InputIsSelected = true;
    GameStates.InputKind = TGameStatesHandler::Input::RenameGroup;
}

/// Many desktops move the window with Alt and the mouse, and the game never hears of it.
bool AsksForName() {
    return !RenderInfos.Shift && RenderInfos.Alt != RenderInfos.Ctrl;
}

After ClickTab(int uid) {
    TFaction* player = GameSim->PlayerFaction;
    TGroup* selected = GetSelGroup();
    if (!selected || !player) return After::Commands;
    TGroup* clicked = selected->UID == uid ? selected : player->GetGroupByUID(uid);
    const bool isOwn = clicked && clicked->GetFaction() == player;
    if (!IsLeftClick()) {
        if (isOwn) ToggleTab(*clicked);
        return After::Stop;
    }
    if (!isOwn || !AsksForName() || IsHosting() || clicked->IsGHQStack()) return After::Commands;
    SetSelGroup(clicked);
    Rename(*clicked);
    return After::Stop;
}

// --- What an ally is asked for

/// While that window is open a click on the map means nothing else.
bool PaintsForAlly() {
    TGUIWindow* requests = GameStates.IsInState(stGUIAllyRequest) ? Windows.Find(stGUIAllyRequest) : nullptr;
    return requests && Screen.Mouse.HoveredRegion != NoUID &&
           requests->ClickRegion(Screen.Mouse.HoveredRegion, IsLeftClick());
}

// --- Taking back what was ordered last, while the player chooses what to build

bool TakesBackStructure() {
    return !IsLeftClick() && IsPlanning(Planning::Buildings) && TakeBackStructure(Screen.Mouse.HoveredRegion);
}

bool AreRecruits(const TGroup* group) {
    return group && group->Count() > 0 && group->AllUnitsHaveValue();
}

/// Those under the mouse, else those that were ordered there last. The counter of ships in a harbour stands on the sea.
TGroup* FindRecruitsToTakeBack(const TFaction& player, int uid) {
    if (TGroup* clicked = player.GetGroupByUID(uid); AreRecruits(clicked)) return clicked;
    const int region = Screen.Mouse.HoveredRegion;
    const TRegion* view = region == NoUID ? nullptr : player.Regions->Fetch(region);
    if (!view) return nullptr;
    for (TGroup* group : LastToFirst(view->Groups))
        if (AreRecruits(group)) return group;
    return nullptr;
}

bool TakesBackRecruits(int uid) {
    const TFaction* player = GameSim->PlayerFaction;
    if (IsLeftClick() || !player || !IsPlanning(Planning::Recruits)) return false;
    if (!CancelRecruit(FindRecruitsToTakeBack(*player, uid))) return false;
    Screen.Mouse.RightClicked = false; // the panel of recruits stays
    return true;
}

// --- Sending a force

bool SendsBySingleClick(int uid) {
    const TGroup* group = GetCommandedGroup();
    const int region = Screen.Mouse.HoveredRegion;
    return inoClickAndMove && group && IsLeftClick() && !Screen.Console.Open && region != NoUID &&
           region != group->StartSubSpace && uid != group->UID && GameStates.IsInState(stMilitary);
}

} // namespace

After ClickMap(int uid) {
    if (PaintsForAlly()) return After::Stop;
    if (IsGroupTab(RenderInfos.HoveredName)) return ClickTab(uid);
    if (TakesBackStructure() || TakesBackRecruits(uid)) return After::Stop;
    if (TStructure* structure = FindExportedStructure(uid)) ClickStructure(*structure);
    if (!SendsBySingleClick(uid)) return After::Commands;
    SendSelGroup();
    return After::Stop;
}

After EndMarchAt(int leg) {
    TGroup* group = GetCommandedGroup();
    if (!group) return After::Stop;
    TGroup* carrier = group->GetLinkingGroup();
    const TCorpsInStep corps(*group);
    const int removed = group->RemoveWaypointsAfter(leg);
    if (removed == 0) return After::Stop;
    corps.EndMarchAt(leg);
    if (group->Killed) SetSelGroup(carrier); // they stay aboard
    UpdateAfterOrder();
    SetStatusMessage(removed == 1 ? strDeletingLastDest : GetLocalString("strDeleteSeveralLegs"));
    PlayTick();
    return After::Stop;
}

After TakeBackDecision(int mark) {
    const int region = Screen.Mouse.HoveredRegion;
    const TPendingDecision taken = GameSim->GetDecision(region, mark);
    TFaction* player = GameSim->PlayerFaction;
    if (IsLeftClick() || !player || taken.Faction != player) return After::Commands;
    const TRgnDecisionDef& decision = *RgnDecisionDefs.Get(taken.DecisionUID);
    const auto say = [&](const char* key) {
        SetStatusMessage(FormatLocal(GetLocalString(key), {decision.Name, RegionDefs.Get(region)->Name}));
    };
    if (player->GetTakenDecisionTurn(region, decision.UID) != GameSim->CurrentTurn && !decision.CanAbortPostRequest) {
        say("rgd_Msg_DecisionCantRemove");
        return After::Stop;
    }
    player->RemoveTakenDecision(region, decision.UID);
    UpdateAfterOrder();
    PlayTick();
    say("rgd_Msg_DecisionRemoved");
    return After::Stop;
}
