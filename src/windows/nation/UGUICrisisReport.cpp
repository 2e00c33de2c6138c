// Telling the story of a crisis that is over.
#include "windows/nation/UGUICrisisReport.h"

#include "commands/UScreen.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/diplomacy/UCrisisHands.h"
#include "factions/diplomacy/UCrisisPrize.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/URuler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/texts/UFigures.h"
#include "game/UGameSim.h"
#include "rules/URulerDef.h"
#include "windows/nation/UCrisisCards.h"
#include "world/map/URegionDefs.h"

namespace {

using namespace CrisisSide;

constexpr const char* Operation = "TGUICrisisReport.Update";
constexpr int Rounds = CrisisMainAgendaSize;
const std::string Nothing = " ";

bool IsOurs(const TDiploObject& crisis) {
    return crisis.GetFromFaction() == GameSim->PlayerFaction || crisis.GetToFaction() == GameSim->PlayerFaction;
}

/// Nothing when the message speaks of none.
const TDiploObject* FindReportedCrisis() {
    const TGameEvent* message = Screen.Selection.Message;
    if (!message) return nullptr;
    if (message->SubType != MessageType::CrisisReportNew) {
        LogMsg({Operation, "Wrong event type, found type", message->SubType}, Error);
        return nullptr;
    }
    const TFaction* initiator = GameSim->Factions->GetFactionByUID(message->OtherFactionUID);
    if (!initiator) return nullptr;
    const TDiploObject* crisis = GameSim->Diplomacy->GetFinishedCrisis(*initiator, GameSim->CurrentTurn);
    if (!CanShowCrisis(Operation, crisis, *initiator)) return nullptr;
    if (crisis->FromFactionUID == initiator->UID) return crisis;
    LogMsg({Operation, "The initiator, are retrieved from the crisis object differs from the initiator in the event "
                       "message."},
           Error);
    return nullptr;
}

} // namespace

void TGUICrisisReport::Reset() {
    TLedgerPage::Reset();
    Crisis = nullptr;
    Round = 1;
}

void TGUICrisisReport::Init() {
    Reset();
    SetText("lbTitle", "");
    for (int round = 1; round <= Rounds; ++round)
        SetText(Concat("lbRoundHead", round), FormatLocal(GetLocalString("strCrisisRoundHead"), {round}));
    for (const char* portrait : {"imgInitRulerPortrait", "imgTargetRulerPortrait"}) {
        SetImage(portrait, "blank");
        SetHint(portrait, "");
    }
    for (const char* name : {"lbInitiator", "lbTarget", "lbFavour"}) SetText(name, "");
    SetHint("imgLeftBox", GetLocalString("strGUI_CrisisReport_LeftBoxHint"));
    SetHint("imgRightBox", GetLocalString("strGUI_CrisisReport_RightBoxHint"));
    OnClick("imgLeftBox", [this] { Step(-1); });
    OnClick("imgRightBox", [this] { Step(1); });
    Crisis = FindReportedCrisis();
    if (!Crisis) return;
    SetText("lbTitle", NameQuarrel(*Crisis));
    Side = Crisis->GetToFaction() == GameSim->PlayerFaction ? Target : Initiator;
    SetText("lbFavour", IsOurs(*Crisis) ? GetLocalString("strCrisisReadByUs")
                                        : FormatLocal(GetLocalString("strCrisisReadByOthers"),
                                                      {Crisis->GetFromFaction()->GetName()}));
    ShowSide("imgInitRulerPortrait", "lbInitiator", *Crisis->GetFromFaction());
    ShowSide("imgTargetRulerPortrait", "lbTarget", *Crisis->GetToFaction());
    PutOurSideFirst();
}

/// The rows follow the figures.
void TGUICrisisReport::PutOurSideFirst() const {
    const auto place = [&](const std::string& initiators, const std::string& targets) {
        auto *ofInitiator = Find(initiators), *ofTarget = Find(targets);
        if (!ofInitiator || !ofTarget) return;
        const auto [upper, lower] = std::minmax({ofInitiator->Top, ofTarget->Top});
        ofInitiator->Top = Side == Initiator ? upper : lower;
        ofTarget->Top = Side == Initiator ? lower : upper;
    };
    place("imgInitRulerPortrait", "imgTargetRulerPortrait");
    place("lbInitiator", "lbTarget");
    for (int round = 1; round <= Rounds; ++round) {
        place(Concat("btInit", round), Concat("btTrgt", round));
        place(Concat("bt3P", round), Concat("bt4P", round));
        place(Concat("lbCardInit", round), Concat("lbCardTrgt", round));
    }
}

