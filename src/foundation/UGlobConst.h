// Numbers and small tables that rules and data files share: families, movement types, weather tags, tag lists.
#pragma once

#include <array>
#include <bitset>
#include <string_view>

/// The game space in which all groups stand: the UID of the front end that shows the map.
inline constexpr int MainMapUID = 50001;

/// Families of models. Those named ...Category head their group.
namespace Family {
inline constexpr int Leader = 0, GHQ = 11, HQDiv = 12;
inline constexpr int RegularCategory = 21, EliteInfantry = 22, LineInfantry = 23;
inline constexpr int IrregularCategory = 31, LightInfantry = 32, Skirmisher = 33, Raider = 34;
inline constexpr int MilitiaCategory = 41, Militia = 42;
inline constexpr int CavalryCategory = 51, Cavalry = 52, HeavyCavalry = 53;
inline constexpr int LightVehicle = 54, MediumVehicle = 55, HeavyVehicle = 56, SuperHeavyVehicle = 57;
inline constexpr int ArtilleryCategory = 61, LightArtillery = 62, MediumArtillery = 63, HeavyArtillery = 64;
inline constexpr int SuperHeavyArtillery = 65, ArmoredTrain = 66;
inline constexpr int SupportCategory = 71, Supply = 72, Goods = 73, Service = 74, Engineer = 75, NavalEngineer = 76;
inline constexpr int ShipCategory = 91, HeavyWarship = 92, LightWarship = 93, RaiderShip = 94, TransportShip = 95;
inline constexpr int HeavyCoastalShip = 96, LightCoastalShip = 97, Carrier = 98, Submarine = 99, SubTransport = 100;
inline constexpr int AirCategory = 111, AirRecon = 112, AirFighter = 113, AirFighterBomber = 114;
inline constexpr int AirNightFighter = 115, AirDiveBomber = 116, AirNavalBomber = 117, AirLevelBomber = 118;
inline constexpr int AirStratBomber = 119, AirNukeBomber = 120, AirTransport = 121;

// Replacement pools that several families share.
inline constexpr int InfantryPool = 193, CavalryPool = 194, ArtilleryPool = 195, ServicePool = 196, ShipPool = 197;

inline constexpr int NavalLeader = 198, None = 199;

// Whole arms, as the scope of a faction modifier.
inline constexpr int AllLand = 10000, AllNaval = 11000, AllAir = 12000;
} // namespace Family

/// All families that a model can have, in the order in which lists show them.
inline constexpr std::array<int, 52> ModelFamilies = {
    0,  11, 12, 21, 22, 23, 31, 32, 33, 34, 41, 42, 51, 54,  55, 56,  57,  52,  53,  61,  62,  63,  64,  65,  66,  71,
    72, 73, 74, 75, 76, 91, 98, 92, 93, 94, 96, 97, 99, 100, 95, 111, 112, 113, 114, 115, 116, 117, 118, 119, 120, 121};

using TFamilySet = std::bitset<256>;

bool IsValidModelFamily(int family);

constexpr bool IsShipFamily(int family) {
    return family >= Family::HeavyWarship && family <= Family::SubTransport;
}

constexpr bool IsArtilleryFamily(int family) {
    return family >= Family::LightArtillery && family <= Family::ArmoredTrain;
}

/// The pool that replaces the family's losses under rulRPLCategories; a family without a pool is its own.
int ReplacementFamily(int family);

/// Families of structures that rules ask for. Those below 100 are production sites, named by StructureFamilyLabel.
namespace StrucFamily {
inline constexpr int Harbor = 100, Various = 101, City = 102, Fort = 103, ColonialMinor = 104, ColonialMajor = 105;
inline constexpr int ColonialFort = 106, Depot = 107, Railroad = 108, CollectionPoint = 109, Academy = 110;
inline constexpr int HarborUpgrade = 111, FortUpgrade = 112, DepotUpgrade = 113, LandAcademy = 114, NavalAcademy = 115;
} // namespace StrucFamily

/// Movement types of models, which are also the cost columns of a terrain.
namespace MoveType {
inline constexpr int Skirmisher = 0, LightFoot = 1, MediumFoot = 2, HeavyFoot = 3, MediumHorse = 4, HeavyHorse = 5;
inline constexpr int Wheeled = 6, Ocean = 7, Shallow = 8, AllWater = 9, CoastalWater = 10, LightHorse = 11;
inline constexpr int RailBound = 12, Tracked = 13;
inline constexpr int Count = 14;
} // namespace MoveType

namespace Passability {
inline constexpr int Unknown = -1, Nimble = 0, Average = 1, Poor = 2, Ship = 3;
}

/// How well a movement type gets through rough country.
int PassabilityClass(int moveType);

/// The movement type that stands for a force kind 0 to 3; -1 for any other kind.
int KindCostColumn(int kind);

/// With a suffix these make the keys of a model: "Short_OffFire".
inline constexpr std::array<std::string_view, 4> FireRanges = {"Close", "Short", "Medium", "Long"};

/// The tags around the record of each weather state in a terrain file.
extern std::array<std::string_view, 5> WeatherOpenTags, WeatherCloseTags;

/// Terrain files without weaAdvancedTerrains name three of the records otherwise.
enum class AdvancedTerrains : bool { No, Yes };
void ChooseWeatherTags(AdvancedTerrains advanced);

/// Stands before the name of a region's picture to name its winter variant.
inline constexpr std::string_view WinterImagePrefix = "Winter_";

/// The share that the simplified handling of commerce at sea leaves, by the setting OMBHandling.
int OMBHandlingPercent();

/// Whether a list like "*Elite* 1|*Guard*" holds the tag of an entry like "*Elite* 2" at that level or above.
/// A missing level is 1.
bool TagInList(std::string_view entry, std::string_view list);

/// Whether TagInList holds for any of the entries, which are separated by "|".
bool AnyTagInList(std::string_view entries, std::string_view list);

/// Whether the dialogs for names accept the character.
bool IsTextChar(char character);
