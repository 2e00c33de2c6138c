// The windows of the nation, played in the real program, and what the host makes of the orders.
#include "commands/UScreen.h"
#include "commands/forces/UForceTexts.h"
#include "commands/nation/URegionOrders.h"
#include "commands/nation/UShortfall.h"
#include "commands/states/UGameStates.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "forces/elements/USubUnit.h"
#include "forces/units/UUnit.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekBars.h"
#include "host/UHost.h"
#include "rules/UFactionDef.h"
#include "rules/UMerchandise.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"
#include "windows/nation/UGUIResearchTreeWin.h"

namespace {

/// The button in the row whose label begins with the text.
std::string RowOf(const std::string& labels, std::string_view text, const std::string& buttons) {
    for (int row = 0;; ++row) {
        const auto* label = Widgets.Get<TZekLabel>(Concat(labels, row), Missing::Ignore);
        if (label ? label->GetCaption().starts_with(text) : row > 0) return Concat(buttons, row);
    }
}

class TDiplomat : public Commander {
public:
    /// `actions` of a script that runs in the first turn.
    explicit TDiplomat(std::string_view actions)
        : Commander({1366, 768}, {}, "Narrows", [&](TGameFiles& game) { game.AddEvent(actions); }) {
        Start();
        Press("Ctrl+F9");
        WaitUntil("the first day", [] { return GameSim->Host->Day > 0; }, 8000);
        Receive("ORM", "CreditAgreement");
        Receive("MRV", "AskPassage");
        Receive("MRV", "CommercialTreaty");
        WaitUntil("the next turn", [] { return GameSim->CurrentTurn > GameSim->StartTurn && !IsHosting(); }, 8000);
        Press("F7");
        WaitFor("GUIDiplomacy");
    }

