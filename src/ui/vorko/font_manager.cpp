/*
 * Looks up font and sprite assets by name in a fixed order of places, and falls back to a standard
 * font when none has it. Each lookup first checks that the name stays within its folder. Plain
 * fonts end at the built-in font; rich ones end at the default field font, which is reached by
 * calling the same method again with that name. The Async methods hand their result to a callback
 * instead of returning it.
 */
#include "ui/vorko/font_manager.h"
#include "stage/core/files.h"
#include "stage/core/log.h"

namespace ui {
namespace {

const std::string BuiltinFont = "Arial.ttf";
const std::string FontFolder = "Font/", TMPFontFolder = "TMPFont/";
const std::string TMPFontSpriteAssetFolders[] = {"TMPFont/Sprites/", "Sprite Assets/"};
const std::string TMPDefaultFont = "Vorko_UI_CN_Regular SDF";

// Games choose the names. One that leaves the folder is missing like any other.
bool isName(const std::string& name) {
    // stage::below is called only for its check, and its result is dropped. Only ArgumentError
    // becomes false; other exceptions pass on to the caller.
    try {
        stage::below("", name);
        return true;
    } catch (const stage::ArgumentError&) { return false; }
}

// As plain texts name them. Rich ones have the same.
template <class Font> stage::Asset<Font> typeface(const std::string& name) {
    // "Foo" is sought as "Font/Foo" first and then as "Foo.ttf", without the folder.
    const auto font = stage::loadAsset<Font>(FontFolder + name);
    return font ? font : stage::loadAsset<Font>(name + ".ttf");
}

FontManager::Font builtinFont(const std::string& missing) {
    stage::logWarning("Load font failed: {0}, fallback to builtin font", missing);
    return stage::loadAsset<stage::Font>(BuiltinFont);
}

} // namespace

FontManager::Font FontManager::Get(const std::string& name) {
    if (!isName(name)) return builtinFont(name);
    const Font font = typeface<stage::Font>(name);
    return font ? font : builtinFont(name);
}

void FontManager::GetAsync(const std::string& name, std::function<void(const Font&)> callback) {
    // With such a name the callback runs before this method returns.
    if (!isName(name)) return callback(builtinFont(name));
    // The lambda copies the name and the callback, since the load may finish after the caller's
    // own are gone.
    stage::loadAssetLater<stage::Font>(FontFolder + name,
                                       [=](const Font& font) { callback(font ? font : builtinFont(name)); });
}

FontManager::TMPFont FontManager::GetTMPFont(const std::string& name) {
    if (!isName(name)) return GetTMPFont(TMPDefaultFont);
    if (const TMPFont font = stage::loadAsset<stage::FieldFont>(TMPFontFolder + name)) return font;
    const TMPFont font = typeface<stage::FieldFont>(name);
    // The comparison ends the recursion: when the default font itself is missing, null is returned
    // instead of asking for it again.
    return font || name == TMPDefaultFont ? font : GetTMPFont(TMPDefaultFont);
}

void FontManager::GetTMPFontAsync(const std::string& name, std::function<void(const TMPFont&)> callback) {
    if (!isName(name)) return GetTMPFontAsync(TMPDefaultFont, callback);
    // Tells whether the callback runs after this method has returned. It is shared because the
    // callback can outlive this call, and it turns true only after loadAssetLater returns, so a
    // font that arrives within the call isn't logged as a late one.
    const auto waited = std::make_shared<bool>(false);
    stage::loadAssetLater<stage::FieldFont>(TMPFontFolder + name, [=](const TMPFont& own) {
        const TMPFont font = own ? own : typeface<stage::FieldFont>(name);
        if (*waited) stage::logWarning("async load font: {0} finished, font is {1}", name, font ? "not null" : "null");
        if (font || name == TMPDefaultFont) return callback(font);
        stage::logWarning("GetTMPFontAsync failed: {0}, use default font instead", name);
        GetTMPFontAsync(TMPDefaultFont, callback);
    });
    *waited = true;
}

FontManager::SpriteAsset FontManager::GetTMPFontSpriteAsset(const std::string& name) {
    if (!isName(name)) return {};
    // The order of the folders matters: the first one that has the name wins.
    for (const std::string& folder : TMPFontSpriteAssetFolders)
        if (const SpriteAsset sprites = stage::loadAsset<stage::Sprite>(folder + name)) return sprites;
    return {};
}

} // namespace ui
