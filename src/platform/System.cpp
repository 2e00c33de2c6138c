// What Linux tells about the machine and the user, and the starting of programs.
#include "platform/System.h"

#include "platform/CodePage.h"
#include "platform/FileSystem.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <malloc.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace platform {
namespace {

/// What follows the key in the first line that begins with it, without quotes.
std::string ValueInFile(const std::string& realPath, std::string_view key) {
    std::ifstream file(realPath);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(key)) continue;
        std::erase(line, '"');
        return line.substr(key.size());
    }
    return {};
}

/// -1 when the file does not say.
std::int64_t KilobytesAsBytes(const char* realPath, std::string_view key) {
    const std::string value = ValueInFile(realPath, key);
    return value.empty() ? -1 : std::atoll(value.c_str()) * 1024;
}

std::string Home() {
    if (const char* home = std::getenv("HOME"); home && *home) return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "";
}

std::string DesktopFolder(const char* variable, const char* belowHome) {
    const char* chosen = std::getenv(variable);
    return chosen && *chosen == '/' ? chosen : Home() + belowHome;
}

utsname Machine() {
    utsname machine{};
    uname(&machine);
    return machine;
}

void Print(std::FILE* stream, std::string_view text) {
    std::string line = WesternToUtf8(text) + '\n';
    std::erase(line, '\r');
    std::fwrite(line.data(), 1, line.size(), stream);
    std::fflush(stream);
}

/// As the system wants them: they point into the words.
std::vector<char*> ArgumentsOf(std::vector<std::string>& words) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    return arguments;
}

RunResult Spawn(std::vector<std::string> words, void (*meanwhile)()) {
    const std::vector<char*> argv = ArgumentsOf(words);
    pid_t child = 0;
    if (const int error = posix_spawnp(&child, argv[0], nullptr, nullptr, argv.data(), environ))
        return {.Error = Utf8ToWestern(std::strerror(error))};

    constexpr int pauseMicroseconds = 50'000;
    for (int status = 0;;) {
        const pid_t ended = waitpid(child, &status, meanwhile ? WNOHANG : 0);
        if (ended == child) return {.Started = true, .ExitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1};
        if (ended < 0 && errno != EINTR) return {.Started = true};
        if (meanwhile) {
            meanwhile();
            usleep(pauseMicroseconds);
        }
    }
}

} // namespace

std::string UserName() {
    const passwd* user = getpwuid(getuid());
    return user ? Utf8ToWestern(user->pw_name) : "";
}

std::string ComputerName() {
    return Utf8ToWestern(Machine().nodename);
}

std::string SystemName() {
    const std::string product = ValueInFile("/etc/os-release", "PRETTY_NAME=");
    return Utf8ToWestern(product.empty() ? Machine().sysname : product);
}

std::string SystemVersion() {
    return Utf8ToWestern(Machine().release);
}

std::string RealProgramPath() {
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored);
}

int ThreadNumber() {
    return gettid();
}

std::string ProgramFolder() {
    return GamePath(std::filesystem::path(RealProgramPath()).parent_path().native());
}

