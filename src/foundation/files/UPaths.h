// Every folder, file and extension that the game uses, set once at start-up.
// Paths are written with backslashes. Folders have no final backslash unless it says so.
#pragma once

#include "foundation/UTypes.h"

// --- With a final backslash
extern std::string ExeFolder, ModFolder, UserFolder, AILogsFolder;

extern std::string ExeFolderName;
/// "UserPath.ini" lies beside the program: what the game writes goes below UserFolder.
extern bool UserPathMode;

// --- In the game folder
extern std::string GraphicsFolder, EventImagesFolder, SoundsFolder, MusicsFolder, FrontEndFolder, FontsFolder;
extern std::string SettingsFolder, LocalStringsMask, AliasesFolder;
extern std::string ScensFolder, EventsFolder, IncludesFolder, ScriptsFolder, ScriptIniFile, ScriptBatchFile;

// --- In its GameData folder
extern std::string GameDataFolder, EcoDataFolder, ColonialDataFolder;
extern std::string RegionsFolder, TerrainsFolder, WeathersFolder, DoodadsFolder, MapAleasFolder, StructuresFolder;
extern std::string UnitsFolder, ModelsFolder, AbilitiesFolder, BattlePlansFolder, ParticlesFolder;
extern std::string FactionsFolder, FacModsFolder, FacAttribsFolder, FacAttOverrideFolder, RulersFolder, Rulers102Folder;
extern std::string MerchandisesFolder, RgnDecisionsFolder, EthnicsFolder, ReligionsFolder, ResearchFolder;
extern std::string DiplomacyFolder, AIAgentsFolder, AgendasFolder;
extern std::string AreasFile, AreasExtInfosFile, PreRolledDiceFile;

// --- What the game writes
extern std::string SavesFolder, MPSavesFolder, LogsFolder, UserScriptsFolder;
extern std::string ScriptReportFile, ScriptPreParseFile, ScriptPostParseFile, ResSctReportFile;

inline constexpr std::string_view SavesFolderName = "Saves";
/// Appended to a game's own folder.
inline constexpr std::string_view BackupSuffix = "\\Backup";

// --- Extensions, without the dot
inline constexpr std::string_view ImageExt = "bmp", HostExt = "hst", ScenarioExt = "scn", OrdersExt = "ord",
                                  ScriptExt = "sct", ReplayExt = "rpl";
/// "trn"; the settings loader makes it "hst" when sysNFS is on.
extern std::string TurnExt;

/// ExeFolder + ModFolder, with the final backslash.
std::string GameFolder();
/// UserFolder in user-path mode, else ExeFolder.
const std::string& UserBase();

/// Sets the base values. `arguments` are those of the command line, without the program's name.
void InitPaths(std::string_view exeFolder, const Lines& arguments);

/// InitPaths, all other paths, the folders to write in, and the pre-rolled dice. False, after a critical line, when
/// there is nowhere to write: the program then ends with a failure code.
[[nodiscard]] bool SetPaths(std::string_view exeFolder, const Lines& arguments);

/// The same for a given game folder, with Saves, MPSaves, Logs and Scripts directly below `writableFolder`.
bool SetGameFolder(std::string_view gameFolder, std::string_view writableFolder);
