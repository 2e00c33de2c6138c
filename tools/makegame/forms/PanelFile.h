// Writing a panel of the classic interface in the game's own format.
#pragma once

#include "makegame/forms/WidgetFile.h"

namespace makegame {

TWindowFile WritePanelFile(const TNode& panel, const TDesign& design, TGameFolder& game);

} // namespace makegame
