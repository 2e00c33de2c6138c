// What regions are to a faction: known, controlled, loyal, colonised, its own by right, or claimed.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "script/regions/URegionActions.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

// --- Exploration

/// None after an error line.
std::vector<TFaction*> FindExplorers(TCall& call) {
    const std::string speaker = Concat("=> ", call.Keyword, ':');
    if (rulExploration == ExplorationMode::Shared) return {GameSim->Factions->begin(), GameSim->Factions->end()};
    if (rulExploration < ExplorationMode::Shared)
        call.Error({speaker, "This command can't be used when Exploration Rule is None."});
    else if (!call.Engine.CurFaction)
        call.Error({speaker, "This command apply to one only faction when Exploration Rule is Advanced or above."});
    else
        return {call.Engine.CurFaction};
    return {};
}

void SetKnowledge(TCall& call, void (TFaction::*mark)(int), std::string_view reported) {
    const std::vector<TFaction*> explorers = FindExplorers(call);
    if (call.Failed()) return;
    for (int index = 0; index < call.Count(); ++index) {
        const int region = call.Int(index);
        if (!RegionDefs.IsRegion(region)) {
            call.Report({"[WARNING]", Concat(call.Keyword, ':'), region, "is not a region."});
            continue;
        }
        for (TFaction* faction : explorers) (faction->*mark)(region);
        call.Report({Concat(call.Keyword, ": "), region, RegionDefs.Get(region)->Name, reported});
    }
}

void SetRegionsAllKnown(TCall& call) {
    for (TFaction* faction : FindExplorers(call)) faction->SetAllRegionsKnown();
}

// --- "[RegionUID;] Value"

enum class NoRegion : bool { IsANote, IsAnError };

/// Nothing, after its line, when the keyword cannot run.
TRegion* FindTarget(TCall& call, std::string_view name, NoRegion noRegion) {
    call.NeedCount(1, 2, name);
    call.NeedFaction(name);
    if (call.Count() == 1 && !call.Engine.CurRegion) {
        if (noRegion == NoRegion::IsAnError)
            call.NeedRegion(name);
        else
            call.Report({name, "command, no region selected"});
        return nullptr;
    }
    if (call.Failed()) return nullptr;
    TRegion* region = FindNamedOrCurrentRegion(call);
    call.Check(region, {"=>", name, "command, no region selected"});
    return region;
}

TRegion* SelectTarget(TCall& call, std::string_view name, NoRegion noRegion) {
    TRegion* region = FindTarget(call, name, noRegion);
    if (region) call.Engine.SetCurRegion(region);
    return region;
}

int LastValue(const TCall& call) {
    return call.Int(call.Count() - 1);
}

void SetControl(TCall& call) {
    TRegion* region = SelectTarget(call, "SetControl", NoRegion::IsANote);
    if (!region) return;
    NoteRange(call, "SetControl", LastValue(call), 0, 100);
    region->SetControl(LastValue(call));
    call.Report({"SetControl", region->GetName(), "set to", region->Control});
}

void SetLoyalty(TCall& call) {
    TRegion* region = SelectTarget(call, "SetLoyalty", NoRegion::IsAnError);
    if (!region) return;
    NoteRange(call, "SetLoyalty", LastValue(call), -1, 100);
    if (rulSimpleLoyalty) {
        region->GetCmn().SetLoyalty(LastValue(call));
        call.Report({"SetLoyalty", region->GetName(), "set to", region->GetCmn().GetLoyalty()});
    } else {
        region->SetLoyalty(LastValue(call));
        call.Report({"SetLoyalty", region->GetName(), "set to", region->GetLoyalty(), "for", call.Faction().GetName()});
    }
}

void SetColonialPen(TCall& call) {
    TRegion* region = SelectTarget(call, "SetColonialPen", NoRegion::IsANote);
    if (!region) return;
    WarnIfAtSea(call, "SetColonialPen");
    region->SetColonialCP(LastValue(call));
    call.Report({"SetColonialPen", region->GetName(), "set to", region->ColonialCP});
}

void ChgColonialPen(TCall& call) {
    TRegion* region = SelectTarget(call, "ChgColonialPen", NoRegion::IsANote);
    if (!region) return;
    WarnIfAtSea(call, "ChgColonialPen");
    if (region->ColonialCP == FullColonialCP)
        return call.Report({"[Warning]", "ChgColonialPen", region->GetName(),
                            "no change will be done, as already at 101. Change status instead"});
    region->SetColonialCP(std::min(FullColonialCP - 1, Plus(region->ColonialCP, LastValue(call))));
    call.Report({"ChgColonialPen", region->GetName(), "changed to", region->ColonialCP});
}

