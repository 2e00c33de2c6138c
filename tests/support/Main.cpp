// Runs the tests of a program.
#include "support/Support.h"

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    WatchLogs();
    return RUN_ALL_TESTS();
}
