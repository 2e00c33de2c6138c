// What all widgets share, and the list of them.
#include "gui/UZekDxComponents.h"

std::array<std::string, DatasetSlots> Dataset;
TZekDxComponentList Widgets;
TWidgetHooks WidgetHooks;
