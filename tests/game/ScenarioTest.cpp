// Scripts make scenarios, and the sample's run as they tell.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/URulerDef.h"
#include "script/UEventStates.h"
#include "script/UScriptEngine.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"

namespace {

class Generation : public World {
protected:
    Generation() {
        GameSim->ClearForNextScenario();
        EditorMode = true;
        ScriptsFolder = Folder.GamePath("Own");
        ScriptIniFile = JoinPath(ScriptsFolder, "Script.ini");
        ScriptBatchFile = JoinPath(ScriptsFolder, "scriptbatch.ini");
        ScensFolder = Folder.GamePath("Scens");
        CreateFolders(ScensFolder);
    }

    void WriteScript(std::string_view file, std::string_view name, std::string_view more = "") const {
        Folder.Write(Concat("Own/", file),
                     Concat("StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\nActions\nTurnsPerYear = 12\n"
                            "ScenStart = 1001/03/01\nScenEnd = 1001/07/01\nScenName = ",
                            name, ".scn\nCreateFaction = NON\nSelectFaction = NON\nSetFacPassive = 1\n",
                            "CreateFaction = CDV\n", more, "\nEndEvent\n"));
    }
};

class Scenario : public World {
protected:
    static int Occurrences(std::string_view event) {
        const TEventState* state = GameSim->EventStates->FindByName(event);
        return state ? state->Occurences : 0;
    }

    static bool IsLedTo(std::string_view region, std::string_view reader) {
        const auto& messages = *Nation(reader).Events;
        return std::any_of(messages.begin(), messages.end(), [&](const TGameEvent* message) {
            return message->SubType == MessageType::Script && message->RegionUID == Rgn(region);
        });
    }

    static bool ScriptRanClean() {
        const Lines& report = GameSim->Script->Report;
        return std::none_of(report.begin(), report.end(), [](const auto& line) { return ContainsStr(line, "=>"); });
    }
};

} // namespace

TEST_F(Generation, ASingleScriptIsRunOnceAndNotSaved) {
    WriteScript("Script.ini", "One");
    EXPECT_TRUE(GameSim->CheckScript());
    EXPECT_EQ(GameSim->PlayerFaction, &Nation("CDV"));
    EXPECT_EQ(GameSim->CurrentTurn, 3);
    EXPECT_TRUE(GameSim->GameInProgress) << "its maker comes back to it from the menu";
    EXPECT_FALSE(Folder.Has("Scens/One.scn"));
    EXPECT_FALSE(GameSim->CheckScript());
}

TEST_F(Generation, ABatchSavesEveryScenarioThatHasNoErrors) {
    ExpectLog("Errors found in script");
    WriteScript("a.ini", "First",
                "IsTutorial = 1\nMapBounds = 10;20;300;400\nSetSupplyMod = 50;60\nChgGameRules = Morale;7");
    WriteScript("b.INI", "Skipped");
    WriteScript("c.ini", "Faulty", "CreateFaction = XYZ");
    WriteScript("d.ini", "Last");
    Folder.Write("Own/scriptbatch.ini", "a.ini\nb.INI\nmissing.ini\nc.ini\nd.ini\n");

    EXPECT_TRUE(GameSim->CheckScript());
    EXPECT_EQ(FindFiles(JoinPath(ScensFolder, "*"), Recurse::No).size(), 2);
    EXPECT_TRUE(Folder.Has("Scens/First.scn"));
    EXPECT_TRUE(Folder.Has("Scens/Last.scn"));
    EXPECT_FALSE(GameSim->IsTutorial);
    EXPECT_TRUE(GameSim->DefaultMapBounds);
    EXPECT_EQ(GameSim->SupplyProductionMod, 100);
    EXPECT_NE(rulNationalMorale, 7);
    EXPECT_EQ(GameSim->Factions->Count(), 2);
}

TEST_F(Scenario, BothAreOfTheirKindAndSurviveSavingAndLoading) {
    inoCustomReports = false; // each load would add its summary messages
    EXPECT_TRUE(TGameSim::IsTutorialScenario(JoinPath(ScensFolder, "Lesson1.scn")));
    EXPECT_TRUE(TGameSim::IsLongScenario(JoinPath(ScensFolder, "Narrows.scn")));
    for (const char* name : {"Lesson1", "Narrows"}) {
        StartScenario(name);
        SaveAndLoad();
        const std::string first = SavedGameText();
        SaveAndLoad();
        EXPECT_TRUE(SavedGameText() == first) << name;
        // The events that carry them out are those of the campaign.
        EXPECT_EQ(Nation("CDV").ListActorPoolIndexes(Id("actPolicy")).empty(), name == std::string_view("Lesson1"));
    }
}

TEST_F(Scenario, WithoutTreatiesTheCampaignNeedsNoRulers) {
    rulDiplomacyMode = DiplomacyMode::ByRelationship;
    RulerDefs.Load();
    ASSERT_TRUE(RulerDefs.IsEmpty());
    AllowLog("");
    StartScenario("Narrows");
    EXPECT_GT(GameSim->Factions->Count(), 2);
}

