// Taking and withdrawing options in the classic ledger.
#include "commands/nation/ULedgerCommands.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/nation/UShortfall.h"
#include "factions/UOrderChecks.h"
#include "factions/military/UReplacements.h"
#include "factions/politics/UGameActors.h"
#include "factions/politics/UOptionPrice.h"
#include "foundation/display/UDisplay.h"
#include "settings/UInterfaceSettings.h"

TLedgerChoices LedgerChoices;

namespace {

/// One option of a group can be taken.
struct TOptionGroup {
    const int* Page;
    int First, Last;

    int Count() const { return Last - First + 1; }
    std::vector<int> Actors() const {
        std::vector<int> actors(Count());
        std::iota(actors.begin(), actors.end(), First);
        return actors;
    }
};

/// Those of a page stand together, in the order of their pickers.
constexpr TOptionGroup OptionGroups[] = {
    {&ledDrafts, Actor::FirstVolunteers, Actor::LastVolunteers},
    {&ledDrafts, Actor::FirstDraft, Actor::LastDraft},
    {&ledDrafts, Actor::FirstMinorityPolicy, Actor::LastMinorityPolicy},
    {&ledFinancials, Actor::FirstFinance, Actor::Bonds - 1},
    {&ledFinancials, Actor::Bonds, Actor::Bonds},
    {&ledFinancials, Actor::Bonds + 1, Actor::LastFinance},
    {&ledPolitics, Actor::FirstMoveCapital, Actor::LastMoveCapital},
    {&ledPolitics, Actor::FirstForeignEntry, Actor::LastForeignEntry},
    {&ledPolitics, Actor::ExchangePrisoners, Actor::ExchangePrisoners},
    {&ledPolitics, Actor::ForeignEntrySpecial, Actor::ForeignEntrySpecial},
};

void CountOrder() {
    UpdateAfterOrder();
    PlayTick();
}

} // namespace

// --- Pages

void ChangeLedgerPage(int page) {
    int& shown = Screen.Pages.Ledger;
    if (page != shown) shown = std::clamp(page, 0, std::max(ledBookmarkNb - 1, 0));
    LedgerChoices.Values = LedgerChoices.Counts = {};
    if (!GameSim->PlayerFaction) return;
    int place = 0;
    for (const TOptionGroup& group : OptionGroups) {
        if (*group.Page != shown || place == TLedgerChoices::Groups) continue;
        const TAvailableActor standing = GameSim->PlayerFaction->FindAvailableActor(group.Actors());
        const int actor = standing.ActiveUID != NoUID ? standing.ActiveUID : standing.LastBuiltUID;
        LedgerChoices.Counts[place] = group.Count();
        LedgerChoices.Values[place++] = actor == NoUID ? 0 : actor - group.First;
    }
}

void StepLedgerPage(int step) {
    ChangeLedgerPage(Screen.Pages.Ledger + step);
}

void CycleLedgerOption(int group) {
    if (!IsIndexOf(group, LedgerChoices.Values)) return;
    int& value = LedgerChoices.Values[group];
    const int last = LedgerChoices.Counts[group] - 1;
    if (last < 0 || value < 0 || value > last) return;
    if (IsLeftClick())
        value = value == last ? 0 : value + 1;
    else
        value = value == 0 ? last : value - 1;
}

TAskedOption GetAskedOption() {
    if (!LedgerChoices.Asked.Name.empty()) return LedgerChoices.Asked;
    const TGameEvent* message = Screen.Selection.Message;
    return message ? TAskedOption{Actor::MultipleChoice, message->Name1} : TAskedOption{};
}

void SetEventChoice(int choice) {
    const TAskedOption asked = GetAskedOption();
    if (asked.Name.empty() || choice < 1) return;
    const int given = GameSim->PlayerFaction->GetComplexActor(asked.ActorUID, asked.Name).Count;
    // That to an event stands until another is given.
    if (asked.ActorUID != Actor::MultipleChoice || given != choice) ChooseAnswer(asked, choice);
}

void ChooseAnswer(const TAskedOption& option, int answer) {
    const auto& [actorUID, name] = option;
    TFaction& player = *GameSim->PlayerFaction;
    const int before = player.GetComplexActor(actorUID, name).Count;
    player.ChangeComplexActorBuilt(actorUID, {.SubType = name, .Count = Actor::ClearCount});
    player.UpdateBalance(); // what it cost can pay for the other
    // An event may be answered by whoever has nothing.
    const bool isFree = actorUID == Actor::MultipleChoice || answer == before;
    const TCosts price = GetPriceOfOption(player, actorUID, {.SubType = name, .Count = answer});
    if (!isFree && !player.HasResourcesFor(price)) {
        RefuseToPay(GetLocalString("strCannotPay"), price);
        if (before > 0) player.ChangeComplexActorBuilt(actorUID, {.SubType = name, .Count = before});
    } else if (answer != before) {
        const std::string lack = DescribeLackForAnswer(actorUID, name, answer);
        player.ChangeComplexActorBuilt(actorUID, {.SubType = name, .Count = answer});
        ShowNotice(lack.empty() ? GetLocalString("strAnswerChosen") : lack);
    } else {
        SetStatusMessage(""); // that of the answer no longer holds
    }
    CountOrder();
}

