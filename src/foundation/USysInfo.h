// The machine, its user and other programs. The clock is in platform/Clock.h, digests in platform/Digest.h.
#pragma once

#include "foundation/UTypes.h"

std::string GetUserNameText();
std::string GetComputerNameText();
/// "<product> (version <version>)"
std::string GetSystemVersionText();

/// In bytes; -1 when unknown.
std::int64_t GetProcessMemoryUse();
struct TMemoryStatus {
    std::int64_t TotalPhysical = 0, AvailablePhysical = 0, TotalSwap = 0, AvailableSwap = 0;
};
TMemoryStatus GetMemoryStatus();

bool IsDebuggerHooked();

/// Starts a program, or opens a document or address with the desktop's choice, and waits for its end.
/// A failure is shown in a message box.
bool ShellExecuteAndWait(std::string_view file, const Lines& arguments = {});

/// Where a program of this name last said it lives, with a final backslash; empty when it never did.
std::string GetAppPath(std::string_view programName);
/// Records ExeFolder as that place.
void RegisterAppPath(std::string_view programName);

/// Filled by the main window once there is a display. Drawing without a graphics card has only a driver.
struct TGraphicsInfo {
    std::string Adapter, DriverFile, DriverVersion;
    int TextureMemory = 0; ///< 0: not known
};
extern TGraphicsInfo GraphicsInfo;
