// The program as its player has it: a window on a real desktop, seen and handled only from outside.
#include "foundation/texts/UText.h"
#include "support/screen/Player.h"

#include <cstdlib>

namespace fs = std::filesystem;

namespace {

/// What the player does stands here as commands. The program takes its time, so each is repeated until it has worked.
constexpr std::string_view Session = R"sh(
./zek & program=$!
until_changed() { # FILE COMMAND: the game writes that file when the command has worked
    before=$(stat -c %Y%s "$1" 2>/dev/null)
    for try in $(seq 120); do
        [ "$(stat -c %Y%s "$1" 2>/dev/null)" = "$before" ] || return 0
        kill -0 $program || return 1
        eval "$2"
        sleep 0.5
    done
    echo "In vain: $2"
    return 1
}
until_changed Game/Settings/General.opt "xdotool mousemove $CONTINUE click 1" &&
    until_changed Game/Saves/Narrows/Narrows.hst "xdotool key ctrl+F9" &&
    for try in $(seq 120); do
        kill -0 $program 2>/dev/null || break
        xdotool key Escape
        sleep 0.5
        xdotool key Return
        sleep 0.5
    done
kill $program 2>/dev/null
wait $program || exit
mv 'Game/Logs/!Main log.txt' played
./zek & program=$!
xdotool search --sync --pid $program
kill $program # as the system does when the player logs out
wait $program
)sh";

constexpr TSize Desktop{1024, 600}, Picture{1229, 720}; ///< which is scaled to it

std::string PlaceOfContinue() {
    const TPoint place = Player(Picture).Find("GUIMainMenu.btnContinue");
    return Concat(place.X * Desktop.Width / Picture.Width, " ", place.Y * Desktop.Height / Picture.Height);
}

} // namespace

TEST(Window, IsClickedTypedInAndClosedFromOutside) {
    const std::string place = PlaceOfContinue();
    const TempFolder folder;
    const fs::path root = folder.Path();
    fs::copy(BuildDir() / "zek", root / "zek");
    fs::copy(BuildDir() / "sample", root / "Game", fs::copy_options::recursive | fs::copy_options::skip_symlinks);
    for (const char* name : {"Graphics", "Sounds"})
        fs::create_directory_symlink(fs::canonical(BuildDir() / "sample" / name), root / "Game" / name);
    fs::copy(BuildDir() / "started/Saves", root / "Game/Saves", fs::copy_options::recursive);
    folder.Write("ModPath.ini", "Game\n");
    folder.Write("Game/Settings/General.opt",
                 Concat(folder.Read("Game/Settings/General.opt"), "\r\nLastPlayedGame = CDV|",
                        folder.GamePath("Game/Saves/Narrows/Narrows.hst"), "\r\n"));
    folder.Write("session", Session);

    // The desktop's own libraries leak.
    const std::string command = Concat(
        "cd ", root.string(), " && env -u SDL_VIDEODRIVER -u SDL_RENDER_DRIVER ASAN_OPTIONS=detect_leaks=0 CONTINUE='",
        place, "' xvfb-run -a -s '-screen 0 ", Desktop.Width, "x", Desktop.Height, "x24' sh session >out 2>&1");
    EXPECT_EQ(std::system(command.c_str()), 0) << folder.Read("out");
    EXPECT_THAT(folder.Read("Game/Logs/!Main log.txt"), testing::HasSubstr("End of Log"));
    const std::string log = folder.Read("played");
    EXPECT_THAT(log, testing::HasSubstr("Starting Game"));
    for (const char* trouble : {"[Warning", "[Error", "[Critical", "Unable to find MediaInfo"})
        EXPECT_THAT(log, testing::Not(testing::HasSubstr(trouble)));
}
