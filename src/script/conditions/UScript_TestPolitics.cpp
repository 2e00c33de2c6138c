// Conditions on who plays and rules a faction and on its wars; and the keywords of its modifiers.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/politics/URuler.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionMods.h"
#include "rules/URulerDef.h"
#include "script/conditions/UConditions.h"
#include "settings/USettings.h"

namespace {

// --- Player, rulers and character

void CheckAILevel(TCall& call) {
    const int level = call.StrictInt(0);
    CheckSyntaxAndFaction(call, call.Count() == 1, "=> CheckAILevel command, syntax is: CheckAILevel = AILevel");
    call.Check(call.Count() == 0 || (level != NotANumber && level != -1),
               {"=> CheckAILevel: Param0 is not a known AILevel (check if the alias is valid):", call.Text(0)});
    if (call.Failed()) return;
    call.Require(AIActivated && call.Faction().AILevel >= level);
    call.Report({"CheckAILevel:", "Checking AI Level of faction ", call.Faction().GetName(), "at least equal to", level,
                 call.Satisfied()});
}

void CheckIsPlayer(TCall& call) {
    if (!CheckSyntaxAndFaction(call, call.Count() <= 1, "=> CheckIsPlayer command, syntax is: CheckIsPlayer = [;NOT]"))
        return;
    call.Require(call.Faction().IsComputerPlayer() == call.Has("NOT"));
    call.Report({"CheckIsPlayer:", "Checking if faction is under human player control", call.Faction().UID,
                 call.Faction().GetName(), call.Satisfied()});
}

void EvalHasCapital(TCall& call) {
    if (!call.Check(call.Count() <= 1, {"=> EvalHasCapital command, syntax is: EvalHasCapital = [NOT]"})) return;
    if (!call.Engine.CurFaction) return call.Report({"EvalHasCapital: No faction, this will be an absolute test"});
    const bool negated = call.Has("NOT");
    call.Require((call.Faction().GetCapitalRegion(NeedCity::Yes, NotContested::Yes) != nullptr) != negated);
    if (call.Satisfied()) AddToActiveRegistry(call, "EvalHasCapital", 1);
    call.Report({"EvalHasCapital:", call.Faction().GetName(),
                 negated ? "Has not her capital under control" : "Has her capital under control", call.Satisfied()});
}

void EvalRuler(TCall& call) {
    constexpr int AnyPosition = -1;
    const int uid = call.Int(0, NoUID), position = call.Int(1);
    const TRulerDef* def = RulerDefs.TryGet(uid);
    CheckSyntaxAndFaction(call, call.Count() == 2 || call.Count() == 3,
                          "=> EvalRuler command, syntax is: EvalRuler = <RulerUID>  ;<Position> [;<NOT>]");
    call.Check(call.Count() == 0 || def, {"=> EvalRuler: Ruler UID was not found in Ruler DB. Ruler UID:", uid});
    if (call.Failed()) return;

    const TRulerList& rulers = *call.Faction().Rulers;
    const TRulerItem* ruler = position == AnyPosition ? rulers.FindByDefUID(uid) : rulers.GetByPosition(position);
    const bool negated = SameText(call.Text(2), "NOT");
    call.Require((ruler && ruler->UID == uid) != negated);
    call.Report(
        {"EvalRuler:", call.Faction().GetName(),
         negated ? "searching for the absence of Ruler/Minister" : "searching for the presence of Ruler/Minister",
         def->Name, "Position (-1 = all):", position, call.Satisfied()});
}

std::string_view AttributeName(int kind, int value) {
    const TFacAttribDef* def = FacAttribDefs.Find(kind, value);
    return def ? def->Name : std::string_view();
}

void EvalFacAttribute(TCall& call) {
    CheckSyntaxAndFaction(call, call.Count() >= 2,
                          "=> EvalFacAttribute command, syntax is: EvalFacAttribute = FacAttribType ;AttribVal1 "
                          "[;AttribVal2] [;AttribVal3..] [;NOT]");
    if (!call.Engine.CurFaction || call.Count() == 0) return;
    const bool negated = SameText(call.All().back(), "NOT");
    const int kind = call.Int(0), current = call.Faction().Attributes.GetValue(kind);
    bool matches = false;
    std::string names;
    for (int index = 1; index < call.Count() - negated; ++index) {
        matches |= call.Int(index) == current;
        if (const std::string_view name = AttributeName(kind, call.Int(index)); !name.empty())
            names += Concat(name, ' ');
    }
    call.Require(matches != negated);
    call.Report({"EvalFacAttribute:", "Checking", kind,
                 negated ? "not being any of these values:" : "being on of these values: ", names, "for faction",
                 call.Faction().GetName(), ": result is ", call.Satisfied(), "current value being ",
                 AttributeName(kind, current)});
}

// --- Modifiers

void FacModifierExists(TCall& call) {
    const int uid = call.Int(0, 0);
    const TFactionMod* modifier = uid != 0 ? FactionMods.TryGet(uid) : nullptr;
    CheckSyntaxAndFaction(call, call.Count() == 1 || call.Count() == 2,
                          "=> FacModifierExists command, syntax is: FacModifierExists = ModUID [;NOT]");
    call.Check(
        call.Count() == 0 || modifier,
        {"=> FacModifierExists: Param0 is not a known Faction Modifier (check if the alias is valid):", call.Text(0)});
    if (call.Failed()) return;
    const bool negated = call.Text(1) == "NOT";
    call.Require(call.Faction().GetFacModGroups().Contains(uid) != negated);
    call.Report({"FacModifierExists:", "Checking", uid, modifier->Name, negated ? "NOT" : "", "existing for faction",
                 call.Faction().GetName(), ": result is ", call.Satisfied()});
}

void ChangeModifiers(TCall& call, void (TFaction::*change)(int, Recalc)) {
    if (!call.NeedFaction(call.Keyword)) return;
    for (int index = 0; index < call.Count(); ++index)
        if (!FactionMods.TryGet(call.StrictInt(index)))
            return call.Error(
                {"=>", call.Keyword,
                 "command, not a known Faction Modifier (check if the alias is valid):", call.Text(index)});
    TFaction& faction = call.Faction();
    for (int index = 0; index < call.Count(); ++index) (faction.*change)(call.StrictInt(index), Recalc::Yes);
    call.Report(
        {Concat(call.Keyword, ", list for Faction"), faction.GetName(), faction.GetFacModGroupCount(), "modifier(s)"});
}

void AddFacModifiers(TCall& call) {
    ChangeModifiers(call, &TFaction::AddFacModGroup);
}

void RemFacModifiers(TCall& call) {
    ChangeModifiers(call, &TFaction::RemFacModGroup);
}

// --- War and peace

enum class Standing : bool { Peace, War };

void RequireStanding(TCall& call, Standing wanted, const char* withOne, const char* withAll) {
    if (!CheckSyntaxAndFaction(call, call.Count() == 1,
                               Concat("=> ", call.Keyword, " command, syntax is: ", call.Keyword, " = <Faction_tag>")))
        return;
    const TFaction& faction = call.Faction();
    const std::string label = Concat(call.Keyword, ':');
    const std::string_view tag = call.Text(0);
    if (tag == FactionTag::Common) {
        call.Require(Standing(faction.IsAtWar()) == wanted);
        return call.Report({label, faction.GetName(), withAll, "Result:", call.Satisfied()});
    }
    const TFaction* other = LooksLikeTag(tag) ? TScriptEngine::GetFactionByTag(tag) : nullptr;
    if (!call.Check(other, {"=>", label, "Faction does not exist", tag})) return;
    call.Report({label, "Evaluating against", other->GetName()});
    call.Require(Standing(faction.IsAtWarWith(other)) == wanted);
    call.Report({label, faction.GetName(), withOne, other->GetName(), "Result:", call.Satisfied()});
}

void EvalIsAtWarWith(TCall& call) {
    RequireStanding(call, Standing::War, "is at war with", "is at war with someone?");
}

void EvalIsAtPeaceWith(TCall& call) {
    RequireStanding(call, Standing::Peace, "is at peace with", "is at peace with everybody?");
}

void EvalFacRelationships(TCall& call) {
    CheckSyntaxAndFaction(call, call.Count() == 3,
                          "=> Evaluate Faction Relationships command, syntax is: EvalFacRelationships = <Faction_tag> "
                          "; <Operator (one of: < <= = >= >) >; <Value>");
    if (call.Count() == 0) return;
    const TFaction* other = TScriptEngine::GetFactionByTag(call.Text(0));
    if (call.Check(other, {"EvalFacRelationships: Faction not found", call.Text(0)}))
        call.Report({"EvalFacRelationships: Evaluating versus", other->GetName()});
    if (call.Failed()) return;
    const int relationship = call.Faction().GetRelationship(*other);
    RequireComparison(call, relationship, call.Text(1), call.Int(2));
    call.Report({"EvalFacRelationships:", call.Faction().GetName(), "relationships with:", other->GetName(), "is",
                 relationship, "Evaluating", relationship, call.Text(1), call.Int(2), ":", call.Satisfied()});
}

void EvalNatThreats(TCall& call) {
    enum Chance { AtWarThreat, AtWar, AtPeaceThreat, AtPeace, ChanceCount };
    CheckSyntaxAndFaction(call, call.Count() == ChanceCount,
                          "=> Wrong number of parameters, syntax is EvalNatThreats = "
                          "ChanceOKAtWarThreat|ChanceOKAtWar|ChanceOKAtPeaceThreat|ChanceOKAtPeace");
    if (!call.Engine.CurFaction || call.Count() < ChanceCount) return;
    const TFaction& faction = call.Faction();
    // All are read, also those that count in another situation.
    const int chances[] = {call.Int(AtWarThreat), call.Int(AtWar), call.Int(AtPeaceThreat), call.Int(AtPeace)};
    const auto roll = [&](Chance chance) { call.Require(Dice(100) <= chances[chance]); };
    if (faction.IsUnderPressure()) roll(AtWarThreat);
    if (faction.IsThreatened()) roll(AtPeaceThreat);
    if (faction.IsAtWarAndHolding()) roll(AtWar);
    if (faction.IsAtPeaceAndSafe()) roll(AtPeace);
}

/// Every option is on offer whenever its own terms are met; old scripts still hold the keyword.
void EnableDiploItem(TCall&) {}

constexpr TKeyword Keywords[] = {
    {"CheckAILevel", InConditions, CheckAILevel},
    {"CheckIsPlayer", InConditions, CheckIsPlayer},
    {"EvalHasCapital", InConditions, EvalHasCapital},
    {"EvalRuler", InConditions, EvalRuler},
    {"EvalFacAttribute", InConditions, EvalFacAttribute},
    {"FacModifierExists", InConditions, FacModifierExists},
    {"AddFacModifiers", InActions, AddFacModifiers},
    {"RemFacModifiers", InActions, RemFacModifiers},
    {"EvalIsAtWarWith", InConditions, EvalIsAtWarWith},
    {"EvalIsAtPeaceWith", InConditions, EvalIsAtPeaceWith},
    {"EvalFacRelationships", InConditions, EvalFacRelationships},
    {"EvalNatThreats", InConditions, EvalNatThreats},
    {"EnableDiploItem", InActions, EnableDiploItem},
};

} // namespace

std::span<const TKeyword> TestPoliticsKeywords() {
    return Keywords;
}
