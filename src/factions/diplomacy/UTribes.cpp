// What a tribe bears of foreign troops in its capital.
#include "factions/diplomacy/UTribes.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "world/views/URegion.h"

bool IsSubdued(const TFaction& tribe) {
    const TRegion* capital = tribe.GetCapitalRegion();
    return capital && GameSim->Colonies->GetRegionAreaStatus(capital->UID) >= ColonyStatus::Protectorate;
}

const TFaction* FindTribeToProvoke(const TFaction& visitor, int regionUID) {
    return FirstWhere(*GameSim->Factions, [&](const TFaction& tribe) {
        const TRegion* capital = tribe.IsTribal() ? tribe.GetCapitalRegion() : nullptr;
        return capital && capital->UID == regionUID && &tribe != &visitor && !IsSubdued(tribe) &&
               !tribe.IsAtWarWith(visitor);
    });
}
