// Choosing the next piece of music.
#include "commands/program/UMusic.h"

#include "commands/UScreen.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFaction.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "settings/UInterfaceSettings.h"

namespace {

int PickTrack() {
    const TFaction* player = GameSim->PlayerFaction;
    if (inoFactionMusics == 1 && player) return Media->RandomMusic(player->GetTag(), false, false);
    return Media->GetMusicCount() > 0 ? ShowDice(Media->GetMusicCount()) - 1 : -1;
}

} // namespace

void StartMusic() {
    const int track = Media ? PickTrack() : -1;
    if (track < 0) return;
    Media->PlayMusic(track, inoMusicVolume);
    // A notice stays until it has been read.
    if (inoShowMusicNameWhenPlayed && Media->IsMusicPlaying() && Screen.Status.IsFree())
        SetStatusMessage(FormatLocal(strNowPlayingMusic, {Media->GetMusicName(track)}), 3000);
}
