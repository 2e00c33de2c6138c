// Every special order, by its button: what the player sees and hears, and what the hosted turn makes of it.
#include "commands/UAfterOrder.h"
#include "commands/USelection.h"
#include "commands/clicks/UMapClicks.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/states/KeyRules.h"
#include "factions/messages/UGameEvent.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "foundation/lists/UListQueries.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

using namespace SpecialOrder;

namespace {

class Orders : public Commander {
public:
    using Commander::Commander;

    bool HasBadge(const TGroup& group, std::string_view picture) const {
        return std::ranges::any_of(GetThings(), [&](const auto& thing) {
            return thing->UID == group.UID && std::ranges::count(thing->Slaves, picture, &TSlaveThing::Picture) > 0;
        });
    }
};

struct TOrderCase {
    int Order;
    const char *Force, *Badge, *Sound;
};

constexpr TOrderCase LastingOrders[] = {
    {EnterStructure, "Southern Column", "GrpInd_EnterCS.png", "$sndTick"},
    {BuildFort, "Second Army", "GrpInd_Build.png", "$sndConstruc"},
    {BuildDepot, "Southern Column", "GrpInd_Build.png", "$sndConstruc"},
    {Sortie, "Coast Watch", "GrpInd_SortieCS.png", "$sndTick"},
    {ForcedMarch, "Royal Army", "GrpInd_ForceMove.png", "$sndMoveForceMarch"},
    {Ambush, "Crest Rangers", "GrpInd_Ambush.png", "$sndAmbushOrder"},
    {DestroyFort, "Border Guard", "GrpInd_Destroy.png", "$sndDestroy"},
    {DestroyDepot, "First Army", "GrpInd_Destroy.png", "$sndDestroy"},
    {Bombard, "Home Fleet", "GrpInd_NavalBomb.png", "$sndTick"},
    {SynchMove, "First Army", "GrpInd_SynchMove.png", "$sndTick"},
    {RailMove, "Royal Engineers", "GrpInd_RailMove.png", "$sndRailFew"},
    {RiverTransport, "Coast Watch", "GrpInd_RiverMove.png", "$sndSteamRiver"},
    {DestroyRail, "Royal Army", "GrpInd_Destroy.png", "$sndDestroyRailOrder"},
    {PromoteLeader, "Southern Column", nullptr, "$sndPromoteOrder"},
    {EvadeCombat, "First Army", "GrpInd_Evade.png", "$sndTick"},
    {EvadeCombat, "Home Fleet", "GrpInd_EvadeNav.png", "$sndTick"},
    {NavalIntercept, "Home Fleet", "GrpInd_NavIntercept.png", "$sndSeaIntercept"},
    {Destruct, "Southern Column", "GrpInd_Destruct.png", "$sndTick"},
};

/// They are done at once, and leave no order behind.
struct TCommandCase {
    int Order;
    const char* Force;
    int Unit; ///< the one that is selected, with the next
    const char* Sound;
    bool (*IsDone)(const TGroup& group);
};

bool HasCommand(const TGroup& group) {
    return group.GetUnit(0)->HasCombiKind();
}

constexpr TCommandCase Commands[] = {
    {DetachFromGHQ, "First Army", 0, "$sndDismissHQ", [](const TGroup& group) { return !group.GetGHQGroup(); }},
    {AttachToGHQ, "First Army", 0, "$sndNewGHQorHQOrder", [](const TGroup& group) { return !!group.GetGHQGroup(); }},
    {DismissGHQ, "Royal Army", 0, "$sndDismissHQ", [](const TGroup& group) { return !group.IsGHQStack(); }},
    {CreateGHQ, "Royal Army", 0, "$sndNewGHQorHQOrder", [](const TGroup& group) { return group.IsGHQStack(); }},
    {Recruit, "Southern Column", 0, "$sndAttention", HasCommand},
    {CombineUnits, "Southern Column", 0, "$sndAttention",
     [](const TGroup& group) { return group.GetUnit(0)->GetCombinedCount() == 1; }},
    {SplitUnit, "First Army", 1, "$sndAttention",
     [](const TGroup& group) { return group.GetUnit(1)->GetCombinedCount() == 0; }},
};

} // namespace

