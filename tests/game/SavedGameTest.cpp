// Saved games: their format, what they bring with them, and which are refused.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/files/UFiles.h"
#include "foundation/lists/USymMatrix.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "script/UEventStates.h"
#include "settings/USettings.h"
#include "support/world/World.h"

namespace {

using SavedGame = World;

Lines LinesOf(std::string_view text) {
    const auto views = SplitLines(text);
    return {views.begin(), views.end()};
}

bool Load(const Lines& lines) {
    return GameSim->UnSerialize(ViewLines(lines));
}

} // namespace

TEST_F(SavedGame, TheHeaderKeepsItsFormat) {
    rulDiplomacyMode = DiplomacyMode::AllAtWar;
    rulReadFromScen = false;
    GameSim->CurrentTurn = 5;
    GameSim->Scenario = {"$name", "$text", "$hints", "$back1", "$back2", "CDV|ORM|", "XYZ|", "a|b|c|3", "load.png", ""};
    GameSim->SupplyConsumptionMod = 80;
    GameSim->DistantBlockades.Add(40, 41);
    GameSim->CustomMinimap = {"", 50, 7, 8};
    Nation("CDV").Slots[Slot::VictoryConditions] = "Hold the river";

    Lines lines = LinesOf(SavedGameText());
    lines[HeaderLine::Prices] = lines[HeaderLine::OptionFlags] = lines[HeaderLine::MapAleas] = "(its owner's)";
    // clang-format off
    const Lines expected{
        "{Gamesim}", std::to_string(Nation("CDV").UID), "5", "48", "Test", "$name", "$text", "CDV|ORM|", "XYZ|", "0",
        "$hints", "$back1", "$back2", "Hold the river", "--", "1", strVersionLabel, "12", "1", "4711",
        "-256|-256|4352|3328", "load.png", "GlobSupplyMod|100|80", "(its owner's)", "RSV-DIPLO", "RSV-DIPLO",
        "RSV-DIPLO", "(its owner's)", "You don't really want to know what should be there...", "(its owner's)",
        "a|b|c|3", "40|41|", "<ForcedWeather>", "ScenMM|NULL|100|7|8", "0", "Placeholder1"};
    // clang-format on
    EXPECT_EQ(Lines(lines.begin(), lines.begin() + expected.size()), expected);
    EXPECT_EQ(lines[50], "Placeholder16");
    EXPECT_EQ(lines[51], "  {Faction}");
    EXPECT_EQ(lines.back(), "{/Gamesim}");
}

TEST_F(SavedGame, GetsOtherDiceWithEachLoadingOnlyWhenThatIsAskedFor) {
    for (const bool renews : {false, true}) {
        RenewSeed = renews;
        std::set<std::uint32_t> dice;
        for (const std::uint32_t before : {5, 6}) {
            GameSim->Seed = 77;
            RandSeed = before;
            SaveAndLoad();
            dice.insert(RandSeed);
            EXPECT_EQ(GameSim->Seed, renews ? 10000 + before : 77);
        }
        EXPECT_EQ(dice.size(), renews ? 2u : 1u);
    }
}

TEST_F(SavedGame, LoadingAndSavingAgainGivesTheSameText) {
    inoCustomReports = false; // each load would add its summary messages
    SettleNations();
    DeclareWar("CDV", "MRV");
    SendTo(Raise("CDV", Rgn("Millbend"), {"General", "LineBrigade", "LineBrigade", "FieldBattery"}), Rgn("Redferry"));
    Raise("STU", Rgn("HavenRoads"), {"StuFrigates"});
    GameSim->DistantBlockades.Add(Rgn("HavenRoads"), Rgn("EasternSound"));
    GameSim->EventStates->Add({"Famine", 1, 3});

    SaveAndLoad();
    const Lines first = LinesOf(SavedGameText());
    SaveAndLoad();
    EXPECT_EQ(LinesOf(SavedGameText()), first);

    EXPECT_TRUE(Nation("CDV").IsAtWarWith(Nation("MRV")));
    EXPECT_EQ(Nation("CDV").GetGroup(0)->EndSubSpace, Rgn("Redferry"));
    EXPECT_EQ(GameSim->DistantBlockades.GetValue(Rgn("HavenRoads")), Rgn("EasternSound"));
    EXPECT_EQ(GameSim->EventStates->FindByName(" FAMINE")->MaxOccurs, 3);
}

