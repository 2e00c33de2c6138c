// What the hints of several windows are put together from.
#pragma once

#include "drawing/UHintCard.h"
#include "foundation/display/UFrontEndVars.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UText.h"

/// A thin line between two parts of a hint.
inline std::string HintRule() {
    return Concat("\xA7@image=", HintRulePicture, "@\xA7");
}

/// For what is not always told.
inline std::string LineBelow(std::string_view line) {
    return line.empty() ? "" : Concat("\xA7", line);
}

inline std::string InFont(std::string_view text, std::string_view font) {
    return Concat("@fontid=", font, '@', text, "@fontid=", ToolTipFontID, '@');
}

/// The titles of its sections stand out, each in its colour. Both are keys.
inline std::string ColourSections(std::string text,
                                  std::initializer_list<std::pair<std::string_view, std::string_view>> titles) {
    for (const auto& [title, color] : titles)
        text = ColorizeSubstring(text, GetLocalString(title), StrToRGBA(GetLocalString(color)), colToolTip);
    return text;
}

/// The first line of a hint: a picture, if there is one, and the name of what the mouse is on.
inline std::string HintHead(std::string_view picture, std::string_view name) {
    return Concat(picture.empty() ? "" : Concat("@image=", picture, "@  "), InFont(name, Font::Strong));
}
