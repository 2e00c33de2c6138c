// A region's record: its refresh from the factions' views, its owner and borders, and its plain values.
#include "world/regions/URegionRecord.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UNews.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int DevelopmentOfCivLevel[] = {10, 35, 60, 80};
constexpr int DevelopmentPerCivLevel = 25;

/// These factions have a view of every region; the others only of those that they have to do with.
bool ViewsAllRegions(const TFaction& faction) {
    return &faction == GameSim->PlayerFaction || (faction.GetKind() == FactionKind::Major && faction.IsActive());
}

TRegionBorder LandBorder(TFaction* own, TFaction* other) {
    if (!own && !other) return {};
    return {own == other ? BorderKind::SameOwner : BorderKind::OtherOwner, own ? own : other};
}

/// As if it stood there already.
void PutNewSite(TStructure& site, TStructures& place, const TStrucDef& structure, TFaction& builder) {
    site.DefUID = structure.UID;
    site.Level = 1;
    site.Owner = &place;
    site.FactionUID = builder.UID;
    site.Faction = &builder;
}

} // namespace

int TRegionInfos::GetLandDetect() const {
    if (LandDetect == NotComputed)
        LandDetect = Faction->Regions->At(RegionUID).GetDetectValue(ForceKind::Land, TRegion::WithIntel::Yes);
    return LandDetect;
}

int TRegionInfos::GetNavalDetect() const {
    if (NavalDetect == NotComputed)
        NavalDetect = Faction->Regions->At(RegionUID).GetDetectValue(ForceKind::Naval, TRegion::WithIntel::Yes);
    return NavalDetect;
}

int TRegionInfos::GetSupplyUsers() const {
    if (SupplyUsers == NotComputed) SupplyUsers = Common->CountSupplyUsers(Faction->UID);
    return SupplyUsers;
}

TRegionCmn::TRegionCmn(int uid, TRegionCmns& commons) : UID(uid), Name(GetDef().Name), Commons(commons) {
    SetCivLevel(civDefaultLevel);
}

TRegionDef& TRegionCmn::GetDef() const {
    return Need(RegionDefs.Get(UID), "region definition");
}

void TRegionCmn::GatherViews() {
    Groups.clear();
    Structures.Items.clear();
    Infos.clear();
    for (TFaction* faction : *GameSim->Factions) {
        const TRegion* view = faction->Regions->Find(UID);
        if (!view && ViewsAllRegions(*faction)) view = faction->Regions->Fetch(UID);
        if (!view) continue;
        Groups.insert(Groups.end(), view->Groups.begin(), view->Groups.end());
        Structures.Items.insert(Structures.Items.end(), view->Structures.begin(), view->Structures.end());

        TRegionInfos& infos = Infos.emplace_back();
        infos.Common = this;
        infos.Faction = faction;
        infos.RegionUID = UID;
        infos.Control = view->Control;
        infos.Loyalty = view->GetLoyalty();
        infos.ColonialCP = view->ColonialCP;
        infos.ColonialStatus = view->ColonialStatus;
        infos.HasDecision = faction->HasTakenDecision(UID);
    }
}

void TRegionCmn::Rebuild() {
    GatherViews();
    for (const TRegionInfos& infos : Infos) infos.Faction->Regions->At(UID).UpdateContested();
    CalcOwner();
}

void TRegionCmn::Update(int flags) {
    if (Commons.Frozen) return;
    Guarded({"TRegionCmn.Update", Critical}, [&] {
        if (flags & (Refresh::Groups | Refresh::Structures)) Rebuild();
        BuildDynGraphics();
    });
}

void TRegionCmn::CalcOwner() {
    Owner = Commons.GetStructureOwner(UID);
    if (!Owner) Owner = Commons.GetDominantHostileFaction(UID);
}

void TRegionCmn::TellOfNewOwner(const TFaction* before) const {
    if (!before || !Owner || before == Owner) return;
    Owner->Events->AddMessage(News::RegionPassesToUs, UID, {Name, before->GetName()});
    before->Events->AddMessage(News::RegionPassesFromUs, UID, {Name, Owner->GetName()});
}

bool TRegionCmn::CalcBorders(ForceRebuild force) {
    if (Commons.Frozen || (force == ForceRebuild::No && !Borders.empty())) return true;
    Borders.clear();
    Guarded({"TRegionCmn.CalcBorders", Critical}, [&] {
        const std::vector<int>& ring = GetDef().AdjacencyList;
        auto isWater = [](int region) { return region != NoUID && RegionDefs.IsWaterRegion(region); };
        for (std::size_t index = 0; index < ring.size(); ++index) {
            const int neighbour = ring[index], next = ring[(index + 1) % ring.size()];
            if (neighbour == NoUID)
                Borders.push_back({});
            else if (isWater(UID) || isWater(neighbour) || isWater(next))
                Borders.push_back({BorderKind::Coast});
            else
                Borders.push_back(LandBorder(Owner, Commons.GetOwner(neighbour)));
        }
    });
    return false;
}

