// Where the game's folders are, and making those that it writes in.
#include "foundation/files/UPaths.h"

#include "foundation/files/UFiles.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "platform/System.h"

std::string ExeFolder, ModFolder, UserFolder, AILogsFolder, ExeFolderName;
bool UserPathMode = false;
std::string GraphicsFolder, EventImagesFolder, SoundsFolder, MusicsFolder, FrontEndFolder, FontsFolder;
std::string SettingsFolder, LocalStringsMask, AliasesFolder;
std::string ScensFolder, EventsFolder, IncludesFolder, ScriptsFolder, ScriptIniFile, ScriptBatchFile;
std::string GameDataFolder, EcoDataFolder, ColonialDataFolder;
std::string RegionsFolder, TerrainsFolder, WeathersFolder, DoodadsFolder, MapAleasFolder, StructuresFolder;
std::string UnitsFolder, ModelsFolder, AbilitiesFolder, BattlePlansFolder, ParticlesFolder;
std::string FactionsFolder, FacModsFolder, FacAttribsFolder, FacAttOverrideFolder, RulersFolder, Rulers102Folder;
std::string MerchandisesFolder, RgnDecisionsFolder, EthnicsFolder, ReligionsFolder, ResearchFolder;
std::string DiplomacyFolder, AIAgentsFolder, AgendasFolder;
std::string AreasFile, AreasExtInfosFile, PreRolledDiceFile;
std::string SavesFolder, MPSavesFolder, LogsFolder, UserScriptsFolder;
std::string ScriptReportFile, ScriptPreParseFile, ScriptPostParseFile, ResSctReportFile;
std::string TurnExt = "trn";

