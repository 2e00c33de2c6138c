// A faction's kind and its eleven attributes, such as its type of government.
#pragma once

#include <array>
#include <string>
#include <string_view>

/// An attribute is named by its code, 10 to 110 in steps of ten; 120 is the kind. -1 is no value.
class TFactionAtt {
public:
    int Kind = -1; ///< a FactionKind

    /// -1 for an unknown code.
    int GetValue(int code) const;
    /// An unknown code changes nothing.
    void SetValue(int code, int value);

    std::string Serialize() const;
    /// An empty text changes nothing.
    bool UnSerialize(std::string_view text);

private:
    std::array<int, 11> Values{-1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
};
