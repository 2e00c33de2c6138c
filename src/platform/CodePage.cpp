// The code pages: iconv is asked once for each byte, and the conversions read its answers.
#include "platform/CodePage.h"

#include <algorithm>
#include <array>
#include <iconv.h>

namespace platform {
namespace {

constexpr int FirstHighByte = 0x80;
using HighCharacters = std::array<std::string, 128>;

HighCharacters AskIconv(const char* page) {
    HighCharacters table;
    const iconv_t converter = iconv_open("UTF-8", page);
    const bool open = converter != reinterpret_cast<iconv_t>(-1);
    for (int byte = FirstHighByte; byte <= 0xFF; ++byte) {
        char character = static_cast<char>(byte), utf8[4];
        char *in = &character, *out = utf8;
        std::size_t inLeft = 1, outLeft = sizeof utf8;
        if (open && iconv(converter, &in, &inLeft, &out, &outLeft) == 0)
            table[byte - FirstHighByte].assign(utf8, out);
        else // Five bytes have no character; as on Windows they keep their number, so that nothing is lost.
            table[byte - FirstHighByte] = {static_cast<char>(0xC0 | byte >> 6),
                                           static_cast<char>(0x80 | (byte & 0x3F))};
    }
    if (open) iconv_close(converter);
    return table;
}

const HighCharacters& Table() {
    static const HighCharacters table = AskIconv("CP1252");
    return table;
}

bool IsAscii(char c) {
    return static_cast<unsigned char>(c) < FirstHighByte;
}

/// Takes the first character off the text; nothing when the code page lacks it.
std::optional<char> TakeCharacter(std::string_view& utf8) {
    const char first = utf8.front();
    std::size_t length = 1;
    while (!IsAscii(first) && length < utf8.size() && (utf8[length] & 0xC0) == 0x80) ++length;
    const std::string_view character = utf8.substr(0, length);
    utf8.remove_prefix(length);
    if (IsAscii(first)) return first;

    const auto found = std::find(Table().begin(), Table().end(), character);
    if (found == Table().end()) return std::nullopt;
    return static_cast<char>(FirstHighByte + (found - Table().begin()));
}

} // namespace

std::string WesternToUtf8(std::string_view western) {
    std::string utf8;
    utf8.reserve(western.size());
    for (const char c : western) {
        if (IsAscii(c))
            utf8 += c;
        else
            utf8 += Table()[static_cast<unsigned char>(c) - FirstHighByte];
    }
    return utf8;
}

std::optional<std::string> TryUtf8ToWestern(std::string_view utf8) {
    std::string western;
    while (!utf8.empty()) {
        const std::optional<char> c = TakeCharacter(utf8);
        if (!c) return std::nullopt;
        western += *c;
    }
    return western;
}

std::string Utf8ToWestern(std::string_view utf8) {
    std::string western;
    while (!utf8.empty()) western += TakeCharacter(utf8).value_or('?');
    return western;
}

char32_t ToUnicode(char c, CodePage page) {
    if (IsAscii(c)) return static_cast<unsigned char>(c);
    static const HighCharacters tables[] = {Table(), AskIconv("CP1250"), AskIconv("CP1251")};
    const std::string& utf8 = tables[static_cast<int>(page)][static_cast<unsigned char>(c) - FirstHighByte];
    // Of two bytes, or of three.
    char32_t letter = utf8[0] & (utf8.size() == 2 ? 0x1F : 0x0F);
    for (const char next : utf8.substr(1)) letter = letter << 6 | (next & 0x3F);
    return letter;
}

} // namespace platform
