// The forces of the player, one after the other; those that move or stand sentry are passed over.
#pragma once

class TGroup;

/// The selected one, or else the one that was last, or the first.
TGroup& GetGroupToStartFrom();
void NextGroupClick();
void PrevGroupClick();
void SentryOneTurn();
/// The next one of that kind that has no order.
void SelectNextIdleGroup(int kind);
/// The other modes of the map, and the classic list of recruits, have no panel for a selected force.
void OpenForcePanel();
/// Selects it and shows its counter, which stands elsewhere than the force itself where enemies meet.
void GoToForce(TGroup* group);
