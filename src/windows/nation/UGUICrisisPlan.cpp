// Choosing the moves of a crisis, and giving them as orders.
#include "windows/nation/UGUICrisisPlan.h"

#include "commands/UNotice.h"
#include "commands/UScreen.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/diplomacy/UCrisisPrize.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UFigures.h"
#include "game/UGameSim.h"
#include "windows/nation/UCrisisCards.h"
#include "world/map/URegionDefs.h"

namespace {

using namespace CrisisSide;

constexpr const char* Operation = "TGUICrisisPlan.Update";

/// But for the player.
std::string ListThirdParties(const TDiploObject& crisis) {
    Lines names;
    for (int place = 0; place < CrisisMaxParticipants; ++place)
        if (const TFaction* third = crisis.GetParticipant(place); third && third != GameSim->PlayerFaction)
            names.push_back(third->GetName());
    return Join(names, ", ");
}

} // namespace

void TGUICrisisPlan::Reset() {
    TLedgerPage::Reset();
    InitiatorUID = NoUID;
    Cards.clear();
    Chosen.clear();
    FirstCard = 0;
    AreOrdersGiven = true;
}

void TGUICrisisPlan::OnClose() {
    if (!AreOrdersGiven && GetCrisis()) GiveOrders();
    TLedgerPage::OnClose();
}

void TGUICrisisPlan::Init() {
    Reset();
    SetText("lbTitle", GetLocalString("strGUICrP_Title"));
    for (const char* label : {"lbStake", "lbPrize", "lbSides"}) SetText(label, "");
    for (auto* button : FindFamily<TZekGraphicButton>("btnStrat")) button->OnClick = nullptr;
    auto* orders = Find<TZekGraphicButton>("btValidate");
    if (!orders) return;
    orders->OnClick = nullptr;
    orders->SetCaption(GetLocalString("strGUI_CrisisPlan_Validate"));

    const TDiploObject* crisis = FindCrisis();
    if (!crisis) return;
    SetText("lbTitle", NameQuarrel(*crisis));
    ShowCrisis(*crisis);
    ReadOrders(*crisis);
    BindOrders();
    BindAdvice(*crisis);
}

const TDiploObject* TGUICrisisPlan::FindCrisis() {
    const TGameEvent* message = Screen.Selection.Message;
    const TFaction& player = *GameSim->PlayerFaction;
    if (!message) return nullptr;
    if (message->SubType < MessageType::CrisisInitiatorPlanning ||
        message->SubType > MessageType::CrisisThirdPartyPlanning) {
        LogMsg({Operation, "Wrong event type, found type", message->SubType}, Error);
        return nullptr;
    }
    const bool isOurs = message->SubType == MessageType::CrisisInitiatorPlanning;
    const TFaction* initiator = isOurs ? &player : GameSim->Factions->GetFactionByUID(message->OtherFactionUID);
    if (!initiator) return nullptr;
    const TDiploObject* crisis = GameSim->Diplomacy->GetCrisisInEffect(*initiator);
    if (!CanShowCrisis(Operation, crisis, *initiator)) return nullptr;
    const bool isMain = player.UID == crisis->FromFactionUID || player.UID == crisis->ToFactionUID;
    if (!isMain && !crisis->IsParticipant(player)) {
        LogMsg({Operation, "We are not part of the crisis involving", crisis->GetFromFaction()->GetName(),
                crisis->GetToFaction()->GetName()},
               Error);
        return nullptr;
    }
    InitiatorUID = initiator->UID;
    Role = CrisisRole{isMain};
    Side = player.UID == crisis->ToFactionUID ? Target : Initiator;
    return crisis;
}

const TDiploObject* TGUICrisisPlan::GetCrisis() const {
    const TFaction* initiator = GameSim->Factions->GetFactionByUID(InitiatorUID);
    return initiator ? GameSim->Diplomacy->GetCrisisInEffect(*initiator) : nullptr;
}

