// What the engine asks of a renderer. A function here serves the callback of its name; a callback without one waits for
// its feature.
#pragma once
#include "bridge/callback.h"

namespace render_host {

struct sMirelRenderApi {
    // Screen and light.
    static int getDesktopHeight();
    static void updateCursorLockState(bool locked);
    static void skyAmbientModeSkyUpdate(float intensity);
    static void getLightingLayerState(int lightLayer, int objLayer, std::uint8_t* state);
    static void setLightingLayerState(int lightLayer, int objLayer, bool state);
    static int getLightingLayerMask(int lightLayer);
    static void setLightingLayerMask(int lightLayer, int mask);

    // Textures are grouped by shader property here, not by format.
    static int getTextureArrayKeyIndex(int, int, engine::eTextureFormat, engine::eTextureUsage,
                                       engine::eTextureArrayGroup) {
        return -1;
    }
    // Always ends in a null reference, which is all that the engine expects of it.
    static void UICompileProtection();

    // Objects look the way their material sets, meshes and own levels of detail say, whatever else the engine sends.
    static constexpr engine::Ignored setObjectsVisible{}, setObjectTexture{}, updateMeshBatch{}, setStaticBatchParams{},
        updateStaticMeshInstanceObjectTexture{}, updateStaticMeshInstanceObjectNormal{},
        updateStaticMeshInstanceObjectMaterialParam{};
    static constexpr engine::Ignored updateLODUnit{}, destroyLODUnit{}, addLOD{}, destroyLOD{};
    static constexpr engine::Ignored particleActiveChange{}, updateRenderInfoGizmo{};
    // There is no profiler that takes the engine's samples.
    static constexpr engine::Ignored startSample{}, endSample{}, startThreadSample{}, endThreadSample{};
};

} // namespace render_host
