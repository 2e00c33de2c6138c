// The scenarios.
#include "windows/menus/UGUINewScen.h"

#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"

#include <algorithm>

namespace {

constexpr int LongestShortGame = 11;

} // namespace

Lines TGUINewScen::FindGames() const {
    return FindFiles(JoinPath(ScensFolder, Concat("*.", ScenarioExt)));
}

void TGUINewScen::SortGames(std::vector<TChoice>& games) const {
    std::ranges::stable_sort(games, {}, [](const TChoice& game) { return game.Infos.Difficulty; });
}

/// After a lesson that was learned comes the next one. Any other game is begun again.
const TGUINewScen::TChoice* TGUINewScen::FindNextGame() const {
    const TFaction* player = GameSim->GameLoaded && GameSim->IsGameOverTurn() ? GameSim->PlayerFaction : nullptr;
    const auto isPlayed = [](const TChoice& choice) {
        return SameText(FileNameNoExt(choice.Path), GameSim->ScenarioName);
    };
    const auto played = player ? std::ranges::find_if(Choices, isPlayed) : Choices.end();
    if (played == Choices.end()) return nullptr;
    const bool isLearned = GameSim->IsTutorial && HasWon(player->Victory.State);
    return &*(isLearned && played + 1 != Choices.end() ? played + 1 : played);
}

std::string TGUINewScen::NameNextGame() {
    ListGames();
    const TChoice* next = FindNextGame();
    return next ? next->Infos.DisplayName : "";
}

bool TGUINewScen::IsListed(const std::string& /*path*/, LineSpan lines) const {
    return TGameSim::IsValidGameLines(lines);
}

std::string TGUINewScen::GetCardTitle(const TChoice& choice) const {
    return choice.Infos.DisplayName;
}

std::string TGUINewScen::GetCardHint(const TChoice& choice, int number) const {
    constexpr int tutorialColor = 4, shortColor = 5, longColor = 6;
    const int color = choice.Infos.Tutorial                    ? tutorialColor
                      : choice.Infos.Length > LongestShortGame ? longColor
                                                               : shortColor;
    const std::string title = Concat(ColorTagText(Root->GetStorageValue(color)), number, "/", CountOf(Choices), " ",
                                     choice.Infos.DisplayName, DefaultColorTag());
    if (choice.Infos.Difficulty == 0) return title;
    return Concat(title, "\xA7", GetLocalString("$strGUINS_Complexity"), " ", choice.Infos.Difficulty, "/5");
}

std::string TGUINewScen::GetDuration(const TChoice& choice) const {
    return TellPeriod(choice.Infos);
}

std::string TGUINewScen::GetAdvice() const {
    const auto tutorial = std::ranges::find_if(Choices, [](const TChoice& choice) { return choice.Infos.Tutorial; });
    if (tutorial == Choices.end()) return {};
    return FormatLocal(GetLocalString("$strGUINS_Newcomers"), {tutorial->Infos.DisplayName});
}

void TGUINewScen::Start() {
    if (PlayGame(GetChosen()->Path, Side ? Side->FactionTag : "")) return GameStates.Show(stGUINewScen, false);
    TellWhyNotOpened(GetChosen()->Infos.DisplayName);
}
