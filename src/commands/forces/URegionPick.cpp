// Redeploying a unit or a group, and landing a fleet's troops, in the region that the player clicked.
#include "commands/forces/URegionPick.h"

#include "commands/UAfterOrder.h"
#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UMarchWarnings.h"
#include "commands/forces/USendingForces.h"
#include "commands/forces/USpecialOrders.h"
#include "factions/UFactionTypes.h"
#include "factions/UOrderChecks.h"
#include "forces/groups/UPassengers.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UScreenTexts.h"

namespace {

void Say(std::string_view text, std::initializer_list<TLocalArgument> arguments = {}) {
    ShowNotice(FormatLocal(text, arguments));
}

std::string NameOfRegion(int regionUID) {
    return RegionDefs.Get(regionUID)->Name;
}

// --- Redeployment of single units, which is done at once

/// The unit travels alone, and is selected afterwards. Gives what the player reads of works that end with it, and of
/// troops that lose their general.
std::string MoveAtOnce(TUnit& unit, int regionUID) {
    TGroup& former = *unit.GetParentGroup();
    const int from = former.StartSubSpace;
    GameSim->PlayerFaction->RedeployUnitInstantly(unit, regionUID, 0);
    UnSelectGameElt();
    SetSelGroup(unit.GetParentGroup());
    Lines notices;
    for (TGroup* group : {unit.GetParentGroup(), &former}) {
        notices.push_back(TakeBackLostWorks(*group, from));
        group->CalcStrength(); // a leader on his way leads worse
    }
    notices.push_back(GetLostGeneralText(former, *unit.GetParentGroup()));
    return JoinSentences(notices);
}

/// That units cannot be redeployed to the region, and why.
std::string TellWhyNotSent(const TGroup& group, int regionUID) {
    if (!RegionDefs.IsLandRegion(regionUID)) return strIllegalRegionChoosen;
    const int control = GameSim->PlayerFaction->Regions->At(regionUID).Control;
    const std::string reason = regionUID == group.StartSubSpace
                                   ? FormatLocal(GetLocalString("strRedeployedWhereTheyAre"), {NameOfRegion(regionUID)})
                                   : FormatLocal(GetLocalString("strTooLittleControlToReceive"),
                                                 {control, NameOfRegion(regionUID), ControlToReceive});
    return Concat(strIllegalRegionChoosen, " ", reason);
}

void RedeployUnit(TGroup& group, int regionUID) {
    if (Screen.Selection.Units.empty()) return Say(strIllegalRegionChoosen);
    if (regionUID == group.StartSubSpace || !CanReceiveUnits(*GameSim->PlayerFaction, regionUID))
        return ShowNotice(TellWhyNotSent(group, regionUID));
    TUnit& unit = *Screen.Selection.Units[0];
    const TSubUnit* leader = unit.HasLeader() ? unit.GetLeader() : nullptr;
    const std::string ratings = leader ? GetRatings(*leader) : "";
    const std::string text = FormatLocal(strFinalizeRedeploy, {unit.GetDisplayName(), NameOfRegion(regionUID)});
    unit.RedeployRegion = group.StartSubSpace;
    unit.LeftBehind = {group.Turn.EntrenchmentAtStart, group.Turn.InStructureAtStart};
    ++GameSim->PlayerFaction->Military.StratRedeploysUsed;
    const std::string notices = MoveAtOnce(unit, regionUID);
    const std::string leads =
        leader ? FormatLocal(GetLocalString("strRedeployedLeads"), {GetRatings(*leader), ratings}) : "";
    ShowNotice(JoinSentences({text, leads, notices}));
}

void RollBackUnit() {
    if (Screen.Selection.Units.empty()) return;
    TUnit& unit = *Screen.Selection.Units[0];
    if (unit.RedeployRegion == NoUID) return;
    --GameSim->PlayerFaction->Military.StratRedeploysUsed;
    const std::string notices = MoveAtOnce(unit, std::exchange(unit.RedeployRegion, NoUID));
    TGroup& back = *unit.GetParentGroup(); // others may have joined it in between, or it them
    back.Turn.EntrenchmentAtStart = unit.LeftBehind.Entrenchment;
    back.Turn.InStructureAtStart = unit.LeftBehind.InStructure;
    back.ReturnToShelter();
    const std::string alone =
        back.Count() == 1 ? FormatLocal(GetLocalString("strBackAsOwnGroup"), {back.GetStartRegionName()}) : "";
    ShowNotice(JoinSentences({FormatLocal(strAbortedRedeploy, {unit.GetDisplayName()}), alone, notices}));
}

// --- Redeployment of groups by rail, in the turn that is hosted next

void ForgetRailJourney(TGroup& group) {
    group.StratRedeployTarget = NoUID;
    for (const int order : {SpecialOrder::StrategicRedeploy, SpecialOrder::RailMove}) group.SetSpecOrder(order, false);
}

void RedeployGroup(TGroup& group, int regionUID) {
    if (RegionDefs.IsLandRegion(regionUID) && GameSim->PlayerFaction->CanRedeployGroupTo(group, regionUID)) {
        group.SetSpecOrder(SpecialOrder::RailMove, true);
        group.StratRedeployTarget = regionUID;
        Say(strFinalizeRedeploy, {group.GetName(), NameOfRegion(regionUID)});
    } else {
        ForgetRailJourney(group);
        Say(strIllegalRegionChoosen);
    }
}

void RollBackGroup(TGroup& group) {
    if (group.HasSpecOrder(SpecialOrder::StrategicRedeploy)) Say(strAbortedRedeploy, {group.GetName()});
    ForgetRailJourney(group);
}

// --- Landing troops from a fleet

/// Gives what the player reads.
std::string LandAtOnce(TGroup& fleet, int regionUID) {
    const bool isBusy = fleet.LinkedGroupUID != NoUID;
    fleet.ForgetLanding();
    if (isBusy) return strOnlyOneNavGrpOp;
    TGroup& troops = Need(fleet.SplitLandFromNav(MainLog), "troops");
    fleet.MakeLinking(troops);
    troops.SetDestination(regionUID);
    troops.ResetEndPosition();
    troops.Update(UpdateLevel::Full);
    return JoinSentences(
        {FormatLocal(strDistUnloadRegionChoosen, {NameOfRegion(regionUID)}), Join(ListWarningsOfMarch(troops), " ")});
}

void LandTroops(TGroup& fleet, int regionUID) {
    const std::vector<TUnit*> troops = ListPassengers(fleet);
    const auto canLand = [regionUID](const TUnit* unit) { return unit->CanEnterRegion(regionUID); };
    if (troops.empty()) return fleet.ForgetLanding();
    if (!RegionDefs.IsLandRegion(regionUID) || !RegionDefs.HasNeighbour(regionUID) || !AllWhere(troops, canLand)) {
        Say(strIllegalRegionChoosen);
        return fleet.ForgetLanding();
    }
    if (Contains(RegionDefs.GetAdjLandRegionsList(fleet.StartSubSpace), regionUID))
        return ShowNotice(LandAtOnce(fleet, regionUID));
    ShowNotice(WithStayWarning(FormatLocal(strSpecDistUnloadON, {NameOfRegion(regionUID)}), regionUID));
    fleet.StratRedeployTarget = regionUID;
}

} // namespace

void FinishRegionPick() {
    if (Screen.RegionPick.For == TRegionPick::Purpose::None || Screen.RegionPick.Region < 0) return;
    const TRegionPick pick = std::exchange(Screen.RegionPick, {});
    TGroup* group = GetCommandedGroup();
    if (!group || group->IsEmpty()) return;
    if (pick.For == TRegionPick::Purpose::DistantUnload)
        LandTroops(*group, pick.Region);
    else if (rulStratRedeploy == RedeployMode::ByRail)
        RedeployGroup(*group, pick.Region);
    else
        RedeployUnit(*group, pick.Region);
    UpdateAfterOrder();
}

void GiveUpRegionPick() {
    const TRegionPick pick = std::exchange(Screen.RegionPick, {});
    TGroup* group = pick.For == TRegionPick::Purpose::None ? nullptr : GetCommandedGroup();
    if (!group) return;
    if (pick.For == TRegionPick::Purpose::DistantUnload)
        group->ForgetLanding();
    else if (rulStratRedeploy == RedeployMode::ByRail)
        ForgetRailJourney(*group);
}

void RollBackRedeployment() {
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    if (rulStratRedeploy == RedeployMode::ByRail)
        RollBackGroup(*group);
    else
        RollBackUnit();
}
