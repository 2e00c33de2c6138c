// The order in which the foundation starts, and all the state that it keeps.
#include "foundation/UFoundation.h"

#include "foundation/UDates.h"
#include "foundation/UDice.h"
#include "foundation/UDisplay.h"
#include "foundation/UFileParser.h"
#include "foundation/UFontHandler.h"
#include "foundation/UProfiler.h"
#include "foundation/UUIDs.h"
#include "platform/Clock.h"

void StartFoundation() {
    ProfilerInit();
    InitLogs();
    TFileParser::Init();
}

void ResetFoundation() {
    ReleaseRetired();
    ResetLogs();
    TFileParser::Done();
    Fonts.Clear();
    SetDisplay(nullptr);
    SetTurnsPerYear(12);
    platform::FixClock(std::nullopt);

    ResetGameUID();
    GameUIDFrozen = false;
    SystemUIDCounter = FirstSystemUID;

    RandSeed = 0;
    LcgSeed = 0;
    PreRolledDice.clear();
    PreRolledIndex = -1;
    SetLoadedDice(nullptr);
}
