// What a tribe bears of foreign troops in its capital, and when it stops fighting.
#pragma once

class TFaction;

/// From a protectorate on, it comes to terms with them.
bool IsSubdued(const TFaction& tribe);

/// The tribe that such troops of the visitor would drive to war with him; none where they are at war already.
const TFaction* FindTribeToProvoke(const TFaction& visitor, int regionUID);

/// Whose troops in its capital a tribe watches.
TFaction* FindVisitor(const TFaction& tribe);

/// Adds to their relations. Who was fought by a tribe that lays down its arms reads of it.
void ChangeRelations(TFaction& first, TFaction& second, int change);
