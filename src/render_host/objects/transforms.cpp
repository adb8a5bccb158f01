// Where objects stand. The engine moves many in one call.
#include "render_host/materials/material_block_component.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/graphics/renderer.h"

namespace render_host {
namespace {

// Each axis is judged by itself: 1 and 1.0005 count as the same, 1 and 1.002 do not. The caller
// compares with the scale the object has now, not with the last one sent, so many tiny steps still
// get through once they add up to the tolerance.
bool sameScale(const stage::Vector3& a, const stage::Vector3& b) {
    constexpr float tolerance = 0.001f;
    const auto near = [](float a, float b) { return std::abs(a - b) < tolerance; };
    return near(a.x, b.x) && near(a.y, b.y) && near(a.z, b.z);
}

} // namespace

// Does nothing for an object that lacks either the block component or the mesh renderer.
void sMirelRenderApi::updateObjectScale(const Object& object) {
    const auto block = object->component<MaterialBlockComponent>();
    const auto renderer = object->component<stage::MeshRenderer>();
    if (!block || !renderer) return;
    static const stage::PropertyId objectScale("_ObjectScale");
    const auto [x, y, z] = object->scale();
    const stage::Vector4 scale{x, y, z, 0};
    // The value must go where the shader reads it: into the material itself in this mode,
    // otherwise into the property block.
    if (block->matParamSet.m_useSrpBatch) {
        if (const auto own = renderer->sharedMaterial()) own->set(objectScale, scale);
        return;
    }
    block->materialPropertyBlock.set(objectScale, scale);
    // The renderer is given the block again after the change.
    renderer->setBlock(block->materialPropertyBlock);
}

void sMirelRenderApi::batchUpdateTransforms(int numObjects, int* ids, float* positions, float* rotations,
                                            float* scales) {
    const auto& all = RenderObjects();
    // The pointers move on in the loop head, so that a `continue` keeps them in step with the ids:
    // the third object reads positions 6 to 8 and rotations 8 to 11, even if the first two were
    // skipped.
    for (int i = 0; i < numObjects; ++i, positions += 3, rotations += 4, scales += 3) {
        const auto entry = all.find(ids[i]);
        stage::SceneObject* object = entry == all.end() ? nullptr : entry->second.gameObject.get();
        if (!object) continue;
        object->setPlacement({positions[0], positions[1], positions[2]},
                             {rotations[0], rotations[1], rotations[2], rotations[3]});
        const stage::Vector3 scale{scales[0], scales[1], scales[2]};
        if (sameScale(scale, object->localScale())) continue;
        object->setLocalScale(scale);
        // Only after the new local scale is set, as `updateObjectScale` reads the scale back from
        // the object. Levels of detail have renderers of their own, so each needs the value.
        for (const Object& shown : getLodMeshObjectsWithSelf(object)) updateObjectScale(shown);
    }
}

} // namespace render_host
