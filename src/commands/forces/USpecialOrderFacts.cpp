// Whether a special order can be given, why not, and at what price.
#include "commands/forces/USpecialOrderFacts.h"

#include "commands/USelection.h"
#include "commands/forces/UMarchRefusals.h"
#include "commands/forces/UUnitCombination.h"
#include "commands/nation/UShortfall.h"
#include "factions/UFactionTypes.h"
#include "factions/military/USlights.h"
#include "forces/UDisbanding.h"
#include "forces/UWorks.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UScreenTexts.h"
#include "rules/UStrucDef.h"
#include "settings/URuleModes.h"

using namespace SpecialOrder;

namespace {

using TReason = TOrderFacts::TReason;

// --- Why it can't be given

TReason WhyNotBuilt(const TGroup& group, int order) {
    const std::string place = group.TellStrucRefusal(order);
    const bool isPoor = place.empty() && !group.CanPayStruc(order);
    return {order == BuildFort ? "strSpecFortNo" : "strSpecDepotNo", "", isPoor ? strNotEnoughAssetStruc : place};
}

/// No structure lies below the lowest level.
TReason WhyItStands(const TGroup& group, const TStructure& structure, std::string_view onlyBelowLevel) {
    constexpr int lowest = 1;
    const int limit = structure.GetDef().NoRazeLevel;
    if (structure.IsBelowNoRazeLevel())
        return {group.CountLineUnits() > 0 ? "strGUI_CannotRazeNow" : "strGUI_RazingTakesTroops"};
    return limit > lowest ? TReason{onlyBelowLevel, Concat(limit)} : TReason{"strSpecDesStrucNo"};
}

/// A force razes nothing that belongs to others.
TReason WhyNotRazed(const TGroup& group, int order) {
    const TStructureList& own = group.GetFaction()->Regions->At(group.StartSubSpace).Structures;
    const TStructure *fort = own.FindFort(), *depot = own.FindDepot(), *city = own.FindCity();
    if (order == DestroyFort)
        return fort ? WhyItStands(group, *fort, "strSpecDesFortNo") : TReason{"strSpecFortNoFortThere"};
    if (depot) return WhyItStands(group, *depot, "strSpecDesDepotNo");
    return city ? WhyItStands(group, *city, "strSpecDesCityNo") : TReason{"strSpecDesStrucNo"};
}

TReason WhyNotRepaired(const TGroup& group, int) {
    const bool isPoor = GameSim->Regions->GetItem(group.StartSubSpace).HasBrokenRailway() &&
                        group.GetFaction()->GetWSU() < Works::RailRepairWSU;
    return {isPoor ? "strNotEnoughAssetStruc" : "strSpecRebuildRailNo"};
}

TReason WhyNoForcedMarch(const TGroup& group, int) {
    const bool mayDoSo = group.GetSpecOrderChance() > 0;
    return {"strSpecForcedMarchNo", "", mayDoSo ? "" : GetLocalString("strGUI_ForcedMarchTakes")};
}

TReason WhyNoJourney(const TGroup& group, int order) {
    const std::string overload = TellLackOfTransport(group, order);
    return {overload.empty() ? "strGUI_CannotTravel" : "", "", overload};
}

/// Guns in a fort need no order. Others take it only where the rules say so.
TReason WhyNoShelling(const TGroup& group, int) {
    if (group.IsNaval()) return {"strSpecBombardNo"};
    if (group.CanBombard() && group.IsInFort()) return {"strGUI_FortFiresByItself"};
    return {rulExtFortFiring ? "strSpecLandBombardNo" : "strGUI_OnlyFortsFire"};
}

TReason WhyNoSurrender(const TGroup& group, int) {
    const SurrenderBar bar = group.FindSurrenderBar();
    if (bar == SurrenderBar::NotBesieged) return {"strSpecSurrenderNo"};
    return {bar == SurrenderBar::NoQuarter ? "strGUI_NoPrisoners" : "strGUI_CannotSurrender"};
}

TReason WhyNotLeft(const TGroup& group, int order) {
    if (order == DismissGHQ) return {group.IsGHQStack() ? "strDismissGHQNotNow" : "strDismissGHQNo"};
    return {group.GetGHQGroup() ? "strDetachHQNotNow" : "strDetachHQNo"};
}

TReason WhyNoArmy(const TGroup& group, int) {
    if (group.IsGHQStack()) return {"strFormGHQIsArmy"};
    if (group.GetCommanderRank() < GHQLeaderRank) return {"strFormGHQNo"};
    if (const TGroup* army = group.GetGHQGroup()) return {"strGUI_AttachedAlready", army->GetName()};
    const TFaction& faction = *GameSim->PlayerFaction;
    const bool hasRoom = !faction.Military.FreeHQNames.empty() && faction.GetHQStacksLeft(CommandLevel::GHQ) > 0;
    return {hasRoom ? "strFormGHQNotNow" : "strFormGHQNoMore"};
}

const TGroup* FindArmyToJoin(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    return commander ? GameSim->PlayerFaction->FindNearestGHQ(group.StartSubSpace, commander->GetNationTag(),
                                                              WithinGHQRange::Yes)
                     : nullptr;
}

TReason WhyNoCorps(const TGroup& group, int) {
    const TFaction& faction = *GameSim->PlayerFaction;
    if (const TGroup* present = group.GetGHQGroup()) return {"strGUI_AttachedAlready", present->GetName()};
    if (group.IsGHQStack()) return {"strFormGHQIsArmy"};
    if (group.GetCommanderRank() < HQLeaderRank) return {"strAttachHQLowRank"};
    if (group.GetCommanderUnit()->GetCombinedCount() > 0)
        return {"strAttachHQCombined", group.GetCommander()->GetName()};
    if (faction.GetHQStacksLeft(CommandLevel::HQ) <= 0) return {"strAttachHQNoMore"};
    if (FindArmyToJoin(group)) return {"strAttachHQNotNow"};
    const TGroup* full = FirstWhere(faction.Groups, [&](const TGroup* army) {
        return army->GetFreeChildHQSlots() == 0 && army->HasInGHQRange(group.StartSubSpace);
    });
    return full ? TReason{"strAttachHQFull", full->GetName()} : TReason{"strAttachHQNo"};
}

/// He leads the first of the selected units whose leader can be promoted, or else the force.
const TSubUnit* FindLeaderToPromote(const TGroup& group) {
    const bool given = group.HasSpecOrder(PromoteLeader);
    const auto isMeant = [given](const TUnit* unit) {
        return unit->HasLeader() && (given ? unit->PromotionRequest == 1 : unit->GetLeader()->IsPromotable());
    };
    const TUnit* unit = given ? FirstWhere(group.Units, isMeant) : FirstWhere(Screen.Selection.Units, isMeant);
    return unit ? unit->GetLeader() : group.GetCommander();
}

/// That the whole force is held in place is told of each order.
TReason WhyNoPromotion(const TGroup& group, int) {
    const TSubUnit* leader = FindLeaderToPromote(group);
    if (!leader || !leader->IsPromotable()) return {"strPromotionNoHint"};
    return leader == group.GetCommander() ? TReason{} : TReason{"strPromotionNeedsCommand", leader->GetName()};
}

bool MayFormCommand(ForceAction force) {
    const TUnit* unit = GetFirstSelUnit();
    return unit && unit->CanUseSpecOrder(PrivilegedRecombine, force);
}

TCosts GetPriceOfCommand() {
    return {.Money = combCostMoney, .Conscripts = combCostConsc, .WSU = combCostWSU};
}

TReason WhyNoCommand(const TGroup&, int) {
    const TFaction& faction = *GameSim->PlayerFaction;
    if (MayFormCommand(ForceAction::No)) return {"strGUI_CommandTooDear", "", DescribeShortfall(GetPriceOfCommand())};
    if (MayFormCommand(ForceAction::Yes)) return {"strGUI_FormsNoCommandYet", GetFirstSelUnit()->GetDisplayName()};
    return faction.GetCombiUnitsLeft(DivisionCombiKind) > 0
               ? TReason{"strCantDoPrivCombOthersCauses", Concat(faction.CountCombiUnits())}
               : TReason{"strCantDoPrivCombNotEnough", Concat(faction.GetCombiAllowance(DivisionCombiKind))};
}

TReason WhyNotRedeployed(const TGroup& group, int) {
    if (rulStratRedeploy == RedeployMode::ByRail) return {"strGUI_RedeployByRailNo"};
    const TFaction& faction = *GameSim->PlayerFaction;
    const TUnit* unit = GetFirstSelUnit();
    const int most = faction.GetRedeployMax(), used = most - faction.GetRedeploysLeft();
    const std::string name = unit ? unit->GetDisplayName() : group.GetName();
    return {"", "", FormatLocal(strUnitCantRedeployReasons, {name, most, used})};
}

/// The other orders have one reason each.
constexpr std::pair<int, TReason (*)(const TGroup&, int order)> Reasons[] = {
    {BuildFort, WhyNotBuilt},
    {BuildDepot, WhyNotBuilt},
    {DestroyFort, WhyNotRazed},
    {DestroyDepot, WhyNotRazed},
    {RebuildRail, WhyNotRepaired},
    {ForcedMarch, WhyNoForcedMarch},
    {RailMove, WhyNoJourney},
    {RiverTransport, WhyNoJourney},
    {Bombard, WhyNoShelling},
    {Sortie,
     [](const TGroup& group, int) { return TReason{group.IsBesieged() ? "strGUI_CannotSally" : "strSpecToOutNo"}; }},
    {Surrender, WhyNoSurrender},
    {CreateGHQ, WhyNoArmy},
    {AttachToGHQ, WhyNoCorps},
    {DismissGHQ, WhyNotLeft},
    {DetachFromGHQ, WhyNotLeft},
    {PromoteLeader, WhyNoPromotion},
    {CombineUnits, [](const TGroup&, int) { return TReason{.Text = GetCombineHint()}; }},
    {Recruit, WhyNoCommand},
    {StrategicRedeploy, WhyNotRedeployed},
};

TReason FindReason(const TGroup& group, int order) {
    const auto* found = std::ranges::find(Reasons, order, [](const auto& row) { return row.first; });
    return found == std::end(Reasons) ? TReason{} : found->second(group, order);
}

// --- Whether it can be

bool CanRedeploy(const TGroup& group) {
    const TUnit* unit = GetFirstSelUnit();
    const bool goesAsUnit = unit && GameSim->PlayerFaction->CanRedeployAsUnit(*unit);
    return group.CanUseSpecOrder(StrategicRedeploy) && (rulStratRedeploy == RedeployMode::ByRail || goesAsUnit);
}

/// Some are for the selected units. Recruits are called off instead of being disbanded.
bool CanGive(const TGroup& group, int order) {
    switch (order) {
    case CombineUnits: return CanCombineSelected();
    case SplitUnit: return CanSplitSelected();
    case Recruit: return MayFormCommand(ForceAction::No) && DescribeShortfall(GetPriceOfCommand()).empty();
    case StrategicRedeploy: return CanRedeploy(group);
    case DistantUnload: return group.HasLandAndNavalUnits() && group.CanUseSpecOrder(order);
    case Bombard: return (group.IsNaval() || rulExtFortFiring) && group.CanUseSpecOrder(order);
    case Destruct:
    case Surrender: return group.AllUnitsHaveValue() || group.CanUseSpecOrder(order);
    default: return group.CanUseSpecOrder(order);
    }
}

/// A fort or depot stays ordered when the means for it are gone, but then nothing is built.
TOrderFacts::TState FindState(const TGroup& group, int order) {
    const bool lacksMeans = Contains(Works::Buildings, order) && !group.CanUseSpecOrder(order);
    if (IsSpecOrderGiven(group, order) && !lacksMeans) return TOrderFacts::Given;
    return CanGive(group, order) ? TOrderFacts::Offered : TOrderFacts::Refused;
}

// --- At what price

int CountDays(const TGroup& group, int order) {
    if (Contains(Works::Lasting, order)) return GetDaysUntilDone(group, order);
    const TStrucDef* def = Contains(Works::Buildings, order) ? StrucDefs.GetSpecOpStruc(order) : nullptr;
    return def ? GetDaysUntilDone(group, order) + def->Cost.Days : 0;
}

int GetChance(const TGroup& group, int order) {
    return order == Ambush ? group.GetAmbushChance() : order == ForcedMarch ? group.GetSpecOrderChance() : 0;
}

TCosts GetPrice(const TOrderFacts& facts) {
    switch (facts.Order) {
    case DestroyFort: return {.VP = Works::FortDemolitionVP};
    case RebuildRail: return {.WSU = Works::RailRepairWSU};
    case Recruit: return GetPriceOfCommand();
    case Destruct: return GetPriceOfDisbanding(facts.Group);
    case Surrender: return facts.Group.GetVPWorth();
    case PromoteLeader: return facts.Slighted ? GetPriceOfPromotionBefore(*facts.Slighted) : TCosts{};
    default: return facts.Slighted ? GetPriceOfSlight(*facts.Slighted) : TCosts{};
    }
}

const TSubUnit* FindLeader(const TGroup& group, int order) {
    return order == CreateGHQ ? group.GetCommander() : order == PromoteLeader ? FindLeaderToPromote(group) : nullptr;
}

/// What it costs, and who resents it.
void AddPrice(TOrderFacts& facts) {
    if (facts.Order == DismissGHQ) facts.Slighted = facts.Group.GetGHQLeader();
    if (facts.Leader)
        facts.Slighted = facts.Order == CreateGHQ
                             ? FindPassedOver(*facts.Leader)
                             : FindAngeredByPromotion(*facts.Leader, ListPromoted(*facts.Group.GetFaction()));
    facts.Price = GetPrice(facts);
}

} // namespace

