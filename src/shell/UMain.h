// The program with a window: its start, its frames, the player's input, and all that the rules ask of a screen.
#pragma once

#include "drawing/UFrameTimer.h"
#include "foundation/display/UDisplay.h"
#include "platform/media/Canvas.h"
#include "shell/UConsole.h"
#include "shell/UDataParser.h"

#include <deque>
#include <map>

class TGameSim;
class TMediaLibrarian;
class TSplash;

class TMain : public TDisplay {
public:
    /// The paths are set before (SetPaths), and the machine has a display.
    TMain();
    ~TMain() override;

    /// From the first picture until the player quits. `arguments` are those of the program. False when an error ended
    /// it.
    bool Run(const Lines& arguments = {});

    // --- Frames: shell/UMain_Frames.cpp
    void RenderFrame() override;
    void ShowFrames(int count) override;
    void ProcessMessages() override;

    // --- The game's wishes: shell/UMain_Display.cpp
    bool IsPresent() const override { return true; }
    void ClearSelection() override;
    void CentreMap(int x, int y) override;
    void ShowBombardment(int x, int y) override;
    void ShowPlanes(int x, int y) override;
    void OpenState(int state) override;
    void CloseState(int state) override;
    bool IsStateOpen(int state) const override;
    int GetOpenMapState() const override;
    std::string GetMainMapImage() const override;
    std::optional<TRect> GetVisibleMapArea() const override;
    std::optional<TMapOffset> GetMapOffset() const override;
    void SetMapOffset(TMapOffset offset) override;
    void RefreshWindow(std::string_view window) override;
    WidgetAnswer AlterWidget(std::string_view widget, WidgetChange change) override;
    void Notify(GameMoment moment) override;
    void SetStatusText(std::string_view text, int milliseconds = 0) override;
    void SetProgress(int done, int total) override;
    void PushCursor(int cursor) override;
    void PopCursor() override;
    MouseCursor GetCursor() const override;
    void SetCursor(MouseCursor cursor) override;
    TSize DesktopSize() const override;

    void PlaySound(std::string_view name) override;
    void PlaySoundIndex(int sound) override;
    void PlayBattleNoise(BattleNoise noise, int measure = 0) override;
    void PlayCombatVoice(int cry, std::string_view speaker, bool firstSide) override;
    std::optional<TSize> ImageSize(std::string_view name) const override;
    TSize MeasureText(const TZKFont& font, std::string_view text) const override;
    bool HasFontFace(std::string_view face) const override;
    void AddFontFile(std::string_view path) override;

    void OpenBattlePlanner(int factionUID, int regionUID) override;
    void FocusOnBattle(int x, int y) override;
    void AddParticle(int definition, int x, int y, int level) override;
    DialogButton ShowDialog(const TDialog& dialog) override;

    TRenderer& GetRenderer() { return *Renderer; }
    platform::Canvas& GetCanvas() { return *Canvas; }

protected:
    bool HasInput() const { return !Input.empty(); }
    /// After each frame that was drawn, also inside of long work.
    virtual void OnFrameShown() {}

private:
    // shell/UMain.cpp
    bool Start(const Lines& arguments);
    static void InstallUpdater();
    void OpenWindow();
    void LoadCursors();
    void LoadMedia();
    bool LoadGameData();
    void ShowLogo();
    /// The close box only asks whether to quit.
    void FormClose();
    static void SaveBrightness();
    void FormDestroy();

    // shell/UMain_Frames.cpp
    void WaitForFrame();
    void GlobalTimerTimer();
    void DrawFrame();
    void AppException(const std::exception& failure);

    // shell/UMain_Input.cpp
    /// Takes what the player did until that time, or until something happens.
    bool CollectInput(std::int64_t until = 0);
    bool IsAnswerAwaited() const;
    void TakeInput();
    void DropInput();
    void Handle(const platform::Event& event);
    void FormKeyDown(const platform::Event& event);
    void FormKeyUp(const platform::Event& event);

    std::unique_ptr<platform::Window> Window;
    std::unique_ptr<platform::Canvas> Canvas;
    std::unique_ptr<TSplash> Splash;
    std::unique_ptr<TMediaLibrarian> Library;
    std::unique_ptr<TGameSim> Game;
    TDataParser DataParser;
    TConsole Console;
    std::unique_ptr<TRenderer> Renderer;

    TFrameTimer GlobalTimer;
    std::deque<platform::Event> Input; ///< that no frame has seen yet
    std::map<int, int> HeldKeys;       ///< and the modifiers that were held when they went down
    TListThings Outlived;              ///< of frames that others were drawn after, while their clicks were handled
    std::int64_t LastFrame = 0;
    bool StatusChanged = false;
    bool IsMapNew = false;   ///< nobody has looked at it since it was loaded
    bool HasLeftOut = false; ///< the last frame: never two in a row
    int ErrorCount = 0;      ///< one is forgotten every now and then
    bool Inactive = false;
    int FramesBeforeRest = 0; ///< while the window is in the background
    bool IgnoreNextClose = false;

    void LetGaugeBeRead();
    int GaugeOpened = 0; ///< the frame

    void ShowCursor(int cursor);
    int Cursor = 0;
    std::vector<int> CursorsBefore; ///< what busy cursors have covered
};
