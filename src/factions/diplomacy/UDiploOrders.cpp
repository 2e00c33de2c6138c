// An orders file speaks for its own faction only: it cannot send in another's name, nor accept what nobody proposed.
#include "factions/diplomacy/UDiploOrders.h"

#include "factions/UFaction.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "foundation/maths/UNumbers.h"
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

/// What the option has no place for, or stands there twice. The treaty that follows takes over all of it, and carries
/// out more kinds than the proposal allows.
bool HasStrayTerms(const TDiploObject& request) {
    TDiploObject rest = request;
    for (const TTermTags& term : {Term::Reparations, Term::Demobilize, Term::Claims, Term::Colonies, Term::FreeNations})
        for (std::string_view tag : {term.Ask, term.Give})
            if (request.GetDefinition()->HasSubProposal(tag)) rest.RemoveTerm(tag);
    return !rest.Terms.empty();
}

/// The sliders go no further. But the other side may be a little poorer by now, for what it has begun to build.
bool HasFairSums(const TDiploObject& request) {
    constexpr int builtSince = 10; // percent
    const TReparations sum = request.GetReparations();
    const TDemobilization cuts = request.GetDemobilization();
    const int wealth = request.GetToFaction()->GetWealth();
    const auto isWithin = [](int value, int most) { return value >= 0 && value <= most; };
    return isWithin(sum.Amount, ApplyPercent(wealth, builtSince) + 1) &&
           isWithin(sum.Payments, MostReparationPayments(*request.GetDefinition())) &&
           isWithin(cuts.First, MostDisarmament) && isWithin(cuts.Second, MostDisarmament);
}

/// Land that friends guard may be named too: not everybody can see them, and the settlement leaves it out.
bool NamesWhatIsListed(const TDiploObject& request, const TFaction& loser, const TFaction& winner) {
    std::vector<int> regions, colonies, nations;
    for (const auto& [region, worth] : winner.GetClaimableRegions(loser)) regions.push_back(region);
    for (const TColonialArea* colony : winner.GetColoniesHeldBy(loser)) colonies.push_back(colony->UID);
    for (const TFaction* nation : winner.GetFreeableNations(loser)) nations.push_back(nation->UID);
    const auto areListed = [](const std::vector<int>& named, std::vector<int> listed) {
        return std::ranges::all_of(named, [&](int uid) { return std::erase(listed, uid) > 0; }); // each once
    };
    return areListed(request.GetClaims(), regions) && areListed(request.GetColonies(), colonies) &&
           areListed(request.GetFreeNations(), nations);
}

/// A plea makes up for the war. Its sender may not know how strong the other side is, so his army counts in full.
bool IsPaidFor(TDiploObject plea, const TFaction& loser, int owed) {
    const TDemobilization cuts = plea.GetDemobilization();
    plea.RemoveTerm(Term::Demobilize.Give);
    return PriceTerms(plea, loser, TPeaceSettlement::PriceLand(plea)) + loser.GetDemobilizationCost(cuts.First, 0) +
               loser.GetDemobilizationCost(0, cuts.Second) >=
           owed;
}

/// Whether the window lets a player set these terms.
bool CanBeChosen(const TDiploObject& request) {
    if (HasStrayTerms(request) || !HasFairSums(request)) return false;
    const TFaction& sender = *request.GetFromFaction();
    const TDiploObject* war = request.Has(DiploTrait::Peace) ? sender.GetWarObject(*request.GetToFaction()) : nullptr;
    return !war || (NamesWhatIsListed(request, *war->GetLoser(), *war->GetWinner()) &&
                    (war->GetWinner() == &sender || IsPaidFor(request, sender, -war->GetBalanceFor(sender))));
}

bool IsOnOffer(const TFaction& faction, const TDiploObject& request) {
    if (request.State != DiploState::New) return true;
    const TDiplomacyDef* option = request.GetDefinition();
    const bool isListed =
        EndsTreaty(faction, request) ||
        Contains(faction.GetAvailableDiploObjects(*request.GetToFaction(), DiploKind::Proposal), option);
    return isListed && (option->Unilateral || CanBeChosen(request));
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
        if (taken.State != DiploState::New) continue;
        // By this the other side reads who gives and who gets. A new war begins without a head start.
        const TDiploObject* war = taken.Has(DiploTrait::Peace) ? faction.GetWarObject(*taken.GetToFaction()) : nullptr;
        taken.Warscore = war ? war->GetBalanceFor(faction) : 0;
        // Nobody is asked about these, so they bring no demands.
        if (taken.GetDefinition()->Unilateral && taken.GetDefinition()->SubProposalCount() == 0) taken.Terms.clear();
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
