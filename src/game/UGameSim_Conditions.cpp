// The sentences that tell the player why a unit or a structure cannot be had in a region.
#include "foundation/UTypes.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

namespace {

constexpr int TooHeavyCode = 8;

// By code, from 0.
constexpr const char* UnitKeys[] = {"strUnitCanBuild",    "strUnitForcePool",    "strUnitOnWater",  "strUnitBlocked",
                                    "strUnitStructure",   "strUnitMilControl",   "strUnitLoyalty",  "strUnitEnemy",
                                    "strUnitWeight",      "strUnitArea",         "strUnitCity",     "strUnitHarbor",
                                    "strUnitWild",        "strUnitCap",          "strUnitObj",      "strUnitIndustry",
                                    "strUnitHarborIndus", "strUnitSpecificStrc", "strUnitLocalPop", "strUnitSmallCity",
                                    "strUnitRailCity",    "strUnitFort"};

constexpr struct {
    int Code;
    const char* Key;
} StructureKeys[] = {{0, "strStrucCanBuild"},        {1, "strStrucForcePool"},      {2, "strStrucOnWater"},
                     {3, "strStrucBlocked"},         {4, "strStrucExclusive"},      {5, "strStrucMilControl"},
                     {6, "strStrucLoyalty"},         {7, "strStrucEnemy"},          {17, "strStrucSpecific"},
                     {18, "strStrucLocalPop"},       {19, "strStrucResource"},      {20, "strStrucAdjWater"},
                     {21, "strStrucDuplicate"},      {22, "strStrucTreaty"},        {23, "strStrucDevHLevel"},
                     {24, "strStrucDevLLevel"},      {25, "strStrucColLevel"},      {26, "strStrucIndustry"},
                     {27, "strStrucTransport"},      {28, "stStrucLackAttribStc"},  {29, "strStrucExclAttribStc"},
                     {30, "strStrucNotColonialRgn"}, {31, "strStrucNotDisorgaRgn"}, {32, "strStrucMinAvgCP"},
                     {33, "strStrucWrongColStatus"}, {34, "strStrucColCapital"},    {35, "strStrucNoECC"}};

std::string StructureKeyOf(int code) {
    for (const auto& row : StructureKeys)
        if (row.Code == code) return row.Key;
    return "strStrucUnknown";
}

/// What can be built to collect goods, by the name that it has in this game.
std::string NameOfCollector() {
    const TStrucDef* collector = StrucDefs.FindIf(
        [](const TStrucDef& def) { return def.IsECC() && def.Family == StrucFamily::CollectionPoint; });
    return collector ? collector->Name : GetLocalString("strStructFamCollectionPoint");
}

std::string TellOfStructure(int code, const std::string& key) {
    const std::string text = GetLocalString(key);
    return static_cast<BuildCode>(code) == BuildCode::NoCollectionPoint ? FormatLocal(text, {NameOfCollector()}) : text;
}

} // namespace

std::string TGameSim::GetUnitBuildCondText(int code, int freeCapacity, int weight) {
    const std::string text = GetLocalString(IsIndexOf(code, UnitKeys) ? UnitKeys[code] : "strUnitUnknown");
    return code == TooHeavyCode ? FormatLocal(text, {freeCapacity, weight}) : text;
}

std::string TGameSim::GetStrucBuildCondText(int code) {
    return TellOfStructure(code, StructureKeyOf(code));
}

std::string TGameSim::GetStrucBuildCondText(const TStrucDef& building, int region, BuildCode code) {
    if (code == BuildCode::LacksStructure && building.HasAttribute("*LevelUp*"))
        return GetLocalString("strStrucNothingToEnlarge");
    if (code == BuildCode::LacksStructure)
        if (const auto* needed = StrucDefs.FindByAttribute(building.GetAttributeParam("*StrucNeed*", 1)))
            return FormatLocal(GetLocalString("strStrucNeedsOther"), {needed->Name});
    if (code == BuildCode::OwnerOrCity && !building.IsExclusive)
        return FormatLocal(GetLocalString("strStrucNeedsTown"), {building.MinCityLvl});
    if (code == BuildCode::OwnerOrCity && building.MinCityLvl <= 0) return GetLocalString("strStrucNeedsOurLand");
    if (code == BuildCode::ColonialPoints && building.ColonialStructure && !GameSim->Regions->IsColonialRegion(region))
        code = BuildCode::NotColonial;
    return GetStrucBuildCondText(static_cast<int>(code));
}

std::string TGameSim::GetStrucMaintainCondText(int code) {
    return TellOfStructure(code, StructureKeyOf(code) + "Maintain");
}
