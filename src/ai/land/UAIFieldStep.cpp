// The searches and small changes that the steps for the troops in the field share.
#include "ai/land/UAIFieldStep.h"

TFieldStep::TFieldStep(TAIEngine& engine, TFaction& faction, TArea& theater)
    : Engine(engine), Faction(faction), Theater(theater), Regions(*GameSim->Regions), Agents(faction.AI.Guide->Agents) {
}

void TFieldStep::Handling(const TGroup& group, const char* activity) {
    AtHand = &group;
    Activity = activity;
}

int TFieldStep::HealthOf(const TGroup& group, HitsAgainst reference) {
    const int hits = group.GetHitsPercent(reference);
    return rulCohesion ? std::min(hits, group.GetCohesionPercent()) : hits;
}

int TFieldStep::FitnessFor(TGroup& group, Operation type, TRegion& target) const {
    return Engine.GetGroupFitness(Faction, Theater, 0, group, type, target);
}

TGroup* TFieldStep::PickUntried(int centreUID, int depth, unsigned criteria, std::vector<int>& tried,
                                const TGroupTest& suits) const {
    const std::vector<int> excluded = tried;
    return Engine.PickGroup(
        Faction,
        {.Centre = centreUID, .Depth = depth, .MaxLock = LockLevel::Normal, .Criteria = criteria, .Excluded = excluded},
        [&](TGroup& group) {
            tried.push_back(group.UID);
            return !suits || suits(group);
        });
}

bool TFieldStep::MoveLineUnit(TGroup& from, TGroup& to) {
    TUnit* unit = from.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::Yes);
    return unit && to.AddUnit(*unit, UpdateLevel::Full);
}

bool TFieldStep::FacesEnemy(const TGroup& group) const {
    return Regions.DrawGroupInRegion(Faction.UID, group.StartSubSpace, ForceKind::Land) != nullptr;
}
