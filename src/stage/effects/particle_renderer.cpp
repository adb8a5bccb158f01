/*
 * Turns a system's particles and trails into meshes for the draw queue. draw works out a View from
 * the camera, fills the trails, and then has either drawQuads write four corners for a particle or
 * drawMeshes copy a mesh for it. Positions, colors, textures and custom data are written one after
 * the other, so they have to follow the same Order or they would land on other particles. Vertices
 * are given from View's origin, which draw puts back with the matrix. m_drawn serves both ways and
 * stays from one draw to the next, so a change of its size or topology means new indices and
 * textures.
 */
#include "stage/effects/particle_renderer.h"
#include "stage/device/platform.h"
#include "stage/effects/particle_custom_data.h"
#include "stage/effects/particle_spaces.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/draw_queue.h"
#include "stage/graphics/frame_stats.h"
#include <algorithm>
#include <numeric>

namespace stage {
namespace {

// Of all copies of meshes in a frame. Where more are wanted, each renderer gets its share.
constexpr std::size_t mostVertices = 500'000;
struct MeshCopies {
    std::uint32_t frame = 0;
    std::size_t drawn = 0, wanted = 0, wantedBefore = 0; // in this frame, and in the last one

    // Returns how many of the copies may be drawn. If the last frame wanted 1,000,000 vertices,
    // the share is one half, and 101 copies become 51, rounded up. What is left of the budget caps
    // that, so drawn cannot pass mostVertices. vertices must not be zero, as it divides.
    std::size_t most(std::size_t copies, std::size_t vertices) {
        // The first call in a new frame starts the count again and passes wanted on as
        // wantedBefore.
        if (frame != frameStats().number) *this = {frameStats().number, 0, 0, wanted};
        wanted += copies * vertices;
        const double share = std::min(1.0, double(mostVertices) / double(std::max<std::size_t>(wantedBefore, 1)));
        const std::size_t most =
            std::min(std::size_t(std::ceil(double(copies) * share)), (mostVertices - drawn) / vertices);
        drawn += most * vertices;
        return most;
    }
};

// How fast each camera has moved from the last frame to this one. One that was not asked for then stood still.
struct CameraSpeeds {
    struct Speed {
        Ref<const Camera> camera;
        std::int64_t frame = 0;
        Vector3 place;
        float speed = 0;
    };
    std::vector<Speed> all;

    // The first call in a frame measures and stores; later ones in the same frame find its number
    // and get the same speed. A gap in the frames, or a step of no length, gives 0, for there is
    // nothing to compare with or to divide by.
    float of(const Camera& camera) {
        std::erase_if(all, [](const Speed& each) { return !each.camera; });
        auto known = std::ranges::find(all, &camera, [](const Speed& each) { return each.camera.get(); });
        if (known == all.end()) known = all.insert(known, Speed{&camera, 0, {}, 0});
        const Clock& clock = platform().clock;
        const Vector3 place = camera.object()->position();
        if (known->frame != clock.frame) {
            const bool follows = known->frame == clock.frame - 1 && clock.unscaledDelta > 0;
            *known = {&camera, clock.frame, place, follows ? distance(place, known->place) / clock.unscaledDelta : 0};
        }
        return known->speed;
    }
};

constexpr int normalStream = 1;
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
            // Turning about z alone leaves forward as it is, so a sine and a cosine are enough. A
            // quarter turn brings up to right and right to -up.
            const float cosine = std::cos(radians.z), sine = std::sin(radians.z);
            return {right * cosine - up * sine, right * sine + up * cosine, forward};
        }
        const auto within = [&](const Vector3& v) { return right * v.x + up * v.y + forward * v.z; };
        const Axes own = of(Quaternion::euler(radians / degree * Vector3{1, 1, -1}));
        return {within(own.right), within(own.up), within(own.forward)};
    }
};

// Who looks, and how things come before it. All places are given from the origin on.
struct ParticleRenderer::View {
    bool orthographic;
    Axes axes;
    Vector3 origin, eye;
    float height;   // of the picture, at a distance of 1, or everywhere
    Matrix4 placed; // the particles' space
    bool moves;     // that is not the world
    Vector3 scale;
    Axes quads;       // that face the camera
    bool aligned;     // they are turned the way they start
    float longer = 0; // each stretched one

