// The steps of a frame, by the files that hold them. Each decides for itself whether its layer or window is to be seen.
#pragma once

#include "foundation/ULog.h"

class TListThings;

/// A step that cannot draw says so once, and not in every frame: a line is left out when it equals the last one of the
/// same operation, which is its first value. In presentation/UExport.cpp.
void LogOnce(LogValues values, LogLevel level = Error);

// presentation/UMouseHints.cpp
void ExportButtonTooltip(TListThings& list);
void ExportAutoToolTips(TListThings& list);

// --- presentation/map/
void ExportMilitary(TListThings& list);         // UForcesOnMap.cpp
void ExportStructuresOfMap(TListThings& list);  // UMapStructures.cpp
void ExportMiniMap(TListThings& list);          // UMiniMap.cpp
void ExportRegionPathColor(TListThings& list);  // UMoveLegs.cpp
void ExportRegionToolTip(TListThings& list);    // URegionToolTip.cpp
void ExportRegionOverlay(TListThings& list);    // URegionOverlay.cpp
void ExportRegionIndicators(TListThings& list); // URegionIndicators.cpp
// UHostMarks.cpp
void ExportHostBattleAnim(TListThings& list);
void ExportHostBombardAnim(TListThings& list);
void ExportBlockadePercentage(TListThings& list);
void ExportParticles(TListThings& list);         // UParticlesOnMap.cpp
void ExportReplay(TListThings& list);            // UReplayOnMap.cpp
void ExportConsoleSpriteEdit(TListThings& list); // USpriteEdit.cpp

// --- presentation/classic/
void ExportEconomy(TListThings& list);            // URegionEconomy.cpp
void ExportEcoWidgets(TListThings& list);         // UPlans.cpp
void ExportRegionDecisions(TListThings& list);    // UPlans.cpp
void ExportMessageList(TListThings& list);        // UMessageList.cpp
void ExportYesNoDialog(TListThings& list);        // UYesNoDialog.cpp
void ExportStringEdit(TListThings& list);         // UStringEdit.cpp
void ExportReplayPanel(TListThings& list);        // UReplayPanel.cpp
void ExportFactionsList(TListThings& list);       // UFactionPick.cpp
void ExportFilesList(TListThings& list);          // UFilePick.cpp
void ExportSelGroup(TListThings& list);           // UStackWin.cpp
void ExportMainBar(TListThings& list);            // UMainBar.cpp
void ExportLedger(TListThings& list);             // ULedger.cpp
void ExportOptions(TListThings& list);            // UOptionsPanel.cpp
void ExportCredits(TListThings& list);            // UProgressPanel.cpp
void ExportProgressBar(TListThings& list);        // UProgressPanel.cpp
void ExportBattleReport(TListThings& list);       // UBattlePanel.cpp
void ExportModelDetail(TListThings& list);        // UModelPanel.cpp
void ExportMilSubMode_Recruit(TListThings& list); // URecruitList.cpp
// UEventPanels.cpp
void ExportEventWindow(TListThings& list);
void ExportScoreWindow(TListThings& list);
void ExportMultiChEvent(TListThings& list);
void ExportTutorWindow(TListThings& list);
