// The pictures of the map: each region in summer and winter, cut from one painted sheet, and the small map.
#include "makegame/map/MapPictures.h"

#include "makegame/map/sheet/Sheet.h"
#include "makegame/pictures/Painting.h"
#include "makegame/pictures/kit/Lettering.h"
#include "makegame/pictures/kit/Parallel.h"
#include "platform/CodePage.h"
#include "platform/Digest.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <set>
#include <span>
#include <sstream>

namespace makegame {

namespace {

/// What the pictures were painted from, and their names.
constexpr const char* ManifestName = ".map";

/// Of the whole map, each in the size of its window.
struct TSmallMap {
    const char* Name;
    const TMapView& View;
    bool ShowsFirstHolders; ///< the story begins with them
};
constexpr TSmallMap SmallMaps[] = {
    {"Minimap.png", Minimap, false}, {"Warmap.png", WarMap, false}, {"StoryMap.png", StoryMap, true}};
/// The land without its nations, for colours of its own.
constexpr const char* LandMap = "LandMap.png";
/// Their names alone, for what lies on them in colour.
constexpr std::pair<const char*, const TMapView&> NameMaps[] = {{"WarmapNames.png", WarMap},
                                                                {"StoryMapNames.png", StoryMap}};

/// The lines round the lands of a small map, in pixels of the whole sheet.
constexpr double BorderWidth = 7, BorderInk = .6;

paint::TPoints PointsOf(const TSpots& spots) {
    paint::TPoints points;
    for (const TSpot spot : spots) points.push_back({spot.X.Real(), spot.Y.Real()});
    return points;
}

paint::TPoint PointOf(TPixel pixel) {
    return {double(pixel.X), double(pixel.Y)};
}

/// The upper left and the lower right corner of what the points cover.
std::pair<paint::TPoint, paint::TPoint> BoundsOf(const paint::TPoints& points) {
    paint::TPoint min = points.front(), max = min;
    for (const auto& [x, y] : points) {
        min = {std::min(min.X, x), std::min(min.Y, y)};
        max = {std::max(max.X, x), std::max(max.Y, y)};
    }
    return {min, max};
}

/// The accented letters of the code page also have their small ones 32 places on.
std::string InCapitals(std::string text) {
    for (char& character : text)
        if (const auto code = static_cast<unsigned char>(character);
            (code >= 'a' && code <= 'z') || (code >= 0xE0 && code != 0xF7 && code != 0xFF))
            character = static_cast<char>(code - 32);
    return text;
}

class TAtlasMaker {
public:
    TAtlasMaker(const TMapPlan& plan, const std::vector<paint::TNation>& nations)
        : Plan(plan), Nations(nations), Outlines(MakeOutlines(plan)), Places(MakePlaces(plan, Outlines)) {
        Atlas.Width = plan.Grid.Width * plan.Grid.CellSize;
        Atlas.Height = plan.Grid.Height * plan.Grid.CellSize;
        for (const std::string& line : plan.Title) Atlas.Title.push_back(platform::WesternToUtf8(line));
        for (int region = 0; region < std::ssize(plan.Regions); ++region) AddRegion(region);
        for (const auto& [region, other, line] : Outlines.Borders) {
            const paint::TPoints points = PointsOf(line);
            const auto [min, max] = BoundsOf(points);
            Atlas.Borders.push_back({&Atlas.Regions[region], &Atlas.Regions[other], points, min, max});
        }
        for (const auto& [region, line] : Outlines.Rivers)
            Atlas.Rivers.push_back({&Atlas.Regions[region], PointsOf(line)});
        for (std::size_t lane = 0; lane < plan.Lanes.size(); ++lane)
            if (plan.Lanes[lane].HasTrains) Atlas.Tracks.push_back(PointsOf(Places.Lanes[lane]));
        SettleTheUnclaimed();
        for (std::size_t region = 0; region < plan.Regions.size(); ++region) {
            const int colonist = HomeOf(plan.Regions[region].Colonist);
            FirstHolders.push_back(colonist >= 0 ? colonist : Atlas.Regions[region].Home);
        }
        Shapes = MakeShapes(plan, Outlines, Places).Regions;
    }

