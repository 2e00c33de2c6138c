// What "The Narrows" asks of Caldrevin in its later years: each task can be fulfilled, and each question answered, and
// both tell what comes of silence.
#include "SampleTasks.h"

#include "ai/UAIFactionGuide.h"
#include "foundation/lists/UListQueries.h"
#include "rules/UStrucDef.h"

namespace {

class SampleCaldrevin : public SampleTasks {
protected:
    SampleCaldrevin() : SampleTasks("CDV") {}

    static void AtWar() {
        LeaveToTheComputer("STU");
        DeclareWar("STU", "CDV");
    }
    static void Muster(std::string_view town, int brigades) {
        while (brigades-- > 0) Raise("CDV", Rgn(town), {"LineBrigade"});
    }
    /// As its player would order it.
    static void BeginWork(std::string_view works, std::string_view town) {
        EXPECT_EQ(Nation("CDV").CanBuildStructure(Rgn(town), *StrucDefs.Get(Id(Concat("stc", works)))),
                  BuildCode::Allowed);
        Build("CDV", Rgn(town), works);
    }
};

} // namespace

TEST_F(SampleCaldrevin, EachTaskOfTheLaterYearsCanBeFulfilledAndMissed) {
    const auto lose = [](const char* town) { return [=] { Conquer("STU", town); }; };
    const auto winGatehorn = [] { Conquer("CDV", "Gatehorn"); };
    const TTask tasks[] = {
        {"evt_CoastFort", "1002/07/01", Nothing,
         [this] {
             EXPECT_TRUE(Force("CDV", "Southern Column").CanUseSpecOrder(SpecialOrder::BuildFort));
             Build("CDV", Rgn("Sandstep"), "Fort");
         },
         Nothing, "evt_CoastFortBegun", "evt_CoastFortMissed", "1002/11/01"},
        {"evt_Escort", "1002/12/01", Nothing, [this] { Post("Home Fleet", "NorthernChannel"); }, Nothing,
         "evt_EscortSeen", "evt_EscortMissed", "1003/04/01"},
        {"evt_ArmadaSighted", "1003/02/01", AtWar, Nothing, lose("Sandstep"), "evt_CoastHeld", "evt_CoastLost",
         "1003/12/01", true},
        {"evt_FreeCorps", "1003/02/01", winGatehorn, Nothing, [] { Conquer("STU", "Gatehorn"); }, "evt_CornoHeld",
         "evt_CornoLost", "1003/10/01", true},
        {"evt_Rails", "1003/03/01", Nothing, [] { BeginWork("Railway", "Ironcrest"); }, Nothing, "evt_RailsBegun",
         "evt_RailsMissed", "1003/08/01"},
        {"evt_FerryCampaign", "1003/05/01", [] { DeclareWar("CDV", "MRV"); }, [] { Conquer("CDV", "Redferry"); },
         Nothing, "evt_FerryTaken", "evt_FerryNotTaken", "1003/12/01"},
        {"evt_FerryRising", "1003/07/01", [] { Conquer("CDV", "Redferry"); }, Nothing,
         [] { Conquer("REB", "Redferry"); }, "evt_FerryQuiet", "evt_FerryInArms", "1003/12/01", true},
        {"evt_Arsenal", "1003/07/01", Nothing, [] { BeginWork("Arsenal", "Millbend"); }, Nothing, "evt_ArsenalBegun",
         "evt_ArsenalMissed", "1003/11/01"},
        {"evt_Palmreach", "1003/08/01", Nothing, [] { View("CDV", "Palmreach").SetColonialCP(40); }, Nothing,
         "evt_PalmreachWon", "evt_PalmreachMissed", "1004/06/01"},
        {"evt_DukeRefused", "1003/11/01",
         [] {
             LeaveToTheComputer("ORM");
             RunEventsOf("1003/10/01"); // nobody answers him
         },
         [] { Muster("Ferrygate", 4); }, Nothing, "evt_DukeYields", "evt_DukeMarches", "1004/01/01"},
        {"evt_Dykes", "1003/12/01", Nothing, [] { Muster("Fenhollow", 2); }, Nothing, "evt_DykesMended",
         "evt_DykesBroken", "1004/04/01"},
        {"evt_ArmadasSighted", "1004/02/01", AtWar, Nothing, lose("Gullspire"), "evt_CapitalHeld", "evt_CapitalLost",
         "1004/11/01", true},
        {"evt_SecondCorps", "1004/03/01", Nothing, Nothing, lose("Straitguard"), "evt_ShoreHeld", "evt_ShoreLost",
         "1004/08/01", true},
        {"evt_VigilLost", "1003/05/01", [] { AtWar(), Conquer("STU", "Straitguard"); },
         [] { Conquer("CDV", "Straitguard"); }, Nothing, "evt_VigilWonBack", "evt_VigilGivenUp", "1004/12/01"},
        {"evt_PalaceLost", "1003/05/01", lose("Crownharbour"), [] { Conquer("CDV", "Crownharbour"); }, Nothing,
         "evt_PalaceWonBack", "evt_PalaceGivenUp", "1004/12/01"},
        {"evt_LastTask", "1004/08/01", AtWar, winGatehorn, Nothing, "evt_LastTaskDone", "evt_LastTaskMissed",
         "1004/12/01", true},
        {"evt_Flag", "1004/08/01", Nothing, [this] { Post("Home Fleet", "TheNarrows"); }, Nothing, "evt_FlagShown",
         "evt_FlagMissed", "1004/12/01"},
    };
    TryOut(tasks);
}