    // Members are set in the order they are declared, not in the order of this list: eye and
    // placed need origin, and quads needs axes, so these must stay declared first.
    View(const Camera& camera, const ParticleSystem& system, const ParticleRenderer& renderer)
        : orthographic(camera.orthographic)
        , axes(Axes::of(camera.object()->rotation()))
        , origin(EffectVertices::originNear(system.object()->position()))
        , eye(camera.object()->position() - origin)
        , height(camera.orthographic ? 2 * camera.orthographicSize : 2 * std::tan(camera.fieldOfView * degree / 2))
        , placed(Matrix4::trs(-origin, {}) * system.toWorld())
        , moves(system.main.simulationSpace == ParticleSpace::local)
        , scale(system.scale())
        , quads(renderer.allowRoll ? axes : Axes::along(axes.forward, Vector3::up))
        , aligned(system.shape.enabled && system.shape.alignToDirection) {
        if (renderer.renderMode == ParticleRenderMode::stretch && renderer.cameraVelocityScale != 0)
            longer = ofApp<CameraSpeeds>().of(camera) * renderer.cameraVelocityScale;
    }

    Vector3 place(const Vector3& position) const { return moves ? placed.point(position) : position - origin; }
    Vector3 way(const Vector3& motion) const { return moves ? placed.vector(motion) : motion; }
    // Depth along the camera's forward, not the straight distance; it is below zero behind the
    // camera.
    float distanceOf(const Vector3& point) const { return dot(axes.forward, point - eye); }
    // Of what the camera sees there.
    float heightAt(const Vector3& point) const {
        return orthographic ? height : height * std::max(distanceOf(point), 0.f);
    }
    // Where it is least among the particles.
    float leastHeight(const Bounds& positions) const {
        const Bounds box = placed * positions;
        // From the center, the extents are taken back against forward, which leads to the corner
        // nearest the camera: with forward along z, center 10 and extent 2 it lies at 8.
        return heightAt(box.center -
                        axes.forward.merged(box.extents, [](float a, float b) { return std::copysign(b, a); }));
    }
};

const ParticleSystem* ParticleRenderer::system() const {
    if (!m_system) m_system = object()->component<ParticleSystem>();
    return m_system.get();
}

Bounds ParticleRenderer::bounds() const {
    const ParticleSystem* const system = this->system();
    const std::optional<Bounds> trails = system ? system->trailBounds() : std::nullopt;
    // Without particles the trails may still be there; without either, a box of no size at the
    // object's place remains.
    if (!system || !(system->particleCount() || system->rests()))
        return trails.value_or(Bounds{object()->position(), {}});
    const ParticleReach far = system->reach();
    const Bounds middle = system->toWorld() * far.positions;
    // Half a diagonal, with pivot and mesh.
    float reach = 0.87f + length(pivot);
    if (renderMode == ParticleRenderMode::mesh && mesh)
        reach += length(mesh->bounds().center) + length(mesh->bounds().extents);
    if (renderMode == ParticleRenderMode::stretch) reach *= std::max(1.f, std::abs(lengthScale));
    reach *= far.largest;
    // Added after the size has been multiplied in, as this length depends on speed and not on
    // size. Squares are compared, so one root is enough.
    if (renderMode == ParticleRenderMode::stretch && velocityScale != 0) {
        float fastest = 0;
        for (const Vector3& motion : system->particles().motion()) fastest = std::max(fastest, dot(motion, motion));
        reach += std::sqrt(fastest) * std::abs(velocityScale);
    }
    const Bounds all = widened(middle, largest(system->scale()) * reach);
    return trails ? all.with(*trails) : all;
}

bool ParticleRenderer::has(int stream) const {
    return std::ranges::find(activeVertexStreams, stream) != activeVertexStreams.end();
}

void ParticleRenderer::draw(DrawQueue& queue) const {
    const ParticleSystem* const system = this->system();
    if (!system) return;
    // Comes before the checks below, so a system is told that it is seen even when it has nothing
    // to show.
    m_system->beSeen();
    const View view(queue.camera(), *system, *this);
    // Shadows show the same meshes as the camera's picture, which waits for them: they may only be placed elsewhere.
    const auto add = [&](const Asset<Mesh>& mesh, float stepsAside) {
        const Vector3 aside = queue.forShadows() ? queue.wayAt(object()->position()) * stepsAside : Vector3();
        queue.add(mesh, 0, sharedMaterial(), Matrix4::trs(view.origin + aside, {}), &values(*system));
    };
    if (fillTrails(*system, view.eye, view.origin)) add(m_trails, system->trails.shadowBias * system->trailWidth());
    // Stands after the trails, so they are still drawn when no particle is left.
    if (!system->particleCount() || renderMode == ParticleRenderMode::none) return;
    if (renderMode != ParticleRenderMode::mesh)
        drawQuads(*system, view);
    else if (mesh && mesh->readable() && mesh->vertexCount())
        drawMeshes(*system, view);
    else
        return;
    add(m_drawn, shadowBias * system->reach().largest * largest(view.scale));
}

