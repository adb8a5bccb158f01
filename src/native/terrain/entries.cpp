// Everything runs on the main thread. What fails inside becomes a status; its message is kept for whoever asks.
#include "native/terrain/entries.h"
#include "native/terrain/brushes.h"
#include "native/terrain/surface.h"
#include <memory>
#include <optional>

using namespace terrafel;
using native::Text;

namespace {

// Turns flat calls with numbers and pointers into work on volumes, and what goes wrong there into
// a status. An entry runs its body inside `answer`, checks its arguments with `need` and finds its
// target through `volumeOf` or `nodeOf`. Brush entries share `stroke`, and rays share `pick`,
// which asks a small function at each point whether the ray has hit. This map owns the volumes: a
// handle is its key, and erasing the entry destroys the volume.
std::unordered_map<unsigned, std::unique_ptr<Volume>> volumes;
// Only failures write this, so after a success it still holds the message of an earlier failure.
std::string lastMessage;

// A `return` inside `work` leaves only the lambda, so an early way out still counts as success.
// Failure has to be thrown.
int answer(auto work) {
    try {
        work();
        return int(Status::success);
    } catch (const Failure& failure) {
        lastMessage = failure.message;
        return int(failure.status);
    } catch (const std::exception& error) { // no memory left
        lastMessage = error.what();
        return int(Status::failed);
    }
}

// Throws, so it belongs inside the work given to `answer`; elsewhere the exception would leave the
// library.
void need(bool condition, const char* otherwise) {
    if (!condition) throw Failure{Status::badArgument, otherwise};
}

// The reference stays good until the volume is deleted, even if others are opened meanwhile, since
// the map holds only a pointer to it.
Volume& volumeOf(unsigned handle) {
    const auto found = volumes.find(handle);
    if (found == volumes.end())
        throw Failure{Status::unknownHandle, "There is no volume " + std::to_string(handle) + "."};
    return *found->second;
}
Node& nodeOf(unsigned handle) {
    const auto found = nodes.find(handle);
    if (found == nodes.end()) throw Failure{Status::unknownHandle, "There is no node " + std::to_string(handle) + "."};
    return found->second;
}

// Null memory goes on to the volume as it is; the entries for empty volumes rely on that. The
// handle is written last, so a failed call leaves the caller's variable alone.
int open(Box region, int voxelBytes, void* memory, unsigned writable, unsigned cube, unsigned* volume) {
    return answer([&] {
        static unsigned last = 0;
        // Both corners belong to the region, hence the 1: from 0 to 63 makes 64 voxels. Counted in
        // 64 bits, because the distance between two far ints overflows an int.
        const std::int64_t width = std::int64_t(region.upper.x) - region.lower.x + 1,
                           height = std::int64_t(region.upper.y) - region.lower.y + 1,
                           depth = std::int64_t(region.upper.z) - region.lower.z + 1;
        need(native::terrainBytes(width, height, depth, voxelBytes) != ~std::uint64_t(0),
             "The region has no size, or too much.");
        // A float holds whole numbers of this size exactly, and `pick` and `middleOf` turn voxel
        // places into floats. Widened before `std::abs`, as the lowest int has no positive
        // counterpart.
        for (const int place : {region.lower.x, region.lower.y, region.lower.z})
            need(std::abs(std::int64_t(place)) < 1 << 24, "The region lies too far out.");
        need(cube == Volume::cube, "Nodes have 32 voxels a side.");
        need(volume, "There is no place for the handle.");
        // Made before a handle is taken, so a constructor that throws leaves no entry behind.
        auto made = std::make_unique<Volume>(region, voxelBytes, static_cast<std::uint8_t*>(memory), writable != 0);
        volumes[++last] = std::move(made);
        *volume = last;
    });
}
// Refuses null here, because `open` would take it for an empty volume.
int openMemory(Box region, int voxelBytes, void* memory, unsigned writable, unsigned cube, unsigned* volume) {
    return memory ? open(region, voxelBytes, memory, writable, cube, volume)
                  : answer([] { need(false, "The volume has no memory."); });
}

// The shape comes as a plain number beside the brush and is turned into a `Shape` only once it is
// known to be one. The arguments are checked before the handle, so a bad shape on an unknown
// volume reports the bad argument.
int stroke(unsigned volume, Brush brush, unsigned shape, unsigned material, auto work) {
    return answer([&] {
        // Relies on the cylinder being the last shape; one added after it must take its place
        // here.
        need(shape <= unsigned(Shape::cylinder), "There is no such shape.");
        need(material < 8, "There is no such material.");
        for (const float number :
             {brush.middle.x, brush.middle.y, brush.middle.z, brush.halfHeight, brush.radius, brush.amount})
            need(std::isfinite(number), "A brush has numbers that are none.");
        brush.shape = Shape(shape);
        Volume& found = volumeOf(volume);
        // A voxel of one byte has only weight 0, so for water any material becomes 0.
        work(found, brush, found.voxelBytes == 1 ? 0 : material);
    });
}

// Walks along the ray in small steps. `found` ends it by an answer, which it gets from the point and the one before.
int pick(unsigned volume, Vector3 start, Vector3 way, float* x, float* y, float* z, unsigned* hit, auto found) {
    // The length of `way` is the reach of the ray, not just its direction. A ray that hits nothing
    // is a success with `hit` at 0.
    return answer([&] {
        need(x && y && z && hit, "There is no place for the result.");
        *hit = 0;
        const Volume& in = volumeOf(volume);
        const float far = length(way);
        // A ray without length, or with numbers that are infinite or none, hits nothing. Past this
        // line, dividing by `far` is sound.
        if (!std::isfinite(far + length(start)) || far == 0) return;
        // Only the part that lies in the region.
        float from = 0, to = 1;
        // Narrows `from` and `to`, which are fractions of `way`, to the part within one voxel of
        // the region on this axis. With a region from 0 to 63, a start at -10 and a way of 100, a
        // is 0.09 and b is 0.74. A way backward swaps the two, which min and max put right.
        // Without movement on this axis a and b go unused, and a start outside sets `to` to -1,
        // below any `from`.
        const auto cut = [&](float start, float way, int lower, int upper) {
            const float a = (float(lower) - 1 - start) / way, b = (float(upper) + 1 - start) / way;
            if (way != 0)
                from = std::max(from, std::min(a, b)), to = std::min(to, std::max(a, b));
            else if (start < float(lower) - 1 || start > float(upper) + 1)
                to = -1;
        };
        cut(start.x, way.x, in.region.lower.x, in.region.upper.x);
        cut(start.y, way.y, in.region.lower.y, in.region.upper.y);
        cut(start.z, way.z, in.region.lower.z, in.region.upper.z);
        if (from > to) return;
        constexpr float step = 0.25f;
        // The extra step covers the remainder of the division; `std::min` below then holds the
        // last point at `to`.
        const auto steps = stage::toInt((to - from) * far / step) + 1;
        // The first point is its own predecessor, so `emptyBefore` can't answer there: a ray that
        // starts in solid ground must first come out into an empty voxel.
        Vector3 before = start + way * from;
        for (int i = 0; i <= steps; ++i) {
            // Reckoned from `i` each time, so rounding errors don't add up along a long ray.
            const Vector3 at = start + way * std::min(to, from + float(i) * step / far);
            if (const auto result = found(in, at, before)) {
                *x = result->x;
                *y = result->y;
                *z = result->z;
                *hit = 1;
                return;
            }
            before = at;
        }
    });
}

Int3 voxelAt(Vector3 place) {
    return {stage::toInt(std::floor(place.x + 0.5f)), stage::toInt(std::floor(place.y + 0.5f)),
            stage::toInt(std::floor(place.z + 0.5f))};
}
Vector3 middleOf(Int3 voxel) { return {float(voxel.x), float(voxel.y), float(voxel.z)}; }
bool solidVoxel(const Volume& volume, Vector3 place) { return isSolid(volume.sumAt(voxelAt(place))); }

// Between the voxels, as the surface is.
float sumBetween(const Volume& volume, Vector3 place) {
    // Floor keeps `part` between 0 and 1 on the negative side too: -0.25 lies 0.75 of the way from
    // -1 to 0.
    const Int3 lower{stage::toInt(std::floor(place.x)), stage::toInt(std::floor(place.y)),
                     stage::toInt(std::floor(place.z))};
    const Vector3 part = place - middleOf(lower);
    float all = 0;
    for (int i = 0; i < 8; ++i) {
        // The bits of `i` choose the corner: 5 is upper in x and z, lower in y.
        const Int3 corner{i & 1, i >> 1 & 1, i >> 2};
        // The eight shares add up to 1. A quarter of the way in x from a full voxel of 255 to an
        // empty one gives 191.25.
        all += float(volume.sumAt(lower + corner)) * (corner.x ? part.x : 1 - part.x) *
               (corner.y ? part.y : 1 - part.y) * (corner.z ? part.z : 1 - part.z);
    }
    return all;
}

// A hit is a point above 127.5, half of a full voxel, the same limit by which the mesh places its
// vertices.
std::optional<Vector3> surfaceAt(const Volume& volume, Vector3 at, Vector3 before) {
    if (sumBetween(volume, at) <= 127.5f) return {};
    // Halves the last step eight times, so a quarter of a unit shrinks to about 0.001. `at` stays
    // on the solid side throughout, and it is what is returned.
    for (int i = 0; i < 8; ++i) {
        const Vector3 middle = (at + before) / 2;
        (sumBetween(volume, middle) > 127.5f ? at : before) = middle;
    }
    return at;
}
// Answers with the middle of the voxel, not the point where the ray entered it. The unused point
// keeps the signature that `pick` calls.
std::optional<Vector3> solidAt(const Volume& volume, Vector3 at, Vector3) {
    return solidVoxel(volume, at) ? std::optional(middleOf(voxelAt(at))) : std::nullopt;
}
// Needs the change from empty to solid between two points. The voxel returned is the one the ray
// was in just before, which may touch the solid one only at an edge or corner.
std::optional<Vector3> emptyBefore(const Volume& volume, Vector3 at, Vector3 before) {
    return solidVoxel(volume, at) && !solidVoxel(volume, before) ? std::optional(middleOf(voxelAt(before)))
                                                                 : std::nullopt;
}

} // namespace

