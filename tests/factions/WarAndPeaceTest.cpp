// Requests from their sending to their effects: wars, peaces with terms, alliances and crises.
#include "Nations.h"

#include "factions/UFactionHistory.h"
#include "factions/diplomacy/UCrisisHands.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "forces/groups/UGroup.h"

namespace {

class WarAndPeace : public Nations {
protected:
    WarAndPeace() {
        // Every region costs 10 of the war score.
        dipWSMinWorth = dipWSMaxWorth = 10;
    }

    static TDiploObject& Propose(TFaction& from, const TFaction& to, std::string_view option) {
        return from.CreatePlanObject(to, Option(option).UID);
    }

    /// Takes the request through both turn changes, as the host does, with a yes where an answer is needed.
    static void CarryThrough(TDiploObject& request) {
        TFaction& from = *request.GetFromFaction();
        TFaction& to = *request.GetToFaction();
        TDiploObjectStruc outcome = InEffect().ProcessDiploRequest(request);
        from.Diplomacy.Outgoing->Clear();
        if (outcome.State == DiploState::AwaitingAnswer) {
            TDiploObject& received = to.Diplomacy.Incoming->AddFromStruc(outcome);
            received.State = DiploState::Yes;
            outcome = InEffect().ProcessDiploRequest(received);
            to.Diplomacy.Incoming->Clear();
        }
        if (outcome.FromFactionUID != NoUID) InEffect().AddFromStruc(outcome);
    }

    static bool MayPropose(const TFaction& from, const TFaction& to, std::string_view option) {
        return Contains(from.GetAvailableDiploObjects(to, DiploKind::Proposal), &Option(option));
    }
};

} // namespace

TEST_F(WarAndPeace, WhatMayBeProposedDependsOnWhatStands) {
    EXPECT_FALSE(MayPropose(Cdv(), Stu(), "DeclareWar"));
    EXPECT_TRUE(MayPropose(Cdv(), Ixr(), "DeclareWar"));
    EXPECT_TRUE(MayPropose(Cdv(), Ixr(), "ForgeCause"));
    Ixr().AlterRelationship(Cdv(), -100, RelationChange::Set);
    for (const char* option : {"DeclareWar", "ForgeCause"})
        EXPECT_FALSE(MayPropose(Cdv(), Ixr(), option)) << option << ": the tribe fights already";
    Sign(Cdv(), Mrv(), "DefensivePact");
    EXPECT_FALSE(MayPropose(Cdv(), Mrv(), "RecallTroops")) << "none are lent";
    EXPECT_TRUE(MayPropose(Cdv(), Stu(), "Guarantee"));
    EXPECT_FALSE(MayPropose(Cdv(), Nation("NON"), "Guarantee")) << "the Unclaimed Lands sign nothing";
    EXPECT_FALSE(MayPropose(Cdv(), Stu(), "WhitePeace"));
    EXPECT_FALSE(MayPropose(Cdv(), Stu(), "Grievance"));

    Sign(Stu(), Cdv(), "AskPassage");
    Sign(Stu(), Cdv(), "StateVisit");
    EXPECT_TRUE(MayPropose(Cdv(), Stu(), "AskPassage"));
    EXPECT_FALSE(MayPropose(Cdv(), Stu(), "StateVisit"));
    Propose(Cdv(), Stu(), "AskPassage");
    EXPECT_FALSE(MayPropose(Cdv(), Stu(), "AskPassage"));

    Sign(Orm(), Cdv(), "War").Warscore = 30;
    EXPECT_TRUE(MayPropose(Orm(), Cdv(), "DictatePeace"));
    EXPECT_FALSE(MayPropose(Cdv(), Orm(), "DictatePeace"));
    EXPECT_TRUE(MayPropose(Cdv(), Orm(), "SueForPeace"));
}

