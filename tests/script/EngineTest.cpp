// How scripts are read, when events run, and what the report tells.
#include "Scripts.h"
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "host/UHost.h"
#include "script/UEventStates.h"
#include "script/UKeywords.h"

namespace {

class Scripts : public World {
protected:
    Scripts() {
        EventsFolder = Folder.GamePath("Events");
        IncludesFolder = Folder.GamePath("Includes");
    }

    /// A whole event that does nothing but run.
    static std::string Event(std::string_view head, std::string_view conditions = "") {
        return Concat("StartEvent = ", head, "\nConditions\n", conditions, "\nActions\nResetSelUnit\nEndEvent\n");
    }
    static int Runs(std::string_view event) { return GameSim->EventStates->FindByName(event)->Occurences; }
};

} // namespace

TEST_F(Scripts, TheReportTellsErrorsAndUnknownWordsButNoComments) {
    EXPECT_EQ(RunLines("# a = b\n{Group}\nNULL = 3\nscriptname = x\nGenName = x\nFoo = 1\nEndEvent"), 1);
    const Lines expected{"Error(s) found: 1",
                         "--------------START OF SCRIPT----------------",
                         "=> Unknown keyword at line 5 Foo",
                         "Line 6:  => End event command, no event was being parsed.",
                         "------------------------------",
                         "Error(s) found: 1",
                         "Warning(s) found: 0",
                         "--------------END OF SCRIPT----------------"};
    EXPECT_EQ(Engine().Report, expected);
    EXPECT_THAT(Folder.Read("Scripts/ScriptReport1.txt"), testing::HasSubstr("no event was being parsed"));
}

TEST_F(Scripts, TheFileHoldsThisRunsReportUpToItsLastError) {
    RunLines("RegInit = 1\nEndEvent");
    RunLines("RegInit = 2\nRegInit = 3\nEndEvent\nRegInit = 4\nEndEvent\nRegInit = 5");
    EXPECT_EQ(Folder.Read("Scripts/ScriptReport1.txt"),
              JoinLines({"Line 0:  RegInit 2", "Line 1:  RegInit 3",
                         "Line 2:  => End event command, no event was being parsed.", "Line 3:  RegInit 4",
                         "Line 4:  => End event command, no event was being parsed."}));
}

TEST_F(Scripts, ParametersAreCutAtBothSeparatorsAndLoseTheBlanksBesideThem) {
    const TCall call(Engine(), "", "  A;;B| 12; ;Small  Best 2 7|");
    EXPECT_THAT(call.All(), testing::ElementsAre("A", "B", "12", " ", "Small  Best 2 7"));
    EXPECT_EQ(call.Int(2), 12);
    EXPECT_EQ(call.Int(0, -1), -1);
    EXPECT_TRUE(call.Has("ALL"));
    EXPECT_THAT(call.FindOption("best").Values, testing::ElementsAre("Best", "2", "7"));
    const char* quiet =
        "SelectFaction = CDV\nStartEvent = Quiet; 1; 0; NULL; NULL; NULL; NULL\nActions\nVP = 9\nEndEvent";
    EXPECT_EQ(RunLines(quiet), 1) << "it has no region";
}

TEST_F(Scripts, AnEventRunsAsOftenAsAllowedAlsoAcrossSaving) {
    const std::string script = Event("Twice|2|0|NULL|NULL|NULL|NULL") + Event("Never|0|0|NULL|NULL|NULL|NULL") +
                               Event("False|5|0|NULL|NULL|NULL|NULL", "RegEvalNum = 1;>;0");
    for (int turn = 0; turn < 3; ++turn) {
        ASSERT_EQ(RunLines(script), 0);
        SaveAndLoad();
    }
    EXPECT_EQ(Runs("Twice"), 2);
    EXPECT_EQ(Runs("Never"), 0);
    EXPECT_EQ(Runs("False"), 0);
}

TEST_F(Scripts, AnEventWithoutEndGoesOnAfter999Runs) {
    GameSim->EventStates->Add({"Always", 999, 999});
    RunLines(Event("Always|999|0|NULL|NULL|NULL|NULL"));
    EXPECT_TRUE(Engine().ActionsRun);
    EXPECT_EQ(Runs("Always"), 999);
}

TEST_F(Scripts, AnEventLeftOpenDoesNotSwallowTheNextRun) {
    RunLines("StartEvent = Open|9|0|NULL|NULL|NULL|NULL\nActions");
    EXPECT_EQ(RunLines(Event("False|5|0|NULL|NULL|NULL|NULL", "RegEvalNum = 1;>;0")), 0);
    EXPECT_FALSE(Engine().ActionsRun);
    EXPECT_EQ(Runs("Open"), 0);
}

TEST_F(Scripts, WithoutAFactionAnEventsMessageGoesToAll) {
    const int before = Nation("ORM").Events->Count();
    RunLines(Event("Comet|1|2|A comet!|NULL|$rgnMillbend|NULL") + Event("Nowhere|1|2|Unseen|NULL|NULL|NULL"));
    EXPECT_EQ(Nation("ORM").Events->Count(), before + 1);
}

