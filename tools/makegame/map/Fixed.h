// Numbers with 24 binary places. Outlines are reckoned in them, since floating point may differ from machine to
// machine.
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <initializer_list>

namespace makegame {

class TFixed {
public:
    constexpr TFixed() = default;
    constexpr TFixed(std::integral auto value) : Bits(std::int64_t(value) << Places) {}
    /// The compiler turns what the code says, such as .86, into a fixed number.
    consteval TFixed(double value)
        : Bits(static_cast<std::int64_t>(value * (std::int64_t(1) << Places) + (value < 0 ? -.5 : .5))) {}

    friend constexpr TFixed operator+(TFixed a, TFixed b) { return OfBits(a.Bits + b.Bits); }
    friend constexpr TFixed operator-(TFixed a, TFixed b) { return OfBits(a.Bits - b.Bits); }
    friend constexpr TFixed operator*(TFixed a, TFixed b) {
        constexpr std::int64_t half = std::int64_t(1) << (Places - 1);
        return OfBits(static_cast<std::int64_t>((TWide(a.Bits) * b.Bits + half) >> Places));
    }
    friend constexpr TFixed operator/(TFixed a, TFixed b) {
        return OfBits(static_cast<std::int64_t>((TWide(a.Bits) << Places) / b.Bits));
    }
    constexpr TFixed operator-() const { return OfBits(-Bits); }
    constexpr TFixed& operator+=(TFixed other) { return *this = *this + other; }
    constexpr TFixed& operator-=(TFixed other) { return *this = *this - other; }
    constexpr TFixed& operator*=(TFixed other) { return *this = *this * other; }
    constexpr auto operator<=>(const TFixed&) const = default;

    constexpr int Floor() const { return static_cast<int>(Bits >> Places); }
    constexpr int Rounded() const { return (*this + .5).Floor(); }
    constexpr TFixed Fraction() const { return *this - Floor(); }
    constexpr double Real() const { return static_cast<double>(Bits) / (std::int64_t(1) << Places); }

    /// For numbers that come from data or from chance.
    static TFixed Of(double value) { return OfBits(std::llround(value * (std::int64_t(1) << Places))); }

    /// Of a number that is not below 0.
    friend TFixed Sqrt(TFixed square) {
        const TWide bits = TWide(square.Bits) << Places;
        auto root = static_cast<std::int64_t>(std::sqrt(static_cast<double>(bits)));
        while (TWide(root) * root > bits) --root;
        while (TWide(root + 1) * (root + 1) <= bits) ++root;
        return OfBits(root);
    }

private:
    using TWide = __int128;
    static constexpr int Places = 24;

    static constexpr TFixed OfBits(std::int64_t bits) {
        TFixed number;
        number.Bits = bits;
        return number;
    }

    std::int64_t Bits = 0;
};

constexpr TFixed Abs(TFixed value) {
    return value < 0 ? -value : value;
}

/// A point of the map, or a way from one to another, in pixels.
struct TSpot {
    TFixed X, Y;

    friend constexpr TSpot operator+(TSpot a, TSpot b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr TSpot operator-(TSpot a, TSpot b) { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr TSpot operator*(TSpot a, TFixed factor) { return {a.X * factor, a.Y * factor}; }
    friend constexpr TSpot operator/(TSpot a, TFixed divisor) { return {a.X / divisor, a.Y / divisor}; }
    constexpr TSpot& operator+=(TSpot other) { return *this = *this + other; }
    constexpr bool operator==(const TSpot&) const = default;
};

constexpr TFixed Squared(TSpot way) {
    return way.X * way.X + way.Y * way.Y;
}

inline TFixed Length(TSpot way) {
    return Sqrt(Squared(way));
}

struct TKnot {
    TFixed At, Value;
};

/// Along the line through the knots; before the first and after the last it is level.
constexpr TFixed Interpolated(TFixed at, std::initializer_list<TKnot> knots) {
    const TKnot* from = knots.begin();
    for (const TKnot& to : knots) {
        if (at < to.At)
            return from == &to ? to.Value
                               : from->Value + (to.Value - from->Value) * ((at - from->At) / (to.At - from->At));
        from = &to;
    }
    return from->Value;
}

} // namespace makegame
