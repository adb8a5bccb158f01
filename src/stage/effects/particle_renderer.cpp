#include "stage/effects/particle_renderer.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/draw_queue.h"
#include <algorithm>

namespace stage {
namespace {

constexpr std::size_t mostVertices = 500'000; // of all copies of a mesh

enum Stream { normalStream = 1, customStream1 = 34, customStream2 = 38 };

struct Axes {
    Vector3 right, up, forward;

    static Axes of(const Quaternion& turn) {
        return {turn * Vector3::right, turn * Vector3::up, turn * Vector3::forward};
    }
    static Axes along(const Vector3& forward, const Vector3& up) { return of(Quaternion::look(forward, up)); }
    // Turned in itself.
    Axes turned(const Vector3& radians) const {
        if (radians.x == 0 && radians.y == 0) {
            if (radians.z == 0) return *this;
            const float cosine = std::cos(radians.z), sine = std::sin(radians.z);
            return {right * cosine - up * sine, right * sine + up * cosine, forward};
        }
        const auto within = [&](const Vector3& v) { return right * v.x + up * v.y + forward * v.z; };
        const Axes own = of(Quaternion::euler(radians / degree * Vector3{1, 1, -1}));
        return {within(own.right), within(own.up), within(own.forward)};
    }
};

} // namespace

// Who looks, and how things come before it.
struct ParticleRenderer::View {
    const Camera& camera;
    Axes axes;
    Vector3 eye;
    Vector4 depth; // times a point: how far away it is
    float height;  // of the picture, at a distance of 1, or everywhere
    Matrix4 toWorld;
    bool moves; // the particles' space is not the world
    Vector3 scale;

    View(const Camera& camera, const ParticleSystem& system)
        : camera(camera)
        , axes(Axes::of(camera.object()->rotation()))
        , eye(camera.object()->position())
        , depth{axes.forward.x, axes.forward.y, axes.forward.z, -dot(axes.forward, eye)}
        , height(camera.orthographic ? 2 * camera.orthographicSize : 2 * std::tan(camera.fieldOfView * degree / 2))
        , toWorld(system.toWorld())
        , moves(system.main.simulationSpace == ParticleSpace::local)
        , scale(system.scale()) {}

