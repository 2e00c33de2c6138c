// The display list: all that a frame shows, as things and their slaves. It is made anew for each frame, and nothing
// may keep a pointer into it beyond that frame.
#pragma once

#include "drawing/UFold.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/UFrontEndVars.h"
#include "foundation/maths/UGeometry.h"
#include "foundation/texts/UMarkup.h"

#include <memory>
#include <variant>

class TThing;
class TListThings;

inline constexpr std::string_view NoPicture = "NothingBitmap.bmp";

namespace Level {
inline constexpr int FirstOnScreen = FirstScreenLayer;
inline constexpr int Window = 90;
inline constexpr int Dragged = 199;
inline constexpr int ToolTip = 201;
} // namespace Level

inline constexpr int DeriveTick = -1; ///< the animation runs with the frames and the place on the screen
inline constexpr int Unset = std::numeric_limits<int>::min();
inline constexpr int NaturalSize = 100;

// --- What a slave draws when it is no picture

struct TDrawText {
    std::string Text, FontID;
    TColor Color = colWhite;
    int Scale = NaturalSize;
};
struct TDrawRectangle {
    int Width = 0, Height = 0; ///< never zoomed
    TColor Outline = colTransparent, Fill = colTransparent;
    std::string Texture = std::string(NoPicture); ///< covers the fill, repeated, and is never zoomed
};
struct TDrawLine {
    TPoint From, To;
    TColor Color = colWhite;
};
struct TDrawSegments {
    std::shared_ptr<const TSegments> Segments; ///< in screen points, each with its picture and colour
    int Thickness = 1;
    bool FirstImageOnly = false;
    bool IsBrushed = false; ///< the picture is a dot, drawn out along each line: ends and bends are round
};
struct TDrawTexture {
    const TTriangles* Triangles = nullptr; ///< in map points; it must outlive the frame
    TColor Color = colWhite;
    TRect Frame; ///< over which the texture is stretched, in map points
    std::string Texture = std::string(NoPicture);
};
struct TPieSlice {
    TColor Color = colWhite;
    double Share = 0; ///< of the full circle
    bool operator==(const TPieSlice&) const = default;
};
struct TDrawPie { ///< around the slave's place
    int Radius = 0;
    std::vector<TPieSlice> Slices;
    TColor Edge = colWhite;
    int EdgeWidth = 0, Triangles = 32;
    bool operator==(const TDrawPie&) const = default;
};
/// Draws nothing: the view is centred on a point of the map; -1 leaves that direction alone.
struct TMoveView {
    int X = -1, Y = -1;
};
/// std::monostate: the picture.
using TDrawing = std::variant<std::monostate, TDrawText, TDrawRectangle, TDrawLine, TDrawSegments, TDrawTexture,
                              TDrawPie, TMoveView>;

/// A part of a thing, placed from the thing's corner.
struct TSlaveThing {
    int UID = NoUID;
    std::string Picture = std::string(NoPicture); ///< may end in "|" and a frame number
    int X = 0, Y = 0;
    bool HasEvent = false; ///< the mouse can hit it
    TColor Color = colWhite;
    int Scale = NaturalSize;
    bool Mirror = false;
    bool Filtered = false;
    bool Joined = false; ///< others beside it end at the same edge
    int AnimTick = DeriveTick;
    TFold Fold; ///< of the picture
    TDrawing Drawing;
};

/// Where a panel keeps the places of its texts.
class TFrontEndLayout {
public:
    /// Both Unset when there is no such place.
    virtual void GetVariousCoo(int index, int& x, int& y) const = 0;
    virtual int GetWidth() const = 0;

protected:
    ~TFrontEndLayout() = default;
};

struct TTextFormat {
    int CooIndex = 0; ///< the place in the panel's layout, unless X and Y are set
    int X = Unset, Y = Unset;
    std::string Text = "InvalidString";
    std::string FontID = Font::Text;
    TColor Color = colWhite;
    bool Shadow = false, Emboss = false;
    bool CentreInWidth = false; ///< map texts: within Width, from X on
    bool Centre = false;
    bool RightAlign = false; ///< X is the right end
    int Scale = NaturalSize;
    int Width = 0; ///< to centre in; 0 is the panel's
    int Right = Unset;
    std::string Tooltip;
};

