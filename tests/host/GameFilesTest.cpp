// The files of a game: their names, what each player gets, backups, and what a failure leaves.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UOrdersFiles.h"
#include "host/UPhase.h"
#include "host/UTurnDrafts.h"
#include "host/UWhoseTurn.h"
#include "platform/FileSystem.h"
#include "platform/Passwords.h"
#include "settings/USettings.h"
#include "support/world/World.h"

namespace {

class GameFiles : public World {
protected:
    GameFiles() {
        sysNFS = false;
        TurnExt = "trn";
        AIActivated = false;
        SettleNations();
    }

    /// Every file below the game's folder but the orders, with its bytes.
    std::map<std::string, std::string> Stored() const {
        std::map<std::string, std::string> files;
        for (const std::string& path : FindFiles(JoinPath(SavesFolder, "Test\\*"), Recurse::Yes))
            if (!path.ends_with(".ord")) files[path] = *ReadFileBytes(path);
        return files;
    }

    int TurnOf(std::string_view name) const {
        return IntOfLine(ReadGameFile(Folder.GamePath(Concat("Saves/Test/", name))), HeaderLine::CurrentTurn);
    }
};

} // namespace

TEST_F(GameFiles, NamesFollowFromAnyFileOfTheGame) {
    const std::string path = "\\games\\a~b\\Campaign~ENG.trn";
    EXPECT_EQ(THost::GetScenarioBaseName(path), "Campaign");
    EXPECT_EQ(THost::GetScenarioBaseName("\\games\\a~b\\Campaign.v2.hst"), "Campaign.v2");
    EXPECT_EQ(THost::GetFactionTagFromFileName(path), "ENG");
    EXPECT_EQ(THost::GetHostFileName(path), "Campaign.hst");
    EXPECT_EQ(THost::GetOrderFileName(path, "FRA"), "Campaign~FRA.ord");
    EXPECT_EQ(THost::GetTurnFileName(path, "FRA"), "Campaign~FRA.trn");
    sysNFS = true;
    EXPECT_EQ(THost::GetTurnFileName(path, "FRA"), "Campaign.hst");
}

TEST_F(GameFiles, ANewGameGetsAFolderOfItsOwnAndNoOther) {
    Folder.Write("Saves/Campaign/keep.txt", "");
    Folder.Write("Saves/Campaign0/keep.txt", "");
    EXPECT_EQ(THost::GetGameDirectory("Campaign.scn", std::nullopt), JoinPath(SavesFolder, "Campaign1"));
    for (const char* name : {"", ".", "..", "..\\Saves", "../Saves"})
        EXPECT_EQ(THost::GetGameDirectory("Campaign.scn", name), "") << name;
    EXPECT_TRUE(Folder.Has("Saves/Campaign/keep.txt"));
}

TEST_F(GameFiles, AScenarioBecomesAGameUnderTheNameTyped) {
    AIActivated = true;
    const int league = Nation("STU").UID;
    const std::string scenario = Folder.Write("Scens/Start.scn", SavedGameText());

    ASSERT_TRUE(GameSim->OnNewGame_FilePicked(scenario));
    GameSim->GameName = "..\\Mine";
    ExpectLog("Unable to get save directory");
    EXPECT_FALSE(GameSim->OnNewGame_FactionPicked(league));

    GameSim->GameName = "Mine";
    ASSERT_TRUE(GameSim->OnNewGame_FactionPicked(league));
    EXPECT_TRUE(Folder.Has("Saves/Mine/Mine.hst"));
    EXPECT_TRUE(Nation("ORM").IsComputerPlayer());

    EXPECT_EQ(LastPlayedGame, "STU|Mine\\Mine~STU.trn")
        << "so that a copy of the whole folder plays on in its own games";
    const std::string original =
        Folder.Write("Original/Saves/Mine/Mine~STU.trn", Folder.Read("Saves/Mine/Mine~STU.trn"));
    for (const std::string& path : {LastPlayedGame, "STU|" + original}) {
        GameSim->Flush();
        LastPlayedGame = path;
        ASSERT_TRUE(GameSim->ContinueGame()) << path;
        EXPECT_EQ(GameSim->GameFilePath, JoinPath(SavesFolder, "Mine\\Mine~STU.trn"));
        EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "STU");
        EXPECT_EQ(GameSim->ScenarioName, "Start");
    }
}

