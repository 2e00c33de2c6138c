// Tables on paper: sortable heads, rows and a scroll bar.
#pragma once

#include "makegame/forms/Nodes.h"

namespace makegame {

/// The plain boxes and widgets that a "table" line with its "col" lines stands for.
TNode ExpandTable(const TNode& table);

} // namespace makegame
