// Keys that choose among the player's groups and command the selected one.
#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/UMapForces.h"
#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/clicks/UMapClicks.h"
#include "commands/forces/UNextForce.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/nation/URegionOrders.h"
#include "commands/states/KeyRules.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UScreenTexts.h"

namespace {

/// What TGroup::Sentry holds. Any but Awake keeps the group out of the cycle.
enum Sentry : int { Awake = 0, OneTurn = 1, UntilHealed = 999, Permanent = -999 };

bool CommandsArmies() {
    const TFaction* player = GameSim->PlayerFaction;
    return IsOpen(stMilitary) && player && !player->Groups.IsEmpty() && IsInputFree();
}

// --- Choosing a group. With Ctrl, those that march count too.

struct TCyclingKey {
    int Key;
    TGroup* (TGroup::*Cycle)(const TGroupCycle&);
    int Kind;
    bool Immobile = false;
};

constexpr TCyclingKey CyclingKeys[] = {
    {'E', &TGroup::CyclePrevious, ForceKind::Land},       {'R', &TGroup::CycleNext, ForceKind::Land},
    {'Q', &TGroup::CyclePrevious, ForceKind::Land, true}, {'W', &TGroup::CycleNext, ForceKind::Land, true},
    {'T', &TGroup::CyclePrevious, ForceKind::Naval},      {'Y', &TGroup::CycleNext, ForceKind::Naval},
};

void CentreOn(TPoint place) {
    Display().CentreMap(place.X, place.Y);
    PlayTick();
}

/// A force that stays in a town is there, and not where it would stand outside.
void CentreOnDestination() {
    const auto [start, end] = GetGroupPlaces(*GetSelGroup());
    CentreOn(GetSelGroup()->IsMoving() ? end : start);
}

bool HasFreeGroup() {
    return GetSelGroup() && IsInputFree();
}

// --- Sentries and tabs

void SetSentry(int sentry, std::string_view text) {
    GetCommandedGroup()->SetSentry(sentry);
    SetStatusMessage(text);
    PlayTick();
}

/// The same key wakes it up.
void ToggleSentry(Sentry sentry, std::string_view text) {
    const bool wakes = GetCommandedGroup()->Sentry == sentry;
    SetSentry(wakes ? Awake : sentry, wakes ? std::string_view(strSentryRemoved) : text);
}

void TogglePermanentSentry() {
    const bool sleeps = GetCommandedGroup()->Sentry == Awake;
    SetSentry(sleeps ? Permanent : Awake, sleeps ? strSentryPermanent : strSentryRemoved);
}

void WakeAllGroups() {
    GameSim->PlayerFaction->ClearSentries();
    SetStatusMessage(strSentryAllRemoved);
    PlayTick();
}

/// Locks all armies, unless all of them are.
void ToggleGroupTabs() {
    const bool locks = AnyWhere(GameSim->PlayerFaction->Groups,
                                [](const TGroup& group) { return group.IsLand() && !group.IsTabOpen(); });
    GameSim->PlayerFaction->SetLandGroupsFlag(locks);
    SetStatusMessage(GetLocalString(locks ? "strGUI_ArmiesLocked" : "strGUI_ArmiesUnlocked"));
    UpdateAfterOrder();
    PlayTick();
}

bool CommandsGroup() {
    return GetCommandedGroup() && IsInputFree();
}

bool CommandsGroupOnMap() {
    return IsOpen(stMilitary) && CommandsGroup();
}

constexpr TKeyRule ChoosingRules[] = {
    {{'C'}, HasFreeGroup, [] { CentreOn(GetGroupPlaces(*GetSelGroup()).Start); }},
    {{'C', WithShift}, HasFreeGroup, CentreOnDestination},
    {{'L', WithCtrl}, [] { return OpenStates.IsInSubState() && GameSim->PlayerFaction; }, ToggleGroupTabs},
    {{'S'}, CommandsGroupOnMap, TogglePermanentSentry},
    {{'S', WithCtrl}, CommandsArmies, WakeAllGroups},
    {{Key::Delete},
     [] { return CommandsGroupOnMap() && GetSelGroup()->AllUnitsHaveValue(); },
     [] { CancelRecruit(GetSelGroup()); }},
};

// --- Commanding it

void DropLastDestination() {
    EndMarchAt(GetCommandedGroup()->Path.Count() - 2);
}

/// The town where it stands. Whoever was to march stays there.
void EnterCity() {
    const TGroup& present = *GetCommandedGroup();
    if (!GameSim->Regions->GetCityStructure(present.StartSubSpace))
        return ShowNotice(FormatLocal(GetLocalString("strNoTownToEnter"), {present.GetStartRegionName()}));
    if (!present.HasShelterAtHand()) return ShowNotice(strSpecInCityNo);
    if (present.IsMoving()) EndMarchAt(0);
    TGroup* group = GetCommandedGroup(); // it may have gone back to its carrier
    if (!group || group->IsSheltered()) return;
    group->EnterCity();
    if (group->Posture == Posture::Offensive) group->SetPosture(Posture::Defensive);
    group->CalcStrength();
    PlayTick();
}

template <PostureButton Button>
void TakePosture() {
    SetPostureButton(Button);
}

template <int Value>
void Engage() {
    SetROEButton(Value);
}

/// Only the first line of a hint.
void TellShortly(const std::string& hint) {
    SetStatusMessage(TextBefore(hint, "\xA7"));
}

/// A button shows whether it is pressed, and says why it can't be; its page may be closed, so the key tells both. What
/// comes of the order goes before that.
template <int Order>
void Toggle() {
    const TGroup& group = *GetCommandedGroup();
    const bool wasGiven = IsSpecOrderGiven(group, Order);
    const TOrderFacts facts = DecideOrder(group, Order);
    if (!wasGiven && !facts.IsOffered()) return TellShortly(TellOrder(facts));
    if (ToggleSpecOrder(Order) || IsDoneAtOnce(Order)) return;
    TellShortly(wasGiven ? GetLocalString("strOrderTakenBack") : TellOrder(DecideOrder(group, Order)));
}

bool IsLand() {
    return GetSelGroup()->IsLand();
}

bool IsNaval() {
    return GetSelGroup()->IsNaval();
}

constexpr TKeyRule GroupRules[] = {
    {{Key::Delete}, nullptr, DropLastDestination},
    {{'C', WithCtrl}, nullptr, Toggle<SpecialOrder::CombineUnits>},
    {{'D', WithCtrl}, nullptr, Toggle<SpecialOrder::SplitUnit>},
    {{Key::Space}, nullptr, [] { ToggleSentry(OneTurn, strSentryOneTurn); }},
    {{Key::Space, WithCtrl}, nullptr, [] { ToggleSentry(UntilHealed, strSentryHeal); }},
    {{'H'}, IsLand, EnterCity},
    {{'A'}, nullptr, TakePosture<PostureButton::Assault>},
    {{'O'}, nullptr, TakePosture<PostureButton::Offensive>},
    {{'D'}, nullptr, TakePosture<PostureButton::Defensive>},
    {{'P'}, nullptr, TakePosture<PostureButton::Passive>},
    {{'A', WithShift}, nullptr, Engage<Engagement::AllOut>},
    {{'O', WithShift}, nullptr, Engage<Engagement::Normal>},
    {{'D', WithShift}, nullptr, Engage<Engagement::Cautious>},
    {{'P', WithShift}, nullptr, Engage<Engagement::Evasive>},
    {{'T', WithShift}, nullptr, Toggle<SpecialOrder::EnterStructure>},
    {{'F', WithShift}, nullptr, Toggle<SpecialOrder::BuildFort>},
    {{'S', WithShift}, nullptr, Toggle<SpecialOrder::Sortie>},
    {{'M', WithShift}, nullptr, Toggle<SpecialOrder::ForcedMarch>},
    {{'B', WithShift}, IsLand, Toggle<SpecialOrder::DestroyDepot>},
    {{'B', WithShift}, IsNaval, Toggle<SpecialOrder::Bombard>},
    {{'R', WithShift}, nullptr, Toggle<SpecialOrder::RailMove>},
    {{'R', WithCtrl}, nullptr, Toggle<SpecialOrder::RiverTransport>}, // among the armies it chooses one
};

} // namespace

