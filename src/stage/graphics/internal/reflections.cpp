/*
 * Gathers the reflection probes and the sky for one view and keeps their cubes in a single cube
 * array that lives as long as the app. describeReflections looks at every probe, makes room in the
 * array, then writes a record for each box that the view sees and has the matching cube copied if
 * it is not there yet. Cubes remembers which probe holds which place, so that an unchanged cube
 * costs no copy in later frames. Room has to be made before cubes are taken, since making it can
 * empty all places.
 */
#include "stage/graphics/internal/reflections.h"
#include "stage/graphics/additional_data.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/cube_faces.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/reflection_probe.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <bit>

namespace stage {
namespace {

// A cube, and how it was when it was taken over.
struct Taken {
    Asset<Texture> cube;
    std::uint32_t version = 0;

    bool operator==(const Taken&) const = default;
};

// The target counts its faces in one row: face 3 of cube 2 is slice 2 * 6 + 3 = 15. A lone cube is
// number 0.
void copyCube(const Asset<Texture>& from, const Asset<RenderTarget>& to, int number) {
    const auto material = makeAsset<Material>(Shader::find("Hidden/CubeCopy"));
    material->set("_MainTex", from);
    for (int level = 0; level < to->levels(); ++level) {
        material->set("_Level", float(level));
        for (int face = 0; face < 6; ++face) drawCubeFace(material, to, number * 6 + face, level);
    }
}

// A dull surface wants lower levels.
Asset<Texture> withLevels(const Asset<Texture>& cube) {
    // A cube that has levels already, or is a single pixel wide, can be used as it is. Otherwise a
    // copy gets the full chain: a side of 256 gives bit_width 9, from 256 down to 1.
    if (cube->levels() > 1 || cube->width() == 1) return cube;
    const int side = cube->width();
    const auto copy = makeAsset<RenderTarget>(RenderTargetDescription{
        .width = side, .height = side, .levels = int(std::bit_width(unsigned(side))), .kind = TextureKind::cube});
    copyCube(cube, copy, 0);
    CommandList list;
    list.makeLevels(copy);
    // Has to run before the return, as the caller draws from the copy's levels right away.
    list.execute();
    return copy;
}

// All in one texture: that of the sky first, then those of the probes that were in view last.
class Cubes {
public:
    void makeRoom(std::size_t probeCount, int largestSide) {
        // One more than the probes, because place 0 is kept for the sky even when there is none.
        const std::size_t count = std::min<std::size_t>(probeCount + 1, 32);
        const int most = count <= 8 ? 512 : 256; // many would fill the memory
        const int side = std::min(largestSide, most);
        // The texture is made anew when it is missing, too small, wider than so many cubes may be,
        // or short of places. Fewer or smaller cubes alone do not shrink it, which saves copying
        // all of them again.
        if (!all || side > all->width() || all->width() > most || count > m_places.size()) {
            // Five probes and the sky make 6, rounded up to 8 places, so two more probes fit
            // without a new texture. Emptying the places makes each cube be copied into the new
            // one.
            m_places.assign(std::bit_ceil(count), {});
            all = makeAsset<RenderTarget>(
                RenderTargetDescription{.width = side,
                                        .height = side,
                                        .levels = std::min(levels, int(std::bit_width(unsigned(side)))),
                                        .kind = TextureKind::cubes,
                                        .slices = 6 * int(m_places.size())});
            all->filter = Filter::trilinear;
        }
        for (Place& place : m_places) {
            // The remembered pointer may belong to a probe that is gone, so it is looked up among
            // the living before anything is read through it. The sky's place has no probe and is
            // left alone.
            const bool there = std::ranges::find(ReflectionProbe::all(), place.probe) != ReflectionProbe::all().end();
            if (place.probe && (!there || place.taken.cube != place.probe->texture())) place = {};
        }
    }
    // The sky comes without a version, so only a different cube causes a new copy.
    void takeSky(const Asset<Texture>& cube) { fill(m_places[0], {cube, 0}); }
    // The number of its cube, which stays the same while the probe is in view.
    int take(const ReflectionProbe& probe) {
        // There is at least one such place: makeRoom has counted every probe that mirrors, and
        // only those are taken.
        const std::span others = std::span(m_places).subspan(1);
        auto place = std::ranges::find(others, &probe, &Place::probe);
        // A probe without a place gets the one unused for longest. Empty places have a lastUse of
        // 0 and therefore go first.
        if (place == others.end()) place = std::ranges::min_element(others, {}, &Place::lastUse);
        place->probe = &probe;
        place->lastUse = ++m_uses;
        fill(*place, {probe.texture(), probe.version()});
        return int(&*place - m_places.data());
    }
    void clear() { *this = {}; }

