// While it stands in the scene, cameras leave nothing out, wherever they look.
#pragma once
#include "stage/graphics/camera.h"
#include "stage/graphics/pipeline.h"
#include "stage/scene/script.h"

namespace graphics {

// Hooks into the start of each camera's rendering and overrides the matrix it culls with; on
// removal it unhooks and resets that override on all cameras.
class DisableFrustrumCulling : public stage::Script {
public:
    void onStart() override { stage::pipelineHooks().beginCamera.add({this, &DisableFrustrumCulling::seeAll}); }
    void onDestroy() override {
        stage::pipelineHooks().beginCamera.remove({this, &DisableFrustrumCulling::seeAll});
        for (stage::Camera* camera : stage::Camera::all()) camera->fixedCulling.reset();
    }

private:
    void seeAll(stage::Camera& camera) {
        constexpr float far = 99999;
        // Shifting by half the depth, 49999.5, centres the box on the camera, so things behind it
        // count too.
        camera.fixedCulling = stage::Matrix4::orthographic(-far, far, -far, far, 0.001f, far) *
                              stage::Matrix4::trs({0, 0, -far / 2}, {}) * camera.view();
    }
};

} // namespace graphics
