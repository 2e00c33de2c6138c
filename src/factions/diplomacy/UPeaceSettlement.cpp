// Carrying out the terms of a peace, and pricing them beforehand.
#include "factions/diplomacy/UPeaceSettlement.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UFreedLand.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr const char* Operation = "TDiploObject.ApplyGameEffects";
/// What a freed nation thinks better of its liberator.
constexpr int GratitudeOfFreed = 50;

void ReportWrongOwner(std::string_view owner) {
    LogMsg({Operation, Concat(owner, " owner is not the subjected - Head of Alliance case?")}, Error);
}

bool IsLegitOwner(const TFaction& faction, int region) {
    return GameSim->Regions->GetItem(region).LegitOwnerUID == faction.UID;
}

/// Nothing when the treaty has no such term.
std::optional<TermSide> FindSide(const TDiploObject& treaty, const TTermTags& tags) {
    for (const TermSide side : {TermSide::Ask, TermSide::Give})
        if (treaty.HasTerm(tags.Of(side))) return side;
    return std::nullopt;
}

/// Only a winner can demand, and only a loser pays or disarms. The score is that of the first party.
bool FitsScore(TermSide side, int score) {
    return side == TermSide::Ask ? score > 0 : score < 0;
}

TDiploObject* FindWarBehind(const TDiploObject& peace) {
    const TFaction* first = peace.GetFromFaction();
    const TFaction* second = peace.GetToFaction();
    return first && second ? first->GetWarObject(*second) : nullptr;
}

/// From 0, for no forces at all, to 1 for forces that match those of the other side.
double ShareOfMatch(int strength, int other) {
    return strength <= 0 ? 0 : std::min(1.0, double(strength) / std::max(other, 1));
}

/// A nation without an army gives up nothing by dismissing it.
int PriceDisarmament(const TDiploObject& peace, const TFaction& loser) {
    const TDemobilization cuts = peace.GetDemobilization();
    const TFaction::TPower &losers = loser.Power, &winners = Need(peace.GetOtherSide(loser), "winner").Power;
    return Round(loser.GetDemobilizationCost(cuts.First, 0) * ShareOfMatch(losers.LandAir, winners.LandAir) +
                 loser.GetDemobilizationCost(0, cuts.Second) * ShareOfMatch(losers.Naval, winners.Naval));
}

/// As the peace is judged before it is signed.
std::int64_t PriceForLoser(const TDiploObject& peace, const TFaction& loser) {
    return PriceTerms(peace, loser, TLandPrices::Of(peace, loser, OwnerHoldsLand{loser.OwnsAnyRegion()}));
}

} // namespace

int KeyRegionOf(const TFaction* nation) {
    const TRegion* capital = nation ? nation->GetCapitalRegion() : nullptr;
    return capital ? capital->UID : NoUID;
}

std::vector<int> GetHeartland(const TFaction& nation) {
    const int capital = KeyRegionOf(&nation);
    if (capital == NoUID) return {};
    std::vector<int> land{capital};
    for (const int region : RegionDefs.GetAdjLandRegionsList(capital))
        if (nation.GetNationalRegions().Contains(region)) land.push_back(region);
    return land;
}

int MostReparationPayments(const TDiplomacyDef& proposal) {
    constexpr int Longest = 20;
    const std::string& added = proposal.AddByAttribs.Text();
    const TDiplomacyDef* treaty =
        DiplomacyDefs.FindIf([&](const TDiplomacyDef& option) { return option.HasAnyAttribute(added); });
    const int turns = std::min((treaty ? treaty : &proposal)->DIDuration, GameSim->LastTurn - GameSim->CurrentTurn);
    // The first is paid at once.
    return Clamp((turns + TurnsPerYear - 1) / NonZero(TurnsPerYear), 1, Longest);
}

std::int64_t PriceTerms(const TDiploObject& peace, const TFaction& loser, const TLandPrices& land) {
    const TReparations sum = peace.GetReparations();
    std::int64_t cost = PriceDisarmament(peace, loser);
    cost += loser.CalcDiminishingCost(sum.Amount, sum.Payments);
    for (const std::vector<int>* prices : {&land.Claims, &land.Colonies, &land.FreeNations})
        for (int price : *prices) cost += price;
    return cost;
}

int PriceConquest(int region, const TFaction& winner, const TFaction& loser) {
    return GameSim->Regions->GetOwner(region) == &winner
               ? loser.GetRegionWorth(region, OwnerHoldsLand{loser.OwnsAnyRegion()})
               : 0;
}

