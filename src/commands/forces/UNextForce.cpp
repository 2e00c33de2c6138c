// Going from one of the player's forces to the next.
#include "commands/forces/UNextForce.h"

#include "commands/UAfterOrder.h"
#include "commands/UMapForces.h"
#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UDisplay.h"

namespace {

/// By a window or panel. The player is told so.
bool IsInputTaken() {
    if (Screen.ActiveWindowUID == NoUID) return false;
    ShowNotice(GetLocalString("strWindowHasInput"));
    return true;
}

/// From which an arrow leads on; nothing while it leads nowhere.
TGroup* FindGroupToLeave() {
    const TFaction* player = GameSim->PlayerFaction;
    const bool showsGroups = !IsHosting() && GameStates.IsInState(stMilitary) && player && !player->Groups.IsEmpty();
    return showsGroups && !IsInputTaken() ? &GetGroupToStartFrom() : nullptr;
}

} // namespace

TGroup& GetGroupToStartFrom() {
    const TFaction& player = *GameSim->PlayerFaction;
    TGroup* last = player.GetGroupByUID(Screen.Selection.LastGroupUID);
    return last ? *last : *player.GetGroup(0);
}

void NextGroupClick() {
    if (TGroup* group = FindGroupToLeave()) GoToForce(group->CycleNext({.Kind = group->GetKind(), .SkipMoving = true}));
}

void PrevGroupClick() {
    if (TGroup* group = FindGroupToLeave())
        GoToForce(group->CyclePrevious({.Kind = group->GetKind(), .SkipMoving = true, .SkipFixed = true}));
}

void SentryOneTurn() {
    TGroup* group = GameStates.IsInState(stMilitary) ? GetCommandedGroup() : nullptr;
    if (!group) return;
    group->SetSentry(group->Sentry == 0);
    UpdateAfterOrder();
    SetStatusMessage(GetLocalString(group->Sentry == 1 ? "strSentryOneTurn" : "strSentryRemoved"));
}

void OpenForcePanel() {
    if (!GameStates.IsInState(stMilitary) || GameStates.IsBuildingSubMode()) GameStates.ToState(stMilitary);
}

void GoToForce(TGroup* group) {
    if (group) OpenForcePanel();
    SetSelGroup(group);
    if (!group) return;
    constexpr int behindPanel = 150; // which covers the lower part of the map, where the force may have to go
    const TPoint counter = GetGroupPlaces(*group).Start;
    Display().CentreMap(counter.X, counter.Y + behindPanel);
}

void SelectNextIdleGroup(int kind) {
    const TFaction* player = GameSim->PlayerFaction;
    if (IsHosting() || !player || !player->HasMobileGroupOfKind(kind) || IsInputTaken()) return;
    GoToForce(GetGroupToStartFrom().CycleNext({.Kind = kind, .SkipMoving = true}));
}
