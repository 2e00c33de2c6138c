// How much of each good a nation lets its people buy, in percent of its stock.
#pragma once

inline constexpr int UsualRelease = 40;
inline constexpr int MostRelease = 80; ///< the rest always stays with the state
