// What the host takes over from the players' orders, and what it refuses.
#include "combat/UBattleTypes.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UFiles.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/views/URegion.h"

namespace {

class Intake : public World {
protected:
    Intake() {
        AIActivated = false;
        SettleNations();
        Nation("CDV").AddFacModGroup(Id("fmdTaxes"), Recalc::Yes);
        ArmyUID = Raise("CDV", Rgn("Millbend"), {"General", "LineBrigade", "LineBrigade", "FieldBattery"}).UID;
        BrigadeUID = Raise("CDV", Rgn("Crownharbour"), {"LineBrigade"}).GetUnit(0)->UID;
        Raise("STU", Rgn("Gatehorn"), {"LineBrigade"});
        StartGame("CDV");
    }

    TGroup& Army() const { return *Nation("CDV").GetGroupByUID(ArmyUID); }
    std::string OrdersPath() const { return THost::GetOrdersPath(Nation("CDV")); }

    /// Only the first four phases, on the game as it is stored.
    void TakeIn() {
        THost& host = *GameSim->Host;
        ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
        host.ReadOrdersFiles();
        ASSERT_TRUE(host.CheckStructures() && host.CheckRegions() && host.CheckGroups() && host.CheckUnits());
    }

    /// The world as it stands becomes the game on disk.
    void StoreAsTheGame() {
        GameSim->GameFileKind = GameFile::Host;
        StartGame();
    }

    void SaveAndTakeIn() {
        ASSERT_TRUE(GameSim->OnSaveGame());
        TakeIn();
    }

    static std::multiset<int> ElementUIDs(std::string_view tag) {
        std::multiset<int> uids;
        for (const TGroup* group : Nation(tag).Groups)
            for (const TSubUnit* element : group->Elements()) uids.insert(element->UID);
        return uids;
    }

    TGroup& Brigade() const { return *Nation("CDV").GetUnitByUID(BrigadeUID)->GetParentGroup(); }

    /// The name that the brigade has ashore.
    std::string SailAndLand(int fleetUID) {
        const auto fleet = [&]() -> TGroup& { return *Nation("CDV").GetGroupByUID(fleetUID); };
        EXPECT_TRUE(fleet().AddGroup(Brigade(), FreeEmpty::Yes));
        SaveAndTakeIn();
        return Need(fleet().SplitLandFromNav(), "troops").GetName();
    }

    int ArmyUID, BrigadeUID;
};

} // namespace

TEST_F(Intake, MarchesNamesNewGroupsAndTaxesAreTakenOver) {
    const auto elements = ElementUIDs("CDV");
    TUnit& detached = *Army().GetUnit(Army().Count() - 1);
    const int detachedUID = detached.UID;
    TGroup* detachment = Nation("CDV").CreateGroupFrom(Rgn("Millbend"), Rgn("Millbend"), Army());
    ASSERT_TRUE(detachment->BorrowUnit(detached, FreeEmpty::No));
    ASSERT_TRUE(SendTo(*detachment, Rgn("Grainheart")));
    const std::string ownName = Army().GetName();
    Army().CustomName = "Army {of} the River";
    Nation("CDV").Economy.TaxLevels.SetValue(static_cast<int>(Tax::Pop), 7);
    SaveAndTakeIn();

    EXPECT_EQ(ElementUIDs("CDV"), elements);
    EXPECT_EQ(Army().Count(), 3);
    EXPECT_EQ(Army().GetName(), "Army (of) the River");
    EXPECT_EQ(Army().Name, ownName) << "it comes back when the other is deleted";
    const TGroup* formed = Nation("CDV").GetUnitByUID(detachedUID)->GetParentGroup();
    EXPECT_NE(formed, &Army());
    EXPECT_EQ(formed->EndSubSpace, Rgn("Grainheart"));
    EXPECT_EQ(Nation("CDV").Economy.TaxLevels.GetValue(static_cast<int>(Tax::Pop)), 7);
}

