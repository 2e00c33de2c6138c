// A turn that can't be hosted for certain is not hosted: one sentence says why, and every file of the game is as it
// was.
#include "Program.h"
#include "factions/UFaction.h"
#include "game/UGameSim.h"
#include "game/UOrigin.h"
#include "host/UHost.h"
#include "platform/Passwords.h"
#include "platform/Zip.h"
#include "settings/USettings.h"

#include <map>

namespace {

using testing::HasSubstr;
namespace fs = std::filesystem;

class HostSafety : public Program {
protected:
    HostSafety() {
        SetOption("UseZip", false);
        StartScenario("Narrows");
        EXPECT_EQ(Zek("host Narrows/Narrows.hst").Code, 0) << "the first turn, after which the events have left traces";
        GameSim->OnLoadGame_FilePicked(HostFile);
        HandIn("CDV");
        HandIn("STU");
        Whole = Folder.Read(GameFile);
    }

    /// A person's orders.
    static void HandIn(std::string_view tag) {
        Nation(tag).AILevel = PlayedBy::Human;
        ASSERT_TRUE(THost::WriteOrders(Nation(tag)));
    }

    std::map<std::string, std::string> Stored() const {
        std::map<std::string, std::string> files;
        for (const auto& entry : fs::recursive_directory_iterator(Folder.Path() / "Saves"))
            if (entry.is_regular_file()) {
                const std::string name = fs::relative(entry.path(), Folder.Path());
                files[name] = Folder.Read(name);
            }
        return files;
    }

    void ExpectRefused(const std::string& reason, const std::string& game = "Narrows/Narrows.hst",
                       User user = User::Same) const {
        SCOPED_TRACE(reason);
        const auto before = Stored();
        const TRun run = Zek("host " + game, user);
        EXPECT_EQ(run.Code, 1) << run.Output;
        EXPECT_THAT(run.Errors, HasSubstr(reason));
        EXPECT_EQ(std::ranges::count(run.Errors, '\n'), 1) << run.Errors;
        EXPECT_TRUE(Stored() == before);
    }

    void OpenToAll() const {
        fs::permissions(Folder.Path(), fs::perms::all);
        for (const auto& entry : fs::recursive_directory_iterator(Folder.Path()))
            fs::permissions(entry, fs::perms::all);
    }

    /// All lines of an element in the middle of the text are cut out.
    static std::string WithHole(std::string text) {
        const std::size_t start = text.find('\n', text.find("{SubUnit}", text.size() / 2)) + 1;
        return text.erase(start, text.find("{/", start) - start - 1);
    }

    /// In the first block of that kind.
    static std::string WithNumber(std::string text, const std::string& tag, int line, const std::string& number) {
        std::size_t start = text.find("{" + tag + "}");
        for (; line > 0; --line) start = text.find('\n', start) + 1;
        return text.replace(start, text.find('\r', start) - start, number);
    }

    static std::string WithZeros(std::string text) {
        std::fill_n(text.begin() + text.size() / 2, 100, '\0');
        return text;
    }

    const std::string GameFile = "Saves/Narrows/Narrows.hst", Orders = "Saves/Narrows/Narrows~STU.ord";
    const std::string HostFile = Folder.GamePath(GameFile);
    std::string Whole;
};

/// So many bytes are next to nothing in an archive.
std::string Bomb() {
    return platform::Zip("orders.tmp", std::string(200'000'000, '0'), "").value();
}

} // namespace

TEST_F(HostSafety, WithoutDataThatTheGameNeeds) {
    SetOption("AIActivated", true);
    for (const char* folder : {"Aliases",
                               "Events",
                               "Settings",
                               "Settings/Game.opt",
                               "GameData/AI",
                               "GameData/Abilities",
                               "GameData/Areas.ini",
                               "GameData/ColonialAreas.ini",
                               "GameData/Diplomacy",
                               "GameData/Ethnics",
                               "GameData/FacAttribs",
                               "GameData/FacMods",
                               "GameData/Factions",
                               "GameData/MapAleas",
                               "GameData/Merchandises",
                               "GameData/Models",
                               "GameData/Regions",
                               "GameData/Religions",
                               "GameData/Research",
                               "GameData/RgnDecisions",
                               "GameData/Rulers",
                               "GameData/Structures",
                               "GameData/Terrains",
                               "GameData/TradeAreas.ini",
                               "GameData/Units",
                               "GameData/Weathers"}) {
        const fs::path path = Folder.Path() / "Game" / folder, away = Folder.Path() / "Away";
        fs::rename(path, away);
        ExpectRefused(folder);
        fs::remove_all(path); // an empty one that the program has made
        fs::rename(away, path);
    }
    for (const char* folder : {"FrontEnd", "Scens", "GameData/Doodads", "GameData/Particles"})
        fs::remove_all(Folder.Path() / "Game" / folder);
    EXPECT_EQ(Zek("host Narrows/Narrows.hst").Code, 0);
}