int GetPriceLacking(const TDiploObject& plea) {
    const TFaction &winner = *plea.GetToFaction(), &loser = *plea.GetFromFaction();
    const TDiploObject* war = plea.Has(DiploTrait::PeaceLoseProp) ? FindWarBehind(plea) : nullptr;
    if (!war) return 0;
    const std::vector<int> ceded = plea.GetClaims();
    int owed = war->GetBalanceFor(winner) - plea.GetWorthOfTerms(), kept = 0;
    for (const int region : loser.GetLegitRegions())
        if (!Contains(ceded, region)) owed += PriceConquest(region, winner, loser);
    for (const auto& [region, worth] : GetCedableRegions(loser, winner))
        if (!Contains(ceded, region)) kept += worth;
    return Clamp(owed, 0, kept);
}

int GetReparationsDue(const TFaction& faction) {
    int due = 0;
    for (const TDiploObject* treaty : *GameSim->DiploObjects) {
        const bool isFirst = treaty->FromFactionUID == faction.UID;
        if (!isFirst && treaty->ToFactionUID != faction.UID) continue;
        const auto [amount, payments] = treaty->GetReparations();
        const bool isAnniversary = (GameSim->CurrentTurn - treaty->StartTurn) % NonZero(TurnsPerYear) == 0;
        if (amount <= 0 || payments <= 0 || !isAnniversary ||
            GameSim->DiploObjects->CheckObject(*treaty) != DiploCheck::Valid)
            continue;
        const bool receives = isFirst == treaty->HasTerm(Term::Reparations.Ask);
        const TFaction& payer =
            receives ? Need(isFirst ? treaty->GetToFaction() : treaty->GetFromFaction(), "payer") : faction;
        due += receives ? payer.GetPayableAmount(amount) : -payer.GetPayableAmount(amount);
    }
    return due;
}

TLandPrices TLandPrices::Of(const TDiploObject& peace, const TFaction& loser, OwnerHoldsLand holdsLand) {
    auto worthOf = [&](int region) {
        return RegionDefs.IsRegion(region) ? loser.GetRegionWorth(region, holdsLand) : 0;
    };
    TLandPrices prices;
    for (int region : peace.GetClaims()) prices.Claims.push_back(worthOf(region));
    for (int area : peace.GetColonies()) {
        const TColonialArea* colony = GameSim->Colonies->FindArea(area);
        prices.Colonies.push_back(colony ? loser.SumRegionsValue(*colony->Area) : 0);
    }
    for (int uid : peace.GetFreeNations())
        prices.FreeNations.push_back(worthOf(KeyRegionOf(GameSim->Factions->GetFactionByUID(uid))));
    return prices;
}

TLandPrices TPeaceSettlement::PriceLand(const TDiploObject& treaty) {
    const TFaction& first = Need(treaty.GetFromFaction(), "first party");
    const TFaction& second = Need(treaty.GetToFaction(), "second party");
    const TDiploObject* war = first.GetWarObject(second);
    const bool firstWon = war && war->GetBalanceFor(first) > 0;
    return TLandPrices::Of(treaty, firstWon ? second : first, OwnerHoldsLand{second.OwnsAnyRegion()});
}

TPeaceSettlement::TPeaceSettlement(TDiploObject& treaty, const TDiploObject& war)
    : Treaty(treaty), First(Need(treaty.GetFromFaction(), "first party")),
      Second(Need(treaty.GetToFaction(), "second party")), StartScore(war.GetBalanceFor(First)), Score(StartScore),
      FirstWon(StartScore > 0), Loser(FirstWon ? Second : First), Prices(PriceLand(treaty)) {}

bool TPeaceSettlement::PayAndCede() {
    LogMsg({Operation, "Peace proposal, with War found between", First.GetName(), Second.GetName(), "WS", Score});
    if (!SettleReparations() || !SettleDemobilization()) return false;
    CedeRegions();
    CedeColonies();
    return true;
}

void TPeaceSettlement::Conclude() {
    FreeNations();
    // Score that was not spent counts as generosity.
    First.AlterRelationship(Second, std::abs(Score), RelationChange::Add);
}

std::optional<TPeaceSettlement::TParties> TPeaceSettlement::FindTerm(const TTermTags& tags) const {
    const std::optional<TermSide> side = FindSide(Treaty, tags);
    if (!side || !Treaty.GetDefinition()->HasSubProposal(tags.Of(*side))) return std::nullopt;
    return *side == TermSide::Ask ? TParties{*side, First, Second} : TParties{*side, Second, First};
}

bool TPeaceSettlement::FitsOutcome(TermSide side, std::string_view term) const {
    if (FitsScore(side, StartScore)) return true;
    LogMsg({Operation, Concat("Peace proposal, erroneous logic in Peace Treaty - ", term), First.GetName(),
            Second.GetName()},
           Error);
    return false;
}

