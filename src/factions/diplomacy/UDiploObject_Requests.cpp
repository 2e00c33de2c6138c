// The way of a request: whether it may exist, and what happens when it is sent or accepted.
#include "factions/diplomacy/UDiploObject.h"

#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/messages/UJoinedNews.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

namespace {

/// The first object or request that stands in the record's way. A record never stands in its own.
DiploCheck FindConflict(const TDiploObjectList& inEffect, const TDiploObjectStruc& record, const TFaction& from,
                        const TFaction& to, const TDiplomacyDef& option) {
    auto runs = [&](const TDiploObject* other, const TFaction& first, const TFaction& second) {
        return other != &record && other->DefUID == record.DefUID && other->FromFactionUID == first.UID &&
               other->ToFactionUID == second.UID;
    };
    auto isSame = [&](const TDiploObject* other) { return runs(other, from, to); };
    auto isReverse = [&](const TDiploObject* other) { return !option.Bidirectional && runs(other, to, from); };
    auto holds = [](const TDiploObjectList& list, auto test) { return std::any_of(list.begin(), list.end(), test); };

    for (const TDiploObject* other : inEffect) {
        if (isSame(other)) return DiploCheck::Duplicate;
        if (isReverse(other)) return DiploCheck::ReverseExists;
    }
    if (holds(*from.Diplomacy.Outgoing, isSame)) return DiploCheck::AlreadySent;
    if (holds(*from.Diplomacy.Incoming, isReverse)) return DiploCheck::ReverseExists;
    if (holds(*to.Diplomacy.Incoming, isSame)) return DiploCheck::AlreadyReceived;
    return DiploCheck::Valid;
}

/// It waits for the answer of the other party, who reads at once what land it brings.
void Put(TDiploObject& request, TFaction& from, TFaction& to, const TDiplomacyDef& option) {
    TellOfDiplomacy(from, News::ProposalSent, {to.GetName(), option.Name});
    const std::string proposal =
        request.HasTerm(Term::Claims.Give)
            ? FormatLocal(GetLocalString("strProposalCedes"), {option.Name, NameAll(request.NameClaims())})
            : option.Name;
    TGameEvent* question = to.Events->AddMessage(News::ProposalReceived, NoUID, {from.GetName(), proposal});
    question->OtherFactionUID = from.UID;
    question->Value4 = option.UID;                 // another of theirs may wait beside it
    question->DisplayKind = MessageDisplay::PopUp; // or it would be overlooked among the reports
    request.State = DiploState::AwaitingAnswer;
    request.LandLost = request.CountLandLost();
}

/// Where the game has none of that name, the page shows that of its kind.
constexpr std::string_view WarPicture = "News_War.png";

/// War and peace open a page for the two whose fate they are, and stand among the news of the war.
void TellOfFate(TFaction& party, const TFaction& other, const TNewsKind& news, std::string_view page,
                std::string_view picture = {}) {
    TGameEvent& message = *party.Events->AddMessage(news, NoUID, {other.GetName()});
    message.Importance = static_cast<int>(MessageCategory::Combat);
    message.ShowAsPage(page);
    message.Name1 = picture;
}

} // namespace

void AnnounceUnilateral(TFaction& from, TFaction& to, const TDiplomacyDef& option) {
    if (option.Has(DiploTrait::War)) {
        TellThirdParties(from, to, News::WarOfOthers, {from.GetName(), to.GetName()});
        TellOfFate(from, to, News::OurWarBegins, "strWarPage", WarPicture);
        TellOfFate(to, from, News::TheirWarBegins, "strWarPage", WarPicture);
        return;
    }
    // No ambassador hands over a quarrel, and one that was made up looks like any other.
    if (option.Has(DiploTrait::CB)) {
        TGameEvents::AddMessageToAll(News::CauseByIncident, NoUID, {to.GetName(), from.GetName()});
        return;
    }
    TellThirdParties(from, to, News::NoteOfOthers, {to.GetName(), option.Name, from.GetName()});
    TellBothParties(from, News::NoteDelivered, to, News::NoteReceived, option.Name);
}