TEST_F(GameFiles, ATurnFileHoldsOnlyWhatItsNationSees) {
    DeclareWar("CDV", "MRV");
    Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    TGroup& hidden = Raise("MRV", Rgn("Millbend"), {"LineBrigade", "LineBrigade", "LineBrigade"});
    const int near = hidden.UID, far = Raise("MRV", Rgn("Cutwater"), {"LineBrigade"}).UID;
    {
        const ScopedValue storm(hidden.HideMod, 9);
        const ScopedValue posture(hidden.Posture, Posture::Passive); // the others don't hide in a town
        hidden.ResetCaches();
        ASSERT_FALSE(hidden.IsSeenBy(Nation("CDV"))) << "on the last day of the month before";
    }
    StartGame("CDV");
    EXPECT_TRUE(Nation("MRV").GetGroupByUID(near));
    EXPECT_FALSE(Nation("MRV").GetGroupByUID(far));

    ASSERT_TRUE(HostTurn());
    ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
    EXPECT_TRUE(Nation("MRV").GetGroupByUID(far));
}

TEST_F(GameFiles, OnceTheComputerIsSwitchedOffAnybodyCanTakeOverItsNations) {
    rulNoTurnFileForAI = true;
    for (const bool computerPlays : {true, false}) {
        Nation("MRV").AILevel = PlayedBy::EasyAI;
        AIActivated = computerPlays;
        GameSim->GameFileKind = GameFile::Host;
        StartGame("CDV");
        EXPECT_EQ(Folder.Has("Saves/Test/Test~MRV.trn"), !computerPlays);
    }
}

TEST_F(GameFiles, WhoHostsGoesOnWithANationThatNobodyMayChooseAnyMore) {
    Nation("CDV").Seat.Inactive = 1;
    GameSim->GameFileKind = GameFile::Host;
    const std::string turnFile = StartGame("CDV");
    ASSERT_TRUE(HostTurn());
    EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile) && HostTurn());
}

TEST_F(GameFiles, AGameOpensOnlyWithItsPlayersPassword) {
    Password = "open sesame";
    const std::string turnFile = StartGame();
    EXPECT_FALSE(ContainsStr(*ReadFileBytes(turnFile), "sesame"));

    // What the options hold from now on opens the game too, and so does the word itself.
    EXPECT_THAT(Folder.Read("Settings/General.opt"), testing::HasSubstr(Password));
    EXPECT_FALSE(ContainsStr(Password, "sesame"));
    EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    Password = "open sesame";
    EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));

    Password = "guess";
    EXPECT_FALSE(GameSim->OnLoadGame_FilePicked(turnFile));
    EXPECT_FALSE(GameSim->GameLoaded);
}

