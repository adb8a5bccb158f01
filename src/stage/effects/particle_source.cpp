/*
 * Picks the start of one particle at a time: a point, a direction and a colour in the space of the
 * system's object. `next` gets these from helpers for round shapes, boxes and meshes, or sets a
 * point on a line itself, then applies the random shifts and the shape's own placement to the
 * result alike. Where particles spread in order, `along` turns the system's time or the place in a
 * burst into a share from 0 to 1. What stays between calls is the data of the last mesh and a
 * small copy of the last texture, so repeated starts from the same shape are cheap.
 */
#include "stage/effects/particle_source.h"
#include "stage/graphics/command_list.h"
#include <algorithm>

namespace stage {
namespace {

using Turn = ParticleSource::Turn;

float share(Random& random) { return random.between(0.f, 1.f); }

Vector3 anyDirection(Random& random) {
    // An even pick of z gives even density over the sphere, since slices of equal height have
    // equal area; picking two angles evenly would crowd the poles.
    const float z = random.between(-1.f, 1.f), turn = random.between(0.f, 2 * pi), flat = std::sqrt(1 - z * z);
    return {flat * std::cos(turn), flat * std::sin(turn), z};
}

// 0 to 1, in steps where a spread is set.
float along(ParticleSpread mode, float spread, const MinMaxCurve& speed, const Turn& turn, Random& random) {
    // The speed curve is read at its start only, so the place moves evenly: speed 0.5 at 3 seconds
    // gives 1.5, which `loop` takes to 0.5.
    const float time = turn.time * speed.at(0);
    float at = 0;
    switch (mode) {
    case ParticleSpread::random:
        at = share(random);
        break;
    case ParticleSpread::loop:
        at = repeat(time, 1);
        break;
    case ParticleSpread::pingPong:
        // Rises for one unit of time and falls for the next: 0.25 gives 0.25, 1.25 gives 0.75.
        at = 1 - std::abs(repeat(time, 2) - 1);
        break;
    case ParticleSpread::burstSpread:
        // Four particles get 0, 0.25, 0.5 and 0.75. The end is left out, so on a full circle the
        // last doesn't fall on the first. The spread's steps don't apply here.
        return float(turn.index) / float(std::max(turn.count, 1));
    }
    // With a spread of 0.25, 0.6 becomes 0.5. A spread of 0 or less leaves the place as it is and
    // avoids the division by zero.
    return clamp(spread > 0 ? std::floor(at / spread) * spread : at, 0, 1);
}

// From the middle outwards, as dense everywhere; `thickness` leaves out what lies deeper.
float outwards(float thickness, int dimensions, Random& random) {
    // The share is picked among areas or volumes and the root turns it back into a radius: in a
    // full disc 0.25 gives 0.5, as half the radius holds a quarter of the area. Thickness 0 makes
    // the hole 1, which puts all on the rim.
    const float hole = 1 - clamp(thickness, 0, 1);
    const float filled = lerp(dimensions == 3 ? hole * hole * hole : hole * hole, 1, share(random));
    return dimensions == 3 ? std::cbrt(filled) : std::sqrt(filled);
}

ParticleStart onRound(const ParticleShape& shape, const Turn& turn, Random& random) {
    // The place on the arc is found first for each round shape, so the ordered modes work alike
    // for spheres, discs, rings and cones.
    const float angle = along(shape.arcMode, shape.arcSpread, shape.arcSpeed, turn, random) * shape.arc * degree;
    const Vector3 side{std::cos(angle), std::sin(angle), 0};
    switch (shape.shapeType) {
    case ParticleShapeType::sphere:
    case ParticleShapeType::hemisphere: {
        // A hemisphere keeps to z from 0 up, the side that faces forward.
        const float z = random.between(shape.shapeType == ParticleShapeType::sphere ? -1.f : 0.f, 1.f);
        const Vector3 direction = side * std::sqrt(1 - z * z) + Vector3::forward * z;
        return {direction * (shape.radius * outwards(shape.radiusThickness, 3, random)), direction};
    }
    case ParticleShapeType::circle:
        return {side * (shape.radius * outwards(shape.radiusThickness, 2, random)), side};
    case ParticleShapeType::donut: {
        const float round = random.between(0.f, 2 * pi);
        const Vector3 direction = side * std::cos(round) + Vector3::forward * std::sin(round);
        // `side * shape.radius` is the middle of the tube at this place of the arc; `direction`
        // leads from there across the tube, so particles leave it on all sides.
        return {side * shape.radius + direction * (shape.donutRadius * outwards(shape.radiusThickness, 2, random)),
                direction};
    }
    default: { // cones
        const float out = outwards(shape.radiusThickness, 2, random);
        // The same `out` sets the distance from the axis and the tilt: at an angle of 30, a
        // particle halfway out leans by 15 degrees, and one in the middle goes straight ahead.
        const float slope = clamp(shape.angle, 0, 90) * degree * out;
        const Vector3 direction = side * std::sin(slope) + Vector3::forward * std::cos(slope);
        const float up = shape.shapeType == ParticleShapeType::coneVolume ? shape.length * share(random) : 0;
        // A volume moves the start along its own slanted direction, so it stays inside the
        // widening cone.
        return {side * (shape.radius * out) + direction * up, direction};
    }
    }
}

ParticleStart inBox(const ParticleShape& shape, Random& random) {
    // The box has sides of 1 around the middle; `next` brings it to size with the shape's scale.
    Vector3 at{random.between(-0.5f, 0.5f), random.between(-0.5f, 0.5f), random.between(-0.5f, 0.5f)};
    const auto toSide = [&](float Vector3::* axis) {
        // Moves a point to the face on the side where it already is. Thickness 0.2 and a share of
        // 0.5 give a depth of 0.05, so 0.3 becomes 0.45 and -0.3 becomes -0.45.
        const float depth = clamp(shape.boxThickness.*axis, 0, 1) * share(random) / 2;
        at.*axis = std::copysign(0.5f - depth, at.*axis);
    };
    constexpr float Vector3::* axes[] = {&Vector3::x, &Vector3::y, &Vector3::z};
    // A shell moves the chosen axis to a face. An edge moves the two others, which leaves the
    // point free along the chosen one.
    const int chosen = random.between(0, 3);
    for (int i = 0; i < 3; ++i)
        if (shape.shapeType == ParticleShapeType::boxEdge
                ? i != chosen
                : shape.shapeType == ParticleShapeType::boxShell && i == chosen)
            toSide(axes[i]);
    if (shape.shapeType == ParticleShapeType::rectangle) at.z = 0;
    return {at};
}

} // namespace

std::optional<ParticleStart> ParticleSource::next(const ParticleShape& shape, const SceneObject& object,
                                                  const Turn& turn, Random& random) {
    // A shape that is off still gives a particle, at the object's origin and facing forward; the
    // shape's position, rotation and scale are passed over.
    if (!shape.enabled) return ParticleStart();
    ParticleStart start;
    switch (shape.shapeType) {
    case ParticleShapeType::sphere:
    case ParticleShapeType::hemisphere:
    case ParticleShapeType::cone:
    case ParticleShapeType::coneVolume:
    case ParticleShapeType::circle:
    case ParticleShapeType::donut:
        start = onRound(shape, turn, random);
        break;
    case ParticleShapeType::box:
    case ParticleShapeType::boxShell:
    case ParticleShapeType::boxEdge:
    case ParticleShapeType::rectangle:
        start = inBox(shape, random);
        break;
    case ParticleShapeType::singleSidedEdge: {
        const float at = along(shape.radiusMode, shape.radiusSpread, shape.radiusSpeed, turn, random);
        // Runs from -radius to radius along x: with a radius of 2, 0.25 lands at -1.
        start = {Vector3::right * (shape.radius * (2 * at - 1)), Vector3::up};
        break;
    }
    case ParticleShapeType::mesh:
    case ParticleShapeType::meshRenderer:
    case ParticleShapeType::skinnedMeshRenderer:
        // An empty result means that no particle is to start. A missing mesh is different: it
        // gives a plain start that goes through the steps below.
        if (const auto onIt = onMesh(shape, object, turn, random))
            start = *onIt;
        else
            return {};
        break;
    }
    // This comes before the spherical direction, which is measured from the shifted point. The
    // blends may shorten the direction, so its length is restored only at the end.
    if (shape.randomPositionAmount > 0)
        start.position += anyDirection(random) * (shape.randomPositionAmount * share(random));
    if (shape.sphericalDirectionAmount > 0)
        start.direction = lerp(start.direction, normalized(start.position), shape.sphericalDirectionAmount);
    if (shape.randomDirectionAmount > 0)
        start.direction = lerp(start.direction, anyDirection(random), shape.randomDirectionAmount);
    const Vector3& angles = shape.rotation;
    const bool turned = angles.x != 0 || angles.y != 0 || angles.z != 0;
    const Quaternion rotation = turned ? Quaternion::euler(angles) : Quaternion();
    start.position = shape.position + rotation * (start.position * shape.scale);
    // Scale is left out here, so a stretched shape moves the starts apart without bending their
    // directions.
    start.direction = rotation * normalized(start.direction);
    return start;
}

Color ParticleSource::textureAt(const ParticleShape& shape, Vector2 uv) {
    // Compares which texture it is, not what it shows: new content in the same one is seen only
    // after `readTextureAnew`. The texture must not be null.
    if (m_texture != shape.texture) {
        // Whatever its format is, and whether its pixels are still here or not.
        constexpr int most = 256;
        // Each side is capped on its own, so 1024 by 128 becomes 256 by 128. The uv is scaled by
        // the copy's size, so it still meets the same spot.
        const auto small =
            makeAsset<RenderTarget>(std::min(shape.texture->width(), most), std::min(shape.texture->height(), most));
        CommandList list;
        list.blit(shape.texture, small);
        list.execute();
        m_texture = shape.texture;
        m_pixels = copyOf(small);
    }
    const float x = uv.x * float(m_pixels->width()), y = uv.y * float(m_pixels->height());
    const auto pixel = [&](float x, float y) { return m_pixels->pixel(toInt(std::floor(x)), toInt(std::floor(y))); };
    if (!shape.textureBilinearFiltering) return pixel(x, y);
    // Pixel centres lie at halves, hence the shift: x = 2.25 gives `left` 1 and `right` 0.75,
    // three quarters of pixel 2 and one of pixel 1.
    const float left = std::floor(x - 0.5f), below = std::floor(y - 0.5f), right = x - 0.5f - left;
    return lerp(lerp(pixel(left, below), pixel(left + 1, below), right),
                lerp(pixel(left, below + 1), pixel(left + 1, below + 1), right), y - 0.5f - below);
}

const ParticleSource::Points& ParticleSource::pointsOf(const Asset<Mesh>& mesh, const ParticleShape& shape) {
    // -1 stands for all submeshes together.
    const int part = shape.useMeshMaterialIndex ? clamp(shape.meshMaterialIndex, 0, mesh->subMeshCount() - 1) : -1;
    const int uvChannel = clamp(shape.textureUVChannel, 0, 4);
    if (m_points.mesh == mesh && m_points.version == mesh->version() && m_points.part == part &&
        m_points.uvChannel == uvChannel)
        return m_points;
    // The values follow the order of the fields in `Points`, as do the names that `onMesh`
    // unpacks; a new field has to be placed alike in all three.
    m_points = {mesh,           mesh->version(),     part, uvChannel,          mesh->positions(), mesh->normals(),
                mesh->colors(), mesh->uv(uvChannel), {},   mesh->boneWeights()};
    // Those of the engine without colours hold zeros.
    if (std::ranges::all_of(m_points.colors, [](const Color& color) { return color == Color::clear; }))
        m_points.colors.clear();
    for (int i = 0; i < mesh->subMeshCount(); ++i) {
        if ((part >= 0 && i != part) || mesh->subMesh(i).topology != Topology::triangles) continue;
        const auto indices = mesh->indices(i);
        // Leftover indices are dropped for each submesh, 7 become 6, so that every group of three
        // in the joined list is a triangle of one submesh.
        m_points.indices.insert(m_points.indices.end(), indices.begin(), indices.end() - indices.size() % 3);
    }
    // What came by the raw road may point anywhere.
    for (std::uint32_t& index : m_points.indices)
        index = std::min(index, std::uint32_t(std::max<std::size_t>(m_points.positions.size(), 1) - 1));
    return m_points;
}

std::optional<ParticleStart> ParticleSource::onMesh(const ParticleShape& shape, const SceneObject& object,
                                                    const Turn& turn, Random& random) {
    const bool shown = shape.shapeType != ParticleShapeType::mesh;
    if (shown && !shape.meshRenderer) return ParticleStart();
    const Asset<Mesh> mesh = shown ? shape.meshRenderer->mesh() : shape.mesh;
    if (!mesh || !mesh->readable()) return ParticleStart();
    const auto& [_, version, part, channel, positions, normals, colors, uv, indices, weights] = pointsOf(mesh, shape);
    if (positions.empty()) return ParticleStart();

    const float at = along(shape.meshSpawnMode, shape.meshSpawnSpread, shape.meshSpawnSpeed, turn, random);
    // `at` can be exactly 1, which would point past the end. The count must not be 0; the checks
    // for empty positions and indices see to that.
    const auto one = [&](std::size_t count) { return std::min(std::size_t(at * float(count)), count - 1); };
    std::uint32_t corners[3];
    Vector3 shares{1, 0, 0};
    if (indices.empty()) {
        std::ranges::fill(corners, std::uint32_t(one(positions.size())));
    } else if (shape.meshShapeType == ParticleMeshShape::vertex) {
        // Picks through the indices, so a vertex shared by several triangles has more chances, and
        // one that no triangle uses has none.
        std::ranges::fill(corners, indices[one(indices.size())]);
    } else {
        std::copy_n(indices.begin() + std::ptrdiff_t(one(indices.size() / 3) * 3), 3, corners);
        float a = share(random), b = share(random);
        if (shape.meshShapeType == ParticleMeshShape::edge) {
            // The turn chooses which two corners form the edge; with `b` at 0 the third has no
            // part.
            std::rotate(corners, corners + random.between(0, 3), corners + 3);
            b = 0;
        } else if (a + b > 1) {
            // Folds the far half of the square back into the triangle, which keeps the density
            // even: 0.7 and 0.6 become 0.3 and 0.4, with 0.3 left for the first corner.
            a = 1 - a;
            b = 1 - b;
        }
        shares = {1 - a - b, a, b};
    }
    const auto mix = [&](const auto& of) {
        return of[corners[0]] * shares.x + of[corners[1]] * shares.y + of[corners[2]] * shares.z;
    };
    ParticleStart start{mix(positions), normals.empty() ? Vector3::forward : normalized(mix(normals))};
    // Done before the renderer's transform, so the offset is in the mesh's units and grows with
    // the renderer's scale.
    start.position += start.direction * shape.normalOffset;
    if (shape.useMeshColors && !colors.empty()) start.color = mix(colors);
    if (shape.texture && !uv.empty()) {
        const Color color = textureAt(shape, mix(uv));
        const float channels[] = {color.r, color.g, color.b, color.a};
        const float there = channels[clamp(shape.textureClipChannel, 0, 3)];
        // Zero is cut away even when the threshold is 0.
        if (!(there > 0 && there >= shape.textureClipThreshold)) return {};
        // Alpha stays out of this product because it has a switch of its own.
        if (shape.textureColorAffectsParticles) start.color = start.color * Color{color.r, color.g, color.b, 1};
        if (shape.textureAlphaAffectsParticles) start.color.a *= color.a;
    }
    if (!shown) return start;
    Matrix4 toHere = object.worldToLocal() * shape.meshRenderer->object()->localToWorld();
    const auto skinned = shape.meshRenderer.as<SkinnedRenderer>();
    // Bending stands on the right, so it acts first, in the mesh's space. The bones of the first
    // corner carry the whole point, also when it lies between corners.
    if (skinned && !weights.empty()) toHere = toHere * skinned->bending(weights[corners[0]]);
    start.position = toHere.point(start.position);
    start.direction = normalized(toHere.vector(start.direction));
    return start;
}

} // namespace stage
