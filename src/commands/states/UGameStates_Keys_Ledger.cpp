// The function keys and the pages of the ledger that they open.
#include "commands/USelection.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/states/KeyRules.h"
#include "commands/states/LedgerPages.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/UDisplay.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int FunctionKeys = 11;

/// F1 to F11, then the same with Shift; -1 for another key.
int GetFunctionKeyIndex(TKey pressed) {
    const int index = pressed.Code - Key::F1;
    if (index < 0 || index >= FunctionKeys) return -1;
    if (pressed.With == WithShift) return index + FunctionKeys;
    return pressed.With == Alone ? index : -1;
}

struct TLedgerWindow {
    const int& Code;
    TGameState State;
};

const TLedgerWindow LedgerWindows[] = {
    {ledGovernment, stNationalSum},
    {ledMilitaryProd, stMilitaryProd},
    {ledIndusCom, stMinistryIndus},
    {ledResearch, stResearchWin},
    {ledpopulation, stPopulation},
    {ledWarmap, stWarmap},
    {ledWMReqs, stWMReqs},
    {ledColonial, stWMCols},
    {ledCommerce, stWMCommerce},
    {ledObjectives, stObjectives},
    {ledStructuresInfo, stStructuresInfoWin},
    {ledGUIRegionsList, stGUIRegionsList},
    {ledBackground, stBackground},
    {ledHistory, stHistory},
    {ledGUIDiplomacy, stGUIDiplomacy},
    {ledCrisisPlan, stCrisisPlan},
    {ledCrisisReport, stCrisisReport},
};

/// The classic ledger has these, and calls some of them otherwise.
struct TBookPage {
    const int& Code;
    std::string_view Name = {};
};

const TBookPage BookPages[] = {
    {ledForcesList},
    {ledObjectives},
    {ledReplacements, "strLedgerTabReplacements"},
    {ledMilOptions, "strLedgerTabDrafts"},
    {ledVarOptions, "strLedgerTabPolitics"},
    {ledBackground, "strLedgerTabBackground"},
};

const TBookPage* FindBookPage(int page) {
    const auto found = std::ranges::find_if(BookPages, [&](const TBookPage& row) { return row.Code == page; });
    return found == std::end(BookPages) ? nullptr : found;
}

const int* const GameOptionCodes[] = {&ledGameOpt1, &ledGameOpt2, &ledGameOpt3, &ledGameOpt4,
                                      &ledGameOpt5, &ledGameOpt6, &ledGameOpt7, &ledGameOpt8};
const int* const GameOptionValues[] = {&ledGameOptVal1, &ledGameOptVal2, &ledGameOptVal3, &ledGameOptVal4,
                                       &ledGameOptVal5, &ledGameOptVal6, &ledGameOptVal7, &ledGameOptVal8};

/// The page of forces lists the groups; pressed again, the units. Each list keeps its place.
void ShowForces(bool again) {
    TPanelPages& pages = Screen.Pages;
    if (again && pages.GroupsListed)
        pages.GroupsListed = false;
    else if (inoHasZEKComponents != 0 || !GameSim->IsTutorial)
        pages.GroupsListed = true;
    if (TFrontEndDef* ledger = FrontEnds.GetFED("LEDGER", false))
        ledger->SetScrollPos(pages.GroupsListed ? pages.GroupsScroll : pages.UnitsScroll);
}

/// Of the classic ledger, which has all pages in one panel.
void ShowLedgerPage(int page) {
    TPanelPages& pages = Screen.Pages;
    const bool again = !GameStates.UncoverPages() && IsOpen(stLedger) && pages.Ledger == page;
    GameStates.Show(stLedger, true);
    if (page == ledForcesList) ShowForces(again);
    if (inoHasZEKComponents == 0 && again && page == ledMilOptions) ++pages.MilitaryOptions;
    if (inoHasZEKComponents == 0 && again && page == ledVarOptions) ++pages.VariousOptions;
    ChangeLedgerPage(page);
    Display().PlaySound("$sndTab");
}

} // namespace

bool HasWindowForEachPage() {
    constexpr int withWindows = 2;
    return inoHasZEKComponents == withWindows;
}

bool HandleLedgerKey(TKey pressed) {
    const int index = GetFunctionKeyIndex(pressed);
    if (index == -1 || ledBookmarkNb < 1) return false;
    const int page = HasWindowForEachPage() ? index : std::min(index, ledBookmarkNb - 1);
    if (!HasLedgerPage(page)) return true;
    UnSelectGameElt();
    OpenLedgerPage(page);
    return true;
}

void OpenLedgerPage(int page) {
    if (HasWindowForEachPage())
        GameStates.ToggleLedgerPage(page);
    else if (!ToggleLedgerWindow(page))
        ShowLedgerPage(page);
}

bool ToggleLedgerWindow(int page) {
    const auto hasWindow = [&](const TLedgerWindow& row) { return row.Code == page && Windows.Find(row.State); };
    if (!std::ranges::any_of(LedgerWindows, hasWindow)) return false;
    GameStates.ToggleLedgerPage(page);
    return true;
}

bool HasLedgerPage(int page) {
    if (page >= ledBookmarkNb) return false;
    if (page == ledForcesList || (!HasWindowForEachPage() && FindBookPage(page))) return true;
    const auto* window =
        std::ranges::find_if(LedgerWindows, [&](const TLedgerWindow& row) { return row.Code == page; });
    const auto hasWindow = [&](const TWindowRow& row) { return row.State == window->State && row.IsWanted(); };
    return window == std::end(LedgerWindows) || std::ranges::any_of(Windows.GetRows(), hasWindow);
}

std::string GetLedgerPageName(int page) {
    const TBookPage* own = HasWindowForEachPage() ? nullptr : FindBookPage(page);
    return GetLocalString(own && !own->Name.empty() ? std::string(own->Name) : Concat("$strGUI_Ledger", page + 1));
}

void TGameStatesHandler::ToggleLedgerPage(int code) {
    Show(stMultiChEvt, false); // the question belongs to the page that asked it
    const bool wasCovered = UncoverPages();
    const auto toggle = [&](int state) { Show(state, wasCovered || !IsInState(state)); };
    if (code == ledForcesList)
        return toggle(inoUseNewWindowsCW && ForcesListStyle == 0 ? stGUIUnitsList : stForcesList);
    for (const TLedgerWindow& row : LedgerWindows)
        if (row.Code == code) return toggle(row.State);

    const int page = GetGameOptionPage(code);
    if (page == 0) return;
    const bool again = !wasCovered && IsInState(stGameOptions) && page == GameOptionsPage;
    Show(stGameOptions, false);
    if (again) return;
    GameOptionsPage = page;
    Show(stGameOptions, true);
}

std::string TGameStatesHandler::GetFunctionKeyName(int index) {
    if (index < 0 || index >= 2 * FunctionKeys) return {};
    return Concat(index < FunctionKeys ? "F" : "Shift+F", index % FunctionKeys + 1);
}

int TGameStatesHandler::GetGameOptionPage(int code) {
    for (int page = 1; page <= CountOf(GameOptionCodes); ++page)
        if (*GameOptionCodes[page - 1] == code) return page;
    return 0;
}

int TGameStatesHandler::GetGameOptionValue(int page) {
    return IsIndexOf(page - 1, GameOptionValues) ? *GameOptionValues[page - 1] : 0;
}
