// Giving the selected group its posture and its orders.
#include "commands/USpecialOrders.h"

#include "commands/UAfterOrder.h"
#include "commands/UButtonCommands.h"
#include "commands/UClickSounds.h"
#include "commands/UCorpsInStep.h"
#include "commands/UForceTexts.h"
#include "commands/UMapForces.h"
#include "commands/UMarchWarnings.h"
#include "commands/UNotice.h"
#include "commands/URegionPick.h"
#include "commands/USelection.h"
#include "commands/USpecOrderHints.h"
#include "commands/UUnitCombination.h"
#include "factions/UFactionTypes.h"
#include "forces/UDelays.h"
#include "forces/UFoundWay.h"
#include "forces/UWorks.h"
#include "forces/marching/UArrival.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UMessageDlg.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"

using namespace SpecialOrder;

namespace {

void DropOrders(TGroup& group, std::initializer_list<int> orders) {
    for (int order : orders)
        if (group.HasSpecOrder(order)) group.SetSpecOrder(order, false);
}

void WarnOfForcedAttack(const TGroup& group) {
    if (const std::string text = GetForcedAttackText(group); !text.empty()) ShowNotice(text);
}

/// False when the group has gone aboard its carrier.
bool ReviewMove(TGroup& group) {
    if (!group.IsMoving()) return true;
    group.CalcPathCosts();
    const std::vector<int>& days = group.Move.PathCosts;
    if (days.empty() || days.back() < Impassable) return true;
    DropOrders(group, {NavalIntercept});
    if (group.CancelMove()) return false;
    group.ReturnToShelter();
    return true;
}

/// Perhaps no coast was chosen, or the troops have gone ashore in port.
void ReviewLanding(TGroup& fleet) {
    const bool hasCoast = RegionDefs.IsRegion(fleet.StratRedeployTarget);
    if (fleet.HasSpecOrder(DistantUnload) && !(hasCoast && fleet.HasLandAndNavalUnits())) fleet.ForgetLanding();
}

TUnit* GetFirstSelUnit() {
    return Screen.Selection.Units.empty() ? nullptr : Screen.Selection.Units[0];
}

bool IsPicking(TRegionPick::Purpose purpose) {
    return Screen.RegionPick.For == purpose;
}

void StartPicking(TRegionPick::Purpose purpose, std::string_view request) {
    Screen.RegionPick = {purpose, TRegionPick::Waiting};
    ShowNotice(request);
}

// --- What the player hears

bool IsMostlyCavalry(const TGroup& group) {
    return 2 * group.CountUnitsOfSubTypes({SubType::Cavalry}) >= group.Count();
}

std::string_view SoundOf(const TGroup& group, int order) {
    constexpr int fewUnits = 5;
    switch (order) {
    case BuildFort:
    case BuildDepot: return "$sndConstruc";
    case DestroyFort:
    case DestroyDepot: return "$sndDestroy";
    case Ambush: return "$sndAmbushOrder";
    case ForcedMarch: return IsMostlyCavalry(group) ? "$sndMoveCav" : "$sndMoveForceMarch";
    case CreateGHQ:
    case AttachToGHQ: return "$sndNewGHQorHQOrder";
    case DismissGHQ:
    case DetachFromGHQ: return "$sndDismissHQ";
    case RebuildRail: return "$sndBuildRailOrder";
    case DestroyRail: return "$sndDestroyRailOrder";
    case CombineUnits:
    case SplitUnit:
    case Recruit: return "$sndAttention";
    case PromoteLeader: return "$sndPromoteOrder";
    case EvadeCombat:
        if (!IsMostlyCavalry(group)) return TickSound;
        return group.Posture == Posture::Offensive ? "$sndUICavCharge" : "$sndUICavRetreat";
    case NavalIntercept: return group.IsNaval() ? "$sndSeaIntercept" : TickSound;
    case RailMove: return group.Count() > fewUnits ? "$sndRailLot" : "$sndRailFew";
    case RiverTransport: return "$sndSteamRiver";
    default: return TickSound;
    }
}

// --- Orders that are carried out at once

void StartRedeployment(TGroup& group) {
    const bool byRail = rulStratRedeploy == RedeployMode::ByRail;
    const TUnit* unit = GetFirstSelUnit();
    const int target = byRail ? group.StratRedeployTarget : unit ? unit->RedeployRegion : 1;
    if (target < 1) StartPicking(TRegionPick::Purpose::Redeployment, strUnitRedeployProcedure);
    if (byRail)
        group.SetSpecOrder(RailMove, true);
    else
        group.SetSpecOrder(StrategicRedeploy, false);
}

bool EndsService(int order) {
    return order == Destruct || order == Surrender;
}

/// It does nothing else in this turn.
void GiveUp(TGroup& group, int order) {
    group.SetOrderList({order});
    group.SetPosture(Posture::Passive);
    group.ValidateROE();
    group.CancelMove();
}

struct TImmediateOrder {
    int Order;
    void (*CarryOut)(TGroup&);
};

/// The group does not keep them.
constexpr TImmediateOrder ImmediateOrders[] = {
    {CreateGHQ,
     [](TGroup& group) {
         if (group.CreateGHQStack()) SelectSingleUnit(*group.GetUnit(0));
     }},
    {DismissGHQ, [](TGroup& group) { group.DissolveGHQStack(); }},
    {AttachToGHQ, [](TGroup& group) { group.CreateHQStack(nullptr, AllowCombined::No, WithinGHQRange::Yes); }},
    {DetachFromGHQ, [](TGroup& group) { group.DetachFromGHQ(); }},
    {CombineUnits, [](TGroup&) { CombineSelected(); }},
    {SplitUnit, [](TGroup&) { SplitSelected(); }},
    {Recruit, [](TGroup&) { GetFirstSelUnit()->CombiKind = DivisionCombiKind; }},
};

void CarryOut(TGroup& group, int order) {
    const auto* row = std::ranges::find(ImmediateOrders, order, &TImmediateOrder::Order);
    if (row != std::end(ImmediateOrders)) {
        group.SetSpecOrder(order, false);
        row->CarryOut(group);
    } else if (order == StrategicRedeploy) {
        StartRedeployment(group);
    } else if (order == DistantUnload) {
        StartPicking(TRegionPick::Purpose::DistantUnload, strDistUnloadChooseRegion);
    }
}

// --- Giving and taking back

bool CanGive(const TGroup& group, int order) {
    switch (order) {
    case CombineUnits: return CanCombineSelected();
    case SplitUnit: return CanSplitSelected();
    case Recruit: return GetFirstSelUnit() && GetFirstSelUnit()->CanUseSpecOrder(PrivilegedRecombine, ForceAction::No);
    default: return group.CanUseSpecOrder(order);
    }
}

/// A work that was taken back in this turn goes on, and does not begin again.
void ResumeWork(TGroup& group, int order) {
    const auto left = Screen.DaysLeft.find({group.UID, order});
    if (left == Screen.DaysLeft.end() || group.SpecOrderDays != 0) return;
    if (group.PutOrderFirst(order)) group.SpecOrderDays = left->second;
}

/// A few orders are carried out at once, and cost morale and victory points. Their hints tell it in a second line.
bool IsCostAccepted(const TGroup& group, int order) {
    if (order != CreateGHQ && order != DismissGHQ) return true;
    const std::string told = GetSpecOrderHint(group, order).Text;
    if (!ContainsStr(told, "\xA7")) return true;
    using enum DialogButton;
    const std::string question = Concat(ReplaceAll(told, "\xA7", "\n\r"), "\n\r", GetLocalString("strAskForOrder"));
    return ZekMessageDlg(question, DialogType::Confirmation, {Yes, No}) == Yes;
}

/// It goes on with what it did, and where it went.
void ResumeService(TGroup& group) {
    LetServeOn(group);
    const auto before = Screen.Service.find(group.UID);
    if (before == Screen.Service.end()) return;
    before->second.PutBack(group);
    group.RevalidateSpecOrders(); // others may have taken its trains,
    ReviewMove(group);            // and no fleet waits for it any more
}

/// Whatever waits for a click is not wanted any more.
void TakeBack(TGroup& group, int order) {
    if (EndsService(order)) return ResumeService(group);
    const TUnit* unit = GetFirstSelUnit();
    const bool redeploys = group.HasSpecOrder(StrategicRedeploy) && (order == StrategicRedeploy || order == RailMove);
    if (redeploys || (order == StrategicRedeploy && unit && unit->RedeployRegion != NoUID)) RollBackRedeployment();
    group.SetSpecOrder(order, false);
    if (order == Recruit && GetFirstSelUnit()) GetFirstSelUnit()->CombiKind = 0;
    if (order == PromoteLeader) group.SetPromotionRequests(std::vector(group.Units.begin(), group.Units.end()), false);
    if (order == DistantUnload) group.StratRedeployTarget = NoUID;
    if (order == DistantUnload || order == StrategicRedeploy) Screen.RegionPick = {};
}

void Give(TGroup& group, int order) {
    if (EndsService(order) && !IsGivingUp(group)) Screen.Service.insert_or_assign(group.UID, TOrdersBefore(group));
    Display().PlaySound(SoundOf(group, order));
    group.SetSpecOrder(order, true);
    ResumeWork(group, order);
    if (order == PromoteLeader) group.SetPromotionRequests(Screen.Selection.Units, true);
    CarryOut(group, order);
}

/// A force either builds or enlarges a work, or tears it down.
constexpr std::pair<int, int> Opposites[] = {{BuildFort, DestroyFort}, {BuildDepot, DestroyDepot}};

/// Orders that exclude each other: the one that was given last stays.
void SettleOrders(TGroup& group, int order) {
    for (const auto& [build, destroy] : Opposites)
        if ((order == build || order == destroy) && group.HasSpecOrder(order))
            group.SetSpecOrder(order == build ? destroy : build, false);
    if (order == Ambush) group.SetSpecOrder(ForcedMarch, false);
    if (group.HasSpecOrder(ForcedMarch)) group.SetSpecOrder(Ambush, false);
    if (group.IsMoving() && IsSpentOnWorks(group)) group.CancelMove();
    if (!group.Killed) {
        group.CalcStrength();  // a leader with a new command has other things on his mind
        group.CalcPathCosts(); // the map tells the days at each stop
    }
    if (group.Posture != Posture::Offensive) group.SetSpecOrder(Assault, false);
    for (const int last : {Destruct, Surrender})
        if (group.HasSpecOrder(last)) return GiveUp(group, last);
}

} // namespace

