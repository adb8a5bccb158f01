#pragma once
#include <string_view>

namespace host {

// Logs "NAME is not built yet.", once for each name. Stands where a later feature will be called.
void notBuiltYet(std::string_view name);

} // namespace host
