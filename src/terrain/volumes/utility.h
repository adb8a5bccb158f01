// Small helpers of the terrain room.
#pragma once
#include "stage/core/log.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/scene_object.h"
#include <random>

namespace terrain {

namespace ExtensionMethods {

template <class T> stage::Ref<T> GetOrAddComponent(const stage::Ref<stage::SceneObject>& object) {
    return object->need<T>();
}

} // namespace ExtensionMethods

namespace Utility {

// Whatever is destroyed is gone at once here, and its memory at the frame's end.
template <class T> void DestroyOrDestroyImmediate(const stage::Ref<T>& object) { stage::destroy(object); }

inline std::string GenerateRandomVoxelDatabaseName() {
    static std::mt19937 random{std::random_device()()};
    return stage::format("{0:X8}.vdb", std::uint32_t(random()));
}

inline void DestroyImmediateWithChildren(const stage::Ref<stage::SceneObject>& object) {
    stage::logWarning("This function will be removed!");
    // The mesh may be shared with others, who lose it, too.
    for (const auto& holder :
         object ? object->componentsBelow<stage::MeshHolder>(true) : std::vector<stage::Ref<stage::MeshHolder>>())
        if (const auto mesh = holder->sharedMesh()) mesh->destroy();
    stage::destroy(object);
}

} // namespace Utility

namespace DebugUtils {

inline constexpr bool assertions = false;
inline void Assert(bool condition, std::string_view message) {
    if (assertions && !condition) stage::logWarning("Terrafel Assert() failed: {0}", message);
}

} // namespace DebugUtils

} // namespace terrain
