// The cards that a faction can play in a crisis, and its plan of them.
#include "factions/UFaction.h"

#include "factions/diplomacy/UDiplomacy.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

constexpr const char* NoPlaceholder = "Can't generate agenda, no placeholder Plan found, in crisis ";

/// A card of the type aimed at weighs 100, and so much less for each step away from it.
constexpr int WeightLostPerType = 45;

/// The elements that a show of force needs near the stake, or else near the opponent's homeland.
struct TShowOfForce {
    int Kind, AtStake, AtHomeland;
};
constexpr TShowOfForce LandForce{ForceKind::Land, 10, 25}, NavalForce{ForceKind::Naval, 2, 10};

bool CanShow(const TFaction& faction, const TShowOfForce& force, const TDiploObject& crisis, const TFaction& opponent) {
    if (crisis.StakeKind == CrisisStake::Region && RegionDefs.IsRegion(crisis.Stake) &&
        faction.GetPresenceAround(crisis.Stake, force.Kind) >= force.AtStake)
        return true;
    const TIntList& homeland = opponent.GetNationalRegions();
    return std::any_of(homeland.begin(), homeland.end(),
                       [&](int region) { return faction.GetPresenceAround(region, force.Kind) >= force.AtHomeland; });
}

/// A third party has no opponent.
bool CanPlay(const TFaction& faction, const TDiplomacyDef& card, const TDiploObject& crisis, const TFaction* opponent) {
    auto shares = [&](DiploTrait trait) {
        return opponent && GameSim->DiploObjects->Joins(faction.UID, opponent->UID, trait);
    };
    auto shows = [&](const TShowOfForce& force) { return opponent && CanShow(faction, force, crisis, *opponent); };

    if (faction.GetRulerImperialism() < card.MinImperialism || faction.GetRulerDiplomacy() < card.MinDiplomacy ||
        faction.GetRulerAdministration() < card.MinAdministration)
        return false;
    if (card.CrisisBreakMilitary && !shares(DiploTrait::Military)) return false;
    if (card.CrisisBreakCommercial && !shares(DiploTrait::Commerce)) return false;
    if ((card.CrisisDOWOnOOC || card.CrisisMobilize) && (shares(DiploTrait::PeaceIE) || shares(DiploTrait::Military)))
        return false;
    if (card.CrisisMobilize && faction.IsAtWar()) return false;
    return (!card.CrisisMustHaveTroops || shows(LandForce)) && (!card.CrisisMustHaveShips || shows(NavalForce));
}

} // namespace

std::vector<const TDiplomacyDef*> TFaction::GetCrisisCards(const TDiploObject& crisis, CrisisRole role) const {
    const bool mainParty = role == CrisisRole::MainParty;
    const TFaction* opponent = mainParty ? crisis.GetOtherSide(*this) : nullptr;
    const int kind = mainParty ? DiploKind::MainCrisisCard : DiploKind::ThirdPartyCrisisCard;
    std::vector<const TDiplomacyDef*> cards;
    for (const TDiplomacyDef* card : DiplomacyDefs)
        if (card->Kind == kind && CanPlay(*this, *card, crisis, opponent)) cards.push_back(card);
    return cards;
}

TCrisisAgenda TFaction::PlanCrisisStrategy(const TFaction& opponent, const TDiploObject& crisis, CrisisRole role,
                                           int aimedType) const {
    const TDiplomacyDef* placeholder = DiplomacyDefs.GetByAttribute("*CrisisPH*");
    TCrisisAgenda agenda;
    agenda.fill(placeholder ? placeholder->UID : NoUID);
    if (!placeholder) {
        LogMsg({"TFaction.PlanCrisisStrategy", NoPlaceholder, opponent.GetName()}, Error);
        return agenda;
    }
    if (aimedType == AnyCrisisType) aimedType = Dice(CrisisCardTypes) - 1;
    TRandomBag cards;
    for (const TDiplomacyDef* card : GetCrisisCards(crisis, role))
        cards.Add(card->UID, 100 - WeightLostPerType * std::abs(double(card->CrisisType) - aimedType));
    for (int slot = 0; slot < AgendaSize(role) && !cards.IsEmpty(); ++slot) agenda[slot] = cards.DrawOnce();
    return agenda;
}

TDiploObject* TFaction::FillUpCrisisAgenda(const TFaction& initiator, const TCrisisAgenda& cards) {
    auto refuse = [](std::string_view reason, std::string_view name, std::string_view otherName = {}) {
        LogMsg({"TFaction.FillUpCrisisAgenda", reason, name, otherName}, Error);
        return nullptr;
    };
    const TDiplomacyDef* planOption = DiplomacyDefs.GetByAttribute("*CrisisPlan*");
    if (!planOption) return refuse("Can't fill up agenda, no DD Plan found, in crisis ", initiator.GetName());
    const TDiplomacyDef* placeholder = DiplomacyDefs.GetByAttribute("*CrisisPH*");
    if (!placeholder) return refuse(NoPlaceholder, initiator.GetName());
    const TDiploObject* crisis = GameSim->Diplomacy->GetCrisisInEffect(initiator);
    if (!crisis) return refuse("No in effect crisis found for Initiator", initiator.GetName());
    const CrisisRole role{UID == initiator.UID || UID == crisis->ToFactionUID};
    if (role == CrisisRole::ThirdParty && !crisis->IsParticipant(*this))
        return refuse("We are not part of the crisis involving", crisis->GetFromFaction()->GetName(),
                      crisis->GetToFaction()->GetName());

    TDiploObject* plan = FindCrisisPlanWith(initiator);
    if (!plan) plan = &CreatePlanObject(initiator, planOption->UID);
    plan->StartTurn = GameSim->CurrentTurn;
    plan->EndTurn = GameSim->CurrentTurn + 1;
    plan->State = DiploState::CrisisPlan;
    Lines played;
    for (int slot = 0; slot < AgendaSize(role); ++slot)
        played.push_back(Concat(cards[slot] > 0 ? cards[slot] : placeholder->UID));
    plan->Participants = Join(played, "&");
    return plan;
}

TDiploObject* TFaction::FindCrisisPlanWith(const TFaction& initiator) const {
    for (TDiploObject* plan : Diplomacy.Outgoing->FetchDiploObjectsUniDir(*this, initiator)) {
        if (plan->State != DiploState::CrisisPlan) continue;
        if (plan->StartTurn == GameSim->CurrentTurn) return plan;
        LogMsg({"TDiplomacy.ProcessCrisis", "Wrong turn for this crisis planning", plan->FromFactionUID,
                plan->ToFactionUID},
               Error);
    }
    return nullptr;
}

int TFaction::GetPresenceAround(int regionUID, int kind) const {
    int elements = 0;
    for (int region : RegionDefs.GetRegionsList(regionUID, 1))
        if (const TRegion* view = Regions->Find(region))
            elements += view->CountElements(kind, TRegion::SupportElements::Counted, FixedForces::Counted);
    return elements;
}
