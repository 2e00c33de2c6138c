// paintgame: paints the pictures that makegame has listed.
#include "makegame/GameFolder.h"
#include "makegame/map/MapPictures.h"
#include "makegame/pictures/OwnImages.h"
#include "makegame/pictures/Painting.h"
#include "platform/FileSystem.h"
#include "platform/System.h"

#include <chrono>
#include <iostream>
#include <thread>

int main(int count, char** arguments) {
    using namespace makegame;
    if (count != 5) {
        std::cerr << "Usage: paintgame DATA_FOLDER GAME_FOLDER GRAPHICS_FOLDER FOLDER_OF_THE_PAINTERS_SOURCES\n";
        return 2;
    }
    const Path data = arguments[1], game = arguments[2], graphics = arguments[3], painters = arguments[4];
    platform::UseLargePages();
    try {
        create_directories(graphics);
        // Several builds share the folder of the pictures.
        const std::string locked = platform::GamePath(absolute(graphics).string());
        auto lock = std::make_unique<platform::FolderLock>(locked);
        while (lock->IsHeldByAnother()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            lock = std::make_unique<platform::FolderLock>(locked);
        }
        TakeImagesFrom(data / "pictures");
        const TPictureList list = TPictureList::Read(game / PictureListName, data);
        PaintPictures(list, graphics, DigestOfFolder(painters / "pictures"));
        PaintMap(ReadMapPlan(data / "map"), list.Nations, graphics,
                 DigestOfFolder(painters / "map") + DigestOfFolder(painters / "pictures/kit"));
        return 0;
    } catch (const std::exception& failure) {
        std::cerr << failure.what() << "\n";
        return 1;
    }
}
