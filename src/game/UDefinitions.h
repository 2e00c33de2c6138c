// The definition lists of a game folder, in the order in which they need each other.
#pragma once

/// Paths, aliases and settings are set up before. False when a list is so broken that no game can run on it.
/// `announce` hears the name of each list before it is read.
bool LoadDefinitions(void (*announce)(const char* list) = nullptr);