TEST_F(WarAndPeace, ATribeThatATreatyHasWonOverIsReportedOnce) {
    Ixr().AlterRelationship(Cdv(), -5, RelationChange::Set);
    CarryThrough(Propose(Cdv(), Ixr(), "StateVisit"));
    EXPECT_FALSE(Cdv().IsAtWarWith(Ixr()));
    CarryThrough(Propose(Cdv(), Ixr(), "CommercialTreaty"));
    EXPECT_EQ(CountMessages(Cdv(), "strTribalAtPeace"), 1);
    EXPECT_EQ(CountMessages(Ixr(), "strTribalAtPeace"), 0);
}

TEST_F(WarAndPeace, ARequestIsCheckedAgainstAllLists) {
    using enum DiploCheck;
    auto check = [](TFaction& from, TFaction& to, const char* option) {
        return InEffect().CheckProposal(from, to, AtOnce::No, Option(option));
    };
    const TDiploObject& visit = Sign(Cdv(), Stu(), "StateVisit");
    Propose(Cdv(), Orm(), "StateVisit");
    Mrv().Diplomacy.Incoming->AddFromStruc(
        TDiploObjectStruc::Starting(Cdv(), Mrv(), Option("StateVisit"), DiploState::AwaitingAnswer));

    EXPECT_EQ(check(Cdv(), Cdv(), "StateVisit"), BadParties);
    EXPECT_EQ(check(Cdv(), Stu(), "StateVisit"), Duplicate);
    EXPECT_EQ(check(Stu(), Cdv(), "StateVisit"), ReverseExists);
    EXPECT_EQ(check(Cdv(), Orm(), "StateVisit"), AlreadySent);
    EXPECT_EQ(check(Cdv(), Mrv(), "StateVisit"), AlreadyReceived);
    EXPECT_EQ(check(Mrv(), Cdv(), "StateVisit"), ReverseExists);
    EXPECT_EQ(InEffect().CheckObject(visit), Valid);
    GameSim->CurrentTurn += 12;
    EXPECT_EQ(InEffect().CheckObject(visit), Expired);
}

TEST_F(WarAndPeace, ADeclarationEndsTreatiesAndRousesTheVictimsFriends) {
    ASSERT_TRUE(Cdv().GiveCBAgainst(Orm(), "*AutoCB*"));
    EXPECT_FALSE(Cdv().GiveCBAgainst(Orm(), "*AutoCB*"));
    Sign(Cdv(), Orm(), "CommercialTreaty");
    Sign(Stu(), Orm(), "Guarantee");
    Sign(Mrv(), Orm(), "Guarantee");
    Sign(Mrv(), Cdv(), "PeaceTreaty");
    ASSERT_TRUE(MayPropose(Cdv(), Orm(), "DeclareWar"));

    CarryThrough(Propose(Cdv(), Orm(), "DeclareWar"));
    EXPECT_EQ(CountMessages(Mrv(), "strCMNDOWInEffect"), 1);
    SaveAndLoad();

    EXPECT_TRUE(Orm().IsAtWarWith(Cdv()));
    EXPECT_TRUE(Cdv().IsInLimitedWar() && !Cdv().IsInTotalWar());
    EXPECT_EQ(Cdv().CountNonWarObjectsWith(Orm()), 0);
    EXPECT_EQ(Cdv().GetRelationship(Orm()), -25);
    EXPECT_EQ(Cdv().GetRelationship(Stu()), -25);
    EXPECT_TRUE(Stu().HasCBAgainst(Cdv()));
    EXPECT_FALSE(Mrv().HasCBAgainst(Cdv())) << "who is at peace with them";

    CarryThrough(Propose(Orm(), Cdv(), "WhitePeace"));
    EXPECT_FALSE(Stu().HasCBAgainst(Cdv())) << "for a war that is over";
}

TEST_F(WarAndPeace, AFriendIsCalledWhileAnyOfHisFriendsIsAttacked) {
    for (const TFaction* victim : {&Orm(), &Mrv()}) Sign(Stu(), *victim, "Guarantee");
    CarryThrough(Propose(Cdv(), Orm(), "DeclareWar"));
    Sign(Cdv(), Mrv(), "War");
    CarryThrough(Propose(Orm(), Cdv(), "WhitePeace"));
    ASSERT_FALSE(Orm().IsAtWarWith(Cdv()));
    EXPECT_TRUE(Stu().HasCBAgainst(Cdv()));
}