TGroup* GetCommandedGroup() {
    TGroup* group = GetSelGroup();
    return group && !IsHosting() && group->GetFaction() == GameSim->PlayerFaction ? group : nullptr;
}

PostureButton GetPostureButton(const TGroup& group) {
    switch (group.Posture) {
    case Posture::Offensive: return group.HasSpecOrder(Assault) ? PostureButton::Assault : PostureButton::Offensive;
    case Posture::Defensive: return PostureButton::Defensive;
    default: return PostureButton::Passive;
    }
}

std::string GetAttackRefusal(const TGroup& group) {
    if (group.IsSheltered() && !group.IsMoving()) // a corps that marches in step comes out as the turn begins
        return group.HasFixedUnit() ? strFixedGroupNoMove : GetLocalString("strGUI_AttackFromWalls");
    if (group.HasMarkedUnit()) return GetLocalString("strGUI_TrainingDefends");
    return group.IsActivated() ? "" : TellHesitation(group);
}

namespace {

/// The days until it comes by there; Impassable when it does not, or when its march has not been reckoned yet.
int GetDaysTo(const TGroup& group, int region) {
    const auto stop = std::ranges::find(group.Path, region) - group.Path.begin();
    const bool comesBy = stop > 0 && stop < group.Path.Count() && CountOf(group.Move.PathCosts) == group.Path.Count();
    return comesBy ? GetDaysOnWay(group, int(stop)) : Impassable;
}

/// Whether another force comes there on an earlier day and attacks, which gives our side its foothold. Light troops
/// only do so when they are told to, and those who come on the same day all attack.
bool HasVanguard(const TGroup& group, const TRegion& view) {
    const int days = GetDaysTo(group, view.UID);
    if (days >= Impassable) return false;
    return AnyWhere(group.GetFaction()->Groups, [&](const TGroup& other) {
        if (GetDaysTo(other, view.UID) >= days) return false;
        const bool isToldTo = other.IsLand() && other.Posture == Posture::Offensive && other.CountLineUnits() > 0;
        return isToldTo || FindReasonToAttack(other, NoUID, view) == ReasonToAttack::Foothold;
    });
}

} // namespace

