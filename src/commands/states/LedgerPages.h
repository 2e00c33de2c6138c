// The pages of the ledger: windows, and in the classic interface also pages of a book.
// Their functions: commands/states/UGameStates_Keys_Ledger.cpp
#pragma once

#include "foundation/UTypes.h"

/// Otherwise the ledger is a book, and has windows for what it lacks.
bool HasWindowForEachPage();
/// As a tab or a function key does. For a page that is open already: the window closes, the book shows its other list.
void OpenLedgerPage(int page);
/// False when the page has no window. The classic ledger shows it itself then.
bool ToggleLedgerWindow(int page);
/// False for a page whose window the settings leave out: it has no tab.
bool HasLedgerPage(int page);
/// For its tab.
std::string GetLedgerPageName(int page);
