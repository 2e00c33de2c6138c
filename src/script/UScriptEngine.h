// The interpreter of event scripts.
#pragma once

#include "foundation/ULog.h"
#include "foundation/UTypes.h"

#include <array>
#include <unordered_map>

class TFaction;
class TGroup;
class TRegion;
class TSubUnit;
class TUnit;
struct TEventState;

/// One event of a file in the Events folder, as a hazard, decision, structure, research or treaty runs it.
struct TSubScript {
    struct Replacement {
        std::string Tag, Value;
    };

    std::string FileName;
    std::string EventName;
    std::string ReportPath; ///< without extension
    std::vector<Replacement> Replacements = {};

    // What the event finds selected.
    TFaction* Faction = nullptr;
    TRegion* Region = nullptr;
    TGroup* Group = nullptr;
};

enum class CondState { None, Failed, Satisfied };
enum class ClearSelection : bool { No, Yes };

/// What a creation block has said so far of the object that Apply will build.
struct TPendingObject {
    enum class Kinds { None, Group, Unit, SubUnit, Structure, Pop } Object = Kinds::None;
    bool CustomUnit = false;
    std::string Name = "_genName";
    std::string FlavorName;
    std::string ElementNames; ///< each followed by "|"
    int Kind = 0;
    int Type = NoUID;
    int Count = -1;
    int Health = 100, Cohesion = 100; ///< percent
    int Level = 1;
    int EthnicLoyalty = 100;
    int Entrenchment = 0;
    bool InStructure = false;
    int FixTurns = 0;
    int Posture = 0;
};

/// Whether a region must have the loyalty, and the control, that raising a unit takes.
struct TBuildTests {
    bool Loyalty = false, Control = false;
};

struct TAreaDraw {
    TRegion* Region = nullptr;   ///< the faction's view of the one drawn
    std::vector<int> Candidates; ///< all that qualified, in the area's order
};

class TScriptEngine {
public:
    static constexpr int ExposedVarCount = 100, RegistryCount = 1000;

    bool SubScript = false; ///< it runs one event for a game object, which has made the selection
    bool Parsing = false;
    int ScriptTurn = 0;          ///< what date conditions compare with
    bool RegionsChanged = false; ///< the owners become the legitimate owners when the run ends
    Lines ForcedEvents;          ///< these pass their conditions in the next turn's events
    Lines Report;

    // --- The selection. Whatever leaves the game is dropped from it after each line.
    TFaction* CurFaction = nullptr; ///< stays from event to event, and from run to run
    bool NoFaction = false;         ///< "CMN" was selected
    TRegion* CurRegion = nullptr;   ///< the current faction's view
    std::vector<int> RegionList;
    TGroup* CurGroup = nullptr;
    TUnit* CurUnit = nullptr;
    TSubUnit* CurSubUnit = nullptr;
    std::vector<TSubUnit*> SubUnitList;
    TGroup* LastGroup = nullptr; ///< the last that a creation block made a GHQ stack
    int StoredRgn = NoUID, StoredFac = NoUID;

    // --- The event being run
    struct TEvent {
        std::string Name; ///< empty outside events
        bool InConditions = false, InActions = false;
        CondState State = CondState::None;
        int Occurs = 1;
        TEventState* Count = nullptr;
        /// Its message. DisplayType 0 is none; a broadcast goes to every faction.
        struct TEventMessage {
            std::string Title, FlavorText, ImageID;
            int DisplayType = 0, RegionFocus = NoUID, SoundID = -1;
            bool Broadcast = false;
        } Message;
    } Event;
    bool ActionsRun = false;    ///< by the last event that was started
    bool MsgNeedRegion = false; ///< GenMsg posts nothing without a current region

    // --- Creation blocks
    TPendingObject Pending;
    std::string GMEParam; ///< this and the next outlast a reset
    int CommitMode = 0;
    /// The UIDs of the aliases whose objects are not built yet, oldest first.
    std::vector<int> PendingUIDs;

    // --- Scratch values; they last as long as the game is in memory
    std::array<int, ExposedVarCount> ExposedVars{};
    std::array<int, RegistryCount> Registries{};
    int ActiveRegistry = 0; ///< -1: none

    // --- Running: script/UScriptEngine.cpp
    /// False, and nothing changes, when the file cannot be read.
    bool LoadScript(std::string_view path);
    void SetScript(Lines lines) { Script = std::move(lines); }
    /// Runs the script and gives the number of errors. ScriptReportFile stands for the turn's report; without a path
    /// none is written.
    int Parse(std::string_view reportPath);
    /// The errors of the keyword's handler; 0 where the keyword does not run.
    int ExecuteLine(std::string_view keyword, std::string_view value);
    /// Brings up to date what follows from the changes that a script has made.
    static void FinalizeParsing();
    void AddReportLine(LogValues values);
    int GetCurLine() const { return CurLine; }
    void ResetCreation(ClearSelection clear);
    /// Also forgets the pending aliases.
    void ResetCreationRecord();
    void SetCurRegion(TRegion* region) { CurRegion = region; }
    /// In any letter case.
    static TFaction* GetFactionByTag(std::string_view tag);

    // --- Variables and aliases: script/UScript_Variables.cpp
    /// Of "esvIntVar7"; -1 for a text that names no variable.
    static int GetExposedVarIndex(std::string_view text);
    static bool IsExposedVar(std::string_view text) { return GetExposedVarIndex(text) != -1; }
    /// NotANumber for a text that names no variable.
    int GetExposedVar(std::string_view text) const;
    void SetExposedVar(std::string_view text, int value);
    /// The first binding of a name stays.
    void BindAlias(std::string_view name, int uid);
    /// -1 for an unknown name.
    int ResolveAliasInt(std::string_view name) const;

    // --- Single events: script/UScript_SubScripts.cpp
    /// Runs the event on an engine of its own. True when its conditions held and its actions were entered.
    static bool TriggerEvent(const TSubScript& script);

    // --- Selecting regions: script/selection/UScript_AreaDraw.cpp
    /// The draw of the command SelectRegInArea, with its options joined by ";". It leaves the selection alone.
    static TAreaDraw DrawRegionInArea(TFaction& faction, int areaUID, std::string_view options, TBuildTests tests);
    /// Only the region drawn, if any.
    static TRegion* SelectRegionInArea(TFaction& faction, int areaUID, std::string_view options,
                                       TBuildTests tests = {.Loyalty = true, .Control = true});

private:
    void PrepareScript();
    void RunLines(int& errors);
    int RunLine(std::string_view line);
    void CheckForcedEvent();
    void DropRemovedFromSelection();
    void SaveReportSoFar();
    void CompleteReport(int errors);

    Lines Script;
    int CurLine = 0;
    /// How many lines of this run's report are on disk, and in the file of which turn.
    int SavedLines = 0, SavedTurn = 0;
    int CurFactionUID = NoUID; ///< between runs, when the factions may be loaded anew
    std::unordered_map<std::string, int> Aliases;
};
