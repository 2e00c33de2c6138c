// Copying and starting the sample, and keeping its log in memory.
#include "support/Sample.h"

#include "foundation/UFoundation.h"
#include "foundation/ULog.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "game/UDefinitions.h"
#include "platform/Clock.h"
#include "platform/FileSystem.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace {

constexpr std::int64_t Noon = 1'000'036'800;
constexpr std::size_t KeptComplaints = 10;

std::deque<std::string> Complaints;

void Print(std::string_view line) {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
}

void Listen(LogLevel level, LogChannel, std::string_view line) {
    static const bool aloud = std::getenv("ZEK_FUZZ_LOG");
    if (level == Reporting) return;
    if (aloud) Print(line);
    if (Complaints.size() == KeptComplaints) Complaints.pop_front();
    Complaints.emplace_back(line);
    if (level == Critical && fuzz::CriticalLinesAreFindings) fuzz::Fail("A critical line.");
}

struct TCopy {
    TCopy() {
        std::string pattern = fs::temp_directory_path() / "zek-fuzz-XXXXXX";
        if (!mkdtemp(pattern.data())) fuzz::Fail("There is no temporary folder.");
        Root = pattern;
        Game = Root / "Game";
        fs::copy(ZEK_SAMPLE_DIR, Game, fs::copy_options::recursive);
    }
    ~TCopy() {
        std::error_code ignored;
        fs::remove_all(Root, ignored);
    }

    fs::path Root, Game;
};

const char* SeedsFolder() {
    return std::getenv("ZEK_FUZZ_SEEDS");
}

} // namespace

const fs::path& fuzz::GameDir() {
    static const TCopy copy;
    return copy.Game;
}

void fuzz::StartSample() {
    if (!TryStartSample()) Fail("The sample did not load.");
}

bool fuzz::TryStartSample() {
    SetLogListener(Listen);
    ResetFoundation();
    ResetSettings();
    ClearLocalStrings();
    const std::string folder = platform::GamePath(GameDir().string());
    if (!SetGameFolder(folder, folder) || !StartProgram()) return false;
    ResetLogs();
    platform::FixClock(Noon);
    return LoadDefinitions();
}

void fuzz::WriteBytes(const fs::path& file, std::string_view bytes) {
    fs::create_directories(file.parent_path());
    if (!(std::ofstream(file, std::ios::binary) << bytes << std::flush)) Fail("Cannot write " + file.string());
}

std::string fuzz::ReadBytes(const fs::path& file) {
    std::ostringstream bytes;
    bytes << std::ifstream(file, std::ios::binary).rdbuf();
    return bytes.str();
}

void fuzz::WriteSeedsIfAsked(void (*writeSeeds)()) {
    if (!SeedsFolder()) return;
    writeSeeds();
    std::exit(EXIT_SUCCESS);
}

void fuzz::AddSeed(std::string_view name, std::string_view bytes) {
    WriteBytes(fs::path(SeedsFolder()) / name, bytes);
}

void fuzz::Fail(std::string_view what) {
    for (const std::string& line : Complaints) Print(line);
    Print("FINDING: " + std::string(what));
    std::abort();
}
