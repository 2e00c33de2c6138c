// Finding the slips in scripts: the words, the order of an event's lines, and what the keywords themselves complain of.
#pragma once

#include "makescenarios/Definitions.h"

class TGameSim;

struct TScriptLine {
    std::string Text, Place;
    bool TakesInItself = false; ///< it names a script that names this one
};

/// Whether the word is the name of a script. ReadScript leaves the line empty, unless there is no such script.
bool IsInclude(std::string_view word);

/// A parameter, counted from 1; empty when there is none.
std::string_view ParameterOf(std::string_view line, int number);
/// The first parameter: the name of an event, for the line that begins it.
std::string_view FirstOf(std::string_view line);

/// The lines of a script after its includes have been put in.
std::vector<TScriptLine> ReadScript(const TSources& sources, std::string_view path);

/// Tells the words that are no keywords and the events that lack a line, or have one where it can't stand.
void CheckScripts(const TSources& sources);

/// Keeps them to show how a keyword is used.
void NoteExamples(const std::vector<TScriptLine>& lines);

/// Tells the slips in the report of a script that has been run; false when there are none.
bool TellReport(const Lines& report, const std::vector<TScriptLine>& script);
void RemoveFaultyLines(const Lines& report, std::vector<TScriptLine>& script);

/// Tells the nations of the scenario that lack a land, a capital, a ruler or morale, and the rulers who don't fit their
/// posts (Nations.cpp).
void CheckNations(const TGameSim& game, const std::vector<TScriptLine>& script);

/// Tells the texts for which the windows have no room (Rooms.cpp).
void CheckRooms(const std::string& place, std::string_view line);
/// The same for one text, or the key of one. The room is in letters.
void CheckRoom(const std::string& place, std::string_view what, std::string_view text, int room);

/// Tells the questions to the player that nobody could hear of or answer (Questions.cpp).
void CheckQuestions(const std::vector<TScriptLine>& lines);

/// Runs all events of a scenario in its world, whether their conditions hold or not, and tells what fails. Nothing is
/// saved.
void RehearseHistory(TGameSim& game, const TSources& sources, std::string_view scenario, std::string_view file);
/// The same with the events that decisions, hazards, research and treaties run.
void RehearseSharedEvents(TGameSim& game, const TSources& sources, const Lines& scenarios);
