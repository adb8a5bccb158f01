// Shows the particles of the system on its object, as quads or as copies of a mesh. A system brings its own.
#pragma once
#include "stage/effects/particle_system.h"
#include "stage/effects/vertices.h"

namespace stage {

enum class ParticleRenderMode : std::int32_t { billboard, stretch, horizontalBillboard, verticalBillboard, mesh, none };
// What quads and meshes turn to. Facing looks at the camera's position, from wherever it is in the picture.
enum class ParticleAlignment : std::int32_t { view, world, local, facing, velocity };
enum class ParticleSorting : std::int32_t { none, distance, oldestInFront, youngestInFront };

class ParticleRenderer : public Renderer {
public:
    ParticleRenderMode renderMode = ParticleRenderMode::billboard;
    ParticleAlignment alignment = ParticleAlignment::view;
    ParticleSorting sortMode = ParticleSorting::none;
    float sortingFudge = 0; // among transparent things; the lower comes nearer
    // Stretched ones are as long as their size times the first, their speed times the second and the camera's speed
    // times the third.
    float lengthScale = 2, velocityScale = 0, cameraVelocityScale = 0;
    bool allowRoll = true; // without it quads stay upright when the camera tilts to a side
    // Of quads: the least and the most share of the picture's height.
    float minParticleSize = 0, maxParticleSize = 0.5f;
    Vector3 pivot; // in sizes
    Vector3 flip;  // the share of particles that are mirrored
    Asset<Mesh> mesh;
    float normalDirection = 1; // lit quads look flat with 1, and ever rounder down to 0
    float shadowBias = 0;      // in sizes: how far particles step out of their own shadow
    // Position 0, normal 1, tangent 2, colour 3, uv 4; 31 to 38 are custom data, see ParticleCustomLook. Position,
    // colour and uv are always there, all others do nothing.
    std::vector<std::int32_t> activeVertexStreams{0, 3, 4};

    // Only kept.
    std::int32_t maskInteraction = 0;
    bool enableGPUInstancing = true;

    ParticleRenderer() { setShadowCasting(ShadowCasting::off); }
    Bounds bounds() const override;
    void draw(DrawQueue& queue) const override;
    Vector3 sortPoint() const override { return object()->position(); }
    float sortBias() const override { return sortingFudge; }

private:
    class Order;
    struct Axes;
    struct View;

    const ParticleSystem* system() const; // null when there is none on the object
    bool has(int stream) const;
    Order order(const Particles& particles, const View& view) const;
    Axes axesOfAll(const View& view) const;
    Axes stretch(const View& view, const Vector3& motion, Vector3& center, Vector3& size) const;
    Axes axesOf(const Vector3& way, Vector3 turn, const View& view, const Axes& all, Vector3& center,
                Vector3& size) const;
    void placeCorners(const ParticleSystem& system, const View& view, const Order& order) const;
    void roundOff(std::span<const Vector3> corners, Vector3* normals) const;
    void placeTextures(const ParticleSystem& system, const Order& order) const;
    void writeCustomData(const ParticleSystem& system, const Order& order, std::size_t vertices) const; // of each
    void drawQuads(const ParticleSystem& system, const View& view) const;
    void drawMeshes(const ParticleSystem& system, const View& view) const;
    bool fillTrails(const ParticleSystem& system, const Vector3& eye, const Vector3& origin) const; // if any
    const PropertyBlock& values(const ParticleSystem& system) const;                                // for the materials

    mutable Ref<ParticleSystem> m_system; // once found
    const Asset<Mesh> m_drawn = makeAsset<Mesh>(), m_trails = makeAsset<Mesh>();
    mutable bool m_wholePictures = false; // each quad in it shows all of the texture
    mutable PropertyBlock m_values;       // with custom data
    mutable std::uint64_t m_blockVersion = ~0ull;

    DESCRIBE(ParticleRenderer, base(Renderer), renderMode, alignment, sortMode, sortingFudge, lengthScale,
             velocityScale, minParticleSize, maxParticleSize, pivot, flip, mesh, activeVertexStreams,
             cameraVelocityScale, normalDirection, shadowBias, maskInteraction, enableGPUInstancing, allowRoll)
};

} // namespace stage
