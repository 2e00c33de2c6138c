// Rows of pixels that a picture is drawn without: a window may be lower than it was painted.
#pragma once

struct TFold {
    int Top = 0, Height = 0;
    int Fade = 0; ///< over so many rows above it the picture passes into that below, where its shade changes
    /// Where a row of the whole picture is seen.
    int Fold(int y) const { return y >= Top + Height ? y - Height : y; }
    int Unfold(int y) const { return y >= Top ? y + Height : y; }
};
