// soundgame: plays the sounds and the music into files.
#include "makegame/pictures/Painting.h"
#include "makegame/sounds/SoundTable.h"

#include <fstream>
#include <iostream>

int main(int count, char** arguments) {
    using namespace makegame;
    if (count != 4) {
        std::cerr << "Usage: soundgame SOURCES_FOLDER SOUNDS_FOLDER FOLDER_OF_THE_PLAYERS_SOURCES\n";
        return 2;
    }
    try {
        const Path sources = arguments[1], sounds = arguments[2], made = sounds / ".made";
        const std::string digest = DigestOfFolder(sources) + DigestOfFolder(arguments[3]);
        if (exists(made) && ReadBytes(made) == digest) return 0;
        create_directories(sounds);
        MakeSounds(sources, sounds);
        std::ofstream(made, std::ios::binary) << digest;
        return 0;
    } catch (const std::exception& failure) {
        std::cerr << failure.what() << "\n";
        return 1;
    }
}
