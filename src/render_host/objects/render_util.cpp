/*
 * Gives an object a level group with a single level at LODCulledRatio, at once or a frame later,
 * and takes it off again.
 */
#include "render_host/objects/render_util.h"
#include "render_host/objects/lod.h"

namespace render_host {

void RenderUtil::addLOD(const Object& object) {
    if (const auto renderer = object->component<stage::Renderer>()) addLOD(object, {renderer});
}

void RenderUtil::addLOD(const Object& object, Renderers renderers) {
    const auto group = object->need<stage::LodGroup>();
    group->setLevels({{LODCulledRatio, std::move(renderers)}});
    group->recalculateBounds();
}

// Takes its arguments by value, since it runs on after the call.
stage::Routine<> RenderUtil::addLODNextFrame(Object object, Renderers renderers) {
    co_await stage::nextFrame();
    // The object may have been destroyed during the wait.
    if (object) addLOD(object, std::move(renderers));
}

void RenderUtil::removeLOD(const Object& object) { stage::destroy(object->component<stage::LodGroup>()); }

} // namespace render_host
