// Filling the page of the scenario's story.
#include "windows/lists/UGUIBackground.h"

namespace {

/// Shorter ones are place holders of old scenarios.
std::string GetStory(const std::string& key) {
    constexpr std::size_t shortest = 11;
    const std::string text = GetLocalString(key);
    return text.size() >= shortest ? text : " ";
}

} // namespace

void TGUIBackground::Fill() {
    const TGameSim::ScenarioTexts& scenario = GameSim->Scenario;
    SetText("lbTitle", GetLocalString("$strGUIBKG_MainTitle"));
    SetText("lbScenName", GetLocalString(scenario.DisplayName));
    SetText("lbBackgroundLeft", GetStory(scenario.Background1));
    SetText("lbBackgroundRight", GetStory(scenario.Background2));
}
