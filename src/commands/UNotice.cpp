// A notice stays as long as it takes to read.
#include "commands/UNotice.h"

#include "commands/UScreen.h"
#include "foundation/display/UReadingTime.h"

void ShowNotice(std::string_view text) {
    SetStatusMessage(text, ReadingTime(text));
}
