// The computer opponent's missions in the sample's campaign, followed to what they bring about.
#include "SampleOrders.h"

#include "ai/UAIAgenda.h"
#include "ai/UAIAgent.h"
#include "ai/UAIFactionGuide.h"

namespace {

class SampleComputer : public SampleOrders {
protected:
    void StartCampaignOfPlayers(std::string_view host) {
        AIActivated = false;
        StartCampaign(host);
    }

    /// The computer plays this nation alone; the players of the others give no orders.
    static void HandOver(std::string_view tag, int seed) {
        AIActivated = true;
        GameSim->Seed = seed;
        Nation(tag).AILevel = PlayedBy::NormalAI;
        Arrange();
    }

    /// A mission may miscarry in one game, but not in five.
    template <class Game>
    static bool InOneOfFiveGames(Game succeeds) {
        for (int seed = 10'001; seed <= 10'005; ++seed)
            if (succeeds(seed)) return true;
        return false;
    }

    static const TGroup* OnMission(std::string_view tag, int goal) {
        for (const TGroup* group : Nation(tag).Groups)
            if (group->GetAgendas().BestOfKinds({goal})) return group;
        return nullptr;
    }
};

} // namespace

TEST_F(SampleComputer, TheLeagueBlockadesCaldrevinAndLandsAnArmyThatTakesATown) {
    EXPECT_TRUE(InOneOfFiveGames([&](int seed) {
        StartCampaignOfPlayers("CDV");
        DeclareWar("CDV", "STU");
        for (const char* name : {"Royal Army", "First Army", "Second Army", "Southern Column"})
            Put(TForce("CDV", name), "Ironcrest");
        const TForce army("STU", "League Army");
        HandOver("STU", seed);

        bool blockaded = false, sailed = false, tookATown = false;
        while (!(blockaded && tookATown) && GameSim->CurrentTurn <= 12 && army.Exists()) {
            const TRegionCmn& place = GameSim->Regions->GetItem(army->StartSubSpace);
            if (const TGroup* fleet = OnMission("STU", Goal::PatrolBlockadeBox))
                blockaded |= fleet->StartSubSpace == Rgn("WesternShore") && Nation("CDV").GetBlockadeFactor() < 100;
            sailed |= OnMission("STU", Goal::AmphibiousOperation) == &*army;
            tookATown |= sailed && place.LegitOwnerUID == Nation("CDV").UID &&
                         GameSim->Regions->GetCityOwner(place.UID) == &Nation("STU");
            if (!(blockaded && tookATown)) Play();
        }
        return blockaded && tookATown;
    }));
}

TEST_F(SampleComputer, TheWarOfTheFerryMakesHarrowgateAnAgentWhoMarchesOnItsObjectives) {
    const std::vector objectives{Rgn("Redferry"), Rgn("Dustmarket"), Rgn("Cutwater")};
    const auto isAtAnObjective = [&] {
        const TSubUnit* general = Nation("CDV").GetSubUnitByModel(Id("mdlHarrowgate"));
        return general && Contains(objectives, general->GetRegionUID());
    };
    EXPECT_TRUE(InOneOfFiveGames([&](int seed) {
        StartCampaignOfPlayers("STU");
        GameSim->CurrentTurn = DateToTurn("1001/09/01");
        HandOver("CDV", seed);
        Play(12); // the event's chance
        EXPECT_THAT(Nation("CDV").AI.Guide->Agents[0]->ObjectiveRegions, testing::ElementsAreArray(objectives));

        while (!isAtAnObjective() && GameSim->CurrentTurn <= 14) Play();
        return isAtAnObjective();
    }));
}