bool HandleCyclingKey(TKey pressed) {
    if (RunKeyRule(ChoosingRules, pressed)) return true;
    const auto* row = std::ranges::find(CyclingKeys, pressed.Code, &TCyclingKey::Key);
    if (row == std::end(CyclingKeys) || (pressed.With != Alone && pressed.With != WithCtrl) || !CommandsArmies())
        return false;
    GameStates.ClearMap(stArmyOutliner); // a window would cover the force
    TGroup& from = GetGroupToStartFrom();
    GoToForce((from.*row->Cycle)({.Kind = row->Kind, .SkipMoving = pressed.With == Alone, .FixedOnly = row->Immobile}));
    return true;
}

bool IsForcesKey(TKey pressed) {
    const auto fits = [&](const TKeyRule& rule) { return rule.Key.Fits(pressed); };
    const auto cycles = [&](const TCyclingKey& row) { return row.Key == pressed.Code && pressed.With == Alone; };
    return std::ranges::any_of(ChoosingRules, fits) || std::ranges::any_of(GroupRules, fits) ||
           std::ranges::any_of(CyclingKeys, cycles);
}

bool HandleGroupKey(TKey pressed) {
    if (!CommandsGroup() || !RunKeyRule(GroupRules, pressed)) return false;
    UpdateAfterOrder();
    return true;
}
