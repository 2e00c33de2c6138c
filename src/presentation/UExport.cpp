// The steps of a frame, and the regions in view.
#include "presentation/UExport.h"

#include "commands/UNotice.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UDice.h"
#include "game/UGameFile.h"
#include "gui/UFrontEnd.h"
#include "platform/Clock.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"

namespace {

// --- Short steps

int GetCursorOf(const TFaction* faction) {
    return faction ? StrToIntDef(faction->GetCursorImage(), 0) : curDefault;
}

void ChooseCursor(TListThings&) {
    if (Display().GetCursor() == MouseCursor::Wait) return;
    const int wanted = !SoftwareCursor           ? curDefault
                       : Screen.Drag.MergeCursor ? curDrag
                                                 : GetCursorOf(GameSim->PlayerFaction);
    Screen.Cursor = wanted;
}

void DrawTestImages(TListThings&) {
    TFrontEndElt* screen = FrontEnds.GetFEEByUID(FrontEndUID("VIRTUALSCR"), true);
    if (!screen || !Media) return;
    if (Media->HasImage("testpng.png")) screen->AddSprite(300, 500, "testpng.png");
    if (Media->HasImage("testbmp.bmp")) screen->AddSprite(800, 500, "testbmp.bmp");
}

void ResumeMusic(TListThings&) {
    constexpr int longestVoice = 5000; // milliseconds
    if (Screen.MusicPausedAt == 0 || platform::Milliseconds() - Screen.MusicPausedAt <= longestVoice) return;
    Screen.MusicPausedAt = 0;
    if (Media) Media->PauseMusic(false);
}

void OpenMapOfNewScenario() {
    if (!Screen.Map.OpenWanted) return;
    Screen.Map.OpenWanted = false;
    if (!GameSim->PlayerFaction) return; // the script has made no nation
    GameStates.OutState(stMainMenu);
    GameStates.ToState(stMilitary);
    if (GameSim->GameFilePath.empty()) ShowNotice(TellWhyNotSaved(GameSim->GameFilePath));
}

void JumpAtRandom() {
    constexpr int framesBetweenJumps = 25;
    int& jumps = Screen.Map.RandomJumps;
    if (jumps <= 0 || RenderInfos.FrameCounter % framesBetweenJumps != 0) return;
    --jumps;
    const int last = RegionDefs.Count() - 1;
    if (last < 1) return;
    const TRegionDef& region = *RegionDefs.Get(ShowDice(last));
    Screen.Map.Jump = {.Middle = {region.XC, region.YC}};
}

void SwitchAndJump(TListThings&) {
    OpenMapOfNewScenario();
    JumpAtRandom();
}

void ExportMapView(TListThings& list) {
    const std::optional<TMapJump> jump = std::exchange(Screen.Map.Jump, std::nullopt);
    if (!jump) return;
    TThing& carrier = AddPlainGameElt(list, Level::FirstOnScreen, 0, 0, NoPicture);
    const TPoint view = ClearOfPlates(*jump);
    carrier.AddSprite(0, 0, NoPicture).Drawing = TMoveView{view.X, view.Y};
}

bool HasEconomy() {
    return rulEconomyMode == RuleMode::Advanced;
}

// --- The table

bool Always() {
    return true;
}

struct TExportStep {
    const char* Name; ///< stands in the log when the step fails
    void (*Run)(TListThings& list);
    bool (*IsWanted)() = Always;
    std::string_view Panel = {}; ///< whose parts it adds; they grow with it
};

/// Things of equal level lie above each other in the order of their steps.
constexpr TExportStep Steps[] = {
    {"Button tooltip", ExportButtonTooltip},
    {"Military", ExportMilitary},
    {"Region path color", ExportRegionPathColor},
    {"Structures", ExportStructuresOfMap},
    {"Military Construct", ExportMilSubMode_Recruit},
    {"Economy", ExportEconomy, HasEconomy},
    {"Eco Widgets", ExportEcoWidgets, HasEconomy},
    {"Regional Decisions", ExportRegionDecisions},
    {"SelGroup", ExportSelGroup},
    {"Main Bar", ExportMainBar},
    {"MiniMap", ExportMiniMap},
    {"Region tool tip", ExportRegionToolTip},
    {"Region Overlay", ExportRegionOverlay},
    {"Region Indics", ExportRegionIndicators},
    {"Messages", ExportMessageList},
    {"Model Detail", ExportModelDetail, Always, "MODELDETAIL"},
    {"Battle Report", ExportBattleReport, Always, "BATTLEREPORT"},
    {"Event Window", ExportEventWindow, Always, "EVENTWINDOW"},
    {"Score Window", ExportScoreWindow, Always, "SCOREWIN"},
    {"MultiChEvent", ExportMultiChEvent, Always, "MULTICHOICEEVENT"},
    {"Tutor Window", ExportTutorWindow, Always, "TUTORWIN"},
    {"Particles", ExportParticles},
    {"Map Console Sprite Edit", ExportConsoleSpriteEdit},
    {"Replay", ExportReplay},
    {"Replay panel", ExportReplayPanel},
    {"Factions picking", ExportFactionsList, Always, "FACTIONPICK"},
    {"Files picking", ExportFilesList, Always, "FILEPICK"},
    {"Options", ExportOptions, Always, "OPTIONS"},
    {"Ledger", ExportLedger, Always, "LEDGER"},
    {"YesNoDialog", ExportYesNoDialog, Always, "YESNODIALOG"},
    {"StringEdit", ExportStringEdit, Always, "STRINGEDIT"},
    {"Credits", ExportCredits, Always, "CREDITS"},
    {"ProgessBar", ExportProgressBar, Always, "PROGRESS"},
    {"HostBattleAnim", ExportHostBattleAnim},
    {"HostBombardAnim", ExportHostBombardAnim},
    {"ExportBlockadePercentage", ExportBlockadePercentage},
    {"Automatic Tooltips", ExportAutoToolTips},
    {"Map view", ExportMapView},
    {"Cursor", ChooseCursor},
    {"test Img", DrawTestImages},
    {"Music", ResumeMusic},
    {"Switch&Jump", SwitchAndJump},
};

/// Counts the frames that were begun, so that an outer one notices inner ones.
int FramesBegun = 0;

std::vector<bool> InView; ///< by region UID
TRect CalculatedView;

} // namespace