std::string GetForcedAttackText(const TGroup& group, int from, int region) {
    const TFaction &faction = *group.GetFaction(), *owner = GameSim->Regions->GetOwner(region);
    if (group.Posture == Posture::Offensive || !owner || !faction.IsAtWarWith(*owner)) return "";
    if (group.CountLineUnits() == 0) return ""; // planes, guns and trains begin no fight
    const TRegion& view = faction.Regions->At(region);
    const ReasonToAttack reason = FindReasonToAttack(group, from, view);
    if (reason == ReasonToAttack::None) return "";
    if (reason == ReasonToAttack::Foothold && HasVanguard(group, view)) return "";
    const char* text = reason == ReasonToAttack::Foothold ? "strNeedsFoothold"
                       : RegionDefs.IsWaterRegion(from)   ? "strFightsItsWayAshore"
                                                          : "strFightsItsWayIn";
    return FormatLocal(GetLocalString(text), {group.GetName(), view.GetName()});
}

std::string GetForcedAttackText(const TGroup& group) {
    if (group.IsSheltered() || !IsForcedToAttack(group)) return "";
    return GetForcedAttackText(group, GetContestedWayIn(group), group.StartSubSpace);
}

std::string GetHiddenEnemyText(const TGroup& group, int region) {
    if (group.Posture != Posture::Offensive || group.CountLineUnits() == 0) return "";
    const int scouts = group.IsNaval() ? group.GetDetectSea() : group.GetDetectLand();
    const TGroup* leastHidden = nullptr;
    const auto concealment = [](const TGroup& enemy) { return enemy.GetHideValue(enemy.GetWeather()); };
    for (const TGroup* enemy : GameSim->Regions->GetItem(region).Groups)
        if (enemy->GetKind() == group.GetKind() && !enemy->IsSheltered() && !enemy->IsInHarbor() &&
            group.GetFaction()->IsEnemyOfUID(enemy->FactionUID) && IsGroupShown(*enemy) &&
            (!leastHidden || concealment(*enemy) < concealment(*leastHidden)))
            leastHidden = enemy;
    if (!leastHidden || scouts >= concealment(*leastHidden)) return "";
    return FormatLocal(GetLocalString("strCannotFindEnemy"),
                       {group.GetName(), GetKnownName(*leastHidden), concealment(*leastHidden), scouts});
}

