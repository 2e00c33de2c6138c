// Of which forces of other nations a nation knows where they are: factions/military/UFaction_Knowledge.cpp
#pragma once

class TFaction;
class TGroup;

/// It sees them, their nation tells it, or they lie in a trade sea, of which everybody reads. So they are on its map,
/// in its turn file and in its replays.
bool KnowsOfForce(const TFaction& faction, const TGroup& group);
/// A turn file leaves out the forces of nations that don't tell the player of them. Without them their land would look
/// ungarrisoned.
bool AreForcesLeftOut(const TFaction& nation);