TEST_F(SavedGame, AbsurdNumbersAreBroughtIntoReach) {
    constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    DeclareWar("CDV", "MRV");
    const int ours = Nation("CDV").UID, theirs = Nation("MRV").UID;
    GameSim->Relations->SetValueByUID(lowest, ours, theirs);
    GameSim->Relations->SetValueByUID(Relationship::None, ours, Nation("STU").UID);
    Nation("CDV").GetWarObject(Nation("MRV"))->Warscore = lowest;
    Raise("CDV", Rgn("Millbend"), {"LineBrigade"}).GetUnit(0)->DaysSpent = highest;

    SaveAndLoad();
    EXPECT_EQ(Nation("CDV").GetRelationship(Nation("MRV")), Relationship::Min);
    EXPECT_EQ(Nation("CDV").GetRelationship(Nation("STU")), 0) << "no value at all";
    EXPECT_GT(Nation("CDV").GetWarObject(Nation("MRV"))->Warscore, -highest);
    EXPECT_LT(Nation("CDV").GetGroup(0)->GetUnit(0)->DaysSpent, highest);
}

TEST_F(SavedGame, AnEventStateKeepsItsFormat) {
    TBlockWriter out;
    TEventState{"Famine", 1, 3}.Serialize(out);
    EXPECT_EQ(out.Bytes(), "{EventState}\r\nName=Famine\r\nOccurences=1\r\nMaxOccurs=3\r\n{/EventState}\r\n");
}

TEST_F(SavedGame, WhatWouldBreakALineIsWrittenAsABlank) {
    TBlockWriter out;
    out.Line(std::string_view("Famine\r\nin\0winter", 17));
    EXPECT_EQ(out.Bytes(), "Famine in winter\r\n") << "a game with a zero byte is taken for damaged";
}

TEST_F(SavedGame, TheCalendarComesFromTheFile) {
    Lines lines = LinesOf(SavedGameText());
    for (const auto& [turns, days] : {std::pair{"48", 7}, {"2", 90}, {"0", 30}}) {
        lines[HeaderLine::TurnsPerYear] = turns;
        ASSERT_TRUE(Load(lines));
        EXPECT_EQ(DaysPerTurn, days) << turns;
    }
}

TEST_F(SavedGame, TheRulesTravelWithTheGameWhenTheSettingsSaySo) {
    rulSupply = -3;
    rulProductionIndexes = "0 6";
    const std::string flags = TGameSim::WriteOptionFlags();
    ASSERT_EQ(CountFields(flags), 49);
    EXPECT_EQ(GetField(flags, 3), "-3");
    EXPECT_EQ(GetField(flags, 38), "0 6");
    EXPECT_EQ(GetField(flags, 43), "999");

    const struct {
        const char* Case;
        bool FromScenario;
        std::string Line;
        int Want;
    } cases[] = {{"switched off", false, flags, 1},
                 {"too few fields", true, flags.substr(0, PosOfNth("|", flags, 39)), 1},
                 {"read", true, flags, -3}};
    for (const auto& c : cases) {
        rulSupply = 1;
        rulReadFromScen = c.FromScenario;
        TGameSim::ReadOptionFlags(c.Line);
        EXPECT_EQ(rulSupply, c.Want) << c.Case;
    }
}

TEST_F(SavedGame, WhatIsNoWholeGameIsRefusedAndLeavesTheWorld) {
    const Lines whole = LinesOf(SavedGameText());
    const struct {
        Lines Text;
        const char* Complaint;
    } cases[] = {{{}, "Too few entries"},
                 {{"{Gamesim}", "1", "{/Gamesim}"}, "Too few entries 3"},
                 {{whole.begin() + 1, whole.end()}, "Wrong start tag"},
                 {{whole.begin(), whole.end() - 40}, "Wrong end tag"}};
    for (const auto& c : cases) {
        ExpectLog(c.Complaint);
        EXPECT_FALSE(Load(c.Text));
        EXPECT_TRUE(GameSim->GameLoaded);
    }
}

