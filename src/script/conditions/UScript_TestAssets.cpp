// Conditions on a faction's stocks and figures, most of which can be held against another faction's.
#include "factions/UFaction.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/texts/UText.h"
#include "rules/UMerchandise.h"
#include "script/conditions/UConditions.h"
#include "settings/USettings.h"

namespace {

constexpr int UnknownResearch = -999;

/// The parameter's number or, where it is the tag of a faction, what `measure` gives for that one.
template <class Measure>
int ReferenceOf(TCall& call, int index, std::string_view noun, Measure measure) {
    const TFaction* other = LooksLikeTag(call.Text(index)) ? TScriptEngine::GetFactionByTag(call.Text(index)) : nullptr;
    if (!other) return call.Int(index);
    call.Report(
        {Concat(call.Keyword, ": Evaluating against"), Concat(other->GetName(), noun.empty() ? "" : " ", noun)});
    return measure(*other);
}

void RequireFigure(TCall& call, std::string_view caption, int value, std::string_view comparator, int reference) {
    call.Require(CompareOrRoll(value, comparator, reference));
    call.Report({Concat(call.Keyword, ':'), call.Faction().GetName(), caption, value, "against", reference,
                 " - Operator:", comparator, "Result:", call.Satisfied()});
}

struct TTestedAsset {
    int (TFaction::*Get)() const;
    const char* Title;   ///< in the syntax line
    const char* Noun;    ///< after the other faction's name
    const char* Caption; ///< before the value
};

constexpr TTestedAsset Morale{&TFaction::GetMorale, "Morale", "morale.", "Morale:"};
constexpr TTestedAsset Money{&TFaction::GetMoney, "Money", "Money.", "Money:"};
constexpr TTestedAsset Conscripts{&TFaction::GetConscripts, "Conscript", "Conscript.", "Conscript:"};
constexpr TTestedAsset WarSupply{&TFaction::GetWSU, "War Supply", "WSU.", "WSU:"};
constexpr TTestedAsset VictoryPoints{&TFaction::GetVP, "Victory Points", "VPs.", "VP:"};
constexpr TTestedAsset Engagement{&TFaction::GetEP, "EngagementPts", "Engagement Points.", "EngagementPts:"};

bool CheckAssetLine(TCall& call, const char* title) {
    return CheckSyntaxAndFaction(
        call, call.Count() == 2,
        Concat("=> Evaluate ", title, " command, syntax is: ", call.Keyword, " = <Operator>;<Value_or_Faction_tag>"));
}

template <const TTestedAsset& Which>
void EvalAsset(TCall& call) {
    if (!CheckAssetLine(call, Which.Title)) return;
    const auto measure = [](const TFaction& faction) { return (faction.*Which.Get)(); };
    RequireFigure(call, Which.Caption, measure(call.Faction()), call.Text(0),
                  ReferenceOf(call, 1, Which.Noun, measure));
}

void EvalEngagementPts(TCall& call) {
    call.Check(rulEngagementPts, {"=> Evaluate EngagementPts command, game rule not activated, command ignored"});
    EvalAsset<Engagement>(call);
}

void EvalResource(TCall& call) {
    const int merchandise = call.StrictInt(0);
    call.Check(call.Count() == 3 && Merchandises.TryGet(merchandise),
               {"=> Evaluate Resource command, syntax is: EvalResource = <ResUID>;<Operator>;<Value_or_Faction_tag>"});
    call.Check(call.Engine.CurFaction, {"=> Evaluate Resource command: No faction selected"});
    if (call.Failed()) return;
    const auto measure = [&](const TFaction& faction) { return faction.GetResource(merchandise); };
    RequireFigure(call, "Resources:", measure(call.Faction()), call.Text(1),
                  ReferenceOf(call, 2, "Resource.", measure));
}

void EvalTechKnown(TCall& call) {
    if (!call.Check(rulResearches, {"=> EvalTechKnown: Game rule not activated, command ignored"})) return;
    const int research = call.StrictInt(0);
    CheckSyntaxAndFaction(call, call.Count() == 3,
                          "=> EvalTechKnown: Syntax is: EvalTechKnown = <RI_UID>;<Operator>;<Value_or_Faction_tag>");
    call.Check(call.Count() == 0 || ResearchDefs.TryGet(research),
               {"=> EvalTechKnown: Parameter 1 is not a number. Check if correct Alias used."});
    if (call.Failed()) return;
    const auto measure = [&](const TFaction& faction) {
        const TResearchItem* item = faction.Research->FindByDef(research);
        return item ? item->Progress : UnknownResearch;
    };
    RequireFigure(call, Concat("RI UID ", research, " Discovery Percentage:"), measure(call.Faction()), call.Text(1),
                  ReferenceOf(call, 2, "", measure));
}

int ForeignEntryReference(TCall& call) {
    const std::string_view text = call.Text(1);
    if (SameText(text, "MAX")) return TFaction::GetFEMaximum();
    if (!LooksLikeTag(text)) return call.Int(1);
    TFaction* other = TScriptEngine::GetFactionByTag(text);
    if (other) call.Report({"EvalForeignEntry: Evaluating against", other->GetName(), "ForeignEntry."});
    const bool seeksEntry = call.Check(
        other && other->GetForeignEntryKind() == ForeignEntryKind::Seeker,
        {"=> EvalForeignEntry: You are evaluating against a faction which either do not use FE, or is already a "
         "Counterer."});
    return seeksEntry ? other->GetFE() : 0;
}

void EvalForeignEntry(TCall& call) {
    if (!CheckAssetLine(call, "Foreign Entry")) return;
    const int role = call.Faction().GetForeignEntryKind();
    if (!call.Check(role != ForeignEntryKind::None, {"=> EvalForeignEntry: The faction do not use Foreign Entry"}))
        return;
    const int reference = ForeignEntryReference(call);
    if (call.Failed()) return;
    TFaction* seeker = role == ForeignEntryKind::Counterer ? call.Faction().Diplomacy.MasterFaction : &call.Faction();
    if (!seeker)
        return call.Report({"[WARNING] EvalForeignEntry: (not an error) You evaluate a Counterer faction which has no "
                            "current enemy, exiting evaluation."});
    RequireFigure(call, "ForeignEntry:", seeker->GetFE(), call.Text(0), reference);
}

void EvalInflation(TCall& call) {
    if (!CheckSyntaxAndFaction(call, call.Count() == 2,
                               "=> Evaluate Inflation command, syntax is: EvalInflation = <Operator>;<Value>"))
        return;
    const int inflation = call.Faction().GetInflation();
    call.Require(CompareOrRoll(inflation, call.Text(0), call.Int(1)));
    call.Report({"EvalInflation:", call.Faction().GetName(), "Test done:", inflation, call.Text(0), call.Text(1), ":",
                 call.Satisfied()});
}

void EvalBlockade(TCall& call) {
    call.Check(call.Count() == 2,
               {"=> Evaluate Blockade Percentage command, syntax is: EvalBlockadePerc = <Operator>;<Value>"});
    call.Check(call.Engine.CurFaction, {"=> EvalBlockadePerc: No faction selected"});
    if (call.Failed()) return;
    call.Faction().CalcBlockadePerc(); // by where the ships are now
    const int percent = call.Faction().Trade.BlockadePercent;
    call.Require(CompareOrRoll(percent, call.Text(0), call.Int(1)));
    call.Report({"BlockadePerc:", call.Faction().GetName(), "blockade level", percent, call.Text(0), call.Text(1), ":",
                 call.Satisfied()});
}

constexpr TKeyword Keywords[] = {
    {"EvalMorale", InConditions, EvalAsset<Morale>},        {"EvalMoney", InConditions, EvalAsset<Money>},
    {"EvalConscript", InConditions, EvalAsset<Conscripts>}, {"EvalWSU", InConditions, EvalAsset<WarSupply>},
    {"EvalVP", InConditions, EvalAsset<VictoryPoints>},     {"EvalEngagementPts", InConditions, EvalEngagementPts},
    {"EvalResource", InConditions, EvalResource},           {"EvalTechKnown", InConditions, EvalTechKnown},
    {"EvalForeignEntry", InConditions, EvalForeignEntry},   {"EvalInflation", InConditions, EvalInflation},
    {"EvalBlockade", InConditions, EvalBlockade},
};

} // namespace

std::span<const TKeyword> TestAssetsKeywords() {
    return Keywords;
}