    void Face(std::string_view nation) { Click(RowOf("GUIDiplomacy.lbListName", nation, "GUIDiplomacy.btnListImg")); }
    void ClickTreaty(std::string_view text) {
        constexpr int rows = 6;
        int row = 0;
        const auto find = [&] {
            for (row = 0; row < rows; ++row)
                if (TextOf(Concat("GUIDiplomacy.lbTreaty", row)).find(text) != std::string::npos) return true;
            return false;
        };
        RepeatUntil(text, find, [&] { Click("GUIDiplomacy.btnListDINext"); });
        Click(Concat("GUIDiplomacy.btnTreaty", row));
    }
    void Propose(std::string_view option) {
        Click("GUIDiplomacy.btTreatyAvailable");
        ClickTreaty(option);
    }

private:
    /// In the world of the host, which gives it to the player with the new turn.
    static void Receive(std::string_view from, std::string_view option) {
        const TFaction& player = Nation("CDV");
        player.Diplomacy.Incoming->AddFromStruc(TDiploObjectStruc::Starting(
            Nation(from), player, *DiplomacyDefs.Get(Id(Concat("dpl", option))), DiploState::AwaitingAnswer));
    }
};

TEST(Nation, TreatiesAreProposedAnsweredAndEnded) {
    TDiplomat p("AddDiploItem = STU|$dplDefensivePact\r\nSetFacRelationships = ORM|100");
    const TFaction& ours = *GameSim->PlayerFaction;
    p.Face("Ormivel");
    p.Propose("State Visit");
    EXPECT_THAT(p.Texts("GUIDiplomacy"), testing::Not(testing::Contains(testing::HasSubstr("Relations with them"))))
        << "which can't be any better";
    p.Screenshot("diplomacy-visit");
    p.Click("GUIDiplomacy.btValidateSend");
    p.Propose("Promise of Support");
    p.Click("GUIDiplomacy.btValidateSend");
    EXPECT_EQ(ours.Diplomacy.Outgoing->Count(), 2);
    EXPECT_THAT(TextOf("GUIDiplomacy.lbDiplomats"),
                testing::StartsWith(Concat("Diplomats: ", ours.GetDiplomats() - 2, " now")));

    // Both diplomats are on their way, and the host would give up a third errand.
    const int diplomats = ours.GetDiplomats();
    GameSim->PlayerFaction->SetDiplomats(2);
    GameSim->PlayerFaction->UpdateBalance();
    p.Propose("Defensive Pact");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbTerms"), testing::StartsWith("We have too few diplomats"));
    EXPECT_TRUE(Get<TZekGraphicButton>("GUIDiplomacy.btValidateSend").IsShownDisabled());
    p.Screenshot("diplomacy-too-dear");
    GameSim->PlayerFaction->SetDiplomats(diplomats);
    GameSim->PlayerFaction->UpdateBalance();

    p.Click("GUIDiplomacy.btTreatySent");
    p.ClickTreaty("Promise of Support");
    EXPECT_EQ(ours.Diplomacy.Outgoing->Count(), 1);

    p.Click("GUIDiplomacy.btTreatyToReply");
    // They offered no goodwill, so this answer makes their proposal fail.
    DiplomacyDefs.Edit(Id("dplCommercialTreaty")).HasMargin = true;
    p.ClickTreaty("Trade Treaty");
    p.Wait(2);
    Get<TZekTrackBar>("GUIDiplomacy.tbReplyMargin").SetPosition(20);
    p.Click("GUIDiplomacy.btReplyAcceptTreaty");
    p.ClickTreaty("Credit Agreement");
    p.Wait(2);
    p.Screenshot("diplomacy-answer");
    p.Click("GUIDiplomacy.btReplyAcceptTreaty");
    p.ClickTreaty("Request for Passage");
    p.Wait(2);
    EXPECT_THAT(TextOf("GUIDiplomacy.lbTerms"),
                testing::StartsWith("For two years their forces may march through our land."));
    p.Click("GUIDiplomacy.btReplyRejectTreaty");

    p.Click("GUIDiplomacy.btViewTreatyInEffect");
    EXPECT_THAT(Get<TZekGraphicButton>("GUIDiplomacy.btnTreaty0").Hint,
                testing::AllOf(testing::HasSubstr("Ending what we have agreed costs diplomats: 1."),
                               testing::HasSubstr("Relations with them: -15.")));
    p.ClickTreaty("Defensive Pact");
    p.Wait(2);
    p.Screenshot("diplomacy-cancel");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbTreaty1"), testing::StartsWith("End of the Alliance"))
        << "where it can be withdrawn";
    // The visit, the end of the pact, and the pact itself.
    EXPECT_THAT(TextOf("GUIDiplomacy.lbDiplomats"), testing::StartsWith(Concat("Diplomats: ", diplomats - 3, " now")));
    p.Press("Escape");
    p.EndTurn();

    const TFaction& now = *GameSim->PlayerFaction;
    EXPECT_TRUE(now.HasTreatyAttribWith(Nation("ORM"), "*Loan*"));
    EXPECT_FALSE(now.HasTreatyAttribWith(Nation("MRV"), "*Passage*"));
    EXPECT_FALSE(now.HasTreatyAttribWith(Nation("MRV"), "*Commerce*"));
    EXPECT_FALSE(now.HasTreatyAttribWith(Nation("STU"), "*Military*"));
    EXPECT_FALSE(now.HasTreatyAttribWith(Nation("ORM"), "*DipSupport*"));

    p.Press("F7");
    p.WaitFor("GUIDiplomacy");
    p.Click("GUIDiplomacy.btTreatySent");
    EXPECT_EQ(TextOf("GUIDiplomacy.lbTreaty0"), "State Visit to Ormivel. They have it already.");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbAdvice"), testing::StartsWith("Choose a nation")) << "nothing to withdraw";
    const auto foretell = [&p](int level) {
        Nation("MRV").AILevel = level;
        p.Face("Mervanth");
        p.Propose("Trade Treaty");
        return TextOf("GUIDiplomacy.lbNote");
    };
    EXPECT_THAT(foretell(PlayedBy::NormalAI), testing::HasSubstr("They will hardly accept."));
    EXPECT_THAT(foretell(PlayedBy::Human), testing::HasSubstr("Another player leads this nation"));
    // The hint has all that there is no room for.
    std::string& about = DiplomacyDefs.Edit(Id("dplCommercialTreaty")).Text;
    for (int times = 0; times < 20; ++times) about += " Merchants like to talk about it.";
    foretell(PlayedBy::NormalAI);
    EXPECT_THAT(Get<TZekLabel>("GUIDiplomacy.lbTerms").Hint,
                testing::AllOf(testing::StartsWith(about), testing::HasSubstr("Diplomats left after it")));
    p.Press("Escape");
    p.EndTurn();
    EXPECT_TRUE(GameSim->PlayerFaction->HasTreatyAttribWith(Nation("ORM"), "*State*"));
}

TEST(Nation, AProposalThatLeavesTooFewDiplomatsForAWarInTheMakingSaysSo) {
    TDiplomat p("SetFacRelationships = MRV|0");
    GameSim->DiploObjects->Clear(); // an incident of the first month would be a cause for war
    const auto propose = [&p](int diplomats) {
        GameSim->PlayerFaction->SetDiplomats(diplomats);
        GameSim->PlayerFaction->UpdateBalance();
        p.Propose("State Visit");
        return TextOf("GUIDiplomacy.lbAdvice");
    };
    p.Face("Ormivel");
    EXPECT_THAT(propose(1), testing::Not(testing::HasSubstr("Mervanth")));
    GameSim->PlayerFaction->SetDiplomats(9);
    GameSim->PlayerFaction->UpdateBalance();
    p.Face("Mervanth");
    p.Propose("Manufactured Incident");
    p.Click("GUIDiplomacy.btValidateSend");
    p.Face("Ormivel");
    EXPECT_THAT(propose(9), testing::Not(testing::HasSubstr("Mervanth")));
    EXPECT_THAT(propose(3), testing::HasSubstr("War on Mervanth needs 1."));
    p.Face("Mervanth");
    EXPECT_THAT(propose(4), testing::HasSubstr("War on Mervanth needs 2.")) << "one of them to call off the visit";
}

TEST(Nation, PeaceWithATribeTellsThatOurTroopsInItsCapitalEndIt) {
    TDiplomat p("SetFacRelationships = IXR|0");
    p.Face("Ixoruma");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbNation"),
                testing::StartsWith("We are at peace with them, but if our relations fall below 0, it is war. Our "
                                    "troops in Palmreach, their capital, cost 1 a month."));
    p.Propose("Declaration of War");
    p.Click("GUIDiplomacy.btValidateSend");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbNation"), testing::StartsWith("We are at peace until our "));
    GameSim->PlayerFaction->Diplomacy.Outgoing->Clear();
    Nation("CDV").Regions->At(Rgn("Palmreach")).SetColonialStatus(ColonyStatus::Protectorate);
    GameSim->Colonies->SetColonyStatus(NoUID, RivalDecay::No);
    p.Face("Ixoruma");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbNation"), testing::StartsWith("We are at peace with them.\xA7"));
}

