// Music from a written score:
//
//     @tempo 60
//     @play A B A
//     == A
//     strings .5 ; D3+A3+F4:4 C3+G3+E4:4
//     harp .4 ; D4 F4 A4 F4 - E4:2
//
// The lines of a part begin together. A note has a name, an octave, and after ":" its beats; "-" is a rest.
#pragma once

#include "makegame/Source.h"
#include "makegame/sounds/kit/Track.h"

namespace makegame {

sound::TTrack PlayScore(const Path& file);

} // namespace makegame
