// What a tribe bears of foreign troops in its capital, and when it stops fighting.
#pragma once

class TFaction;

/// From a protectorate on, it comes to terms with them.
bool IsSubdued(const TFaction& tribe);

/// The tribe that such troops of the visitor would drive to war with him; none where they are at war already.
const TFaction* FindTribeToProvoke(const TFaction& visitor, int regionUID);

/// What a treaty does to the relations of its parties. Who was fought by a tribe that lays down its arms reads of it.
void ChangeRelationsByTreaty(TFaction& first, TFaction& second, int hundredths);
