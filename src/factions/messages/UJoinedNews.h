// Lines that say the same of several forces at one place, and are one line.
#pragma once

#include <string>
#include <string_view>

class TGameEvent;
class TGameEvents;

/// At the end of a turn, since until then each force is looked up by its own line.
void JoinNewsOfForces(TGameEvents& news);

/// A text of a message, which may name several forces. Of many the first are named, and the others counted.
std::string NameForces(std::string_view text);
/// All forces of whom the line counts some; else empty.
std::string ListCountedForces(const TGameEvent& message);
