// Actions on what all factions must live with: hazards, weather, pillage, crossings and the rules of the game.
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UMapAleaDef.h"
#include "rules/UTerrainTypes.h"
#include "script/UActionParams.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"
#include "world/weather/UMapAlea.h"
#include "world/weather/UWeather.h"

namespace {

/// Every negative number stands for the whole map.
int ReadHazardArea(const TCall& call) {
    return std::max(call.Int(0), TMapAlea::Everywhere);
}

void AddMapAlea(TCall& call) {
    constexpr std::string_view Syntax =
        "=> Syntax needs 3 parameters: AddMapAlea = <AreaUID_or_neg_number>; <Type of Alea>; <Already Active>";
    const int area = ReadHazardArea(call), type = call.Int(1);
    if (!call.Check(call.Count() == 3, {Syntax}) ||
        !call.Check(area == TMapAlea::Everywhere || FindArea(area), {Syntax, area}) ||
        !call.Check(MapAleaDefs.TryGet(type), {Syntax, type}))
        return;
    if (GameSim->MapAleas->Exists(area, type))
        return call.Report({"[WARNING] Can't AddMapAlea", "AreaUID/Type of Alea", area, type,
                            "as an identical entry already exists."});
    GameSim->MapAleas->Add(std::make_unique<TMapAlea>(type, area, call.Flag(2)));
    call.Report({"AddMapAlea", "Added an entry, AreaUID/DefUID", area, type});
}

void RemMapAlea(TCall& call) {
    if (!call.Check(call.Count() == 2, {"=> Syntax needs 2 parameters: RemMapAlea =", "<MapArea>; <Type of Alea>"}))
        return;
    const int area = ReadHazardArea(call), type = call.Int(1);
    if (GameSim->MapAleas->Remove(area, type))
        call.Report({"RemMapAlea", "Removed entry, AreaUID/TypeUID", area, type});
    else
        call.Report(
            {"[WARNING] Can't RemMapAlea", "AreaUID/TypeUID", area, type, "as no identical entry already exists."});
}

void SetForcedWeather(TCall& call) {
    const int area = call.Int(0), turns = call.Int(1), weather = call.Int(2);
    call.Check(call.Count() == 3,
               {"=> Syntax needs 3 parameters: SetForcedWeather = <WeatherAreaUID>; <Duration>; <WeatherType>"});
    call.Check(
        Contains(GameSim->Weather->WeatherAreas, area),
        {"=> SetForcedWeather, the area value is not a Weather Area, check also if alias is correct:", call.Text(0)});
    call.Check(turns > 0, {"=> SetForcedWeather, the duration value is not a positive integer:", call.Text(1)});
    call.Check(weather >= 0 && weather < WeatherKind::Count,
               {"=> SetForcedWeather, the weather is not a proper Weather value, check also if alias is correct:",
                call.Text(2)});
    if (call.Failed()) return;
    GameSim->Weather->SetForcedWeather(area, turns, weather);
    call.Report({"SetForcedWeather", "Added an entry, AreaUID/Duration/WeatherType", area, turns, weather});
}

void SetPillage(TCall& call) {
    call.Check(call.Count() == 1, {"=> SetPillage command, syntax is: SetPillage = <0_or_1>"});
    call.Check(call.Engine.CurRegion, {"=> SetPillage command, no region in selection"});
    if (call.Failed()) return;
    call.Region().GetCmn().SetForage(call.Int(0));
    call.Report({"SetPillage", call.Region().UID, call.Region().GetName(), "Pillage is now at", call.Int(0)});
}

void SetCSNoCrossing(TCall& call) {
    constexpr int Slots = std::tuple_size_v<decltype(TRegionCmn::NoCrossing)>;
    if (!call.Check(call.Count() <= Slots, {"=> SetCSNoCrossing, need to have from one to three parameters: "
                                            "SetCSNoCrossing = RegionAlias1 [;RegionAlias2] [;RegionAlias3]"}) ||
        !call.NeedRegion("SetCSNoCrossing"))
        return;
    for (int slot = 0; slot < call.Count(); ++slot) {
        const int uid = call.Int(slot);
        if (!call.Check(uid > 0 && RegionDefs.IsRegion(uid) && !RegionDefs.IsWaterRegion(uid),
                        {"=> SetCSNoCrossing command, invalid region alias (or water region)", uid}))
            return;
        call.Region().GetCmn().NoCrossing[slot] = uid;
        call.Report({"SetCSNoCrossing", call.Region().GetName(), "Cityscape Region crossing", slot + 1, "set to", uid,
                     RegionName(uid)});
    }
}

/// False, and nothing changes, for an unknown name.
bool SetRule(std::string_view name, int value) {
    constexpr std::pair<std::string_view, int*> Numbers[] = {
        {"MORALE", &rulNationalMorale},       {"ECONOMYMODE", &rulEconomyMode},
        {"DIPLOMACYMODE", &rulDiplomacyMode}, {"COMMERCEMODE", &rulCommerceMode},
        {"POLITICALMODE", &rulPoliticalMode}, {"SUPPLYFREQUENCY", &rulSupplyFrequency}};
    constexpr std::pair<std::string_view, bool*> Switches[] = {{"RESEARCHMODE", &rulResearches},
                                                               {"SUPPLYDECAY", &rulSupplyDecay}};
    for (const auto& [known, setting] : Numbers)
        if (name == known) {
            *setting = value;
            return true;
        }
    for (const auto& [known, setting] : Switches)
        if (name == known) {
            *setting = value == 1;
            return true;
        }
    return false;
}

void ChgGameRules(TCall& call) {
    if (!call.Check(call.Count() % 2 == 0, {"=> ChangeGameRules, Specify a game rule (as a string, e.g Cohesion) and "
                                            "then a numeric data (use 1 for True and 0 for False)."}))
        return call.Report({"=> Valid Identifiers are Morale, ResearchMode, EconomyMode, DiplimacyMode, CommerceMode, "
                            "PoliticalMode, SupplyDecay."});
    for (int index = 0; index < call.Count(); index += 2) {
        const std::string name = UpperCase(call.Text(index));
        if (!SetRule(name, call.Int(index + 1))) {
            call.Report({"=> ChangeGameRules, passed over the unknown rule", name});
            continue;
        }
        call.Report({"ChangeGameRules", "Rule: ", name, "has been changed to this value:", call.Text(index + 1)});
    }
}

constexpr TKeyword Keywords[] = {
    {"AddMapAlea", InActions, AddMapAlea},
    {"RemMapAlea", InActions, RemMapAlea},
    {"SetForcedWeather", InActions, SetForcedWeather},
    {"ForcedWeather", InActions, SetForcedWeather},
    {"SetPillage", InActions, SetPillage},
    {"SetCSNoCrossing", InActions, SetCSNoCrossing},
    {"ChgGameRules", InActions, ChgGameRules},
};

} // namespace

std::span<const TKeyword> EnvironmentKeywords() {
    return Keywords;
}
