// What the works cost that forces carry out: forts, depots, demolitions and railways.
#pragma once

#include <array>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "forces/UForceTypes.h"
#include "foundation/UAssets.h"

class TGroup;
class TUnit;

namespace Works {
inline constexpr int FortDemolitionDays = 15, DepotDemolitionDays = 5;
inline constexpr int RailRepairDays = 10, RailRepairDaysWithEngineers = 5;
inline constexpr int FortDemolitionVP = 3, RailRepairWSU = 3;

/// The special orders for them, in the order in which they are carried out. A structure is only begun; the others keep
/// the force until they are done.
inline constexpr std::array Buildings{SpecialOrder::BuildFort, SpecialOrder::BuildDepot};
inline constexpr std::array Lasting{SpecialOrder::DestroyFort, SpecialOrder::DestroyDepot, SpecialOrder::RebuildRail};
/// With the tearing up of railways, which takes no days.
inline constexpr std::array All{SpecialOrder::BuildFort,    SpecialOrder::BuildDepot,  SpecialOrder::DestroyFort,
                                SpecialOrder::DestroyDepot, SpecialOrder::RebuildRail, SpecialOrder::DestroyRail};
} // namespace Works

// --- Orders of several days: forces/groups/UGroup_SpecialOrders.cpp

/// The special order that takes its days now, which stands before its others of several days. -1 when there is none.
int GetOrderUnderWay(const TGroup& group);

// --- Their days, units and price: forces/groups/UGroup_Building.cpp

/// What it works before it marches. A fort or a depot is only begun.
int GetDaysOfWorks(const TGroup& group);
/// The same without the work that is under way.
int GetDaysOfWorksAhead(const TGroup& group);
/// Of one of them.
int GetDaysOfWork(const TGroup& group, int order);
/// Until it has done that one. What it does first counts too: its trenches, what is under way, and earlier works.
int GetDaysUntilDone(const TGroup& group, int order);
/// A force that stays first finishes trenches of which it has dug half.
int GetDaysOfDigging(const TGroup& group);
/// Whether nothing is left of it when its fort or depot has been begun, as of a lone supply train.
bool IsSpentOnWorks(const TGroup& group);

/// Those that it would give for a fort or depot; none when it can't.
std::vector<TUnit*> ListUnitsForBuilding(const TGroup& group, int order);

/// To try an order on; `without` are units of the force.
std::unique_ptr<TGroup> CopyForce(const TGroup& group, const std::set<const TUnit*>& without = {});
/// To reckon with: a copy without the units that its fort or depot will take.
std::unique_ptr<TGroup> CopyAfterWorks(const TGroup& group);
/// The force that will march: itself, or such a copy if it will lack units.
std::shared_ptr<const TGroup> GetForceAfterWorks(const TGroup& group);

/// What the order builds, tears down or repairs.
std::string NameWork(int order);

/// What the nation will pay for the works that the force has been told to do.
TCosts GetPriceOfWorks(const TGroup& group);
