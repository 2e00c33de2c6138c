// What never changes about a region: its name, place, outline, terrain and links.
#pragma once

#include "foundation/URecords.h"
#include "foundation/maths/UGeometry.h"
#include "rules/UDoodadDef.h"
#include "world/URegionTypes.h"

class DataFile;
class TTerrainDef;
class TTradeAreaInfo;

/// The deepest search for neighbours that is kept.
inline constexpr int MaxRegionListDepth = 9;

class TRegionDef {
public:
    static constexpr int OffMapKind = 1;

    int UID = 0;
    int Kind = 0;
    std::string Name; ///< as shown: the alias "RegionName<UID>" holds over the file
    std::string FileName;
    int TerrainType = 0; ///< as in the file; the rules ask GetTerrainType
    int StraitBlock = 0; ///< not 0: takes part in the blocking of straits

    // --- Neighbours
    TRegionLinks Links;
    std::vector<int> AdjacencyList; ///< a ring along the outline; -1 where there is no neighbour
    TDoubleList TransLinks;         ///< a value for each target region

    // --- Shape and pictures, in map pixels
    int X = 0, Y = 0;   ///< top left corner of the picture
    int XC = 0, YC = 0; ///< centre: distances are measured from here
    int PolyMinX = 0, PolyMinY = 0, PolyMaxX = 0, PolyMaxY = 0, PolyWidth = 0, PolyHeight = 0;
    int DrawMinX = 0, DrawMinY = 0, DrawMaxX = 0, DrawMaxY = 0; ///< the outline's box with all decorations
    TListCoo Polygon;
    TSegments PolygonEdges;
    TTriangles Triangles;
    TListCoo DisplaySlots; ///< where counters, structures and marks are drawn
    TDoodads Doodads;
    std::string Bitmap, WinterBmp; ///< may be empty; see GetBitmapName
    int SprFacing = 0;             ///< eighths of a turn
    int FixedSprite = 0;

    // --- Where the region belongs; set by the areas, the weather, the economy and the colonies
    int GrandArea = NoUID, MidArea = NoUID, OverlayArea = NoUID, WeatherArea = NoUID, ColonialArea = NoUID;
    TTradeAreaInfo* TradeArea = nullptr;
    bool IsMarket = false;                   ///< merchant fleets here give access to TradeAreas
    std::vector<TTradeAreaInfo*> TradeAreas; ///< those that have it as a market region

    // --- The regions within 1 to 9 steps, at index steps - 1; read through TRegionDefs::GetRegionsList
    std::array<std::string, MaxRegionListDepth> RegionListText;
    std::array<std::vector<int>, MaxRegionListDepth> RegionListCache;

    bool IsOffMap() const { return Kind == OffMapKind; }

    /// The terrain of the last dynamic image of the game in play that has one, else the file's.
    int GetTerrainType() const;
    void SetTerrainType(int type) { TerrainType = type; }
    const TTerrainDef* GetTerrainDef() const;

    const std::string& GetBitmapName();
    const std::string& GetWinterBitmapName();
    int GetFacingAngle() const { return 45 * SprFacing; }

    bool Contains(int x, int y) const;
    /// Widens the drawing box to hold a picture at this place.
    void MakeRoomFor(std::string_view image, int x, int y);

    /// Reads all but the lists of near regions. `source` names the file or the cached record in log lines.
    enum class From : bool { File, Cache };
    void Read(const DataFile& file, std::string_view source, From from); // world/map/URegionDef_Read.cpp
    /// For the map editor: reads the display slots from the region's file again.
    void ReloadDisplaySlots();
    /// Where the map editor first looks for that file.
    std::string GetEditorFilePath() const;
};
