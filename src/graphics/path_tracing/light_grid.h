// Tells rays which lamps reach the place where they are, so that they need not ask all. Lights that shine from afar are
// not in it. light_grid.compute fills it.
#pragma once
#include "graphics/path_tracing/tracing_shader.h"
#include "stage/core/routine.h"
#include "stage/graphics/light.h"

namespace PathTracing {

namespace LightExtension {
// The box that the light can reach. Empty for one from afar.
stage::Bounds GetBounds(const stage::Light& light);
} // namespace LightExtension

// As the kernels have it.
struct LightDataGrid {
    stage::Vector3 position;
    float attenuation; // the range
    stage::Vector3 normal;
    std::uint32_t type; // 1 point, 2 spot, 3 area
    stage::Vector3 min;
    float padding0;
    stage::Vector3 max;
    float padding1;
    stage::Vector3 dimension; // outer and inner angle of a cone, in radians
    float padding2;
};
static_assert(sizeof(LightDataGrid) == 80);

class LightGrid {
public:
    ~LightGrid() { Release(); }

    // Over frames, with its progress. Lights from afar come first; `density` is the wanted side of a cell, which grows
    // where there would be too many. One that is not above 0 is an argument error.
    stage::Routine<> CreateLightGrid(stage::Asset<stage::ComputeShader> shader,
                                     std::vector<stage::Ref<stage::Light>> lights, float density);
    void SetShaderParams(TracingShader& shader) const;
    void Release();

    stage::Vector3 lightBoundCenter() const { return (m_LightBoundMin + m_LightBoundMax) / 2; }
    stage::Vector3 lightBoundSize() const { return m_LightBoundMax - m_LightBoundMin; }
    stage::Int3 dimension() const { return m_LightGridDimension; }
    int infiniteCount() const { return m_LightInfiniteCount; }

private:
    using Buffer = stage::Asset<stage::GpuBuffer>;
    struct Range {
        std::int32_t offset, count, used;
    };

    std::vector<LightDataGrid> FillLightData(const std::vector<stage::Ref<stage::Light>>& lights);
    // How many cells each may reach at most.
    std::vector<Range> CalculatGridOffsetCount(const std::vector<LightDataGrid>& lights, std::int64_t& total,
                                               std::int64_t& largest) const;
    void setSize(float density);
    // The same with larger cells, where there would be too many, or too much in them.
    std::vector<Range> fitSize(const std::vector<LightDataGrid>& lights, float density, std::int64_t& total,
                               std::int64_t& largest);
    std::int64_t cellCount() const {
        return std::int64_t(m_LightGridDimension.x) * m_LightGridDimension.y * m_LightGridDimension.z;
    }

    Buffer m_LightGridBuffer, m_LightGridIndirectBuffer;
    int m_LightInfiniteCount = 0, m_LightFiniteCount = 0;
    stage::Int3 m_LightGridDimension{1, 1, 1};
    stage::Vector3 m_LightGridSize, m_LightBoundMin, m_LightBoundMax;
};

} // namespace PathTracing
