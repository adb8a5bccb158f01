/*
 * Turns the engine's numbers and plain structs into textures, sprites and the looks of selectable
 * elements. A sprite state is built from four sprites, and a sprite from a texture, so a texture
 * that isn't found ends as a missing sprite further up. Failures come back as empty assets, which
 * callers have to expect.
 */
#include "ui/vorko/values.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/render_texture_manager.h"

namespace ui {

stage::Asset<stage::Texture> VorkoUITextureBinding::convert(int texture) {
    return texture < 0 ? nullptr : render_host::PlatformTextureContainer::Instance().findTexture(texture);
}

stage::Asset<stage::Texture> VorkoUIRenderTextureBinding::getRenderTexture(int renderTexture) {
    using render_host::RenderTextureManager;
    // The id that stands for no texture is sorted out before the manager is asked.
    if (renderTexture == RenderTextureManager::InvalidRenderTextureId) return {};
    return RenderTextureManager::Instance()->getRenderTexture(renderTexture);
}

stage::Asset<stage::Sprite> VorkoUISpriteBinding::convert(const native::sVorkoUISprite& sprite) {
    // Looked up first, since a sprite can't be made without its texture.
    const auto texture = VorkoUITextureBinding::convert(sprite.__texture);
    if (!texture) return {};
    try {
        return stage::makeAsset<stage::Sprite>(
            texture, rectOf(engine::convert(sprite.rect)),
            stage::SpriteValues{.pixelsPerUnit = sprite.__pixelsPerUnit, .border = engine::convert(sprite.border)});
    } catch (const stage::ArgumentError&) {
        // The error is logged and ends here, so one bad sprite doesn't stop the other values from
        // being converted.
        stage::reportException("a sprite of the Vorko UI");
        return {};
    }
}

stage::SelectableColors VorkoUIColorBlockBinding::convert(const native::sVorkoUIColorBlock& colors) {
    return {.normal = engine::convert(colors.normalColor),
            .highlighted = engine::convert(colors.highlightedColor),
            .pressed = engine::convert(colors.pressedColor),
            .selected = engine::convert(colors.selectedColor),
            .disabled = engine::convert(colors.disabledColor),
            .multiplier = colors.__colorMultiplier,
            .fadeSeconds = colors.__fadeDuration};
}

// The four are converted apart from each other: if one comes back empty, the rest still hold.
stage::SelectableSprites VorkoUISpriteStateBinding::convert(const native::sVorkoUISpriteState& sprites) {
    return {.highlighted = VorkoUISpriteBinding::convert(sprites.highlightedSprite),
            .pressed = VorkoUISpriteBinding::convert(sprites.pressedSprite),
            .selected = VorkoUISpriteBinding::convert(sprites.selectedSprite),
            .disabled = VorkoUISpriteBinding::convert(sprites.disabledSprite)};
}

} // namespace ui
