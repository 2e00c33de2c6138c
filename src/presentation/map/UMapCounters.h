// The counters of the map: which forces share one, and where it stands beside others.
#pragma once

#include "commands/UMapForces.h"

class TListThings;

/// One counter of the map.
struct TMapCounter {
    TGroup* Group = nullptr;    ///< whose counter it is: the selected one, else the strongest
    std::vector<TGroup*> Stack; ///< all that it stands for, in the order of their arrival
    TGroupPlaces Places;
};
/// The counters in the region. Of a foreign faction the player sees one for each kind of forces.
std::vector<TMapCounter> FindCounters(const TRegionCmn& region);
/// That of the player's group, or of all the foreign ones that the counter stands for, as far as he knows it.
int GetShownStrength(const TMapCounter& counter);
/// Of some of the foreign ones he does not know it.
bool HasMoreThanShown(const TMapCounter& counter);

/// What the player knows of the group, line by line: UGroupToolTip.cpp
std::vector<std::string> GetGroupHoverText(const TGroup& group);
/// While the mouse is on a tab of the force panel: of that force, wherever it stands.
void ShowGroupTabToolTip(TListThings& list);
/// While the mouse is on its counter, or on the mark where it goes.
void ShowGroupToolTip(TListThings& list, TGroup& group);
