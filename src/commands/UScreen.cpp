// The state of the screen.
#include "commands/UScreen.h"

TScreen Screen;

void TScreen::ForgetWorld() {
    Selection = {};
    Mouse = {};
    Drag = {};
}