// The particles as they are drawn, one after the other.
class ParticleRenderer::Order {
public:
    explicit Order(std::size_t size, std::vector<std::uint32_t> places = {})
        : m_places(std::move(places))
        , m_size(size) {}

    int size() const { return int(m_size); }
    // Cuts off the end of the order, so with sorting by distance the nearest are left out.
    void keep(std::size_t most) { m_size = std::min(m_size, most); }
    void each(auto action) const {
        const std::uint32_t* const places = m_places.empty() ? nullptr : m_places.data();
        const std::size_t size = m_size;
        for (std::size_t i = 0; i < size; ++i) action(places ? places[i] : i);
    }

private:
    std::vector<std::uint32_t> m_places; // none: as they lie
    std::size_t m_size;
};

ParticleRenderer::Order ParticleRenderer::order(const Particles& particles, const View& view) const {
    const std::size_t count = particles.count();
    // What comes later in the order is drawn later. These two modes take the particles as they lie
    // and need no list; the others begin with the reverse, 2, 1, 0 for three particles.
    if (sortMode == ParticleSorting::none || sortMode == ParticleSorting::youngestInFront) return Order(count);
    std::vector<std::uint32_t> places(count);
    for (std::uint32_t i = 0; i < count; ++i) places[i] = std::uint32_t(count) - 1 - i;
    if (sortMode == ParticleSorting::distance) {
        std::vector<float> away;
        for (const Vector3& position : particles.position)
            away.push_back(clamp(view.distanceOf(view.place(position)), -1e30f, 1e30f));
        // Farthest first, so that nearer ones are laid over them. The sort does not promise to
        // keep the order of equal distances.
        std::ranges::sort(places, std::greater(), [&](std::uint32_t i) { return away[i]; });
    }
    return Order(count, std::move(places));
}

// What quads lie in, as far as it is the same for all.
ParticleRenderer::Axes ParticleRenderer::axesOfAll(const View& view) const {
    if (renderMode == ParticleRenderMode::horizontalBillboard) return {Vector3::right, Vector3::forward, -Vector3::up};
    if (renderMode == ParticleRenderMode::verticalBillboard)
        return Axes::along(cross(view.axes.right, Vector3::up), Vector3::up);
    if (alignment == ParticleAlignment::world) return {Vector3::right, Vector3::up, Vector3::forward};
    if (alignment == ParticleAlignment::local) return Axes::of(object()->rotation());
    return view.quads;
}

// Along its way as the camera sees it, the head in front.
ParticleRenderer::Axes ParticleRenderer::stretch(const View& view, const Vector3& motion, Vector3& center,
                                                 Vector3& size) const {
    // The part of the motion along the line of sight is taken out, which leaves the way as it
    // shows in the picture.
    const Vector3 look = normalized(center - view.eye), way = normalized(motion - look * dot(motion, look));
    // A size.y of 0.5 with lengthScale 2, speed 10 and velocityScale 0.1 gives 2. The center then
    // goes back by half of this, so the length has to be settled first and the head ends up where
    // the particle is.
    size.y = size.y * lengthScale + length(motion) * velocityScale + view.longer;
    center -= way * (size.y / 2);
    return {normalized(cross(way, look)), way, look};
}

