// Running a few lines of script on the tests' world.
#pragma once

#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UScriptEngine.h"
#include "support/world/World.h"

inline TScriptEngine& Engine() {
    return *GameSim->Script;
}

inline std::string ReportText() {
    return JoinLines(Engine().Report);
}

/// Lines end with "\n". Gives the number of errors; the line that logs them is allowed.
inline int RunLines(std::string_view text) {
    AllowLog("Errors found in script");
    const auto lines = SplitLines(text);
    Engine().SetScript({lines.begin(), lines.end()});
    return Engine().Parse("");
}

/// As the actions of one event, with the nation selected.
inline int RunActions(std::string_view actions, std::string_view tag = "CDV") {
    return RunLines(Concat("SelectFaction = ", tag, "\nStartEvent = Test|99999|0|NULL|NULL|NULL|NULL\nActions\n",
                           actions, "\nEndEvent"));
}

/// Whether an event with these conditions enters its actions. An error in them fails the test.
inline bool Holds(std::string_view conditions, std::string_view tag = "CDV") {
    const int errors = RunLines(Concat("SelectFaction = ", tag, "\nStartEvent = Test|99999|0|NULL|NULL|NULL|NULL\n",
                                       "Conditions\n", conditions, "\nActions\nEndEvent"));
    EXPECT_EQ(errors, 0) << ReportText();
    return Engine().ActionsRun;
}
