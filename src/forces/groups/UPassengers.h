// Who goes ashore when a fleet lands its troops, what it is without them, and what the sea costs both.
#pragma once

#include <vector>

class TGroup;
class TUnit;

/// The troops aboard, with one leader of those who can command both. Admirals stay, and so do the other leaders.
std::vector<TUnit*> ListPassengers(const TGroup& fleet);
/// Of a fleet only what stays when its troops land.
int CountWithoutPassengers(const TGroup& group);
/// On land: at sea they do not fight.
int GetPowerOfTroops(const TGroup& group);
/// The percent of it that so many days in those waters cost the troops of the group, which is the fleet or boards it.
int ForecastLossAboard(const TGroup& group, const TGroup& fleet, int waters, int days);
/// The points of cohesion that its ships lose in a month where it lies. Below 0 they recover.
int ForecastWearOfShips(const TGroup& fleet);
/// Ships and troops join each other only for a voyage: a harbour parts them again when the turn ends.
bool WouldStayTogether(const TGroup& group, const TGroup& joined);