bool IsDoneAtOnce(int order) {
    return Contains(std::array{CreateGHQ, DismissGHQ, AttachToGHQ, DetachFromGHQ, CombineUnits, SplitUnit, Recruit},
                    order);
}

bool IsSpecOrderGiven(const TGroup& group, int order) {
    const TUnit* unit = GetFirstSelUnit();
    // Only a lone leader can give up his command again.
    if (order == Recruit) return unit && unit->IsLeaderOnly() && unit->HasCombiKind();
    if (IsDoneAtOnce(order)) return false; // whatever a file says
    if (order != StrategicRedeploy || rulStratRedeploy != RedeployMode::Simple) return group.HasSpecOrder(order);
    return unit && (unit->RedeployRegion > 0 || Screen.RegionPick.For == TRegionPick::Purpose::Redeployment);
}

TOrderFacts DecideOrder(const TGroup& group, int order) {
    TOrderFacts facts{.Group = group, .Order = order, .State = FindState(group, order)};
    if (facts.State == TOrderFacts::Refused) facts.Reason = FindReason(group, order);
    facts.Days = CountDays(group, order);
    facts.Chance = GetChance(group, order);
    facts.Army = order == AttachToGHQ ? FindArmyToJoin(group) : group.GetGHQGroup();
    facts.Leader = FindLeader(group, order);
    AddPrice(facts);
    return facts;
}

TOrderFacts DecidePromotion(const TUnit& unit) {
    TOrderFacts facts{.Group = *unit.GetParentGroup(), .Order = PromoteLeader, .Leader = unit.GetLeader()};
    if (unit.PromotionRequest == 1)
        facts.State = TOrderFacts::Given;
    else if (facts.Leader && facts.Leader->IsPromotable())
        facts.State = TOrderFacts::Offered;
    else
        facts.Reason = {"strPromotionNoHint"};
    AddPrice(facts);
    return facts;
}
