// Pictures that the maker of a game has drawn himself: PNG files beside the table, which the painter "image" takes in.
#pragma once

#include "makegame/Source.h"

namespace makegame {

/// The folder of the table. To be called once, before anything is painted.
void TakeImagesFrom(const Path& folder);

/// Stands for the bytes of the files that the words name.
std::string DigestOfImages(const std::vector<std::string>& words);

} // namespace makegame
