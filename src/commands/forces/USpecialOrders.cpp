// Giving the selected group its posture and its orders.
#include "commands/forces/USpecialOrders.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/UMapForces.h"
#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/forces/UCorpsInStep.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UMarchWarnings.h"
#include "commands/forces/URegionPick.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/UUnitCombination.h"
#include "commands/nation/URegionOrders.h"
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

void Warn(const Lines& warnings) {
    if (const std::string text = JoinSentences(warnings); !text.empty()) ShowNotice(text);
}

/// False when the group has gone aboard its carrier.
bool ReviewMove(TGroup& group) {
    if (!group.IsMoving()) return true;
    if (group.HasMarkedUnit()) { // by a script, or in an older game, where it waited with its order
        group.Update(UpdateLevel::Full);
        return !IsGone(group);
    }
    group.CalcPathCosts();
    const std::vector<int>& days = group.Move.PathCosts;
    if (days.empty() || days.back() < Impassable) return true;
    DropOrders(group, {NavalIntercept});
    if (group.EndMarch()) return false;
    group.ReturnToShelter();
    return true;
}

/// Perhaps no coast was chosen, or the troops have gone ashore in port.
void ReviewLanding(TGroup& fleet) {
    const bool hasCoast = RegionDefs.IsRegion(fleet.StratRedeployTarget);
    if (fleet.HasSpecOrder(DistantUnload) && !(hasCoast && fleet.HasLandAndNavalUnits())) fleet.ForgetLanding();
}

// --- What the player hears

bool IsMostlyCavalry(const TGroup& group) {
    return 2 * group.CountUnitsOfSubTypes({SubType::Cavalry}) >= group.Count();
}

struct TOrderSound {
    int Order;
    std::string_view Sound;
    bool (*Fits)(const TGroup&) = nullptr; ///< nothing: any force
};

/// The first that fits; the others only tick.
constexpr TOrderSound OrderSounds[] = {
    {BuildFort, "$sndConstruc"},
    {BuildDepot, "$sndConstruc"},
    {DestroyFort, "$sndDestroy"},
    {DestroyDepot, "$sndDestroy"},
    {RebuildRail, "$sndBuildRailOrder"},
    {DestroyRail, "$sndDestroyRailOrder"},
    {Ambush, "$sndAmbushOrder"},
    {ForcedMarch, "$sndMoveCav", IsMostlyCavalry},
    {ForcedMarch, "$sndMoveForceMarch"},
    {EvadeCombat, "$sndUICavCharge",
     [](const TGroup& group) { return IsMostlyCavalry(group) && group.Posture == Posture::Offensive; }},
    {EvadeCombat, "$sndUICavRetreat", IsMostlyCavalry},
    {NavalIntercept, "$sndSeaIntercept"},
    {RailMove, "$sndRailLot",
     [](const TGroup& group) {
         constexpr int fewUnits = 5;
         return group.Count() > fewUnits;
     }},
    {RailMove, "$sndRailFew"},
    {RiverTransport, "$sndSteamRiver"},
    {CreateGHQ, "$sndNewGHQorHQOrder"},
    {AttachToGHQ, "$sndNewGHQorHQOrder"},
    {DismissGHQ, "$sndDismissHQ"},
    {DetachFromGHQ, "$sndDismissHQ"},
    {PromoteLeader, "$sndPromoteOrder"},
    {CombineUnits, "$sndAttention"},
    {SplitUnit, "$sndAttention"},
    {Recruit, "$sndAttention"},
};

std::string_view SoundOf(const TGroup& group, int order) {
    const auto* row = std::ranges::find_if(
        OrderSounds, [&](const TOrderSound& each) { return each.Order == order && (!each.Fits || each.Fits(group)); });
    return row == std::end(OrderSounds) ? TickSound : row->Sound;
}

// --- What an order does, beside being kept until the turn is hosted

/// The orders that wait for a click on the map.
constexpr std::pair<int, TRegionPick::Purpose> Picks[] = {{StrategicRedeploy, TRegionPick::Purpose::Redeployment},
                                                          {DistantUnload, TRegionPick::Purpose::DistantUnload}};

