// Starting the program in folders of its own, and taking turns with it.
#include "support/screen/PlayedProgram.h"

#include "commands/UPanelSlots.h"
#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UFixedSeed.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "platform/Clock.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "settings/USettings.h"

#include <SDL_thread.h>
#include <fstream>

namespace fs = std::filesystem;

namespace {

constexpr std::int64_t Noon = 1'000'036'800;
constexpr std::uint32_t Seed = 4711;
constexpr auto LongestFrame = std::chrono::minutes(5);

LogListener Before = nullptr;

/// The program goes on without them, and says so quietly.
bool TellsOfLack(std::string_view line) {
    return ContainsStr(line, "Unable to find MediaInfo") || ContainsStr(line, "is missing.");
}

void Hear(LogLevel level, LogChannel channel, std::string_view line) {
    if (Before) Before(level == Reporting && TellsOfLack(line) ? Warning : level, channel, line);
}

/// As a first message, the task of the first day opens by itself, over the map. Here it comes after the reports, so
/// that it can be read but doesn't open.
void PutTaskLast(const TempFolder& folder) {
    constexpr std::string_view message = "    {Event}\r\n", task = "    {Event}\r\n    -1\r\n    0\r\n    67\r\n",
                               messageEnd = "{/Event}\r\n", lineEnd = "\r\n";
    const std::string game = "Saves/Narrows/Narrows.hst", before = folder.Read(game);
    std::string after, tasks;
    for (std::string_view rest = before; !rest.empty();) {
        const bool isMessage = rest.starts_with(message);
        const std::string_view end = isMessage ? messageEnd : lineEnd;
        const std::string_view part = rest.substr(0, std::min(rest.find(end), rest.size() - end.size()) + end.size());
        if (!isMessage) after += std::exchange(tasks, "");
        (part.starts_with(task) ? tasks : after) += part;
        rest.remove_prefix(part.size());
    }
    folder.Write(game, after);
}

/// What the program writes goes to the test's own folder.
void PrepareFolders(const TempFolder& folder, TSize window, std::string_view settings,
                    const std::function<void(TGameFiles&)>& change, std::string_view game) {
    TGameFiles files(folder.Path() / "Game");
    if (change) change(files);
    fs::copy(folder.Path() / "Game/Settings", folder.Path() / "Settings", fs::copy_options::recursive);
    fs::copy(BuildDir() / "started/Saves", folder.Path() / "Saves", fs::copy_options::recursive);
    if (folder.Has("Saves/Narrows")) PutTaskLast(folder); // not in a land of somebody's own
    if (!SetGameFolder(folder.GamePath("Game"), folder.GamePath())) throw TFault("No folder to play in");
    SettingsFolder = folder.GamePath("Settings");

    std::string display = folder.Read("Settings/Display.opt");
    for (std::string_view key : {"ScreenWidth", "ScreenHeight", "Windowed"})
        display = ReplaceEach(display, key, Concat("//", key));
    folder.Write("Settings/Display.opt", Concat("ScreenWidth = ", window.Width, "\r\nScreenHeight = ", window.Height,
                                                "\r\nWindowed = 1\r\n", display));
    // The last file wins.
    folder.Write("Settings/Zzz.opt", Concat("LastPlayedGame = CDV|", folder.GamePath(Concat("Saves/", game, '/', game)),
                                            ".hst\r\n", settings, "\r\n"));
}

} // namespace

TGameFiles::TGameFiles(fs::path folder) : Root(std::move(folder)) {
    fs::create_directory_symlink(BuildDir() / "sample", Root);
    MakeOwn(Root / "Scens"); // the editor writes there
}

/// A folder that only points to the sample's becomes one with pointers to its files.
void TGameFiles::MakeOwn(const fs::path& folder) const {
    if (folder != Root) MakeOwn(folder.parent_path());
    if (!fs::is_symlink(folder)) return;
    const fs::path samples = fs::canonical(folder);
    fs::remove(folder);
    fs::create_directory(folder);
    for (const auto& entry : fs::directory_iterator(samples))
        fs::create_symlink(entry.path(), folder / entry.path().filename());
}