TEST(Nation, LentTroopsAreRecalledByAnActOfTheirOwn) {
    TDiplomat p("AddDiploItem = STU|$dplDefensivePact\r\nAddDiploItem = STU|$dplOfferTroops");
    const auto getHint = [] { return Get<TZekGraphicButton>("GUIDiplomacy.btnTreaty1").Hint; };
    p.Click("GUIDiplomacy.btViewTreatyInEffect");
    EXPECT_THAT(getHint(), testing::EndsWith("\"Recall of Troops\" under \"Propose\" ends it."));
    p.Face("Sethuane");
    p.Propose("Offer of Ships");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbTerms"), testing::HasSubstr("these would go: Transport Fleet."));
    p.Screenshot("diplomacy-loan");
    p.Propose("Recall of Troops");
    p.Click("GUIDiplomacy.btValidateSend");
    p.Click("GUIDiplomacy.btViewTreatyInEffect");
    EXPECT_THAT(getHint(), testing::EndsWith("We have already asked to end it."));
}

TEST(Nation, ADeclarationOfWarSendsOurFleetsRoundTheEnemysCanal) {
    TDiplomat p("AddDiploItem = MRV|$dplGrievance\r\n"
                "SetFacRelationships = MRV|0\r\n"
                "SelectFaction = CDV\r\n"
                "SelectRegion = $rgnRedferry\r\n"
                "CreateStruc\r\n"
                "SetType = Trading Post\r\n"
                "Apply");
    p.Press("Escape");
    const auto merchants = []() -> const TGroup& { return Commander::Force("Eastern Merchants"); };
    p.Send("Eastern Merchants", "LowerGulf");
    const int byCanal = merchants().Move.PathCosts.back();
    ASSERT_THAT(merchants().Path, testing::Contains(Rgn("Cutwater")));

    p.Press("F7");
    p.WaitFor("GUIDiplomacy");
    p.Face("Mervanth");
    p.Propose("Declaration of War");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbNote"), testing::HasSubstr("our works in Redferry")) << "lost soon";
    EXPECT_THAT(TextOf("GUIDiplomacy.lbTerms"), testing::HasSubstr("a claim to Cutwater")) << "peace can leave us that";
    p.Click("GUIDiplomacy.btValidateSend");
    EXPECT_GT(merchants().Move.PathCosts.back(), byCanal);
    p.Click("GUIDiplomacy.btTreatyAvailable");
    EXPECT_EQ(TextOf("GUIDiplomacy.lbNoTreaty"), "There is nothing to propose.") << "not even a second war";
    p.Click("GUIDiplomacy.btTreatySent");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbNation"),
                testing::StartsWith("We are at peace until our \"Declaration of War\""));
    p.ClickTreaty("Declaration of War"); // which takes it back
    EXPECT_EQ(merchants().Move.PathCosts.back(), byCanal);

    p.Propose("Declaration of War");
    p.Click("GUIDiplomacy.btValidateSend");
    const int days = merchants().Move.PathCosts.back();
    p.Press("Escape");
    p.Wait(2);
    p.Screenshot("war-closes-canal");
    p.EndTurn();
    EXPECT_TRUE(GameSim->PlayerFaction->IsAtWarWith(Nation("MRV")));
    const TGameEvents& news = *GameSim->PlayerFaction->Events;
    const TGameEvent* arrival =
        FirstWhere(news, [](const TGameEvent* message) { return message->SubType == MessageType::GroupArrived; });
    ASSERT_TRUE(arrival);
    EXPECT_EQ(arrival->Day, days);
}

TEST(Nation, AProposalIsAnsweredFromItsSign) {
    Commander p({1366, 768});
    p.Start();
    const TFaction &ours = *GameSim->PlayerFaction, &theirs = Nation("ORM");
    TDiploObjectList& incoming = *ours.Diplomacy.Incoming;
    TDiploObject& request = incoming.AddFromStruc(
        TDiploObjectStruc::Starting(theirs, ours, *DiplomacyDefs.Get(Id("dplCreditAgreement")), DiploState::New));
    GameSim->DiploObjects->ProcessDiploRequest(request);

    GameStates.Show(stGUIMsgIcons, false);
    GameStates.Show(stGUIMsgIcons, true);
    p.Wait(2);
    p.Click("GUIMsgIcons.btnMsg3"); // after the two pages of the first day
    p.Wait(2);
    EXPECT_TRUE(TextOf("GUIDiplomacy.lbTreaty0").starts_with("Credit Agreement"));
    p.Click("GUIDiplomacy.btnTreaty0");
    p.Click("GUIDiplomacy.btReplyAcceptTreaty");
    EXPECT_EQ(request.State, DiploState::Yes);
}