void TGUICrisisReport::ShowSide(const char* portrait, const char* name, const TFaction& nation) const {
    SetText(name, nation.GetName());
    const TRulerItem* ruler = nation.Rulers->GetByPosition(RulerPosition::HeadOfState);
    const TRulerDef* def = ruler ? ruler->GetDefinition() : nullptr;
    if (!def) return;
    SetImage(portrait, def->ImageSmall);
    SetHint(portrait, Concat(def->Title, " ", def->Name));
}

/// Those that there were share the width of the table. The cards of friends stand beside the others.
void TGUICrisisReport::LayOutRounds() const {
    constexpr int gap = 8, ofAll = 736, betweenCards = 4, wideCard = 72, narrowCard = 56, roundsOfWide = 4;
    const int count = std::clamp(Crisis ? Crisis->GetCrisisDataInt() : Rounds, 1, Rounds);
    const int step = (ofAll + gap) / count, width = step - gap;
    const int card = count <= roundsOfWide ? wideCard : narrowCard;
    const auto* head = Find("lbRoundHead1");
    if (!head) return;
    const int left = head->Left;
    for (int round = 1; round <= Rounds; ++round) {
        const auto place = [&](std::string_view family, int shift, int wide) {
            auto* widget = Find(Concat(family, round));
            if (!widget) return;
            widget->Left = left + (round - 1) * step + shift;
            widget->Width = wide;
            if (auto* label = dynamic_cast<TZekLabel*>(widget)) label->DesignWidth = wide;
        };
        for (const char* family : {"lbCardInit", "lbCardTrgt", "lbPres", "lbDom", "lbJC", "lbCI", "lbControl",
                                   "imgStats", "imgShare", "lbRoundHead"})
            place(family, 0, width);
        const auto placeCards = [&](std::string_view own, std::string_view ofFriend, int friendsCard) {
            const int toFriend = card + betweenCards;
            const int shift = (width - card - (DiplomacyDefs.TryGet(friendsCard) ? toFriend : 0)) / 2;
            place(own, shift, card);
            place(ofFriend, shift + toFriend, card);
        };
        const TCrisisRoundSave played = Crisis && round <= Round ? Crisis->ReadCrisisRound(round) : TCrisisRoundSave{};
        placeCards("btInit", "bt3P", played.ThirdPartyCard);
        placeCards("btTrgt", "bt4P", played.FourthPartyCard);
        SetVisible(Concat("lbRoundHead", round), round <= count);
    }
}

void TGUICrisisReport::Fill() {
    LayOutRounds();
    for (int round = 1; round <= Rounds; ++round) ShowRound(round);
    TellWhy();
    const auto allow = [&](std::string_view arrow, bool leadsOn) {
        if (auto* image = Find<TZekImage>(arrow)) image->Color = leadsOn ? colWhite : FaintTint;
        SetVisible(arrow, Crisis);
    };
    allow("imgLeftBox", Round > 1);
    allow("imgRightBox", Crisis && Round < std::min(Crisis->GetCrisisDataInt(), Rounds));
    SetText("lbRound",
            Crisis ? FormatLocal(GetLocalString("strCrisisRound"), {Round, Crisis->GetCrisisDataInt()}) : "");
    SetText("lbCrisisSummary", Crisis ? TellBeginning() : "");
    SetText("lbRoundTold", Crisis ? TellRound() : "");
    SetText("lbOutcome", !Crisis ? ""
                         : Round == Crisis->GetCrisisDataInt()
                             ? TellEnd()
                             : FormatLocal(GetLocalString("strCrisisGoesOn"),
                                           {Crisis->ReadCrisisRound(Round).Intensity, TCrisisRounds::BoilingPoint}));
    PlaceResult();
    SetImage("imgLeftBox", Concat("Crisis_Box_", Round));
    SetImage("imgRightBox", Concat("Crisis_BoxLid_", Round));
}

