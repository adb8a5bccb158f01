// Shows whoever builds a scene where the probes of its baked light stand and what they know, and draws lines and quads
// in the world. Shaders place all of it.
#pragma once
#include "stage/core/maths.h"
#include "stage/graphics/material.h"
#include "stage/graphics/mesh.h"
#include <array>
#include <functional>

namespace stage {
class CommandList;
}

namespace PathTracing {

class VolumetricLightData;

class VolumetricProbePreviewer {
public:
    using Color = stage::Color;
    using Vector3 = stage::Vector3;

    static constexpr int QUAD_PER_INSTANCE = 16, LINE_PER_INSTANCE = 32, MAX_INSTANCE_COUNT = 4096,
                         MAX_PROBE_PER_BATCH = 8192000;

    // What shaders find in `_InstanceBuffer`.
    template <int corners> struct Shape {
        Color color;
        std::array<stage::Vector4, corners> at;
    };
    using LineData = Shape<2>;
    using QuadData = Shape<4>;

    // Of the running app.
    static VolumetricProbePreviewer& Instance();
    void Dispose(); // of its materials, until it draws again

    // Everything goes into the list, or without one into all pictures of this frame. Probes are balls, as large as the
    // scale says beside the way from one to the next, and never smaller than that share of the picture's height.
    void DrawProbe(stage::CommandList* list, VolumetricLightData& light, const Vector3& min, const Vector3& max,
                   float radiusScale, float minScreenFraction);
    // Lines and quads wait until they are submitted, at once if they are `immediate`. A full queue submits itself.
    void DrawLine(stage::CommandList* list, const Vector3& v0, const Vector3& v1, const Color& color, bool immediate);
    void DrawQuad(stage::CommandList* list, const Vector3& v0, const Vector3& v1, const Vector3& v2, const Vector3& v3,
                  const Color& color, bool immediate);
    void DrawWireCube(stage::CommandList* list, const Vector3& min, const Vector3& max, const Color& edges,
                      bool immediate);
    void DrawWireCube(stage::CommandList* list, const Vector3& min, const Vector3& max, const Color& edges,
                      const Color& faces, bool immediate);
    void DrawLineSubmit(stage::CommandList* list);
    void DrawQuadSubmit(stage::CommandList* list);
    void DrawSubmit(stage::CommandList* list);

    // Walks a grid of voxels from coarse to fine cells: level 0 has cells of `voxelPerGridBase` voxels along each side,
    // each further one cells of `div` of those before. The walk looks closer at boxes that are seen partly; `Executor`
    // gets what is seen, in voxels.
    enum class Seen { whole, partly, none };
    static void UniformGridCulling(stage::Int3 voxelSize, int voxelPerGridBase, int div, int depth,
                                   const std::function<Vector3(Vector3 voxel)>& GridToWorldTransfer,
                                   const std::function<Seen(Vector3 min, Vector3 max)>& FrustumCuller,
                                   const std::function<void(Vector3 min, Vector3 max)>& Executor);

private:
    template <class Shape> struct Queue {
        const char* shader;
        stage::Topology topology;
        int perInstance;
        std::vector<Shape> shapes{};
        stage::Asset<stage::Material> material{};
    };
    template <class Shape> void add(Queue<Shape>& queue, stage::CommandList* list, const Shape& shape, bool immediate);
    template <class Shape> void submit(Queue<Shape>& queue, stage::CommandList* list);

    Queue<LineData> m_lines{"Hidden/DrawLine", stage::Topology::lines, LINE_PER_INSTANCE};
    Queue<QuadData> m_quads{"Hidden/DrawQuad", stage::Topology::quads, QUAD_PER_INSTANCE};
    stage::Asset<stage::Material> m_ProbePreviewMat;
};

} // namespace PathTracing
