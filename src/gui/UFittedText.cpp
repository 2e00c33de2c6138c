// Shortening texts until they fit.
#include "gui/UFittedText.h"

void ShowLinesThatFit(TZekLabel& label, Lines lines, int height, std::string_view more) {
    if (more.empty()) { // a short line may still fit after one that is too long
        Lines shown;
        for (std::string& line : lines) {
            shown.push_back(std::move(line));
            label.SetCaption(Join(shown, "\xA7"));
            if (shown.size() > 1 && label.GetTextHeight() > height) shown.pop_back();
        }
        return label.SetCaption(Join(shown, "\xA7"));
    }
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
