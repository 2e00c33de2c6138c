// Setting up a nation: its birth, side, character and research, its garrisons, replacements and militia.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "script/UAmounts.h"
#include "script/UKeywords.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"

namespace {

void CreateFaction(TCall& call) {
    if (!call.NeedCount(1, "CreateFaction")) return;
    const std::string_view tag = call.Text(0);
    if (GameSim->Factions->GetFactionByTag(tag))
        call.Report({"[WARNING] CreateFaction command, this faction already exists, exiting silently", tag});
    else if (GameSim->AddFactionByTag(tag))
        call.Report({"Faction", tag, "created."});
    else
        call.Error({"=> CreateFaction command, parameter", tag,
                    "is not a known Faction Tag or the Faction tag was already existing."});
}

void SetAlliance(TCall& call) {
    if (!rulSimpleLoyalty || !call.NeedCount(1, "SetAlliance") || !call.NeedFaction("SetAlliance")) return;
    call.Faction().Side = call.Int(0);
    call.Report({"SetAlliance", call.Faction().GetName(), "set to alliance: ", call.Faction().Side});
}

void SetFacStyle(TCall& call) {
    call.Check(call.Count() == 1,
               {"=> SetFacStyle command, erroneous number of params, Syntax is: SetFacStyle = Value"});
    call.Check(call.Engine.CurFaction, {"=> SetFacStyle command, No Faction selected"});
    if (call.Failed()) return;
    call.Faction().Seat.FacStyle = call.Int(0);
    call.Report({"SetFacStyle", call.Faction().GetName(), "set to", call.Faction().GetFacStyle()});
}

// --- Character and research

constexpr struct TAttribute {
    int Code;
    std::string_view Name;
    int Highest;
} Attributes[] = {
    {FacAttrib::Tech, "Tech", 3},
    {FacAttrib::Trade, "Trade", 2},
    {FacAttrib::Government, "Government", 3},
    {FacAttrib::Social, "Social", 3},
    {FacAttrib::Religion, "Religion", 3},
    {FacAttrib::Economy, "Economy", 3},
    {FacAttrib::Military, "Military", 2},
    {FacAttrib::Projection, "Projection", 3},
    {FacAttrib::Education, "Education", 2},
    {FacAttrib::NationIdent, "NationIdent", 3},
    {FacAttrib::Bureaucracy, "Bureaucracy", 3},
    {FacAttrib::Organization, "Organization", 3},
};

void SetFactionAttribute(TCall& call) {
    if (call.Count() != 2)
        return call.Error(
            {"=> SetFactionAttribute, need to have exactly 2 parameter: The Attribute Kind (e.g. $fatTech) "
             "and the Attribute Value (e.g. $fatTechStandart)"});
    if (!call.Engine.CurFaction) return call.Error({"=> SetFactionAttribute: No faction selected"});
    const int code = call.StrictInt(0), value = call.StrictInt(1);
    if (code == NotANumber || value == NotANumber)
        return call.Error({"=> SetFactionAttribute: Parameter", code == NotANumber ? 1 : 2,
                           "is not a number. Check if correct Alias used."});
    const auto attribute = std::find_if(std::begin(Attributes), std::end(Attributes),
                                        [&](const TAttribute& each) { return each.Code == code; });
    if (attribute == std::end(Attributes)) return call.Error({"=> SetFactionAttribute: Unknown Attribute Kind."});

    const bool inRange = value >= 0 && value <= attribute->Highest;
    call.Faction().Attributes.SetValue(code, inRange ? value : NoUID);
    if (!inRange) return call.Error({"=> SetFactionAttribute: Attribute Value out of range, set to NoUID."});
    call.Report({Concat("SetFactionAttribute: Attribute \"", attribute->Name, "\" of Faction"),
                 call.Faction().GetName(), "set to", value});
}

bool CheckTechDiscovery(TCall& call) {
    if (!call.Check(rulResearches, {"=> SetTechDiscovery: Game rule not activated, command ignored"})) return false;
    call.Check(call.Count() == 2, {"=> SetTechDiscovery: Syntax is SetTechDiscovery = <RIAlias>;<Value>"});
    if (call.Count() < 2) return false;
    const int uid = call.StrictInt(0), percent = call.StrictInt(1);
    call.Check(call.Engine.CurFaction, {"=> SetTechDiscovery: No faction selected"});
    call.Check(uid != NotANumber, {"=> SetTechDiscovery: Parameter 1 is not a number. Check if correct Alias used."});
    call.Check(percent != NotANumber,
               {"=> SetTechDiscovery: Parameter 2 is not a number. Must be Discovery Percentage: [0..100]"});
    return !call.Failed() &&
           call.Check(percent >= 0 && percent <= TResearchItem::Mastery,
                      {"=> SetTechDiscovery: Discovery Percentage =", percent, "Out of allowed range [0..100]"}) &&
           call.Check(ResearchDefs.TryGet(uid), {"=> SetTechDiscovery: RI UID =", uid, "Out of range"});
}

void SetTechDiscovery(TCall& call) {
    if (!CheckTechDiscovery(call)) return;
    const int uid = call.StrictInt(0);
    TResearchList& research = *call.Faction().Research;
    if (research.IsMastered(uid))
        return call.Report(
            {"SetTechDiscovery: RI", uid, "already mastered, Discovery Percentage can not be changed anymore"});

    TResearchItem* item = research.FindByDef(uid);
    if (!item) {
        call.Report({"SetTechDiscovery: RI not known, will be added"});
        item = research.AddNew(*ResearchDefs.Get(uid));
        item->TurnKnown = GameSim->CurrentTurn;
    }
    item->SetProgress(call.StrictInt(1));
    call.Report({"SetTechDiscovery: Discovery Percentage for RI", uid, "set to", item->Progress});
    if (item->IsMastered()) item->ApplyEffects(RunScript::Yes);
}

// --- Garrisons and forced marches

constexpr int GarrisonsByKind = 1, GarrisonsByFamily = 2; ///< of rulAutoGarrison
constexpr int AnyStructure = -1, LastStructureKind = 5;

void AddGarrison(TCall& call) {
    call.Check(call.Count() == 4 || call.Count() == 8,
               {"=> Add Garrison , syntax is: AddGarrison = AreaUID or -1 ; StrucTypeUID(Kind_or_Fam) ; UnitDefUID ; "
                "ChancePerCheck; PlaceHolder1; PlaceHolder2; PlaceHolder3;PlaceHolder4"});
    call.Check(call.Engine.CurFaction, {"=> AddGarrison: No faction selected"});
    if (call.Count() < 4) return;

    const int area = call.Int(0), type = call.Int(1), unit = call.Int(2);
    const int chance = rulAutoGarrison == GarrisonsByFamily && call.Int(3) <= 0 ? 100 : call.Int(3);
    const bool byKind = rulAutoGarrison == GarrisonsByKind;
    call.Check(area == NoUID || Areas.IsArea(area), {"=> Add Garrison , Erroneous AreaUID", area});
    call.Check(!byKind || (type >= AnyStructure && type <= LastStructureKind),
               {"=> Add Garrison , Erroneous StrucKind", type});
    call.Check(UnitDefs.TryGet(unit), {"=> Add Garrison , Erroneous UnitUID", unit});
    call.Check(!byKind || chance > 0, {"=> Add Garrison , Erroneous Chance value", chance});
    if (call.Failed()) return;
    call.Faction().AddGarrisonsInfos(area, type, chance, unit);
    call.Report({"Add Garrison , Added this garrison:", "AreaUID:", area, "StrucType (Kind or Family):", type,
                 "UnitDefUID:", unit, "Chance PerRPL or LVL:", chance});
}

void ClearGarrisons(TCall& call) {
    if (call.Count() > 0)
        call.Report({"=> [Warning] Clear Garrisons Garrison , syntax is: ClearGarrisons, no parameter are needed."});
    if (!call.Engine.CurFaction) return call.Error({"=> Clear Garrisons: No faction selected"});
    call.Faction().ClearGarrisons();
    call.Report({"Clear Garrisons , All Garrisons cleared for faction", call.Faction().UID, call.Faction().GetName()});
}

void ChgOneTurnMod(TCall& call) {
    const std::string id = LowerCase(call.Text(0));
    call.Check(call.Count() == 4, {"=> Change One Turn Modifier, Need 4 parameters, syntax is: ChgeOneTurnMod, "
                                   "<ModifierID> ; <FactionTags>, <AreaUID or -1> ; <Amount or -9999 for reset>"});
    call.Check(call.Engine.CurFaction, {"=> Change One Turn Modifier: No faction selected"});
    call.Check(call.Count() == 0 || id == "*forcedmarchmod*",
               {"=> Change One Turn Modifier: Unknown Modifier, found:", id});
    if (call.Failed()) return;
    const std::string_view tags = call.Text(1);
    call.Faction().SetOneTurnMod(id, tags, call.Int(2), Bounded(call.Int(3)));
    call.Report({"Change One Turn Modifier, Forced March,", id, "Faction Tags", tags, "AreaUID:", call.Text(2),
                 "value is:", call.Faction().GetOneTurnMod(tags, call.Int(2))});
}

// --- Replacements and units that rise by themselves

int WithComputerBonus(const TFaction& faction, int replacements) {
    if (faction.AILevel == PlayedBy::HardAI) return RandomRound(replacements * 140.0 / 100);
    return faction.AILevel == PlayedBy::VeryHardAI ? RandomRound(replacements * 180.0 / 100) : replacements;
}

void ChangeReplacements(TCall& call) {
    call.NeedCount(3, "Change Remplacements");
    call.NeedFaction("Change Remplacements");
    if (call.Failed()) return;
    const int amount = WithComputerBonus(call.Faction(), call.IntOrVar(2));
    call.Faction().ChangeRemplNumber(call.Text(0), call.Int(1), ReplacementList::Current, amount);
    call.Report({"Change Remplacements", call.Faction().GetName(), "FactionTag:", call.Text(0),
                 "Rpl type:", call.Text(1), "changed by:", amount});
}

bool CheckAutoRaise(TCall& call, std::string_view name) {
    call.Check(call.Count() == 3,
               {"=>", name, "command, erroneous number of params, syntax is", name, "= UnitAlias|MaxNb|DismissPerc"});
    call.NeedFaction(name);
    return !call.Failed() &&
           call.Check(UnitDefs.TryGet(call.Int(0)), {"=>", name, "command, unknown unit", call.Text(0)});
}

void SetAutoRaiseEntry(TCall& call) {
    if (!CheckAutoRaise(call, "SetAutoRaise")) return;
    call.Faction().SetAutoRaise(call.Int(0), Bounded(call.Int(1)), Bounded(call.Int(2)));
    call.Report({"SetAutoRaise", call.Faction().GetName(), "Unit type:", call.Text(0), "Max Number:", call.Text(1),
                 "Dismiss perc:", call.Text(2)});
}

void AddToAutoRaiseEntry(TCall& call) {
    if (!CheckAutoRaise(call, "ChgAutoRaise")) return;
    TFaction& faction = call.Faction();
    const int unit = call.Int(0);
    faction.ChangeAutoRaise(unit, Bounded(call.Int(1)), Bounded(call.Int(2)));
    if (faction.GetAutoRaiseMax(unit) < 1)
        return call.Report({"ChgAutoRaise", faction.GetName(), "Unit type:", call.Text(0), "No more autoraise."});
    call.Report({"ChgAutoRaise", faction.GetName(), "Unit type:", call.Text(0),
                 "Max Number:", faction.GetAutoRaiseMax(unit), "Dismiss perc:", faction.GetAutoRaiseDismiss(unit)});
}

void AutoRaiseOn(TCall& call) {
    if (!call.NeedCount(1, "AutoRaiseOn") || !call.NeedFaction("AutoRaiseOn")) return;
    call.Faction().Military.AutoRaiseOn = call.Flag(0);
    call.Report({"AutoRaiseOn", call.Faction().GetName(), "set to: ", call.Faction().Military.AutoRaiseOn});
}

constexpr TKeyword Keywords[] = {
    {"CreateFaction", InActions, CreateFaction},
    {"Alliance", InActions, SetAlliance},
    {"SetFacStyle", InActions, SetFacStyle},
    {"SetFactionAttribute", InActions, SetFactionAttribute},
    {"SetTechDiscovery", InActions, SetTechDiscovery},
    {"AddGarrison", InActions, AddGarrison},
    {"ClearGarrisons", InActions, ClearGarrisons},
    {"ChgOneTurnMod", InActions, ChgOneTurnMod},
    {"Replacement", InActions, ChangeReplacements},
    {"Remplacement", InActions, ChangeReplacements},
    // Scripts rely on these names, although they say the opposite.
    {"ChgAutoRaise", InActions, SetAutoRaiseEntry},
    {"AutoRaise", InActions, SetAutoRaiseEntry},
    {"SetAutoRaise", InActions, AddToAutoRaiseEntry},
    {"AutoRaiseOn", InActions, AutoRaiseOn},
};

} // namespace

std::span<const TKeyword> NationKeywords() {
    return Keywords;
}
