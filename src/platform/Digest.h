// Digests of texts, as lower-case hexadecimal digits.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace platform {

std::string Hex(std::span<const unsigned char> bytes);

/// Only for formats that ask for it; it protects nothing.
std::string Md5Hex(std::string_view bytes);

/// Tells large texts apart in a fraction of the time, where nobody gains by making two that are alike.
std::string Fingerprint(std::string_view bytes);

} // namespace platform
