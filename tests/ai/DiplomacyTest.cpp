// How the computer answers, makes peace, follows its allies and proposes, and that the host takes its word.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "ai/policy/UAnswers.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UEnvoys.h"
#include "foundation/UDates.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre, testing::IsEmpty, testing::SizeIs;

int Roll = 1;

class ComputerDiplomacy : public World {
protected:
    ComputerDiplomacy() {
        SettleNations();
        Roll = 1;
        SetLoadedDice([](int sides) { return std::min(Roll, sides); });
    }
    ~ComputerDiplomacy() override { SetLoadedDice(nullptr); }

    static TDiploObjectStruc Record(std::string_view from, std::string_view to, std::string_view option,
                                    DiploState state) {
        return TDiploObjectStruc::Starting(Nation(from), Nation(to), *DiplomacyDefs.Get(Id(Concat("dpl", option))),
                                           state);
    }
    static TDiploObject& Ask(std::string_view from, std::string_view to, std::string_view option) {
        Nation(to).Diplomacy.Incoming->Clear();
        return Nation(to).Diplomacy.Incoming->AddFromStruc(Record(from, to, option, DiploState::AwaitingAnswer));
    }
    /// All the land that is its by right. Gives that land.
    static TIntList Conquer(std::string_view loser, std::string_view winner) {
        const TIntList lost = Nation(loser).GetLegitRegions();
        for (const int region : lost) {
            Own(winner, region);
            GameSim->Regions->TransfertStruc(Nation(winner), region, {});
        }
        EXPECT_FALSE(Nation(loser).OwnsAnyRegion());
        return lost;
    }
    static void Ally(std::string_view first, std::string_view second) {
        GameSim->DiploObjects->AddFromStruc(Record(first, second, "DefensivePact", DiploState::InEffect));
    }
    void Play(std::string_view tag) { EXPECT_TRUE(Engine.HandleAdvancedDiplomacy(Nation(tag))); }
    static void Host() {
        SetLoadedDice(nullptr);
        GameSim->Host->ReadOrdersFiles();
        for (const char* tag : {"CDV", "STU", "ORM", "MRV"})
            Nation(tag).TakeOverOrderSlots(*GameSim->Host->RequestFactions->GetFactionByTag(tag));
        EXPECT_TRUE(GameSim->Host->CheckDiplomacy());
    }

    TAIEngine Engine;
};

TEST_F(ComputerDiplomacy, TheAnswerFollowsFromRelationshipAndBias) {
    // A trade treaty has 20, and 50 more between nations without a quarrel.
    const struct {
        int Relationship, Bias, Roll;
        DiploState Want;
    } cases[] = {{0, 100, 70, DiploState::Yes},           {0, 100, 71, DiploState::No},
                 {30, 100, 80, DiploState::Yes},          {0, 10, 21, DiploState::No},
                 {0, 10, 22, DiploState::AwaitingAnswer}, {30, 10, 99, DiploState::No}};
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Relationship, ' ', c.Bias, ' ', c.Roll));
        Nation("CDV").AlterRelationship(Nation("STU"), c.Relationship, RelationChange::Set);
        Nation("CDV").AI.Guide->SetDiploItemBias(Nation("STU"), "*Commerce*", c.Bias);
        Roll = c.Roll;
        const TDiploObject& request = Ask("STU", "CDV", "CommercialTreaty");
        const auto foreseen = ForeseeAnswer(request);
        Play("CDV");
        EXPECT_EQ(request.State, c.Want);
        EXPECT_EQ(foreseen && c.Roll <= foreseen->Chance, c.Want == DiploState::Yes) << "as the player was told";
    }
    const TDiploObject& peace = Ask("STU", "CDV", "WhitePeace");
    Play("CDV");
    EXPECT_EQ(peace.State, DiploState::AwaitingAnswer) << "there is no war";
}

TEST_F(ComputerDiplomacy, TheGravestMatterIsNamedAlsoWhenSeveralFriendsRaiseIt) {
    constexpr int hostileToAlly = 8;
    TFaction &us = Nation("CDV"), &them = Nation("STU");
    us.AI.Guide->SetFactionFactor(them, 10); // as grave as either friend's quarrel, but not as both
    for (const char* friendly : {"ORM", "MRV"}) {
        Ally("CDV", friendly);
        Nation(friendly).AlterRelationship(them, -10, RelationChange::Set);
    }
    const auto foreseen = ForeseeAnswer(Ask("STU", "CDV", "CommercialTreaty"));
    ASSERT_TRUE(foreseen && !foreseen->Matters.empty());
    EXPECT_EQ(foreseen->Matters.front(), hostileToAlly);
}

