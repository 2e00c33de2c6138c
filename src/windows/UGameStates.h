// Opening and closing screens, map modes and windows, with all that follows from it, and the keys.
#pragma once

#include "gui/UOpenStates.h"

class TFrontEndDef;
class TZekMainForm;

class TGameStatesHandler {
public:
    static bool IsInState(int state) { return OpenStates.IsInState(state); }
    static bool IsInSubState() { return OpenStates.IsInSubState(); }
    static TGameState GetOpenSubState() { return OpenStates.GetOpenSubState(); }

    // --- By number or name: windows/UGameStates.cpp
    void ToState(int state);
    void OutState(int state);
    void ToStateByName(std::string_view name);
    void OutStateByName(std::string_view name);
    /// Does nothing when the state is so already, or when its window does not exist.
    void Show(int state, bool open);
    void Toggle(int state) { Show(state, !IsInState(state)); }

    bool IsEconomicSubState() const;
    bool IsMainMenuOnly() const;
    bool IsBattleReportWindowOpen() const;
    static bool IsZoomedOut();
    static bool IsZoomedIn();
    bool IsBuildingSubMode() const { return BuildingSubMode; }
    void SetSubMode(int state);

    void ToMainMenu();
    void ToMPMenu();
    void CloseAllStates();
    /// Large windows exclude each other.
    void CloseOtherWindows(int keptState);
    void HideMessageWindows();
    void RestoreMessageWindows();

    // --- Panels: windows/UGameStates_Panels.cpp
    enum class FrontEndMode { Leave, Show, Hide };
    FrontEndMode GetFrontEndMode(int frontEndUID) const;
    void CloseFrontEnd(TFrontEndDef& frontEnd);
    void CloseWidgetWindow(TZekMainForm& root);
    void Cancel(int buttonUID);
    bool CloseModalDialog();

    // --- Keys: windows/UGameStates_Keys.cpp
    /// True when the key was taken. `shift` adds 1 for Shift, 2 for Alt, 4 for Ctrl.
    bool HandleKey(int key, int shift);
    bool KeyPress(char character);
    void ToggleLedgerPage(int code);
    /// The key of a ledger page: "F1" to "F11", then "Shift+F1" and so on; empty beyond the last.
    static std::string GetFunctionKeyName(int index);
    static int GetGameOptionPage(int code);
    static int GetGameOptionValue(int page);
    void OpenNameNewGameEdit();

    // --- What dialogs are for
    std::string InputText;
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
    int YesNoKind = 0;
    int ForcesListStyle = 1; ///< 0: the ledger's page of forces opens the list of units
    int GameOptionsPage = 1;
    bool BattleReportOpened = false;
    bool MsgCatKeptClosed = false;

private:
    bool BuildingSubMode = false;
    bool SavedMsgCatOpen = false;
    int SavedOverlay = 0;
    bool GroupTabsOpen = false;
};

extern TGameStatesHandler GameStates;
