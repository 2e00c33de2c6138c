// What a day of battle leaves in the books: who held the field, who is told of what, and in what state the troops are.
#include "SampleOrders.h"

#include "foundation/files/UBlockText.h"

using testing::Each;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

class SampleBattles : public SampleOrders {
protected:
    SampleBattles() { StartCampaign(); }

    static int HitsOf(const std::vector<TForce>& forces) {
        int hits = 0;
        for (const TForce& force : forces) hits += force.Exists() ? force->GetTotalHits() : 0;
        return hits;
    }

    /// Whether the force came to a battle that others had begun there.
    bool Joined(const TForce& force, std::string_view region) {
        const Messages joined = News("CDV", MessageType::JoiningFight);
        return std::any_of(joined.begin(), joined.end(), [&](const TGameEvent* message) {
            return message->RegionUID == Rgn(region) && message->GetDisplayText().starts_with(force->GetName());
        });
    }

    /// The last number of a text.
    static int NumberIn(std::string text) {
        while (!text.empty() && !std::isdigit(static_cast<unsigned char>(text.back()))) text.pop_back();
        const std::size_t start = text.find_last_not_of("0123456789") + 1;
        return std::stoi(text.substr(start));
    }
};

} // namespace

TEST_F(SampleBattles, WhoeverRetreatsLosesTheFieldAndReadsWhatThePursuitHasCostHim) {
    DeclareWar("CDV", "ORM");
    const TForce army("CDV", "Second Army"), enemy("ORM", "Ducal Army");
    const std::vector<TForce> defenders{Detach(army, "LineBrigade"), Detach(army, "LineBrigade"), army};
    for (const TForce& force : defenders) {
        Put(force, "Lockspan");
        // Nobody falls behind on the march.
        for (const TSubUnit* element : force->Elements()) Models.Edit(element->ModelUID).AtrMove = 0;
    }
    Put(enemy, "Lockspan");
    Put(TForce("CDV", "First Army"), "Mistmoor");
    const std::string start = SavedGameText();

    // Not every battle ends with an orderly retreat of all three.
    Messages retreats;
    for (int seed = 1; retreats.empty() && seed <= 40; ++seed) {
        ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
        GameSim->Seed = seed;
        Arrange();
        for (const TForce& force : defenders) force->SetROE(Engagement::Cautious);
        enemy->SetROE(Engagement::AllOut);
        enemy->SetPosture(Posture::Offensive);
        const int hits = HitsOf(defenders);
        Play();

        retreats = News("CDV", MessageType::OwnRetreatDone);
        const Messages battles = Battles("CDV", "Lockspan");
        if (retreats.empty() || battles.size() != 1 || ReportOf(*battles[0]).Own.ElementsRouted > 0) {
            retreats.clear();
            continue;
        }
        EXPECT_EQ(battles[0]->SubType, MessageType::BattleLost);
        EXPECT_EQ(ReportOf(*battles[0]).Own.HitsTaken() + NumberIn(retreats[0]->GetDisplayText()),
                  hits - HitsOf(defenders))
            << retreats[0]->GetDisplayText();
    }
    EXPECT_THAT(retreats, SizeIs(1));
}

TEST_F(SampleBattles, WhoeverIsDrawnInLaterGetsAReportToo) {
    for (const char* enemy : {"ORM", "MRV"}) DeclareWar("CDV", enemy);
    const TForce army("CDV", "First Army"), guns = Detach(TForce("ORM", "Ducal Army"), "OrmFieldBattery");
    const TForce hosts[] = {TForce("MRV", "Host of the Ferry"), TForce("MRV", "Imperial Host")};
    for (const TForce& force : {guns, hosts[0], hosts[1]}) Put(force, "Lockspan");
    const std::string start = SavedGameText();

    // Not in every battle does the army turn to the guns, too.
    bool drawnIn = false;
    for (int seed = 1; !drawnIn && seed <= 60; ++seed) {
        ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
        GameSim->Seed = seed;
        Arrange();
        army->SetPosture(Posture::Offensive);
        for (const TForce& force : {army, guns, hosts[0], hosts[1]}) force->SetROE(Engagement::AllOut);
        const int hits = HitsOf({guns});
        Play(30);
        drawnIn = HitsOf({guns}) < hits;
    }
    ASSERT_TRUE(drawnIn);
    for (const char* tag : {"CDV", "ORM", "MRV"}) EXPECT_THAT(Battles(tag, "Lockspan"), SizeIs(1)) << tag;
}

TEST_F(SampleBattles, TheGuardSteadiesTheTroopsOnlyWhileItFights) {
    const TForce army("CDV", "Royal Army"), farOff("CDV", "Southern Column"), enemy("ORM", "Ducal Army");
    DeclareWar("CDV", "ORM");
    for (TSubUnit* element : farOff->Elements()) element->SetCohesion(10);
    Arrange();
    const std::string start = SavedGameText();
    const auto restInATurn = [&] {
        for (const TForce& force : {army, enemy}) force->SetROE(Engagement::AllOut);
        army->SetPosture(Posture::Offensive);
        Play(30);
        int cohesion = 0;
        for (const TSubUnit* element : farOff->Elements()) cohesion += element->Cohesion;
        return cohesion;
    };
    const int inPeace = restInATurn();
    ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
    Put(enemy, "Grainheart");
    Arrange();

    EXPECT_EQ(restInATurn(), inPeace);
    EXPECT_THAT(Battles("CDV", "Grainheart"), Not(IsEmpty()));
}

