// The root of the game in play. It is made once, and emptied and refilled whenever a game is loaded.
#pragma once

#include "combat/UBattleTypes.h"
#include "foundation/UTypes.h"
#include "foundation/lists/ULists.h"
#include "foundation/maths/UGeometry.h"

#include <memory>

class TAirModule;
class TColonialModule;
class TDiploObjectList;
class TDiplomacy;
class TEcoModule;
class TEventStates;
class TFaction;
class TFactions;
class THost;
class TIntSymMatrix;
class TMapAleas;
class TRegion;
class TRegionCmns;
class TScriptEngine;
class TStrucDef;
class TTreatyMatrix;
class TWeather;
struct TScenInfos;
enum class BuildCode;

/// What kind of file the game in play came from.
enum class GameFile { None = -1, Scenario, Host, Turn };

enum class EndTurnResult {
    NotSaved,
    HandedIn, ///< the host file is on another machine
    OrdersMissing,
    HostingFailed,
    Hosting, ///< THost::MakeStep goes on from here
};

/// A regional decision that a faction has ordered and the host has not resolved yet.
struct TPendingDecision {
    TFaction* Faction = nullptr;
    int DecisionUID = NoUID;
};

class TGameSim {
public:
    /// Becomes the global GameSim. The definition lists are loaded before (game/UDefinitions.h).
    TGameSim();
    ~TGameSim();

    // --- What the root owns
    std::unique_ptr<TFactions> Factions;
    std::unique_ptr<TRegionCmns> Regions;
    std::unique_ptr<TWeather> Weather;
    std::unique_ptr<TMapAleas> MapAleas;
    std::unique_ptr<TEcoModule> Economy;
    std::unique_ptr<TColonialModule> Colonies;
    std::unique_ptr<TDiplomacy> Diplomacy;
    std::unique_ptr<TIntSymMatrix> Relations; ///< by faction UID
    std::unique_ptr<TTreatyMatrix> Treaties;
    std::unique_ptr<TDiploObjectList> DiploObjects;
    std::unique_ptr<TAirModule> Air;
    std::unique_ptr<TEventStates> EventStates;
    std::unique_ptr<TScriptEngine> Script;
    std::unique_ptr<THost> Host;

    /// Where units and elements look for their faction: Factions, but the host's request factions while it reads
    /// an orders file.
    TFactions* CurrentFactions = nullptr;

    // --- The game in play. Turns per year and days per turn are foundation's (UDates.h).
    GameFile GameFileKind = GameFile::None;
    std::string GameFilePath;
    std::string ScenarioName;
    std::string GameName; ///< as the player typed it
    std::string LoadedVersion;
    std::string GameID;     ///< tells it from all others; empty in an older game until its next turn
    std::string DataDigest; ///< of the data that its host had; empty likewise
    std::string HostingID;  ///< tells the turn from the same one hosted with another outcome; empty likewise
    int CurrentTurn = 0;
    int StartTurn = 0;
    int LastTurn = 0;
    int ForcedTurn = 0; ///< when not 0, the next hosting goes on from this turn
    int Seed = 0;
    bool IsTutorial = false;
    bool LoyaltyRule = false;
    int SupplyProductionMod = 100;  ///< percent, for all factions
    int SupplyConsumptionMod = 100; ///< percent, for all factions
    int ReservedDiplomacyValue = 0;
    TDoubleList DistantBlockades; ///< blockading region -> blockaded region

    TFaction* PlayerFaction = nullptr;
    TFaction* LeadingFaction = nullptr; ///< by victory points among the majors, as the game was loaded
    TFaction* SecondFaction = nullptr;

    bool Loading = false;
    bool GameLoaded = false;
    bool GameInProgress = false; ///< the player is on the map, or may go back to it
    bool MultiplayerGame = false;
    bool SkipOrdersCheck = false;   ///< the next EndTurn does not wait for missing orders
    bool ScenarioGenerated = false; ///< the world was made by a scenario script
    bool ReplayMode = false;
    bool SeeAll = false; ///< while the computer plays an automatic turn: nothing is hidden
    bool AirWarTest = false;
    int NoRetreatRound = -1; ///< a debugging switch: up to this round of a battle nobody gets away

    /// What the lists of games show of the scenario; texts may be "$" keys.
    struct ScenarioTexts {
        std::string DisplayName, Description, Favored, Background1, Background2;
        std::string Side1, Side2; ///< faction tags, each followed by "|"
        std::string ImageBox;     ///< pressed|highlighted|normal picture|difficulty
        std::string LoadingPicture;
        std::string Duration; ///< not saved
    } Scenario;

    struct MapExtent {
        int Left = 0, Top = 0, Right = 0, Bottom = 0;
    } MapBounds;
    bool DefaultMapBounds = true;

    struct Minimap {
        std::string Image;
        int Scale = 100; ///< hundredths
        int OriginX = 0, OriginY = 0;
    } CustomMinimap;

    /// The shares of offered sales and requested purchases that the forecast of the balance counts on.
    int ForecastSalesPercent = 100;
    int ForecastPurchasesPercent = 100;

    /// The (event code, "|"-joined text) pairs of the current battle round.
    TMixedDoubleList BattleTextEvents;
    TCombatGaugeInfos BattleDisplay;

    // --- Birth and emptying: game/UGameSim.cpp
    void Flush();
    void UseDefaultMapBounds();
    /// Draws Seed from the state of the dice.
    void RenewGameSeed();
    /// False when the faction is in play already, or no definition has the tag.
    bool AddFactionByTag(std::string_view tag);
    /// 4 when the game is over, else 0.
    int IsGameOverTurn() const;
    bool IsProductionTurn() const;

