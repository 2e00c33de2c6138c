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
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"

#include <algorithm>

namespace {

int SizeOr(int size, int usual) {
    return size == 0 ? usual : size;
}

/// The layouts are made for pictures between these sizes. To a smaller screen, and to a far larger one, the picture is
/// scaled as a whole.
TSize ChoosePictureFor(TSize screen) {
    constexpr TSize smallest{1024, 720}, largest{1920, 1080};
    constexpr double farLarger = 1.5;
    const auto scaleOf = [screen](TSize picture) {
        return std::min(double(screen.Width) / picture.Width, double(screen.Height) / picture.Height);
    };
    const double scale = scaleOf(largest) >= farLarger ? scaleOf(largest) : std::min(scaleOf(smallest), 1.0);
    return scale > 0 ? TSize{Round(screen.Width / scale), Round(screen.Height / scale)} : screen;
}

/// Unlike in the other settings, "//" starts no comment here.
void LoadDisplayOptions() {
    const TSize desktop = Display().DesktopSize();
    const DataFile file(SettingsFolder + "\\Display.opt");
    Windowed = file.Flag("Windowed", Windowed);
    Borderless = file.Flag("Borderless", Borderless);
    FullScreen = file.Flag("FullScreen", FullScreen);
    const TSize usual = CoversScreen() ? ChoosePictureFor(desktop) : desktop;
    ScreenWidth = SizeOr(file.SafeInt("ScreenWidth"), usual.Width);
    ScreenHeight = SizeOr(file.SafeInt("ScreenHeight"), usual.Height);
    if (const auto cursor = file.Find("Cursor")) SoftwareCursor = *cursor == "Software";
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
