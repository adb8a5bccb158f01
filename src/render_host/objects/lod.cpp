/*
 * Finds the screen heights at which levels of detail change and the level or renderer that is seen
 * now. Heights are read from the entity and then fitted to the number of levels that the mesh has.
 */
#include "render_host/objects/lod.h"
#include "bindings/render/classes.h"
#include "render_host/materials/material_block_component.h"
#include "stage/scene/scene_object.h"
#include <cmath>

namespace render_host {

std::vector<float> LodUtil::getLodRangeScreenSizesFromMeshObject(const engine::cGameEntity& entity) {
    // An empty entity gives an empty component, which counts as no sizes.
    const auto levels = entity ? entity._sLODControlComponent() : engine::sLODControlComponent();
    const int count = levels ? levels.lODRangeScreenSizeCount() : 0;
    if (count < 1) return {};
    const float* sizes = levels.lODRangeScreenSizes();
    return {sizes, sizes + count};
}

std::vector<float> LodUtil::getLodRangeScreenSizesWithExpectedSize(const std::vector<float>& sizes, int expected) {
    const int count = int(sizes.size()), missing = expected - count;
    std::vector<float> fitted(expected);
    for (int i = 0; i < expected; ++i)
        fitted[i] = i >= missing ? sizes[i - missing]
                    : count      ? sizes[0] + float(missing - i) * 0.01f
                                 : std::pow(LODCulledRatio, float(i + 1) / float(expected));
    return fitted;
}

int LodUtil::getCurrentLOD(const stage::LodGroup& group) {
    const auto camera = stage::Camera::main();
    if (!camera) return -1;
    const int level = group.levelFor(*camera);
    return level < 0 ? int(group.levels().size()) : level;
}

stage::Ref<stage::Renderer> LodUtil::shownRenderer(const stage::SceneObject& object) {
    const auto group = object.component<stage::LodGroup>();
    if (!group) {
        const auto block = object.component<MaterialBlockComponent>();
        return block && block->areParticles ? object.componentBelow<stage::Renderer>()
                                            : object.component<stage::Renderer>();
    }
    const int level = getCurrentLOD(*group);
    // Covers both special results: -1 without a camera and the number of levels for an object that
    // is too small.
    if (level < 0 || level >= int(group->levels().size())) return {};
    const auto& renderers = group->levels()[std::size_t(level)].renderers;
    return renderers.empty() ? nullptr : renderers[0];
}

} // namespace render_host
