// What the keys do, and where they do nothing.
#include "windows/Screens.h"

#include "commands/USelection.h"
#include "foundation/UDates.h"
#include "host/UHost.h"
#include "platform/media/Window.h"

namespace Key = platform::Key;

namespace {

constexpr int Shift = 1, Alt = 2, Ctrl = 4;

bool Press(int key, int with = 0) {
    return GameStates.HandleKey(key, with);
}

} // namespace

TEST_F(Screens, OneEscClosesOneThing) {
    Open({stGUIMsgCat, stForcesList, stModelDetail});
    for (const int state : {stModelDetail, stForcesList}) {
        EXPECT_TRUE(IsOpen(state));
        EXPECT_TRUE(Press(Key::Escape));
        EXPECT_FALSE(IsOpen(state));
        EXPECT_TRUE(IsOpen(stMilitary));
    }
    Press(Key::Escape);
    EXPECT_FALSE(IsOpen(stMilitary));
    EXPECT_TRUE(IsOpen(stMainMenu));
    EXPECT_FALSE(IsOpen(stYesNoDialog));
    Press(Key::Escape);
    EXPECT_TRUE(IsOpen(stYesNoDialog));
    Press(Key::Escape);
    EXPECT_FALSE(IsOpen(stYesNoDialog));
}

TEST_F(Screens, TypingInADialogRunsNoHotKey) {
    const OpenStatesBefore = 0;
}
