// What the host takes over from the players' orders, and what it refuses.
#include "combat/UBattleTypes.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UFiles.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/views/URegion.h"

namespace {

class Intake : public World {
protected:
    Intake() {
        AIActivated = false;
        SettleNations();
        for (const char* tag : {"CDV", "STU"}) Nation(tag).SetForcePool(Id("uniLineBrigade"), 20);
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

    static std::multiset<int> ElementUIDs(std::string_view tag) { return ::ElementUIDs(Nation(tag)); }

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
    // Many more of them left a distant coast.
    Brigade().DebugName = Concat("Marines|", TGroup::NoLeaderName, '|', Rgn("Pearlmouth"), "|3|");
    EXPECT_EQ(SailAndLand(fleet), "Marines");
}

TEST_F(Intake, TroopsThatTheirOrdersPutAshoreKeepTheNameFromTheScenario) {
    TGroup& fleet = Raise("CDV", Rgn("Crownharbour"), {"Transports"});
    Brigade().DebugName = Concat("Marines|", TGroup::NoLeaderName, '|', Rgn("Pearlmouth"), "|3|");
    ASSERT_TRUE(fleet.AddGroup(Brigade(), FreeEmpty::Yes));
    StoreAsTheGame();
    ASSERT_TRUE(Brigade().SplitLandFromNav());
    SaveAndTakeIn();
    Brigade().UpdateName(); // as when the game is opened again
    EXPECT_EQ(Brigade().GetName(), "Marines");
}

TEST_F(Intake, ALandedForceKeepsItsNameWithItsCommanderOrElseItsLargerPart) {
    TFaction& cdv = Nation("CDV");
    for (const char* first : {"General", "LineBrigade"}) {
        SCOPED_TRACE(first);
        TGroup& fleet = Raise("CDV", Rgn("Crownharbour"), {"Transports", "Transports", "Transports"});
        TGroup& marines = Raise("CDV", Rgn("Crownharbour"), {first, "LineBrigade", "LineBrigade"});
        marines.CustomName = "Marines";
        TUnit& vanguard = *marines.GetUnit(marines.Count() - 1);
        ASSERT_FALSE(vanguard.IsLeaderOnly());
        ASSERT_TRUE(fleet.AddGroup(marines, FreeEmpty::Yes));

        TGroup& ahead = *cdv.CreateGroupFrom(fleet.StartSubSpace, fleet.StartSubSpace, fleet);
        ahead.AddUnit(vanguard, UpdateLevel::Full);
        ahead.RecallForceName();
        EXPECT_EQ(ahead.CustomName, "");
        EXPECT_EQ(Need(fleet.SplitLandFromNav(), "troops").GetName(), "Marines");
    }
}

TEST_F(Intake, FleetsThatJoinKeepTheNameThatOneOfThemWasGiven) {
    const auto fleet = [](int uid) -> TGroup& { return Need(Nation("CDV").GetGroupByUID(uid), "fleet"); };
    const auto raise = [] {
        return Raise("CDV", Rgn("Crownharbour"), {"Transports", "Transports", "Transports", "Transports", "Transports"})
            .UID;
    };
    TGroup& named = Raise("CDV", Rgn("Crownharbour"), {"Transports"});
    named.Name = "Home Fleet";
    named.DebugName = Concat("Home Fleet|", TGroup::NoLeaderName, '|', named.StartSubSpace, "|1|");
    const int home = named.UID, joint = raise(), late = raise();
    StoreAsTheGame();
    for (const int other : {home, late}) {
        ASSERT_TRUE(fleet(joint).AddGroup(fleet(other), FreeEmpty::Yes));
        EXPECT_EQ(fleet(joint).GetName(), "Home Fleet");
    }
    SaveAndTakeIn();
    fleet(joint).UpdateName(); // as when the game is opened again
    EXPECT_EQ(fleet(joint).GetName(), "Home Fleet");
}

TEST_F(Intake, AFleetThatOthersHaveJoinedKeepsItsNameWhereItLandsTroops) {
    TGroup& fleet = Raise("CDV", Rgn("Crownharbour"), {"Transports", "Transports", "Transports"});
    const int fleetUID = fleet.UID;
    fleet.Name = "Home Fleet";
    fleet.DebugName = Concat("Home Fleet|", TGroup::NoLeaderName, '|', Rgn("Pearlmouth"), "|1|");
    StoreAsTheGame();
    SailAndLand(fleetUID);
    EXPECT_EQ(Nation("CDV").GetGroupByUID(fleetUID)->GetName(), "Home Fleet");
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

TEST_F(Intake, ALeaderUnderAnotherIsPromotedAsHisReportSays) {
    TGroup& army = Raise("CDV", Rgn("Millbend"), {"Harrowgate", "Foxleigh", "LineBrigade"});
    const int uid = army.GetUnit(army.GetCommanderUnit() == army.GetUnit(0) ? 1 : 0)->UID;
    const auto junior = [&]() -> TUnit& { return *Nation("CDV").GetUnitByUID(uid); };
    junior().GetLeader()->SeniorityMod = -junior().GetLeader()->GetModel().Seniority;
    StoreAsTheGame();
    const int rank = junior().GetLeaderRank();
    junior().PromotionRequest = 1;
    junior().GetParentGroup()->SyncPromotionOrder();
    SaveAndTakeIn();
    ASSERT_FALSE(junior().GetParentGroup()->CanUseSpecOrder(SpecialOrder::PromoteLeader));
    ASSERT_TRUE(GameSim->Host->CheckLeaderPromotion());
    EXPECT_EQ(junior().GetLeaderRank(), rank + 1);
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
    StoreAsTheGame();
    army().DissolveGHQStack();
    EXPECT_EQ(moraleLost(), 2) << "for the one who is dismissed";
    EXPECT_EQ(moraleLost(), 0);
}

TEST_F(Intake, TheCohesionThatSetsThePaceOfTheTurnIsNoted) {
    const int regimentUID = Army().FindElementOfFamily(Family::LineInfantry)->UID;
    const auto regiment = [&] { return Nation("CDV").GetSubUnitByUID(regimentUID); };
    regiment()->SetCohesion(7);
    StoreAsTheGame();
    ASSERT_TRUE(GameSim->OnSaveGame());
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

TEST_F(Intake, WhomTheOrdersForgetStaysAlsoBesideRecruits) {
    const int groups = Nation("CDV").Groups.Count();
    for (const int recruits : {0, 1}) {
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)));
        TFaction& nation = Nation("CDV");
        for (TGroup* group : nation.Groups.Snapshot()) nation.KillGroup(*group, KillWhen::Always);
        if (recruits > 0)
            nation.CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
        SaveAndTakeIn();
        EXPECT_EQ(Nation("CDV").Groups.Count(), groups + recruits);
    }
}

TEST_F(Intake, WhoeverFollowsRecruitsOfThisTurnKeepsThemInSight) {
    const TGroup& recruits =
        *Nation("CDV").CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
    Army().InterceptFactionUID = recruits.FactionUID;
    Army().InterceptUnitUID = recruits.GetUnit(0)->UID;
    SaveAndTakeIn();
    const TUnit* followed = Nation("CDV").GetUnitByUID(Army().InterceptUnitUID);
    EXPECT_TRUE(followed && followed->IsNewRecruit());
}

TEST_F(Intake, RecruitsThatTheHostHasInHisGameGoWhenTheOrdersCallThemOff) {
    const auto elements = ElementUIDs("CDV");
    const int recruits =
        Nation("CDV").CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes)->UID;
    StoreAsTheGame();
    Nation("CDV").KillGroup(*Nation("CDV").GetGroupByUID(recruits), KillWhen::Always);
    SaveAndTakeIn();
    EXPECT_EQ(ElementUIDs("CDV"), elements);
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

TEST_F(Intake, ATownIsNeitherTornDownNorRenamed) {
    const auto town = [] { return Nation("CDV").Regions->At(Rgn("Millbend")).Structures.GetMainStructure(); };
    const std::string name = town()->Name;
    town()->Name = "Here lives Anna, the loser";
    town()->SetToBeRazed(true);
    SaveAndTakeIn();
    EXPECT_EQ(town()->Name, name);
    EXPECT_FALSE(town()->IsToBeRazed());
}

// Any other order would stand for ever, and keep the works from being given up.
TEST_F(Intake, WorksAreRebuiltOnlyInAWayThatTheyHave) {
    const int works = Build("CDV", Rgn("Crownharbour"), "Steelworks").DefUID;
    StoreAsTheGame();
    for (const auto& [order, taken] : {std::pair{UpgradePath::First, UpgradePath::First},
                                       {UpgradePath::Second, UpgradePath::None},
                                       {3, UpgradePath::None},
                                       {-1, UpgradePath::None}}) {
        const auto standing = [&] { return Nation("CDV").Regions->At(Rgn("Crownharbour")).FindStructureOfDef(works); };
        Need(standing(), "works").UpgradeOrder = order;
        SaveAndTakeIn();
        EXPECT_EQ(Need(standing(), "works").UpgradeOrder, taken) << order;
    }
}

TEST_F(Intake, OrdersThatDoNotFitCountAsMissing) {
    const auto elements = ElementUIDs("CDV");
    Nation("CDV").KillGroup(Army(), KillWhen::Always);
    ASSERT_TRUE(GameSim->OnSaveGame() && THost::WriteOrders(Nation("STU")));
    const std::string own = *ReadFileBytes(OrdersPath());
    const std::string foreign = *ReadFileBytes(THost::GetOrdersPath(Nation("STU")));
    Brigade().CustomName = std::string(1000, 'x');
    ASSERT_TRUE(THost::WriteOrders(Nation("CDV")));
    const std::string endless = *ReadFileBytes(OrdersPath());
    Brigade().CustomName.clear();
    ++GameSim->CurrentTurn;
    ASSERT_TRUE(THost::WriteOrders(Nation("CDV")));

    const struct {
        const char* Case;
        std::string Bytes;
        int Errors;
    } cases[] = {{"another turn", *ReadFileBytes(OrdersPath()), 0},
                 {"another nation", foreign, 1},
                 {"cut off", own.substr(0, own.size() / 2), 1},
                 {"empty", "", 1},
                 {"a name without end", endless, 1},
                 {"a broken archive", std::string("PK\3\4") + std::string(200, '\xFF'), 1}};
    AllowLog("");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        const int before = CountLogged("can't be used");
        ASSERT_TRUE(WriteFileBytes(OrdersPath(), c.Bytes));
        TakeIn();
        EXPECT_EQ(ElementUIDs("CDV"), elements);
        EXPECT_EQ(CountLogged("can't be used") - before, c.Errors);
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

TEST_F(Intake, AChoiceIsMadeOnceAndOnlyOfWhatIsOffered) {
    TActorPoolRec ball;
    ball.MaxUse = 1;
    ball.MaxChoices = 2;
    ball.SubType = "Ball";
    const int page = Actor::FirstGenericOption;
    Nation("CDV").SetActorPool(page, ball);
    Nation("CDV").SetActorPool(Actor::AreaLoyalty, {.MaxUse = 1});
    StoreAsTheGame();

    const std::string infantry = Concat(int{Family::LineInfantry});
    const std::pair<int, TComplexActor> orders[] = {
        {page, {.SubType = "Ball", .Count = 2}},
        {page, {.SubType = "Ball", .SubKey = "again", .Count = 1}},
        {page, {.SubType = "Parade", .Count = 1}},
        {page + 1, {.SubType = "Ball", .Count = 1}},
        {Actor::AreaLoyalty, {.SubType = "7", .Count = 2}},
        {Actor::AreaLoyalty, {.SubType = "7", .SubKey = "again", .Count = 2}},
        {Actor::AreaLoyalty, {.SubType = "07", .Count = 2}},
        {Actor::AreaLoyalty, {.SubType = "7000", .Count = 2}},
        {Actor::AreaLoyalty, {.SubType = "8", .Count = 3}},
        {Actor::AreaInvestment, {.SubType = "7", .Count = 3}},
        {Actor::Replacements, {.SubType = "CMN", .SubKey = infantry, .Count = 9}},
        {Actor::Replacements, {.SubType = "CMN", .SubKey = "0" + infantry, .Count = 9}},
        {Actor::Replacements, {.SubType = "CMN", .SubKey = "199", .Count = 9}},
        {Actor::Replacements, {.SubType = "CM", .SubKey = infantry, .Count = 9}},
        {Actor::Replacements, {.SubType = "STU", .SubKey = infantry, .Count = 9}},
        {Actor::RailPurchase, {.Count = 1}},
        {Actor::LastUID, {.Count = 1}}};
    for (const auto& [uid, order] : orders)
        Nation("CDV").Economy.BuiltActors.Add(uid, TFaction::ComplexActorText(order));
    SaveAndTakeIn();
    const TFaction& player = Nation("CDV");
    EXPECT_EQ(player.GetComplexActor(page, "Ball").Count, 2);
    EXPECT_EQ(player.GetComplexActor(Actor::AreaLoyalty, "7").Count, 2);
    EXPECT_EQ(player.GetComplexActor(Actor::Replacements, "CMN", infantry).Count, 9);
    EXPECT_EQ(player.Economy.BuiltActors.Count(), 3);
}

TEST_F(Intake, ADecisionBeginsWhenTheGameSaysSoAndOnlyWithinItsLimit) {
    const int running = Rgn("Millbend"), fresh = Rgn("Grainheart"), decision = 1;
    GameSim->CurrentTurn = 9;
    Nation("CDV").ChangeDecisionLimit(decision, 2);
    Nation("CDV").AddTakenDecision(running, decision, 8);
    StoreAsTheGame();

    Nation("CDV").RemoveTakenDecision(running, decision);
    for (int region : {running, fresh, Rgn("Lockspan")}) Nation("CDV").AddTakenDecision(region, decision, 2);
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").GetTakenDecisionTurn(running, decision), 8);
    EXPECT_EQ(Nation("CDV").GetTakenDecisionTurn(fresh, decision), 9);
    EXPECT_EQ(Nation("CDV").GetTakenDecisions().size(), 2u);
}

TEST_F(Intake, NobodyPassesForTheComputerWithItsLowerPrices) {
    constexpr int levelLine = 6;
    ASSERT_TRUE(GameSim->OnSaveGame());
    Lines orders = ReadLines(OrdersPath()).value();
    orders[levelLine] = Concat(int(PlayedBy::VeryHardAI));
    ASSERT_TRUE(WriteLines(OrdersPath(), orders));
    TakeIn();
    EXPECT_EQ(Nation("CDV").AILevel, PlayedBy::Human);
}

TEST_F(Intake, OfAnElementOnlyItsPlaceIsAskedOfTheFile) {
    Army().SetPosture(Posture::Offensive);
    SaveAndTakeIn();
    const std::string honest = SavedGameText();
    const std::string own = *ReadFileBytes(OrdersPath());
    const auto given = SplitLines(own);
    Lines lines(given.begin(), given.end());
    int line = -1; // of an element's block
    for (std::string& text : lines) {
        const std::string_view trimmed = Trim(text);
        if (trimmed == "{SubUnit}") line = 0;
        if (trimmed == "{/SubUnit}") line = -1;
        if (line >= 0 && line++ > 1 && IsInteger(trimmed)) text = "7";
    }
    ASSERT_TRUE(WriteLines(OrdersPath(), lines));
    TakeIn();
    EXPECT_EQ(SavedGameText(), honest);
}

TEST_F(Intake, NoWorkEndsByTheDaysOfAnother) {
    using namespace SpecialOrder;
    Army().SpecOrders = {RebuildRail};
    Army().SpecOrderDays = 2;
    StoreAsTheGame();
    const std::pair<TIntList, int> cases[] = {{{RebuildRail, DestroyFort}, 2}, {{DestroyFort, RebuildRail}, 0}};
    for (const auto& [orders, days] : cases) {
        Army().SpecOrders = orders;
        Army().SpecOrderDays = 2;
        SaveAndTakeIn();
        EXPECT_EQ(Army().SpecOrderDays, days) << orders.ToStr();
    }
}

TEST_F(Intake, NoTroopsComeFromNothing) {
    const auto elements = ElementUIDs("CDV");
    Raise("CDV", Rgn("Crownharbour"), {"GuardBrigade"});
    Brigade().GetUnit(0)->CreateSubUnits(Id("mdlLineInfantry"), 3);
    SaveAndTakeIn();
    EXPECT_EQ(ElementUIDs("CDV"), elements);
}

TEST_F(Intake, RecruitsComeOnlyFromTheForcePool) {
    const int brigade = Id("uniLineBrigade"), left = 2;
    Nation("CDV").SetForcePool(brigade, Nation("CDV").GetUnitDefCounts(brigade) + left);
    StoreAsTheGame();
    const int allowed = Nation("CDV").GetForcePoolAvailable(brigade) - Nation("CDV").GetUnitDefCounts(brigade);
    const int groups = Nation("CDV").Groups.Count();
    for (int order = 0; order < left + 2; ++order)
        Nation("CDV").CreateGroupWithUnit(Rgn("Crownharbour"), brigade, MarkUnit::Yes, FreshUnit::Yes);
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").Groups.Count(), groups + std::max(0, allowed));
}

TEST_F(Intake, NobodyIsRedeployedAgainstTheRules) {
    rulStratRedeploy = RedeployMode::None;
    const int region = Brigade().StartSubSpace, size = Brigade().GetSubUnitCount();
    for (const bool inPart : {false, true}) {
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)));
        TUnit& unit = *Brigade().GetUnit(0);
        if (inPart) {
            ASSERT_TRUE(Army().GetUnit(0)->AddSubUnit(*unit.GetSubUnit(0)));
        } else {
            unit.RedeployRegion = region;
            Nation("CDV").RedeployUnitInstantly(unit, Rgn("Millbend"), 0);
        }
        const int armySize = Army().GetSubUnitCount();
        SaveAndTakeIn();
        EXPECT_EQ(Brigade().StartSubSpace, region);
        EXPECT_EQ(Army().GetSubUnitCount(), armySize - inPart);
        EXPECT_EQ(Brigade().GetSubUnitCount(), size);
    }
}