void TGUICrisisPlan::ShowCrisis(const TDiploObject& crisis) const {
    const TFaction &initiator = *crisis.GetFromFaction(), &target = *crisis.GetToFaction();
    const std::string text = TellStake(crisis, "strGUI_CrisisPlan_Title");
    SetText("lbStake",
            crisis.StakeKind == CrisisStake::Region
                ? FormatLocal(text, {initiator.GetName(), RegionDefs.Get(crisis.Stake)->Name, target.GetName()})
                : FormatLocal(text, {initiator.GetName(), target.GetName()}));
    const std::string ofInitiator = NamePrize(crisis, FindPrize(crisis, initiator)),
                      ofTarget = NamePrize(crisis, FindPrize(crisis, target));
    if (Role == CrisisRole::MainParty) {
        const bool isInitiator = Side == Initiator;
        SetText("lbPrize", FormatLocal(GetLocalString("strCrisisPrizes"),
                                       {isInitiator ? ofTarget : ofInitiator, isInitiator ? ofInitiator : ofTarget}));
        SetText("lbSides", GetLocalString("strCrisisSeenByUs"));
    } else {
        SetText("lbPrize", FormatLocal(GetLocalString("strCrisisPrizesOfOthers"),
                                       {initiator.GetShortName(), ofTarget, target.GetShortName(), ofInitiator}));
        SetText("lbSides", FormatLocal(GetLocalString("strCrisisSeenBy"), {initiator.GetName()}));
    }
}

void TGUICrisisPlan::ReadOrders(const TDiploObject& crisis) {
    const TFaction& player = *GameSim->PlayerFaction;
    for (const TDiplomacyDef* card : player.GetCrisisCards(crisis, Role)) Cards.push_back(card->UID);
    const TDiploObject* plan = player.FindCrisisPlanWith(*crisis.GetFromFaction());
    for (int move = 1; plan && move <= CrisisMainAgendaSize; ++move)
        if (const TDiplomacyDef* card = plan->GetPlanOption(move)) Chosen.push_back(card->UID);
    FreeEmptyPlaces();
}

void TGUICrisisPlan::BindOrders() {
    OnClick("btValidate", [this] {
        GiveOrders();
        Display().PlaySound("$sndTab");
        Update();
    });
    BindArrows("btnCardsBack", "btnCardsOn", FirstCard);
}

/// Who has no ships or troops there can't be told to show them.
void TGUICrisisPlan::BindAdvice(const TDiploObject& crisis) {
    const TCrisisHand cards = GameSim->PlayerFaction->GetCrisisCards(crisis, Role);
    int strategy = 0;
    for (auto* button : FindFamily<TZekGraphicButton>("btnStrat")) {
        const bool isPossible = AnyWhere(cards, [&](const TDiplomacyDef& card) { return card.CrisisType == strategy; });
        isPossible ? button->ShowNormal() : button->ShowDisabled();
        button->HintWhenDisabled = true;
        button->SetHint(
            GetLocalString(isPossible ? Concat("strGUI_CrisisPlan_Strategy", strategy + 1) : "strCrisisNoSuchMove"));
        if (isPossible) OnClick(*button, [this, strategy] { TakeAdvice(strategy); });
        ++strategy;
    }
}

void TGUICrisisPlan::Fill() {
    FillCards();
    const TDiploObject* crisis = GetCrisis();
    TGames games;
    if (crisis && !Chosen.empty()) games = ForeseeCrisis(*crisis, *GameSim->PlayerFaction, GetMoves());
    if (crisis) FillFigures(*crisis, games);
    SetText("lbSlotsRemark", TellOfMoves(crisis, games));
    if (auto* orders = Find<TZekGraphicButton>("btValidate")) ShowOrders(*orders);
}

/// What they may lead to, or else how they are chosen.
std::string TGUICrisisPlan::TellOfMoves(const TDiploObject* crisis, const TGames& games) const {
    constexpr int oftenEnough = 4; // one game in so many
    if (crisis && Foresee(*crisis).IsOutOfControl()) return GetLocalString("strCrisisMovesBoil");
    const auto wars = std::ranges::count_if(games, [](const auto& game) { return game.GetAttacker() != Neither; });
    if (wars > 0 && wars * oftenEnough >= CountOf(games)) return GetLocalString("strCrisisMovesWar");
    const char* key = CountOf(Chosen) >= GetMostMoves() ? "strCrisisMovesFull"
                      : Role == CrisisRole::MainParty   ? "strCrisisMovesRemark"
                                                        : "strCrisisMovesOfFriend";
    return FormatLocal(GetLocalString(key), {GetMostMoves()});
}