    paint::TAtlas Atlas;
    /// The homes of its regions, with the colonies of the first turn. On the other maps the game itself paints these,
    /// as they change hands.
    std::vector<int> FirstHolders;
    std::vector<TShape> Shapes;

private:
    void AddRegion(int index) {
        const TMapPlan::TRegion& source = Plan.Regions[index];
        const TPlaces::TRegion& places = Places.Regions[index];
        paint::TAtlas::TRegion& region = Atlas.Regions.emplace_back();
        region.Ground = &Plan.GroundOf(index);
        region.IsLand = region.Ground->Kind == GroundKind::Land;
        region.IsNamed = !source.IsOffMap();
        region.HasTown = source.HasTown;
        region.Name = platform::WesternToUtf8(region.IsLand ? InCapitals(source.Name) : source.Name);
        region.Outline = PointsOf(Outlines.Rings[index]);
        std::tie(region.Min, region.Max) = BoundsOf(region.Outline);
        region.Place = places.Name;
        if (region.IsNamed) region.NameLine = PointsOf(places.Name.Line);
        region.Middle = {places.Name.Middle.X.Real(), places.Name.Middle.Y.Real()};
        region.Hazard = PointOf(Places.SlotOf(index, Slot::Hazard));
        region.Town = PointOf(Places.SlotOf(index, Slot::Town)) + PointOf(TownShift);
        for (const TPixel slot : std::span(places.Slots).first(static_cast<int>(Slot::Siege))) // none beside the town
            region.Springs.push_back(region.Middle + (PointOf(slot) - region.Middle) * .7);
        region.Home = HomeOf(source.Nation);
    }

    int HomeOf(const std::string& tag) {
        const auto nation = std::find_if(Nations.begin(), Nations.end(), [&](const auto& n) { return n.Tag == tag; });
        if (nation == Nations.end()) return -1;
        const auto known = std::find(HomeTags.begin(), HomeTags.end(), tag);
        if (known != HomeTags.end()) return static_cast<int>(known - HomeTags.begin());
        HomeTags.push_back(tag);
        Atlas.Homes.push_back(nation->First);
        Atlas.HomesFromAfar.push_back(nation->FromAfar);
        return static_cast<int>(HomeTags.size()) - 1;
    }

    /// Land that nobody owns at first belongs to the homeland that lies round most of it.
    void SettleTheUnclaimed() {
        std::vector<std::map<int, std::size_t>> neighbours(Atlas.Regions.size());
        for (const auto& border : Atlas.Borders)
            for (const auto& [region, other] : {std::pair(border.A, border.B), {border.B, border.A}})
                if (region->IsLand && region->Home < 0 && other->Home >= 0)
                    neighbours[region - Atlas.Regions.data()][other->Home] += border.Line.size();
        for (std::size_t region = 0; region < neighbours.size(); ++region)
            if (const auto most = std::max_element(neighbours[region].begin(), neighbours[region].end(),
                                                   [](const auto& a, const auto& b) { return a.second < b.second; });
                most != neighbours[region].end())
                Atlas.Regions[region].Home = most->first;
    }

