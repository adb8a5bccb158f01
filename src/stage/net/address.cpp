/*
 * Escapes text for use in web addresses and cuts an address down to its scheme and host.
 */
#include "stage/net/address.h"
#include "stage/core/error.h"
#include "stage/core/text.h"

namespace stage {

std::string escaped(std::string_view text) {
    constexpr std::string_view plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    constexpr char digits[] = "0123456789ABCDEF";
    std::string result;
    // Goes byte by byte: a space becomes %20, and a UTF-8 character several such groups.
    for (const char c : text) {
        if (plain.find(c) != plain.npos)
            result += c;
        else
            (result += '%').append({digits[std::uint8_t(c) >> 4], digits[c & 15]});
    }
    return result;
}

std::string schemeAndAuthority(std::string_view address) {
    const std::size_t scheme = address.find("://");
    // Searching behind "://" keeps its own slashes from ending the host.
    const std::size_t end = scheme == address.npos ? scheme : address.find_first_of("/?#", scheme + 3);
    const std::string_view result = address.substr(0, end);
    if (scheme == 0 || scheme == address.npos || result.size() == scheme + 3)
        throw FormatError(format("not a web address: {0}", address));
    return std::string(result);
}

} // namespace stage
