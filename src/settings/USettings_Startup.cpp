// The start of a run: from a bare program to one with logs, settings, texts and display options.
#include "settings/USettings.h"

#include "foundation/UGlobConst.h"
#include "foundation/UProfiler.h"
#include "foundation/USysInfo.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UDataFile.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"

#include <algorithm>

namespace {

constexpr int LowestFrequency = 75;
constexpr int KeepColorDepth = -1;

int SizeOrDesktop(int size, int desktop) {
    return size == 0 ? desktop : size;
}

int FrequencyOf(const DataFile& file) {
    const auto text = file.Find("ScreenFrequency");
    if (!text || SameText(*text, "DEFAULT")) return KeepFrequency;
    return std::max(LowestFrequency, SafeStrToInt(*text));
}

/// Unlike in the other settings, "//" starts no comment here.
void LoadDisplayOptions() {
    const TSize desktop = Display().DesktopSize();
    const DataFile file(SettingsFolder + "\\Display.opt");
    ScreenHeight = SizeOrDesktop(file.SafeInt("ScreenHeight"), desktop.Height);
    ScreenWidth = SizeOrDesktop(file.SafeInt("ScreenWidth"), desktop.Width);
    Windowed = file.Flag("Windowed", Windowed);
    Borderless = file.Flag("Borderless", Borderless);
    FullScreen = file.Flag("FullScreen", FullScreen);
    ScreenFrequency = FrequencyOf(file);
    if (const auto cursor = file.Find("Cursor")) SoftwareCursor = *cursor == "Software";

    // Only a switch of the mode leaves a size to go back to.
    DesktopWidth = FullScreen ? desktop.Width : ScreenWidth;
    DesktopHeight = FullScreen ? desktop.Height : ScreenHeight;
    if (FullScreen) SetDisplayMode(ScreenWidth, ScreenHeight, PermanentMode::No, KeepColorDepth, ScreenFrequency);
}

} // namespace

bool LoadStartupSettings() {
    Randomize();
    MoveLogsToLogsFolder();
    LogMsg({"User:", GetUserNameText(), "Computer:", GetComputerNameText()}, Reporting, PadFirst::No, ForceFlush::No,
           MainLog);

    LogMsg({"Loading general settings"});
    if (FindFiles(JoinPath(SettingsFolder, "*.opt")).empty()) NoteMissing(SettingsFolder);
    LoadSettings(SettingsFolder);
    LogMsg({"Loading Localized Strings"});
    LoadLocalStrings();
    LogMsg({"Loading Display Options"});
    LoadDisplayOptions();
    ChooseWeatherTags(AdvancedTerrains{weaAdvancedTerrains});

    LogMsg({"Entering DirectX Initializations"});
    return true;
}
