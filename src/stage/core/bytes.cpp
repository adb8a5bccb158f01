/*
 * Checked reading of bytes, and Base64 in both directions. Three bytes and four letters meet in
 * one 24-bit group, filled from the top.
 */
#include "stage/core/bytes.h"
#include "stage/core/error.h"

namespace stage {
namespace {

constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

} // namespace

BytesView ByteReader::take(std::size_t count) {
    // Checked first, because `first` is undefined beyond the end; a refused read leaves the
    // position as it was.
    if (count > m_left.size()) throw FormatError("the data ends too early");
    const BytesView taken = m_left.first(count);
    m_left = m_left.subspan(count);
    return taken;
}

std::string toBase64(BytesView bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t at = 0; at < bytes.size(); at += 3) {
        const std::size_t count = std::min<std::size_t>(3, bytes.size() - at);
        std::uint32_t group = 0;
        for (std::size_t i = 0; i < 3; ++i) group = group << 8 | (i < count ? bytes[at + i] : 0);
        // One byte, 0x4D, makes the group 0x4D0000: places 0 and 1 give T and Q, the rest are
        // padding, so "TQ==".
        for (std::size_t i = 0; i < 4; ++i) text += i <= count ? letters[group >> (18 - 6 * i) & 63] : '=';
    }
    return text;
}

Bytes fromBase64(std::string_view text) {
    Bytes bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t group = 0;
    int digits = 0;
    int padding = 0;
    for (const char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const std::size_t digit = c == '=' ? 0 : letters.find(c);
        // Padding fills the last two places of the last group at most, and nothing follows it.
        if (digit == letters.npos || (c == '=' ? digits < 2 : padding > 0)) throw FormatError("not Base64 text");
        // Never reset, so a letter after any padding is refused, even in a new group.
        padding += c == '=';
        group = group << 6 | std::uint32_t(digit);
        if (++digits < 4) continue;
        // "TQ==" has two paddings, so one byte comes out: 0x4D.
        for (int i = 0; i < 3 - padding; ++i) bytes.push_back(std::uint8_t(group >> (16 - 8 * i)));
        digits = 0;
        group = 0;
    }
    // A last group must be filled up: "TQ" alone is refused, while empty text gives no bytes.
    if (digits > 0) throw FormatError("not Base64 text");
    return bytes;
}

} // namespace stage
