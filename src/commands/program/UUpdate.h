// Looking for a newer version of the game, and opening pages of the web.
#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Opens the patch page; without sysSimpleUpdate, asks the maker's document of versions and starts the installed
/// updater when the player agrees. The program ends then.
void LaunchUpdater();
/// False when it was not told where to look.
bool CanLaunchUpdater();

/// The page of the community, which also offers newer versions. Tells the player when there is none.
void OpenPatchPage();

/// Only http and https addresses; they may be written with backslashes. False when nothing was opened.
bool OpenWebPage(std::string_view address);

struct TVersion {
    std::string Name, Version, Url;
};

/// The document of versions. It tells of several products.
class TRSSParser {
public:
    /// False when it could not be read.
    bool Parse();
    const std::vector<TVersion>& GetEntries() const { return Entries; }

private:
    std::vector<TVersion> Entries;
};
