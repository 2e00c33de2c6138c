// All windows, in the order in which they are made. To add one, include its header and add its row.
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"
#include "windows/UWindowRegistry.h"
#include "windows/hud/UGUIAITakeOver.h"
#include "windows/hud/UGUIStatusMsg.h"
#include "windows/menus/UGUICredits.h"
#include "windows/menus/UGUIMainMenu.h"
#include "windows/menus/UGUIQuitDialog.h"

namespace {

bool HasNewMenus() {
    return inoUseNewEntryMenus;
}

bool HasNewWindows() {
    return inoUseNewWindowsCW;
}

const std::vector<TWindowRow> Rows = {
    {stMainMenu, HasNewMenus, MakeWindow<TGUIMainMenu>},
    {stGUICredits, HasNewMenus, MakeWindow<TGUICredits>},
    {stGUIQuitDialog, HasNewMenus, MakeWindow<TGUIQuitDialog>},
    {stGUIStatusMsg, HasNewWindows, MakeWindow<TGUIStatusMsg>},
    {stGUIAITakeOver, HasNewWindows, MakeWindow<TGUIAITakeOver>},
};

} // namespace

std::span<const TWindowRow> GetWindowRows() {
    return Rows;
}