    // --- The saved game: game/UGameSim_Save.cpp
    /// The whole game, or with a viewer the turn file of that faction.
    void Serialize(TBlockWriter& out, const TFaction* viewer = nullptr);
    /// Empties the world, reads the block and ends with FinalizeLoading.
    bool UnSerialize(LineSpan lines);
    static std::string WriteOptionFlags();
    static void ReadOptionFlags(std::string_view line);

    // --- What a game file tells without being loaded: game/UGameFile.cpp
    static int GetPlayerFactionUID(LineSpan lines);
    static bool IsValidGameFile(std::string_view path);
    static bool IsValidGameLines(LineSpan lines);
    /// Whether the computer plays the faction that the file is for.
    static bool IsAiFile(std::string_view path);
    /// A file that cannot be read is all three.
    static bool IsTutorialScenario(std::string_view path);
    static bool IsLongScenario(std::string_view path);
    static bool IsShortScenario(std::string_view path);
    static bool IsTutorialLines(LineSpan lines);
    static bool IsLongScenarioLines(LineSpan lines);
    static bool IsShortScenarioLines(LineSpan lines);
    static TScenInfos ReadScenInfos(std::string_view path);
    static TScenInfos ReadScenInfosFromLines(LineSpan lines);

    // --- What is derived from the world: game/UGameSim_Recalc.cpp
    bool FinalizeLoading();
    void RefreshPlayerFaction();
    /// Sums up what the faction's regions produce, bring in and hold.
    static void StoreSummaries(TFaction& faction);
    /// Refreshes every region's shared record, the blockades, the player's summaries and the fog of war.
    void CalcRegionCommons();
    void CalcUserInterfaceLookups();
    /// For the player's faction.
    bool IsRegionFogged(int regionUID) const;
    void BuildDecisionLookups();
    int GetDecisionCount(int regionUID) const;
    TPendingDecision GetDecision(int regionUID, int index) const;
    struct LabelStyle {
        std::string_view Font;
        int OffsetY;
    };
    static LabelStyle GetZoomLabelStyle(int zoomPercent);

    std::vector<int> ConvoyBoxRegions;
    std::vector<int> BlockadeBoxRegions;
    std::vector<int> BlockadeSeaRegions;

    // --- Starting and loading a game, ending the turn: game/UGameSim_Play.cpp
    /// Loads a scenario; OnNewGame_FactionPicked then makes a game of it.
    bool OnNewGame_FilePicked(std::string_view path);
    /// Gives the faction to the player. A scenario gets its game folder, host file and turn files.
    bool OnNewGame_FactionPicked(int factionUID);
    /// Loads a turn file and the orders that the player has saved for it.
    bool OnLoadGame_FilePicked(std::string_view path);
    /// False when the orders are not for this turn, or the password is wrong (the world is emptied then).
    bool LoadPlayerOrders(std::string_view path);
    /// Whether ContinueGame leads back to the game in play.
    bool WaitsAsItWasLeft() const;
    /// Opens the game played last otherwise.
    bool ContinueGame();
    /// Whether there is one. What the editor has open was never played.
    bool CanContinue() const;
    /// Writes the player's orders; in edit mode, the scenario.
    bool OnSaveGame();
    /// Hands in the orders and, where the host file is, starts the host.
    EndTurnResult EndTurn();
    std::string GetHostFilePath() const;

    // --- Scenarios made by scripts: game/UGameSim_Generation.cpp
    /// In edit mode, once: runs the generation scripts, and saves each scenario of a batch. True when the last
    /// script gave a scenario.
    bool CheckScript();
    /// The paths that the batch file lists, else that of the single script.
    static Lines ListGenerationScripts();
    /// Runs one script on the empty world. With errors in it the world is left empty.
    bool GenerateScenario(std::string_view scriptPath);
    void ClearForNextScenario();

    bool ScriptHasRun = false;

    // --- Places on the map: game/UGameSim_Coordinates.cpp
    /// Where a counter (kind 0 army, 2 fleet) or an indicator of the faction is drawn in the region.
    TPoint GetCoo(const TFaction* faction, int regionUID, int kind) const;
    /// The index into the region's display slots, or -1. `kind` is a ForceKind or an Indicator.
    int GetIndicatorSlot(const TFaction& faction, const TRegion& region, int mapState, int kind) const;
    bool HasIndicatorSlot(int mapState, int kind) const;
    static TPoint SnapToGrid(int x, int y);
    static int GridDistance(int x1, int y1, int x2, int y2);
    static bool IsInMapBounds(int x, int y);
    static bool IsRegionOffScreen(int regionUID);
    bool IsExportedRegion(int regionUID) const { return Contains(ExportedRegions, regionUID); }

    std::vector<int> ExportedRegions; ///< those drawn in this frame

    // --- Why something cannot be built: game/UGameSim_Conditions.cpp
    static std::string GetUnitBuildCondText(int code, int freeCapacity = 0, int weight = 0);
    static std::string GetStrucBuildCondText(int code);
    /// Some codes stand for two reasons, of which a building may have only one.
    static std::string GetStrucBuildCondText(const TStrucDef& building, int region, BuildCode code);
    static std::string GetStrucMaintainCondText(int code);

private:
    void RefreshPlayerEconomy();

    std::vector<std::vector<TPendingDecision>> DecisionLookups; ///< by region UID
};

/// The one root; nothing before it is made and after it is gone.
extern TGameSim* GameSim;
