// A faction's view of a region: its plain values, its groups, structures and neighbours; and the list of views.
#include "world/views/URegion.h"

#include "factions/UFaction.h"
#include "factions/colonies/UColonialModule.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/UColonialGain.h"

#include <utility>

namespace {

/// The least colonial points that a status needs; nothing for a status without such a rule.
std::optional<int> MinimumCP(int status, bool inCapital) {
    switch (status) {
    case ColonyStatus::Protectorate: return inCapital ? colMinCPCapitalProtec : colMinCPOtherProtec;
    case ColonyStatus::Colony: return inCapital ? colMinCPCapitalColo : colMinCPOtherColo;
    case ColonyStatus::Dominion: return inCapital ? colMinCPCapitalDomi : colMinCPOtherDomi;
    default: return std::nullopt;
    }
}

/// The groups may be gone already: only their addresses are looked at.
void WithdrawFromRecord(TRegion& view) {
    view.Structures.Clear();
    if (TRegionCmn* record = TRegionCmns::FindInPlay(view.UID))
        for (const TGroup* group : view.Groups) std::erase(record->Groups, group);
}

/// Works that are used up leave their picture behind, and one is enough for two of a kind.
void RemovePicture(const TStructure& lost, TRegionCmn& record) {
    const TStrucDef& def = lost.GetDef();
    const std::string_view image = def.GetAttributeParam(TStrucDef::PictureOnMap, 1);
    if (image.empty() || !lost.IsBuilt() || def.IsUsedUpWhenBuilt()) return;
    const auto isAnother = [&](const TStructure& other) {
        return &other != &lost && other.DefUID == lost.DefUID && other.IsBuilt();
    };
    if (!record.Structures.FindFirst(isAnother)) record.RemoveDynGraphics(image);
}

} // namespace

TRegion::TRegion(int uid, TListRegions& list) : UID(uid), Structures(uid), Name(GetDef().Name), List(list) {}

TFaction& TRegion::GetFaction() const {
    return List.Faction;
}

TRegionDef& TRegion::GetDef() const {
    return Need(RegionDefs.Get(UID), "region definition");
}

TRegionCmn& TRegion::GetCmn() const {
    return GameSim->Regions->GetItem(UID);
}

bool TRegion::IsEmpty() const {
    return !HasStructures() && Groups.empty() && Control <= 0 && ColonialCP <= 0 && AirRecoMod <= 0 &&
           GetLoyalty() <= 0 && !GetFaction().HasTakenDecision(UID);
}

void TRegion::SetControl(int control) {
    const int before = std::exchange(Control, Clamp(control, 0, 100));
    ControlGained = std::max(0, ControlGained + Control - before);
}

void TRegion::SetLoyalty(int loyalty) {
    Loyalty = Clamp(loyalty, NoLoyalty, 100);
}

void TRegion::SetAirRecoMod(int level) {
    AirRecoMod = std::max(0, level);
}

void TRegion::SetColonialCP(int points) {
    if (points == ColonialCP) return;
    ColonialCP = Clamp(points, 0, FullColonialCP);
    if (ColonialCP == FullColonialCP && !GetFaction().Loading)
        ColonialStatus =
            GetFaction().GetNationalRegions().Contains(UID) ? ColonyStatus::National : ColonyStatus::Controlled;
    if (ColonialStatus > ColonyStatus::Influence) GameSim->Regions->Update(UID);
}

int GetCPAfterGain(int before, int points, int limit) {
    return before < std::min(limit, FullColonialCP) ? std::min(limit, before + points) : before;
}

void TRegion::GainColonialCP(int points, int cap) {
    if (const int after = GetCPAfterGain(ColonialCP, points, cap); after != ColonialCP) SetColonialCP(after);
}

void TRegion::SetColonialStatus(int status) {
    if (status == ColonialStatus) return;
    const bool wasWhollyHeld = ColonialStatus > ColonyStatus::Dominion;
    ColonialStatus = Clamp(status, ColonyStatus::Lowest, ColonyStatus::National);

    if (ColonialStatus > ColonyStatus::Dominion) ColonialCP = FullColonialCP;
    if (wasWhollyHeld) ColonialCP = MinimumCP(ColonialStatus, false).value_or(ColonialCP);
    if (const auto least = MinimumCP(ColonialStatus, true); least && GameSim->Colonies->IsAreaCapital(UID))
        ColonialCP = std::max(ColonialCP, *least);

    TFaction& faction = GetFaction();
    if (ColonialStatus == ColonyStatus::National && GameSim->Host->Hosting && !faction.Loading &&
        !faction.GetNationalRegions().Contains(UID))
        faction.Caches.NationalRgns.AddInt(UID);
    if (ColonialStatus >= ColonyStatus::Influence) GameSim->Regions->Update(UID);
}

void TRegion::GiveUpClaim() {
    const TFaction& faction = GetFaction();
    if (faction.IsHomeland(UID)) return;
    SetColonialCP(0);
    SetColonialStatus(ColonyStatus::None);
    faction.Caches.NationalRgns.RemoveInt(UID);
    GetCmn().Update(Refresh::Structures);
}

void TRegion::AttachGroup(TGroup& group, Complain complain) {
    if (!Contains(Groups, &group)) {
        Groups.push_back(&group);
        GameSim->Regions->Update(UID, Refresh::Groups);
    } else if (complain == Complain::Yes) {
        LogMsg({"TRegion.AttachGroup", "Group reference already found in region (UID/Name)", UID, Name,
                "Group (UID/Name)", group.UID, group.GetName()},
               Critical);
    }
}