/// Without a change there is nothing to order.
void TGUICrisisPlan::ShowOrders(TZekGraphicButton& button) const {
    AreOrdersGiven ? button.ShowDisabled() : button.ShowNormal();
    button.SetCaptionColor(AreOrdersGiven ? PanelTextColor : BadTextColor);
    button.HintWhenDisabled = true;
    button.SetHint(GetLocalString(!AreOrdersGiven  ? "strGUI_CrisisPlan_ValidateHint"
                                  : Chosen.empty() ? "strCrisisNoMoves"
                                                   : "strCrisisMovesOrdered"));
}

void TGUICrisisPlan::FillCards() {
    std::vector<int> free = Cards;
    std::erase_if(free, [&](int card) { return Contains(Chosen, card); });
    const int places = CountOf(FindFamily<TZekGraphicButton>("imgAgenda"));
    FirstCard = std::clamp(FirstCard, 0, std::max(0, CountOf(free) - places));
    SetVisible("btnCardsBack", FirstCard > 0);
    SetVisible("btnCardsOn", FirstCard + places < CountOf(free));
    for (int place = 0; place < places; ++place) {
        const int index = FirstCard + place, card = index < CountOf(free) ? free[index] : NoUID;
        ShowCard("Agenda", place + 1, card, [this, card] { Choose(card); });
        SetText(Concat("lbAgendaText", place + 1), card == NoUID ? "" : TellCardInShort(*DiplomacyDefs.Get(card)));
        PlaceCard(place);
    }
    PlaceLesson(CountOf(free));
    for (int place = 0; place < CrisisMainAgendaSize; ++place)
        ShowCard("Slot", place + 1, place < CountOf(Chosen) ? Chosen[place] : NoUID, [this, place] {
            Chosen.erase(Chosen.begin() + place);
            Change();
        });
}

/// Few cards share the room of many, with longer lines and larger letters.
TGUICrisisPlan::TSpacing TGUICrisisPlan::GetSpacing() const {
    constexpr TSpacing ofMany{3, 204, 111, 34, Font::SmallBold, Font::Small},
        ofFew{2, 304, 204, 24, Font::Button, Font::Text};
    return CountOf(Cards) <= FewCards ? ofFew : ofMany;
}

TRect TGUICrisisPlan::GetCell(int place) const {
    constexpr int leastRows = 2, mostRows = 3, allHigh = 343, belowEdge = 5;
    const auto *corner = Find("btnCardsBack"), *first = Find("imgAgenda1");
    if (!corner || !first) return {};
    const TSpacing spacing = GetSpacing();
    const int rows = std::clamp((CountOf(Cards) + spacing.Columns - 1) / spacing.Columns, leastRows, mostRows);
    const int high = allHigh / rows, left = first->Left + place % spacing.Columns * spacing.Step,
              top = corner->Top + belowEdge + place / spacing.Columns * high;
    return {left, top, left + spacing.Step, top + high};
}

void TGUICrisisPlan::PlaceCard(int place) const {
    constexpr int besideCard = 8;
    auto* card = Find(Concat("imgAgenda", place + 1));
    auto *name = Find<TZekLabel>(Concat("lbAgenda", place + 1)),
         *text = Find<TZekLabel>(Concat("lbAgendaText", place + 1));
    if (!card || !name || !text) return;
    const TSpacing spacing = GetSpacing();
    const TRect cell = GetCell(place);
    card->Left = cell.Left;
    card->Top = name->Top = cell.Top + (cell.Bottom - cell.Top - card->Height) / 2;
    name->Left = text->Left = card->Left + card->Width + besideCard;
    name->Width = text->Width = spacing.TextWidth;
    name->FontID = spacing.NameFont;
    name->Height = spacing.NameHeight;
    text->Top = name->Top + name->GetTextHeight() + 2; // the name may have a second line
    text->FontID = spacing.TextFont;
}

/// What it is all about stands behind the last of few cards, where there is room.
void TGUICrisisPlan::PlaceLesson(int cards) const {
    auto* lesson = Find("lbHowItGoes");
    if (!lesson) return;
    lesson->Show(CountOf(Cards) <= FewCards && cards < FewCards);
    const TRect cell = GetCell(cards);
    lesson->Left = cell.Left;
    lesson->Top = cell.Top + (cell.Bottom - cell.Top - lesson->Height) / 2;
}

