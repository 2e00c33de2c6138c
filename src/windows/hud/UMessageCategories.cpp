// Sorting the player's messages.
#include "windows/hud/UMessageCategories.h"

#include "foundation/display/UDisplay.h"

namespace {

constexpr int LastNamedCategory = 7;

bool IsNamed(int category) {
    return category >= 0 && category <= LastNamedCategory;
}

} // namespace

std::string GetCategoryHint(int category) {
    return GetLocalString(IsNamed(category) ? Concat("strMsgFilter", category, "Hint") : "strMsgNoFilterHint");
}

std::string GetCategoryTitle(int category) {
    return GetLocalString(IsNamed(category) ? Concat("strGUIMsgCat", category) : "strGUIMsgCatAll");
}

std::array<int, MessageCategories> CountMessages() {
    std::array<int, MessageCategories> counts{};
    if (GameSim->PlayerFaction)
        for (const TGameEvent* message : *GameSim->PlayerFaction->Events)
            ++counts[std::clamp(message->GetImportance(), 0, MessageCategories - 1)];
    return counts;
}

void CentreOnMessage(const TGameEvent& message) {
    if (RegionDefs.IsRegion(message.RegionUID)) Display().CentreMap(message.GetRegionX(), message.GetRegionY());
}

TGameEvent* FindPlayersMessage(int index) {
    const TFaction* player = GameSim->PlayerFaction;
    return player && index >= 0 && index < player->Events->Count() ? player->Events->Get(index) : nullptr;
}