TEST_F(SampleCaldrevin, ALeagueThatSendsItsArmadasLateSignsNoPeaceAfterThem) {
    RunEvents();
    AtWar();
    for (const char* date : {"1004/06/01", "1004/07/01", "1004/08/01"}) RunEventsOf(date);
    ASSERT_EQ(Occurrences("evt_ArmadasSail"), 1);
    EXPECT_EQ(Nation("STU").AI.Guide->GetDiploItemBias(Nation("CDV"), "*Peace*"), 0);
}

TEST_F(SampleCaldrevin, ATownThatFellInBetweenIsToldAsWonBack) {
    const struct {
        std::string_view Asked, Date, Town, Held, WonBack, Deadline;
    } rows[] = {
        {"evt_ArmadaSighted", "1003/02/01", "Sandstep", "evt_CoastHeld", "evt_CoastWonBack", "1003/12/01"},
        {"evt_ArmadasSighted", "1004/02/01", "Crownharbour", "evt_CapitalHeld", "evt_CapitalWonBack", "1004/11/01"}};
    for (const auto& row : rows) {
        Begin("Narrows");
        RunEvents();
        AtWar();
        RunEventsOf(row.Date);
        ASSERT_EQ(Occurrences(row.Asked), 1);
        for (const char* tag : {"STU", "CDV"}) {
            Conquer(tag, row.Town);
            RunEvents();
        }
        RunEventsOf(row.Deadline);
        EXPECT_EQ(Occurrences(row.Held), 0);
        EXPECT_EQ(Occurrences(row.WonBack), 1);
    }
}

TEST_F(SampleCaldrevin, NobodyIsAskedToWinBackWhatAPeaceHasGivenAway) {
    RunEvents();
    AtWar();
    Conquer("STU", "Straitguard");
    RunEventsOf("1003/05/01");
    ASSERT_EQ(Occurrences("evt_VigilLost"), 1);
    ASSERT_TRUE(Nation("CDV").MakeWhitePeaceWith(Nation("STU")));
    Conquer("STU", "Straitguard"); // as the terms of that peace say
    RunEvents();
    EXPECT_EQ(Occurrences("evt_VigilCeded"), 1);
    EXPECT_EQ(Nation("CDV").GetActorPool(Actor::Missions, "Vigil").MaxUse, 0);
    const int points = Nation("CDV").GetVP();
    RunEventsOf("1004/12/01");
    EXPECT_EQ(Nation("CDV").GetVP(), points);
}