TEST_F(GameFiles, OnlyWhoKnowsItsPasswordCommandsANationOrChangesThat) {
    Password = "open sesame";
    const std::string turnFile = StartGame("STU"), key = Password, lock = Nation("STU").Slots[Slot::GamePassword];
    const std::string orders = THost::GetOrdersPath(Nation("STU"));
    const struct {
        const char* Case;
        std::string Password, OldPassword;
        bool Taken;
    } cases[] = {{"who has it", key, "", true},           {"who has none", "", "", false},
                 {"who has another", "guess", "", false}, {"who has read the file", lock, "", false},
                 {"who removes it", "", key, true},       {"who changes it", "abracadabra", key, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        DeleteFile(orders);
        Password = key;
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
        Password = c.Password;
        OldPassword = c.OldPassword;
        ASSERT_TRUE(GameSim->OnSaveGame());
        ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
        EXPECT_EQ(THost::HasOrders(Nation("STU")), c.Taken);
    }

    // Until the turn is hosted the old one is still needed.
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    ASSERT_TRUE(HostTurn());
    OldPassword.clear();
    EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    Password = key;
    EXPECT_FALSE(GameSim->OnLoadGame_FilePicked(turnFile));
}

TEST_F(GameFiles, ThePasswordCanBeChangedAgainAndAgainBeforeTheTurnIsHosted) {
    AIActivated = true;
    Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    Raise("STU", Rgn("Gatehorn"), {"LineBrigade"});
    const std::string hosts = StartGame("CDV"), guests = ReplaceAll(hosts, "~CDV", "~STU");
    // Each has a machine of his own, and changes the lines by hand before the program starts.
    const auto startProgram = [&](std::string_view tag, const std::string& password, const std::string& old) {
        SettingsFolder = Folder.GamePath(tag);
        CreateFolders(SettingsFolder);
        const std::string file = JoinPath(SettingsFolder, "General.opt");
        TFileParser::WriteValue(file, "Password", password);
        if (!old.empty()) TFileParser::WriteValue(file, "OldPassword", old);
        LoadSettings(SettingsFolder);
    };
    std::string ofGame;
    for (const int posture : {Posture::Passive, Posture::Defensive, Posture::Passive}) {
        for (const auto& [tag, turnFile] : {std::pair{"STU", guests}, {"CDV", hosts}}) {
            std::string last = ofGame;
            for (const std::string password : {"first", "second", "", "third"}) {
                SCOPED_TRACE(Concat(tag, " in month ", GameSim->CurrentTurn, ": ", password));
                // The old one may be that which stood there last, or that of the game.
                const std::string old = std::exchange(last, password);
                startProgram(tag, password, turnFile == hosts || ofGame.empty() ? old : ofGame);
                ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
                GameSim->PlayerFaction->Groups[0]->SetPosture(posture);
                UseZip = !UseZip;
                ASSERT_TRUE(GameSim->OnSaveGame());
            }
        }
        GameSim->SkipOrdersCheck = true;
        ASSERT_TRUE(HostTurn());
        ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
        ofGame = "third";
        for (const char* tag : {"STU", "CDV"}) {
            EXPECT_EQ(Nation(tag).Groups[0]->Posture, posture) << tag;
            EXPECT_NE(platform::FindKey(ofGame, Nation(tag).Slots[Slot::GamePassword]), "") << tag;
        }
    }
}

TEST_F(GameFiles, OnlyOneSignatureIsTriedSinceThousandsWouldKeepTheHostBusy) {
    Password = "open sesame";
    StartGame("CDV");
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string path = THost::GetOrdersPath(Nation("CDV"));
    EXPECT_EQ(ReadOrders(path, Nation("CDV")).Fit, OrdersFit::Good);
    Lines orders = *ReadLines(path);
    const auto signature = std::ranges::find(orders, "{/Orders}", Trim) - 1;
    orders.insert(signature, std::string(signature->size(), '0'));
    ASSERT_TRUE(WriteLines(path, orders));
    EXPECT_EQ(ReadOrders(path, Nation("CDV")).Fit, OrdersFit::Unusable);
}

TEST_F(GameFiles, ALostPasswordIsTakenOutOfTheFiles) {
    Password = "open sesame";
    const std::string turnFile = StartGame("CDV"), lock = Nation("CDV").Slots[Slot::GamePassword];
    const std::string files[] = {GameSim->GetHostFilePath(), turnFile, THost::GetOrdersPath(Nation("CDV"))};
    ASSERT_TRUE(GameSim->OnSaveGame());
    Password.clear();
    EXPECT_FALSE(GameSim->OnLoadGame_FilePicked(turnFile));
    for (const std::string& file : files)
        ASSERT_TRUE(WriteFileBytes(file, ReplaceFirst(*ReadFileBytes(file), lock, "NULL")));
    EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    EXPECT_TRUE(HostTurn());
}

TEST_F(GameFiles, ForgedOrdersStopTheTurnAndSayWhose) {
    Password = "open sesame";
    std::string turnFile = StartGame("STU");
    Password.clear();
    turnFile = ReplaceAll(turnFile, "~STU", "~CDV");
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    ASSERT_TRUE(THost::WriteOrders(Nation("STU")));
    const auto before = Stored();
    ExpectLog("The orders of the Sethuane League can't be used");
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::OrdersMissing);
    EXPECT_EQ(Stored(), before);
}