TEST_F(Intake, TroopsAreRedeployedButNoShips) {
    rulStratRedeploy = RedeployMode::Simple;
    const int squadron = Raise("CDV", Rgn("Crownharbour"), {"Transports"}).GetUnit(0)->UID;
    StoreAsTheGame();
    for (const int uid : {squadron, BrigadeUID}) {
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)));
        TUnit& unit = *Nation("CDV").GetUnitByUID(uid);
        unit.RedeployRegion = unit.StartSubSpace;
        Nation("CDV").RedeployUnitInstantly(unit, Rgn("Millbend"), 0);
        SaveAndTakeIn();
        EXPECT_EQ(Nation("CDV").GetUnitByUID(uid)->StartSubSpace == Rgn("Millbend"), uid == BrigadeUID);
    }
}

TEST_F(Intake, WhoIsHeldInPlaceStaysSoUnderAnotherNumber) {
    Brigade().GetUnit(0)->Fixed = FixedForGood;
    StoreAsTheGame();
    const int regiment = Brigade().GetUnit(0)->GetSubUnit(0)->UID;
    Brigade().GetUnit(0)->UID = MakeGameUID();
    SaveAndTakeIn();
    const TUnit* brigade = Nation("CDV").GetSubUnitByUID(regiment)->GetUnit();
    EXPECT_NE(brigade->UID, BrigadeUID);
    EXPECT_EQ(brigade->Fixed, FixedForGood);
}

