#include "stage/effects/particle_renderer.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/draw_queue.h"
#include <algorithm>

namespace stage {
namespace {

constexpr std::size_t mostVertices = 500'000; // of all copies of a mesh

enum Stream { normalStream = 1, customStream1 = 34, customStream2 = 38 };
enum Pick { flipXPick = 101, flipYPick }; // apart from those of the system

} // namespace

// Three directions that stand square to each other.
struct ParticleRenderer::Axes {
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

// Who looks, and how things come before it.
struct ParticleRenderer::View {
    bool orthographic;
    Axes axes;
    Vector3 eye;
    Vector4 depth; // times a point: how far away it is
    float height;  // of the picture, at a distance of 1, or everywhere
    Matrix4 toWorld;
    bool moves; // the particles' space is not the world
    Vector3 scale;

    View(const Camera& camera, const ParticleSystem& system)
        : orthographic(camera.orthographic)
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
    // Of what the camera sees there.
    float heightAt(const Vector3& point) const {
        return orthographic ? height : height * std::max(distanceOf(point), 0.f);
    }
};

Bounds ParticleRenderer::bounds() const {
    const auto system = object()->component<ParticleSystem>();
    if (!system || !system->particleCount()) return {object()->position(), {}};
    const ParticleReach& far = system->reach();
    const Bounds middle = system->toWorld() * Bounds::between(far.low, far.high);
    const Vector3 scale = system->scale();
    const float stretch = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    // Half a diagonal, with pivot and mesh.
    float reach = 0.87f + length(pivot);
    if (renderMode == ParticleRenderMode::mesh && mesh)
        reach += length(mesh->bounds().center) + length(mesh->bounds().extents);
    if (renderMode == ParticleRenderMode::stretch) reach *= std::max(1.f, std::abs(lengthScale));
    reach = stretch * (far.largest * reach + std::sqrt(far.fastest) * std::abs(velocityScale));
    return {middle.center, middle.extents + Vector3::one * reach};
}

bool ParticleRenderer::has(int stream) const {
    return std::ranges::find(activeVertexStreams, stream) != activeVertexStreams.end();
}

void ParticleRenderer::draw(DrawQueue& queue) const {
    const auto system = object()->component<ParticleSystem>();
    if (!system || !system->particleCount() || renderMode == ParticleRenderMode::none) return;
    const View view(queue.camera(), *system);
    if (renderMode != ParticleRenderMode::mesh)
        drawQuads(*system, view);
    else if (mesh && mesh->readable() && mesh->vertexCount())
        drawMeshes(*system, view);
    else
        return;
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

// What quads lie in, as far as it is the same for all.
ParticleRenderer::Axes ParticleRenderer::axesOfAll(const View& view) const {
    if (renderMode == ParticleRenderMode::horizontalBillboard) return {Vector3::right, Vector3::forward, -Vector3::up};
    if (renderMode == ParticleRenderMode::verticalBillboard)
        return Axes::along(cross(view.axes.right, Vector3::up), Vector3::up);
    if (alignment == ParticleAlignment::world) return {Vector3::right, Vector3::up, Vector3::forward};
    if (alignment == ParticleAlignment::local) return Axes::of(object()->rotation());
    return view.axes;
}

// Along its way as the camera sees it, the head in front.
ParticleRenderer::Axes ParticleRenderer::stretch(const View& view, const Vector3& motion, Vector3& center,
                                                 Vector3& size) const {
    const Vector3 look = normalized(center - view.eye), way = normalized(motion - look * dot(motion, look));
    size.y = size.y * lengthScale + length(motion) * velocityScale;
    center -= way * (size.y / 2);
    return {normalized(cross(way, look)), way, look};
}

void ParticleRenderer::drawQuads(const ParticleSystem& system, const View& view) const {
    const std::vector<Particle>& particles = system.particles();
    const std::vector<std::uint32_t> order = this->order(system, view);
    const std::uint32_t* const sorted = order.empty() ? nullptr : order.data();
    const auto each = [&](auto action) {
        for (std::size_t i = 0; i < particles.size(); ++i) action(particles[sorted ? sorted[i] : i]);
    };
    // Some are left over, so that the mesh keeps its size and its indices for a while.
    EffectVertices& to = EffectVertices::ofSize((particles.size() + 15) / 16 * 16 * 4);
    std::fill(to.positions.begin() + std::ptrdiff_t(particles.size() * 4), to.positions.end(), Vector3());
    if (has(normalStream)) to.normals.resize(to.positions.size());

    // Colours have a loop of their own: bytes may lie over anything, so that all would be read anew after them.
    const bool simple = renderMode != ParticleRenderMode::stretch && pivot.x == 0 && pivot.y == 0 && pivot.z == 0 &&
                        (renderMode != ParticleRenderMode::billboard || alignment < ParticleAlignment::facing);
    const Axes all = axesOfAll(view);
    const View seen = view; // of our own: nothing that is written can change it
    const float least = minParticleSize, most = std::max(0.f, maxParticleSize);
    Vector3* position = to.positions.data();
    Vector3* normal = to.normals.empty() ? nullptr : to.normals.data();
    each([&, position, normal](const Particle& particle) mutable {
        Vector3 center = seen.place(particle), size = particle.size * seen.scale;
        const float picture = seen.heightAt(center), larger = std::max(std::abs(size.x), std::abs(size.y));
        if (larger > most * picture)
            size *= most * picture / larger;
        else if (larger < least * picture && larger > 0)
            size *= least * picture / larger;
        Axes own;
        const bool plain = simple && !particle.turned();
        if (!plain) own = axesOf(particle, seen, all, center, size);
        const Axes& axes = plain ? all : own;
        const Vector3 right = axes.right * (size.x / 2), up = axes.up * (size.y / 2);
        const Vector3 rising = right + up, falling = right - up;
        *position++ = center - rising;
        *position++ = center - falling;
        *position++ = center + rising;
        *position++ = center + falling;
        if (normal) normal = std::fill_n(normal, 4, -axes.forward);
    });
    each([color = to.colors.data()](const Particle& particle) mutable {
        color = std::fill_n(color, 4, particle.color);
    });
    placeTextures(system, each, to);
    to.fill(*m_drawn);
}

// Of one that does not simply face the camera. Moves and stretches it, too.
ParticleRenderer::Axes ParticleRenderer::axesOf(const Particle& particle, const View& view, const Axes& all,
                                                Vector3& center, Vector3& size) const {
    if (renderMode == ParticleRenderMode::stretch) return stretch(view, view.motion(particle), center, size);
    Axes axes = all;
    if (renderMode == ParticleRenderMode::billboard && alignment == ParticleAlignment::facing)
        axes = Axes::along(center - view.eye, view.axes.up);
    if (renderMode == ParticleRenderMode::billboard && alignment == ParticleAlignment::velocity)
        axes = Axes::along(view.motion(particle), view.axes.up);
    axes = axes.turned(particle.rotation);
    center += axes.right * (pivot.x * size.x) + axes.up * (pivot.y * size.y) - axes.forward * (pivot.z * size.z);
    return axes;
}

void ParticleRenderer::placeTextures(const ParticleSystem& system, const auto& each, EffectVertices& to) const {
    const ParticleTextureSheet& sheet = system.textureSheetAnimation;
    const Vector2 share = flip.xy();
    if (!sheet.enabled && !(share.x > 0) && !(share.y > 0)) {
        constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        for (std::size_t i = 0; i < to.uv.size(); ++i) to.uv[i] = corners[i % 4];
    } else {
        const Vector2 tiles{float(std::max(sheet.numTilesX, 1)), float(std::max(sheet.numTilesY, 1))};
        const Vector2 tile = sheet.enabled ? Vector2{1, 1} / tiles : Vector2{1, 1};
        each([=, uv = to.uv.data()](const Particle& particle) mutable {
            Vector2 low{float(particle.column) * tile.x, 1 - float(particle.row + 1) * tile.y}, high = low + tile;
            if (particle.pick(flipXPick) < share.x) std::swap(low.x, high.x);
            if (particle.pick(flipYPick) < share.y) std::swap(low.y, high.y);
            *uv++ = low;
            *uv++ = {low.x, high.y};
            *uv++ = high;
            *uv++ = {high.x, low.y};
        });
    }
    const ParticleCustomData& data = system.customData;
    for (const int i : {0, 1}) {
        if (!data.enabled || !has(i ? customStream2 : customStream1)) continue;
        to.custom[i].resize(to.positions.size());
        each([&, value = to.custom[i].data()](const Particle& particle) mutable {
            value = std::fill_n(value, 4, system.customValue(i ? data.customData2 : data.customData1, particle));
        });
    }
}

void ParticleRenderer::drawMeshes(const ParticleSystem& system, const View& view) const {
    EffectVertices& to = EffectVertices::ofSize(0);
    std::vector<std::uint32_t> triangles;
    const std::vector<Vector3> positions = mesh->positions(), normals = mesh->normals();
    const std::vector<Vector2> uv = mesh->uv(0);
    std::vector<std::uint32_t> indices;
    for (int i = 0; i < mesh->subMeshCount(); ++i) {
        if (mesh->subMesh(i).topology != Topology::triangles) continue;
        const auto part = mesh->indices(i);
        indices.insert(indices.end(), part.begin(), part.end());
    }
    const std::vector<std::uint32_t> order = this->order(system, view);
    const std::size_t count =
        indices.empty() ? 0 : std::min(system.particles().size(), mostVertices / positions.size());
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
    to.fill(*m_drawn, triangles);
}

} // namespace stage
