// What "The Narrows" asks of Caldrevin in its later years: each task can be fulfilled, and each question answered, and
// both tell what comes of silence.
#include "SampleNations.h"

#include "foundation/lists/UListQueries.h"
#include "rules/UStrucDef.h"

using testing::Not;

namespace {

class SampleCaldrevin : public SampleNations {
protected:
    SampleCaldrevin() {
        // A condition fails that asks for an event which was never reached.
        if (!GameSim->Host->CheckEvents()) throw TFault("The events have not run");
    }

    static Lines Tasks() { return Nation("CDV").ListActorPoolTexts().Titles; }
    static void RunEventsOf(std::string_view date) {
        GameSim->CurrentTurn = DateToTurn(date);
        if (!GameSim->Host->CheckEvents()) throw TFault("The events have not run");
    }
    static void LeaveToTheComputer(std::string_view tag) { Nation(tag).AILevel = PlayedBy::NormalAI; }
    static void AtWar() {
        LeaveToTheComputer("STU");
        DeclareWar("STU", "CDV");
    }
    static void HandOver(std::string_view town, std::string_view from, std::string_view to) {
        GameSim->Regions->TransferRegion(Nation(to), Nation(from), Rgn(town), {.WithStructures = true});
        Own(to, Rgn(town));
    }
    static void Muster(std::string_view town, int brigades) {
        while (brigades-- > 0) Raise("CDV", Rgn(town), {"LineBrigade"});
    }
    /// As its player would order it.
    static void Begin(std::string_view works, std::string_view town) {
        EXPECT_EQ(Nation("CDV").CanBuildStructure(Rgn(town), *StrucDefs.Get(Id(Concat("stc", works)))),
                  BuildCode::Allowed);
        Build("CDV", Rgn(town), works);
    }
    void Post(std::string_view fleet, std::string_view sea) const {
        View("CDV", sea).MoveGroupInto(Force("CDV", fleet));
    }
};

} // namespace

TEST_F(SampleCaldrevin, EachTaskOfTheLaterYearsCanBeFulfilledAndMissed) {
    const auto nothing = [] {};
    const auto lose = [](const char* town) { return [=] { HandOver(town, "CDV", "STU"); }; };
    const auto winGatehorn = [] { HandOver("Gatehorn", "STU", "CDV"); };
    const struct {
        std::string_view Asked, Date;
        std::function<void()> Before, Fulfil, Fail;
        std::string_view Done, Missed, Deadline;
        bool IsJudgedAtTheEnd = false;
    } tasks[] = {
        {"evt_CoastFort", "1002/07/01", nothing,
         [this] {
             EXPECT_TRUE(Force("CDV", "Southern Column").CanUseSpecOrder(SpecialOrder::BuildFort));
             Build("CDV", Rgn("Sandstep"), "Fort");
         },
         nothing, "evt_CoastFortBegun", "evt_CoastFortMissed", "1002/11/01"},
        {"evt_Escort", "1002/12/01", nothing, [this] { Post("Home Fleet", "NorthernChannel"); }, nothing,
         "evt_EscortSeen", "evt_EscortMissed", "1003/04/01"},
        {"evt_ArmadaSighted", "1003/02/01", AtWar, nothing, lose("Sandstep"), "evt_CoastHeld", "evt_CoastLost",
         "1003/12/01", true},
        {"evt_FreeCorps", "1003/02/01", winGatehorn, nothing, [] { HandOver("Gatehorn", "CDV", "STU"); },
         "evt_CornoHeld", "evt_CornoLost", "1003/10/01", true},
        {"evt_Rails", "1003/03/01", nothing, [] { Begin("Railway", "Ironcrest"); }, nothing, "evt_RailsBegun",
         "evt_RailsMissed", "1003/08/01"},
        {"evt_FerryCampaign", "1003/05/01", [] { DeclareWar("CDV", "MRV"); },
         [] { HandOver("Redferry", "MRV", "CDV"); }, nothing, "evt_FerryTaken", "evt_FerryNotTaken", "1003/12/01"},
        {"evt_FerryRising", "1003/07/01", [] { HandOver("Redferry", "MRV", "CDV"); }, nothing,
         [] { HandOver("Redferry", "CDV", "REB"); }, "evt_FerryQuiet", "evt_FerryInArms", "1003/12/01", true},
        {"evt_Arsenal", "1003/07/01", nothing, [] { Begin("Arsenal", "Millbend"); }, nothing, "evt_ArsenalBegun",
         "evt_ArsenalMissed", "1003/11/01"},
        {"evt_Dykes", "1003/12/01", nothing, [] { Muster("Fenhollow", 2); }, nothing, "evt_DykesMended",
         "evt_DykesBroken", "1004/04/01"},
        {"evt_ArmadasSighted", "1004/02/01", AtWar, nothing, lose("Gullspire"), "evt_CapitalHeld", "evt_CapitalLost",
         "1004/11/01", true},
        {"evt_SecondCorps", "1004/03/01", nothing, nothing, lose("Straitguard"), "evt_ShoreHeld", "evt_ShoreLost",
         "1004/09/01", true},
        {"evt_VigilLost", "1003/05/01", [] { AtWar(), HandOver("Straitguard", "CDV", "STU"); },
         [] { HandOver("Straitguard", "STU", "CDV"); }, nothing, "evt_VigilWonBack", "evt_VigilGivenUp", "1004/12/01"},
        {"evt_PalaceLost", "1003/05/01", lose("Crownharbour"), [] { HandOver("Crownharbour", "STU", "CDV"); }, nothing,
         "evt_PalaceWonBack", "evt_PalaceGivenUp", "1004/12/01"},
        {"evt_LastTask", "1004/08/01", AtWar, winGatehorn, nothing, "evt_LastTaskDone", "evt_LastTaskMissed",
         "1004/12/01", true},
        {"evt_Flag", "1004/08/01", nothing, [this] { Post("Home Fleet", "TheNarrows"); }, nothing, "evt_FlagShown",
         "evt_FlagMissed", "1004/12/01"},
    };
    const std::string firstDay = SavedGameText();
    for (const auto& task : tasks) {
        SCOPED_TRACE(task.Asked);
        Rewind(firstDay);
        task.Before();
        const Lines others = Tasks();
        RunEventsOf(task.Date);
        EXPECT_EQ(Occurrences(task.Asked), 1);
        Lines listed = Tasks();
        std::erase_if(listed, [&](const std::string& title) { return Contains(others, title); });
        ASSERT_THAT(listed, SizeIs(1));
        const std::string asked = SavedGameText();

        task.Fulfil();
        RunEventsOf(task.IsJudgedAtTheEnd ? task.Deadline : task.Date);
        EXPECT_EQ(Occurrences(task.Done), 1);
        EXPECT_THAT(Tasks(), Not(testing::Contains(listed.front())));

        Rewind(asked);
        task.Fail();
        RunEventsOf(task.Deadline);
        EXPECT_EQ(Occurrences(task.Done), 0);
        EXPECT_EQ(Occurrences(task.Missed), 1);
    }
}