TEST_F(WarAndPeace, APeaceSendsArmiesHomeAndBuysItsTermsFromTheScore) {
    // The war is the loser's own, so its score is against the first party.
    Sign(Orm(), Cdv(), "War").Warscore = -27;
    const int army = Raise("CDV", Rgn("Pinecrown"), {"LineBrigade"}).UID;
    Own("CDV", Rgn("Pinecrown"));
    Build("CDV", Rgn("Pinecrown"), "Depot");
    Region("Pinecrown").SetSupplyStock(300);
    const int garrison = Raise("CDV", Rgn("Amberfold"), {"LineBrigade"}).UID;
    const int loser = Raise("ORM", Rgn("Amberfold"), {"OrmLineBrigade"}).UID;

    TDiploObject& peace = Propose(Cdv(), Orm(), "DictatePeace");
    peace.AddReparationsTerm(TermSide::Ask, 100, 3);
    peace.AddClaimsTerm(TermSide::Ask, std::array{Rgn("Coldcrest"), Rgn("Amberfold")});
    EXPECT_EQ(peace.GetPeaceMargin(), -27 + 15 + 20);
    CarryThrough(peace);
    EXPECT_EQ(CountMessages(Orm(), "strDiploGiveReparations"), 1);
    SaveAndLoad();

    EXPECT_FALSE(Cdv().IsAtWar());
    // After 15 for the reparations there is enough for one region, and the last is bought first.
    EXPECT_EQ(Region("Amberfold").LegitOwner, &Cdv());
    EXPECT_EQ(Region("Coldcrest").LegitOwner, &Orm());
    EXPECT_EQ(Region("Pinecrown").Owner, &Orm());
    EXPECT_EQ(Cdv().GetRelationship(Orm()), 2);
    EXPECT_EQ(Region("Pinecrown").SupplyStock, 300) << "nobody storms it";
    EXPECT_NE(Cdv().GetGroupByUID(army)->StartSubSpace, Rgn("Pinecrown"));
    EXPECT_EQ(Cdv().GetGroupByUID(garrison)->StartSubSpace, Rgn("Amberfold")) << "which is ours now";
    EXPECT_NE(Orm().GetGroupByUID(loser)->StartSubSpace, Rgn("Amberfold"));
    const TDiploObjects treaties = Cdv().GetTreatyAttribWith(Orm(), "*PeaceIE*");
    ASSERT_EQ(treaties.size(), 1u);
    EXPECT_EQ(treaties[0]->GetReparations().Amount, 100);
}

TEST_F(WarAndPeace, TermsThatAreUnknownOrTooDearAreLeftOut) {
    Sign(Cdv(), Orm(), "War").Warscore = 12;
    TDiploObject& peace = Propose(Cdv(), Orm(), "DictatePeace");
    peace.AddReparationsTerm(TermSide::Ask, 5000, 3);
    peace.AddClaimsTerm(TermSide::Ask, std::array{Rgn("Amberfold"), 9999, -5});
    peace.AddColoniesTerm(TermSide::Ask, std::array{9999});
    peace.AddFreeNationsTerm(TermSide::Ask, std::array{9999, Nation("REB").UID});
    EXPECT_THAT(peace.GetProposalText(), testing::HasSubstr("cedes Amberfold"));
    for (const char* owner : {"Legit", "Colonial", "Nation"}) ExpectLog(Concat(owner, " owner is not the subjected"));

    CarryThrough(peace);

    EXPECT_FALSE(Cdv().IsAtWar());
    EXPECT_EQ(Region("Amberfold").LegitOwner, &Cdv());
    EXPECT_EQ(Cdv().GetRelationship(Orm()), 2);
    EXPECT_EQ(Cdv().GetTreatyAttribWith(Orm(), "*PeaceIE*").at(0)->GetReparations().Amount, 0);
}

