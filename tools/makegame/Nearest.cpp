// How much two names are alike: the letters that have to be changed, added, left out or swapped.
#include "makegame/Nearest.h"

#include <algorithm>

namespace makegame {

namespace {

char Lower(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter;
}

int CountChanges(std::string_view a, std::string_view b) {
    std::vector<int> before(b.size() + 1), last(b.size() + 1), now(b.size() + 1);
    for (std::size_t j = 0; j <= b.size(); ++j) last[j] = static_cast<int>(j);
    for (std::size_t i = 1; i <= a.size(); ++i) {
        now[0] = static_cast<int>(i);
        for (std::size_t j = 1; j <= b.size(); ++j) {
            const auto same = [&](std::size_t ofA, std::size_t ofB) { return Lower(a[ofA - 1]) == Lower(b[ofB - 1]); };
            now[j] = std::min({last[j] + 1, now[j - 1] + 1, last[j - 1] + !same(i, j)});
            if (i > 1 && j > 1 && same(i, j - 1) && same(i - 1, j)) now[j] = std::min(now[j], before[j - 2] + 1);
        }
        before.swap(last);
        last.swap(now);
    }
    return last[b.size()];
}

} // namespace

std::string Perhaps(std::string_view misspelt, const std::vector<std::string_view>& names) {
    const std::size_t length = misspelt.size();
    int fewest = static_cast<int>(std::clamp<std::size_t>(length / 4, 1, 3)) + 1;
    std::string_view nearest;
    for (const std::string_view name : names) {
        if (name.size() + fewest <= length || length + fewest <= name.size()) continue;
        if (const int changes = CountChanges(misspelt, name); changes < fewest) {
            fewest = changes;
            nearest = name;
        }
    }
    return nearest.empty() ? "" : " (perhaps " + std::string(nearest) + ")";
}

} // namespace makegame
