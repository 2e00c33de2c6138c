// The balance of power in "The Narrows": whoever leads clearly must bow to the other nations, pay them or withstand
// them.
#include "SampleTasks.h"

namespace {

class SamplePowers : public SampleTasks {
protected:
    SamplePowers() : SampleTasks("CDV") {}

    struct TSide {
        std::string_view Tag, Rival, Asked, Stands;
        Lines Armed, Come;
        std::string_view Lost; ///< to the rival, when the powers prevail
        Lines WantedLater;     ///< in the last year
    };
    static const std::vector<TSide>& Sides() {
        static const std::vector<TSide> sides{{"CDV",
                                               "STU",
                                               "evt_CaldrevinFeared",
                                               "evt_CaldrevinStands",
                                               {"evt_DukeArms", "evt_LeagueArms"},
                                               {"evt_DukeComes", "evt_LeagueLands"},
                                               "Straitguard",
                                               {"Millbend", "Sandstep"}},
                                              {"STU",
                                               "CDV",
                                               "evt_LeagueFeared",
                                               "evt_LeagueStands",
                                               {"evt_CorpsArms", "evt_KingArmsFleet"},
                                               {"evt_CorpsLands", "evt_KingLands"},
                                               "Gatehorn",
                                               {"Larkskerry", "Glassquay"}}};
        return sides;
    }

    void BeginWithLead(const TSide& side, int lead, int morale = 100) {
        Begin("Narrows", side.Tag);
        for (const char* other : {"CDV", "STU", "ORM", "MRV", "IXR"})
            if (other != side.Tag) LeaveToTheComputer(other);
        RunEvents();
        Nation(side.Tag).SetVP(Nation(side.Rival).GetVP() + lead);
        Nation(side.Tag).SetResource(Mer("Money"), 1500);
        Nation(side.Tag).SetMorale(morale);
        RunEventsOf("1003/04/01");
    }
    static int CountOccurred(const Lines& events) {
        return static_cast<int>(
            std::ranges::count_if(events, [](const std::string& event) { return Occurrences(event) == 1; }));
    }
};

} // namespace

TEST_F(SamplePowers, OnlyAPlayerWhoLeadsClearlyIsAskedAndWhoeverBowsOrPaysIsLeftInPeaceForAYear) {
    for (const TSide& side : Sides()) {
        SCOPED_TRACE(side.Tag);
        BeginWithLead(side, 150);
        EXPECT_EQ(Occurrences(side.Asked), 0);
        BeginWithLead(side, 500, 40);
        EXPECT_EQ(Occurrences(side.Asked), 0) << "nobody fears the beaten";
        BeginWithLead(side, 500);
        ASSERT_EQ(Occurrences(side.Asked), 1);
        const std::string asked = SavedGameText();
        for (const int answer : {1, 2}) {
            SCOPED_TRACE(answer);
            Rewind(asked);
            const int points = Nation(side.Tag).GetVP(), money = Nation(side.Tag).GetMoney();
            Answer(side.Tag, "Powers", answer);
            RunEventsOf("1003/05/01");
            EXPECT_EQ(Nation(side.Tag).GetVP() <= points - 250, answer == 1);
            EXPECT_EQ(Nation(side.Tag).GetMoney() <= money - 1000, answer == 2);
            for (const char* date : {"1003/06/01", "1003/07/01", "1003/08/01", "1003/09/01", "1003/10/01"})
                RunEventsOf(date);
            EXPECT_EQ(CountOccurred(side.Armed) + CountOccurred(side.Come), 0);
            RunEventsOf("1004/01/01");
            Nation("CDV").MakeWhitePeaceWith(Nation("STU")); // in a war the armada would be first
            Nation(side.Tag).SetVP(Nation(side.Rival).GetVP() + 500);
            for (const char* date : {"1004/03/01", "1004/04/01", "1004/05/01"}) RunEventsOf(date);
            EXPECT_EQ(Occurrences(side.Asked), 1) << "in the last year they ask again";
        }
    }
}

TEST_F(SamplePowers, TheyArmAMonthAfterTheQuestionComeTwoMonthsLaterAndAreJudgedInNovember) {
    for (const TSide& side : Sides()) {
        SCOPED_TRACE(side.Tag);
        BeginWithLead(side, 500);
        RunEventsOf("1003/05/01");
        EXPECT_EQ(CountOccurred(side.Armed), 2);
        RunEventsOf("1003/06/01");
        EXPECT_EQ(CountOccurred(side.Come), 0);
        EXPECT_FALSE(Nation(side.Tag).IsAtWarWith(Nation(side.Rival)));
        RunEventsOf("1003/07/01");
        EXPECT_EQ(CountOccurred(side.Come), 2);
        EXPECT_TRUE(Nation(side.Tag).IsAtWarWith(Nation(side.Rival)));
        const std::string summer = SavedGameText();
        for (const bool stands : {true, false}) {
            Rewind(summer);
            stands ? Clear("Pearlmouth") : Conquer(side.Rival, side.Lost); // the free corps besieges it
            RunEventsOf("1003/11/01");
            EXPECT_EQ(Occurrences(side.Stands), stands);
            EXPECT_EQ(Occurrences("evt_PowersPrevailed"), !stands);
            RunEventsOf("1004/01/01");
            EXPECT_EQ(CountOccurred(side.Armed) + CountOccurred(side.Come), 0) << "the last year begins it again";
            EXPECT_EQ(Occurrences(side.Stands) + Occurrences("evt_PowersPrevailed"), 0);
        }
    }
}