std::string GetBoatsWarning(const TGroup& group) {
    if (!group.IsLand() || !group.IsMoving() || !group.HasSpecOrder(RiverTransport)) return "";
    const auto isHostilePort = [&](int region) {
        const TFaction* owner = GameSim->Regions->GetOwner(region);
        return owner && owner->IsAtWarWith(group.GetFaction()) &&
               GameSim->Regions->GetItem(region).Structures.FindHarbor();
    };
    for (const int waters : group.Path) {
        if (RegionDefs.IsLandRegion(waters)) continue;
        const std::vector<int> shores = RegionDefs.GetAdjLandRegionsList(waters);
        if (const auto port = std::ranges::find_if(shores, isHostilePort); port != shores.end())
            return FormatLocal(GetLocalString("strBoatsPassEnemy"), {group.GetName(), RegionDefs.Get(waters)->Name,
                                                                     GameSim->Regions->GetOwner(*port)->GetName()});
    }
    return "";
}

bool IsKeptFromAttack(const TGroup& group) {
    return !group.IsActivated() || group.HasMarkedUnit();
}

void ReviewPosture(TGroup& group) {
    if (group.Posture <= Posture::Offensive && IsKeptFromAttack(group)) group.SetPosture(Posture::Defensive);
    if (group.HasSpecOrder(Destruct)) group.SetPosture(Posture::Passive);
    if (group.Posture != Posture::Offensive) DropOrders(group, {Assault});
    if (group.IsNaval()) DropOrders(group, {ForcedMarch, Ambush});
    group.ValidateROE();
}

void SetPostureButton(PostureButton button) {
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    if (const std::string refusal = GetAttackRefusal(*group); button <= PostureButton::Offensive && !refusal.empty())
        return ShowNotice(TextBefore(refusal, "\xA7"));
    const bool wasPassive = group->Posture == Posture::Passive, wasAttacking = group->Posture == Posture::Offensive;
    switch (button) {
    case PostureButton::Assault:
    case PostureButton::Offensive: group->SetPosture(Posture::Offensive); break;
    case PostureButton::Defensive: group->SetPosture(Posture::Defensive); break;
    case PostureButton::Passive: group->SetPosture(Posture::Passive); break;
    }
    group->SetSpecOrder(Assault, button == PostureButton::Assault);

    if (IsGivingUp(*group)) {
        group->SetPosture(Posture::Passive);
    } else {
        // Passive forces can only evade: that was nobody's choice. Who was to give way would now attack for show.
        const bool wasEvading = wasPassive && group->Posture != Posture::Passive,
                   wouldFeint = !wasAttacking && group->Posture == Posture::Offensive;
        if (wasEvading || (wouldFeint && group->GetROE() > Engagement::Normal)) group->SetROE(Engagement::Normal);
        group->ValidateROE();
        ShareHeadquartersPosture(*group);
    }
    group->CalcStrength(); // how much cohesion they can have hangs on their posture
    UpdateAfterOrder();
    WarnOfForcedAttack(*group);
    Lines warnings = ListWhoCannotAttackInStep(*group);
    const bool attacks = group->Posture == Posture::Offensive;
    for (const std::string& text :
         {attacks ? GetFightOnLeavingText(*group) : "", GetHiddenEnemyText(*group, group->EndSubSpace)})
        if (!text.empty()) warnings.push_back(text);
    if (!warnings.empty()) ShowNotice(Join(warnings, " "));
}

