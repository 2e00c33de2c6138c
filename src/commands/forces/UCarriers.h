// The fleets that take troops aboard.
#pragma once

class TGroup;

/// Whether the carrier has room for the others on one of the waters beside its harbour.
bool HasRoomOffshore(const TGroup& carrier, const TGroup& cargo);

// Of several fleets, troops board the first one that can take them, and merchants last. When none can, the roomiest
// tells why.
/// The one in that harbour which the force joins when it is dropped there; nothing without a fleet.
TGroup* FindFleetToJoin(const TGroup& group, int harborRegion);
/// The one of those that share a counter on which the troops are dropped: theirs already, if they have one. Any other
/// force is itself.
TGroup& ChooseFleet(const TGroup& troops, TGroup& shown);
