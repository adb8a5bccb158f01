/*
 * Keeps the properties and the switched-on keywords that all shaders share, both in one Globals
 * object fetched through ofApp on each call.
 */
#include "stage/graphics/shader_globals.h"
#include "stage/scene/of_app.h"
#include <algorithm>

namespace stage {
namespace {

struct Globals {
    PropertyBlock properties;
    std::vector<std::string> keywords;
};
std::vector<std::string>& keywords() { return ofApp<Globals>().keywords; }

} // namespace

PropertyBlock& globalProperties() { return ofApp<Globals>().properties; }

void setGlobalKeyword(std::string_view keyword, bool on) {
    // Looking first keeps a keyword in the list once: turning it on twice adds nothing more.
    const bool there = globalKeyword(keyword);
    if (on && !there) keywords().emplace_back(keyword);
    if (!on && there) std::erase(keywords(), keyword);
}
bool globalKeyword(std::string_view keyword) {
    return std::find(keywords().begin(), keywords().end(), keyword) != keywords().end();
}
const std::vector<std::string>& globalKeywords() { return keywords(); }

} // namespace stage