TEST(Nation, APeaceIsDictatedWithinTheWarScore) {
    TDiplomat p("AddDiploItem = MRV|$dplWar|NULL|150");
    p.Face("Mervanth");
    p.Propose("Dictated Peace");
    for (int tab = 0; tab < 5; ++tab) {
        p.Click(Concat("GUIDiplomacy.btnPropTab", tab));
        p.Wait(2);
        p.Screenshot(Concat("diplomacy-peace", tab));
    }

    // A conquest without a claim can't be kept, and the page says so.
    TStructure& town = Need(GameSim->Regions->GetItem(Rgn("Thornshore")).Structures.FindCity(), "the town");
    TFaction* const holder = std::exchange(town.Faction, GameSim->PlayerFaction);
    p.Click("GUIDiplomacy.btnPropTab0");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbTerms"), testing::HasSubstr("none to Thornshore"));
    GameSim->PlayerFaction->SetObjective(Rgn("Thornshore"), 8);
    p.Click("GUIDiplomacy.btnPropTab0");
    EXPECT_EQ(TextOf("GUIDiplomacy.lbLandLost"), "Giving up land costs victory points: 8, morale: 8, engagement: 8");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbGoalsLost"), testing::HasSubstr("out of reach: Cutwater, Thornshore."));
    EXPECT_THAT(TextOf("GUIDiplomacy.lbWarscore"), testing::StartsWith("Asks nothing."));
    p.Screenshot("diplomacy-unclaimed");
    town.Faction = holder;
    GameSim->PlayerFaction->SetObjective(Rgn("Thornshore"), 0);

    // More than the war score pays for cannot be sent.
    p.Click("GUIDiplomacy.btnPropTab0");
    p.Face("Redferry");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbLandLost"), testing::StartsWith("Void if the war score"));
    EXPECT_THAT(TextOf("GUIDiplomacy.lbWarscore"), testing::StartsWith("War score left"));
    p.Click("GUIDiplomacy.btnPropTab2");
    const auto disarm = [&](int percent) {
        for (const char* part : {"GUIDiplomacy.tbParamInt0", "GUIDiplomacy.tbParamInt1"})
            Get<TZekTrackBar>(part).SetPosition(percent);
        p.Wait(2);
    };
    Nation("MRV").Power = GameSim->PlayerFaction->Power; // forces whose loss would hurt
    EXPECT_THAT(TextOf("GUIDiplomacy.lbAnswer"), testing::HasSubstr(" accept")) << "also where sliders are";
    disarm(90);
    EXPECT_FALSE(p.IsDrawn("GUIDiplomacy.btValidateSend"));
    EXPECT_EQ(TextOf("GUIDiplomacy.lbAnswer"), "");
    EXPECT_THAT(TextOf("GUIDiplomacy.lbWarscore"), testing::StartsWith("War score lacking"));
    p.Screenshot("diplomacy-lacking");
    disarm(0);
    EXPECT_TRUE(p.IsDrawn("GUIDiplomacy.btValidateSend"));

    // Without a diplomat its hint tells why: the sliders leave no room for that.
    const TPoint send = p.Find("GUIDiplomacy.btValidateSend");
    const int diplomats = GameSim->PlayerFaction->GetDiplomats();
    GameSim->PlayerFaction->SetDiplomats(0);
    GameSim->PlayerFaction->UpdateBalance();
    p.Click("GUIDiplomacy.btnPropTab1");
    p.Point(send);
    p.Wait(30);
    EXPECT_TRUE(p.FindText("too few diplomats"));
    EXPECT_EQ(TextOf("GUIDiplomacy.lbAnswer"), "") << "nobody can be asked";
    p.Screenshot("diplomacy-no-envoy");
    GameSim->PlayerFaction->SetDiplomats(diplomats);
    GameSim->PlayerFaction->UpdateBalance();

    p.Click("GUIDiplomacy.btnPropTab1");
    Get<TZekTrackBar>("GUIDiplomacy.tbParamInt0").SetPosition(20);
    Get<TZekTrackBar>("GUIDiplomacy.tbParamInt1").SetPosition(3);
    p.Wait(2);
    p.Screenshot("diplomacy-terms");
    p.Click("GUIDiplomacy.btValidateSend");
    const TDiploObject& sent = *GameSim->PlayerFaction->Diplomacy.Outgoing->Get(0);
    EXPECT_EQ(sent.GetClaims(), std::vector{Rgn("Redferry")});
    EXPECT_EQ(sent.GetReparations().Payments, 3);
    EXPECT_GT(sent.GetReparations().Amount, 0);
    p.Press("Escape");
    p.EndTurn();
    p.EndTurn();
    EXPECT_FALSE(GameSim->PlayerFaction->IsAtWarWith(Nation("MRV")));
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Redferry")).LegitOwnerUID, GameSim->PlayerFaction->UID);
}