TEST_F(GameFiles, WhoLosesHisOldPasswordIsToldBeforeTheTurnIsHosted) {
    AIActivated = true;
    ExpectLog("Test~CDV.ord was made without the nation's password");
    for (const bool oneFileForAll : {false, true}) {
        sysNFS = oneFileForAll;
        Password = "open sesame";
        GameSim->GameFileKind = GameFile::Host;
        StartGame("CDV");
        Password = "guess";
        EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::OrdersMissing) << oneFileForAll;
        EXPECT_TRUE(GameSim->GameInProgress) << "he can still do something about it";
    }
}

TEST_F(GameFiles, TheComputerDoesNotPlayForWhoHasJustEndedHisTurn) {
    AIActivated = true;
    const std::string turnFile = StartGame("CDV"), orders = THost::GetOrdersPath(Nation("CDV"));
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string sound = *ReadFileBytes(orders);
    ExpectLog("Hosting aborted");
    for (const auto& [given, fault] : {std::pair{sound.substr(0, sound.size() / 2), "is damaged near line"},
                                       {ReplaceAll(sound, GameSim->HostingID, "another"), "was given before"}}) {
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
        ASSERT_TRUE(WriteFileBytes(orders, given));
        ExpectLog(Concat("Test~CDV.ord ", fault));
        EXPECT_FALSE(GameSim->Host->StartProcess());
        EXPECT_THAT(DataFault(), testing::HasSubstr(fault)) << "he is told";
        EXPECT_TRUE(ReadFileBytes(orders) == given) << "nothing is lost";
    }
}

TEST_F(GameFiles, OrdersNameTheirGameAndItsData) {
    StartGame("CDV");
    ASSERT_TRUE(THost::WriteOrders(Nation("STU")));
    const std::string path = THost::GetOrdersPath(Nation("STU")), orders = *ReadFileBytes(path);
    const auto fitWithout = [&](std::string_view text, std::string_view instead) {
        const std::string changed = ReplaceAll(orders, text, instead);
        EXPECT_NE(changed, orders);
        EXPECT_TRUE(WriteFileBytes(path, changed));
        return ReadOrders(path, Nation("STU")).Fit;
    };
    EXPECT_EQ(fitWithout(GameSim->GameID, "another"), OrdersFit::Unusable);
    EXPECT_EQ(fitWithout(GameSim->DataDigest, "others"), OrdersFit::Unusable);
    const std::size_t seal = orders.find("{Orders}");
    const std::string sealText = orders.substr(seal, orders.find("{/Faction}") - seal);
    EXPECT_EQ(fitWithout(sealText, ""), OrdersFit::Unusable) << "a block of a turn file";
    GameSim->GameID.clear();
    EXPECT_EQ(fitWithout(sealText, ""), OrdersFit::Good) << "an older game";
}

