// What the fuzzers have found in the files of a game's maker: each slip gets its line, and the game goes on.
#include "foundation/UFoundation.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "game/UDefinitions.h"
#include "host/UHost.h"
#include "shell/headless/UHeadless.h"
#include "support/world/World.h"

namespace {

struct TSlip {
    const char* Name;
    const char* Files;
    /// They take the place of the lines with the same keys, or are added.
    Lines KeyLines;
    /// Empty where the value is absurd but has a meaning.
    const char* Logged = "";
};

const TSlip Slips[] = {
    {"LinkToNoRegion", "GameData\\Regions\\*.rgn", {"Adjacency0 = 9999"}, "is linked to an unknown region: 9999"},
    {"CountOfSlots", "GameData\\Regions\\23*.rgn", {"DisplayNb = 2147483647"}, "Undefined Coordinate # 13"},
    {"AreaOfNoRegion", "GameData\\Areas.ini", {"ListParams = 6|2147483647"}, "unknown region: 2147483647"},
    {"AreasInEachOther",
     "GameData\\Areas.ini",
     {"ListParams = \2471|\2472|\2473|\2474|\2475|\2476|\2477|\2478|\2479|\24710|\24711|\24712|\24713|\24714"},
     "Too many sub-areas"},
    {"CountOfElements", "GameData\\Units\\000.uni", {"ModelType0 = 1|2147483647"}, "2147483647 corrected to 256"},
    {"SettingsThatCount",
     "Settings\\Game.opt",
     {"inoMaxScriptOptions = 2147483647", "stcCityMaxLevel = 2147483647", "supNbIter = -2147483647",
      "rgdMaxIterMultiplier = 1000000", "cbtNbRoundsPerDay = 2147483647"},
     "supNbIter is out of range, corrected to -100"},
    {"ElementsOfAbsurdQuality", "GameData\\Models\\*.mdl", {"TQ = 1000"}},
    {"EndlessSupply", "GameData\\Models\\*.mdl", {"SupplyStore = 100000000"}},
};

void PrintTo(const TSlip& slip, std::ostream* out) {
    *out << slip.Name;
}

class BadFiles : public World, public testing::WithParamInterface<TSlip> {
protected:
    void StartOnSpoiltCopy(const TSlip& slip) {
        Game.reset();
        std::filesystem::copy(BuildDir() / "sample", Folder.Path() / "Game", std::filesystem::copy_options::recursive);
        for (const std::string& path : FindFiles(JoinPath(Folder.GamePath("Game"), slip.Files))) {
            Lines lines = ReadLines(path).value();
            for (const std::string& keyLine : slip.KeyLines) {
                const auto sameKey = [&](const std::string& line) {
                    return TFileParser::KeyOfLine(line) == TFileParser::KeyOfLine(keyLine);
                };
                if (std::none_of(lines.begin(), lines.end(), sameKey)) lines.push_back(keyLine);
                std::replace_if(lines.begin(), lines.end(), sameKey, keyLine);
            }
            ASSERT_TRUE(WriteFileBytes(path, JoinLines(lines)));
        }
        ResetFoundation();
        ResetSettings();
        ASSERT_TRUE(SetGameFolder(Folder.GamePath("Game"), Folder.GamePath()) && StartProgram() && LoadDefinitions());
        Game = std::make_unique<TGameSim>();
    }
};

} // namespace

TEST_P(BadFiles, AreNamedInTheLogAndATurnIsHosted) {
    AllowLog("");
    ExpectLog(GetParam().Logged);
    ASSERT_NO_FATAL_FAILURE(StartOnSpoiltCopy(GetParam()));
    AllAI = true;
    RenewSeed = false;
    const std::string path = StartScenario("Lesson1");
    Raise("CDV", Rgn("Redferry"), {"LineBrigade", "SupplyTrain"}).Posture = Posture::Offensive;
    Raise("MRV", Rgn("Redferry"), {"MrvLineBrigade", "MrvFieldBattery"}).Entrenchment = 100'000; // as a script may
    GameSim->GameFileKind = GameFile::Host;
    ASSERT_TRUE(GameSim->Host->GenerateTurnFiles(ExtractFileDir(path)) && GameSim->OnLoadGame_FilePicked(path));
    EXPECT_TRUE(HostTurn());
}

INSTANTIATE_TEST_SUITE_P(Found, BadFiles, testing::ValuesIn(Slips), testing::PrintToStringParamName());
