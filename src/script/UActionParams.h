// Checks and forms of parameters that the actions of several topics share.
#pragma once

#include "foundation/lists/ULists.h"
#include "script/UAmounts.h"
#include "script/conditions/UConditions.h"

struct TScriptMessage;

/// The display type of an event that has no message.
inline constexpr int NoMessage = 0;
/// Without a reader, to all: script/UScript_Messages.cpp
void PostScriptMessage(const TScriptMessage& message, const TFaction* reader);

/// The parameters from `first` on, two by two, as numbers. An unpaired last one is left out.
TDoubleList ReadPairs(const TCall& call, int first = 0);
/// Each parameter followed by the text.
std::string ParamsText(const TCall& call, std::string_view after);

/// "=> <name>, No faction selected"
bool RequireFaction(TCall& call, std::string_view name);
/// For a keyword that takes one or more pairs and acts on the selected faction. `pair` reads "Key|Value".
bool CheckPairs(TCall& call, std::string_view name, std::string_view pair);

/// For a keyword whose values may follow a faction's tag: takes the tag off the parameters and gives that faction,
/// or else the selected one. Nothing after an error.
enum class LeadingTag : bool { No, Yes };
TFaction* TakeFaction(TCall& call, LeadingTag tag);
/// The same where the values are pairs.
TFaction* TakeFactionOfPairs(TCall& call);

/// The selected faction's views in the area of an "AREA" option, else with "REG" the current region, else all.
/// "REG" without a current region is an error, and gives none.
std::vector<TRegion*> RegionsInScope(TCall& call, std::string_view name);
