// The sounds and the music of data/sounds/.
#pragma once

#include "makegame/Source.h"

namespace makegame {

struct TSoundRow {
    std::string Name, Recipe;
    double Loudness = 1; ///< a share of the loudest
    TPlace Place;
};

/// The row's place in the table is the number of the sound.
std::vector<TSoundRow> ReadSoundTable(const Path& folder);

/// Plays all rows and scores into files of that folder, with the lists by which the game finds them.
void MakeSounds(const Path& sources, const Path& folder);

} // namespace makegame