namespace kestrevan::sandbox::binding {

int tfNewTerrainVolumeFromMemory(int lowerX, int lowerY, int lowerZ, int upperX, int upperY, int upperZ, void* memory,
                                 unsigned writable, unsigned baseNodeSize, unsigned* volume, unsigned) {
    // Eight bytes a voxel, a weight for each material, make ground; one byte makes water. Other
    // entries tell the two apart by this number.
    return openMemory({{lowerX, lowerY, lowerZ}, {upperX, upperY, upperZ}}, 8, memory, writable, baseNodeSize, volume);
}
int tfNewTerrainWaterVolumeFromMemory(int lowerX, int lowerY, int lowerZ, int upperX, int upperY, int upperZ,
                                      void* memory, unsigned writable, unsigned baseNodeSize, unsigned* volume,
                                      unsigned) {
    return openMemory({{lowerX, lowerY, lowerZ}, {upperX, upperY, upperZ}}, 1, memory, writable, baseNodeSize, volume);
}
// The name would find the memory again; nobody asks for it twice.
int tfNewEmptyTerrainVolume(int lowerX, int lowerY, int lowerZ, int upperX, int upperY, int upperZ, Text,
                            unsigned writable, unsigned baseNodeSize, unsigned* volume) {
    return open({{lowerX, lowerY, lowerZ}, {upperX, upperY, upperZ}}, 8, nullptr, writable, baseNodeSize, volume);
}
int tfNewEmptyTerrainWaterVolume(int lowerX, int lowerY, int lowerZ, int upperX, int upperY, int upperZ, Text,
                                 unsigned writable, unsigned baseNodeSize, unsigned* volume, unsigned) {
    return open({{lowerX, lowerY, lowerZ}, {upperX, upperY, upperZ}}, 1, nullptr, writable, baseNodeSize, volume);
}
// Everything is in the memory already, and no task runs beside.
int tfDeleteVolume(unsigned volume, unsigned, unsigned) {
    return answer([&] {
        // Called only for its failure: `erase` passes silently over an unknown handle, which would
        // then look like success.
        volumeOf(volume);
        volumes.erase(volume);
    });
}
int tfGetEnclosingRegion(unsigned volume, int* lowerX, int* lowerY, int* lowerZ, int* upperX, int* upperY,
                         int* upperZ) {
    return answer([&] {
        need(lowerX && lowerY && lowerZ && upperX && upperY && upperZ, "There is no place for the region.");
        // The upper corner still belongs to the region, as in the entries that open a volume.
        const Box region = volumeOf(volume).region;
        std::tie(*lowerX, *lowerY, *lowerZ) = std::tie(region.lower.x, region.lower.y, region.lower.z);
        std::tie(*upperX, *upperY, *upperZ) = std::tie(region.upper.x, region.upper.y, region.upper.z);
    });
}
int tfAcceptOverrideChunks(unsigned volume) {
    return answer([&] { volumeOf(volume).accept(); });
}
int tfDiscardOverrideChunks(unsigned volume) {
    return answer([&] { volumeOf(volume).discard(); });
}

int tfGenerateFloor(unsigned volume, int lowerHeight, unsigned lowerMaterial, int upperHeight, unsigned upperMaterial) {
    return answer([&] {
        need(lowerMaterial < 8 && upperMaterial < 8, "There is no such material.");
        Volume& ground = volumeOf(volume);
        need(ground.voxelBytes == 8, "Water has no floor.");
        ground.fill([&](int height) {
            Weights weights{};
            // With heights 4 and 6, voxels up to 3 get the lower material, 4 and 5 the upper one,
            // and from 6 on all is empty. If the lower height isn't below the upper, only the
            // lower material appears.
            if (height < upperHeight) weights[height < lowerHeight ? lowerMaterial : upperMaterial] = 255;
            return weights;
        });
    });
}
int tfGenerateWater(unsigned volume, int lowerHeight) {
    return answer([&] {
        Volume& water = volumeOf(volume);
        need(water.voxelBytes == 1, "Ground is no water.");
        // The height itself stays empty: 10 fills up to 9.
        water.fill([&](int height) { return Weights{std::uint8_t(height < lowerHeight ? 255 : 0)}; });
    });
}
int tfGetVoxel(unsigned volume, int x, int y, int z, void* voxel) {
    return answer([&] {
        need(voxel, "There is no place for the voxel.");
        const Volume& from = volumeOf(volume);
        // Outside the region a voxel reads as empty instead of failing.
        const Weights weights = from.region.contains({x, y, z}) ? from.at({x, y, z}) : Weights{};
        // Writes eight bytes for ground and one for water, so the caller's buffer must suit the
        // kind of volume.
        std::copy_n(weights.data(), from.voxelBytes, static_cast<std::uint8_t*>(voxel));
    });
}
int tfSetVoxel(unsigned volume, int x, int y, int z, const void* voxel) {
    return answer([&] {
        need(voxel, "There is no voxel.");
        Volume& to = volumeOf(volume);
        Weights weights{};
        std::copy_n(static_cast<const std::uint8_t*>(voxel), to.voxelBytes, weights.data());
        // A box with the same corner twice is one voxel, as both corners count.
        to.change({{x, y, z}, {x, y, z}}, [&](Int3) { return weights; });
    });
}

int tfSetLodRange(unsigned volume, int minimum, int maximum) { // of detail: the coarsest level comes first
    return answer([&] { volumeOf(volume).setLevels(maximum, minimum); });
}
int tfUpdateVolume(unsigned volume, float x, float y, float z, float threshold, unsigned* upToDate) {
    return answer([&] {
        need(upToDate, "There is no place for the answer.");
        *upToDate = volumeOf(volume).update({x, y, z}, threshold);
    });
}
int tfHasRootOctreeNode(unsigned volume, unsigned* has) {
    return answer([&] {
        need(has, "There is no place for the answer.");
        *has = volumeOf(volume).root() != 0;
    });
}
int tfGetRootOctreeNode(unsigned volume, unsigned* node) {
    return answer([&] {
        need(node, "There is no place for the node.");
        *node = volumeOf(volume).root();
        // By now the caller's variable already holds 0, so here a failed call does write its
        // result.
        need(*node, "The volume has no root yet.");
    });
}
int tfGetOctreeNode(unsigned node, TfOctreeNode* record) {
    return answer([&] {
        need(record, "There is no place for the node.");
        *record = nodeOf(node).record;
    });
}
int tfGetCurrentTime(unsigned* time) {
    return answer([&] {
        need(time, "There is no place for the time.");
        *time = now;
    });
}
// Mesh 0 is the node's own surface; 1 to 6 are the joins to coarser neighbours, one for each face.
// Mesh 4 is face 3, the upper side in y. A node without a mesh, or a face that can't meet a
// coarser one, succeeds with zero counts.
int tfUnifiedGetMesh(unsigned node, unsigned mesh, std::uint16_t* vertexCount, const void** vertices,
                     unsigned* indexCount, const std::uint16_t** indices) {
    return answer([&] {
        // Kept between calls, since the caller gets pointers into it. They hold only until the
        // next mesh is asked for, so the data must be copied or used before that.
        static Surface surface;
        need(vertexCount && vertices && indexCount && indices, "There is no place for the mesh.");
        need(mesh <= 6, "A node has seven meshes.");
        const Node& of = nodeOf(node);
        surface.clear();
        if (of.record.hasMesh) {
            if (mesh == 0)
                makeSurface(*of.volume, of, surface);
            else if (const int face = int(mesh) - 1; of.volume->canMeetCoarser(of, face))
                makeJoin(*of.volume, of, face, surface);
        }
        // Only one of the two lists is ever filled, by the kind of volume. The count fits 16 bits
        // because no vertices are added beyond 65535.
        const bool water = !surface.water.empty();
        *vertexCount = std::uint16_t(water ? surface.water.size() : surface.ground.size());
        *vertices = water ? static_cast<const void*>(surface.water.data()) : surface.ground.data();
        *indexCount = unsigned(surface.indices.size());
        *indices = surface.indices.data();
    });
}

int tfSculptTerrainVolume(unsigned volume, float x, float y, float z, float innerRadius, float outerRadius,
                          float amount, unsigned shape) {
    // The inner radius becomes the half height and the outer one the radius, as in the other
    // strokes. `sculpt` finds its material itself, so 0 is only a filler.
    return stroke(volume, {{x, y, z}, innerRadius, outerRadius, amount}, shape, 0,
                  [](Volume& in, const Brush& brush, unsigned) { sculpt(in, brush); });
}
int tfAddOrSubtractTerrainVolume(unsigned volume, float x, float y, float z, float innerRadius, float outerRadius,
                                 float amount, unsigned shape, unsigned material) {
    return stroke(volume, {{x, y, z}, innerRadius, outerRadius, amount}, shape, material, add);
}
int tfGrowOrErodeTerrainVolume(unsigned volume, float x, float y, float z, float innerRadius, float outerRadius,
                               float amount, unsigned shape, unsigned material) {
    return stroke(volume, {{x, y, z}, innerRadius, outerRadius, amount}, shape, material, grow);
}
int tfPaintTerrainVolume(unsigned volume, float x, float y, float z, float innerRadius, float outerRadius, float amount,
                         unsigned shape, unsigned material) {
    return stroke(volume, {{x, y, z}, innerRadius, outerRadius, amount}, shape, material, paint);
}
int tfBulldozeTerrainVolume(unsigned volume, float x, float y, float z, float innerRadius, float outerRadius,
                            float amount, unsigned shape, unsigned material) {
    return stroke(volume, {{x, y, z}, innerRadius, outerRadius, amount}, shape, material, bulldoze);
}
int tfBlurTerrainVolume(unsigned volume, float x, float y, float z, float innerRadius, float outerRadius,
                        float amount) {
    // Shape 0 is the sphere. The lambda also picks one of the two `blur` functions, which the bare
    // name could not do for an `auto` parameter.
    return stroke(volume, {{x, y, z}, innerRadius, outerRadius, amount}, 0, 0,
                  [](Volume& in, const Brush& brush, unsigned) { blur(in, brush); });
}
int tfBlurTerrainVolumeRegion(unsigned volume, int lowerX, int lowerY, int lowerZ, int upperX, int upperY, int upperZ) {
    // Takes a box instead of a brush, so none of the checks in `stroke` apply.
    return answer([&] { blur(volumeOf(volume), {{lowerX, lowerY, lowerZ}, {upperX, upperY, upperZ}}); });
}

// The entries differ only in the function that decides on a hit, so that is all each use gives
// besides its name.
#define PICK(name, found)                                                                                              \
    int name(unsigned volume, float x, float y, float z, float wayX, float wayY, float wayZ, float* hitX, float* hitY, \
             float* hitZ, unsigned* hit) {                                                                             \
        return pick(volume, {x, y, z}, {wayX, wayY, wayZ}, hitX, hitY, hitZ, hit, found);                              \
    }
PICK(tfPickTerrainSurface, surfaceAt)
PICK(tfPickTerrainVoxel, solidAt)
PICK(tfPickFirstSolidVoxel, solidAt)
PICK(tfPickLastEmptyVoxel, emptyBefore)

Text tfGetErrorCodeAsString(int code) {
    // Indexed by the code, so the order must follow the values of `Status`. The code is signed,
    // hence the check against 0.
    constexpr Text names[] = {"success", "unknown handle", "bad argument", "read-only", "failed"};
    return code >= 0 && code < int(std::size(names)) ? names[code] : "unknown";
}
// Points into the kept message; the next failure may change or move the text, so it has to be
// copied before then.
Text tfGetLastErrorMessage() { return lastMessage.c_str(); }
Text tfGetLogFilePath() { return ""; } // it writes none
int tfGetVersionNumber(unsigned* major, unsigned* minor, unsigned* patch, unsigned* build) {
    return answer([&] {
        need(major && minor && patch && build, "There is no place for the version.");
        *major = 1;
        *minor = *patch = *build = 0;
    });
}

} // namespace kestrevan::sandbox::binding