    Asset<RenderTarget> all;

private:
    static constexpr int levels = 7; // from a mirror to the dullest shine
    struct Place {
        Taken taken;
        const ReflectionProbe* probe = nullptr;
        std::uint64_t lastUse = 0;
    };

    void fill(Place& place, Taken wanted) {
        // Comparing the version too catches a probe that has drawn into the same texture again.
        if (place.taken == wanted) return;
        copyCube(withLevels(wanted.cube), all, int(&place - m_places.data()));
        place.taken = std::move(wanted);
    }

    std::vector<Place> m_places;
    std::uint64_t m_uses = 0;
};

// What a room has in place of the world's light from all sides, if anything.
std::optional<SphericalHarmonics> lightOf(const ReflectionProbeAdditionalData& room) {
    using Type = ReflectionProbeAdditionalData::EnvironmentLightType;
    const bool graded = room.environmentLightType == Type::gradient, plain = room.environmentLightType == Type::color;
    const Color sky = toLinear(plain ? room.ambientColor : room.skyColor);
    SphericalHarmonics light =
        graded  ? SphericalHarmonics::of(sky, toLinear(room.equatorColor), toLinear(room.groundColor))
        : plain ? SphericalHarmonics::of(sky)
                : room.sphericalHarmonics;
    // Scales the light in place and adds up its size on the way. A factor of -0.5 at intensity 2
    // becomes -1 and adds 1 to the sum, so opposite signs cannot cancel out. Any NaN ends up in
    // the sum and fails the comparison with 1e9. Gradients and plain colours count even when
    // black, since a room may be meant to be dark.
    float sum = 0;
    for (auto& color : light.at)
        for (float& number : color) sum += std::abs(number *= room.environmentLightIntensity);
    // Many probes were only baked for what surfaces mirror. And games choose these numbers: some are none.
    return (graded || plain || sum > 0) && sum < 1e9f ? std::optional(light) : std::nullopt;
}

struct Box {
    explicit Box(const ReflectionProbe& probe)
        : probe(&probe)
        , bounds{probe.object()->position() + probe.boxCenter, probe.boxSize / 2}
        , mirrored(probe.texture() && probe.texture()->kind() == TextureKind::cube) {
        const auto data = probe.object()->component<ReflectionProbeAdditionalData>();
        if (!data) return;
        // The default of 0.01 is the lower limit as well, so the blend distance does not reach
        // zero.
        blend = clamp(data->blend, blend, 1e6f);
        light = lightOf(*data);
    }

    const ReflectionProbe* probe;
    Bounds bounds;
    bool mirrored;
    float blend = 0.01f;
    std::optional<SphericalHarmonics> light;