// --- Options

void RequestUnit(int unitDefUID) {
    TFaction& player = *GameSim->PlayerFaction;
    const int asked = player.GetActorCount(unitDefUID);
    const int room = player.GetForcePoolAvailable(unitDefUID) - player.GetUnitDefCounts(unitDefUID) - asked;
    if (IsLeftClick() ? room <= 0 : asked <= 0) return;
    player.ChangeActorCount(unitDefUID, IsLeftClick() ? 1 : -1);
    CountOrder();
}

void RequestReplacement(int entry) {
    TFaction& player = *GameSim->PlayerFaction;
    if (entry >= player.CountReplacementEntries(ReplacementList::Maxima)) return;
    const TReplacementEntry most = player.GetReplacementEntry(entry, ReplacementList::Maxima);
    const std::string family = IntToStrZ(most.Slot);
    const int ordered = player.GetComplexActor(Actor::Replacements, most.Name, family).Count;
    const bool mayAdd =
        CountReplacementsToBuy(player, most.Name, most.Slot) > ordered && player.HasNativeTag(most.Name);
    if (IsLeftClick() ? !mayAdd : ordered <= 0) return;
    player.ChangeComplexActorBuilt(Actor::Replacements,
                                   {.SubType = most.Name, .SubKey = family, .Count = IsLeftClick() ? 1 : -1});
    CountOrder();
}

void OrderForArea(int actorUID, int entry) {
    TFaction& player = *GameSim->PlayerFaction;
    TIntList& areas = player.Territory.TheaterAreas;
    if (areas.IsEmpty()) player.RecalcTheaterAreas();
    if (entry < 0 || entry >= areas.Count()) return;
    const int most = GetMostChoicesOfArea(player, actorUID);
    const std::string area = IntToStrZ(areas[entry]);
    const int ordered = player.GetComplexActor(actorUID, area).Count;
    if (IsLeftClick() ? ordered >= most : ordered <= 0) return;
    player.ChangeComplexActorBuilt(actorUID, {.SubType = area, .Count = IsLeftClick() ? 1 : -1});
    UpdateAfterOrder();
    const bool isLast = actorUID == Actor::AreaInvestment && IsLeftClick() && ordered == most - 1;
    Display().PlaySound(isLast ? "$sndUIFoundry" : TickSound);
}

namespace {

void ClickCountedOption(int actorUID) {
    TFaction& player = *GameSim->PlayerFaction;
    if (IsLeftClick() ? !player.IsActorRequested(actorUID) : player.GetActorCount(actorUID) <= 0) return;
    player.ChangeActorCount(actorUID, IsLeftClick() ? 1 : -1);
    CountOrder();
}

/// They stand beside each other on two pages, which count them from different places.
void ClickNamedOption(int option) {
    const int page = Screen.Pages.Ledger;
    const int actorUID = page == ledMilOptions ? MilitaryOption : page == ledVarOptions ? VariousOption : NoUID;
    if (actorUID == NoUID) {
        LogMsg({"Historical Options: Erroneous logic on index", option}, Error);
        return;
    }
    const int text = Actor::FirstVolunteers + option - actorUID;
    if (IsIndexOf(text, LedgerChoices.OptionTexts)) SwitchNamedOption(actorUID, LedgerChoices.OptionTexts[text]);
}

/// Takes it in place of the one that was asked for before, or withdraws it. One that is in force stays.
void ClickGroupOption(int actorUID) {
    const auto* group = std::ranges::find_if(
        OptionGroups, [&](const TOptionGroup& each) { return actorUID >= each.First && actorUID <= each.Last; });
    if (group == std::end(OptionGroups)) return;
    TFaction& player = *GameSim->PlayerFaction;
    const TAvailableActor standing = player.FindAvailableActor(group->Actors());
    if (standing.ActiveUID != NoUID) return SetStatusMessage(GetLocalString("strOptionInForce"));
    if (standing.LastBuiltUID != NoUID) player.ChangeComplexActorBuilt(standing.LastBuiltUID, {.Count = -1});
    if (standing.LastBuiltUID != actorUID && player.IsActorRequested(actorUID))
        player.ChangeComplexActorBuilt(actorUID, {.Count = 1, .Value1 = GameSim->CurrentTurn});
    CountOrder();
}

} // namespace

void SwitchNamedOption(int actorUID, const std::string& name) {
    TFaction& player = *GameSim->PlayerFaction;
    const bool canTake = player.IsActorRequested(actorUID, name); // otherwise it is withdrawn
    const TCosts price = GetPriceOfOption(player, actorUID, {.SubType = name, .Count = 1});
    if (canTake && !player.HasResourcesFor(price)) return RefuseToPay(GetLocalString("strCannotPay"), price);
    player.ChangeComplexActorBuilt(actorUID, {.SubType = name, .Count = canTake ? 1 : -1});
    CountOrder();
}

void ClickLedgerOption(int option) {
    const int actorUID = Actor::FirstVolunteers + option;
    if (actorUID == Actor::RailPurchase || actorUID == Actor::TransportPurchase)
        ClickCountedOption(actorUID);
    else if (actorUID >= Actor::FirstGenericOption)
        ClickNamedOption(option);
    else
        ClickGroupOption(actorUID);
}
