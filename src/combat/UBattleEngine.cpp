// The way into the battle engine, and its log.
#include "combat/UBattleEngine.h"

#include "combat/UDayBattle.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

#include <optional>

bool TBattleEngine::CheckBattles(int regionUID, int day, std::vector<TFaction*>& involved) {
    const auto attempt = [&](auto step) {
        try {
            step();
            return true;
        } catch (const std::exception& failure) {
            const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
            LogMsg({"TBattleEngine.CheckBattles", "Exception caught:", failure.what(), "Region", regionUID,
                    region ? std::string_view(region->Name) : "?"},
                   Error);
            return false;
        }
    };

    Battle = {};
    std::optional<TDayBattle> battle;
    // However the fighting stops, its end is recorded and the turn goes on.
    attempt([&] { battle.emplace(*this, regionUID, day).Fight(); });
    if (!battle || !attempt([&] { battle->End(); })) return false;
    involved = std::move(battle->Involved);
    return true;
}

void TBattleEngine::Log(LogValues values, LogLevel level, ForceFlush flush) {
    if (level == Reporting)
        LogWrite(values, level, PadFirst::No, flush, BattleLog);
    else
        LogMsg(values, level, PadFirst::No, flush, BattleLog);
}

void TBattleEngine::Trace(LogValues values) {
    if (FullDebug) Log(values);
}
