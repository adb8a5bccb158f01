// Vertices and the triangles, quads, lines or points between them. Clockwise is the front.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/maths.h"
#include "stage/core/ref.h"
#include "stage/graphics/formats.h"
#include <array>
#include <memory>
#include <string>

namespace stage {

struct MeshOnGpu;

enum class Topology { triangles, quads, lines, points };

struct SubMesh {
    Topology topology = Topology::triangles;
    int indexStart = 0, indexCount = 0;
    int firstVertex = 0, vertexCount = 0; // from the lowest to the highest index used
};

struct BoneWeights {
    std::array<std::int32_t, 4> bones{};
    std::array<float, 4> weights{};
};

// Up to uv4 in the order of the shaders' inputs.
enum class VertexChannel { position, normal, tangent, color, uv0, uv1, uv2, uv3, uv4, boneIndices, boneWeights };
inline constexpr int vertexChannels = int(VertexChannel::boneWeights) + 1;

enum class VertexFormat { float32, float16, unorm8 };

// One part of an interleaved vertex.
struct VertexAttribute {
    VertexChannel channel;
    VertexFormat format = VertexFormat::float32;
    int dimension = 3;
};

class Mesh : public SharedAsset {
public:
    std::string name;
    std::vector<Matrix4> bindPoses;

    Mesh();
    ~Mesh() override;
    Asset<Mesh> copy() const;

    int vertexCount() const { return m_vertexCount; }
    // Positions decide how many vertices there are; every other channel has as many, or none.
    void setPositions(std::span<const Vector3> positions);
    void setNormals(std::span<const Vector3> normals);
    void setTangents(std::span<const Vector4> tangents);
    void setColors(std::span<const Color> colors);
    void setColors(std::span<const ByteColor> colors);
    void setUv(int channel, std::span<const Vector2> uv);
    void setUv(int channel, std::span<const Vector3> uv);
    void setUv(int channel, std::span<const Vector4> uv);
    void setBoneWeights(std::span<const BoneWeights> weights);
    // For those who fill it anew for each picture: a channel's own memory, to be written in place. What was there still
    // is. As vectors, or as ByteColor for colours.
    void setVertexCount(int count);
    template <class T> std::span<T> rewrite(VertexChannel channel);

    // Empty when the mesh has none. Without a CPU copy, reading is an error.
    std::vector<Vector3> positions() const;
    std::vector<Vector3> normals() const;
    std::vector<Vector4> tangents() const;
    std::vector<Color> colors() const;
    template <class T = Vector2> std::vector<T> uv(int channel) const { return read<T>(uvChannel(channel)); }
    std::vector<BoneWeights> boneWeights() const;
    // As many vertices as there is place for, as vectors or colours; left as it is when the mesh has no such channel.
    template <class T> void read(VertexChannel channel, int first, std::span<T> into) const;
    bool has(VertexChannel channel) const { return !m_channels[int(channel)].bytes.empty(); }

    // Computes the bounds. An index past the vertices is an error.
    void setTriangles(std::span<const std::uint32_t> indices, int subMesh = 0) {
        setIndices(indices, Topology::triangles, subMesh);
    }
    void setIndices(std::span<const std::uint32_t> indices, Topology topology, int subMesh = 0);
    std::vector<std::uint32_t> indices(int subMesh) const;
    std::vector<std::uint32_t> indices() const; // of all sub-meshes
    int subMeshCount() const { return int(m_subMeshes.size()); }
    void setSubMeshCount(int count); // new ones are empty
    const SubMesh& subMesh(int index) const;

    // The raw road: bytes as they lie in memory, with neither checks of indices nor bounds.
    void setVertices(int count, std::span<const VertexAttribute> layout, BytesView interleaved);
    // The vertex ranges of the sub-meshes are taken as they are given. This needs no copy.
    void setRawIndices(std::span<const std::uint32_t> indices, std::span<const SubMesh> subMeshes);

    const Bounds& bounds() const { return m_bounds; }
    void setBounds(const Bounds& bounds);
    void recalculateBounds();
    // The next draw takes the data to the graphics memory anyway; this says that nobody needs the copy after that.
    void dropCopy() { m_copyDropped = true; }
    bool readable() const { return !m_copyDropped; }
    // Empties a mesh that others go on holding.
    void clear();
    // Changes with the content.
    std::uint32_t version() const { return m_version; }

private:
    friend struct MeshOnGpu;
    friend class MemoryList;
    // Its elements stand one after the other.
    struct Channel {
        VertexFormat format = VertexFormat::float32;
        int dimension = 0;
        Bytes bytes;

        std::size_t stride() const;
    };

    void setChannel(VertexChannel channel, VertexFormat format, int dimension, const void* data, std::size_t count);
    template <class T> std::vector<T> read(VertexChannel channel) const; // for vectors and colours
    static VertexChannel uvChannel(int channel);
    void requireCopy() const;
    void changed();
    void indicesChanged();
    void release() override;

    std::uint32_t m_version = 1, m_indexVersion = 1;
    Bounds m_bounds;
    int m_vertexCount = 0;
    std::array<Channel, vertexChannels> m_channels;
    std::vector<std::uint32_t> m_indices;
    std::size_t m_indexEnd = 0; // past the highest
    std::vector<SubMesh> m_subMeshes{1};
    bool m_copyDropped = false;
    std::unique_ptr<MeshOnGpu> m_onGpu;
};

} // namespace stage
