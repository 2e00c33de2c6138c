// The program itself, run on a copy of the sample. The players are this process, one after the other.
#include "Program.h"
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

namespace {

using testing::HasSubstr;
namespace fs = std::filesystem;

struct TFileMode {
    bool Zipped, OneFile;
};

class TwoPlayers : public Program, public testing::WithParamInterface<TFileMode> {
protected:
    TwoPlayers() {
        SetOption("UseZip", UseZip = GetParam().Zipped);
        SetOption("sysNFS", sysNFS = GetParam().OneFile);
        SetOption("RenewSeed", false);
        SetOption("DelayedCommit", false);
        SetOption("rulPoliticalMode", false);
        SetOption("RetreatRule", false); // the militia stands and fights
        TurnExt = sysNFS ? "hst" : "trn";
    }

    static std::string TurnFileOf(std::string_view tag) { return "Test/" + THost::GetTurnFileName("Test", tag); }

    TFaction& SitDown(std::string_view tag) {
        EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(Folder.GamePath("Saves/" + TurnFileOf(tag))));
        if (sysNFS) {
            EXPECT_TRUE(GameSim->OnNewGame_FactionPicked(Nation(tag).UID));
        }
        EXPECT_EQ(GameSim->PlayerFaction, &Nation(tag));
        return Nation(tag);
    }
};

bool Heard(const TFaction& nation, int subType) {
    return std::any_of(nation.Events->begin(), nation.Events->end(),
                       [&](const TGameEvent* message) { return message->SubType == subType; });
}

} // namespace

TEST_P(TwoPlayers, PlayATurnThroughFilesAlone) {
    const int millbend = Rgn("Millbend"), ferrygate = Rgn("Ferrygate");
    SettleNations();
    DeclareWar("CDV", "MRV");
    Own("MRV", ferrygate);
    GameSim->Regions->TransfertStruc(Nation("MRV"), ferrygate, {});
    Raise("CDV", millbend, {"Militia"});
    const int riders = Raise("CDV", Rgn("Crownharbour"), {"CavalryBrigade"}).UID;
    TGroup& host = Raise("MRV", ferrygate, {"Dravosh", "MrvGuardBrigade", "MrvLineBrigade", "MrvFieldBattery"});
    host.CheckActivation(SkipRolls::Yes);
    const int invaders = host.UID;
    StartGame("CDV");

    ASSERT_TRUE(SendTo(*SitDown("CDV").GetGroupByUID(riders), Rgn("Oakmantle")));
    ASSERT_TRUE(GameSim->OnSaveGame());
    TGroup& ordered = *SitDown("MRV").GetGroupByUID(invaders);
    ordered.SetPosture(Posture::Offensive);
    ASSERT_TRUE(SendTo(ordered, millbend));
    ASSERT_TRUE(GameSim->OnSaveGame());

    const TRun run = Zek("host " + TurnFileOf("CDV"));
    ASSERT_EQ(run.Code, 0) << run.Errors;

    const TFaction& caldrevin = SitDown("CDV");
    EXPECT_EQ(GameSim->CurrentTurn, 2);
    EXPECT_EQ(caldrevin.GetGroupByUID(riders)->StartSubSpace, Rgn("Oakmantle"));
    EXPECT_TRUE(Heard(caldrevin, MessageType::BattleLost));
    EXPECT_TRUE(Heard(caldrevin, MessageType::StrucLost));
    EXPECT_EQ(GameSim->Regions->GetCityOwner(millbend), &Nation("MRV"));

    const TFaction& mervanth = SitDown("MRV");
    EXPECT_EQ(mervanth.GetGroupByUID(invaders)->StartSubSpace, millbend);
    EXPECT_TRUE(Heard(mervanth, MessageType::BattleWon));
    EXPECT_EQ(GameSim->Regions->GetCityOwner(millbend), &mervanth);
}

INSTANTIATE_TEST_SUITE_P(, TwoPlayers,
                         testing::Values(TFileMode{false, false}, TFileMode{true, false}, TFileMode{false, true},
                                         TFileMode{true, true}),
                         [](const auto& mode) {
                             return Concat(mode.param.Zipped ? "Zipped" : "Plain",
                                           mode.param.OneFile ? "HostFile" : "TurnFiles");
                         });

TEST_F(Program, TellsHowItIsCalledAndMakesNoFoldersForASlip) {
    EXPECT_THAT(Zek("--help").Output, HasSubstr("Usage"));
    EXPECT_THAT(Zek("modpath").Errors, HasSubstr("Usage"));
    EXPECT_THAT(Zek("--modern").Errors, HasSubstr("Usage"));
    for (const char* slip : {"modpath Nowhere", "'MOD Nowhere'", "MOD:Nowhere"})
        EXPECT_THAT(Zek(slip).Errors, HasSubstr("There is no game folder Nowhere")) << slip;
    for (const char* folder : {"ath", "dern", "Nowhere"}) EXPECT_FALSE(fs::exists(Folder.Path() / folder));
}

