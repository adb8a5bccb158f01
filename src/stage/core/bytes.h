// Bytes and how records lie in them: little-endian, each read checked against what is left.
#pragma once
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace stage {

using Bytes = std::vector<std::uint8_t>;
using BytesView = std::span<const std::uint8_t>;

static_assert(std::endian::native == std::endian::little, "numbers are copied as they lie in memory");

inline BytesView asBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view asText(BytesView bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

// Walks over bytes that it doesn't own. Reading past their end is a format error.
class ByteReader {
public:
    explicit ByteReader(BytesView bytes) : m_left(bytes) {}

    std::size_t left() const { return m_left.size(); }
    BytesView take(std::size_t count);
    template <class Number> Number read() {
        static_assert(std::is_arithmetic_v<Number> && !std::is_same_v<Number, bool>);
        Number number;
        std::memcpy(&number, take(sizeof number).data(), sizeof number);
        return number;
    }

private:
    BytesView m_left;
};

inline void append(Bytes& bytes, BytesView more) { bytes.insert(bytes.end(), more.begin(), more.end()); }
template <class Number>
requires std::is_arithmetic_v<Number>
void append(Bytes& bytes, Number number) {
    append(bytes, BytesView(reinterpret_cast<const std::uint8_t*>(&number), sizeof number));
}

std::string toBase64(BytesView bytes);
// White space is skipped; anything else that isn't padded Base64 is a format error.
Bytes fromBase64(std::string_view text);

} // namespace stage
