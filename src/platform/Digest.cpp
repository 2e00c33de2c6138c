// Digests through OpenSSL.
#include "platform/Digest.h"

#include <charconv>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <optional>
#include <span>
#include <stdexcept>

namespace platform {
namespace {

constexpr std::string_view Scheme = "pbkdf2-sha256:";
constexpr int Rounds = 100'000;
/// A digest comes from a file; a larger number in it would stall the program.
constexpr int MaxRounds = 2'000'000;
constexpr std::size_t SaltBytes = 16, KeyBytes = 32;

std::string Hex(std::span<const unsigned char> bytes) {
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes) text += {digits[byte >> 4], digits[byte & 0xF]};
    return text;
}

std::string DigestHex(std::string_view bytes, const EVP_MD* method) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, method, nullptr))
        throw std::runtime_error("The digest is not available");
    return Hex({digest, length});
}

std::string DeriveKey(std::string_view password, std::string_view salt, int rounds) {
    unsigned char key[KeyBytes];
    if (!PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                           reinterpret_cast<const unsigned char*>(salt.data()), static_cast<int>(salt.size()), rounds,
                           EVP_sha256(), sizeof key, key))
        throw std::runtime_error("The password digest is not available");
    return Hex(key);
}

struct StoredPassword {
    int Rounds = 0;
    std::string_view Salt, Key;
};

std::optional<StoredPassword> Parse(std::string_view text) {
    if (!text.starts_with(Scheme)) return std::nullopt;
    text.remove_prefix(Scheme.size());
    StoredPassword stored;
    text.remove_prefix(std::from_chars(text.data(), text.data() + text.size(), stored.Rounds).ptr - text.data());

    constexpr std::size_t secondColon = 1 + 2 * SaltBytes;
    if (stored.Rounds < 1 || stored.Rounds > MaxRounds || text.size() != secondColon + 1 + 2 * KeyBytes ||
        text[0] != ':' || text[secondColon] != ':')
        return std::nullopt;
    stored.Salt = text.substr(1, 2 * SaltBytes);
    stored.Key = text.substr(secondColon + 1);
    return stored;
}

} // namespace

std::string Md5Hex(std::string_view bytes) {
    return DigestHex(bytes, EVP_md5());
}

std::string MakePasswordDigest(std::string_view password) {
    unsigned char random[SaltBytes];
    if (RAND_bytes(random, sizeof random) != 1) throw std::runtime_error("The system gives no random bytes");
    const std::string salt = Hex(random);
    return std::string(Scheme) + std::to_string(Rounds) + ':' + salt + ':' + DeriveKey(password, salt, Rounds);
}

bool IsPasswordDigest(std::string_view text) {
    return Parse(text).has_value();
}

bool PasswordMatches(std::string_view password, std::string_view digest) {
    const std::optional<StoredPassword> stored = Parse(digest);
    if (!stored) return false;
    const std::string key = DeriveKey(password, stored->Salt, stored->Rounds);
    return CRYPTO_memcmp(key.data(), stored->Key.data(), key.size()) == 0;
}

} // namespace platform