TEST_F(WarAndPeace, NobodyCedesWhatHisFriendsHoldAgainstTheSameEnemy) {
    const struct {
        const char *Case, *Holder;
        bool HasOwnTroops, HasFriends, IsCeded;
    } cases[] = {{"an empty town", "ORM", false, false, true},
                 {"a friend has handed it back, and guards it", "ORM", false, true, false},
                 {"a friend helps to guard it", "ORM", true, true, true},
                 {"a friend has stormed it", "STU", false, true, false},
                 {"a friend besieges the winner there", "CDV", false, true, true}};
    Sign(Cdv(), Stu(), "War");
    for (const auto& [name, holder, hasOwnTroops, hasFriends, isCeded] : cases) {
        SCOPED_TRACE(name);
        Sign(Orm(), Cdv(), "War").Warscore = -20;
        Region("Amberfold").LegitOwnerUID = Orm().UID;
        GameSim->Regions->UpdateLegitOwners();
        Own(holder, Rgn("Amberfold"));
        GameSim->Regions->TransfertStruc(Nation(holder), Rgn("Amberfold"), {});
        for (TGroup* group : TListGroups(Region("Amberfold").Groups))
            group->GetFaction()->KillGroup(*group, KillWhen::Always);
        if (hasOwnTroops) Raise("ORM", Rgn("Amberfold"), {"OrmLineBrigade"});
        if (hasFriends) Raise("STU", Rgn("Amberfold"), {"StuLineBrigade"});

        TDiploObject& plea = Propose(Orm(), Cdv(), "SueForPeace");
        plea.AddClaimsTerm(TermSide::Give, std::array{Rgn("Amberfold")});
        CarryThrough(plea);
        EXPECT_FALSE(Cdv().IsAtWarWith(Orm()));
        EXPECT_EQ(Region("Amberfold").LegitOwner == &Cdv(), isCeded);
        for (const TDiploObject* treaty : Cdv().GetTreatyAttribWith(Orm(), "*PeaceIE*")) InEffect().Remove(treaty);
    }
    EXPECT_EQ(CountMessages(Cdv(), "strDiploLandNotGot"), 2);
}

TEST_F(WarAndPeace, ANationIsFreedWithTheCapitalThatCountsMost) {
    Mrv().Victory.KeyRegions = {{Rgn("Coldcrest"), 1}, {Rgn("Amberfold"), 3}};
    Sign(Cdv(), Orm(), "War").Warscore = 12;
    TDiploObject& peace = Propose(Cdv(), Orm(), "DictatePeace");
    peace.AddFreeNationsTerm(TermSide::Ask, std::array{Mrv().UID});
    CarryThrough(peace);
    EXPECT_EQ(Region("Amberfold").LegitOwner, &Mrv());
    EXPECT_EQ(Region("Coldcrest").LegitOwner, &Orm());
}

TEST_F(WarAndPeace, ALoserGetsNoLandByAskingForIt) {
    Sign(Cdv(), Orm(), "War").Warscore = -5;
    TDiploObject& peace = Propose(Cdv(), Orm(), "WhitePeace");
    peace.AddClaimsTerm(TermSide::Ask, std::array{Rgn("Riverseat")});
    ExpectLog("erroneous logic in Peace Treaty");
    CarryThrough(peace);
    EXPECT_EQ(Region("Riverseat").LegitOwner, &Orm());
}

TEST_F(WarAndPeace, ReparationsLapseWhenTheWarTurnsBeforeTheAnswer) {
    Sign(Cdv(), Orm(), "War").Warscore = -5;
    TDiploObject& peace = Propose(Cdv(), Orm(), "DictatePeace");
    peace.AddReparationsTerm(TermSide::Ask, 100, 3);
    ExpectLog("erroneous logic in Peace Treaty - Reparations / Ask");
    CarryThrough(peace);
    EXPECT_EQ(Cdv().GetTreatyAttribWith(Orm(), "*PeaceIE*").at(0)->GetReparations().Amount, 0);
}

