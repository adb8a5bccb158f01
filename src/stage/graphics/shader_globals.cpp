#include "stage/graphics/shader_globals.h"
#include <algorithm>

namespace stage {
namespace {

std::vector<std::string>& keywords() {
    static std::vector<std::string> keywords;
    return keywords;
}

} // namespace

PropertyBlock& globalProperties() {
    static PropertyBlock block;
    return block;
}

void setGlobalKeyword(std::string_view keyword, bool on) {
    const bool there = globalKeyword(keyword);
    if (on && !there) keywords().emplace_back(keyword);
    if (!on && there) std::erase(keywords(), keyword);
}
bool globalKeyword(std::string_view keyword) {
    return std::find(keywords().begin(), keywords().end(), keyword) != keywords().end();
}
const std::vector<std::string>& globalKeywords() { return keywords(); }

} // namespace stage
