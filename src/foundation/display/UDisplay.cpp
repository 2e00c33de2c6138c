// The headless display, and which display is in use.
#include "foundation/display/UDisplay.h"

#include "foundation/texts/UText.h"
#include "platform/System.h"

#include <cstdlib>

namespace {

TDisplay Headless;
TDisplay* Current = &Headless;

} // namespace

DialogButton TDisplay::ShowDialog(const TDialog& dialog) {
    platform::PrintError(Trim(dialog.Text));
    for (const TDialog::Button& button : dialog.Buttons)
        if (button.Result == DialogButton::No) return DialogButton::No;
    return DialogButton::Ok;
}

void TDisplay::Halt() {
    std::exit(EXIT_FAILURE);
}

TDisplay& Display() {
    return *Current;
}

void SetDisplay(TDisplay* display) {
    Headless.TerminationRequested = false;
    Current = display ? display : &Headless;
}
