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

} // namespace

SurfacePointer DecodeSurface(std::string_view file) {
    const auto* kind = std::ranges::find_if(
        KindsOfPicture, [&](const TKindOfPicture& candidate) { return file.starts_with(candidate.Start); });
    if (kind == std::end(KindsOfPicture)) {
        SDL_SetError("It is neither PNG nor BMP nor JPEG");
        return nullptr;
    }
    if (const auto size = SizeInHead(file); size && !IsSound(*size)) {
        SDL_SetError("The size in its head is impossible");
        return nullptr;
    }
    if (kind->Read == IMG_LoadPNG_RW && !HasWholeParts(file)) {
        SDL_SetError("A part of it is longer than the file");
        return nullptr;
    }
    SDL_RWops* source = SDL_RWFromConstMem(file.data(), int(file.size()));
    SurfacePointer decoded(kind->Read(source));
    SDL_RWclose(source);
    return decoded;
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