void TRegionCmn::Forget(const TGroup& group) {
    std::erase(Groups, &group);
}

void TRegionCmn::Forget(const TStructure& structure) {
    std::erase(Structures.Items, &structure);
}

TGroup* TRegionCmn::GetGroupByUID(int factionUID, int groupUID) const {
    return FindGroupOfFaction(Groups, factionUID, groupUID, "TRegionCmn.GetGroupByUID", UID);
}

TGroup* FindGroupOfFaction(const TListGroups& groups, int factionUID, int groupUID, const char* asker, int region) {
    for (TGroup* group : groups) {
        if (group->UID != groupUID) continue;
        if (group->FactionUID == factionUID) return group;
        LogMsg({asker, "Wrong faction reference in region (UID):", region, "Faction (UID):", factionUID,
                "Group (UID/Name):", groupUID, group->GetName()},
               Critical);
        break;
    }
    return nullptr;
}

bool TRegionCmn::HasNoMajorStructure() const {
    return !Structures.FindFirst([](const TStructure& structure) {
        return (structure.IsExclusive() && !structure.IsHarbor()) || structure.IsSubKind(StrucSubKind::Farm) ||
               structure.IsSubKind(StrucSubKind::Mine);
    });
}

int TRegionCmn::CountSupplyUsers(int factionUID) const {
    int users = 0;
    for (const TGroup* group : Groups)
        if (group->FactionUID == factionUID) users += group->CountSupplyUsingUnits();
    return users;
}

TDoubleList TRegionCmn::ForecastOutput(const TStrucDef& structure, TFaction& builder) {
    TStructures place(UID);
    TStructure site;
    PutNewSite(site, place, structure, builder);
    // It will compete with the others for the hands.
    std::vector<TStructure*> all = Structures.Items;
    all.push_back(&site);
    const ScopedValue counted(Structures.Items, std::move(all));
    return site.BuildOutputList(GetAmountsInForce());
}

TDoubleList TRegionCmn::ForecastInput(const TStrucDef& structure, TFaction& builder) const {
    TStructures place(UID);
    TStructure site;
    PutNewSite(site, place, structure, builder);
    return site.BuildInputList(GetAmountsInForce());
}

TStaffing TRegionCmn::GetStructureOutputs() const {
    TStaffing total;
    for (const TStructure* structure : Structures) {
        const TStaffing staff = structure->CalcStaffing();
        for (const auto field :
             {&TStaffing::Peasants, &TStaffing::Workers, &TStaffing::Middle, &TStaffing::WorkersAsPeasants,
              &TStaffing::ServilesAsPeasants, &TStaffing::PeasantsAsWorkers, &TStaffing::ServilesAsWorkers})
            total.*field += staff.*field;
    }
    return total;
}

int TRegionCmn::GetStock(int type) const {
    switch (type) {
    case SupplyType::General: return SupplyStock;
    case SupplyType::Ammo: return AmmoStock;
    case SupplyType::Power: return PowerStock;
    default: return 0;
    }
}

void TRegionCmn::SetStock(int type, int amount) {
    if (type == SupplyType::General) SetSupplyStock(amount);
    if (type == SupplyType::Ammo) SetAmmoStock(amount);
    if (type == SupplyType::Power) SetPowerStock(amount);
}

int TRegionCmn::GetLoyalty() const {
    return Clamp(Loyalty, NoLoyalty, 100);
}

void TRegionCmn::SetLoyalty(int loyalty) {
    Loyalty = Clamp(loyalty, NoLoyalty, 100);
}

void TRegionCmn::SetCivLevel(int level) {
    CivLevel = Clamp(level, 0, CountOf(DevelopmentOfCivLevel) - 1);
    Development = DevelopmentOfCivLevel[CivLevel];
}

void TRegionCmn::SetDevelopment(int development) {
    if (development == Development) return;
    Development = Clamp(development, 0, 100);
    CivLevel = development / DevelopmentPerCivLevel;
}

int TRegionCmn::GetDevelopmentTier() const {
    if (Development >= devLvlCivilized) return 3;
    if (Development >= devLvlDeveloped) return 2;
    return Development >= devLvlCleared ? 1 : 0;
}

int TRegionCmn::GetDevMoveSpeed() const {
    if (!rulRgnDevMoveSpeed) return 100;
    const int speeds[] = {devLvlSpeedWild, devLvlSpeedCleared, devLvlSpeedDeveloped, devLvlSpeedCivilized};
    return std::max(1, speeds[GetDevelopmentTier()]);
}
