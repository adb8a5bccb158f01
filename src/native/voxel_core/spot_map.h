// A map: a box of spots, what each holds, and which chunks changed since somebody asked.
#pragma once
#include "native/voxel_core/pieces.h"
#include "stage/core/bytes.h"
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace voxel_core {

using stage::Vector3;

constexpr std::int32_t none = -1;

struct SpotType {
    std::string name;
    SpotDefinitionType definition = SpotDefinitionType::CORNER;
    const CornerSet* corners = nullptr; // unless it is a center type
    std::int32_t center = none;         // a CenterType
};
// In the order of the JSON. Throws for anything but such a list.
std::vector<SpotType> readSpotTypes(std::string_view json);

// As it is stored.
struct Spot {
    std::int16_t type = none;
    std::int8_t direction = none;
    std::uint8_t subtype = 0;
    bool operator==(const Spot&) const = default;
};

class SpotMap {
public:
    // Sides that are none, or more than memory should hold, throw.
    SpotMap(int width, int height, FFiVector3_byte chunk, std::vector<SpotType> types);
    // Bytes that `saved` did not make throw.
    SpotMap(stage::BytesView saved, FFiVector3_byte chunk, std::vector<SpotType> types);
    stage::Bytes saved() const;

    const int width, height;
    FFiVector3_short origin{};
    const std::vector<SpotType> types;

    bool has(const Int3& at) const;
    const Spot& operator[](const Int3& at) const { return m_spots[index(at)]; }
    // Leaves out spots outside the map and types that it doesn't have.
    void set(const Int3& at, std::int32_t type, std::int32_t direction, std::uint8_t subtype);
    std::vector<SimpleSpot> filtered(SpotFilter filter) const;

    // The nearest to the camera first. Asked once more they are no longer new.
    std::vector<ChunkTransform> takeChanged(const Vector3& camera);
    std::size_t countChanged() const { return m_changed.size(); }
    std::vector<std::int32_t> takeChangedTypes(FFiVector3_short chunk);
    std::size_t countChangedTypes(FFiVector3_short chunk) const;

    std::vector<MeshInfo> pieces(FFiVector3_short chunk) const;
    void cast(RaycastResult& ray, std::int32_t type, bool invert) const;

private:
    std::size_t index(const Int3& at) const { return (std::size_t(at.y) * width + at.z) * width + at.x; }
    bool isCorner(std::int32_t type) const {
        return type != none && types[type].definition == SpotDefinitionType::CORNER;
    }
    FFiVector3_short chunkOf(const Int3& at) const;
    void mark(const Int3& at, std::int32_t type);

    const Int3 m_chunk; // its size
    std::vector<Spot> m_spots;
    std::set<FFiVector3_short> m_changed;
    std::map<FFiVector3_short, std::set<std::int32_t>> m_changedTypes;
};

} // namespace voxel_core
