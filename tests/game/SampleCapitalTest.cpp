// The capitals of "The Narrows": those of the computer are guarded, and the fall of one has its consequences.
#include "SampleTasks.h"

namespace {

class SampleCapital : public SampleTasks {
protected:
    SampleCapital() : SampleTasks("STU") {}

    struct TSide {
        std::string_view Tag, Rival, OwnTown, RivalTown, Taken, Kept, Freed, ComesBack;
    };
    static constexpr TSide Sides[] = {{"STU", "CDV", "Greathaven", "Crownharbour", "evt_KingsmoleTaken",
                                       "evt_KingsmoleKept", "evt_KingsmoleFreed", "evt_CountryMarches"},
                                      {"CDV", "STU", "Crownharbour", "Greathaven", "evt_OrsaneTaken", "evt_OrsaneKept",
                                       "evt_OrsaneFreed", "evt_IslandsSail"}};

    void BeginWar(const TSide& side) {
        Begin("Narrows", side.Tag);
        RunEvents();
        DeclareWar("CDV", "STU");
        LeaveToTheComputer(side.Rival);
    }
    static void RunMonths(int months) {
        for (int month = 0; month < months; ++month) RunEvents();
    }
    static int CountMissions(std::string_view tag) { return CountOf(Nation(tag).ListActorPoolTexts().Titles); }
    static int CountFixedTroops(std::string_view tag, std::string_view town) {
        int count = 0;
        for (const TGroup* group : View(tag, town).Groups)
            for (const TUnit* unit : group->Units) count += unit->Fixed == 999;
        return count;
    }
};

} // namespace

TEST_F(SampleCapital, TheComputerGuardsItsCapitalForGoodAndMoreInAWarAndAPlayerDoesSoHimself) {
    for (const TSide& side : Sides) {
        Begin("Narrows", side.Tag);
        LeaveToTheComputer(side.Rival);
        const int first = CountFixedTroops(side.Rival, side.RivalTown), own = CountFixedTroops(side.Tag, side.OwnTown);
        RunEvents();
        const int inPeace = CountFixedTroops(side.Rival, side.RivalTown);
        EXPECT_GT(inPeace, first);
        DeclareWar("CDV", "STU");
        RunEvents();
        EXPECT_GT(CountFixedTroops(side.Rival, side.RivalTown), inPeace);
        EXPECT_EQ(CountFixedTroops(side.Tag, side.OwnTown), own);
    }
}

TEST_F(SampleCapital, AWarSendsTroopsIntoFortCornoOnlyWhileTheComputerHasFewThereAndHasNotLostIt) {
    const struct {
        int Brigades;
        bool WasLost, Come;
    } rows[] = {{0, false, true}, {2, false, true}, {4, false, false}, {0, true, false}};
    for (const auto& [brigades, wasLost, come] : rows) {
        Begin("Narrows", "CDV");
        LeaveToTheComputer("STU");
        if (wasLost) Conquer("CDV", "Gatehorn");
        RunEvents();
        if (wasLost) Conquer("STU", "Gatehorn");
        Clear("Gatehorn");
        for (int raised = 0; raised < brigades; ++raised) Raise("STU", Rgn("Gatehorn"), {"StuLineBrigade"});
        DeclareWar("CDV", "STU");
        RunEvents();
        EXPECT_EQ(CountFixedTroops("STU", "Gatehorn") > 0, come) << brigades << wasLost;
    }
}

TEST_F(SampleCapital, WhoTakesTheRivalsCapitalMustHoldItAgainstThoseWhoComeForIt) {
    for (const TSide& side : Sides) {
        BeginWar(side);
        const int missions = CountMissions(side.Tag);
        Conquer(side.Tag, side.RivalTown);
        RunEvents();
        ASSERT_EQ(Occurrences(side.Taken), 1);
        EXPECT_EQ(CountMissions(side.Tag), missions + 1);
        const std::string taken = SavedGameText();
        RunMonths(2);
        EXPECT_EQ(Occurrences(side.ComesBack), 1);
        RunMonths(4);
        EXPECT_EQ(Occurrences(side.Kept), 1);
        EXPECT_EQ(CountMissions(side.Tag), missions);

        for (const bool byPeace : {false, true}) {
            Rewind(taken);
            if (byPeace) ASSERT_TRUE(Nation("CDV").MakeWhitePeaceWith(Nation("STU")));
            Conquer(side.Rival, side.RivalTown);
            RunMonths(7);
            EXPECT_EQ(Occurrences(side.Freed), !byPeace);
            EXPECT_EQ(Occurrences(side.Kept), 0);
            EXPECT_EQ(CountMissions(side.Tag), missions);
        }
    }
}

