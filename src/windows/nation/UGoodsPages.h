// The pages on which the tables of goods show them.
#pragma once

#include "rules/UMerchandise.h"
#include "rules/UStrucDef.h"

/// Money stands on both.
enum GoodsPage { RawResources = 1, Manufactures = 2 };

/// What comes out of the ground stands with what grows on it.
inline int GetPageOf(const TMerchandise& good) {
    if (good.DisplayTab != Manufactures) return good.DisplayTab;
    const bool isMined = std::ranges::any_of(StrucDefs, [&](const TStrucDef* def) {
        return def->SubKind == StrucSubKind::Mine && def->GetOutputs().GetValue(good.UID) > 0;
    });
    return isMined ? RawResources : Manufactures;
}
