// Where troops are safe from harsh weather while they stay.
#pragma once

class TRegion;

inline constexpr int ControlForShelter = 50;

/// For the view of the region's owner: he and his allies find shelter there.
bool SheltersTroops(const TRegion& home);