void SetROEButton(int roe) {
    constexpr int HighestROE = 3;
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    const int wanted = std::clamp(roe, 0, HighestROE);
    if (!group->IsROEAllowed(wanted)) return SetStatusMessage(GetLocalString("strROE_Disabled"));
    group->SetROE(wanted);
    UpdateAfterOrder();
    WarnOfForcedAttack(*group);
}

bool IsSpecOrderGiven(const TGroup& group, int order) {
    const TUnit* unit = GetFirstSelUnit();
    // Only a lone leader can give up his command again.
    if (order == Recruit) return unit && unit->IsLeaderOnly() && unit->HasCombiKind();
    if (order != StrategicRedeploy || rulStratRedeploy != RedeployMode::Simple) return group.HasSpecOrder(order);
    return unit && (unit->RedeployRegion > 0 || IsPicking(TRegionPick::Purpose::Redeployment));
}

void SetSpecOrder(int order, bool on) {
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    const TCorpsInStep corps(*group);
    const bool wasMoving = group->IsMoving();
    if (const int work = GetOrderUnderWay(*group); work != -1)
        Screen.DaysLeft[{group->UID, work}] = group->SpecOrderDays;
    std::optional<TFoundWay> way;
    if (order == RailMove || order == RiverTransport) way.emplace(*group);
    if (on) {
        // There is nothing yet that could be disbanded or surrender.
        if (EndsService(order) && CancelRecruit(group)) return;
        if (!CanGive(*group, order) || !IsCostAccepted(*group, order)) return;
        Give(*group, order);
    } else {
        TakeBack(*group, order);
        PlayTick();
    }
    if (way) way->FindAgain();
    SettleOrders(*group, order);
    if (wasMoving && !group->Killed && !group->IsMoving()) group->ReturnToShelter();
    if (order == SynchMove || EndsService(order)) {
        Lines notices = corps.Follow();
        std::ranges::copy(ListWarningsInStep(*group), std::back_inserter(notices));
        if (!notices.empty()) ShowNotice(Join(notices, " "));
    } else if (const Lines left = corps.StayUnlessLed(); !left.empty()) {
        ShowNotice(Join(left, " "));
    }
    UpdateAfterOrder();
    if (way) ShowNotice(Join(ListWarningsOfMarch(*group), " ")); // in place of those of the other way
}

void ForecastMarches() {
    for (TGroup* group : GameSim->PlayerFaction->Groups)
        if (group->IsMoving()) group->CalcPathCosts();
}

void FindWaysAfter(const std::function<void()>& change) {
    std::vector<TGroup*> fleets;
    std::vector<TFoundWay> ways;
    for (TGroup* group : GameSim->PlayerFaction->Groups) {
        if (!group->IsNaval() || !group->IsMoving()) continue;
        fleets.push_back(group);
        ways.emplace_back(*group);
    }
    change();
    for (const TFoundWay& way : ways) way.FindAgain();
    for (TGroup* fleet : fleets) {
        fleet->Update(UpdateLevel::Full); // which mends a way that the player has drawn
        if (!fleet->IsMoving()) ShowNotice(FormatLocal(GetLocalString("strWarClosesWay"), {fleet->GetName()}));
    }
    UpdateAfterOrder();
}

bool IsGivingUp(const TGroup& group) {
    return group.HasSpecOrder(Destruct) || group.HasSpecOrder(Surrender);
}

void LetServeOn(TGroup& group) {
    if (!IsGivingUp(group)) return;
    group.SetSpecOrder(Destruct, false);
    group.SetSpecOrder(Surrender, false);
    const auto found = Screen.Service.find(group.UID);
    const TStance before =
        found == Screen.Service.end() ? TStance{Posture::Defensive, Engagement::Normal} : found->second.GetStance();
    group.SetPosture(before.Posture);
    group.SetROE(before.ROE);
    group.ValidateROE();
}

void ToggleSpecOrder(int order) {
    if (const TGroup* group = GetCommandedGroup()) SetSpecOrder(order, !IsSpecOrderGiven(*group, order));
}

void ReviewOrders() {
    if (!GameSim->PlayerFaction) return;
    for (TGroup* group : GameSim->PlayerFaction->Groups.Snapshot()) {
        if (group->IsEmpty() || !ReviewMove(*group)) continue;
        ReviewPosture(*group);
        ReviewLanding(*group);
    }
}