TEST_F(Intake, TroopsBecomeNoPartOfASquadron) {
    TUnit& squadron = *Raise("CDV", Rgn("Crownharbour"), {"Transports"}).GetUnit(0);
    const int uid = squadron.UID, ships = squadron.Count();
    StoreAsTheGame();
    ASSERT_TRUE(Nation("CDV").GetUnitByUID(uid)->AddSubUnit(*Brigade().GetUnit(0)->GetSubUnit(0)));
    const auto elements = ElementUIDs("CDV");
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").GetUnitByUID(uid)->Count(), ships);
    EXPECT_EQ(ElementUIDs("CDV"), elements);
}

TEST_F(Intake, EverybodyFindsAForceWhereItStands) {
    const TRegionDef& region = *RegionDefs.Get(Army().StartSubSpace);
    const TPoint place{region.XC, region.PolyMinY - 140}; // of a counter that was dropped on the northern border
    Army().StartX = place.X;
    Army().StartY = place.Y;
    SaveAndTakeIn();
    EXPECT_EQ(Army().StartY, place.Y);
    Army().StartX = Army().StartY = -99'999;
    SaveAndTakeIn();
    EXPECT_LT(std::hypot(Army().StartX - place.X, Army().StartY - place.Y), 1000);
}

TEST_F(Intake, ADivisionRemembersOnlyWhatItHasTakenIn) {
    const int uid = Raise("CDV", Rgn("Grainheart"), {"DivisionStaff", "Militia"}).UID;
    StoreAsTheGame();
    const auto division = [&]() -> TUnit& { return *Nation("CDV").GetGroupByUID(uid)->GetUnit(0); };
    TGroup& force = *Nation("CDV").GetGroupByUID(uid);
    TUnit &staff = *force.FindElementOfFamily(Family::HQDiv)->GetUnit(),
          &militia = *force.GetUnit(&staff == force.GetUnit(0) ? 1 : 0);
    ASSERT_TRUE(staff.CombineWith(militia));
    const int before = division().GetCombinedCount();
    ASSERT_EQ(before, 1);
    std::vector<TCombinedEntry> entries = division().GetCombinedEntries();
    entries[0].DefUID = Id("uniGuardBrigade");
    division().SetCombinedEntries(entries);
    SaveAndTakeIn();
    EXPECT_EQ(division().GetCombinedCount(), 0);
}

