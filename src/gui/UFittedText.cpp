// Shortening texts until they fit.
#include "gui/UFittedText.h"

void ShowLinesThatFit(TZekLabel& label, const Lines& lines, int height) {
    Lines shown;
    for (const std::string& line : lines) {
        shown.push_back(line);
        label.SetCaption(Join(shown, "\xA7"));
        if (shown.size() > 1 && label.GetTextHeight() > height) shown.pop_back();
    }
    label.SetCaption(Join(shown, "\xA7"));
}

void ShowFirstLines(TZekLabel& label, Lines lines, int height, std::string_view more) {
    label.SetCaption(Join(lines, "\xA7"));
    while (lines.size() > 1 && label.GetTextHeight() > height) {
        lines.pop_back();
        label.SetCaption(Concat(Join(lines, "\xA7"), "\xA7", more));
    }
}

bool DropLastSentence(std::string& text) {
    if (text.size() < 2) return false;
    const auto findEnd = [&](std::string_view end) { return std::ptrdiff_t(text.rfind(end, text.size() - 2)); };
    const std::ptrdiff_t end = std::max(findEnd(". "), findEnd(".\xA7")); // -1 without one
    if (end < 0) return false;
    text.resize(std::size_t(end) + 1);
    return true;
}

void ShowSentencesThatFit(TZekLabel& label, std::string text) {
    label.SetCaption(text);
    while (label.GetTextHeight() > label.Height && DropLastSentence(text)) label.SetCaption(text);
}
