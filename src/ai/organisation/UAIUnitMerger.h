// Filling the computer's divisions with the other units of their groups: ai/organisation/UAIUnitMerger.cpp
#pragma once

#include "forces/groups/UGroup.h"

/// Divisions are built around a staff element, or with rulCombi around a leader.
enum class DivisionsBy : bool { Staff, Leader };

class TAIUnitMerger {
public:
    TAIUnitMerger(TUnit& division, DivisionsBy regime) : Division(division), Regime(regime) {}

    /// Beyond what the rules allow: a division takes no specialists, and few skirmishers and horsemen.
    bool CanMergeIntoUnit(TUnit& partner) const;
    /// False when the partner is missing or does not fit.
    bool MergeIntoUnit(TUnit* partner);
    /// Draws a unit of the division's group by its hits and, when that does not fit, one by lot.
    bool MergeDrawnUnit();

private:
    TUnit* DrawPartner(WeighByHits byHits) const;

    TUnit& Division;
    DivisionsBy Regime;
};

/// It has fewer elements than that percentage of the most that a unit may have.
bool IsSmallerThan(const TUnit& unit, int percent);
/// A division that has room for more elements.
bool IsOpenDivision(const TUnit& unit);

/// With more loose units than this, a group can fill a division.
inline constexpr int DivisionFodder = 6;
/// Draws a group of the unit's region; nothing unless it is another one that can fill the unit.
TGroup* DrawHostFor(const TUnit& division);
void TransferDivision(const char* tag, TUnit& division, TGroup& host);
