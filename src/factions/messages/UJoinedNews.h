// Lines that say the same of several forces at one place, and are one line.
#pragma once

#include "foundation/UTypes.h"

class TGameEvent;
class TGameEvents;

/// At the end of a turn, since until then each force is looked up by its own line.
void JoinNewsOfForces(TGameEvents& news);

/// "Cutwater, Redferry and Gatehorn"
std::string NameAll(Lines names);
/// A text of a message, which may hold the names of several forces.
std::string ReadForces(std::string_view text);
/// All forces of whom the line counts some; else empty.
std::string ListCountedForces(const TGameEvent& message);
