// The moods that a contentment allows, and their effect on recovery.
#include "world/regions/UPopularMood.h"

#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"
#include "world/URegionTypes.h"

#include <numeric>

bool IsSocietyAlive(int period) {
    return rulSocialMode >= RuleMode::Advanced && period != 0 && !GameSim->IsTutorial;
}

std::optional<int> CountTurnsToNewMoods(int turn) {
    if (!IsSocietyAlive(stcPopDynamicFreq)) return std::nullopt;
    int count = 0;
    while (TurnInYear(turn + count) % stcPopDynamicFreq != 0) ++count;
    return count;
}

std::span<const int> GetMoodChances(int contentment) {
    constexpr int contentmentPerRow = 5;
    const int lastRow = static_cast<int>(PopBehaviorMatrix.size()) - 1;
    return PopBehaviorMatrix[Clamp(contentment / contentmentPerRow, 0, lastRow)];
}

bool MayProtest(int contentment) {
    constexpr int leastPercent = 10;
    const std::span<const int> worse =
        GetMoodChances(contentment).subspan(Behaviour::Demonstration - Behaviour::Enthusiast);
    return std::accumulate(worse.begin(), worse.end(), 0) >= leastPercent;
}

int GetRecoveryPercent(int behaviour) {
    if (rulSocialMode < RuleMode::Advanced) return 100;
    if (behaviour == Behaviour::Enthusiast) return PopBhv_ProdEnthusiast;
    return behaviour == Behaviour::Content ? PopBhv_ProdContent : 100;
}
