// Drawing pictures, and keeping their textures while they are used.
#include "drawing/UMediaEntries.h"
#include "foundation/USysInfo.h"
#include "foundation/maths/UNumbers.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int MemoryCheckPause = 1000; ///< milliseconds
/// How long a picture is kept after its last use, as memory gets shorter.
constexpr int Patience[] = {80'000, 40'000, 20'000};
/// And where there is plenty: the map alone has a picture of each region for summer and winter.
constexpr int LongestPatience = 180'000;
/// Percentages at which pictures are painted besides their natural size, the smallest first.
constexpr int LargerSizes[] = {125, 150};

bool IsMemoryShort() {
    return GetProcessMemoryUse() > GetMemoryStatus().TotalPhysical / 100 * MemUsage;
}

/// As long as the scaled picture, and never a gap between two that lie side by side.
int Scaled(int length, int percent, int painted = NaturalSize) {
    return percent == painted ? length : int((std::int64_t(length) * percent + painted - 1) / painted);
}

struct TVector {
    float X = 0, Y = 0;
    bool operator==(const TVector&) const = default;
};

/// The corners of a picture that lies along a line, on its right hand. Where one line goes on from the last, their
/// sides meet.
class TStripDrawer {
public:
    TStripDrawer(const platform::Texture& texture, platform::PixelRect frame, int thickness)
        : Thickness(float(thickness)), Left(float(frame.X) / float(texture.Width())),
          Right(float(frame.X + frame.Width) / float(texture.Width())), Top(float(frame.Y) / float(texture.Height())),
          Bottom(float(frame.Y + frame.Height) / float(texture.Height())) {}

    void Add(TVector from, TVector to) {
        const TVector along{to.X - from.X, to.Y - from.Y};
        const float length = std::hypot(along.X, along.Y);
        if (length == 0) return;
        const TVector side{-along.Y / length * Thickness, along.X / length * Thickness};
        TVector startSide = side;
        if (!Corners.empty() && from == LastEnd) {
            startSide = Meeting(LastSide, side);
            for (const int place : LastEndSides) {
                Corners[place].X = from.X + startSide.X;
                Corners[place].Y = from.Y + startSide.Y;
            }
        }
        const int first = CountOf(Corners);
        const platform::Corner start{from.X, from.Y, Left, Top}, end{to.X, to.Y, Right, Top},
            endBelow{to.X + side.X, to.Y + side.Y, Right, Bottom},
            startBelow{from.X + startSide.X, from.Y + startSide.Y, Left, Bottom};
        Corners.insert(Corners.end(), {start, end, endBelow, start, endBelow, startBelow});
        LastEndSides = {first + 2, first + 4};
        LastEnd = to;
        LastSide = side;
    }

    std::vector<platform::Corner> Corners;

private:
    /// Where the far sides of two lines cross; sharp bends are cut short.
    TVector Meeting(TVector a, TVector b) const {
        const TVector sum{a.X + b.X, a.Y + b.Y};
        const float square = sum.X * sum.X + sum.Y * sum.Y, sharpest = Thickness * Thickness;
        if (square < sharpest) return b;
        const float factor = 2 * Thickness * Thickness / square;
        return {sum.X * factor, sum.Y * factor};
    }

    float Thickness, Left, Right, Top, Bottom;
    TVector LastEnd, LastSide;
    std::array<int, 2> LastEndSides{};
};

/// A dot that is drawn out from one point to the other: half of it at each end, and its middle between them.
void AddStroke(std::vector<platform::Corner>& corners, TVector from, TVector to, float thickness) {
    const float length = std::hypot(to.X - from.X, to.Y - from.Y), radius = thickness / 2;
    const TVector along =
        length > 0 ? TVector{(to.X - from.X) / length * radius, (to.Y - from.Y) / length * radius} : TVector{radius, 0};
    // A hair's breadth: a picture without any width would not be drawn where the line is level or upright.
    constexpr float middle = 0.5F, hair = 0.01F;
    struct TCut {
        TVector Place;
        float U = 0;
    };
    const TCut cuts[] = {{{from.X - along.X, from.Y - along.Y}, 0},
                         {from, middle - hair},
                         {to, middle + hair},
                         {{to.X + along.X, to.Y + along.Y}, 1}};
    for (std::size_t cut = 1; cut < std::size(cuts); ++cut) {
        const auto at = [&](const TCut& end, float side) {
            return platform::Corner{end.Place.X - along.Y * side, end.Place.Y + along.X * side, end.U, (side + 1) / 2};
        };
        const TCut &a = cuts[cut - 1], &b = cuts[cut];
        corners.insert(corners.end(), {at(a, -1), at(b, -1), at(b, 1), at(a, -1), at(b, 1), at(a, 1)});
    }
}

/// Neighbours mostly share their picture and colour: each run of such is drawn at once.
template <class TDraw>
void ForEachLook(const TSegments& segments, bool firstImageOnly, TDraw draw) {
    const auto looksLike = [&](const TSegment& a, const TSegment& b) {
        return firstImageOnly || (a.Color == b.Color && a.Text == b.Text);
    };
    for (auto start = segments.begin(); start != segments.end();) {
        const auto end = std::find_if(start, segments.end(), [&](const TSegment& s) { return !looksLike(s, *start); });
        draw(std::span(start, end));
        start = end;
    }
}

} // namespace

