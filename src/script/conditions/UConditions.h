// What the keywords that select and those that test have in common.
#pragma once

#include "script/UKeywords.h"

class TArea;

/// Of a YYYY/MM/DD date.
inline constexpr int DateLength = 10;

/// The reading of TRegion::IsContested that all scripts go by: disloyal land without own troops counts too.
bool IsHeldByEnemy(const TRegion& region);
/// The land beside it that is not held by an enemy.
std::vector<TRegion*> FreeLandNeighbours(TRegion& region);

/// Nothing, and no log line, for a UID that is no area.
const TArea* FindArea(int uid);
std::vector<int> AllRegionUIDs();
/// Of a region that exists.
const std::string& RegionName(int uid);

/// "=> <keyword>: No faction selected"
bool CheckFaction(TCall& call);
/// "=> <keyword>: No region selected"
bool CheckRegion(TCall& call);
/// The usual opening of a condition. False when the line has any error so far.
bool CheckSyntaxAndFaction(TCall& call, bool wellFormed, std::string_view syntaxLine);
/// That the first parameter is the UID of a complex actor.
void CheckActorRange(TCall& call, std::string_view name);

/// The command SelectRegInArea, with further tests that its regions must pass:
/// script/selection/UScript_SelectRegions.cpp
void SelectInArea(TCall& call, TBuildTests tests);

/// Fails the event unless the comparison holds. An unknown comparator tests nothing.
void RequireComparison(TCall& call, int value, std::string_view comparator, int reference);
/// As Compare, and "DICE" in any letter case: the value must reach the roll of a die with `reference` sides.
/// True for an unknown comparator.
bool CompareOrRoll(int value, std::string_view comparator, int reference);

/// For the keywords whose lines come with their aliases unresolved.
std::string ResolveAliases(std::string_view text);
/// Whether a parameter is taken for a faction's tag rather than for a number.
bool LooksLikeTag(std::string_view text);

/// Adds to the active registry, if that is not registry 0, and reports it under that name.
void AddToActiveRegistry(TCall& call, std::string_view name, int amount);