/// In the middle of the sheet's head, however long it is, and beside the reasons as long as they are told.
void TGUICrisisReport::PlaceResult() const {
    constexpr int headHeight = 110, gap = 2, besideWhy = 16;
    auto *told = Find<TZekLabel>("lbRoundTold"), *outcome = Find<TZekLabel>("lbOutcome");
    const auto *table = Find("lbCardSide"), *why = Find("imgWhy");
    if (!told || !outcome || !table || !why) return;
    const int right = why->Visible ? why->Left - besideWhy : why->Left + why->Width;
    for (TZekLabel* label : {told, outcome}) label->Width = label->DesignWidth = right - label->Left;
    told->Height = told->GetTextHeight();
    told->Top = table->Top - headHeight + std::max(headHeight - told->Height - gap - outcome->GetTextHeight(), 0) / 2;
    outcome->Top = told->Top + told->Height + gap;
}

/// Those to come have empty places.
void TGUICrisisReport::ShowRound(int round) {
    const bool isShown = Crisis && round <= Round;
    const TCrisisRoundSave played = isShown ? Crisis->ReadCrisisRound(round) : TCrisisRoundSave{};
    const TFactions& nations = *GameSim->Factions;
    ShowCard(Concat("Init", round), played.InitiatorCard, isShown ? Crisis->GetFromFaction() : nullptr);
    ShowCard(Concat("Trgt", round), played.TargetCard, isShown ? Crisis->GetToFaction() : nullptr);
    ShowCard(Concat("3P", round), played.ThirdPartyCard, nations.GetFactionByTag(played.ThirdPartyTag));
    ShowCard(Concat("4P", round), played.FourthPartyCard, nations.GetFactionByTag(played.FourthPartyTag));
    if (Crisis && !isShown && round <= Crisis->GetCrisisDataInt())
        for (const char* side : {"Init", "Trgt"}) ShowPlace(side, round);
    const auto show = [&](std::string_view label, const std::string& value) {
        SetText(Concat(label, round), isShown ? value : Nothing);
    };
    const TCrisisRoundSave before = isShown ? ReadRoundBefore(round) : TCrisisRoundSave{};
    const int sign = Side == Initiator ? 1 : -1;
    const auto tellBoth = [](int first, int second) {
        return FormatLocal(GetLocalString("strCrisisOfBoth"), {first, second});
    };
    const auto tellControl = [&](const TCrisisRoundSave& of) {
        return tellBoth(of.Control[Side], of.Control[OtherSide(Side)]);
    };
    const auto showChange = [&](std::string_view label, const std::string& now, const std::string& earlier) {
        show(label, FormatLocal(GetLocalString("strCrisisWas"), {now, earlier}));
    };
    const auto lead = [&](int value) { return WriteFigure(sign * value, Figure::Change); };
    const TShares shares = isShown ? GetShares(played) : TShares{};
    show("lbPres", tellBoth(shares.First, shares.Second));
    ShowShares(Concat("imgShare", round), shares);
    showChange("lbDom", lead(played.Dominance), lead(before.Dominance));
    showChange("lbJC", lead(played.JustCause), lead(before.JustCause));
    showChange("lbCI", std::to_string(played.Intensity), std::to_string(before.Intensity));
    showChange("lbControl", tellControl(played), tellControl(before));
    SetVisible(Concat("imgStats", round), isShown);
    if (!isShown) return;
    Lines hint{GetLocalString("strGUI_CrisisReport_IndicatorsHint")};
    std::ranges::copy(ListReasons(round), std::back_inserter(hint));
    SetHint(Concat("imgStats", round), Join(hint, "\xA7"));
}

/// What each move did to each figure.
Lines TGUICrisisReport::ListReasons(int round) const {
    const TReasons why = FindReasons(round);
    Lines reasons;
    for (const auto& [name, reason] : {std::pair{"strCrisisDominance", why.Dominance},
                                       {"strCrisisJustCause", why.JustCause},
                                       {"strCrisisIntensity", why.Intensity},
                                       {"strCrisisControl", why.Control}})
        if (!reason.empty()) reasons.push_back(Concat(GetLocalString(name), ": ", reason));
    return reasons;
}

TCrisisRoundSave TGUICrisisReport::ReadRoundBefore(int round) const {
    if (round > 1) return Crisis->ReadCrisisRound(round - 1);
    const TCrisisValues start = Crisis->GetCrisisValues();
    return {.Dominance = start.StartDominance, .JustCause = start.JustCause, .Intensity = start.Intensity};
}

