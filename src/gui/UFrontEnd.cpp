// The panels, and what is asked of them.
#include "gui/UFrontEnd.h"

TFrontEnd FrontEnds;
TListButtons Buttons;