void TGUICrisisPlan::ShowCard(std::string_view place, int number, int card, std::function<void()> action) {
    const TDiplomacyDef* def = DiplomacyDefs.TryGet(card);
    SetText(Concat("lb", place, number), def ? def->Name : "");
    auto* button = Find<TZekGraphicButton>(Concat(place == "Slot" ? "btn" : "img", place, number));
    if (!button) return;
    Clear(*button);
    // The rounds that are still free.
    if (!def && place == "Slot" && number <= GetMostMoves())
        button->SetAllImages(Concat("CrisisSlot_", number, ".png"));
    if (!def) return;
    ShowCrisisCard(*button, *def);
    OnClick(*button, std::move(action));
}

/// As they stand, and as the player's moves are likely to leave them.
void TGUICrisisPlan::FillFigures(const TDiploObject& crisis, const TGames& games) const {
    const TCrisisRounds now(crisis.GetCrisisValues(), TCrisisRounds::Least);
    const int sign = Side == Initiator ? 1 : -1;
    const auto show = [&](std::string_view name, const std::string& hint, Figure kind, auto read) {
        for (const std::string_view widget : {"img", "btnFigure"}) SetHint(Concat(widget, name), hint);
        SetText(Concat("lb", name), WriteFigure(read(now), kind));
        SetText(Concat("lbThen", name), games.empty() ? "" : WriteFigure(FindLikely(games, read).Middle, kind));
    };
    const int share = now.GetShare(Side), theirs = now.GetShare(OtherSide(Side));
    const int stash = share + theirs; // an odd point is nobody's
    const auto writeGain = [&](int part) { return WriteFigure(part - crisis.Staked, Figure::Change); };
    for (const std::string_view widget : {"img", "btnFigure"})
        SetHint(Concat(widget, "PrestigeStash"),
                FormatLocal(GetLocalString("strGUI_CrisisPlan_PrestigeStashHint"),
                            {stash, crisis.Staked, writeGain(stash), writeGain(stash / 2), writeGain(0)}));
    SetText("lbPrestigeStash", std::to_string(stash));
    SetText("lbNow", Chosen.empty() ? "" : GetLocalString("strCrisisNow"));
    SetText("lbThen", Chosen.empty() ? "" : GetLocalString("strCrisisThen"));
    const bool isOurs = Role == CrisisRole::MainParty;
    SetText("lbNameShare", GetLocalString(isOurs ? "strCrisisShare" : "strCrisisShareOfOther"));
    SetText("lbNameGain", FormatLocal(GetLocalString("strCrisisGain"), {crisis.Staked}));
    if (auto* bar = Find<TZekImage>("imgShares")) {
        const TFaction *first = crisis.GetFromFaction(), *second = crisis.GetToFaction();
        if (Side == Target) std::swap(first, second);
        ShowCrisisShares(*bar, {first, share}, {second, theirs});
    }
    const auto readShare = [&](const TCrisisRounds& rounds) { return rounds.GetShare(Side); };
    show("Share", FormatLocal(GetLocalString("strGUI_CrisisPlan_ShareHint"), {ListThirdParties(crisis)}),
         Figure::Amount, readShare);
    if (games.empty()) {
        SetText("lbFavour", GetLocalString("strCrisisLesson"));
    } else {
        const TForeseenFigure likely = FindLikely(games, readShare);
        SetText("lbFavour", FormatLocal(GetLocalString(isOurs ? "strCrisisMostly" : "strCrisisMostlyOfOther"),
                                        {WriteSpan(likely.Least, likely.Most)}));
    }
    show("Gain", GetLocalString("strGUI_CrisisPlan_GainHint"), Figure::Change,
         [&](const TCrisisRounds& rounds) { return rounds.GetShare(Side) - crisis.Staked; });
    show("JustCause", GetLocalString("strGUI_CrisisPlan_JCHint"), Figure::Change,
         [&](const TCrisisRounds& rounds) { return sign * rounds.GetJustCause(); });
    show("StartDominance", GetLocalString("strGUI_CrisisPlan_DominanceHint"), Figure::Change,
         [&](const TCrisisRounds& rounds) { return sign * rounds.GetDominance(); });
    show("Control", GetLocalString("strGUI_CrisisPlan_ControlHint"), Figure::Change,
         [&](const TCrisisRounds& rounds) { return rounds.GetControl(Side); });
    show("Intensity", GetLocalString("strGUI_CrisisPlan_CIHint"), Figure::Amount,
         [](const TCrisisRounds& rounds) { return rounds.GetIntensity(); });
    AlignFigures();
}

