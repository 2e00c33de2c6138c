// How long the player waits for a list of the ledger in a large world: until it is open, and until it is sorted anew.
//
//     bench_Lists [FOLDER]      a folder that is named is kept, with the world in it
#include "Screen.h"
#include "gui/UZekMainForm.h"
#include "windows/Windows.h"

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

void MeasureLists(const fs::path& build, const TGame& game) {
    const TWorldOnScreen world(build, game);
    Widgets.Load(platform::GamePath((build / "sample/FrontEnd").string()), Width);
    Windows.SetRows(GetWindowRows());
    Windows.Create();

    bool kept = MeasureList(stForcesList, "GUIForcesList", "btnHeadPower");
    kept &= MeasureList(stGUIUnitsList, "GUIUnitsList", "btnHeadForceName");
    kept &= MeasureList(stGUIRegionsList, "GUIRegionsList", "btnHeadLoyalty");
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
