// Digests of texts; MD5 comes from OpenSSL.
#include "platform/Digest.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <openssl/evp.h>
#include <stdexcept>

namespace platform {

std::string Hex(std::span<const unsigned char> bytes) {
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes) text += {digits[byte >> 4], digits[byte & 0xF]};
    return text;
}

std::string Md5Hex(std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr))
        throw std::runtime_error("The digest is not available");
    return Hex({digest, length});
}

std::string Fingerprint(std::string_view bytes) {
    constexpr std::uint64_t factor = 0x9E3779B97F4A7C15; // odd, so that no bit is lost
    std::uint64_t sum = bytes.size();
    while (!bytes.empty()) {
        std::uint64_t word = 0;
        const std::size_t taken = std::min(bytes.size(), sizeof(word));
        std::memcpy(&word, bytes.data(), taken);
        bytes.remove_prefix(taken);
        sum = (sum ^ word) * factor;
        sum ^= sum >> 32;
    }
    unsigned char digits[sizeof(sum)];
    std::memcpy(digits, &sum, sizeof(sum));
    return Hex(digits);
}

} // namespace platform
