// Web addresses.
#pragma once
#include <string>
#include <string_view>

namespace stage {

// A text as a part of an address: all but letters, digits and "-._~" becomes "%20" and the like.
std::string escaped(std::string_view text);

// "https://host:8080" of "https://host:8080/path?a=1". Without a scheme or a host it is a format error.
std::string schemeAndAuthority(std::string_view address);

} // namespace stage
