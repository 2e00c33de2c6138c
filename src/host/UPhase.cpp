// What phases of every kind need: their log lines, their periods and their bookkeeping.
#include "host/UPhase.h"

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"

void LogPhaseStart(std::string_view name) {
    THost::Log({Concat("Starting ", name)});
}

void LogPhaseEnd(std::string_view name) {
    THost::Log({Concat("Ending ", name)});
}

void LogPhaseFailure(std::string_view name, const std::exception& failure) {
    LogMsg({Concat("THost.", name), "Exception caught:", failure.what()}, Error);
}

bool IsTurnOfPeriod(int period) {
    return period != 0 && TurnInYear(GameSim->CurrentTurn) % period == 0;
}

bool IsSupplyTurn() {
    return rulSupplyFrequency > 0 && THost::FrequencyIsRight(rulSupplyFrequency);
}

void BookAssets(TFaction& faction, std::span<const TAssetBook> books, int sign) {
    for (const TAssetBook& book : books)
        faction.History->Record(book.Stat, sign * faction.GetResource(AssetMerchandise[book.Asset]));
}
