// What a force takes beyond its own march: works, others for whom it waits, and a fleet's late start from port.
#pragma once

class TGroup;
class TIntList;

// --- Its days, and whom it waits for: forces/marching/UGroup_Transport.cpp

/// The days until it reaches that region of its path, with the works that it has been told to do first, and in step
/// with those who keep step with it.
int GetDaysOnWay(const TGroup& group, int leg);

/// The days that the march between two neighbours takes by itself. Impassable also where the enemy's ships close a
/// strait.
int GetStepCost(const TGroup& group, int from, int to);

/// The days that it would take for that way, from where it stands, with those whom it takes along. Impassable when it
/// can't leave.
int ForecastMarch(const TGroup& group, const TIntList& way);

/// The most days that it may lose: before it leaves port, when its troops can't be driven to a forced march, when
/// others join it on the way, and when those who march in step with it come by.
int GetLongestDelay(const TGroup& group);

/// That which it may lose if it were sent that way.
int ForecastDelay(const TGroup& group, const TIntList& way);

/// Whether its order to keep step takes others along.
bool LeadsInStep(const TGroup& group);

inline constexpr int DepartureDie = 6;

/// The days that such a roll keeps the fleet in port.
int GetDepartureDelay(const TGroup& fleet, int roll);

// --- Meeting friends: forces/marching/UGroup_Interception.cpp

/// The first region where it catches up with another of its nation, which may be on the march: perhaps its own.
int FindMeetingPlace(const TGroup& group, const TGroup& friendly);

/// Whether a friend whom it was to meet may leave before it comes, and go where no way leads.
bool IsLeftBehind(const TGroup& group, const TGroup& friendly);