TEST_F(ComputerDiplomacy, NobodyAnswersForForcesThatAreNotThere) {
    const struct {
        const char *Option, *Lender, *Unit;
    } cases[] = {{"AskTroops", "CDV", "LineBrigade"},
                 {"OfferTroops", "STU", "StuLineBrigade"},
                 {"AskShips", "CDV", "Frigates"},
                 {"OfferShips", "STU", "StuFrigates"}};
    TFaction &asked = Nation("CDV"), &sender = Nation("STU");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Option);
        const TDiplomacyDef& option = *DiplomacyDefs.Get(Id(Concat("dpl", c.Option)));
        const TDiploObject& vain = Ask("STU", "CDV", c.Option);
        Play("CDV");
        EXPECT_EQ(vain.State, DiploState::AwaitingAnswer);
        EXPECT_FALSE(ForeseeAnswer(vain));
        EXPECT_EQ(FindBareLender(asked, sender, option), &Nation(c.Lender));

        // A great power lends a part, and no force is taken apart for it.
        for (int force = 0; force < 4; ++force) Raise(c.Lender, Rgn("Sandstep"), {c.Unit, c.Unit});
        Nation(c.Lender).CalcPowerValues();
        const TDiploObject& sound = Ask("STU", "CDV", c.Option);
        Play("CDV");
        EXPECT_EQ(sound.State, DiploState::Yes);
        EXPECT_EQ(FindBareLender(asked, sender, option), nullptr);
        for (TGroup* force : Nation(c.Lender).Groups.Snapshot()) Nation(c.Lender).KillGroup(*force, KillWhen::Always);
    }
}

TEST_F(ComputerDiplomacy, TheLoserSuesOnceAndTheWinnersYesEndsTheWar) {
    DeclareWar("CDV", "STU");
    Nation("CDV").GetWarObject(Nation("STU"))->Warscore = 40;
    Play("CDV");
    EXPECT_TRUE(Nation("CDV").Diplomacy.Outgoing->IsEmpty());

    Nation("STU").SetDiplomats(1);
    Nation("STU").Power.LandAir = 1000; // the war score counts, and not who is the stronger
    Play("STU");
    Play("STU");
    const TDiploObjects offers =
        Nation("STU").Diplomacy.Outgoing->FetchDiploObjectsUniDirWithAttrib(Nation("STU"), Nation("CDV"), "*Peace*");
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0]->Warscore, -40);
    const TReparations price = offers[0]->GetReparations();
    EXPECT_EQ(price.Amount, Nation("STU").GetWealth() / 3);
    EXPECT_LT(Nation("STU").CalcDiminishingCost(price.Amount, price.Payments - 1), 40);

    Host();
    ASSERT_EQ(Nation("CDV").Diplomacy.Incoming->Count(), 1);
    SetLoadedDice([](int) { return 1; });
    Play("CDV");
    Host();
    EXPECT_FALSE(Nation("CDV").IsAtWarWith(Nation("STU")));
}

TEST_F(ComputerDiplomacy, AWinnerWantsAPriceForTheConquestsThatAPleaTakesBack) {
    TFaction &loser = Nation("MRV"), &winner = Nation("CDV");
    DeclareWar("CDV", "MRV");
    loser.GetWarObject(winner)->Warscore = 20;
    const int held = loser.GetLegitRegions()[0], other = loser.GetLegitRegions()[1];
    winner.Territory.ClaimedRgnsScript = {held, other};
    winner.ResetPrecalcData();
    const auto foresee = [&](const std::vector<int>& ceded) {
        TDiploObject& plea = Ask("MRV", "CDV", "SueForPeace");
        plea.AddReparationsTerm(TermSide::Give, 400, 1); // the whole war score
        if (!ceded.empty()) plea.AddClaimsTerm(TermSide::Give, ceded);
        return ForeseeAnswer(plea).value().Chance;
    };
    const int chance = foresee({});
    EXPECT_EQ(foresee({other}), chance);
    GameSim->Regions->TransfertStruc(winner, held, {});
    Own("CDV", held);
    EXPECT_LT(foresee({}), chance);
    EXPECT_GE(foresee({held}), chance);
    EXPECT_GT(foresee({other}), foresee({})) << "which he takes for it";

    Own("CDV", other);
    loser.GetWarObject(winner)->Warscore = 1000;
    EXPECT_GT(foresee({held, other}), 0) << "there is no more that he could ask for";
}

