// What "The Narrows" asks of the League from its second year on: each task can be fulfilled, and is told when it is
// not.
#include "SampleTasks.h"

#include "ai/UAIFactionGuide.h"
#include "factions/UOrderChecks.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/economy/UEconomyTypes.h"
#include "rules/UStrucDef.h"

namespace {

class SampleLeague : public SampleTasks {
protected:
    SampleLeague() : SampleTasks("STU") {}

    static TGroup& FindNamed(std::string_view tag, std::string_view name) {
        for (TGroup* group : Nation(tag).Groups)
            if (group->GetName() == name) return *group;
        throw TFault(Concat("There is no ", name));
    }
};

} // namespace

TEST_F(SampleLeague, EachTaskOfTheLaterYearsCanBeFulfilledAndMissed) {
    const auto atWar = [] { DeclareWar("CDV", "STU"); };
    const TTask tasks[] = {
        {"evt_Guns", "1002/04/01", Nothing,
         [] {
             EXPECT_EQ(Nation("STU").CanRecruitUnitIn(Rgn("Gatehorn"), Id("uniStuCoastalBattery")),
                       RecruitRefusal::None);
             Raise("STU", Rgn("Gatehorn"), {"StuCoastalBattery"});
         },
         Nothing, "evt_GunsReady", "evt_GunsMissing", "1003/01/01"},
        {"evt_DukeAsks", "1002/06/01", Nothing,
         [this] {
             TGroup& fleet = Force("STU", "Transport Fleet");
             View("STU", "NorthernChannel").MoveGroupInto(fleet);
             TGroup& troops = Raise("STU", Rgn("NorthernChannel"), {"StuLineBrigade", "StuLineBrigade"});
             EXPECT_TRUE(fleet.AddGroup(troops, FreeEmpty::Yes));
             fleet.SetSpecOrder(SpecialOrder::DistantUnload, true);
             fleet.StratRedeployTarget = Rgn("Lanternbay");
             Arrange();
             Play();
         },
         Nothing, "evt_DukeReassured", "evt_DukeAlone", "1002/12/01"},
        {"evt_MissionWanted", "1002/08/01", Nothing,
         [] {
             EXPECT_EQ(Nation("STU").CanBuildStructure(Rgn("Pearlmouth"), *StrucDefs.Get(Id("stcMission"))),
                       BuildCode::Allowed);
             Build("STU", Rgn("Pearlmouth"), "Mission");
         },
         Nothing, "evt_MissionFounded", "evt_MissionMissed", "1003/01/01"},
        {"evt_Corsairs", "1003/06/01", Nothing,
         [] {
             Clear("HavenRoads");
             Nation("STU").Victory.TurnBattleValues = {0};
         },
         Nothing, "evt_CorsairsSunk", "evt_CorsairsGone", "1003/10/01"},
        {"evt_Gems", "1003/07/01", Nothing,
         [] {
             TGroup& ship = FindNamed("STU", "Star of Narowa");
             EXPECT_TRUE(ship.PathExists(Rgn("Greathaven")));
             View("STU", "Greathaven").MoveGroupInto(ship);
             Clear("CoralBank");
         },
         Nothing, "evt_GemsHome", "evt_GemsLate", "1004/01/01"},
        {"evt_Vigil", "1003/10/01", atWar, [] { Conquer("STU", "Straitguard"); }, Nothing, "evt_VigilTaken",
         "evt_VigilSpared", "1004/05/01"},
        {"evt_ReviewCalled", "1003/10/01", Nothing, [this] { Post("Grand Fleet", "TheNarrows"); }, Nothing,
         "evt_ReviewAtSea", "evt_ReviewFailed", "1004/01/01"},
        {"evt_Raiders", "1004/03/01", Nothing,
         [] {
             Clear("NorthernChannel");
             Nation("STU").Victory.TurnBattleValues = {0};
         },
         Nothing, "evt_RaidersSunk", "evt_RaidersGone", "1004/08/01"},
        {"evt_Companies", "1004/01/01", Nothing, [this] { Post("Grand Fleet", "EasternSound"); }, Nothing,
         "evt_CompaniesTurnedBack", "evt_CompaniesLand", "1004/03/01"},
        {"evt_HarbourToShut", "1004/06/01", atWar, [this] { Post("Grand Fleet", "WesternShore"); }, Nothing,
         "evt_HarbourShut", "evt_HarbourOpen", "1004/11/01"},
    };
    TryOut(tasks);
}