TEST_F(WarAndPeace, ALoserWhoPaysMoreThanHeOwesMayDisarmAsWell) {
    Sign(Cdv(), Orm(), "War").Warscore = -5;
    TDiploObject& peace = Propose(Cdv(), Orm(), "SueForPeace");
    peace.AddReparationsTerm(TermSide::Give, 100, 3); // worth 15
    peace.AddDemobilizationTerm(TermSide::Give, 10, 0);
    CarryThrough(peace);
    EXPECT_FALSE(Cdv().IsAtWar());
    EXPECT_EQ(CountMessages(Cdv(), "strDiploSelfDemobilize"), 1);
    EXPECT_EQ(CountMessages(Cdv(), "strDiploSelfScuttle"), 0) << "the navy keeps its ships";
}

TEST_F(WarAndPeace, ACutCountsByTheForcesThatAreLeftToTheLoser) {
    struct TForces {
        int Army, Navy;
    };
    // 13 national regions make a full army worth 180, and the navy is worth 50.
    const struct {
        const char* Case;
        TForces Loser, Winner;
        int ArmyCut, NavyCut, Price;
    } cases[] = {
        {"as strong as the winner", {400, 60}, {400, 60}, 50, 50, 90 + 25},
        {"stronger counts no more", {900, 90}, {400, 60}, 50, 50, 90 + 25},
        {"a quarter of his army", {100, 60}, {400, 60}, 60, 0, 27},
        {"a tenth of his navy", {400, 6}, {400, 60}, 0, 80, 4},
        {"an army that hardly exists", {4, 0}, {400, 60}, 90, 90, 2},
        {"nothing left", {0, 0}, {400, 60}, 90, 90, 0},
        {"nothing on either side", {0, 0}, {0, 0}, 90, 90, 0},
        {"against an unarmed winner", {10, 10}, {0, 0}, 50, 50, 90 + 25},
    };
    Sign(Cdv(), Orm(), "War").Warscore = -100;
    TDiploObject& plea = Propose(Cdv(), Orm(), "SueForPeace");
    TDiploObject& demand = Propose(Orm(), Cdv(), "DictatePeace");
    for (const auto& [name, loser, winner, armyCut, navyCut, price] : cases) {
        Cdv().Power = {.LandAir = loser.Army, .Naval = loser.Navy};
        Orm().Power = {.LandAir = winner.Army, .Naval = winner.Navy};
        plea.Terms.clear();
        plea.AddDemobilizationTerm(TermSide::Give, armyCut, navyCut);
        EXPECT_EQ(plea.GetWorthOfTerms(), price) << name;
        demand.Terms.clear();
        demand.AddDemobilizationTerm(TermSide::Ask, armyCut, navyCut);
        EXPECT_EQ(demand.GetWorthOfTerms(), price) << name << ", when the winner asks for it";
    }
}

TEST_F(WarAndPeace, APleaIsNewOnlyWhenItAddsToWhatHasBeenRefused) {
    Sign(Orm(), Cdv(), "War").Warscore = 25;
    const auto plead = [](TFaction& loser, const TFaction& winner, std::initializer_list<std::string_view> regions) {
        TDiploObject& plea = Propose(loser, winner, "SueForPeace");
        std::vector<int> ceded;
        for (const std::string_view region : regions) ceded.push_back(Rgn(region));
        plea.AddClaimsTerm(TermSide::Give, ceded);
        plea.AddReparationsTerm(TermSide::Give, 10, 3); // next to nothing
        const bool offersMore = plea.OffersMore();
        plea.NoteRefusal();
        loser.Diplomacy.Outgoing->Clear();
        return offersMore;
    };
    EXPECT_FALSE(plead(Cdv(), Orm(), {}));
    EXPECT_TRUE(plead(Cdv(), Orm(), {"Millbend"}));
    EXPECT_FALSE(plead(Cdv(), Orm(), {"Lockspan"})) << "it is worth as much";
    SaveAndLoad();
    EXPECT_FALSE(plead(Cdv(), Orm(), {"Millbend"}));
    EXPECT_TRUE(plead(Cdv(), Orm(), {"Millbend", "Lockspan"}));
    EXPECT_FALSE(plead(Cdv(), Orm(), {"Lockspan"})) << "the best counts";

    Cdv().GetWarObject(Orm())->Warscore = -25;
    EXPECT_TRUE(plead(Orm(), Cdv(), {"Amberfold"})) << "now the other side pleads, for the first time";
}

