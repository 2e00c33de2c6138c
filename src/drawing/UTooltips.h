// The hints of texts that were drawn into panels in this frame, and when no hint comes.
#pragma once

#include "foundation/UTypes.h"

/// A fixed pool: the UIDs last as long as the program, the texts one frame.
class TTooltips {
public:
    TTooltips();
    void ClearTexts();
    /// The UID for a picture over the text; NoUID when the pool is used up.
    int Add(std::string_view text);
    /// Nothing for a UID of another kind.
    const std::string* FindByUID(int uid) const;

private:
    int FirstUID;
    int Used = 0;
    std::vector<std::string> Texts;
};

TTooltips& Tooltips();

/// No hint until the mouse leaves its place: after a click or a drop, and when something opens where a hint of what
/// lies below would be.
void HoldToolTips();
/// The mouse has moved: the time of its rest begins again, unless that was only a hand at rest.
void RestartToolTips();
