// Finding the slips in settings and definitions that only the game's own readers can see.
#pragma once

#include "makescenarios/Sources.h"

/// Loads the game's settings and definitions, and tells what is wrong in them: values that their readers complain of,
/// and keys that nobody reads. False when they could not be loaded at all.
bool LoadChecked(const TSources& sources);

/// Keeps what a script says, for the next two.
void NoteWhatScriptsName(std::string_view line);
/// Keeps the number at the end of a line, if any, for WarnOfOddNumbers.
void NoteNumberInScript(const std::string& place, std::string_view line);

/// Prints the numbers that lie far from those that all others have for the key: a zero too many, or a stray minus. They
/// may be meant.
void WarnOfOddNumbers();

/// Keeps the length of a text among others of its kind, for AskForLongTexts (Rooms.cpp).
void NoteLength(const std::string& kind, const std::string& place, std::string_view text);
/// Prints the few texts that are far longer than all others of their kind.
void AskForLongTexts();

/// Prints the attributes of definitions for which neither the rules nor another definition nor a script asks. They may
/// be misspelt, or wait for a script that somebody is about to write. For after the other checks.
void WarnOfUnusedAttributes();

/// Tells the files of events that nothing runs, neither a scenario of their name nor another script or definition.
void CheckEventFiles(const TSources& sources, const Lines& scenarios);