    const TMapPlan& Plan;
    const std::vector<paint::TNation>& Nations;
    TOutlines Outlines;
    TPlaces Places;
    std::vector<std::string> HomeTags;
};

/// The region's part of the sheet, with hard edges that reach a little over its border.
paint::TPicture Cut(const paint::TPicture& sheet, const paint::TAtlas::TRegion& region, const TPictureArea& area) {
    constexpr double overlap = 3; // less would leave gaps where the map is seen from afar
    const int width = area.Max.X - area.Min.X, height = area.Max.Y - area.Min.Y;
    paint::TPicture mask(width, height, CAIRO_FORMAT_A8), picture(width, height);
    {
        paint::TPen pen(mask);
        cairo_set_antialias(pen, CAIRO_ANTIALIAS_NONE);
        cairo_translate(pen, -area.Min.X, -area.Min.Y);
        pen.Poly(region.Outline, paint::Close::Yes);
        pen.FillAndKeep(paint::Ink);
        pen.Stroke(paint::Ink, 2 * overlap);
    }
    const unsigned char* const sheetBytes = cairo_image_surface_get_data(sheet.Surface());
    const std::ptrdiff_t stride = cairo_image_surface_get_stride(sheet.Surface());
    for (int y = 0; y < height; ++y) {
        const unsigned char* from = sheetBytes + (area.Min.Y + y) * stride + area.Min.X * 4;
        const unsigned char* shown = mask.Row(y);
        unsigned char* to = picture.Row(y);
        for (int x = 0; x < width; ++x, from += 4, to += 4)
            if (shown[x]) std::memcpy(to, from, 4);
    }
    picture.Changed();
    return picture;
}

/// The summer sheet with its nations in full colour. A thin blue on the yellow ground would be grey.
paint::TPicture MakeSmallMap(const paint::TPicture& sheet, const paint::TAtlas& atlas, int width, int height,
                             const std::vector<int>& holders = {}) {
    constexpr double paleness = .35, tint = .52; // paler than the forces that lie on it
    paint::TPicture picture(width, height);
    paint::TPen pen(picture);
    cairo_scale(pen, double(width) / atlas.Width, double(height) / atlas.Height);
    pen.Put(sheet, 0, 0);
    for (std::size_t index = 0; index < atlas.Regions.size(); ++index) {
        const paint::TAtlas::TRegion& region = atlas.Regions[index];
        if (!region.IsLand) continue;
        pen.Poly(region.Outline, paint::Close::Yes);
        if (const int holder = holders.empty() ? region.Home : holders[index]; holder >= 0) {
            pen.FillAndKeep(paint::White, paleness);
            pen.FillAndKeep(atlas.HomesFromAfar[holder], tint);
        }
        pen.Stroke(paint::Ink, BorderWidth, BorderInk);
    }
    return picture;
}

/// On a picture of all the land that is smaller than the atlas.
paint::TPoints OutlineOn(int width, int height, const paint::TAtlas& atlas, int region) {
    paint::TPoints outline;
    for (const auto& [x, y] : atlas.Regions[region].Outline)
        outline.push_back({x * width / atlas.Width, y * height / atlas.Height});
    return outline;
}

paint::TPicture EmptyPicture(const TPictureArea& box, int percent) {
    return {(box.Max.X - box.Min.X) * percent / 100, (box.Max.Y - box.Min.Y) * percent / 100};
}

/// The shape of regions on the war map, white, so that the game can colour it.
paint::TPicture MakeStamp(const paint::TAtlas& atlas, const std::vector<int>& regions, const TPictureArea& box,
                          double inside, double line, int percent) {
    paint::TPicture picture = EmptyPicture(box, percent);
    paint::TPen pen(picture);
    const auto larger = pen.At(0, 0, percent / 100.);
    cairo_translate(pen, -box.Min.X, -box.Min.Y);
    const auto addOutlines = [&] {
        for (const int region : regions)
            pen.Poly(OutlineOn(WarMap.Width, WarMap.Height, atlas, region), paint::Close::Yes);
    };
    // The line remains only round the whole.
    addOutlines();
    pen.Stroke(paint::White, 2 * line);
    addOutlines();
    cairo_set_operator(pen, CAIRO_OPERATOR_SOURCE);
    pen.Fill(paint::White, inside);
    return picture;
}

/// A region of the small map that takes the colour of whoever holds it: pale land with its relief, coast and borders.
paint::TPicture MakeHeldLand(const paint::TPicture& land, const paint::TAtlas& atlas, int region,
                             const TPictureArea& box, int percent) {
    constexpr double relief = .3;
    paint::TPicture picture = EmptyPicture(box, percent);
    paint::TPen pen(picture);
    const double larger = percent / 100.;
    cairo_translate(pen, -box.Min.X * larger, -box.Min.Y * larger);
    pen.Poly(OutlineOn(land.Width(), land.Height(), atlas, region), paint::Close::Yes);
    pen.FillAndKeep(paint::White);
    cairo_set_operator(pen, CAIRO_OPERATOR_ATOP);
    pen.Put(land, 0, 0, 1, relief);
    cairo_set_operator(pen, CAIRO_OPERATOR_OVER);
    pen.Stroke(paint::Ink, BorderWidth * land.Width() / atlas.Width, BorderInk);
    return picture;
}

std::string DigestOf(const TMapPlan& plan, const std::vector<paint::TNation>& nations, const std::string& painters) {
    std::ostringstream source;
    source << painters << "\n";
    for (const char* file : {"grid.txt", "regions.txt", "areas.txt", "ground.txt", "lanes.txt", "title.txt"})
        source << ReadBytes(Path(plan.Place.File).parent_path() / file);
    for (const TMapPlan::TRegion& region : plan.Regions)
        source << region.Nation << '/' << region.Colonist << region.HasTown << region.HasHarbour << region.HasSnow
               << " ";
    for (const paint::TNation& nation : nations) {
        source << nation.Tag;
        for (const paint::TColour& colour : {nation.First, nation.FromAfar})
            source << colour.Red << " " << colour.Green << " " << colour.Blue << " ";
    }
    return platform::Md5Hex(source.str());
}

/// As the game asks for them: "Winter_00012Region.png", "00012RegionStamp.png".
std::string PictureName(int region, std::string_view season, std::string_view kind = "") {
    const std::string uid = std::to_string(region), zeros(5 - std::min<std::size_t>(uid.size(), 5), '0');
    return std::string(season) + zeros + uid + "Region" + std::string(kind) + ".png";
}

TPictureArea StampBox(const TShape& shape, const TGrid& grid) {
    return WarMap.AreaOf(PictureAreaOf(shape, grid), grid);
}

std::vector<int> LandOf(const TMapPlan& plan, const TMapPlan::TArea& area) {
    std::vector<int> land;
    for (const int region : area.Regions)
        if (plan.GroundOf(region).Kind == GroundKind::Land) land.push_back(region);
    return land;
}

/// With that of its parts.
std::vector<int> AllLandOf(const TMapPlan& plan, const TMapPlan::TArea& area) {
    std::vector<int> land = LandOf(plan, area);
    for (const int part : area.SubAreas) {
        const std::vector<int> more = AllLandOf(plan, plan.Areas[part]);
        land.insert(land.end(), more.begin(), more.end());
    }
    return land;
}

/// The names of the theatres, in large quiet letters on the sea above their lands, where there is room.
void NameTheatres(paint::TPen& pen, const TMapPlan& plan, const std::vector<TShape>& regions) {
    constexpr int theatre = 1, halfName = 50, aboveCoast = 12, belowFrame = 16;
    const paint::TColour quietInk = paint::Rgb(0x3B3830); // solid, as some pages lay the names on a map that has them
    for (const TMapPlan::TArea& area : plan.Areas) {
        std::vector<TPictureArea> boxes;
        if (area.Level == theatre)
            for (const int region : AllLandOf(plan, area)) boxes.push_back(StampBox(regions[region], plan.Grid));
        if (boxes.empty()) continue;
        const int left = std::ranges::min(boxes, {}, [](const auto& box) { return box.Min.X; }).Min.X,
                  right = std::ranges::max(boxes, {}, [](const auto& box) { return box.Max.X; }).Max.X,
                  middle = (left + right) / 2;
        int coast = WarMap.Height;
        for (const TPictureArea& box : boxes)
            if (box.Min.X < middle + halfName && box.Max.X > middle - halfName) coast = std::min(coast, box.Min.Y);
        if (coast < aboveCoast + belowFrame) continue;
        paint::WriteOnArc(pen, platform::WesternToUtf8(InCapitals(area.Name)), middle, coast - aboveCoast,
                          {.Size = 14, .Paint = quietInk, .Space = 4});
    }
}

/// The names of seas that lead only to one other: merchant fleets lie there, on their way to lands beyond the map.
void NameOuterSeas(paint::TPen& pen, const TMapPlan& plan, const std::vector<TShape>& regions) {
    constexpr int halfName = 70, aboveSea = 7, belowTheatres = 46;
    for (int region = 0; region < std::ssize(regions); ++region) {
        std::set<int> neighbours(regions[region].Beyond.begin(), regions[region].Beyond.end());
        std::erase_if(neighbours, [&](int other) { return other < 0 || plan.Regions[other].IsOffMap(); });
        if (plan.Regions[region].IsOffMap() || plan.GroundOf(region).Kind == GroundKind::Land || neighbours.size() != 1)
            continue;
        const TPictureArea box = StampBox(regions[region], plan.Grid);
        paint::WriteOnArc(pen, platform::WesternToUtf8(plan.Regions[region].Name),
                          std::clamp((box.Min.X + box.Max.X) / 2, halfName, WarMap.Width - halfName),
                          std::max(box.Min.Y - aboveSea, belowTheatres),
                          {.Size = 12, .Face = paint::Face::Water, .Paint = paint::Rgb(0x14333F), .Space = .5});
    }
}

/// As near to the middle of its land as a name can stand without reaching over the border of another.
int PlaceBetweenBorders(TPixel middle, int halfName, const TMapPlan& plan, const std::vector<int>& land) {
    constexpr int farthest = 30;
    const auto isForeign = [&](int x) {
        const int region =
            plan.Grid.At(x * plan.Grid.Width / WarMap.Width, middle.Y * plan.Grid.Height / WarMap.Height);
        return region >= 0 && plan.GroundOf(region).Kind == GroundKind::Land && std::ranges::count(land, region) == 0;
    };
    for (int shift = 0; shift <= farthest; ++shift)
        for (const int x : {middle.X + shift, middle.X - shift})
            if (!isForeign(x - halfName) && !isForeign(x + halfName)) return x;
    return middle.X;
}

/// Writes an area's name; one with a single region is better known by that region's.
void NameArea(paint::TPen& pen, const TMapPlan& plan, const TAreaOutline& outline) {
    constexpr int letter = 8;
    const std::vector<int> land = LandOf(plan, plan.Areas[outline.Area]);
    const std::string& name = land.size() == 1 ? plan.Regions[land.front()].Name : plan.Areas[outline.Area].Name;
    const TPixel middle{(outline.Box.Min.X + outline.Box.Max.X) / 2, (outline.Box.Min.Y + outline.Box.Max.Y) / 2};
    const int halfName = int(name.size()) * letter / 2;
    paint::WriteOnArc(pen, platform::WesternToUtf8(name), PlaceBetweenBorders(middle, halfName, plan, land),
                      middle.Y + 5, {.Size = 14, .Space = .5, .Halo = paint::Paper, .Band = paint::Paper});
}

/// The names of the mid areas, their theatres and the outer seas.
void NameAreas(paint::TPicture& picture, const TMapPlan& plan, const std::vector<TShape>& regions) {
    paint::TPen pen(picture);
    const double scale = double(picture.Width()) / WarMap.Width;
    const auto stay = pen.At(0, 0, scale);
    NameTheatres(pen, plan, regions);
    NameOuterSeas(pen, plan, regions);
    for (const TAreaOutline& outline : AreaOutlines(plan, regions)) NameArea(pen, plan, outline);
}

/// What the mouse hits of an area: its land, and its name, which may lie on the water between islands.
paint::TPicture MakeAreaStamp(const paint::TAtlas& atlas, const TMapPlan& plan, const TAreaOutline& outline,
                              int percent) {
    constexpr double inside = .6, line = 1.5;
    paint::TPicture picture =
        MakeStamp(atlas, LandOf(plan, plan.Areas[outline.Area]), outline.Box, inside, line, percent);
    paint::TPen pen(picture);
    const auto larger = pen.At(0, 0, percent / 100.);
    cairo_translate(pen, -outline.Box.Min.X, -outline.Box.Min.Y);
    NameArea(pen, plan, outline);
    return picture;
}

} // namespace

TPictureArea TMapView::AreaOf(const TPictureArea& area, const TGrid& grid) const {
    const TPixel min = PlaceOf(area.Min, grid), max = PlaceOf(area.Max, grid);
    return {min, {max.X + 1, max.Y + 1}};
}

std::vector<TAreaOutline> AreaOutlines(const TMapPlan& plan, const std::vector<TShape>& regions) {
    constexpr int midArea = 0, markSize = 34, belowName = 14;
    const auto widthOf = [](const TPictureArea& box) { return box.Max.X - box.Min.X; };
    std::vector<TAreaOutline> outlines;
    for (int uid = 0; uid < std::ssize(plan.Areas); ++uid) {
        const std::vector<int> land = LandOf(plan, plan.Areas[uid]);
        if (plan.Areas[uid].Level != midArea || land.empty()) continue;
        TPictureArea whole = StampBox(regions[land[0]], plan.Grid), widest = whole;
        for (const int region : land) {
            const TPictureArea box = StampBox(regions[region], plan.Grid);
            whole = {{std::min(whole.Min.X, box.Min.X), std::min(whole.Min.Y, box.Min.Y)},
                     {std::max(whole.Max.X, box.Max.X), std::max(whole.Max.Y, box.Max.Y)}};
            if (widthOf(box) > widthOf(widest)) widest = box;
        }
        // In the middle, as the sign would hang over the border from where the town lies.
        outlines.push_back(
            {uid,
             "Area_" + ShortName(plan.Areas[uid].Name) + ".png",
             whole.Min,
             {(widest.Min.X + widest.Max.X - markSize) / 2, (widest.Min.Y + widest.Max.Y - markSize) / 2 + belowName},
             whole});
    }
    return outlines;
}

/// The line round an area: wide for the one that is chosen. Where two areas meet, both have theirs.
struct TAreaLine {
    std::string_view Name;
    double Width;
};
constexpr TAreaLine AreaLines[] = {{"_Ring", 3}, {"_Border", 1.25}};
constexpr int RingWidth = 3; ///< the room that they take beyond the area's own picture
std::string LineRound(const TAreaOutline& outline, const TAreaLine& line) {
    return outline.Picture.substr(0, outline.Picture.rfind('.')) + std::string(line.Name) + ".png";
}
TPictureArea RingBox(const TAreaOutline& outline) {
    const auto [min, max] = outline.Box;
    return {{min.X - RingWidth, min.Y - RingWidth}, {max.X + RingWidth, max.Y + RingWidth}};
}

void ListMapPictures(const TMapPlan& plan, const std::vector<TShape>& regions, TPictureList& list) {
    const auto add = [&](const std::string& name, int width, int height, const TPlace& place) {
        list.Add({.Name = name, .Function = std::string(MapPainter), .Width = width, .Height = height, .Place = place});
    };
    const auto addBox = [&](const std::string& name, const TPictureArea& box, const TPlace& place) {
        add(name, box.Max.X - box.Min.X, box.Max.Y - box.Min.Y, place);
    };
    for (const auto& [name, view, showsFirstHolders] : SmallMaps) add(name, view.Width, view.Height, plan.Place);
    for (const auto& [name, view] : NameMaps) add(name, view.Width, view.Height, plan.Place);
    add(LandMap, WarMap.Width, WarMap.Height, plan.Place);
    for (int region = 0; region < std::ssize(regions); ++region) {
        const TPlace& place = plan.Regions[region].Place;
        const TPictureArea box = PictureAreaOf(regions[region], plan.Grid);
        addBox(PictureName(region, ""), box, place);
        if (plan.Regions[region].HasSnow) addBox(PictureName(region, "Winter_"), box, place);
        for (const char* kind : {"Stamp", "Held"})
            addBox(PictureName(region, "", kind), StampBox(regions[region], plan.Grid), place);
    }
    for (const TAreaOutline& outline : AreaOutlines(plan, regions)) {
        addBox(outline.Picture, outline.Box, plan.Areas[outline.Area].Place);
        for (const TAreaLine& line : AreaLines)
            addBox(LineRound(outline, line), RingBox(outline), plan.Areas[outline.Area].Place);
    }
}

namespace {

class TMapPainter {
public:
    TMapPainter(const TMapPlan& plan, const std::vector<paint::TNation>& nations, const Path& folder)
        : Plan(plan), Nations(nations), Maker(plan, nations), Folder(folder) {}