void LogOnce(LogValues values, LogLevel level) {
    static std::map<std::string, std::string, std::less<>> lastLines;
    std::string operation, line;
    values.begin()->AppendTo(operation);
    for (const TLogValue& value : values) value.AppendTo(line);
    std::string& last = lastLines[operation];
    if (line == last) return;
    last = std::move(line);
    LogMsg(values, level);
}

void ExportData(TListThings& list) {
    const int thisFrame = ++FramesBegun;
    Screen.Drag.MergeCursor = false;
    const char* step = "";
    try {
        for (const TExportStep& row : Steps) {
            if (!row.IsWanted()) continue;
            step = row.Name;
            const TFrontEndDef* panel = row.Panel.empty() ? nullptr : FrontEnds.GetFED(row.Panel, false);
            const int size = panel ? panel->Zoom : NaturalSize;
            const ScopedValue zoom(list.Zoom, size), textZoom(TextZoom, size);
            row.Run(list);
            if (FramesBegun != thisFrame) return;
        }
    } catch (const std::exception& failure) {
        LogOnce({"TGameSim.ExportData", "Exception caught, ExportStep:", step, failure.what()}, Critical);
    }
}

void CalcExportedRegions(ForceRebuild borders) {
    CalculatedView = RenderInfos.GetViewRect();
    GameSim->ExportedRegions.clear();
    InView.assign(RegionDefs.Count(), false);
    for (const TRegionDef* def : RegionDefs) {
        if (RenderInfos.IsRectOutOfView({def->DrawMinX, def->DrawMinY, def->DrawMaxX, def->DrawMaxY})) continue;
        GameSim->ExportedRegions.push_back(def->UID);
        InView[def->UID] = true;
        if (TRegionCmn* region = RegionsBorders ? GameSim->Regions->Fetch(def->UID) : nullptr)
            region->CalcBorders(borders);
    }
}

void RefreshExportedRegions() {
    // Nothing is in view after a game was loaded, which can be in the middle of a frame.
    if (GameSim->ExportedRegions.empty() || CalculatedView != RenderInfos.GetViewRect()) CalcExportedRegions();
}

bool IsRegionInView(int regionUID) {
    return IsIndexOf(regionUID, InView) && InView[regionUID];
}
