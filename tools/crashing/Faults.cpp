// Preloaded into the host by tools/crash-test. It counts the calls that change files, and brings about one FAULT:
//   "kill N"  SIGKILL at the N-th of them; a write is half done by then
//   "full N"  the N-th call that needs room finds the disk full, and so do all later ones
//   "once N"  only that one does
//   "list"    none; each call is listed on descriptor 3 as "name needs-room path"
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <dlfcn.h>
#include <linux/fcntl.h>
#include <string>
#include <string_view>
#include <sys/types.h>

// The hooks have names of their own, so that they need not match the declarations of the C library.
#define REAL(name) reinterpret_cast<decltype(&Hook_##name)>(dlsym(RTLD_NEXT, #name))
#define HOOK(result, name, ...)                                                                                        \
    extern "C" result Hook_##name(__VA_ARGS__) __asm__(#name);                                                         \
    extern "C" result Hook_##name(__VA_ARGS__)

namespace {

constexpr int ListDescriptor = 3, MostDescriptors = 64;
constexpr std::size_t KindLength = 4;
enum class Room : bool { Unneeded, Needed };

const std::string_view Fault = std::getenv("FAULT") ? std::getenv("FAULT") : "none";
const int FaultAt = std::atoi(Fault.data() + KindLength);
int Calls = 0;

/// By descriptor; empty for those that the program did not open itself.
struct {
    std::string Path;
    bool Written = false;
} Files[MostDescriptors];

bool IsWritten(int file) {
    return file >= 0 && file < MostDescriptors && Files[file].Written;
}

bool IsNextKilled() {
    return Fault.starts_with("kill") && Calls + 1 == FaultAt;
}

bool Fails(const char* call, Room room, const std::string& path) {
    if (Fault == "list") dprintf(ListDescriptor, "%s %d %s\n", call, room == Room::Needed, path.c_str());
    if (IsNextKilled()) std::raise(SIGKILL);
    if (room == Room::Unneeded && !Fault.starts_with("kill")) return false;
    ++Calls;
    errno = ENOSPC;
    return Fault.starts_with("full") ? Calls >= FaultAt : Fault.starts_with("once") && Calls == FaultAt;
}

} // namespace

HOOK(int, open, const char* path, int flags, mode_t mode) {
    const bool creates = flags & O_CREAT;
    if (creates && Fails("open", Room::Needed, path)) return -1;
    const int file = REAL(open)(path, flags, mode);
    if (file >= 0 && file < MostDescriptors) Files[file] = {path, creates};
    return file;
}

HOOK(ssize_t, write, int file, const void* bytes, size_t count) {
    if (!IsWritten(file)) return REAL(write)(file, bytes, count);
    if (IsNextKilled()) REAL(write)(file, bytes, count / 2);
    return Fails("write", Room::Needed, Files[file].Path) ? -1 : REAL(write)(file, bytes, count);
}

HOOK(int, close, int file) {
    const int result = REAL(close)(file);
    if (!IsWritten(file)) return result;
    Files[file].Written = false;
    return Fails("close", Room::Needed, Files[file].Path) ? -1 : result;
}

// No power is cut here, so the run need not wait for the disk.
HOOK(int, fsync, int file) {
    return Fails("sync", Room::Needed, Files[file].Path) ? -1 : 0;
}

HOOK(int, fdatasync, int file) {
    return Hook_fsync(file);
}

HOOK(int, rename, const char* from, const char* to) {
    return Fails("rename", Room::Needed, std::string(from) + ' ' + to) ? -1 : REAL(rename)(from, to);
}

HOOK(int, mkdir, const char* path, mode_t mode) {
    return Fails("mkdir", Room::Needed, path) ? -1 : REAL(mkdir)(path, mode);
}

HOOK(int, unlink, const char* path) {
    return Fails("remove", Room::Unneeded, path) ? -1 : REAL(unlink)(path);
}

HOOK(int, remove, const char* path) {
    return Fails("remove", Room::Unneeded, path) ? -1 : REAL(remove)(path);
}

// A replay notes when it was made, and must be the same in every run.
HOOK(time_t, time, time_t* copy) {
    constexpr time_t Always = 1'000'000'000;
    return copy ? *copy = Always : Always;
}

// Nor need it wait before a write is tried again.
HOOK(int, nanosleep, const timespec*, timespec*) {
    return 0;
}