TEST_F(GameFiles, OrdersForTroopsThatStandElsewhereNameThem) {
    const int uid = Raise("STU", Rgn("Gatehorn"), {"LineBrigade"}).UID;
    StartGame("CDV");
    const auto openWholeGame = [] { ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath()))); };
    openWholeGame();
    TGroup& group = *Nation("STU").GetGroupByUID(uid);
    const std::string name = group.GetUnit(0)->GetDisplayName();
    {
        const ScopedValue placing(group.PositionChangeAllowed, true);
        group.SetStartSubSpace(Rgn("Cutwater"));
    }
    ASSERT_TRUE(THost::WriteOrders(Nation("STU")));
    openWholeGame();
    const TOrders orders = ReadWholeOrders(THost::GetOrdersPath(Nation("STU")), Nation("STU"));
    EXPECT_EQ(orders.Fit, OrdersFit::OtherState);
    EXPECT_EQ(orders.Fault, Concat("has ", name, " where it cannot be"));
}

TEST_F(GameFiles, AnOlderGameGetsItsNameWithTheNextTurn) {
    const std::string turnFile = StartGame("CDV"), hostFile = GameSim->GetHostFilePath();
    for (const std::string& path : {turnFile, hostFile}) {
        const std::string text = ReplaceAll(*ReadFileBytes(path), GameSim->GameID, "Placeholder1");
        ASSERT_TRUE(WriteFileBytes(path, ReplaceAll(text, GameSim->DataDigest, "Placeholder2")));
    }
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    EXPECT_EQ(GameSim->GameID, "");
    ASSERT_TRUE(HostTurn());
    EXPECT_NE(GameSim->GameID, "");
}

TEST_F(GameFiles, BackupsShiftAndTheOldestGoes) {
    sysBackupNum = 2;
    StartGame();
    for (int turn = 0; turn < 3; ++turn) ASSERT_TRUE(HostTurn());

    EXPECT_EQ(TurnOf("Test.hst"), 4);
    EXPECT_EQ(TurnOf("Test~STU.trn"), 4);
    EXPECT_EQ(TurnOf("Backup1/Test.hst"), 3);
    EXPECT_EQ(TurnOf("Backup2/Test.hst"), 2);
    EXPECT_FALSE(Folder.Has("Saves/Test/Backup3"));
    EXPECT_TRUE(Folder.Has("Saves/Test/Backup1/Test - Turn3.tag"));
    EXPECT_TRUE(Folder.Has("Saves/Test/Backup1/Test~CDV.ord"));
    EXPECT_FALSE(Folder.Has("Saves/Test/Test~CDV.ord"));

    sysBackupNum = 1;
    ASSERT_TRUE(HostTurn());
    EXPECT_EQ(TurnOf("Backup1/Test.hst"), 4);
    EXPECT_FALSE(Folder.Has("Saves/Test/Backup2")) << "from a time when more were kept";
}

TEST_F(GameFiles, WhoeverGetsNoReplayKeepsNoOlderOne) {
    StartGame();
    for (const bool recorded : {true, false}) {
        inoReplay = recorded;
        Folder.Write("Saves/Test/Replay_MRV.rpl", "of the last turn that somebody played");
        ASSERT_TRUE(HostTurn());
        EXPECT_EQ(Folder.Has("Saves/Test/Replay_CDV.rpl"), recorded);
        EXPECT_FALSE(Folder.Has("Saves/Test/Replay_MRV.rpl"));
    }
}

TEST_F(GameFiles, WhoHasMissedATurnCanWatchIt) {
    AIActivated = sysNFS = inoReplay = true;
    GameSim->CurrentTurn = 2;
    StartGame();
    GameSim->SkipOrdersCheck = true;
    ASSERT_TRUE(HostTurn());
    EXPECT_TRUE(Folder.Has("Saves/Test/Replay_STU.rpl"));
}

TEST_F(GameFiles, AFullDiskCostsNeitherTheOldTurnNorTheOrders) {
    inoReplay = true;
    const std::string turnFile = StartGame();
    ASSERT_TRUE(HostTurn());
    const auto before = Stored();
    ExpectLog("TReplay.Save");
    ExpectLog("Unable to write the game's files");
    ExpectLog("Hosting aborted while performing MakeStep:PostHostProcess 30");

    for (const char* failing : {"Test.hst", "Test~NON.trn", "Test~IXR.trn", "Replay_CDV"}) {
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
        platform::FullDisk full(failing);
        EXPECT_FALSE(HostTurn()) << failing;
        EXPECT_TRUE(Stored() == before) << failing;
        EXPECT_TRUE(Folder.Has("Saves/Test/Test~CDV.ord"));
    }
}

