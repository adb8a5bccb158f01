// The one list of layers; an object has one, a camera, a light or a ray a mask of them.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace stage {

// -1 when there is none of that name.
int layerNumber(std::string_view name);
// Unknown names set no bit.
std::uint32_t layerMask(std::initializer_list<std::string_view> names);

} // namespace stage
