// Splitting attribute texts, and finding tags in them.
#include "rules/UAttributes.h"

#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

TAttributes::TAttributes(std::string_view text) : Written(text), Uppercased(UpperCase(text)) {
    for (char letter : Uppercased) Letters |= BitOf(letter);
    for (std::string_view field : Fields(text)) {
        Fields words(field, ' ');
        TEntry entry;
        entry.Tag = words.Next();
        if (entry.Tag.empty()) continue;
        while (!words.AtEnd()) entry.Params.emplace_back(words.Next());
        if (!entry.Params.empty()) entry.Value = StrToIntDef(entry.Params.front(), 0);
        Parsed.push_back(std::move(entry));
    }
}

const TAttributes::TEntry* TAttributes::Find(std::string_view tag) const {
    for (const TEntry& entry : Parsed)
        if (entry.Tag.size() == tag.size() && SameText(entry.Tag, tag)) return &entry;
    return nullptr;
}

bool TAttributes::HasAnyTag(std::string_view tags) const {
    if (IsEmpty()) return false;
    for (std::string_view entry : Fields(tags))
        if (Find(Fields(entry, ' ').Next())) return true;
    return false;
}

int TAttributes::GetValue(std::string_view tag) const {
    const TEntry* entry = Find(tag);
    return entry ? entry->Value : 0;
}

bool TAttributes::Contains(std::string_view text) const {
    if (text.empty() || text.size() > Uppercased.size()) return false;
    // Most texts that are not here have a letter that is not here either.
    for (char letter : text)
        if (!(Letters & BitOf(UpCase(letter)))) return false;
    // Tags begin with a star, so there are few places to compare at.
    const char first = UpCase(text.front());
    const std::size_t last = Uppercased.size() - text.size();
    for (std::size_t at = Uppercased.find(first); at <= last; at = Uppercased.find(first, at + 1)) {
        std::size_t same = 1;
        while (same < text.size() && Uppercased[at + same] == UpCase(text[same])) ++same;
        if (same == text.size()) return true;
    }
    return false;
}

std::string_view TAttributes::GetParam(std::string_view tag, int number) const {
    for (const TEntry& entry : Parsed)
        if (entry.Tag == tag)
            return IsIndexOf(number - 1, entry.Params) ? entry.Params[number - 1] : std::string_view();
    return {};
}

int TAttributes::GetIntParam(std::string_view tag, int number) const {
    return StrToIntDef(GetParam(tag, number), 0);
}
