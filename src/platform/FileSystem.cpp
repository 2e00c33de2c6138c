// Reading, replacing and removing files and folders.
#include "platform/FileSystem.h"

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr mode_t NewFileMode = 0666, PermissionBits = 0777;
/// With the number of the process, the name of a file that is still being written.
constexpr std::string_view UnfinishedPrefix = ".new-";

std::optional<std::string> FullDiskPathPart;

class OpenFile {
public:
    OpenFile(const std::string& realPath, int flags) { Open(realPath, flags); }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    ~OpenFile() { Close(); }

    void Open(const std::string& realPath, int flags) {
        Handle = open(realPath.c_str(), flags | O_CLOEXEC, NewFileMode);
    }
    bool IsOpen() const { return Handle >= 0; }
    /// Some file systems only report a full disk here.
    bool Close() { return IsOpen() && close(std::exchange(Handle, -1)) == 0; }

    int Handle;
};

std::optional<struct stat> Status(const std::string& realPath) {
    struct stat status;
    if (stat(realPath.c_str(), &status) != 0) return std::nullopt;
    return status;
}

bool WriteAll(const OpenFile& file, std::string_view path, std::string_view bytes) {
    const bool full = FullDiskPathPart && path.find(*FullDiskPathPart) != path.npos;
    if (full) bytes = bytes.substr(0, bytes.size() / 2);
    while (!bytes.empty()) {
        const ssize_t written = write(file.Handle, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes.remove_prefix(written);
    }
    return !full;
}

/// What killed processes were writing in the folder.
void RemoveUnfinishedFiles(const fs::path& folder) {
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (!name.starts_with(UnfinishedPrefix)) continue;
        const pid_t writer = std::atoi(name.c_str() + UnfinishedPrefix.size());
        if (writer == getpid() || (writer > 0 && kill(writer, 0) != 0 && errno == ESRCH)) unlink(entry->path().c_str());
    }
}

void RemoveAllBelow(const fs::path& folder) {
    std::error_code error;
    fs::permissions(folder, fs::perms::owner_all, fs::perm_options::add, error);
    std::vector<fs::path> entries;
    for (fs::directory_iterator entry(folder, error), end; entry != end; entry.increment(error))
        entries.push_back(entry->path());
    for (const fs::path& entry : entries) {
        if (fs::is_directory(fs::symlink_status(entry, error))) RemoveAllBelow(entry);
        fs::remove(entry, error);
    }
}

} // namespace

bool IsFile(std::string_view path) {
    const auto status = Status(RealPath(path));
    return status && S_ISREG(status->st_mode);
}

bool IsFolder(std::string_view path) {
    const auto status = Status(RealPath(path));
    return status && S_ISDIR(status->st_mode);
}

