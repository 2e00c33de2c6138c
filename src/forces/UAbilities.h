// The lists in which the rules gather the abilities of elements, and the caches that spare them the search.
#pragma once

#include "rules/UAbilityDef.h"

/// The abilities that a query found. It lives on the stack, since such queries run per element and day.
class TAbilityList {
public:
    TAbilityList() {}
    TAbilityList(const TAbilityList& other) { Append(other); }
    TAbilityList& operator=(const TAbilityList&) = delete;

    const TAbiSubU* const* begin() const { return Items; }
    const TAbiSubU* const* end() const { return Items + Used; }
    int Count() const { return Used; }
    bool IsEmpty() const { return Used == 0; }

    void Add(const TAbiSubU& ability) {
        if (Used < Capacity) Items[Used++] = &ability;
    }
    void Append(const TAbilityList& other) {
        for (const TAbiSubU* ability : other) Add(*ability);
    }
    /// For a list of one ability per family, in family order: the higher level wins, the earlier one a tie.
    void KeepBestOfFamily(const TAbiSubU& ability);
    /// The first one of the highest level.
    const TAbiSubU* Best() const;

private:
    /// One for each of the 100 ability families, and those of a commander.
    static constexpr int Capacity = 160;
    int Used = 0;
    const TAbiSubU* Items[Capacity];
};

/// Whether the ability works on the terrain and, when an element is given, for its sub type and family.
bool AbilityApplies(const TAbiSubU& ability, int terrain, const class TSubUnit* element);

/// The move ratio points of a movement ability.
int MoveBonusOf(const TAbiSubU& ability);

/// For each ability kind, whether a unit or group has such an ability, once that is known.
class TAbilityKindCache {
public:
    template <class Find>
    bool Has(int kind, Find find) {
        if (kind < 0 || kind >= 32) return find();
        const std::uint32_t bit = 1u << kind;
        if (!(Known & bit)) {
            if (find()) Present |= bit;
            Known |= bit;
        }
        return Present & bit;
    }
    void Reset() { Known = Present = 0; }

private:
    std::uint32_t Known = 0, Present = 0;
};

/// One cached number for each terrain type. It takes no memory until a number is stored.
class TTerrainCache {
public:
    static constexpr int Unknown = std::numeric_limits<int>::min();

    int Get(int terrain) const { return IsIndexOf(terrain, Values) ? Values[terrain] : Unknown; }
    /// Gives the value back.
    int Put(int terrain, int value);
    void Reset() { Values.clear(); }

private:
    std::vector<int> Values;
};
