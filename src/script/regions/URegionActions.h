// What the actions on regions and their people share: the regions that a line means, and its checks.
#pragma once

#include "script/UAmounts.h"
#include "script/UKeywords.h"

class TRegionCmn;

/// The shared record of the current region, after its check.
TRegionCmn& CurrentRecord(const TCall& call);
/// False without a current region.
bool IsAtSea(const TCall& call);
/// "<name> command, not a land region.", which is no error.
void WarnIfAtSea(TCall& call, std::string_view name);
/// The parameter as an integer; else "=> <name> command <what> is not an integer". A missing one is left to the count.
int NeedInteger(TCall& call, int index, std::string_view name, std::string_view what);
/// For a value that the rules cut to its range. Older scripts go on with that; the line only tells whoever makes one.
void NoteRange(TCall& call, std::string_view what, int value, int least, int most);
/// Checks "<keyword> = Value" for the current region, and gives the value.
int ReadRegionValue(TCall& call, std::string_view name, std::string_view keyword, std::string_view what);

/// For "[RegionUID;] Value": the selected faction's view of the named region, or else of the current one.
/// Nothing when there is neither, or the UID is no region.
TRegion* FindNamedOrCurrentRegion(const TCall& call);

/// Without the flag "ALL" the line needs a current region; with or without it, a faction.
void NeedRegionOrNation(TCall& call, std::string_view name);
enum class MoveSelection : bool { No, Yes };
/// The current region, or with "ALL" the national regions that the selected faction owns.
/// The selection can be left on the last national region.
std::vector<TRegionCmn*> RegionOrNation(TCall& call, MoveSelection move);
