// How long the player waits for a list of the ledger in a large world: until it is open, and until it is sorted anew.
// The same for the market, which forecasts what all other nations will buy, and has new figures after each order.
//
//     bench_Lists [FOLDER]      a folder that is named is kept, with the world in it
#include "Screen.h"
#include "commands/UAfterOrder.h"
#include "commands/UScreen.h"
#include "factions/UFaction.h"
#include "gui/UZekMainForm.h"
#include "windows/Windows.h"
#include "world/views/URegion.h"

namespace {

/// The first time, when nothing is known yet.
bool MeasureList(int state, const char* form, const char* head) {
    TGUIWindow* list = Windows.Find(state);
    auto* button = Widgets.Get<TZekGraphicButton>(Concat(form, ".", head));
    Require(list && button, Concat("find ", form));
    const double opening = MillisecondsOf([&] { list->OnOpen(); });
    const double sorting = MillisecondsOf([&] { Raise(button->OnClick, *button); });
    std::printf("%s: %d rows\n", form, list->GetRoot()->RowCount);
    constexpr double most = 100;
    const bool opensInTime = Report("  opens", opening, "ms", most);
    return Report("  is sorted anew", sorting, "ms", most) && opensInTime;
}

bool MeasureMarket(TGameSim& game) {
    TGUIWindow* market = Windows.Find(stLandTradeBox);
    const TRegion* capital = game.PlayerFaction->GetCapitalRegion();
    Require(market && capital, "find the market");
    for (TFaction* nation : *game.Factions)
        if (nation != game.PlayerFaction) nation->AILevel = PlayedBy::NormalAI;
    game.RefreshPlayerFaction();
    Screen.Selection.MarketRegion = capital->UID;
    const double opening = MillisecondsOf([&] { market->OnOpen(); });
    OpenStates.Set(stMainMenu, false);
    OpenStates.Set(stLandTradeBox, true);
    const double ordering = MillisecondsOf(UpdateAfterOrder);
    std::printf("GUILandTradeBox: %d rows\n", market->GetRoot()->RowCount);
    constexpr double most = 100;
    const bool opensInTime = Report("  opens", opening, "ms", most);
    return Report("  after an order", ordering, "ms", most) && opensInTime;
}

void MeasureLists(const fs::path& build, const TGame& game) {
    const TWorldOnScreen world(build, game);
    Widgets.Load(platform::GamePath((build / "sample/FrontEnd").string()), Width);
    Windows.SetRows(GetWindowRows());
    Windows.Create();

    bool kept = MeasureList(stForcesList, "GUIForcesList", "btnHeadPower");
    kept &= MeasureList(stGUIUnitsList, "GUIUnitsList", "btnHeadForceName");
    kept &= MeasureList(stGUIRegionsList, "GUIRegionsList", "btnHeadLoyalty");
    kept &= MeasureMarket(*GameSim);
    Windows.Destroy();
    Widgets.Clear();
    Require(kept, "keep the limits");
}

} // namespace

int main(int argc, char** argv) {
    return RunInFolder("bench_Lists", argc, argv, [](const fs::path& build, const fs::path& work) {
        const TGame game = MakeWorld(build, work, makegame::LargeWorld);
        Apart([&] { MeasureLists(build, game); });
    });
}
