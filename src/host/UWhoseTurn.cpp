// Telling the host and his guests which file goes to whom.
#include "host/UWhoseTurn.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UOrigin.h"
#include "game/UReplay.h"
#include "host/UHost.h"
#include "host/UOrdersFiles.h"
#include "settings/USettings.h"

namespace {

std::string FileName(std::string (*nameFor)(std::string_view, std::string_view), const TFaction& nation) {
    return nameFor(GameSim->GameFilePath, nation.GetTag());
}

std::string TellGuest(const TFaction& player) {
    const char* text = THost::HasOrders(player)    ? "strOrdersToSend"
                       : GameSim->IsGameOverTurn() ? "strOrdersToPlayOn"
                                                   : "strOrdersToGive";
    return FormatLocal(GetLocalString(text), {FileName(THost::GetOrderFileName, player)});
}

/// With the replay of the turn, where there is one.
std::string FilesFor(const TFaction& nation) {
    const std::string turn = FileName(THost::GetTurnFileName, nation), replay = TReplay::FileNameFor(nation.GetDef());
    const bool isRecorded = FileExists(JoinPath(ExtractFileDir(GameSim->GameFilePath), replay));
    return isRecorded ? FormatLocal(GetLocalString("strBoth"), {turn, replay}) : turn;
}

std::string TellNotForNow(const TFaction& nation, const TOrders& orders) {
    return FormatLocal(GetLocalString("strOrdersNotForNow"), {FileName(THost::GetOrderFileName, nation), orders.Fault});
}

/// A file that came while the last turn was being hosted, or that the host will not take, is still there.
std::string TellHostOf(const TFaction& nation) {
    const std::string file = FileName(THost::GetOrderFileName, nation);
    const TOrders orders = ReadWholeOrders(THost::GetOrdersPath(nation), nation);
    if (orders.Fit == OrdersFit::Good) return FormatLocal(GetLocalString("strOrdersHaveCome"), {nation.GetName()});
    const std::string awaited =
        nation.IsComputerPlayer()
            ? FormatLocal(GetLocalString("strComputerUntilOrders"), {nation.GetName(), file})
            : FormatLocal(GetLocalString("strTurnToSend"), {FilesFor(nation), nation.GetName(), file});
    if (orders.Fit == OrdersFit::Missing || orders.Fit == OrdersFit::OfComputer) return awaited;
    return Concat(awaited, " ", TellNotForNow(nation, orders));
}

/// Whoever plays with one file for all has mostly no other players. They are known once they have handed in orders.
bool MayHaveAPlayer(const TFaction& nation) {
    if (&nation == GameSim->PlayerFaction || !nation.IsOpenToPlayers()) return false;
    if (nation.IsComputerPlayer()) return !sysNFS && nation.GetKind() == FactionKind::Major;
    return !sysNFS || GameSim->CurrentTurn != GameSim->StartTurn;
}

} // namespace

Lines TellWhoseTurnItIs() {
    const TGameSim& game = *GameSim;
    if (!game.GameLoaded || !game.PlayerFaction || game.IsTutorial || game.MultiplayerGame || EditorMode) return {};
    if (!IsHostedHere()) return {TellGuest(*game.PlayerFaction)};
    Lines lines;
    for (const TFaction* nation : *game.Factions)
        if (MayHaveAPlayer(*nation)) lines.push_back(TellHostOf(*nation));
    for (std::string& line : TellOrdersInVain()) lines.push_back(std::move(line));
    return lines;
}

Lines TellOrdersInVain() {
    Lines lines;
    for (const TFaction* nation : *GameSim->Factions) {
        if (nation->IsOpenToPlayers()) continue;
        const TOrders orders = ReadWholeOrders(THost::GetOrdersPath(*nation), *nation);
        if (orders.Fit == OrdersFit::InVain) lines.push_back(TellNotForNow(*nation, orders));
    }
    return lines;
}