namespace {

constexpr std::string_view DefaultModName = "WEX";

constexpr std::pair<std::string*, std::string_view> GamePaths[] = {
    {&GraphicsFolder, "Graphics"},
    {&EventImagesFolder, "Graphics\\Events"},
    {&SoundsFolder, "Sounds"},
    {&MusicsFolder, "Sounds"},
    {&FrontEndFolder, "FrontEnd"},
    {&FontsFolder, "Fonts"},
    {&SettingsFolder, "Settings"},
    {&LocalStringsMask, "Settings\\LocalStrings*.csv"},
    {&AliasesFolder, "Aliases"},
    {&ScensFolder, "Scens"},
    {&EventsFolder, "Events"},
    {&IncludesFolder, "Includes"},
    {&ScriptsFolder, "Scripts"},
    {&ScriptIniFile, "Scripts\\Script.ini"},
    {&ScriptBatchFile, "Scripts\\scriptbatch.ini"},
    {&GameDataFolder, "GameData"},
    {&EcoDataFolder, "GameData"},
    {&ColonialDataFolder, "GameData"},
    {&RegionsFolder, "GameData\\Regions"},
    {&TerrainsFolder, "GameData\\Terrains"},
    {&WeathersFolder, "GameData\\Weathers"},
    {&DoodadsFolder, "GameData\\Doodads"},
    {&MapAleasFolder, "GameData\\MapAleas"},
    {&StructuresFolder, "GameData\\Structures"},
    {&UnitsFolder, "GameData\\Units"},
    {&ModelsFolder, "GameData\\Models"},
    {&AbilitiesFolder, "GameData\\Abilities"},
    {&BattlePlansFolder, "GameData\\BattlePlans"},
    {&ParticlesFolder, "GameData\\Particles"},
    {&FactionsFolder, "GameData\\Factions"},
    {&FacModsFolder, "GameData\\FacMods"},
    {&FacAttribsFolder, "GameData\\FacAttribs"},
    {&FacAttOverrideFolder, "GameData\\FacAttOverride"},
    {&RulersFolder, "GameData\\Rulers"},
    {&Rulers102Folder, "GameData\\Rulers102"},
    {&MerchandisesFolder, "GameData\\Merchandises"},
    {&RgnDecisionsFolder, "GameData\\RgnDecisions"},
    {&EthnicsFolder, "GameData\\Ethnics"},
    {&ReligionsFolder, "GameData\\Religions"},
    {&ResearchFolder, "GameData\\Research"},
    {&DiplomacyFolder, "GameData\\Diplomacy"},
    {&AIAgentsFolder, "GameData\\AI"},
    {&AgendasFolder, "GameData\\AI"},
    {&AreasFile, "GameData\\Areas.ini"},
    {&AreasExtInfosFile, "GameData\\AreasExtInfos.ini"},
    {&PreRolledDiceFile, "GameData\\PRDices.ini"},
};

/// Empty when nothing names one.
std::string ChosenModName(const Lines& arguments) {
    if (arguments.size() == 2 && SameText(arguments[0], "modpath")) return arguments[1];

    if (!arguments.empty() && ContainsText(arguments[0], "MOD")) {
        const std::string& first = arguments[0];
        constexpr int afterPrefix = 5, maxLength = 255; // as in "MOD:Foo"
        return std::string(ContainsStr(first, " ") ? GetField(first, 2, ' ') : SubText(first, afterPrefix, maxLength));
    }

    const Lines lines = ReadLines(ExeFolder + "ModPath.ini").value_or(Lines());
    return lines.empty() ? "" : lines.front();
}

/// The user's own, never a shared one: every start empties the logs folder.
std::string FallbackFolder(std::string_view name) {
    return JoinPath(platform::StateFolder() + "\\ZEK", name);
}

void CreateOrFallBack(std::string& folder, std::string_view name) {
    if (CreateFolders(folder)) return;
    folder = FallbackFolder(name);
    CreateFolders(folder);
}

bool CheckLogAndSaveFolders(std::string_view base) {
    if (!CreateFolders(base) || !CanWriteIn(base)) {
        LogsFolder = FallbackFolder("Logs");
        SavesFolder = FallbackFolder(SavesFolderName);
    }
    CreateOrFallBack(LogsFolder, "Logs");
    CreateOrFallBack(SavesFolder, SavesFolderName);
    CreateOrFallBack(UserScriptsFolder, "Scripts");
    if (FolderExists(LogsFolder) && FolderExists(SavesFolder)) return true;
    LogMsg({"Unable to create log&save directories, location:", SavesFolder}, Critical);
    return false;
}

/// `base` is tested for writing; the folders that the game writes lie directly below `writable`.
bool BuildPaths(std::string_view base, std::string_view writable) {
    for (const auto& [variable, path] : GamePaths) *variable = JoinPath(GameFolder(), path);
    TurnExt = "trn";

    SavesFolder = JoinPath(writable, SavesFolderName);
    MPSavesFolder = JoinPath(writable, "MPSaves");
    LogsFolder = JoinPath(writable, "Logs");
    UserScriptsFolder = JoinPath(writable, "Scripts");
    const bool usable = CheckLogAndSaveFolders(base);

    AILogsFolder = LogsFolder + "\\AI\\";
    ScriptReportFile = UserScriptsFolder + "\\ScriptReport";
    ScriptPreParseFile = UserScriptsFolder + "\\ScriptPreParse.txt";
    ScriptPostParseFile = UserScriptsFolder + "\\ScriptPostParse.txt";
    ResSctReportFile = UserScriptsFolder + "\\ResSctReport";

    if (FileExists(PreRolledDiceFile)) LoadPreRolledDice(PreRolledDiceFile);
    return usable;
}

} // namespace

std::string GameFolder() {
    return ExeFolder + ModFolder;
}

const std::string& UserBase() {
    return UserPathMode ? UserFolder : ExeFolder;
}

void InitPaths(std::string_view exeFolder, const Lines& arguments) {
    ExeFolder = JoinPath(exeFolder, "");
    ExeFolderName = ExtractFileName(ExtractFileDir(ExeFolder));
    UserFolder = platform::DocumentsFolder() + "\\My Games\\" + ExeFolderName + "\\";
    UserPathMode = FileExists(ExeFolder + "UserPath.ini");
    const std::string modName = ChosenModName(arguments);
    ModFolder = JoinPath(modName.empty() ? DefaultModName : modName, "");
}

bool SetPaths(std::string_view exeFolder, const Lines& arguments) {
    InitPaths(exeFolder, arguments);
    return BuildPaths(UserBase(), UserBase() + ModFolder);
}

bool SetGameFolder(std::string_view gameFolder, std::string_view writableFolder) {
    std::string game(gameFolder);
    RemoveTrailingBackslashes(game);
    const std::string writable = JoinPath(writableFolder, "");
    const std::string_view parent = ExtractFilePath(game);
    InitPaths(parent.empty() ? "." : parent, {"modpath", std::string(ExtractFileName(game))});
    UserPathMode = true;
    UserFolder = writable;
    return BuildPaths(writable, writable);
}
