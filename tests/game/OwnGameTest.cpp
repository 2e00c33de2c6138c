// Games that somebody has made himself are played for two years, and loaded again.
#include "factions/UFaction.h"
#include "factions/economy/UStockArrival.h"
#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"
#include "support/Support.h"
#include "world/regions/URegionCommon.h"
#include "world/structures/UStructures.h"
#include "world/views/URegion.h"

#include <fstream>
#include <regex>

namespace {

namespace fs = std::filesystem;

constexpr int TwoYears = 24;

class OwnGame : public testing::Test {
protected:
    ~OwnGame() override {
        Game.reset();
        ResetFoundation();
    }

    /// Makes the game folder of the sources with the tools, as ./play does.
    void Make(const fs::path& sources, std::string_view options = "") const {
        const fs::path tools = BuildDir() / "tools", game = Folder.Path() / "Game";
        Run(Concat((tools / "makegame").string(), " --data ", sources.string(), " --out ", game.string(), " ",
                   options));
        Run(Concat((tools / "makescenarios").string(), " ", game.string(), " ", game.string()));
    }

    /// The computer plays for everybody.
    void Start(std::string_view scenario, std::string_view playerTag) {
        Game.reset();
        ResetFoundation();
        ResetSettings();
        ClearLocalStrings();
        SetGameFolder(Folder.GamePath("Game"), Folder.GamePath());
        ASSERT_TRUE(StartProgram() && LoadDefinitions());
        AIActivated = AllAI = true;
        Game = std::make_unique<TGameSim>();
        ASSERT_TRUE(Game->OnNewGame_FilePicked(JoinPath(ScensFolder, Concat(scenario, ".scn"))));
        const TFaction& player = Need(Game->Factions->GetFactionByTag(playerTag), "the player's nation");
        ASSERT_TRUE(Game->OnNewGame_FactionPicked(player.UID));
    }

    void Play(int turns) {
        for (int turn = 1; turn <= turns; ++turn) {
            SCOPED_TRACE(Concat("turn ", turn));
            ASSERT_EQ(Game->EndTurn(), EndTurnResult::Hosting);
            while (Game->Host->Hosting) ASSERT_TRUE(Game->Host->MakeStep());
            const std::string turnFile = Game->GameFilePath;
            ASSERT_TRUE(Game->OnLoadGame_FilePicked(turnFile));
        }
    }

    static void Run(const std::string& command) {
        ASSERT_EQ(std::system((command + " >/dev/null").c_str()), 0) << command;
    }