std::string DocumentsFolder() {
    constexpr std::string_view homeVariable = "$HOME";
    std::string folder =
        ValueInFile(DesktopFolder("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs", "XDG_DOCUMENTS_DIR=");
    if (folder.starts_with(homeVariable)) folder.replace(0, homeVariable.size(), Home());
    while (folder.ends_with('/')) folder.pop_back();
    return GamePath(folder.empty() ? Home() + "/Documents" : folder);
}

std::string StateFolder() {
    return GamePath(DesktopFolder("XDG_STATE_HOME", "/.local/state"));
}

std::string DataFolder() {
    return GamePath(DesktopFolder("XDG_DATA_HOME", "/.local/share"));
}

std::vector<std::string> CommandLine(int argc, const char* const* argv) {
    std::vector<std::string> arguments;
    for (int index = 1; index < argc; ++index)
        arguments.push_back(TryUtf8ToWestern(argv[index]).value_or(GamePath(argv[index])));
    return arguments;
}

Memory MemoryStatus() {
    const auto machine = [](std::string_view key) { return KilobytesAsBytes("/proc/meminfo", key); };
    return {machine("MemTotal:"), machine("MemAvailable:"), machine("SwapTotal:"), machine("SwapFree:"),
            KilobytesAsBytes("/proc/self/status", "VmRSS:")};
}

void UseLargePages() {
    constexpr std::size_t reserve = 1 << 30; ///< of addresses: memory is only taken where something is stored
    constexpr int largestOnHeap = 32 << 20, usualPad = 128 << 10;
    mallopt(M_MMAP_THRESHOLD, largestOnHeap);
    mallopt(M_TRIM_THRESHOLD, -1);
    mallopt(M_TOP_PAD, reserve);
    const char* const before = static_cast<char*>(sbrk(0));
    void* volatile first = std::malloc(2 * usualPad); // takes all of the reserve
    std::free(first);
    mallopt(M_TOP_PAD, usualPad);
    char* const end = static_cast<char*>(sbrk(0));
    const bool isReserved = end - before >= std::ptrdiff_t{reserve}; // not by the heap of a sanitizer
    if (isReserved) madvise(end - reserve, reserve, MADV_HUGEPAGE);
}

bool IsBeingDebugged() {
    return std::atoi(ValueInFile("/proc/self/status", "TracerPid:").c_str()) != 0;
}

void PrintLine(std::string_view text) {
    Print(stdout, text);
}

void PrintError(std::string_view text) {
    Print(stderr, text);
}

RunResult RunProgram(std::string_view program, const std::vector<std::string>& arguments, void (*meanwhile)()) {
    const bool isPath = program.find_first_of("\\/") != program.npos;
    std::vector<std::string> words{isPath ? RealPath(program) : WesternToUtf8(program)};
    for (const std::string& argument : arguments) words.push_back(WesternToUtf8(argument));
    return Spawn(std::move(words), meanwhile);
}

RunResult OpenWithDesktop(std::string_view target, const std::vector<std::string>& arguments, void (*meanwhile)()) {
    if (target.starts_with("https://") || target.starts_with("http://"))
        return Spawn({"xdg-open", WesternToUtf8(target)}, meanwhile);

    // As an absolute path it can be taken neither for an option nor for a program of the search path.
    std::error_code ignored;
    const std::string real = std::filesystem::absolute(RealPath(target), ignored);
    if (access(real.c_str(), F_OK) != 0) return {.Error = Utf8ToWestern(std::strerror(errno))};
    if (IsFile(target) && access(real.c_str(), X_OK) == 0) return RunProgram(GamePath(real), arguments, meanwhile);
    return Spawn({"xdg-open", real}, meanwhile);
}

bool StartProgram(const std::string& realPath, const std::vector<std::string>& realArguments,
                  const std::string& realFolder) {
    std::vector<std::string> words{realPath};
    words.insert(words.end(), realArguments.begin(), realArguments.end());
    const std::vector<char*> argv = ArgumentsOf(words);
    posix_spawn_file_actions_t folder;
    posix_spawnattr_t ownSession;
    posix_spawn_file_actions_init(&folder);
    posix_spawnattr_init(&ownSession);
    if (!realFolder.empty()) posix_spawn_file_actions_addchdir_np(&folder, realFolder.c_str());
    posix_spawnattr_setflags(&ownSession, POSIX_SPAWN_SETSID);
    pid_t child = 0;
    const bool started = posix_spawnp(&child, argv[0], &folder, &ownSession, argv.data(), environ) == 0;
    posix_spawnattr_destroy(&ownSession);
    posix_spawn_file_actions_destroy(&folder);
    // The system keeps what has ended until somebody has asked for it.
    if (started) std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return started;
}

bool OpenInBrowser(std::string_view address) {
    return StartProgram("xdg-open", {WesternToUtf8(address)}, {});
}

bool ShowFolder(std::string_view path) {
    std::error_code ignored;
    return IsFolder(path) && StartProgram("xdg-open", {std::filesystem::absolute(RealPath(path), ignored)}, {});
}

} // namespace platform
