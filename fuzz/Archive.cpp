// Fuzzes the unpacking of game files. The input is the file as it came from somebody else's machine.
#include "foundation/UBaseSettings.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UZekZip.h"
#include "platform/FileSystem.h"
#include "platform/Zip.h"
#include "support/Sample.h"

using namespace fuzz;

namespace {

constexpr const char* Passwords[] = {"", "secret"};

void WriteSeeds() {
    const Lines texts{"", "{Faction}\r\n3\r\n{/Faction}\r\n", std::string(1 << 20, '\n')};
    Lines seeds{"Rar!", "1234567**ACE**"};
    for (const char* password : Passwords)
        for (const char* name : {"Game.tmp", "../../Out.tmp", "..\\Out.tmp", "Folder/"})
            for (const std::string& text : texts) seeds.push_back(platform::Zip(name, text, password).value_or(""));
    for (int index = 0; index < CountOf(seeds); ++index) AddSeed(Concat(index), seeds[index]);
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    WriteSeedsIfAsked(WriteSeeds);
    SetLogListener([](LogLevel, LogChannel, std::string_view) {});
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The archive lies some folders down, so that a name which climbs out lands where it is seen.
    const auto inbox = GameDir() / "Inbox", file = inbox / "a/b/Game.ord";
    WriteBytes(file, AsText(data, size));
    const std::string path = platform::GamePath(file.native()), unpacked = ChangeFileExt(path, ".tmp");

    const bool isZip = DetectFileKind(path) == FileKind::Zip;
    for (const char* password : Passwords) {
        ArchivePassword = password;
        const std::optional<TLoadedFile> loaded = LoadFromArchive(path);
        const bool extracted = ExtractFromZip(path, password);
        if (isZip && (extracted != loaded.has_value() || (loaded && ReadFileBytes(unpacked) != loaded->Bytes)))
            Fail("Loading and extracting disagree");
        DeleteFile(unpacked);
    }
    DeleteFile(path);
    if (!FindFiles(platform::GamePath((inbox / "*").native()), Recurse::Yes).empty()) Fail("A stray file was written");
    return 0;
}
