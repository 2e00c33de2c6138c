// Digests of texts, as lower-case hexadecimal digits.
#pragma once

#include <string>
#include <string_view>

namespace platform {

/// Only for formats that ask for it; it protects nothing.
std::string Md5Hex(std::string_view bytes);

/// What is stored in place of a password: "pbkdf2-sha256:<rounds>:<salt>:<digest>", with a fresh salt each time.
std::string MakePasswordDigest(std::string_view password);
bool IsPasswordDigest(std::string_view text);
bool PasswordMatches(std::string_view password, std::string_view digest);

} // namespace platform