TEST_F(WarAndPeace, AWhitePeaceNeedsAWar) {
    EXPECT_FALSE(Cdv().MakeWhitePeaceWith(Orm()));
    Sign(Orm(), Cdv(), "War");
    Own("CDV", Rgn("Pinecrown"));
    Build("CDV", Rgn("Pinecrown"), "Depot");
    Region("Pinecrown").SetSupplyStock(300);
    EXPECT_TRUE(Cdv().MakeWhitePeaceWith(Orm()));
    EXPECT_TRUE(InEffect().IsEmpty());
    EXPECT_EQ(Region("Pinecrown").Owner, &Orm());
    EXPECT_EQ(Region("Pinecrown").SupplyStock, 300) << "nobody storms it";
}

TEST_F(WarAndPeace, AnAllianceReplacesThePactAndSharesAllies) {
    Sign(Cdv(), Stu(), "DefensivePact");
    Sign(Stu(), Orm(), "DefensivePact");
    TDiploObject& tooLittle = Propose(Cdv(), Stu(), "Alliance");
    tooLittle.ReplyMargin = 1;
    CarryThrough(tooLittle);
    EXPECT_FALSE(Cdv().SharesIntelWith(Stu()));

    CarryThrough(Propose(Cdv(), Stu(), "Alliance"));
    EXPECT_TRUE(Cdv().SharesIntelWith(Stu()) && Stu().SharesIntelWith(Cdv()));
    EXPECT_THAT(Cdv().GetMilitaryAllies(), testing::ElementsAre(&Stu(), &Orm()));
    EXPECT_EQ(Stu().GetVP(), 105);
}

TEST_F(WarAndPeace, ANationInDisgraceCanStillSendWhatCostsNoPoints) {
    Cdv().SetVP(-20);
    Cdv().SetDiplomats(1);
    EXPECT_FALSE(Option("AskTroops").CanAfford(Cdv()));
    TDiploObject& visit = Propose(Cdv(), Orm(), "StateVisit");
    ASSERT_TRUE(visit.CanPayCosts(Cdv()));
    visit.PayCosts(Cdv());
    EXPECT_EQ(Cdv().GetVP(), -20);

    // The guests go home with some credit, which their history tells.
    CarryThrough(visit);
    EXPECT_EQ(Cdv().GetVP(), -18);
    EXPECT_EQ(Cdv().History->GetOverTurnsData(Stat::VPDiplomacy, GameSim->CurrentTurn), 2);
}

TEST_F(WarAndPeace, NoMoreReparationsCanBeAgreedThanFallDueInTheTreaty) {
    EXPECT_EQ(MostReparationPayments(Option("DictatePeace")), 3);
    EXPECT_EQ(MostReparationPayments(Option("SueForPeace")), 3);
}