TGUICrisisReport::TReasons TGUICrisisReport::FindReasons(int round) const {
    const TCrisisRoundSave played = Crisis->ReadCrisisRound(round), before = ReadRoundBefore(round);
    std::vector<TLaidCard> laid;
    for (const auto& [card, side] : {std::pair{played.InitiatorCard, int(Initiator)},
                                     {played.TargetCard, int(Target)},
                                     {played.ThirdPartyCard, int(Neither)},
                                     {played.FourthPartyCard, int(Neither)}})
        if (const TDiplomacyDef* def = DiplomacyDefs.TryGet(card))
            laid.push_back({def, TCrisisSeat{nullptr, side, {}}.GetSideOf(*def)});
    std::stable_partition(laid.begin(), laid.end(), [&](const TLaidCard& card) { return card.Side == Side; });
    const std::vector<TCardGains> gains = WeighCards(laid, before.Dominance, before.JustCause);
    Lines dominance, cause, intensity, control;
    for (int index = 0; index < CountOf(laid); ++index) {
        const TDiplomacyDef* card = laid[index].Card;
        const int side = laid[index].Side;
        const auto tell = [&](Lines& reasons, int change, int stopped = 0) {
            const int told = change == 0 ? stopped : change;
            if (told == 0) return;
            const std::string figure = WriteFigure(told, Figure::Change);
            reasons.push_back(change == 0 ? TellStopped(card->Name, figure, OtherSide(side))
                                          : FormatLocal(GetLocalString("strCrisisMoveDid"), {card->Name, figure}));
        };
        const int sign = side == Side ? 1 : -1;
        tell(dominance, sign * gains[index].Dominance, sign * gains[index].DominanceStopped);
        tell(cause, sign * gains[index].JustCause, sign * gains[index].JustCauseStopped);
        tell(intensity, card->CrisisIntensity);
        if (side == Neither || (card->CrisisControl == 0 && card->CrisisControlOth == 0)) continue;
        int ours = card->CrisisControl, theirs = card->CrisisControlOth;
        if (side != Side) std::swap(ours, theirs);
        Lines changes;
        if (ours != 0) changes.push_back(TellControl(Side, ours));
        if (theirs != 0) changes.push_back(TellControl(OtherSide(Side), theirs));
        control.push_back(FormatLocal(GetLocalString("strCrisisMoveChanged"), {Join(changes, ", "), card->Name}));
    }
    return {Join(dominance, ", "), Join(cause, ", "), Join(intensity, ", "), Join(control, ", ")};
}

std::string TGUICrisisReport::TellControl(int side, int change) const {
    const std::string figure = WriteFigure(change, Figure::Change);
    if (IsOurs(*Crisis))
        return FormatLocal(GetLocalString(side == Side ? "strCrisisControlOfUs" : "strCrisisControlOfThem"), {figure});
    return FormatLocal(GetLocalString("strCrisisControlOfOne"), {GetNation(side).GetShortName(), figure});
}

const TFaction& TGUICrisisReport::GetNation(int side) const {
    return *(side == Initiator ? Crisis->GetFromFaction() : Crisis->GetToFaction());
}

/// What a move would have done, if that side had not shielded itself.
std::string TGUICrisisReport::TellStopped(const std::string& card, const std::string& change, int stoppedBy) const {
    if (!IsOurs(*Crisis))
        return FormatLocal(GetLocalString("strCrisisMoveStoppedByOne"),
                           {card, change, GetNation(stoppedBy).GetShortName()});
    return FormatLocal(GetLocalString(stoppedBy == Side ? "strCrisisMoveStoppedByUs" : "strCrisisMoveStoppedByThem"),
                       {card, change});
}

/// In the round that was opened last. In the end its place belongs to the outcome; the hints still tell it.
void TGUICrisisReport::TellWhy() const {
    const bool isShown = Crisis && Round < std::min(Crisis->GetCrisisDataInt(), Rounds);
    for (const char* part : {"imgWhy", "lbWhyTitle", "lbWhy"}) SetVisible(part, isShown);
    auto* label = Find<TZekLabel>("lbWhy");
    if (!isShown || !label) return;
    SetText("lbWhyTitle", FormatLocal(GetLocalString("strCrisisWhy"), {Round}));
    Lines reasons = ListReasons(Round);
    for (std::string& reason : reasons) reason = FitTextToWidth(reason, label->FontID, label->DesignWidth);
    label->SetCaption(Join(reasons, "\xA7"));
}