void AnnounceAccepted(TFaction& from, TFaction& to, const TDiplomacyDef& option) {
    TellThirdParties(from, to, News::AgreementOfOthers, {option.Name, from.GetName(), to.GetName()});
    if (option.Has(DiploTrait::Peace)) {
        TellOfFate(from, to, News::PeaceIsMade, "strPeacePage");
        TellOfFate(to, from, News::PeaceIsMade, "strPeacePage");
        return;
    }
    TellBothParties(from, News::OurProposalAccepted, to, News::TheirProposalAccepted, option.Name);
}

DiploCheck TDiploObjectList::CheckObject(const TDiploObject& object) const {
    const TFaction* from = object.GetFromFaction();
    const TFaction* to = object.GetToFaction();
    const TDiplomacyDef* option = object.GetDefinition();
    if (!from || !to || !option) {
        LogMsg({"TDiploObjectList.CheckObject", "Unknown faction or option in", object.Serialize()}, Warning);
        return DiploCheck::BadParties;
    }
    // The initiator of a crisis addresses his plan to himself.
    if (from == to && object.State != DiploState::CrisisPlan) return DiploCheck::BadParties;

    if (GameSim->CurrentTurn >= object.EndTurn) {
        if (object.State == DiploState::InEffect)
            return option->DIDuration != 0 ? DiploCheck::Expired : DiploCheck::Over;
        if (object.State == DiploState::CrisisPlan || object.State == DiploState::CrisisEnded) return DiploCheck::Over;
    }
    return FindConflict(*this, object, *from, *to, *option);
}

DiploCheck TDiploObjectList::CheckNewObject(const TDiploObjectStruc& record) const {
    const TFaction* from = GameSim->Factions->GetFactionByUID(record.FromFactionUID);
    const TFaction* to = GameSim->Factions->GetFactionByUID(record.ToFactionUID);
    const TDiplomacyDef* option = DiplomacyDefs.TryGet(record.DefUID);
    if (!from || !to || !option || from == to) return DiploCheck::BadParties;
    return FindConflict(*this, record, *from, *to, *option);
}

DiploCheck TDiploObjectList::CheckProposal(const TFaction& from, const TFaction& to, AtOnce atOnce,
                                           const TDiplomacyDef& option) const {
    const DiploState state = atOnce == AtOnce::Yes ? DiploState::InEffect : DiploState::New;
    return CheckNewObject(TDiploObjectStruc::Starting(from, to, option, state));
}

TDiploObjectStruc TDiploObjectList::ProcessDiploRequest(TDiploObject& request) {
    if (CheckObject(request) != DiploCheck::Valid) return {};
    if (request.State != DiploState::New && request.State != DiploState::Yes) {
        LogMsg(
            {"TDiploObjectList.ProcessDiploRequest", "Erroneous logic, can only process requests in New or Yes state."},
            Critical);
        return {};
    }
    TFaction& from = *request.GetFromFaction();
    TFaction& to = *request.GetToFaction();
    const TDiplomacyDef& option = *request.GetDefinition();
    const bool answered = request.State == DiploState::Yes;

    if (!answered && !option.Unilateral) {
        Put(request, from, to, option);
        return request;
    }
    if (answered && request.SendMargin < request.ReplyMargin) {
        TellBothParties(from, News::OurGoodwillTooSmall, to, News::TheirGoodwillTooSmall, option.Name);
        return {};
    }

    request.State = DiploState::InEffect;
    request.ApplyGameEffects(*this);
    (answered ? AnnounceAccepted : AnnounceUnilateral)(from, to, option);
    if (option.DIDuration <= 0) return {};
    request.StartTurn = GameSim->CurrentTurn;
    request.EndTurn = request.StartTurn + option.DIDuration;
    return request;
}