std::string TGameFiles::Read(const std::string& name) const {
    std::ostringstream bytes;
    bytes << std::ifstream(Root / name, std::ios::binary).rdbuf();
    return bytes.str();
}

void TGameFiles::Write(const std::string& name, std::string_view bytes) {
    Remove(name);
    std::ofstream(Root / name, std::ios::binary) << bytes;
}

void TGameFiles::Remove(const std::string& name) {
    MakeOwn((Root / name).parent_path());
    fs::remove(Root / name);
}

void TGameFiles::AddEvent(std::string_view actions) {
    const std::string file = "Events/Narrows.sct";
    Write(file,
          Concat(Read(file),
                 "\r\nSelectFaction = CDV\r\nStartEvent = evt_Test|1|0|NULL|NULL|NULL|NULL\r\nConditions\r\nActions"
                 "\r\n",
                 actions, "\r\nEndEvent\r\n"));
}

void TGameFiles::TakeClassicPanels() {
    for (const char* folder : {"FrontEnd", "Settings"}) {
        Remove(folder);
        fs::create_directory_symlink(BuildDir() / "classic" / folder, Root / folder);
    }
}

TPlayedProgram::TPlayedProgram(TSize window, std::string_view settings, const std::function<void(TGameFiles&)>& change,
                               std::string_view game) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_RENDER_DRIVER", "software", 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    ResetFoundation();
    ForgetSlots(); // of tests without a program
    ResetSettings();
    ClearLocalStrings();
    SetDisplay(this);
    platform::FixClock(Noon);
    FixedSeed = Seed;
    PrepareFolders(Folder, window, settings, change, game);
    // A game that is deleted must not go to the trash of whoever runs the tests.
    setenv("XDG_DATA_HOME", (Folder.Path() / ".data").c_str(), 1);

    Before = SetLogListener(Hear);
    Thread = std::thread([this] { Live(); });
    WaitForProgram();
    if (Ended) {
        Thread.join();
        SetLogListener(Before);
        throw TFault(Concat("The program ended at its start", Succeeded ? "" : ", with an error"));
    }
    GetCanvas().PaintOnlyWhenRead();
    NextFrame();
}

TPlayedProgram::~TPlayedProgram() {
    Leaving = true;
    RequestTermination();
    MayGoOn.release();
    Thread.join();
    SetLogListener(Before);
}

void TPlayedProgram::Live() {
    Succeeded = Guarded({"The program", Critical}, false, [this] { return Run(); });
    SDL_TLSCleanup(); // what the system's library keeps for this thread
    Ended = true;
    HasStopped.release();
}

void TPlayedProgram::OnFrameShown() {
    if (Leaving) return;
    HasStopped.release();
    MayGoOn.acquire();
}

void TPlayedProgram::WaitForProgram() {
    if (HasStopped.try_acquire_for(LongestFrame)) return;
    platform::PrintError("The program has shown no frame for minutes.");
    std::abort();
}

void TPlayedProgram::NextFrame() {
    if (Ended) return;
    MayGoOn.release();
    WaitForProgram();
}

void TPlayedProgram::Settle() {
    constexpr int Patience = 200;
    NextFrame();
    for (int frame = 0; HasInput() && !Ended && frame < Patience; ++frame) NextFrame();
    NextFrame();
}

void TPlayedProgram::PlaySound(std::string_view name) {
    Sounds.emplace_back(name);
    TMain::PlaySound(name);
}

void TPlayedProgram::PlaySoundIndex(int sound) {
    if (sound >= 0) Sounds.push_back(std::to_string(sound));
    TMain::PlaySoundIndex(sound);
}

DialogButton TPlayedProgram::ShowDialog(const TDialog& dialog) {
    for (auto box = Boxes.begin(); box != Boxes.end(); ++box) {
        if (!ContainsStr(dialog.Text, box->Text)) continue;
        const DialogButton answer = box->Answer;
        Boxes.erase(box);
        return answer;
    }
    Hear(Warning, MainLog, Concat("Unexpected message box: ", dialog.Text));
    return TDisplay::ShowDialog(dialog);
}