TEST_F(SampleCapital, TheBeatenSideBuysItsCapitalBackWithItsShoreOfTheStrait) {
    const struct {
        const TSide& Side;
        std::string_view Question, Shore;
    } rows[] = {{Sides[0], "KingsmoleTerms", "Straitguard"}, {Sides[1], "OrsaneTerms", "Gatehorn"}};
    for (const auto& [side, question, shore] : rows)
        for (const bool accepts : {false, true}) {
            BeginWar(side);
            Conquer(side.Tag, side.RivalTown);
            RunMonths(4);
            ASSERT_EQ(Occurrences(Concat("evt_", question)), 1);
            if (accepts) Answer(side.Tag, question, 1);
            RunEvents();
            EXPECT_EQ(Nation("CDV").IsAtWarWith(Nation("STU")), !accepts);
            EXPECT_EQ(Region(shore).Owner == &Nation(side.Tag), accepts);
            EXPECT_EQ(Region(side.RivalTown).Owner == &Nation(side.Rival), accepts);
            EXPECT_EQ(Occurrences(side.Freed), 0);
        }
}

TEST_F(SampleCapital, NearTheCongressNobodyBuysHisCapitalBack) {
    for (const TSide& side : Sides) {
        BeginWar(side);
        Conquer(side.Tag, side.RivalTown);
        for (const char* date : {"1004/05/01", "1004/06/01", "1004/07/01", "1004/08/01"}) RunEventsOf(date);
        ASSERT_EQ(Occurrences(side.ComesBack), 1);
        EXPECT_EQ(Occurrences("evt_KingsmoleTerms") + Occurrences("evt_OrsaneTerms"), 0);
    }
}

TEST_F(SampleCapital, TroopsGatherAroundWhoeverHasLostHisOwnAndTheLeagueHasHalfAYearToTakeItBack) {
    for (const TSide& side : Sides) {
        BeginWar(side);
        Conquer(side.Rival, side.OwnTown);
        RunEventsOf("1002/07/01");
        const bool isLeague = side.Tag == "STU";
        const std::string_view army = isLeague ? "Army of the Islands" : "Army of the Country";
        EXPECT_TRUE(std::ranges::any_of(Nation(side.Tag).Groups,
                                        [&](const TGroup* group) { return group->GetName() == army; }));
        if (!isLeague) continue;
        ASSERT_EQ(Occurrences("evt_OrsaneLost"), 1);
        const std::string lost = SavedGameText();
        for (const bool inTime : {false, true}) {
            Rewind(lost);
            RunMonths(inTime ? 5 : 6);
            Conquer(side.Tag, side.OwnTown);
            RunEvents();
            EXPECT_EQ(Occurrences("evt_OrsaneWonBack"), inTime);
            EXPECT_EQ(Occurrences("evt_OrsaneGivenUp"), !inTime);
        }
    }
}

