// The screen without its program, painted by the processor, and on it a world that the tools have made.
#pragma once

#include "Window.h"
#include "Worlds.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UTextDrawer.h"
#include "factions/UFactions.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "gui/UOpenStates.h"

/// The player has the world's first nation.
class TWorldOnScreen : public TDisplay {
public:
    TWorldOnScreen(const fs::path& build, const TGame& game) {
        game.StartProgramFor("Start");
        SetDisplay(this);
        Library.emplace(&Canvas, platform::GamePath((build / "sample/Graphics").string()));
        Media = &*Library;
        RenderInfos.ScreenWidth = Width;
        RenderInfos.ScreenHeight = Height;
        Fonts.Load(FontsFile());
        Require(LoadDefinitions(), "load the definitions");
        Root.emplace();
        Root->GameFileKind = GameFile::Host;
        Root->GameFilePath = platform::GamePath(game.HostFile("Start").string());
        Require(Root->UnSerialize(ReadGameFile(Root->GameFilePath)), "read the game");
        Root->PlayerFaction = Root->Factions->GetFactionByTag("AAA");
        Require(Root->PlayerFaction, "find the player");
    }
    ~TWorldOnScreen() override {
        Media = nullptr;
        SetDisplay(nullptr);
    }

    TSize MeasureText(const TZKFont& font, std::string_view text) const override {
        return MeasureDrawnText(font, text);
    }
    int GetOpenMapState() const override { return OpenStates.GetOpenSubState(); }
    std::optional<TRect> GetVisibleMapArea() const override { return RenderInfos.GetViewRect(); }

    platform::Window Window{OpenHidden()};
    platform::Canvas Canvas{Window};
    std::optional<TMediaLibrarian> Library;
    std::optional<TGameSim> Root;
};
