// The fonts with which the code itself writes. The list of a game's fonts begins with these fourteen, in this order;
// those of windows and buttons stand in their own files.
#pragma once

/// Numbers in that list, as the texts that the display takes.
namespace Font {
inline constexpr char Text[] = "0", Large[] = "1", Button[] = "2", Italic[] = "3";
inline constexpr char SmallBold[] = "4", Name[] = "5", Small[] = "6", Head[] = "7";
inline constexpr char Strong[] = "8", Heading[] = "9", Title[] = "10", Note[] = "11";
inline constexpr char Story[] = "12", Grand[] = "13";
} // namespace Font
