// The land is cleared and opened up, its hidden resources are found, and maps become known.
#include "host/civil/UPeoplePhase.h"
#include "rules/UMerchandise.h"

namespace {

// --- Development

int GetTargetDevelopment(const TRegionCmn& region) {
    const TRegionCmns& regions = *GameSim->Regions;
    int target = 0;
    if (region.Owner) {
        target = PercentOf(region.GetPopTotal(), devLvlPointsPerPopH) +
                 regions.GetCityLevel(region.UID) * devLvlPointsPerCity +
                 regions.GetHarborLevel(region.UID) * devLvlPointsPerHarbor +
                 (region.IsPillaged() ? devLvlPillageModifier : 0);
        if (const int style = region.Owner->GetFacStyle(); style <= 2) {
            if (!regions.IsColonialRegion(region.UID))
                target = std::max(target, style == 1 ? devLvlMinStyleVar1 : devLvlMinStyleVar2);
            target = std::min(target, style == 1 ? devLvlMaxStyleVar1 : devLvlMaxStyleVar2);
        }
    }
    return region.TransportLvl >= Transport::Rail ? std::max(target, devLvlRailroadsMin) : target;
}

/// Gives the name of the merchandise.
std::string_view Discover(const TRegionCmn& region, int resource) {
    const TMerchandise& def = Need(Merchandises.TryGet(resource), "merchandise of a deposit");
    GameSim->Regions->DiscoverResource(region.UID, resource);
    return def.Name;
}

void StumbleOnResource(const TRegionCmn& region) {
    const TFaction* owner = region.Owner;
    if (!owner || !GameSim->Regions->HasUndiscoveredResources(region.UID)) return;
    if (Dice(10000) > region.Development * (owner->IsComputerPlayer() ? 2 : 1)) return;
    const std::string_view found = Discover(region, GameSim->Regions->GetRandomUndiscoveredResource(region.UID));
    owner->Events->AddMessage(News::ResourceStumbledOn, region.UID, {owner->GetNameField4(), found, region.Name});
}

void Develop(TRegionCmn& region) {
    const int target = GetTargetDevelopment(region);
    if (target < region.Development && region.IsPillaged())
        region.SetDevelopment(region.Development - devLvlVariationPerCheck);
    else if (target > region.Development)
        region.SetDevelopment(region.Development + devLvlVariationPerCheck);

    const int earned = region.Development >= devLvlForRoads    ? Transport::Road
                       : region.Development >= devLvlForTracks ? Transport::Track
                                                               : Transport::None;
    region.TransportLvl = std::max(region.TransportLvl, earned);
    StumbleOnResource(region);
}

// --- Prospecting

struct TProspectorKind {
    bool Colonial;
    int DisplayTab; ///< of the merchandises that it finds: 1 organic, 2 not
    std::string_view Attribute;
    const TNewsKind& News;
};

constexpr TProspectorKind ProspectorKinds[] = {
    {true, 1, "*ProspectorColOrga*", News::CropFoundInColony},
    {true, 2, "*ProspectorColNorg*", News::OreFoundInColony},
    {false, 1, "*ProspectorNatOrga*", News::CropFoundAtHome},
    {false, 2, "*ProspectorNatNorg*", News::OreFoundAtHome},
};

bool SearchByOwner(const TRegionCmn& region, const TFaction& owner, const TDoubleList& hidden) {
    TRandomBag resources;
    for (const auto& [resource, sites] : hidden)
        if (const double percent = owner.GetResDiscoveryPerc(resource); percent > 0)
            resources.Add(resource, RandomRound(percent * sites * region.Development / 100));
    if (resources.IsEmpty()) return false;
    const int resource = resources.Draw();
    if (!RollChance(owner.GetResDiscoveryPerc(resource))) return false;
    TGameEvents::AddMessageToAll(News::ResourceFound, region.UID, {Discover(region, resource), region.Name});
    return true;
}

TSubUnit* DrawProspector(const TGroup& group, const TProspectorKind& kind) {
    const TUnit* unit = group.PickUnitWithAttribute(kind.Attribute, WeighByHits::No, WeighByMatches::No);
    return unit ? unit->GetRandomElementWithAttribute(kind.Attribute, WeighByHits::No, WeighByMatches::No) : nullptr;
}

bool Prospect(const TRegionCmn& region, const TGroup& group, const TProspectorKind& kind, int resource) {
    const TSubUnit* expert = DrawProspector(group, kind);
    const int chance = !expert ? 0
                               : group.CountElementsWithAttribute(kind.Attribute) +
                                     Round(double(expert->Experience) / std::max(1, resProspectorXPForPerc));
    if (!RollChance(chance)) return false;
    TSubUnit& finder = Need(DrawProspector(group, kind), "prospector");
    finder.AddExperience(resProspectorGain);
    TGameEvents::AddMessageToAll(kind.News, region.UID, {Discover(region, resource), region.Name, finder.GetName()});
    return true;
}

bool SearchByGroup(const TRegionCmn& region, const TGroup& group, const TDoubleList& hidden) {
    const TFaction& faction = FactionOf(group);
    const TFaction* owner = region.Owner;
    const bool ownedByState =
        owner && (owner->GetKind() == FactionKind::Major || owner->GetKind() == FactionKind::Minor);
    const bool colonial = (ownedByState ? *owner : faction).Regions->At(region.UID).ColonialCP < FullColonialCP;
    if (ownedByState && colonial && !owner->IsAllyOf(faction)) return false;
    if (std::none_of(std::begin(ProspectorKinds), std::end(ProspectorKinds),
                     [&](const TProspectorKind& kind) { return group.CountElementsWithAttribute(kind.Attribute) > 0; }))
        return false;

    TRandomBag resources;
    for (const auto& [resource, sites] : hidden)
        resources.Add(resource, double(faction.GetResDiscoveryPerc(resource)) * sites);
    const TMerchandise* sought = Merchandises.TryGet(resources.Draw());
    for (const TProspectorKind& kind : ProspectorKinds)
        if (sought && kind.Colonial == colonial && kind.DisplayTab == sought->DisplayTab)
            return Prospect(region, group, kind, sought->UID);
    return false;
}

void SearchForResources(const TRegionCmn& region) {
    const TDoubleList hidden = GameSim->Regions->GetUndiscoveredResources(region.UID);
    if (hidden.IsEmpty() || (region.Owner && SearchByOwner(region, *region.Owner, hidden))) return;
    for (const TGroup* group : TListGroups(region.Groups))
        if (SearchByGroup(region, *group, hidden)) return;
}

// --- Exploration

/// For good: the new turn is read from its file.
void TakeOverMaps(TFaction& faction, const TFaction& explorer) {
    faction.MergeKnownRegions(explorer);
    std::string known;
    for (const TRegionDef* region : RegionDefs) known += faction.IsRegionKnown(region->UID) ? '1' : '0';
    faction.Slots[Slot::KnownRegions] = known;
}

} // namespace

