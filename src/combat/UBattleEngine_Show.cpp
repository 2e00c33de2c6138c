// The moments at which a battle comes before the player: its start, each new range, the planner and the report.
#include "combat/UBattleEngine.h"
#include "combat/UBattleShow.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr int NoStatusTexts = 2; ///< of InoCombatGauge

/// Keeps the screen alive while one of the states is open.
void WaitWhileOpen(std::initializer_list<int> states) {
    constexpr int MillisecondsPerFrame = 40;
    TDisplay& display = Display();
    const auto isOpen = [&](int state) { return display.IsStateOpen(state); };

    display.RenderFrame();
    std::int64_t lastFrame = platform::Milliseconds();
    while (!display.TerminationRequested && std::any_of(states.begin(), states.end(), isOpen)) {
        if (platform::Milliseconds() - lastFrame > MillisecondsPerFrame) {
            display.RenderFrame();
            lastFrame = platform::Milliseconds();
        }
        platform::Sleep(1);
        display.ProcessMessages();
    }
}

} // namespace

TBattleOnScreen::TBattleOnScreen(int regionUID) {
    ++GameSim->Host->BusyDepth;
    GameSim->BattleDisplay.DisplayedRegion = regionUID;
}

TBattleOnScreen::~TBattleOnScreen() {
    GameSim->BattleDisplay.DisplayedRegion = NoUID;
    --GameSim->Host->BusyDepth;
}

void TBattleOnScreen::DrawFrames(int count) const {
    Display().ShowFrames(count * HostScaleDelay);
}

void TBattleEngine::CallBattlePlanner(int regionUID) {
    const TFaction* player = GameSim->PlayerFaction;
    if (!Display().IsPresent() || !player || !player->UsesBattlePlanner(regionUID)) return;
    Guarded("TBattleEngine.CallBattlePlanner", [&] {
        Display().OpenBattlePlanner(player->UID, regionUID);
        const TBattleOnScreen onScreen(NoUID);
        WaitWhileOpen({ScreenState::BattlePlanner});
    });
}

void TBattleEngine::ShowBattleStart(int regionUID) {
    if (!IsBattleVisible(regionUID)) return;
    const TRegionDef& region = *RegionDefs.Get(regionUID);
    Display().FocusOnBattle(region.XC, region.YC);
    if (InoCombatGauge != NoStatusTexts) Display().SetStatusText(FormatLocal(strCheckingBattle, {region.Name}));
    TBattleOnScreen(regionUID).DrawFrames(BRSmallStep);
}

void TBattleEngine::ShowAirSupport(int regionUID) {
    constexpr int Smoke = 0, Scatter = 25, Level = 15;
    const TRegionDef& region = *RegionDefs.Get(regionUID);
    Display().AddParticle(Smoke, region.XC + ShowDice(Scatter) - Scatter, region.YC + ShowDice(Scatter) - Scatter,
                          Level);
}

void TBattleEngine::ShowBattleRange(int regionUID, int round, int range) {
    if (!Display().IsPresent() || InoCombatGauge == NoStatusTexts) return;
    const std::string& closeQuarters = RegionDefs.IsLandRegion(regionUID) ? strLandCloseRange : strNavCloseRange;
    const TBattleOnScreen onScreen(NoUID);
    Display().SetStatusText(FormatLocal(strBattleTitleHosting, {RegionDefs.Get(regionUID)->Name, round + 1,
                                                                IsAssault(range) ? closeQuarters : IntToStrZ(range)}));
}

void TBattleEngine::ShowBattleEnd(int regionUID) {
    if (!IsBattleVisible(regionUID)) return;
    const TBattleOnScreen onScreen(regionUID);
    WaitWhileOpen({ScreenState::BattleReport, ScreenState::BattleSummary, ScreenState::BattleDetails});
}