TEST_F(SampleBattles, ABeatenArmyFallsBackIntoItsFortWhenItIsTold) {
    DeclareWar("CDV", "ORM");
    const TForce guard("CDV", "Border Guard"), enemy("ORM", "Ducal Army");
    Put(guard, "Crownharbour");
    Put(enemy, "Crownharbour");
    Arrange();
    guard->SetROE(Engagement::Cautious);
    ASSERT_TRUE(Give(guard, SpecialOrder::EnterStructure));
    enemy->SetROE(Engagement::AllOut);
    enemy->SetPosture(Posture::Offensive);
    Play(15);

    EXPECT_EQ(guard.Place(), "Crownharbour");
    EXPECT_TRUE(guard->IsSheltered());
}

TEST_F(SampleBattles, AReserveThatHasComeHomeFromALostBattleCanBeAttackedThere) {
    rulOpReserve = 1;
    DeclareWar("CDV", "ORM");
    const TForce army("CDV", "First Army"), reserve("CDV", "Second Army");
    const TForce enemy("ORM", "Ducal Army"), raiders("ORM", "Border Brigade");
    Put(TForce("CDV", "Border Guard"), "Sandstep");
    Put(enemy, "Lockspan");
    Put(raiders, "Ferrygate");
    for (const TForce& force : {army, reserve})
        for (TSubUnit* element : force->Elements()) element->SetHitsPercent(35);
    Nation("CDV").Military.Replacements.clear(); // or the beaten armies would be whole again
    Arrange();
    const std::string start = SavedGameText();

    bool lost = false;
    for (int seed = 5; !lost && seed <= 40; ++seed) {
        ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
        GameSim->Seed = seed;
        Arrange();
        army->SetROE(Engagement::Normal); // or it would mostly draw off before the reserve can come
        reserve->SetROE(Engagement::Cautious);
        for (const TForce& force : {enemy, raiders}) {
            force->SetROE(Engagement::AllOut);
            force->SetPosture(Posture::Offensive);
        }
        ASSERT_TRUE(Send(raiders, "Millbend"));
        Play();
        lost = !News("CDV", MessageType::OwnRetreatDone).empty() && Joined(reserve, "Lockspan");
    }
    ASSERT_TRUE(lost);
    EXPECT_EQ(News("CDV", MessageType::StartingFight).back()->RegionUID, Rgn("Millbend"));
}

TEST_F(SampleBattles, WithoutTheSupplyRuleNobodyRunsOutOfAmmunitionAndTheWoundedRecover) {
    const TForce army("CDV", "Royal Army"), wounded("CDV", "Southern Column"), enemy("ORM", "Ducal Army");
    DeclareWar("CDV", "ORM");
    Put(enemy, "Grainheart");
    for (TSubUnit* element : wounded->Elements()) element->SetHitsPercent(50);
    Region("Sandstep").SupplyStock = 0;
    rulSupply = SupplyMode::None;
    rulRecoverHit = 1;
    Arrange();
    const int hits = wounded->GetTotalHits();
    for (const TForce& force : {army, enemy}) force->SetROE(Engagement::AllOut);
    army->SetPosture(Posture::Offensive);
    Play(30);

    EXPECT_THAT(Battles("CDV", "Grainheart"), Not(IsEmpty()));
    for (const TGroup* group : Nation("CDV").Groups)
        for (const TSubUnit* element : group->Elements()) EXPECT_EQ(element->SupplyAmmo, element->AmmoStore());
    EXPECT_GT(wounded->GetTotalHits(), hits);
}

TEST_F(SampleBattles, AnAmbushSurprisesThoseWhoMeetIt) {
    DeclareWar("CDV", "ORM");
    const TForce rangers("CDV", "Crest Rangers"), enemy("ORM", "Ducal Army");
    Put(enemy, "Ironcrest");
    const std::string start = SavedGameText();

    // Not every ambush can be laid, and not every enemy walks into it.
    bool surprised = false;
    for (int seed = 1; !surprised && seed <= 40; ++seed) {
        ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
        GameSim->Seed = seed;
        Arrange();
        for (const TForce& force : {rangers, enemy}) force->SetROE(Engagement::AllOut);
        enemy->SetPosture(Posture::Offensive);
        ASSERT_TRUE(Give(rangers, SpecialOrder::Ambush));
        Play();
        for (const TGameEvent* battle : Battles("CDV", "Ironcrest")) {
            const TBattleSummary report = ReportOf(*battle);
            for (int n = 0; const auto* unit = report.Log.GetNthRoundEntry(n, 0, TRecordSide::Enemy); ++n)
                surprised |= (unit->CombatFlags & CombatFlag::Ambushed) != 0;
        }
    }
    EXPECT_TRUE(surprised);
}
