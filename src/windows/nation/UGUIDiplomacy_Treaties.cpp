// Treaties in effect, what can be proposed, and the requests that were sent and received.
#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/messages/UTurningPoints.h"
#include "factions/diplomacy/UDiploOrders.h"
#include "factions/diplomacy/UEnvoys.h"
#include "foundation/UDates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "windows/nation/UGUIDiplomacy.h"
#include "windows/nation/UNationWidgets.h"

namespace {

/// Longer treaties count as lasting for good.
constexpr int Indefinite = 1000;

std::string ShortNameOf(const TFaction* nation) {
    return nation ? nation->GetShortName() : "";
}

/// Stands before the name of an entry, unless all are in sight: "3 of 8: ".
std::string NumberEntry(int entry, int visible, int count) {
    return count <= visible ? "" : FormatLocal(GetLocalString("strNumberOfEntry"), {entry + 1, count}) + " ";
}

/// Not by breaking it, but lent troops can be recalled or sent home, for one. A war ends everything.
std::string DescribeOtherEnd(const TDiploObject& treaty, const TFaction* other) {
    const TFaction& player = *GameSim->PlayerFaction;
    const auto ends = [&](const TDiplomacyDef* act) {
        return act && act->Unilateral && !act->Has(DiploTrait::DOW) &&
               treaty.GetDefinition()->HasAnyAttribute(act->RemByAttribs.Text());
    };
    if (!other) return GetLocalString("strGUIDIP_CantCancel");
    for (const TDiploObject* request : *player.Diplomacy.Outgoing)
        if (request->GetToFaction() == other && ends(request->GetDefinition()))
            return GetLocalString("strGUIDIP_AlreadyCancel");
    for (const TDiplomacyDef* act : player.GetAvailableDiploObjects(*other, DiploKind::Proposal))
        if (ends(act)) return FormatLocal(GetLocalString("strGUIDIP_EndedByAct"), {act->Name});
    return GetLocalString("strGUIDIP_CantCancel");
}

/// Once this act of ours has reached them, the host refuses the other.
bool RulesOut(const TDiplomacyDef& act, const TDiplomacyDef& option) {
    const std::string& begun = act.AddByAttribs.Text();
    const TDiplomacyDef* followUp =
        DiplomacyDefs.FindIf([&](const TDiplomacyDef& treaty) { return treaty.HasAnyAttribute(begun); });
    for (const TDiplomacyDef* treaty : {act.DIDuration > 0 ? &act : nullptr, followUp})
        if (treaty && treaty->HasAnyAttribute(option.MustNotHaveAttribs.Text())) return true;
    return std::ranges::any_of(option.MustHaveAttribs.Entries(),
                               [&](const auto& needed) { return act.RemByAttribs.HasTag(needed.Tag); });
}

/// By what leaves for them before it.
bool IsRuledOut(const TDiplomacyDef& option, const TFaction& other) {
    return std::ranges::any_of(*GameSim->PlayerFaction->Diplomacy.Outgoing, [&](const TDiploObject* request) {
        const TDiplomacyDef* act = request->GetDefinition();
        return act && act->Unilateral && request->GetToFaction() == &other && RulesOut(*act, option);
    });
}

} // namespace

std::string DescribeParties(const TDiploObject& treaty) {
    const std::string link = GetLocalString(treaty.GetDefinition()->Reciprocal ? "strGUIDIP_And"
                                            : treaty.Has(DiploTrait::CB)       ? "strGUIDIP_Against"
                                                                               : "strGUIDIP_Towards");
    return Concat(ShortNameOf(treaty.GetFromFaction()), " ", link, " ", ShortNameOf(treaty.GetToFaction()));
}

std::string DescribePrice(const TDiplomacyDef& option, const TFaction& other) {
    const auto [diplomats, points] = GetPriceOfEnding(*GameSim->PlayerFaction, option, other);
    std::string ending;
    if (diplomats > 0) ending += FormatLocal(GetLocalString("strGUIDIP_EndingDiplomats"), {diplomats});
    if (points > 0) ending += FormatLocal(GetLocalString("strGUIDIP_EndingPoints"), {points});
    const bool isFree = option.DiplomatCost == 0 && option.PrestigeCost == 0;
    return Concat(isFree && !ending.empty() ? "" : option.GetCostText(*GameSim->PlayerFaction), ending);
}