/// What a thing is made from:  list.Add<TThing>({.X = 10, .Y = 20, .Picture = "Frame.png", .Level = 95})
struct TThingStruc {
    int X = 0, Y = 0; ///< map points below Level::FirstOnScreen, else pixels of the window
    int UID = NoUID;  ///< NewUID takes a system UID
    int FrontEndUID = NoUID;
    int Subspace = NoUID; ///< what can be picked needs one
    int Angle = 0;
    std::string Picture = std::string(NoPicture);
    int Level = 0;
    int AnimTick = DeriveTick;
    bool Pickable = false;
    TColor Color = colWhite;
    int Scale = NaturalSize;
};

class TThing {
public:
    /// Logs a critical line for what lacks its picture, UID or subspace, and makes the thing all the same.
    explicit TThing(const TThingStruc& from);
    TThing(const TThing&) = delete;
    virtual ~TThing() = default;

    int UID, FrontEndUID, Subspace;
    std::string Picture;
    TColor Color;
    int Level, AnimTick, X, Y, Angle, Scale;
    bool Pickable;
    bool Dragged = false;
    int Zoom = NaturalSize; ///< of what is no part of the map: its place and all its measures count before it
    TFold Fold;             ///< of its picture
    std::vector<TSlaveThing> Slaves;
    const TFrontEndLayout* Layout = nullptr; ///< of the panel that it shows

    /// Logged when the media library lacks the picture.
    void SetBitmap(std::string_view picture);
    int GetWidth() const;
    int GetHeight() const;
    /// It stays in the list for those who hold it, but can't be seen or clicked.
    void Hide();

    // --- Slaves. A reference is good until the next slave is added.
    TSlaveThing& AddSprite(int x, int y, std::string_view picture, TColor color = colWhite);
    /// At a place of the panel's layout; nothing without one.
    TSlaveThing* AddSlave(int cooIndex, std::string_view picture, TColor color = colWhite);
    struct Image {
        bool HasEvent = false;
        int UID = NoUID;
        bool Centre = false; ///< x and y are its middle
        int Scale = NaturalSize;
        bool Mirror = false;
        int AnimTick = DeriveTick;
        TColor Color = colWhite;
    };
    TSlaveThing& AddImage(std::string_view picture, int x, int y, const Image& options);
    TSlaveThing& AddImage(std::string_view picture, int x, int y) { return AddImage(picture, x, y, Image()); }
    /// Nothing is seen of it, but the mouse hits `uid` on a line of text there.
    void AddSupport(int uid, int x, int y, int width);
    TSlaveThing& AddRectangle(int x, int y, int width, int height, TColor outline, TColor fill);
    TSlaveThing& AddLine(int x1, int y1, int x2, int y2, TColor color);
    TSlaveThing& AddSegmentList(std::shared_ptr<const TSegments> segments, int thickness, bool firstImageOnly = false);
    TSlaveThing& AddStrokes(std::shared_ptr<const TSegments> segments, int thickness);
    TSlaveThing& AddTexture(TDrawTexture texture, int x = 0, int y = 0);
    TSlaveThing& AddPieChart(int uid, int x, int y, TDrawPie pie);
    TSlaveThing& AddText(std::string_view text, std::string_view fontID, int x, int y, TColor color);
    struct TextLook {
        bool Shadow = false, Emboss = false;
        int Scale = NaturalSize;
    };
    /// The copies for emboss and shadow come first.
    TSlaveThing& AddFormattedText(std::string_view text, std::string_view fontID, int x, int y, TColor color,
                                  const TextLook& look);

    // --- Texts at the places of a panel's layout (FEE) and on the map (GME)
    void AddFEETextFormatted(const TTextFormat& format);
    void AddGMEText(const TTextFormat& format);
};

/// What game elements stand for, and what their two ids then mean.
namespace EltType {
inline constexpr std::string_view None = "{None}";                     ///< no object
inline constexpr std::string_view Group = "{Group}";                   ///< faction
inline constexpr std::string_view GroupMM = "{GroupMM}";               ///< faction; on the minimap
inline constexpr std::string_view Unit = "{Unit}";                     ///< group, faction
inline constexpr std::string_view SubUnit = "{SubUnit}";               ///< unit, faction
inline constexpr std::string_view SubModel = "{SubModel}";             ///< unit definition, faction
inline constexpr std::string_view UnitDef = "{UnitDef}";               ///< panel; its UID is that of a row
inline constexpr std::string_view Structure = "{Structure}";           ///< region, faction; nothing in a panel
inline constexpr std::string_view StructEco = "{StructEco}";           ///< panel, or region and faction
inline constexpr std::string_view CountryScape = "{CountryScape}";     ///< region, faction
inline constexpr std::string_view Capital = "{Capital}";               ///< region, faction
inline constexpr std::string_view RegionDecision = "{RegionDecision}"; ///< panel; its UID is that of a row
inline constexpr std::string_view Resource = "{Resource}";
inline constexpr std::string_view Ability = "{Ability}"; ///< group, faction
inline constexpr std::string_view Faction = "{Faction}"; ///< nothing in the picker, else the main bar
inline constexpr std::string_view File = "{File}";
inline constexpr std::string_view Message = "{Message}";
} // namespace EltType

