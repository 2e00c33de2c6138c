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

TWindowFile WriteWidgetFile(const TNode& window, const TDesign& design, TGameFolder& game, TTakenNumbers& taken);

} // namespace makegame
