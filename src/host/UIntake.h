// The parts of the order intake that make and move troops. An orders file says where they go, never what they are.
#pragma once

#include "foundation/lists/UOwnedList.h"

#include <string_view>
#include <vector>

class TFaction;
class TFactions;
class TUnit;
struct TNewsKind;

/// What was left out of a plan is the player's to know, but a forged file could fill the files of all with it.
void TellOfRefusal(const TFaction& faction, const TNewsKind& kind, int region, std::string_view what,
                   std::string_view reason);

// --- host/UIntake_Recruits.cpp

/// Comes before any other order, so that what could be raised when it was ordered still can. It is paid for when it is
/// formed.
void RaiseRecruits(TFaction& faction, TFaction& request);

// --- host/UIntake_Units.cpp

/// Puts the game's troops into the units and groups of the requests. Whom these do not place stays where he was.
/// Gives the UIDs of the units that have been given a division, an army or a corps.
std::vector<int> MusterUnits(TOwnedList<TUnit>& pending, TFactions& requests);

/// Takes them back where no player could have given them. The groups are updated by then.
void VetCommands(const std::vector<int>& unitUIDs);
