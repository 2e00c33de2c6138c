// Games of the sample for the fuzzers: played into their wars, stored, loaded and hosted.
#pragma once

#include "foundation/UGuard.h"
#include "game/UGameSim.h"

#include <filesystem>

namespace fuzz {

/// Holds the one game, whose name is "Game".
std::filesystem::path SavedGameDir();
std::filesystem::path HostFile();

/// A root of its own and an empty game folder, so that no input depends on those before it.
struct TFreshGame {
    TFreshGame();

    TGameSim Game;
};

/// Starts the scenario with fewer forces, and lets the computer play all nations for some turns. The campaign begins
/// in the year in which its events start wars, revolts and agents.
void PlayScenario(std::string_view name, int turns);

/// In the campaign, after its first turn: two enemies face each other, so that even a short turn has its battle.
void BringArmiesTogether();

/// Orders that the computer seldom gives, whether they make sense or not: a mutation would hardly spell one.
void GiveRareOrders(TFaction& faction);

/// The game in play as a host file, with only one message of each type: they are many, and all alike.
std::string ShortGameText();

/// Makes these bytes the host file, and loads it.
bool LoadAsHost(std::string_view bytes);

enum class Days : bool { FirstAndLast, All };
/// Hosts the game in play. A new turn that does not load again is a finding.
bool HostTurn(Days days);

/// Lets one input in so many take a slow or rare road; the same input always gets the same answers.
class TChoices {
public:
    explicit TChoices(std::string_view input) : Left(std::hash<std::string_view>()(input)) {}
    bool OneIn(unsigned count) { return std::exchange(Left, Left / count) % count == 0; }

private:
    std::size_t Left;
};

} // namespace fuzz
