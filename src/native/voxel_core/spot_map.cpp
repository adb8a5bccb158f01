/*
 * Holds the spots of a map in one flat array and makes mesh pieces, ray hits and a loadable byte
 * form from them. Changes go through mark(), which notes the chunks to draw anew and, for each,
 * the types concerned; takeChanged() and takeChangedTypes() hand out these two records and empty
 * them separately. pieces() stores nothing and works from the spots as they stand, so mark() has
 * to reach each chunk whose pieces a change can alter. operator[] checks no bounds, so has() must
 * come first wherever a position may lie outside.
 */
#include "native/voxel_core/spot_map.h"
#include "stage/core/json.h"
#include <algorithm>
#include <array>
#include <utility>

namespace voxel_core {

namespace {

constexpr std::uint32_t savedMark = 0x314d5856; // "VXM1"
constexpr std::size_t mostSpots = 1 << 26;      // 256 MB

// The upper end is left out, so an empty or reversed range calls nothing. x runs fastest, then z,
// then y, as in index(), so spots are met in the order in which they lie in memory.
template <class Action> void eachBetween(const Int3& from, const Int3& to, Action&& action) {
    for (int y = from.y; y < to.y; ++y)
        for (int z = from.z; z < to.z; ++z)
            for (int x = from.x; x < to.x; ++x) action(Int3{x, y, z});
}

std::size_t spotCount(int width, int height) {
    if (width <= 0 || height <= 0) throw stage::ArgumentError("a map has a width and a height");
    const std::size_t count = std::size_t(width) * width * height;
    if (count > mostSpots) throw stage::ArgumentError("the map has too many spots");
    return count;
}

struct Sides {
    int width, height;
};
// Throws unless all spots are there.
Sides sidesOf(stage::BytesView saved) {
    stage::ByteReader reader(saved);
    if (reader.read<std::uint32_t>() != savedMark) throw stage::FormatError("these bytes are no map");
    const int width = reader.read<std::int16_t>(), height = reader.read<std::int16_t>();
    // Eight bytes are read by now, so a map 16 wide and 8 high needs 16 * 16 * 8 * 4 = 8192 more.
    // Too many bytes are refused as well; the constructor relies on that when it takes the spots
    // from the end.
    if (reader.left() != spotCount(width, height) * sizeof(Spot)) throw stage::FormatError("the map is not complete");
    return {width, height};
}

std::int8_t knownDirection(std::int32_t direction) {
    return std::int8_t(direction >= 0 && direction < int(SpotDirection::NUM_OF_DIRECTIONS) ? direction : none);
}

} // namespace

std::vector<SpotType> readSpotTypes(std::string_view json) {
    std::vector<SpotType> types;
    if (json.empty()) return types;
    const stage::Json list = stage::Json::parse(json);
    for (const stage::Json& each : list.items()) {
        SpotType& type = types.emplace_back();
        type.name = each["name"].as<std::string>();
        const stage::Json &corner = each["spot_definition_type"]["Corner"],
                          &center = each["spot_definition_type"]["Center"];
        if (!center.present()) {
            type.corners = &cornerSet(corner.present() ? corner.as<std::string>() : "");
            continue;
        }
        type.definition = SpotDefinitionType::CENTER;
        const auto known = std::ranges::find(centerTypeNames, center.as<std::string>());
        // An unknown name is no error here: the type stays a center type and its `center` stays
        // none.
        if (known != std::end(centerTypeNames)) type.center = int(known - centerTypeNames);
    }
    // A Spot keeps its type in 16 bits, so each number in the list has to fit there.
    if (types.size() > std::numeric_limits<std::int16_t>::max()) throw stage::ArgumentError("too many types of spots");
    return types;
}

SpotMap::SpotMap(int width, int height, FFiVector3_byte chunk, std::vector<SpotType> types)
    : width(width)
    , height(height)
    , types(std::move(types))
    , m_chunk(chunk.ToVector3Int())
    , m_spots(spotCount(width, height)) {
    // mark() divides by the chunk size. The loading constructor calls it only after this check has
    // run.
    if (!chunk.x || !chunk.y || !chunk.z) throw stage::ArgumentError("chunks have a size");
}

SpotMap::SpotMap(stage::BytesView saved, FFiVector3_byte chunk, std::vector<SpotType> types)
    : SpotMap(sidesOf(saved).width, sidesOf(saved).height, chunk, std::move(types)) {
    const stage::BytesView spots = saved.last(m_spots.size() * sizeof(Spot));
    std::memcpy(static_cast<void*>(m_spots.data()), spots.data(), spots.size());
    eachBetween({}, {width, height, width}, [&](const Int3& at) {
        Spot& spot = m_spots[index(at)];
        // `this->` matters, as the parameter of the same name has been moved from. A type that the
        // list does not have empties the whole spot, so that later lookups in `types` stay within
        // it.
        if (spot.type < 0 || std::size_t(spot.type) >= this->types.size()) spot = {};
        spot.direction = knownDirection(spot.direction);
        mark(at, spot.type);
    });
}

stage::Bytes SpotMap::saved() const {
    stage::Bytes bytes;
    stage::append(bytes, savedMark);
    stage::append(bytes, std::int16_t(width));
    stage::append(bytes, std::int16_t(height));
    stage::append(bytes, {reinterpret_cast<const std::uint8_t*>(m_spots.data()), m_spots.size() * sizeof(Spot)});
    return bytes;
}

bool SpotMap::has(const Int3& at) const {
    return at.x >= 0 && at.x < width && at.y >= 0 && at.y < height && at.z >= 0 && at.z < width;
}

void SpotMap::set(const Int3& at, std::int32_t type, std::int32_t direction, std::uint8_t subtype) {
    if (!has(at) || type < none || type >= std::int32_t(types.size())) return;
    // Emptying drops the direction and subtype that were given, so emptying an empty spot finds no
    // difference and marks nothing.
    const Spot now = type == none ? Spot() : Spot{std::int16_t(type), knownDirection(direction), subtype};
    Spot& spot = m_spots[index(at)];
    if (spot == now) return;
    // Both types are marked, since the pieces of the old one go and those of the new one come.
    mark(at, spot.type);
    mark(at, now.type);
    spot = now;
}

std::vector<SimpleSpot> SpotMap::filtered(SpotFilter filter) const {
    std::vector<SimpleSpot> found;
    eachBetween({}, {width, height, width}, [&](const Int3& at) {
        const SimpleSpot spot{FFiVector3_short::from(at), (*this)[at].type};
        if (spot.spot_type != none && filter(spot)) found.push_back(spot);
    });
    return found;
}

FFiVector3_short SpotMap::chunkOf(const Int3& at) const { return FFiVector3_short::from(at / m_chunk); }

// A spot of a corner type has a part in the pieces at all its corners. A piece belongs to the chunk of the lowest spot
// that it touches. One of a center type can change how its neighbours join theirs.
void SpotMap::mark(const Int3& at, std::int32_t type) {
    if (type == none) return;
    const auto change = [&](const Int3& chunk) {
        const auto changed = FFiVector3_short::from(chunk);
        m_changed.insert(changed);
        m_changedTypes[changed].insert(type);
    };
    // With chunks of 16, a spot at x = 16 also touches the point numbered 15, which is in chunk 0,
    // while one at x = 17 stays within chunk 1. Points on the lower sides of the map belong to
    // chunk 0, hence the bound at zero.
    const Int3 lowest = isCorner(type) ? stage::max(at - Int3{1, 1, 1}, Int3{}) : at;
    eachBetween(lowest / m_chunk, at / m_chunk + Int3{1, 1, 1}, change);
    if (isCorner(type) || centerPieces(types[type].center).size() == 1) return;
    // Spots of the same type up to two away in the same layer have their chunks marked too: with
    // chunks of 16, a change at x = 17 marks chunk 0 if the spot at x = 15 has that type.
    eachBetween(at - Int3{2, 0, 2}, at + Int3{3, 1, 3}, [&](const Int3& near) {
        if (has(near) && (*this)[near].type == type) change(near / m_chunk);
    });
}

std::vector<ChunkTransform> SpotMap::takeChanged(const Vector3& camera) {
    std::vector<ChunkTransform> chunks;
    for (const FFiVector3_short& chunk : std::exchange(m_changed, {}))
        chunks.push_back({chunk, FFiVector3_byte::from(m_chunk)});
    const auto away = [&, eye = camera - origin.ToVector3()](const ChunkTransform& chunk) {
        const Vector3 size = chunk.size.ToVector3();
        const float distance = stage::distance(chunk.coordinate.ToVector3() * size + size / 2, eye);
        // A NaN among the keys would break the strict order that the sort depends on.
        return std::isnan(distance) ? 0 : distance;
    };
    std::ranges::stable_sort(chunks, {}, away);
    return chunks;
}

std::vector<std::int32_t> SpotMap::takeChangedTypes(FFiVector3_short chunk) {
    const auto changed = m_changedTypes.extract(chunk);
    if (!changed) return {};
    return {changed.mapped().begin(), changed.mapped().end()};
}
std::size_t SpotMap::countChangedTypes(FFiVector3_short chunk) const {
    const auto changed = m_changedTypes.find(chunk);
    return changed == m_changedTypes.end() ? 0 : changed->second.size();
}

std::vector<MeshInfo> SpotMap::pieces(FFiVector3_short chunk) const {
    std::vector<MeshInfo> pieces;
    const Int3 from = chunk.ToVector3Int() * m_chunk, size{width, height, width};
    if (!has(from)) return pieces;
    // The last chunk may be cut short: at a width of 40 with chunks of 16, the third holds x = 32
    // to 39.
    const Int3 to = stage::min(from + m_chunk, size);

    eachBetween(from, to, [&](const Int3& at) {
        const Spot& spot = (*this)[at];
        if (spot.type == none || isCorner(spot.type)) return;
        pieces.push_back(centerPiece(*this, at));
    });

    // Each point between eight spots, those on the map's lower sides included, shows what every corner type has there.
    const auto first = [](int lowest) { return lowest ? lowest : -1; };
    eachBetween({first(from.x), first(from.y), first(from.z)}, to, [&](const Int3& at) {
        std::array<std::int32_t, 8> around;
        for (int i = 0; i < 8; ++i) {
            const Int3 spot = at + Int3{i & 1, i >> 1 & 1, i >> 2};
            around[i] = has(spot) && isCorner((*this)[spot].type) ? (*this)[spot].type : none;
        }
        for (int i = 0; i < 8; ++i) {
            const std::int32_t type = around[i];
            // Each type is handled once, at the first of the eight spots that has it, so its mask
            // can start there too.
            if (type == none || std::find(around.begin(), around.begin() + i, type) != around.begin() + i) continue;
            int mask = 0;
            // A type that fills the four lower spots, 0, 1, 4 and 5, gets 1 + 2 + 16 + 32 = 51.
            for (int k = i; k < 8; ++k) mask |= (around[k] == type) << k;
            // All eight are alike, so nothing shows at this point and no other type is left to
            // look at.
            if (mask == 255) return;
            const Vector3 point{float(at.x) + 0.5f, float(at.y) + 0.5f, float(at.z) + 0.5f};
            const Fitting& fitting = (*types[type].corners)[mask];
            pieces.push_back({type, fitting.piece, 0, fitting.mirrored, 0, {point, fitting.turn}});
        }
    });
    return pieces;
}

// From face to face. The spot in which a ray begins is not hit.
void SpotMap::cast(RaycastResult& ray, std::int32_t type, bool invert) const {
    const Vector3 direction = normalized(ray.forward_direction);
    const Vector3 start = ray.start_position - origin.ToVector3() + Vector3::one / 2; // a spot begins at whole numbers
    if (!std::isfinite(start.sum()) || !std::isfinite(direction.sum()) || direction == Vector3()) return;
    const double from[] = {start.x, start.y, start.z}, to[] = {direction.x, direction.y, direction.z};
    const int size[] = {width, height, width};

    // Where it enters the map, and through which side.
    double distance = 0, end = ray.max_distance;
    int side = -1;
    for (int axis = 0; axis < 3; ++axis) {
        // A ray that runs along this axis's sides is between them all the way or not at all. This
        // also keeps zero out of the divisions below.
        if (to[axis] == 0) {
            if (from[axis] < 0 || from[axis] >= size[axis]) return;
            continue;
        }
        const double near = ((to[axis] > 0 ? 0 : size[axis]) - from[axis]) / to[axis];
        end = std::min(end, ((to[axis] > 0 ? size[axis] : 0) - from[axis]) / to[axis]);
        // The latest entry counts, as the ray is inside only once it has passed all near sides.
        // From x = -3 straight towards +x, a width of 16 gives 3 to enter and 19 to leave.
        if (near > distance) distance = near, side = axis;
    }
    // Written this way round so that a NaN distance ends here too.
    if (!(distance <= end)) return;

    int at[3];
    // Rounding can put the entry point just outside, so it is held within the map; the axis of
    // entry is then set exactly.
    for (int axis = 0; axis < 3; ++axis)
        at[axis] = int(std::clamp(from[axis] + to[axis] * distance, 0., size[axis] - 1.));
    if (side >= 0) at[side] = to[side] > 0 ? 0 : size[side] - 1;
    while (true) {
        const std::int32_t hit = (*this)[{at[0], at[1], at[2]}].type;
        // While `side` is -1 the ray is still in the spot where it began. With `invert`, a filled
        // spot of another type than the given one is hit.
        if (side >= 0 && hit != none && (type == none || (hit == type) != invert)) break;
        double next = HUGE_VAL;
        for (int axis = 0; axis < 3; ++axis) {
            // How far along the ray the face ahead lies: from x = 0.5 straight towards +x, spot 3
            // is left at 4 - 0.5 = 3.5. On a tie the lower axis goes first.
            const double leaves = to[axis] ? (at[axis] + (to[axis] > 0) - from[axis]) / to[axis] : HUGE_VAL;
            if (leaves < next) next = leaves, side = axis;
        }
        distance = std::max(distance, next);
        at[side] += to[side] > 0 ? 1 : -1;
        if (distance > ray.max_distance || at[side] < 0 || at[side] >= size[side]) return;
    }

    ray.did_impact = true;
    ray.impact_distance = float(distance);
    ray.impact_fraction = float(distance / ray.max_distance);
    ray.impact_position = ray.start_position + direction * ray.impact_distance;
    // The position above includes the map's origin, while this spot is counted from it.
    ray.impact_tile_coords = FFiVector3_short::from({at[0], at[1], at[2]});
    int normal[3] = {};
    normal[side] = to[side] > 0 ? -1 : 1;
    ray.impact_surface_normal = {normal[0], normal[1], normal[2]};
}

} // namespace voxel_core
