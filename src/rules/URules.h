// Loads the lists of this folder from the game folder. Paths, aliases and settings must be set up before.
#pragma once

/// What the map and the scenario list need: terrains, abilities, structures, factions and map decorations.
void LoadBaseRules();

/// What only a game needs: merchandises, ethnic groups, religions, rulers, hazards, agents, faction modifiers,
/// faction attributes with their overrides, and regional decisions.
void LoadGameRules();
