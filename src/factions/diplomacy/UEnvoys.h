// How many diplomats a nation's orders need: those that it sends, and those that settle what an order ends.
#pragma once

class TDiplomacyDef;
class TFaction;

/// What the nation is charged for its agreements with another that an option ends.
struct TPriceOfEnding {
    int Diplomats = 0, Points = 0;
};
TPriceOfEnding GetPriceOfEnding(const TFaction& faction, const TDiplomacyDef& option, const TFaction& other);
/// What needs an answer ends nothing before that.
int CountDiplomatsFor(const TFaction& faction, const TDiplomacyDef& option, const TFaction& other);
/// Those that no order of this turn needs, whatever the others answer.
int CountFreeDiplomats(const TFaction& faction);