TEST_F(Intake, ADivisionThatIsPartedOnTheMarchLosesNoDay) {
    const int uid = Raise("CDV", Rgn("Grainheart"), {"DivisionStaff", "Militia"}).UID;
    const auto force = [&]() -> TGroup& { return *Nation("CDV").GetGroupByUID(uid); };
    TUnit& staff = *force().FindElementOfFamily(Family::HQDiv)->GetUnit();
    ASSERT_TRUE(staff.CombineWith(*force().GetUnit(&staff == force().GetUnit(0) ? 1 : 0)));
    ASSERT_EQ(force().Count(), 1);
    force().GetUnit(0)->SetMarch({.NextSubSpace = Rgn("Ironcrest"), .DaysSpent = 4});
    StoreAsTheGame();
    ASSERT_TRUE(force().GetUnit(0)->SplitCombined());
    ASSERT_EQ(force().Count(), 2);
    SaveAndTakeIn();
    ASSERT_EQ(force().Count(), 2);
    for (const TUnit* unit : force().Units) EXPECT_EQ(unit->DaysSpent, 4) << unit->Name;
}

TEST_F(Intake, NobodyGetsMoreCommandsThanHeMay) {
    TFaction& nation = Nation("CDV");
    nation.Slots[Slot::CombiUnitsMax] = "0|0|1";
    nation.Slots[Slot::FormedCommandsMax] = "0|1";
    UnitDefs.Edit(Id("uniMarshal")).NationTag = "CDV"; // common generals are not counted
    std::vector<int> generals;
    for (int count = 0; count < 3; ++count)
        generals.push_back(Raise("CDV", Rgn("Grainheart"), {"Marshal", "LineBrigade"}).GetCommanderUnit()->UID);
    nation.CalcFreeHQNames();
    StoreAsTheGame();

    const std::vector<TGHQInfo>& armies = Nation("CDV").GetDef().GHQs;
    ASSERT_GE(armies.size(), generals.size());
    for (int index = 0; index < CountOf(generals); ++index) {
        TUnit& general = *Nation("CDV").GetUnitByUID(generals[index]);
        general.CombiKind = DivisionCombiKind;
        for (TUnit* unit : general.GetParentGroup()->Units.Snapshot())
            if (unit != &general) ASSERT_TRUE(general.CombineWith(*unit, RecordEntries::Yes, SkipCombineTest::Yes));
        general.GHQText = armies[index].Name;
    }
    SaveAndTakeIn();
    int divisions = 0, headquarters = 0;
    for (const int uid : generals) {
        divisions += Nation("CDV").GetUnitByUID(uid)->CombiKind != 0;
        headquarters += Nation("CDV").GetUnitByUID(uid)->IsGHQUnit();
    }
    EXPECT_EQ(divisions, 1);
    EXPECT_EQ(headquarters, 1);
}

