// The names of the sounds, as the game and its data know them.
#include "makegame/Modules.h"
#include "makegame/sounds/SoundTable.h"

namespace makegame {

void AddSounds(const Path& folder, TGameFolder& game) {
    int number = 0;
    for (const TSoundRow& row : ReadSoundTable(folder)) game.AddAlias("snd" + row.Name, number++, row.Place);
}

} // namespace makegame
