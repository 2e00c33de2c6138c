// makegame: turns the sources in data/ into a game folder.
#include "makegame/Modules.h"
#include "makegame/ScaleWorld.h"

#include <cstdlib>
#include <iostream>

namespace {

int Usage() {
    std::cerr << "Usage: makegame --data FOLDER --out FOLDER [--classic] [--keep-options] [--draft FOLDER]\n"
                 "       makegame --data FOLDER --out FOLDER --regions N [--nations N] [--groups N] [--seed N]\n";
    return 2;
}

int* SizeNamed(std::string_view option, makegame::TWorldSize& size) {
    if (option == "--regions") return &size.Regions;
    if (option == "--nations") return &size.Nations;
    if (option == "--groups") return &size.Groups;
    return option == "--seed" ? &size.Seed : nullptr;
}

} // namespace

int main(int count, char** arguments) {
    using namespace makegame;
    Path data, out, draft;
    TWorldSize size{.Regions = 0};
    PlayerOptions options = PlayerOptions::Replace;
    Interface playedWith = Interface::Windows;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = arguments[i];
        const bool hasValue = i + 1 < count;
        if (option == "--data" && hasValue)
            data = arguments[++i];
        else if (option == "--out" && hasValue)
            out = arguments[++i];
        else if (int* number = SizeNamed(option, size); number && hasValue && std::atoi(arguments[i + 1]) > 0)
            *number = std::atoi(arguments[++i]);
        else if (option == "--draft" && hasValue)
            draft = arguments[++i];
        else if (option == "--keep-options")
            options = PlayerOptions::Keep;
        else if (option == "--classic")
            playedWith = Interface::Classic;
        else
            return Usage();
    }
    if (data.empty() || out.empty()) return Usage();

    try {
        const TGameFolder game =
            size.Regions > 0 ? MakeScaleWorld(data, out / "Sources", size) : MakeDraft(data, TGameFolder(playedWith));
        CheckSavedNumbers(out, game);
        std::cerr << TakeQuestions();
        if (const std::string slips = TNotedSlips::Take(); !slips.empty()) {
            std::cerr << slips << "\n";
            // What is wrong is left out of the draft, in which the other tools find the rest.
            if (!draft.empty() && game.HasAllNames) {
                game.Write(draft, PlayerOptions::Replace);
                WriteBytes(draft / ToldSlipsName, slips);
            }
            return 1;
        }
        game.Write(out, options);
        return 0;
    } catch (const std::exception& failure) {
        std::cerr << failure.what() << "\n";
        return 1;
    }
}
