// A faction's own copies of the theaters, with the forces of both sides in them: ai/survey/UFaction_Theaters.cpp
#pragma once

#include "foundation/UTypes.h"

class TArea;
class TFaction;
class TRegion;

/// Rebuilds faction.AI.Theaters, resets the values of its regions and works out their powers and local ratios.
bool AIInitTheaters(TFaction& faction);
/// The first of its theaters with the region among its core regions.
TArea* FindAITheaterOfRegion(const TFaction& faction, int regionUID);
/// Writes its land powers and their ratio into the game's mid areas where it owns a city, and gives their UIDs.
std::vector<int> CalcTheaterLandRatios(TFaction& faction);

/// The faction's views of those that are land.
std::vector<TRegion*> LandRegionsOf(const TFaction& faction, std::span<const int> regionUIDs);
/// No treaty keeps rebels from its towns.
bool FacesRebels(const TFaction& faction);

/// Its groups of the ForceKind in the area that hold no fixed unit.
int CountIdleLandGroups(const TFaction& faction, const TArea& area, int kind);
Lines ListIdleLandGroups(const TFaction& faction, const TArea& area, int kind);

/// Of those that heed requests, as no person does.
TFaction* FindStrongestMilitaryAlly(const TFaction& faction);
