// All windows, in the order in which they are made. To add one, include its header and add its row.
#include "windows/Windows.h"

#include "commands/program/UMultiplayer.h"
#include "commands/states/LedgerPages.h"
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"
#include "windows/battles/UEmptyWindows.h"
#include "windows/battles/UGUIAdvBattleReport.h"
#include "windows/battles/UGUIAirBattle.h"
#include "windows/battles/UGUIBattleLog.h"
#include "windows/battles/UGUIBattlePlanner.h"
#include "windows/battles/UGUIBattleSummary.h"
#include "windows/battles/UGUICombatGauge.h"
#include "windows/hud/UGUIArmyOutliner.h"
#include "windows/hud/UGUIBottomLeft.h"
#include "windows/hud/UGUICombiUnits.h"
#include "windows/hud/UGUIDecisionsPanel.h"
#include "windows/hud/UGUIInspector.h"
#include "windows/hud/UGUIModelDetail.h"
#include "windows/hud/UGUIMultiplayerStatus.h"
#include "windows/hud/UGUIProgress.h"
#include "windows/hud/UGUIRecruitPanel.h"
#include "windows/hud/UGUIStackPanel.h"
#include "windows/hud/UGUIStructuresPanel.h"
#include "windows/hud/UGUITooltip.h"
#include "windows/hud/UGUITopBarUpg.h"
#include "windows/hud/UGUITopLeft.h"
#include "windows/hud/UGUITopRight.h"
#include "windows/ledger/UGUIBackground.h"
#include "windows/ledger/UGUICustomReport.h"
#include "windows/ledger/UGUIForcesList.h"
#include "windows/ledger/UGUIHistory.h"
#include "windows/ledger/UGUIObjectives.h"
#include "windows/ledger/UGUIPopulation.h"
#include "windows/ledger/UGUIRegionsList.h"
#include "windows/ledger/UGUISpecNationalSum.h"
#include "windows/ledger/UGUIUnitsList.h"
#include "windows/menus/UGUICredits.h"
#include "windows/menus/UGUILoadGame.h"
#include "windows/menus/UGUIMainMenu.h"
#include "windows/menus/UGUIMenuOptions.h"
#include "windows/menus/UGUINewScen.h"
#include "windows/menus/UGUIQuitDialog.h"
#include "windows/menus/UGUIScoreWin.h"
#include "windows/menus/UTextDialogs.h"
#include "windows/messages/UGUIAITakeOver.h"
#include "windows/messages/UGUIMsgBar.h"
#include "windows/messages/UGUIMsgCat.h"
#include "windows/messages/UGUIMsgDetail.h"
#include "windows/messages/UGUIMsgIcons.h"
#include "windows/messages/UGUIMultiChoiceWin.h"
#include "windows/messages/UGUIStatusMsg.h"
#include "windows/messages/UGUITutorWin.h"
#include "windows/nation/UGUIAllyRequest.h"
#include "windows/nation/UGUIAssetsBalance.h"
#include "windows/nation/UGUIColonialWin.h"
#include "windows/nation/UGUICrisisPlan.h"
#include "windows/nation/UGUICrisisReport.h"
#include "windows/nation/UGUIDiplomacy.h"
#include "windows/nation/UGUIGameOptions.h"
#include "windows/nation/UGUILandTradeBox.h"
#include "windows/nation/UGUIMilitaryProduction.h"
#include "windows/nation/UGUIMinistryIndustry.h"
#include "windows/nation/UGUIReinforceReplace.h"
#include "windows/nation/UGUIResearchTreeWin.h"
#include "windows/nation/UGUIResearchWin.h"
#include "windows/nation/UGUISeaTradeBox.h"
#include "windows/nation/UGUIStructuresInfoWin.h"
#include "windows/nation/UGUIWMReqs.h"
#include "windows/nation/UGUIWarmap.h"
#include "windows/nation/UNationWidgets.h"

