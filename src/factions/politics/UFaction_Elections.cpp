// How a faction's two posts change hands: by election, or by succession when a ruler dies.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/messages/UNews.h"
#include "factions/politics/URuler.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "rules/URulerDef.h"
#include "settings/USettings.h"
#include "world/URegionTypes.h"

namespace {

template <class... Values>
void Trace(const TFaction& faction, const Values&... values) {
    LogMsg({faction.GetName(), values...}, Reporting, HostLog);
}

bool IsPosition(int position) {
    return position >= 0 && position < RulerPosition::Count;
}

const TRulerDef& RulerDef(int uid) {
    return Need(RulerDefs.Get(uid), "ruler definition");
}

bool IsAvailable(const TRulerDef& def, const TFaction& faction, int position) {
    const int turn = GameSim->CurrentTurn;
    return def.FactionTag == faction.GetTag() && def.Position == position && turn >= DateToTurn(def.StartDate) &&
           turn <= DateToTurn(def.AbsEndDate) && faction.Politics.RulerActiveStates.GetValue(def.UID, def.IsActive) > 0;
}

/// Where the game has none of that name, the page shows that of its kind.
constexpr std::string_view SuccessionPicture = "News_Succession.png";

const TRulerItem& Install(TFaction& faction, int rulerUID, int position) {
    return *faction.Rulers->SetRulerOnPosition(rulerUID, position, RemoveOld::Yes, ApplyGroups::Yes);
}

TGameEvent& Announce(TFaction& faction, const TNewsKind& news, const TRulerDef& ruler) {
    return *faction.Events->AddMessage(news, NoUID, {ruler.Name, ruler.Title, faction.GetShortName()});
}

// --- What an election turns on. Each issue scores up to 100 by the state of the nation.

int TaxBurden(const TFaction& faction) {
    constexpr int BurdenOfBand[] = {33, 66, 100};
    int sum = 0;
    for (Tax tax : AllTaxes) sum += BurdenOfBand[faction.GetTaxBand(tax)];
    return Round(sum / 600.0 * 100);
}

int Servitude(const TFaction& faction) {
    return faction.GetAvgSocialPerc(SocialClass::Serviles, PopRegions::NationalOnly);
}

int Armament(const TFaction& faction) {
    const TPoolFillRatios used = faction.GetForcePoolFillRatios();
    return std::min(Round((used.Land + used.Naval) / 1000.0), 100);
}

int MerchantFleet(const TFaction& faction) {
    int largest = 0;
    for (const TFaction* other : *GameSim->Factions)
        if (other->GetKind() == FactionKind::Major) largest = std::max(largest, other->CountCommerceShips());
    if (largest == 0) return 0;
    return std::min(Round(static_cast<double>(faction.CountCommerceShips()) / largest) * 100, 100);
}

int Minorities(const TFaction& faction) {
    return 100 - faction.GetAvgEthnicPerc(faction.GetNationality(), PopRegions::NationalOnly);
}

int Alliances(const TFaction& faction) {
    constexpr struct {
        int UpTo, Score;
    } steps[] = {{0, 0}, {2, 25}, {5, 50}, {8, 75}, {10, 90}};
    const int treaties = CountOf(faction.GetTreatyAttribWithAny("*Military*"));
    for (const auto& step : steps)
        if (treaties <= step.UpTo) return step.Score;
    return 100;
}

int Colonies(const TFaction& faction) {
    const std::array<int, 5> byStatus = GameSim->Colonies->CountAreasByStatus(faction);
    return std::min(Round((byStatus[1] + 2 * (byStatus[2] + byStatus[3] + byStatus[4])) / 100.0), 100);
}

/// From -100 to 100.
int Mood(const TFaction& faction) {
    return faction.GetAvgContentmentPerc(PopRegions::NationalOnly) -
           faction.GetAvgMilitantismPerc(PopRegions::NationalOnly);
}

int Unrest(const TFaction& faction) {
    return Round((100 - Mood(faction)) / 2.0);
}

int Approval(const TFaction& faction) {
    return Round((100 + Mood(faction)) / 2.0);
}

constexpr struct {
    std::string_view Attribute;
    int (*Score)(const TFaction&);
} Issues[] = {
    {"*eaTaxes*", TaxBurden},         {"*eaAntiSlavery*", Servitude},     {"*eaMilitarism*", Armament},
    {"*eaFreeTrade*", MerchantFleet}, {"*eaMinorities*", Minorities},     {"*eaWorldProjection*", Alliances},
    {"*eaColonialism*", Colonies},    {"*eaOfficialOpposition*", Unrest}, {"*eaOfficialCandidate*", Approval},
};

} // namespace

