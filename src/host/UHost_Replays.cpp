// Recording the turn, day by day, for each human player.
#include "ai/UAIEngine.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "game/UGameSim.h"
#include "game/UReplay.h"
#include "host/UHost.h"
#include "host/UTurnDrafts.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

namespace {

/// Also whom the computer stands in for, since he must know what it has done.
bool GetsReplay(const TFaction& faction) {
    return !GameSim->Host->AIEngine->PlaysForGood(faction) && faction.IsActive() &&
           (AIActivated || &faction == GameSim->PlayerFaction || THost::HasOrders(faction));
}

void ForgetBattles() {
    for (TRegionCmn* region : *GameSim->Regions) region->BattleItems.clear();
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
    const bool anyDayRecorded = SpeedHosting == 0;
    for (const TFactionDef* nation : FactionDefs) {
        const std::string path = JoinPath(folder, TReplay::FileNameFor(*nation));
        const auto replay =
            std::ranges::find(replays, nation->UID, [](const auto& r) { return r->Infos.FactionDefUID; });
        if (anyDayRecorded && replay != replays.end()) {
            if (!(*replay)->Save(drafts == AsDrafts::Yes ? DraftOf(path) : path)) return false;
        } else if (drafts == AsDrafts::Yes && !DraftRemovalOf(path)) { // an old one would pass for that of this turn
            return false;
        }
    }
    return true;
}