TEST_F(SavedGame, TheListsReadAGameWithoutChangingTheOneInPlay) {
    GameSim->Scenario.DisplayName = "The Test";
    GameSim->Scenario.Side1 = "CDV|";
    GameSim->Scenario.Side2 = "STU|&MRV|";
    GameSim->Scenario.ImageBox = "down.png|over.png|up.png|4";
    GameSim->LastTurn = 13;
    Lines lines = LinesOf(SavedGameText());
    lines[HeaderLine::TurnsPerYear] = "24";
    const std::string path = Folder.Write("a.scn", JoinLines(lines));

    const TScenInfos infos = TGameSim::ReadScenInfos(path);
    EXPECT_EQ(infos.DisplayName, "The Test");
    EXPECT_EQ(infos.Side2, "STU|");
    EXPECT_EQ(infos.Side1Extra, "MRV|");
    EXPECT_EQ(infos.Side2Extra, "");
    EXPECT_EQ(infos.TurnsPerYear, 24);
    EXPECT_EQ(infos.Difficulty, 4);
    EXPECT_EQ(TurnsPerYear, 12);

    EXPECT_TRUE(TGameSim::IsValidGameFile(path));
    lines[HeaderLine::CurrentTurn] = "12";
    for (const std::string& campaign : {path, Folder.Write("late.scn", JoinLines(lines))}) {
        EXPECT_TRUE(TGameSim::IsLongScenario(campaign));
        EXPECT_FALSE(TGameSim::IsShortScenario(campaign));
    }
    EXPECT_FALSE(TGameSim::IsTutorialScenario(path));
    EXPECT_FALSE(TGameSim::IsAiFile(path));

    const std::string cutOff = Folder.Write("b.scn", "{Gamesim}\r\n1\r\n");
    EXPECT_EQ(TGameSim::ReadScenInfos(cutOff).DisplayName, "");
    EXPECT_FALSE(TGameSim::IsValidGameFile(cutOff));
    EXPECT_TRUE(TGameSim::IsShortScenario(cutOff));
}

TEST_F(SavedGame, OfSeveralDownloadsTheLatestSoundOneIsPlayed) {
    const Lines lines = LinesOf(SavedGameText());
    enum class Ends { Well, Damaged };
    const auto download = [&](const char* name, const char* turn, Ends ends = Ends::Well) {
        Lines copy = lines;
        copy[HeaderLine::CurrentTurn] = turn;
        std::string text = JoinLines(copy);
        if (ends == Ends::Damaged) text[text.size() - 40] = '\0';
        return Folder.Write(Concat("Saves/Narrows/", name), text);
    };
    const std::string first = download("Narrows~STU.trn", "3"), second = download("Narrows~STU (1).trn", "4");
    EXPECT_EQ(NewestTurnFile(first), second);
    download("Narrows~STU (2).trn", "5", Ends::Damaged);
    EXPECT_EQ(NewestTurnFile(first), second);

    const ScopedValue played(LastPlayedGame, Concat("STU|", second));
    EXPECT_EQ(FindLastPlayed(), second);
    ASSERT_TRUE(DeleteFile(second));
    EXPECT_EQ(FindLastPlayed(), first) << "the friend's next turn has lost the (1)";
}

TEST_F(SavedGame, TheListsOfferNoMoreTurnsOfAGameThatIsWon) {
    GameSim->LastTurn = 13;
    const auto turnsLeft = [&] { return TGameSim::ReadScenInfosFromLines(TTextLines(SavedGameText())).Length; };
    EXPECT_EQ(turnsLeft(), 13 - GameSim->CurrentTurn);
    Nation("CDV").Victory.State = VictoryState::Victory;
    EXPECT_EQ(turnsLeft(), 0);
}

TEST_F(SavedGame, TheGameEndsATurnAfterItsLastOrWithAVictory) {
    GameSim->CurrentTurn = 49;
    EXPECT_EQ(GameSim->IsGameOverTurn(), 0);
    GameSim->CurrentTurn = 50;
    EXPECT_EQ(GameSim->IsGameOverTurn(), 4);
    GameSim->CurrentTurn = 1;
    Nation("ORM").Victory.State = VictoryState::Collapse;
    EXPECT_EQ(GameSim->IsGameOverTurn(), 4);
}

TEST_F(SavedGame, EveryRefusalHasItsSentence) {
    for (int code = -1; code <= 36; ++code)
        for (const std::string& text :
             {TGameSim::GetUnitBuildCondText(code, -2, 5), TGameSim::GetStrucBuildCondText(code),
              TGameSim::GetStrucMaintainCondText(code)})
            EXPECT_TRUE(ContainsStr(text, " ") && !ContainsStr(text, "\xA4")) << code << ": " << text;
    EXPECT_THAT(TGameSim::GetUnitBuildCondText(8, -2, 5), testing::ContainsRegex("-2.*5"));
}
