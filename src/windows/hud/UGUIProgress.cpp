// Moving the ring, and a tip for each turn.
#include "windows/hud/UGUIProgress.h"

#include "combat/UBattleShow.h"
#include "commands/UScreen.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "host/UHost.h"

namespace {

/// None comes twice until all have been shown.
std::string PickTip() {
    static std::vector<std::string> left;
    if (left.empty()) left.assign(TipTexts.begin(), std::ranges::find(TipTexts, ""));
    if (left.empty()) return {};
    const auto chosen = left.begin() + ShowDice(CountOf(left)) - 1;
    std::string tip = std::move(*chosen);
    left.erase(chosen);
    return tip;
}

} // namespace

void TGUIProgress::OnOpen() {
    SetText("lbTip", PickTip());
    Update();
}

void TGUIProgress::Fill() {
    /// What the form keeps: where the ring starts, its step in pixels, and the percent of long work in a step.
    enum Storage { StartStored = 1, StepStored, PercentStored };
    auto* ring = Find<TZekImage>("imgRing");
    if (!ring) return;
    const int percent = Screen.Status.Progress;
    const int steps = percent >= 0 ? Round(double(percent) / std::max(Root->GetStorageInt(PercentStored), 1))
                                   : std::max(GameSim->Host->Day, 0);
    ring->Left = Root->GetStorageInt(StartStored, 1) + steps * Root->GetStorageInt(StepStored);
    ring->Top = Root->GetStorageInt(StartStored, 2);
}