TEST(SpecialOrders, AreShownHeardAndTakenBack) {
    Orders p({1920, 1080});
    p.Start();
    const int fortress = Rgn("Crownharbour");
    GameSim->PlayerFaction->Regions->At(fortress).MoveGroupInto(Commander::Force("Border Guard"));
    for (const TOrderCase& c : LastingOrders) {
        SCOPED_TRACE(Concat(c.Order, " for ", c.Force));
        try {
            TGroup& group = p.Select(c.Force);
            p.TakeSounds();
            p.GiveOrder(c.Order);
            p.Wait(2);
            EXPECT_TRUE(IsSpecOrderGiven(group, c.Order));
            EXPECT_THAT(p.TakeSounds(), testing::Contains(c.Sound));
            if (c.Badge) EXPECT_TRUE(p.HasBadge(group, c.Badge));
            p.GiveOrder(c.Order);
            p.Wait(2);
            EXPECT_FALSE(IsSpecOrderGiven(group, c.Order));
            if (c.Badge) EXPECT_FALSE(p.HasBadge(group, c.Badge));
        } catch (const std::exception& fault) {
            ADD_FAILURE() << fault.what();
        }
    }

    for (const TCommandCase& c : Commands) {
        SCOPED_TRACE(Concat(c.Order, " for ", c.Force));
        try {
            const TGroup& group = p.Select(c.Force);
            p.Click(Concat("GUIStackPanel.btnUnit", c.Unit));
            if (c.Order == CombineUnits) {
                p.Hold("Ctrl");
                p.Click(Concat("GUIStackPanel.btnUnit", c.Unit + 1));
                p.Hold("");
            }
            p.TakeSounds();
            if (c.Order == DismissGHQ) p.ExpectBox("This costs", DialogButton::Yes);
            p.GiveOrder(c.Order);
            EXPECT_TRUE(p.HasSeenBoxes());
            EXPECT_THAT(p.TakeSounds(), testing::Contains(c.Sound));
            EXPECT_TRUE(c.IsDone(group));
            EXPECT_FALSE(group.HasSpecOrder(c.Order));
        } catch (const std::exception& fault) {
            ADD_FAILURE() << fault.what();
        }
    }

    const TGroup& column = p.Select("Southern Column");
    ToggleSpecOrder(Recruit);
    EXPECT_TRUE(HasCommand(column)) << "only a lone leader gives up his command, which has troops by now";

    const TGroup& army = p.Select("First Army");
    for (const int order : {DestroyDepot, BuildDepot, DestroyDepot}) p.GiveOrder(order);
    EXPECT_TRUE(army.HasSpecOrder(DestroyDepot));
    EXPECT_FALSE(army.HasSpecOrder(BuildDepot)) << "a depot is either enlarged or burnt";
}

TEST(SpecialOrders, ShowAtOnceInAllWindows) {
    Orders p({1920, 1080});
    p.Start();
    p.Select("Royal Army");
    const auto tell = [&] {
        p.Wait(2);
        Lines shown;
        for (const char* window : {"GUITopLeft", "GUIStackPanel", "GUIInspector", "GUIArmyOutliner"})
            std::ranges::copy(p.Texts(window), std::back_inserter(shown));
        return shown;
    };
    constexpr std::pair<const char*, void (*)()> orders[] = {
        {"posture", [] { SetPostureButton(PostureButton::Assault); }},
        {"engagement", [] { SetROEButton(Engagement::AllOut); }},
        {"works", [] { SetSpecOrder(BuildFort, true); }},
    };
    for (const auto& [name, give] : orders) {
        const Lines before = tell();
        give();
        const Lines after = tell();
        EXPECT_NE(after, before) << name;
        UpdateAfterOrder();
        EXPECT_EQ(tell(), after) << name << " has left something as it was";
    }
}

