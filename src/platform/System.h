// The machine, its user, this process and other programs. Texts and paths are in the game's form.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

std::string UserName();
std::string ComputerName();
std::string SystemName();
std::string SystemVersion();

/// Folders, without a final backslash.
std::string ProgramFolder();
/// The system's path of the program, and the number by which it knows the calling thread.
std::string RealProgramPath();
int ThreadNumber();
std::string DocumentsFolder();
/// Where programs keep this user's logs and the like.
std::string StateFolder();
/// Where they keep what must last, and where the trash is.
std::string DataFolder();

/// The arguments of main, without the program's name.
std::vector<std::string> CommandLine(int argc, const char* const* argv);

/// In bytes.
struct Memory {
    std::int64_t Total = 0, Available = 0, TotalSwap = 0, AvailableSwap = 0;
    /// -1 when unknown.
    std::int64_t UsedByProcess = -1;
};
Memory MemoryStatus();

/// From then on the system hands out memory in pieces of 2 MB, where it can. It takes longest over the number of
/// pieces, above all in virtual machines.
void UseLargePages();

bool IsBeingDebugged();

/// Each writes the text and a line end.
void PrintLine(std::string_view text);
void PrintError(std::string_view text);

struct RunResult {
    bool Started = false;
    int ExitCode = -1;
    /// Why it did not start.
    std::string Error{};
};
/// Starts a program, never through a shell, and waits for it, calling `meanwhile` every 50 ms. A bare name is looked
/// for on the search path.
RunResult RunProgram(std::string_view program, const std::vector<std::string>& arguments,
                     void (*meanwhile)() = nullptr);
/// The same; a file that is no program, or a web address, is opened with the desktop's choice.
RunResult OpenWithDesktop(std::string_view target, const std::vector<std::string>& arguments,
                          void (*meanwhile)() = nullptr);

/// Starts a program and goes on at once; it may outlive this one. The arguments reach it byte by byte. False when it
/// does not start.
bool StartProgram(const std::string& realPath, const std::vector<std::string>& realArguments,
                  const std::string& realFolder);
/// The same for a web address, which the desktop's browser shows.
bool OpenInBrowser(std::string_view address);
/// The same for a folder, which the desktop's file manager shows.
bool ShowFolder(std::string_view path);

} // namespace platform
