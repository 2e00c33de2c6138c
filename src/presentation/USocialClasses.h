// What the social classes are called, in the order of SocialClass.
#pragma once

#include <string_view>

/// Keys of texts.
inline constexpr std::string_view SocialClassNames[] = {"strServiles", "strPeasants", "strWorkers",
                                                        "strMiddle",   "strUpper",    "strAristocrats"};
