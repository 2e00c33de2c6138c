// A little world with a screen before it: every window without its widgets, and the sounds that are played.
#pragma once

#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "settings/UInterfaceSettings.h"
#include "support/world/World.h"
#include "windows/Windows.h"

struct TRecordingDisplay : TDisplay {
    void PlaySound(std::string_view alias) override { Sounds.emplace_back(alias); }
    Lines Sounds;
};

class Screens : public World {
protected:
    /// The player is Caldrevin, and looks at the map.
    Screens() {
        inoUseNewWindowsCW = inoUseNewMsgWindows = inoUseNewEntryMenus = inoEnableMultiMode = true;
        SetDisplay(&Recorder);
        Windows.SetRows(GetWindowRows());
        MakeWindows();
        GameSim->PlayerFaction = &Nation("CDV");
        GameStates.ToState(stMilitary);
        GameStates.Show(stMainMenu, false);
        Recorder.Sounds.clear();
    }
    ~Screens() override {
        Screen = {};
        RenderInfos = {};
        OpenStates = {};
        GameStates = {};
        Windows.Destroy();
        Widgets.Clear();
        SetDisplay(nullptr);
    }

    static void Open(std::initializer_list<int> states) {
        for (const int state : states) GameStates.Show(state, true);
    }
    static bool IsOpen(int state) { return OpenStates.IsInState(state); }
    static Lines GetOpen() {
        Lines open;
        for (int state = stNone; state <= LastState; ++state)
            if (IsOpen(state)) open.emplace_back(OpenStates.GetStateName(state));
        return open;
    }

    static constexpr int LastState = stGUIAllyRequest;
    TRecordingDisplay Recorder;

private:
    struct TEmpty : TGUIWindow {
        using TGUIWindow::TGUIWindow;
    };

    void MakeWindows() {
        const auto name = [](int state) { return Concat("Window", state); };
        std::string forms;
        for (int state = stModelDetail; state <= LastState; ++state)
            if (const std::string_view known = OpenStates.GetStateName(state); !known.empty())
                forms +=
                    Concat("object F: TMainForm\n  Caption = '", name(state), "'\n  object Data: TZekDxFormDataD\n",
                           "    GameState = ", known, "\n    UID = ", 50100 + state, "\n  end\nend\n");
        Folder.Write("Forms/All.dfm", forms);
        Widgets.Load(Folder.GamePath("Forms"), 1024);
        for (int state = stModelDetail; state <= LastState; ++state)
            if (!OpenStates.GetStateName(state).empty())
                Windows.Add(state, TWindowPtr(new TEmpty(name(state)), [](TGUIWindow* gone) { delete gone; }));
    }
};
