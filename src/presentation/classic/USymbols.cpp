// Choosing the signs of families and filters.
#include "presentation/classic/USymbols.h"

#include "foundation/files/UFileParser.h"

namespace {

constexpr std::string_view AnyGoods = "symbol_goods.png";

constexpr int UnitFamilies[] = {0,  198, 11, 12, 23, 31, 33, 34, 42, 52, 61, 62,
                                63, 64,  72, 73, 74, 75, 76, 91, 92, 93, 94, 95};

constexpr int FirstGroupFilter = 501;
constexpr std::string_view GroupSigns[] = {"LandForces",  "NavalForces", "LowSupply", "LowAmmo",
                                           "LowHealth",   "LowCohesion", "CPPenalty", "InCommandChain",
                                           "Independent", "UnFixed",     "Fixed"};

} // namespace

std::string GetFamilySymbol(int family) {
    constexpr int lastFamily = 200;
    const std::string picture =
        family >= 0 && family <= lastFamily ? TFileParser::GetAlias(Concat("$ImgFam", family)) : "";
    return picture.empty() ? std::string(AnyGoods) : picture;
}

int GetUnitFilterFamily(int filter) {
    return IsIndexOf(filter, UnitFamilies) ? UnitFamilies[filter] : -1;
}

int GetGroupFilterCode(int filter) {
    return IsIndexOf(filter, GroupSigns) ? FirstGroupFilter + filter : -1;
}

std::string GetGroupFilterSymbol(int code) {
    const int filter = code - FirstGroupFilter;
    return IsIndexOf(filter, GroupSigns) ? Concat("symbol_GL", GroupSigns[filter], ".png") : std::string(AnyGoods);
}
