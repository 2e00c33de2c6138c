// The trains that supplies need.
#pragma once

class TFaction;

/// While fewer than these are free, no supplies go by rail.
int GetLeastTrainsForSupply(const TFaction& faction);
