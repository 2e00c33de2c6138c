// Actions between factions: treaties, peace, relationships, prisoners, ceded regions and absorption.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/UGuard.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/UActionParams.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

// --- Treaties. While a scenario is being set up, nobody is told of them.

bool IsInPlay() {
    return GameSim->GameFileKind != GameFile::Scenario;
}

struct TTreaty {
    TFaction& From;
    TFaction& To;
    const TDiplomacyDef& Option;
};

std::optional<TTreaty> ReadTreaty(TCall& call) {
    const std::string name = Concat("=> ", call.Keyword, ':');
    TFaction* target = TScriptEngine::GetFactionByTag(call.Text(0));
    const TDiplomacyDef* option = DiplomacyDefs.TryGet(call.Int(1, 0));
    if (call.Check(call.Engine.CurFaction, {name, "No Selected faction"}) &&
        call.Check(target, {name, "No target faction"}) &&
        call.Check(IsInteger(call.Text(1)), {name, "DIDefUID: Not a number:", call.Text(1)}) &&
        call.Check(option, {name, "DIDefUID: DI definition not found! UID:", call.Text(1)}))
        return TTreaty{call.Faction(), *target, *option};
    return std::nullopt;
}

void PutInEffect(TCall& call, const TTreaty& treaty) {
    const auto& [from, to, option] = treaty;
    auto record = TDiploObjectStruc::Starting(from, to, option, DiploState::InEffect);
    if (CountOf(call.Text(2)) == DateLength) {
        record.StartTurn = call.Turn(2);
        record.EndTurn = record.StartTurn + option.DIDuration;
    } else {
        call.Report({"AddDiploItem: Using current turn."});
    }
    if (const DiploCheck refusal = GameSim->DiploObjects->CheckNewObject(record); refusal != DiploCheck::Valid)
        return call.Report(
            {"AddDiploItem: Can't add this Diplo Object", option.UID, option.Name, "error code", refusal});

    if (option.Has(DiploTrait::War)) record.Warscore = call.Int(3);
    GameSim->DiploObjects->AddFromStruc(record);
    if (IsInPlay()) option.Unilateral ? AnnounceUnilateral(from, to, option) : AnnounceAccepted(from, to, option);
    call.Report({"AddDiploItem: This Diplo Object", option.UID, option.Name, "has been added"});
}

void AddDiploItem(TCall& call) {
    if (!call.Check(call.Count() >= 2 && call.Count() <= 4,
                    {"=> AddDiploItem: Wrong numbers of parameters. Syntax: AddDiploItem = TargetFac; DIDefUID [; "
                     "StartDate] [;Warscore]"}))
        return;
    if (const auto treaty = ReadTreaty(call))
        Guarded("TScriptEngine.AddDiploItem", [&] { PutInEffect(call, *treaty); });
}

void Revoke(TFaction& from, TFaction& to, const TDiplomacyDef& option) {
    const TDiploObject* object = GameSim->DiploObjects->FetchDiploObjectUniDir(from, to, option.UID);
    if (!object) return;
    GameSim->DiploObjects->Remove(object);
    if (!IsInPlay() || option.Has(DiploTrait::CB)) return; // a cause for war is no arrangement
    TellOfDiplomacy(from, News::OurTreatyVoid, {option.Name, to.GetName()});
    TellOfDiplomacy(to, News::TheirTreatyVoid, {option.Name, from.GetName()});
}

void RemDiploItem(TCall& call) {
    if (!call.Check(call.Count() == 2,
                    {"=> RemDiploItem: Wrong numbers of parameters. Syntax: RemDiploItem = TargetFac; DIDefUID"}))
        return;
    const auto treaty = ReadTreaty(call);
    if (!treaty) return;
    Guarded("TScriptEngine.RemDiploItem", [&] {
        Revoke(treaty->From, treaty->To, treaty->Option);
        Revoke(treaty->To, treaty->From, treaty->Option);
    });
}

bool SettlePeace(TCall& call, TFaction& other) {
    if (!call.Faction().MakeWhitePeaceWith(other)) return false;
    call.Report({"SettleWhitePeace: Peace settled with", other.GetName()});
    return true;
}