bool IsTooDear(const TDiplomacyDef& option, const TFaction& other) {
    const TFaction& player = *GameSim->PlayerFaction;
    return !option.CanAfford(player) || CountDiplomatsFor(player, option, other) > CountFreeDiplomats(player);
}

std::string DescribeMood(const TDiplomacyDef& option, const TFaction& other) {
    const int now = GameSim->PlayerFaction->GetRelationship(other);
    const int change = Clamp(now + Round(option.GetRelChangeAtOnce()), Relationship::Min, Relationship::Max) - now;
    const int yearly = Round(option.GetRelChangeEachTurn() * TurnsPerYear);
    if (change == 0) return "";
    const bool turnsOnUs = other.IsTribal() && now >= 0 && now + change < 0;
    return FormatLocal(GetLocalString(yearly == 0 ? "strGUIDIP_Relations" : "strGUIDIP_RelationsLater"),
                       {WriteFigure(change, Figure::Change), WriteFigure(yearly, Figure::Change)}) +
           (turnsOnUs ? GetLocalString("strGUIDIP_TribeTurnsOnUs") : "");
}

std::string DescribeIdleRequest(const TDiplomacyDef& option, const TFaction& other) {
    const TFaction& player = *GameSim->PlayerFaction;
    const std::pair<DiploTrait, bool> rights[] = {
        {DiploTrait::GetPassageRight, player.HasPassageFrom(other) || other.IsTribal()}, // who guards no borders
        {DiploTrait::GetSupplyRight, player.HasSupplyFrom(other)},
        {DiploTrait::GetInvestmentRight, player.HasInvestmentRightIn(other)}};
    const bool isIdle = !option.Unilateral && !option.Reciprocal && std::ranges::any_of(rights, [&](const auto& right) {
        return option.Has(right.first) && right.second;
    });
    return isIdle ? GetLocalString("strGUIDIP_HaveRight") : "";
}

void TGUIDiplomacy::FillTreaties() {
    SetVisible("btTreatyAvailable", IsOwnView() && GetTarget());
    SetVisible("btTreatyToReply", IsOwnView());
    SetVisible("btTreatySent", IsOwnView());
    constexpr std::string_view tabs[] = {"btViewTreatyInEffect", "btTreatyAvailable", "btTreatyToReply",
                                         "btTreatySent"};
    for (int tab = 0; tab < CountOf(tabs); ++tab)
        if (auto* button = Find<TZekGraphicButton>(tabs[tab])) ::ShowTab(*button, tab == static_cast<int>(TreatyKind));

    const std::vector<TTreatyRow> treaties = ListTreaties();
    TreatyCount = CountOf(treaties);
    TreatyOffset = std::max(0, std::min(TreatyOffset, TreatyCount - TreatyRows));
    for (int row = 0; row < TreatyRows; ++row) {
        auto* button = Find<TZekGraphicButton>(Concat("btnTreaty", row));
        if (!button) continue;
        const int index = TreatyOffset + row;
        const bool isFilled = index < TreatyCount;
        button->Show(isFilled);
        SetImage(Concat("imgTreaty", row), isFilled ? treaties[index].Option->ImageSmall : "blank");
        SetText(Concat("lbTreaty", row), isFilled ? treaties[index].Text : "");
        if (!isFilled) continue;
        button->SetHint(treaties[index].Hint);
        button->Checked =
            (Option && treaties[index].Option == Option) || (TreatyKind == Treaties::ToReply && index == AnsweredIndex);
        button->Locked = !treaties[index].Action;
        if (treaties[index].Action)
            OnClick(*button, treaties[index].Action);
        else
            button->OnClick = nullptr;
    }
    constexpr std::string_view none[] = {"strGUIDIP_NoTreaty", "strGUIDIP_NoOption", "strGUIDIP_NoRequest",
                                         "strGUIDIP_NoneSent"};
    SetText("lbNoTreaty", treaties.empty() ? GetLocalString(none[static_cast<int>(TreatyKind)]) : "");
    SetVisible("btnListDINext", TreatyOffset + TreatyRows < TreatyCount);
    SetVisible("btnListDIPrev", TreatyOffset > 0);
}