TEST_F(Intake, AForceThatGoesAboardHasItsNameBackWhenItLands) {
    const int fleet = Raise("CDV", Rgn("Crownharbour"), {"Transports"}).UID;
    StoreAsTheGame();
    Brigade().CustomName = "Old Guard"; // as the player does
    EXPECT_EQ(SailAndLand(fleet), "Old Guard");
}

TEST_F(Intake, ANameFromTheScenarioOutlastsAVoyageToo) {
    const int fleet = Raise("CDV", Rgn("Crownharbour"), {"Transports"}).UID;
    StoreAsTheGame();
    Brigade().DebugName = Concat("Marines|", TGroup::NoLeaderName, '|', Rgn("Crownharbour"), "|1|");
    EXPECT_EQ(SailAndLand(fleet), "Marines");
}

TEST_F(Intake, ARetreatGoesOnInTheNextTurnUnlessItsOrdersChange) {
    DeclareWar("MRV", "CDV");
    Raise("MRV", Rgn("Millbend"), {"LineBrigade"}).Posture = Posture::Offensive;
    ASSERT_NE(Army().MakeRetreat(static_cast<int>(TCombatStance::Retreat)), NoUID);
    StoreAsTheGame();
    SaveAndTakeIn();
    EXPECT_EQ(Army().GetDisengageState(), DisengageState::Retreated);

    StoreAsTheGame();
    Army().Posture = Posture::Defensive;
    SaveAndTakeIn();
    EXPECT_EQ(Army().GetDisengageState(), DisengageState::NotChecked);
}

TEST_F(Intake, AnArmyCostsWhatItsOrdersPromise) {
    Nation("CDV").CalcFreeHQNames();
    Raise("CDV", Rgn("Grainheart"), {"Marshal"});
    TGroup& raised = Raise("CDV", Rgn("Millbend"), {"Marshal"});
    raised.GetUnit(0)->GetLeader()->SeniorityMod = 20;
    const int uid = raised.UID;
    StoreAsTheGame();
    const auto army = [&]() -> TGroup& { return *Nation("CDV").GetGroupByUID(uid); };
    const auto moraleLost = [&] {
        SaveAndTakeIn();
        const int before = Nation("CDV").GetMorale();
        EXPECT_TRUE(GameSim->Host->PayPoliticalCost());
        const int lost = before - Nation("CDV").GetMorale();
        StoreAsTheGame();
        return lost;
    };

    ASSERT_TRUE(army().CreateGHQStack());
    EXPECT_EQ(moraleLost(), 2) << "for the marshal who was passed over";
    EXPECT_EQ(moraleLost(), 0) << "only once";
    army().GetUnit(0)->GetLeader()->SeniorityMod = 0; // he has made himself a name
    army().DissolveGHQStack();
    EXPECT_EQ(moraleLost(), 2) << "for the one who is dismissed";
    EXPECT_EQ(moraleLost(), 0);
}

TEST_F(Intake, TheCohesionThatSetsThePaceOfTheTurnIsNoted) {
    const int regimentUID = Army().FindElementOfFamily(Family::LineInfantry)->UID;
    const auto regiment = [&] { return Nation("CDV").GetSubUnitByUID(regimentUID); };
    regiment()->SetCohesion(7);
    ASSERT_TRUE(GameSim->OnSaveGame()); // the elements come from the orders file
    ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
    Army().Battle.Routed = true;
    THost& host = *GameSim->Host;
    host.ReadOrdersFiles();
    ASSERT_TRUE(host.CheckStructures() && host.CheckRegions() && host.CheckGroups() && host.CheckUnits());

    EXPECT_EQ(regiment()->Turn.CohesionAtTurnStart, 7);
    EXPECT_FALSE(Army().Battle.Routed);
}