bool IsLink(std::string_view path) {
    std::string real = RealPath(path);
    while (real.ends_with('/')) real.pop_back(); // with it, the system would follow the link
    struct stat status;
    return lstat(real.c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

bool IsRefused(std::string_view path) {
    const int mode = IsFolder(path) ? R_OK | X_OK : R_OK;
    return access(RealPath(path).c_str(), mode) != 0 && errno == EACCES;
}

bool MayWriteIn(std::string_view folder) {
    return IsFolder(folder) && access(RealPath(folder).c_str(), W_OK | X_OK) == 0;
}

std::optional<std::int64_t> WriteTime(std::string_view path) {
    const auto status = Status(RealPath(path));
    if (!status) return std::nullopt;
    return status->st_mtime;
}

std::optional<std::string> ReadFile(std::string_view path, std::size_t limit) {
    // Without O_NONBLOCK, opening a named pipe would wait for a writer.
    constexpr int flags = O_RDONLY | O_NONBLOCK;
    OpenFile file(PathAsWritten(path), flags);
    if (!file.IsOpen()) file.Open(RealPath(path), flags); // a search, which most paths don't need
    struct stat status;
    if (!file.IsOpen() || fstat(file.Handle, &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;

    std::string bytes(std::min<std::size_t>(status.st_size, limit), '\0');
    std::size_t filled = 0;
    while (filled < bytes.size()) {
        const ssize_t got = read(file.Handle, bytes.data() + filled, bytes.size() - filled);
        if (got < 0 && errno == EINTR) continue;
        if (got < 0) return std::nullopt;
        if (got == 0) break;
        filled += got;
    }
    bytes.resize(filled);
    return bytes;
}

bool ReplaceFile(std::string_view path, std::string_view bytes) {
    const std::string target = RealPath(path);
    if (target.empty()) return false;
    const fs::path folder = fs::path(target).replace_filename(".");
    RemoveUnfinishedFiles(folder);
    const std::string fresh =
        fs::path(target).replace_filename(std::string(UnfinishedPrefix) + std::to_string(getpid()));
    OpenFile file(fresh, O_WRONLY | O_CREAT | O_EXCL);
    if (!file.IsOpen()) return false;

    const auto old = Status(target);
    if (old) fchmod(file.Handle, old->st_mode & PermissionBits);
    // Where a crash could cost an old file, the new one must be on the disk before it takes the name.
    const bool replaced = WriteAll(file, path, bytes) && (!old || fdatasync(file.Handle) == 0) && file.Close() &&
                          std::rename(fresh.c_str(), target.c_str()) == 0;
    if (!replaced) unlink(fresh.c_str());
    return replaced;
}

bool AppendToFile(std::string_view path, std::string_view bytes) {
    OpenFile file(RealPath(path), O_WRONLY | O_CREAT | O_APPEND | O_NONBLOCK);
    return file.IsOpen() && WriteAll(file, path, bytes) && file.Close();
}

bool SyncToDisk(std::string_view path) {
    const OpenFile file(RealPath(path), O_RDONLY | O_NONBLOCK);
    // Some file systems cannot be asked for this.
    return file.IsOpen() && (fsync(file.Handle) == 0 || errno == EINVAL);
}

bool MakePrivate(std::string_view path) {
    constexpr mode_t forOwner = 0700;
    const OpenFile file(RealPath(path), O_RDONLY | O_CREAT | O_NONBLOCK);
    struct stat status;
    if (!file.IsOpen() || fstat(file.Handle, &status) != 0) return false;
    return (status.st_mode & PermissionBits & ~forOwner) == 0 || fchmod(file.Handle, status.st_mode & forOwner) == 0;
}

bool MakeFolders(std::string_view path) {
    std::error_code ignored;
    fs::create_directories(RealPath(path), ignored);
    return IsFolder(path);
}

bool Rename(std::string_view from, std::string_view to) {
    const std::string source = RealPath(from), target = RealPath(to);
    if (std::rename(source.c_str(), target.c_str()) == 0) return true;
    if (errno != EXDEV) return false;

    const std::optional<std::string> bytes = ReadFile(from);
    return bytes && ReplaceFile(to, *bytes) && RemoveFile(from);
}

bool RemoveFile(std::string_view path) {
    return unlink(RealPath(path).c_str()) == 0;
}

bool RemoveEmptyFolder(std::string_view path) {
    return rmdir(RealPath(path).c_str()) == 0;
}

bool RemoveTree(std::string_view path) {
    std::string root = RealPath(path);
    while (root.ends_with('/')) root.pop_back();
    if (root.empty()) return false;

    std::error_code error;
    if (fs::is_directory(fs::symlink_status(root, error))) RemoveAllBelow(root);
    fs::remove(root, error);
    return !fs::exists(fs::symlink_status(root, error));
}

FolderLock::FolderLock(std::string_view folder)
    : Handle(open(RealPath(folder).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
      HeldByAnother(Handle >= 0 && flock(Handle, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {}

FolderLock::~FolderLock() {
    if (Handle >= 0) close(Handle);
}

FullDisk::FullDisk(std::string_view pathPart) {
    FullDiskPathPart = pathPart;
}

FullDisk::~FullDisk() {
    FullDiskPathPart.reset();
}

} // namespace platform
