/*
 * Keeps the engine's textures by id and fills them from its resources. A resource is checked, read
 * and unpacked into a texture; a cube is then cut out of that, while a flat one goes through
 * `filled`, which also brings its copies in texture arrays up to date. Flat textures are refilled
 * in place, so that those who hold one see the new picture. An id changes between flat and cube
 * only after releaseTexture has dropped what it had.
 */
#include "render_host/textures/platform_texture_container.h"
#include "bindings/resources/classes.h"
#include "bindings/resources/texture_data.h"
#include "quality/device_quality_mgr.h"
#include "render_host/textures/cube_map.h"
#include "render_host/textures/texture_manager.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/graphics/image_codec.h"
#include "stage/scene/of_app.h"

namespace render_host {
namespace {

// Weak devices do without the finest level of what has others.
int firstLevel(const engine::sBaseTextureResource& resource, int blockSide, int width, int height) {
    // A picture with one level has no coarser one to start from, and one whose shorter side is no
    // longer than a block cannot usefully shrink.
    const bool needsDownSize = resource.mipCount() > 1 && blockSide < std::min(width, height) &&
                               resource.TextureResourceType() == engine::eTextureResourceType::kTexture;
    return needsDownSize ? quality::MipLevelForCurrentQuality() : 0;
}

// Only editors read the pictures of games again.
stage::CpuCopy copyForEditors() { return settings::setting().OnlyPlayer ? stage::CpuCopy::drop : stage::CpuCopy::keep; }

void FillTextureData(stage::Texture& texture, const engine::TextureData& data, stage::CpuCopy copy) {
    texture.reset(data.description);
    texture.wrap = data.wrap;
    texture.filter = data.filter;
    stage::log("Fill {0}x{1} Texture", texture.width(), texture.height());
    // Compressed data brings its own lower levels, which are left as they came. Other data is an
    // image file, which is decoded and has its lower levels made here.
    if (texture.format().compressed()) {
        texture.setBytes(data.bytes);
        texture.apply(stage::Texture::LowerLevels::leave, copy);
    } else {
        // A failure is only logged: the texture is still applied and named, and the caller is not
        // told.
        if (!stage::loadImage(texture, data.bytes)) stage::logError("Image Conversion Failed!");
        texture.apply(stage::Texture::LowerLevels::make, copy);
    }
    texture.name = stage::format("Texture_{0}_{1}x{2}", texture.format()->name, texture.width(), texture.height());
    stage::log("Filling texture:{0}", texture.name);
}

} // namespace

PlatformTextureContainer& PlatformTextureContainer::Instance() { return stage::ofApp<PlatformTextureContainer>(); }

PlatformTextureContainer::Texture PlatformTextureContainer::findTexture(int id) {
    VRPTexture* const found = findAvatarTexture(id);
    if (!found) return {};
    // Once handed out, the texture may be held by anyone, so it must no longer be deleted on its
    // own.
    found->autoDeleteMirelTexture = false;
    if (!found->texture && found->textureArrayIndex >= 0) {
        stage::logWarning(
            "Texture id {0} mirelTexture is null, this texture is in TextureArray.We must reload this texture.", id);
        TextureManager::Instance().CopyTextureFromTextureArray(*found);
    }
    return found->texture;
}

// The pointer stays valid while other ids are added, but not after releaseTexture for this one.
VRPTexture* PlatformTextureContainer::findAvatarTexture(int id) {
    const auto found = m_textures.find(id);
    return found == m_textures.end() ? nullptr : &found->second;
}

VRPTexture* PlatformTextureContainer::findAvatarTextureByMirelTex(const Texture& texture) {
    // Entries that live in an array alone have no texture, so an empty argument would match one of
    // them by mistake.
    if (texture)
        for (auto& [id, entry] : m_textures)
            if (entry.texture == texture) return &entry;
    return nullptr;
}

PlatformTextureContainer::Texture PlatformTextureContainer::findCubemap(int id) const {
    const auto found = m_cubemaps.find(id);
    return found == m_cubemaps.end() ? nullptr : found->second;
}

int PlatformTextureContainer::internalCreateTexture(const engine::sBaseTextureResource& resource, int id) {
    // Nothing is made, and what the id already had stays. The id is still returned, so this does
    // not look like a failure to the caller.
    if (!resource.hasPreferredData()) {
        if (resource.isReady())
            stage::logError("Texture ready but preferred format data is empty! Maybe unload before create in mirel?");
        stage::logWarning("Texture has not been created in platform! platformId = {0}", id);
        return id;
    }
    const bool isCube = resource.isCubemap();
    if (isCube && findCubemap(id)) return id;

    const stage::PixelFormat format = engine::convert(resource.preferredFormat());
    const unsigned width = resource.textureWidth(), height = resource.textureHeight();
    if (!width || !height || std::max(width, height) > stage::longestPicture) {
        stage::logError("{0} size is invalid width={1}, height={2} textureFormat={3}", isCube ? "Cubemap" : "Texture",
                        width, height, format->name);
        return -1;
    }

    const engine::TextureData data =
        engine::readTexture(resource, firstLevel(resource, format->blockSide, int(width), int(height)));
    if (isCube) {
        const auto source = stage::makeAsset<stage::Texture>(1, 1);
        // The pixels have to stay readable, as cubeFrom takes them from here.
        FillTextureData(*source, data, stage::CpuCopy::keep);
        releaseTexture(id); // a flat one
        m_cubemaps[id] = cubeFrom(source);
        // In this editor the flat picture is kept under the same id too, so findTexture finds it
        // as well as findCubemap.
        if (settings::setting().IsElectronEditor) m_textures.try_emplace(id, id, source);
        return id;
    }
    if (findCubemap(id)) releaseTexture(id);
    const auto [found, added] = m_textures.try_emplace(id, id);
    VRPTexture& entry = found->second;
    // Only a new entry gets the flag. One that findTexture has handed out keeps it off, also when
    // it is filled again.
    if (added) entry.autoDeleteMirelTexture = settings::setting().OnlyPlayer;
    const Texture texture = entry.texture ? entry.texture : stage::makeAsset<stage::Texture>(1, 1);
    FillTextureData(*texture, data, copyForEditors());
    filled(entry, texture);
    return id;
}

void PlatformTextureContainer::refillTexture(int id, const stage::Texture& picture) {
    // Also brings back a texture that lies in an array alone, so there is an object to fill, and
    // an entry for it below.
    const Texture texture = findTexture(id);
    if (!texture) return;
    texture->reset(picture.description());
    texture->wrap = picture.wrap;
    texture->filter = picture.filter;
    texture->setBytes(picture.bytes());
    texture->apply(stage::Texture::LowerLevels::make, copyForEditors());
    filled(*findAvatarTexture(id), texture);
}

// Its copies in texture arrays have to follow. Another size needs another place, for those who ask from now on.
void PlatformTextureContainer::filled(VRPTexture& entry, const Texture& texture) {
    const auto kind = [&entry] {
        return std::tuple(entry.description.width, entry.description.height, entry.description.format);
    };
    // Has to be taken before SetMirelTexture, which overwrites the description. If 512 x 512
    // becomes 256 x 256, the kinds differ and the entry forgets its key and place; with the same
    // size and format it keeps them and only the copies change.
    const auto before = kind();
    entry.SetMirelTexture(texture);
    entry.RefreshCopies();
    if (kind() != before) entry.Reset();
}

void PlatformTextureContainer::setTexture(int id, const Texture& texture) {
    filled(m_textures.try_emplace(id, id).first->second, texture);
}

// The texture is destroyed even if others still hold it. That comes before the erase, which ends
// the entry and thereby takes it out of its texture arrays. An unknown id does nothing.
void PlatformTextureContainer::releaseTexture(int id) {
    const VRPTexture* const entry = findAvatarTexture(id);
    if (entry && entry->texture) entry->texture->destroy();
    if (const Texture cube = findCubemap(id)) cube->destroy();
    m_textures.erase(id);
    m_cubemaps.erase(id);
}

} // namespace render_host
