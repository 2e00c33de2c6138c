// How long a notice stays.
#include "commands/UNotice.h"

#include "commands/UScreen.h"

void ShowNotice(std::string_view text) {
    constexpr int shortest = 2000, forEachLetter = 50; // milliseconds
    SetStatusMessage(text, shortest + forEachLetter * CountOf(text));
}
