// For blocks whose every line has its own way of being read, and that exist with and without keys.
#pragma once

#include "foundation/texts/UConvert.h"

/// One line of the block of an Object. A table of these gives the order to writer and reader alike.
template <class Object>
struct TSavedLine {
    std::string_view Key; ///< in the keyed form
    std::string (*Write)(const Object&);
    void (*Read)(Object&, std::string_view text);

    /// An integer field; a line that is no number reads as 0.
    template <auto Field>
    static constexpr TSavedLine Int(std::string_view key = {}) {
        return {key, [](const Object& object) { return IntToStrZ(object.*Field); },
                [](Object& object, std::string_view text) { object.*Field = SafeStrToInt(text); }};
    }

    /// The same for a field that is changed through a setter.
    template <auto Field, auto Setter>
    static constexpr TSavedLine Int(std::string_view key = {}) {
        return {key, Int<Field>().Write,
                [](Object& object, std::string_view text) { (object.*Setter)(SafeStrToInt(text)); }};
    }
};