void SetColStatus(TCall& call) {
    TRegion* region = FindTarget(call, "SetColStatus", NoRegion::IsAnError);
    if (!region) return;
    if (!RegionDefs.IsLandRegion(region->UID)) return call.Error({"=> SetColStatus command, not a land region."});
    call.Engine.SetCurRegion(region);
    region->SetColonialStatus(LastValue(call));
    if (TColonialModule& colonies = *GameSim->Colonies; colonies.IsAreaCapital(region->UID)) {
        GameSim->Regions->Update(region->UID); // the area is settled from the records
        colonies.SetColonyStatus(colonies.GetAreaOfRegion(region->UID)->UID, RivalDecay::No);
    }
    call.Report({"SetColStatus", region->GetName(), "set to", region->ColonialStatus});
}

// --- Legitimate owners

void SetAllRegionsToDefaultOwner(TCall& call) {
    if (rulDiplomacyMode >= DiplomacyMode::ByTreaties) call.Engine.RegionsChanged = true;
}

void SetLegitOwner(TCall& call) {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return;
    call.Check(call.Engine.CurFaction, {"=> SetLegitOwner, at least one faction must be selected"});
    call.Check(call.Engine.CurRegion, {"=> EvalLoyalty: No region selected"});
    if (call.Failed()) return;
    CurrentRecord(call).LegitOwnerUID = call.Faction().UID;
    GameSim->Regions->UpdateLegitOwners();
}

// --- The lists of regions

struct TRegionListKind {
    TIntList TFaction::TTerritory::* List;
    std::string_view InKeyword, Reported;
};
constexpr TRegionListKind National{&TFaction::TTerritory::NationalRgnsScript, "NationalRegions", "National region"};
constexpr TRegionListKind Claimed{&TFaction::TTerritory::ClaimedRgnsScript, "ClaimedRegions", "Claimed region"};
constexpr TRegionListKind DeJure{&TFaction::TTerritory::DeJureRgnsScript, "DeJureRegions", "De Jure region"};
enum class Edit : bool { Add, Remove };

template <const TRegionListKind& kind, Edit edit>
void EditList(TCall& call) {
    const std::string name = Concat(edit == Edit::Add ? "Add" : "Rem", kind.InKeyword);
    const std::string syntax = Concat("=> ", name, ": Syntax is ", name, " = [RgnUID1;RgnUID2;..]");
    call.Check(call.Count() > 0, {syntax});
    call.NeedFaction(name);
    for (int index = 0; index < call.Count() && !call.Failed(); ++index)
        call.Check(RegionDefs.IsRegion(call.Int(index)), {syntax, call.Text(index)});
    if (call.Failed()) return;

    TIntList& list = call.Faction().Territory.*kind.List;
    for (int index = 0; index < call.Count(); ++index)
        if (const int region = call.Int(index); edit == Edit::Add ? list.AddUnique(region) : list.RemoveInt(region))
            call.Report({name, call.Faction().GetName(), kind.Reported, edit == Edit::Add ? "added" : "removed", region,
                         RegionDefs.Get(region)->Name});
}

constexpr TKeyword Keywords[] = {
    {"SetKnownRegions", InActions, [](TCall& call) { SetKnowledge(call, &TFaction::SetRegionKnown, "is now known."); }},
    {"SetUnknownRegions", InActions,
     [](TCall& call) { SetKnowledge(call, &TFaction::SetRegionUnknown, "is now unknown."); }},
    {"SetRegionsAllKnown", InActions, SetRegionsAllKnown},
    {"SetControl", InActions, SetControl},
    {"SetLoyalty", InActions, SetLoyalty},
    {"LoyaltyFac", InActions, SetLoyalty},
    {"Insurgent", InActions, SetLoyalty},
    {"ColonialPen", InActions, SetColonialPen},
    {"SetColonialPen", InActions, SetColonialPen},
    {"ChgColonialPen", InActions, ChgColonialPen},
    {"ColStatus", InActions, SetColStatus},
    {"SetColStatus", InActions, SetColStatus},
    {"SetAllRegionsToDefaultOwner", InActions, SetAllRegionsToDefaultOwner},
    {"SetLegitOwner", InActions, SetLegitOwner},
    {"AddNationalRegions", InActions, EditList<National, Edit::Add>},
    {"RemNationalRegions", InActions, EditList<National, Edit::Remove>},
    {"AddClaimedRegions", InActions, EditList<Claimed, Edit::Add>},
    {"RemClaimedRegions", InActions, EditList<Claimed, Edit::Remove>},
    {"AddDeJureRegions", InActions, EditList<DeJure, Edit::Add>},
    {"SetDeJure", InActions, EditList<DeJure, Edit::Add>},
    {"RemDeJureRegions", InActions, EditList<DeJure, Edit::Remove>},
};

} // namespace

std::span<const TKeyword> TerritoryKeywords() {
    return Keywords;
}
