// Passwords as keys and locks: who has the key can open what the lock protects, and sign with it; the lock opens
// nothing.
#pragma once

#include <string>
#include <string_view>

namespace platform {

/// What its owner keeps in place of a password: "pbkdf2-sha256:<rounds>:<salt>:<key>", with a fresh salt each time.
/// Whoever has it can do all that the password can.
std::string MakePasswordKey(std::string_view password);
bool IsPasswordKey(std::string_view text);

/// What everybody may see: "ed25519:<rounds>:<salt>:<public key>".
std::string MakeLock(std::string_view key);
bool IsLock(std::string_view text);

/// The key of that lock, found from itself or from the password. Empty when they don't fit.
std::string FindKey(std::string_view keyOrPassword, std::string_view lock);

std::string Sign(std::string_view text, std::string_view key);
bool IsSigned(std::string_view text, std::string_view signature, std::string_view lock);

} // namespace platform
