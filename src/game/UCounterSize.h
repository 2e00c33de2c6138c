// How large the counters of the map are.
#pragma once

#include "forces/UForceTypes.h"
#include "foundation/display/UDisplay.h"

/// The same for all forces of a kind, whatever stands on their counters.
inline TSize GetCounterSize(int forceKind) {
    return Display().ImageSize(forceKind == ForceKind::Naval ? "Fleet_Frame.png" : "Army_Frame.png").value_or(TSize{});
}
