// An orders file speaks for its own faction only: it cannot send in another's name, nor accept what nobody proposed.
#include "factions/diplomacy/UDiploOrders.h"

#include "factions/UFaction.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "host/UHost.h"
#include "world/map/URegionDefs.h"

namespace {

bool IsAnswerOrNone(DiploState state) {
    return state == DiploState::Yes || state == DiploState::No || state == DiploState::AwaitingAnswer;
}

void LogLeftOut(const TFaction& faction, const TDiploObject& object) {
    THost::Log({"Faction", faction.GetName(), "Diplomatic order left out:", object.Serialize()});
}

/// The terms stay those that the sender proposed.
void TakeAnswers(TFaction& faction, const TDiploObjectList& answers) {
    for (const TDiploObject* answer : answers) {
        const TFaction* sender = answer->GetFromFaction();
        TDiploObject* proposal =
            sender ? faction.Diplomacy.Incoming->FetchDiploObjectUniDir(*sender, faction, answer->DefUID) : nullptr;
        if (!proposal || !IsAnswerOrNone(answer->State)) {
            LogLeftOut(faction, *answer);
            continue;
        }
        proposal->State = answer->State;
        proposal->ReplyMargin = answer->ReplyMargin;
    }
}

/// Also where the option isn't offered by itself, and with a nation that would hear of no new treaty.
bool EndsTreaty(const TFaction& faction, const TDiploObject& request) {
    const TDiploObjects treaties = GameSim->DiploObjects->FetchDiploObjectsBiDir(faction, *request.GetToFaction());
    return std::ranges::any_of(treaties, [&](const TDiploObject* treaty) {
        const TDiplomacyDef* ending = FindWayToEnd(faction, *treaty);
        return ending && ending->UID == request.DefUID;
    });
}

/// Its terms name regions, areas and nations, each once. Everybody's files hold them for as long as it lasts.
bool IsOfReadableLength(const TDiploObject& request) {
    return CountOf(request.Serialize()) <= 1'000 + 20 * RegionDefs.Count();
}

/// Wars and peace treaties themselves are no options that a faction could choose: they follow from others.
bool MaySend(const TFaction& faction, const TDiploObject& request) {
    const TDiplomacyDef* option = request.GetDefinition();
    if (request.FromFactionUID != faction.UID || !request.GetToFaction() || !option || !IsOfReadableLength(request))
        return false;
    if (request.State == DiploState::CrisisPlan)
        return option->HasAttribute("*CrisisPlan*") && request.StartTurn == GameSim->CurrentTurn &&
               request.EndTurn == GameSim->CurrentTurn + 1;
    return request.State == DiploState::New &&
           (option->Kind == DiploKind::Proposal || option->Kind == DiploKind::AlwaysOffered ||
            EndsTreaty(faction, request));
}

/// The treaty that follows from a proposal takes over its terms, and carries out more kinds than the proposal allows.
bool HasForeignTerm(const TDiploObject& request) {
    for (const TTermTags& term : {Term::Reparations, Term::Demobilize, Term::Claims, Term::Colonies, Term::FreeNations})
        for (std::string_view tag : {term.Ask, term.Give})
            if (request.HasTerm(tag) && !request.GetDefinition()->HasSubProposal(tag)) return true;
    return false;
}

bool IsOnOffer(const TFaction& faction, const TDiploObject& request) {
    if (request.State != DiploState::New) return true;
    const TDiplomacyDef* option = request.GetDefinition();
    if (!option->Unilateral && HasForeignTerm(request)) return false;
    return EndsTreaty(faction, request) ||
           Contains(faction.GetAvailableDiploObjects(*request.GetToFaction(), DiploKind::Proposal), option);
}

void TakeRequests(TFaction& faction, const TDiploObjectList& requests) {
    // What the game holds already is the work of a script or of the computer opponent, who have their own rules.
    Lines standing;
    for (const TDiploObject* request : *faction.Diplomacy.Outgoing) standing.push_back(request->Serialize());
    faction.Diplomacy.Outgoing->Clear();
    for (const TDiploObject* request : requests) {
        if (!MaySend(faction, *request) ||
            !(Contains(standing, request->Serialize()) || IsOnOffer(faction, *request))) {
            LogLeftOut(faction, *request);
            continue;
        }
        TDiploObject& taken = faction.Diplomacy.Outgoing->AddFromStruc(*request);
        if (taken.State != DiploState::New || !taken.GetDefinition()->Unilateral) continue;
        // Nobody is asked about these, so they bring neither a head start in a war nor demands.
        taken.Warscore = 0;
        if (taken.GetDefinition()->SubProposalCount() == 0) taken.Terms.clear();
    }
}

} // namespace

const TDiplomacyDef* FindWayToEnd(const TFaction& faction, const TDiploObject& treaty) {
    const TDiplomacyDef* option = treaty.GetDefinition();
    const bool isBound = option && (option->Reciprocal || treaty.FromFactionUID == faction.UID);
    return isBound ? DiplomacyDefs.TryGet(option->IsAbortedBy) : nullptr;
}

void TakeOverDiplomacy(TFaction& faction, const TFaction& orders) {
    TakeAnswers(faction, *orders.Diplomacy.Incoming);
    TakeRequests(faction, *orders.Diplomacy.Outgoing);
}