namespace {

bool HasNewMenus() {
    return inoUseNewEntryMenus;
}

bool CanUseReplay() {
    return inoUseNewEntryMenus && inoCanUseReplay;
}

bool HasModelWindow() {
    return inoModelDetailsStyle > 0;
}

bool HasMessageWindows() {
    return inoUseNewMsgWindows;
}

bool HasChoiceWindow() {
    return inoMultiChoiceGUI;
}

bool HasOutliner() {
    return inoArmyOutlinerDefined;
}

bool HasUpgradedBar() {
    return inoTopBarGUI;
}

bool HasNewWindows() {
    return inoUseNewWindowsCW;
}

bool HasReports() {
    return inoUseNewWindowsCW && inoCustomReports;
}

bool HasOtherPlayers() {
    return MultiplayerMode;
}

bool HasAirBattles() {
    return inoAirModule;
}

bool HasBattlePlanner() {
    return inoUIBattlePlanner;
}

bool HasCombatGauge() {
    constexpr int asWindow = 2;
    return InoCombatGauge == asWindow;
}

bool HasSociety() {
    return rulSocialMode >= RuleMode::Advanced;
}

/// Where relationships alone decide on war and peace, it shows them.
bool HasRelations() {
    return rulDiplomacyMode > DiplomacyMode::AllAtWar;
}

bool HasTreaties() {
    return rulDiplomacyMode >= DiplomacyMode::ByTreaties;
}

bool HasResearch() {
    return rulResearches;
}

/// The classic ledger has most pages in itself, but not this one.
bool HasHistoryPage() {
    return HasWindowForEachPage() || ledHistory != -1;
}

bool HasScoreWindow() {
    return HasWindowForEachPage() && inoNewScoreWindow;
}

bool HasProductionPage() {
    return inoNewMilitaryProdScreen == 1;
}

bool HasPagePerArm() {
    return inoNewMilitaryProdScreen == 2;
}

bool HasColonies() {
    return rulColonialMode == RuleMode::Advanced;
}

bool HasAllyRequests() {
    return inoUseNewWindowsCW && inoCanAllyRequest;
}

bool HasWarMap() {
    return inoWarmapStrat;
}

bool HasAreaDecisions() {
    return inoWarmapReqs;
}

bool HasAdvancedEconomy() {
    return rulEconomyMode >= RuleMode::Advanced;
}

const std::vector<TWindowRow> Rows = {
    {stMainMenu, HasNewMenus, MakeWindow<TGUIMainMenu>},
    {stGUINewScen, HasNewMenus, MakeWindow<TGUINewScen>},
    {stGUILoadGame, HasNewMenus, MakeWindow<TGUILoadGame>},
    {stScoreWin, HasScoreWindow, MakeWindow<TGUIScoreWin>},
    {stGUIMenuOptions, HasNewMenus, MakeWindow<TGUIMenuOptions>},
    {stGUILoadReplay, CanUseReplay, MakeWindow<TGUILoadReplay>},
    {stGUICredits, HasNewMenus, MakeWindow<TGUICredits>},
    {stGUIQuitDialog, HasNewMenus, MakeWindow<TGUIQuitDialog>},
    {stGUIStatusMsg, HasNewWindows, MakeWindow<TGUIStatusMsg>},
    {stGUIMsgBar, HasMessageWindows, MakeWindow<TGUIMsgBar>},
    {stGUIMsgCat, HasMessageWindows, MakeWindow<TGUIMsgCat>},
    {stGUIMsgDetail, HasMessageWindows, MakeWindow<TGUIMsgDetail>},
    {stGUIMsgIcons, HasMessageWindows, MakeWindow<TGUIMsgIcons>},
    {stMultiChEvt, HasChoiceWindow, MakeWindow<TGUIMultiChoiceWin>},
    {stTutorWin, HasNewWindows, MakeWindow<TGUITutorWin>},
    {stProgress, HasNewWindows, MakeWindow<TGUIProgress>},
    {stArmyOutliner, HasOutliner, MakeWindow<TGUIArmyOutliner>},
    {stMPStatusWin, HasOtherPlayers, MakeWindow<TGUIMultiplayerStatus>},
    {stTopBarUpg, HasUpgradedBar, MakeWindow<TGUITopBarUpg>},
    {stGUITooltip, HasNewWindows, MakeWindow<TGUITooltip>},
    {stGUITopLeft, HasNewWindows, MakeWindow<TGUITopLeft>},
    {stGUITopRight, HasNewWindows, MakeWindow<TGUITopRight>},
    {stGUIBottomLeft, HasNewWindows, MakeWindow<TGUIBottomLeft>},
    {stGUIStackPanel, HasNewWindows, MakeWindow<TGUIStackPanel>},
    {stGUIRecruitPanel, HasNewWindows, MakeWindow<TGUIRecruitPanel>},
    {stGUIDecisionsPanel, HasNewWindows, MakeWindow<TGUIDecisionsPanel>},
    {stGUIStructuresPanel, HasNewWindows, MakeWindow<TGUIStructuresPanel>},
    {stGUIInspector, HasNewWindows, MakeWindow<TGUIInspector>},
    {stModelDetail, HasModelWindow, MakeWindow<TGUIModelDetail>},
    {stGUICombiUnits, HasNewWindows, MakeWindow<TGUICombiUnits>},
    {stForcesList, HasWindowForEachPage, MakeWindow<TGUIForcesList>},
    {stGameOptions, HasWindowForEachPage, MakeWindow<TGUIGameOptions>},
    {stNationalSum, HasTreaties, MakeWindow<TGUISpecNationalSum>},
    {stGUICustomReport, HasReports, MakeWindow<TGUICustomReport>},
    {stPopulation, HasSociety, MakeWindow<TGUIPopulation>},
    {stHistory, HasHistoryPage, MakeWindow<TGUIHistory>},
    {stBackground, HasWindowForEachPage, MakeWindow<TGUIBackground>},
    {stObjectives, HasWindowForEachPage, MakeWindow<TGUIObjectives>},
    {stGUIUnitsList, HasNewWindows, MakeWindow<TGUIUnitsList>},
    {stGUIRegionsList, HasNewWindows, MakeWindow<TGUIRegionsList>},
    {stCrisisPlan, HasTreaties, MakeWindow<TGUICrisisPlan>},
    {stCrisisReport, HasTreaties, MakeWindow<TGUICrisisReport>},
    {stGUIDiplomacy, HasRelations, MakeWindow<TGUIDiplomacy>},
    {stMilitaryProd, HasProductionPage, MakeWindow<TGUIMilitaryProduction>},
    {stMilitaryProd, HasPagePerArm, MakeWindow<TGUIReinforceReplace>},
    {stMinistryIndus, HasAdvancedEconomy, MakeWindow<TGUIMinistryIndustry>},
    {stAssetsBalance, HasAdvancedEconomy, MakeWindow<TGUIAssetsBalance>},
    {stStructuresInfoWin, HasAdvancedEconomy, MakeWindow<TGUIStructuresInfoWin>},
    {stLandTradeBox, HasMarkets, MakeWindow<TGUILandTradeBox>},
    {stSeaTradeBox, HasMarkets, MakeWindow<TGUISeaTradeBox>},
    {stResearchWin, HasResearch, MakeWindow<TGUIResearchWin>},
    {stResearchTreeWin, HasResearch, MakeWindow<TGUIResearchTreeWin>},
    {stGUIAllyRequest, HasAllyRequests, MakeWindow<TGUIAllyRequest>},
    {stWMCols, HasColonies, MakeWindow<TGUIColonialWin>},
    {stWarmap, HasWarMap, MakeWindow<TGUIWarmap>},
    {stWMReqs, HasAreaDecisions, MakeWindow<TGUIWMReqs>},
    {stGUIAdvBattleReport, HasNewWindows, MakeWindow<TGUIAdvBattleReport>},
    {stGUIBattleSummary, HasNewWindows, MakeWindow<TGUIBattleSummary>},
    {stGUIBattlePlanner, HasBattlePlanner, MakeWindow<TGUIBattlePlanner>},
    {stAirBattle, HasAirBattles, MakeWindow<TGUIAirBattle>},
    {stAirBombing, HasAirBattles, MakeWindow<TGUIAirBombing>},
    {stOMBWarfare, [] { return inoOMBWarfare; }, MakeWindow<TGUIOMBWarfare>},
    {stNavBombard, [] { return inoNavBombard; }, MakeWindow<TGUINavBombard>},
    {stWMCommerce, HasMarkets, MakeWindow<TGUIWMCommerce>},
    {stBattleLog, [] { return true; }, MakeWindow<TGUIBattleLog>},
    {stHostScale, HasCombatGauge, MakeWindow<TGUICombatGauge>},
    {stGUIAITakeOver, HasNewWindows, MakeWindow<TGUIAITakeOver>},
    {stGUIRegionFinder, HasNewWindows, MakeWindow<TGUIRegionFinder>},
    {stGUIRenameGame, HasNewWindows, MakeWindow<TGUIRenameGame>},
    {stGUIRenameGroup, HasNewWindows, MakeWindow<TGUIRenameGroup>},
    {stGUIChangeUserPath, HasNewWindows, MakeWindow<TGUIChangeUserPath>},
    {stGUINameNewGame, HasNewWindows, MakeWindow<TGUINameNewGame>},
};

} // namespace

std::span<const TWindowRow> GetWindowRows() {
    return Rows;
}