// --- The posts

int TFaction::GetRulerImperialism() const {
    return Rulers->GetImperialism();
}

int TFaction::GetRulerDiplomacy() const {
    return Rulers->GetDiplomacy();
}

int TFaction::GetRulerAdministration() const {
    return Rulers->GetAdministration();
}

bool TFaction::IsElectivePosition(int position) const {
    const TFacAttribDef* government =
        FacAttribDefs.Find(FacAttrib::Government, Attributes.GetValue(FacAttrib::Government));
    if (!government || !IsPosition(position)) return false;
    return (position == RulerPosition::HeadOfState ? government->ElectionRuler : government->ElectionCabinet) > 0;
}

bool TFaction::IsPositionEmpty(int position) const {
    if (Rulers->GetByPosition(position)) return false;
    LogMsg({GetName(), "Position", position, " is EMPTY!: "}, Warning, HostLog);
    return true;
}

void TFaction::AssignRuler(int rulerUID, int position) {
    const TRulerItem& ruler = Install(*this, rulerUID, position);
    Trace(*this, "New RulerItem", ruler.Name, " assigned to this faction on position: ", position);
}

void TFaction::SetRulerActiveState(int rulerUID, int state) {
    Trace(*this, "Overriding Active State for: ", RulerDef(rulerUID).Name, "- new state:", state);
    Politics.RulerActiveStates.SetValue(rulerUID, state);
}

// --- The calendar of elections

bool TFaction::IsElectionDue(int position) const {
    const bool due = IsPosition(position) && Politics.ElectionCountdown[position] == 0;
    Trace(*this, "Checking Election Trigger Conditions for Position: ", position, due);
    return due;
}

bool TFaction::IsElectionPreAdvise(int position) const {
    const bool near = IsPosition(position) && Politics.ElectionCountdown[position] == rulerElectionPreAdvise;
    Trace(*this, "Checking Election Pre Advise for Position: ", position, near);
    return near;
}

void TFaction::ReduceElectionCounter(int position) {
    if (!IsPosition(position)) return;
    const int turns = --Politics.ElectionCountdown[position];
    Trace(*this, "Reduced Next Election Counter for Position: ", position, " New value: ", turns);
}

void TFaction::RestartElectionCounter(int position) {
    if (!IsPosition(position)) return;
    const int turns =
        position == RulerPosition::HeadOfState ? rulerElectionFrequencyRuler : rulerElectionFrequencyCabinet;
    Politics.ElectionCountdown[position] = turns;
    Trace(*this, "Restarted Next Election Counter for Position: ", position, " New value: ", turns);
}

void TFaction::SetNextElection(int position, int turns) {
    if (IsPosition(position)) Politics.ElectionCountdown[position] = turns;
    Trace(*this, "SetNextElection for Position: ", position, ", Turns:", turns);
}

// --- The vote

void TFaction::FillCandidates(int position) {
    Trace(*this, "Filling candidates list for position: ", position);
    for (const TRulerDef* def : RulerDefs) {
        if (!IsAvailable(*def, *this, position)) continue;
        Politics.ElectionCandidates.Add(position, def->UID);
        Trace(*this, "Added to the candidates list: ", def->Name);
    }
}

void TFaction::ClearCandidates(int position) {
    Trace(*this, "Clearing Candidates List for position: ", position);
    std::erase_if(Politics.ElectionCandidates.Pairs, [&](const auto& candidate) { return candidate.Key == position; });
}

void TFaction::ClearElectionResults(int position) {
    Trace(*this, "Clearing Last Election List for position: ", position);
    std::erase_if(Politics.ElectionResults.Pairs,
                  [&](const auto& result) { return RulerDef(result.Key).Position == position; });
}

int TFaction::GetElectionFitness(int rulerUID) {
    const TRulerDef& candidate = RulerDef(rulerUID);
    int fitness = 0, step = 0;
    for (const auto& issue : Issues) {
        const bool campaigns = candidate.HasElectionAttribute(issue.Attribute);
        const int weight = campaigns ? Round(candidate.GetElectionAttributeValue(issue.Attribute) / 100.0) : 1;
        fitness += weight * issue.Score(*this);
        Trace(*this, candidate.Name, Concat(" Step ", ++step, "\xB0:"), fitness);
    }
    return fitness;
}

