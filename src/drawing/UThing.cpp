// Making the things of a frame, their slaves and their texts.
#include "drawing/UThing.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UTooltips.h"
#include "foundation/ULog.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

bool IsHitAs(const TSlaveThing& slave, int uid) {
    return slave.HasEvent && slave.UID == uid;
}

/// The picture under a text that has a hint comes in widths of so many pixels.
constexpr int SupportStep = 16, WidestSupport = 320;

/// What is drawn when that picture was asked for. A missing one is logged once in a run.
std::string_view KnownPicture(std::string_view name, std::string_view operation) {
    if (name == ".") return NoPicture;
    if (name.empty() || name == NoPicture || !Media || Media->HasImage(name)) return name;
    static std::unordered_set<std::string> reported;
    if (reported.emplace(name).second) LogMsg({operation, "Unable to find MediaInfo for image: ", name});
    return NoPicture;
}

void LogNoPanel(std::string_view operation, int uid) {
    LogMsg({operation, " Target front end definition not found, seeking front end UID:", uid}, Error);
}

void CheckThing(const TThing& thing) {
    auto complain = [](std::string_view text) { LogMsg({"TThing.Create", text}, Critical); };
    if (thing.Picture == "InvalidBitmap.bmp")
        complain("Thing creation: bitmap not initialized");
    else if (thing.Pickable && thing.UID < 0)
        complain("Thing creation: UID not initialized");
    else if (thing.Pickable && thing.Subspace == NoUID)
        complain("Thing creation: Subspace not initialized");
}

TSlaveThing& AddDrawing(TThing& thing, int x, int y, TDrawing drawing) {
    TSlaveThing& slave = thing.Slaves.emplace_back();
    slave.X = x;
    slave.Y = y;
    slave.Drawing = std::move(drawing);
    return slave;
}

} // namespace

TThing::TThing(const TThingStruc& from)
    : UID(MakeSystemUID(from.UID)), FrontEndUID(from.FrontEndUID), Subspace(from.Subspace), Color(from.Color),
      Level(from.Level), AnimTick(from.AnimTick), X(from.X), Y(from.Y), Angle(from.Angle), Scale(from.Scale),
      Pickable(from.Pickable) {
    SetBitmap(from.Picture);
    CheckThing(*this);
}

void TThing::SetBitmap(std::string_view picture) {
    Picture = KnownPicture(picture, "TThing.SetBitmap:");
}

int TThing::GetWidth() const {
    return Media ? Media->GetImageWidth(Picture) : 0;
}

int TThing::GetHeight() const {
    return Media ? Media->GetImageHeight(Picture) : 0;
}

void TThing::Hide() {
    Picture = NoPicture;
    Pickable = false;
    Slaves.clear();
}

// --- Slaves

TSlaveThing& TThing::AddSprite(int x, int y, std::string_view picture, TColor color) {
    TSlaveThing& slave = AddDrawing(*this, x, y, {});
    slave.Picture = KnownPicture(picture, "TSlaveThing.SetBitmap:");
    slave.Color = color;
    return slave;
}

TSlaveThing* TThing::AddSlave(int cooIndex, std::string_view picture, TColor color) {
    if (!Layout) {
        LogNoPanel("TThing.AddSlave", UID);
        return nullptr;
    }
    int x = Unset, y = Unset;
    Layout->GetVariousCoo(cooIndex, x, y);
    return x == Unset ? nullptr : &AddSprite(x, y, picture, color);
}

TSlaveThing& TThing::AddImage(std::string_view picture, int x, int y, const Image& options) {
    if (options.UID >= 0 && !options.HasEvent)
        LogMsg({"TSlaveThing.Create", "Slave have a staticUID but no event handler"}, Critical);
    TSlaveThing& slave = AddSprite(x, y, picture, options.Color);
    slave.UID = options.UID;
    slave.HasEvent = options.HasEvent;
    slave.Scale = options.Scale;
    slave.Mirror = options.Mirror;
    slave.AnimTick = options.AnimTick;
    if (options.Centre && Media) {
        slave.X -= Media->GetImageWidth(picture) / 2;
        slave.Y -= Media->GetImageHeight(picture) / 2;
    }
    return slave;
}

void TThing::AddSupport(int uid, int x, int y, int width) {
    const int piece = std::clamp(width / SupportStep * SupportStep, SupportStep, WidestSupport);
    const std::string picture = Concat("LineSupport", piece, ".bmp");
    AddImage(picture, x, y, {.HasEvent = true, .UID = uid});
    if (width > piece) AddImage(picture, x + width - piece, y, {.HasEvent = true, .UID = uid});
}

TSlaveThing& TThing::AddRectangle(int x, int y, int width, int height, TColor outline, TColor fill) {
    return AddDrawing(*this, x, y, TDrawRectangle{width, height, outline, fill});
}

TSlaveThing& TThing::AddLine(int x1, int y1, int x2, int y2, TColor color) {
    return AddDrawing(*this, 0, 0, TDrawLine{{x1, y1}, {x2, y2}, color});
}

