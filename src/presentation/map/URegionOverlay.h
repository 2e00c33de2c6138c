// The overlays of the map: their tints are in URegionOverlay.cpp, what lies on them in UOverlayMarks.cpp.
#pragma once

class TFaction;
class TListThings;

void AddOverlayMarks(TListThings& list, int overlay, const TFaction& player);
