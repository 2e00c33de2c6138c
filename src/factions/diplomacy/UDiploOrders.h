// The diplomatic part of an orders file, checked against the game before any of it counts.
#pragma once

class TDiploObject;
class TDiplomacyDef;
class TFaction;

/// The option with which the faction can end the treaty before its time. Nothing when it can't.
const TDiplomacyDef* FindWayToEnd(const TFaction& faction, const TDiploObject& treaty);

/// Takes over the faction's own new requests, and its answers to the requests that the game holds for it. Whatever
/// else `orders` says is left out, with a line in the host log.
void TakeOverDiplomacy(TFaction& faction, const TFaction& orders);
