// Writing a panel of the classic interface in the game's own format.
#pragma once

#include "makegame/forms/WidgetFile.h"

namespace makegame {

/// `pictureEnd` is added to the panel's name for that of its background.
TWindowFile WritePanelFile(const TNode& panel, const TDesign& design, TGameFolder& game, const std::string& pictureEnd);

} // namespace makegame