TEST_F(WarAndPeace, ACrisisStakesPrestigeAndIsPlannedFor) {
    Cdv().SetVP(300);
    RollLow();
    ASSERT_TRUE(GameSim->Diplomacy->GenerateNewCrisis(&Cdv(), &Stu(), Rgn("Palmreach")));
    EXPECT_FALSE(GameSim->Diplomacy->GenerateNewCrisis(&Cdv(), &Stu(), Rgn("Palmreach")));
    EXPECT_EQ(Cdv().GetVP(), 290);
    EXPECT_EQ(Stu().GetVP(), 90);
    EXPECT_EQ(Stu().History->GetOverTurnsData(Stat::VPDiplomacy, GameSim->CurrentTurn), -10);
    EXPECT_EQ(CountMessages(Orm(), "strCrisisBroadcast"), 1);

    // Near type 1 lie the conference, the firm stand and the two just causes; the shows of force lack forces.
    const TCrisisAgenda agenda = Stu().PlanCrisisStrategy(Cdv(), *InEffect().Get(0), CrisisRole::MainParty, 1);
    const int wait = Option("CrisisWait").UID;
    EXPECT_THAT(agenda, testing::UnorderedElementsAre(Option("CardConference").UID, Option("CardStandFirm").UID,
                                                      Option("CardOldCharters").UID, Option("CardPressCampaign").UID,
                                                      wait, wait));
    ASSERT_TRUE(Stu().FillUpCrisisAgenda(Cdv(), agenda));
    EXPECT_TRUE(Stu().GetSentRequests().empty()) << "nobody is asked for anything";
    ExpectLog("We are not part of the crisis");
    EXPECT_FALSE(Orm().FillUpCrisisAgenda(Cdv(), agenda));
    SaveAndLoad();

    const TDiploObject* crisis = GameSim->Diplomacy->GetCrisisInEffect(Stu());
    ASSERT_TRUE(crisis);
    EXPECT_EQ(crisis->Stake, Rgn("Palmreach"));
    EXPECT_EQ(crisis->Terms, "11&11&1&-1");
    EXPECT_EQ(Stu().FindCrisisPlanWith(Cdv())->GetPlanOption(1)->UID, agenda[0]);
}

TEST_F(WarAndPeace, ACrisisIsForeseenAsItComesOnAverage) {
    for (TFaction* nation : {&Stu(), &Orm()}) nation->AILevel = 2;
    Orm().AlterRelationship(Stu(), 60, RelationChange::Set); // a friend of the League, who will have a say
    ASSERT_TRUE(GameSim->Diplomacy->GenerateNewCrisis(&Stu(), &Cdv(), Rgn("Palmreach")));
    TDiploObject& crisis = *GameSim->Diplomacy->GetCrisisInEffect(Cdv());
    ASSERT_TRUE(crisis.IsParticipant(Orm()));
    crisis.SetCrisisValues({.PrestigeStash = 100, .Intensity = 30, .StartDominance = 0, .JustCause = -1});
    const auto readShare = [](const TCrisisRounds& rounds) { return rounds.GetShare(CrisisSide::Target); };
    for (const std::vector<std::string_view>& moves :
         {std::vector<std::string_view>{"OldCharters", "PressCampaign", "StandFirm", "Conference"},
          {"ForgedDispatch", "OldCharters", "PressCampaign"}}) {
        TCrisisHand cards;
        TCrisisAgenda agenda{};
        for (const std::string_view move : moves) {
            agenda.at(cards.size()) = Option(Concat("Card", move)).UID;
            cards.push_back(&Option(Concat("Card", move)));
        }
        ASSERT_TRUE(Cdv().FillUpCrisisAgenda(Stu(), agenda));
        std::vector<TCrisisRounds> played;
        for (int game = 0; game < 600; ++game) played.push_back(PlayOut(crisis, SeatCrisis(crisis)));
        const std::uint32_t dice = RandSeed;
        const TForeseenFigure foreseen = FindLikely(ForeseeCrisis(crisis, Cdv(), cards), readShare);
        EXPECT_EQ(RandSeed, dice);

        constexpr int onePoint = 5; // of dominance or cause
        EXPECT_NEAR(foreseen.Middle, FindLikely(played, readShare).Middle, onePoint) << moves.front();
        const auto within = std::ranges::count_if(played, [&](const TCrisisRounds& game) {
            return readShare(game) >= foreseen.Least && readShare(game) <= foreseen.Most;
        });
        EXPECT_GE(within, 360) << moves.front() << ": two out of three";
    }
}

TEST_F(WarAndPeace, HostileNeighboursFindACrisisByThemselves) {
    RollLow();
    Orm().SetKind(FactionKind::Unstable);
    dipCrisisMinChance = 100;
    // The rebels and the unclaimed lands count as minors too, and take some of the draws.
    bool begun = false;
    for (int attempt = 0; attempt < 50 && !begun; ++attempt)
        begun = GameSim->Diplomacy->GenerateNewCrisis(nullptr, nullptr, NoUID);
    ASSERT_TRUE(begun);
    const TDiploObject& crisis = *GameSim->Diplomacy->GetCrisisInEffect(Cdv());
    EXPECT_EQ(crisis.GetOtherSide(Cdv()), &Stu());
    EXPECT_EQ(crisis.StakeKind, CrisisStake::Generic);
}