TEST(SpecialOrders, AForceThatIsToServeOnFightsAsBefore) {
    Orders p({1920, 1080});
    p.Start();
    const TGroup& column = p.Select("Southern Column");
    SetPostureButton(PostureButton::Offensive);
    SetROEButton(Engagement::AllOut);
    p.GiveOrder(Destruct);
    EXPECT_EQ(column.Posture, Posture::Passive);
    const TGroup& engineers = p.Select("Royal Engineers");
    p.GiveOrder(Destruct);
    p.GiveOrder(Destruct);
    EXPECT_EQ(engineers.Posture, Posture::Defensive);
    p.Select("Southern Column");
    p.GiveOrder(Destruct);
    EXPECT_EQ(column.Posture, Posture::Offensive);
    EXPECT_EQ(column.ROE, Engagement::AllOut);
}

TEST(SpecialOrders, AnOrderThatIsTakenBackLeavesNothingBehind) {
    Orders p({1920, 1080}, "rulActivationLevel = 0"); // every general listens
    p.Start();
    const auto tell = [](const TGroup& group) {
        return Concat("inside ", int{group.InStructure}, ", entrenched ", group.Entrenchment, ", days ",
                      group.SpecOrderDays, ", orders ", group.SpecOrders.Count(), ", legs ", group.Path.Count());
    };
    TGroup& watch = p.Select("Coast Watch");
    ASSERT_TRUE(watch.IsSheltered());
    const std::string inTown = tell(watch);
    p.Send("Coast Watch", "Mistmoor");
    const std::string onItsWay = tell(watch);
    ASSERT_TRUE(watch.IsMoving());
    p.GiveOrder(Destruct);
    EXPECT_TRUE(watch.IsSheltered()) << "it doesn't leave its town to be disbanded";
    p.GiveOrder(Destruct);
    EXPECT_EQ(tell(watch), onItsWay);
    p.Press("Delete");
    EXPECT_EQ(tell(watch), inTown);

    p.EndTurn();
    const TGroup& diggers = Need(
        FirstWhere(GameSim->PlayerFaction->Groups,
                   [](const TGroup* group) { return group->SpecOrderDays > 0 && group->CanUseSpecOrder(Destruct); }),
        "force that digs in");
    p.Select(diggers.GetName());
    const std::string digging = tell(diggers);
    p.GiveOrder(Destruct);
    EXPECT_EQ(diggers.SpecOrderDays, 0);
    p.GiveOrder(Destruct);
    EXPECT_EQ(tell(diggers), digging);

    TGroup& army = p.Select("First Army");
    army.SpecOrders = {DestroyDepot, RebuildRail};
    army.SpecOrderDays = 4;
    p.GiveOrder(DestroyDepot);
    EXPECT_EQ(army.SpecOrderDays, 0);
    p.GiveOrder(DestroyDepot);
    EXPECT_EQ(army.SpecOrderDays, 4);
    EXPECT_EQ(GetOrderUnderWay(army), DestroyDepot) << "or the host lets it begin anew";
}

TEST(SpecialOrders, ACommandThatIsFormedAndDissolvedLeavesTheForceItsPower) {
    Orders p({1920, 1080});
    p.Start();
    const TGroup& column = p.Select("Southern Column");
    const int power = column.GetStrength();
    p.GiveOrder(Recruit);
    EXPECT_LT(column.GetStrength(), power) << "its leader is busy";
    p.GiveOrder(Recruit);
    EXPECT_EQ(column.GetStrength(), power);

    GameSim->PlayerFaction->SetMoney(0);
    GameSim->PlayerFaction->UpdateBalance();
    EXPECT_FALSE(DecideOrder(column, Recruit).IsOffered()) << "nobody would pay for it";
    Screen.Selection.Units[0]->Activated = 0;
    EXPECT_THAT(TellOrder(DecideOrder(column, Recruit)), testing::HasSubstr("hesitates this month"));
}