TEST_F(Intake, TwoPlayersRecruitsGetDifferentUIDs) {
    for (const auto& [tag, region] : {std::pair{"CDV", "Crownharbour"}, {"STU", "Greathaven"}}) {
        ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
        Raise(tag, Rgn(region), {"LineBrigade"}).GetUnit(0)->NewRecruit = 1;
        ASSERT_TRUE(THost::WriteOrders(Nation(tag)));
    }
    TakeIn();

    EXPECT_EQ(Nation("CDV").Groups.Count(), 3);
    EXPECT_EQ(Nation("STU").Groups.Count(), 2);
    auto all = ElementUIDs("CDV");
    all.merge(ElementUIDs("STU"));
    EXPECT_EQ(std::set(all.begin(), all.end()).size(), all.size());
}

TEST_F(Intake, WhatTheOrdersNoLongerHoldIsGone) {
    Nation("CDV").KillGroup(Army(), KillWhen::Always);
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").Groups.Count(), 1);
    EXPECT_EQ(Nation("STU").Groups.Count(), 1);
}

TEST_F(Intake, ANationMayDisbandItsWholeArmyAndRaiseAnother) {
    for (const int recruits : {0, 1}) {
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)));
        TFaction& nation = Nation("CDV");
        for (TGroup* group : nation.Groups.Snapshot()) nation.KillGroup(*group, KillWhen::Always);
        if (recruits > 0)
            nation.CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
        SaveAndTakeIn();
        EXPECT_EQ(Nation("CDV").Groups.Count(), recruits);
    }
}

TEST_F(Intake, AStructureIsBuiltOnlyWhenItCanBePaid) {
    const int mill = Id("stcFactory"), capital = Rgn("Crownharbour");
    for (const bool rich : {false, true}) {
        ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
        Nation("CDV").ChangeStructurePool(mill, 5);
        Nation("CDV").SetCapital(rich ? 1000 : 0);
        Nation("CDV").SetMoney(rich ? 1000 : 0);
        StoreAsTheGame();
        Build("CDV", capital, "Factory");
        SaveAndTakeIn();

        const TStructure* built = Nation("CDV").Regions->At(capital).FindStructureOfDef(mill);
        EXPECT_EQ(built != nullptr, rich);
        EXPECT_LT(Nation("CDV").GetCapital() + Nation("CDV").GetMoney(), rich ? 2000 : 1);
    }
}

TEST_F(Intake, OrdersThatDoNotFitCountAsMissing) {
    const auto elements = ElementUIDs("CDV");
    Nation("CDV").KillGroup(Army(), KillWhen::Always);
    ASSERT_TRUE(GameSim->OnSaveGame() && THost::WriteOrders(Nation("STU")));
    const std::string own = *ReadFileBytes(OrdersPath());
    const std::string foreign = *ReadFileBytes(THost::GetOrdersPath(Nation("STU")));
    ++GameSim->CurrentTurn;
    ASSERT_TRUE(GameSim->OnSaveGame());

    const struct {
        const char* Case;
        std::string Bytes;
        int Errors;
    } cases[] = {{"another turn", *ReadFileBytes(OrdersPath()), 0},
                 {"another nation", foreign, 1},
                 {"cut off", own.substr(0, own.size() / 2), 1},
                 {"empty", "", 1},
                 {"a broken archive", std::string("PK\3\4") + std::string(200, '\xFF'), 1}};
    AllowLog("");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        const int before = CountLogged("is ignored");
        ASSERT_TRUE(WriteFileBytes(OrdersPath(), c.Bytes));
        TakeIn();
        EXPECT_EQ(ElementUIDs("CDV"), elements);
        EXPECT_EQ(CountLogged("is ignored") - before, c.Errors);
    }
}

