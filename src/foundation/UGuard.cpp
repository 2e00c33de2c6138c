// What guards throw and report.
#include "foundation/UGuard.h"

void ThrowMissing(const char* what) {
    throw TFault(std::string("Missing: ") + what);
}

void TGuard::Report(const std::exception& failure) const {
    LogMsg({Operation, Text, failure.what()}, Level, Channel);
}