TEST(SpecialOrders, NobodyResentsAPromotionWhoIsPromotedHimself) {
    Orders p;
    p.Start();
    const TGroup& column = p.Select("Southern Column");
    const TSubUnit& leader = *column.GetUnit(0)->GetLeader();
    TGroup& force = Commander::Force("First Army");
    TSubUnit& rival = *force.GetCommander();
    rival.Promotions = leader.GetLeaderRank() - rival.GetModel().LeaderRank;
    rival.SeniorityMod = 1 - rival.GetModel().Seniority;
    rival.PromoteFlag = 1;
    const auto isResented = [&] {
        return ContainsStr(TellOrder(DecideOrder(column, PromoteLeader)), rival.GetName() + " will resent it");
    };
    EXPECT_TRUE(isResented()) << TellOrder(DecideOrder(column, PromoteLeader));
    force.SetSpecOrder(PromoteLeader, true);
    rival.GetUnit()->PromotionRequest = 1;
    EXPECT_FALSE(isResented());
}

TEST(SpecialOrders, AForceThatLeavesItsArmyFightsAsMuchWorseAsItWasTold) {
    Orders p({1920, 1080});
    p.Start();
    const TGroup& corps = p.Select("Second Army");
    const std::string told = TellOrder(DecideOrder(corps, DetachFromGHQ));
    p.GiveOrder(DetachFromGHQ);
    EXPECT_GT(corps.GetStackCmdPenaltyDefault(), 0);
    EXPECT_THAT(told, testing::HasSubstr(Concat(" ", corps.GetStackCmdPenaltyDefault(), "% worse")));
}

TEST(SpecialOrders, AForceThatCanJoinNoArmyIsToldTheTrueCause) {
    Orders p({1920, 1080});
    p.Start();
    TGroup& force = p.Select("First Army");
    TGroup& army = *force.GetGHQGroup();
    const auto decide = [&] {
        force.ClearSpecOrderCache();
        return DecideOrder(force, AttachToGHQ);
    };
    p.GiveOrder(DetachFromGHQ);
    ASSERT_TRUE(decide().IsOffered());
    {
        TSubUnit& commander = *force.GetCommander();
        const ScopedValue demoted(commander.Promotions, HQLeaderRank - 1 - commander.GetModel().LeaderRank);
        EXPECT_THAT(TellOrder(decide()), testing::HasSubstr("two highest ranks"));
    }
    {
        const ScopedValue limits(GameSim->PlayerFaction->Slots[Slot::FormedCommandsMax], std::string("0|9"));
        EXPECT_THAT(TellOrder(decide()), testing::HasSubstr("We have as many corps"));
    }
    {
        const ScopedValue room(ldrFreeBonusChildHQ, -99);
        EXPECT_THAT(TellOrder(decide()), testing::HasSubstr(Concat(army.GetName(), " has as many corps")));
    }
    army.DissolveGHQStack();
    EXPECT_THAT(TellOrder(decide()), testing::HasSubstr("no army nearby"));
}

TEST(SpecialOrders, AForcedMarchShowsAtOnceWhatItSaves) {
    Orders p({1920, 1080});
    p.Start();
    const TGroup& group = p.Send("First Army", "Millbend");
    const auto days = [&] { return group.Move.PathCosts.back(); };
    const int usual = days();
    p.GiveOrder(ForcedMarch);
    EXPECT_LT(days(), usual);
    p.GiveOrder(ForcedMarch);
    EXPECT_EQ(days(), usual);

    p.Select("Royal Army");
    p.ExpectBox("This costs", DialogButton::Yes);
    p.GiveOrder(DismissGHQ);
    EXPECT_GT(days(), usual) << "it is led worse without a headquarters";
}

