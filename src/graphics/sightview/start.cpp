/*
 * Carries the engine's sight data into the scene: settings go to the one SightViewWorld, cast
 * results to the SightViewAgent found by platform id. startSightView connects the callbacks,
 * declares the factory that makes an object for an agent entity, and hangs the drawing feature on
 * the first renderer. Cast data for an id without an agent is dropped.
 */
#include "graphics/sightview/start.h"
#include "bindings/convert.h"
#include "bindings/host_api/classes.h"
#include "graphics/sightview/sight_view_agent.h"
#include "graphics/sightview/sight_view_world.h"
#include "render_host/objects/binding_object_factory.h"
#include "render_host/objects/utils.h"
#include "stage/core/log.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace graphics {
namespace {

struct SightViewCallbacks {
    // Writes distance, height and colour before switching, so fog that goes on starts with the new
    // values. They are stored even when enable is false.
    static void updateSightVeiwSetting(bool enable, float maxAreaDistance, engine::sColor areaColor,
                                       float circleHeight) {
        const auto world = SightViewWorld::Instance();
        world->maxDistance = maxAreaDistance;
        world->CircleHeight = circleHeight;
        world->color = engine::convert(areaColor);
        world->setEnabled(enable);
    }

    // Replaces all rays of one agent. The first three lists need an entry for each segment,
    // _points and _directions three floats for each.
    static void updateSightViewCastData(int platformID, engine::CircleStruct _circle, float* _angles, float* _distances,
                                        std::uint8_t* _hits, float* _points, float* _directions) {
        const auto agent = render_host::Utils::getComponent<SightViewAgent>(platformID);
        if (!agent) return;
        const int count = _circle.numSegments;
        // 125 passes; 126 is logged and leaves the agent's former circle and rays as they were. 0
        // passes too and empties the list.
        if (count < 0 || count > SightViewAgent::maxPossibleCornorPerAgent)
            return stage::logError("the revealer is trying to register {0} segments. this is more than was set by "
                                   "maxPossibleSegmentsPerRevealer",
                                   count);
        agent->CircleStruct = _circle;
        agent->rays.clear();
        const auto vector = [](const float* list, int i) {
            // Three floats in a row make one vector: for i = 2 they are list[6], list[7] and
            // list[8].
            return stage::Vector3{list[3 * i], list[3 * i + 1], list[3 * i + 2]};
        };
        for (int i = 0; i < count; ++i)
            agent->rays.push_back(
                {_angles[i], _distances[i], _hits[i] != 0, vector(_points, i), vector(_directions, i)});
    }
};

struct cSightViewAgent : render_host::iSanboxTypeFactoryInterface {
    std::vector<engine::eSandboxType> SanboxTypes() const override { return {engine::kType_cSightViewAgent}; }
    bool IsUseDefaultPool() const override { return false; }
    render_host::Object OnCreate(const render_host::Presented& wanted) override {
        // An entity without a name gets an object with an empty one.
        const auto object = stage::newObject(wanted.entity.name().value_or(""));
        object->setPlacement(wanted.position, wanted.rotation);
        object->add<SightViewAgent>();
        return object;
    }
    void OnWillBeUnused(const render_host::Object& object, int) override { stage::destroy(object); }
};

} // namespace

void startSightView() {
    engine::serve<SightViewCallbacks>();
    render_host::BindingObjectFactory::declare<cSightViewAgent>();
    stage::pipelineRenderers()[0].features.push_back(std::make_shared<SightViewRenderFeature>());
}

} // namespace graphics
