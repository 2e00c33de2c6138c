// A faction's summed modifier values.
#pragma once

#include "foundation/UTypes.h"
#include "rules/UModifiers.h"

#include <array>

/// The summed value of every modifier for every scope. Few modifiers are ever scoped, so only those get a row.
class TModifierTable {
public:
    /// 0 outside the table.
    int Get(int modifier, int scope) const {
        if (!IsIndexOf(modifier, Rows) || scope < 0 || scope >= Modifier::ScopeCount) return 0;
        const TRow& row = Rows[modifier];
        return row.ByScope.empty() ? row.Everywhere : row.ByScope[scope];
    }
    /// Whether a value with a scope went into the modifier.
    bool IsScoped(int modifier) const { return IsIndexOf(modifier, Rows) && Rows[modifier].Scoped; }

    /// Adds to scope 0 and gives every scope that sum: what scoped values came before is lost.
    void AddEverywhere(int modifier, int value);
    /// Numbers outside the table are passed over.
    void AddScoped(int modifier, int scope, int value);
    void Clear() { Rows.fill({}); }

private:
    struct TRow {
        int Everywhere = 0;
        bool Scoped = false;
        std::vector<int> ByScope;
    };
    std::array<TRow, Modifier::Count> Rows;
};
