// Fuzzes the reading of pictures. The input is the file.
#include "platform/FileSystem.h"
#include "platform/media/Picture.h"
#include "support/Sample.h"

using namespace fuzz;
using platform::Picture;

namespace {

std::filesystem::path File() {
    return GameDir() / "Input.png";
}

void WriteSeeds() {
    const Picture picture(7, 5, platform::White);
    const std::string path = platform::GamePath(File().string());
    picture.WritePng(path);
    AddSeed("png", ReadBytes(File()));
    picture.WriteBmp(path);
    AddSeed("bmp", ReadBytes(File()));
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    WriteSeedsIfAsked(WriteSeeds);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    WriteBytes(File(), AsText(data, size));
    const std::string path = platform::GamePath(File().string());
    const auto told = Picture::ReadSize(path);
    const auto picture = Picture::Read(path);
    if (!picture) return 0;
    if (told && (told->Width != picture->Width || told->Height != picture->Height))
        Fail("Another size than its head tells");
    if (picture->Width > 1 && picture->Height > 1)
        picture->Reduced({0, 0, picture->Width, picture->Height}, {picture->Width / 2, picture->Height / 2});
    picture->Mirrored();
    return 0;
}