/// Works come before the march, and whoever marches in step waits for the slowest.
TEST(SpecialOrders, TheForecastOfAMarchIsKept) {
    Orders p({1920, 1080}, "AIActivated = 0\r\n");
    p.Start();
    std::vector<std::pair<std::string, int>> forecasts;
    const auto foretell = [&](const char* force, const char* region) {
        const TGroup& group = p.Send(force, region);
        forecasts.emplace_back(force, GetDaysOnWay(group, group.Path.Count() - 1));
    };
    const auto compare = [&] {
        p.EndTurn();
        for (const auto& [name, days] : std::exchange(forecasts, {})) {
            const std::string& force = name;
            const TGameEvent* arrival = FindNews([&](const TGameEvent& news) {
                return news.SubType == MessageType::GroupArrived && ContainsStr(news.Name1, force);
            });
            ASSERT_TRUE(arrival) << force;
            EXPECT_EQ(arrival->Day, days) << force;
        }
    };

    p.Select("Border Guard");
    p.GiveOrder(DestroyDepot);
    foretell("Border Guard", "Millbend");
    foretell("Royal Army", "Lockspan");
    p.Select("Southern Column"); // its slowest unit becomes the depot
    p.GiveOrder(BuildDepot);
    foretell("Southern Column", "Grainheart");
    p.Select("Second Army"); // nobody waits until the fort is finished
    for (const int order : {BuildFort, BuildDepot}) p.GiveOrder(order);
    const TGroup& second = Commander::Force("Second Army");
    const int hinted = ForecastMarch(second, {second.StartSubSpace, Rgn("Ironcrest")});
    foretell("Second Army", "Ironcrest");
    EXPECT_EQ(forecasts.back().second, hinted);
    compare();

    p.Select("Royal Army");
    p.GiveOrder(SynchMove);
    p.Send("Royal Army", "Millbend");
    p.Select("First Army");
    p.GiveOrder(BuildDepot);
    foretell("First Army", "Millbend");
    foretell("Royal Army", "Millbend");
    EXPECT_GT(forecasts[0].second, Commander::Force("First Army").Move.PathCosts.back());
    compare();
}

TEST(SpecialOrders, AHeadquartersInStepLeadsItsCorpsUntilThatIsTakenBack) {
    Orders p({1920, 1080});
    p.Start();
    TGroup& corps = Commander::Force("First Army");
    GameSim->PlayerFaction->Regions->At(Rgn("Grainheart")).MoveGroupInto(corps);
    const TGroup& army = p.Send("Royal Army", "Millbend");
    ASSERT_FALSE(corps.IsMoving());
    p.GiveOrder(SynchMove);
    EXPECT_EQ(corps.Path, army.Path);
    for (const PostureButton button : {PostureButton::Passive, PostureButton::Assault}) {
        SetPostureButton(button);
        EXPECT_EQ(GetPostureButton(corps), button);
        EXPECT_EQ(corps.GetROE(), army.GetROE());
    }
    p.GiveOrder(SynchMove);
    EXPECT_FALSE(corps.IsMoving() || corps.HasSpecOrder(SynchMove));
    EXPECT_TRUE(army.IsMoving());

    p.GiveOrder(SynchMove);
    ASSERT_TRUE(corps.IsMoving());
    EndMarchAt(0);
    EXPECT_FALSE(corps.IsMoving()) << "nobody leads it any more";
    p.Send("Royal Army", "Millbend");
    EXPECT_EQ(GetPostureButton(corps), PostureButton::Assault);
    p.Send("Royal Army", "Grainheart");
    EXPECT_FALSE(army.IsMoving() || corps.IsMoving());
    SetPostureButton(PostureButton::Defensive);
    EXPECT_EQ(GetPostureButton(corps), PostureButton::Defensive) << "it stands beside its headquarters";
    corps.GetCommanderUnit()->Activated = 0;
    SetPostureButton(PostureButton::Assault);
    EXPECT_EQ(GetPostureButton(corps), PostureButton::Defensive);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("these attack with Royal Army only where they have to"));
    corps.GetCommanderUnit()->Activated = 1;
    SetPostureButton(PostureButton::Assault);
    EXPECT_EQ(GetPostureButton(corps), PostureButton::Assault);

    p.Send("Royal Army", "Millbend");
    const int town = GameSim->Regions->GetItem(Rgn("Millbend")).Structures.FindCity()->UID;
    p.Drag(Player::Group("Royal Army"), Player::Target("the town", town));
    EXPECT_TRUE(corps.IsMoving() && corps.HasSpecOrder(EnterStructure)) << Screen.Status.Text;
    p.Send("Royal Army", "Millbend");
    EXPECT_FALSE(corps.HasSpecOrder(EnterStructure)) << "it camps with its headquarters";
    p.Send("First Army", "Lockspan");
    p.Select("Royal Army");
    SetPostureButton(PostureButton::Defensive);
    EXPECT_EQ(corps.EndSubSpace, Rgn("Lockspan")) << "it has been sent elsewhere since";
    EXPECT_THAT(Screen.Status.Text, Not(testing::HasSubstr("cannot follow"))) << "on purpose";
    EXPECT_EQ(GetPostureButton(corps), PostureButton::Assault);
}

