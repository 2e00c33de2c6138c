// The repairs of damaged ships: how fast they go, and what they take.
#include "factions/military/UShipRepairs.h"

#include "factions/UFaction.h"
#include "forces/elements/USubUnit.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"
#include "foundation/maths/UNumbers.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/structures/UStructures.h"
#include "world/views/URegion.h"

namespace {

/// The values of bldNavalBaseNeeds: what a dockyard does for repairs.
constexpr int DockyardHelps = 1, DockyardNeeded = 2;
constexpr std::string_view NavalRepair = "*NavalRepair*";
constexpr int TribalRate = 15, SupportShipsRate = 10, RatePerNavalRepair = 5;
constexpr int MaterialPercent = 50;

bool IsInRepair(const TSubUnit& ship, const TRegion& view) {
    return ship.IsNavalClass() && ship.Refit == 0 && ship.Hits < ship.MaxHits() && ship.GetUnit()->IsSupplied() &&
           !ship.GetUnit()->IsNewRecruit() && FindsDock(ship, view);
}

} // namespace

int GetRecoveryValue(const TStructure& structure) {
    if (!structure.IsBuilt()) return 0;
    const TStrucDef& def = structure.GetDef();
    return def.RecoverRate * (def.RecovUseLevel ? structure.Level : 1);
}

int GetShipRepairRate(const TRegion& view) {
    int rate = view.GetFaction().IsTribal() ? TribalRate : 0;
    for (const TStructure* structure : view.Structures)
        if (structure->GetDef().RecovKind == ModelClass::Naval) rate += GetRecoveryValue(*structure);
    if (view.FindHarbor() && view.CountMatchingElements({Family::NavalEngineer}) > 0) rate += SupportShipsRate;
    if (bldNavalBaseNeeds == DockyardHelps)
        rate += RatePerNavalRepair * std::max(0, view.Structures.GetMaxAttribute(NavalRepair, OnlyBuilt::Yes));
    return std::min(100, rate * NumTurnsInRow);
}

bool FindsDock(const TSubUnit& ship, const TRegion& view) {
    return bldNavalBaseNeeds != DockyardNeeded || view.GetFaction().IsComputerPlayer() ||
           view.Structures.HasAttribute(NavalRepair, OnlyBuilt::Yes) ||
           (ship.HasAttribute(CommerceShipTag) && view.IsCommerceZone());
}

TRepairPrice GetRepairPrice(const TSubUnit& ship, double share) {
    const TCosts& price = ship.GetModel().Cost;
    const double material = share * MaterialPercent / 100;
    return {.Money = material * price.Money, .WSU = material * price.WSU, .Conscripts = share * price.Conscripts};
}

TCosts ForecastShipRepairs(const TFaction& faction) {
    TRepairPrice sum{};
    if (rulRecoverHit != AdvancedRecovery || rulShipsUseRepl) return {};
    for (const TGroup* group : faction.Groups) {
        const TRegion* view = group->IsNaval() ? faction.Regions->Find(group->StartSubSpace) : nullptr;
        if (!view || (group->IsBesieged() && !view->HarborOperating)) continue;
        for (const TSubUnit* ship : group->Elements()) {
            if (!IsInRepair(*ship, *view)) continue;
            const double maximum = ship->MaxHits(), repaired = maximum * GetShipRepairRate(*view) / 100;
            const TRepairPrice price =
                GetRepairPrice(*ship, std::min(std::max(1.0, repaired), maximum - ship->Hits) / maximum);
            for (const auto part : {&TRepairPrice::Money, &TRepairPrice::WSU, &TRepairPrice::Conscripts})
                sum.*part += price.*part;
        }
    }
    TCosts costs;
    costs.Money = Round(sum.Money);
    costs.WSU = Round(sum.WSU);
    costs.Conscripts = Round(sum.Conscripts);
    return costs;
}
