// Scenario, host, turn and orders files: reading and writing them, and what they tell without being loaded.
#pragma once

#include "foundation/files/UBlockText.h"
#include "foundation/files/UZekZip.h"

#include <map>

class TFaction;

/// The lines at the head of a saved game.
namespace HeaderLine {
enum : int {
    PlayerFaction = 1,
    CurrentTurn,
    LastTurn,
    ScenarioName,
    DisplayName,
    Description,
    Side1,
    Side2,
    Tutorial,
    Favored,
    Background1,
    Background2,
    Side1Goals,
    Side2Goals,
    LoyaltyRule,
    Version,
    TurnsPerYear,
    StartTurn,
    Seed,
    MapBounds,
    LoadingPicture,
    SupplyMods,
    Prices,
    Relations,
    Treaties,
    ReservedDiplomacy,
    OptionFlags,
    DiploObjects,
    MapAleas,
    ImageBox,
    DistantBlockades,
    ForcedWeather,
    Minimap,
    FirstPlaceholder,
    HasEventScript = FirstPlaceholder, // the others keep their numbers
    GameID,
    DataDigest,
    HostingID,
    Count = 51
};
}

/// The lines of a plain or wrapped file; none when it is missing or damaged.
TTextLines ReadGameFile(std::string_view path);
/// The lines of HeaderLine alone, and perhaps some more: for whoever asks often. None when it is shorter than that.
TTextLines ReadGameHeader(std::string_view path);

/// The lines of a file from which a game or somebody's orders are to be taken; or none, and what is wrong with it, as
/// the end of a sentence: "is damaged near line 12".
struct TSoundFile {
    TTextLines Lines;
    std::string Fault;
    std::size_t Size = 0; ///< in bytes, unpacked
};
TSoundFile ReadSoundFile(std::string_view path, std::size_t mostBytes = std::numeric_limits<std::size_t>::max());
/// Anything but a saved game is a fault as well.
TSoundFile ReadSoundGame(std::string_view path);
/// For a game that is to be loaded. A fault is noted (foundation/files/UDataFaults.h), and there are no lines.
TTextLines ReadGameToLoad(std::string_view path);

/// Loads the whole game that this host or turn file belongs to, for the player whose file it is, to host its turn
/// unattended. When it can't be done, the reason is noted, and nothing on the disk has changed. In
/// game/UGameSim_Play.cpp.
bool LoadGameToHost(std::string_view path);

/// The path of the host file, from that of any file of the game.
std::string HostFileBeside(std::string_view gameFile);

/// The name of its folder, by which two games of one scenario differ.
std::string NameOfGame(std::string_view path);

/// A browser calls the second of two downloads "Narrows~STU (1).trn". Of all sound files of that nation the one with
/// the latest turn.
std::string NewestTurnFile(std::string_view turnFile);
/// The game that was played last, for Continue, with the side of whoever played it: one file can hold the game for all.
void RememberLastPlayed(std::string_view side, std::string_view path);
/// Always one of the game folder that runs, which may have been moved or copied since. Empty when it is gone.
std::string FindLastPlayed();

/// Whether the settings want the files of a game wrapped.
Wrapped UsualWrapping();

/// Somebody may have deleted or renamed it while the game is open.
bool HasFolder(std::string_view gameFile);
/// Why nothing could be written for that game.
std::string TellWhyNotSaved(std::string_view gameFile);

/// Replaces the file in one step. A failure is tried once more after a second: another program may hold the file.
bool WriteGameFile(std::string_view path, std::string_view bytes, Wrapped wrapped);

enum class OrdersFit {
    Good,
    Missing,
    OtherTurn,  ///< as good as missing
    OtherState, ///< likewise: for this turn, but not as it is here, perhaps since it was hosted again
    OfComputer, ///< left behind by a hosting that broke off, and no player's
    InVain,     ///< somebody's, for a nation that only the computer plays
    Unusable,
};
/// What a nation has handed in for the turn in play. The file comes from another machine, and may be anything.
struct TOrders {
    OrdersFit Fit = OrdersFit::Missing;
    TTextLines Lines;
    std::string Fault; ///< as the end of a sentence about the file, unless it is good

    bool AreOfPerson() const;
};
/// NotANumber for a file that holds no person's orders.
int PeekOrdersTurn(std::string_view path);
bool AreOrdersOfComputer(std::string_view path);
TOrders ReadOrders(std::string_view path, const TFaction& faction);

/// Part of reading a game: notes what it refers to and the data lack (foundation/files/UDataFaults.h):
/// game/UGameSim_Losses.cpp
void NoteMissingReferences();

/// Takes the turns per year of a game file into the calendar, with the turn names that go with them.
void UseCalendar(int turnsPerYear);

/// What the lists of scenarios and saved games show of one.
struct TScenInfos {
    std::string DisplayName;  ///< empty when the file could not be read
    std::string ScenarioName; ///< of its file
    std::string Description, Favored;
    std::string Side1, Side2, Side1Extra, Side2Extra;
    std::string Side1Goals, Side2Goals;
    bool Tutorial = false;
    int Length = 0; ///< in turns, from the current one on
    int CurrentTurn = 0, StartTurn = 0, TurnsPerYear = 0;
    std::string StartDate, EndDate;
    std::string PressedImage, HighlightedImage, NormalImage;
    int Difficulty = 0;
    std::map<int, int> VictoryPoints; ///< of the nations, by their definitions
};

/// "April 1001 until December 1001 (8 turns)": the month of the end isn't played.
std::string TellPeriod(const TScenInfos& infos);

/// What the scenario calls itself, unless the folder has a name that players gave it.
std::string TitleOfGame(std::string_view path, const TScenInfos& infos);