TEST(SpecialOrders, ACopyToReckonWithMarchesLikeItsForce) {
    Orders p({1024, 768});
    p.Start();
    p.EndTurn();
    const auto daysOf = [](const TGroup& group, int region) {
        return group.GetMoveCost(group.StartSubSpace, region, WithCrossing::Yes);
    };
    for (const TFaction* nation : *GameSim->Factions)
        for (const TGroup* group : nation->Groups) {
            const std::unique_ptr<TGroup> copy = CopyAfterWorks(*group);
            for (const auto& link : RegionDefs.Get(group->StartSubSpace)->Links)
                EXPECT_EQ(daysOf(*copy, link.UID), daysOf(*group, link.UID))
                    << group->GetName() << " to " << RegionDefs.Get(link.UID)->Name;
        }
}

TEST(SpecialOrders, TheKeyForTheTownKeepsAForceThere) {
    Orders p({1920, 1080}, "rulActivationLevel = 0");
    p.Start();
    const TGroup& column = p.Send("Southern Column", "Straitguard");
    SetPostureButton(PostureButton::Offensive);
    HandleGroupKey({'H'}); // beside the new windows it opens a market
    EXPECT_TRUE(column.IsSheltered());
    EXPECT_FALSE(column.IsMoving()) << "it would leave as the month begins";
    EXPECT_EQ(column.Posture, Posture::Defensive);

    TGroup& army = p.Select("First Army");
    GameSim->PlayerFaction->Regions->At(Rgn("Fenhollow")).MoveGroupInto(army);
    HandleGroupKey({'H'});
    EXPECT_EQ(Screen.Status.Text, "There is no town in Fenhollow.");
}

TEST(SpecialOrders, RecruitsAreCalledOffInsteadOfDisbanded) {
    Orders p({1920, 1080});
    p.Start();
    for (const auto& [force, order] : {std::pair{"Southern Column", Destruct}, {"Coast Watch", Surrender}}) {
        const TGroup& recruits = p.Select(force);
        const int uid = recruits.UID;
        for (TUnit* unit : recruits.Units) unit->NewRecruit = 1;
        p.Wait(2);
        p.GiveOrder(order);
        p.Wait(2);
        EXPECT_FALSE(GameSim->PlayerFaction->GetGroupByUID(uid)) << force;
    }
}

