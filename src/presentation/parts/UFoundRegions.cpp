// Listing places that were found by name.
#include "presentation/parts/UFoundRegions.h"

#include "foundation/texts/UScreenTexts.h"

std::string ListFoundRegions(const std::vector<TNamedRegion>& regions) {
    constexpr std::size_t longest = 99;
    std::string names = strDialogMultipleRegionFound + " ";
    for (std::size_t index = 0; index + 1 < regions.size(); ++index) {
        if (names.size() + regions[index].Name.size() + 2 > longest) {
            names += "...";
            break;
        }
        names += regions[index].Name + ", ";
    }
    return names.size() + regions.back().Name.size() <= longest ? names + regions.back().Name : names;
}
