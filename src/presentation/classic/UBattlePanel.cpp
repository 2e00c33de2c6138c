// The battle report of the classic interface: when it is open, and what it reads.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "presentation/USteps.h"
#include "presentation/classic/UBattleSheet.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// The report is long, and only read when another is opened, or when the battle goes on.
const TReadReport* GetReport() {
    static std::optional<TReadReport> report;
    static std::string readFrom;
    const TGameEvent* message = Screen.Selection.Message;
    const bool inReplay = GameStates.IsInState(stReplay);
    const std::string source = inReplay || !message ? "" : message->Detail;
    if (inReplay || source != readFrom || !report) report = ReadBattleReport();
    readFrom = source;
    return report ? &*report : nullptr;
}

/// Panels of other games can leave out the places of words.
bool HasRoomForWords(const TPanelView& panel) {
    constexpr int words = 79;
    return panel.Place(words) != TPoint{};
}

} // namespace

void ExportBattleReport(TListThings& list) {
    if (inoUseNewWindowsCW || !GameStates.IsInState(stBattleReport)) return;
    if (GameStates.IsInState(stTutorWin)) GameStates.Show(stTutorWin, false);
    if (GameStates.IsInState(stBattleLog)) return;
    const TReadReport* report = GetReport();
    if (!report) return GameStates.Show(stBattleReport, false);
    if (const auto panel = TPanelView::Find(list, "BATTLEREPORT"))
        (HasRoomForWords(*panel) ? DrawBattleInWords : DrawBattleInPictures)(*panel, *report);
}
