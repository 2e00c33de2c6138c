// The battle report of the classic interface: when it is open, and what it reads.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "presentation/USteps.h"
#include "presentation/classic/UBattleSheet.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// The report is long, and only read when another is opened, or when the battle goes on. It names nations that may be
/// gone later, and is forgotten when it is closed.
std::optional<TReadReport> Report;

const TReadReport* GetReport() {
    static std::string readFrom;
    const TGameEvent* message = Screen.Selection.Message;
    const bool inReplay = GameStates.IsInState(stReplay);
    const std::string source = inReplay || !message ? "" : message->Detail;
    if (inReplay || source != readFrom || !Report) Report = ReadBattleReport();
    readFrom = source;
    return Report ? &*Report : nullptr;
}

/// Panels of other games can leave out the places of words.
bool HasRoomForWords(const TPanelView& panel) {
    constexpr int words = 79;
    return panel.Place(words) != TPoint{};
}

} // namespace

void ExportBattleReport(TListThings& list) {
    if (inoUseNewWindowsCW || !GameStates.IsInState(stBattleReport)) return Report.reset();
    if (GameStates.IsInState(stTutorWin)) GameStates.Show(stTutorWin, false);
    if (GameStates.IsInState(stBattleLog)) return;
    const TReadReport* report = GetReport();
    if (!report) return GameStates.Show(stBattleReport, false);
    if (const auto panel = TPanelView::Find(list, "BATTLEREPORT"))
        (HasRoomForWords(*panel) ? DrawBattleInWords : DrawBattleInPictures)(*panel, *report);
}
