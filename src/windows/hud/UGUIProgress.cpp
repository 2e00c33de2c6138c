// Moving the ring, and a tip for each turn.
#include "windows/hud/UGUIProgress.h"

#include "commands/UScreen.h"
#include "commands/game/UTurnCommands.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "host/UHost.h"

void TGUIProgress::OnOpen() {
    SetText("lbMonth", TurnDateLabel(GameSim->CurrentTurn, WithComma::Yes));
    SetText("lbTip", GetTip());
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
