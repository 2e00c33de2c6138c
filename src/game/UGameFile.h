// Scenario, host, turn and orders files: reading and writing them, and what they tell without being loaded.
#pragma once

#include "foundation/files/UBlockText.h"
#include "foundation/files/UZekZip.h"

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
    Count = 51
};
}

/// The lines of a plain or wrapped file; none when it is missing or damaged.
TTextLines ReadGameFile(std::string_view path);

/// The path of the host file, from that of any file of the game.
std::string HostFileBeside(std::string_view gameFile);

/// Whether the settings want the files of a game wrapped.
Wrapped UsualWrapping();

/// Replaces the file in one step. A failure is tried once more after a second: another program may hold the file.
bool WriteGameFile(std::string_view path, std::string_view bytes, Wrapped wrapped);

enum class OrdersFit { Good, OtherTurn, OtherFaction, Damaged };
OrdersFit CheckOrders(LineSpan lines, const TFaction& faction);

/// Takes the turns per year of a game file into the calendar, with the turn names that go with them.
void UseCalendar(int turnsPerYear);

/// What the lists of scenarios and saved games show of one.
struct TScenInfos {
    std::string DisplayName; ///< empty when the file could not be read
    std::string Description, Favored;
    std::string Side1, Side2, Side1Extra, Side2Extra;
    std::string Side1Goals, Side2Goals;
    bool Tutorial = false;
    int Length = 0; ///< in turns, from the current one on
    int CurrentTurn = 0, StartTurn = 0, TurnsPerYear = 0;
    std::string StartDate, EndDate;
    std::string PressedImage, HighlightedImage, NormalImage;
    int Difficulty = 0;
};
