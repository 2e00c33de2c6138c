// Sorting the player's messages.
#include "commands/messages/UMessageCategories.h"

#include "commands/UScreen.h"
#include "factions/messages/UJoinedNews.h"
#include "factions/messages/UNews.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileParser.h"

namespace {

constexpr int LastNamedCategory = 7;
int ListedCategory = AllMessages;

/// Our starving forces belong to the war, and so do the towns that the nation holds dear.
bool BelongsToWar(const TGameEvent& message) {
    const int type = message.SubType;
    if (const TNewsKind* kind = FindNewsKind(message); kind && WeighsLikeWar(message, *kind)) return true;
    return type == MessageType::OutOfSupply || type == MessageType::DeadNoSupply ||
           (type >= MessageType::LandOutOfSupplyLoss && type <= MessageType::LightOutOfSupplyLoss) ||
           (type == MessageType::StrucLost && message.DisplayKind == MessageDisplay::PopUp) ||
           (type >= MessageType::MoraleGainObjMin && type <= MessageType::MoraleLossObjHigh);
}

bool IsPolitics(const TGameEvent& message) {
    return message.SubType == MessageType::GenericPolitics && message.Importance == 0;
}

/// What has a window of its own comes first, then events, the war, the regions that it wins or loses, and what other
/// nations do; prices and taxes come later. The tables of each turn are at the end.
int GetPlaceInNews(int index) {
    constexpr int placeOfCategory[MessageCategories] = {0, 1, 3, 4, 2, 6}, placeOfWar = 1, placeOfPolitics = 2;
    constexpr int lines = 10, tables = 20;
    const TGameEvent& message = *FindPlayersMessage(index);
    if (IsTableOfTurn(message)) return tables;
    const int place = BelongsToWar(message) ? placeOfWar
                      : IsPolitics(message) ? placeOfPolitics
                                            : placeOfCategory[GetCategory(message)];
    return message.DisplayKind == MessageDisplay::PopUp ? place : lines + place;
}

bool IsNamed(int category) {
    return category >= 0 && category <= LastNamedCategory;
}

} // namespace

int GetCategory(const TGameEvent& message) {
    constexpr int events = 0, reports = MessageCategories - 1;
    if (IsTableOfTurn(message)) return reports;
    return IsPolitics(message) ? events : std::clamp(message.GetImportance(), events, reports);
}

bool IsTableOfTurn(const TGameEvent& message) {
    return message.SubType == MessageType::ArmyHierarchySummary || message.SubType == MessageType::FMSummary;
}

std::string GetCategoryHint(int category) {
    return GetLocalString(IsNamed(category) ? Concat("strMsgFilter", category, "Hint") : "strMsgNoFilterHint");
}

std::string GetCategoryTitle(int category) {
    return GetLocalString(IsNamed(category) ? Concat("strGUIMsgCat", category) : "strGUIMsgCatAll");
}

std::array<int, MessageCategories> CountMessages() {
    std::array<int, MessageCategories> counts{};
    if (GameSim->PlayerFaction)
        for (const TGameEvent* message : *GameSim->PlayerFaction->Events) ++counts[GetCategory(*message)];
    return counts;
}

void CentreOnMessage(const TGameEvent& message) {
    if (RegionDefs.IsRegion(message.RegionUID)) Display().CentreMap(message.GetRegionX(), message.GetRegionY());
}

TGameEvent* FindPlayersMessage(int index) {
    const TFaction* player = GameSim->PlayerFaction;
    return player && index >= 0 && index < player->Events->Count() ? player->Events->Get(index) : nullptr;
}

TGameEvent* FindListedMessage(int row) {
    const std::vector<int>& shown = Screen.Messages.ShownMessages;
    return IsIndexOf(row, shown) ? FindPlayersMessage(shown[row]) : nullptr;
}

std::vector<int> ListMessages(int filter) {
    std::vector<int> list;
    for (int index = 0; const TGameEvent* message = FindPlayersMessage(index); ++index) {
        if (filter != AllMessages && GetCategory(*message) != filter) continue;
        if (message->SubType == MessageType::GroupArrivedOld && !FullDebug) continue;
        list.push_back(index);
    }
    if (filter == AllMessages) std::ranges::stable_sort(list, {}, GetPlaceInNews);
    return list;
}

std::string TellMore(const TGameEvent& message) {
    constexpr std::size_t kept = 4, replaced = 3, leastLength = 6;
    if (const std::string forces = ListCountedForces(message); !forces.empty()) return forces;
    if (message.SubType != MessageType::Script || message.Title.size() < kept + replaced) return "";
    const std::string text = TFileParser::GetAlias(
        Concat(message.Title.substr(0, kept), "Desc", std::string_view(message.Title).substr(kept + replaced)),
        EmptyWhenAbsent::Yes);
    return text.size() > leastLength ? text : "";
}

int GetListedCategory() {
    return ListedCategory;
}

void ToggleListedCategory(int category) {
    ListedCategory = ListedCategory == category ? AllMessages : category;
}
