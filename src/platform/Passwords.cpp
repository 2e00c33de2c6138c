// Keys by PBKDF2 and signatures by Ed25519, both through OpenSSL.
#include "platform/Passwords.h"

#include "platform/CodePage.h"
#include "platform/Digest.h"

#include <array>
#include <charconv>
#include <memory>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <optional>
#include <set>
#include <stdexcept>

namespace platform {
namespace {

constexpr std::string_view KeyScheme = "pbkdf2-sha256:", LockScheme = "ed25519:";
constexpr int Rounds = 100'000;
/// These come from files; a larger number would stall the program.
constexpr int MaxRounds = 2'000'000;
constexpr std::size_t SaltBytes = 16, KeyBytes = 32, SignatureBytes = 64;
using TKeyBytes = std::array<unsigned char, KeyBytes>;

template <class Result>
Result Require(Result result) {
    if (!result) throw std::runtime_error("The system's cryptography is not available");
    return result;
}

/// Nothing for a text of another length, or that is no hexadecimal number.
template <std::size_t Size>
std::optional<std::array<unsigned char, Size>> FromHex(std::string_view text) {
    if (text.size() != 2 * Size) return std::nullopt;
    std::array<unsigned char, Size> bytes;
    for (std::size_t index = 0; index < Size; ++index) {
        const char* const digits = text.data() + 2 * index;
        if (std::from_chars(digits, digits + 2, bytes[index], 16).ptr != digits + 2) return std::nullopt;
    }
    return bytes;
}

/// "<scheme>:<rounds>:<salt>:<key>"
struct TStored {
    int Rounds = 0;
    std::string_view Salt;
    TKeyBytes Key;
};

std::optional<TStored> Parse(std::string_view scheme, std::string_view text) {
    if (!text.starts_with(scheme)) return std::nullopt;
    text.remove_prefix(scheme.size());
    TStored stored;
    text.remove_prefix(std::from_chars(text.data(), text.data() + text.size(), stored.Rounds).ptr - text.data());

    constexpr std::size_t secondColon = 1 + 2 * SaltBytes;
    if (stored.Rounds < 1 || stored.Rounds > MaxRounds || text.size() <= secondColon || text[0] != ':' ||
        text[secondColon] != ':')
        return std::nullopt;
    const auto key = FromHex<KeyBytes>(text.substr(secondColon + 1));
    if (!key) return std::nullopt;
    stored.Salt = text.substr(1, 2 * SaltBytes);
    stored.Key = *key;
    return stored;
}

std::string Format(std::string_view scheme, int rounds, std::string_view salt, const TKeyBytes& key) {
    return std::string(scheme) + std::to_string(rounds) + ':' + std::string(salt) + ':' + Hex(key);
}

TKeyBytes DeriveKey(std::string_view password, std::string_view salt, int rounds) {
    TKeyBytes key;
    Require(PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                              reinterpret_cast<const unsigned char*>(salt.data()), static_cast<int>(salt.size()),
                              rounds, EVP_sha256(), KeyBytes, key.data()));
    return key;
}

/// Most editors write a word in UTF-8, which the game itself does not.
std::string AsTheGameWritesIt(std::string_view password) {
    return TryUtf8ToWestern(password).value_or(std::string(password));
}

using TKeyHandle = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using TContext = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

TKeyHandle SigningKey(const TKeyBytes& key) {
    return {Require(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, key.data(), key.size())), EVP_PKEY_free};
}

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

} // namespace

std::string MakePasswordKey(std::string_view password) {
    std::array<unsigned char, SaltBytes> random;
    Require(RAND_bytes(random.data(), random.size()) == 1);
    const std::string salt = Hex(random);
    return Format(KeyScheme, Rounds, salt, DeriveKey(AsTheGameWritesIt(password), salt, Rounds));
}

bool IsPasswordKey(std::string_view text) {
    return Parse(KeyScheme, text).has_value();
}

std::string MakeLock(std::string_view key) {
    const std::optional<TStored> stored = Parse(KeyScheme, key);
    if (!stored) return {};
    TKeyBytes shown;
    std::size_t size = shown.size();
    Require(EVP_PKEY_get_raw_public_key(SigningKey(stored->Key).get(), shown.data(), &size));
    return Format(LockScheme, stored->Rounds, stored->Salt, shown);
}

bool IsLock(std::string_view text) {
    return Parse(LockScheme, text).has_value();
}

std::string FindKey(std::string_view keyOrPassword, std::string_view lock) {
    const std::optional<TStored> stored = Parse(LockScheme, lock);
    if (!stored || keyOrPassword.empty()) return {};
    if (IsPasswordKey(keyOrPassword)) return std::string(MakeLock(keyOrPassword) == lock ? keyOrPassword : "");
    // Older locks were made of the word as it was typed.
    for (const std::string& word : std::set{AsTheGameWritesIt(keyOrPassword), std::string(keyOrPassword)}) {
        const TKeyBytes derived = DeriveKey(word, stored->Salt, stored->Rounds);
        if (std::string key = Format(KeyScheme, stored->Rounds, stored->Salt, derived); MakeLock(key) == lock)
            return key;
    }
    return {};
}

std::string Sign(std::string_view text, std::string_view key) {
    const std::optional<TStored> stored = Parse(KeyScheme, key);
    if (!stored) return {};
    const TContext context(Require(EVP_MD_CTX_new()), EVP_MD_CTX_free);
    const TKeyHandle handle = SigningKey(stored->Key);
    std::array<unsigned char, SignatureBytes> signature;
    std::size_t size = signature.size();
    Require(EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, handle.get()) == 1 &&
            EVP_DigestSign(context.get(), signature.data(), &size, Bytes(text), text.size()) == 1);
    return Hex(signature);
}

bool IsSigned(std::string_view text, std::string_view signature, std::string_view lock) {
    const std::optional<TStored> stored = Parse(LockScheme, lock);
    const auto bytes = FromHex<SignatureBytes>(signature);
    if (!stored || !bytes) return false;
    const TKeyHandle handle(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, stored->Key.data(), stored->Key.size()), EVP_PKEY_free);
    const TContext context(Require(EVP_MD_CTX_new()), EVP_MD_CTX_free);
    return handle && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, handle.get()) == 1 &&
           EVP_DigestVerify(context.get(), bytes->data(), bytes->size(), Bytes(text), text.size()) == 1;
}

} // namespace platform
