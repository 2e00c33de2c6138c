// What the map answers when the mouse rests on it, its overlays and the marks of regions; in the real program.
#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "presentation/parts/UEnemiesSeen.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"
#include "world/weather/UMapAlea.h"

namespace {

std::string AskAt(Player& p, const Player::Target& place) {
    Screen.Tooltip.clear();
    p.Point(place);
    p.Wait(30);
    return Screen.Tooltip;
}

void ExpectPlainWords(const std::string& hint) {
    EXPECT_FALSE(hint.empty());
    EXPECT_EQ(hint.find("\xA4"), hint.npos) << hint;
    EXPECT_EQ(hint.find("str"), hint.npos) << hint;
}

} // namespace

TEST(AskingTheMap, RegionsAndForcesTellWhatIsKnownOfThem) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(Player::Region("Lockspan"));
    const std::string region = AskAt(p, Player::Region("Lockspan"));
    ExpectPlainWords(region);
    EXPECT_NE(region.find("Lockspan"), region.npos);
    EXPECT_NE(region.find("Woods"), region.npos);

    // The winter hurts only those who march, or who find no shelter.
    EXPECT_THAT(region, testing::HasSubstr("Marches in this weather"));
    TRegion& home = GameSim->PlayerFaction->Regions->At(Rgn("Lockspan"));
    const int control = std::exchange(home.Control, 40);
    p.Point(Player::Region("Oakmantle"));
    EXPECT_THAT(AskAt(p, Player::Region("Lockspan")), testing::HasSubstr("No shelter here"));
    home.Control = control;

    const std::string army = AskAt(p, Player::Group("First Army"));
    ExpectPlainWords(army);
    EXPECT_NE(army.find("Osmund Harrowgate"), army.npos);

    // Each part of the town's picture tells of the town, also the crates beside it.
    const TStructureList& structures = GameSim->Regions->GetItem(Rgn("Lockspan")).Structures;
    const TPoint middle = GameSim->GetCoo(GameSim->PlayerFaction, Rgn("Lockspan"), Indicator::Cityscape);
    const std::string town =
        AskAt(p, TPoint{int(middle.X + RenderInfos.OffsetX) + 40, int(middle.Y + RenderInfos.OffsetY) + 34});
    ASSERT_EQ(RenderInfos.HoveredUID, structures.FindDepot()->UID);
    EXPECT_NE(town.find("Weirton"), town.npos) << town;

    // The unseen army is in memory, and in no hint.
    const TGroup* unseen = FirstWhere(GameSim->Regions->GetItem(Rgn("Greathaven")).Groups,
                                      [](const TGroup& group) { return !IsGroupShown(group); });
    ASSERT_TRUE(unseen);
    p.LookAt(Player::Region("Greathaven"));
    const std::string abroad = AskAt(p, Player::Region("Greathaven"));
    ExpectPlainWords(abroad);
    EXPECT_EQ(abroad.find(unseen->GetName()), abroad.npos);

    p.LookAt(Player::Region("Gatehorn"));
    EXPECT_THAT(AskAt(p, Player::Region("Gatehorn")),
                testing::AllOf(testing::HasSubstr("Our goal, not held"), testing::Not(testing::HasSubstr("Goal of"))));

    // What disloyal people would bring counts only with the troops for it.
    TRegion& strait = GameSim->PlayerFaction->Regions->At(Rgn("Straitguard"));
    p.LookAt(Player::Region("Straitguard"));
    for (const int loyalty : {20, 90}) {
        strait.SetLoyalty(loyalty);
        p.Point(Player::Region("Gatehorn"));
        const std::string worth = AskAt(p, Player::Region("Straitguard"));
        for (const char* told : {"0 of ", "Not secured"})
            EXPECT_EQ(worth.find(told) != worth.npos, loyalty < 50) << worth;
    }
}

TEST(AskingTheMap, ARegionTellsOfEnemiesWhosePowerIsUnknown) {
    Commander p({1366, 768}, {}, "Narrows", [](TGameFiles& game) { game.AddEvent("AddDiploItem = MRV|$dplWar"); });
    p.Start();
    p.EndTurn();
    for (const auto& [region, told] :
         {std::pair("Redferry", "Enemy power about"), {"Thornshore", "Enemies of unknown power"}}) {
        p.LookAt(Player::Region(region));
        EXPECT_THAT(AskAt(p, Player::Region(region)), testing::HasSubstr(told));
    }
    int onCounters = 0;
    for (const TGroup* group : GameSim->Regions->GetItem(Rgn("Redferry")).Groups)
        if (IsEnemyShown(*group)) onCounters += group->GetStrength();
    EXPECT_EQ(GetShownEnemyPower(GameSim->Regions->GetItem(Rgn("Redferry")), ForceKind::Land), onCounters)
        << "with the general, as our own power is told";
}

TEST(AskingTheMap, ABorderIsClosedOnlyToThoseWhoMayNotCrossIt) {
    Commander p;
    p.Start();
    // Mervanth keeps its enemies out of its canal.
    GameSim->PlayerFaction->AlterRelationshipByTag("MRV", 0, RelationChange::Set);
    for (const auto& [force, isBarred] : {std::pair("Southern Column", true), {"Transport Fleet", false}}) {
        p.Select(force);
        p.LookAt(Player::Region("Cutwater"));
        p.Point(Player::Region("Dustmarket"));
        const std::string canal = AskAt(p, Player::Region("Cutwater"));
        EXPECT_EQ(canal.find("no right of passage") != canal.npos, isBarred) << force << ": " << canal;
        ExpectPlainWords(canal);
    }
}

