// Textures and values that effects of demo worlds share.
#pragma once
#include "native/engine/builders/world.h"

namespace standin {

// Fades from its middle outwards, or only up and down.
inline Texture soft(bool round) {
    constexpr int side = 32;
    std::vector<Color> colors;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const float right = round ? (float(x) + 0.5f) * 2 / side - 1 : 0, up = (float(y) + 0.5f) * 2 / side - 1;
            const float near = std::max(0.f, 1 - std::hypot(right, up));
            colors.push_back({1, 1, 1, near * near * (3 - 2 * near)});
        }
    Texture texture = painted(side, std::move(colors));
    texture.levels.resize(1); // the coarser ones are squares
    return texture;
}

// Three keys of a part's gradient.
inline void fade(Thing& thing, const std::string& path, std::array<Color, 3> colors) {
    thing.set(path, "mode", eParticleGradientMode::gradient);
    for (int i = 0; i < 3; ++i) {
        const std::string key = std::to_string(i);
        thing.set(path + ".gradient.getColorKeyAt." + key, "color", record(colors[i]));
        thing.set(path + ".gradient.getColorKeyAt." + key, "time", float(i) / 2);
        thing.set(path + ".gradient.getAlphaKeyAt." + key, "alpha", colors[i].a);
        thing.set(path + ".gradient.getAlphaKeyAt." + key, "time", float(i) / 2);
    }
}

// A number between two.
inline void between(Thing& thing, const std::string& path, float low, float high) {
    thing.set(path, "mode", eParticleCurveMode::twoConstants).set(path, "constantMin", low);
    thing.set(path, "constantMax", high);
}

// Each leaves a trail behind it, which stays for a part of its life.
inline void leavesTrails(Thing& thing, float shortest, float longest) {
    for (const char* const on : {"enabled", "inheritParticleColor", "sizeAffectsWidth", "dieWithParticles"})
        thing.set("trailModule", on, true);
    thing.set("trailModule", "ratio", 1).set("trailModule", "minVertexDistance", 0.15f);
    thing.set("trailModule.widthOverTrail", "constant", 1);
    for (const char* const color : {"trailModule.colorOverLifetime", "trailModule.colorOverTrail"})
        thing.set(color, "color", record(Color::white));
    between(thing, "trailModule.lifetime", shortest, longest);
}

// Particles start all over a disc and spread by this angle.
inline void fromCone(Thing& thing, float radius, float angle) {
    thing.set("shapeModule", "enabled", true).set("shapeModule", "shapeType", eParticleShapeType::cone);
    thing.set("shapeModule", "radius", radius).set("shapeModule", "angle", angle).set("shapeModule", "arc", 360);
    thing.set("shapeModule", "radiusThickness", 1).set("shapeModule", "scale", sVector3{1, 1, 1});
}

} // namespace standin
