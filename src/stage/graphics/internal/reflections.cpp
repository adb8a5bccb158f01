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

std::vector<ReflectionProbe*> probes;

// A cube, and how it was when it was taken over.
struct Taken {
    Asset<Texture> cube;
    std::uint32_t version = 0;

    bool operator==(const Taken&) const = default;
};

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
    if (cube->levels() > 1 || cube->width() == 1) return cube;
    const int side = cube->width();
    const auto copy = makeAsset<RenderTarget>(RenderTargetDescription{
        .width = side, .height = side, .levels = int(std::bit_width(unsigned(side))), .kind = TextureKind::cube});
    copyCube(cube, copy, 0);
    CommandList list;
    list.makeLevels(copy);
    list.execute();
    return copy;
}

// All in one texture.
class Cubes {
public:
    static constexpr std::size_t most = 32;

    void take(std::vector<Taken> wanted) {
        const int largestSide = wanted.size() <= 8 ? 512 : 256; // many would fill the memory
        int side = 1;
        for (const Taken& each : wanted)
            if (each.cube) side = std::max(side, std::min(each.cube->width(), largestSide));
        if (!all || side > all->width() || all->width() > largestSide ||
            wanted.size() * 6 > std::size_t(all->slices())) {
            m_taken.clear();
            all = makeAsset<RenderTarget>(
                RenderTargetDescription{.width = side,
                                        .height = side,
                                        .levels = std::min(levels, int(std::bit_width(unsigned(side)))),
                                        .kind = TextureKind::cubes,
                                        .slices = 6 * int(std::bit_ceil(wanted.size()))});
            all->filter = Filter::trilinear;
        }
        m_taken.resize(wanted.size());
        for (std::size_t i = 0; i < wanted.size(); ++i)
            if (wanted[i].cube && m_taken[i] != wanted[i]) copyCube(withLevels(wanted[i].cube), all, int(i));
        m_taken = std::move(wanted);
    }
    void clear() { *this = {}; }

    Asset<RenderTarget> all;

private:
    static constexpr int levels = 7; // from a mirror to the dullest shine

    std::vector<Taken> m_taken;
};

struct Box {
    const ReflectionProbe* probe;
    int cube; // its number
    Bounds bounds;

    float volume() const { return bounds.extents.x * bounds.extents.y * bounds.extents.z; }
};

ReflectionBox recordOf(const Box& box) {
    const auto data = box.probe->object()->component<ReflectionProbeAdditionalData>();
    const Vector3 &middle = box.bounds.center, &reach = box.bounds.extents, eye = box.probe->object()->position();
    return {{middle.x, middle.y, middle.z, float(box.cube)},
            {reach.x, reach.y, reach.z, std::max(data ? data->blend : 0, 0.01f)},
            {eye.x, eye.y, eye.z, float(box.probe->boxProjection)},
            {box.probe->intensity, 0, 0, 0}};
}

} // namespace

const std::vector<ReflectionProbe*>& ReflectionProbe::all() { return probes; }
void ReflectionProbe::turnedOn() { probes.push_back(this); }
void ReflectionProbe::turnedOff() { std::erase(probes, this); }

void describeReflections(const Frustum& seen, ViewConstants& view) {
    Cubes& cubes = ofApp<Cubes>();
    const Environment& air = environment();
    const bool everywhere = air.reflection && air.reflection->kind() == TextureKind::cube;
    std::vector<Taken> wanted{{everywhere ? air.reflection : nullptr, 0}};
    std::vector<Box> boxes;
    for (const ReflectionProbe* probe : probes) {
        const Asset<Texture>& cube = probe->texture();
        if (!cube || cube->kind() != TextureKind::cube || wanted.size() == Cubes::most) continue;
        const Box box{probe, int(wanted.size()), {probe->object()->position() + probe->boxCenter, probe->boxSize / 2}};
        if (std::isfinite(box.volume() * probe->intensity) && seen.sees(box.bounds)) boxes.push_back(box);
        wanted.push_back({cube, probe->version()});
    }
    const bool any = everywhere || wanted.size() > 1;
    setGlobalKeyword("_REFLECTIONS", any); // surfaces need not look for them otherwise
    if (any)
        cubes.take(std::move(wanted));
    else
        cubes.clear();
    globalProperties().set("_Reflections", Asset<Texture>(cubes.all));

    // The more important first, then the smaller: a niche inside a hall.
    std::stable_sort(boxes.begin(), boxes.end(), [](const Box& a, const Box& b) {
        if (a.probe->importance != b.probe->importance) return a.probe->importance > b.probe->importance;
        return a.volume() < b.volume();
    });
    const std::size_t count = std::min(boxes.size(), std::size(view.reflectionBoxes));
    std::transform(boxes.begin(), boxes.begin() + std::ptrdiff_t(count), view.reflectionBoxes, recordOf);
    view.reflections = {float(count), everywhere ? air.reflectionIntensity : -1, 0, 0};
}

} // namespace stage
