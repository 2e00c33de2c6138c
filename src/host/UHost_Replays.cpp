// Recording the turn, day by day, for each human player.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "game/UReplay.h"
#include "host/UHost.h"
#include "host/UTurnDrafts.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

namespace {

bool GetsReplay(const TFaction& faction) {
    return !faction.IsComputerPlayer() && faction.IsActive() &&
           (AIActivated || &faction == GameSim->PlayerFaction || THost::HasOrders(faction));
}

void ForgetBattles() {
    for (TRegionCmn* region : *GameSim->Regions) region->BattleItems.clear();
}

/// One of an earlier turn would pass for that of the last one.
bool DraftRemovalOfReplays(std::string_view folder) {
    return std::ranges::all_of(FindFiles(JoinPath(folder, Concat("*.", ReplayExt))), DraftRemovalOf);
}

} // namespace

void THost::StartReplays() {
    Replays.Clear();
    ForgetBattles();
    for (const TFaction* faction : *GameSim->Factions) {
        if (!GetsReplay(*faction)) continue;
        TReplay& replay = *Replays.Add(std::make_unique<TReplay>());
        replay.Infos = TReplayInfos::OfThisTurn(*faction);
        replay.FirstShot.TakeShot(Day, *faction);
    }
}

void THost::ShootReplays() {
    for (TReplay* replay : Replays)
        if (const TFaction* faction = GameSim->Factions->GetFactionByDef(*FactionDefs.Get(replay->Infos.FactionDefUID)))
            replay->Days.emplace_back().TakeShot(Day, *faction);
    ForgetBattles();
}

bool THost::SaveReplays(std::string_view folder, AsDrafts drafts) {
    const auto replays = Replays.ExtractAll();
    const bool anyDayRecorded = !replays.empty() && SpeedHosting == 0;
    if (!anyDayRecorded) return drafts == AsDrafts::No || DraftRemovalOfReplays(folder);
    for (const auto& replay : replays) {
        const std::string path = JoinPath(folder, TReplay::FileNameFor(*FactionDefs.Get(replay->Infos.FactionDefUID)));
        if (!replay->Save(drafts == AsDrafts::Yes ? DraftOf(path) : path)) return false;
    }
    return true;
}
