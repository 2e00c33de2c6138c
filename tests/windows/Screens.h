// A little world with a screen before it: windows without widgets, and the sounds that are played.
#pragma once

#include "commands/UScreen.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "settings/UInterfaceSettings.h"
#include "support/world/World.h"
#include "windows/UGameStates.h"
#include "windows/UWindowRegistry.h"

struct TRecordingDisplay : TDisplay {
    void PlaySound(std::string_view alias) override { Sounds.emplace_back(alias); }
    Lines Sounds;
};

class Screens : public World {
protected:
    /// Every state that has a window gets an empty one. The player is Caldrevin, and looks at the map.
    Screens() {
        inoUseNewWindowsCW = inoUseNewMsgWindows = inoUseNewEntryMenus = inoEnableMultiMode = true;
        SetDisplay(&Recorder);
        for (int state = stModelDetail; state <= stGUIAllyRequest; ++state) Windows.Add(state, MakeWindow<TEmpty>());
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
        SetDisplay(nullptr);
    }

    struct TEmpty : TGUIWindow {
        TEmpty() : TGUIWindow("") {}
    };

    static void Open(std::initializer_list<int> states) {
        for (const int state : states) GameStates.Show(state, true);
    }
    static bool IsOpen(int state) { return OpenStates.IsInState(state); }

    TRecordingDisplay Recorder;
};
