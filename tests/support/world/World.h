// A little world for tests: the sample's map and definitions, its nations at peace, and nothing on the map.
//
//     TEST_F(World, AnArmyMarches) {
//         TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade", "FieldBattery"});
//
// Settings are the sample's, but the computer opponent is off; a test may change them as it likes. The clock stands
// still and the dice are seeded.
#pragma once

#include "support/Support.h"

#include <memory>
#include <set>

class TFaction;
class TGameSim;
class TGroup;
class TStructure;

/// The number behind an alias of the sample: Id("mdlLineInfantry"). An unknown one throws.
int Id(std::string_view alias);
/// Rgn("Millbend") is Id("rgnMillbend").
int Rgn(std::string_view name);

TFaction& Nation(std::string_view tag);

/// Gives the nation all control and loyalty there.
void Own(std::string_view tag, int region);
/// Finished and free of cost. `structure` is its short name: "Fort".
TStructure& Build(std::string_view tag, int region, std::string_view structure, int level = 1);
/// One group of fresh units, given by their short names.
TGroup& Raise(std::string_view tag, int region, std::initializer_list<std::string_view> units);
/// Gives the order to go there. False when there is no way.
bool SendTo(TGroup& group, int region);
void DeclareWar(std::string_view attacker, std::string_view defender);

/// The messages of that kind in the nation's log, or those whose title begins so: some have several wordings.
int CountMessages(const TFaction& nation, int subType);
int CountMessages(const TFaction& nation, std::string_view title);
std::multiset<int> ElementUIDs(const TFaction& nation);

/// Gives each nation its home regions with their people, its capital, cities, harbours and some stocks.
void SettleNations();

std::string SavedGameText();
/// Through the saved text. References to factions, groups and the like are void afterwards.
void SaveAndLoad();

class World : public testing::Test {
protected:
    World();
    ~World() override;

    /// Writes the world as the game "Test" into the saves folder and loads it as that nation's player.
    /// Gives the path of his turn file.
    std::string StartGame(std::string_view playerTag = "CDV");
    /// Puts a new game of one of the sample's scenarios in the world's place. Gives the path of the player's turn file.
    std::string StartScenario(std::string_view name, std::string_view playerTag = "CDV");
    /// Ends the player's turn and hosts all its days. References into the world are void afterwards.
    bool HostTurn();

    /// Holds Saves and Logs.
    TempFolder Folder;

    std::unique_ptr<TGameSim> Game;
};