bool TPeaceSettlement::Buy(int cost) {
    // A term written with negative numbers must not earn score.
    cost = std::max(cost, 0);
    if (FirstWon && Score < cost) return false;
    Score = ClampToInt(std::int64_t{Score} + (FirstWon ? -cost : cost));
    return true;
}

bool TPeaceSettlement::SettleReparations() {
    const std::optional<TParties> term = FindTerm(Term::Reparations);
    if (!term) return true;
    const bool fits = FitsOutcome(term->Side, term->Side == TermSide::Ask ? "Reparations / Ask" : "Reparations / Give");
    const TReparations sum = Treaty.GetReparations();
    // The yearly payments go by what the treaty says, so those that were not bought must leave it.
    if (!fits || sum.Payments < 1 || !Buy(Loser.CalcDiminishingCost(sum.Amount, sum.Payments)))
        Treaty.RemoveTerm(Term::Reparations.Of(term->Side));
    else if (sum.Amount > 0)
        TellBothParties(term->Receiver, News::ReparationsDueToUs, term->Giver, News::ReparationsDueFromUs,
                        Concat(sum.Amount), Concat(sum.Payments));
    return fits;
}

bool TPeaceSettlement::SettleDemobilization() {
    const std::optional<TParties> term = FindTerm(Term::Demobilize);
    if (!term) return true;
    if (!FitsOutcome(term->Side, term->Side == TermSide::Ask ? "Demobilize / Ask" : "Demobilize / Self")) return false;
    const TDemobilization cuts = Treaty.GetDemobilization();
    if (!Buy(PriceDisarmament(Treaty, Loser))) return true;
    const auto disarm = [&](int kind, int percent, const TNewsKind& toReceiver, const TNewsKind& toGiver) {
        if (percent <= 0) return;
        TellBothParties(term->Receiver, toReceiver, term->Giver, toGiver, Concat(percent));
        term->Giver.Disarm(kind, percent);
    };
    disarm(ForceKind::Land, cuts.First, News::TheyCutArmy, News::WeCutArmy);
    disarm(ForceKind::Naval, cuts.Second, News::TheyCutNavy, News::WeCutNavy);
    return true;
}

bool TPeaceSettlement::IsHeldByOthers(const TParties& parties, int region) const {
    if (!RegionDefs.IsRegion(region) || !IsHeldByFriendsOf(parties.Giver, parties.Receiver, region)) return false;
    TellBothParties(parties.Receiver, News::LandNotGot, parties.Giver, News::LandNotCeded,
                    RegionDefs.Get(region)->Name);
    return true;
}

void TPeaceSettlement::CedeRegions() {
    const std::optional<TParties> term = FindTerm(Term::Claims);
    if (!term || !MayTake(*term)) return;
    std::vector<int> regions = Treaty.GetClaims();
    for (int index = CountOf(regions) - 1; index >= 0; --index)
        if (IsHeldByOthers(*term, regions[index]) || !Buy(Prices.Claims.at(index)))
            regions.erase(regions.begin() + index);

    for (int region : regions) {
        if (!RegionDefs.IsRegion(region) || !IsLegitOwner(term->Giver, region)) {
            ReportWrongOwner("Legit");
            continue;
        }
        TGameEvents::AddMessageToAll(News::RegionCeded, region,
                                     {RegionDefs.Get(region)->Name, term->Giver.GetName(), term->Receiver.GetName()});
        GameSim->Regions->TransferRegion(term->Receiver, term->Giver, region, {.WithStructures = true});
    }
}

void TPeaceSettlement::CedeColonies() {
    const std::optional<TParties> term = FindTerm(Term::Colonies);
    if (!term || !MayTake(*term)) return;
    const std::vector<int> areas = Treaty.GetColonies();
    for (int index = CountOf(areas) - 1; index >= 0; --index) {
        const TColonialArea* colony = GameSim->Colonies->FindArea(areas[index]);
        if (!colony || colony->GetOwner() != &term->Giver) {
            ReportWrongOwner("Colonial");
        } else if (Buy(Prices.Colonies.at(index))) {
            colony->TransferTo(term->Receiver, term->Giver);
            TGameEvents::AddMessageToAll(News::ColonyCeded, colony->CapitalUID,
                                         {colony->Name, term->Giver.GetName(), term->Receiver.GetName()});
        }
    }
}

