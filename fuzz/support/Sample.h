// What all fuzzers stand on: a private copy of the sample game, and the writing of their first inputs.
#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

namespace fuzz {

/// This process's copy of the sample, made at the first call and removed at the end. Saves and Logs are in it too.
const std::filesystem::path& GameDir();

/// Starts the program on that copy as `zek` does, with all definitions; again at each call. The clock stands still.
/// Nothing is logged to files; with ZEK_FUZZ_LOG set, warnings and errors go to the error output.
void StartSample();
/// The same for a copy that may be spoilt. False when the program refuses it.
bool TryStartSample();

/// Plain and quick, by the system's path. The folders are made as needed.
void WriteBytes(const std::filesystem::path& file, std::string_view bytes);
std::string ReadBytes(const std::filesystem::path& file);

inline std::string_view AsText(const std::uint8_t* data, std::size_t size) {
    return {reinterpret_cast<const char*>(data), size};
}

/// With ZEK_FUZZ_SEEDS=folder in the environment: calls `writeSeeds`, which fills that folder through AddSeed, and
/// ends the process. Otherwise nothing happens.
void WriteSeedsIfAsked(void (*writeSeeds)());
void AddSeed(std::string_view name, std::string_view bytes);

/// A critical line asks the program to end. Where the input is another person's, that is a way to stop it.
inline bool CriticalLinesAreFindings = false;

/// A finding that no sanitizer would see. Tells the last complaints of the log, and aborts.
[[noreturn]] void Fail(std::string_view what);

} // namespace fuzz
