// makegame: turns the sources in data/ into a game folder.
#include "makegame/Modules.h"

#include <iostream>

namespace {

int Usage() {
    std::cerr << "Usage: makegame --data FOLDER --out FOLDER [--keep-options]\n";
    return 2;
}

} // namespace

int main(int count, char** arguments) {
    using namespace makegame;
    Path data, out;
    PlayerOptions options = PlayerOptions::Replace;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = arguments[i];
        const bool hasValue = i + 1 < count;
        if (option == "--data" && hasValue)
            data = arguments[++i];
        else if (option == "--out" && hasValue)
            out = arguments[++i];
        else if (option == "--keep-options")
            options = PlayerOptions::Keep;
        else
            return Usage();
    }
    if (data.empty() || out.empty()) return Usage();

    try {
        MakeGame(data).Write(out, options);
        return 0;
    } catch (const std::exception& failure) {
        std::cerr << failure.what() << "\n";
        return 1;
    }
}
