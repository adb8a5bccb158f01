/*
 * Owns the targets that the engine draws into, by ids counted up from 1. The blurred screen has an
 * id too, but its target belongs to ScreenBlur, so creating and finding check for that id first.
 * Targets are cleared when made or changed, before anyone can show them.
 */
#include "render_host/textures/render_texture_manager.h"
#include "bindings/render_api/classes.h"
#include "bindings/resources/classes.h"
#include "bindings/resources/texture_data.h"
#include "quality/screen_size_manager.h"
#include "render_host/textures/screen_blur.h"
#include "stage/graphics/command_list.h"

namespace render_host {

void makeEmpty(const stage::Asset<stage::RenderTarget>& target) {
    stage::CommandList list;
    list.setTarget(target);
    list.clearColor(stage::Color::clear);
    list.execute();
}

// Asked of the engine on first use and then kept. As long as the answer is the invalid id, each
// call asks again.
int RenderTextureManager::BlurRenderTextureId() {
    if (m_blurRenderTextureId == InvalidRenderTextureId)
        m_blurRenderTextureId = engine::sMirelRenderApi::instance().blurRenderTextureId();
    return m_blurRenderTextureId;
}

bool RenderTextureManager::isBlurTexture(const engine::sRenderTextureResource& resource) {
    return resource.platformId() == BlurRenderTextureId();
}

int RenderTextureManager::createRenderTexture(const engine::sRenderTextureResource& resource) {
    if (!resource) return InvalidRenderTextureId;
    if (isBlurTexture(resource)) return BlurRenderTextureId();
    const auto size = engine::sizeOf(resource);
    if (!size) return InvalidRenderTextureId;
    const float scale = quality::ScreenSizeManager::renderScale();
    // At a scale of 0.75, 1000 pixels become 750. The limit keeps small sides from vanishing.
    const auto side = [scale](int pixels) { return std::max(1, stage::toInt(float(pixels) * scale)); };
    stage::Asset<stage::RenderTarget> made;
    stage::guard("a picture for the engine to draw into", [&] {
        const auto target = stage::makeAsset<stage::RenderTarget>(stage::RenderTarget::affordable(
            {.width = side(size->width), .height = side(size->height), .depthBits = size->depth}));
        // `made` is set only after the clearing, so if either step fails it stays empty and no id
        // is used up.
        makeEmpty(target);
        made = target;
    });
    if (!made) return InvalidRenderTextureId;
    // Ids are not used again after a release, so an old one cannot reach a newer target.
    m_renderTextures[++m_avaiableId] = made;
    return m_avaiableId;
}

void RenderTextureManager::updateRenderTexture(int id, const engine::sRenderTextureResource& resource) {
    const auto found = m_renderTextures.find(id);
    if (found == m_renderTextures.end() || !resource) return;
    const auto size = engine::sizeOf(resource);
    if (!size) return;
    auto wanted = found->second->description();
    wanted.width = size->width;
    wanted.height = size->height;
    wanted.depthBits = size->depth;
    // An equal description returns early, as going on would clear what has been drawn.
    if (wanted == found->second->description()) return;
    // The target object stays the same, so cameras and pictures that hold it need not be told.
    found->second->setDescription(stage::RenderTarget::affordable(wanted, found->second->description()));
    makeEmpty(found->second);
}

// Drops only the manager's hold; the target lives on while others share it.
void RenderTextureManager::releaseRenderTexture(int id) { m_renderTextures.erase(id); }

stage::Asset<stage::RenderTarget> RenderTextureManager::getRenderTexture(int id) {
    if (id == InvalidRenderTextureId) return nullptr;
    if (id == BlurRenderTextureId()) return ScreenBlur::blurTex();
    const auto found = m_renderTextures.find(id);
    return found == m_renderTextures.end() ? nullptr : found->second;
}

} // namespace render_host
