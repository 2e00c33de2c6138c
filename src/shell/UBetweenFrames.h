// What goes on between two frames.
#pragma once

inline constexpr int NormalRate = 25; ///< frames a second

/// A hosted turn goes on by a day, messages open by themselves, and the windows are filled anew. What fails is logged,
/// and tried again before the next frame. A day draws frames itself, as do some windows.
void GoOnBetweenFrames();
