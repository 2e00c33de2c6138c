// The kinds into which the player's messages are sorted: their names, pictures and numbers.
#pragma once

#include <array>
#include <string>
#include <vector>

inline constexpr int MessageCategories = 6, AllMessages = 8;

/// By its importance. But treaties and rulers are events and no reports among the prices of wool, and the tables of
/// each turn are reports and no war.
int GetCategory(const class TGameEvent& message);
/// What counts the nation's forces and conditions, in every turn.
bool IsTableOfTurn(const class TGameEvent& message);
std::string GetCategoryHint(int category);
/// For any other number, that of all messages.
std::string GetCategoryTitle(int category);
/// Of the player's log, by category.
std::array<int, MessageCategories> CountMessages();
/// The map goes to the region of the message, if it has one.
void CentreOnMessage(const class TGameEvent& message);
/// Nothing when the log has no such message any more.
class TGameEvent* FindPlayersMessage(int index);
/// The one in that row of the list that shows; nothing when there is none.
class TGameEvent* FindListedMessage(int row);

/// Indexes into the player's log. `filter` is a category, or AllMessages, which puts the weightiest first.
std::vector<int> ListMessages(int filter);
/// The names of all forces of whom the message counts some, or the maker's word on a scripted one: the alias
/// "evt_Desc_Tolls" for the title "evt_Nam_Tolls".
std::string TellMore(const TGameEvent& message);

// --- The filter of the classic list
int GetListedCategory();
/// Once more lists all again.
void ToggleListedCategory(int category);