void TPeaceSettlement::FreeNations() {
    const std::optional<TParties> term = FindTerm(Term::FreeNations);
    if (!term || !MayTake(*term)) return;
    TDiploObjectList& inEffect = *GameSim->DiploObjects;
    const std::vector<int> nations = Treaty.GetFreeNations();
    for (int index = 0; index < CountOf(nations); ++index) {
        TFaction* nation = GameSim->Factions->GetFactionByUID(nations[index]);
        const int keyRegion = KeyRegionOf(nation);
        if (keyRegion == NoUID) {
            ReportWrongOwner("Nation");
        } else if (Buy(Prices.FreeNations.at(index)) && Liberate(*nation, keyRegion, *term)) {
            for (const TDiploObject* war : term->Giver.GetTreatyAttribWith(*nation, "*War*")) inEffect.Remove(war);
            term->Receiver.AlterRelationship(*nation, GratitudeOfFreed, RelationChange::Add);
        }
    }
}

bool TPeaceSettlement::Liberate(TFaction& nation, int keyRegion, const TParties& parties) {
    TFaction& giver = parties.Giver;
    const TMessageArgs names = {nation.GetName(), giver.GetName(), parties.Receiver.GetName()};
    if (nation.IsTribal()) {
        giver.Regions->At(keyRegion).SetColonialStatus(ColonyStatus::Influence);
        GameSim->Regions->Update(keyRegion);
        TGameEvents::AddMessageToAll(News::VassalFreed, keyRegion, names);
        return true;
    }
    if (!IsLegitOwner(giver, keyRegion)) {
        ReportWrongOwner("Nation");
        return false;
    }
    TGameEvents::AddMessageToAll(News::NationFreed, keyRegion, names);
    for (const int region : GetHeartland(nation))
        GameSim->Regions->TransferRegion(nation, giver, region, {.WithStructures = true});
    return true;
}

bool TPeaceSettlement::MayTake(const TParties& parties) const {
    // Only a winner's demands are held to the score; without this test a loser could ask for anything.
    return FirstWon || parties.Side == TermSide::Give || FitsOutcome(parties.Side, "Territory / Ask");
}

int TDiploObject::GetPeaceMargin() const {
    const TDiploObject* war = FindWarBehind(*this);
    if (!war) return 0;
    const std::int64_t cost = PriceForLoser(*this, *war->GetLoser());
    return ClampToInt(war->Warscore <= 0 ? war->Warscore + cost : war->Warscore - cost);
}

int TDiploObject::GetWorthOfTerms() const {
    const TDiploObject* war = FindWarBehind(*this);
    return war ? ClampToInt(PriceForLoser(*this, *war->GetLoser())) : 0;
}

int TDiploObject::GetWorthRefused() const {
    const TDiploObject* war = FindWarBehind(*this);
    return war ? std::max(0, war->FromFactionUID == FromFactionUID ? -war->RefusedOffer : war->RefusedOffer) : 0;
}

bool TDiploObject::OffersMore() const {
    return GetWorthOfTerms() >= GetWorthRefused() + dipWSMinWorth;
}

void TDiploObject::NoteRefusal() const {
    TDiploObject* war = FindWarBehind(*this);
    const int worth = GetWorthOfTerms();
    if (!war || worth <= GetWorthRefused()) return;
    war->RefusedOffer = war->FromFactionUID == FromFactionUID ? -worth : worth;
}

int TDiploObject::CountLandLost() const {
    if (!Has(DiploTrait::PeaceLoseProp)) return 0;
    std::vector<int> land = GetClaims();
    for (const int area : GetColonies()) land.push_back(GameSim->Colonies->GetAreaCapitalUID(area));
    for (const int nation : GetFreeNations()) land.push_back(KeyRegionOf(GameSim->Factions->GetFactionByUID(nation)));
    const auto isLost = [&](int region) {
        return RegionDefs.IsRegion(region) && GameSim->Regions->GetOwner(region) != GetFromFaction();
    };
    return int(std::ranges::count_if(land, isLost));
}

bool TDiploObject::HasWarTurned() const {
    const TFaction& sender = *GetFromFaction();
    const TDiploObject* war = sender.GetWarObject(*GetToFaction());
    if (!war) return false;
    const int score = war->GetBalanceFor(sender);
    // The margin has the sign of the war's own score.
    const int margin = GetPeaceMargin();
    if (score > 0 && (war->Warscore > 0 ? margin < 0 : margin > 0)) return true;
    if (CountLandLost() < LandLost) return true;

    const bool winsAfterAll = score > std::max(0, GetDefinition()->MaxWarscore);
    const auto misfits = [&](const TTermTags& tags) {
        const std::optional<TermSide> side = FindSide(*this, tags);
        return side && !FitsScore(*side, score);
    };
    const auto isLandLost = [&](const TTermTags& tags) {
        return FindSide(*this, tags) == TermSide::Give ? winsAfterAll : misfits(tags);
    };
    return misfits(Term::Reparations) || misfits(Term::Demobilize) || isLandLost(Term::Claims) ||
           isLandLost(Term::Colonies) || isLandLost(Term::FreeNations);
}
