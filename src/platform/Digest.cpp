// Digests through OpenSSL.
#include "platform/Digest.h"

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

} // namespace platform