void ParticleRenderer::drawQuads(const ParticleSystem& system, const View& view) const {
    const Particles& particles = system.particles();
    const Order order = this->order(particles, view);
    Mesh& drawn = *m_drawn;
    // Some are left over, so that the mesh keeps its size and its indices for a while.
    const int vertices = (order.size() + 15) / 16 * 16 * 4;
    // The topology differs after drawMeshes has used the same mesh. 17 particles get room for 32,
    // or 128 vertices, so 18 to 32 pass here without new indices.
    if (vertices != drawn.vertexCount() || drawn.subMesh(0).topology != Topology::quads) {
        std::vector<std::uint32_t> inOrder(vertices);
        std::iota(inOrder.begin(), inOrder.end(), 0);
        const SubMesh part{Topology::quads, 0, vertices, 0, vertices};
        drawn.setRawIndices(inOrder, {&part, 1});
        drawn.setVertexCount(vertices);
        // The new corners have no textures yet, so placeTextures must not take its short way.
        m_wholePictures = false;
    }
    placeCorners(system, view, order);
    ByteColor* color = drawn.rewrite<ByteColor>(VertexChannel::color).data();
    order.each([=, from = particles.color.begin()](std::size_t i) mutable {
        const ByteColor now = from[i];
        color = std::fill_n(color, 4, now);
    });
    placeTextures(system, order);
    writeCustomData(system, order, 4);
}

void ParticleRenderer::placeCorners(const ParticleSystem& system, const View& view, const Order& order) const {
    const Particles& particles = system.particles();
    Vector3* normal = nullptr;
    if (has(normalStream))
        normal = m_drawn->rewrite<Vector3>(VertexChannel::normal).data();
    else if (m_drawn->has(VertexChannel::normal))
        m_drawn->setNormals({});

    // Such quads can share one set of axes. The comparison relies on the sequence of
    // ParticleAlignment's values: what stands before facing goes the quick way.
    const bool simple = renderMode != ParticleRenderMode::stretch && pivot.x == 0 && pivot.y == 0 && pivot.z == 0 &&
                        (renderMode != ParticleRenderMode::billboard || alignment < ParticleAlignment::facing);
    const Axes all = axesOfAll(view);
    const std::span<Vector3> positions = m_drawn->rewrite<Vector3>(VertexChannel::position);
    const float least = minParticleSize, most = std::max(0.f, maxParticleSize);
    const ParticleReach reach = system.reach();
    // Checks the largest particle at the least height once, to spare the loop the limits: with
    // most 0.5 and a height of 4 there, sizes up to 2 need none. Written with a not, so that a
    // value that is not a number counts as limited.
    const bool limited =
        least > 0 || !(reach.largest * largest(view.scale) <= most * view.leastHeight(reach.positions));
    // What the loops read is of their own: nothing that they write can change it.
    const auto size = [=, &view, all = particles.size.begin(), scale = view.scale](std::size_t i, Lanes center) {
        const Vector3 size = all[i] * scale;
        if (!limited) return size;
        const float picture = view.heightAt(vector(center)), larger = std::max(std::abs(size.x), std::abs(size.y));
        // Both sides shrink alike, so the shape stays: at most 0.5 and a picture 10 high, 8 by 4
        // becomes 5 by 2.5.
        if (larger > most * picture) return size * (most * picture / larger);
        return larger < least * picture && larger > 0 ? size * (least * picture / larger) : size;
    };
    const auto place = [all = particles.position.begin(), x = lanes(view.placed.column(0)),
                        y = lanes(view.placed.column(1)), z = lanes(view.placed.column(2)),
                        w = lanes(view.placed.column(3))](std::size_t i) {
        return x * all[i].x + y * all[i].y + z * all[i].z + w;
    };
    // right and up are half sides. The corners run lower left, upper left, upper right, lower
    // right, the sequence placeTextures and roundOff count on.
    const auto write = [](Vector3* corner, Lanes center, Lanes right, Lanes up) {
        const Lanes rising = right + up, falling = right - up;
        corner[0] = vector(center - rising);
        corner[1] = vector(center - falling);
        corner[2] = vector(center + rising);
        corner[3] = vector(center + falling);
        return corner + 4;
    };
    if (simple && !reach.turned) {
        order.each([=, corner = positions.data(), right = lanes(all.right / 2),
                    up = lanes(all.up / 2)](std::size_t i) mutable {
            const Lanes center = place(i);
            const Vector3 now = size(i, center);
            corner = write(corner, center, right * now.x, up * now.y);
        });
        if (normal) std::fill_n(normal, order.size() * 4, -all.forward);
    } else {
        order.each([&, corner = positions.data(), normal](std::size_t i) mutable {
            Vector3 center = vector(place(i)), now = size(i, place(i));
            const Axes axes = axesOf(view.way(particles.motion()[i]), particles.rotation[i], view, all, center, now);
            corner = write(corner, lanes(center), lanes(axes.right * (now.x / 2)), lanes(axes.up * (now.y / 2)));
            if (normal) normal = std::fill_n(normal, 4, -axes.forward);
        });
    }
    if (normal && normalDirection < 1) roundOff(positions.first(std::size_t(order.size()) * 4), normal);
    // The spare quads at the end shrink to a point and so show nothing; without this, corners of
    // particles long gone could still be drawn.
    std::ranges::fill(positions.subspan(std::size_t(order.size()) * 4), Vector3());
}

