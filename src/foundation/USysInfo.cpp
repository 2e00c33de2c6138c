// The machine, its user and other programs.
#include "foundation/USysInfo.h"

#include "foundation/display/UDisplay.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "platform/System.h"

TGraphicsInfo GraphicsInfo;

namespace {

/// Holds one file for each program, with the program's folder in it.
std::string AppPathsFolder() {
    return platform::StateFolder() + "\\ZEK\\AppPaths";
}

} // namespace

std::string GetUserNameText() {
    return platform::UserName();
}

std::string GetComputerNameText() {
    return platform::ComputerName();
}

std::string GetSystemVersionText() {
    return Concat(platform::SystemName(), " (version ", platform::SystemVersion(), ")");
}

std::int64_t GetProcessMemoryUse() {
    return platform::MemoryStatus().UsedByProcess;
}

TMemoryStatus GetMemoryStatus() {
    const platform::Memory memory = platform::MemoryStatus();
    return {memory.Total, memory.Available, memory.TotalSwap, memory.AvailableSwap};
}

bool IsDebuggerHooked() {
    return platform::IsBeingDebugged();
}

bool ShellExecuteAndWait(std::string_view file, const Lines& arguments) {
    const platform::RunResult result = platform::OpenWithDesktop(file, arguments, [] { Display().ProcessMessages(); });
    if (!result.Started) ZekShowMessage(result.Error);
    return result.Started;
}

std::string GetAppPath(std::string_view programName) {
    if (!IsPlainFileName(programName)) return {};
    return ReadFileBytes(JoinPath(AppPathsFolder(), programName)).value_or("");
}

void RegisterAppPath(std::string_view programName) {
    if (!IsPlainFileName(programName) || GetAppPath(programName) == ExeFolder || !CreateFolders(AppPathsFolder()))
        return;
    // Only a convenience for sibling programs: a failure is of no consequence.
    static_cast<void>(WriteFileBytes(JoinPath(AppPathsFolder(), programName), ExeFolder));
}