TColor ShadeColor(TColor color, int amount, int low, int high, bool absolute) {
    if (amount == 0) return color;
    auto shade = [&](int channel) {
        return Clamp(absolute ? channel + amount : channel * (amount + 100) / 100, low, high);
    };
    const TColorParts parts = SplitRGBA(color);
    return MakeRGBA(shade(parts.Red), shade(parts.Green), shade(parts.Blue), parts.Alpha);
}

// --- Textures

platform::Texture* TMediaLibrarian::Load(Entry& entry) {
    entry.LastUse = platform::Milliseconds();
    if (entry.Picture || entry.Damaged || !Own->Canvas) return entry.Picture.get();

    if (entry.LastUse >= Own->LastMemoryCheck + MemoryCheckPause) {
        Own->LastMemoryCheck = entry.LastUse;
        FreeIdleTextures(LongestPatience);
        Own->WasMemoryShort = IsMemoryShort();
        if (Own->WasMemoryShort) FreeOldTextures();
    }
    std::string reason = "no texture";
    std::optional<platform::Picture> picture;
    if (Own->Ahead == &entry) {
        Own->Ahead = nullptr;
        picture = Own->AheadPicture.get();
    }
    if (!picture) picture = platform::Picture::Read(entry.Info.Path, &reason);
    if (picture) entry.Picture = Own->Canvas->MakeTexture(std::move(*picture));
    if (entry.Picture) {
        entry.Size = {entry.Picture->Width(), entry.Picture->Height()};
    } else {
        entry.Damaged = true;
        LogMsg({"TMediaInfo.GetImage", "Unable to get the texture", entry.Info.Name, reason}, Error);
    }
    return entry.Picture.get();
}

const platform::Texture* TMediaLibrarian::GetTexture(std::string_view name) {
    return Load(FindOrReport(name));
}

