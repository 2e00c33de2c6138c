// Starting the program and ending it.
#include "shell/UMain.h"

#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/clicks/UDialogs.h"
#include "commands/game/UReplayCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/program/UMultiplayer.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UParticles.h"
#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/USysInfo.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UDataFile.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "gui/UFrontEnd.h"
#include "gui/UScreenVariants.h"
#include "platform/Clock.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapTraffic.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "shell/USplash.h"
#include "shell/headless/UHeadless.h"
#include "windows/Windows.h"

namespace {

/// The cursor that the desktop shows while one has to wait.
constexpr int FirstOwnCursor = 10;

/// About as many as the pictures and the lists of definitions of a large game take.
constexpr int LoadingSteps = 40;

/// Of the areas that are marked for it, so that the first look at them does not stutter.
void LoadRegionPictures() {
    for (TRegionDef* region : RegionDefs)
        if (Areas.GetRegionCachePriority(region->UID) > 0) Media->GetTexture(region->GetBitmapName());
}

/// Without one of them the program ends at the first thing that it looks for in there.
void NoteMissingFolders() {
    for (const std::string* folder : {&GraphicsFolder, &SoundsFolder, &FrontEndFolder, &RegionsFolder})
        if (!FolderExists(*folder)) NoteLoss(Concat(WholePath(*folder), " is missing."));
}

/// Without any font the program would show empty buttons, and not even its message boxes could tell why.
bool CanWrite(const TDisplay& display) {
    const TZKFont* font = FontByID(Font::Text);
    return !font || display.MeasureText(*font, "ZEK").Width > 0;
}

/// Runs a step of the start and logs how long it took.
template <class Step>
void Timed(std::string_view name, Step&& step) {
    const TStopwatch stopwatch;
    step();
    LogMsg({name, stopwatch.Milliseconds(), "ms"});
}

// --- What the first picture tells of the lists of definitions

TSplash* Announcing = nullptr;

constexpr struct {
    std::string_view List;
    const std::string& Text;
    std::string_view Count;
} Announcements[] = {
    {"Areas", strLoadingEngine, " 2/3"},
    {"StrucDefs", strLoadingEngine, " 3/3"},
    {"DoodadDefs", strLoadingData, " 1/3"},
    {"RegionDefs", strLoadingData, " 2/3"},
};

void Announce(const char* list) {
    for (const auto& [name, text, count] : Announcements)
        if (name == list) Announcing->SetText(Concat(text, count));
    Announcing->Step();
}

/// On the largest screens the usual letters are too small to read, and whoever asks for it has larger ones everywhere.
/// Those of the windows grow with them, unless these are as large as can be already.
void LoadFonts() {
    constexpr int largeScreen = 2560;
    const bool isLargeScreen = ScreenWidth >= largeScreen;
    const auto load = [](bool larger) {
        const ScopedValue wanted(fntUse120DPI, larger);
        Fonts.Load(FontsFile());
    };
    WantsLargerWindows = fntUse120DPI;
    load(fntUse120DPI && isLargeScreen);
    if (!fntUse120DPI && !isLargeScreen) return;
    const TZKFonts ofWindows = std::exchange(Fonts, {});
    load(true);
    Fonts.TakeWindowSizes(ofWindows);
}

} // namespace

TMain::TMain() {
    SetDisplay(this);
}

TMain::~TMain() {
    FormDestroy();
    SetDisplay(nullptr);
}

// --- The start

void TMain::InstallUpdater() {
    for (const char* folder : {"Updater\\", ""}) {
        const std::string newer = Concat(ExeFolder, folder, "_Updater.exe");
        if (!FileExists(newer)) continue;
        platform::Rename(newer, Concat(ExeFolder, folder, "Updater.exe"));
        return;
    }
}

void TMain::OpenWindow() {
    platform::Window::Options options{.Title = strAppTitle, .Width = ScreenWidth, .Height = ScreenHeight};
    options.FullScreen = CoversScreen();
    options.Borderless = Borderless;
    Window = std::make_unique<platform::Window>(options);
    Window->SetIcon(JoinPath(GraphicsFolder, "logo_LightON.png"));
    Canvas = std::make_unique<platform::Canvas>(*Window);
    const platform::GraphicsDriver driver = Canvas->GetDriver();
    GraphicsInfo = {.Adapter = driver.Adapter, .DriverFile = driver.Name, .DriverVersion = driver.Version};
    LogMsg({"Graphics:", GraphicsInfo.DriverFile, GraphicsInfo.DriverVersion, GraphicsInfo.Adapter});
}

void TMain::LoadCursors() {
    const std::string path = JoinPath(GraphicsFolder, "Cursors\\Cursors.ini");
    if (!FileExists(path)) return;
    const DataFile file(path);
    if (!file.Find("number")) return;
    const int count = file.SafeInt("number");
    if (count < FirstOwnCursor) {
        LogMsg({"TMain.LoadCursors", "Incorrect File format Cursors.ini !"}, Error);
        return;
    }
    for (int number = 1; number <= count; ++number)
        if (const auto name = file.Find(std::to_string(number)))
            Window->LoadCursor(number, JoinPath(GraphicsFolder, *name));
}