TEST_F(GameFiles, AHostingThatComesToNothingLeavesNoOrdersOfTheComputer) {
    AIActivated = true;
    const std::string turnFile = StartGame(), orders = Folder.GamePath("Saves/Test/*.ord");
    AllowLog("Unable to write the game's files");
    AllowLog("Hosting aborted");
    {
        const platform::FullDisk full("Test.hst");
        GameSim->SkipOrdersCheck = true;
        EXPECT_FALSE(HostTurn());
        EXPECT_FALSE(GameSim->GameLoaded);
    }
    EXPECT_THAT(FindFiles(orders), testing::ElementsAre(Folder.GamePath("Saves/Test/Test~CDV.ord")));

    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    GameSim->SkipOrdersCheck = true;
    ASSERT_EQ(GameSim->EndTurn(), EndTurnResult::Hosting);
    EXPECT_GT(FindFiles(orders).size(), 1U);
    GameSim->Host->AbortProcess("the test");
    EXPECT_EQ(FindFiles(orders).size(), 1U);
}

TEST_F(GameFiles, OrdersThatComeWhileTheTurnIsHostedStayAndTheHostIsTold) {
    const std::string late = "Saves/Test/Test~STU.ord";
    for (const bool hasOlderOnes : {false, true}) {
        SCOPED_TRACE(hasOlderOnes);
        StartGame("CDV");
        Nation("STU").AILevel = PlayedBy::Human;
        ASSERT_TRUE(THost::WriteOrders(Nation("STU")));
        const std::string orders = Folder.Read(late);
        if (!hasOlderOnes) std::filesystem::remove(Folder.Path() / late);
        AllowLog("is EMPTY!");
        ASSERT_EQ(GameSim->EndTurn(), EndTurnResult::Hosting);
        Folder.Write(late, orders + "\r\n");
        while (GameSim->Host->Hosting) ASSERT_TRUE(GameSim->Host->MakeStep());

        EXPECT_EQ(Folder.Read(late), orders + "\r\n");
        EXPECT_FALSE(Folder.Has("Saves/Test/Test~CDV.ord"));
        EXPECT_THAT(Join(TellWhoseTurnItIs(), " "),
                    testing::HasSubstr("The Test~STU.ord that is there now holds orders for "));
        ASSERT_TRUE(HostTurn());
        EXPECT_FALSE(Folder.Has(late)) << "it was there when this turn began";
        ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
        GameSim->GameFileKind = GameFile::Host;
    }
}

TEST_F(GameFiles, OrdersThatCannotBeSavedStopTheTurn) {
    StartGame();
    platform::FullDisk full(".ord");
    ExpectLog("Unable to save");
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::NotSaved);
    EXPECT_FALSE(GameSim->PlayerFaction->IsRequest);
}

