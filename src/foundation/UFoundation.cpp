// The order in which the foundation starts, and all the state that it keeps.
#include "foundation/UFoundation.h"

#include "foundation/UDates.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UDice.h"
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
    ForgetDataFaults();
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
