// The fleets that take troops aboard.
#pragma once

class TGroup;

/// Whether the carrier has room for the others on one of the waters beside its harbour.
bool HasRoomOffshore(const TGroup& carrier, const TGroup& cargo);
/// Locked ones are not, nor those that wait for other troops or must stay in place.
bool IsFreeToTake(const TGroup& fleet, const TGroup& troops);
/// Whether the fleet has room for them, and is free to take them.
bool CanBoard(const TGroup& troops, const TGroup& fleet);

// Of several fleets, troops board the first one that can take them, and merchants last. When none can, the roomiest
// tells why.
/// The one in that harbour which the force joins when it is dropped there; nothing without a fleet.
TGroup* FindFleetToJoin(const TGroup& group, int harborRegion);
/// The one of those that share a counter on which the troops are dropped: theirs already, if they have one. Any other
/// force is itself.
TGroup& ChooseFleet(const TGroup& troops, TGroup& shown);