TEST(Nation, AResearchIsBoosted) {
    Commander p({1366, 768});
    p.Start();
    const auto topOfNext = [] { return Get<TZekLabel>("GUIResearch.lbNext").Top; };
    p.Press("F5");
    p.WaitFor("GUIResearch.lbNext");
    const int atTop = topOfNext();
    p.Press("F5");
    p.EndTurn();
    const int rifles = Id("resLongRangeRifles");
    const auto progress = [&] { return GameSim->PlayerFaction->Research->FindByDef(rifles)->Progress; };
    const int money = GameSim->PlayerFaction->GetBalanceValue(0);
    p.Press("F5");
    p.WaitFor("GUIResearch");
    const std::string row = RowOf("GUIResearch.lbTechName", "Long-Range Rifles", "");
    p.Point(Concat("GUIResearch.imgBgProgess", row));
    p.Wait(2);
    EXPECT_GT(topOfNext(), atTop) << "what can follow stands below the researches";
    EXPECT_THAT(TextOf("GUIResearch.lbNext"), testing::HasSubstr("the nearest 6 of ")) << "there is no room for all";
    p.Screenshot("research");
    p.Click("GUIResearch.btnFieldArmy");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIResearch.lbTechName1").find("Rifled"), std::string::npos);
    p.Click("GUIResearch.btnFieldArmy");
    p.Click("GUIResearch.btnSortField");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIResearch.lbTechName1"), "Long-Range Rifles") << "the army's field is the first";
    p.Click("GUIResearch.btnSortProgress");
    p.Wait(2);
    GameSim->PlayerFaction->SetMoney(0);
    GameSim->PlayerFaction->UpdateBalance();
    p.Click(Concat("GUIResearch.imgTech", row, "b"));
    EXPECT_FALSE(GameSim->PlayerFaction->Research->FindByDef(rifles)->BoostRequested);
    EXPECT_EQ(Screen.Status.Text, "We cannot pay for that. Lacking: 40 crowns.");
    p.Click(Concat("GUIResearch.btnHurry", row));
    EXPECT_FALSE(Get<TZekGraphicButton>(Concat("GUIResearch.btnHurry", row)).Checked);
    GameSim->PlayerFaction->SetMoney(money);
    GameSim->PlayerFaction->UpdateBalance();
    p.Click(Concat("GUIResearch.imgTech", row, "b"));
    EXPECT_LT(GameSim->PlayerFaction->GetBalanceValue(0), money);
    EXPECT_THAT(Get<TZekGraphicButton>(Concat("GUIResearch.imgTech", row, "b")).Hint,
                testing::EndsWith("Click to stop."));
    GameSim->PlayerFaction->SetMoney(50);
    GameSim->PlayerFaction->UpdateBalance();
    EXPECT_EQ(DescribeShortfall({.Money = 10}), "");
    EXPECT_EQ(DescribeShortfall({.Money = 12}), "Lacking: 2 crowns. Already set aside this month: 40 crowns.");
    for (const bool isHurried : {false, true}) {
        p.Click(Concat("GUIResearch.btnHurry", row));
        EXPECT_EQ(GameSim->PlayerFaction->Research->FindByDef(rifles)->BoostRequested, isHurried) << "by its words";
    }

    p.Click(Concat("GUIResearch.imgTech", row, "a"));
    p.WaitFor("GUIResearchTreeWin");
    p.Screenshot("research-tree");
    p.Click("GUIResearchTreeWin.imgTechOutput1");
    EXPECT_EQ(TextOf("GUIResearchTreeWin.lbTechName"), "Magazine Rifles");
    EXPECT_THAT(DescribeEffects(*ResearchDefs.Get(Id("resNormalSchools"))),
                testing::EndsWith("+1% education gained each year by peasants and workers"));
    p.Press("Escape");
    p.Press("Escape");
    const int before = progress();
    p.EndTurn();
    EXPECT_GT(progress(), before + 3);

    const TResearchDef& last = *ResearchDefs.Get(Id("resArmourPlate"));
    TResearchList& studies = *GameSim->PlayerFaction->Research;
    for (int uid = 0; uid < ResearchDefs.Count(); ++uid)
        if (const TResearchDef* def = ResearchDefs.TryGet(uid); def && def != &last && !studies.IsKnown(uid))
            studies.AddNew(*def);
    p.Press("F5");
    p.WaitFor("GUIResearch.lbNext");
    EXPECT_EQ(TextOf("GUIResearch.lbNext"), "What can follow: Armour Plate") << "in the last free place";
}

