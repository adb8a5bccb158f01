// What holds for all materials, as long as the program runs.
#pragma once
#include "stage/graphics/property_block.h"
#include <string>

namespace stage {

PropertyBlock& globalProperties();

void setGlobalKeyword(std::string_view keyword, bool on);
bool globalKeyword(std::string_view keyword);
const std::vector<std::string>& globalKeywords();

} // namespace stage