    bool isSeen(const Frustum& view) const {
        // One infinite or NaN number among size, intensity and centre spoils the whole sum, so a
        // single test covers them all. The box is widened by its blend distance, because it has an
        // effect that far out.
        return std::isfinite(volume() * probe->intensity + dot(bounds.center, Vector3::one)) &&
               view.sees({bounds.center, bounds.extents + Vector3::one * blend});
    }
    float volume() const { return bounds.extents.x * bounds.extents.y * bounds.extents.z; }
};

// Packs a box into vectors whose fourth numbers carry the cube, the blend distance and whether to
// project. A cube of -1 marks a room that has light but mirrors nothing.
ReflectionBox recordOf(const Box& box, int cube) {
    const Vector3 &middle = box.bounds.center, &reach = box.bounds.extents, eye = box.probe->object()->position();
    ReflectionBox record{{middle.x, middle.y, middle.z, float(cube)},
                         {reach.x, reach.y, reach.z, box.blend},
                         {eye.x, eye.y, eye.z, float(box.probe->boxProjection)},
                         {box.probe->intensity, float(box.light.has_value()), 0, 0},
                         {}};
    if (box.light) write(record.ambient, *box.light);
    return record;
}

} // namespace

void write(Vector4 (&to)[9], const SphericalHarmonics& light) {
    // Turns the order around: the light is stored by colour channel, while each vector holds red,
    // green and blue of one coefficient.
    for (int i = 0; i < 9; ++i) to[i] = {light.at[0][i], light.at[1][i], light.at[2][i], 0};
}

// Counts and the largest side come from all probes, not just those in view, so that turning the
// camera neither rebuilds the texture nor switches keywords.
void describeReflections(const Frustum& seen, ViewConstants& view) {
    const Environment& air = environment();
    const bool everywhere = air.reflection && air.reflection->kind() == TextureKind::cube;
    std::vector<Box> boxes;
    std::size_t count = 0;
    int largestSide = everywhere ? air.reflection->width() : 1;
    bool anyLight = false;
    for (const ReflectionProbe* probe : ReflectionProbe::all()) {
        const Box box(*probe);
        anyLight |= box.light.has_value();
        if (box.mirrored) {
            ++count;
            largestSide = std::max(largestSide, probe->texture()->width());
        }
        if ((box.mirrored || box.light) && box.isSeen(seen)) boxes.push_back(box);
    }
    Cubes& cubes = ofApp<Cubes>();
    const bool any = everywhere || count > 0;
    setGlobalKeyword("_REFLECTIONS", any); // surfaces need not look for them otherwise
    setGlobalKeyword("_ROOM_LIGHT", anyLight);
    if (any)
        cubes.makeRoom(count, largestSide);
    else
        cubes.clear();
    if (everywhere) cubes.takeSky(air.reflection);
    globalProperties().set("_Reflections", Asset<Texture>(cubes.all));

    // Of many in view, those near the viewer count.
    if (boxes.size() > std::size(view.reflectionBoxes)) {
        // Only cuts the list to what the view has room for; the order that shaders get is made
        // below.
        const Vector3 viewer = view.viewer.xyz();
        std::ranges::stable_sort(boxes, {},
                                 [&](const Box& box) { return distance(box.bounds.nearest(viewer), viewer); });
        boxes.erase(boxes.begin() + std::size(view.reflectionBoxes), boxes.end());
    }
    // The more important first, then the smaller: a niche inside a hall.
    std::stable_sort(boxes.begin(), boxes.end(), [](const Box& a, const Box& b) {
        // Of two boxes with the same importance and volumes of 10 and 1000, the one with 10 comes
        // first. The volume is that of the half sizes, which is enough for comparing.
        if (a.probe->importance != b.probe->importance) return a.probe->importance > b.probe->importance;
        return a.volume() < b.volume();
    });
    for (std::size_t i = 0; i < boxes.size(); ++i)
        view.reflectionBoxes[i] = recordOf(boxes[i], boxes[i].mirrored ? cubes.take(*boxes[i].probe) : -1);
    // The first number says how many records are valid, as those behind them are not cleared. An
    // intensity of -1 says that there is no sky to mirror.
    view.reflections = {float(boxes.size()), everywhere ? air.reflectionIntensity : -1, 0, 0};
}

} // namespace stage
