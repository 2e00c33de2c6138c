// Who goes ashore when a fleet lands its troops, and what it is without them.
#pragma once

#include <vector>

class TGroup;
class TUnit;

/// The troops aboard, with one leader of those who can command both. Admirals stay, and so do the other leaders.
std::vector<TUnit*> ListPassengers(const TGroup& fleet);
/// Of a fleet only what stays when its troops land.
int CountWithoutPassengers(const TGroup& group);
/// Ships and troops join each other only for a voyage: a harbour parts them again when the turn ends.
bool WouldStayTogether(const TGroup& group, const TGroup& joined);
/// Whether any of its own can fight: troops aboard chase nobody.
bool CanChase(const TGroup& group);
