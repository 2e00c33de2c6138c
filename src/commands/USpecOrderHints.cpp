// The rules of the special orders, told to the player: the order as it runs, the offer to give it, or why it cannot be.
#include "commands/USpecOrderHints.h"

#include "combat/administration/USlights.h"
#include "commands/UForceTexts.h"
#include "commands/USelection.h"
#include "commands/UShortfall.h"
#include "commands/UUnitCombination.h"
#include "factions/UFactionTypes.h"
#include "forces/UDisbanding.h"
#include "forces/UWorks.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "rules/UStrucDef.h"
#include "rules/UStrucNeeds.h"
#include "settings/URuleModes.h"

#include <map>

using namespace SpecialOrder;

namespace {

using Hint = TSpecOrderHint;

Hint Offer(std::string text) {
    return {std::move(text), true};
}

/// The player is asked first.
Hint OfferAtPrice(std::string text) {
    return {std::move(text), true, true};
}

Hint Tell(std::string text) {
    return {std::move(text), false};
}

Hint Choose(const TGroup& group, int order, const std::string& given, const std::string& offered,
            const std::string& refused) {
    if (group.HasSpecOrder(order)) return Tell(given);
    return group.CanUseSpecOrder(order) ? Offer(offered) : Tell(refused);
}

Hint ByChance(const TGroup& group, int order, int chance, const std::string& given, const std::string& offered,
              const std::string& refused) {
    if (group.HasSpecOrder(order)) return Tell(FormatLocal(given, {chance}));
    return group.CanUseSpecOrder(order) ? Offer(FormatLocal(offered, {chance})) : Tell(refused);
}

// --- Structures

const TStructureList& StructuresAt(const TGroup& group) {
    return GameSim->Regions->GetItem(group.StartSubSpace).Structures;
}

/// A force razes nothing that belongs to others.
const TStructureList& OwnStructuresAt(const TGroup& group) {
    return group.GetFaction()->Regions->At(group.StartSubSpace).Structures;
}

std::string NameOfNeed(int type) {
    switch (type) {
    case StrucNeed::Money: return strMoneys;
    case StrucNeed::Conscripts: return strConscripts;
    case StrucNeed::WarSupply: return strWSUs;
    case SubType::Supply: return GetLocalString("strSupplyUnits");
    default: return LowerCase(UnitTypeLabel(type));
    }
}

/// The units that the force gives for it are gone, which nobody expects: the only siege guns, perhaps.
std::string DescribeNeeds(const TGroup& group, int order) {
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(order);
    if (!def) return "";
    // Which of several alike it will be is only known when the turn is hosted.
    std::map<std::string, int> units;
    for (const TUnit* unit : ListUnitsForBuilding(group, order)) ++units[unit->GetUnitDef().Name];
    Lines needs;
    for (const auto& [name, count] : units) needs.push_back(Concat(name, " @", count));
    const int firstUnnamed = needs.empty() ? 0 : StrucNeed::Money;
    for (const TStrucDef::TElementCost& need : def->Elements)
        if (need.Type >= firstUnnamed) needs.push_back(Concat(NameOfNeed(need.Type), " @", need.Amount));
    return Concat("\xA7", GetLocalString("strBuildingUsesUp"), " ", Join(needs, ", "));
}

/// The order stays given when the means for it are gone, but then nothing is built. What stands there already gets
/// another level, and at once.
Hint Build(const TGroup& group, int order, const std::string& given, const std::string& offered,
           const std::string& refused) {
    const TStrucDef* def = StrucDefs.GetSpecOpStruc(order);
    if (!def || !group.CanUseSpecOrder(order)) {
        const std::string place = group.TellStrucRefusal(order);
        const std::string reason = place.empty() && !group.CanPayStruc(order) ? strNotEnoughAssetStruc : place;
        return Tell(Concat(refused, reason.empty() ? "" : "\xA7", reason, DescribeNeeds(group, order)));
    }
    const bool isGiven = group.HasSpecOrder(order);
    const TStructure* standing = OwnStructuresAt(group).FindByDef(def->UID);
    const std::string text =
        standing ? FormatLocal(GetLocalString(isGiven ? "strGUI_WorksGrow" : "strGUI_EnlargeWorks"),
                               {LowerCase(def->Name), standing->Level + 1})
                 : FormatLocal(isGiven ? given : offered, {GetDaysUntilDone(group, order) + def->Cost.Days});
    return {text + DescribeNeeds(group, order), !isGiven};
}

Hint BuildFortHint(const TGroup& group) {
    return Build(group, BuildFort, strSpecFort, strSpecToFort, strSpecFortNo);
}

Hint BuildDepotHint(const TGroup& group) {
    return Build(group, BuildDepot, strSpecDepot, strSpecToDepot, strSpecDepotNo);
}

/// Why it cannot be razed. No structure lies below the lowest level.
std::string RefuseToRaze(const TGroup& group, const std::string& text, const TStructure& structure) {
    constexpr int lowest = 1;
    const int limit = structure.GetDef().NoRazeLevel;
    if (structure.IsBelowNoRazeLevel())
        return GetLocalString(group.CountLineUnits() > 0 ? "strGUI_CannotRazeNow" : "strGUI_RazingTakesTroops");
    return limit > lowest ? FormatLocal(text, {limit}) : strSpecDesStrucNo;
}

Hint RazeFortHint(const TGroup& group) {
    const TStructure* fort = OwnStructuresAt(group).FindFort();
    if (!fort) return Tell(strSpecFortNoFortThere);
    const std::string price = FormatLocal(GetLocalString("strRazingCosts"), {MarkNumber(Works::FortDemolitionVP)});
    return Choose(group, DestroyFort, FormatLocal(strSpecDesFort, {GetDaysUntilDone(group, DestroyFort)}),
                  Concat(strSpecToDesFort, "\xA7", price), RefuseToRaze(group, strSpecDesFortNo, *fort));
}

Hint RazeDepotHint(const TGroup& group) {
    const TStructure *depot = OwnStructuresAt(group).FindDepot(), *city = OwnStructuresAt(group).FindCity();
    const std::string refusal = depot  ? RefuseToRaze(group, strSpecDesDepotNo, *depot)
                                : city ? RefuseToRaze(group, strSpecDesCityNo, *city)
                                       : strSpecDesStrucNo;
    const bool isDepot = depot && depot == OwnStructuresAt(group).FindRazeableDepot();
    return Choose(group, DestroyDepot,
                  FormatLocal(isDepot ? strSpecDesDepot : strSpecDesStruc, {GetDaysUntilDone(group, DestroyDepot)}),
                  isDepot ? strSpecToDesDepot : strSpecToDesStruc, refusal);
}

/// What our own works will lack.
std::string TellLossOfRailway(const TGroup& group) {
    const TRegion& view = group.GetFaction()->Regions->At(group.StartSubSpace);
    if (rulEconomyMode < RuleMode::Advanced || view.GetCmn().Owner != group.GetFaction()) return "";
    if (view.IsCapitalOrKey(OnlyUncontested::Yes)) return "\xA7" + GetLocalString("strTornRailwayStopsWorks");
    const auto makesGoods = [](const TStructure& structure) { return structure.HasOutputs(); };
    return view.Structures.CountIf(makesGoods) > 0 ? "\xA7" + GetLocalString("strTornRailwaySlowsWorks") : "";
}

Hint TearUpRailwayHint(const TGroup& group) {
    const std::string text = strSpecDesRail + TellLossOfRailway(group);
    return Choose(group, DestroyRail, text, text, strSpecDesRailNo);
}

Hint RepairRailwayHint(const TGroup& group) {
    const std::string price = Concat("\xA7", GetLocalString("strBuildingUsesUp"), " ", NameOfNeed(StrucNeed::WarSupply),
                                     " ", MarkNumber(Works::RailRepairWSU));
    const bool isPoor = GameSim->Regions->GetItem(group.StartSubSpace).HasBrokenRailway() &&
                        group.GetFaction()->GetWSU() < Works::RailRepairWSU;
    return Choose(group, RebuildRail, strSpecRebuildRail, strSpecRebuildRail + price,
                  isPoor ? strNotEnoughAssetStruc + price : strSpecRebuildRailNo);
}

/// The order is kept for the marches to come.
Hint ShelterHint(const TGroup& group) {
    const int region = group.EndSubSpace;
    const bool lacksTown =
        RegionDefs.IsLandRegion(region) && !GameSim->Regions->GetItem(region).Structures.FindCityScape();
    const std::string lack =
        lacksTown ? "\xA7" + FormatLocal(GetLocalString("strNoTownToEnter"), {RegionDefs.Get(region)->Name}) : "";
    return group.HasSpecOrder(EnterStructure) ? Tell(strSpecInCity + lack) : Offer(strSpecToIn + lack);
}

Hint SortieHint(const TGroup& group) {
    const TStructure* refuge = StructuresAt(group).GetMainStructure();
    if (!refuge) return Tell(strSpecToOutNo);
    return Choose(group, Sortie, FormatLocal(strSpecOutCity, {refuge->Name}), FormatLocal(strSpecToOut, {refuge->Name}),
                  group.IsBesieged() ? GetLocalString("strGUI_CannotSally") : strSpecToOutNo);
}

// --- Marching and fighting

std::string WithWarning(const std::string& text, std::string_view warning) {
    return warning.empty() ? text : Concat(text, "\xA7", GetLocalString(warning));
}

/// Nobody slips past an enemy who comes to him.
Hint EvadeHint(const TGroup& group) {
    const bool land = group.IsLand();
    const char* warning = group.IsMoving() ? "" : land ? "strGUI_EvadesOnMarch" : "strGUI_EvadesUnderWay";
    const std::string text = WithWarning(land ? strSpecEvadeFightLand : strSpecEvadeFightNav, warning);
    return Choose(group, EvadeCombat, text, text, land ? strSpecEvadeFightLandNo : strSpecEvadeFightNavNo);
}

Hint ForcedMarchHint(const TGroup& group) {
    const int chance = group.GetSpecOrderChance();
    const bool marches = group.IsMoving();
    const std::string refused =
        strSpecForcedMarchNo + (chance > 0 ? "" : "\xA7" + GetLocalString("strGUI_ForcedMarchTakes"));
    return ByChance(group, ForcedMarch, chance,
                    marches ? strSpecForcedMarch : GetLocalString("strGUI_ForcedMarchAhead"),
                    WithWarning(strSpecToForcedMarch, marches ? "" : "strGUI_LapsesWithoutMarch"), refused);
}

/// Trains and boats are counted by the weight that they carry.
Hint TravelHint(const TGroup& group, int order, const std::string& text, const std::string& refused, int weight,
                int room) {
    const std::string offered = WithWarning(text, group.IsMoving() ? "" : "strGUI_LapsesWithoutMarch");
    return Choose(group, order, offered, offered,
                  weight > room ? WithWeightAndRoom(refused, weight, room) : GetLocalString("strGUI_CannotTravel"));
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

Hint RailHint(const TGroup& group) {
    const TFaction& faction = *group.GetFaction();
    const bool rides = AnyLeg(group, RailMove,
                              [&](int from, int to) { return faction.AreRegionsConnected(from, to, UsableRail::Yes); });
    const int free = faction.GetFreeRail(RawCapacity::Yes), weight = group.GetShippingWeight();
    const int left = group.HasSpecOrder(RailMove) ? free : free - weight;
    const bool starves = left < faction.GetLeastTrainsForSupply();
    const char* warning = !rides ? "strGUI_NoRailways" : starves ? "strNoTrainsForSupply" : "";
    return TravelHint(group, RailMove, WithWarning(strSpecRailMove, warning), strSpecRailMoveNo, weight, free);
}

Hint RiverHint(const TGroup& group) {
    const TFaction& faction = *group.GetFaction();
    const bool sails = AnyLeg(group, RiverTransport, [](int from, int to) {
        return RegionDefs.IsWaterRegion(from) || RegionDefs.IsWaterRegion(to);
    });
    return TravelHint(group, RiverTransport, WithWarning(strSpecRiverMove, sails ? "" : "strGUI_NoWaterways"),
                      strSpecRiverMoveNo, group.GetWeight(), faction.GetFreeTransport(RawCapacity::Yes));
}

/// Orders that can be given in port, and are carried out at sea.
Hint ChooseAtSea(const TGroup& fleet, int order, const std::string& given, const std::string& offered,
                 const std::string& refused) {
    Hint hint = Choose(fleet, order, given, offered, refused);
    const bool staysInPort = fleet.IsInHarbor() && !fleet.IsMoving();
    if (staysInPort && fleet.CanUseSpecOrder(order)) hint.Text += "\xA7" + GetLocalString("strGUI_OnlyAtSea");
    return hint;
}

Hint InterceptHint(const TGroup& fleet) {
    return ChooseAtSea(fleet, NavalIntercept, strNavIntercept, strToNavIntercept, strNavInterceptNo);
}

/// From the waters to which it is sent, or where it lies. On the map it may seem to lie off others.
std::string TellCoastsInRange(const TGroup& fleet) {
    const int waters = fleet.EndSubSpace;
    if (!RegionDefs.IsWaterRegion(waters)) return "";
    Lines coasts;
    for (const int region : GameSim->Regions->GetRegionsInGunRange(waters))
        if (RegionDefs.IsLandRegion(region)) coasts.push_back(RegionDefs.Get(region)->Name);
    const std::string& name = RegionDefs.Get(waters)->Name;
    return "\xA7" + (coasts.empty() ? FormatLocal(GetLocalString("strNoCoastInRange"), {name})
                                    : FormatLocal(GetLocalString("strCoastsInRange"), {name, Join(coasts, ", ")}));
}

Hint ShellingHint(const TGroup& fleet) {
    const std::string more = Concat('\xA7', GetLocalString("strShelledFireBack"), TellCoastsInRange(fleet));
    return ChooseAtSea(fleet, Bombard, strSpecBombard + more, strSpecToBombard + more, strSpecBombardNo);
}

/// In the field it all is lost.
std::string TellRefund(const TGroup& group) {
    const TCosts refund = IsRefunded(group) ? GetRefundOfDisbanding(group) : TCosts{};
    Lines parts;
    for (const auto& [need, amount] : {std::pair(StrucNeed::Money, refund.Money),
                                       {StrucNeed::Conscripts, refund.Conscripts},
                                       {StrucNeed::WarSupply, refund.WSU}})
        if (amount > 0) parts.push_back(Concat(NameOfNeed(need), " ", MarkNumber(amount)));
    return parts.empty() ? "" : "\xA7" + FormatLocal(GetLocalString("strDisbandReturns"), {Join(parts, ", ")});
}

Hint DestructHint(const TGroup& group) {
    if (group.AllUnitsHaveValue()) return Offer(GetLocalString("strGUI_DisbandBeingBuilt"));
    const TCosts losses = GetPriceOfDisbanding(group);
    const std::string text = losses.VP == 0 && losses.Morale == 0
                                 ? GetLocalString("strGUI_DisbandFreely")
                                 : FormatLocal(strSpecDestruct, {losses.VP, losses.Morale});
    const std::string told = text + TellRefund(group);
    return Choose(group, Destruct, told, told, strSpecDestructNo);
}

std::string GetNoSurrenderText(SurrenderBar bar) {
    if (bar == SurrenderBar::NotBesieged) return strSpecSurrenderNo;
    return GetLocalString(bar == SurrenderBar::NoQuarter ? "strGUI_NoPrisoners" : "strGUI_CannotSurrender");
}

Hint SurrenderHint(const TGroup& group) {
    if (group.AllUnitsHaveValue()) return Offer(GetLocalString("strGUI_DisbandBeingBuilt"));
    const TCosts gains = group.GetVPWorth();
    const std::string text = FormatLocal(strSpecSurrender, {gains.VP, gains.Morale});
    const SurrenderBar bar = group.FindSurrenderBar();
    const std::string refused = GetNoSurrenderText(bar);
    return bar == SurrenderBar::NotBesieged ? Tell(refused) : Choose(group, Surrender, text, text, refused);
}

/// Guns in a fort need no order. Others take it only where the rules say so.
Hint ShoreGunsHint(const TGroup& group) {
    if (group.CanBombard() && group.IsInFort()) return Tell(GetLocalString("strGUI_FortFiresByItself"));
    if (!rulExtFortFiring) return Tell(GetLocalString("strGUI_OnlyFortsFire"));
    return Choose(group, Bombard, strSpeclandBombard, strSpecToLandBombard, strSpecLandBombardNo);
}

Hint UnloadHint(const TGroup& fleet) {
    if (!fleet.HasLandAndNavalUnits()) return Tell(strSpecDistUnloadNo);
    const int shore = fleet.StratRedeployTarget;
    const std::string given = RegionDefs.IsRegion(shore)
                                  ? FormatLocal(strSpecDistUnloadON, {RegionDefs.Get(shore)->Name})
                                  : strDistUnloadChooseRegion;
    return Choose(fleet, DistantUnload, given, strSpecDistUnload, strSpecDistUnloadNo);
}

// --- Command

std::string RegionNameOf(const TSubUnit& leader) {
    const TGroup* group = leader.GetGroup();
    return group ? group->GetStartRegionName() : "";
}

/// Its command penalty outside the army that it belongs to, or is; empty when that is no worse.
std::string TellLossOfHeadquarters(const TGroup& group) {
    const std::unique_ptr<TGroup> alone = CopyAfterWorks(group);
    alone->Chain = {};
    const int penalty = alone->GetStackCmdPenaltyDefault();
    if (penalty <= group.GetStackCmdPenaltyDefault()) return "";
    return "\xA7" + FormatLocal(GetLocalString("strFightsOutsideArmy"), {group.GetName(), penalty});
}

/// Why it can't form an army.
std::string GetNoArmyText(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    if (group.IsGHQStack()) return GetLocalString("strFormGHQIsArmy");
    if (!commander || commander->GetLeaderRank() < GHQLeaderRank) return strFormGHQNo;
    if (const TGroup* army = group.GetGHQGroup())
        return FormatLocal(GetLocalString("strGUI_AttachedAlready"), {army->GetName()});
    const TFaction& faction = *GameSim->PlayerFaction;
    const bool hasRoom = !faction.Military.FreeHQNames.empty() && faction.GetHQStacksLeft(CommandLevel::GHQ) > 0;
    return GetLocalString(hasRoom ? "strFormGHQNotNow" : "strFormGHQNoMore");
}

Hint CreateGHQHint(const TGroup& group) {
    if (!group.CanUseSpecOrder(CreateGHQ)) return Tell(GetNoArmyText(group));
    const TSubUnit& commander = Need(group.GetCommander(), "commander");
    if (group.IsGHQStack()) {
        const TUnit* unit = FirstWhere(group.Units, [](const TUnit& each) {
            return each.IsLeaderOnly() && each.GetLeaderRank() >= GHQLeaderRank && !each.IsGHQUnit();
        });
        const TSubUnit *successor = unit ? unit->GetLeader() : nullptr, *present = group.GetGHQLeader();
        if (present && successor && FindPassedOver(*successor)) {
            const TCosts price = GetPriceOfSlight(*present);
            return OfferAtPrice(FormatLocal(strSwapGHQComWillCost, {successor->GetName(), group.GetName(),
                                                                    present->GetName(), price.Morale, price.VP}));
        }
    } else if (const TSubUnit* better = FindPassedOver(commander)) {
        const TCosts price = GetPriceOfSlight(*better);
        return OfferAtPrice(
            FormatLocal(strFormGHQWillCost, {commander.GetName(), better->GetName(), RegionNameOf(*better),
                                             commander.GetName(), price.Morale, price.VP}));
    }
    return Offer(FormatLocal(strFormGHQNoCost, {commander.GetName()}));
}

Hint DismissGHQHint(const TGroup& group) {
    if (!group.IsGHQStack()) return Tell(strDismissGHQNo);
    if (!group.CanUseSpecOrder(DismissGHQ)) return Tell(GetLocalString("strDismissGHQNotNow"));
    const TSubUnit* leader = group.GetGHQLeader();
    if (!leader) return Offer("");
    const TCosts price = GetPriceOfSlight(*leader);
    std::string text = FormatLocal(strDismissArmyCost, {leader->GetName(), group.GetName(), price.Morale, price.VP});
    text += TellLossOfHeadquarters(group);
    for (const TGroup* corps : group.Chain.ChildHQStacks) text += TellLossOfHeadquarters(*corps);
    return OfferAtPrice(text);
}

const TGroup* FindArmyToJoin(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    return commander ? GameSim->PlayerFaction->FindNearestGHQ(group.StartSubSpace, commander->GetNationTag(),
                                                              WithinGHQRange::Yes)
                     : nullptr;
}

/// Why it can't join an army.
std::string GetNoCorpsText(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    const TFaction& faction = *GameSim->PlayerFaction;
    if (const TGroup* present = group.GetGHQGroup())
        return FormatLocal(GetLocalString("strGUI_AttachedAlready"), {present->GetName()});
    if (group.IsGHQStack()) return GetLocalString("strFormGHQIsArmy");
    if (!commander || commander->GetLeaderRank() < HQLeaderRank) return GetLocalString("strAttachHQLowRank");
    if (group.GetCommanderUnit()->GetCombinedCount() > 0)
        return FormatLocal(GetLocalString("strAttachHQCombined"), {commander->GetName()});
    if (faction.GetHQStacksLeft(CommandLevel::HQ) <= 0) return GetLocalString("strAttachHQNoMore");
    if (FindArmyToJoin(group)) return GetLocalString("strAttachHQNotNow");
    const TGroup* full = FirstWhere(faction.Groups, [&](const TGroup* army) {
        return army->GetFreeChildHQSlots() == 0 && army->HasInGHQRange(group.StartSubSpace);
    });
    return full ? FormatLocal(GetLocalString("strAttachHQFull"), {full->GetName()}) : strAttachHQNo;
}

Hint AttachHint(const TGroup& group) {
    const TGroup* army = group.CanUseSpecOrder(AttachToGHQ) ? FindArmyToJoin(group) : nullptr;
    if (!army) return Tell(GetNoCorpsText(group));
    return Offer(
        Concat(FormatLocal(strAttachHQ, {army->GetName(), army->GetStartRegionName()}), "\xA7", TellReach(*army)));
}

Hint DetachHint(const TGroup& group) {
    const TGroup* army = group.GetGHQGroup();
    if (!army) return Tell(strDetachHQNo);
    if (!group.CanUseSpecOrder(DetachFromGHQ)) return Tell(GetLocalString("strDetachHQNotNow"));
    return Offer(FormatLocal(strDetachHQ, {group.GetName(), army->GetName()}) + TellLossOfHeadquarters(group));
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

Hint PromotionHint(const TGroup& group) {
    const bool given = group.HasSpecOrder(PromoteLeader);
    const TSubUnit* leader = FindLeaderToPromote(group);
    if (!leader || (!given && !group.CanUseSpecOrder(PromoteLeader)))
        return Tell(leader && leader->IsPromotable()
                        ? FormatLocal(GetLocalString("strPromotionNeedsCommand"), {leader->GetName()})
                        : strPromotionNoHint);
    std::string text = FormatLocal(strPromotionOkHint, {leader->GetName()});
    if (const TSubUnit* senior = FindAngeredByPromotion(*leader, ListPromoted(*GameSim->PlayerFaction))) {
        const TCosts price = GetPriceOfPromotionBefore(*senior);
        text = FormatLocal(strPOLCostLowerSenNewRankHint,
                           {leader->GetName(), senior->GetName(), price.Morale, price.VP, senior->GetName()});
    }
    return {text, !given};
}

// --- The selected units

Hint CombineHint(const TGroup&) {
    return CanCombineSelected() ? Offer(strCombineUnit) : Tell(GetCombineHint());
}

/// A leader keeps his command as long as he has troops.
Hint SplitHint(const TGroup& group) {
    if (!CanSplitSelected()) return Tell(strDetachFromUnitNo);
    const TUnit& unit = *Screen.Selection.Units[0];
    const std::string text = WithWarning(strDetachFromUnit, group.IsMoving() ? "strSplitEndsMarch" : "");
    return Offer(WithWarning(text, unit.HasCombiKind() && unit.HasLeader() ? "strSplitEndsCommand" : ""));
}

/// What the rules ask for it, and how many there may be.
Hint OfferCommand(int formed, int allowance) {
    const TCosts price{.Money = combCostMoney, .Conscripts = combCostConsc, .WSU = combCostWSU};
    if (const std::string lack = DescribeShortfall(price); !lack.empty())
        return Tell(Concat(GetLocalString("strGUI_CommandTooDear"), "\xA7", lack));
    if (price == TCosts{}) return Offer(FormatLocal(strDoPrivCombinationNoCost, {formed, allowance}));
    return Offer(FormatLocal(strDoPrivCombination, {price.Money, price.WSU, price.Conscripts, formed, allowance,
                                                    GameSim->PlayerFaction->CountCombiUnits()}));
}

Hint FormCommandHint(const TGroup&) {
    const TFaction& faction = *GameSim->PlayerFaction;
    const int allowance = faction.GetCombiAllowance(DivisionCombiKind),
              left = faction.GetCombiUnitsLeft(DivisionCombiKind);
    if (const TUnit* unit = GetFirstSelUnit()) {
        if (unit->CanUseSpecOrder(PrivilegedRecombine, ForceAction::No))
            return OfferCommand(allowance - left, allowance);
        if (unit->HasCombiKind() && unit->IsLeaderOnly()) return Offer(strRemovePrivCombination);
        if (unit->CanUseSpecOrder(PrivilegedRecombine, ForceAction::Yes))
            return Tell(FormatLocal(GetLocalString("strGUI_FormsNoCommandYet"), {unit->GetDisplayName()}));
    }
    return Tell(left > 0 ? FormatLocal(strCantDoPrivCombOthersCauses, {faction.CountCombiUnits()})
                         : FormatLocal(strCantDoPrivCombNotEnough, {allowance}));
}

// --- Redeployment

Hint RedeployUnitHint(const TGroup& group) {
    const TFaction& faction = *GameSim->PlayerFaction;
    const TUnit* unit = GetFirstSelUnit();
    const std::string name = unit ? unit->GetDisplayName() : group.GetName();
    if (unit && unit->RedeployRegion > 0)
        return Tell(FormatLocal(strUnitRedeployed, {name, group.GetStartRegionName()}));
    if (Screen.RegionPick.For == TRegionPick::Purpose::Redeployment) return Tell(strUnitRedeployProcedure);
    if (unit && group.CanUseSpecOrder(StrategicRedeploy) && faction.CanRedeployAsUnit(*unit))
        return Offer(Concat(FormatLocal(strUnitCanRedeploy, {name, faction.GetRedeploysLeft()}),
                            unit->HasLeader() ? "\xA7" + GetLocalString("strRedeployedLeadsWorse") : ""));
    return Tell(FormatLocal(strUnitCantRedeployReasons,
                            {name, faction.GetRedeployMax(), faction.GetRedeployMax() - faction.GetRedeploysLeft()}));
}

Hint RedeployGroupHint(const TGroup& group) {
    if (group.StratRedeployTarget > 0)
        return Tell(FormatLocal(strUnitRedeployed, {group.GetName(), RegionDefs.Get(group.StratRedeployTarget)->Name}));
    if (Screen.RegionPick.For == TRegionPick::Purpose::Redeployment) return Tell(strUnitRedeployProcedure);
    return group.CanUseSpecOrder(StrategicRedeploy)
               ? Offer(FormatLocal(GetLocalString("strGUI_RedeployByRail"), {group.GetName()}))
               : Tell(GetLocalString("strGUI_RedeployByRailNo"));
}

Hint RedeployHint(const TGroup& group) {
    switch (rulStratRedeploy) {
    case RedeployMode::Simple: return RedeployUnitHint(group);
    case RedeployMode::ByRail: return RedeployGroupHint(group);
    default: return {};
    }
}

// --- The tables

struct TOrderRule {
    int Order;
    Hint (*Describe)(const TGroup&);
};

constexpr TOrderRule NavalRules[] = {{BuildDepot, BuildDepotHint}, {BuildFort, BuildFortHint},
                                     {Destruct, DestructHint},     {DistantUnload, UnloadHint},
                                     {Bombard, ShellingHint},      {NavalIntercept, InterceptHint},
                                     {EvadeCombat, EvadeHint}};

constexpr TOrderRule LandRules[] = {
    {BuildFort, BuildFortHint},
    {BuildDepot, BuildDepotHint},
    {DestroyFort, RazeFortHint},
    {DestroyDepot, RazeDepotHint},
    {EnterStructure, ShelterHint},
    {DestroyRail, TearUpRailwayHint},
    {RebuildRail, RepairRailwayHint},
    {Sortie, SortieHint},
    {Ambush,
     [](const TGroup& group) {
         return ByChance(group, Ambush, group.GetAmbushChance(), strSpecAmbush, strSpecToAmbush, strSpecAmbushNo);
     }},
    {ForcedMarch, ForcedMarchHint},
    {EvadeCombat, EvadeHint},
    {SynchMove,
     [](const TGroup& group) {
         return Choose(group, SynchMove, strSpecSynchMove, strSpecSynchMove, strSpecSynchMoveNo);
     }},
    {Bombard, ShoreGunsHint},
    {RailMove, RailHint},
    {RiverTransport, RiverHint},
    {CreateGHQ, CreateGHQHint},
    {DismissGHQ, DismissGHQHint},
    {AttachToGHQ, AttachHint},
    {DetachFromGHQ, DetachHint},
    {Destruct, DestructHint},
    {Surrender, SurrenderHint},
};

constexpr TOrderRule CommonRules[] = {{PromoteLeader, PromotionHint},
                                      {CombineUnits, CombineHint},
                                      {SplitUnit, SplitHint},
                                      {Recruit, FormCommandHint},
                                      {StrategicRedeploy, RedeployHint}};

/// Why the force takes few orders at all in this turn.
std::string GetHindrance(const TGroup& group, int order) {
    if (order == CombineUnits || order == SplitUnit || order == Recruit) return {};
    if (group.HasFixedUnit() && !TGroup::IsFixedUnitException(order)) return strFixedGroupNoMove;
    return group.IsActivated() || TGroup::IsPlayerOrder(order) ? "" : GetLocalString("strGUI_CommanderNotReady");
}

const TOrderRule* FindRule(std::span<const TOrderRule> rules, int order) {
    const auto found = std::ranges::find(rules, order, &TOrderRule::Order);
    return found == rules.end() ? nullptr : &*found;
}

Hint Describe(const TGroup& group, int order) {
    const bool land = group.IsLand();
    if (land || group.IsNaval()) {
        const auto rules = land ? std::span<const TOrderRule>(LandRules) : std::span<const TOrderRule>(NavalRules);
        if (const TOrderRule* rule = FindRule(rules, order)) return rule->Describe(group);
    }
    const TOrderRule* rule = FindRule(CommonRules, order);
    return rule ? rule->Describe(group) : Hint();
}

} // namespace

TSpecOrderHint GetSpecOrderHint(const TGroup& group, int order) {
    Hint hint = Describe(group, order);
    if (hint.Possible || hint.Text.empty() || group.HasSpecOrder(order)) return hint;
    if (const std::string hindrance = GetHindrance(group, order); !hindrance.empty()) hint.Text += "\xA7" + hindrance;
    return hint;
}
