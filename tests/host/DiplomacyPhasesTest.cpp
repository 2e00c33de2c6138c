// War, peace, treaties and posts in the hosted turn.
#include "CivilPhases.h"
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UTribes.h"
#include "factions/politics/URuler.h"
#include "foundation/UDates.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"

namespace {

class HostedDiplomacy : public CivilPhases {
protected:
    HostedDiplomacy() {
        AllowLog("is EMPTY!");
        EXPECT_TRUE(Host().CheckPoliticalSystem()); // without rulers no request succeeds
        for (TFaction* faction : *GameSim->Factions) faction->SetDiplomats(3);
        AlwaysRoll<50>();
    }

    static TDiploObjectStruc Record(std::string_view from, std::string_view to, std::string_view option,
                                    DiploState state) {
        return TDiploObjectStruc::Starting(Nation(from), Nation(to), *DiplomacyDefs.Get(Id(option)), state);
    }
    static TDiploObject& Enact(std::string_view from, std::string_view to, std::string_view option) {
        return GameSim->DiploObjects->AddFromStruc(Record(from, to, option, DiploState::InEffect));
    }
    static void GiveCause() { ASSERT_TRUE(Nation("CDV").GiveCBAgainst(Nation("MRV"), "*AutoCB*")); }
    static bool AtWar() { return Nation("CDV").IsAtWarWith(Nation("MRV")); }

    /// One turn's diplomacy, in which one nation has handed in the orders that `write` makes of its present state.
    template <class Write>
    static void PlayTurn(std::string_view tag, Write write) {
        TFactions table;
        TFaction& orders = *table.CreateEmpty(Nation(tag).UID);
        orders.Diplomacy.Incoming->UnSerialize(Nation(tag).Diplomacy.Incoming->Serialize());
        write(*orders.Diplomacy.Outgoing, *orders.Diplomacy.Incoming);
        Nation(tag).TakeOverOrderSlots(orders);
        ASSERT_TRUE(Host().CheckDiplomacy());
        ++GameSim->CurrentTurn;
    }

    static void Propose(std::string_view from, std::string_view to, std::string_view option) {
        PlayTurn(from,
                 [&](auto& outgoing, auto&) { outgoing.AddFromStruc(Record(from, to, option, DiploState::New)); });
    }
    static void Answer(std::string_view tag, DiploState answer) {
        PlayTurn(tag, [&](auto&, auto& incoming) {
            ASSERT_EQ(incoming.Count(), 1);
            incoming.Get(0)->State = answer;
        });
    }
};

} // namespace

TEST_F(HostedDiplomacy, WarIsDeclaredAtOnceAndPeaceNeedsAYes) {
    Propose("CDV", "MRV", "dplDeclareWar");
    EXPECT_FALSE(AtWar()) << "without a cause";
    Propose("CDV", "MRV", "dplWhitePeace");
    EXPECT_TRUE(Nation("MRV").Diplomacy.Incoming->IsEmpty()) << "peace without a war";

    GiveCause();
    Propose("CDV", "MRV", "dplDeclareWar");
    EXPECT_TRUE(AtWar());
    EXPECT_EQ(Nation("CDV").GetDiplomats(), 2);

    Propose("CDV", "MRV", "dplWhitePeace");
    Answer("MRV", DiploState::No);
    EXPECT_TRUE(AtWar());
    EXPECT_EQ(CountMessages("MRV", "strOtherDiploObjGenericAnswerNo"), 1);
    EXPECT_EQ(CountMessages("CDV", "strProposalDeclined"), 1) << "a person's reasons are his own";
    Nation("MRV").AILevel = PlayedBy::NormalAI;
    Propose("CDV", "MRV", "dplWhitePeace");
    Answer("MRV", DiploState::No);
    EXPECT_EQ(CountMessages("CDV", "strPeaceDeclined"), 1) << "better relations would not help";
    Nation("MRV").AILevel = PlayedBy::Human;

    Propose("MRV", "CDV", "dplWhitePeace");
    Answer("CDV", DiploState::AwaitingAnswer);
    EXPECT_EQ(CountMessages("MRV", "strOtherDiploObjGenericNoAnswer"), 1);

    Propose("MRV", "CDV", "dplWhitePeace");
    EXPECT_TRUE(AtWar());
    Answer("CDV", DiploState::Yes);
    EXPECT_FALSE(AtWar());
    EXPECT_TRUE(Nation("CDV").HasTreatyAttribWith(Nation("MRV"), "*PeaceIE*"));
}

