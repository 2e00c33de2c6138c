// Orders that need a region, which the player clicks after he has given the order.
#pragma once

/// In each frame of the map: gives the order once he has clicked.
void FinishRegionPick();
/// He turns to something else: what the selected force was told comes to nothing without a region.
void GiveUpRegionPick();

/// Takes back the redeployment that the selected unit, or the selected group, was ordered in this turn.
void RollBackRedeployment();
