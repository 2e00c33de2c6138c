// A notice stays as long as it takes to read. The bars are filled anew.
#include "commands/UNotice.h"

#include "commands/UScreen.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UReadingTime.h"

void ShowNotice(std::string_view text) {
    SetStatusMessage(text, ReadingTime(text));
}

void ShowWhatIsLeft() {
    for (std::string_view bar : {"TGUITopLeft", "TGUITopBarUpg"}) Display().RefreshWindow(bar);
}
