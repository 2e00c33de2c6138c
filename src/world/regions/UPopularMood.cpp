// The moods that a contentment allows, and their effect on recovery.
#include "world/regions/UPopularMood.h"

#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"
#include "world/URegionTypes.h"

bool IsSocietyAlive(int period) {
    return rulSocialMode >= RuleMode::Advanced && period != 0 && !GameSim->IsTutorial;
}

std::span<const int> GetMoodChances(int contentment) {
    constexpr int contentmentPerRow = 5;
    const int lastRow = static_cast<int>(PopBehaviorMatrix.size()) - 1;
    return PopBehaviorMatrix[Clamp(contentment / contentmentPerRow, 0, lastRow)];
}

bool MayProtest(int contentment) {
    const std::span<const int> worse =
        GetMoodChances(contentment).subspan(Behaviour::Demonstration - Behaviour::Enthusiast);
    return std::ranges::any_of(worse, [](int chance) { return chance > 0; });
}

int GetRecoveryPercent(int behaviour) {
    if (rulSocialMode < RuleMode::Advanced) return 100;
    if (behaviour == Behaviour::Enthusiast) return PopBhv_ProdEnthusiast;
    return behaviour == Behaviour::Content ? PopBhv_ProdContent : 100;
}
