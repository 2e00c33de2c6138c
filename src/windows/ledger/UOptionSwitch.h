// Switching an option that a nation may take, as several pages of the ledger do.
#pragma once

#include <initializer_list>
#include <string>

struct TActorPoolRec;

/// An option with several answers opens the window that asks for one; any other is taken, or withdrawn.
void SwitchOption(int actorUID, const TActorPoolRec& option);

/// "Picture.png" as "Picture_ON.png" or "Picture_OFF.png".
std::string GetSwitchedPicture(std::string_view picture, bool on);

/// Nothing for a key that is empty or "NULL".
std::string GetOptionText(std::string_view key);
/// The texts of the keys, without those that have none.
std::string JoinTexts(std::initializer_list<std::string_view> keys, std::string_view separator);