    TempFolder Folder;
    std::unique_ptr<TGameSim> Game;
};

/// The block of the document that has the line, without its fences.
std::string ExampleWith(const std::string& line) {
    std::ostringstream text;
    text << std::ifstream(SourceDir() / "docs/making-a-game.md").rdbuf();
    const std::string document = text.str(), fence = "```\n";
    const std::size_t at = document.find(line), start = document.rfind(fence, at) + fence.size();
    return document.substr(start, document.find(fence, at) - start);
}

/// They make its research, a decision and a hazard run the events that stand in files of their own.
constexpr std::string_view Troubles = "AddMapAlea = -1;$aleCholera;1\n"
                                      "SelectFaction = CDV\n"
                                      "@force Crownharbour ; Depot ; land, fixed 999 ; Militia 10\n"
                                      "ChgRgnDecisionFP = $rgdAgitators|99\n"
                                      "SelectRegion = $rgnDustmarket\n"
                                      "AddRgnDecisionAct = $rgdAgitators;CURRENT\n";

TEST_F(OwnGame, TheSmallestScenarioOfTheDocumentsIsPlayedWithoutAHistory) {
    std::string scenario = ExampleWith("ScenName = River.scn");
    scenario.insert(scenario.find("SetAllRegionsToDefaultOwner"), Troubles);
    const fs::path data = Folder.Path() / "data";
    fs::copy(SourceDir() / "data", data, fs::copy_options::recursive);
    Folder.Write("data/scenarios/River.ini", scenario);
    const std::string decisions = "data/lists/Decisions.txt", chance = "BaseSuccess = ";
    Folder.Write(decisions, std::regex_replace(Folder.Read(decisions), std::regex(chance + "\\d+"), chance + "100"));
    Make(data);
    Start("River", "CDV");
    Play(TwoYears);
    const std::string saved = Folder.Read("Saves/River/River.hst");
    for (const char* event : {"evt_LongRangeRifles", "evt_Agitation", "evt_CholeraPanic"})
        EXPECT_TRUE(ContainsStr(saved, event)) << event;
}

/// An example goes to the end of its file, or before a text there.
constexpr struct {
    const char *File, *Example, *Before;
} Saltspire[] = {
    {"lists/Factions.txt", "== SAL : ORM"},
    {"pictures/Nations.txt", "@flag SAL"},
    {"lists/Models.txt", "== SalMiners"},
    {"lists/Units.txt", "== SalMinerBrigade"},
    {"lists/Models.txt", "ShortName = Rooke"},
    {"lists/Units.txt", "ModelType0 = $mdlSalRooke"},
    {"lists/Rulers.txt", "== SalBrine"},
    {"pictures/Nation.txt", "|SalBrine:SAL", "\nRuler_{rulers}_Small.png"},
    {"scenarios/Saltspire.inc", "SetUnitPoolInfos = $uniSalMinerBrigade"},
    {"scenarios/Narrows.ini", "CreateFaction = SAL", "SetAllRegionsToDefaultOwner"},
    {"files/Events/Narrows.sct", "StartEvent = evt_SilverVein"},
    {"files/Events/Narrows.sct", "StartEvent = evt_SilverSold"},
    {"strings/campaign.txt", "strSilver = "},
};

/// What the land of Saltspire has under Caldrevin, on which the nation rises in the second month of another game.
constexpr std::string_view LandOfOthers =
    "@land Saltspire ; 90 ; 40 ; Track ; 0\n"
    "@people Saltspire ; 0 260 50 14 2 1 ; 55 ; 25 ; Westlander 100 ; Hearth 100\n"
    "@works Saltspire ; MineralMine ; Minerals 2\n";
constexpr std::string_view Rising = "SelectFaction = CDV\n"
                                    "StartEvent = evt_Rising|1|0|NULL|NULL|NULL|NULL\n"
                                    "Conditions\n"
                                    "MinDate = 1001/05/01\n"
                                    "Actions\n"
                                    "CreateFaction = SAL\n"
                                    "Risen.inc\n"
                                    "EndEvent\n";

void AddRising(const TempFolder& folder) {
    std::string scenario = ExampleWith("ScenName = River.scn");
    const std::string before = "Caldrevin.inc\n";
    folder.Write("data/scenarios/River.ini", scenario.insert(scenario.find(before) + before.size(), LandOfOthers));
    folder.Write("data/files/Events/River.sct", Rising);
    const std::string risen = std::regex_replace(folder.Read("data/scenarios/Saltspire.inc"),
                                                 std::regex("@people.*\n@works.*\n"), ExampleWith("; City 2 ;"));
    folder.Write("data/scenarios/Risen.inc", risen);
}

TEST_F(OwnGame, TheNationOfTheDocumentsHearsOfItsEventsAndCanRiseLater) {
    const fs::path data = Folder.Path() / "data";
    fs::copy(SourceDir() / "data", data, fs::copy_options::recursive);
    const std::string old = "data/scenarios/Caldrevin.inc";
    Folder.Write(old, std::regex_replace(Folder.Read(old), std::regex("@\\w+ Saltspire.*"), ""));
    for (const auto& [name, example, before] : Saltspire) {
        const std::string file = Concat("data/", name);
        std::string text = Folder.Has(file) ? Folder.Read(file) : "", added = ExampleWith(example);
        if (added.starts_with('|')) added.pop_back(); // it stays on the line
        text.insert(before ? text.find(before) : text.size(), added);
        Folder.Write(file, text);
    }
    AddRising(Folder);
    Make(data);
    Start("Narrows", "SAL");
    Play(1);
    const std::string saved = Folder.Read("Saves/Narrows/Narrows.hst");
    for (const char* news : {"The miners have struck silver.", "Silver for sale"})
        EXPECT_TRUE(ContainsStr(saved, news)) << news;

    Start("River", "CDV");
    Play(4);
    const TFaction& risen = Need(Game->Factions->GetFactionByTag("SAL"), "the new nation");
    const TRegion& land = Need(risen.GetCapitalRegion(), "its capital");
    EXPECT_EQ(land.GetName(), "Saltspire");
    EXPECT_EQ(land.Control, 100);
    EXPECT_LT(land.GetCmn().GetPopTotal(), 400) << "its people are still the same";
}

constexpr std::pair<const char*, const char*> OwnLand[] = {{"map/regions.txt", "0 ; Nowhere"},
                                                           {"map/grid.txt", "0aaaaa"},
                                                           {"map/areas.txt", "Mainland ;"},
                                                           {"files/GameData/TradeAreas.ini", "$areaMainland|"},
                                                           {"scenarios/Realm.inc", "ChangeWSUPool = 40"},
                                                           {"scenarios/Vales.ini", "ScenName = Vales.scn"}};

TEST_F(OwnGame, TheLandOfTheDocumentsTakesThePlaceOfTheSamples) {
    fs::copy(SourceDir() / "data", Folder.Path() / "data", fs::copy_options::recursive);
    Folder.Write("Clear.sh", ExampleWith("find scenarios"));
    Run(Concat("cd ", Folder.Path().string(), " && sh -e Clear.sh"));
    for (const auto& [file, example] : OwnLand) // whose lands may have names of all kinds
        Folder.Write(Concat("data/", file),
                     std::regex_replace(ExampleWith(example), std::regex("Hollin"), "the Côte-Dorée"));
    Make(Folder.Path() / "data");
    Start("Vales", "CDV");
    EXPECT_EQ(sysGameSimWidth, 16 * 128);
    EXPECT_EQ(sysGameSimHeight, 10 * 128);
    Play(3);
    const TFaction& player = Need(Game->Factions->GetFactionByTag("CDV"), "the player's nation");
    const TFedWorks works = ListFedWorks(player);
    for (const TStructure* site : player.ListStructures())
        EXPECT_EQ(works.WhyIdle(*site), Obstacle::None) << site->Name;
}

TEST_F(OwnGame, TheSmallestWorldOfTheBenchmarksIsPlayed) {
    Make(SourceDir() / "data", "--regions 100 --nations 2 --groups 10");
    Start("World", "AAA");
    Play(TwoYears);
}

} // namespace