/// At the right edge, as long as no second column stands there.
void TGUICrisisPlan::AlignFigures() const {
    constexpr int gap = 6;
    const auto place = [&](std::string_view first, std::string_view second) {
        auto *now = Find(first), *then = Find(second);
        if (now && then) now->Left = then->Left + (Chosen.empty() ? then->Width : -gap) - now->Width;
    };
    place("lbNow", "lbThen");
    for (const std::string_view name :
         {"PrestigeStash", "Share", "Gain", "JustCause", "StartDominance", "Control", "Intensity"})
        place(Concat("lb", name), Concat("lbThen", name));
}

/// All the player's moves, while the others wait and see.
TCrisisRounds TGUICrisisPlan::Foresee(const TDiploObject& crisis) const {
    TCrisisRounds rounds(crisis.GetCrisisValues(), CountOf(Chosen), CrisisRisk::LeftOut);
    const TCrisisSeat seat{.Nation = GameSim->PlayerFaction, .Side = Role == CrisisRole::MainParty ? Side : Neither};
    for (const int card : Chosen) {
        const TDiplomacyDef* def = DiplomacyDefs.Get(card);
        if (!rounds.IsOver()) rounds.Play(std::array{TLaidCard{def, seat.GetSideOf(*def)}});
    }
    return rounds;
}

TCrisisHand TGUICrisisPlan::GetMoves() const {
    TCrisisHand moves;
    for (const int card : Chosen) moves.push_back(DiplomacyDefs.Get(card));
    return moves;
}

void TGUICrisisPlan::Choose(int card) {
    if (CountOf(Chosen) >= GetMostMoves() || Contains(Chosen, card)) return;
    Chosen.push_back(card);
    Change();
}

void TGUICrisisPlan::TakeAdvice(int strategy) {
    const TDiploObject* crisis = GetCrisis();
    if (!crisis) return;
    const ScopedValue dice(RandSeed, RandSeed); // advice is no order: the turn must come out as without it
    const TCrisisAgenda advice =
        GameSim->PlayerFaction->PlanCrisisStrategy(*crisis->GetFromFaction(), *crisis, Role, strategy);
    Chosen.assign(advice.begin(), advice.begin() + GetMostMoves());
    FreeEmptyPlaces();
    const int backed = Chosen.empty() ? 0 : DiplomacyDefs.Get(Chosen.front())->Crisis3PSide; // nobody backs both
    std::erase_if(Chosen, [&](int card) {
        const TDiplomacyDef& def = *DiplomacyDefs.Get(card);
        return !SuitsStrategy(def, strategy) || def.Crisis3PSide != backed;
    });
    Change();
}

/// What only fills up the agenda is no move, and would keep out another.
void TGUICrisisPlan::FreeEmptyPlaces() {
    std::erase_if(Chosen, [](int card) {
        const TDiplomacyDef* def = DiplomacyDefs.TryGet(card);
        return !def || def->HasAttribute("*CrisisPH*");
    });
}

void TGUICrisisPlan::GiveOrders() {
    const TFaction* initiator = GameSim->Factions->GetFactionByUID(InitiatorUID);
    if (!initiator) return;
    TCrisisAgenda agenda;
    agenda.fill(NoUID);
    std::ranges::copy(Chosen, agenda.begin());
    AreOrdersGiven = GameSim->PlayerFaction->FillUpCrisisAgenda(*initiator, agenda) != nullptr;
    Lines moves;
    for (const int card : Chosen) moves.push_back(DiplomacyDefs.Get(card)->Name);
    if (AreOrdersGiven)
        ShowNotice(moves.empty() ? GetLocalString("strCrisisOrdersToWait")
                                 : FormatLocal(GetLocalString("strCrisisOrdersGiven"), {Join(moves, ", ")}));
}

void TGUICrisisPlan::Change() {
    AreOrdersGiven = false;
    Display().PlaySound("$sndTab");
    Update();
}
