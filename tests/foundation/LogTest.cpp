// The log files, and what errors lead to.
#include "foundation/Fixture.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UDataFile.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "platform/Clock.h"
#include "platform/FileSystem.h"

using testing::HasSubstr;

class Log : public FoundationTest {
protected:
    Log() {
        AllowLog("");
        platform::FixClock(14 * 3600 + 5 * 60 + 9);
        Temp.Write("Logs/AI/old.txt", "");
        SetGameFolder(Temp.GamePath("game"), Temp.GamePath());
        StartFoundation();
        MoveLogsToLogsFolder();
    }

    std::string Main() const { return Temp.Read("Logs/!Main log.txt"); }
};

TEST_F(Log, LinesKeepTheirFormat) {
    EXPECT_FALSE(Temp.Has("Logs/AI/old.txt"));
    LogMsg({"TFileParser.PreLoad", "File not found: ", 3, 2.5}, Error, HostLog);
    EXPECT_EQ(Temp.Read("Logs/!HostLog.txt"),
              "14:05:09  [Error    ]  TFileParser.PreLoad" + std::string(18, ' ') + " File not found:  3 2.5\r\n");

    ProfilerStart(7);
    platform::Sleep(2);
    EXPECT_EQ(ProfilerStop(7, "Load"), 2000);
    LogMsg({std::string(60, 'x'), 1});
    EXPECT_EQ(Main(), "14:05:09  Load 2000.0 \xB5s\r\n14:05:09  (Reporting)  " + std::string(37, 'x') + " 1\r\n");
}

TEST_F(Log, ReportsWaitForTheirBatch) {
    LogBatch = 3;
    const auto linesAfter = [&](LogLevel level) {
        LogMsg({"line"}, level);
        return CountChar(Main(), '\n');
    };
    EXPECT_THAT((std::vector{linesAfter(Reporting), linesAfter(Reporting), linesAfter(Reporting), linesAfter(Reporting),
                             linesAfter(Warning), linesAfter(Reporting)}),
                testing::ElementsAre(0, 0, 3, 3, 5, 5));
    CloseLogs();
    EXPECT_THAT(Main(), HasSubstr("--- End of Log --- "));
    EXPECT_FALSE(Temp.Has("Logs/!AILog.txt"));
}

TEST_F(Log, WithoutFullDebugACriticalLineEndsTheProgram) {
    ApplyFullDebugToLogs(false);
    LogMsg({"error"}, Error);
    EXPECT_TRUE(Screen.Dialogs.empty());
    NoteNothingIn("Units");
    const OnExit forget(ForgetDataFaults);
    LogMsg({"critical"}, Critical, BattleLog);
    EXPECT_THAT(Screen.Dialogs.at(0).Text,
                testing::AllOf(HasSubstr("Units is missing."), HasSubstr("/Logs/!BattleLog.txt")));
    EXPECT_TRUE(Screen.TerminationRequested);
}

TEST_F(Log, WithFullDebugASecondErrorAsks) {
    ApplyFullDebugToLogs(true);
    Screen.Answer = DialogButton::Yes;
    LogMsg({"starts the period"});
    LogMsg({"first", 1}, Critical);
    EXPECT_EQ(Screen.Dialogs.at(0).Text, " first 1");
    EXPECT_FALSE(Screen.Halted);
    LogMsg({"second"}, Critical);
    EXPECT_THAT(Screen.Dialogs.at(2).Text, HasSubstr("FULLDEBUG:"));
    EXPECT_TRUE(Screen.Halted);
}

TEST_F(Log, ABurstOfErrorsAsksWhetherToStop) {
    ApplyFullDebugToLogs(false);
    const auto errorsUntilAsked = [&] {
        int errors = 0;
        for (Screen.Dialogs.clear(); Screen.Dialogs.empty() && errors < 10; ++errors) LogMsg({"error"}, Error);
        return errors;
    };
    EXPECT_EQ(errorsUntilAsked(), 5);
    EXPECT_EQ(errorsUntilAsked(), 4);
    EXPECT_FALSE(Screen.TerminationRequested);
    platform::Sleep(10'001);
    Screen.Answer = DialogButton::Yes;
    EXPECT_EQ(errorsUntilAsked(), 5);
    EXPECT_TRUE(Screen.TerminationRequested);
}

TEST_F(Log, ABurstOfErrorsIsAskedAboutWithTheFirstAndItsFile) {
    ApplyFullDebugToLogs(false);
    const DataFile file(Temp.Write("game/GameData/Models/1.mdl", "Hits = many"));
    for (const char* error :
         {"Hits are no number", "Nobody is there", "Nobody shoots", "Nobody falls", "Nobody is sorry"})
        LogMsg({error}, Error);
    ASSERT_EQ(Screen.Dialogs.size(), 1u);
    EXPECT_THAT(Screen.Dialogs[0].Text, HasSubstr("GameData/Models/1.mdl: Hits are no number"));
}

TEST_F(Log, HeadlessNobodyIsWaitedFor) {
    SetDisplay(nullptr);
    testing::internal::CaptureStderr();
    for (int count = 0; count < 6; ++count) LogMsg({"Host", "broken"}, Critical);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("Host broken"));
    EXPECT_FALSE(Display().TerminationRequested);
}

TEST_F(Log, TheGameGoesOnWithoutItsLogsUntilThereIsRoomAgain) {
    {
        const platform::FullDisk full;
        for (int count = 0; count < 3; ++count) LogMsg({"lost"});
    }
    EXPECT_EQ(Screen.Dialogs.size(), 1u);
    EXPECT_FALSE(Screen.Halted || Screen.TerminationRequested);
    LogMsg({"kept"});
    EXPECT_THAT(*ReadFileBytes(LogFilePath(MainLog)), HasSubstr("kept"));
}
