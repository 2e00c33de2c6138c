// The sounds that the generator plays, and slips in their sources.
#include "support/Support.h"

#include "makegame/sounds/SoundTable.h"

#include <cstring>

using namespace makegame;
using testing::HasSubstr;

namespace {

std::vector<std::int16_t> SamplesOf(const std::string& wav) {
    constexpr std::size_t head = 44;
    std::vector<std::int16_t> samples((wav.size() - head) / 2);
    memcpy(samples.data(), wav.data() + head, samples.size() * 2);
    return samples;
}

} // namespace

TEST(SoundTable, ItsSoundsAreSoftAndBeginAndEndInSilence) {
    const TempFolder folder;
    folder.Write("data/Sounds.txt", "Silence ; -\nSalvo ; gun times=3 every=.2 + shot at=.1 level=4\n");
    folder.Write("data/music/CMN_ALL_Tune.txt", "@tempo 240\n@play A A\n== A\nharp .5 ; D4 F#4+A4:2 -\n");
    MakeSounds(folder.Path() / "data", folder.Path());
    EXPECT_EQ(folder.Read("Sounds.ini"), "Sound0 = Silence.wav\r\nSound1 = Salvo.wav\r\n");
    EXPECT_EQ(folder.Read("Musics.ini"), "Music0 = CMN_ALL_Tune.mp3\r\n");
    for (const char* name : {"Salvo.wav", "CMN_ALL_Tune.mp3"}) {
        const auto samples = SamplesOf(folder.Read(name));
        EXPECT_THAT(samples, testing::Each(testing::AllOf(testing::Gt(-16384), testing::Lt(16384)))) << name;
        EXPECT_THAT(samples, testing::Contains(testing::Gt(8000))) << name;
        EXPECT_EQ(samples.front(), 0);
        EXPECT_EQ(samples.back(), 0);
    }
}

TEST(SoundTable, ASlipNamesItsFileAndLine) {
    const std::pair<const char*, const char*> cases[] = {{"kazoo", "no instrument kazoo"},
                                                         {"drum at=soon", "\"soon\" is no number"},
                                                         {"drum at=-1", "at can't be below 0"},
                                                         {"drum loud=1", "unknown key loud"}};
    for (const auto& [recipe, reason] : cases) {
        const TempFolder folder;
        folder.Write("data/Sounds.txt", std::string("# Ours\nA ; ") + recipe + "\n");
        try {
            MakeSounds(folder.Path() / "data", folder.Path());
            ADD_FAILURE() << recipe;
        } catch (const TSlip& slip) {
            EXPECT_THAT(slip.what(), HasSubstr("Sounds.txt:2: "));
            EXPECT_THAT(slip.what(), HasSubstr(reason));
        }
    }
}

TEST(SoundTable, AScoreHasATempo) {
    for (const char* tempo : {"quick", "0", "-60"}) {
        const TempFolder folder;
        folder.Write("data/music/Tune.txt", std::string("@tempo ") + tempo + "\n@play A\n== A\nharp .5 ; D4 F4\n");
        EXPECT_THAT([&] { MakeSounds(folder.Path() / "data", folder.Path()); },
                    testing::ThrowsMessage<TSlip>(HasSubstr("Tune.txt:1: expected \"@tempo 60\"")))
            << tempo;
    }
}