std::vector<TGUIDiplomacy::TTreatyRow> TGUIDiplomacy::ListTreaties() {
    std::vector<TTreatyRow> rows;
    TFaction& player = *GameSim->PlayerFaction;
    switch (TreatyKind) {
    case Treaties::InEffect: {
        const TDiploObjects treaties = GameSim->DiploObjects->FetchAllDiploObjects(*GetViewer());
        for (int index = 0; index < CountOf(treaties); ++index)
            rows.push_back(DescribeInEffect(*treaties[index], index, CountOf(treaties)));
        break;
    }
    case Treaties::Available:
        if (!IsOwnView() || !GetTarget()) break;
        for (const TDiplomacyDef* option : player.GetAvailableDiploObjects(*GetTarget(), DiploKind::Proposal)) {
            if (IsRuledOut(*option, *GetTarget())) continue;
            const std::string_view act = option->Unilateral ? "strGUIDIP_ClickDeliver" : "strGUIDIP_ClickPropose";
            rows.push_back(
                {option, option->Name,
                 Concat(option->Text, "\xA7", DescribeIdleRequest(*option, *GetTarget()),
                        DescribePrice(*option, *GetTarget()), DescribeMood(*option, *GetTarget()), GetLocalString(act)),
                 [this, option] { OpenEditor(*option); }});
        }
        break;
    case Treaties::ToReply:
        for (TDiploObject* request : *player.Diplomacy.Incoming) rows.push_back(DescribeReceived(*request));
        break;
    case Treaties::Sent:
        for (TDiploObject* request : player.GetSentRequests()) rows.push_back(DescribeSent(*request));
        break;
    }
    return rows;
}

TGUIDiplomacy::TTreatyRow TGUIDiplomacy::DescribeInEffect(const TDiploObject& treaty, int index, int count) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TDiplomacyDef& option = *treaty.GetDefinition();
    const TFaction* other = treaty.GetOtherSide(*GetViewer());
    const int left = treaty.EndTurn - GameSim->CurrentTurn;
    TTreatyRow row{&option,
                   Concat(NumberEntry(index, TreatyRows, count), option.Name, ": ", DescribeParties(treaty)),
                   treaty.EndTurn - treaty.StartTurn < Indefinite
                       ? FormatLocal(GetLocalString("strGUIDIP_DurationTurns"), {left})
                       : GetLocalString("strGUIDIP_IndefiniteDuration"),
                   {}};
    const bool isGranted = treaty.GetToFaction() == &player;
    row.Hint += Concat("\xA7\xA7", (isGranted ? DiplomacyDefs.GetCounterpart(option) : option).Text, "\xA7\xA7");
    if (const int cost = option.GetCostOfRunningOut(player); cost > 0 && treaty.GetFromFaction() == &player)
        row.Hint += Concat(FormatLocal(GetLocalString("strGUIDIP_RunsOut"), {cost}), "\xA7\xA7");
    const TDiplomacyDef* ending = FindWayToEnd(player, treaty);
    TGameEvent* crisis = treaty.Has(DiploTrait::CrisisMain) ? FindMessageOfCrisis(treaty) : nullptr;
    if (crisis) {
        const bool isOver = treaty.State == DiploState::CrisisEnded;
        row.Hint += GetLocalString(isOver ? "strGUIDIP_ReadCrisis" : "strGUIDIP_PlanCrisis");
        row.Action = [crisis] { OnMessageDoubleClic(*crisis); };
    } else if (!IsOwnView()) {
        row.Hint += GetLocalString("strGUIDIP_CantCancelNotUs");
    } else if (!ending || !other) {
        row.Hint += DescribeOtherEnd(treaty, other);
    } else if (player.Diplomacy.Outgoing->FindByTarget(*other, ending->UID)) {
        row.Hint += GetLocalString("strGUIDIP_AlreadyCancel");
    } else {
        const std::string act =
            Concat(ending->Name, "\xA7", DescribePrice(*ending, *other), DescribeMood(*ending, *other));
        const bool isTooDear = IsTooDear(*ending, *other);
        row.Hint += isTooDear ? act + GetLocalString("strGUIDIP_TooDear")
                              : Concat(GetLocalString("strGUIDIP_BreakUsing"), "\xA7", act);
        if (!isTooDear) row.Action = [this, &treaty] { AskToEnd(treaty); };
    }
    return row;
}