    std::set<std::string> Names; ///< of what has been painted

    void PaintRegions() {
        const paint::TSheet painter(Atlas);
        const paint::TPicture summer = painter.Paint(paint::Season::Summer),
                              winter = painter.Paint(paint::Season::Winter);
        ForEachRegion([&](int region) {
            const auto write = [&](const char* prefix, const paint::TPicture& sheet) {
                Write(PictureName(region, prefix),
                      Cut(sheet, Atlas.Regions[region], PictureAreaOf(Shapes[region], Plan.Grid)));
            };
            write("", summer);
            // Where it never snows, harsh weather is a storm or a drought, and the summer's picture shows.
            if (Plan.Regions[region].HasSnow) write("Winter_", winter);
        });
    }

    /// The names of the regions would be too small to read on them, as would what stands round the map's own name.
    void PaintSmallMaps() {
        TAtlasMaker unnamed(Plan, Nations);
        for (auto& region : unnamed.Atlas.Regions) region.IsNamed = false;
        const std::vector<std::string> title{Atlas.Title[1]};
        unnamed.Atlas.Title = title;
        const paint::TSheet painter(unnamed.Atlas);
        const paint::TPicture titled = painter.Paint(paint::Season::Summer);
        unnamed.Atlas.Title.clear();
        const paint::TPicture untitled = painter.Paint(paint::Season::Summer);
        ForEachSize(SmallMaps, [&](const TSmallMap& small, int percent) {
            const bool hasWords = small.View.Width >= StoryMap.Width;
            paint::TPicture map = MakeSmallMap(hasWords ? titled : untitled, Atlas, small.View.Width * percent / 100,
                                               small.View.Height * percent / 100,
                                               small.ShowsFirstHolders ? Maker.FirstHolders : std::vector<int>());
            if (hasWords) NameAreas(map, Plan, Shapes);
            Write(NameAt(small.Name, percent), map);
        });
        unnamed.Atlas.Title = title;
        for (auto& region : unnamed.Atlas.Regions) region.Home = -1;
        const paint::TPicture unclaimed = paint::TSheet(unnamed.Atlas).Paint(paint::Season::Summer);
        for (const int percent : PaintedSizes) {
            const paint::TPicture land =
                MakeSmallMap(unclaimed, unnamed.Atlas, WarMap.Width * percent / 100, WarMap.Height * percent / 100);
            Write(NameAt(LandMap, percent), land);
            ForEachRegion([&](int region) {
                Write(NameAt(PictureName(region, "", "Held"), percent),
                      MakeHeldLand(land, Atlas, region, StampBox(Shapes[region], Plan.Grid), percent));
            });
        }
        ForEachSize(NameMaps, [&](const std::pair<const char*, const TMapView&>& map, int percent) {
            paint::TPicture names(map.second.Width * percent / 100, map.second.Height * percent / 100);
            NameAreas(names, Plan, Shapes);
            Write(NameAt(map.first, percent), names);
        });
    }

