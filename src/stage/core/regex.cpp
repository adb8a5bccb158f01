// `found` has its own file: this library takes longer to compile than the rest of the folder. It gives up on a pattern
// that would take for ever, where the standard one overflows the stack on a long line.
#include "stage/core/error.h"
#include "stage/core/text.h"
#include <boost/regex.hpp>

namespace stage {

bool found(std::string_view text, const std::string& pattern, Case letters) {
    const auto wide = [](std::string_view rest) {
        std::wstring result;
        while (!rest.empty()) result += wchar_t(takeCodePoint(rest));
        return result;
    };
    static_assert(sizeof(wchar_t) == sizeof(char32_t));
    try {
        const auto flags = letters == Case::ignored ? boost::regex::perl | boost::regex::icase : boost::regex::perl;
        return boost::regex_search(wide(text), boost::wregex(wide(pattern), flags));
    } catch (const std::runtime_error& error) { throw FormatError("pattern '" + pattern + "': " + error.what()); }
}

} // namespace stage
