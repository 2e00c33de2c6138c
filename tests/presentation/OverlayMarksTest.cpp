// What the overlays show besides their tints.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "factions/colonies/UColonialModule.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

namespace {

int FindColonialCapital() {
    for (const TRegionDef* def : RegionDefs)
        if (GameSim->Colonies->IsAreaCapital(def->UID)) return def->UID;
    return NoUID;
}

} // namespace

TEST(OverlayMarks, NameStocksYieldsColoniesAndMoods) {
    Commander p({1366, 768}, "", "Narrows");
    p.Start();
    const auto count = [&](std::string_view picture) {
        return std::ranges::count_if(p.GetThings(),
                                     [&](const auto& thing) { return thing->Picture.starts_with(picture); });
    };
    const auto open = [&](int overlay) {
        Screen.Map.Overlay = overlay;
        p.Wait(3);
    };
    p.LookAt(p.Region("Grainheart"));
    EXPECT_EQ(count("SupplyIndicator.bmp"), 0);
    open(2);
    EXPECT_GT(count("SupplyIndicator.bmp"), 1);
    EXPECT_GT(count("AmmoIndicator.bmp"), 0);
    EXPECT_GT(count("Assets_PieChart.png"), 0);
    for (TRegionCmn* region : *GameSim->Regions) {
        const TRegion* own = GameSim->PlayerFaction->Regions->Find(region->UID);
        region->SetSupplyStock(own && own->Structures.Count() > 0 ? 0 : 500);
    }
    Build("CDV", Rgn("Riverseat"), "IronMine"); // a town's stores aren't the mine's
    p.LookAt(p.Region("Riverseat"));
    EXPECT_EQ(count("SupplyIndicator.bmp"), 0) << "what others store is theirs to know";
    // A key on the screen tells what the colours in view mean.
    const auto tells = [&](std::string_view words) {
        return std::ranges::any_of(p.GetThings(), [&](const auto& thing) {
            return thing->Y >= 0 && std::ranges::any_of(thing->Slaves, [&](const TSlaveThing& slave) {
                       const auto* text = std::get_if<TDrawText>(&slave.Drawing);
                       return text && text->Text == words;
                   });
        });
    };
    EXPECT_TRUE(tells("Closed to our supplies"));
    for (const TFaction* other : *GameSim->Factions)
        if (other != GameSim->PlayerFaction)
            GameSim->PlayerFaction->AlterRelationship(*other, 100, RelationChange::Set);
    p.Wait(3);
    EXPECT_FALSE(tells("Closed to our supplies")) << "allies let them pass";
    p.LookAt(p.Region("Grainheart"));
    rulSupply = SupplyMode::Simple;
    open(2);
    EXPECT_GT(count("SupplyIndicator.bmp"), 1) << "what the regions offer";
    EXPECT_EQ(count("AmmoIndicator.bmp"), 0);
    open(16);
    EXPECT_EQ(count("Assets_PieChart.png"), 0);
    EXPECT_GT(count("PopBehavior"), 1);

    open(5);
    EXPECT_TRUE(tells("Crown Lands"));
    EXPECT_FALSE(tells("Green Coast"));
    p.Press("U");
    p.Wait(3);
    EXPECT_TRUE(tells("Possible here"));
    GameSim->PlayerFaction->SetResource(Id("merSteel"), 0);
    GameSim->PlayerFaction->UpdateBalance();
    Screen.Selection.Recruit = UnitDefs.Get(Id("uniFieldBattery"));
    p.Wait(3);
    EXPECT_TRUE(tells("Lacking for now: 1 steel"));
    p.Press("U");

    // A protectorate flies the flag of the power that has most to say there.
    const int capital = FindColonialCapital();
    ASSERT_NE(capital, NoUID);
    TRegion& view = *GameSim->PlayerFaction->Regions->Fetch(capital);
    view.SetColonialCP(60);
    view.SetColonialStatus(2);
    GameSim->PlayerFaction->SetRegionKnown(capital);
    GameSim->CalcRegionCommons();
    p.LookAt(p.Region(RegionDefs.Get(capital)->Name));
    open(13);
    p.Screenshot("colony-mark");
    EXPECT_TRUE(p.IsDrawn(Player::Target("the flag", GetSlotUID(PanelSlot::CapitalMark, capital))));
}

TEST(OverlayMarks, OfProvincesShowsTheComputersFrontsToItsMakers) {
    Commander p({1366, 768}, "aiUsesFronts = 1");
    p.Start();
    p.LookAt(p.Region("Grainheart"));
    Screen.Map.Overlay = MapOverlay::Provinces;
    GameSim->PlayerFaction->Regions->At(Rgn("Grainheart")).AI.IsFront = true;
    const auto isTinted = [](const char* region) { return GameSim->Regions->GetItem(Rgn(region)).OverlayMark > 0; };
    for (const bool debugging : {false, true}) {
        const ScopedValue asMaker(FullDebug, debugging);
        p.Wait(3);
        EXPECT_TRUE(isTinted("Grainheart"));
        EXPECT_EQ(isTinted("Lockspan"), !debugging);
    }
}