TEST_F(SampleCaldrevin, EachQuestionOfTheLaterYearsTakesItsAnswersAndItsSilence) {
    const struct {
        std::string_view Asked, Date, Question;
        Lines Answered; ///< by the first answer and those that follow
        std::string_view Silent;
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
        {"evt_Fair", "1004/06/01", "Fair", {"evt_FairHeld", "evt_FairOfMills"}, "evt_FairClosed"},
        {"evt_Veterans",
         "1004/10/01",
         "Veterans",
         {"evt_VeteransPaid", "evt_VeteransSettled"},
         "evt_VeteransForgotten"},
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
            if (answer > 0)
                Nation("CDV").ChangeComplexActorBuilt(Actor::MultipleChoice,
                                                      {.SubType = std::string(question.Question), .Count = answer});
            ++GameSim->CurrentTurn;
            ASSERT_TRUE(GameSim->Host->CheckEvents());
            EXPECT_EQ(Occurrences(answer > 0 ? question.Answered[answer - 1] : question.Silent), 1) << answer;
        };
        for (int answer = 0; answer <= CountOf(question.Answered); ++answer) nextMonth(answer);
    }
}

TEST_F(SampleCaldrevin, TheArmadaThatWasSightedLandsInTheThirdMonth) {
    AtWar();
    AIActivated = true;
    ArrangeOn("1003/01/01");
    const auto endTurn = [this] {
        for (TFaction* nation : *GameSim->Factions)
            if (!nation->IsComputerPlayer()) ASSERT_TRUE(THost::WriteOrders(*nation));
        HostAndReopen();
    };
    const auto findArmy = [] {
        return FirstWhere(Nation("STU").Groups, [](const TGroup& group) {
            return group.IsLand() && group.GetCommander() && group.GetCommander()->GetName() == "Duilio Marrane";
        });
    };
    endTurn();
    EXPECT_EQ(Occurrences("evt_ArmadaSighted"), 1);
    endTurn();
    endTurn();
    EXPECT_EQ(Occurrences("evt_ArmadaComes"), 1);
    EXPECT_FALSE(findArmy());
    endTurn();
    const TGroup* army = findArmy();
    ASSERT_TRUE(army) << "it is still aboard";
    EXPECT_GT(army->GetMenCount(), 15'000);
}
