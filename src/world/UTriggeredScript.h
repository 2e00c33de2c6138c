// Running the event that a definition names: that of a decision, hazard, structure, research or treaty.
#pragma once

#include <string_view>

class TFaction;
class TGroup;

struct TScriptTrigger {
    std::string_view FileName, EventName;
    std::string_view Source; ///< the name of what triggers it, for the report's file name
    TFaction& Faction;
    int RegionUID;
    TGroup* Group = nullptr;
    const TFaction* Partner = nullptr; ///< in a treaty
};

/// Runs it with the faction, region and group selected, and the faction's tag in place of "*FacTag*" and "XXX", that
/// of the partner in place of "YYY".
/// True when the event's actions ran.
bool RunTriggeredScript(const TScriptTrigger& trigger);
