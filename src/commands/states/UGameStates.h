// Opening and closing screens, map modes and windows, with all that follows from it, and the keys.
#pragma once

#include "gui/UOpenStates.h"

class TFrontEndDef;
class TRegionDef;
class TZekMainForm;
struct TMapMode;

class TGameStatesHandler {
public:
    static bool IsInState(int state) { return OpenStates.IsInState(state); }
    static bool IsInSubState() { return OpenStates.IsInSubState(); }
    static TGameState GetOpenSubState() { return OpenStates.GetOpenSubState(); }

    // --- Any state: commands/states/UGameStates.cpp
    /// Does nothing when the state is so already, or when its window does not exist.
    void Show(int state, bool open);
    template <class States = std::initializer_list<int>>
    void CloseAll(const States& states) {
        for (const int state : states) Show(state, false);
    }
    void Toggle(int state) { Show(state, !IsInState(state)); }
    /// As a button of a panel does it: the open map mode switches its sub-mode, and what cannot be opened or closed is
    /// logged.
    void ToState(int state);
    void OutState(int state);
    void ToStateByName(std::string_view name) { ToState(OpenStates.StrStateToGameState(name)); }
    void OutStateByName(std::string_view name) { OutState(OpenStates.StrStateToGameState(name)); }

    // --- The map and its modes: commands/states/UGameStates_MapModes.cpp
    static bool IsEconomicSubState();
    static bool IsZoomedOut();
    static bool IsZoomedIn();
    /// Building while in the military and economic modes, deciding in the others.
    bool IsBuildingSubMode() const { return BuildingSubMode; }
    /// What the player chooses from, to drag it onto the map.
    enum class Planning { Nothing, Recruits, Buildings, Decisions };
    Planning GetPlanning() const;
    /// Only for diplomacy and society, while that mode is open.
    void SetSubMode(int state);
    /// What can be raised: a panel of its own, or a list in the mode of the armies.
    void ShowRecruits();
    /// In the mode in which the player left it for the menu.
    void ReturnToMap();

    // --- Menus: commands/states/UGameStates_Menus.cpp
    void ToMainMenu() { ToMenu(stMainMenu); }
    static bool IsMainMenuOnly();
    void CloseAllStates();

    // --- Windows: commands/states/UGameStates_Windows.cpp
    /// Large windows exclude each other. 0 closes them all.
    void CloseOtherWindows(int keptState);
    /// Closes what lies over them, such as our stocks and reports of battles. False when there was nothing.
    bool UncoverPages();
    /// Closes both, for what the player wants to see there. False when it was clear.
    bool ClearMap(int keptState);
    /// The map goes there, and no window covers it any more.
    void ShowOnMap(const TRegionDef& place);
    static bool IsBattleReportWindowOpen() { return IsInState(stGUIAdvBattleReport) || IsInState(stGUIBattleSummary); }
    /// Lists of the new windows that take the arrow keys, which scroll the map otherwise.
    static bool IsKeyboardListOpen();
    /// All that stand on the map or round it.
    void CloseMapWindows();
    void HideMessageWindows();
    void BringMessagesBack();
    void RestoreMessageWindows();
    /// Unless the player has closed the list of messages himself.
    void OpenMessagesIfNeeded();
    /// The player wants no list of messages: the bar takes its place.
    void CloseMessageList();

    // --- Panels: commands/states/UGameStates_Panels.cpp
    enum class FrontEndMode { Leave, Show, Hide };
    /// Whether the panel of that name shows: GetFrontEndMode("MESSAGES").
    static FrontEndMode GetFrontEndMode(std::string_view panel);
    /// What shares a place takes turns: the messages with the panels below the map, the list of armies with the details
    /// of a large unit. Called in each frame, before anything is drawn.
    void ArrangePanels();
    void CloseFrontEnd(TFrontEndDef& frontEnd);
    void CloseWidgetWindow(const TZekMainForm& root);
    void Cancel(int buttonUID);
    /// The window that has the input. False when there is none of that UID.
    bool CloseModalDialog();

    // --- Keys: commands/states/UGameStates_Keys.cpp and _Keys_Ledger.cpp
    /// A key was released. True when it did something. `shift` adds 1 for Shift, 2 for Alt, 4 for Ctrl.
    bool HandleKey(int key, int shift);
    /// A character was typed. True when somebody takes it.
    bool KeyPress(char character);
    void ToggleLedgerPage(int code);
    /// The key of a ledger page: "F1" to "F11", then "Shift+F1" and so on; empty beyond the last.
    static std::string GetFunctionKeyName(int index);
    /// 1 to 8; 0 for another ledger page.
    static int GetGameOptionPage(int code);
    static constexpr int GameOptionPages = 8;
    static int GetGameOptionValue(int page);
    void OpenNameNewGameEdit();

    // --- What dialogs are for
    std::string InputText;
    bool InputIsSelected = false; ///< the next character takes its place
    static constexpr int LongestName = 30;
    char LastKey = 0; ///< the last typed character; whoever uses it clears it
    enum class Input {
        None,
        Plain,
        DeleteGame = 3,
        RenameGame = 4,
        RestoreGame = 6,
        NameGame = 8,
        FindRegion = 9,
        RenameGroup = 10
    };
    Input InputKind = Input::None;
    int ForceToName = NoUID;
    int YesNoKind = 0;       ///< a Question (commands/clicks/UDialogs.h)
    int ForcesListStyle = 1; ///< 0: the ledger's page of forces opens the list of units
    int GameOptionsPage = 1; ///< 1 to 8
    bool BattleReportOpened = false;
    bool BattleSummaryWanted = false; ///< otherwise the report shows the battle round by round
    bool MsgCatKeptClosed = true;     ///< the player has closed the list of messages

private:
    /// Each is false for a state of another kind.
    bool ShowAny(int state, bool open);
    bool ShowMapMode(int state, bool open);
    void OpenMapMode(const TMapMode& mode);
    void CloseMapMode(const TMapMode& mode);
    bool ShowMenu(int state, bool open);
    bool ShowWindow(int state, bool open);
    void ToMenu(TGameState menu);
    void ShowBattleReports(bool open);

    bool BuildingSubMode = false;
    TGameState LeftMode = stMilitary;
    bool SavedMsgCatOpen = false;
    bool HadPanelBelowMap = false, HadLargeDetails = false;
};

extern TGameStatesHandler GameStates;
