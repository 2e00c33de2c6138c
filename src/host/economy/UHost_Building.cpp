// The day's work on structures: building, upgrading, and the loss of those that cannot be kept up.
#include "host/military/UMilitaryPhase.h"

namespace {

constexpr std::string_view LevelUp = "*LevelUp*", ConvertOther = "*ConvertOther*";

/// A name of its own stays.
void Redefine(TStructure& structure, const TStrucDef& def) {
    if (structure.Name == structure.GetDef().Name) structure.Name = def.Name;
    structure.DefUID = def.UID;
}

std::vector<TStructure*> NamedBy(const TStrucDef& def, std::string_view attribute, const TRegion& region) {
    return region.Structures.ListWithAttribute(def.GetAttributeParam(attribute, 1), OnlyBuilt::Yes);
}

TDynImage ImageOf(const TStrucDef& def) {
    const auto text = [&](int number) { return std::string(def.GetAttributeParam(TStrucDef::PictureOnMap, number)); };
    const auto value = [&](int number) { return def.GetAttributeIntParam(TStrucDef::PictureOnMap, number); };
    return {
        .Image = text(1), .AltImage = text(2), .Terrain = value(3), .X = value(4), .Y = value(5), .Tooltip = text(6)};
}

void ApplyWorks(const TStrucDef& def, TRegion& region) {
    if (def.HasAttribute(LevelUp))
        for (TStructure* other : NamedBy(def, LevelUp, region)) other->SetLevel(other->Level + 1);
    if (def.HasAttribute(ConvertOther))
        if (const TStrucDef* newDef = StrucDefs.FindByAttribute(def.GetAttributeParam(ConvertOther, 2)))
            for (TStructure* other : NamedBy(def, ConvertOther, region)) Redefine(*other, *newDef);
    if (const bool single = def.HasAttribute("*Railroad1*"); single || def.HasAttribute("*Railroad2*"))
        region.GetCmn().TransportLvl = single ? Transport::Rail : Transport::DoubleRail;
    if (def.HasAttribute(TStrucDef::PictureOnMap)) region.GetCmn().AddDynGraphic(ImageOf(def));
}

/// False when the order names a way that the definition does not have.
bool Upgrade(TStructure& structure, TRegion& region) {
    TFaction& faction = region.GetFaction();
    if (faction.CanUpgradeStrucDef(structure.DefUID)) {
        const TStrucDef* target = StrucDefs.TryGet(structure.GetUpgradeDefUID(structure.UpgradeOrder));
        if (!target) {
            THost::Log({"BuildStructures", "Erroneous value when upgrading", structure.UID, structure.Name}, Error);
            return false;
        }
        const TDoubleList costs = faction.GetUpgradeCost(structure.DefUID, structure.UpgradeOrder);
        const bool isPaid = faction.HasResourcesList(costs);
        if (isPaid) {
            Redefine(structure, *target);
            faction.PayResourcesList(costs);
        }
        faction.Events->AddMessage(isPaid ? News::WorksUpgraded : News::UpgradeUnpaid, region.UID,
                                   {region.Name, structure.Name});
    }
    structure.UpgradeOrder = UpgradePath::None;
    return true;
}

bool CannotBeKeptUp(const TStructure& structure, const TRegion& region) {
    if (rulEconomyMode < RuleMode::Advanced) return false;
    TFaction& faction = region.GetFaction();
    const BuildCode code = faction.CanBuildStructure(region.UID, structure, BuildCheck::Standing);
    if (code == BuildCode::Allowed) return false;
    faction.Events->AddMessage(
        structure.IsSubKind(StrucSubKind::Civic) ? News::CivicWorksGivenUp : News::WorksGivenUp, region.UID,
        {region.Name, structure.Name, TGameSim::GetStrucMaintainCondText(static_cast<int>(code))});
    return true;
}

bool RazedByOrder(const TStructure& structure, const TRegion& region) {
    if (!structure.IsToBeRazed()) return false;
    region.GetFaction().Events->AddMessage(News::WorksPulledDown, region.UID, {region.Name, structure.Name});
    return true;
}

class TDayOfWork {
public:
    explicit TDayOfWork(int day) : Day(day) {}

    void WorkIn(TRegion& region) {
        std::vector<TStructure*> lost;
        for (TStructure* structure : LastToFirst(region.Structures)) {
            bool goes = structure->DestroyMark;
            if (structure->IsNotStarted() || structure->IsUnderConstruction())
                goes |= Build(*structure, region);
            else if (structure->IsBuilt() && structure->UpgradeOrder > UpgradePath::None &&
                     !Upgrade(*structure, region))
                continue;
            if (goes || CannotBeKeptUp(*structure, region) || RazedByOrder(*structure, region))
                lost.push_back(structure);
        }
        for (TStructure* structure : lost) {
            structure->OnLost(nullptr);
            region.RemoveStructure(*structure);
        }
        if (!lost.empty()) GameSim->Regions->UnshelterIfNoCityScape(region.UID);
    }

    /// New structures may drive out those of others, so no faction may always be the first.
    void InaugurateFinished() {
        while (const TRegionCmn* region = RegionsWithNews.DrawOnce())
            for (TStructure* structure : LastToFirst(region->Structures))
                if (Contains(Finished, structure) && region->Structures.Contains(*structure)) structure->OnBuilt();
    }

private:
    /// True when it is finished and used up.
    bool Build(TStructure& structure, TRegion& region) {
        --structure.BuildDaysLeft;
        if (structure.IsActive()) structure.UpdateActiveState(Activate::No);
        if (!structure.IsBuilt()) return false;

        structure.UpdateActiveState(Activate::Yes);
        const TStrucDef& def = structure.GetDef();
        TFaction& faction = region.GetFaction();
        THost::Log({"Faction, Region", faction.GetName(), region.Name, "Structure complete", def.Name});
        faction.Events->MakeStrucFinishedEvent(def.Name, region.UID, Day);
        RegionsWithNews.Add(&region.GetCmn());
        Finished.push_back(&structure);
        ApplyWorks(def, region);
        return def.IsUsedUpWhenBuilt();
    }

    const int Day;
    TRandomPntBag<TRegionCmn> RegionsWithNews;
    std::vector<TStructure*> Finished;
};

} // namespace

bool THost::BuildStructures() {
    return Phase("BuildStructures", [&] {
        TDayOfWork work(Day);
        for (TFaction* faction : *GameSim->Factions) {
            if (Day == 1) faction->RecountStructures();
            for (TRegion* region : faction->Regions->Snapshot())
                if (region->HasStructures()) work.WorkIn(*region);
        }
        work.InaugurateFinished();
    });
}