TEST_F(Intake, ADivisionThatChangesItsKindMakesNoRoomForAnother) {
    Nation("CDV").Slots[Slot::CombiUnitsMax] = "0|0|1";
    UnitDefs.Edit(Id("uniMarshal")).NationTag = "CDV";
    const auto raise = [] {
        return Raise("CDV", Rgn("Grainheart"), {"Marshal", "LineBrigade"}).GetCommanderUnit()->UID;
    };
    const int old = raise(), young = raise();
    const auto form = [](int uid) {
        TUnit& general = *Nation("CDV").GetUnitByUID(uid);
        general.CombiKind = DivisionCombiKind;
        for (TUnit* unit : general.GetParentGroup()->Units.Snapshot())
            if (unit != &general) ASSERT_TRUE(general.CombineWith(*unit, RecordEntries::Yes, SkipCombineTest::Yes));
    };
    form(old);
    StoreAsTheGame();
    Nation("CDV").GetUnitByUID(old)->CombiKind = 1;
    form(young);
    SaveAndTakeIn();
    EXPECT_EQ(Nation("CDV").GetUnitByUID(old)->CombiKind, 0);
    EXPECT_EQ(Nation("CDV").GetUnitByUID(young)->CombiKind, DivisionCombiKind);
}

TEST_F(Intake, ABrigadeDoesNotSwallowOthers) {
    const auto elements = ElementUIDs("CDV");
    const int units = Army().Count();
    TUnit* brigade = nullptr;
    for (TUnit* unit : Army().Units.Snapshot()) {
        if (unit->UnitType != Id("uniLineBrigade")) continue;
        if (brigade)
            brigade->Combine(std::array{unit}, RecordEntries::No, SkipCombineTest::Yes);
        else
            brigade = unit;
    }
    SaveAndTakeIn();
    EXPECT_EQ(Army().Count(), units);
    EXPECT_EQ(ElementUIDs("CDV"), elements);
}

