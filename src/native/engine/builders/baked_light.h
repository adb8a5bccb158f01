// Light that comes off walls: the game has it baked, keeps what comes of that, and hands it out again.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

// Puts a light and its volume into the world and gives the light the functions through which
// results come back. bake only starts the work; baked turns true once setLightData has been
// called, even if the data is empty.
class BakedLight {
public:
    // In this box, with a probe every half unit.
    BakedLight(World& world, Vector3 middle, Vector3 size)
        : m_world(world)
        , m_light(world.addObject(kType_cVolumetricLightObject, kType_sVolumetricLightComponent, "baked light")) {
        world.addObject(kType_cVolumetricLightVolumeObject, kType_sVolumetricLightVolumeComponent, "light volume")
            .at(middle)
            .set("_volumeSize", record(size));
        m_light.set("_detailDensity", 0.5f).set("_volumeDensity", 0.5f).set("_voxelCullingFraction", 1);
        m_light.set("_bounces", 4).set("_samplePerPixel", 128).set("_samplePerFrame", 8).set("_batchPerFrame", 8192);
        m_light.set("_enableEmission", true)
            .set("_progressiveView", true)
            .set("_quality", eGIQuality::kHigh)
            .set("_multiplier", 1);
        // Each of these takes three floats and stores them as one vector: setVolumeMin writes
        // _volumeMin, since substr(1) drops the capital V. The name is captured by copy because
        // the loop's string is gone by the time of the call.
        for (const std::string record : {"VolumeMin", "VolumeSize", "VolumeGrid"})
            m_light.set("set" + record, [&light = m_light, record](const Arguments& given) {
                const sVector3 value{given[0].as<float>(), given[1].as<float>(), given[2].as<float>()};
                light.set("_v" + record.substr(1), value);
                return Value();
            });
        m_light.set("setVolumeDensity", [&light = m_light](const Arguments& given) {
            light.set("_volumeDensity", given[0]);
            return Value();
        });
        m_light.set("setLightData", [this, &light = m_light](const Arguments& given) {
            m_baked = true;
            const auto* const first = given[0].as<const unsigned char*>();
            // Copied at once, so that the light does not depend on the caller's memory after this
            // returns.
            const Bytes data(first, first + given[1].as<int>());
            light.set("lightDataSize", int(data.size()));
            // The getter owns its copy of the bytes, and a later setLightData replaces both getter
            // and size. Whoever calls it must bring room for lightDataSize bytes, as no size is
            // passed.
            light.set("getLightData", [data](const Arguments& to) {
                std::copy(data.begin(), data.end(), to[0].as<unsigned char*>());
                return Value();
            });
            return Value();
        });
    }
    // The setLightData function holds this object's address, so a copy would not be the one that
    // learns of the result. For the same reason the object must live as long as that function can
    // be called.
    BakedLight(const BakedLight&) = delete;

    void bake() const { our().startBake(api(), m_light.id()); }
    bool baked() const { return m_baked; }
    // Where its probes stand, and what they know.
    void show(bool probes) const { our().showVolumetricLightmap(api(), m_light.id(), false, probes, false); }

private:
    const sMirelRenderApiCallbacks& our() const { return m_world.engine().callbacks().sMirelRenderApi; }
    void* api() const { return renderApi(m_world.engine()); }

    World& m_world;
    Thing& m_light;
    bool m_baked = false;
};

} // namespace standin