TEST_F(SampleLeague, TroopsAreOnlyCalledToPearlmouthWhileTheyCanBeSentThere) {
    DeclareWar("STU", "IXR");
    for (const int control : {ControlToReceive - 1, ControlToReceive}) {
        View("STU", "Pearlmouth").SetControl(control);
        GameSim->Regions->Update(Rgn("Pearlmouth"));
        RunEvents();
        EXPECT_EQ(Occurrences("evt_PearlmouthWarned"), CanReceiveUnits(Nation("STU"), Rgn("Pearlmouth")));
    }
}

TEST_F(SampleLeague, EachQuestionOfTheLaterYearsIsAnsweredByPayingOrBySilence) {
    const struct {
        std::string_view Question, Date, Paid, Silence;
        std::string_view OpenUntil = Date; ///< of one that stays open for more than a month
    } rows[] = {{"CanalTrade", "1002/02/01", "evt_CanalBought", "evt_CanalLeft"},
                {"BreadShips", "1002/10/01", "evt_BreadSent", "evt_BreadKept"},
                {"Light", "1002/12/01", "evt_LightBuilt", "evt_LightRefused"},
                {"Winter", "1003/12/01", "evt_PoorFed", "evt_PoorLeft", "1004/03/01"},
                {"Sick", "1004/06/01", "evt_SickNursed", "evt_SickLeft", "1004/09/01"},
                {"Hall", "1004/09/01", "evt_HallBuilt", "evt_HallClosed", "1004/12/01"}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.Question);
        for (const bool pays : {false, true}) {
            Begin("Narrows", "STU");
            RunEventsOf(row.Date);
            ASSERT_EQ(Occurrences(Concat("evt_", row.Question)), 1);
            for (const char* purse : {"Money", "Capital"}) Nation("STU").SetResource(Mer(purse), 1000);
            const int points = Nation("STU").GetVP();
            if (pays) Answer("STU", row.Question, 1);
            RunEvents();
            EXPECT_EQ(Occurrences(row.Paid), pays);
            EXPECT_EQ(Nation("STU").GetVP() >= points + 20, pays);
            EXPECT_EQ(Occurrences(row.Silence), !pays && row.OpenUntil == row.Date);
            EXPECT_EQ(Occurrences(Concat("evt_", row.Question, "AskedAgain")), !pays && row.OpenUntil != row.Date);
            RunEventsOf(row.OpenUntil);
            EXPECT_EQ(Occurrences(row.Silence), row.Question == "Hall" || !pays);
        }
    }
}

TEST_F(SampleLeague, AWarClosesAQuestionForGood) {
    const struct {
        std::string_view Asked, Date;
        std::array<std::string_view, 2> Foes;
        std::string_view Silence;
    } rows[] = {{"Ultimatum", "1002/11/01", {"CDV", "STU"}, "evt_UltimatumRefused"},
                {"DukesWool", "1003/10/01", {"CDV", "ORM"}, "evt_DukeRefused"},
                {"Convoy", "1001/05/01", {"STU", "CDV"}, "evt_ConvoyPassed"},
                {"Exiles", "1001/12/01", {"STU", "CDV"}, "evt_ExilesSent"},
                {"CanalTrade", "1002/02/01", {"MRV", "CDV"}, "evt_CanalLeft"}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.Asked);
        const bool isOfCaldrevin = row.Foes[0] == "CDV";
        Begin("Narrows", isOfCaldrevin ? "CDV" : "STU");
        if (isOfCaldrevin)
            for (const char* rival : {"STU", "ORM"}) LeaveToTheComputer(rival);
        RunEventsOf("1001/04/01");
        RunEventsOf(row.Date);
        ASSERT_EQ(Occurrences(Concat("evt_", row.Asked)), 1);
        DeclareWar(row.Foes[0], row.Foes[1]);
        RunEvents();
        ASSERT_TRUE(Nation(row.Foes[0]).MakeWhitePeaceWith(Nation(row.Foes[1])));
        RunEvents();
        EXPECT_EQ(Occurrences(row.Silence), 0);
    }
}

TEST_F(SampleLeague, NobodyPaysAnEnemyNorPromisesHimAnything) {
    RunEvents();
    const std::string firstDay = SavedGameText();
    DeclareWar("CDV", "MRV");
    RunEventsOf("1002/02/01");
    EXPECT_EQ(Occurrences("evt_CanalTrade"), 0) << "Caldrevin would not pay for the canal";

    Rewind(firstDay);
    RunEventsOf("1002/06/01");
    ASSERT_EQ(Occurrences("evt_DukeAsks"), 1);
    DeclareWar("STU", "ORM");
    Raise("STU", Rgn("Lanternbay"), {"StuLineBrigade", "StuLineBrigade"});
    const int points = Nation("STU").GetVP();
    RunEventsOf("1002/12/01");
    EXPECT_EQ(Occurrences("evt_DukeReassured"), 0) << "they have come to take it";
    EXPECT_GE(Nation("STU").GetVP(), points);
}

