// The variables behind the settings, and their defaults.
#include "settings/USettings.h"

#include "settings/UInterfaceSettings.h"
#include "settings/UNetworkSettings.h"
#include "settings/UPictureSettings.h"

#define SETTING DEFINE_SETTING
#include "settings/keys/All.inc"
#undef SETTING

namespace {

constexpr TAffinityTable NoAffinities() {
    TAffinityTable table{};
    for (auto& row : table) row.fill(NoAffinity);
    return table;
}

} // namespace

TAffinityTable AIAffinity = NoAffinities();
std::vector<bool> inoScriptOption;
std::vector<int> CityPop;
std::array<std::array<int, 10>, 21> PopBehaviorMatrix;
TClassTable PopNeedsGoodsMatrix, PopContentTaxMatrix;
TRoundsTable roeRetreatWill, roeRetreatChance, roeCombatCoeffOwn, roeCombatCoeffOpp;
std::array<int, 35> SpecOrder;

int aiAutoTurnCount = 0;
bool MusicOn = true;

int ScreenWidth = 0, ScreenHeight = 0;
bool Windowed = false, Borderless = true, FullScreen = false, SoftwareCursor = true;

void ResetSettings() {
    ResetBaseSettings();
#define SETTING RESET_SETTING
#include "settings/keys/All.inc"
#undef SETTING

    AIAffinity = NoAffinities();
    inoScriptOption.clear();
    CityPop.clear();
    PopBehaviorMatrix = {};
    PopNeedsGoodsMatrix = PopContentTaxMatrix = {};
    roeRetreatWill = roeRetreatChance = roeCombatCoeffOwn = roeCombatCoeffOpp = {};
    SpecOrder = {};

    aiAutoTurnCount = 0;
    MusicOn = true;

    ScreenWidth = ScreenHeight = 0;
    Windowed = FullScreen = false;
    Borderless = SoftwareCursor = true;
}