TEST_F(HostSafety, WithDataThatCannotBeRead) {
    OpenToAll();
    std::vector<fs::path> unreadable;
    for (const char* path : {"Aliases/All.ini", "Events/Narrows.sct", "Settings/Game.opt", "GameData/Areas.ini",
                             "GameData/AreasExtInfos.ini", "GameData/Units"})
        unreadable.push_back(Folder.Path() / "Game" / path);
    for (const auto& kind : fs::directory_iterator(Folder.Path() / "Game/GameData"))
        if (kind.is_directory() && kind.path().filename() != "Particles")
            unreadable.push_back(*fs::recursive_directory_iterator(kind));
    for (const fs::path& path : unreadable) {
        fs::permissions(path, fs::perms::none);
        ExpectRefused(path.filename().string() + " can't be read.", "Narrows/Narrows.hst", User::Ordinary);
        fs::permissions(path, fs::perms::all);
    }
}

TEST_F(HostSafety, WithOrdersOfAPersonThatCannotBeUsed) {
    const std::string sound = Folder.Read(Orders), other = Folder.Read("Saves/Narrows/Narrows~CDV.ord");
    const std::string zipped = platform::Zip("orders.tmp", sound, "").value();
    const std::pair<std::string, std::string> cases[] = {
        {"", "is empty"},
        {"Dear host, here are my orders", "holds no orders"},
        {WithHole(sound), "is damaged near line"},
        {WithZeros(sound), "is damaged near line"},
        {sound.substr(0, sound.size() / 2), "is damaged near line"},
        {other, "holds another nation's orders"},
        {std::regex_replace(sound, std::regex("(\\{SubUnit\\}\r\n *)"), "$0009"), "belongs to another game"},
        {zipped.substr(0, zipped.size() / 2), "is a damaged archive"},
        {Bomb(), "is far too large"}};
    for (const auto& [text, reason] : cases) {
        Folder.Write(Orders, text);
        ExpectRefused("Narrows~STU.ord " + reason);
    }
    SetOption("AllAI", true);
    EXPECT_EQ(Zek("host Narrows/Narrows.hst").Code, 0) << "the computer plays in his place";
}

TEST_F(HostSafety, WithOrdersOfAnotherGameOrOfSomebodyElse) {
    const std::string sound = Folder.Read(Orders), key = platform::MakePasswordKey("sesame");
    const std::pair<std::string, std::string> cases[] = {{GameSim->GameID, "belongs to another game"},
                                                         {DigestOfData(), "was made with other data files"}};
    for (const auto& [own, reason] : cases) {
        Folder.Write(Orders, ReplaceAll(sound, own, "another"));
        ExpectRefused("Narrows~STU.ord " + reason);
    }

    Nation("STU").Slots[Slot::GamePassword] = platform::MakeLock(key);
    Folder.Write(GameFile, SavedGameText());
    Folder.Write(Orders, sound);
    ExpectRefused("Narrows~STU.ord was made without the nation's password");
    Password = key;
    HandIn("STU");
    EXPECT_EQ(Zek("host Narrows/Narrows.hst").Code, 0);
}

