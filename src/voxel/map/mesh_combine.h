// Helps to make one mesh of many pieces.
#pragma once
#include "stage/core/describe.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/scene/script.h"
#include <vector>

namespace voxel {

namespace MeshCombineUtils {

inline constexpr stage::Matrix4 MIRROR_X_MATRIX{{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};

// Writes where each vertex looks in the world into its colour: z to green, x to blue, y to alpha, from 0 to 1.
void RecalculateVertexColors(const stage::SceneObject& object);

} // namespace MeshCombineUtils

// Where vertices of different pieces meet, they get one normal, whatever the angle between them.
namespace NormalSolver {

// A position in hundredths: closer ones are the same.
struct VertexKey {
    static constexpr float Tolerance = 100;
    std::int64_t _x, _y, _z;

    explicit VertexKey(const stage::Vector3& position);
    bool operator==(const VertexKey&) const = default;
    std::int32_t hash() const;
};

// The normals of the places where pieces meet.
class SharedNormals {
public:
    // Null where no two pieces meet.
    const stage::Vector3* find(const VertexKey& key) const;
    // The same for a vertex of the combined mesh, by its number: nothing is searched then.
    const stage::Vector3* ofVertex(std::size_t index) const { return normalOf(m_placeOfVertex[index]); }

private:
    friend SharedNormals RecalculateNormals(std::span<const stage::MeshPart> parts);
    struct Place {
        VertexKey key;
        int firstPart;
        bool shared = false;
        int normals = 0;
        stage::Vector3 sum{};
    };

    std::uint32_t& slotOf(const VertexKey& key);
    std::uint32_t placeAt(const VertexKey& key, int part);
    const stage::Vector3* normalOf(std::uint32_t place) const {
        return place && m_places[place - 1].shared ? &m_places[place - 1].sum : nullptr;
    }

    // Places count from 1 on; 0 is none.
    std::vector<Place> m_places;
    std::vector<std::uint32_t> m_slots; // found by their hash
    std::vector<std::uint32_t> m_placeOfVertex;
};

SharedNormals RecalculateNormals(std::span<const stage::MeshPart> parts);

} // namespace NormalSolver

// Keeps a mesh that was made while the program ran: a copy of the object makes it anew from these lists.
class SerializeMesh : public stage::Script {
public:
    std::string meshName;
    std::vector<stage::Vector3> verticies, normals;
    std::vector<stage::Vector4> tangents;
    std::vector<stage::Vector2> uv;
    std::vector<stage::Color> colors;
    std::vector<std::uint32_t> triangles;
    bool serialized = false;

    void onWake() override;
    void onStart() override;

    void Serialize();
    stage::Asset<stage::Mesh> Rebuild();

    DESCRIBE(SerializeMesh, meshName, verticies, normals, tangents, uv, colors, triangles, serialized)
};

} // namespace voxel
