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

    static bool Names(const TGameEvent& message, const TForce& force) {
        return message.GetDisplayText().starts_with(force->GetName());
    }

    /// The day on which our troops retreated from there, together with a force that had come to help them; else 0.
    int DayOfRetreatWith(const TForce& reserve, std::string_view region) {
        for (const TGameEvent* joining : News("CDV", MessageType::JoiningFight))
            for (const TGameEvent* retreat : News("CDV", MessageType::OwnRetreatDone))
                if (joining->RegionUID == Rgn(region) && retreat->RegionUID == Rgn(region) &&
                    joining->Day == retreat->Day && Names(*joining, reserve))
                    return retreat->Day;
        return 0;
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
    Put(TForce("CDV", "Transport Fleet"), "Lockspan"); // which lies in the port, and holds no field
    const std::string start = SavedGameText();

    // Not every battle ends with an orderly retreat of all three.
    Messages retreats;
    for (int seed = 1; retreats.empty() && seed <= 40; ++seed) {
        Rewind(start, seed);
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
        Rewind(start, seed);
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
    resBaseChanceDef = 1000; // it comes whenever it is called
    DeclareWar("CDV", "ORM");
    const TForce army("CDV", "First Army"), reserve("CDV", "Second Army");
    const TForce enemy("ORM", "Ducal Army"), raiders("ORM", "Border Brigade");
    Put(TForce("CDV", "Border Guard"), "Sandstep");
    Put(enemy, "Lockspan");
    Put(raiders, "Ferrygate");
    for (const TForce& force : {army, reserve})
        for (TSubUnit* element : force->Elements()) element->SetHitsPercent(20);
    Nation("CDV").Military.Replacements.clear(); // or the beaten armies would be whole again
    Arrange();
    const std::string start = SavedGameText();

    // Not every battle is lost, and not always after the reserve has come.
    bool attacked = false;
    for (int seed = 1; !attacked && seed <= 40; ++seed) {
        Rewind(start, seed);
        army->SetROE(Engagement::AllOut); // or it would mostly draw off before that
        reserve->SetROE(Engagement::Cautious);
        for (const TForce& force : {enemy, raiders}) {
            force->SetROE(Engagement::AllOut);
            force->SetPosture(Posture::Offensive);
        }
        ASSERT_TRUE(Send(raiders, "Millbend"));
        Play();
        const int day = DayOfRetreatWith(reserve, "Lockspan");
        for (const TGameEvent* fight : News("CDV", MessageType::StartingFight))
            attacked |= day > 0 && fight->Day > day && fight->RegionUID == Rgn("Millbend") && Names(*fight, reserve);
    }
    EXPECT_TRUE(attacked);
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
        Rewind(start, seed);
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
