// The options that raise men and money. They are only requested here; the host carries them out.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"

namespace {

// Within each group, from the mildest measure to the harshest.
constexpr int Volunteers[] = {Actor::FirstVolunteers, Actor::FirstVolunteers + 1, Actor::FirstVolunteers + 2,
                              Actor::LastVolunteers};
constexpr int Drafts[] = {Actor::FirstDraft, Actor::LastDraft};
constexpr int WarBonds[] = {Actor::FirstFinance, Actor::FirstFinance + 1, Actor::FirstFinance + 2};
constexpr int PaperMoney[] = {Actor::Bonds};
constexpr int Taxes[] = {Actor::LastFinance - 2, Actor::LastFinance - 1, Actor::LastFinance};

struct TOptionGroup {
    std::span<const int> Options;
    const char *Line, *Verb, *ErrorLine;
};

constexpr const char* FinanceError = "HandleFinancialsOptions, Erroneous logic for Actor";
constexpr TOptionGroup VolunteerGroup{Volunteers, "_HDO_ HandleDraftingOptions, Volunteers", "raised by",
                                      "_HDO_ HandleDraftingOptions, Erroneous logic for Actor"};
constexpr TOptionGroup DraftGroup{Drafts, "_HDO_ HandleDraftingOptions, Conscription", "issued by",
                                  "_HDO_HandleDraftingOptions, Erroneous logic for Actor"};
constexpr TOptionGroup BondGroup{WarBonds, "_HDO_ HandleFinancialsOptions, War Bonds", "issued by",
                                 "_HDO_ HandleFinancialsOptions, Erroneous logic for Actor"};
constexpr TOptionGroup TaxGroup{Taxes, "_HDO_ HandleFinancialsOptions, Taxes", "issued by", FinanceError};
constexpr TOptionGroup PaperGroup{PaperMoney, "_HDO_ HandleFinancialsOptions, Paper Printing", "issued by",
                                  FinanceError};

struct TRule {
    bool Holds;
    int Option;
};

/// Requests, of each group that it is shown, the option of the first rule that holds.
struct TOptionPlayer {
    TFaction& Faction;
    bool Succeeded = true; ///< of the last request

    /// True when an option was requested.
    bool Play(const TOptionGroup& group, std::initializer_list<TRule> rules) {
        if (!TAIEngine::IsOptionGroupOpen(Faction, group.Options)) return false;
        const auto rule = std::find_if(rules.begin(), rules.end(), [&](const TRule& candidate) {
            return candidate.Holds && Faction.HasActorPool({&candidate.Option, 1});
        });
        const int chosen = rule == rules.end() ? NoUID : rule->Option;
        if (chosen != NoUID) {
            TAIEngine::LogAI({group.Line, chosen, group.Verb, Faction.GetName()});
            Succeeded = TAIEngine::PlayOption(Faction, chosen);
        }
        if (!Succeeded && FullDebug) TAIEngine::LogAI({group.ErrorLine, chosen});
        return chosen != NoUID && Succeeded;
    }
};

bool IsFirstTurn() {
    return GameSim->CurrentTurn == GameSim->StartTurn;
}

} // namespace

bool TAIEngine::PlayOption(TFaction& faction, int optionUID) {
    if (!faction.IsActorRequested(optionUID)) return false;
    TComplexActor request;
    request.Count = 1;
    request.Value1 = GameSim->CurrentTurn;
    faction.ChangeComplexActorBuilt(optionUID, request);
    return true;
}

bool TAIEngine::IsOptionGroupOpen(const TFaction& faction, std::span<const int> optionUIDs) {
    return faction.HasActorPool(optionUIDs) && faction.FindAvailableActor(optionUIDs).ActiveUID == NoUID;
}

bool TAIEngine::HandleDraftingOptions(TFaction& faction) {
    if (!AIPlaysOptions) return true;
    constexpr TAIStep Step{"HandleDraftingOptions", "Entering HandleDraftingOptions (_HDO_)",
                           "Ended HandleDraftingOptions"};
    TOptionPlayer player{faction};
    const bool ran = RunStep(Step, Pass, nullptr, [&] {
        int men = GetConscriptsLevel(faction);
        const int money = GetMoneyLevel(faction), morale = GetMoraleLevel(faction);
        if (!IsFirstTurn())
            player.Play(VolunteerGroup, {{men >= 2 && morale > 3, Volunteers[0]},
                                         {men == 2 && money >= 2, Volunteers[1]},
                                         {men == 1 && money >= 3, Volunteers[2]},
                                         {men <= 0 && morale >= 1 && money >= 3, Volunteers[3]},
                                         {men <= 1, Volunteers[2]},
                                         {men <= 2, Volunteers[1]},
                                         {men <= 4, Volunteers[0]}});

        men = GetConscriptsLevel(faction); // with the volunteers
        player.Play(DraftGroup, {{men == 2 && morale >= 1, Drafts[0]},
                                 {men <= 1 && morale >= 2, Drafts[1]},
                                 {morale > 4, Drafts[1]},
                                 {morale > 3, Drafts[0]}});
    });
    return ran && player.Succeeded;
}

bool TAIEngine::HandleFinancialsOptions(TFaction& faction) {
    if (!AIPlaysOptions) return true;
    constexpr TAIStep Step{"HandleFinancialsOptions", "Entering HandleFinancialsOptions (_HFO_)",
                           "Ended HandleFinancialsOptions"};
    TOptionPlayer player{faction};
    const bool ran = RunStep(Step, Pass, nullptr, [&] {
        const int prestige = GetVPLevel(faction), money = GetMoneyLevel(faction), morale = GetMoraleLevel(faction);
        // One measure a turn, but a game may start with all three.
        const bool borrowed = player.Play(
            BondGroup,
            {{money >= 3, WarBonds[0]}, {money >= 2, WarBonds[1]}, {money >= 1 && prestige >= 1, WarBonds[2]}});
        if (borrowed && !IsFirstTurn()) return;

        const bool taxed = player.Play(TaxGroup, {{money == 3 && morale >= 1, Taxes[0]},
                                                  {money == 2 && morale >= 1, Taxes[1]},
                                                  {money <= 1 && morale >= 2, Taxes[2]},
                                                  {money <= 3 && morale >= 2, Taxes[1]},
                                                  {money <= 3 && morale >= 2, Taxes[2]},
                                                  {money <= 3, Taxes[0]}});
        if (taxed && !IsFirstTurn()) return;

        player.Play(PaperGroup, {{money <= 1 && morale >= 1, PaperMoney[0]}});
    });
    return ran && player.Succeeded;
}