TEST_F(GameFiles, ATurnThatWasCompleteWhenItsHostDiedIsPutInPlace) {
    const std::string turnFile = StartGame();
    ASSERT_TRUE(HostTurn());
    // As if the host had got no further than the player's own file.
    for (const auto& [name, draft] : {std::pair{"Test.hst", ".complete"}, {"Test~STU.trn", ".new"}}) {
        Folder.Write(Concat("Saves/Test/", name, draft), Folder.Read(Concat("Saves/Test/", name)));
        Folder.Write(Concat("Saves/Test/", name), Folder.Read(Concat("Saves/Test/Backup1/", name)));
    }
    Folder.Write("Saves/Test/Backup.new/Test.hst", "the turn before");
    Folder.Write("Saves/Test/Test~IXR.trn.gone", "");
    const std::string spent = Folder.Write("Saves/Test/Test~MRV.ord", Folder.Read("Saves/Test/Backup1/Test~CDV.ord"));
    for (const char* tag : {"CDV", "MRV"})
        Folder.Write(Concat("Saves/Test/Test~", tag, ".ord.gone"), DigestOfFile(spent));
    ASSERT_TRUE(THost::WriteOrders(Nation("CDV")));

    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    EXPECT_EQ(TurnOf("Test.hst"), 2);
    EXPECT_EQ(TurnOf("Test~STU.trn"), 2);
    EXPECT_EQ(Folder.Read("Saves/Test/Backup1/Test.hst"), "the turn before");
    EXPECT_EQ(TurnOf("Backup2/Test.hst"), 1);
    EXPECT_FALSE(Folder.Has("Saves/Test/Test~IXR.trn"));
    EXPECT_FALSE(Folder.Has("Saves/Test/Test~MRV.ord")) << "spent";
    EXPECT_TRUE(Folder.Has("Saves/Test/Test~CDV.ord")) << "already for the new turn";
}

TEST_F(GameFiles, AGameIsNotOpenedWhileItsNewTurnCannotBePutInPlace) {
    const std::string turnFile = StartGame();
    Folder.Write("Saves/Test/Test.hst.complete", Folder.Read("Saves/Test/Test.hst"));
    Folder.Write("Saves/Test/Replay_CDV.rpl.new", "");
    Folder.Write("Saves/Test/Replay_CDV.rpl/in the way", "");
    ExpectLog("Unable to write the game's files");
    EXPECT_FALSE(GameSim->OnLoadGame_FilePicked(turnFile));
}

TEST_F(GameFiles, ABackupThatFindsNoPlaceWaitsAsLongAsItsTurnDoes) {
    const std::string turnFile = StartGame();
    const auto leavePending = [&] {
        Folder.Write("Saves/Test/Test.hst.complete", Folder.Read("Saves/Test/Test.hst"));
        Folder.Write("Saves/Test/Backup.new/Test.hst", "the turn before");
    };
    const std::string backup = Folder.Write("Saves/Test/Backup1", "in the way");
    Folder.Write("Saves/Test/Replay_CDV.rpl/in the way", "");
    Folder.Write("Saves/Test/Replay_CDV.rpl.new", "");
    leavePending();
    ExpectLog("Unable to write the game's files");
    EXPECT_FALSE(GameSim->OnLoadGame_FilePicked(turnFile));

    DeleteFile(backup);
    DeleteFolderTree(Folder.GamePath("Saves/Test/Replay_CDV.rpl"));
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    EXPECT_EQ(Folder.Read("Saves/Test/Backup1/Test.hst"), "the turn before");

    DeleteFolderTree(backup);
    Folder.Write("Saves/Test/Backup1", "in the way");
    leavePending();
    ExpectLog("No backup could be made");
    EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile)) << "a turn does not wait for its backup";
    EXPECT_FALSE(Folder.Has("Saves/Test/Backup.new"));
}

TEST_F(GameFiles, ADamagedHostFileIsNotHostedOver) {
    StartGame();
    Folder.Write("Saves/Test/Test.hst", Folder.Read("Saves/Test/Test.hst").substr(0, 5000));
    const auto before = Stored();
    ExpectLog("Test.hst is damaged near line");
    ExpectLog("Hosting aborted while performing LoadHostFile");
    ExpectLog("Hosting aborted while performing PreHostProcess");
    EXPECT_FALSE(HostTurn());
    EXPECT_TRUE(Stored() == before);
}

