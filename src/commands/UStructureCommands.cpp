// Orders to the structures of the map.
#include "commands/UButtonCommands.h"
#include "commands/UScreen.h"
#include "foundation/display/UDisplay.h"

namespace {

/// Where an enemy holds the land, only what is ours by right may be torn down.
bool MayTearDown(const TFaction& player, const TStructure& structure, int region) {
    if (structure.IsNotStarted()) return true;
    if (!structure.IsBelowNoRazeLevel()) return false;
    const TFaction* owner = GameSim->Regions->GetStructureOwner(region);
    if (!owner) owner = GameSim->Regions->GetDominantHostileFaction(region); // with no faction given: whoever it is
    return !owner || !owner->IsAtWarWith(player) || player.GetLegitRegions().Contains(region);
}

} // namespace

void ToggleDestroyOrder() {
    TSelection& selection = Screen.Selection;
    TFaction* player = GameSim->PlayerFaction;
    TStructure* structure = selection.Structure;
    if (IsHosting() || !player || !selection.Region || !structure || structure->Faction != player) return;
    if (!MayTearDown(*player, *structure, selection.Region->UID)) return;

    if (!structure->IsNotStarted()) {
        structure->SetToBeRazed(!structure->IsToBeRazed());
        Display().PlaySound(structure->IsToBeRazed() ? "$sndDestroyRailOrder" : "$sndTick");
        return;
    }
    selection.Structure = nullptr;
    selection.Region->RemoveStructure(*structure);
    player->RecountStructures();
    player->UpdateBalance();
    Display().PlaySound("$sndDestroyRailOrder");
}