TEST_F(SampleLeague, TheRivalSignsNoPeaceOnceTheCongressIsNear) {
    LeaveToTheComputer("CDV");
    const auto liking = [] { return Nation("CDV").AI.Guide->GetDiploItemBias(Nation("STU"), "*Peace*"); };
    RunEventsOf("1004/06/01");
    EXPECT_GT(liking(), 0);
    RunEventsOf("1004/07/01");
    EXPECT_EQ(liking(), 0);
}

TEST_F(SampleLeague, WhoeverBuildsTheLighthouseHimselfLosesNoShipsAndOwesTheMerchantsNothing) {
    for (const int answer : {0, 1}) {
        Begin("Narrows", "STU");
        RunEventsOf("1002/12/01");
        ASSERT_EQ(Nation("STU").CanBuildStructure(Rgn("Gatehorn"), *StrucDefs.Get(Id("stcLighthouse"))),
                  BuildCode::Allowed);
        Build("STU", Rgn("Gatehorn"), "Lighthouse");
        Nation("STU").SetResource(Mer("Capital"), 100); // too little for the merchants' plan
        Answer("STU", "Light", answer);
        RunEvents();
        EXPECT_EQ(Occurrences("evt_LightOwn"), 1);
        EXPECT_EQ(Nation("STU").GetResource(Mer("Capital")), 100);
        EXPECT_THAT(Told("STU", "strAnswerUnpaid"), IsEmpty());
    }
}

TEST_F(SampleLeague, TheKingsSecondArmyFollowsTheFirstAndIsAboutBothShores) {
    const auto comes = [this](bool afterTheFirst) {
        Begin("Narrows", "STU");
        RunEvents();
        LeaveToTheComputer("CDV");
        if (afterTheFirst)
            for (const char* date : {"1003/02/01", "1003/04/01"}) RunEventsOf(date);
        RunEventsOf("1004/02/01");
        return Occurrences("evt_KingArmsAgain") == 1;
    };
    EXPECT_FALSE(comes(false));
    for (const bool both : {false, true}) {
        ASSERT_TRUE(comes(true));
        if (both) Conquer("STU", "Straitguard");
        RunEventsOf("1004/09/01");
        EXPECT_EQ(Occurrences("evt_ShoresHeld"), both);
        EXPECT_EQ(Occurrences("evt_HornHeldAgain"), !both);
        EXPECT_EQ(Occurrences("evt_HornLostAgain"), 0);
    }
}

TEST_F(SampleLeague, WhoeverIsPaidForWinningGatehornBackIsNotPaidAgainForHoldingIt) {
    for (const std::string_view wonBack : {"1003/06/01", "1003/09/01"}) {
        SCOPED_TRACE(wonBack);
        Begin("Narrows", "STU");
        RunEvents();
        LeaveToTheComputer("CDV");
        RunEventsOf("1003/02/01");
        ASSERT_EQ(Occurrences("evt_KingArms"), 1);
        Conquer("CDV", "Gatehorn");
        RunEventsOf("1003/05/01");
        Conquer("STU", "Gatehorn");
        const int points = Nation("STU").GetVP();
        for (const std::string_view date : {wonBack, std::string_view("1003/09/01")}) RunEventsOf(date);
        EXPECT_EQ(Occurrences("evt_HornWonBack"), 1);
        EXPECT_EQ(Nation("STU").GetVP(), points + 60);
    }
}

TEST_F(SampleLeague, TheKingGathersAnArmyAndMarchesOnGatehornUnlessAPeaceHasBeenFoughtFor) {
    const auto playUntil = [this](std::string_view date) {
        while (GameSim->CurrentTurn < DateToTurn(date)) PlayAgainstTheComputer();
    };
    const auto handOverCaldrevin = [] {
        AIActivated = true;
        LeaveToTheComputer("CDV");
        ArrangeOn("1003/01/01");
    };
    Play();
    const std::string peace = SavedGameText();
    handOverCaldrevin();
    playUntil("1003/03/01");
    EXPECT_EQ(Occurrences("evt_KingArms"), 1);
    EXPECT_FALSE(Nation("CDV").IsAtWarWith(Nation("STU")));
    playUntil("1003/04/01");
    EXPECT_TRUE(Nation("CDV").IsAtWarWith(Nation("STU")));

    // Chance decides the battles, and the army may fail in one game.
    const auto conquers = [&](const char* region, const auto& prepare) {
        constexpr int games = 4;
        for (int game = 1; game <= games; ++game) {
            Rewind(peace);
            RandSeed = GameSim->Seed = game;
            prepare();
            handOverCaldrevin();
            playUntil("1003/09/01");
            if (GameSim->Regions->GetOwner(Rgn(region)) == &Nation("CDV")) return true;
        }
        return false;
    };
    EXPECT_TRUE(conquers("Gatehorn", [] {})) << "nobody has defended it";
    EXPECT_TRUE(conquers("Straitguard", [] {
        Conquer("STU", "Straitguard");
        for (int corps = 0; corps < 2; ++corps)
            Raise("STU", Rgn("Straitguard"), {"StuLineBrigade", "StuLineBrigade", "StuLineBrigade", "StuFieldBattery"});
    })) << "it lies on the army's way";

    AIActivated = false;
    Rewind(peace);
    DeclareWar("CDV", "STU");
    Arrange();
    Play();
    ASSERT_TRUE(Nation("CDV").MakeWhitePeaceWith(Nation("STU")));
    handOverCaldrevin();
    playUntil("1003/02/01");
    EXPECT_EQ(Occurrences("evt_KingArms"), 0);
}

