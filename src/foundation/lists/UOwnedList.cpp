// The objects that have left the game and wait to be freed.
#include "foundation/lists/UOwnedList.h"

namespace {

std::vector<std::unique_ptr<void, void (*)(void*)>>& Retired() {
    // Never destroyed: at exit the world that these objects point into is already gone.
    static auto* retired = new std::vector<std::unique_ptr<void, void (*)(void*)>>;
    return *retired;
}

} // namespace

void RetireObject(void* object, void (*destroy)(void*)) {
    Retired().emplace_back(object, destroy);
}

void ReleaseRetired() {
    // A destructor may retire further objects.
    while (!Retired().empty()) std::exchange(Retired(), {}).clear();
}
