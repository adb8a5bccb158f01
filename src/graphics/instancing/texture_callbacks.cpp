/*
 * Serves textures that are named by platform id. One callback gives the slice a texture has in the
 * array for a shader property, and adds it if it has none yet; the other draws several textures
 * into one picture and refills an existing texture with it.
 */
#include "graphics/instancing/instancing_callbacks.h"
#include "quality/device_quality_mgr.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/text.h"
#include "stage/graphics/command_list.h"

namespace graphics {

using render_host::PlatformTextureContainer;

int InstancingCallbacks::addTextureToTextureArray(int platformId, int size, engine::Text texShaderParamName,
                                                  engine::Text shaderName) {
    render_host::TextureManager& arrays = render_host::TextureManager::Instance();
    const std::string property = texShaderParamName.value_or(""), shader = shaderName.value_or("");
    const auto key = arrays.GetTextureArrayKey(shader, property);
    if (!key) return -1;
    // A negative id asks for the default of the property, if there is one.
    const render_host::VRPTexture* const standard =
        platformId < 0 ? arrays.GetShaderDefaultTexture(property, shader) : nullptr;
    if (standard) return standard->textureArrayIndex;
    render_host::VRPTexture* const texture = PlatformTextureContainer::Instance().findAvatarTexture(platformId);
    if (!texture) return -1;
    if (texture->textureArrayIndex >= 0) return texture->textureArrayIndex;
    // The given size is halved once for each quality level, so 1024 at level 1 becomes 512, and
    // the texture must have just that width to be added. Sizes no larger than a block of the
    // format are not reduced.
    if (texture->description.format->blockSide < size) size >>= quality::MipLevelForCurrentQuality();
    return size == texture->description.width ? arrays.AddTexture(*texture, key) : -1;
}

void InstancingCallbacks::packTexture(int platformId, int* textureIndex, float* xMin, float* yMin, float* width,
                                      float* height, int count, int rtSize) {
    PlatformTextureContainer& textures = PlatformTextureContainer::Instance();
    if (platformId < 0 || !textures.findAvatarTexture(platformId)) return;
    const auto target =
        stage::makeAsset<stage::RenderTarget>(stage::RenderTarget::affordable({.width = rtSize, .height = rtSize}));
    target->name = stage::format("PackTexture-{0}", platformId);
    stage::CommandList list;
    list.setTarget(target);
    list.clearColor(stage::Color::black);
    for (int i = 0; i < count; ++i) {
        // Places are given as parts of rtSize: 0.25 of 1024 is pixel 256. Where a source is not
        // found, the black of the clearing stays.
        const auto source = textures.findTexture(textureIndex[i]);
        const auto pixels = [&](float part) { return stage::toInt(part * float(rtSize)); };
        if (source)
            list.blit(source, target, {}, 0, {pixels(xMin[i]), pixels(yMin[i]), pixels(width[i]), pixels(height[i])});
    }
    // The copy takes what the target holds, so the drawing has to be carried out first.
    list.execute();
    const auto packed = copyOf(target);
    packed->wrap = stage::Wrap::clamp;
    packed->filter = stage::Filter::trilinear;
    textures.refillTexture(platformId, *packed);
}

} // namespace graphics