TEST_F(HostedDiplomacy, AnAcceptedPeaceIsVoidOnlyWhenItsTermsNoLongerFitTheWar) {
    const struct {
        const char *Case, *Option;
        TermSide Side;
        int ScoreAtAnswer;
        bool Land, Peace;
    } cases[] = {
        {"a winner's demand, after his lead is gone", "dplDictatePeace", TermSide::Ask, 0, false, false},
        {"a loser's offer, made by a winner", "dplDictatePeace", TermSide::Give, 5, false, false},
        {"a loser's land, after he has taken the lead", "dplSueForPeace", TermSide::Give, 5, true, false},
        {"a lead that has outgrown the option", "dplWhitePeace", TermSide::Ask, 40, false, true},
    };
    DeclareWar("CDV", "MRV");
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Case);
        TDiploObject& peace =
            Nation("MRV").Diplomacy.Incoming->AddFromStruc(Record("CDV", "MRV", test.Option, DiploState::Yes));
        if (test.Land)
            peace.AddClaimsTerm(test.Side, std::array{Rgn("Millbend")});
        else
            peace.AddReparationsTerm(test.Side, 20, 3);
        Nation("CDV").GetWarObject(Nation("MRV"))->Warscore = test.ScoreAtAnswer;
        ASSERT_TRUE(Host().CheckDiplomacy());
        ASSERT_EQ(AtWar(), !test.Peace);
        EXPECT_EQ(Nation("CDV").HasTreatyAttribWith(Nation("MRV"), "*PeaceIE*"), test.Peace);
    }
}

TEST_F(HostedDiplomacy, WarAndPeaceGoThroughTheFilesOfWholeTurns) {
    SetLoadedDice(nullptr);
    GiveCause();
    sysNFS = false; // each player has a turn file of his own
    StartGame("CDV");
    Nation("CDV").CreatePlanObject(Nation("MRV"), Id("dplDeclareWar"));
    ASSERT_TRUE(HostTurn());
    EXPECT_TRUE(AtWar());

    Nation("CDV").CreatePlanObject(Nation("MRV"), Id("dplWhitePeace"));
    ASSERT_TRUE(HostTurn());
    EXPECT_TRUE(AtWar());

    const std::string turnFile = JoinPath(JoinPath(SavesFolder, "Test"), THost::GetTurnFileName("Test", "MRV"));
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
    ASSERT_EQ(Nation("MRV").Diplomacy.Incoming->Count(), 1);
    Nation("MRV").Diplomacy.Incoming->Get(0)->State = DiploState::Yes;
    ASSERT_TRUE(HostTurn());
    EXPECT_FALSE(AtWar());
}

TEST_F(HostedDiplomacy, TheNewsOfABungledMissionTellWhatItHasCost) {
    AlwaysRoll<100>();
    TFaction& faction = Nation("CDV");
    const int points = faction.GetVP(), diplomats = faction.GetDiplomats();
    Propose("CDV", "MRV", "dplForgeCause");
    ASSERT_EQ(CountMessages("CDV", "strOurDiploObjThisTurnFailChance"), 1);
    ASSERT_LT(faction.GetVP(), points);
    EXPECT_THAT(faction.Events->Get(faction.Events->Count() - 1)->GetDisplayText(),
                testing::EndsWith(Concat("victory points: ", points - faction.GetVP(),
                                         ", diplomats: ", diplomats - faction.GetDiplomats(), ".")));
}

TEST_F(HostedDiplomacy, ATreatyCanBeEndedWhereItsEndIsNotAmongTheProposals) {
    diMinorAsSubdued = true;
    for (const bool isSatellite : {true, false}) {
        SCOPED_TRACE(isSatellite);
        Nation("ORM").SetKind(isSatellite ? FactionKind::Minor : FactionKind::Major);
        DiplomacyDefs.Edit(Id("dplBreakCommerce")).Kind = isSatellite ? DiploKind::Proposal : DiploKind::NeverOffered;
        Enact("ORM", "CDV", "dplCommercialTreaty");
        for (const char* ally : {"STU", "MRV"})
            if (isSatellite) Enact(ally, "ORM", "dplDefensivePact");
        Propose("CDV", "ORM", "dplBreakCommerce");
        EXPECT_FALSE(Nation("CDV").HasTreatyAttribWith(Nation("ORM"), "*Commerce*"));
    }
}

