// Digests of texts, as lower-case hexadecimal digits.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace platform {

std::string Hex(std::span<const unsigned char> bytes);

/// Only for formats that ask for it; it protects nothing.
std::string Md5Hex(std::string_view bytes);

} // namespace platform