TEST_F(Intake, OrdersFullOfWrongNumbersHarmOnlyTheirSender) {
    const auto others = ElementUIDs("STU");
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string own = *ReadFileBytes(OrdersPath());
    const auto honest = SplitLines(own);
    const int strangers[] = {
        -2, -1, 0, 57, 58, 9999, Nation("STU").UID, Nation("STU").GetGroup(0)->UID, ArmyUID, 2147483647, -2147483647};
    AllowLog("");
    for (int round = 0; round < 40; ++round) {
        SCOPED_TRACE(round);
        RandSeed = round;
        Lines lines(honest.begin(), honest.end());
        for (std::string& line : std::span(lines).subspan(17))
            if (IsInteger(Trim(line)) && Random(25) == 0) line = std::to_string(strangers[Random(CountOf(strangers))]);
        ASSERT_TRUE(WriteLines(OrdersPath(), lines));
        TakeIn();
        ASSERT_EQ(ElementUIDs("STU"), others);
        SaveAndLoad();
    }
    EXPECT_EQ(CountLogged("Invalid string"), 0) << "the saved history has overflowed";
}

TEST_F(Intake, TaxesStayBetweenNothingAndTheirCeilings) {
    TFaction& player = Nation("CDV");
    const int ceiling = player.GetMaxPopTax();
    ASSERT_GT(ceiling, 0);
    player.Economy.TaxLevels = TDoubleList({{0, ceiling + 1}, {1, -5}, {77, 3}});
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").GetPopTax(), ceiling);
    EXPECT_EQ(Nation("CDV").GetCorpTax(), 0);
    EXPECT_FALSE(Nation("CDV").Economy.TaxLevels.HasKey(77));
}

TEST_F(Intake, AnOptionInForceCannotBeTakenAgainNorAnotherOfItsGroup) {
    const int inForce = Actor::FirstFinance, sibling = inForce + 1, free = Actor::FirstDraft;
    const auto order = [](int uid, int count, int active) {
        TComplexActor change;
        change.Count = count;
        change.Active = active;
        Nation("CDV").ChangeComplexActorBuilt(uid, change);
    };
    TActorPoolRec pool;
    pool.MaxUse = 1;
    for (int uid : {inForce, sibling, free}) Nation("CDV").SetActorPool(uid, pool);
    order(inForce, 1, 1);
    StoreAsTheGame();

    order(inForce, 0, -1);
    order(sibling, 1, 0);
    order(free, 9, 1);
    order(Actor::FirstMinorityPolicy, 1, 0); // not in the pool
    SaveAndTakeIn();

    const TFaction& player = Nation("CDV");
    EXPECT_EQ(player.GetComplexActor(inForce).Active, 1);
    EXPECT_EQ(player.GetComplexActor(free).Count, 1);
    EXPECT_EQ(player.GetComplexActor(free).Active, 0);
    EXPECT_EQ(player.Economy.BuiltActors.Count(), 2);
}

TEST_F(Intake, ADecisionBeginsWhenTheGameSaysSoAndOnlyWithinItsLimit) {
    const int running = Rgn("Millbend"), fresh = Rgn("Grainheart"), decision = 1;
    GameSim->CurrentTurn = 9;
    Nation("CDV").ChangeDecisionLimit(decision, 2);
    Nation("CDV").AddTakenDecision(running, decision, 8);
    StoreAsTheGame();

    Nation("CDV").RemoveTakenDecision(running, decision);
    for (int region : {running, Rgn("Lockspan"), fresh}) Nation("CDV").AddTakenDecision(region, decision, 2);
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").GetTakenDecisionTurn(running, decision), 8);
    EXPECT_EQ(Nation("CDV").GetTakenDecisionTurn(fresh, decision), 9);
    EXPECT_EQ(Nation("CDV").GetTakenDecisions().size(), 2u);
}

TEST_F(Intake, NoElementGetsMoreHitsThanItCanHave) {
    TSubUnit& element = *Nation("CDV").GetGroup(1)->GetUnit(0)->GetSubUnit(0);
    const int uid = element.UID, maximum = element.MaxHits();
    element.Hits = 5000;
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").GetSubUnitByUID(uid)->Hits, maximum);
}