TEST_F(SampleCaldrevin, EachQuestionOfTheLaterYearsTakesItsAnswersAndItsSilence) {
    const struct {
        std::string_view Asked, Date, Question;
        Lines Answered; ///< by the first answer and those that follow
        std::string_view Silent;
        std::string_view OpenUntil = {}; ///< of one that stays open for more than a month
    } questions[] = {
        {"evt_Granary", "1002/10/01", "Granary", {"evt_GrainBought", "evt_GrainByMerchants"}, "evt_Hunger"},
        {"evt_Ultimatum",
         "1002/11/01",
         "Ultimatum",
         {"evt_UltimatumPaid", "evt_UltimatumRefused"},
         "evt_UltimatumRefused"},
        {"evt_Arms", "1003/01/01", "Arms", {"evt_ArmsForTwo", "evt_ArmsForFive", "evt_ArmsAtSea"}, "evt_ArmsClosed"},
        {"evt_FerrySale", "1003/06/01", "FerrySale", {"evt_FerryBought"}, "evt_FerrySaleClosed"},
        {"evt_DukesWool", "1003/10/01", "DukesWool", {"evt_DukePaid", "evt_DukeRefused"}, "evt_DukeRefused"},
        {"evt_Fair", "1004/05/01", "Fair", {"evt_FairHeld", "evt_FairOfMills"}, "evt_FairClosed", "1004/08/01"},
        {"evt_Veterans",
         "1004/09/01",
         "Veterans",
         {"evt_VeteransPaid", "evt_VeteransSettled"},
         "evt_VeteransForgotten",
         "1004/12/01"},
    };
    for (const char* tag : {"STU", "MRV", "ORM"}) LeaveToTheComputer(tag);
    for (const char* stock : {"merMoney", "merCapital"}) Nation("CDV").Economy.Stocks.SetValue(Id(stock), 5000);
    RunEventsOf("1002/09/01"); // with the blight
    const std::string before = SavedGameText();
    for (const auto& question : questions) {
        SCOPED_TRACE(question.Asked);
        Rewind(before);
        RunEventsOf(question.Date);
        ASSERT_EQ(Occurrences(question.Asked), 1);
        const std::string asked = SavedGameText();
        const auto nextMonth = [&](int answer) {
            Rewind(asked);
            if (answer > 0) Answer("CDV", question.Question, answer);
            ++GameSim->CurrentTurn;
            RunEvents();
            const bool isOpen = Nation("CDV").GetActorPool(Actor::MultipleChoice, question.Question).MaxUse > 0;
            EXPECT_EQ(isOpen, answer == 0 && !question.OpenUntil.empty());
            EXPECT_EQ(Occurrences(Concat("evt_", question.Question, "AskedAgain")), isOpen);
            if (isOpen) RunEventsOf(question.OpenUntil);
            EXPECT_EQ(Occurrences(answer > 0 ? question.Answered[answer - 1] : question.Silent), 1) << answer;
        };
        for (int answer = 0; answer <= CountOf(question.Answered); ++answer) nextMonth(answer);
    }
}

TEST_F(SampleCaldrevin, TheArmadaThatWasSightedLandsInTheThirdMonth) {
    AtWar();
    AIActivated = true;
    ArrangeOn("1003/01/01");
    const auto findArmy = [] {
        return FirstWhere(Nation("STU").Groups, [](const TGroup& group) {
            return group.IsLand() && group.GetCommander() && group.GetCommander()->GetName() == "Duilio Marrane";
        });
    };
    PlayAgainstTheComputer();
    EXPECT_EQ(Occurrences("evt_ArmadaSighted"), 1);
    PlayAgainstTheComputer();
    PlayAgainstTheComputer();
    EXPECT_EQ(Occurrences("evt_ArmadaComes"), 1);
    EXPECT_FALSE(findArmy());
    PlayAgainstTheComputer();
    const TGroup* army = findArmy();
    ASSERT_TRUE(army) << "it is still aboard";
    EXPECT_GT(army->GetMenCount(), 15'000);
}