TEST_F(Scenario, TheCampaignsEventsComeInTheirTurns) {
    StartScenario("Narrows");
    // The turns that open with the event. The player decides on his own wars.
    std::map<std::string, std::vector<int>> expected{
        {"evt_FerryIncident", {3}},   {"evt_GatehornTolls", {4}},    {"evt_TollsRefused", {5}},
        {"evt_GatehornCrisis", {17}}, {"evt_HerringFair", {10, 22}}, {"evt_ShoreRising", {}},
        {"evt_Blight", {21}},         {"evt_WarOfTheFerry", {}},     {"evt_LevyOfCaldrevin", {13}}};
    std::vector<int>& rising = expected["evt_ShoreRising"];
    std::map<std::string, std::vector<int>> fired;
    while (GameSim->CurrentTurn < 24) {
        ASSERT_TRUE(HostTurn());
        ASSERT_TRUE(ScriptRanClean()) << testing::PrintToString(GameSim->Script->Report);
        for (const auto& [event, turns] : expected) fired[event].resize(Occurrences(event), GameSim->CurrentTurn);
        // In some campaigns the rebels hold the shore by then.
        if (rising.empty() && GameSim->CurrentTurn >= 20 &&
            GameSim->Regions->GetOwner(Rgn("Thornshore")) == &Nation("MRV"))
            rising = {GameSim->CurrentTurn};
        if (GameSim->CurrentTurn == 17) EXPECT_TRUE(IsLedTo("Gatehorn", "MRV")) << "the crisis is news to everybody";
    }
    EXPECT_EQ(fired, expected);
}

TEST_F(Scenario, AChoiceReachesTheHostThroughTheOrders) {
    StartScenario("Narrows");
    while (Occurrences("evt_GatehornTolls") == 0) ASSERT_TRUE(HostTurn());
    TComplexActor pay;
    pay.SubType = "GatehornTolls";
    pay.Count = 1;
    Nation("CDV").ChangeComplexActorBuilt(Actor::MultipleChoice, pay);

    ASSERT_TRUE(HostTurn());
    EXPECT_EQ(Occurrences("evt_TollsPaid"), 1);
    EXPECT_EQ(Occurrences("evt_TollsRefused"), 0);
}

TEST_F(Scenario, TheTutorialHasALessonForEachTurnUntilRedferryFalls) {
    StartScenario("Lesson1");
    while (!GameSim->IsGameOverTurn()) {
        const auto& messages = *Nation("CDV").Events;
        const auto lessons = std::count_if(messages.begin(), messages.end(), [](const TGameEvent* message) {
            return message->SubType == MessageType::PopUpText;
        });
        if (GameSim->CurrentTurn == GameSim->StartTurn)
            EXPECT_EQ(lessons, 3);
        else
            EXPECT_THAT(lessons, testing::AllOf(testing::Ge(1), testing::Le(2)));

        // The player does as he is told: over the river together, then at the walls.
        const bool gathered = Occurrences("evt_LessonCrossing") > 0;
        for (TGroup* force : Nation("CDV").Groups) {
            if (force->StartSubSpace == Rgn("Crownharbour")) continue;
            force->SetPosture(Posture::Offensive);
            if (force->StartSubSpace == Rgn("Redferry"))
                force->SetSpecOrder(SpecialOrder::Assault, true);
            else
                SendTo(*force, Rgn(gathered ? "Redferry" : "Lockspan"));
        }
        ASSERT_TRUE(HostTurn());
        ASSERT_TRUE(ScriptRanClean());
    }
    EXPECT_EQ(Occurrences("evt_LessonWon"), 1);
    EXPECT_EQ(Nation("CDV").Victory.State, VictoryState::Victory);
}

TEST_F(Scenario, TheDeskHasALessonForEachMonthAndPleasesTheKing) {
    StartScenario("Lesson2");
    for (const char* lesson : {"Raising troops", "Building", "Making a friend", "Speeding up a study"}) {
        const auto& messages = *Nation("CDV").Events;
        EXPECT_TRUE(std::ranges::any_of(messages, [&](const TGameEvent* message) {
            return message->SubType == MessageType::PopUpText && message->GetDisplayText() == lesson;
        })) << lesson;
        // He is told of what has not been done, and builds his farm in time.
        if (GameSim->CurrentTurn == GameSim->StartTurn + 1)
            Nation("CDV").BuildStructure(Id("stcGrainFarm"), Rgn("Grainheart"), GenName, BuildEffects::Run,
                                         CheckFirst::No, 0, 1);
        ASSERT_TRUE(HostTurn());
        ASSERT_TRUE(ScriptRanClean());
    }
    for (const char* toldOnce : {"evt_LessonBuildAnyway", "evt_LessonTreaty", "evt_LessonStudyAnyway"})
        EXPECT_EQ(Occurrences(toldOnce), 1) << toldOnce;
    for (const char* notTold : {"evt_LessonBuild", "evt_LessonTreatyAnyway", "evt_LessonStudy"})
        EXPECT_EQ(Occurrences(notTold), 0) << notTold;
    EXPECT_TRUE(GameSim->IsGameOverTurn());
    EXPECT_EQ(Nation("CDV").Victory.State, VictoryState::AheadOnPoints);
}