TEST(Nation, RecruitsAreShownAndReplacementsOrdered) {
    Commander p({1366, 768});
    p.Start();
    OrderUnit(Id("uniCavalryBrigade"), Rgn("Crownharbour"), Rgn("Crownharbour"));
    OrderUnit(Id("uniFrigates"), Rgn("Crownharbour"), Rgn("Crownharbour"));
    constexpr int overAYear = 7; // percent in a turn
    const ScopedValue slowYard(const_cast<TModel&>(*Models.Get(Id("mdlFrigate"))).RateOverride, overAYear);
    const ScopedValue isLarge(const_cast<TUnitDef&>(*UnitDefs.Get(Id("uniFrigates"))).DoubleLength, true);
    const auto infantry = [] {
        return GameSim->PlayerFaction->GetRemplNumber("CMN", Id("famLineInfantry"), ReplacementList::Current);
    };
    const int before = infantry(), officers = GameSim->PlayerFaction->GetOfficers();
    const auto findRecruits = [] {
        return FirstWhere(GameSim->PlayerFaction->ListUnitsInBuild(),
                          [](const TUnit* unit) { return unit->UnitType == Id("uniCavalryBrigade"); });
    };
    int turnsToTrain = GetTurnsInTraining(*findRecruits());

    p.Press("F2");
    p.WaitFor("GUIMilitaryProduction");
    p.Click("GUIMilitaryProduction.btnCard0");
    p.Wait(2);
    p.Screenshot("production");
    EXPECT_FALSE(p.IsDrawn("GUIMilitaryProduction.btnCardBack0"));
    p.Click("GUIMilitaryProduction.btnCardBack6");
    p.Wait(2);
    p.Screenshot("production-of-a-ship");
    EXPECT_THAT(TextOf("GUIMilitaryProduction.lbUnitInProd"), testing::HasSubstr("On the slips"));
    p.Click("GUIMilitaryProduction.btnCard0");
    p.Wait(2);
    EXPECT_THAT(TextOf("GUIMilitaryProduction.lbUnitInProd"), testing::HasSubstr("1"));
    EXPECT_EQ(TextOf("GUIMilitaryProduction.lbSection5"), "Ready in a year or more");
    EXPECT_EQ(Widgets.Get<TZekImage>("GUIMilitaryProduction.imgROPortrait")->Hint,
              "The eyes of the army, and the terror of a beaten enemy.");

    // Two are ordered and one is cancelled. An order beyond the maximum is none.
    std::string cell;
    for (int place = 1; cell.empty(); ++place)
        if (TextOf(Concat("GUIMilitaryProduction.lbNATONumber", place)) == std::to_string(before))
            cell = Concat("GUIMilitaryProduction.btnReplacement", place);
    const int money = GameSim->PlayerFaction->GetBalanceValue(0);
    p.Click(cell);
    p.Click(cell);
    p.Click(cell, Player::Button::Right);
    EXPECT_LT(GameSim->PlayerFaction->GetBalanceValue(0), money);
    p.Click("GUIMilitaryProduction.img_ProdOption1");
    p.Wait(2);
    p.Screenshot("production-orders");
    p.Press("Escape");
    p.EndTurn();
    EXPECT_EQ(infantry(), before + 1);
    EXPECT_GT(GameSim->PlayerFaction->GetOfficers(), officers);
    EXPECT_TRUE(FindNews("officers' school"));
    // The mood of the people may hasten or slow them down from turn to turn.
    while (const TUnit* recruits = findRecruits()) {
        const int turnsLeft = GetTurnsInTraining(*recruits);
        ASSERT_LT(turnsLeft, std::exchange(turnsToTrain, turnsLeft));
        p.EndTurn();
        EXPECT_EQ(findRecruits() == nullptr, turnsLeft == 1);
    }
}

TEST(Nation, WhoOrdersReplacementsReadsWhereAWholeElementIsGone) {
    Commander p({1366, 768});
    p.Start();
    TUnit* brigade = FirstWhere(GameSim->PlayerFaction->GetAllUnits(),
                                [](const TUnit* unit) { return unit->UnitType == Id("uniLineBrigade"); });
    brigade->RemoveSubUnit(*brigade->GetSubUnit(0));
    p.Press("F2");
    p.WaitFor("GUIMilitaryProduction");
    Lines told;
    for (int place = 1; const auto* cell = Widgets.Get<TZekGraphicButton>(
                            Concat("GUIMilitaryProduction.btnReplacement", place), Missing::Ignore);
         ++place)
        if (ContainsStr(cell->Hint, "lost a whole element: 1")) told.push_back(cell->Hint);
    EXPECT_THAT(told, testing::ElementsAre(testing::StartsWith("Line infantry")));
}

TEST(Nation, CapturedGunsHaveAFlagOfTheirOwnAmongTheReplacements) {
    Commander p({1366, 768});
    p.StartNew(2);
    Raise("STU", Rgn("Greathaven"), {"CoastalBattery"});
    p.Press("F2");
    p.WaitFor("GUIMilitaryProduction");
    Lines hints;
    for (int flag = 1; flag <= 2; ++flag)
        hints.push_back(Get<TZekGraphicButton>(Concat("GUIMilitaryProduction.img_ProdStocksFacBtn", flag)).Hint);
    EXPECT_THAT(hints, testing::UnorderedElementsAre("Sethuane League", "All Nations"));
}

