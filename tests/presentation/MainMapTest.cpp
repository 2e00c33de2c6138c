// What the map adds to a frame.
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "platform/media/Picture.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UPictureSettings.h"
#include "support/world/World.h"
#include "world/weather/UWeather.h"

namespace {

class MainMap : public World {
protected:
    MainMap() {
        SettleNations();
        Save("RedAlt32.bmp", 32, 4);
        Save("Railway32.bmp", 32, 8);
        UseTexOnly = false;
        FoWActivated = false;
        GameSim->PlayerFaction = &Nation("CDV");
        Nation("CDV").SetAllRegionsKnown();
        Redferry = Rgn("Redferry");
        RenderInfos.ScreenWidth = 4096;
        RenderInfos.ScreenHeight = 3072;
        RenderInfos.OffsetX = RenderInfos.OffsetY = 0;
    }
    ~MainMap() override {
        Media = nullptr;
        Screen = {};
        RenderInfos = {};
    }

    void Save(std::string_view name, int width, int height) {
        Folder.Write(Concat("Pictures/", name), "");
        ASSERT_TRUE(platform::Picture(width, height).WriteBmp(Folder.GamePath(Concat("Pictures/", name))));
    }
    /// The map's own slaves; the loose elements are in Loose.
    const std::vector<TSlaveThing>& Draw() {
        if (!Library) Library = std::make_unique<TMediaLibrarian>(nullptr, Folder.GamePath("Pictures"));
        Media = Library.get();
        Loose.Clear();
        Map = std::make_unique<TThing>(TThingStruc{.UID = 50001, .Subspace = 50001});
        ExportMainMap(*Map, Loose);
        return Map->Slaves;
    }
    const TSlaveThing* FindPicture(std::string_view picture) {
        for (const TSlaveThing& slave : Draw())
            if (SameText(slave.Picture, picture)) return &slave;
        return nullptr;
    }
    std::size_t CountLines() {
        Draw();
        std::size_t lines = 0;
        for (const auto& thing : Loose)
            for (const TSlaveThing& slave : thing->Slaves)
                if (const auto* drawn = std::get_if<TDrawSegments>(&slave.Drawing)) lines += drawn->Segments->size();
        return lines;
    }

    int Redferry = NoUID;
    std::unique_ptr<TMediaLibrarian> Library;
    std::unique_ptr<TThing> Map;
    TListThings Loose;
};

} // namespace

TEST_F(MainMap, LargePicturesGiveWayToShapes) {
    const std::string picture = RegionDefs.Get(Redferry)->GetBitmapName();
    struct {
        int Level, Width, Height;
        bool AsPicture;
    } cases[] = {
        {0, 767, 500, true}, {0, 768, 500, false}, {1, 768, 500, true}, {2, 500, 1512, false}, {3, 2000, 2, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Level);
        Save(picture, c.Width, c.Height);
        Library.reset();
        TextureLevel = c.Level;
        EXPECT_EQ(FindPicture(picture) != nullptr, c.AsPicture) << c.Width;
        EXPECT_EQ(IsPainted(*RegionDefs.Get(Redferry)), c.AsPicture) << "a shape has no name on it";
    }
}

TEST_F(MainMap, SnowCoversLandAndOnlyHarshWeatherTheSea) {
    const int sea = Rgn("UpperGulf");
    for (int region : {Redferry, sea}) {
        Save(RegionDefs.Get(region)->GetBitmapName(), 8, 8);
        Save(RegionDefs.Get(region)->GetWinterBitmapName(), 8, 8);
        GameSim->Weather->SetWeather(region, WeatherKind::Snow);
    }
    EXPECT_TRUE(FindPicture(RegionDefs.Get(Redferry)->GetWinterBitmapName()));
    EXPECT_TRUE(FindPicture(RegionDefs.Get(sea)->GetBitmapName()));
    GameSim->Weather->SetWeather(sea, WeatherKind::Harsh);
    EXPECT_TRUE(FindPicture(RegionDefs.Get(sea)->GetWinterBitmapName()));

    // The console's tour shows summer and winter by turns.
    Screen.Map.RandomJumps = 3;
    EXPECT_TRUE(FindPicture(RegionDefs.Get(Redferry)->GetBitmapName()));
}

