// A unit that is put into the game only to try a path.
#pragma once

#include <optional>

class TFaction;
class TGroup;
class TSubUnit;

/// It leaves the game again on every way out of its scope.
class TPathProbe {
public:
    /// Throws when the unit cannot be made.
    TPathProbe(TFaction& faction, int regionUID, int unitDefUID, const char* name);
    ~TPathProbe();
    TPathProbe(const TPathProbe&) = delete;
    TPathProbe& operator=(const TPathProbe&) = delete;

    TSubUnit& Element() const;
    /// The days that the way takes; nothing when there is none.
    std::optional<int> FindWay(int fromUID, int toUID) const;

    /// The line for a faction that has no asset unit to make a probe of.
    static void ReportNoAssetUnit(const char* operation);

private:
    TFaction& Faction;
    TGroup& Group;
};
