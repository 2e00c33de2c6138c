// What a tribe bears of foreign troops in its capital.
#pragma once

class TFaction;

/// From a protectorate on, it comes to terms with them.
bool IsSubdued(const TFaction& tribe);

/// The tribe that such troops of the visitor would drive to war with him; none where they are at war already.
const TFaction* FindTribeToProvoke(const TFaction& visitor, int regionUID);
