// What the player has selected, opened and chosen on the screen. None of it is saved, and all that points into the
// world is forgotten when the world is emptied.
#pragma once

#include "commands/forces/UOrdersBefore.h"
#include "drawing/UThing.h"
#include "forces/UForceTypes.h"

#include <map>
#include <optional>

class TBattleSummary;
class TFaction;
class TGameEvent;
class TGroup;
class TModel;
class TRegion;
class TRgnDecisionDef;
class TStrucDef;
class TStructure;
class TSubUnit;
class TUnit;
class TUnitDef;

/// What the player's orders act on.
struct TSelection {
    TGroup* Group = nullptr;
    int LastGroupUID = NoUID;  ///< the last one of the player's own: the next force without orders comes after it
    std::vector<TUnit*> Units; ///< of that group
    TUnit* DetailUnit = nullptr;
    bool UnitPicked = false; ///< the player has chosen it himself: details are of the unit, and not of its group
    TSubUnit* DetailElement = nullptr; ///< in the model window; this or the next
    const TModel* DetailModel = nullptr;
    int DetailElementIndex = -1;
    // What a drag onto the map would order; regions are tinted by where that can be
    const TUnitDef* Recruit = nullptr;
    const TStrucDef* Building = nullptr;
    const TRgnDecisionDef* Decision = nullptr;
    TStructure* Structure = nullptr; ///< in Region; commands/nation/UStructureCommands.h selects both
    TRegion* Region = nullptr;       ///< of the structure panels
    const TGameEvent* Message = nullptr;
    TFaction* Ally = nullptr;    ///< of whom regions are asked for
    int DiplomacyTarget = NoUID; ///< the nation with which the window of diplomacy opens
    int DiplomacyOption = NoUID; ///< of its proposal that is to be answered; NoUID: the first that waits
    int MarketRegion = NoUID;    ///< whose market a button opens; otherwise it is that of the region under the mouse
    int LastClickedUID = NoUID;
    int ListedRow = NoUID; ///< of the list of files or sides to pick from
};

/// An order that waits for the player to click a region.
struct TRegionPick {
    static constexpr int Waiting = -999;
    enum class Purpose { None, Redeployment, DistantUnload } For = Purpose::None;
    int Region = NoUID; ///< Waiting, then the region that he clicked
};

/// What the map shows in colours. The keys and buttons of the overlays count them so.
namespace MapOverlay {
enum : int {
    None,
    Control,
    Supply,
    VictoryPoints,
    Loyalty,
    Provinces,
    Theaters,
    Ground,
    Weather,
    Collection,
    TradeLevel,
    TradeAreas,
    Penetration,
    Colonies,
    ColonialInterest,
    Revolts,
    People,
    Passage,
    Nations,
    Rights,
    Relations
};
}

/// Where the view is asked to go.
struct TMapJump {
    TPoint Middle;               ///< of the view, on the map
    std::optional<TRect> Room{}; ///< it may lie anywhere in there, so that the list of armies covers less
};

/// How the map is shown.
struct TMapLook {
    int Overlay = MapOverlay::None;
    int Filter = -1;              ///< -1 none, 0 to 3
    std::optional<TMapJump> Jump; ///< in this frame
    int RandomJumps = 0;          ///< a tour of the map that the console asks for; every region shows meanwhile
    bool OpenWanted = false;      ///< a scenario has been made: on to its map
    bool BordersChanged = true, LanesChanged = true;
    static constexpr int BombardFrames = 75;
    int BombardFrame = 0; ///< 1 when guns are to open fire; 0 when none do
    TPoint BombardPlace;

    /// The region finder moves the view while the player types, and gives it back when he cancels.
    void RememberView();
    void RestoreView();

private:
    struct TView {
        int CentreX = 0, CentreY = 0, Zoom = 100;
    } Remembered;
};

/// The mouse on the map, and the clicks that nobody has used yet.
struct TMapMouse {
    int HoveredRegion = NoUID;
    int HoverFrames = 0; ///< since it is the same
    bool LeftClicked = false, RightClicked = false;
    int Button = 0; ///< of the last click: 0 left, 1 right
    int ClickedUID = NoUID;
    int DoubleClickedUID = NoUID; ///< whoever makes something of it clears it
    /// The game element under the mouse.
    std::string EltType = std::string(::EltType::None);
    int Parent = NoUID, Supar = NoUID;
};

struct TDragState {
    int EltUID = NoUID;       ///< what is being dragged
    int Candidate = NoUID;    ///< what will be, once the mouse has moved far enough
    bool ByTab = false;       ///< of a force: it can be dropped on those whose counter it shares
    bool MergeCursor = false; ///< over a group that it can join
};

struct TStatusLine {
    std::string Text, Image;
    std::int64_t Expiry = 0;
    bool WaitsForReader = false; ///< its time begins when the player is back
    int Progress = -1;           ///< of long work, in percent; -1: the days of the hosted turn count