TEST_F(Scripts, RegistriesAddUp) {
    const struct {
        const char* Line;
        int Errors, Want;
    } cases[] = {{"RegSum = Registry 1 2 3", 0, 16},
                 {"RegSum = Registry 1 2 3;Best 2", 0, 14},
                 {"RegSum = Registry 1 2 3;Worst 1", 0, 2},
                 {"RegSum = Registry 1 0 2", 0, 5},
                 {"RegSum = Registry 1 5000 -3", 0, 5},
                 {"RegSum = Registry 1 4", 1, 0},
                 {"RegRem = 3", 0, -3},
                 {"RegRem = 4;Minus;2", 0, -9},
                 {"RegSumNum = 1000;1", 1, 0},
                 {"RegDeActivate = 1\nRegRem = 3", 1, 0}};
    RunLines("RegSumNum = 1;5\nRegSumNum = 2;9\nRegSumNum = 3;2");
    for (const auto& c : cases) {
        EXPECT_EQ(RunLines(Concat("RegInit = 4\n", c.Line)), c.Errors) << c.Line;
        EXPECT_EQ(Engine().Registries[4], c.Want) << c.Line;
    }
}

TEST_F(Scripts, IncludesAreTakenInAndOneThatIncludesItselfEnds) {
    Folder.Write("Includes/Add.inc", "RegSumNum = 1;5");
    RunLines("Add.inc\n//Add.inc\nAdd.inc");
    EXPECT_EQ(Engine().Registries[1], 10);

    Folder.Write("Events/Last.sct", "RegSumNum = 3;1");
    Folder.Write("Includes/Next.inc", "Last.sct");
    Lines many(100, "Empty.sct");
    many.insert(many.end(), 60, "Next.inc");
    Folder.Write("Events/Empty.sct", "");
    RunLines(Join(many, "\n"));
    EXPECT_EQ(Engine().Registries[3], 60);

    Folder.Write("Includes/Ping.inc", "Pong.sct");
    Folder.Write("Events/Pong.sct", "Ping.inc");
    Folder.Write("Includes/Self.inc", "Self.inc\nSelf.inc");
    AllowLog("");
    RunLines("Ping.inc\nSelf.inc\nRegSumNum = 2;1");
    EXPECT_EQ(Engine().Registries[2], 1);
}

TEST_F(Scripts, ABlankEndsTheNameOfAnAlias) {
    TFileParser::AddAlias("First", "1");
    TFileParser::AddAlias("Second", "2");
    RunLines("RegSumNum = 1;5\nRegSumNum = 2;9\nRegInit = 4\nRegSum = Registry $First $Second");
    EXPECT_EQ(Engine().Registries[4], 14);
}

TEST_F(Scripts, NoScriptIsReadFromOutsideItsFolder) {
    Folder.Write("Includes/Other.inc", "");
    Folder.Write("Events/Other.sct", "");
    Folder.Write("Out.inc", "RegSumNum = 1;5");
    Folder.Write("Out.sct", Event("Gift|9|0|NULL|NULL|NULL|NULL"));
    for (const char* up : {"..\\", "../", ".\\..\\"}) {
        RunLines(Concat(up, "Out.inc"));
        EXPECT_EQ(Engine().Registries[1], 0) << up;
        EXPECT_FALSE(TScriptEngine::TriggerEvent({Concat(up, "Out.sct"), "Gift", ""})) << up;
    }
}

TEST_F(Scripts, ASingleEventRunsOutOfItsFileWithItsOwnersTags) {
    Folder.Write("Events/Shared.sct", Event("Other|9|0|NULL|NULL|NULL|NULL") +
                                          Event("Gift|1|0|NULL|NULL|NULL|NULL", "RegEvalNum = 1;<;LIMIT"));
    TSubScript script{"Shared.txt", " gift ", "", {{"LIMIT", "0"}}};
    EXPECT_FALSE(TScriptEngine::TriggerEvent(script));
    script.Replacements[0].Value = "1";
    EXPECT_TRUE(TScriptEngine::TriggerEvent(script));
    EXPECT_FALSE(TScriptEngine::TriggerEvent(script)) << "it may run once";
    EXPECT_FALSE(GameSim->EventStates->FindByName("Other"));
}

TEST_F(Scripts, TheHostRunsTheScriptOfTheScenario) {
    GameSim->ScenarioName = "Campaign";
    Folder.Write("Events/Campaign.sct", Event("Spring|9|0|NULL|NULL|NULL|NULL"));
    ASSERT_TRUE(GameSim->Host->CheckEvents());
    EXPECT_EQ(Runs("Spring"), 1);
    EXPECT_TRUE(Folder.Has("Scripts/ScriptReport1.txt"));
}
