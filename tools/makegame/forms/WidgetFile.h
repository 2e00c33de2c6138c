// Writing a window's widgets in the game's own format.
#pragma once

#include "makegame/forms/Looks.h"

namespace makegame {

/// Numbers that no two windows may share.
struct TTakenNumbers {
    TUniqueNames UIDs{"UID"}, Slots{"slot"};
};

struct TWidgetFile {
    std::string Name, Text;
};

TWidgetFile WriteWidgetFile(const TNode& window, const TDesign& design, TGameFolder& game, TTakenNumbers& taken);

} // namespace makegame