TEST(AskingTheMap, TheMapOfSuppliesTellsWhereEnemyShipsCloseAStrait) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(Player::Region("Straitguard"));
    p.Press("2");
    EXPECT_EQ(AskAt(p, Player::Region("Straitguard")).find("Enemy ships"), std::string::npos);

    bloValueBySU_LinkCut = bloMaxPerc_LinkCut = 100;
    DeclareWar("STU", "CDV");
    Raise("STU", Rgn("TheNarrows"), {"StuFrigates"}).Posture = Posture::Offensive;
    p.Point(Player::Region("Oakmantle"));
    const std::string hint = AskAt(p, Player::Region("Straitguard"));
    EXPECT_NE(hint.find("Enemy ships let no supplies across to Gatehorn"), hint.npos) << hint;
    p.Screenshot("closed-strait");
}

TEST(AskingTheMap, EachOverlayTintsAndMarksHaveTheirHints) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(Player::Region("Lockspan"));
    p.Press("1");
    p.Wait(3);
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Lockspan")).OverlayMark, 1);
    p.Press("1");
    p.Wait(3);
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Lockspan")).OverlayMark, 0);
    p.Click("MAPMENU.SwitchDiplomacy");
    p.LookAt(Player::Region("Riverseat"));
    p.Wait(3);
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Riverseat")).OverlayMark, 1) << "diplomacy shows relations by itself";
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Millbend")).OverlayMark, 0) << "and leaves our own land as it is";
    p.LookAt(Player::Region("Lockspan"));
    p.Click("MAPMENU.SwitchMilitary");
    p.Wait(3);

    TRegionCmn& region = GameSim->Regions->GetItem(Rgn("Lockspan"));
    region.SetForage(1);
    region.TransportLvl = Transport::DestroyedRail;
    p.Wait(3);
    constexpr int pillage = 1;
    const std::string hint = AskAt(p, {"pillage", GetSlotUID(PanelSlot::RegionMark, pillage)});
    EXPECT_NE(hint.find("pillaged"), hint.npos) << hint;

    // Nobody blockades a harbour that is still being built.
    constexpr int blockade = 0;
    const Player::Target sign{"blockade", GetSlotUID(PanelSlot::RegionMark, blockade)};
    region.Owner->Regions->At(region.UID).HarborOperating = false;
    for (const int daysLeft : {0, 5}) {
        region.Structures.FindHarbor()->BuildDaysLeft = daysLeft;
        p.Wait(3);
        EXPECT_EQ(p.IsDrawn(sign), daysLeft == 0);
    }

    constexpr int hazard = 5, fever = 2;
    TMapAlea* outbreak = GameSim->MapAleas->Add(std::make_unique<TMapAlea>(fever, TMapAlea::Everywhere, true));
    for (const TRegionDef* def : RegionDefs) outbreak->SetEnabledIn(def->UID, def->UID == region.UID);
    p.Wait(3);
    p.Screenshot("hazards");
    const std::string danger = AskAt(p, {"hazard", GetSlotUID(PanelSlot::RegionMark, hazard)});
    EXPECT_NE(danger.find("Fever"), danger.npos) << danger;
    p.Screenshot("region-marks");

    // It can be heard once the mouse has rested there for a while.
    p.TakeSounds();
    p.Wait(aleaMinDelayMouseOver + 5);
    EXPECT_THAT(p.TakeSounds(), testing::SizeIs(1));

    // Beside a small island it stands over the sea.
    outbreak->SetEnabledIn(region.UID, false);
    outbreak->SetEnabledIn(Rgn("Sunhook"), true);
    p.LookAt(Player::Region("Sunhook"));
    EXPECT_THAT(AskAt(p, {"hazard", GetSlotUID(PanelSlot::RegionMark, hazard)}), testing::HasSubstr("Fever"));

    constexpr int airfield = 6;
    p.LookAt(Player::Region("Grainheart"));
    const std::string planes = AskAt(p, {"airfield", GetSlotUID(PanelSlot::RegionMark, airfield)});
    ExpectPlainWords(planes);
    EXPECT_NE(planes.find("Grainheart: airfield with"), planes.npos) << planes;
    p.Screenshot("airfield");
}

TEST(AskingTheMap, APictureThatWasPutOnARegionSaysWhatItIs) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(Player::Region("Crownharbour"));
    TRegionCmn& region = GameSim->Regions->GetItem(Rgn("Crownharbour"));
    const std::string picture = "Sight_Lighthouse.png";
    region.AddDynGraphic({.Image = picture, .AltImage = picture, .Tooltip = "Lighthouse"});
    region.AddDynGraphic({.Image = picture, .AltImage = picture, .X = 60, .Tooltip = "strPillagedHint"});
    p.Wait(3);
    EXPECT_EQ(AskAt(p, {"lighthouse", GetSlotUID(PanelSlot::RegionSight, 0)}), "Lighthouse");
    EXPECT_THAT(AskAt(p, {"the second", GetSlotUID(PanelSlot::RegionSight, 1)}), testing::HasSubstr("pillaged"));
    p.Screenshot("lighthouse");
}
