// Precompiled for the folders from commands/ upwards: what many of their files include besides.
#include "GameHeaders.h"

#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"
#include "gui/UButtonDef.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekMainForm.h"
#include "settings/UInterfaceSettings.h"