TGUICrisisReport::TShares TGUICrisisReport::GetShares(const TCrisisRoundSave& played) const {
    const std::array<int, 2> shares = GetSharesAfter(Crisis->GetCrisisValues(), played);
    return {shares[Side], shares[OtherSide(Side)]};
}

void TGUICrisisReport::ShowShares(const std::string& name, const TShares& shares) const {
    auto* bar = Find<TZekImage>(name);
    if (!bar) return;
    const TFaction *first = Crisis ? Crisis->GetFromFaction() : nullptr,
                   *second = Crisis ? Crisis->GetToFaction() : nullptr;
    if (Side == Target) std::swap(first, second);
    ShowCrisisShares(*bar, {first, shares.First}, {second, shares.Second});
}

void TGUICrisisReport::ShowCard(const std::string& place, int card, const TFaction* laidBy) {
    const TDiplomacyDef* def = DiplomacyDefs.TryGet(card);
    if (auto* name = Find<TZekLabel>(Concat("lbCard", place), Missing::Ignore))
        name->SetCaption(def ? def->Name : Nothing);
    auto* button = Find<TZekGraphicButton>(Concat("bt", place));
    if (!button) return;
    Clear(*button);
    if (def) ShowCrisisCard(*button, *def, laidBy);
}

/// Of a card that the player has not read of yet; a click opens the next round.
void TGUICrisisReport::ShowPlace(std::string_view side, int round) {
    auto* button = Find<TZekGraphicButton>(Concat("bt", side, round));
    if (!button) return;
    button->SetAllImages(ChooseSizeOfCard(*button, Concat("CrisisToCome_", round, ".png")));
    button->SetHint(GetLocalString("strGUI_CrisisReport_RightBoxHint"));
    OnClick(*button, [this] { Step(1); });
    SetText(Concat("lbCard", side, round), GetLocalString("strCrisisNotYetShown"));
}

std::string TGUICrisisReport::TellBeginning() const {
    const std::string text = TellStake(*Crisis, "strGUI_CrisisReport_InitialTitle");
    const std::string &initiator = Crisis->GetFromFaction()->GetName(), &target = Crisis->GetToFaction()->GetName();
    if (Crisis->StakeKind != CrisisStake::Region) return FormatLocal(text, {initiator, target});
    return FormatLocal(text, {initiator, target, RegionDefs.Get(Crisis->Stake)->Name});
}

/// What both did in the round that was opened last, and who leads after it.
std::string TGUICrisisReport::TellRound() const {
    const TCrisisRoundSave played = Crisis->ReadCrisisRound(Round);
    const auto [first, second] = GetShares(played);
    const auto name = [](int card) { return DiplomacyDefs.TryGet(card) ? DiplomacyDefs.Get(card)->Name : Nothing; };
    const TFaction& leader =
        *((first > second) == (Side == Initiator) ? Crisis->GetFromFaction() : Crisis->GetToFaction());
    const int most = std::max(first, second), least = std::min(first, second);
    const std::string lead =
        first == second ? FormatLocal(GetLocalString("strCrisisNobodyLeads"), {most, least})
        : !IsOurs(*Crisis)
            ? FormatLocal(GetLocalString("strCrisisOneLeads"), {leader.GetName(), most, least})
            : FormatLocal(GetLocalString(first > second ? "strCrisisWeLead" : "strCrisisTheyLead"), {most, least});
    const bool isTarget = Side == Target;
    return FormatLocal(GetLocalString(IsOurs(*Crisis) ? "strCrisisOurRoundTold" : "strCrisisRoundTold"),
                       {name(isTarget ? played.TargetCard : played.InitiatorCard),
                        name(isTarget ? played.InitiatorCard : played.TargetCard), lead});
}

/// Why it ended before its time; empty if it did not.
std::string TGUICrisisReport::TellReason() const {
    const int rounds = Crisis->GetCrisisDataInt();
    const TCrisisRoundSave last = Crisis->ReadCrisisRound(rounds);
    if (const TFaction* rash = GameSim->Factions->GetFactionByTag(Crisis->GetCrisisDataText())) {
        const std::string consequence = FormatLocal(
            GetLocalString(Crisis->IsDOWCrisis() ? "strGUI_CrisisReport_Dow" : "strGUI_CrisisReport_OOCNoDow"),
            {rash->GetName()});
        return Concat(" ", TellLossOfControl(rounds, last), " ", consequence);
    }
    if (rounds >= TCrisisRounds::Least) return {};
    const TFaction& loser = *(last.Prestige < 0 ? Crisis->GetFromFaction() : Crisis->GetToFaction());
    return " " + FormatLocal(GetLocalString("strCrisisAllLost"), {rounds, loser.GetName()});
}