    bool IsFree() const { return Text.empty(); }
    /// Unless it says something else by now.
    void TakeBack(std::string_view text) {
        if (Text == text) Text.clear();
    }
};

/// How the ledger sorts and filters a list; -1: no filter.
struct TListOrder {
    int Column = 0, Filter = -1;
};

/// The pages and switches of the panels.
struct TPanelPages {
    int Options = 0, Ledger = 0;
    bool SeeAIFiles = false;   ///< the list of saved games shows those of the computer's nations too
    bool GroupsListed = false; ///< on the ledger's page of forces; otherwise units
    int UnitsScroll = 0, GroupsScroll = 0;
    TListOrder Units, Groups;
    int Replacements = 0;                        ///< sub-page
    int RecruitKind = 0;                         ///< by the filter of the units that can be raised,
    std::string RecruitNation;                   ///< and the tag of the nation that they come from; empty: all
    int Lesson = 0;                              ///< of the tutorial, that was shown last
    int SpecialOrders = 0;                       ///< of the selected group
    int MilitaryOptions = 0, VariousOptions = 0; ///< sub-pages of the ledger, which wraps them past the last
    int Buildings = 0;                           ///< the chosen filter of the list of what can be built
    bool Countryside = false; ///< the structures of a region show without its town, otherwise without its farms
};

/// What the rows of the panels of recruits, buildings and decisions stand for, as UIDs of definitions. Each panel fills
/// its list anew, and its rows take the places PanelSlot::ListRow.
struct TPanelRows {
    std::vector<int> Recruits, Buildings, Decisions;
    std::vector<int> Structures; ///< UIDs of those that stand in the region
    Lines Nations;               ///< tags by which recruits can be filtered: the places PanelSlot::RecruitNation
};

/// A row of a list of saved games.
struct TFileRow {
    int UID = NoUID;
    std::string Path, Title;
};
struct TFileList {
    std::vector<TFileRow> Rows;
    int Chosen = -1; ///< the row that is renamed, restored or deleted; -1: the game in play
};

/// The console, and what it lets the keys move on the map.
struct TConsoleSwitches {
    bool Open = false;
    enum class Edit { Nothing, RegionPlace, Decoration, DynamicPicture, Harbor, Sprites } Edits = Edit::Nothing;
    int Index = 0; ///< of that place, decoration or picture
};

/// The player's messages, as far as the frames follow them.
struct TMessageWatch {
    std::vector<int> ShownMessages; ///< indexes into his log, as the list of messages shows them
    bool OpenImportant = false;     ///< messages that must be read open by themselves
    int OpenedByThemselves = 0;     ///< in this turn
    bool WereSeenBefore = false;    ///< this turn's orders were saved before the game was opened again
    bool PlaysOn = false;           ///< although the game is decided
    int NextBattle = NoUID;         ///< how many battles of the hosted turn were shown; NoUID: none will be
    /// Until then the line of a battle's result has the screen, and the turn waits.
    std::int64_t ResultShownUntil = 0;
};

/// Pictures of the map that are loaded, a few in each frame, before a game opens.
struct TPreload {
    bool IsWaiting = false, IsDone = false;
    std::vector<int> Regions;
    int Next = 0;
    std::string Shown; ///< the picture that the player sees meanwhile
};

struct TScreen {
    TSelection Selection;
    TRegionPick RegionPick;
    std::map<int, TOrdersBefore> Service; ///< of forces before they were told to disband or surrender, by their UIDs
    std::map<std::pair<int, int>, int> DaysLeft; ///< of works, also those taken back, by the force's UID and the order
    TMapLook Map;
    TMapMouse Mouse;
    TDragState Drag;
    TStatusLine Status;
    TPanelPages Pages;
    TPanelRows Rows;
    TMessageWatch Messages;
    TFileList Files;
    TConsoleSwitches Console;
    TPreload Preload;
    const TBattleSummary* ReplayBattle = nullptr; ///< that the report shows while a turn is replayed
    std::string Question;                         ///< of the yes/no dialog, when a command words it itself
    int ActiveWindowUID = NoUID;                  ///< the modal panel or window that has the input
    bool ExportStarted = false;                   ///< the mouse counts from the first frame on
    int Cursor = 0;                               ///< of the map, while no long work shows another
    std::string Tooltip;                          ///< what the tooltip window shows
    int TooltipShownFrame = -1;
    std::int64_t MusicPausedAt = 0; ///< by a voice; 0: it is not

    int GetMarketRegion() const {
        return Selection.MarketRegion != NoUID ? Selection.MarketRegion : Mouse.HoveredRegion;
    }
    /// Everything that may point into the world. Look and choices stay.
    void ForgetWorld();
};
extern TScreen Screen;

/// The player's keys and clicks load, save, order and end nothing then, although frames are drawn and windows answer.
bool IsHosting();

/// Shown for about two seconds longer than the duration.
void SetStatusMessage(std::string_view text, int milliseconds = 0);
