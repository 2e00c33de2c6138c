// Conditions on the options and regional decisions that a faction has or has taken; and ChangeOption.
#include "factions/UFaction.h"
#include "factions/messages/UNews.h"
#include "factions/politics/UGameActors.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"
#include "script/conditions/UConditions.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

namespace {

// --- Options

/// True when there is a faction and an actor UID to work with, even if the line has other errors.
bool CheckActorUID(TCall& call, std::string_view name) {
    if (call.Count() == 0) return false;
    CheckActorRange(call, name);
    return call.Engine.CurFaction;
}

bool CheckActorLine(TCall& call, int mostParams, std::string_view syntaxLine) {
    CheckSyntaxAndFaction(call, call.Count() >= 1 && call.Count() <= mostParams, syntaxLine);
    return CheckActorUID(call, call.Keyword);
}

bool IsOnOffer(const TCall& call) {
    return call.Faction().GetActorPool(call.Int(0), call.Count() == 2 ? call.Text(1) : NullText).MaxUse > 0;
}

void ActorEnabled(TCall& call) {
    if (!CheckActorLine(call, 2, "=> Actor Enabled, syntax is: ActorEnabled = GameActorUID [;SubType]")) return;
    call.Require(IsOnOffer(call));
    call.Report({"ActorEnabled :", call.Satisfied()});
}

void ActorDisabled(TCall& call) {
    if (!CheckActorLine(call, 2, "=> Actor Disabled, syntax is: ActorDisabled = GameActorUID [;SubType]")) return;
    call.Require(!IsOnOffer(call));
    call.Report({"ActorDisabled :", call.Satisfied()});
}

void ActorUnderUse(TCall& call) {
    if (!CheckActorLine(call, 2, "=> Actor Under Use, syntax is: ActorUnderUse = GameActorUID [;NOT]")) return;
    call.Require((call.Faction().GetComplexActor(call.Int(0)).Active > 0) != call.Has("NOT"));
    call.Report({"ActorUnderUse :", call.Satisfied()});
}

void CheckOption(TCall& call) {
    CheckSyntaxAndFaction(
        call, call.Count() == 4,
        "=> Check Option, syntax is: CheckOption = GameActorUID ; OptionUID ; Operator (=, >=, <=, >, >) ; Value");
    if (!CheckActorUID(call, "CheckOption") || call.Failed()) return;
    const int level = call.Faction().GetComplexActor(call.Int(0), call.Text(1)).Count;
    const std::string_view comparator = call.Text(2);
    const auto holds = Compare(level, comparator, call.Int(3));
    if (!holds) return;
    call.Require(*holds);
    const char* relation = comparator == "="             ? "equal to (request by player or AI)"
                           : comparator.starts_with('<') ? "inferior or equal to (request by player or AI)"
                                                         : "superior or equal to (request by player or AI)";
    call.Report(
        {"CheckOption evaluated:", call.Text(1), "Checking if", call.Int(3), relation, level, call.Satisfied()});
}

/// The ministry whose question has got that answer; NoUID for none.
int FindAsker(const TFaction& faction, const std::string& question, int answer) {
    for (int uid = Actor::FirstGenericOption; uid <= Actor::LastGenericOption; ++uid)
        if (faction.GetComplexActor(uid, question).Count == answer) return uid;
    return NoUID;
}

/// Whoever has ordered it and gets nothing must know why. Of a question it is the answer that he has chosen.
void TellWhoOrdered(const TFaction& faction, int actorUID, const TActorPoolRec& option) {
    std::string name = option.SubType;
    int chosen = faction.GetComplexActor(actorUID, name).Count;
    if (actorUID == Actor::PricesOfAnswers && !name.empty()) { // "Press2"
        chosen = name.back() - '0';
        name.pop_back();
        actorUID = FindAsker(faction, name, chosen);
    }
    if (chosen < 1 || actorUID == NoUID) return;
    const TActorPoolRec ordered = faction.GetActorPool(actorUID, name);
    if (ordered.MaxChoices > 1 && IsIndexOf(chosen - 1, ordered.TextChoice))
        faction.Events->AddMessage(News::AnswerUnpaid, NoUID, {GetLocalString(ordered.TextChoice[chosen - 1])});
    else
        TellOfUnpaidOrder(faction, News::OrderUnpaid, ordered.Title);
}

void CanPayOption(TCall& call) {
    if (!CheckActorLine(call, 3, "=> CanPayOption, syntax is: CanPayOption = <GameActorUID> [;<SubType>] [;<Coeff>]"))
        return;
    const TFaction& faction = call.Faction();
    TActorPoolRec option = faction.GetActorPool(call.Int(0), call.Text(1));
    if (AssetsAreEmpty(option.Cost))
        return call.Report({"[WARNING] CanPayOption: Actor Pool not found or is a zero cost actor, so suspicious."});
    const int percent = call.Count() >= 3 ? call.Int(2) : 100;
    ScaleAssets(option.Cost, WithDays::No, percent / 100.0);
    const bool affordable = faction.CanChangeAssets(option.Cost);
    call.Require(affordable);
    // Where a part of the price will do, the event may ask again for less.
    if (!affordable && percent == 100) TellWhoOrdered(faction, call.Int(0), option);
    call.Report({"CanPayOption: ", option.Title, affordable ? "can be paid by faction" : "can't be paid by faction",
                 faction.UID, faction.GetName(),
                 "Faction assets are:", AssetsToText(ResourceListToCostRecord(faction.GetResourcesList())),
                 "Option costs are:", AssetsToText(option.Cost), "Pay Coeff", percent});
}

void ChangeOption(TCall& call) {
    call.Check(call.Count() == 3,
               {"=> ChangeOption, syntax is: ChangeOption / ChgOption = GameActorUID ; OptionUID ; ValueChange"});
    call.Check(call.Engine.CurFaction, {"=> ChangeOption: No faction selected"});
    if (call.Failed()) return;
    CheckActorUID(call, "ChangeOption");
    TComplexActor change;
    change.SubType = call.Text(1);
    change.Count = call.Int(2);
    call.Faction().ChangeComplexActorBuilt(call.Int(0), change);
    call.Report({"ChangeOption", "ActorUID", call.Int(0), "of subtype", call.Text(1), "Changed by", call.Int(2)});
}

/// One of the switches that the player sets in the options. What the game lacks is off.
void CheckScriptOption(TCall& call) {
    const int option = call.StrictInt(0);
    if (!call.Check((call.Count() == 1 || call.Count() == 2) && option != NotANumber,
                    {"=> CheckScriptOption, syntax is: CheckScriptOption = Number [;NOT]"}))
        return;
    call.Require((IsIndexOf(option, inoScriptOption) && inoScriptOption[option]) != call.Has("NOT"));
    call.Report({"CheckScriptOption:", option, call.Satisfied()});
}

// --- Regional decisions

/// Decision 0 is refused, since a misspelt alias reads as 0.
const TRgnDecisionDef* CheckDecision(TCall& call) {
    const int uid = call.Int(0, 0);
    const TRgnDecisionDef* def = uid > 0 ? RgnDecisionDefs.TryGet(uid) : nullptr;
    call.Check(def, {Concat("=> ", call.Keyword, ", Invalid decision, UID found"), call.Text(0)});
    return def;
}

void EvalRgnDecisionDef(TCall& call) {
    if (!CheckSyntaxAndFaction(call, call.Count() == 3,
                               "=> EvalRgnDecisionDef, syntax is: EvalRgnDecisionDef = <RgnDecisionDefUID>; <Operator "
                               "(one of: =, <, >, <=, >=, DICE)> ; <Value>"))
        return;
    const TRgnDecisionDef* def = CheckDecision(call);
    if (!def) return;
    const int allowed = call.Faction().GetDecisionsLeft(def->UID, DecisionCount::RawLimit);
    call.Require(CompareOrRoll(allowed, call.Text(1), call.Int(2)));
    call.Report({"EvalRgnDecisionDef:", call.Faction().GetName(), def->Name, "Current Number", allowed, "against",
                 call.Int(2), " - Operator:", call.Text(1), "Result:", call.Satisfied()});
}

void EvalRgnDecisionAct(TCall& call) {
    CheckSyntaxAndFaction(call, call.Count() == 2,
                          "=> EvalRgnDecisionAct, syntax is: EvalRgnDecisionAct = <RgnDecisionDefUID_or_Attribute>; "
                          "<Value_0_or_1>");
    call.Check(call.Engine.CurRegion, {"=> EvalRgnDecisionAct, No region selected"});
    if (call.Failed()) return;
    const TRgnDecisionDef* def = call.Int(0, 0) > 0 ? CheckDecision(call) : nullptr;
    if (call.Failed()) return;

    const TFaction& faction = call.Faction();
    const TRegion& region = call.Region();
    const bool taken = def ? faction.IsDecisionTaken(region.UID, def->UID)
                           : faction.HasTakenDecisionWithAttrib(region.UID, call.Text(0), TakenWhen::AnyTurn);
    const int wanted = call.Int(1);
    call.Require(wanted != (taken ? 0 : 1));
    call.Report({"EvalRgnDecisionAct:", faction.GetName(), def ? def->Name : Concat("on attribute ", call.Text(0)),
                 "in region", region.UID, region.GetName(), wanted == 0 ? "NOT there" : "THERE",
                 "Result:", call.Satisfied()});
}

/// The selected region, or the head of its area for a decision of that level. NoUID, and a report line, without one.
int TargetOf(TCall& call, const TRgnDecisionDef& def) {
    const TRegionDef& region = call.Region().GetDef();
    const bool midLevel = def.MustBeHeadOfMidHierarchy;
    if (!midLevel && !def.MustBeHeadOfHighHierarchy) return region.UID;
    const TArea* area = FindArea(midLevel ? region.MidArea : region.GrandArea);
    if (!call.Check(area,
                    {"=> IsRgnDecisionActValid, Invalid decision, it is targeting a region that is not part of any",
                     midLevel ? "Mid" : "Grand", "Area, and the RD works at this level, RD:", def.UID}))
        return NoUID;
    const int head = area->GetMostValuableRegion();
    if (head == NoUID)
        call.Report({"IsRgnDecisionActValid",
                     "Can't process further the RD, it works at area level and there is no area capital existing (not "
                     "an error, exiting silently), RD:",
                     def.UID});
    return head;
}

void IsRgnDecisionActValid(TCall& call) {
    CheckSyntaxAndFaction(call, call.Count() == 1,
                          "=> IsRgnDecisionActValid, syntax is: IsRgnDecisionActValid = <RgnDecisionDefUID>");
    call.Check(call.Engine.CurRegion, {"=> IsRgnDecisionActValid, No region selected"});
    const TRgnDecisionDef* def = call.Count() > 0 ? CheckDecision(call) : nullptr;
    const int target = call.Failed() ? NoUID : TargetOf(call, *def);
    if (target == NoUID) return;
    call.Require(call.Faction().CanTakeRegionDecision(target, def->UID, GameSim->CurrentTurn,
                                                      DecisionCheck::NewRequest) == DecisionCode::Valid);
    call.Report({"IsRgnDecisionActValid:", call.Faction().GetName(), def->Name, "in region", target, RegionName(target),
                 "Result:", call.Satisfied()});
}

constexpr TKeyword Keywords[] = {
    {"ActorEnabled", InConditions, ActorEnabled},
    {"ActorDisabled", InConditions, ActorDisabled},
    {"ActorUnderUse", InConditions, ActorUnderUse},
    {"CheckOption", InConditions, CheckOption},
    {"CanPayOption", InConditions, CanPayOption},
    {"CheckScriptOption", InConditions, CheckScriptOption},
    {"ChangeOption", InActions, ChangeOption},
    {"ChgOption", InActions, ChangeOption},
    {"EvalRgnDecisionDef", InConditions, EvalRgnDecisionDef},
    {"EvalRgnDecisionAct", InConditions, EvalRgnDecisionAct},
    {"IsRgnDecisionActValid", InConditions, IsRgnDecisionActValid},
};

} // namespace

std::span<const TKeyword> TestOptionsKeywords() {
    return Keywords;
}
