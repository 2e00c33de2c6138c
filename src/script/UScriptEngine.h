// The interpreter of event scripts.
#pragma once

#include "foundation/UTypes.h"

class TFaction;
class TGroup;
class TRegion;

/// One event of a file in the Events folder, as a hazard, decision, structure, research or treaty runs it.
struct TSubScript {
    struct Replacement {
        std::string Tag, Value;
    };

    std::string FileName;
    std::string EventName;
    std::string ReportPath; ///< without extension
    std::vector<Replacement> Replacements = {};

    // What the event finds selected.
    TFaction* Faction = nullptr;
    TRegion* Region = nullptr;
    TGroup* Group = nullptr;
};

class TScriptEngine {
public:
    bool Parsing = false; ///< a script is being run

    /// Runs the event on an engine of its own. True when its conditions held and its actions were entered.
    static bool TriggerEvent(const TSubScript& script);
    /// The faction's view of the region that the command SelectRegInArea would draw with these options, if any.
    static TRegion* SelectRegionInArea(TFaction& faction, int areaUID, std::string_view options);
};
