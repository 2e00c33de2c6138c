// Filling the page of the scenario's story.
#include "windows/ledger/UGUIBackground.h"

#include "presentation/parts/UEventPicture.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "rules/UFactionDef.h"

namespace {

/// Shorter ones are place holders of old scenarios.
std::string GetStory(const std::string& key) {
    constexpr std::size_t shortest = 11;
    const std::string text = GetLocalString(key);
    return text.size() >= shortest ? text : " ";
}

/// What the form keeps: whether a picture may stand in for the second part.
constexpr int FillerValue = 1;
constexpr std::size_t LongestMissingKey = 5;

} // namespace

void TGUIBackground::Fill() {
    const TGameSim::ScenarioTexts& scenario = GameSim->Scenario;
    SetText("lbTitle", GetLocalString("$strGUIBKG_MainTitle"));
    SetText("lbScenName", GetLocalString(scenario.DisplayName));
    SetText("lbBackgroundLeft", GetStory(scenario.Background1));
    SetText("lbBackgroundRight", GetStory(scenario.Background2));
    const bool hasFiller = GetField(Root->GetStorageValue(FillerValue), 1) == "1";
    constexpr int openingsPerPicture = 250;
    SetImage("imgFiller", hasFiller && scenario.Background2.size() <= LongestMissingKey
                              ? GetEventPicture(openingsPerPicture)
                              : "blank");
    StackParts();
    NameNations();
}

/// Whose colours the map has, unless the story needs the room.
void TGUIBackground::NameNations() const {
    const std::vector<const TFaction*> nations = ListRanked();
    const auto* first = Find("imgNation0", Missing::Ignore);
    auto* second = Find<TZekLabel>("lbBackgroundRight");
    if (!first || !second) return;
    const bool hasRoom = second->Top + second->GetTextHeight() <= first->Top;
    ForEach<TZekLabel>("lbNation", [&](TZekLabel& name, int place) {
        const bool isShown = hasRoom && IsIndexOf(place, nations);
        const std::string flag = Concat("imgNation", place);
        name.Show(isShown);
        SetVisible(flag, isShown);
        if (!isShown) return;
        SetImage(flag, nations[place]->GetDef().MiniFlagImage());
        name.SetCaption(nations[place]->GetDef().ShortName);
    });
}

/// The second part, or its picture, follows the first, unless the form has a column for each.
void TGUIBackground::StackParts() {
    constexpr int gap = 16;
    auto *first = Find<TZekLabel>("lbBackgroundLeft"), *second = Find<TZekLabel>("lbBackgroundRight");
    if (!first || !second) return;
    if (FormFont.empty()) FormFont = first->FontID;
    const auto write = [&](std::string_view font) {
        for (TZekLabel* part : {first, second}) part->FontID = font;
    };
    if (first->Left == second->Left) {
        write(FormFont); // the story of another scenario may have been longer
        if (first->GetTextHeight() + gap + second->GetTextHeight() > first->Height) write(Font::Large);
    }
    for (const char* name : {"lbBackgroundRight", "imgFiller"})
        if (auto* part = Find(name); part && part->Left == first->Left)
            part->Top = first->Top + first->GetTextHeight() + gap;
}