TGUIDiplomacy::TTreatyRow TGUIDiplomacy::DescribeReceived(TDiploObject& request) {
    const TDiplomacyDef& option = *request.GetDefinition();
    const bool isAnswered = request.State != DiploState::AwaitingAnswer;
    const std::string answer =
        isAnswered ? Concat(GetLocalString("strGUIDIP_ReplySent"), " ",
                            GetLocalString(request.State == DiploState::Yes ? "strGUIDIP_Yes" : "strGUIDIP_No"))
                   : "";
    std::string hint = isAnswered
                           ? Concat(answer, "\xA7", GetLocalString("strGUIDIP_RequestToEdit"))
                           : Concat(GetLocalString("strGUIDIP_RequestToAnswer"), "\xA7", request.GetProposalText());
    return {&option,
            Concat(option.Name, " ", GetLocalString("strGUIDIP_TreatyOriginator"), " ",
                   ShortNameOf(request.GetFromFaction()), isAnswered ? ". " : "", answer),
            std::move(hint), [this, &request] {
                HideEditor();
                PrepareAnswer(GameSim->PlayerFaction->Diplomacy.Incoming->IndexOf(&request));
                Update();
            }};
}

bool TGUIDiplomacy::CanWithdraw(const TDiploObject* request) {
    return GameSim->PlayerFaction->Diplomacy.Outgoing->IndexOf(request) >= 0;
}

TGUIDiplomacy::TTreatyRow TGUIDiplomacy::DescribeSent(TDiploObject& request) {
    const TDiplomacyDef& option = *request.GetDefinition();
    const bool isNew = CanWithdraw(&request);
    TTreatyRow row{&option,
                   Concat(option.Name, " ", GetLocalString("strGUIDIP_TreatyReceiver"), " ",
                          ShortNameOf(request.GetToFaction()),
                          isNew ? "" : ". " + GetLocalString("strGUIDIP_IsWithThem")),
                   Concat(GetLocalString(isNew ? "strGUIDIP_ReplySentThisTurn" : "strGUIDIP_ReplySentLastTurn"), "\xA7",
                          request.GetProposalText()),
                   {}};
    if (isNew)
        row.Action = [this, &request] {
            TDiploObjectList& sent = *GameSim->PlayerFaction->Diplomacy.Outgoing;
            SetStatusMessage(
                FormatLocal(GetLocalString("strGUIDIP_CalledBack"), {ShortNameOf(request.GetToFaction())}));
            FindWaysAfter([&] { sent.Delete(sent.IndexOf(&request)); });
            HideEditor();
            Update();
        };
    return row;
}

void TGUIDiplomacy::ScrollTreaties(int rows) {
    const int offset = std::clamp(TreatyOffset + rows, 0, std::max(TreatyCount - TreatyRows, 0));
    if (offset == TreatyOffset) return;
    PlayTick();
    TreatyOffset = offset;
    FillTreaties();
}

void TGUIDiplomacy::ShowTreaties(Treaties kind) {
    PlayTick();
    TreatyKind = IsOwnView() ? kind : Treaties::InEffect;
    TreatyOffset = 0;
    HideEditor();
    Update();
}

TDiploObject* TGUIDiplomacy::GetAnswered() const {
    return GameSim->PlayerFaction->Diplomacy.Incoming->Get(AnsweredIndex);
}

/// What was asked for in another answer does not count in this one.
void TGUIDiplomacy::PrepareAnswer(int index) {
    AnsweredIndex = index;
    auto* margin = Find<TZekTrackBar>("tbReplyMargin");
    if (const TDiploObject* request = GetAnswered(); request && margin) margin->SetPosition(request->ReplyMargin);
}

void TGUIDiplomacy::Answer(DiploState answer) {
    TDiploObject* request = GetAnswered();
    if (!request) return;
    request->State = answer;
    if (const auto* margin = Find<TZekTrackBar>("tbReplyMargin")) request->ReplyMargin = margin->GetPosition();
    ShowTreaties(TreatyKind);
}

void TGUIDiplomacy::AskToEnd(const TDiploObject& treaty) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TDiplomacyDef* ending = DiplomacyDefs.TryGet(treaty.GetDefinition()->IsAbortedBy);
    const TFaction* other = treaty.GetOtherSide(player);
    if (!other || !ending) return;
    if (GameSim->DiploObjects->FetchDiploObjectUniDir(player, *other, ending->UID))
        return Display().PlaySound("$sndTab");
    Dispatch(*ending, *other);
}
