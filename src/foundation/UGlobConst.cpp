// Look-ups over the shared numbers: families, movement types, weather tags and tag lists.
#include "foundation/UGlobConst.h"

#include "foundation/UBaseSettings.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

namespace {

using TWeatherTags = std::array<std::string_view, 5>;
constexpr TWeatherTags AdvancedOpenTags = {"{Fair}", "{Mud}", "{Snow}", "{HarshWeather}", "{VHarshWeather}"};
constexpr TWeatherTags AdvancedCloseTags = {"{/Fair}", "{/Mud}", "{/Snow}", "{/HarshWeather}", "{/VHarshWeather}"};
constexpr TWeatherTags SimpleOpenTags = {"{Clear}", "{Mud}", "{Snow}", "{Frozen}", "{Blizzard}"};
constexpr TWeatherTags SimpleCloseTags = {"{/Clear}", "{/Mud}", "{/Snow}", "{/Frozen}", "{/Blizzard}"};

std::string_view TagOf(std::string_view entry) {
    return GetField(entry, 1, ' ');
}

int LevelOf(std::string_view entry) {
    return GetIntField(entry, 2, ' ', 1);
}

} // namespace

TWeatherTags WeatherOpenTags = AdvancedOpenTags, WeatherCloseTags = AdvancedCloseTags;

void ChooseWeatherTags(AdvancedTerrains advanced) {
    WeatherOpenTags = advanced == AdvancedTerrains::Yes ? AdvancedOpenTags : SimpleOpenTags;
    WeatherCloseTags = advanced == AdvancedTerrains::Yes ? AdvancedCloseTags : SimpleCloseTags;
}

bool IsValidModelFamily(int family) {
    return Contains(ModelFamilies, family);
}

int ReplacementFamily(int family) {
    using namespace Family;
    const auto isFrom = [&](int first, int last) { return family >= first && family <= last; };
    if (isFrom(EliteInfantry, LineInfantry) || isFrom(LightInfantry, Raider) || family == Militia) return InfantryPool;
    if (isFrom(Cavalry, SuperHeavyVehicle)) return CavalryPool;
    if (isFrom(LightArtillery, ArmoredTrain)) return ArtilleryPool;
    if (family == Leader || isFrom(GHQ, HQDiv) || isFrom(SupportCategory, NavalEngineer)) return ServicePool;
    return family;
}

int PassabilityClass(int moveType) {
    using namespace MoveType;
    const auto isOneOf = [&](std::initializer_list<int> types) { return Contains(types, moveType); };
    if (isOneOf({Skirmisher, LightFoot, LightHorse})) return Passability::Nimble;
    if (isOneOf({MediumFoot, HeavyFoot, MediumHorse, Tracked})) return Passability::Average;
    if (isOneOf({HeavyHorse, Wheeled})) return Passability::Poor;
    if (isOneOf({Ocean, Shallow, AllWater, CoastalWater, RailBound})) return Passability::Ship;
    return Passability::Unknown;
}

int KindCostColumn(int kind) {
    constexpr int columns[] = {MoveType::LightFoot, MoveType::HeavyFoot, MoveType::Wheeled, MoveType::AllWater};
    return IsIndexOf(kind, columns) ? columns[kind] : -1;
}

int OMBHandlingPercent() {
    constexpr int percents[] = {100, 75, 66, 50};
    return percents[IsIndexOf(OMBHandling, percents) ? OMBHandling : 0];
}

bool TagInList(std::string_view entry, std::string_view list) {
    const std::string_view tag = TagOf(entry);
    for (std::string_view held : Fields(list))
        if (SameText(TagOf(held), tag)) return LevelOf(held) >= LevelOf(entry);
    return false;
}

bool AnyTagInList(std::string_view entries, std::string_view list) {
    for (std::string_view entry : Fields(entries))
        if (TagInList(entry, list)) return true;
    return false;
}

bool IsTextChar(char character) {
    // Punctuation, the degree sign, and the small accented letters of French.
    constexpr std::string_view others = " !\"#'*-./:[\\]_\xB0\xE0\xE8\xE9\xEA\xEE\xEF\xF4";
    const char letter = UpCase(character);
    return (letter >= 'A' && letter <= 'Z') || (character >= '0' && character <= '9') || Contains(others, character);
}