TEST_F(SampleLeague, TheCongressCountsAtTheEndWhoHoldsWhatBothContendFor) {
    Conquer("STU", "Straitguard");
    const auto points = [] { return std::pair(Nation("STU").GetVP(), Nation("CDV").GetVP()); };
    RunEventsOf("1004/12/01");
    const auto [ours, theirs] = points();
    RunEventsOf("1005/01/01");
    EXPECT_EQ(points(), std::pair(ours + 900, theirs + 300)) << "Gatehorn, Straitguard, Pearlmouth; Ferrygate";
}

TEST_F(SampleLeague, APeaceOverTheStraitCanBeCalledOffInTheLastYear) {
    DeclareWar("STU", "CDV");
    RunEventsOf("1003/10/01");
    RunEventsOf("1004/01/01");
    EXPECT_EQ(Occurrences("evt_StraitPeaceAsked"), 0) << "the war goes on";
    const auto mayDeclareWar = [] {
        return Contains(Nation("STU").GetAvailableDiploObjects(Nation("CDV"), DiploKind::Proposal),
                        DiplomacyDefs.Get(Id("dplDeclareWar")));
    };
    ASSERT_TRUE(Nation("STU").MakeWhitePeaceWith(Nation("CDV")));
    RunEvents();
    EXPECT_EQ(Occurrences("evt_StraitPeaceAsked"), 2) << "each of the two who made it";
    EXPECT_FALSE(mayDeclareWar());
    Answer("STU", "StraitPeace", 1);
    RunEventsOf("1004/02/01");
    EXPECT_TRUE(mayDeclareWar());

    LeaveToTheComputer("CDV");
    for (const char* date : {"1004/03/01", "1004/04/01", "1004/05/01"}) {
        EXPECT_FALSE(Nation("STU").IsAtWarWith(Nation("CDV"))) << date;
        RunEventsOf(date);
    }
    EXPECT_TRUE(Nation("STU").IsAtWarWith(Nation("CDV"))) << "the king has not waited for us";
}

TEST_F(SampleLeague, TheFreeCompaniesGoHomeOnceTheyAreBeatenAndWorn) {
    RunEvents();
    for (const char* date : {"1004/01/01", "1004/03/01"}) RunEventsOf(date);
    ASSERT_EQ(Occurrences("evt_CompaniesLand"), 1);
    for (const TGroup* group : Nation("REB").Groups)
        for (TSubUnit* element : group->Elements()) element->SetHits(element->Hits / 2);
    RunEvents();
    EXPECT_EQ(Occurrences("evt_CompaniesBeaten"), 0) << "they are hungry, but nobody has fought them";
    Nation("STU").Victory.TurnBattleValues = {0};
    RunEvents();
    EXPECT_EQ(Occurrences("evt_CompaniesBeaten"), 1);
    EXPECT_THAT(Region("Sunhook").Groups, testing::Each(testing::Property(&TGroup::GetFaction, &Nation("STU"))));
}

TEST_F(SampleLeague, APeaceEndsTheTasksOfTheWar) {
    const struct {
        std::string_view Asked, Date, Over;
    } rows[] = {{"evt_Vigil", "1003/10/01", "evt_VigilPeace"},
                {"evt_HarbourToShut", "1004/06/01", "evt_HarbourToShutPeace"}};
    for (const auto& row : rows) {
        Begin("Narrows", "STU");
        RunEvents();
        DeclareWar("CDV", "STU");
        RunEventsOf(row.Date);
        ASSERT_EQ(Occurrences(row.Asked), 1);
        ASSERT_TRUE(Nation("STU").MakeWhitePeaceWith(Nation("CDV")));
        RunEvents();
        EXPECT_EQ(Occurrences(row.Over), 1);
    }
}
