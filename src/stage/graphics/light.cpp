/*
 * Holds 32 masks, one for each lighting layer of lights, whose bits are the object layers it
 * reaches. Every layer passes `checked` before it serves as an index or a shift, so one outside 0
 * to 31 throws and changes nothing.
 */
#include "stage/graphics/light.h"
#include "stage/core/text.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <array>

namespace stage {
namespace {

int checked(int layer) {
    if (layer < 0 || layer > 31) throw ArgumentError(format("there is no lighting layer {0}", layer));
    return layer;
}

struct Masks {
    std::array<std::uint32_t, 32> all;
    Masks() { all.fill(~0u); }
};

std::uint32_t& maskOf(int lightLayer) { return ofApp<Masks>().all[checked(lightLayer)]; }

} // namespace

void Light::setLightingLayer(int layer) { m_lightingLayer = checked(layer); }

// With bit 3 cleared in mask 0, `lightsUp(0, 3)` is false and `lightsUp(0, 4)` still true.
bool lightsUp(int lightLayer, int objectLayer) { return maskOf(lightLayer) >> checked(objectLayer) & 1; }
void setLightsUp(int lightLayer, int objectLayer, bool on) {
    const std::uint32_t bit = 1u << checked(objectLayer);
    std::uint32_t& mask = maskOf(lightLayer);
    mask = on ? mask | bit : mask & ~bit;
}
std::uint32_t lightingMask(int lightLayer) { return maskOf(lightLayer); }
void setLightingMask(int lightLayer, std::uint32_t objectLayers) { maskOf(lightLayer) = objectLayers; }
void lightAllLayers() { ofApp<Masks>() = {}; }

} // namespace stage