    void PaintStamps() {
        ForEachRegion([&](int region) {
            WriteStamp(PictureName(region, "", "Stamp"), {region}, StampBox(Shapes[region], Plan.Grid), .5);
        });
        const std::vector<TAreaOutline> outlines = AreaOutlines(Plan, Shapes);
        paint::InParallel(static_cast<int>(outlines.size()), [&](int area) {
            const TAreaOutline& outline = outlines[area];
            const std::vector<int> land = LandOf(Plan, Plan.Areas[outline.Area]);
            for (const int percent : PaintedSizes)
                Write(NameAt(outline.Picture, percent), MakeAreaStamp(Atlas, Plan, outline, percent));
            for (const TAreaLine& line : AreaLines)
                WriteStamp(LineRound(outline, line), land, RingBox(outline), 0, line.Width);
        });
    }

private:
    /// Calls draw(map, percent).
    template <class Maps, class Function>
    static void ForEachSize(const Maps& maps, const Function& draw) {
        constexpr int sizes = std::size(PaintedSizes);
        paint::InParallel(static_cast<int>(std::size(maps)) * sizes,
                          [&](int i) { draw(maps[i / sizes], PaintedSizes[i % sizes]); });
    }

    void ForEachRegion(const std::function<void(int)>& draw) const {
        paint::InParallel(static_cast<int>(Shapes.size()), draw);
    }

