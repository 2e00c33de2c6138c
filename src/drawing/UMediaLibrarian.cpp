// Finding the pictures, and what is known of them without drawing.
#include "drawing/UMediaEntries.h"
#include "foundation/UBaseSettings.h"
#include "foundation/UProfiler.h"
#include "foundation/USysInfo.h"
#include "foundation/display/UMessageDlg.h"
#include "foundation/files/UDataFile.h"
#include "foundation/files/UFiles.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "settings/USettings.h"

#include <algorithm>

TMediaLibrarian* Media = nullptr;

namespace {

constexpr int FilesPerStep = 500; ///< between two reports of progress
constexpr int LayoutWidths[] = {1600, 1440, 1280, 1152};
constexpr int NarrowestLayout = 1024;

void ReadTiles(TMediaInfo& info, const DataFile& file) {
    info.TileWidth = file.SafeInt("TileWidth");
    info.TileHeight = file.SafeInt("TileHeight");
    if (info.TileWidth == 0 && info.TileHeight == 0) return;
    info.Facings = 1;
    if (info.TileWidth == 0) info.TileWidth = info.TileHeight;
    if (info.TileHeight == 0) info.TileHeight = info.TileWidth;
    info.Tiled = info.TileWidth > 0 && info.TileHeight > 0;
}

void ReadInfo(TMediaInfo& info, std::string_view path) {
    const DataFile file(path);
    info.Frames = std::max(file.SafeInt("Frame", 1), 1);
    info.Pace = Clamp(file.SafeInt("Pace", 100), 1, 100);
    info.Solidity = file.SafeInt("Solidity", info.Solidity);
    info.OffsetX = file.SafeInt("OffSetX");
    info.OffsetY = file.SafeInt("OffSetY");
    info.Facings = file.SafeInt("Facing", 1);
    info.Preload = file.SafeInt("Preload") == 1;
    info.Animated = file.Flag("Animated", true);
    ReadTiles(info, file);
    if (info.Facings != 1 && info.Facings != 4 && info.Facings != 8) {
        LogMsg({"TMediaLibrarian.Create", "ImageID:", info.Name, "has a wrong number of faces:", info.Facings}, Error);
        info.Facings = 1;
    }
}

void CheckTextureSize(const platform::Canvas& canvas) {
    const platform::PixelSize most = canvas.MaxTextureSize();
    LogMsg({"Max Texture size:", most.Width, "x", most.Height});
    if (std::min(most.Width, most.Height) >= sysMaxTexSize) return;
    const std::string text = FormatLocal(strTextureSizeError, {most.Width, most.Height});
    ZekShowMessage(text);
    LogMsg({text}, Critical);
}

} // namespace

TPictureName::TPictureName(std::string_view name) : Key(name) {
    if (const auto bar = name.find('|'); bar != name.npos) {
        Frame = StrToIntDef(name.substr(bar + 1), -1);
        Key = name.substr(0, bar);
    }
    Key = StripLastExtension(Key.substr(Key.find_last_of("\\/") + 1));
}

int TMediaInfo::AnimFrame(int animTick, int facing) const {
    int frame = 0;
    if (Animated && Frames > 1) {
        // A remainder that is never negative, so that the frames keep their order left of the screen's edge.
        const int cycle = Frames * 100;
        const int progress = int(std::int64_t(animTick) * Pace % cycle);
        frame = (progress + (progress < 0 ? cycle : 0)) / 100;
    }
    if (Facings == 8) frame += Frames * facing;
    if (Facings == 4) frame += Frames * (facing / 2);
    return frame;
}