TEST_F(MainMap, BordersAndRailwaysShowFromZoom30On) {
    RenderInfos.Zoom = 29;
    EXPECT_EQ(CountLines(), 0u);
    RenderInfos.Zoom = 30;
    const std::size_t lines = CountLines();
    EXPECT_GT(lines, 0u);
    // A frame that follows draws the same lines, and does not lay them out again.
    EXPECT_EQ(CountLines(), lines);
}

TEST_F(MainMap, TheSelectedRegionPulsesAndUnknownOnesAreDark) {
    const std::string picture = RegionDefs.Get(Redferry)->GetBitmapName();
    Save(picture, 8, 8);
    Screen.Selection.Region = Nation("CDV").Regions->Fetch(Redferry);
    EXPECT_LT(SplitRGBA(FindPicture(picture)->Color).Green, 200);
    RenderInfos.FrameCounter = 12;
    EXPECT_GT(SplitRGBA(FindPicture(picture)->Color).Green, 230);

    Nation("CDV").Slots[Slot::KnownRegions] = "";
    Nation("CDV").Military.KnownRegions.clear();
    EXPECT_FALSE(FindPicture(picture));
}

TEST_F(MainMap, APicturePutOnARegionLiesOnItsLayer) {
    const std::string picture = "RedAlt32.bmp";
    GameSim->Regions->GetItem(Redferry).AddDynGraphic({.Image = picture, .AltImage = picture, .Layer = 20});
    Draw();
    const auto sight = std::ranges::find(Loose, picture, [](const auto& thing) { return thing->Picture; });
    ASSERT_NE(sight, Loose.end());
    EXPECT_EQ((*sight)->Level, 20);
    EXPECT_FALSE((*sight)->Pickable) << "it has no hint";
}

TEST_F(MainMap, NeighboursToWhichPatrolsMayBarTheWayAreRedAsTheirHintsWarn) {
    const std::string picture = RegionDefs.Get(Redferry)->GetBitmapName();
    Save(picture, 8, 8);
    const int start = Rgn("Dustmarket");
    DeclareWar("CDV", "MRV");
    Nation("CDV").Regions->At(Redferry).SetControl(0);
    TGroup& army = Raise("CDV", start, {"LineBrigade"});
    SetSelGroup(&army);
    const auto isRed = [&] { return FindPicture(picture)->Color == MakeRGBA(255, 172, 156, 255); };
    EXPECT_FALSE(isRed());
    for (int patrol = 0; patrol < 40; ++patrol) Raise("MRV", start, {"CavalryBrigade"}).SetInStructure(true);
    army.ResetCaches();
    ASSERT_TRUE(army.HasOpMobility(Redferry));
    EXPECT_TRUE(isRed()) << "they may come out";
}

TEST_F(MainMap, TheRegionsInViewAreFoundWithoutSearching) {
    RenderInfos.ScreenWidth = RenderInfos.ScreenHeight = 400;
    const TRegionDef& def = *RegionDefs.Get(Redferry);
    RenderInfos.OffsetX = 200 - def.XC;
    RenderInfos.OffsetY = 200 - def.YC;
    Draw();
    EXPECT_TRUE(IsRegionInView(Redferry));
    EXPECT_FALSE(IsRegionInView(Rgn("Palmreach")));
    for (const TRegionDef* region : RegionDefs)
        EXPECT_EQ(IsRegionInView(region->UID), GameSim->IsExportedRegion(region->UID)) << region->Name;
}

TEST_F(MainMap, DrawingRollsNoDiceAndChangesNoGame) {
    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    Screen.Selection.Group = &army;
    const std::string before = SavedGameText();
    const auto seed = RandSeed;
    for (int frame = 0; frame < 30; ++frame, ++RenderInfos.FrameCounter) Draw();
    EXPECT_EQ(RandSeed, seed);
    EXPECT_EQ(SavedGameText(), before);
}
