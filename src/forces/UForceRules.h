// What the rules of elements, units and groups all ask of the world, and their loops over lists.
// For the .cpp files of this folder. A UID that is no region gets the neutral answer.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/UGroup.h"
#include "forces/UModel.h"
#include "forces/UUnitDef.h"
#include "foundation/UDates.h"
#include "foundation/UDice.h"
#include "foundation/UGuard.h"
#include "foundation/UNumbers.h"
#include "foundation/UText.h"
#include "rules/UModifiers.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/URegion.h"
#include "world/URegionCommon.h"
#include "world/URegionDefs.h"
#include "world/UWeather.h"

int TerrainOfRegion(int region);
int WeatherOfRegion(int region);
int HarshnessOfRegion(int region);
bool TurnIsBeingHosted();

/// For doubtful data that only whoever debugs needs to be stopped for.
inline LogLevel ErrorWhenDebugging(LogLevel otherwise = Reporting) {
    return FullDebug ? Error : otherwise;
}

/// Rounded, halves to even.
inline int PercentOf(int value, int percent) {
    return Round(static_cast<double>(value) * percent / 100);
}

// Each takes a list of pointers, and a function of one of them or of what it points at, or a member function:
//     SumOver(Units, &TUnit::Count)

template <class Query, class Item>
auto AskItem(Query query, Item* item) {
    if constexpr (std::is_member_function_pointer_v<Query>)
        return (item->*query)();
    else if constexpr (std::is_invocable_v<Query, Item*>)
        return query(item);
    else
        return query(*item);
}

template <class List, class Value>
auto SumOver(const List& list, Value value) {
    decltype(AskItem(value, *list.begin()) + 0) sum = 0;
    for (auto* item : list) sum += AskItem(value, item);
    return sum;
}

template <class List, class Test>
auto FirstWhere(const List& list, Test test) -> std::remove_cvref_t<decltype(*list.begin())> {
    for (auto* item : list)
        if (AskItem(test, item)) return item;
    return nullptr;
}

template <class List, class Test>
int CountWhere(const List& list, Test test) {
    return SumOver(list, [&](auto* item) { return AskItem(test, item) ? 1 : 0; });
}

template <class List, class Test>
bool AnyWhere(const List& list, Test test) {
    return FirstWhere(list, test) != nullptr;
}

template <class List, class Test>
bool AllWhere(const List& list, Test test) {
    return !AnyWhere(list, [&](auto* item) { return !AskItem(test, item); });
}

/// 0 for an empty list.
template <class List, class Value>
int MaxOver(const List& list, Value value) {
    int best = 0;
    for (auto* item : list) best = std::max<int>(best, AskItem(value, item));
    return best;
}
