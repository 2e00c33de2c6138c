// Taking paths apart and putting them together. Results that are views point into the path that was passed.
#pragma once

#include "foundation/UTypes.h"

/// Of "a\b\c.old.scn": "c.old.scn"
std::string_view ExtractFileName(std::string_view path);
/// "a\b\"
std::string_view ExtractFilePath(std::string_view path);
/// "a\b"
std::string_view ExtractFileDir(std::string_view path);
/// ".scn"
std::string_view ExtractFileExt(std::string_view path);
/// "c.old"
std::string_view FileNameNoExt(std::string_view path);
/// "\b"
std::string_view LastFolderName(std::string_view path);
/// The text before its last dot, wherever that is.
std::string_view StripLastExtension(std::string_view text);
/// `extension` comes with its dot, or is empty.
std::string ChangeFileExt(std::string_view path, std::string_view extension);

/// With exactly one backslash between them.
std::string JoinPath(std::string_view folder, std::string_view name);
void RemoveTrailingBackslashes(std::string& path);
void EnsureTrailingBackslash(std::string& path);

/// Whether a name from a player, a saved game or an orders file is one name, which leads out of no folder.
bool IsPlainFileName(std::string_view name);
/// Whether a path that a game file gives below some folder has ".." among its names.
bool LeavesFolder(std::string_view path);
/// Makes a plain name of any text: all but letters, digits, blanks, "-" and "_" becomes "_".
std::string ToPlainFileName(std::string_view text);

/// "*" any run, "?" one character, "[a-c]" and "[!a-c]" sets; letter case is ignored.
bool MatchesMask(std::string_view name, std::string_view mask);
