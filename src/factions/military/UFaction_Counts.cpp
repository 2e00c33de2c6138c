// Counts and chores that go over all the forces of a faction.
#include "factions/UFaction.h"
#include "factions/messages/UNews.h"
#include "forces/groups/UGroup.h"

namespace {

template <class Test>
int CountElements(const TFaction& faction, Test test) {
    int count = 0;
    for (const TGroup* group : faction.Groups)
        for (const TSubUnit* element : group->Elements()) count += test(*element);
    return count;
}

int CountElementsOfKind(const TFaction& faction, int kind, SkipLeaderElements skip) {
    return CountElements(faction, [&](const TSubUnit& element) {
        return element.GetKind() == kind && (skip == SkipLeaderElements::No || !element.IsLeader());
    });
}

} // namespace

void TFaction::DisembarkMixedGroups(LogChannel channel) {
    for (TGroup* fleet : Groups.Snapshot()) {
        if (fleet->Killed || fleet->IsMoving() || !fleet->CanDisembark()) continue;
        if (const TGroup* troops = fleet->SplitLandFromNav(channel))
            Events->AddMessage(News::AshoreAgain, fleet->StartSubSpace,
                               {fleet->GetName(), fleet->GetStartRegionName(), troops->GetName()});
    }
}

void TFaction::SnapshotElementCohesion() {
    for (const TGroup* group : Groups)
        for (TUnit* unit : group->Units) unit->StoreTurnStartCohesion();
}

bool TFaction::HasMobileGroupOfKind(int kind) const {
    return AnyWhere(Groups, [&](const TGroup& group) { return group.IsInCycle({.Kind = kind, .SkipMoving = true}); });
}

int TFaction::CountLandElements(SkipLeaderElements skip) const {
    return CountElementsOfKind(*this, ForceKind::Land, skip);
}

int TFaction::CountNavalElements(SkipLeaderElements skip) const {
    return CountElementsOfKind(*this, ForceKind::Naval, skip);
}

int TFaction::CountElementsOfFamilies(const TFamilySet& families) const {
    const TCodeSet wanted(families);
    return CountElements(*this, [&](const TSubUnit& element) { return wanted.Has(element.GetFamily()); });
}

int TFaction::CountElementsMatching(std::string_view filter) const {
    return CountElements(*this, [&](const TSubUnit& element) { return element.MatchesFilter(filter); });
}