TEST_F(Intake, APursuerIsNotShakenOffByADivisionThatItsPreyForms) {
    const int prey = Raise("CDV", Rgn("Grainheart"), {"DivisionStaff", "Militia"}).UID;
    const auto force = [&]() -> TGroup& { return *Nation("CDV").GetGroupByUID(prey); };
    const auto pursuer = [] { return Nation("STU").GetGroup(0); };
    TUnit& staff = *force().FindElementOfFamily(Family::HQDiv)->GetUnit();
    const TUnit& militia = *force().GetUnit(&staff == force().GetUnit(0) ? 1 : 0);
    pursuer()->InterceptFactionUID = militia.FactionUID;
    pursuer()->InterceptUnitUID = militia.UID;
    StoreAsTheGame();
    const int noted = pursuer()->InterceptUnitUID;
    TUnit& division = *force().FindElementOfFamily(Family::HQDiv)->GetUnit();
    ASSERT_TRUE(division.CombineWith(*force().GetUnitByUID(noted)));
    SaveAndTakeIn();
    ASSERT_FALSE(force().GetUnitByUID(noted));
    EXPECT_TRUE(force().GetUnitByUID(pursuer()->InterceptUnitUID));
}

TEST_F(Intake, WhoIsNotPaidForDoesNotSlipIntoAnotherUnit) {
    Nation("CDV").SetMoney(-1000);
    Nation("CDV").CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
    StoreAsTheGame();
    const int size = Army().GetSubUnitCount();
    for (const TGroup* group : Nation("CDV").Groups)
        if (group->GetUnit(0)->IsNewRecruit())
            ASSERT_TRUE(Army().GetUnit(0)->AddSubUnit(*group->GetUnit(0)->GetSubUnit(0)));
    SaveAndTakeIn();
    EXPECT_EQ(Army().GetSubUnitCount(), size);
}
