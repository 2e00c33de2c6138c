// Digests of texts, as lower-case hexadecimal digits.
#pragma once

#include <string>
#include <string_view>

namespace platform {

/// Only for formats that ask for it; it protects nothing.
std::string Md5Hex(std::string_view bytes);

} // namespace platform
