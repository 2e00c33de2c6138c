// Searches and sums over lists of pointers, and walking a list backwards.
#pragma once

#include <algorithm>
#include <iterator>
#include <type_traits>
#include <vector>

/// A copy of the list, from the last to the first: the loop may add and remove as it likes.
template <class List>
auto LastToFirst(const List& list) {
    return std::vector(std::make_reverse_iterator(list.end()), std::make_reverse_iterator(list.begin()));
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
