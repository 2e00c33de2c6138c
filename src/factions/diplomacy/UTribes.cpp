// What a tribe bears of foreign troops in its capital, and when it stops fighting.
#include "factions/diplomacy/UTribes.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/messages/UNews.h"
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

TFaction* FindVisitor(const TFaction& tribe) {
    const TRegion* capital = tribe.GetCapitalRegion();
    if (!capital) return nullptr;
    TFaction* visitor = GameSim->Regions->GetStrongestEnemyFaction(ForceKind::Land, capital->UID,
                                                                   PassiveGroups::Counted, nullptr, WallSide::Any);
    return visitor == &tribe ? nullptr : visitor;
}

void ChangeRelations(TFaction& first, TFaction& second, int change) {
    const bool wereAtWar = first.IsAtWarWith(second);
    first.AlterRelationship(second, change, RelationChange::Add);
    const bool areAtWar = first.IsAtWarWith(second);
    if (areAtWar == wereAtWar) return;
    for (const auto& [tribe, other] : {std::pair(&first, &second), std::pair(&second, &first)}) {
        const bool isGone = !tribe->OwnsAnyRegion() && tribe->Groups.IsEmpty();
        if (!tribe->IsTribal() || isGone) continue;
        // His troops in its capital decide whether it comes to terms, of which ReactToVisitors tells him.
        if (!areAtWar && first.GetRelationship(second) == 0 && FindVisitor(*tribe) == other) continue;
        const TRegion* capital = tribe->GetCapitalRegion();
        other->Events->AddMessage(areAtWar ? News::TribeTurnsOnUs : News::TribeAtPeace.Numbered(2),
                                  capital ? capital->UID : NoUID, {tribe->GetNameField4()});
    }
}