TEST_F(ComputerDiplomacy, ANationWithoutLandPleadsOnceAYearAndOffersAllThatIsClaimed) {
    TFaction &loser = Nation("MRV"), &winner = Nation("CDV");
    const TIntList lost = Conquer("MRV", "CDV");
    DeclareWar("CDV", "MRV");
    winner.Power.LandAir = 1000;
    loser.GetWarObject(winner)->Warscore = 1000;

    const auto listPleas = [&] {
        std::vector<std::vector<int>> claims;
        for (int month = 0; month < 2 * TurnsPerYear; ++month) {
            ++GameSim->CurrentTurn;
            Play("MRV");
            for (const TDiploObject* plea : *loser.Diplomacy.Outgoing) {
                EXPECT_EQ(plea->GetReparations().Payments, 0);
                claims.push_back(plea->GetClaims());
            }
            loser.Diplomacy.Outgoing->Clear();
        }
        return claims;
    };
    EXPECT_THAT(listPleas(), ElementsAre(SizeIs(lost.Count()), SizeIs(lost.Count())));

    DeclareWar("CDV", "STU");
    Own("STU", lost[0]);
    GameSim->Regions->TransfertStruc(Nation("STU"), lost[0], {});
    EXPECT_THAT(listPleas(), ElementsAre(SizeIs(lost.Count() - 1), SizeIs(lost.Count() - 1)))
        << "a friend has stormed one of them";

    for (const int region : lost) GameSim->Regions->GetItem(region).LegitOwnerUID = winner.UID;
    GameSim->Regions->UpdateLegitOwners();
    EXPECT_THAT(listPleas(), IsEmpty()) << "it has nothing left to offer";
}

TEST_F(ComputerDiplomacy, ASubduedMinorFollowsItsAlliesIntoWarOnceAndOutOfIt) {
    diMinorAsSubdued = true;
    TFaction& minor = Nation("ORM");
    minor.SetKind(FactionKind::Minor);
    minor.SetDiplomats(2);
    Roll = 100;
    for (const char* ally : {"CDV", "STU"}) {
        Ally(ally, "ORM");
        DeclareWar(ally, "MRV");
    }
    Play("ORM");
    EXPECT_EQ(minor.Diplomacy.Outgoing->Count(), 1);
    Host();
    ASSERT_TRUE(minor.IsAtWarWith(Nation("MRV")));

    Nation("STU").MakeWhitePeaceWith(Nation("MRV"));
    Play("ORM");
    EXPECT_FALSE(minor.IsAtWarWith(Nation("MRV")));

    GameSim->DiploObjects->AddFromStruc(Record("ORM", "MRV", "PeaceTreaty", DiploState::InEffect));
    minor.Diplomacy.Outgoing->Clear();
    minor.SetDiplomats(2);
    Play("ORM");
    EXPECT_TRUE(minor.Diplomacy.Outgoing->IsEmpty()) << "the treaty forbids another war";
}

TEST_F(ComputerDiplomacy, ADiplomatIsKeptForThePactThatAnAllianceWouldEnd) {
    TFaction& us = Nation("CDV");
    us.SetDiplomats(5);
    us.UpdateBalance();
    Ask("CDV", "STU", "Alliance"); // which may be answered before our next envoy leaves
    const int free = CountFreeDiplomats(us);
    Ally("CDV", "STU");
    EXPECT_EQ(CountFreeDiplomats(us), free - 1);
}

TEST_F(ComputerDiplomacy, ProposalsNeedDiplomatsAndLand) {
    TFaction& us = Nation("CDV");
    for (const char* other : {"STU", "ORM", "MRV"}) us.AlterRelationship(Nation(other), 90, RelationChange::Set);
    Play("CDV");
    EXPECT_TRUE(us.Diplomacy.Outgoing->IsEmpty());

    us.SetDiplomats(5);
    SetLoadedDice(nullptr);
    for (int attempt = 0; attempt < 20; ++attempt) Play("CDV");
    EXPECT_FALSE(us.Diplomacy.Outgoing->IsEmpty());
    for (const TDiploObject* request : *us.Diplomacy.Outgoing)
        EXPECT_EQ(GameSim->DiploObjects->CheckObject(*request), DiploCheck::Valid);

    us.Diplomacy.Outgoing->Clear();
    Conquer("CDV", "MRV");
    for (int attempt = 0; attempt < 20; ++attempt) Play("CDV");
    EXPECT_TRUE(us.Diplomacy.Outgoing->IsEmpty());
}

} // namespace
