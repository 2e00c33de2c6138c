// Which commanders are put up for promotion, and what it means for a region when a group is posted there.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "world/views/URegion.h"

namespace {

/// A leader who would be much worse in his new rank keeps his old one, unless his group needs the command points.
bool DeservesPromotion(const TGroup& group, const TSubUnit& commander) {
    constexpr int BearableLoss = 3;
    if (group.GetCommandSurplus() < 0 && group.GetLeadersCommandSurplus() < 0) return true;
    const TModel& model = commander.GetModel();
    const TModel* promoted = Models.TryGet(model.TechUpg != NoUID ? model.TechUpg : model.TrainUpg);
    return !promoted || commander.GetLeaderRatingSum() <= promoted->GetLeaderRatingSum() + BearableLoss;
}

} // namespace

bool TAIEngine::PromoteLeaders(TFaction& faction) {
    constexpr TAIStep Step{"PromoteLeaders", "Entering PromoteLeaders (_PRL_)", "Ended PromoteLeaders"};
    return RunStep(Step, Pass, nullptr, [&] {
        for (TGroup* group : faction.Groups.Snapshot()) {
            const TSubUnit* commander = group->GetCommander();
            if (!commander || !commander->IsPromotable() || !DeservesPromotion(*group, *commander)) continue;
            // The order alone is not enough: the host promotes the leaders for whom it is asked.
            commander->GetUnit()->PromotionRequest = 1;
            group->SyncPromotionOrder();
        }
    });
}

void TAIEngine::AddGarrisonAgenda(TFaction& faction, TGroup& group, TRegion* region, int lock) {
    constexpr double GarrisonedDivisor = 150;
    TRegion& post = region ? *region : faction.Regions->At(group.StartSubSpace);
    AddAgenda(group, {.Kind = Goal::Garrison, .Region = post.UID, .Lock = lock});

    const int strength = group.GetStrength(), worth = post.AI.AISelfVal;
    post.AI.AISelfVal = Clamp(Trunc(worth * 100.0 / GarrisonedDivisor), worth - strength, worth + strength);
    if (group.IsLand() && lock >= LockLevel::Strong) post.AI.GarrisonValue += strength;
    post.AI.AINeed = std::max(0, post.AI.AINeed - strength);
}
