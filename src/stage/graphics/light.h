// Lights, and which of them light what.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/maths.h"
#include "stage/scene/listed.h"

namespace stage {

enum class LightType { spot, directional, point, area };
enum class LightShadows { none, hard, soft };

// Shines along its object's z axis.
class Light : public Listed<Light> {
public:
    LightType type = LightType::point;
    Color color = Color::white; // as it looks
    float intensity = 1;
    float range = 10;
    float spotAngle = 30, innerSpotAngle = 21; // of the whole cone, in degrees; see `halfCone`
    Vector2 areaSize{1, 1};
    float bounceIntensity = 1;

    LightShadows shadows = LightShadows::none;
    float shadowStrength = 1, shadowBias = 0.05f, shadowNormalBias = 0.4f, shadowNearPlane = 0.2f;

    // It lights a renderer when the mask holds the object's layer and `lightsUp` joins their lighting layers.
    std::uint32_t cullingMask = ~0u;
    int lightingLayer() const { return m_lightingLayer; }
    void setLightingLayer(int layer);

private:
    int m_lightingLayer = 0;

    DESCRIBE(Light, type, color, intensity, range, spotAngle, innerSpotAngle, areaSize, bounceIntensity, shadows,
             shadowStrength, shadowBias, shadowNormalBias, shadowNearPlane, cullingMask, m_lightingLayer)
};

// From the axis of a spot to the edge of its light, in radians. From 180 degrees on it would be no cone.
constexpr float halfCone(float angle) { return clamp(angle, 1, 179) / 2 * degree; }

// Which lighting layers of objects a lighting layer of lights reaches: all, at first. Layers outside 0 to 31 are an
// argument error.
bool lightsUp(int lightLayer, int objectLayer);
void setLightsUp(int lightLayer, int objectLayer, bool on);
std::uint32_t lightingMask(int lightLayer);
void setLightingMask(int lightLayer, std::uint32_t objectLayers);
void lightAllLayers(); // as at first

} // namespace stage
