// Walking the files of a list of definitions, and the log lines that all lists share.
#include "rules/UDefList.h"

#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFiles.h"
#include "foundation/lists/UUIDObject.h"

namespace {

/// The folders in which no definition was found, by the lists that they should have filled.
std::unordered_map<const TDefListInfo*, std::string> EmptyFolders;

} // namespace

void TDefListInfo::ReportGap(int index, int uid) const {
    constexpr std::string_view usual =
        " structure has some discrepancies, make sure that 1 - the UID are numbered in sequence, 2 - Start from zero";
    const char* speaker = GapLoader ? GapLoader : Loader;
    const std::string text = GapIn ? Concat(GapIn, usual) : Gap;
    if (GapShowsItem)
        LogMsg({speaker, text, index, "UID:", uid}, Critical);
    else if (GapIndex)
        LogMsg({speaker, GapIndex, index, text}, Critical);
    else
        LogMsg({speaker, text}, Critical);
}

void TDefListInfo::ReportOutOfRange(int index, int count) const {
    if (const auto folder = EmptyFolders.find(this); count == 0 && folder != EmptyFolders.end())
        NoteNothingIn(folder->second);
    LogMsg({Getter, OutOfRange, index, count - 1}, Critical);
}

TDefScan::TDefScan(const TDefListInfo& info, std::string_view folder)
    : Info(info), Paths(FindFiles(Concat(folder, "\\*.", info.Extension), Recurse::Yes)) {
    if (Paths.empty())
        EmptyFolders[&info] = folder;
    else
        EmptyFolders.erase(&info);
}

const TDefFile* TDefScan::Next() {
    while (NextPath < Paths.size()) {
        const TDefFile& file = Current.emplace(Paths[NextPath++], Info.Loader);
        CurrentUID = file.Int("UID", NotANumber);
        if (CurrentUID == NotANumber) {
            if (Info.SkipsBadUID) {
                LogMsg({Info.Loader, Info.BadUID, file.Path()}, Critical);
                continue;
            }
            file.Complain(Info.BadUID);
        }
        if (!Taken.contains(CurrentUID)) return &file;
        ReportRedundantUID(CurrentUID, Info.DuplicateContext);
    }
    return nullptr;
}

void TDefScan::ReportFailure(const std::exception& failure) const {
    LogMsg({Info.Loader, "Exception caught:", failure.what(), Current ? Current->Path() : std::string()}, Critical);
}

void TDefScan::LogSummary() const {
    const std::string speaker = Concat(Info.Loader, " ");
    if (Info.Timed)
        LogMsg({speaker, Taken.size(), Info.Loaded, Paths.size(), Info.Files, Stopwatch.Milliseconds(), "ms"});
    else
        LogMsg({speaker, Taken.size(), Info.Loaded, Paths.size(), Info.Files});
}
