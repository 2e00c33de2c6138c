// Filling the bars above the map anew.
#include "commands/UBars.h"

#include "foundation/display/UDisplay.h"

void ShowWhatIsLeft() {
    for (std::string_view bar : {"TGUITopLeft", "TGUITopBarUpg"}) Display().RefreshWindow(bar);
}
