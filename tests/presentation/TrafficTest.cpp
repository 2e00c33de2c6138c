// Ships and trains that ply the lanes of the map.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UThing.h"
#include "foundation/display/URenderInfos.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

/// Those of merchantmen anywhere, and of the models that carry trade.
Lines GetShipNames() {
    Lines names = SplitToList(GetLocalString("strMerchantmen"), '|');
    for (const TModel* model : Models)
        for (int name = 0; model->HasAttribute(CommerceShipTag) && name < model->CustomNames.Count(); ++name)
            names.emplace_back(model->CustomNames.TextAt(name));
    return names;
}

TEST(Traffic, ShipsTellTheirNamesAndFreezeMeanwhile) {
    Commander p;
    p.Start();
    const auto savedGame = [] {
        RenderInfos.OffsetX = RenderInfos.OffsetY = 0; // the view is saved too
        return SavedGameText();
    };
    const std::string before = savedGame();
    p.LookAt(p.Region("Gullspire"));
    const auto findShip = [&]() -> const TThing* {
        for (const auto& thing : p.GetThings())
            if (thing->Picture == "Particle_Ship.png" && !RenderInfos.IsPointOutOfView(thing->X, thing->Y) &&
                p.IsDrawn(Player::Target("a ship", thing->UID)))
                return thing.get();
        return nullptr;
    };
    p.WaitUntil("a ship", findShip, 3000);
    const int uid = findShip()->UID;
    p.LookAt(Player::Target("the ship", uid));
    p.Point(Player::Target("the ship", uid));
    p.Wait(30);
    p.Screenshot("ship");
    EXPECT_TRUE(std::ranges::any_of(GetShipNames(), [&](const std::string& name) { return p.FindText(name); }));
    const TThing* ship = p.GetThings().FindByUID(uid, TListThings::Seek::All);
    ASSERT_TRUE(ship);
    const TPoint place{ship->X, ship->Y};
    p.Wait(20);
    ship = p.GetThings().FindByUID(uid, TListThings::Seek::All);
    EXPECT_EQ((TPoint{ship->X, ship->Y}), place);
    EXPECT_TRUE(savedGame() == before);
}

TEST(Traffic, NoTrainGoesOnWhereTheRailsHaveBeenTornUp) {
    Commander p;
    p.Start();
    p.LookAt(p.Region("Grainheart"));
    const auto isTrainShown = [&] {
        return std::ranges::any_of(p.GetThings(),
                                   [](const auto& thing) { return thing->Picture == "Particle_Train.png"; });
    };
    p.WaitUntil("a train", isTrainShown, 3000);
    for (TRegionCmn* region : *GameSim->Regions)
        for (std::vector<int>* lanes : {&region->OutLanes, &region->InLanes}) lanes->clear();
    Screen.Map.LanesChanged = true;
    p.Wait(3);
    EXPECT_FALSE(isTrainShown());
}

TEST(Traffic, WeatherAndPlanesDriftOverTheMap) {
    Commander p;
    p.Start();
    const TRegionDef& crownharbour = *RegionDefs.Get(Rgn("Crownharbour"));
    p.LookAt(p.Region("Crownharbour"));
    OpenStates.Set(stWeather, true);
    Display().ShowPlanes(crownharbour.XC, crownharbour.YC);
    p.Wait(40);
    p.Screenshot("weather");
    const auto count = [&](std::string_view picture) {
        return std::ranges::count_if(p.GetThings(), [&](const auto& thing) { return thing->Picture == picture; });
    };
    EXPECT_EQ(count("Particle_Planes.png"), 1);
    EXPECT_GT(count("Particle_Cloud.png"), 5);
    p.Wait(200);
    EXPECT_EQ(count("Particle_Planes.png"), 0);
}
