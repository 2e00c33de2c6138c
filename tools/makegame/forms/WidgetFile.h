// Writing a window's widgets in the game's own format.
#pragma once

#include "makegame/forms/Looks.h"

namespace makegame {

/// Numbers that no two windows may share.
struct TTakenNumbers {
    TUniqueNames UIDs{"UID"}, Slots{"slot"};
};

struct TWindowFile {
    std::string Name, Text;
};

/// Whether the code of the screen holds the name of a button or a command. Nobody else would act on a click.
bool IsKnownToTheScreen(std::string_view name);

TWindowFile WriteWidgetFile(const TNode& window, const TDesign& design, TGameFolder& game, TTakenNumbers& taken);

} // namespace makegame
