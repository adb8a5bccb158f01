// The scene as rays see it: a tree over all things, whose leaves lead to the trees of their meshes. Kernels get it as
// buffers (path_tracing.glsl reads them); on request the CPU answers single rays, too.
#pragma once
#include "graphics/path_tracing/bvh_flat.h"
#include "graphics/path_tracing/extracted_material.h"
#include "graphics/path_tracing/intersection.h"
#include "graphics/path_tracing/tracing_shader.h"
#include <array>
#include <unordered_map>

namespace PathTracing {

enum class VertexAttributeType { POSITION, NORMAL, TANGENT, COLOR, TEXCOORD0, TEXCOORD1, MAX };
enum class VertexDataFormat : std::uint32_t { Float16, Float32, UInt };

// What a debug view draws of the trees.
enum BVHShowMode : unsigned { PRIMITIVE = 1, BLAS_NODE = 2, BLAS_LEAF = 4, TLAS_NODE = 8, TLAS_LEAF = 16 };

class AccelerationStructure {
public:
    static constexpr std::uint32_t INVALID_OFFSET = 0xFFFFFFFF; // of an attribute that vertices lack
    static constexpr int MAX_TRACE_STACK = 64;
    static constexpr int MINIMAL_TEXTURE_ARRAY_SIZE = 64, TEXTURE_ARRAY_COUNT = 6; // of 64 to 2048 pixels a side

    // What lies in the buffers.
    struct VertexAttribute {
        VertexDataFormat format = VertexDataFormat::Float32;
        std::uint32_t offset = INVALID_OFFSET, dimension = 0, padding = 0;
    };
    struct Instance {
        Intersection::Rows rows;
        std::int32_t materialID, shaderID, padding[2];
    };
    struct MaterialProxy {
        stage::Vector3 albedo;
        float metallic;
        stage::Vector3 emission;
        float glossness;
        std::int32_t albedoTexID, normalTexID, metallicGlossTexID, emissionTexID;
        stage::Vector4 uvTileOffset, uvCustomParam, customData;
    };
    struct TextureProxy {
        std::int32_t texArrayIdx, texArraySlice; // the first with `Wrap` from the fourth bit on
    };

    struct Vertex {
        stage::Vector3 position, normal;
        stage::Vector2 texcoord;
    };
    struct Triangle {
        Vertex v0, v1, v2;
    };

    // Without `enableCPUTrace` all is forgotten once the buffers have it.
    explicit AccelerationStructure(bool enableCPUTrace);
    ~AccelerationStructure() { Release(); }
    AccelerationStructure(const AccelerationStructure&) = delete;

    std::string TemporaryDataPath; // kept for whoever saves trees

    // Before the first instance. Positions and the first texture coordinates always are.
    void RequestAttribute(VertexAttributeType type) { m_RequestedAttribute |= 1u << int(type); }
    bool IsAttributeRequested(VertexAttributeType type) const { return m_RequestedAttribute >> int(type) & 1; }
    void ResetAttribute() { m_RequestedAttribute |= 0x11; }

    // False for a mesh that rays cannot use: one without a copy on the CPU, or without triangles.
    bool AddInstance(const ExtractedMaterial& material, const stage::Asset<stage::Mesh>& mesh,
                     const std::string& cacheName, const stage::Matrix4& localToWorld, const BuildParam& param);
    // Once, after the last instance.
    void BuildAccelerationStructure(const BuildParam& param);
    void UpdateAccelerationStructure(TracingShader& shader) const;
    void Release();

    // For the CPU alone. Too deep a tree is an index error.
    Intersection::HitResult Trace(const Intersection::Ray& ray, unsigned flags);
    stage::Int3 FetchPrimitive(int primitiveID) const { return m_indices.at(primitiveID); }
    stage::Vector3 FetchAttribute3(int vertexID, VertexAttributeType type) const;
    const Instance& FetchInstance(int instanceID) const { return m_instanceTable.at(2 * std::size_t(instanceID)); }
    Triangle FetchTriangle(int primitiveID, int instanceID) const; // in the world
    // Draws one level of the trees with the lines of the probe previewer.
    void DrawBVHGizmo(int depth, unsigned mode) const;

private:
    // Taken as it is: the mesh may change before all is built.
    struct MeshBVH {
        std::string name;
        BVHFlat bvh;
        int vertexCount = 0;
        std::vector<float> vertices;
        std::vector<std::uint32_t> indices;
        int root = 0; // in the table of nodes
    };
    struct MeshInstance {
        stage::Matrix4 transform;
        int meshID, materialID, shaderID;
    };

    int AddMesh(const stage::Asset<stage::Mesh>& mesh, const std::string& cacheName, const BuildParam& param);
    int AddMaterial(const ExtractedMaterial& material);
    BVHFlat CreateTLAS(const BuildParam& param) const;
    void FlattenNodes(const BVHFlat& tlas);
    void BuildVertexAttribute();
    void BuildGeometries();
    void BuildInstances();
    void BuildMaterials();
    void BuildTextures(const std::vector<ExtractedTexture>& textures);
    void CreateGPUBuffer();
    void drawNode(int index, int level, int depth, unsigned mode, const Instance* instance) const;

    const bool m_CPUTraceEnabled;
    unsigned m_RequestedAttribute = 0x11;

    std::vector<MeshBVH> m_meshBvhs; // by mesh id
    std::unordered_map<stage::Asset<stage::Mesh>, int> m_meshIDs;
    std::unordered_map<ExtractedMaterial, int> m_materials;
    std::vector<MeshInstance> m_instances;

    int m_TLASIndex = -1; // of its root among the nodes
    int m_vertexStride = 0;
    std::vector<Node> m_nodes;
    std::vector<VertexAttribute> m_attributes;
    std::vector<float> m_vertices;
    std::vector<stage::Int3> m_indices;
    std::vector<Instance> m_instanceTable; // two each: to the world, and back
    std::vector<MaterialProxy> m_materialTable;
    std::vector<TextureProxy> m_textureTable;

    std::vector<std::pair<stage::PropertyId, stage::Asset<stage::GpuBuffer>>> m_buffers;
    std::array<stage::Asset<stage::RenderTarget>, TEXTURE_ARRAY_COUNT> m_texArrayData;
    stage::Asset<stage::RenderTarget> m_DefaultTex2DArray;
};

} // namespace PathTracing