TEST_F(Program, HostsTheCampaignAgainAndAgain) {
    StartScenario("Narrows");
    EXPECT_THAT(Zek("host Narrows/Narrows.hst").Output, HasSubstr("Hosted turn 1 "));
    const std::string second = Folder.Read("Saves/Narrows/Narrows.hst");

    const TRun run = Zek("host Narrows/Narrows.hst");
    EXPECT_EQ(run.Code, 0);
    EXPECT_THAT(run.Output, HasSubstr("Hosted turn 2 "));
    EXPECT_EQ(run.Errors, "");
    EXPECT_EQ(Folder.Read("Saves/Narrows/Backup1/Narrows.hst"), second);
}

TEST_F(Program, HostsTheSameTurnAsThePlayerAtTheScreen) {
    for (const char* option : {"RenewSeed", "UseZip"}) SetOption(option, false);
    for (const char* option : {"rulUnitMaintainance", "aiUsesFronts"}) SetOption(option, true);
    RenewSeed = UseZip = false;
    StartScenario("Narrows");
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string hostFile = "Saves/Narrows/Narrows.hst", orders = "Saves/Narrows/Narrows~CDV.ord";
    const std::string start = Folder.Read(hostFile), given = Folder.Read(orders);
    ASSERT_TRUE(HostTurn());
    const std::string next = Folder.Read(hostFile);

    Folder.Write(hostFile, start);
    Folder.Write(orders, given);
    ASSERT_EQ(Zek("host Narrows/Narrows.hst").Code, 0);
    EXPECT_TRUE(Folder.Read(hostFile) == next);
}

TEST_F(Program, SaysWhyItDoesNotHost) {
    StartScenario("Narrows");
    const std::string whole = Folder.Read("Saves/Narrows/Narrows.hst");
    const std::string cutOff = whole.substr(0, whole.size() / 2);
    Folder.Write("Saves/Narrows/Narrows.hst", cutOff);

    const std::pair<const char*, const char*> cases[] = {
        {"", "needs a display"},
        {"host Nowhere/Nowhere.hst", "There is no saved game"},
        {"host Narrows/Narrows.hst", "Narrows.hst is damaged near line"}};
    for (const auto& [arguments, reason] : cases) {
        const TRun run = Zek(arguments);
        EXPECT_EQ(run.Code, 1) << arguments;
        EXPECT_THAT(run.Errors, HasSubstr(reason));
    }
    EXPECT_THAT(Folder.Read("Game/Logs/!HostLog.txt"), HasSubstr("is damaged near line"));
    EXPECT_EQ(Folder.Read("Saves/Narrows/Narrows.hst"), cutOff);
    EXPECT_FALSE(Folder.Has("Saves/Narrows/Backup1"));
}

TEST_F(Program, ARefusedPermissionCostsNeitherTheTurnNorTheOrders) {
    StartScenario("Narrows");
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string turn = Folder.Read("Saves/Narrows/Narrows.hst"),
                      orders = Folder.Read("Saves/Narrows/Narrows~CDV.ord");
    fs::permissions(Folder.Path(), fs::perms::all);
    for (const auto& entry : fs::recursive_directory_iterator(Folder.Path())) fs::permissions(entry, fs::perms::all);

    const struct {
        const char* Path;
        int Permissions;
        const char* Reason;
    } cases[] = {{"Saves/Narrows", 0555, "can't be written in"},
                 {"Saves/Narrows/Narrows.hst", 0, "Narrows.hst can't be read"},
                 {"Saves/Narrows/Narrows~CDV.ord", 0, "Narrows~CDV.ord can't be read"}};
    for (const auto& refused : cases) {
        SCOPED_TRACE(refused.Path);
        fs::permissions(Folder.Path() / refused.Path, fs::perms(refused.Permissions));
        const TRun run = Zek("host Narrows/Narrows.hst", User::Ordinary);
        fs::permissions(Folder.Path() / refused.Path, fs::perms::all);
        EXPECT_EQ(run.Code, 1);
        EXPECT_THAT(run.Errors, HasSubstr(refused.Reason));
        EXPECT_TRUE(Folder.Read("Saves/Narrows/Narrows.hst") == turn);
        EXPECT_TRUE(Folder.Read("Saves/Narrows/Narrows~CDV.ord") == orders);
    }
    EXPECT_EQ(Zek("host Narrows/Narrows.hst", User::Ordinary).Code, 0);
}

TEST_F(Program, ASecondHostIsRefused) {
    StartScenario("Narrows");
    const platform::FolderLock firstHost(Folder.GamePath("Saves/Narrows"));
    const TRun run = Zek("host Narrows/Narrows.hst");
    EXPECT_EQ(run.Code, 1);
    EXPECT_THAT(run.Errors, HasSubstr("Another host"));
}