TEST(Nation, ReplacementsAreOrderedByArm) {
    Commander p({1366, 768}, "inoNewMilitaryProdScreen = 2\nrulRPLCategories = 1\nrulEconomyMode = 1");
    p.Start();
    OrderUnit(Id("uniLineBrigade"), Rgn("Crownharbour"), Rgn("Crownharbour"));
    p.Press("F2");
    p.WaitFor("GUIReinforceReplace");
    p.Wait(2);
    p.Screenshot("reinforce");
    const std::string nation = SplitToList(GameSim->PlayerFaction->ReplacementMaximaText()).front();
    const auto infantry = [&](ReplacementList list) {
        return GameSim->PlayerFaction->GetRemplNumber(nation, Family::InfantryPool, list);
    };
    const int before = infantry(ReplacementList::Current);
    ASSERT_GE(infantry(ReplacementList::Maxima), before + 6);
    const auto shown = [] { return TextOf("GUIReinforceReplace.lbNATONumber1"); };
    p.Click("GUIReinforceReplace.btnTransactionRepl");
    p.Click("GUIReinforceReplace.btnReplacement1");
    EXPECT_EQ(shown(), Concat(before, " (+5)"));
    p.Click("GUIReinforceReplace.btnReplacement1", Player::Button::Right);
    EXPECT_EQ(shown(), WriteCell(before));
    p.Click("GUIReinforceReplace.btnReplacement1");
    p.Click("GUIReinforceReplace.btnTransactionRepl");
    p.Click("GUIReinforceReplace.btnReplacement1");
    EXPECT_EQ(shown(), Concat(before, " (+6)"));

    // Troops of another nation have a column of their own.
    FactionDefs.Edit(GameSim->PlayerFaction->DefUID).NativeTag += "|STU";
    GameSim->PlayerFaction->CreateGroupWithUnit(Rgn("Crownharbour"), Id("uniStuLineBrigade"), MarkUnit::No,
                                                FreshUnit::Yes);
    for (int click = 0; click < 2; ++click) p.Click("GUIReinforceReplace.btnTransactionRepl");
    p.Click("GUIReinforceReplace.btnReplacement5");
    EXPECT_EQ(TextOf("GUIReinforceReplace.lbNATONumber5"), "0 (+1)");
    p.Screenshot("reinforce-nations");

    const int help = rulUIHelpReplace;
    for (int click = 0; click < 4; ++click) p.Click("GUIReinforceReplace.btnAISwitch");
    EXPECT_EQ(rulUIHelpReplace, help);
    p.Wait(2);
    p.Screenshot("reinforce-ordered");
    p.Press("Escape");
    p.EndTurn();
    EXPECT_EQ(infantry(ReplacementList::Current), before + 6);
}

TEST(Nation, StocksAreShownAndGoodsBought) {
    Commander p({1366, 768});
    p.Start();
    Nation("MRV").ChangeResourceSold(Id("areaHeartland"), Id("merCoal"), 9, MarketPrice, CapOffers::No);
    OrderUnit(Id("uniLineBrigade"), Rgn("Crownharbour"), Rgn("Crownharbour"));
    const std::string before = SavedGameText();
    p.Press("B");
    p.WaitFor("GUIAssetsBalance");
    const TFaction& ours = *GameSim->PlayerFaction;
    const int arms = Id("merWarSupplies"), left = ours.GetBalanceValue(arms);
    EXPECT_LT(left, ours.GetResource(arms));
    EXPECT_EQ(TextOf(RowOf("GUIAssetsBalance.lbGood", "War Supplies", "GUIAssetsBalance.lbStock")),
              std::to_string(left))
        << "what the orders leave, as on the bar";
    p.Point("GUIAssetsBalance.imgStock");
    p.Wait(3);
    p.Screenshot("balance");
    EXPECT_EQ(SavedGameText(), before);

    for (int place = 1; place <= 26; ++place) p.Click(Concat("GUIAssetsBalance.imgHint", place));
    p.Wait(3);
    p.Screenshot("balance-hint");
    EXPECT_THAT(TextOf(RowOf("GUIAssetsBalance.lbGood", "Coal", "GUIAssetsBalance.lbPrice")),
                testing::StartsWith("+9 at "));
    int bought = 0;
    for (const TMerchandise* good : Merchandises) bought += ours.GetBuyRequestsTotal(good->UID);
    EXPECT_GT(bought, 0);
    p.EndTurn();
    EXPECT_FALSE(OpenStates.IsInState(stAssetsBalance)) << "its figures are those of the last turn";
}

TEST(Nation, WhatWeSellOurselvesIsNoOfferToUsAndItsPriceComesIn) {
    Commander p({1366, 768});
    p.Start();
    GameSim->PlayerFaction->ChangeResourceSold(Id("areaWestland"), Id("merSteel"), 90, MarketPrice, CapOffers::No);
    p.Press("B");
    p.WaitFor("GUIAssetsBalance");
    const auto hintOf = [](std::string_view good) {
        return Get<TZekGraphicButton>(RowOf("GUIAssetsBalance.lbGood", good, "GUIAssetsBalance.imgHint")).Hint;
    };
    EXPECT_THAT(hintOf("Steel"),
                testing::HasSubstr("Nobody that we can trade with has more to sell than others ask for."));
    EXPECT_THAT(hintOf("Private Capital"), testing::Not(testing::HasSubstr("Going out: @-")));
}

