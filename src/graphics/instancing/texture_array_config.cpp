/*
 * Works out how many slices the texture arrays need for some materials, and registers the arrays
 * together with the shader properties that read from them. Both steps walk the same configuration
 * in the same order, so a count belongs to the key at its position, and a stored list fits only
 * while that order stays. Registering also gives properties a white default.
 */
#include "graphics/instancing/texture_array_config.h"
#include "quality/device_quality_mgr.h"
#include "render_host/textures/texture_manager.h"
#include "stage/scene/resources.h"
#include <algorithm>
#include <set>

namespace graphics {
namespace {

// Blocks of one colour.
stage::Asset<stage::Texture> white(const render_host::TextureArrayKey& key) {
    const auto texture = stage::makeAsset<stage::Texture>(
        stage::TextureDescription{.width = key.width,
                                  .height = key.height,
                                  .format = key.textureFormat,
                                  .space = key.linear ? stage::ColorSpace::linear : stage::ColorSpace::srgb,
                                  .levels = 0});
    stage::Bytes blocks(texture->bytes().size(), 0xFF);
    for (std::size_t i = 0; i < blocks.size(); i += 16) blocks[i] = 0xFC, blocks[i + 1] = 0xFD;
    texture->setBytes(blocks);
    texture->apply(stage::Texture::LowerLevels::leave, stage::CpuCopy::drop);
    return texture;
}

} // namespace

int TextureArrayKeyConfig::slicesFor(const std::vector<render_host::MaterialParamSet>& sets) const {
    if (!CustomSlices) return maxSlice;
    // Textures that were counted already, so one that many materials share takes room once.
    std::set<const stage::Texture*> known;
    std::map<int, int> byWidth;
    for (const render_host::MaterialParamSet& set : sets)
        for (const render_host::MaterialParam& param : set.parameters) {
            const stage::Texture* const texture = param.textureValue.get();
            const bool read = std::ranges::any_of(shaderTextureArrayConfigs, [&](const auto& reader) {
                return reader.shader == set.shaderName && reader.textureParamName == param.name;
            });
            // The insertion stands last, so that only a texture that passes the other tests is
            // remembered. The size tests also keep width / side below at 1 or more, and with it
            // the divisor.
            if (read && texture && texture->format() == render_host::validFormat && texture->width() <= width &&
                texture->height() <= width && known.insert(texture).second)
                ++byWidth[texture->width()];
        }
    int slices = 1; // white
    for (const auto& [side, count] : byWidth) slices += count / (width / side * (width / side));
    return slices;
}

std::vector<std::int32_t> CalculateTextureArraySlices(const std::vector<render_host::MaterialParamSet>& sets) {
    std::vector<std::int32_t> slices;
    if (const auto config = stage::loadData<TextureArrayConfig>("TextureArrayConfig"))
        for (const TextureArrayKeyConfig& each : config->data.textureArrayKeys) slices.push_back(each.slicesFor(sets));
    return slices;
}

void CreateBatchTextureArrays(const std::vector<std::int32_t>& slices) {
    const auto config = stage::loadData<TextureArrayConfig>("TextureArrayConfig");
    if (!config) return;
    constexpr int most = 256; // that every device can have; counts may come with games
    render_host::TextureManager& textures = render_host::TextureManager::Instance();
    const int mipLevel = quality::MipLevelForCurrentQuality();
    const auto& keys = config->data.textureArrayKeys;
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const TextureArrayKeyConfig& each = keys[i];
        // A key beyond the end of the list gets its maxSlice, and the result is held between 1 and
        // 256: a count of 0 becomes 1, and 300 becomes 256.
        const render_host::TextureManager::Key key = textures.RegisterTextureKey(
            {each.width << mipLevel, each.height << mipLevel, render_host::validFormat, each.linear, each.usageName,
             stage::Filter(each.filterMode), stage::Wrap(each.wrapMode), each.sharedTextureArray},
            std::clamp(i < slices.size() ? slices[i] : each.maxSlice, 1, most));
        // Made when the first property lacks a default, then shared by the others of this key; if
        // none lacks one, no texture is made.
        stage::Asset<stage::Texture> standard;
        for (const auto& [shader, property] : each.shaderTextureArrayConfigs) {
            // Must precede AddDefaultTextureToArray, which is given only property and shader and
            // not the key.
            textures.RegisterShaderTextureArrayKey(shader, property, key);
            // Merges call this function again and again, and a property that has its default keeps
            // it.
            if (textures.GetShaderDefaultTexture(property, shader)) continue;
            if (!standard) standard = white(*key);
            textures.AddDefaultTextureToArray(standard, property, shader);
        }
    }
}

} // namespace graphics
