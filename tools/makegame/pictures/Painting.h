// Painting the pictures of a list into the graphics folder.
#pragma once

#include "makegame/pictures/PictureList.h"
#include "makegame/pictures/kit/Pen.h"

namespace makegame {

/// On large screens windows are drawn larger, and pictures that were painted so large with them. Percent.
inline constexpr int PaintedSizes[] = {100, 125, 150};
/// At 125 percent "Flag.png" is "Flag@125.png".
std::string NameAt(const std::string& name, int percent);

/// Paints what has changed since the last time, and removes what is no longer listed. `painters` stands for the
/// painting code: when it changes, all is painted again. Throws for rows that cannot be painted, with the place of
/// each.
void PaintPictures(const TPictureList& list, const Path& folder, const std::string& painters);

/// Stands for the bytes of all files of a folder.
std::string DigestOfFolder(const Path& folder);

} // namespace makegame
