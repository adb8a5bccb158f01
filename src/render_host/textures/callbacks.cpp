/*
 * Passes the engine's texture calls on to the two owners of textures. Pictures go to
 * PlatformTextureContainer under ids that the engine chooses, render textures to
 * RenderTextureManager, which gives out ids itself. The same number may therefore stand for one of
 * each, and an id must go back to the calls of its own kind.
 */
#include "bindings/resources/classes.h"
#include "foundation/event_bus.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/render_texture_manager.h"

namespace render_host {

int sMirelRenderApi::createTexture(engine::sBaseTextureResource resource, int platformId) {
    return resource ? PlatformTextureContainer::Instance().internalCreateTexture(resource, platformId) : -1;
}

// The texture is rebuilt whether the engine forces it or not.
void sMirelRenderApi::updateTexture(engine::sBaseTextureResource resource, int id, bool) {
    // An empty resource changes nothing, as createTexture turns it away before the container is
    // asked.
    createTexture(resource, id);
}

void sMirelRenderApi::releaseTexture(int id) { PlatformTextureContainer::Instance().releaseTexture(id); }
void sMirelRenderApi::unloadTexture(int id) { releaseTexture(id); }

void sMirelRenderApi::updateTextureDebugName(int id, engine::Text debugName) {
    const auto* const entry = PlatformTextureContainer::Instance().findAvatarTexture(id);
    const auto texture = entry ? entry->texture : nullptr;
    // A texture that lies in a texture array alone has no object to name, and an empty name would
    // wipe out the one set on filling.
    if (!texture || !stage::hasText(debugName)) return;
    texture->name =
        stage::format("{0}_{1}_{2}x{3}", debugName, texture->format()->name, texture->width(), texture->height());
}

void sMirelRenderApi::createTeleportTexture(engine::sBaseTextureResource resource) {
    // The picture has a fixed place in the container, so a new flat one refills the same texture.
    constexpr int teleportTexture = -1;
    const int result = PlatformTextureContainer::Instance().internalCreateTexture(resource, teleportTexture);
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kChangeTeleportImage, {1, result});
}

int sMirelRenderApi::createRenderTexture(engine::sRenderTextureResource resource) {
    return RenderTextureManager::Instance()->createRenderTexture(resource);
}
void sMirelRenderApi::updateRenderTexture(int id, engine::sRenderTextureResource resource) {
    RenderTextureManager::Instance()->updateRenderTexture(id, resource);
}
void sMirelRenderApi::releaseRenderTexture(int id) { RenderTextureManager::Instance()->releaseRenderTexture(id); }

} // namespace render_host
