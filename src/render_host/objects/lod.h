// Levels of detail: at which heights on the screen they change, and which one is seen.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/graphics/lod_group.h"

namespace engine {
class cGameEntity;
}

namespace render_host {

// Below this part of the screen's height an object is not shown at all, if nothing else is known.
inline constexpr float LODCulledRatio = 0.025f;

namespace LodUtil {

// What the engine wants for an entity: the least height for each level, the most detailed first. Often none.
std::vector<float> getLodRangeScreenSizesFromMeshObject(const engine::cGameEntity& entity);
// Fits them to the levels that there are: keeps the last ones, or puts slightly larger ones before the first. Without
// any, each level gets its share down to `LODCulledRatio`.
std::vector<float> getLodRangeScreenSizesWithExpectedSize(const std::vector<float>& sizes, int expected);

// The level that the main camera shows: -1 without a camera, the number of levels when the object is too small.
int getCurrentLOD(const stage::LodGroup& group);
// An object's own renderer, or that of the particles below it. Of levels of detail, that of the current one: none when
// it is too small.
stage::Ref<stage::Renderer> shownRenderer(const stage::SceneObject& object);

} // namespace LodUtil
} // namespace render_host