TEST(Nation, WithoutMarketsStocksAreOnlyShown) {
    Commander p({1366, 768}, "rulCommerceMode = 1");
    p.Start();
    rulCommerceMode = RuleMode::Simple;
    Nation("MRV").ChangeResourceSold(Id("areaHeartland"), Id("merCoal"), 9, MarketPrice, CapOffers::No);
    p.LookAt(Player::Region("Lockspan"));
    p.Point(Player::Region("Lockspan"));
    p.Press("H");
    EXPECT_FALSE(OpenStates.IsInState(stLandTradeBox));
    p.Press("B");
    p.WaitFor("GUIAssetsBalance");
    for (int place = 1; place <= 26; ++place) p.Click(Concat("GUIAssetsBalance.imgHint", place));
    p.Wait(3);
    p.Screenshot("balance-without-markets");
    for (const TMerchandise* good : Merchandises)
        EXPECT_EQ(GameSim->PlayerFaction->GetBuyRequestsTotal(good->UID), 0) << good->DisplayName;
}

TEST(Nation, ReplacementsMendABatteredBrigade) {
    Commander p({1366, 768});
    p.Start();
    const auto infantry = [] {
        std::vector<TSubUnit*> elements;
        for (const TUnit* unit : Nation("CDV").GetAllUnits())
            for (TSubUnit* element : unit->Elements)
                if (element->GetFamily() == Id("famLineInfantry")) elements.push_back(element);
        return elements;
    };
    const auto countHits = [&] {
        int hits = 0;
        for (const TSubUnit* element : infantry()) hits += element->Hits;
        return hits;
    };
    p.Press("Ctrl+F9");
    p.WaitUntil("the first day", [] { return GameSim->Host->Day > 0; }, 8000);
    for (TSubUnit* element : infantry()) element->Hits = 2;
    p.WaitUntil("the next turn", [] { return GameSim->CurrentTurn > GameSim->StartTurn && !IsHosting(); }, 8000);
    const auto stock = [] {
        return GameSim->PlayerFaction->GetRemplNumber("CMN", Id("famLineInfantry"), ReplacementList::Current);
    };
    const int before = stock(), hits = countHits();
    p.Press("F2");
    p.WaitFor("GUIMilitaryProduction");
    bool isTold = false;
    for (int place = 1; place <= 16; ++place)
        isTold |= TextOf(Concat("GUIMilitaryProduction.lbNATOMiss", place)).ends_with("!!!");
    EXPECT_TRUE(isTold);
    p.Wait(2);
    p.Screenshot("production-missing");
    p.EndTurn();
    EXPECT_GT(countHits(), hits);
    EXPECT_LT(stock(), before);
}

TEST(Nation, AnOutrageIsAnsweredWithWar) {
    Commander p({1366, 768});
    p.Start();
    for (int turn = 0; turn < 3; ++turn) p.EndTurn();
    const std::string before = SavedGameText();
    for (const char* page : {"F2", "F5", "F7"}) {
        p.Press(page);
        p.Wait(5);
    }
    // The other side of the table: their treaties can be read, and not ended.
    p.Click("GUIDiplomacy.btnFilterBadRel");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIDiplomacy.lbListName0"), "Sethuane");
    EXPECT_EQ(TextOf("GUIDiplomacy.lbListName2"), "");
    p.Click(RowOf("GUIDiplomacy.lbListName", "Mervanth", "GUIDiplomacy.btnListImg"));
    p.Click("GUIDiplomacy.btnTargetFlag");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIDiplomacy.lbViewFactionName"), "Empire of Mervanth");
    EXPECT_FALSE(p.IsDrawn("GUIDiplomacy.btTreatyAvailable"));
    p.Click("GUIDiplomacy.btnTargetFlag");
    EXPECT_EQ(SavedGameText(), before);

    p.Click("GUIDiplomacy.btTreatyAvailable");
    p.Click(RowOf("GUIDiplomacy.lbTreaty", "Declaration of War", "GUIDiplomacy.btnTreaty"));
    p.Click("GUIDiplomacy.btValidateSend");
    p.Press("Escape");
    p.EndTurn();
    EXPECT_TRUE(GameSim->PlayerFaction->IsAtWarWith(Nation("MRV")));

    p.Click("MAPMENU.SwitchDiplomacy");
    p.Point("GUITopBarUpg.btnMultiModeIndic1");
    p.Wait(30);
    p.Screenshot("wars");
    EXPECT_EQ(TextOf("GUITopBarUpg.lbMMI1"), "Declared wars 1");
    EXPECT_THAT(Join(p.Texts("GUITooltip"), " "), testing::HasSubstr("Empire of Mervanth: war score"));
}

} // namespace
