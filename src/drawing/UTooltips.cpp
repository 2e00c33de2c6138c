// The pool of hints for drawn texts.
#include "drawing/UTooltips.h"

#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UUIDs.h"
#include "platform/Clock.h"

#include <cstdlib>
#include <limits>

namespace {

constexpr int PoolSize = 256;
constexpr std::int64_t Held = std::numeric_limits<std::int64_t>::max();

TPoint HeldAt;

} // namespace

TTooltips::TTooltips() : FirstUID(MakeSystemUID()), Texts(PoolSize) {
    for (int slot = 1; slot < PoolSize; ++slot) MakeSystemUID();
}

void TTooltips::ClearTexts() {
    for (int slot = 0; slot < Used; ++slot) Texts[slot].clear();
    Used = 0;
}

int TTooltips::Add(std::string_view text) {
    if (Used == PoolSize) return NoUID;
    Texts[Used] = text;
    return FirstUID + Used++;
}

const std::string* TTooltips::FindByUID(int uid) const {
    const int slot = uid - FirstUID;
    return slot >= 0 && slot < Used ? &Texts[slot] : nullptr;
}

TTooltips& Tooltips() {
    static TTooltips pool;
    return pool;
}

void HoldToolTips() {
    RenderInfos.LastMoveTime = Held;
    HeldAt = {RenderInfos.MouseX, RenderInfos.MouseY};
}

void RestartToolTips() {
    constexpr int unsteady = 6; // pixels
    const bool isResting =
        std::abs(RenderInfos.MouseX - HeldAt.X) <= unsteady && std::abs(RenderInfos.MouseY - HeldAt.Y) <= unsteady;
    if (RenderInfos.LastMoveTime != Held || !isResting) RenderInfos.LastMoveTime = platform::Milliseconds();
}
