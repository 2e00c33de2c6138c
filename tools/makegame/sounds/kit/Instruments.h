// What can be heard: tools, arms, crowds and horns, each by its name in the table of sounds.
#pragma once

#include "makegame/sounds/kit/Track.h"

#include <string_view>

namespace sound {

/// What a row says of one event, beside its instrument.
struct TTouch {
    double Start = 0, Level = 1;  ///< seconds; 1 is loud
    double Pitch = 1, Length = 1; ///< 1 is what is usual for the instrument
};

/// False when there is no such instrument.
bool Play(std::string_view instrument, const TTouch& touch, TTrack& track, paint::TRandom& random);

/// Instruments of the music. `pitch` is in Hertz, and the tone may ring on.
enum class Voice { Strings, Harp, Flute, Horn, Drum };
std::vector<double> PlayNote(Voice voice, double pitch, double seconds, paint::TRandom& random);

} // namespace sound