void TRegion::DetachGroup(TGroup& group, Complain complain) {
    if (std::erase(Groups, &group) > 0) {
        GetCmn().Forget(group);
        GetCmn().Update(Refresh::Groups);
    } else if (complain == Complain::Yes) {
        LogMsg({"TRegion.DetachGroup", "Group reference not found in region (UID/Name)", UID, Name, "Group (UID/Name)",
                group.UID, group.GetName()},
               Critical);
    }
}

TGroup* TRegion::GetGroupByUID(int factionUID, int groupUID) const {
    return FindGroupOfFaction(Groups, factionUID, groupUID, "TRegion.GetGroupByUID", UID);
}

TStructure* TRegion::AddStructure(std::unique_ptr<TStructure> structure) {
    return Structures.AddStruc(std::move(structure), LogDuplicate::Yes);
}

void TRegion::RemoveStructure(TStructure& structure) {
    RemovePicture(structure, GetCmn());
    Retire(Structures.Extract(structure));
    GameSim->Regions->Update(UID);
}

bool TRegion::MoveStructureTo(TStructure& structure, int region) {
    TRegion* target = Structures.Contains(structure) ? List.Fetch(region) : nullptr;
    if (!target || (target != this && !target->Structures.Accepts(structure, LogDuplicate::Yes))) return false;
    std::unique_ptr<TStructure> moved = Structures.Extract(structure);
    GameSim->Regions->Update(UID);
    return target->AddStructure(std::move(moved));
}

const TStructureLabel& TRegion::GetMainStructureLabel(std::string_view font) const {
    TStructureLabel& label = Caches.Label;
    if (font == Caches.LabelFont && !label.Text.empty()) return label;
    Caches.LabelFont = font;
    label = {};
    for (const TStructure* structure : {FindCity(), FindFort(), FindDepot()})
        if (label.Text.empty() && structure && structure->Name != structure->GetDef().Name)
            label.Text = structure->Name;
    label.Width = TextWidthByFont(label.Text, font);
    return label;
}

const std::string& TRegion::GetMainStructureName(OnlyCity city) const {
    const TStructure* structure = city == OnlyCity::Yes ? FindCity() : Structures.GetMainStructure();
    return structure ? structure->Name : Name;
}

void TRegion::BuildNeighbourList(CreateViews create) {
    Neighbours.clear();
    for (const TRegionLink& link : GetDef().Links)
        if (TRegion* view = List.Fetch(link.UID, create)) Neighbours.push_back(view);
}

void TRegion::SortListLinks(int moveType) {
    auto dayCost = [&](const TRegion* view) {
        const TTerrainDef* terrain = view->GetDef().GetTerrainDef();
        return terrain ? terrain->GetDayCost(WeatherKind::Fair, moveType) : Impassable;
    };
    std::stable_sort(Neighbours.begin(), Neighbours.end(),
                     [&](const TRegion* a, const TRegion* b) { return dayCost(a) < dayCost(b); });
    if (std::erase_if(Neighbours, [&](const TRegion* view) { return dayCost(view) > Impassable; }) > 0)
        LogMsg({"TRegion.SortListLinks", "Erroneous logic, no region found"}, Critical);
}

TRegion* TListRegions::Fetch(int region, CreateViews create) const {
    if (TRegion* view = Find(region)) return view;
    if (create == CreateViews::No || !RegionDefs.IsRegion(region)) return nullptr;
    return Insert(std::make_unique<TRegion>(region, const_cast<TListRegions&>(*this)));
}

TRegion& TListRegions::At(int region) const {
    return Need(Fetch(region), "region");
}

TRegion* TListRegions::Insert(std::unique_ptr<TRegion> view) const {
    const int uid = view->UID;
    if (!IsIndexOf(uid, ByUID)) ByUID.resize(RegionDefs.Count());
    const auto place = std::partition_point(begin(), end(), [&](const TRegion* other) { return other->UID < uid; });
    return ByUID.at(uid) = Views.Insert(static_cast<int>(place - begin()), std::move(view));
}

TRegion* TListRegions::Add(std::unique_ptr<TRegion> view) {
    if (!view) return nullptr;
    if (TRegion* earlier = Find(view->UID)) Remove(*earlier);
    return Insert(std::move(view));
}

void TListRegions::Remove(TRegion& view) {
    if (Find(view.UID) != &view) return;
    WithdrawFromRecord(view);
    ByUID[view.UID] = nullptr;
    for (TRegion* other : Views) std::erase(other->Neighbours, &view);
    Retire(Views.Extract(&view));
}

void TListRegions::Clear() {
    for (TRegion* view : Views) WithdrawFromRecord(*view);
    ByUID.clear();
    Views.Clear();
}

void TListRegions::AddNeighbourViews() {
    std::vector<TRegion*> held = Snapshot();
    std::erase_if(held, [](const TRegion* view) { return view->IsEmpty(); });
    for (const TRegion* view : held)
        for (const TRegionLink& link : view->GetDef().Links) Fetch(link.UID);
}

bool TListRegions::HasStructureNamed(std::string_view name) const {
    return std::any_of(begin(), end(), [&](const TRegion* view) {
        return view->Structures.FindFirst([&](const TStructure& structure) { return structure.Name == name; });
    });
}
