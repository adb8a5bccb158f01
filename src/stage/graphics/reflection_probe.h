// What shiny surfaces inside a box reflect. The box does not turn with its object.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/maths.h"
#include "stage/graphics/texture.h"
#include "stage/scene/listed.h"

namespace stage {

class ReflectionProbe : public Listed<ReflectionProbe> {
public:
    enum class Mode { baked, realtime, custom };

    Mode mode = Mode::baked;
    int resolution = 128;
    float intensity = 1;
    int importance = 1;
    bool hdr = true;
    bool boxProjection = false;
    Vector3 boxSize{10, 10, 10}, boxCenter;
    Asset<Texture> bakedTexture; // a cube, with softer levels for duller surfaces

    // In place of the baked one. Whoever changes its pixels sets it again.
    const Asset<Texture>& customTexture() const { return m_customTexture; }
    void setCustomTexture(const Asset<Texture>& cube) {
        m_customTexture = cube;
        ++m_version;
    }

    // The one in force, and a number that changes with its pixels.
    const Asset<Texture>& texture() const { return mode == Mode::custom ? m_customTexture : bakedTexture; }
    std::uint32_t version() const { return m_version; }

private:
    Asset<Texture> m_customTexture;
    std::uint32_t m_version = 0;

    DESCRIBE(ReflectionProbe, mode, resolution, intensity, importance, hdr, boxProjection, boxSize, boxCenter,
             bakedTexture, m_customTexture)
};

} // namespace stage
