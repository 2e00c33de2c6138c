// The body of operations that are declared and not built yet (tools/placeholders).
#include "foundation/UGuard.h"

extern "C" [[noreturn]] void ThrowNotBuilt(const char* operation);

extern "C" void ThrowNotBuilt(const char* operation) {
    throw TFault(std::string("Not built: ") + operation);
}
