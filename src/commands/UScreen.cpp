// The state of the screen.
#include "commands/UScreen.h"

#include "host/UHost.h"

TScreen Screen;

void TScreen::ForgetWorld() {
    Selection = {};
    RegionPick = {};
    Mouse = {};
    Drag = {};
    Messages = {};
}

bool IsHosting() {
    return GameSim && GameSim->Host && GameSim->Host->Hosting;
}
