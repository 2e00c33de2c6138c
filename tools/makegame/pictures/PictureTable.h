// The table in data/pictures/, from which all pictures with a fixed or a put-together name come.
#pragma once

#include "makegame/pictures/PictureList.h"

#include <map>

namespace makegame {

/// What a pattern's variable runs over: how it is written in the name of the picture, and elsewhere in the row.
struct TVariant {
    std::string InName, Elsewhere;
};
using TVariants = std::vector<TVariant>;

/// "OFF:off|ON:down", "1..5" or "40..180/20"; leading zeros are kept.
TVariants ParseVariants(std::string_view text, const TPlace& place);

/// Adds the rows of the files in the folder. `sets` are the named variants that the patterns may use. What the rows say
/// of a nation's flag goes to the nations of the list.
void AddPictureTable(const Path& folder, const std::map<std::string, TVariants>& sets, TPictureList& list);

} // namespace makegame
