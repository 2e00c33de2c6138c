// The folders that tests read and write.
#include "support/Support.h"

#include <fstream>
#include <stdlib.h>

std::filesystem::path SourceDir() {
    return ZEK_SOURCE_DIR;
}

std::filesystem::path BuildDir() {
    return ZEK_BUILD_DIR;
}

TempFolder::TempFolder() {
    std::string pattern = std::filesystem::temp_directory_path() / "zek-test-XXXXXX";
    if (!mkdtemp(pattern.data())) throw std::runtime_error("Cannot make " + pattern);
    Root = pattern;
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(Root, ignored);
}

std::string TempFolder::GamePath(std::string_view name) const {
    std::string path = name.empty() ? Root : Root / name;
    std::replace(path.begin(), path.end(), '/', '\\');
    return path;
}

std::string TempFolder::Write(std::string_view name, std::string_view bytes) const {
    std::filesystem::create_directories((Root / name).parent_path());
    std::ofstream(Root / name, std::ios::binary) << bytes;
    return GamePath(name);
}

std::string TempFolder::Read(std::string_view name) const {
    std::ostringstream bytes;
    bytes << std::ifstream(Root / name, std::ios::binary).rdbuf();
    return bytes.str();
}

bool TempFolder::Has(std::string_view name) const {
    return std::filesystem::exists(Root / name);
}
