// The few types and values that every folder uses.
#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Lines of text that are kept or changed.
using Lines = std::vector<std::string>;

/// Lines that are only looked at: a saved game, or one block of it.
using LineSpan = std::span<const std::string_view>;

class TBlockWriter;

/// In place of a UID: no object.
inline constexpr int NoUID = -1;

/// In place of a UID when an object is created: take the next free one.
inline constexpr int NewUID = -2;

/// What a text that holds no number reads as.
inline constexpr int NotANumber = std::numeric_limits<int>::min();

/// A cached value that has to be computed again.
inline constexpr int NotComputed = -1;

/// How files write an empty text.
inline constexpr std::string_view NullText = "NULL";

/// The size of a container as the int that all rules count in.
template <class Container>
constexpr int CountOf(const Container& container) {
    return static_cast<int>(std::size(container));
}

template <class Container>
constexpr bool IsIndexOf(int index, const Container& container) {
    return index >= 0 && index < CountOf(container);
}

template <class Container, class Value>
constexpr bool Contains(const Container& container, const Value& value) {
    for (const auto& item : container)
        if (item == value) return true;
    return false;
}