TEST_F(SamplePowers, InTheLastYearTheyWantOtherPlaces) {
    for (const TSide& side : Sides()) {
        SCOPED_TRACE(side.Tag);
        BeginWithLead(side, 0);
        RunEventsOf("1004/01/01");
        Nation(side.Tag).SetVP(Nation(side.Rival).GetVP() + 500);
        // A free corps that comes to Caldrevin in the spring of a peaceful year may delay them.
        for (int turn = DateToTurn("1004/04/01"); turn <= DateToTurn("1004/09/01"); ++turn) {
            GameSim->CurrentTurn = turn;
            RunEvents();
        }
        ASSERT_EQ(CountOccurred(side.Come), 2);
        Clear("Larkskerry"); // the free corps has landed there
        const std::string summer = SavedGameText();
        Lines places = side.WantedLater;
        places.emplace_back(side.Lost);
        for (const std::string& lost : places) {
            SCOPED_TRACE(lost);
            Rewind(summer);
            Conquer(side.Rival, lost);
            RunEventsOf("1004/11/01");
            EXPECT_EQ(Occurrences(side.Stands) == 1, lost == side.Lost);
        }
    }
}

TEST_F(SamplePowers, WhoeverLosesHisCapitalHasNotWithstoodThem) {
    for (const TSide& side : Sides()) {
        SCOPED_TRACE(side.Tag);
        BeginWithLead(side, 500);
        for (const char* date : {"1003/05/01", "1003/06/01", "1003/07/01"}) RunEventsOf(date);
        Clear("Pearlmouth");
        const char* capital = side.Tag == "CDV" ? "Crownharbour" : "Greathaven";
        Conquer(side.Rival, capital);
        RunEventsOf("1003/08/01");
        Conquer(side.Tag, capital); // or a peace gives it back
        RunEventsOf("1003/11/01");
        EXPECT_EQ(Occurrences(side.Stands), 0);
        EXPECT_EQ(Occurrences("evt_PowersPrevailed"), 1);
    }
}

TEST_F(SamplePowers, WhoeverIsAskedAgainIsRemindedOfTheYearBefore) {
    const TSide& league = Sides().back();
    BeginWithLead(league, 500);
    const std::string asked = SavedGameText();
    const std::tuple<int, bool, std::string> years[] = {
        {1, false, "gave in"}, {2, false, "gave in"}, {3, false, "empty hands"}, {3, true, "took from us"}};
    for (const auto& [answer, loses, reminder] : years) {
        SCOPED_TRACE(reminder);
        Rewind(asked);
        Answer("STU", "Powers", answer);
        for (const char* date : {"1003/05/01", "1003/06/01", "1003/07/01"}) RunEventsOf(date);
        Clear("Pearlmouth");
        if (loses) Conquer("CDV", "Gatehorn");
        for (const char* date : {"1003/11/01", "1004/01/01"}) RunEventsOf(date);
        if (loses) Conquer("STU", "Gatehorn");
        Nation("STU").SetVP(Nation("CDV").GetVP() + 500);
        RunEventsOf("1004/04/01");
        EXPECT_THAT(Nation("STU").GetActorPool(Actor::MultipleChoice, "Powers").MsgString,
                    testing::HasSubstr(reminder));
    }
}

TEST_F(SamplePowers, ADukeWhoBecomesAFriendStaysAtHomeAndAPeaceThatWasFoughtForHolds) {
    const TSide& caldrevin = Sides().front();
    BeginWithLead(caldrevin, 500);
    RunEventsOf("1003/05/01");
    Nation("CDV").AlterRelationship(Nation("ORM"), 60, RelationChange::Set);
    DeclareWar("STU", "CDV");
    RunEventsOf("1003/06/01");
    ASSERT_TRUE(Nation("CDV").MakeWhitePeaceWith(Nation("STU")));
    RunEventsOf("1003/07/01");
    EXPECT_EQ(CountOccurred(caldrevin.Come), 0);
    const Lines stay{"evt_DukeStays", "evt_LeagueStays"};
    EXPECT_EQ(CountOccurred(stay), 2) << "he is told that nobody comes";
    EXPECT_EQ(Occurrences("evt_LeagueArms"), 0) << "no fleet is awaited any more";
    RunEventsOf("1004/01/01");
    EXPECT_EQ(CountOccurred(stay), 0);
}