TEST_F(HostedDiplomacy, ForgedOrdersEndNoWarAndBeginNone) {
    DeclareWar("CDV", "MRV");
    const struct {
        const char *Case, *From, *To, *Option;
        DiploState State;
        bool Incoming;
    } cases[] = {
        {"accepts what nobody proposed", "MRV", "CDV", "dplWhitePeace", DiploState::Yes, true},
        {"accepts for the other side", "CDV", "MRV", "dplWhitePeace", DiploState::Yes, true},
        {"sends it as already accepted", "CDV", "MRV", "dplWhitePeace", DiploState::Yes, false},
        {"sends the treaty itself", "CDV", "MRV", "dplPeaceTreaty", DiploState::New, false},
        {"proposes in the enemy's name", "MRV", "CDV", "dplWhitePeace", DiploState::New, false},
        {"declares war for another", "STU", "MRV", "dplDeclareWar", DiploState::New, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        PlayTurn("CDV", [&](auto& outgoing, auto& incoming) {
            (c.Incoming ? incoming : outgoing).AddFromStruc(Record(c.From, c.To, c.Option, c.State));
        });
        EXPECT_TRUE(AtWar());
        EXPECT_EQ(GameSim->DiploObjects->Count(), 1);
        EXPECT_TRUE(Nation("CDV").Diplomacy.Incoming->IsEmpty());
    }
}

TEST_F(HostedDiplomacy, NobodyGetsTermsThatTheOtherSideHasNotSeen) {
    GiveCause();
    PlayTurn("CDV", [](auto& outgoing, auto&) {
        TDiploObject& declaration = outgoing.AddFromStruc(Record("CDV", "MRV", "dplDeclareWar", DiploState::New));
        declaration.Warscore = 500;
        declaration.AddReparationsTerm(TermSide::Ask, 300, 5);
    });
    ASSERT_TRUE(AtWar());
    EXPECT_EQ(Nation("CDV").GetWarObject(Nation("MRV"))->Warscore, 0);
    EXPECT_EQ(Nation("MRV").GetMoney(), 1000);

    Propose("MRV", "CDV", "dplWhitePeace");
    PlayTurn("CDV", [](auto&, auto& incoming) {
        incoming.Get(0)->State = DiploState::Yes;
        incoming.Get(0)->AddReparationsTerm(TermSide::Give, 300, 5);
    });
    const TDiploObjects peace = Nation("CDV").GetTreatyAttribWith(Nation("MRV"), "*PeaceIE*");
    ASSERT_EQ(peace.size(), 1u);
    EXPECT_EQ(peace[0]->Terms, "");
}

TEST_F(HostedDiplomacy, AHeldCapitalScoresEveryTurn) {
    DeclareWar("MRV", "CDV");
    GameSim->Regions->TransfertStruc(Nation("CDV"), Rgn("Dustmarket"), {});
    Own("CDV", Rgn("Dustmarket"));
    TDiploObject& war = *Nation("CDV").GetWarObject(Nation("MRV"));
    war.Warscore = 0;
    ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_EQ(war.GetBalanceFor(Nation("CDV")), 1);
    EXPECT_EQ(CountMessages("MRV", "strWarStatusDec"), 1);
}

TEST_F(HostedDiplomacy, APoorDebtorPaysFourFifthsAndMayOweAYearLonger) {
    TDiploObject& treaty = Enact("CDV", "MRV", "dplPeaceTreaty");
    treaty.AddReparationsTerm(TermSide::Ask, 1000, 3);
    const int end = treaty.EndTurn;
    Nation("MRV").SetMoney(500);
    const auto forecast = [](const char* nation) {
        return Nation(nation).GetOverallBalance({.Revenue = true}).Net.GetValue(AssetMerchandise[Asset::Money]);
    };
    const int gain = forecast("CDV"), loss = forecast("MRV");
    const std::string terms = std::exchange(treaty.Terms, {});
    EXPECT_EQ(gain - forecast("CDV"), 400) << "what the debtor can pay is in the forecast";
    EXPECT_EQ(loss - forecast("MRV"), -400);
    treaty.Terms = terms;
    AlwaysRoll<40>();
    ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_EQ(Nation("MRV").GetMoney(), 100);
    EXPECT_EQ(Nation("CDV").GetMoney(), 1400);
    EXPECT_EQ(treaty.EndTurn, end + TurnsPerYear);

    ++GameSim->CurrentTurn;
    ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_EQ(Nation("MRV").GetMoney(), 100);
}

TEST_F(HostedDiplomacy, TheScriptOfATreatyMayEndIt) {
    EventsFolder = Folder.GamePath("Events");
    Folder.Write("Events/Own.sct", "StartEvent = Quit|1|0|NULL|NULL|NULL|NULL\nConditions\nActions\n"
                                   "RemDiploItem = STU;$dplAlliance\nEndEvent\n");
    TDiplomacyDef& option = DiplomacyDefs.Edit(Id("dplAlliance"));
    option.ScriptFileNameR = "Own.sct";
    option.ScriptNameR = "Quit";
    option.Name = "Pact\\..\\..\\Alliance";
    const ScopedValue reports(ResSctReportFile, Folder.GamePath("Reports"));
    Enact("CDV", "STU", "dplAlliance");
    ASSERT_TRUE(Nation("CDV").IsMilitaryAllyOf(Nation("STU")));
    ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_FALSE(Nation("CDV").IsMilitaryAllyOf(Nation("STU")));
    EXPECT_TRUE(FileExists(Folder.GamePath("Reports/CDV_Pact_______Alliance.txt")))
        << "no name leads out of its folder";
}

TEST_F(HostedDiplomacy, AnUnansweredCallOfHonourCostsPrestigeWhenItRunsOut) {
    GameSim->CurrentTurn = Enact("CDV", "MRV", "dplCallOfHonour").EndTurn;
    ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_TRUE(GameSim->DiploObjects->IsEmpty());
    EXPECT_EQ(Nation("CDV").GetVP(), 95);
}

TEST_F(HostedDiplomacy, LandOfTheNationInForeignHandsIsOneCauseForWar) {
    Nation("CDV").Territory.DeJureRgnsScript = {Rgn("Redferry"), Rgn("Dustmarket")};
    ASSERT_TRUE(Host().GiveCasusBelli());
    EXPECT_TRUE(Nation("CDV").HasCBAgainst(Nation("MRV")));
    EXPECT_EQ(CountMessages("STU", "strBroadCastGetAutoCB"), 1);
}

TEST_F(HostedDiplomacy, AgainstAnEnemyNobodyNeedsACause) {
    Nation("CDV").Territory.DeJureRgnsScript = {Rgn("Redferry")};
    DeclareWar("CDV", "MRV");
    ASSERT_TRUE(Host().GiveCasusBelli());
    EXPECT_FALSE(Nation("CDV").HasCBAgainst(Nation("MRV")));
    EXPECT_EQ(CountMessages("STU", "strBroadCastGetAutoCB"), 0);
}

TEST_F(HostedDiplomacy, LandLostInAPeaceIsNoCauseForWarBeforeTheTreatyEnds) {
    Nation("CDV").Territory.DeJureRgnsScript = {Rgn("Redferry")};
    Enact("CDV", "MRV", "dplPeaceTreaty");
    ASSERT_TRUE(Host().GiveCasusBelli());
    EXPECT_FALSE(Nation("CDV").HasCBAgainst(Nation("MRV")));
}

TEST_F(HostedDiplomacy, OnlyAComputerPlayedAllyHeedsRequests) {
    Enact("CDV", "ORM", "dplDefensivePact");
    Enact("CDV", "STU", "dplDefensivePact");
    Nation("ORM").AILevel = Nation("MRV").AILevel = PlayedBy::NormalAI;
    const int region = Rgn("Redferry");
    for (const char* tag : {"ORM", "STU", "MRV"}) Nation("CDV").AI.Guide->SetAllyRequest(Nation(tag).UID, region, 300);
    ASSERT_TRUE(Host().ApplyAllyAIRequests());
    EXPECT_EQ(Nation("ORM").AI.Guide->GetInterest(region), 300);
    EXPECT_EQ(Nation("STU").AI.Guide->GetInterest(region), 100);
    EXPECT_EQ(Nation("MRV").AI.Guide->GetInterest(region), 100);
    EXPECT_TRUE(Nation("CDV").AI.Guide->AllyRequests.IsEmpty());
}

TEST_F(HostedDiplomacy, AnElectionAtShortNoticeHasCandidates) {
    TFaction& league = Nation("STU");
    league.AssignRuler(Id("rulCaldomar"), RulerPosition::HeadOfState); // a republican
    league.SetNextElection(RulerPosition::HeadOfState, 1);
    league.SetNextElection(RulerPosition::Cabinet, 9);
    ASSERT_TRUE(Host().CheckPoliticalSystem());
    EXPECT_EQ(league.Politics.ElectionCandidates.Count(), 3);
    ASSERT_TRUE(Host().CheckPoliticalSystem());
    EXPECT_EQ(CountMessages("STU", "strElectionWinner"), 1);
}

TEST_F(HostedDiplomacy, EmptyPostsGetStandInsButTribesWithoutWarriorsNone) {
    EXPECT_EQ(Nation("CDV").Rulers->Count(), 2);
    EXPECT_EQ(Nation("IXR").Rulers->Count(), 0);
}

TEST_F(HostedDiplomacy, ATribeFightsWhoeverIsStrongestInItsCapital) {
    TFaction &tribe = Nation("IXR"), &visitor = Nation("CDV");
    const int capital = Rgn("Palmreach");
    tribe.Victory.KeyRegions.Add(Rgn("Redclay"), 1);
    tribe.Victory.KeyRegions.SetValue(capital, 2);
    EXPECT_EQ(FindTribeToProvoke(visitor, Rgn("Redclay")), nullptr) << "another town that is dear to it";
    ASSERT_EQ(FindTribeToProvoke(visitor, capital), &tribe);

    Raise("CDV", capital, {"LineBrigade"});
    tribe.AlterRelationship(visitor, 1, RelationChange::Set);
    for (const bool atWar : {false, false, true}) {
        EXPECT_EQ(visitor.IsAtWarWith(tribe), atWar);
        ASSERT_TRUE(Host().CheckDiplomacy());
    }
    EXPECT_EQ(CountMessages("CDV", "strTribalAtWar"), 1);
    EXPECT_EQ(FindTribeToProvoke(visitor, capital), nullptr);
}

TEST_F(HostedDiplomacy, EachPeaceWithATribeIsReportedOnce) {
    TFaction &tribe = Nation("IXR"), &visitor = Nation("CDV");
    tribe.AlterRelationship(visitor, -1, RelationChange::Set);
    AlwaysRoll<1>();
    ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_FALSE(visitor.IsAtWarWith(tribe)) << "its anger has faded";
    EXPECT_EQ(CountMessages("CDV", "strTribalAtPeace"), 1);
    EXPECT_EQ(CountMessages("CDV", "strTribalTurnsOnUs"), 0);
    ChangeRelations(visitor, tribe, -15); // as whoever breaks an agreement with it
    EXPECT_EQ(CountMessages("CDV", "strTribalTurnsOnUs"), 1);

    AlwaysRoll<50>();
    const int capital = Rgn("Palmreach");
    tribe.Victory.KeyRegions.Add(capital, 2);
    Raise("CDV", capital, {"LineBrigade"});
    View("CDV", "Palmreach").SetColonialStatus(ColonyStatus::Protectorate);
    GameSim->Colonies->SetColonyStatus(NoUID, RivalDecay::No);
    ASSERT_TRUE(IsSubdued(tribe));
    tribe.AlterRelationship(visitor, -10, RelationChange::Set);
    ChangeRelations(visitor, tribe, 10);
    EXPECT_FALSE(visitor.IsAtWarWith(tribe));
    for (int month = 0; month < 2; ++month) ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_EQ(CountMessages("CDV", "strTribalAtPeace"), 2) << "from the treaty, or from his troops in its capital";
}

TEST_F(HostedDiplomacy, ACollapseDecidesTheGameForEverybody) {
    rulNationalMorale = VictoryMode::Morale;
    DeclareWar("CDV", "MRV");
    Enact("MRV", "ORM", "dplDefensivePact");
    Nation("MRV").AlterRelationship(Nation("ORM"), 100, RelationChange::Set);
    TFaction& loser = Nation("MRV");
    loser.Victory.VictoryEveryTurn = 1;
    loser.Victory.MoraleWinLevel = 200;
    loser.Victory.MoraleLoseLevel = 25;
    loser.SetMorale(25);
    ASSERT_TRUE(Host().CheckVictory());
    EXPECT_EQ(loser.Victory.State, VictoryState::Collapse);
    EXPECT_EQ(Nation("CDV").Victory.State, VictoryState::Victory);
    EXPECT_EQ(Nation("ORM").Victory.State, VictoryState::BehindOnPoints);
    EXPECT_EQ(Nation("STU").Victory.State, VictoryState::AheadOnPoints);

    loser.SetMorale(100);
    ASSERT_TRUE(Host().CheckVictory());
    EXPECT_EQ(loser.Victory.State, VictoryState::Collapse);
}

TEST_F(HostedDiplomacy, WhoMissesATurnGainsNoMoreVictoryPointsThanAPerson) {
    TFaction& late = Nation("CDV");
    late.AILevel = PlayedBy::Human;
    GameSim->Regions->GetItem(Rgn("Millbend")).VP = 20;
    late.RecountHeldObjectives();
    const int points = late.GetVP(), gain = late.CalcVPAccrual();
    late.AILevel = PlayedBy::VeryHardAI;
    ASSERT_GT(late.CalcVPAccrual(), gain);
    Host().AIEngine->LatePersons.try_emplace(late.UID, late);
    Host().AIEngine->GiveSeatsBack();
    ASSERT_TRUE(Host().CheckVictory());
    EXPECT_EQ(late.GetVP(), points + gain);
}

TEST_F(HostedDiplomacy, BothSidesOfACrisisThatWasNotPlayedTakeBackTheirHalfOfTheStake) {
    TFaction &caldrevin = Nation("CDV"), &league = Nation("STU");
    ASSERT_TRUE(GameSim->Diplomacy->GenerateNewCrisis(&caldrevin, &league, Rgn("Palmreach")));
    const int staked = GameSim->Diplomacy->GetCrisisInEffect(league)->GetCrisisValues().PrestigeStash;
    const int before = caldrevin.GetVP();
    // So the second turn of a crisis begins in a game that was saved before its rounds were played.
    ++GameSim->CurrentTurn;
    ASSERT_TRUE(league.FillUpCrisisAgenda(caldrevin, {Id("dplCardStandFirm")}));
    ++GameSim->CurrentTurn;
    ASSERT_TRUE(Host().CheckDiplomacy());
    EXPECT_FALSE(GameSim->Diplomacy->GetCrisisInEffect(league));
    EXPECT_EQ(caldrevin.GetVP(), before + staked / 2);
    EXPECT_EQ(CountMessages("STU", "strCrisisSettled"), 1);
}

namespace {

/// Caldrevin has challenged the League, and both can plan their moves now.
class PlayedCrisis : public HostedDiplomacy {
protected:
    TFaction &Caldrevin = Nation("CDV"), &League = Nation("STU");

    TDiploObject& Challenge(const TCrisisValues& values = {40, 30, 1, -1}) {
        EXPECT_TRUE(GameSim->Diplomacy->GenerateNewCrisis(&Caldrevin, &League, Rgn("Palmreach")));
        TDiploObject& crisis = *GameSim->Diplomacy->GetCrisisInEffect(League);
        crisis.SetCrisisValues(values);
        ++GameSim->CurrentTurn;
        return crisis;
    }
    void Plan(std::string_view tag, std::initializer_list<std::string_view> cards) const {
        TCrisisAgenda agenda{};
        std::ranges::transform(cards, agenda.begin(),
                               [](std::string_view card) { return Id(Concat("dplCard", card)); });
        ASSERT_TRUE(Nation(tag).FillUpCrisisAgenda(Caldrevin, agenda));
    }
    static void Host() {
        ASSERT_TRUE(HostedDiplomacy::Host().CheckDiplomacy());
        ++GameSim->CurrentTurn;
    }
    static const TGameEvent& Report(std::string_view tag) {
        for (const TGameEvent* message : *Nation(tag).Events)
            if (message->SubType == MessageType::CrisisReportNew) return *message;
        throw std::runtime_error("no report");
    }
};

} // namespace

TEST_F(PlayedCrisis, IsWonByTheBetterCardsWhichTheReportTells) {
    View("CDV", "Palmreach").SetColonialCP(20);
    View("STU", "Palmreach").SetColonialCP(8);
    TDiploObject& crisis = Challenge();
    const int before = Caldrevin.GetVP(), leagueBefore = League.GetVP();
    // The review lacks ships, and so does not come to pass.
    Plan("CDV", {"NavalReview", "OldCharters", "PressCampaign", "OldCharters", "StandFirm"});
    Plan("STU", {"StandFirm", "Conference"});
    Host();

    EXPECT_EQ(GameSim->Diplomacy->GetFinishedCrisis(League, GameSim->CurrentTurn), &crisis);
    EXPECT_EQ(crisis.CrisisData, "3&NULL&NO&STAKE&2&7&CDV 22&STU 18&");
    const TCrisisRoundSave second = crisis.ReadCrisisRound(2);
    EXPECT_EQ(DiplomacyDefs.Get(second.InitiatorCard)->Name, "Press Campaign");
    EXPECT_EQ(second.Intensity, 15);
    EXPECT_EQ(DiplomacyDefs.Get(crisis.ReadCrisisRound(3).TargetCard)->Name, "Wait and See");
    EXPECT_EQ(Caldrevin.GetVP(), before + 22);
    EXPECT_EQ(League.GetVP(), leagueBefore + 18);
    EXPECT_EQ(View("CDV", "Palmreach").ColonialCP, 27);
    EXPECT_EQ(View("STU", "Palmreach").ColonialCP, 1) << "nobody is driven out";
    EXPECT_EQ(CountMessages("CDV", "strCrisisWon") + CountMessages("STU", "strCrisisLost"), 2);
    EXPECT_EQ(Report("STU").DisplayKind, MessageDisplay::PopUp);
    EXPECT_EQ(Report("ORM").DisplayKind, MessageDisplay::Listed);
    EXPECT_TRUE(Caldrevin.Diplomacy.Outgoing->IsEmpty());

    Host();
    EXPECT_FALSE(GameSim->Diplomacy->GetFinishedCrisis(League, GameSim->CurrentTurn - 1));
    EXPECT_EQ(CountMessages("STU", "strCrisisSettled"), 0);
}

TEST_F(PlayedCrisis, MakesAProtectorateChangeHands) {
    const TColonialArea& coast = *GameSim->Colonies->GetAreaOfRegion(Rgn("Palmreach"));
    View("CDV", "Palmreach").SetColonialCP(50);
    View("STU", "Palmreach").SetColonialCP(90);
    View("STU", "Palmreach").SetColonialStatus(ColonyStatus::Protectorate);
    GameSim->Colonies->SetColonyStatus(coast.UID, RivalDecay::No);
    ASSERT_EQ(coast.GetOwner(), &League);
    ASSERT_TRUE(View("STU", "Palmreach").HasStructures());
    const TDiploObject& crisis = Challenge();
    Plan("CDV", {"OldCharters"});
    Host();
    EXPECT_EQ(crisis.GetCrisisPrize().Kind, TCrisisPrize::Protectorate);
    EXPECT_EQ(coast.GetOwner(), &Caldrevin);
    EXPECT_EQ(coast.GetStatus(), ColonyStatus::Protectorate);
    EXPECT_FALSE(View("STU", "Palmreach").HasStructures());
    EXPECT_GT(View("STU", "Palmreach").ColonialCP, 50) << "he may claim it back";
    EXPECT_EQ(CountMessages("STU", "strCrisisLost"), 1);
}

TEST_F(PlayedCrisis, IsAMatterOfHonourWhereTheWinnerHasAllInfluence) {
    View("CDV", "Palmreach").SetColonialCP(100);
    View("STU", "Palmreach").SetColonialCP(8);
    const TDiploObject& crisis = Challenge();
    Plan("CDV", {"OldCharters"});
    Host();
    EXPECT_EQ(crisis.GetCrisisPrize().Kind, TCrisisPrize::Morale);
    EXPECT_EQ(View("STU", "Palmreach").ColonialCP, 8);
}

TEST_F(PlayedCrisis, EndsInTheWarThatWasThreatened) {
    DiplomacyDefs.Edit(Id("dplCardUltimatum")).MinImperialism = 0;
    const TDiploObject& crisis = Challenge({40, 85, 1, -1});
    const int before = League.GetVP();
    Plan("CDV", {"OldCharters"});
    Plan("STU", {"Ultimatum"});
    Host();
    EXPECT_TRUE(League.IsAtWarWith(&Caldrevin));
    EXPECT_EQ(League.GetWarObject(Caldrevin)->GetFromFaction(), &League);
    EXPECT_EQ(crisis.CrisisData, "1&STU&DOW&NO&0&0&CDV 20&STU 20&");
    EXPECT_EQ(League.GetVP(), before + 20);
    EXPECT_EQ(CountMessages("ORM", "strCMNDOWInEffect"), 1);
}

TEST_F(PlayedCrisis, OutOfControlEndsTheTreatiesThatWereAtStake) {
    Enact("CDV", "STU", "dplCommercialTreaty");
    const TDiploObject& crisis = Challenge({40, 96, 1, -1});
    Plan("CDV", {"Embargo"});
    Host();
    EXPECT_EQ(crisis.CrisisData, "1&CDV&NO&NO&5&2&CDV 7&STU 33&") << "who has the most to lose has lost";
    EXPECT_FALSE(Caldrevin.HasTreatyAttribWith(League, "*Commerce*"));
    EXPECT_FALSE(Caldrevin.IsAtWarWith(&League));
    EXPECT_EQ(CountMessages("CDV", "strCrisisLost"), 1);
}

TEST_F(PlayedCrisis, BringsThePrizeThatTheQuarrelWasAbout) {
    League.SetMoney(1000);
    const struct {
        int Stake;
        int (TFaction::*Stock)() const;
        int Gained;
    } cases[] = {{1, &TFaction::GetMorale, 2}, {2, &TFaction::GetDiplomats, 1}, {4, &TFaction::GetMoney, 25}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Stake);
        TDiploObject& crisis = Challenge();
        crisis.StakeKind = CrisisStake::Generic;
        crisis.Stake = test.Stake;
        Plan("CDV", {"OldCharters"});
        const int ours = (Caldrevin.*test.Stock)(), theirs = (League.*test.Stock)();
        Host();
        EXPECT_EQ((Caldrevin.*test.Stock)(), ours + test.Gained);
        EXPECT_EQ((League.*test.Stock)(), theirs - test.Gained);
        Host();
    }
}