void PickRegionFor(TRegionPick::Purpose purpose) {
    Screen.RegionPick = {purpose, TRegionPick::Waiting};
}

/// Of the unit that forms a command.
void SetCombiKind(int kind) {
    if (TUnit* unit = GetFirstSelUnit()) unit->CombiKind = kind;
}

void StartRedeployment(TGroup& group) {
    const bool byRail = rulStratRedeploy == RedeployMode::ByRail;
    const TUnit* unit = GetFirstSelUnit();
    const int target = byRail ? group.StratRedeployTarget : unit ? unit->RedeployRegion : 1;
    if (target < 1) PickRegionFor(TRegionPick::Purpose::Redeployment);
    group.SetSpecOrder(byRail ? RailMove : StrategicRedeploy, byRail);
}

void EndRedeployment(TGroup&) {
    RollBackRedeployment();
    Screen.RegionPick = {};
}

struct TOrderDeed {
    int Order;
    void (*Give)(TGroup&) = nullptr;
    void (*TakeBack)(TGroup&) = nullptr;
};

constexpr TOrderDeed OrderDeeds[] = {
    {CreateGHQ,
     [](TGroup& group) {
         if (group.CreateGHQStack()) SelectSingleUnit(*group.GetUnit(0));
     }},
    {DismissGHQ, [](TGroup& group) { group.DissolveGHQStack(); }},
    {AttachToGHQ, [](TGroup& group) { group.CreateHQStack(nullptr, AllowCombined::No, WithinGHQRange::Yes); }},
    {DetachFromGHQ, [](TGroup& group) { group.DetachFromGHQ(); }},
    {CombineUnits, [](TGroup&) { CombineSelected(); }},
    {SplitUnit, [](TGroup&) { SplitSelected(); }},
    {Recruit, [](TGroup&) { SetCombiKind(DivisionCombiKind); }, [](TGroup&) { SetCombiKind(0); }},
    {PromoteLeader, [](TGroup& group) { group.SetPromotionRequests(Screen.Selection.Units, true); },
     [](TGroup& group) { group.SetPromotionRequests(std::vector(group.Units.begin(), group.Units.end()), false); }},
    {StrategicRedeploy, StartRedeployment, EndRedeployment},
    {RailMove, nullptr,
     [](TGroup& group) {
         if (group.HasSpecOrder(StrategicRedeploy)) RollBackRedeployment();
     }},
    {DistantUnload, [](TGroup&) { PickRegionFor(TRegionPick::Purpose::DistantUnload); },
     [](TGroup& group) {
         group.ForgetLanding();
         Screen.RegionPick = {};
     }},
};

TOrderDeed GetDeed(int order) {
    const auto* row = std::ranges::find(OrderDeeds, order, &TOrderDeed::Order);
    return row == std::end(OrderDeeds) ? TOrderDeed{order} : *row;
}

// --- Giving and taking back

bool EndsService(int order) {
    return order == Destruct || order == Surrender;
}

