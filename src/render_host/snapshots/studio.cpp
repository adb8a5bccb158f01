/*
 * Takes pictures of chosen objects alone. The constructor uncovers them, moves them to the
 * snapshot layer, holds them at their first level of detail and turns all lights to that layer,
 * which is also the only one the studio's camera sees. `picture` and `print` may then be called
 * repeatedly, and the destructor puts everything back. As the scene itself is changed, the rest of
 * it goes without these lights while a `Studio` lives.
 */
#include "render_host/snapshots/studio.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/scene/layers.h"
#include <utility>

namespace render_host {
namespace {

std::uint32_t onlyMask() { return stage::layerMask({sMirelRenderApi::SnapShotLayer}); }

// -1 for what is no thing of the engine, nor a level of detail of one.
int idOf(const Object& object) {
    // The mesh object of a level carries no mark itself; its parent does.
    for (const Object& each : {object, object->parent()})
        if (const auto mark = each ? each->component<SandboxObjectManager>() : nullptr)
            return mark->getBindingObjectId();
    return -1;
}

std::vector<int> idsOf(const std::vector<Object>& objects) {
    std::vector<int> ids;
    // An id of -1 may get into the list; `Uncovered` passes over ids that have no entry.
    for (const Object& object : objects)
        if (object) ids.push_back(idOf(object));
    return ids;
}

} // namespace

Studio::Studio(std::string cameraName, const std::vector<Object>& objects)
    : camera(stage::newObject(std::move(cameraName))->add<stage::Camera>())
    , m_uncovered(idsOf(objects)) {
    // Given its own camera, this only serves to set the mask and the background.
    lookLike(*camera);
    // All are noted before any is changed: they may be there twice.
    for (const Object& object : objects) {
        if (!object) continue;
        const auto group = object->componentAbove<stage::LodGroup>();
        m_former.push_back({object, object->layer, group, group ? group->levels() : std::vector<stage::LodLevel>()});
    }
    for (const Former& each : m_former) {
        each.object->layer = stage::layerNumber(sMirelRenderApi::SnapShotLayer);
        // Without a group, or with an empty one, there is no first level to change.
        if (each.levels.empty()) continue;
        auto levels = each.levels;
        // The first level now holds down to size 0, so an object that is small in the picture is
        // not shown coarser or left out.
        levels[0].height = 0;
        each.group->setLevels(std::move(levels));
    }
    for (stage::Light* const light : stage::Light::all()) {
        m_masks.emplace_back(light, light->cullingMask);
        light->cullingMask = onlyMask();
    }
}

Studio::~Studio() {
    // Any order will do, as each note was taken before the first change. Objects, groups and
    // lights may have gone in the meantime, hence the checks.
    for (const Former& each : m_former) {
        if (each.object) each.object->layer = each.layer;
        if (each.group) each.group->setLevels(each.levels);
    }
    for (const auto& [light, mask] : m_masks)
        if (light) light->cullingMask = mask;
    stage::destroy(camera->object());
}

void Studio::lookLike(const stage::Camera& other) const {
    // The copy comes first, as it would overwrite the studio's own mask and background.
    camera->copyFrom(other);
    camera->cullingMask = onlyMask();
    camera->clear = stage::CameraClear::color;
    // Where nothing is drawn alpha stays 0, which `print` goes by.
    camera->background = stage::Color::clear;
}

stage::Asset<stage::RenderTarget> Studio::picture(int width, int height) const {
    camera->target = stage::makeAsset<stage::RenderTarget>(
        stage::RenderTarget::affordable({.width = width, .height = height, .depthBits = 24}));
    camera->target->filter = stage::Filter::point;
    camera->render();
    // The caller gets the target and the camera lets go of it, so the next picture is not drawn
    // over this one.
    return std::exchange(camera->target, nullptr);
}

// Half-transparent pixels come out of the rendering darkened by their alpha. This undoes it, so
// that the print can be laid over something else.
stage::Asset<stage::Texture> Studio::print(int width, int height) const {
    auto print = stage::copyOf(picture(width, height));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const stage::Color seen = print->pixel(x, y);
            // Alpha 0 cannot be divided by, and at 1 there is nothing to undo.
            if (seen.a <= 0 || seen.a >= 1) continue;
            // Divided in linear light: a linear red of 0.2 at alpha 0.5 becomes 0.4. Alpha itself
            // must stay as it was, so it is set again after the division.
            stage::Color full = toLinear(seen) / seen.a;
            full.a = seen.a;
            print->setPixel(x, y, toSrgb(full));
        }
    return print;
}

} // namespace render_host