    Vector3 place(const Particle& particle) const {
        return moves ? toWorld.point(particle.position) : particle.position;
    }
    Vector3 motion(const Particle& particle) const { return moves ? toWorld.vector(particle.motion) : particle.motion; }
    float distanceOf(const Vector3& point) const { return dot(depth.xyz(), point) + depth.w; }
};

Bounds ParticleRenderer::bounds() const {
    const auto system = object()->component<ParticleSystem>();
    if (!system || !system->particleCount()) return {object()->position(), {}};
    const Bounds middle = system->toWorld() * system->positions();
    const Vector3 scale = system->scale();
    const float stretch = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    // Half a diagonal, with pivot and mesh.
    float reach = 0.87f + length(pivot);
    if (renderMode == ParticleRenderMode::mesh && mesh)
        reach += length(mesh->bounds().center) + length(mesh->bounds().extents);
    if (renderMode == ParticleRenderMode::stretch) reach *= std::max(1.f, std::abs(lengthScale));
    reach = stretch * (system->largest() * reach + system->fastest() * std::abs(velocityScale));
    return {middle.center, middle.extents + Vector3::one * reach};
}

bool ParticleRenderer::has(int stream) const {
    return std::ranges::find(activeVertexStreams, stream) != activeVertexStreams.end();
}

void ParticleRenderer::draw(DrawQueue& queue) const {
    const auto system = object()->component<ParticleSystem>();
    if (!system || !system->particleCount() || renderMode == ParticleRenderMode::none) return;
    const View view(queue.camera(), *system);
    EffectVertices& vertices = EffectVertices::empty();
    if (renderMode == ParticleRenderMode::mesh) {
        std::vector<std::uint32_t> triangles;
        addMeshes(*system, view, vertices, triangles);
        if (triangles.empty()) return;
        vertices.fill(*m_drawn, triangles);
    } else {
        addQuads(*system, view, vertices);
        vertices.fill(*m_drawn);
    }
    queue.add(m_drawn, 0, sharedMaterial(), Matrix4(), &block());
}

// The order in which they are drawn; empty when they lie in it.
std::vector<std::uint32_t> ParticleRenderer::order(const ParticleSystem& system, const View& view) const {
    if (sortMode == ParticleSorting::none || sortMode == ParticleSorting::youngestInFront) return {};
    std::vector<std::uint32_t> order(system.particles().size());
    for (std::uint32_t i = 0; i < order.size(); ++i) order[i] = std::uint32_t(order.size()) - 1 - i;
    if (sortMode == ParticleSorting::distance) {
        std::vector<float> away;
        for (const Particle& particle : system.particles())
            away.push_back(clamp(view.distanceOf(view.place(particle)), -1e30f, 1e30f));
        std::ranges::sort(order, std::greater(), [&](std::uint32_t i) { return away[i]; });
    }
    return order;
}

void ParticleRenderer::addQuads(const ParticleSystem& system, const View& view, EffectVertices& to) const {
    const std::vector<Particle>& particles = system.particles();
    const std::vector<std::uint32_t> order = this->order(system, view);
    const std::size_t count = particles.size() * 4;
    to.positions.resize(count);
    to.colors.resize(count);
    to.uv.resize(count);
    const bool normals = has(normalStream);
    if (normals) to.normals.resize(count);
    const ParticleCustomStream* const streams[] = {&system.customData.customData1, &system.customData.customData2};
    const bool custom[] = {system.customData.enabled && has(customStream1),
                           system.customData.enabled && has(customStream2)};
    for (int i = 0; i < 2; ++i)
        if (custom[i]) to.custom[i].resize(count);

    const ParticleTextureSheet& sheet = system.textureSheetAnimation;
    const Vector2 tile = sheet.enabled ? Vector2{1, 1} / Vector2{float(clamp(sheet.numTilesX, 1, 32767)),
                                                                 float(clamp(sheet.numTilesY, 1, 32767))}
                                       : Vector2{1, 1};
    const bool flips = !(flip == Vector3());
    const bool orthographic = view.camera.orthographic;

    Axes base = view.axes;
    if (renderMode == ParticleRenderMode::horizontalBillboard)
        base = {Vector3::right, Vector3::forward, -Vector3::up};
    else if (renderMode == ParticleRenderMode::verticalBillboard)
        base = Axes::along(normalized(cross(view.axes.right, Vector3::up)), Vector3::up);
    else if (alignment == ParticleAlignment::world)
        base = {Vector3::right, Vector3::up, Vector3::forward};
    else if (alignment == ParticleAlignment::local)
        base = Axes::of(object()->rotation());
    const bool turnsEach = renderMode == ParticleRenderMode::billboard &&
                           (alignment == ParticleAlignment::facing || alignment == ParticleAlignment::velocity);

    for (std::size_t i = 0; i < particles.size(); ++i) {
        const Particle& particle = particles[order.empty() ? i : order[i]];
        const std::size_t at = i * 4;
        Vector3 center = view.place(particle);
        Vector3 size = particle.size * view.scale;
        const float away = view.distanceOf(center),
                    picture = orthographic ? view.height : view.height * std::max(away, 0.f);
        const float larger = std::max(std::abs(size.x), std::abs(size.y));
        if (larger > maxParticleSize * picture)
            size *= std::max(0.f, maxParticleSize) * picture / larger;
        else if (larger < minParticleSize * picture && larger > 0)
            size *= minParticleSize * picture / larger;

        Axes axes = base;
        if (renderMode == ParticleRenderMode::stretch) {
            // Along its way as the camera sees it, the head in front.
            const Vector3 motion = view.motion(particle), look = normalized(center - view.eye);
            const Vector3 way = normalized(motion - look * dot(motion, look));
            if (way == Vector3()) {
                size = {};
            } else {
                axes = {normalized(cross(way, look)), way, look};
                size.y = size.y * lengthScale + length(motion) * velocityScale;
                center -= way * (size.y / 2);
            }
        } else {
            if (turnsEach)
                axes = alignment == ParticleAlignment::facing ? Axes::along(center - view.eye, view.axes.up)
                                                              : Axes::along(view.motion(particle), view.axes.up);
            axes = axes.turned(particle.rotation);
        }
        center += axes.right * (pivot.x * size.x) + axes.up * (pivot.y * size.y) - axes.forward * (pivot.z * size.z);

        const Vector3 right = axes.right * (size.x / 2), up = axes.up * (size.y / 2);
        to.positions[at] = center - right - up;
        to.positions[at + 1] = center - right + up;
        to.positions[at + 2] = center + right + up;
        to.positions[at + 3] = center + right - up;
        std::fill_n(&to.colors[at], 4, particle.color);

        Vector2 low{particle.column * tile.x, 1 - (particle.row + 1) * tile.y}, high = low + tile;
        if (flips) {
            if (particle.pick(101) < flip.x) std::swap(low.x, high.x);
            if (particle.pick(102) < flip.y) std::swap(low.y, high.y);
        }
        to.uv[at] = low;
        to.uv[at + 1] = {low.x, high.y};
        to.uv[at + 2] = high;
        to.uv[at + 3] = {high.x, low.y};

        if (normals) std::fill_n(&to.normals[at], 4, -axes.forward);
        for (int stream = 0; stream < 2; ++stream)
            if (custom[stream]) std::fill_n(&to.custom[stream][at], 4, system.customValue(*streams[stream], particle));
    }
}

void ParticleRenderer::addMeshes(const ParticleSystem& system, const View& view, EffectVertices& to,
                                 std::vector<std::uint32_t>& triangles) const {
    if (!mesh || !mesh->readable() || !mesh->vertexCount()) return;
    const std::vector<Vector3> positions = mesh->positions(), normals = mesh->normals();
    const std::vector<Vector2> uv = mesh->uv(0);
    std::vector<std::uint32_t> indices;
    for (int i = 0; i < mesh->subMeshCount(); ++i) {
        if (mesh->subMesh(i).topology != Topology::triangles) continue;
        const auto part = mesh->indices(i);
        indices.insert(indices.end(), part.begin(), part.end());
    }
    const std::vector<std::uint32_t> order = this->order(system, view);
    const std::size_t count = std::min(system.particles().size(), mostVertices / positions.size());
    for (std::size_t i = 0; i < count; ++i) {
        const Particle& particle = system.particles()[order.empty() ? i : order[i]];
        const Vector3 size = particle.size * view.scale, center = view.place(particle);
        Axes axes{Vector3::right, Vector3::up, Vector3::forward};
        if (alignment == ParticleAlignment::local)
            axes = Axes::of(object()->rotation());
        else if (alignment == ParticleAlignment::view)
            axes = view.axes;
        else if (alignment == ParticleAlignment::facing)
            axes = Axes::along(center - view.eye, view.axes.up);
        else if (alignment == ParticleAlignment::velocity)
            axes = Axes::along(view.motion(particle), Vector3::up);
        axes = axes.turned(particle.rotation);

        const auto first = std::uint32_t(to.positions.size());
        for (const std::uint32_t index : indices) triangles.push_back(first + index);
        for (const Vector3& position : positions) {
            const Vector3 there = (position + pivot) * size;
            to.positions.push_back(center + axes.right * there.x + axes.up * there.y + axes.forward * there.z);
        }
        for (const Vector3& normal : normals)
            to.normals.push_back(axes.right * normal.x + axes.up * normal.y + axes.forward * normal.z);
        to.uv.insert(to.uv.end(), uv.begin(), uv.end());
        to.colors.insert(to.colors.end(), positions.size(), particle.color);
    }
}

} // namespace stage