TSlaveThing& TThing::AddSegmentList(std::shared_ptr<const TSegments> segments, int thickness, bool firstImageOnly) {
    return AddDrawing(*this, 0, 0, TDrawSegments{std::move(segments), thickness, firstImageOnly});
}

TSlaveThing& TThing::AddStrokes(std::shared_ptr<const TSegments> segments, int thickness) {
    return AddDrawing(*this, 0, 0, TDrawSegments{std::move(segments), thickness, false, true});
}

TSlaveThing& TThing::AddTexture(TDrawTexture texture, int x, int y) {
    return AddDrawing(*this, x, y, std::move(texture));
}

TSlaveThing& TThing::AddPieChart(int uid, int x, int y, TDrawPie pie) {
    TSlaveThing& slave = AddDrawing(*this, x, y, std::move(pie));
    slave.UID = uid;
    slave.HasEvent = true;
    return slave;
}

TSlaveThing& TThing::AddText(std::string_view text, std::string_view fontID, int x, int y, TColor color) {
    return AddFormattedText(text, fontID, x, y, color, {});
}

TSlaveThing& TThing::AddFormattedText(std::string_view text, std::string_view fontID, int x, int y, TColor color,
                                      const TextLook& look) {
    auto add = [&](int shift, TColor ink) -> TSlaveThing& {
        return AddDrawing(*this, x + shift, y + shift,
                          TDrawText{std::string(text), std::string(fontID), ink, look.Scale});
    };
    if (look.Emboss && color != colWhite) add(1, colSlaveThingTint);
    if (look.Shadow && color != colTextShadow) add(1, colTextShadow);
    return add(0, color);
}

// --- Placed texts

void TThing::AddFEETextFormatted(const TTextFormat& format) {
    if (!Layout) {
        LogNoPanel("TThing.AddFEEText", UID);
        return;
    }
    int x = format.X, y = format.Y;
    if (x == Unset || y == Unset) Layout->GetVariousCoo(format.CooIndex, x, y);
    if (x == Unset) return;

    const bool measured = format.Centre || format.RightAlign || !format.Tooltip.empty();
    const int textWidth = measured ? TextWidthByFont(format.Text, format.FontID) : 0;
    if (format.Centre) {
        int width = format.Width == 0 ? Layout->GetWidth() : format.Width;
        if (format.Right != Unset) width = x + format.Right;
        x += (width - x - textWidth) / 2;
    }
    if (format.RightAlign) x -= textWidth;
    AddFormattedText(format.Text, format.FontID, x, y, format.Color, {format.Shadow, format.Emboss, format.Scale});

    if (format.Tooltip.empty()) return;
    const int tooltip = Tooltips().Add(format.Tooltip);
    if (tooltip != NoUID) AddSupport(tooltip, x, y, textWidth);
}

void TThing::AddGMEText(const TTextFormat& format) {
    if (format.X == Unset || format.Y == Unset) return;
    int x = format.X;
    if (format.Centre || format.CentreInWidth || format.RightAlign) {
        const int textWidth = TextWidthByFont(format.Text, format.FontID);
        if (format.Centre) x += (format.Width - x - textWidth) / 2;
        if (format.CentreInWidth) x += (format.Width - textWidth) / 2;
        if (format.RightAlign) x -= textWidth;
    }
    AddFormattedText(format.Text, format.FontID, x, format.Y, format.Color,
                     {format.Shadow, format.Emboss, format.Scale});
}

// --- Panels

const TCoo& TFrontEndElt::GetCooElt(int index) const {
    if (IsIndexOf(index, ElementCoords)) return ElementCoords.Get(index);
    LogMsg({"TFrontEndElt.GetCooElt", "Erroneous index value of ", index,
            "when retrieving an elt coordinate, on FrontEndElt", Name},
           Critical);
    static const TCoo none;
    return ElementCoords.empty() ? none : ElementCoords.front();
}

bool TFrontEndElt::AcceptsDrop(std::string_view kind) const {
    const bool full = Capacity != -1 && ItemCount != NoUID && ItemCount == Capacity;
    return !full && ContainsStr(KindTag, kind);
}

// --- The list

void TListThings::Merge(TListThings& other) {
    std::ranges::move(other.Things, std::back_inserter(Things));
    other.Clear();
}

TThing* TListThings::FindByUID(int uid, Seek seek) const {
    TThing* found = nullptr;
    for (const auto& thing : Things) {
        if (thing->UID != uid) continue;
        if (thing->Pickable) return thing.get();
        if (!found && seek == Seek::All) found = thing.get();
    }
    return found;
}

const TSlaveThing* TListThings::FindSlaveByUID(int uid) const {
    for (const auto& thing : Things)
        for (const TSlaveThing& slave : thing->Slaves)
            if (IsHitAs(slave, uid)) return &slave;
    return nullptr;
}

const TThing* TListThings::FindOwnerOfSlave(int uid) const {
    for (const auto& thing : Things)
        if (std::ranges::any_of(thing->Slaves, [&](auto& slave) { return IsHitAs(slave, uid); })) return thing.get();
    return nullptr;
}

void TListThings::Sort() {
    std::ranges::stable_sort(Things, {}, [](const auto& thing) { return std::pair(thing->Level, thing->UID); });
}