bool TMediaLibrarian::ReadAhead(std::string_view name) {
    if (Own->WasMemoryShort || !Own->Canvas || !Own->Canvas->IsPainting()) return false;
    Entry* entry = Find(name);
    if (!entry || entry->Damaged) return false;
    if (entry->Picture) {
        entry->LastUse = platform::Milliseconds();
        return false;
    }
    if (Own->Ahead) {
        if (Own->AheadPicture.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
        Load(*Own->Ahead);
        if (entry->Picture || entry->Damaged) return true;
    }
    Own->Ahead = entry;
    Own->AheadPicture =
        std::async(std::launch::async, [path = entry->Info.Path] { return platform::Picture::Read(path); });
    return true;
}

bool TMediaLibrarian::FreeTexture(std::string_view name) {
    Entry* entry = Find(name);
    if (!entry || !entry->Picture) return false;
    entry->Picture.reset();
    return true;
}

void TMediaLibrarian::FreeIdleTextures(int patience) {
    const std::int64_t now = platform::Milliseconds();
    for (auto& [name, entry] : Own->Pictures)
        if (now - entry.LastUse > patience) entry.Picture.reset();
}

void TMediaLibrarian::FreeOldTextures() {
    for (const int patience : Patience) {
        FreeIdleTextures(patience);
        if (!IsMemoryShort()) return;
    }
}

// --- Drawing

TMediaLibrarian::TPainted TMediaLibrarian::FindPainted(Entry& entry, int scale) {
    if (scale <= NaturalSize) return {&entry, NaturalSize};
    const auto [place, isNew] = entry.Larger.try_emplace(scale, TPainted{&entry, NaturalSize});
    if (!isNew) return place->second;
    // A picture that is reduced stays sharper than one that is enlarged.
    for (const int percent : LargerSizes) {
        const auto found = Own->Pictures.find(Concat(entry.Info.Name, '@', percent));
        if (percent < scale || found == Own->Pictures.end()) continue;
        place->second = {&found->second, percent};
        break;
    }
    return place->second;
}

void TMediaLibrarian::Draw(std::string_view name, int x, int y, const TPictureLook& look) {
    if (name.empty() || name == NoPicture || !Own->Canvas) return;
    Entry& listed = FindOrReport(name);
    const int scale = look.Scale == 0 ? NaturalSize : look.Scale;
    const TPainted painted = FindPainted(listed, scale);
    const auto scaled = [&](int length) { return Scaled(length, scale, painted.Percent); };
    Entry& entry = *painted.Picture;
    const platform::PixelSize size = entry.GetFrameSize();
    const auto reach = [&](int from, int length) {
        return scaled(Scaled(from, painted.Percent) + length) - MulDiv(from, scale, NaturalSize);
    };
    const platform::PixelRect place{x, y, reach(look.Corner.X, size.Width), reach(look.Corner.Y, size.Height)};
    // A damaged file has no size, and is reported when it is loaded.
    const bool hasSize = size.Width > 0 && size.Height > 0;
    if (hasSize && Own->Canvas->IsOutside(place)) return;
    const platform::Texture* texture = Load(entry);
    if (!texture) return;

    // A picture of tiles that are not told apart is shown whole, in the place of one.
    platform::PixelRect part{0, 0, texture->Width(), texture->Height()};
    if (!entry.Info.Tiled || entry.Info.Animated)
        part = entry.GetFrame(entry.Info.AnimFrame(look.AnimTick, look.Facing));
    else if (const int frame = TPictureName(name).Frame; frame >= 0)
        part = entry.GetFrame(frame);
    const platform::DrawLook drawn{ShadeColor(look.Color, BrigthnessLevel), look.Mirror,
                                   look.Filtered || scale != painted.Percent};
    if (look.Fold.Height == 0) return Own->Canvas->Draw(*texture, part, place, drawn);
    const int top = Scaled(look.Fold.Top, painted.Percent),
              end = Scaled(look.Fold.Top + look.Fold.Height, painted.Percent);
    for (const auto& [from, to, below] : {std::tuple(0, top, 0), {end, part.Height, top}})
        Own->Canvas->Draw(*texture, {part.X, part.Y + from, part.Width, to - from},
                          {x, y + scaled(below), place.Width, scaled(to - from)}, drawn);
    constexpr int opaque = 255;
    const int fade = std::min(Scaled(look.Fold.Fade, painted.Percent), top);
    for (int row = 0; row < fade; ++row) {
        platform::DrawLook faint = drawn;
        faint.Tint = ShadeColor(WithAlpha(look.Color, opaque * (row + 1) / (fade + 1)), BrigthnessLevel);
        Own->Canvas->Draw(*texture, {part.X, part.Y + end - fade + row, part.Width, 1},
                          {x, y + scaled(top - fade + row), place.Width, scaled(1)}, faint);
    }
}

void TMediaLibrarian::DrawPoly(std::string_view name, const TListCoo& outline, TPoint offset, int thickness,
                               TColor color, int zoom) {
    Entry& entry = FindOrReport(name);
    const platform::Texture* texture = Load(entry);
    if (!texture) return;
    auto toScreen = [&](const TCoo& corner) {
        return TVector{float(MulDiv(corner.X + offset.X, zoom, NaturalSize)),
                       float(MulDiv(corner.Y + offset.Y, zoom, NaturalSize))};
    };
    TStripDrawer strip(*texture, entry.GetFrame(0), thickness);
    for (int i = 0; i < outline.Count(); ++i)
        strip.Add(toScreen(outline.Get(i)), toScreen(outline.Get((i + 1) % outline.Count())));
    Own->Canvas->DrawTriangles(texture, strip.Corners, {ShadeColor(color, BrigthnessLevel), false, true});
}

void TMediaLibrarian::DrawSegments(const TSegments& segments, int thickness, bool firstImageOnly) {
    ForEachLook(segments, firstImageOnly, [&](std::span<const TSegment> run) {
        Entry& entry = FindOrReport(run.front().Text.empty() ? NoPicture : std::string_view(run.front().Text));
        const platform::Texture* texture = Load(entry);
        if (!texture) return;
        TStripDrawer strip(*texture, entry.GetFrame(0), thickness);
        for (const TSegment& segment : run)
            strip.Add({std::round(segment.A.X), std::round(segment.A.Y)},
                      {std::round(segment.B.X), std::round(segment.B.Y)});
        Own->Canvas->DrawTriangles(texture, strip.Corners,
                                   {ShadeColor(run.front().Color, BrigthnessLevel), false, true});
    });
}

void TMediaLibrarian::DrawStrokes(const TSegments& segments, int thickness) {
    ForEachLook(segments, false, [&](std::span<const TSegment> run) {
        const platform::Texture* texture = Load(FindOrReport(run.front().Text));
        if (!texture) return;
        std::vector<platform::Corner> corners;
        for (const TSegment& segment : run)
            AddStroke(corners, {segment.A.X, segment.A.Y}, {segment.B.X, segment.B.Y}, float(thickness));
        Own->Canvas->DrawTriangles(texture, corners, {ShadeColor(run.front().Color, BrigthnessLevel), false, true});
    });
}

// --- The mouse

bool TMediaLibrarian::IsTransparentAt(std::string_view name, int x, int y, int animTick, int facing) {
    Entry* entry = Find(name);
    const platform::Texture* texture = entry ? Load(*entry) : nullptr;
    if (!texture) return true;
    const TMediaInfo& info = entry->Info;
    if (ContainsText(name, "BMP")) return false;

    const bool byTick = !info.Tiled || info.Animated;
    const platform::PixelRect frame =
        entry->GetFrame(byTick ? info.AnimFrame(animTick, facing) : TPictureName(name).Frame);
    if (frame.Width == 0 || frame.Height == 0) return true;
    const platform::Color pixel =
        texture->Pixels().At(frame.X + Clamp(x, 0, frame.Width - 1), frame.Y + Clamp(y, 0, frame.Height - 1));
    constexpr platform::Color fuchsia = MakeRGBA(255, 0, 255, 0);
    return int(pixel >> 24) < info.Solidity || (pixel & ~platform::AlphaMask) == fuchsia;
}

TRect TMediaLibrarian::GetInk(std::string_view name) {
    if (const auto known = Own->Inks.find(name); known != Own->Inks.end()) return known->second;
    const int width = GetImageWidth(name), height = GetImageHeight(name);
    TRect ink{width, height, 0, 0};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            if (IsTransparentAt(name, x, y, 0, 0)) continue;
            ink = {std::min(ink.Left, x), std::min(ink.Top, y), std::max(ink.Right, x + 1), y + 1};
        }
    if (ink.Right == 0) ink = {0, 0, width, height};
    return Own->Inks.emplace(name, ink).first->second;
}
