// The lists of sounds, and what is done about those that cannot be played.
#include "drawing/UMediaLibrarian.h"
#include "foundation/UBaseSettings.h"
#include "foundation/texts/UText.h"
#include "platform/media/Audio.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/Support.h"

#include <cstdlib>

namespace {

/// A second of silence.
std::string Wav() {
    constexpr int rate = 8000;
    const auto number = [](int value, int size) {
        std::string bytes;
        for (int i = 0; i < size; ++i) bytes += char(value >> 8 * i);
        return bytes;
    };
    return Concat("RIFF", number(36 + rate, 4), "WAVEfmt ", number(16, 4), number(1, 2), number(1, 2), number(rate, 4),
                  number(rate, 4), number(1, 2), number(8, 2), "data", number(rate, 4), std::string(rate, '\x80'));
}

class Sounds : public testing::Test {
protected:
    Sounds() { setenv("SDL_AUDIODRIVER", "dummy", 1); }
    ~Sounds() override { ResetSettings(); }

    TempFolder Folder;
    TMediaLibrarian Media{nullptr, Folder.GamePath()};
};

} // namespace

TEST_F(Sounds, ANinthCopyTakesThePlaceOfTheOldest) {
    platform::Audio audio;
    ASSERT_TRUE(audio.IsOpen());
    const auto sound = audio.Load(Folder.Write("a.wav", Wav()));
    ASSERT_TRUE(sound);
    for (int copy = 1; copy <= 9; ++copy) audio.Play(*sound, 100);
    EXPECT_EQ(audio.CountPlaying(*sound), 8);
}

TEST_F(Sounds, AreListedUpToTheFirstGap) {
    Folder.Write("a.wav", Wav());
    Folder.Write("Sounds.ini", "Sound0 = a.wav\nSound1 = a.wav\nSound3 = a.wav\n");
    ExpectLog("2 sounds loaded.");
    EXPECT_TRUE(Media.InitializeSounds(Folder.GamePath()));
}

TEST_F(Sounds, ThoseThatCannotBePlayedAreSkipped) {
    Folder.Write("damaged.wav", "RIFF and no more");
    Folder.Write("Sounds.ini", "Sound0 = damaged.wav\nSound1 = missing.wav\n");
    Folder.Write("Musics.ini", "Music0 = CMN_ALL_Damaged\n");
    Folder.Write("CMN_ALL_Damaged.mp3", "no music");
    ExpectLog("missing.wav not found.");
    EXPECT_TRUE(Media.InitializeSounds(Folder.GamePath()));
    EXPECT_TRUE(Media.InitializeMusics(Folder.GamePath()));
    for (int time = 0; time < 3; ++time)
        for (const int number : {0, 1, 2, -5}) Media.PlaySoundIndex(number);
    EXPECT_EQ(CountLogged("Sound not loaded"), 1);
    ExpectLog("Error while playing music");
    for (int time = 0; time < 3; ++time) Media.PlayMusic(0, 100);
    EXPECT_EQ(CountLogged("Error while playing music"), 1);
    EXPECT_FALSE(Media.IsMusicPlaying());
}

TEST_F(Sounds, TheGameNeedsTheirList) {
    ExpectLog("Failed to find ini file for sounds");
    EXPECT_FALSE(Media.InitializeSounds(Folder.GamePath()));
    Media.PlaySoundIndex(0);
}
