// Reading and writing picture files.
#include "platform/FileSystem.h"
#include "platform/media/Surface.h"

#include <SDL_image.h>
#include <png.h>

#include <climits>

namespace platform {
namespace {

constexpr Color Fuchsia = 0xFFFF00FF;
constexpr std::size_t HeadLength = 26;
constexpr int BytesPerPixel = sizeof(Color);
/// Files that tell of more are damaged.
constexpr int MostPixels = 100'000'000;

int NumberAt(std::string_view bytes, int at, int step) {
    std::uint32_t number = 0;
    for (int i = 0; i < 4; ++i) number |= std::uint32_t(static_cast<unsigned char>(bytes[at + i * step])) << 8 * i;
    return static_cast<int>(number);
}

/// Only those of PNG and BMP tell it in their first bytes.
std::optional<PixelSize> SizeInHead(std::string_view head) {
    if (head.size() < HeadLength) return std::nullopt;
    if (head.starts_with("\x89PNG")) return PixelSize{NumberAt(head, 19, -1), NumberAt(head, 23, -1)};
    // The height is negative when the rows run from the top.
    if (head.starts_with("BM"))
        return PixelSize{NumberAt(head, 18, 1), std::abs(std::max(NumberAt(head, 22, 1), -INT_MAX))};
    return std::nullopt;
}

struct TKindOfPicture {
    std::string_view Start;
    SDL_Surface* (*Read)(SDL_RWops* source);
};

/// The library reads a dozen more, some of them without care for damaged files.
constexpr TKindOfPicture KindsOfPicture[] = {
    {"\x89PNG", IMG_LoadPNG_RW}, {"BM", IMG_LoadBMP_RW}, {"\xFF\xD8\xFF", IMG_LoadJPG_RW}};

/// The library would read on for minutes in a part that is longer than the file.
bool HasWholeParts(std::string_view png) {
    constexpr std::size_t signature = 8, lengthAndName = 8, checksum = 4;
    for (std::size_t at = signature; at < png.size();) {
        const std::string_view part = png.substr(at);
        if (part.size() < lengthAndName + checksum) return false;
        if (part.substr(4).starts_with("IEND")) return true;
        const std::size_t length = static_cast<std::uint32_t>(NumberAt(part, 3, -1));
        if (length > part.size() - lengthAndName - checksum) return false;
        at += lengthAndName + length + checksum;
    }
    return true;
}

bool IsSound(PixelSize size) {
    return size.Width > 0 && size.Height > 0 && std::int64_t(size.Width) * size.Height <= MostPixels;
}

SurfacePointer Decode(std::string_view file, SDL_Surface* (*read)(SDL_RWops* source)) {
    SDL_RWops* source = SDL_RWFromConstMem(file.data(), int(file.size()));
    SurfacePointer decoded(read(source));
    SDL_RWclose(source);
    return decoded;
}

} // namespace

SurfacePointer DecodeSurface(std::string_view file) {
    const auto* kind = std::ranges::find_if(
        KindsOfPicture, [&](const TKindOfPicture& candidate) { return file.starts_with(candidate.Start); });
    if (kind == std::end(KindsOfPicture)) {
        SDL_SetError("It is neither PNG nor BMP nor JPEG");
        return nullptr;
    }
    if (const auto size = SizeInHead(file); file.size() < HeadLength || (size && !IsSound(*size))) {
        SDL_SetError("The size in its head is missing or impossible");
        return nullptr;
    }
    if (kind->Read == IMG_LoadPNG_RW && !HasWholeParts(file)) {
        SDL_SetError("A part of it is longer than the file");
        return nullptr;
    }
    return Decode(file, kind->Read);
}

CursorPicture DecodeCursor(std::string file) {
    constexpr std::string_view start("\0\0\2\0", 4);
    if (!file.starts_with(start)) return {DecodeSurface(file)};
    constexpr std::size_t count = 4, spot = 10, place = 18, listEnd = 22, width = 4, height = 8, headLength = 40;
    const std::size_t head = file.size() < listEnd ? file.size() : static_cast<std::uint32_t>(NumberAt(file, place, 1));
    if (head + headLength > file.size()) return {};
    // The library believes the size. Each pixel takes at least a bit, and one of the mask that the height includes.
    const PixelSize size{NumberAt(file, head + width, 1), NumberAt(file, head + height, 1)};
    if (!IsSound(size) || std::size_t(size.Width) * size.Height > 8 * file.size()) return {};
    file[count] = 1;
    file[count + 1] = 0;
    const int point = NumberAt(file, spot, 1);
    return {Decode(file, IMG_LoadCUR_RW), point & 0xFFFF, point >> 16};
}

SurfacePointer SurfaceOver(const Picture& picture) {
    return SurfacePointer(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<Color*>(picture.Pixels.data()), picture.Width,
                                                             picture.Height, 8 * BytesPerPixel,
                                                             picture.Width * BytesPerPixel, SDL_PIXELFORMAT_RGBA32));
}

std::optional<Picture> Picture::Read(std::string_view path, std::string* reason) {
    const std::optional<std::string> file = ReadFile(path);
    const SurfacePointer decoded = file ? DecodeSurface(*file) : nullptr;
    if (!decoded) {
        if (reason) *reason = file ? SDL_GetError() : "cannot be read";
        return std::nullopt;
    }
    Picture picture(decoded->w, decoded->h);
    SDL_SetSurfaceBlendMode(decoded.get(), SDL_BLENDMODE_NONE);
    SDL_BlitSurface(decoded.get(), nullptr, SurfaceOver(picture).get(), nullptr);
    for (Color& pixel : picture.Pixels)
        if (pixel == Fuchsia) pixel &= ~AlphaMask;
    return picture;
}

std::optional<PixelSize> Picture::ReadSize(std::string_view path) {
    const auto size = SizeInHead(ReadFile(path, HeadLength).value_or(""));
    return size && IsSound(*size) ? size : std::nullopt;
}

bool Picture::WritePng(std::string_view path) const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = Width;
    image.height = Height;
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST; // a quarter of the time, for files of the same size
    return png_image_write_to_file(&image, RealPath(path).c_str(), 0, Pixels.data(), 0, nullptr) != 0;
}

bool Picture::WriteBmp(std::string_view path) const {
    return SDL_SaveBMP(SurfaceOver(*this).get(), RealPath(path).c_str()) == 0;
}

} // namespace platform