TEST(SpecialOrders, AreCarriedOutInTheHostedTurn) {
    Orders p({1920, 1080});
    p.Start();
    const auto give = [&](const char* force, int order) {
        const int uid = p.Select(force).UID;
        p.GiveOrder(order);
        return uid;
    };
    const auto group = [](int uid) { return GameSim->PlayerFaction->GetGroupByUID(uid); };
    const auto built = [](const char* region) -> const TStructures& {
        return GameSim->PlayerFaction->Regions->At(Rgn(region)).Structures;
    };
    const auto record = [](const char* region) -> const TRegionCmn& { return GameSim->Regions->GetItem(Rgn(region)); };

    const int guard = give("Border Guard", EnterStructure);
    p.Send("Border Guard", "Millbend");
    give("Second Army", BuildFort);
    give("Southern Column", BuildDepot);
    give("Southern Column", PromoteLeader);
    give("First Army", DestroyDepot);
    const int army = give("Royal Army", DestroyRail);
    give("Crest Rangers", Ambush);
    const int watch = give("Coast Watch", RiverTransport);
    p.Send("Coast Watch", "Crownharbour");
    const int engineers = give("Royal Engineers", ForcedMarch);
    p.Send("Royal Engineers", "Saltspire");
    const int fleet = give("Home Fleet", EvadeCombat);
    give("Home Fleet", Bombard);
    give("Home Fleet", NavalIntercept);
    p.EndTurn();

    EXPECT_TRUE(group(guard)->IsSheltered());
    ASSERT_TRUE(built("Millbend").FindFort());
    TStructure& fort = *built("Millbend").FindFort();
    EXPECT_GT(fort.BuildDaysLeft, 0);
    ASSERT_TRUE(built("Sandstep").FindDepot());
    EXPECT_EQ(built("Sandstep").FindDepot()->BuildDaysLeft, 0);
    EXPECT_TRUE(FindNews(MessageType::LeaderPromoted));
    EXPECT_FALSE(built("Lockspan").FindDepot());
    EXPECT_TRUE(FindNews(MessageType::SpecAmbushSuccess) || FindNews(MessageType::SpecAmbushFail));
    EXPECT_TRUE(FindNews(MessageType::SpecForcedSuccess) || FindNews(MessageType::SpecForcedSuccessDmg) ||
                FindNews(MessageType::SpecForcedFail));
    EXPECT_EQ(group(watch)->StartSubSpace, Rgn("Crownharbour"));
    EXPECT_EQ(group(engineers)->StartSubSpace, Rgn("Saltspire"));
    for (const int order : {EvadeCombat, Bombard, NavalIntercept}) EXPECT_TRUE(group(fleet)->HasSpecOrder(order));

    // A mark on the town tells that the fort is not ready.
    const auto countSites = [&] {
        p.Wait(2);
        return std::ranges::count_if(p.GetThings(),
                                     [](const auto& thing) { return thing->Picture == "IndusConstr.png"; });
    };
    p.LookAt(Player::Region("Millbend"));
    const auto sites = countSites();
    p.Screenshot("fort-site");
    const int daysLeft = std::exchange(fort.BuildDaysLeft, 0);
    EXPECT_EQ(countSites(), sites - 1);
    fort.BuildDaysLeft = daysLeft;

    // Tearing up rails takes luck, and the people may have mended them by the end of the turn.
    for (int turn = 0; turn < 4 && !record("Grainheart").HasBrokenRailway(); ++turn) {
        give("Royal Army", DestroyRail);
        p.EndTurn();
    }
    ASSERT_TRUE(record("Grainheart").HasBrokenRailway());
    EXPECT_TRUE(FindNews("The railway in Grainheart has been torn up"));

    // It first finishes its trenches.
    TGroup& diggers = p.Select("First Army");
    p.GiveOrder(BuildDepot);
    ASSERT_GT(GetDaysOfDigging(diggers), 0);
    const std::string promise = TellOrder(DecideOrder(diggers, BuildDepot));

    for (const auto& [uid, order] : {std::pair{watch, DestroyFort}, {army, RebuildRail}, {guard, Destruct}}) {
        SetSelGroup(group(uid));
        p.Wait(2);
        p.GiveOrder(order);
    }
    p.EndTurn();
    const TGameEvent* depot = FindNews("Completed: Depot in Lockspan");
    ASSERT_TRUE(depot);
    EXPECT_THAT(promise, testing::StartsWith(Concat("The force is building a depot. Days: ", depot->Day, "\xA7")));
    EXPECT_FALSE(built("Crownharbour").FindFort());
    EXPECT_TRUE(record("Grainheart").HasRailway());
    EXPECT_FALSE(group(guard));
}