void SettleWhitePeace(TCall& call) {
    call.Check(call.Count() == 1,
               {"=> SettleWhitePeace: Wrong numbers of parameters . Syntax: SettleWhitePeace = <TargetFac_or_ALL>"});
    call.Check(call.Engine.CurFaction, {"=> SettleWhitePeace: No Selected faction"});
    if (call.Failed()) return;
    if (SameText(call.Text(0), "ALL")) {
        // By index: the event of a peace may bring a new faction into the game.
        for (int index = 0; index < GameSim->Factions->Count(); ++index)
            SettlePeace(call, *GameSim->Factions->Get(index));
        return;
    }
    TFaction* other = TScriptEngine::GetFactionByTag(call.Text(0));
    if (call.Check(other, {"=> SettleWhitePeace: No target faction"}) && !SettlePeace(call, *other))
        call.Report(
            {"SettleWhitePeace: Peace could not be settled with", other->GetName(), "a formal War must exist."});
}

// --- Relationships

void ChangeRelationshipWithOwner(TCall& call) {
    if (!call.Check(call.Engine.CurRegion,
                    {"=> ChgFacRelationships: No region selected and asked to check for an owner"}))
        return;
    const TFaction* owner = call.Region().GetCmn().Owner;
    if (!owner) return;
    TFaction& faction = call.Faction();
    faction.AlterRelationship(*owner, call.Int(1), RelationChange::Add);
    call.Report({"Change Faction Relationships:", faction.GetName(), "<>", owner->GetName(), "region owner",
                 faction.GetRelationship(*owner)});
}

void ChgFacRelationships(TCall& call) {
    call.Check(
        call.Count() >= 2,
        {"=> ChangeFactionRelationships: Syntax is ChgFacRelationships = [;<FactionTag*|Value>] .. [;NOTALLY] "});
    CheckFaction(call);
    if (call.Failed()) return;
    if (call.Has("RGNOWNER")) return ChangeRelationshipWithOwner(call);

    TFaction& faction = call.Faction();
    const bool sparesAllies = call.Has("NOTALLY");
    const auto change = [&](const TFaction* other, int amount) {
        if (!other || (sparesAllies && faction.IsMilitaryAllyOf(other))) return;
        faction.AlterRelationship(*other, amount, RelationChange::Add);
        call.Report({"Change Faction Relationships:", faction.GetName(), "<>", other->GetName(),
                     faction.GetRelationship(*other)});
    };
    const auto meansAll = [](std::string_view param) {
        return ContainsText(param, "ALL") && !ContainsText(param, "NOTALLY");
    };
    if (std::any_of(call.All().begin(), call.All().end(), meansAll))
        for (const TFaction* other : *GameSim->Factions) change(other, call.Int(1));
    else
        for (int index = 0; index + 1 < call.Count(); index += 2)
            change(TScriptEngine::GetFactionByTag(call.Text(index)), call.Int(index + 1));
}

void SetFacRelationships(TCall& call) {
    call.Check(call.Count() > 0,
               {"=> SetFactionRelationships: Syntax is SetFacRelationships = [;<FactionTag|Value>] .."});
    if (!call.Check(call.Count() % 2 == 0,
                    {"=> SetFactionRelationships, Specify a list of paired values: FactionTag | Value"}) ||
        !CheckFaction(call) || call.Failed())
        return;
    TFaction& faction = call.Faction();
    const TFaction* other = nullptr;
    for (int index = 0; index < call.Count(); index += 2) {
        other = TScriptEngine::GetFactionByTag(call.Text(index));
        if (other)
            faction.AlterRelationship(*other, call.Int(index + 1), RelationChange::Set);
        else
            call.Report({"[Warning] Set Faction Relationships:", faction.GetName(), call.Text(index),
                         "unknown target faction"});
    }
    call.Report({"Set Faction Relationships:", faction.GetName(), call.Text(call.Count() - 2),
                 other ? faction.GetRelationship(*other) : Relationship::None});
}

void SetSatellite(TCall& call) {
    if (!call.Check(call.Count() == 1,
                    {"=> SetSatellite, need to have exactly one parameter: SetSatellite = 0 or 1"}) ||
        !call.NeedFaction("SetSatellite"))
        return;
    call.Faction().Diplomacy.PotentialSatellite = call.Int(0);
    call.Report({"SetSatellite", call.Faction().GetName(),
                 call.Int(0) == 0 ? "Is not a potential satellite" : "is a potential satellite"});
}

// --- Prisoners

void ChgPrisoners(TCall& call) {
    if (!call.Check(call.Count() == 2,
                    {"=> ChgPrisoners, need to have exactly two parameters: ChgPrisoners = FactionTag (or XXX for all) "
                     "and Amount of Prisoners points given (or substracted) to the current faction"}) ||
        !call.NeedFaction("ChgPrisoners"))
        return;
    TFaction& faction = call.Faction();
    faction.AddPrisonersOf(call.Text(0), call.Int(1));
    call.Report({"ChangePrisoners", faction.GetName(), "New prisoners total is", faction.SumKeyValues()});
}

