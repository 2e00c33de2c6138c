// The palette of the game: every picture takes its colours from here, and mixes of them.
#pragma once

namespace paint {

struct TColour {
    double Red = 0, Green = 0, Blue = 0; ///< 0 to 1
};

constexpr TColour Rgb(unsigned hex) {
    return {(hex >> 16 & 255) / 255., (hex >> 8 & 255) / 255., (hex & 255) / 255.};
}

/// From a to b as `share` goes from 0 to 1.
constexpr TColour Mix(const TColour& a, const TColour& b, double share) {
    return {a.Red + (b.Red - a.Red) * share, a.Green + (b.Green - a.Green) * share, a.Blue + (b.Blue - a.Blue) * share};
}

inline constexpr TColour Black = Rgb(0x000000), White = Rgb(0xFFFFFF);

// The map.
inline constexpr TColour Paper = Rgb(0xEFE3C4), Ink = Rgb(0x2A2119), Sepia = Rgb(0x5B452D);
inline constexpr TColour Shallow = Rgb(0xCFDCC9), Deep = Rgb(0x84A5A4), SeaInk = Rgb(0x2F5866);

/// The light behind silhouettes.
inline constexpr TColour Haze = Rgb(0xF1DFB2);

// Panels.
inline constexpr TColour Night = Rgb(0x11171B), Slate = Rgb(0x1D272D), Steel = Rgb(0x32424A);
inline constexpr TColour Brass = Rgb(0xB8975A), Gilt = Rgb(0xEBD49A), Bronze = Rgb(0x66512D);
inline constexpr TColour Ivory = Rgb(0xF2EAD3), Muted = Rgb(0xA9A692);

// Signals.
inline constexpr TColour Good = Rgb(0x86AD62), Warning = Rgb(0xE0AC45), Bad = Rgb(0xD2573F), Cool = Rgb(0x6FA5C4);

} // namespace paint
