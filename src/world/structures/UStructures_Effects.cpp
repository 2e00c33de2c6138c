// What happens when a structure is finished or lost, and the script that it may run each turn.
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UTriggeredScript.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int VPPerCapturedFortLevel = 5;

void ChangeVP(TFaction& faction, int change, int statistic) {
    faction.SetVP(faction.GetVP() + change);
    faction.History->RecordForHostedTurn(statistic, change);
}

/// The other factions with colonial points in the structure's region.
std::vector<TFaction*> ListRivals(const TStructure& structure) {
    std::vector<TFaction*> rivals = GameSim->Regions->GetColPenList(structure.GetRegionUID()).Factions;
    std::erase(rivals, structure.Faction);
    return rivals;
}

void ChangeColonialPoints(const TStructure& structure, TRegion& view, const TColonialArea* area) {
    const TStrucDef& def = structure.GetDef();
    if (def.OnBuildColCPChgSelf != 0) view.GainColonialCP(def.OnBuildColCPChgSelf, def.ColCPChgCap);
    if (def.OnBuildColCPChgOther != 0)
        for (const TFaction* rival : ListRivals(structure))
            if (TRegion& rivalsView = rival->Regions->At(view.UID); rivalsView.ColonialCP != FullColonialCP)
                rivalsView.SetColonialCP(rivalsView.ColonialCP + def.OnBuildColCPChgOther);

    if (area && def.OnBuildColCPChgSelfArea != 0)
        area->RaiseCP(*structure.Faction, def.OnBuildColCPChgSelfArea, ForceCP::No, view.UID, def.ColCPChgCap);
    if (area && def.OnBuildColCPChgOtherArea != 0)
        for (TFaction* rival : ListRivals(structure))
            area->RaiseCP(*rival, def.OnBuildColCPChgOtherArea, ForceCP::No, view.UID, def.ColCPChgCap);
}

void Demolish(TStructure& structure) {
    structure.OnLost(nullptr);
    Need(structure.GetRegion(), "region of the structure").RemoveStructure(structure);
}

void ReplaceOwn(const TStructure& successor, std::string_view attributes, int region) {
    const TRegion* view = successor.Faction->Regions->Find(region);
    if (attributes.empty() || !view) return;
    for (TStructure* structure : view->Structures.ListWithAnyAttribute(attributes, OnlyBuilt::Yes))
        if (structure != &successor) Demolish(*structure);
}

void ReplaceForeign(const TStructure& successor, std::string_view attributes, int region) {
    if (attributes.empty()) return;
    for (TStructure* structure :
         GameSim->Regions->GetItem(region).Structures.ListWithAnyAttribute(attributes, OnlyBuilt::No))
        if (structure->Faction != successor.Faction) Demolish(*structure);
}

void RaiseColonyStatus(const TStructure& structure, TRegion& view, const TColonialArea& area) {
    const int status = structure.GetDef().OnBuildChangeColStatusTo;
    if (status == ColonyStatus::None || area.CapitalUID != view.UID || area.GetStatus() >= status ||
        area.GetOwner() != structure.Faction)
        return;
    view.SetColonialStatus(status);
    GameSim->Colonies->SetColonyStatus(area.UID, RivalDecay::No);
}

/// What a fort's level adds for whoever captures it, and costs whoever loses it.
int GetVPForStrength(const TStructure& structure) {
    return structure.IsFort() ? VPPerCapturedFortLevel * structure.Level : 0;
}

} // namespace

int TStructure::GetVPLost(const TFaction* newOwner) const {
    const int lost = GetDef().VPLossOnStcLost;
    return lost != 0 && newOwner ? lost + GetVPForStrength(*this) : lost;
}

int TStructure::GetVPWon() const {
    const TStrucDef& def = GetDef();
    return def.VPLossOnStcLost == 0 ? 0 : def.VPGainOnStcBuilt + GetVPForStrength(*this);
}

void TStructure::OnLost(TFaction* newOwner, CostsLoser cost) {
    const TStrucDef& def = GetDef();
    TRegion* view = GetRegion();
    if (view && def.CPLossOnStcLost > 0 && rulColonialMode >= RuleMode::Simple && view->ColonialCP < FullColonialCP) {
        const int lost = std::min(view->ColonialCP, def.CPLossOnStcLost);
        view->SetColonialCP(view->ColonialCP - lost);
        if (newOwner) newOwner->Regions->At(view->UID).GainColonialCP(lost);
    }
    if (def.VPLossOnStcLost != 0) {
        if (cost == CostsLoser::Yes) ChangeVP(*Faction, -GetVPLost(newOwner), Stat::VPStructuresLost);
        if (newOwner) ChangeVP(*newOwner, GetVPWon(), Stat::VPStructuresLost);
    }
    if (view) GameSim->Regions->Update(view->UID);
}

void TStructure::OnBuilt() {
    const TStrucDef& def = GetDef();
    TRegion& view = Need(GetRegion(), "region of the structure");
    const TColonialArea* area = GameSim->Colonies->GetAreaOfRegion(view.UID);

    if (def.VPGainOnStcBuilt != 0) ChangeVP(*Faction, def.VPGainOnStcBuilt, Stat::VPStructuresBuilt);
    if (rulColonialMode >= RuleMode::Simple) ChangeColonialPoints(*this, view, area);
    ReplaceOwn(*this, def.OnBuildRemTheseAttribsSelf, view.UID);
    ReplaceForeign(*this, def.OnBuildRemTheseAttribsOther, view.UID);
    if (area) {
        for (const int region : *area->Area) ReplaceOwn(*this, def.OnBuildRemTheseAttribsSelfArea, region);
        for (const int region : *area->Area) ReplaceForeign(*this, def.OnBuildRemTheseAttribsOtherArea, region);
        if (rulColonialMode >= RuleMode::Simple) RaiseColonyStatus(*this, view, *area);
    }
    GameSim->Regions->Update(view.UID);
}

void TStructure::TriggerScript(std::string_view scriptFile, std::string_view eventName, int region,
                               TFaction& faction) const {
    Guarded("TRgnDecisionDef.TriggerScript",
            [&] { RunTriggeredScript({scriptFile, eventName, Name, faction, region}); });
}
