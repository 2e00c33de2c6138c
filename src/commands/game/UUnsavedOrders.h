// Whether the player would lose orders by leaving his game.
#pragma once

/// The orders as they stand are those on the disk.
void NoteSavedOrders();
/// The same, unless he only comes back to a game that was in memory.
void NoteLoadedOrders();
/// Of a game that is no longer in memory.
void ForgetSavedOrders();
bool HasUnsavedOrders();
/// Asks about orders that were not saved, and saves them if he likes. False: he stays.
bool MayLeaveGame();
