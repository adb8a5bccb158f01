// What shiny things mirror: the game has a picture taken of all that stands around, keeps it, and hands it out again.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

inline Thing& addProbe(World& world, Vector3 middle, Vector3 size) {
    return world.addObject(kType_cReflectionProbeObject, kType_sReflectionProbeComponent, "reflections")
        .at(middle)
        .set("_boxSize", record(size))
        .set("_boxProjection", true)
        .set("_blend", 0.5f)
        .set("_intensity", 1);
}

// A room that has a light of its own from all sides, in place of the sky's.
inline void lightRoom(World& world, Vector3 middle, Vector3 size, Color above, Color around, Color below) {
    addProbe(world, middle, size)
        .set("_environmentLightType", eEnvironmentLightType::kGradient)
        .set("_environmentLightIntensity", 1)
        .set("_skyColor", hdr(above))
        .set("_equatorColor", hdr(around))
        .set("_groundColor", hdr(below));
}

class Reflections {
public:
    // Things in the box mirror what is seen from its middle.
    Reflections(World& world, Vector3 middle, Vector3 size, int resolution = 256)
        : m_engine(world.engine())
        , m_probe(addProbe(world, middle, size)) {
        m_probe.set("_resolution", resolution);
        m_probe.set("setCubemap", [this](const Arguments& given) {
            const auto* const first = given[0].as<const unsigned char*>();
            keep({first, first + given[1].as<int>()});
            return Value();
        });
    }
    Reflections(const Reflections&) = delete;

    // Once all is shown.
    void bake() const {
        m_engine.callbacks().sMirelRenderApi.bakeReflectionProbe(renderApi(m_engine), m_probe.entity, m_probe.id());
    }
    // From an earlier visit.
    void keep(Bytes cube) {
        m_cube = std::move(cube);
        m_probe.set("cubemapSize", int(m_cube.size()));
        m_probe.set("getCubemap", [this](const Arguments& to) {
            std::copy(m_cube.begin(), m_cube.end(), to[0].as<unsigned char*>());
            return Value();
        });
    }
    const Bytes& cube() const { return m_cube; }

private:
    Control& m_engine;
    Thing& m_probe;
    Bytes m_cube;
};

} // namespace standin
