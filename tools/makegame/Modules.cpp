// The order of the generator's steps.
#include "makegame/Modules.h"

#include <algorithm>

namespace makegame {

namespace {

struct TModule {
    const char* Folder;
    void (*Add)(const Path& folder, TGameFolder& game);
};

constexpr TModule Modules[] = {
    {"lists", AddLists},       {"map", AddMap},
    {"sounds", AddSounds},     {"aliases", AddAliases}, // after all generated aliases, which these may use
    {"settings", AddSettings},                          // before the strings, as in the game: a setting cannot use them
    {"strings", AddStrings},   {"scenarios", AddScenarios},
    {"windows", AddWindows},   {"files", AddCopiedFiles},
    {"pictures", AddPictures}, // after all that asks for pictures
};

} // namespace

TGameFolder MakeDraft(const Path& data, TGameFolder game) {
    if (!is_directory(data)) throw std::runtime_error("No folder " + data.string());
    for (const TModule& module : Modules) try {
            module.Add(data / module.Folder, game);
        } catch (const TSlip& slip) {
            TNotedSlips::Add(slip);
            game.HasAllNames = false;
        }
    const auto isRead = [](const std::string& folder) {
        return folder == ClassicSources || std::ranges::count(Modules, folder, &TModule::Folder) > 0;
    };
    for (const auto& entry : std::filesystem::directory_iterator(data))
        if (const std::string name = entry.path().filename().string(); entry.is_directory() && !isRead(name))
            TNotedSlips::Add({{entry.path().string()}, "nothing reads this folder"});
    game.Finish(data);
    return game;
}

TGameFolder MakeGame(const Path& data, TGameFolder game) {
    TNotedSlips::Take();
    TGameFolder made = MakeDraft(data, std::move(game));
    if (const std::string slips = TNotedSlips::Take(); !slips.empty()) throw TSlip(slips);
    return made;
}

} // namespace makegame