TEST_F(SamplePowers, NoFleetOfTheirsComesInTheSummerOfAnArmada) {
    const TSide& caldrevin = Sides().front();
    /// The turn in which it comes; 0 for none in that year.
    const auto runUntil = [](std::string_view event, std::string_view from) {
        for (int turn = DateToTurn(from); turn < DateToTurn("1004/01/01"); ++turn) {
            GameSim->CurrentTurn = turn;
            RunEvents();
            if (Occurrences(event) > 0) return turn;
        }
        return 0;
    };
    BeginWithLead(caldrevin, 0);
    DeclareWar("STU", "CDV");
    Nation("CDV").SetVP(Nation("STU").GetVP() + 900);
    const int armada = runUntil("evt_ArmadaComes", "1003/02/01");
    EXPECT_EQ(armada, DateToTurn("1003/04/01"));
    EXPECT_GE(runUntil("evt_LeagueLands", "1003/05/01"), armada + 4);

    // The powers were first.
    BeginWithLead(caldrevin, 900);
    ASSERT_EQ(Occurrences(caldrevin.Asked), 1);
    const std::string asked = SavedGameText();
    for (const int answer : {2, 3}) {
        Rewind(asked);
        Answer("CDV", "Powers", answer);
        DeclareWar("STU", "CDV");
        EXPECT_EQ(runUntil("evt_ArmadaSighted", "1003/05/01") > 0, answer == 2) << "they stay at home";
    }
}

TEST_F(SamplePowers, WhoeverIsThreatenedByNobodyWithstandsNobody) {
    BeginWithLead(Sides().front(), 500);
    ASSERT_EQ(Occurrences("evt_CaldrevinFeared"), 1);
    Nation("CDV").AlterRelationship(Nation("ORM"), 100, RelationChange::Set);
    Conquer("MRV", "Greathaven");
    for (const char* date : {"1003/05/01", "1003/06/01"}) RunEventsOf(date);
    EXPECT_EQ(Occurrences("evt_PowersDisagree"), 1);
    RunEventsOf("1003/11/01");
    EXPECT_EQ(CountOccurred({"evt_CaldrevinStands", "evt_PowersPrevailed"}), 0);
}

TEST_F(SamplePowers, OnlyWhatTheyHaveComeForMustBeKept) {
    BeginWithLead(Sides().front(), 500);
    RunEventsOf("1003/05/01");
    Nation("CDV").AlterRelationship(Nation("ORM"), 60, RelationChange::Set);
    RunEventsOf("1003/06/01");
    RunEventsOf("1003/07/01");
    ASSERT_EQ(Occurrences("evt_LeagueLands"), 1);
    const std::string summer = SavedGameText();
    for (const char* lost : {"Ferrygate", "Straitguard"}) {
        SCOPED_TRACE(lost);
        Rewind(summer);
        Conquer("STU", lost);
        RunEventsOf("1003/11/01");
        EXPECT_EQ(Occurrences("evt_CaldrevinStands") == 1, lost == std::string_view("Ferrygate"));
    }
}

TEST_F(SamplePowers, TwoPlayersSettleItBetweenThemselves) {
    for (const TSide& side : Sides()) {
        SCOPED_TRACE(side.Tag);
        Begin("Narrows", side.Tag);
        for (const char* other : {"ORM", "MRV", "IXR"}) LeaveToTheComputer(other);
        RunEvents();
        Nation(side.Tag).SetVP(Nation(side.Rival).GetVP() + 500);
        RunEventsOf("1003/04/01");
        EXPECT_EQ(Occurrences(side.Asked), 0);
    }
}

TEST_F(SamplePowers, WhoeverHoldsAllHisGoalsMayHaveTheVerdictAtOnce) {
    for (const TSide& side : Sides()) {
        SCOPED_TRACE(side.Tag);
        Begin("Narrows", side.Tag);
        const TFaction& nation = Nation(side.Tag);
        for (const TRegionCmn* region : *GameSim->Regions)
            if (nation.IsObjectiveRegion(region->UID)) Own(side.Tag, region->UID);
        RunEventsOf("1002/07/01");
        const std::string asked = SavedGameText();
        for (const int answer : {1, 2}) {
            Rewind(asked);
            Answer(side.Tag, "EarlyVerdict", answer);
            RunEventsOf("1002/08/01");
            EXPECT_EQ(Nation(side.Tag).Victory.VictoryEveryTurn == 1, answer == 1);
            EXPECT_EQ(Nation(side.Tag).GetActorPool(Actor::MultipleChoice, "EarlyVerdict").MaxUse, 0);
        }
    }
}
