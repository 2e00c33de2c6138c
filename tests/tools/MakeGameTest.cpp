// The generator: what it makes of its sources, which slips stop it, and what it leaves alone.
#include "support/Support.h"

#include "makegame/Modules.h"

#include <sstream>

using namespace makegame;
using testing::HasSubstr;

namespace {

const std::string ListHead = "@folder GameData/Models\n@extension mdl\n@alias mdl\n";

TEST(MakeGame, BlocksBecomeDefinitionsAndAliases) {
    TempFolder data;
    data.Write("lists/Models.txt", ListHead + "# Foot\n== Line\nName = Line\nNext = $mdlGuard|1\nHits = 8\n"
                                              "{Mud}\nDays = 5\nLoss = 1\n{/Mud}\n"
                                              "== Guard : Line\r\nname = Garde d'\xC3\xA9lite\r\n-Next\r\n"
                                              "{Mud}\r\nDays = 4\r\n{/Mud}\r\nDays = 9\r\n");
    data.Write("aliases/Own.ini", "// Ours\n$Best = $mdlGuard // so far\n");
    const auto files = MakeGame(data.Path()).Files();
    EXPECT_EQ(
        files.at("GameData/Models/001.mdl"),
        "UID = 1\r\nname = Garde d'\xE9lite\r\nHits = 8\r\nDays = 9\r\n{Mud}\r\nDays = 4\r\nLoss = 1\r\n{/Mud}\r\n");
    EXPECT_THAT(files.at("GameData/Models/000.mdl"), HasSubstr("Next = $mdlGuard|1\r\n"));
    EXPECT_EQ(files.at("Aliases/All.ini"), "$mdlLine = 0\r\n$mdlGuard = 1\r\n$Best = $mdlGuard\r\n");
}

TEST(MakeGame, OnlyTextsWithoutAVariableBecomeAliases) {
    TempFolder data;
    data.Write("strings/a.txt", "strOwnKey = \xC2\xA4 = ours\nstrDay = daylight\n");
    const std::string strings = MakeGame(data.Path()).Files().at("Settings/LocalStrings.csv");
    EXPECT_THAT(strings, testing::StartsWith("strDay;daylight\r\n"));
    EXPECT_THAT(strings, testing::EndsWith("GAMESTRINGS\r\nstrOwnKey;\xA4 = ours\r\n"));
}

/// The keys of texts in a source, whether they stand there as variables or as strings.
std::set<std::string> NamedTexts(const std::string& source) {
    constexpr std::string_view start = "str";
    const auto isOfWord = [&](std::size_t at) { return std::isalnum(source[at]) || source[at] == '_'; };
    std::set<std::string> keys;
    for (std::size_t at = source.find(start, 1); at != std::string::npos; at = source.find(start, at + 1)) {
        const bool isComment = source.rfind("//", at) + 1 > source.rfind('\n', at) + 1;
        if (isComment || isOfWord(at - 1) || !std::isupper(source[at + start.size()])) continue;
        std::size_t end = at;
        while (isOfWord(end)) ++end;
        keys.insert(source.substr(at, end - at));
    }
    return keys;
}

TEST(MakeGame, TheSampleHasEveryTextThatTheCodeNames) {
    // The program tells its version itself.
    const std::set<std::string> ofOthers{"strVersionLabel"};
    std::set<std::string> written;
    std::istringstream strings(MakeGame(SourceDir() / "data").Files().at("Settings/LocalStrings.csv"));
    for (std::string row; std::getline(strings, row);) written.insert(UpperCased(row.substr(0, row.find(';'))));
    for (const Path& file : ListSources(SourceDir() / "src")) {
        if (file.extension() == ".inc") continue;
        for (const std::string& key : NamedTexts(ReadBytes(file))) {
            // The code adds the end of some keys: a number, or the name of what it shows.
            const auto found = written.lower_bound(UpperCased(key));
            if (!ofOthers.contains(key))
                EXPECT_TRUE(found != written.end() && found->starts_with(UpperCased(key)))
                    << file.filename().string() << " shows " << key;
        }
    }
}

TEST(MakeGame, TheClassicGameGetsItsOwnPanels) {
    TempFolder data;
    data.Write("windows/a.txt", "colour Ink 1|2|3|255\nfont Text \"Some Face\" 11\n"
                                "== MINIMAP panel layer=91\nrow 9x9\n== MAPMENU panel layer=91\nrow 9x9\n"
                                "== GUIScoreWin layer=90\nrow 9x9\n");
    data.Write("classic/windows/b.txt", "== SCOREWIN panel layer=140 replaces=GUIScoreWin\nrow 9x9\n"
                                        "== MINIMAP panel layer=50\nrow 9x9\n");
    data.Write("settings/Interface.opt", "inoNewScoreWindow = 1\n");
    data.Write("classic/settings/Panels.opt", "inoNewScoreWindow = 0\n");
    data.Write("strings/a.txt", "strBuild = The hammers above the map, and those above the map\n");
    data.Write("classic/strings/Places.txt", "above the map = below the date\n");
    const auto files = MakeGame(data.Path()).Files(),
               classic = MakeGame(data.Path(), TGameFolder(Interface::Classic)).Files();
    EXPECT_THAT(files.at("FrontEnd/MINIMAP.fte"), HasSubstr("z = 91"));
    EXPECT_THAT(classic.at("FrontEnd/MINIMAP.fte"), HasSubstr("z = 50"));
    EXPECT_TRUE(files.contains("FrontEnd/GUIScoreWin.dfm") && classic.contains("FrontEnd/SCOREWIN.fte"));
    EXPECT_FALSE(files.contains("FrontEnd/SCOREWIN.fte") || classic.contains("FrontEnd/GUIScoreWin.dfm"));
    EXPECT_TRUE(classic.contains("FrontEnd/MAPMENU.fte"));
    EXPECT_EQ(classic.at("Settings/Panels.opt"), "inoNewScoreWindow = 0\r\n");
    EXPECT_THAT(files.at("Settings/LocalStrings.csv"), HasSubstr("The hammers above the map, and those above the map"));
    EXPECT_THAT(classic.at("Settings/LocalStrings.csv"),
                HasSubstr("The hammers below the date, and those below the date"));
    EXPECT_FALSE(files.contains("Settings/Panels.opt"));
}

TEST(MakeGame, ASlipNamesItsFileAndLine) {
    const struct {
        const char* File;
        std::string Text;
        const char* Message;
    } cases[] = {
        {"lists/L.txt", ListHead + "== A\nNext = $mdlB", "L.txt:5: unknown alias $mdlB"},
        {"lists/L.txt", ListHead + "== A\nNext = $mdlA 2|", "L.txt:5: unknown alias $mdlA 2"},
        {"lists/L.txt", ListHead + "== A\n== a", "L.txt:5: the name a is already given at"},
        {"lists/L.txt", ListHead + "== A\nHits = 1\nHITS = 2", "L.txt:6: the key HITS is already given"},
        {"lists/L.txt", ListHead + "== A\nName = \xE2\x98\x83", "L.txt:5: a character is outside"},
        {"lists/L.txt", ListHead + "== A\nName = \xE9", "L.txt:5: a character is outside"},
        {"lists/L.txt", ListHead + "== A : B", "L.txt:4: no earlier block"},
        {"lists/L.txt", ListHead + "== A\nUID = 3", "L.txt:5: the order of the blocks"},
        {"lists/L.txt", ListHead + "== A\nHits 3", "L.txt:5: expected"},
        {"lists/L.txt", ListHead + "== A\n{Mud}\n== B", "L.txt:5: the record Mud is not closed"},
        {"lists/L.txt", "== A", "L.txt:1: this file is no list"},
        {"lists/L.txt", ListHead + "@each Portrait = Face_{this}.png\n== A",
         "L.txt:5: nothing paints the picture Face_A"},
        {"lists/L.txt", ListHead + "== A\nEvent = evt_Nothing", "L.txt:5: no script begins the event evt_Nothing"},
        {"lists/L.txt", ListHead + "== A\nEffect_Str = strNothing", "L.txt:5: no text has the key strNothing"},
        {"aliases/A.ini", "$One = $Two\n$Two = 2", "A.ini:1: unknown alias $Two"},
        {"aliases/A.ini", "$One = 1\n$ONE = 2", "A.ini:2: the alias ONE is already given"},
        {"settings/S.opt", "Language = 0\nLanguage = 1", "S.opt:2: the setting Language is already given"},
        {"strings/S.txt", "strDay = a\nstrday = b", "S.txt:2: the string strday is already given"},
        {"strings/S.txt", "strDay = a; b", "S.txt:1: the game cannot read"},
        {"files/Events/E.sct", "MinDate = 1001/5/1", "E.sct:1: 1001/5/1 is no date"},
        {"scenarios/S.ini", "", "S.ini:1: the script is empty"},
        {"files/Events/E.sct", "// other.inc\nOther.inc", "E.sct:2: there is no script Other.inc"},
        {"files/Events/E.sct", "// $Fine\nSelectRegion = $rgnNowhere", "E.sct:2: unknown alias $rgnNowhere"},
    };
    for (const auto& c : cases) {
        TempFolder data;
        data.Write(c.File, c.Text);
        EXPECT_THAT([&] { MakeGame(data.Path()); }, testing::ThrowsMessage<TSlip>(HasSubstr(c.Message)));
    }
}

TEST(MakeGame, ARebuildTouchesOnlyItsOwnFiles) {
    TempFolder data, game;
    data.Write("files/Events/Old.sct", "old");
    data.Write("settings/General.opt", "Language = 0");
    data.Write("settings/Game.opt", "rulSupply = 1");
    MakeGame(data.Path()).Write(game.Path(), PlayerOptions::Keep);
    EXPECT_EQ(game.Read("Settings/General.opt"), "Language = 0\r\n");

    game.Write("Saves/Mine/Mine.hst", "my game");
    game.Write("Settings/General.opt", "Language = 3");
    data.Write("settings/Game.opt", "rulSupply = 2");
    remove(data.Path() / "files/Events/Old.sct");
    MakeGame(data.Path()).Write(game.Path(), PlayerOptions::Keep);
    EXPECT_FALSE(game.Has("Events/Old.sct"));
    EXPECT_EQ(game.Read("Settings/Game.opt"), "rulSupply = 2\r\n");
    EXPECT_EQ(game.Read("Settings/General.opt"), "Language = 3");
    EXPECT_EQ(game.Read("Saves/Mine/Mine.hst"), "my game");
}

TEST(MakeGame, ABlockKeepsTheNumberThatSavedGamesKnow) {
    TempFolder data, game;
    const auto make = [&](const std::string& blocks) {
        data.Write("lists/Models.txt", ListHead + blocks);
        return MakeDraft(data.Path(), TGameFolder());
    };
    const auto slipsOf = [&](const std::string& blocks) {
        CheckSavedNumbers(game.Path(), make(blocks));
        return TNotedSlips::Take();
    };
    make("== Line\n== Guard\n").Write(game.Path(), PlayerOptions::Keep);
    EXPECT_EQ(slipsOf("== Line\n== Axe\n== Guard\n"), "") << "nobody has played yet";
    game.Write("Saves/Mine/Mine.hst", "my game");
    EXPECT_THAT(slipsOf("== Line\n== Axe\n== Guard\n"), HasSubstr("Models.txt:5: saved games would take another for"));
    EXPECT_THAT(slipsOf("== Guard\n"), HasSubstr("Models.txt:4: saved games would take another for $mdlGuard"));
    EXPECT_EQ(slipsOf("== Foot\n== Guard\n== Axe\n"), "") << "another name, and a new one at the end";
    EXPECT_THAT(slipsOf("== Line\n== Guard\n== Line\n"), testing::Not(HasSubstr("saved games")))
        << "it has only been copied, which is told";
}

TEST(MakeGame, TheSameSourcesGiveTheSameBytes) {
    TempFolder elsewhere;
    copy(SourceDir() / "data", elsewhere.Path(), std::filesystem::copy_options::recursive);
    const TGameFolder game = MakeGame(elsewhere.Path());
    for (const auto& [name, bytes] : game.Files())
        EXPECT_TRUE(ReadBytes(BuildDir() / "sample" / name) == bytes) << name;
}

} // namespace
