// What the player reads of a special order.
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "factions/UFactionTypes.h"
#include "forces/UDisbanding.h"
#include "forces/UWorks.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "rules/UStrucDef.h"
#include "rules/UStrucNeeds.h"
#include "settings/URuleModes.h"

#include <map>

using namespace SpecialOrder;

namespace {

using Facts = TOrderFacts;

std::string Say(std::string_view key, std::initializer_list<TLocalArgument> arguments = {}) {
    return FormatLocal(GetLocalString(key), arguments);
}

// --- Works

std::string NameOfNeed(int type) {
    switch (type) {
    case StrucNeed::Money: return strMoneys;
    case StrucNeed::Conscripts: return strConscripts;
    case StrucNeed::WarSupply: return strWSUs;
    case SubType::Supply: return Say("strSupplyUnits");
    default: return LowerCase(UnitTypeLabel(type));
    }
}

std::string TellNeeds(const Lines& needs) {
    return Concat(Say("strBuildingUsesUp"), " ", Join(needs, ", "));
}

/// The units that the force gives for it are gone, which nobody expects: the only siege guns, perhaps.
Lines ListNeeds(const TGroup& group, const TStrucDef& def, int order) {
    // Which of several alike it will be is only known when the turn is hosted.
    std::map<std::string, int> units;
    for (const TUnit* unit : ListUnitsForBuilding(group, order)) ++units[unit->GetUnitDef().Name];
    Lines needs;
    for (const auto& [name, count] : units) needs.push_back(Concat(name, " @", count));
    const int firstUnnamed = needs.empty() ? 0 : StrucNeed::Money;
    for (const TStrucDef::TElementCost& need : def.Elements)
        if (need.Type >= firstUnnamed) needs.push_back(Concat(NameOfNeed(need.Type), " @", need.Amount));
    return needs;
}

/// What stands there already gets another level, and at once.
void TellWorks(Lines& told, const Facts& facts) {
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(facts.Order);
    if (!def) return;
    const TStructure* standing =
        facts.Group.GetFaction()->Regions->At(facts.Group.StartSubSpace).Structures.FindByDef(def->UID);
    if (standing && facts.State != Facts::Refused)
        told = {Say(facts.IsGiven() ? "strGUI_WorksGrow" : "strGUI_EnlargeWorks",
                    {LowerCase(def->Name), standing->Level + 1})};
    told.push_back(TellNeeds(ListNeeds(facts.Group, *def, facts.Order)));
}

void TellPriceOfRazing(Lines& told, const Facts& facts) {
    if (!facts.IsGiven()) told.push_back(Say("strRazingCosts", {MarkNumber(facts.Price.VP)}));
}

void TellRazingOfDepot(Lines& told, const Facts& facts) {
    const TStructureList& own = facts.Group.GetFaction()->Regions->At(facts.Group.StartSubSpace).Structures;
    if (own.FindDepot() && own.FindDepot() == own.FindRazeableDepot())
        told = {Say(facts.IsGiven() ? "strSpecDesDepot" : "strSpecToDesDepot", {facts.Days})};
}

/// What our own works will lack.
void TellLossOfRailway(Lines& told, const Facts& facts) {
    const TRegion& view = facts.Group.GetFaction()->Regions->At(facts.Group.StartSubSpace);
    if (rulEconomyMode < RuleMode::Advanced || view.GetCmn().Owner != facts.Group.GetFaction()) return;
    const auto makesGoods = [](const TStructure& structure) { return structure.HasOutputs(); };
    if (view.IsCapitalOrKey(OnlyUncontested::Yes))
        told.push_back(Say("strTornRailwayStopsWorks"));
    else if (view.Structures.CountIf(makesGoods) > 0)
        told.push_back(Say("strTornRailwaySlowsWorks"));
}

void TellPriceOfRepair(Lines& told, const Facts& facts) {
    if (facts.IsOffered() || facts.Reason.Key == "strNotEnoughAssetStruc")
        told.push_back(TellNeeds({Concat(NameOfNeed(StrucNeed::WarSupply), " ", MarkNumber(facts.Price.WSU))}));
}

/// The order is kept for the marches to come.
void TellLackOfTown(Lines& told, const Facts& facts) {
    const int region = facts.Group.EndSubSpace;
    if (RegionDefs.IsLandRegion(region) && !GameSim->Regions->GetItem(region).Structures.FindCityScape())
        told.push_back(Say("strNoTownToEnter", {RegionDefs.Get(region)->Name}));
}

void TellSortie(Lines& told, const Facts& facts) {
    told = {Say(facts.IsGiven() ? "strSpecOutCity" : "strSpecToOut",
                {GameSim->Regions->GetPlaceName(facts.Group.StartSubSpace)})};
}

// --- Marching and fighting

/// Nobody slips past an enemy who comes to him.
void TellWhereItEvades(Lines& told, const Facts& facts) {
    if (!facts.Group.IsMoving())
        told.push_back(Say(facts.Group.IsLand() ? "strGUI_EvadesOnMarch" : "strGUI_EvadesUnderWay"));
}

void TellThatItLapses(Lines& told, const Facts& facts) {
    if (!facts.Group.IsMoving()) told.push_back(Say("strGUI_LapsesWithoutMarch"));
}

void TellForcedMarch(Lines& told, const Facts& facts) {
    if (!facts.IsGiven()) return TellThatItLapses(told, facts);
    if (!facts.Group.IsMoving()) told = {Say("strGUI_ForcedMarchAhead", {facts.Chance})};
}

/// On its way, or on any way out of its region while the order may still lead it there.
template <class Test>
bool AnyLeg(const TGroup& group, int order, Test test) {
    for (int leg = 1; leg < group.Path.Count(); ++leg)
        if (test(group.Path[leg - 1], group.Path[leg])) return true;
    const auto leads = [&](const TRegionLink& link) { return test(group.StartSubSpace, link.UID); };
    return (!group.IsMoving() || !group.HasSpecOrder(order)) &&
           std::ranges::any_of(RegionDefs.Get(group.StartSubSpace)->Links, leads);
}

void TellRailway(Lines& told, const Facts& facts) {
    const TFaction& faction = *facts.Group.GetFaction();
    const int free = faction.GetFreeRail(RawCapacity::Yes),
              left = facts.IsGiven() ? free : free - facts.Group.GetShippingWeight();
    if (!AnyLeg(facts.Group, RailMove,
                [&](int from, int to) { return faction.AreRegionsConnected(from, to, UsableRail::Yes); }))
        told.push_back(Say("strGUI_NoRailways"));
    else if (left < faction.GetLeastTrainsForSupply())
        told.push_back(Say("strNoTrainsForSupply"));
    TellThatItLapses(told, facts);
}

void TellBoats(Lines& told, const Facts& facts) {
    if (!AnyLeg(facts.Group, RiverTransport,
                [](int from, int to) { return RegionDefs.IsWaterRegion(from) || RegionDefs.IsWaterRegion(to); }))
        told.push_back(Say("strGUI_NoWaterways"));
    TellThatItLapses(told, facts);
}

/// It can be ordered in port.
void TellThatItTakesTheSea(Lines& told, const Facts& facts) {
    if (facts.Group.IsInHarbor() && !facts.Group.IsMoving() && facts.Group.CanUseSpecOrder(facts.Order))
        told.push_back(Say("strGUI_OnlyAtSea"));
}

/// From the waters to which it is sent, or where it lies. On the map it may seem to lie off others.
void TellShelling(Lines& told, const Facts& facts) {
    told.push_back(Say("strShelledFireBack"));
    if (const int waters = facts.Group.EndSubSpace; RegionDefs.IsWaterRegion(waters)) {
        Lines coasts;
        for (const int region : GameSim->Regions->GetRegionsInGunRange(waters))
            if (RegionDefs.IsLandRegion(region)) coasts.push_back(RegionDefs.Get(region)->Name);
        told.push_back(Say(coasts.empty() ? "strNoCoastInRange" : "strCoastsInRange",
                           {RegionDefs.Get(waters)->Name, Join(coasts, ", ")}));
    }
    TellThatItTakesTheSea(told, facts);
}

void TellLanding(Lines& told, const Facts& facts) {
    if (const int shore = facts.Group.StratRedeployTarget; facts.IsGiven() && RegionDefs.IsRegion(shore))
        told = {Say("strSpecDistUnloadON", {RegionDefs.Get(shore)->Name})};
}

// --- The end of its service

/// In the field it all is lost.
std::string TellRefund(const TGroup& group) {
    const TCosts refund = IsRefunded(group) ? GetRefundOfDisbanding(group) : TCosts{};
    Lines parts;
    for (const auto& [need, amount] : {std::pair(StrucNeed::Money, refund.Money),
                                       {StrucNeed::Conscripts, refund.Conscripts},
                                       {StrucNeed::WarSupply, refund.WSU}})
        if (amount > 0) parts.push_back(Concat(NameOfNeed(need), " ", MarkNumber(amount)));
    return parts.empty() ? "" : Say("strDisbandReturns", {Join(parts, ", ")});
}

void TellEndOfService(Lines& told, const Facts& facts) {
    const int vp = facts.Price.VP, morale = facts.Price.Morale;
    if (facts.Group.AllUnitsHaveValue())
        told = {Say("strGUI_DisbandBeingBuilt")};
    else if (facts.Order == Surrender)
        told = {Say("strSpecSurrender", {vp, morale})};
    else
        told = {vp == 0 && morale == 0 ? Say("strGUI_DisbandFreely") : Say("strSpecDestruct", {vp, morale}),
                TellRefund(facts.Group)};
}

// --- Command

/// Its command penalty outside the army that it belongs to, or is; empty when that is no worse.
std::string TellLossOfHeadquarters(const TGroup& group) {
    const std::unique_ptr<TGroup> alone = CopyAfterWorks(group);
    alone->Chain = {};
    const int penalty = alone->GetStackCmdPenaltyDefault();
    return penalty > group.GetStackCmdPenaltyDefault() ? Say("strFightsOutsideArmy", {group.GetName(), penalty}) : "";
}

void TellNewArmy(Lines& told, const Facts& facts) {
    const std::string& leader = facts.Leader->GetName();
    told = {Say("strFormGHQNoCost", {leader})};
    if (!facts.Slighted) return;
    const TGroup* force = facts.Slighted->GetGroup();
    told = {Say("strFormGHQWillCost", {leader, facts.Slighted->GetName(), force ? force->GetStartRegionName() : "",
                                       leader, facts.Price.Morale, facts.Price.VP})};
}

void TellEndOfArmy(Lines& told, const Facts& facts) {
    if (!facts.Slighted) return;
    told = {Say("strDismissArmyCost",
                {facts.Slighted->GetName(), facts.Group.GetName(), facts.Price.Morale, facts.Price.VP}),
            TellLossOfHeadquarters(facts.Group)};
    for (const TGroup* corps : facts.Group.Chain.ChildHQStacks) told.push_back(TellLossOfHeadquarters(*corps));
}

void TellAttachment(Lines& told, const Facts& facts) {
    told = {Say("strAttachHQ", {facts.Army->GetName(), facts.Army->GetStartRegionName()}), TellReach(*facts.Army)};
}

void TellDetachment(Lines& told, const Facts& facts) {
    told = {Say("strDetachHQ", {facts.Group.GetName(), facts.Army->GetName()}), TellLossOfHeadquarters(facts.Group)};
}

void TellPromotion(Lines& told, const Facts& facts) {
    if (!facts.Leader) return; // he has gone since it was ordered
    const std::string& leader = facts.Leader->GetName();
    told = {Say("strPromotionOkHint", {leader})};
    if (!facts.Slighted) return;
    const std::string& senior = facts.Slighted->GetName();
    told = {Say("strPOLCostLowerSenNewRankHint", {leader, senior, facts.Price.Morale, facts.Price.VP, senior})};
}

// --- The selected units

/// A leader keeps his command as long as he has troops.
void TellSplit(Lines& told, const Facts& facts) {
    const TUnit& unit = *GetFirstSelUnit();
    if (facts.Group.IsMoving()) told.push_back(Say("strSplitEndsMarch"));
    if (unit.HasCombiKind() && unit.HasLeader()) told.push_back(Say("strSplitEndsCommand"));
}

/// What the rules ask for it, and how many there may be.
void TellCommand(Lines& told, const Facts& facts) {
    if (facts.IsGiven()) return;
    const TFaction& faction = *GameSim->PlayerFaction;
    const int allowance = faction.GetCombiAllowance(DivisionCombiKind),
              formed = allowance - faction.GetCombiUnitsLeft(DivisionCombiKind);
    const auto& price = facts.Price;
    told = {price == TCosts{} ? Say("strDoPrivCombinationNoCost", {formed, allowance})
                              : Say("strDoPrivCombination", {price.Money, price.WSU, price.Conscripts, formed,
                                                             allowance, faction.CountCombiUnits()})};
}

void TellRedeployment(Lines& told, const Facts& facts) {
    const bool byRail = rulStratRedeploy == RedeployMode::ByRail;
    const TUnit* unit = byRail ? nullptr : GetFirstSelUnit();
    const std::string name = unit ? unit->GetDisplayName() : facts.Group.GetName();
    const int target = byRail                             ? facts.Group.StratRedeployTarget
                       : unit && unit->RedeployRegion > 0 ? facts.Group.StartSubSpace
                                                          : 0;
    if (!facts.IsGiven())
        told = {byRail ? Say("strGUI_RedeployByRail", {name})
                       : Say("strUnitCanRedeploy", {name, GameSim->PlayerFaction->GetRedeploysLeft()}),
                unit && unit->HasLeader() ? Say("strRedeployedLeadsWorse") : ""};
    else if (target > 0)
        told = {Say("strUnitRedeployed", {name, RegionDefs.Get(target)->Name})};
}

// --- The table

constexpr int AnyForce = -1, Land = ForceKind::Land, Naval = ForceKind::Naval;

struct TOrderTexts {
    int Order, Kind;
    const char *Refused, *Offered, *Given;       ///< keys; empty where more than days or a chance go into the text
    void (*Add)(Lines&, const Facts&) = nullptr; ///< further sentences, or others in their place
    bool AddsToRefusal = false;
};

constexpr TOrderTexts Texts[] = {
    {BuildFort, AnyForce, "", "strSpecToFort", "strSpecFort", TellWorks, true},
    {BuildDepot, AnyForce, "", "strSpecToDepot", "strSpecDepot", TellWorks, true},
    {DestroyFort, Land, "", "strSpecToDesFort", "strSpecDesFort", TellPriceOfRazing},
    {DestroyDepot, Land, "", "strSpecToDesStruc", "strSpecDesStruc", TellRazingOfDepot},
    {DestroyRail, Land, "strSpecDesRailNo", "strSpecDesRail", "strSpecDesRail", TellLossOfRailway},
    {RebuildRail, Land, "", "strSpecRebuildRail", "strSpecRebuildRail", TellPriceOfRepair, true},
    {EnterStructure, Land, "strSpecInCityNo", "strSpecToIn", "strSpecInCity", TellLackOfTown},
    {Sortie, Land, "", "", "", TellSortie},
    {Ambush, Land, "strSpecAmbushNo", "strSpecToAmbush", "strSpecAmbush"},
    {ForcedMarch, Land, "", "strSpecToForcedMarch", "strSpecForcedMarch", TellForcedMarch},
    {EvadeCombat, Land, "strSpecEvadeFightLandNo", "strSpecEvadeFightLand", "strSpecEvadeFightLand", TellWhereItEvades},
    {EvadeCombat, Naval, "strSpecEvadeFightNavNo", "strSpecEvadeFightNav", "strSpecEvadeFightNav", TellWhereItEvades},
    {SynchMove, Land, "strSpecSynchMoveNo", "strSpecSynchMove", "strSpecSynchMove"},
    {Bombard, Land, "", "strSpecToLandBombard", "strSpeclandBombard"},
    {Bombard, Naval, "", "strSpecToBombard", "strSpecBombard", TellShelling},
    {NavalIntercept, Naval, "strNavInterceptNo", "strToNavIntercept", "strNavIntercept", TellThatItTakesTheSea},
    {RailMove, Land, "", "strSpecRailMove", "strSpecRailMove", TellRailway},
    {RiverTransport, Land, "", "strSpecRiverMove", "strSpecRiverMove", TellBoats},
    {DistantUnload, Naval, "strSpecDistUnloadNo", "strSpecDistUnload", "strDistUnloadChooseRegion", TellLanding},
    {Destruct, AnyForce, "strSpecDestructNo", "", "", TellEndOfService},
    {Surrender, Land, "", "", "", TellEndOfService},
    {CreateGHQ, Land, "", "", "", TellNewArmy},
    {DismissGHQ, Land, "", "", "", TellEndOfArmy},
    {AttachToGHQ, Land, "", "", "", TellAttachment},
    {DetachFromGHQ, Land, "", "", "", TellDetachment},
    {PromoteLeader, AnyForce, "", "", "", TellPromotion},
    {CombineUnits, AnyForce, "", "strCombineUnit", ""},
    {SplitUnit, AnyForce, "strDetachFromUnitNo", "strDetachFromUnit", "", TellSplit},
    {Recruit, AnyForce, "", "", "strRemovePrivCombination", TellCommand},
    {StrategicRedeploy, AnyForce, "", "", "strUnitRedeployProcedure", TellRedeployment},
};

/// Why the force takes few orders at all in this turn.
std::string TellHindrance(const TGroup& group, int order) {
    if (order == CombineUnits || order == SplitUnit || order == Recruit) return "";
    if (group.HasFixedUnit() && !TGroup::IsFixedUnitException(order)) return strFixedGroupNoMove;
    return group.IsActivated() || TGroup::IsPlayerOrder(order) ? "" : Say("strGUI_CommanderNotReady");
}

} // namespace

std::string TellOrder(const TOrderFacts& facts) {
    const auto* row = std::ranges::find_if(Texts, [&](const TOrderTexts& texts) {
        return texts.Order == facts.Order && (texts.Kind == AnyForce || texts.Kind == facts.Group.GetKind());
    });
    if (row == std::end(Texts)) return "";
    const bool isRefused = facts.State == TOrderFacts::Refused;
    const std::string_view reason = facts.Reason.Key.empty() ? row->Refused : facts.Reason.Key;
    Lines told = isRefused ? Lines{Say(reason, {facts.Reason.Name}), facts.Reason.Text}
                           : Lines{Say(facts.IsGiven() ? row->Given : row->Offered, {facts.Days + facts.Chance})};
    if (row->Add && (!isRefused || row->AddsToRefusal)) row->Add(told, facts);
    if (isRefused) told.push_back(TellHindrance(facts.Group, facts.Order));
    std::erase(told, "");
    return Join(told, "\xA7");
}

std::string TellOrder(const TOrderFacts& facts, std::string_view order) {
    const std::string told = TellOrder(facts);
    return Concat(order, told.substr(std::min(told.find('\xA7'), told.size())));
}