void ShareExploration() {
    const TFactions& factions = *GameSim->Factions;
    const int turn = GameSim->CurrentTurn;
    if (rulExploration != ExplorationMode::Shared || factions.Count() == 0) return;
    const TFaction* explorer = FirstWhere(factions, [&](TFaction* faction) {
        return faction->GetKind() == FactionKind::Major && faction->UID % NonZero(turn) <= 1;
    });
    if (!explorer) explorer = factions.Get(0);
    for (TFaction* faction : factions) {
        const int period = faction->IsTribal() ? 5 : faction->GetKind() == FactionKind::Unstable ? 3 : 1;
        if (faction != explorer && turn % period == 0) TakeOverMaps(*faction, *explorer);
    }
}

bool THost::CheckDevelopmentLevel() {
    if (rulSocialMode < RuleMode::Simple || !IsTurnOfPeriod(stcPopDynamicFreq)) return true;
    return Phase("CheckDevelopmentLevel", [] { ForEachLandRegion("Development check, Region ", Develop); });
}

bool THost::CheckResourcesDiscovery() {
    if (rulEconomyMode < RuleMode::Advanced) return true;
    return Phase("CheckResourcesDiscovery",
                 [] { ForEachLandRegion("Resources discovery check, Region ", SearchForResources); });
}
