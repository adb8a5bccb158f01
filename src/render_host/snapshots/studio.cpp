#include "render_host/snapshots/studio.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/scene/layers.h"
#include <utility>

namespace render_host {
namespace {

std::uint32_t onlyMask() { return stage::layerMask({sMirelRenderApi::SnapShotLayer}); }

} // namespace

Studio::Studio(std::string cameraName, const std::vector<Object>& objects)
    : camera(stage::newObject(std::move(cameraName))->add<stage::Camera>()) {
    lookLike(*camera);
    // All are noted before any is moved: they may be there twice.
    for (const Object& object : objects) {
        if (!object) continue;
        m_layers.emplace_back(object, object->layer);
        if (const auto renderer = object->component<stage::Renderer>())
            m_renderers.push_back({renderer, renderer->enabled(), renderer->shadowCasting()});
    }
    for (const auto& [object, layer] : m_layers) object->layer = stage::layerNumber(sMirelRenderApi::SnapShotLayer);
    for (const auto& [renderer, enabled, casting] : m_renderers) {
        renderer->setEnabled(true);
        if (casting == stage::ShadowCasting::only) renderer->setShadowCasting(stage::ShadowCasting::on);
    }
    for (stage::Light* const light : stage::Light::all()) {
        m_masks.emplace_back(light, light->cullingMask);
        light->cullingMask = onlyMask();
    }
}

Studio::~Studio() {
    for (const auto& [object, layer] : m_layers)
        if (object) object->layer = layer;
    for (const auto& [renderer, enabled, casting] : m_renderers) {
        if (!renderer) continue;
        renderer->setEnabled(enabled);
        renderer->setShadowCasting(casting);
    }
    for (const auto& [light, mask] : m_masks)
        if (light) light->cullingMask = mask;
    stage::destroy(camera->object());
}

void Studio::lookLike(const stage::Camera& other) const {
    camera->copyFrom(other);
    camera->cullingMask = onlyMask();
    camera->clear = stage::CameraClear::color;
    camera->background = stage::Color::clear;
}

stage::Asset<stage::RenderTarget> Studio::picture(int width, int height) const {
    camera->target = stage::makeAsset<stage::RenderTarget>(
        stage::RenderTarget::affordable({.width = width, .height = height, .depthBits = 24}));
    camera->target->filter = stage::Filter::point;
    camera->render();
    return std::exchange(camera->target, nullptr);
}

} // namespace render_host
