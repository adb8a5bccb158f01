/*
 * Draws the fog over what agents cannot see, and keeps the one SightViewWorld that steers it. For
 * each camera turn addPasses asks that world whether fog is wanted and adds a pass; the pass then
 * reads the colour from the same world and lays it through layMask. A world has to wake before
 * Instance() gives anything, and no fog is drawn while that world is off.
 */
#include "graphics/sightview/sight_view_world.h"
#include "graphics/outline/soft_mask.h"
#include "settings/runtime_value.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/camera.h"
#include "stage/scene/layers.h"
#include "stage/scene/of_app.h"

namespace graphics {
namespace {

struct SightViewPass : stage::RenderPass {
    void execute(stage::CommandList& list, const stage::CameraTurn& turn) override {
        static const auto colorMaterial = stage::makeAsset<stage::Material>(stage::Shader::find("Hidden/SightView"));
        // Set at each run, since the material is made once and kept, while the world's colour may
        // change between pictures.
        colorMaterial->set("_Color", SightViewWorld::Instance()->color);
        layMask(list, turn, turn.area, stage::GraphicsFormat::R8, colorMaterial, [&] {
            list.drawMesh(stage::wholePictureMesh(), stage::Matrix4(), colorMaterial, 0, colorMaterial->pass("seen"));
        });
    }
};

stage::Ref<SightViewWorld>& registered() {
    struct Registered {
        stage::Ref<SightViewWorld> world;
    };
    return stage::ofApp<Registered>().world;
}

} // namespace

stage::Ref<SightViewWorld> SightViewWorld::Instance() { return registered(); }
void SightViewWorld::onWake() {
    // A second world that wakes does not push out the first, yet it too follows the running state.
    if (!registered()) registered() = this;
    settings::runtimeValue().OnRunningStateChanged.add({this, &SightViewWorld::followGame});
}

void addSightViewWorld() {
    const auto world = stage::newObject("SightViewWorld")->add<SightViewWorld>();
    world->SightExtraAmount = 1.2f; // walls are seen, not only the ground before them
    world->setEnabled(false);
}

// Who cannot see the marks sees no fog either: cameras for small pictures of single things.
void SightViewRenderFeature::addPasses(stage::CameraTurn& turn) {
    const auto world = SightViewWorld::Instance();
    // A camera without this data counts as no overlay.
    const auto data = turn.camera.object()->component<stage::CameraAdditionalData>();
    const bool overlay = data && data->renderType == stage::CameraAdditionalData::RenderType::overlay;
    if (!world || !world->on() || overlay || !(turn.camera.cullingMask & stage::layerMask({"Player"}))) return;
    turn.add(std::make_shared<SightViewPass>());
}

} // namespace graphics