TEST(SpecialOrders, TrainsTakeTheirOwnWayUnlessThePlayerHasDrawnOne) {
    Orders p;
    p.Start();
    const TIntList byRail{Rgn("Grainheart"), Rgn("Millbend"), Rgn("Ferrygate")};
    TGroup& planes = p.Send("Royal Air Park", "Ferrygate");
    const TIntList onFoot = planes.Path;
    ASSERT_NE(onFoot, byRail);
    p.GiveOrder(RailMove);
    EXPECT_EQ(planes.Path, byRail);
    EXPECT_EQ(planes.GetPathCost(), 2);
    p.GiveOrder(RailMove);
    EXPECT_EQ(planes.Path, onFoot);

    planes.CancelMove();
    p.Send("Royal Air Park", "Millbend");
    p.Send("Royal Air Park", "Ironcrest");
    const TIntList drawn = planes.Path;
    ASSERT_EQ(drawn.Count(), 3);
    p.GiveOrder(RailMove);
    EXPECT_EQ(planes.Path, drawn);
}

TEST(SpecialOrders, ARefusedOrderAsksNothingAndLeavesTheForceAsItIs) {
    Orders p;
    p.Start();
    TGroup& army = p.Send("Royal Army", "Lockspan");
    const TIntList way = army.Path;
    ASSERT_GT(way.Count(), 1);
    GameSim->Regions->GetItem(Rgn("Lockspan")).BlockState = Block::ByEvent;
    SetSpecOrder(RailMove, true);
    EXPECT_FALSE(army.HasSpecOrder(RailMove)) << "it is too heavy";
    EXPECT_EQ(army.Path, way);
    EXPECT_EQ(army.EndSubSpace, Rgn("Lockspan"));

    army.SetUnitsFixed(1);
    army.ClearSpecOrderCache();
    SetSpecOrder(DismissGHQ, true);
    EXPECT_TRUE(army.IsGHQStack());
}

TEST(SpecialOrders, TakingADivisionApartTellsWhatItEnds) {
    Orders p({1920, 1080});
    p.Start();
    TGroup& army = p.Send("First Army", "Ferrygate");
    ASSERT_TRUE(army.IsMoving());
    const TUnit& division = *FirstWhere(army.Units, &TUnit::HasCombiKind);
    const int leader = division.GetLeader()->UID;
    p.Click(Concat("GUIStackPanel.btnUnit", army.Units.IndexOf(&division)));
    EXPECT_THAT(TellOrder(DecideOrder(army, SplitUnit)),
                testing::AllOf(testing::HasSubstr("ends its march"), testing::HasSubstr("loses his command")));
    p.GiveOrder(SplitUnit);
    EXPECT_FALSE(army.IsMoving());
    p.EndTurn();
    EXPECT_FALSE(GameSim->PlayerFaction->GetSubUnitByUID(leader)->GetUnit()->HasCombiKind());
}

TEST(SpecialOrders, WhoTakesTheTrainsOfSuppliesIsTold) {
    Orders p;
    p.Start();
    TFaction& player = *GameSim->PlayerFaction;
    TGroup& engineers = p.Select("Royal Engineers");
    const int weight = engineers.GetShippingWeight();
    for (const int trains : {2 * weight, 2 * weight - 1}) {
        player.Caches.RailCapacity = trains;
        const bool isTold = ContainsStr(TellOrder(DecideOrder(engineers, RailMove)), "too few trains");
        engineers.SetSpecOrder(RailMove, true);
        EXPECT_EQ(isTold, player.GetRailSupplyIterations() == 0) << trains;
        EXPECT_EQ(isTold, trains < 2 * weight) << trains;
        engineers.SetSpecOrder(RailMove, false);
    }
}