TEST_F(SampleCapital, TroopsOfTheComputerThatHaveLostTheirLastTownGoHomeUnlessTheyWinBackTheCapitalOrThereIsPeace) {
    enum class Then { NoHelp, CapitalWonBack, Peace, LedByAPlayer };
    const struct {
        std::string_view Tag, Enemy, Army, Refuge, Capital, Name;
    } rows[] = {{"ORM", "CDV", "Ducal Army", "Saltspire", "Riverseat", "Ormivel"},
                {"MRV", "CDV", "Imperial Host", "Saltspire", "Dustmarket", "Mervanth"},
                {"STU", "CDV", "League Army", "Saltspire", "Greathaven", "League"},
                {"CDV", "STU", "Second Army", "Larkskerry", "Crownharbour", "Caldrevin"}};
    for (const auto& row : rows)
        for (const Then then : {Then::NoHelp, Then::CapitalWonBack, Then::Peace, Then::LedByAPlayer}) {
            SCOPED_TRACE(Concat(row.Name, " ", static_cast<int>(then)));
            Begin("Narrows", row.Enemy);
            RunEvents();
            DeclareWar(row.Enemy, row.Tag);
            TFaction& nation = Nation(row.Tag);
            if (then != Then::LedByAPlayer) LeaveToTheComputer(row.Tag);
            TGroup& army = Force(row.Tag, row.Army);
            View(row.Tag, row.Refuge).MoveGroupInto(army);
            const int uid = army.UID;
            for (const TRegionCmn* region : *GameSim->Regions)
                if (region->Owner == &nation) Conquer(row.Enemy, RegionDefs.Get(region->UID)->Name);
            RunEvents();
            ASSERT_TRUE(nation.GetGroupByUID(uid));
            if (then == Then::CapitalWonBack) Conquer(row.Tag, row.Capital);
            if (then == Then::Peace) ASSERT_TRUE(nation.MakeWhitePeaceWith(Nation(row.Enemy)));
            RunMonths(2);
            if (then == Then::NoHelp) EXPECT_FALSE(nation.GetGroupByUID(uid));
            EXPECT_EQ(Occurrences(Concat("evt_", row.Name, "Disbands")), then == Then::NoHelp);
        }
}

TEST_F(SampleCapital, WhoeverHasLostHisOwnTradesAgainAfterTheWarFromTheNextTown) {
    const struct {
        std::string_view Nation, Capital, Next, Last;
    } rows[] = {{"ORM", "Riverseat", "Lanternbay", "Amberfold"}, {"MRV", "Dustmarket", "Cutwater", "Redferry"}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.Nation);
        Begin("Narrows", "CDV");
        RunEvents();
        const std::string peace = SavedGameText();
        const auto findSeat = [&] {
            Conquer("CDV", row.Capital);
            RunEvents();
            return Nation(row.Nation).GetCapitalRegion(NeedCity::Yes);
        };
        EXPECT_EQ(findSeat(), &View(row.Nation, row.Next));
        Conquer("CDV", row.Next);
        RunEvents();
        EXPECT_EQ(Nation(row.Nation).GetCapitalRegion(NeedCity::Yes), &View(row.Nation, row.Last));

        Rewind(peace);
        DeclareWar("CDV", row.Nation);
        EXPECT_EQ(findSeat(), nullptr);
    }
}

TEST_F(SampleCapital, NobodyBuildsInACapitalThatHeHasLostNorIsHeAskedToAgain) {
    const struct {
        std::string_view Tag, Enemy, Capital, Question, Date, Built;
    } rows[] = {{"CDV", "STU", "Crownharbour", "Fair", "1004/05/01", "evt_FairHeld"},
                {"STU", "CDV", "Greathaven", "Hall", "1004/09/01", "evt_HallBuilt"}};
    for (const auto& row : rows)
        for (const bool isLost : {false, true})
            for (const int answer : {0, 1}) {
                SCOPED_TRACE(Concat(row.Question, isLost ? ", lost, " : ", ", answer));
                Begin("Narrows", row.Tag);
                for (const char* purse : {"Money", "Capital"}) Nation(row.Tag).SetResource(Mer(purse), 5000);
                RunEventsOf(row.Date);
                ASSERT_EQ(Occurrences(Concat("evt_", row.Question)), 1);
                if (isLost) Conquer(row.Enemy, row.Capital);
                if (answer > 0) Answer(row.Tag, row.Question, answer);
                RunEvents();
                EXPECT_EQ(Occurrences(Concat("evt_", row.Question, "AskedAgain")), !isLost && answer == 0);
                EXPECT_EQ(Occurrences(row.Built), !isLost && answer == 1);
            }
}