void TMain::LoadMedia() {
    Library = std::make_unique<TMediaLibrarian>(Canvas.get(), GraphicsFolder, [](int) { Announcing->Step(); });
    Media = Library.get();
    Media->InitializeSounds(SoundsFolder);
    Media->InitializeMusics(MusicsFolder);
    Media->InitializeVoices(SoundsFolder);
    Media->PlayMusic(0, inoMusicVolume);
    ParticleDefs.Load(ParticlesFolder);
}

bool TMain::LoadGameData() {
    if (!LoadDefinitions(Announce)) return false;
    if (TexAtStart) LoadRegionPictures();
    Splash->SetText(Concat(strLoadingData, " 3/3"));
    const int width = Canvas->Size().Width, height = Canvas->Size().Height;
    WidgetHooks.ShowDelayedToolTip = ShowDelayedToolTip;
    WidgetHooks.CloseState = [](int state) { GameStates.OutState(state); };
    Timed("Buttons", [&] { Buttons.Load(FrontEndFolder, width); });
    Timed("Frontends Initializations", [&] { FrontEnds.Load(FrontEndFolder, width, height); });
    LogMsg({"Starting Game World"});
    Timed("Game World & attached DBs", [&] {
        Game = std::make_unique<TGameSim>();
        Windows.SetRows(GetWindowRows());
        Windows.Create();
    });
    return true;
}

bool TMain::Start(const Lines& arguments) {
    const TStopwatch stopwatch;
    InstallUpdater();
    if (!StartProgram()) return false;
    NoteMissingFolders();
    if (arguments.size() == 2 && SameText(arguments[0], "/updated")) ZekShowMessage(GetLocalString("strGameUpdated"));

    LoadFonts();
    if (!CanWrite(*this)) {
        platform::PrintError("ZEK finds no font on this system. Install one, for example DejaVu Sans.");
        return false;
    }
    OpenWindow();
    Splash = std::make_unique<TSplash>(*Window, *Canvas);
    Announcing = Splash.get();
    Splash->SetPicture({"FirstScreen.png", "FirstScreen.bmp"});
    Splash->SetMax(LoadingSteps);
    Splash->SetText("ZEK 2.0");
    LoadCursors();
    ApplyFullDebugToLogs(FullDebug);
    LogMsg({"Starting Media Librarian"});
    Timed("Media Librarian", [&] { LoadMedia(); });
    Splash->SetLabels(
        {.Contact = FormatLocal(strModDir, {ExtractFileName(ExtractFileDir(GameFolder()))}),
         .Status = FormatLocal(strUser, {GetUserNameText(), GetComputerNameText(), "_", GetSystemVersionText()}),
         .Version = strVersionLabel});
    Splash->SetTimedPicture({"TimedSplash.png", "TimedSplash.bmp"});
    Splash->SetPicture({ImgSplashScreen, "Splash.bmp", "Splash.png"});
    if (!LoadGameData()) return false;

    LogMsg({"Starting Renderer"});
    Renderer = std::make_unique<TRenderer>(*Canvas, &DataParser);
    Renderer->MapUID = FrontEndUID("MAINMAP");
    DataParser.Shown = &Renderer->GetThings();
    Splash.reset(); // its pictures are large
    ShowClosingPicture = [] { static_cast<TMain&>(Display()).ShowLogo(); };
    GlobalTimer.Start();
    RenderInfos.LastInputTime = platform::Milliseconds();
    LogMsg({"Starting Game ..."});
    LogMsg({"Global Load Time:", stopwatch.Milliseconds(), "ms"});
    return true;
}

bool TMain::Run(const Lines& arguments) {
    constexpr const char* unexpected = "Main unexpected exception";
    if (!Guarded({unexpected, Critical}, false, [&] { return Start(arguments); })) return false;
    while (!TerminationRequested) WaitForFrame();
    SaveBrightness();
    return !EndedByError();
}

// --- The end

void TMain::ShowLogo() {
    constexpr int LongestTime = 6000;
    TSplash logo(*Window, *Canvas);
    logo.SetPicture({JoinPath("Logos", ImgSplishScreen), ImgSplishScreen});
    logo.Wait(LongestTime);
}

void TMain::FormClose() {
    if (std::exchange(IgnoreNextClose, false)) return;
    if (!IsHosting()) {
        GameStates.Show(stLedger, false);
        if (GameStates.IsInSubState()) GameStates.ToMainMenu();
    }
    AskWhetherToQuit();
}

void TMain::SaveBrightness() {
    constexpr std::pair<const char*, const int&> Brightnesses[] = {{"BrigthnessLevel", BrigthnessLevel},
                                                                   {"MapBrigthness", MapBrigthness}};
    const std::string options = JoinPath(SettingsFolder, "Display.opt");
    for (const auto& [key, value] : Brightnesses)
        if (StrToIntDef(TFileParser::GetValue(options, key), 0) != value)
            TFileParser::WriteValue(options, key, std::to_string(value));
}

/// Nothing is left for whoever starts the program again in this process.
void TMain::FormDestroy() {
    ShowClosingPicture = nullptr;
    Windows.Destroy();
    MultiplayerShutdown(Parting::LoggedOut);
    FrontEnds.Clear();
    Buttons = {};
    ClearMapParticles();
    ReplayPlayer.Forget();
    ForgetSlots();
    Game.reset();
    Media = nullptr;
    Library.reset();
    Renderer.reset();
    OpenStates = {};
    GameStates = {};
    Screen = {};
    RenderInfos = {};
}
