// The counters that hand out the UIDs of game objects and of display things.
#pragma once

#include "foundation/UTypes.h"

inline constexpr int FirstSystemUID = 500001;
inline constexpr int FirstGameUID = 1000001;

/// The next UIDs to hand out.
extern int GameUIDCounter;
extern int SystemUIDCounter;

/// While orders files are read: every UID stays as written, NewUID too, and the counter stands still.
extern bool GameUIDFrozen;

/// Yes: a UID below the counter is a critical error, and a new one is taken.
enum class CheckUID : bool { No, Yes };

/// A new UID for NewUID; otherwise the one asked for, and the counter moves past it.
int MakeGameUID(int uid = NewUID, CheckUID check = CheckUID::No);
void ResetGameUID();

/// A new UID for NewUID; otherwise the one asked for.
int MakeSystemUID(int uid = NewUID);