// Their normals lean to the sides, as a ball's do.
void ParticleRenderer::roundOff(std::span<const Vector3> corners, Vector3* normals) const {
    const float lean = 2 * (1 - clamp(normalDirection, 0, 1));
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // The middle of the quad, from two opposite corners: corner 6 belongs to the quad from 4
        // on, so 4 and 6 are taken.
        const Vector3 middle = (corners[i / 4 * 4] + corners[i / 4 * 4 + 2]) / 2;
        normals[i] = normalized(normals[i] + normalized(corners[i] - middle) * lean);
    }
}

// Of one that does not simply face the camera. Moves and stretches it, too.
ParticleRenderer::Axes ParticleRenderer::axesOf(const Vector3& way, Vector3 turn, const View& view, const Axes& all,
                                                Vector3& center, Vector3& size) const {
    if (renderMode == ParticleRenderMode::stretch) return stretch(view, way, center, size);
    Axes axes = all;
    if (renderMode == ParticleRenderMode::billboard && alignment == ParticleAlignment::facing)
        axes = Axes::along(center - view.eye, view.quads.up);
    if (renderMode == ParticleRenderMode::billboard && alignment == ParticleAlignment::velocity)
        axes = Axes::along(way, view.quads.up);
    if (view.aligned && (alignment == ParticleAlignment::view || alignment == ParticleAlignment::facing)) {
        // What faces the camera can only point there.
        const Quaternion started = Quaternion::euler(Vector3{turn.x, turn.y, 0} / degree);
        // The start direction serves as up instead. x and y of the turn are used up by that and
        // cleared, or turned would tilt the quad out of facing the camera.
        axes = Axes::along(axes.forward, started * Vector3::forward);
        turn.x = turn.y = 0;
    }
    axes = axes.turned(turn);
    // The pivot counts in sizes: 0.5 with a width of 2 shifts by 1, along axes already turned.
    center += axes.right * (pivot.x * size.x) + axes.up * (pivot.y * size.y) - axes.forward * (pivot.z * size.z);
    return axes;
}

void ParticleRenderer::placeTextures(const ParticleSystem& system, const Order& order) const {
    const ParticleTextureSheet& sheet = system.textureSheetAnimation;
    const Vector2 share = flip.xy();
    const bool whole = !sheet.enabled && !(share.x > 0) && !(share.y > 0);
    if (whole && m_wholePictures) return; // as they lie there
    m_wholePictures = whole;
    const std::span<Vector2> uv = m_drawn->rewrite<Vector2>(VertexChannel::uv0);
    if (whole) {
        constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        // Spare quads get theirs too, so more particles can fill them later without a rewrite.
        for (std::size_t i = 0; i < uv.size(); ++i) uv[i] = corners[i % 4];
        return;
    }
    const Vector2 tiles{float(std::max(sheet.numTilesX, 1)), float(std::max(sheet.numTilesY, 1))};
    const Vector2 tile = sheet.enabled ? Vector2{1, 1} / tiles : Vector2{1, 1};
    const Particles& particles = system.particles();
    order.each([=, &particles, uv = uv.data()](std::size_t i) mutable {
        const auto [column, row] = particles.tile[i];
        // Rows count from the top, while v rises upwards: with 4 by 4 tiles, column 1 of row 0
        // goes from (0.25, 0.75) to (0.5, 1).
        Vector2 low{float(column) * tile.x, 1 - float(row + 1) * tile.y}, high = low + tile;
        if (particles.pick(i, flipXPick) < share.x) std::swap(low.x, high.x);
        if (particles.pick(i, flipYPick) < share.y) std::swap(low.y, high.y);
        *uv++ = low;
        *uv++ = {low.x, high.y};
        *uv++ = high;
        *uv++ = {high.x, low.y};
    });
}