TMediaLibrarian::TMediaLibrarian(platform::Canvas* canvas, std::string_view graphicsFolder, void (*progress)(int))
    : Own(std::make_unique<Loaded>()) {
    const TStopwatch stopwatch;
    Own->Canvas = canvas;
    Own->Nothing.Damaged = true;
    if (canvas) CheckTextureSize(*canvas);

    // The folder is long, and listed only once.
    Lines files, bitmaps;
    std::unordered_set<std::string> infoFiles;
    for (std::string& file : FindFiles(JoinPath(graphicsFolder, "*.*"), Recurse::Yes)) {
        const std::string_view extension = ExtractFileExt(file);
        if (SameText(extension, ".ini"))
            infoFiles.insert(UpperCase(file));
        else if (SameText(extension, ".png"))
            files.push_back(std::move(file));
        else if (SameText(extension, ".bmp"))
            bitmaps.push_back(std::move(file));
    }
    std::ranges::move(bitmaps, std::back_inserter(files));
    Own->Pictures.reserve(files.size());
    for (int i = 0; i < CountOf(files); ++i) {
        if (progress && i % FilesPerStep == 0) progress(i * 100 / CountOf(files));
        const std::string_view name = FileNameNoExt(files[i]);
        const auto [place, isNew] = Own->Pictures.try_emplace(std::string(name));
        if (!isNew) {
            LogMsg({"TMediaLibrarian.Create", "Redundant ImageID:", name, ", ExImage ignored"});
            continue;
        }
        Entry& entry = place->second;
        entry.Info.Name = name;
        entry.Info.Path = std::move(files[i]);
        const std::string iniFile = ChangeFileExt(entry.Info.Path, ".ini");
        if (infoFiles.contains(UpperCase(iniFile))) ReadInfo(entry.Info, iniFile);
        if (entry.Info.Preload) Load(entry);
    }
    LogMsg({"TMediaLibrarian.Create", "Finished loading images in",
            FormatFixed(double(stopwatch.Milliseconds()) / 1000, 3), "seconds",
            "Memory usage:", GetProcessMemoryUse() / 1024, " kb"});
}

TMediaLibrarian::~TMediaLibrarian() = default;

// --- Looking up

TMediaLibrarian::Entry* TMediaLibrarian::Find(std::string_view name) {
    // The same name is asked for many times in a row.
    if (name == Own->LastName) return Own->LastFound;
    const auto found = Own->Pictures.find(TPictureName(name).Key);
    Own->LastName = name;
    return Own->LastFound = found != Own->Pictures.end() ? &found->second : nullptr;
}

TMediaLibrarian::Entry& TMediaLibrarian::FindOrReport(std::string_view name) {
    if (Entry* entry = Find(name)) return *entry;
    if (name.empty()) name = NoPicture;
    if (Own->Missing.emplace(name).second)
        LogMsg({"TMediaLibrarian.GetMediaInfo:", "Unable to find MediaInfo for image: ", name});
    Entry* nothing = Find(NoPicture);
    return nothing ? *nothing : Own->Nothing;
}

const TMediaInfo* TMediaLibrarian::GetMediaInfo(std::string_view name) {
    return &FindOrReport(name).Info;
}

bool TMediaLibrarian::HasImage(std::string_view name) {
    return Find(name) != nullptr;
}

int TMediaLibrarian::GetImageWidth(std::string_view name) {
    return FindOrReport(name).GetFrameSize().Width;
}

int TMediaLibrarian::GetImageHeight(std::string_view name) {
    return FindOrReport(name).GetFrameSize().Height;
}

TPoint TMediaLibrarian::GetOffsets(std::string_view name) {
    const TMediaInfo& info = FindOrReport(name).Info;
    return {info.OffsetX, info.OffsetY};
}

int TMediaLibrarian::GetScreenClass(int width) {
    for (const int layout : LayoutWidths)
        if (width >= layout) return layout;
    return NarrowestLayout;
}

// --- The frames of a file

platform::PixelSize TMediaLibrarian::Entry::GetSize() {
    if (!Size) Size = platform::Picture::ReadSize(Info.Path).value_or(platform::PixelSize());
    return *Size;
}

platform::PixelSize TMediaLibrarian::Entry::GetFrameSize() {
    const auto [width, height] = GetSize();
    if (Info.Tiled && Info.TileWidth <= width && Info.TileHeight <= height) return {Info.TileWidth, Info.TileHeight};
    if (Info.Tiled) return {width, height};
    return {width / Info.Frames, height / Info.Facings};
}

platform::PixelRect TMediaLibrarian::Entry::GetFrame(int frame) {
    const auto [width, height] = GetFrameSize();
    const int columns = GetSize().Width / NonZero(width), rows = GetSize().Height / NonZero(height);
    frame = Clamp(frame, 0, columns * rows - 1);
    return {frame % NonZero(columns) * width, frame / NonZero(columns) * height, width, height};
}
