#include "ui/vorko/font_manager.h"
#include "stage/core/log.h"

namespace ui {
namespace {

const std::string FontFolder = "Font/";

FontManager::Font builtinFont(const std::string& missing) {
    stage::logWarning("Load font failed: {0}, fallback to builtin font", missing);
    return stage::loadAsset<stage::Font>("Arial.ttf");
}

} // namespace

FontManager::Font FontManager::Get(const std::string& name) {
    if (const Font font = stage::loadAsset<stage::Font>(FontFolder + name)) return font;
    if (const Font font = stage::loadAsset<stage::Font>(name + ".ttf")) return font;
    return builtinFont(name);
}

void FontManager::GetAsync(const std::string& name, std::function<void(const Font&)> callback) {
    stage::loadAssetLater<stage::Font>(FontFolder + name,
                                       [=](const Font& font) { callback(font ? font : builtinFont(name)); });
}

} // namespace ui
