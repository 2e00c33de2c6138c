// What all tests share. A log line at warning level or above fails the test unless it was expected.
#pragma once

#include "foundation/ULog.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

/// A line that holds the text must be logged, at any level, from now until the test ends.
void ExpectLog(std::string text);

/// Warnings and errors that hold the text are in order from now until the test ends. The empty text allows all.
void AllowLog(std::string text);

/// How many lines of this test held the text so far.
int CountLogged(std::string_view text);

/// For main, before the tests run.
void WatchLogs();

/// The project's sources, and its build tree. The generated game folder is BuildDir() / "sample".
std::filesystem::path SourceDir();
std::filesystem::path BuildDir();

/// An empty folder of its own, removed with the object.
class TempFolder {
public:
    TempFolder();
    TempFolder(const TempFolder&) = delete;
    ~TempFolder();

    const std::filesystem::path& Path() const { return Root; }

    /// The folder, or a name below it, the way the game writes paths.
    std::string GamePath(std::string_view name = {}) const;

    /// Writes a file and the folders that lead to it; gives its GamePath.
    std::string Write(std::string_view name, std::string_view bytes) const;
    std::string Read(std::string_view name) const;
    bool Has(std::string_view name) const;

private:
    std::filesystem::path Root;
};
