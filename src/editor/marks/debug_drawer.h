// Where debug shapes of editors and renderers go, and the stores with which they could be drawn.
#pragma once
#include "stage/graphics/gpu_buffer.h"
#include "stage/graphics/pipeline.h"

namespace editor {

// Takes all shapes, however they are given, and draws none: nobody debugs the engine with this client.
struct DebugDrawer {
    struct Dropped {
        void operator()(const auto&...) const {}
    };
    static constexpr Dropped DrawLine{}, DrawWireCube{}, DrawCube{}, DrawCircle{}, DrawWireCircle{}, DrawIcon{},
        DrawNode{}, FrameCleanup{}, RenderGizmos{};
};

// Asks for the shapes right after the opaque things. Not in the pipeline, as there are none.
struct DebugDrawRendererFeature : stage::RendererFeature {
    DebugDrawRendererFeature() { name = "DebugDrawRendererFeature"; }
    void addPasses(stage::CameraTurn& turn) override;
};

// As shaders read them, one after the other without gaps.
struct PrimitiveRecord {
    stage::Color color;
    stage::Matrix4 worldMat;
    float fade;
};
struct LineRecord {
    stage::Color color;
    stage::Vector4 v0, v1;
};
struct BillBordRecord {
    stage::Matrix4 worldMat;
    std::int32_t textureID;
    float fade;
    std::int32_t type;
    stage::Color color;
};
static_assert(sizeof(PrimitiveRecord) == 84 && sizeof(LineRecord) == 48 && sizeof(BillBordRecord) == 92);

// The shapes of a frame. What is beyond its room is dropped.
template <class Record, int room> class RenderableData {
public:
    static constexpr int capacity = room;

    void Add(const Record& record) {
        if (int(m_records.size()) < capacity) m_records.push_back(record);
    }
    void Reset() { m_records.clear(); }
    int count() const { return int(m_records.size()); }

protected:
    // What shaders are given. The buffer grows with what is in it.
    const stage::PropertyBlock& UpdateBuffer(const char* name) {
        if (!m_buffer || m_buffer->count() < count())
            m_buffer = stage::makeAsset<stage::GpuBuffer>(std::min(2 * count(), capacity), int(sizeof(Record)));
        m_buffer->set(std::span<const Record>(m_records));
        m_values.set(name, m_buffer);
        return m_values;
    }

    stage::PropertyBlock m_values;

private:
    std::vector<Record> m_records;
    stage::Asset<stage::GpuBuffer> m_buffer;
};

class LineData : public RenderableData<LineRecord, 2'096'800> {
public:
    void Draw(stage::CommandList& list, const stage::Asset<stage::Material>& material);
};

// Copies of a mesh.
class PrimitiveData : public RenderableData<PrimitiveRecord, 16'000> {
public:
    explicit PrimitiveData(stage::Asset<stage::Mesh> mesh) : m_mesh(std::move(mesh)) {}
    void Draw(stage::CommandList& list, const stage::Asset<stage::Material>& material);

private:
    const stage::Asset<stage::Mesh> m_mesh;
};

// Icons: textureID is an `eGizmoIconNameId`.
class BillBordData : public RenderableData<BillBordRecord, 512> {
public:
    explicit BillBordData(stage::Asset<stage::Mesh> mesh);
    void Draw(stage::CommandList& list, const stage::Asset<stage::Material>& material);

private:
    const stage::Asset<stage::Mesh> m_mesh;
};

// Lines round the unit circle in the horizontal plane, and along the edges of the unit cube.
stage::Asset<stage::Mesh> GenerateCircle(int res);
stage::Asset<stage::Mesh> GenerateCube();

} // namespace editor
