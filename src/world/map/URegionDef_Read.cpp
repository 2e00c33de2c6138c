// Reads one region from its file, or from its record in "Regions.Cached".
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "settings/USettings.h"
#include "world/map/URegionDef.h"

namespace {

constexpr const char* Loader = "TListRegionDefs.Create";
constexpr int LastFacing = 7;

int Scaled(int coordinate) {
    return PercentOf(coordinate, sysMapCoordinatesCoeff);
}

/// The values of Key0, Key1 and so on, up to the first that is missing.
std::vector<std::string_view> NumberedValues(const DataFile& file, std::string_view key) {
    std::vector<std::string_view> values;
    while (const auto value = file.Find(Concat(key, values.size()))) values.push_back(*value);
    return values;
}

TCoo ReadPoint(std::string_view text) {
    Fields fields(text);
    return {Scaled(fields.NextInt()), Scaled(fields.NextInt()), Scaled(fields.NextInt())};
}

TTriangle ReadTriangle(std::string_view text) {
    Fields fields(text);
    auto next = [&] { return static_cast<float>(double(fields.NextFloat()) * sysMapCoordinatesCoeff / 100); };
    TTriangle triangle;
    for (TVertex& corner : triangle) corner = {next(), next(), next()};
    return triangle;
}

TListCoo ReadDisplaySlots(const DataFile& file, std::string_view source) {
    const std::optional<int> count = ParseInt(file.Text("DisplayNb"));
    if (!count) LogMsg({Loader, "Display Nb is not a numeric in file", source}, Critical);

    TListCoo slots;
    // Each slot takes a line, whatever the count claims.
    for (int slot = 0; slot < std::min(count.value_or(0), CountOf(file.GetLines())); ++slot) {
        const auto text = file.Find(Concat("Coo", slot));
        if (!text) LogMsg({Loader, "Undefined Coordinate #", slot, "into file", source}, Critical);
        if (text && !text->empty()) slots.push_back(ReadPoint(*text));
    }
    return slots;
}

struct TRegionReader {
    TRegionDef& Def;
    const DataFile& File;
    std::string_view Source;
    bool Cached;

    std::string Required(std::string_view key, const char* where = "in file") const {
        if (!File.Has(key)) LogMsg({Loader, "Failed to retrieve key", key, where, Source}, Critical);
        return File.Text(key);
    }

    void ReadIdentityAndPlace() const {
        bool allNumbers = true;
        auto number = [&](const std::string& text) {
            allNumbers = allNumbers && IsInteger(text);
            return StrToIntDef(text, 0);
        };
        Def.UID = number(Required("UID", Cached ? "in record" : "in file"));
        const std::string name = Required("Name");
        const std::string shownName = TFileParser::GetAlias(Concat("RegionName", Def.UID), EmptyWhenAbsent::Yes);
        Def.Name = shownName.empty() ? name : shownName;
        Def.FileName = File.Text("FileName", name);

        Def.X = Scaled(number(Required("x")));
        Def.Y = Scaled(number(Required("y")));
        Def.XC = Scaled(number(Required("xc")));
        Def.YC = Scaled(number(Required("yc")));
        if (!allNumbers) LogMsg({Loader, "x, y, xc, yc or UID is not a numeric in file", Source}, Critical);
    }

    void ReadPictures() const {
        Def.Bitmap = Cached ? Required("Bitmap") : File.Text("Bitmap");
        Def.WinterBmp = File.Text("WinterBmp", Def.Bitmap);
        if (Cached && !File.Has("WinterBmp"))
            LogMsg({Loader, "Failed to retrieve key", "WinterBmp", "in file, reverting to standard bitmap", Source});

        Def.FixedSprite = File.Int("FixedSprite");
        Def.SprFacing = File.Int("SprFacing");
        if (Def.SprFacing < 0 || Def.SprFacing > LastFacing) {
            Def.SprFacing = 1;
            LogMsg({Loader, "Erroneous Sprite Facing for region (UID/Name)", Def.UID, Def.Name, ", reverting to 1"});
        }
    }

    void ReadTerrain() const {
        Def.Kind = File.Int("Kind");
        Def.StraitBlock = File.Int("StraitBlock");
        Def.TerrainType = File.Int("TerrainType");
        if (Def.TerrainType < 0) {
            Def.TerrainType = 0;
            LogMsg({Loader, "Erroneous Terrain Type for region (UID/Name)", Def.UID, Def.Name, ", reverting to 0"},
                   Error);
        }
    }

    void ReadShape() const {
        Def.DisplaySlots = ReadDisplaySlots(File, Source);
        for (const std::string_view text : NumberedValues(File, "Poly")) Def.Polygon.push_back(ReadPoint(text));
        Def.PolygonEdges = Def.Polygon.ToSegments(ClosedOutline::Yes);
        for (const std::string_view text : NumberedValues(File, "Triangle"))
            Def.Triangles.push_back(ReadTriangle(text));

        Def.DrawMinX = Def.PolyMinX = Scaled(File.Int("PolyMinX"));
        Def.DrawMinY = Def.PolyMinY = Scaled(File.Int("PolyMinY"));
        Def.DrawMaxX = Def.PolyMaxX = Scaled(File.Int("PolyMaxX"));
        Def.DrawMaxY = Def.PolyMaxY = Scaled(File.Int("PolyMaxY"));
        Def.PolyWidth = Def.PolyMaxX - Def.PolyMinX;
        Def.PolyHeight = Def.PolyMaxY - Def.PolyMinY;
    }

    void ReadDoodads() const {
        for (const std::string_view text : NumberedValues(File, "Doodad")) {
            const TDoodad& doodad = Def.Doodads.emplace_back(GetIntField(text, 1), Scaled(GetIntField(text, 2)),
                                                             Scaled(GetIntField(text, 3)));
            if (!doodad.Def) continue;
            Def.MakeRoomFor(doodad.Def->ImageID, doodad.X, doodad.Y);
            if (!doodad.Def->AltImageID.empty()) Def.MakeRoomFor(doodad.Def->AltImageID, doodad.X, doodad.Y);
        }
    }

    void ReadLinks() const {
        for (const std::string_view text : NumberedValues(File, "Adjacency")) {
            const int neighbour = StrToIntDef(text, 0);
            Def.AdjacencyList.push_back(neighbour);
            if (neighbour != NoUID && !Def.Links.FindByUID(neighbour)) Def.Links.AddLink(neighbour);
        }
        for (const std::string_view text : NumberedValues(File, "JumpLink")) {
            const TIntPair jump = GetIntPair(text);
            TRegionLink* link = Def.Links.FindByUID(jump.First);
            (link ? *link : Def.Links.AddLink(jump.First)).Kind = jump.Second;
        }
        for (const std::string_view text : NumberedValues(File, "TransLink"))
            Def.TransLinks.Add(GetIntField(text, 1), GetIntField(text, 2));
    }
};

} // namespace

void TRegionDef::Read(const DataFile& file, std::string_view source, From from) {
    const TRegionReader reader{*this, file, source, from == From::Cache};
    reader.ReadIdentityAndPlace();
    reader.ReadPictures();
    reader.ReadTerrain();
    reader.ReadShape();
    reader.ReadDoodads();
    reader.ReadLinks();
}

std::string TRegionDef::GetEditorFilePath() const {
    return JoinPath(RegionsFolder, Concat(UID, Name, ".rgn"));
}

void TRegionDef::ReloadDisplaySlots() {
    const std::string path = GetEditorFilePath();
    if (FileExists(path)) DisplaySlots = ReadDisplaySlots(DataFile(path), path);
}
