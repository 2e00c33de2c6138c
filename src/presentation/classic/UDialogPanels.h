// What the two small dialogs share when the classic panels draw them.
#pragma once

#include "commands/UPanelSlots.h"

class TFrontEndDef;
class TListThings;
class TThing;

/// The mark that confirms, with its hint: presentation/classic/UYesNoDialog.cpp
void AddValidateButton(TListThings& list, TThing& panel, const TFrontEndDef& def, PanelSlot slot);
