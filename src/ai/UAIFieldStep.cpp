// The searches and small changes that the steps for the troops in the field share.
#include "ai/UAIFieldStep.h"

TFieldStep::TFieldStep(TAIEngine& engine, TFaction& faction, TArea& theater)
    : Engine(engine), Faction(faction), Theater(theater), Regions(*GameSim->Regions), Agents(faction.AI.Guide->Agents) {}

void TFieldStep::Handling(const TGroup& group, const char* activity) {
    AtHand = &group;
    Activity = activity;
}

TListGroups TFieldStep::LandGroupsInCore(Walk walk) const {
    TListGroups groups;
    for (TGroup* group : Faction.Groups)
        if (group->IsLand() && Theater.IsCoreRegion(group->StartSubSpace)) groups.push_back(group);
    if (walk == Walk::LastToFirst) std::reverse(groups.begin(), groups.end());
    return groups;
}

int TFieldStep::HealthOf(const TGroup& group, HitsAgainst reference) {
    const int hits = group.GetHitsPercent(reference);
    return rulCohesion ? std::min(hits, group.GetCohesionPercent()) : hits;
}

int TFieldStep::FitnessFor(TGroup& group, Operation type, TRegion& target) const {
    return Engine.GetGroupFitness(Faction, Theater, 0, group, type, target);
}

TGroup* TFieldStep::PickUntried(int centreUID, int depth, unsigned criteria, std::vector<int>& tried) const {
    TGroup* group = Engine.PickGroup(
        Faction,
        {.Centre = centreUID, .Depth = depth, .MaxLock = LockLevel::Normal, .Criteria = criteria, .Excluded = tried});
    if (group) tried.push_back(group->UID);
    return group;
}

TGroup& TFieldStep::CreateBeside(const TGroup& source, int posture) const {
    return Need(Faction.CreateGroup(HomeOf(source), NewUID, posture, Shelter{source.InStructure == 1},
                                    source.Entrenchment, source.GetKind(), GenName),
                "new group");
}

TGroup& TFieldStep::Detach(TUnit& unit) const {
    const TGroup& source = Need(unit.GetParentGroup(), "group of a unit");
    TGroup& detachment = CreateBeside(source, source.Posture);
    detachment.AddUnit(unit, UpdateLevel::Full);
    detachment.UpdateName();
    return detachment;
}

bool TFieldStep::MoveLineUnit(TGroup& from, TGroup& to) {
    TUnit* unit = from.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::Yes);
    return unit && to.AddUnit(*unit, UpdateLevel::Full);
}

bool TFieldStep::FacesEnemy(const TGroup& group) const {
    return Regions.DrawGroupInRegion(Faction.UID, group.StartSubSpace, ForceKind::Land) != nullptr;
}

void TFieldStep::Assign(const TGroup& group, TRegion& region) {
    region.AI.GarrisonValue += group.GetStrength();
    region.AI.AINeed = std::max(0, region.AI.AINeed - group.GetStrength());
}