void TFaction::HoldElection(int position) {
    Trace(*this, "Triggering new election: ", position);
    ClearElectionResults(position);

    constexpr int noCandidate = -999;
    const TRulerDef* winner = nullptr;
    int best = noCandidate, total = 0;
    for (const auto& [post, rulerUID] : Politics.ElectionCandidates) {
        if (post != position) continue;
        const TRulerDef& candidate = RulerDef(rulerUID);
        Trace(*this, "Calculating fitness for: ", candidate.Name);
        const int fitness = GetElectionFitness(rulerUID);
        total += fitness;
        if (fitness > best) {
            best = fitness;
            winner = &candidate;
        }
        Trace(*this, candidate.Name, "Candidate Election Fitness: ", fitness);
        Politics.ElectionResults.Add(rulerUID, fitness);
    }

    Trace(*this, "Candidates Fitness for Position: ", position);
    std::vector<TDoubleList::Pair>& results = Politics.ElectionResults.Pairs;
    for (auto result = results.rbegin(); result != results.rend(); ++result) {
        const TRulerDef& candidate = RulerDef(result->Key);
        if (candidate.Position != position) continue;
        result->Value = total == 0 ? 0 : Round(static_cast<double>(result->Value) / total * 100);
        Trace(*this, " > ", candidate.Name, " > Percentage: ", result->Value, "%");
    }

    if (best < 0)
        return LogMsg(
            {GetName(), "No valid candidate to win the election. Something is suspicious! MaxFitness =", best}, Warning,
            HostLog);
    Install(*this, winner->UID, position);
    Trace(*this, "Winner of the election:", winner->Name, "with fitness: ", best);
    Announce(*this, News::ElectionWon, *winner);
}

// --- Succession

bool TFaction::CheckRulerDeath(int position) const {
    Trace(*this, "Checking if Ruler on Position: ", position, "should be replaced");
    const TRulerItem* ruler = Rulers->GetByPosition(position);
    const TRulerDef* def = ruler ? ruler->GetDefinition() : nullptr;
    if (!def) return false;

    const int turn = GameSim->CurrentTurn, lastTurn = DateToTurn(def->AbsEndDate);
    bool dies = lastTurn < turn;
    if (lastTurn > turn && DateToTurn(def->EndDate) < turn) {
        const int roll = Dice(100);
        Trace(*this, "Probability evaluated:", "Probability", def->RemChanceEndDate, "rolled", roll);
        dies = roll <= def->RemChanceEndDate;
    }
    Trace(*this, ruler->Name, dies ? "dies" : "lives another turn");
    return dies;
}

void TFaction::ReplaceRuler(int position) {
    Trace(*this, "Replacing RulerItem On Position: ", position);

    constexpr int outOfSuccession = 999;
    const TRulerItem* leaving = Rulers->GetByPosition(position);
    const TRulerDef* heir = nullptr;
    for (const TRulerDef* def : RulerDefs) {
        if (!IsAvailable(*def, *this, position) || def->Seniority >= (heir ? heir->Seniority : outOfSuccession) ||
            (leaving && leaving->UID == def->UID))
            continue;
        heir = def;
        Trace(*this, "Winner for the moment:", heir->Name, " Seniority: ", heir->Seniority);
    }
    if (!heir)
        return LogMsg(
            {GetName(),
             "We failed to find a suitable replacement for the current RulerItem on this position: ", position},
            Warning, HostLog);

    std::string story = GetLocalString(heir->Text);
    if (leaving) {
        story = Concat(FormatLocal(GetLocalString("strRulerDied"), {leaving->Name}), "\xA7", story);
        SetRulerActiveState(leaving->UID, 0);
    }
    Install(*this, heir->UID, position);
    Trace(*this, "New RulerItem", heir->Name, " took the place on this position: ", position);
    TGameEvent& message = Announce(*this, News::RulerReplaced, *heir);
    if (position != RulerPosition::HeadOfState) return;
    message.ShowAsPage(story);
    message.Name1 = SuccessionPicture;
    if (GetKind() == FactionKind::Major) // the courts of the world take note
        TGameEvents::AddMessageToAllBut(News::RulerReplaced, NoUID, {heir->Name, heir->Title, GetShortName()}, this);
}
