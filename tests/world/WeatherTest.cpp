// Weather and seasons on the sample's map.
#include "foundation/UDates.h"
#include "foundation/files/UBlockText.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/map/URegionDefs.h"
#include "world/weather/UWeather.h"

namespace {

class Weather : public World {
protected:
    TWeather& Sky = *GameSim->Weather;

    static int FirstTurnOf(std::string_view month) {
        int turn = 1;
        while (turn <= TurnsPerYear && TWeather::GetMonthName(TurnInYear(turn)) != month) ++turn;
        return turn;
    }
};

} // namespace

TEST_F(Weather, TheWildCoastHasItsBadSeasonWhileTheNorthHasSummer) {
    constexpr int Years = 5;
    for (const bool alternative : {false, true}) {
        SCOPED_TRACE(alternative);
        AltWeatherCalc = alternative;
        std::map<std::string_view, int> badInNorth, badInSouth;
        for (int turn = 1; turn <= Years * TurnsPerYear; ++turn) {
            ASSERT_TRUE(Sky.Roll(turn));
            for (const TRegionDef* def : RegionDefs)
                ASSERT_TRUE(def->IsOffMap() || Sky.IsRolled(def->UID)) << def->Name;
            const std::string_view month = TWeather::GetMonthName(TurnInYear(turn));
            badInNorth[month] += Sky.GetWeather(Rgn("Gullspire")) != WeatherKind::Fair;
            badInSouth[month] += Sky.GetWeather(Rgn("Pearlmouth")) != WeatherKind::Fair;
        }
        const int rollsPerMonth = Years * TurnsPerYear / 12;
        EXPECT_EQ(badInNorth.size(), 12u);
        EXPECT_GT(badInNorth["January"], rollsPerMonth / 2);
        EXPECT_EQ(badInNorth["July"], 0);
        EXPECT_EQ(badInSouth["January"], 0);
        EXPECT_GT(badInSouth["July"], rollsPerMonth / 2);
    }
}

TEST_F(Weather, NothingGrowsInTheWinterOfEitherHemisphere) {
    EXPECT_TRUE(Sky.IsNoGrowthTurn(Rgn("Millbend"), FirstTurnOf("January")));
    EXPECT_FALSE(Sky.IsNoGrowthTurn(Rgn("Millbend"), FirstTurnOf("July")));
    EXPECT_FALSE(Sky.IsNoGrowthTurn(Rgn("Pearlmouth"), FirstTurnOf("January")));
    EXPECT_TRUE(Sky.IsNoGrowthTurn(Rgn("Pearlmouth"), FirstTurnOf("July")));
}

TEST_F(Weather, TheSeverityRollIsReadAgainstTheSummedChances) {
    // The southern July: 10 fair, 70 mud, no snow, 15 harsh, 5 very harsh.
    static int severity;
    const LoadedDice before = SetLoadedDice([](int) { return severity; });
    for (const auto& [roll, weather] : {std::pair{10, WeatherKind::Fair},
                                        {11, WeatherKind::Mud},
                                        {80, WeatherKind::Mud},
                                        {81, WeatherKind::Harsh},
                                        {96, WeatherKind::VeryHarsh}}) {
        severity = roll;
        Sky.CalcWeathersAlt(FirstTurnOf("July"));
        EXPECT_EQ(Sky.GetWeather(Rgn("Pearlmouth")), weather) << roll;
    }
    SetLoadedDice(before);
}

TEST_F(Weather, ForcedWeatherHoldsForItsTurnsAndIsSaved) {
    const int south = RegionDefs.Get(Rgn("Pearlmouth"))->WeatherArea;
    Sky.SetForcedWeather(south, 2, WeatherKind::Snow);
    Sky.SetForcedWeatherText(Sky.GetForcedWeatherText());
    for (const int expected : {WeatherKind::Snow, WeatherKind::Snow, WeatherKind::Fair}) {
        Sky.CalcWeathersAlt(FirstTurnOf("January"));
        EXPECT_EQ(Sky.GetWeather(Rgn("Pearlmouth")), expected);
        Sky.UpdateForcedWeather();
    }
    EXPECT_EQ(Sky.GetForcedWeatherText(), "<ForcedWeather>");
}

TEST_F(Weather, TheBlockListsAllButFairWeather) {
    const std::string text = "{Weather Patterns}\r\n6Millbend = 2\r\n37Long River = -1\r\n{/Weather Patterns}\r\n";
    Sky.SetWeather(Rgn("Gullspire"), WeatherKind::Mud);
    ASSERT_TRUE(Sky.UnSerialize(TTextLines(text)));
    EXPECT_EQ(Sky.GetWeather(Rgn("Millbend")), WeatherKind::Snow);
    EXPECT_EQ(Sky.GetWeather(Rgn("LongRiver")), WeatherKind::Fair) << "no roll has reached it";

    TBlockWriter out;
    Sky.Serialize(out);
    EXPECT_EQ(out.TakeBytes(), text);
}
