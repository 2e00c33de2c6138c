// Keeping the list of treaties clean, and sending armies home after a peace.
#include "factions/diplomacy/UDiplomacy.h"

#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

bool HasTwin(const TDiploObjectList& inEffect, const TDiploObject& object) {
    const TDiplomacyDef* option = object.GetDefinition();
    // What each may grant the other stands twice, unless one grant holds both ways.
    const bool eitherWay = option && option->Bidirectional && option->Reciprocal;
    return std::any_of(inEffect.begin(), inEffect.end(), [&](const TDiploObject* other) {
        if (other == &object || other->DefUID != object.DefUID) return false;
        return (other->FromFactionUID == object.FromFactionUID && other->ToFactionUID == object.ToFactionUID) ||
               (eitherWay && other->FromFactionUID == object.ToFactionUID &&
                other->ToFactionUID == object.FromFactionUID);
    });
}

/// Whether the host's troops, who will go home as well, are the only ones in the way.
bool IsOnlyHeldBy(const TFaction& host, const TFaction& guest, int region) {
    return AllWhere(GameSim->Regions->GetItem(region).Groups, [&](const TGroup& group) {
        return group.FactionUID == host.UID || !guest.IsEnemyOfUID(group.FactionUID);
    });
}

/// The regions that an army can march to through such land only.
template <class Passes>
TIntList ListWithinMarch(int from, const Passes& passes) {
    TIntList reached;
    reached.push_back(from);
    for (int next = 0; next < reached.Count(); ++next)
        for (const int region : RegionDefs.GetAdjLandRegionsList(reached[next]))
            if (passes(region)) reached.AddUnique(region);
    return reached;
}

/// From which troops can march to their capital over their own land: in a province beyond foreign land they would be
/// shut in. All of them, when the capital lies overseas.
TIntList PickConnectedHomes(const TFaction& faction, const TIntList& homes, int abroad) {
    const TRegion* capital = faction.GetCapitalRegion();
    if (!capital || !homes.Contains(capital->UID)) return homes;
    if (!ListWithinMarch(abroad, [](int) { return true; }).Contains(capital->UID)) return homes;
    return ListWithinMarch(capital->UID, [&](int region) { return homes.Contains(region); });
}

void SendHome(TRegion& abroad, const TFaction& host, WithoutHome fate) {
    TFaction& faction = abroad.GetFaction();
    auto findHome = [&](int kind) -> TRegion* {
        const TGroup* group = abroad.FindGroupOfKind(kind);
        if (!group) return nullptr;
        TIntList homes = faction.GetLegitRegions();
        // Peaks that nobody can cross are no place to stay.
        std::erase_if(homes, [&](int home) {
            return !AllWhere(group->Units, [&](const TUnit& unit) { return unit.CanEnterRegion(home); });
        });
        TRegion* home = nullptr;
        if (kind == ForceKind::Land)
            home = abroad.FindNearestFreeRegion(kind, PickConnectedHomes(faction, homes, abroad.UID));
        if (!home) home = abroad.FindNearestFreeRegion(kind, homes);
        if (home || kind != ForceKind::Land || fate != WithoutHome::ChangePlaces) return home;
        const auto held =
            std::find_if(homes.begin(), homes.end(), [&](int region) { return IsOnlyHeldBy(host, faction, region); });
        return held == homes.end() ? nullptr : &faction.Regions->At(*held);
    };
    TRegion* landHome = findHome(ForceKind::Land);
    TRegion* navalHome = findHome(ForceKind::Naval);

    const TListGroups groups = abroad.Groups;
    for (auto next = groups.rbegin(); next != groups.rend(); ++next) {
        TGroup& group = **next;
        if (group.Killed) continue;
        if (TRegion* home = group.IsNaval() ? navalHome : landHome) {
            home->MoveGroupInto(group);
            faction.Events->MakeFleetDisplacedEvent(group.GetName(), abroad.UID, {group.GetStartRegionName()});
        } else if (fate == WithoutHome::AreLost) {
            faction.Events->MakeFleetDestroyedEvent(group.GetName(), abroad.UID);
            faction.KillGroup(group, KillWhen::Always);
        }
    }
}

/// It has troops there, on another nation's land. Those that a scenario has fixed there stay.
bool IsGuestIn(const TRegion& view) {
    const TFaction& faction = view.GetFaction();
    const TRegionCmn& region = view.GetCmn();
    const TFaction* host = region.LegitOwner;
    return host && host != &faction && region.Owner != &faction && host->IsNation() &&
           !GameSim->Regions->IsColonialRegion(view.UID) &&
           AnyWhere(view.Groups, [](const TGroup& group) { return group.IsLand() && !group.HasFixedUnit(); });
}

} // namespace

void TDiplomacy::Log(LogValues values, LogLevel level, ForceFlush flush) {
    if (Verbosity_Diplo) LogMsg(values, level, PadFirst::No, flush, HostLog);
}

void TDiplomacy::CleanUpObjects() {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return;
    TDiploObjectList& inEffect = *GameSim->DiploObjects;
    for (int index = inEffect.Count() - 1; index >= 0; --index) {
        const TDiploObject& object = *inEffect.Get(index);
        const bool endedWar = object.Has(DiploTrait::War) &&
                              inEffect.Joins(object.FromFactionUID, object.ToFactionUID, DiploTrait::PeaceIE);
        if (endedWar || HasTwin(inEffect, object)) inEffect.Delete(index);
    }
}

void TDiplomacy::WithdrawFromEachOther(TFaction& first, TFaction& second) {
    // The homes of one may be full of the other's troops until these have left.
    for (const WithoutHome fate : {WithoutHome::Wait, WithoutHome::ChangePlaces, WithoutHome::AreLost}) {
        WithdrawFromRegions(first, second, fate);
        WithdrawFromRegions(second, first, fate);
    }
}

void TDiplomacy::WithdrawFromRegions(TFaction& guest, TFaction& owner, WithoutHome fate) {
    TRegionCmns& regions = *GameSim->Regions;
    for (TRegion* view : guest.Regions->Snapshot()) {
        if (view->GetCmn().LegitOwnerUID != owner.UID) continue;
        const TFaction* before = view->GetCmn().Owner;
        if (view->Control > 0) {
            TRegion& restored = owner.Regions->At(view->UID);
            restored.SetControl(restored.Control + view->Control);
            view->SetControl(0);
        }
        if (view->HasStructures()) regions.TransfertStruc(owner, view->UID, {.FromFaction = guest.UID});
        if (!view->Groups.empty()) SendHome(*view, owner, fate);
        regions.Update(view->UID);
        view->GetCmn().TellOfNewOwner(before);
    }
}

void TDiplomacy::RecallExpeditions(TFaction& faction) {
    for (TRegion* view : faction.Regions->Snapshot()) {
        if (!IsGuestIn(*view)) continue;
        SendHome(*view, *view->GetCmn().LegitOwner, WithoutHome::Wait);
        GameSim->Regions->Update(view->UID);
    }
}