TEST_F(HostSafety, WithoutSomebodysOrders) {
    const std::string own = "Saves/Narrows/Narrows~CDV.ord", download = "Saves/Narrows/Narrows~STU (1).ord",
                      renamed = "Saves/Narrows/Duel~STU.ord", spent = Folder.Read(Orders);
    SetOption("AIActivated", true);
    Folder.Write(Orders, WithNumber(spent, "Faction", 16, "1"));
    ExpectRefused("Narrows~STU.ord holds orders for ");
    Folder.Write(Orders, spent);

    ASSERT_EQ(Zek("host Narrows/Narrows.hst").Code, 0);
    GameSim->OnLoadGame_FilePicked(HostFile);
    ExpectRefused("Narrows~CDV.ord is missing; the Sethuane League: Saves/Narrows/Narrows~STU.ord is missing.");
    HandIn("STU");
    ExpectRefused("No orders yet from the Kingdom of Caldrevin: Saves/Narrows/Narrows~CDV.ord is missing.");
    HandIn("CDV");
    Folder.Write(download, WithNumber(Folder.Read(Orders), "Faction", 7, "99"));
    ExpectRefused("Narrows~STU (1).ord also holds orders of the Sethuane League. Only one file may");
    fs::remove(Folder.Path() / download);
    fs::rename(Folder.Path() / Orders, Folder.Path() / renamed);
    ExpectRefused("Duel~STU.ord holds orders of the Sethuane League. Its name must be Narrows~STU.ord.");
    fs::remove(Folder.Path() / renamed);
    ExpectRefused("No orders yet from the Sethuane League: Saves/Narrows/Narrows~STU.ord is missing.");
}

TEST_F(HostSafety, WithOrdersForThingsThatTheGameDoesNotHave) {
    const std::string sound = Folder.Read(Orders);
    for (const std::string& text : {WithNumber(sound, "Faction", 3, "40"), WithNumber(sound, "Group", 4, "4099")}) {
        Folder.Write(Orders, text);
        ExpectRefused("The orders of the Sethuane League can't be used: Saves/Narrows/Narrows~STU.ord ");
    }
}

TEST_F(HostSafety, WithAFileThatIsNoWholeGame) {
    for (const std::string& text : {WithHole(Whole), WithZeros(Whole)}) {
        Folder.Write(GameFile, text);
        ExpectRefused("Narrows.hst is damaged near line");
    }
    Folder.Write(GameFile, Whole);

    for (const char* junk : {"", "junk"}) {
        Folder.Write(GameFile + ".complete", junk);
        ExpectRefused("Narrows.hst.complete is ");
    }
    fs::remove(Folder.Path() / (GameFile + ".complete"));

    Folder.Write("Saves/Narrows/Narrows.old", Whole);
    ExpectRefused("Narrows.old is neither a host file nor a turn file", "Narrows/Narrows.old");
    Folder.Write("Saves/Narrows/Narrows.scn", Folder.Read("Game/Scens/Narrows.scn"));
    ExpectRefused("Narrows.scn is neither a host file nor a turn file", "Narrows/Narrows.scn");
    Folder.Write("Elsewhere.hst", Whole);
    ExpectRefused("is not in the saves folder", (Folder.Path() / "Elsewhere.hst").string());
    EXPECT_EQ(Zek("host " + (Folder.Path() / "Game" / GameFile).string()).Code, 0);
}

TEST_F(HostSafety, WhatIsNotOfTheGameIsLeftAlone) {
    const std::string bomb = Bomb();
    Folder.Write("Saves/Narrows/x.ord", bomb);
    Folder.Write("Letter.txt", "private");
    fs::create_symlink(Folder.Path() / "Letter.txt", Folder.Path() / "Saves/Narrows/Letter.txt");
    fs::create_directory_symlink("../../Saves", Folder.Path() / "Game/Logs/old");
    Folder.Write("Game/Logs/sub/old.txt", "");

    EXPECT_EQ(Zek("host Narrows/Narrows.hst").Code, 0);
    EXPECT_TRUE(Folder.Read("Saves/Narrows/x.ord") == bomb);
    EXPECT_EQ(Folder.Read("Saves/Narrows/Backup1/Narrows.hst"), Whole);
    EXPECT_FALSE(Folder.Has("Saves/Narrows/Backup1/Letter.txt"));
    EXPECT_FALSE(Folder.Has("Game/Logs/sub/old.txt"));
}

TEST_F(Program, AGameThatNeverHadResearchOrEventsDoesWithoutTheirData) {
    SettleNations();
    StartGame();
    for (const char* folder : {"Events", "GameData/Research"}) fs::remove_all(Folder.Path() / "Game" / folder);
    const TRun run = Zek("host Test/Test.hst");
    EXPECT_EQ(run.Code, 0) << run.Errors;
}
