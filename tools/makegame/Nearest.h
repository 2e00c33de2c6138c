// For messages about misspelt names.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace makegame {

/// " (perhaps Grain)" for "Grian", when one of the names is so much like it, whatever its letter case; else nothing.
std::string Perhaps(std::string_view misspelt, const std::vector<std::string_view>& names);

} // namespace makegame