std::string TGUICrisisReport::TellLossOfControl(int round, const TCrisisRoundSave& last) const {
    const TFactions& nations = *GameSim->Factions;
    const std::pair<int, const TFaction*> laid[] = {
        {last.InitiatorCard, Crisis->GetFromFaction()},
        {last.TargetCard, Crisis->GetToFaction()},
        {last.ThirdPartyCard, nations.GetFactionByTag(last.ThirdPartyTag)},
        {last.FourthPartyCard, nations.GetFactionByTag(last.FourthPartyTag)}};
    for (const auto& [card, nation] : laid)
        if (const TDiplomacyDef* def = DiplomacyDefs.TryGet(card);
            def && nation && def->CrisisInstantOOC > 0 && last.Intensity < TCrisisRounds::BoilingPoint)
            return FormatLocal(GetLocalString("strCrisisFoundOut"), {round, nation->GetName(), def->Name});
    return FormatLocal(GetLocalString("strCrisisBoiledOver"), {round, last.Intensity});
}

/// What passes from the loser to the winner, or who may be drawn into the war.
std::string TGUICrisisReport::TellConsequence() const {
    const TFaction &initiator = *Crisis->GetFromFaction(), &target = *Crisis->GetToFaction();
    if (const std::string prize = NamePrize(*Crisis, Crisis->GetCrisisPrize()); !prize.empty()) {
        const TFaction& winner = Crisis->HasStake() ? initiator : target;
        return " " + FormatLocal(GetLocalString("strCrisisPrizeTaken"), {winner.GetName(), prize});
    }
    if (!Crisis->IsDOWCrisis()) return {};
    const TFaction& attacked =
        GameSim->Factions->GetFactionByTag(Crisis->GetCrisisDataText()) == &initiator ? target : initiator;
    const std::string friends = ListMilitaryAllies(attacked);
    return friends.empty()
               ? ""
               : " " + FormatLocal(GetLocalString("strCrisisFriendsMayJoin"), {attacked.GetName(), friends});
}

/// What became of the quarrel and why, and who gained by it.
std::string TGUICrisisReport::TellEnd() const {
    const std::string &initiator = Crisis->GetFromFaction()->GetName(), &target = Crisis->GetToFaction()->GetName();
    const auto tell = [](std::string_view key, std::initializer_list<TLocalArgument> values) {
        return FormatLocal(GetLocalString(Concat("strGUI_CrisisReport_", key)), values);
    };
    std::string text;
    if (Crisis->StakeKind != CrisisStake::Region)
        text = tell(Concat("Closing", Crisis->Stake), {initiator, target});
    else if (const std::string& region = RegionDefs.Get(Crisis->Stake)->Name; Crisis->HasStake())
        text = tell("RegionStakeYes", {initiator, region});
    else
        text = tell("RegionStakeNo", {target, region});
    text += TellReason() + TellConsequence() + " ";

    const std::string &first = Crisis->GetFromFaction()->GetShortName(),
                      &second = Crisis->GetToFaction()->GetShortName();
    const int ours = Crisis->GetCrisisDataPair(1).Value, theirs = Crisis->GetCrisisDataPair(2).Value;
    if (2 * theirs < ours)
        text += tell("InitiatorPrestige", {initiator, target, first, ours, second, theirs});
    else if (2 * ours < theirs)
        text += tell("TargetPrestige", {target, initiator, second, theirs, first, ours});
    else
        text += tell("FinalPrestige", {initiator, ours, target, theirs});
    if (Crisis->Staked > 0) text += " " + FormatLocal(GetLocalString("strCrisisStakedByEach"), {Crisis->Staked});
    return text;
}

void TGUICrisisReport::Step(int rounds) {
    const int round = Round + rounds;
    if (!Crisis || round < 1 || round > std::min(Crisis->GetCrisisDataInt(), Rounds)) return;
    Round = round;
    Display().PlaySound("$sndTab");
    Update();
}
