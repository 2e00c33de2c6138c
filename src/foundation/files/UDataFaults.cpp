// Remembering the first fault of the data, and of the game that is read with them.
#include "foundation/files/UDataFaults.h"

#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "platform/Clock.h"
#include "platform/CodePage.h"
#include "platform/FileSystem.h"

#include <algorithm>
#include <array>

namespace {

std::string FaultOfData, FirstLoss;

struct {
    std::string Path;
    std::int64_t Time = std::numeric_limits<std::int64_t>::min() / 2;
} LastRead;

bool HoldsRules(std::string_view path) {
    const std::array folders{&GameDataFolder, &SettingsFolder, &AliasesFolder, &EventsFolder, &IncludesFolder};
    return std::ranges::any_of(
        folders, [&](const std::string* folder) { return !folder->empty() && StartsWithText(path, *folder); });
}

std::string Lacking(std::string_view path) {
    return Concat(ShownPath(path), platform::IsFolder(path) ? " holds nothing that the game can use." : " is missing.");
}

} // namespace

void NoteUnreadable(std::string_view path) {
    if (FaultOfData.empty() && HoldsRules(path)) FaultOfData = Concat(ShownPath(path), " can't be read.");
}

void NoteMissing(std::string_view path) {
    if (FaultOfData.empty() && HoldsRules(path)) FaultOfData = Lacking(path);
}

void NoteFileRead(std::string_view path) {
    LastRead = {std::string(path), platform::Milliseconds()};
}

std::string FileJustRead() {
    constexpr std::int64_t soon = 100;
    return platform::Milliseconds() - LastRead.Time > soon ? "" : ShownPath(LastRead.Path);
}

void NoteLoss(std::string_view sentence) {
    if (FirstLoss.empty()) FirstLoss = sentence;
}

void NoteNothingIn(std::string_view folder) {
    NoteLoss(Lacking(folder));
}

void NoteUndefined(std::string_view folder, int uid) {
    // Only by the default settings does a game ask for something without a number.
    if (const std::string rules = JoinPath(SettingsFolder, "Game.opt"); uid < 0 && !FileExists(rules))
        return NoteLoss(Lacking(rules));
    NoteLoss(platform::IsFolder(folder) ? Concat(ShownPath(folder), " lacks number ", uid, ", which the game needs.")
                                        : Lacking(folder));
}

void ForgetLosses() {
    FirstLoss.clear();
}

TLossWatch::TLossWatch() : Before(std::exchange(FirstLoss, {})) {}

TLossWatch::~TLossWatch() {
    FirstLoss = std::move(Before);
}

const std::string& TLossWatch::GetLoss() const {
    return FirstLoss;
}

const std::string& DataFault() {
    return FaultOfData.empty() ? FirstLoss : FaultOfData;
}

void ForgetDataFaults() {
    FaultOfData.clear();
    FirstLoss.clear();
}

std::string ShownPath(std::string_view path) {
    std::string real = platform::RealPath(path);
    const std::string folder = platform::RealPath(GameFolder());
    if (!folder.empty() && real.starts_with(folder)) real.erase(0, folder.size());
    if (real.ends_with('/')) real.pop_back();
    return platform::Utf8ToWestern(real);
}

std::string WholePath(std::string_view path) {
    return platform::Utf8ToWestern(platform::RealPath(path));
}