/// A work that was taken back in this turn goes on, and does not begin again.
void ResumeWork(TGroup& group, int order) {
    const auto left = Screen.DaysLeft.find({group.UID, order});
    if (left == Screen.DaysLeft.end() || group.SpecOrderDays != 0) return;
    if (group.PutOrderFirst(order)) group.SpecOrderDays = left->second;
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

void Give(TGroup& group, int order) {
    const TOrderDeed deed = GetDeed(order);
    if (EndsService(order) && !IsGivingUp(group)) Screen.Service.insert_or_assign(group.UID, TOrdersBefore(group));
    Display().PlaySound(SoundOf(group, order));
    if (!IsDoneAtOnce(order)) group.SetSpecOrder(order, true);
    ResumeWork(group, order);
    if (deed.Give) deed.Give(group);
}

void TakeBack(TGroup& group, int order) {
    PlayTick();
    if (EndsService(order)) return ResumeService(group);
    if (const TOrderDeed deed = GetDeed(order); deed.TakeBack) deed.TakeBack(group);
    group.SetSpecOrder(order, false);
}

/// Of two orders that exclude each other, the one that was given last stays.
void DropOpposite(TGroup& group, int order) {
    constexpr std::pair<int, int> opposites[] = {
        {BuildFort, DestroyFort}, {BuildDepot, DestroyDepot}, {Ambush, ForcedMarch}};
    for (const auto& [one, other] : opposites)
        if (group.HasSpecOrder(one) && group.HasSpecOrder(other)) group.SetSpecOrder(order == one ? other : one, false);
}

/// It does nothing else in this turn.
void GiveUp(TGroup& group) {
    group.SetOrderList({group.HasSpecOrder(Destruct) ? Destruct : Surrender});
    group.SetPosture(Posture::Passive);
    group.ValidateROE();
    group.CancelMove();
}

/// What follows for the force itself.
void SettleOrders(TGroup& group, int order) {
    DropOpposite(group, order);
    if (group.IsMoving() && IsSpentOnWorks(group)) group.CancelMove();
    if (!group.Killed) {
        group.CalcStrength();  // a leader with a new command has other things on his mind
        group.CalcPathCosts(); // the map tells the days at each stop
    }
    if (group.Posture != Posture::Offensive) group.SetSpecOrder(Assault, false);
    if (IsGivingUp(group)) GiveUp(group);
}

/// Trains and boats have ways of their own.
bool ChangesWay(int order) {
    return order == RailMove || order == RiverTransport;
}

void CarryOut(TGroup& group, int order, bool on) {
    const bool wasMoving = group.IsMoving();
    if (const int work = GetOrderUnderWay(group); work != -1) Screen.DaysLeft[{group.UID, work}] = group.SpecOrderDays;
    std::optional<TFoundWay> way;
    if (ChangesWay(order)) way.emplace(group);
    on ? Give(group, order) : TakeBack(group, order);
    if (way) way->FindAgain();
    SettleOrders(group, order);
    if (wasMoving && !group.Killed && !group.IsMoving()) group.ReturnToShelter();
}

/// The player is asked first when it angers somebody at once, who never forgives.
bool MayGive(const TOrderFacts& offer) {
    const bool asksFirst = offer.Slighted && IsDoneAtOnce(offer.Order);
    if (!offer.IsOffered() || !asksFirst) return offer.IsOffered();
    using enum DialogButton;
    const std::string question =
        Concat(ReplaceAll(TellOrder(offer), "\xA7", "\n\r"), "\n\r", GetLocalString("strAskForOrder"));
    return ZekMessageDlg(question, DialogType::Confirmation, {Yes, No}) == Yes;
}

/// The corps that march in step with it do as it does, or stay.
Lines LeadCorps(TGroup& group, int order, const TCorpsInStep& corps) {
    if (order != SynchMove && !EndsService(order)) return corps.StayUnlessLed();
    Lines notices = corps.Follow();
    std::ranges::copy(ListWarningsInStep(group), std::back_inserter(notices));
    return notices;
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

namespace {

bool SeesInOpen(const TGroup& group, const TGroup& enemy) {
    return enemy.GetKind() == group.GetKind() && !enemy.IsSheltered() && !enemy.IsInHarbor() &&
           group.GetFaction()->IsEnemyOfUID(enemy.FactionUID) && IsGroupShown(enemy);
}

} // namespace

std::string GetHiddenEnemyText(const TGroup& group, int region) {
    if (group.Posture != Posture::Offensive || group.CountLineUnits() == 0) return "";
    const int scouts = group.IsNaval() ? group.GetDetectSea() : group.GetDetectLand();
    const TGroup* leastHidden = nullptr;
    const auto concealment = [](const TGroup& enemy) { return enemy.GetHideValue(enemy.GetWeather()); };
    for (const TGroup* enemy : GameSim->Regions->GetItem(region).Groups)
        if (SeesInOpen(group, *enemy) && (!leastHidden || concealment(*enemy) < concealment(*leastHidden)))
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

namespace {

void TakePosture(TGroup& group, PostureButton button) {
    constexpr int postures[] = {Posture::Offensive, Posture::Offensive, Posture::Defensive, Posture::Passive};
    const int before = group.Posture, posture = IsGivingUp(group) ? Posture::Passive : postures[int(button)];
    group.SetPosture(posture);
    group.SetSpecOrder(Assault, button == PostureButton::Assault);
    if (IsGivingUp(group)) return;
    // Passive forces can only evade: that was nobody's choice. Who was to give way would now attack for show.
    const bool wasEvading = before == Posture::Passive && posture != Posture::Passive,
               wouldFeint = before != Posture::Offensive && posture == Posture::Offensive;
    if (wasEvading || (wouldFeint && group.GetROE() > Engagement::Normal)) group.SetROE(Engagement::Normal);
    group.ValidateROE();
    ShareHeadquartersPosture(group);
}

} // namespace

void SetPostureButton(PostureButton button) {
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    if (const std::string refusal = GetAttackRefusal(*group); button <= PostureButton::Offensive && !refusal.empty())
        return ShowNotice(Concat(group->GetName(), ": ", TextBefore(refusal, "\xA7")));
    TakePosture(*group, button);
    group->CalcStrength(); // how much cohesion they can have hangs on their posture
    UpdateAfterOrder();
    Lines warnings = ListWhoCannotAttackInStep(*group);
    const bool attacks = group->Posture == Posture::Offensive;
    warnings.insert(warnings.end(), {attacks ? GetFightOnLeavingText(*group) : GetForcedAttackText(*group),
                                     GetHiddenEnemyText(*group, group->EndSubSpace)});
    Warn(warnings);
}

void SetROEButton(int roe) {
    constexpr int HighestROE = 3;
    TGroup* group = GetCommandedGroup();
    if (!group) return;
    const int wanted = std::clamp(roe, 0, HighestROE);
    if (!group->IsROEAllowed(wanted)) return SetStatusMessage(GetLocalString("strROE_Disabled"));
    group->SetROE(wanted);
    UpdateAfterOrder();
    Warn({GetForcedAttackText(*group)});
}

bool SetSpecOrder(int order, bool on) {
    TGroup* group = GetCommandedGroup();
    if (!group) return false;
    // There is nothing yet that could be disbanded or surrender.
    if (on && EndsService(order) && CancelRecruit(group)) return true;
    if (on && !MayGive(DecideOrder(*group, order))) return false;
    const TCorpsInStep corps(*group);
    CarryOut(*group, order, on);
    Lines told = LeadCorps(*group, order, corps);
    UpdateAfterOrder();
    if (ChangesWay(order)) told = ListWarningsOfMarch(*group); // also when those of the other way hold no more
    if (Contains(Picks, std::pair(order, Screen.RegionPick.For))) told = {TellOrder(DecideOrder(*group, order))};
    const std::string text = JoinSentences(told);
    if (!text.empty() || ChangesWay(order)) ShowNotice(text);
    return !text.empty();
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

bool ToggleSpecOrder(int order) {
    const TGroup* group = GetCommandedGroup();
    return group && SetSpecOrder(order, !IsSpecOrderGiven(*group, order));
}

void TogglePromotion(TUnit& unit) {
    const TOrderFacts facts = DecidePromotion(unit);
    if (facts.State == TOrderFacts::Refused) return ShowNotice(TellOrder(facts));
    const bool on = facts.IsOffered();
    unit.PromotionRequest = on;
    unit.GetParentGroup()->SyncPromotionOrder();
    UpdateAfterOrder();
    const char* text = on ? "strGUIcustRepPromoteRequestSet" : "strGUIcustRepPromoteRequestRemoved";
    const std::string leader = facts.Leader ? facts.Leader->GetName() : unit.GetDisplayName();
    const std::string news = FormatLocal(GetLocalString(text), {leader});
    ShowNotice(on ? ReplaceAll(TellOrder(facts, news), "\xA7", " ") : news);
}

void ReviewOrders() {
    if (!GameSim->PlayerFaction) return;
    for (TGroup* group : GameSim->PlayerFaction->Groups.Snapshot()) {
        if (group->IsEmpty() || !ReviewMove(*group)) continue;
        ReviewPosture(*group);
        ReviewLanding(*group);
    }
}
