// Actions on whom a region's people side with: loyalty, its coefficients, and sub-factions.
#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "script/UActionParams.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

bool WarnWithoutFaction(TCall& call) {
    if (!call.Engine.CurFaction) call.Report({Concat("[Warning] ", call.Keyword, ": No faction selected")});
    return !call.Engine.CurFaction;
}

const TFactionDef* ReadSubFaction(TCall& call) {
    if (WarnWithoutFaction(call)) return nullptr;
    if (!call.Check(call.Count() == 2, {Concat("=> ", call.Keyword, ": Need to give the FactionTag & Region UID.")}))
        return nullptr;
    const TFactionDef* def = FactionDefs.GetByTag(call.Text(0));
    call.Check(def, {Concat("=> ", call.Keyword, ": Unknown FactionTag"), call.Text(0)});
    return def;
}

void AddSubFacRgn(TCall& call) {
    const TFactionDef* def = ReadSubFaction(call);
    if (!def) return;
    call.Faction().Territory.RegionNativeDefs.Add(call.Int(1), def->UID);
    call.Report(
        {"AddSubFacRgn:", call.Faction().GetName(), "Region:", call.Text(1), "belong to SubFaction", def->Name});
}

void RemSubFacRgn(TCall& call) {
    const TFactionDef* def = ReadSubFaction(call);
    if (!def) return;
    std::erase(call.Faction().Territory.RegionNativeDefs.Pairs, TDoubleList::Pair{call.Int(1), def->UID});
    call.Report(
        {"RemSubFacRgn:", call.Faction().GetName(), "Region:", call.Text(1), "removed from SubFaction", def->Name});
}

void ChangeLoyaltyInArea(TCall& call, const TArea& area, int amount) {
    TFaction& faction = call.Faction();
    for (int uid : area) {
        TRegion* region = faction.Regions->Fetch(uid);
        if (!region) continue;
        call.Engine.SetCurRegion(region);
        GameSim->Regions->ChangeLoyalty(&faction, uid, amount);
        call.Report({"ChangeLoyaltyFac, OnArea:", region->GetName(), "Loyalty now at", region->GetLoyalty(), "for",
                     faction.GetName()});
    }
}

void ChangeLoyaltyFac(TCall& call) {
    call.Check(call.Count() == 1 || call.Count() == 2,
               {"=> ChangeLoyaltyFac command, Invalid number of params, Params count:", call.Count()});
    const TArea* area = nullptr;
    if (call.Count() == 2) {
        area = FindArea(call.Int(0));
        if (!call.Check(area, {"=> ChangeLoyaltyFac command, if two parameters, the first is an area. If one "
                               "parameter, do a SelectRegion first, the parameter being the amount to change.",
                               call.Count()}))
            return;
        if (!call.Engine.CurRegion && !area->empty() && call.Engine.CurFaction)
            call.Engine.SetCurRegion(call.Faction().Regions->Fetch(area->front()));
    }
    call.Check(call.Engine.CurFaction, {"=> ChangeLoyaltyFac command, no Faction selected"});
    call.NeedRegion("ChangeLoyaltyFac");
    if (call.Failed()) return;

    const int amount = Bounded(call.Int(call.Count() - 1));
    if (area) return ChangeLoyaltyInArea(call, *area, amount);
    GameSim->Regions->ChangeLoyalty(&call.Faction(), call.Region().UID, amount);
    call.Report(
        {"ChangeLoyaltyFac, one region:", call.Region().GetName(), "Loyalty now at", call.Region().GetLoyalty()});
}

void ChangeLoyalty(TCall& call) {
    LogMsg({"TScriptEngine.ChangeLoyalty", "ChangeLoyalty is deprecated, use ChangeLoyaltyFac"});
    ++call.Errors;
}

void AddLoyFacCoeff(TCall& call) {
    if (WarnWithoutFaction(call)) return;
    if (!call.Check(call.Count() == 2, {"=> AddLoyFacCoeff: Need to give the Area UID & Coefficient."})) return;
    const TArea* area = FindArea(call.Int(0));
    if (!call.Check(
            area && area->IsTheater(),
            {"=> AddLoyFacCoeff: The AreaUID is invalid, this must be a GrandArea identifier, $Canada for example"}))
        return;
    TDoubleList& coefficients = call.Faction().Territory.LoyaltyCoeffs;
    coefficients.Delete(coefficients.IndexOfKey(area->UID));
    coefficients.Add(area->UID, call.Int(1));
    call.Report(
        {"AddLoyFacCoeff:", call.Faction().GetName(), area->InternalName, "Loyalty Coeff. set to:", call.Int(1)});
}

constexpr TKeyword Keywords[] = {
    {"AddSubFacRgn", InActions, AddSubFacRgn},         {"RemSubFacRgn", InActions, RemSubFacRgn},
    {"ChangeLoyaltyFac", InActions, ChangeLoyaltyFac}, {"ChangeLoyalty", InActions, ChangeLoyalty},
    {"AddLoyFacCoeff", InActions, AddLoyFacCoeff},
};

} // namespace

std::span<const TKeyword> AllegianceKeywords() {
    return Keywords;
}
