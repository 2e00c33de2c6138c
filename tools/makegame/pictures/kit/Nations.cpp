// The nations as the painters know them.
#include "makegame/pictures/kit/Nations.h"

#include <algorithm>
#include <stdexcept>

namespace paint {

namespace {

std::vector<TNation> Nations;

const TNation* Find(std::string_view tag) {
    const auto found = std::find_if(Nations.begin(), Nations.end(), [&](const TNation& n) { return n.Tag == tag; });
    return found == Nations.end() ? nullptr : &*found;
}

} // namespace

void SetNations(std::vector<TNation> nations) {
    Nations = std::move(nations);
}

bool IsNation(std::string_view tag) {
    return Find(tag) != nullptr;
}

const TNation& NationOf(std::string_view tag) {
    if (const TNation* const nation = Find(tag)) return *nation;
    throw std::invalid_argument("no nation has the tag \"" + std::string(tag) + "\"");
}

} // namespace paint
