#include "platform/os/Latin1.h"

#include <cstdint>

std::string ToLatin1(std::string_view utf8)
{
    std::string text;
    for (std::size_t i = 0; i < utf8.size(); ++i) {
        const auto byte = std::uint8_t(utf8[i]);
        if (byte < 0x80) {
            text += char(byte);
        } else if ((byte == 0xC2 || byte == 0xC3) && i + 1 < utf8.size()) { // lead byte of 0x80 to 0xFF
            text += char((byte & 3) << 6 | (utf8[++i] & 0x3F));
        }
    }
    return text;
}

std::string ToUtf8(std::string_view latin1)
{
    std::string text;
    for (std::size_t i = 0; i < latin1.size(); ++i) {
        const auto byte = std::uint8_t(latin1[i]);
        const std::string_view character = latin1.substr(i, byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4);
        if (byte < 0x80) {
            text += latin1[i];
        } else if (byte > 0xC3 && IsUtf8(character)) { // as FromEditor left it
            text += character;
            i += character.size() - 1;
        } else {
            text += char(0xC0 | byte >> 6);
            text += char(0x80 | (byte & 0x3F));
        }
    }
    return text;
}

bool IsUtf8(std::string_view text)
{
    int left = 0; // bytes missing from the character
    for (const char character : text) {
        const auto byte = std::uint8_t(character);
        const bool continues = (byte & 0xC0) == 0x80;
        if (continues != (left > 0)) {
            return false;
        }
        left = continues ? left - 1 : byte < 0x80 ? 0 : byte < 0xE0 ? 1 : byte < 0xF0 ? 2 : 3;
    }
    return left == 0;
}

std::string FromEditor(std::string text)
{
    if (text.starts_with("\xEF\xBB\xBF")) { // a byte order mark
        text.erase(0, 3);
    }
    if (!IsUtf8(text)) {
        return text;
    }
    std::size_t length = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool isPair = text[i] == '\xC2' || text[i] == '\xC3';
        text[length++] = isPair ? char(text[i] << 6 | (text[i + 1] & 0x3F)) : text[i];
        i += isPair;
    }
    text.resize(length);
    return text;
}
