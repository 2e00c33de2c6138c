// Runs the tests of a program.
#include "foundation/maths/UFixedSeed.h"
#include "support/Support.h"

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    WatchLogs();
    FixedSeed = 1; // no test passes or fails by the clock
    return RUN_ALL_TESTS();
}
