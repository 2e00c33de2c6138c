// The political options: a new capital, courting foreign help, the exchange of prisoners, and the minorities.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "world/views/URegion.h"

namespace {

using AI = TAIEngine;

constexpr int CapitalMoves[] = {Actor::FirstMoveCapital, Actor::FirstMoveCapital + 1, Actor::LastMoveCapital};
constexpr int ForeignPressure = Actor::FirstForeignEntry, CommercialAgreement = Actor::FirstForeignEntry + 1,
              TerritorialAgreement = Actor::LastForeignEntry;
constexpr int ForeignEntryOptions[] = {ForeignPressure, CommercialAgreement, TerritorialAgreement};
constexpr int MinorityPolicyChange = Actor::ForeignEntrySpecial, RecruitMinority = Actor::LastMinorityPolicy;

bool IsOpen(const TFaction& faction, int option) {
    return AI::IsOptionGroupOpen(faction, {&option, 1});
}

int ChanceToLeave(const TRegion& capital) {
    constexpr double ChancePerDanger = 15, Unbuilt = 1, Besieged = 0.5;
    // A capital that lies in none of its theaters has not been rated.
    double danger = capital.AI.LocalRatio > 0 ? 1 / capital.AI.LocalRatio : 1;
    if (!capital.HasStructures()) danger += Unbuilt;
    if (capital.HasStructures() && capital.Contested) danger += Besieged;
    return Round((danger - 1) * ChancePerDanger);
}

void ConsiderNewCapital(TFaction& faction) {
    constexpr double SafetyMargin = 0.5;
    if (!AI::IsOptionGroupOpen(faction, CapitalMoves)) return;
    const std::vector<TRegion*> candidates = faction.FillBestObjectiveCities(CountOf(CapitalMoves));
    const TRegion* capital = faction.GetCapitalRegion();
    if (!capital || candidates.empty()) return;

    const int chance = ChanceToLeave(*capital);
    AI::LogAI({"_HPO_", chance, "% to move Capital this turn"});
    if (Dice(100) > chance) return AI::LogAI({"_HDO_ Capital won't be moved"});
    AI::LogAI({"_HDO_ Capital should be moved"});

    const auto safest = std::max_element(candidates.begin(), candidates.end(), [](const TRegion* a, const TRegion* b) {
        return a->AI.LocalRatio < b->AI.LocalRatio;
    });
    const TRegion& best = **safest;
    if (capital->AI.LocalRatio + SafetyMargin >= best.AI.LocalRatio)
        return AI::LogAI({"_HDO_", best.UID, best.Name, "is the best candidate, but is not safe enough."});
    AI::LogAI({"_HDO_ Moving Capital to", best.UID, best.Name});
    AI::PlayOption(faction, CapitalMoves[safest - candidates.begin()]);
}

struct TForeignEntry {
    int Margin = 0;         ///< what is still missing
    bool Undecided = false; ///< it stands at neither end of its scale
};

/// Its own when it hopes for foreign help, its main enemy's when it fears that help.
TForeignEntry FindForeignEntry(TFaction& faction) {
    TFaction* seeker =
        faction.GetForeignEntryKind() == ForeignEntryKind::Counterer ? faction.Diplomacy.MasterFaction : &faction;
    if (!seeker || seeker->GetForeignEntryKind() != ForeignEntryKind::Seeker) return {};
    const int entry = seeker->GetFE();
    return {TFaction::GetFEMaximum() - entry, entry != TFaction::GetMinFEValue() && entry != TFaction::GetFEMaximum()};
}

void ConsiderForeignEntry(const AI& engine, TFaction& faction) {
    constexpr int CloseMargin = 20, ChanceWhileFar = 10;
    if (!faction.HasActorPool(ForeignEntryOptions) || faction.GetForeignEntryKind() == ForeignEntryKind::None) return;
    const int morale = engine.GetMoraleLevel(faction), money = engine.GetMoneyLevel(faction);
    const TForeignEntry entry = FindForeignEntry(faction);
    AI::LogAI({"_HDO_ Foreign Entry margin", entry.Margin, "FE Roll activated", entry.Undecided});
    if (!entry.Undecided) return;

    TRandomBag candidates;
    auto consider = [&](int option, const char* line) {
        const TActorPoolRec pool = faction.GetActorPool(option);
        const bool suits = option == ForeignPressure ? pool.Param2 / 2 <= entry.Margin
                                                     : pool.Cost.Money <= 0 || money >= Availability::Average;
        if (pool.MaxUse <= 0 || !suits || (pool.Cost.Morale > 0 && morale <= Availability::Average)) return;
        AI::LogAI({line, option});
        candidates.Add(option);
    };
    consider(ForeignPressure, "_HDO_ Applying Foreign Pressure is considered");
    consider(CommercialAgreement, "_HDO_ Using a commercial agreement is considered");
    consider(TerritorialAgreement, "_HDO_ Using a territorial agreement is considered");

    if (candidates.IsEmpty() || (entry.Margin > CloseMargin && Dice(100) > ChanceWhileFar))
        return AI::LogAI({"_HDO_ No Foreign Entry option used this turn"});
    const int option = candidates.Draw();
    AI::LogAI({"_HDO_ Triggering Foreign Entry", option});
    AI::PlayOption(faction, option);
}

void ConsiderPrisoners(TFaction& faction) {
    constexpr int Chance = 25;
    if (!IsOpen(faction, Actor::ExchangePrisoners)) return;
    AI::LogAI({"_HPO_", Chance, "% to exchange prisoners this turn"});
    if (Chance < Dice(100)) return AI::LogAI({"_HDO_ no exchange"});
    AI::LogAI({"_HDO_ Exchange initiated"});
    AI::PlayOption(faction, Actor::ExchangePrisoners);
}

void ConsiderMinorityPolicy(TFaction& faction) {
    if (!IsOpen(faction, MinorityPolicyChange)) return;
    if (faction.GetActorPool(MinorityPolicyChange).Cost.Morale > 0)
        return AI::LogAI({"_HDO_ Minority Change of Policy won't be done"});
    AI::LogAI({"_HDO_ Minority Change of Policy is triggered"});
    AI::PlayOption(faction, MinorityPolicyChange);
}

void ConsiderMinorityRecruits(const AI& engine, TFaction& faction) {
    if (!IsOpen(faction, RecruitMinority)) return;
    const int moraleCost = faction.GetActorPool(RecruitMinority).Cost.Morale;
    if (engine.GetConscriptsLevel(faction) > Availability::Low || (moraleCost > 0 && 100.0 / moraleCost < Dice(100)))
        return AI::LogAI({"_HDO_ Recruit Minority  won't be done"});
    AI::LogAI({"_HDO_ Recruit Minority triggered"});
    AI::PlayOption(faction, RecruitMinority);
}

} // namespace

bool TAIEngine::HandlePoliticalOptions(TFaction& faction) {
    if (!AIPlaysOptions) return true;
    constexpr TAIStep Step{"HandlePoliticalOptions", "Entering HandlePoliticalOptions (_HPO_)",
                           "Ended HandlePoliticalOptions"};
    return RunStep(Step, Pass, nullptr, [&] {
        ConsiderNewCapital(faction);
        ConsiderForeignEntry(*this, faction);
        ConsiderPrisoners(faction);
        ConsiderMinorityPolicy(faction);
        ConsiderMinorityRecruits(*this, faction);
    });
}