TEST_F(WarAndPeace, TwoArmiesThatHoldEachOthersOnlyHomeChangePlaces) {
    DeclareWar("ORM", "CDV");
    for (TRegionCmn* region : *GameSim->Regions) region->LegitOwnerUID = NoUID;
    const std::pair<TFaction*, int> homes[] = {{&Cdv(), Rgn("Millbend")}, {&Orm(), Rgn("Riverseat")}};
    for (const auto& [nation, home] : homes) GameSim->Regions->GetItem(home).LegitOwnerUID = nation->UID;
    GameSim->Regions->UpdateLegitOwners();
    const TGroup &own = Raise("CDV", Rgn("Riverseat"), {"LineBrigade"}),
                 &theirs = Raise("ORM", Rgn("Millbend"), {"OrmLineBrigade"});

    GameSim->Diplomacy->WithdrawFromEachOther(Cdv(), Orm());
    EXPECT_FALSE(own.Killed || theirs.Killed);
    EXPECT_EQ(own.StartSubSpace, Rgn("Millbend"));
    EXPECT_EQ(theirs.StartSubSpace, Rgn("Riverseat"));
}

TEST_F(WarAndPeace, AnArmyGoesHomeToWhereItCanMarchOn) {
    DeclareWar("CDV", "MRV");
    Region("Thornshore").LegitOwnerUID = Cdv().UID; // a province beyond Mervanth's land, and the nearest
    GameSim->Regions->UpdateLegitOwners();
    const TGroup& army = Raise("CDV", Rgn("Cutwater"), {"LineBrigade"});
    GameSim->Diplomacy->WithdrawFromEachOther(Cdv(), Mrv());
    EXPECT_NE(army.StartSubSpace, Rgn("Thornshore"));
    EXPECT_TRUE(Cdv().GetLegitRegions().Contains(army.StartSubSpace));
}

TEST_F(WarAndPeace, AnArmyOverseasGoesToTheNextColony) {
    DeclareWar("CDV", "STU");
    Region("Palmreach").LegitOwnerUID = Cdv().UID;
    Region("Pearlmouth").LegitOwnerUID = Stu().UID;
    GameSim->Regions->UpdateLegitOwners();
    const TGroup& army = Raise("CDV", Rgn("Pearlmouth"), {"LineBrigade"});
    GameSim->Diplomacy->WithdrawFromEachOther(Cdv(), Stu());
    EXPECT_EQ(army.StartSubSpace, Rgn("Palmreach"));
}

TEST_F(WarAndPeace, BothSidesReadOfLandThatGoesBack) {
    const int land = Rgn("Sandstep");
    DeclareWar("STU", "CDV");
    Own("STU", land);
    Build("STU", land, "City");
    GameSim->Regions->GetItem(land).LegitOwnerUID = Cdv().UID;
    GameSim->Regions->UpdateLegitOwners();
    GameSim->Diplomacy->WithdrawFromEachOther(Stu(), Cdv());
    EXPECT_EQ(GameSim->Regions->GetOwner(land), &Cdv());
    EXPECT_EQ(CountMessages(Stu(), "strRegionPassedFromUs"), 1);
    EXPECT_EQ(CountMessages(Cdv(), "strRegionPassedToUs"), 1);
}

TEST_F(WarAndPeace, WhoHelpedAnAllyComesHome) {
    const TGroup &guest = Raise("STU", Rgn("Riverseat"), {"StuLineBrigade"}),
                 &colonist = Raise("STU", Rgn("Palmreach"), {"StuLineBrigade"});
    GameSim->Diplomacy->RecallExpeditions(Stu());
    EXPECT_TRUE(Stu().GetLegitRegions().Contains(guest.StartSubSpace));
    EXPECT_EQ(colonist.StartSubSpace, Rgn("Palmreach"));
}