// vertices is how many corners one particle has: 4 for quads, the mesh's count for copies. The
// drawn mesh must have its size by now. A stream that is no longer wanted is taken off, or old
// values would stay.
void ParticleRenderer::writeCustomData(const ParticleSystem& system, const Order& order, std::size_t vertices) const {
    const ParticleCustomLook custom(system.customData, activeVertexStreams);
    const auto write = [&](int uv, bool wanted, auto valueOf) {
        using Value = decltype(valueOf(ParticleLook()));
        const auto channel = VertexChannel(int(VertexChannel::uv0) + uv);
        if (wanted)
            order.each([&, value = m_drawn->rewrite<Value>(channel).data()](std::size_t particle) mutable {
                value = std::fill_n(value, vertices, valueOf(system.particles().look(particle)));
            });
        else if (m_drawn->has(channel))
            m_drawn->setUv(uv, std::span<const Value>());
    };
    write(1, custom.tints(), [&](const ParticleLook& particle) { return custom.tint(particle); });
    write(2, custom.moves(), [&](const ParticleLook& particle) { return custom.movement(particle); });
}

// Without custom data the renderer's own block goes out as it is. Otherwise a copy with one more
// value is kept and renewed when the block's version changes, so the renderer's block stays
// untouched.
const PropertyBlock& ParticleRenderer::values(const ParticleSystem& system) const {
    const ParticleCustomLook custom(system.customData, activeVertexStreams);
    if (!custom.tints() && !custom.moves()) return block();
    if (m_blockVersion != block().version()) {
        m_blockVersion = block().version();
        m_values = block();
        m_values.set("_CustomDataEnable", 1);
    }
    return m_values;
}

void ParticleRenderer::drawMeshes(const ParticleSystem& system, const View& view) const {
    EffectVertices& to = EffectVertices::empty();
    const std::vector<Vector3> positions = mesh->positions(), normals = mesh->normals();
    const std::vector<Vector2> uv = mesh->uv(0);
    std::vector<std::uint32_t> indices;
    for (int i = 0; i < mesh->subMeshCount(); ++i) {
        // Parts of the mesh are joined into one list, so they share a material; those not made of
        // triangles are left out, as their indices would be misread.
        if (mesh->subMesh(i).topology != Topology::triangles) continue;
        const auto part = mesh->indices(i);
        indices.insert(indices.end(), part.begin(), part.end());
    }
    const Particles& particles = system.particles();
    const bool faces = !view.aligned; // those that are turned the way they start look there
    Order order = this->order(particles, view);
    // Asked after sorting, so the cut falls on the end of the order. A mesh without triangles gets
    // no copies and takes nothing from the budget.
    order.keep(indices.empty() ? 0 : ofApp<MeshCopies>().most(std::size_t(order.size()), positions.size()));
    order.each([&](std::size_t i) {
        const Vector3 size = particles.size[i] * view.scale, center = view.place(particles.position[i]);
        Axes axes{Vector3::right, Vector3::up, Vector3::forward};
        if (alignment == ParticleAlignment::local)
            axes = Axes::of(object()->rotation());
        else if (alignment == ParticleAlignment::view && faces)
            axes = view.axes;
        else if (alignment == ParticleAlignment::facing && faces)
            axes = Axes::along(center - view.eye, view.axes.up);
        else if (alignment == ParticleAlignment::velocity)
            axes = Axes::along(view.way(particles.motion()[i]), Vector3::up);
        axes = axes.turned(particles.rotation[i]);

        // Taken before the copy's own vertices go in: the third copy of a mesh with 24 vertices
        // begins at 48, which is added to its indices.
        const auto first = std::uint32_t(to.positions.size());
        for (const std::uint32_t index : indices) to.triangles.push_back(first + index);
        for (const Vector3& position : positions) {
            const Vector3 there = (position + pivot) * size;
            to.positions.push_back(center + axes.right * there.x + axes.up * there.y + axes.forward * there.z);
        }
        // Normals are turned, but neither scaled nor moved.
        for (const Vector3& normal : normals)
            to.normals.push_back(axes.right * normal.x + axes.up * normal.y + axes.forward * normal.z);
        to.uv.insert(to.uv.end(), uv.begin(), uv.end());
        to.colors.insert(to.colors.end(), positions.size(), particles.color[i]);
    });
    // Comes first, as writeCustomData needs the vertices to be there. The order has been cut to
    // the copies that were made, so both agree.
    to.fill(*m_drawn);
    writeCustomData(system, order, positions.size());
}

} // namespace stage