TEST_F(PlayedCrisis, FriendsHaveASayInIt) {
    Nation("ORM").AlterRelationship(Caldrevin, 40, RelationChange::Set);
    Nation("MRV").SetKind(FactionKind::Minor);
    Nation("MRV").AlterRelationship(League, 60, RelationChange::Set);
    Nation("MRV").AlterRelationship(Caldrevin, 30, RelationChange::Set);
    for (const char* tag : {"CDV", "STU", "ORM"}) Nation(tag).AILevel = PlayedBy::Human;
    Nation("MRV").AILevel = PlayedBy::NormalAI;
    TDiploObject& crisis = Challenge();
    EXPECT_EQ(crisis.Participants, "ORM&MRV");
    EXPECT_EQ(Nation("ORM").GetCrisisCards(crisis, CrisisRole::ThirdParty).size(), 3);
    Plan("ORM", {"TakeSides"});
    const int points = Nation("MRV").GetVP();
    Host();
    const TCrisisRoundSave round = crisis.ReadCrisisRound(2);
    EXPECT_EQ(DiplomacyDefs.Get(round.ThirdPartyCard)->Name, "Back the Demand");
    EXPECT_EQ(DiplomacyDefs.Get(round.FourthPartyCard)->Name, "Offer to Mediate") << "by a friend of both";
    EXPECT_EQ(round.FourthPartyTag, "MRV");
    EXPECT_EQ(round.Dominance, 1 + 3);
    EXPECT_EQ(Nation("MRV").GetVP(), points + 3);
    EXPECT_EQ(Nation("ORM").GetRelationship(League), -10);
}

TEST_F(PlayedCrisis, TheComputerLaysCardsForBothSides) {
    SetLoadedDice(nullptr);
    for (const char* tag : {"CDV", "STU"}) Nation(tag).AILevel = PlayedBy::NormalAI;
    const TDiploObject& crisis = Challenge();
    Host();
    const TCrisisRoundSave first = crisis.ReadCrisisRound(1);
    for (int card : {first.InitiatorCard, first.TargetCard})
        EXPECT_EQ(DiplomacyDefs.Get(card)->Kind, DiploKind::MainCrisisCard);
}