void SetPrisonersRegion(TCall& call) {
    const int region = call.Int(0);
    if (!call.Check(call.Count() == 1,
                    {"=> SetPrisonersRgn, need to have exactly one parameter: SetPrisonersRgn = RegionAlias"}) ||
        !call.NeedFaction("SetPrisonersRgn") ||
        !call.Check(region > 0 && RegionDefs.IsRegion(region) && !RegionDefs.IsWaterRegion(region),
                    {"=> SetPrisonersRgn command, invalid region alias (or water region)"}))
        return;
    call.Faction().Military.PrisonersRegion = region;
    call.Report({"SetPrisonersRgn", call.Faction().GetName(), "Prisoners region is now", region});
}

// --- Land that changes hands

void ChangeRgnOwner(TCall& call) {
    if (!call.NeedFaction("ChangeRgnOwner") ||
        !call.Check(call.Engine.CurRegion, {"=> ChangeRgnOwner: No region selected"}))
        return;
    TRegionCmns& commons = *GameSim->Regions;
    const int region = call.Region().UID;
    bool fortHoldsOut = false;
    for (std::string_view param : call.All()) {
        if (param == "NotFort") {
            fortHoldsOut = true;
            continue;
        }
        const bool fromOwner = SameText(param, "ALL");
        TFaction* loser = fromOwner ? commons.GetOwner(region) : TScriptEngine::GetFactionByTag(param);
        if (!loser && !fromOwner) return call.Report({"[WARNING] ChangeRgnOwner: No faction found with tag ", param});
        if (!loser || loser == &call.Faction()) continue;

        const bool withStructures = !(fortHoldsOut && commons.GetFortStructure(region));
        commons.TransferRegion(call.Faction(), *loser, region, {.FullLoyalty = true, .WithStructures = withStructures});
        if (withStructures && commons.HasStructures(region))
            call.Report({"ChangeRgnOwner: Structures were present and could have been transfered (depending of faction "
                         "owner)"});
        else
            call.Report({"ChangeRgnOwner: No Structure transfert done.", param});
    }
}

void AbsorbFaction(TCall& call) {
    TFaction* subjected = GameSim->Factions->GetFactionByTag(call.Text(0));
    call.Check(call.Engine.CurFaction, {"=> AbsorbFaction command, no beneficiary faction selected"});
    call.Check(subjected && subjected != call.Engine.CurFaction,
               {"=> AbsorbFaction command, no Subjected faction selected"});
    call.Check(
        call.Count() >= 8,
        {"=> AbsorbFaction, need to have at least 8 parameters: AbsorbFaction = <SubjectedFacTag>; <PercMatAssets>; "
         "<PercImmatAssets>; <PercLoy>; <PercMC>; <PercColPen>; <PercLand>; <PercNav> [:<AreaUID>]"});
    const int area = call.Int(8, NoUID);
    call.Check(area == NoUID || FindArea(area), {"=> AbsorbFaction command, unknown area", area});
    if (call.Failed()) return;

    const auto percent = [&](int index) { return Bounded(call.Int(index, 100)); };
    const TAbsorption shares{percent(1), percent(2), percent(3), percent(4), percent(5), percent(6), percent(7), area};
    GameSim->Regions->AbsorbFaction(call.Faction(), *subjected, shares);
    call.Report({"AbsorbFaction", subjected->GetName(), "has been absorbed by", call.Faction().GetName(),
                 "using these values:",
                 "PercMatAssets, PercImmatAssets, PercLoy, PercMC, PercColPen, PercLand, PercNav, AreaUID",
                 shares.PercMatAssets, shares.PercImmatAssets, shares.PercLoy, shares.PercMC, shares.PercColPen,
                 shares.PercLand, shares.PercNav, area});
}

constexpr TKeyword Keywords[] = {
    {"AddDiploItem", InActions, AddDiploItem},
    {"RemDiploItem", InActions, RemDiploItem},
    {"SettleWhitePeace", InActions, SettleWhitePeace},
    {"ChgFacRelationships", InActions, ChgFacRelationships},
    {"SetFacRelationships", InActions, SetFacRelationships},
    {"SetSatellite", InActions, SetSatellite},
    {"ChgPrisoners", InActions, ChgPrisoners},
    {"SetPrisonersRegion", InActions, SetPrisonersRegion},
    {"ChangeRgnOwner", InActions, ChangeRgnOwner},
    {"ChgRgnOwner", InActions, ChangeRgnOwner},
    {"AbsorbFaction", InActions, AbsorbFaction},
};

} // namespace

std::span<const TKeyword> DiplomacyKeywords() {
    return Keywords;
}