/// A thing that stands for an object of the game; commands read it back on hover, click and drop.
class TGameElt : public TThing {
public:
    using TThing::TThing;
    std::string EltType = std::string(::EltType::None);
    int Parent = NoUID, Supar = NoUID;
};

/// A panel.
class TFrontEndElt : public TThing {
public:
    using TThing::TThing;
    std::string KindTag = std::string(EltType::Unit); ///< the kinds of game elements that may be dropped on it
    int Capacity = 0;
    int ItemCount = NoUID; ///< NoUID: it keeps no list, and is never full
    TListCoo ElementCoords;
    std::string Name;

    /// Outside the list: a critical line, and the first.
    const TCoo& GetCooElt(int index) const;
    bool AcceptsDrop(std::string_view kind) const;
};

class TListThings {
public:
    template <class Thing>
    Thing& Add(const TThingStruc& from) {
        auto thing = std::make_unique<Thing>(from);
        Thing& added = *thing;
        if (added.Level >= Level::FirstOnScreen) added.Zoom = Zoom;
        Things.push_back(std::move(thing));
        return added;
    }
    int Zoom = NaturalSize; ///< of what is added from now on and is no part of the map

    void Clear() { Things.clear(); }
    int Count() const { return CountOf(Things); }
    TThing& Get(int index) const { return *Things.at(index); }

    /// Takes over all things of the other list, which is empty afterwards.
    void Merge(TListThings& other);
    enum class Seek : bool { Pickable, All };
    /// What can be picked comes first: the mark of a force on the small map has the UID of its counter and of its tab.
    TThing* FindByUID(int uid, Seek seek) const;
    /// Among those that the mouse can hit.
    const TSlaveThing* FindSlaveByUID(int uid) const;
    /// The thing to which that one belongs.
    const TThing* FindOwnerOfSlave(int uid) const;
    /// By level, then UID; things that are equal keep their order. The last one lies on top.
    void Sort();

    auto begin() const { return Things.begin(); }
    auto end() const { return Things.end(); }

private:
    std::vector<std::unique_ptr<TThing>> Things;
};

// --- The ways in which the game adds things to a frame: drawing/UGameElts.cpp

/// AddGameElt(list, {.UID = group.UID, .Level = 40, .X = x, .Y = y, .Picture = "Army.png",
///                   .EltType = EltType::Group, .Parent = faction.UID, .Subspace = region, .Pickable = true})
struct TGameEltStruc {
    int UID = NoUID; ///< NewUID takes a system UID
    int FrontEndUID = NoUID;
    int Subspace = NoUID; ///< the region, or the window; what can be picked needs one
    int Level = 0;
    int X = 0, Y = 0;
    std::string_view Picture = NoPicture;
    std::string_view EltType = ::EltType::None;
    int Parent = NoUID, Supar = NoUID;
    int Facing = 225; ///< degrees; this value is for things without a direction
    int AnimTick = DeriveTick;
    bool Pickable = false;
    TColor Color = colWhite;
};
TGameElt& AddGameElt(TListThings& list, const TGameEltStruc& from);
/// Decoration: it stands for nothing and is never picked.
TGameElt& AddPlainGameElt(TListThings& list, int level, int x, int y, std::string_view picture, TColor color = colWhite,
                          int animTick = DeriveTick, int facing = 225);

struct TTextBlockStruc {
    int X = 0, Y = 0, Level = 0;
    std::string_view FontID = Font::Text;
    TColor Color = colWhite;
    int WrapWidth = 80; ///< characters
    int Room = 0;       ///< pixels, which the words of a line may fill; 0: its characters are counted
    bool RightAlign = false, Centre = false, Shadow = false, Emboss = false;
};
struct TTextBlock {
    TGameElt& Elt; ///< moving it moves the whole text
    int Width, LineCount;
};
/// Breaks lines at "\xA7", and where they are full. "@" marks the next number for the highlight colour.
TTextBlock AddTextBlock(TListThings& list, const Lines& lines, const TTextBlockStruc& from);