TEST_F(GameFiles, FromTheSecondTurnOnTheHostWaitsForEveryPlayer) {
    GameSim->CurrentTurn = 2;
    AIActivated = true;
    for (const char* tag : {"NON", "REB", "ORM", "MRV", "IXR"}) Nation(tag).Seat.Eliminated = 1;
    StartGame();
    ExpectLog("No orders yet from");
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::OrdersMissing);

    GameSim->CurrentTurn = 1;
    THost::WriteOrders(Nation("STU"));
    GameSim->CurrentTurn = 2;
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::OrdersMissing) << "last turn's orders";
    AIActivated = false;
    EXPECT_EQ(FindLateOrders().Reason, "") << "nobody is waited for";
    AIActivated = true;

    Nation("STU").AILevel = PlayedBy::EasyAI;
    THost::WriteOrders(Nation("STU"));
    Nation("STU").AILevel = PlayedBy::Human;
    EXPECT_EQ(PeekOrdersTurn(THost::GetOrdersPath(Nation("STU"))), NotANumber);
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::OrdersMissing) << "the computer's, from a hosting that broke off";

    THost::WriteOrders(Nation("STU"));
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::Hosting);
}

TEST_F(GameFiles, AHostFileOfAnotherGameOrTurnIsNotHosted) {
    StartGame();
    const std::string firstTurn = Folder.Read("Saves/Test/Test.hst");
    const std::string own = std::exchange(GameSim->GameID, "another");
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::HandedIn) << "a guest's orders";
    EXPECT_THAT(Join(TellWhoseTurnItIs(), " "), testing::HasSubstr("Send Test~CDV.ord to the host"));
    EXPECT_EQ(Folder.Read("Saves/Test/Test.hst"), firstTurn);

    GameSim->GameID = own;
    ASSERT_TRUE(HostTurn());
    Folder.Write("Saves/Test/Test.hst", firstTurn);
    ExpectLog("is no longer in turn");
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::NotSaved);
    EXPECT_FALSE(Folder.Has("Saves/Test/Test~CDV.ord"));
}

TEST_F(GameFiles, AGuestGoesOnWithTheNewTurnAsSoonAsItIsInHisFolder) {
    const std::string turnFile = StartGame(), own = "Saves/Test/Test~CDV.trn", firstTurn = Folder.Read(own);
    ASSERT_TRUE(HostTurn());
    const std::string secondTurn = Folder.Read(own);
    std::filesystem::remove(Folder.Path() / "Saves/Test/Test.hst");
    Folder.Write(own, firstTurn);
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));

    Folder.Write(own, secondTurn);
    ExpectLog("is no longer in turn 1");
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::NotSaved);
    EXPECT_FALSE(Folder.Has("Saves/Test/Test~CDV.ord"));
    ASSERT_TRUE(GameSim->ContinueGame());
    EXPECT_EQ(GameSim->CurrentTurn, 2);
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::HandedIn);
}

TEST_F(GameFiles, WhoHostsOneFileForAllIsNotTakenForWhoHostedItBefore) {
    sysNFS = true;
    StartGame("STU");
    const std::string hostFile = GameSim->GetHostFilePath();
    ASSERT_TRUE(HostTurn());
    ASSERT_EQ(TGameSim::GetPlayerFactionUID(ReadGameFile(hostFile)), Nation("STU").UID);
    LastPlayedGame = "CDV|" + hostFile;
    ASSERT_TRUE(LoadGameToHost(hostFile));
    EXPECT_EQ(GameSim->PlayerFaction->GetTag(), "CDV") << "so the orders of the other are awaited";
}

TEST_F(GameFiles, OrdersThatCannotBeUsedAreRefusedAlsoWhereTheComputerHasPlayed) {
    AIActivated = true;
    Nation("STU").AILevel = 3;
    StartGame();
    ASSERT_TRUE(Nation("STU").IsComputerPlayer());
    Folder.Write("Saves/Test/Test~STU.ord", "Dear host, here are my orders");
    ExpectLog("Test~STU.ord holds no orders");
    EXPECT_EQ(GameSim->EndTurn(), EndTurnResult::OrdersMissing);
}