    void Write(const std::string& name, const paint::TPicture& picture) {
        WriteBytes(Folder / name, AsPng(picture));
        const std::lock_guard lock(Writing);
        Names.insert(name);
    }

    void WriteStamp(const std::string& name, const std::vector<int>& regions, const TPictureArea& box, double inside,
                    double line = 1.5) {
        for (const int percent : PaintedSizes)
            Write(NameAt(name, percent), MakeStamp(Atlas, regions, box, inside, line, percent));
    }

    const TMapPlan& Plan;
    const std::vector<paint::TNation>& Nations;
    const TAtlasMaker Maker;
    const paint::TAtlas& Atlas = Maker.Atlas;
    const std::vector<TShape>& Shapes = Maker.Shapes;
    const Path& Folder;
    std::mutex Writing;
};

} // namespace

void PaintMap(const TMapPlan& plan, const std::vector<paint::TNation>& nations, const Path& folder,
              const std::string& painters) {
    const std::string digest = DigestOf(plan, nations, painters);
    std::istringstream earlier(exists(folder / ManifestName) ? ReadBytes(folder / ManifestName) : "");
    std::string earlierDigest;
    std::vector<std::string> earlierNames;
    earlier >> earlierDigest;
    for (std::string name; earlier >> name;) earlierNames.push_back(name);
    if (digest == earlierDigest &&
        std::all_of(earlierNames.begin(), earlierNames.end(), [&](const auto& name) { return exists(folder / name); }))
        return;
    for (const std::string& name : earlierNames) remove(folder / name);

    TMapPainter painter(plan, nations, folder);
    painter.PaintRegions();
    painter.PaintSmallMaps();
    painter.PaintStamps();
    std::string manifest = digest + "\n";
    for (const std::string& name : painter.Names) manifest += name + "\n";
    WriteBytes(folder / ManifestName, manifest);
}

} // namespace makegame
