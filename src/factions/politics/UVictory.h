// What a faction's objectives earn.
#pragma once

class TFaction;

/// The victory points that the objectives which it holds bring in each turn; its towns bring others.
int GetHeldObjectivesVP(const TFaction& faction);
