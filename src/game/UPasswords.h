// The player's passwords. His settings hold their keys, and the files of games only the locks: platform/Passwords.h
#pragma once

#include "foundation/UTypes.h"

/// Whether the player's settings hold the password behind that lock. Anybody may open what has none.
bool KnowsPassword(std::string_view lock);
/// The key of that lock, among all that the settings hold and have held. Empty when none fits.
std::string FindOwnKey(std::string_view lock);

/// Passwords that stand in the settings as they were typed give way to their keys.
void HidePasswords(std::string_view lockOfGame);
/// The password stays in memory as it is typed; the settings get its key. Until their next turn, games still have the
/// lock of the one before, whose key is kept.
void ChangePassword(const std::string& typed);
