/*
 * Sorts the lights of limited range into a grid of cells, with the CPU planning the memory and two
 * compute kernels working on it. `FillLightData` makes the records and their common bounds, and
 * `fitSize` chooses cells coarse enough for the limits and gives each light its own stretch of a
 * shared buffer. After the first kernel the CPU reads a count per cell and turns the counts into
 * offsets, which size the final list for the second kernel. `SetShaderParams` hands the result to
 * a tracing shader and belongs after the routine has ended.
 */
#include "graphics/path_tracing/light_grid.h"
#include "graphics/path_tracing/math_util.h"
#include "stage/core/log.h"
#include "stage/scene/scene_object.h"

namespace PathTracing {
namespace {

using stage::Bounds;
using stage::Int3;
using stage::LightType;
using stage::Vector3;
using stage::Vector4;

// Both come to 16,777,216, which makes 64 MiB of entries.
constexpr std::int64_t mostCells = 256 * 256 * 256, mostEntries = 16 << 20; // each entry takes 4 bytes

int groups(std::int64_t count, int size) { return int(MathUtil::RoundBy(count, size)); }

} // namespace

Bounds LightExtension::GetBounds(const stage::Light& light) {
    const Vector3 at = light.object()->position(), way = light.object()->forward();
    const float range = light.range;
    // The sine that belongs to a cosine. The clamp matters because rounding can push a direction's
    // part just above 1, and the root of a negative number is not a number.
    const auto side = [](float part) { return std::sqrt(stage::clamp(1 - part * part, 0, 1)); };
    const Vector3 disc{side(way.x), side(way.y), side(way.z)}; // across the way
    switch (light.type) {
    case LightType::point:
        return {at, Vector3::one * range};
    case LightType::spot: {
        const float along = std::cos(stage::halfCone(light.spotAngle)), aside = side(along);
        // Towards a side of the box that the cone looks at, and towards any other.
        const auto reach = [&](float part) {
            // `part` is the cosine between the cone's axis and a side of the box. If that side
            // lies within the cone, the light reaches it at full range; otherwise the rim reaches
            // furthest, by the cosine of the difference of the two angles, and never less than the
            // tip at 0. With range 10, a half angle of 30 degrees and a view along z, this gives
            // 10 ahead, 5 to each side and 0 behind.
            return range * (part > along ? 1 : std::max(part * along + side(part) * aside, 0.f));
        };
        return Bounds::between(at - Vector3{reach(-way.x), reach(-way.y), reach(-way.z)},
                               at + Vector3{reach(way.x), reach(way.y), reach(way.z)});
    }
    case LightType::area:
        // The box around a disc of radius `range` across the direction, widened to the point
        // straight ahead at that distance.
        return Bounds{at, disc * range}.with(at + way * range);
    default:
        return {};
    }
}

std::vector<LightDataGrid> LightGrid::FillLightData(const std::vector<stage::Ref<stage::Light>>& lights) {
    std::vector<LightDataGrid> records;
    m_LightInfiniteCount = 0;
    Bounds all;
    for (const auto& light : lights) {
        if (light->type == LightType::directional) {
            // Only counted: it has no record and no part in the bounds, so the indices of the
            // records run over finite lights alone.
            ++m_LightInfiniteCount;
            continue;
        }
        const Bounds box = LightExtension::GetBounds(*light);
        const bool spot = light->type == LightType::spot, area = light->type == LightType::area;
        const Vector3 cone{2 * stage::halfCone(light->spotAngle), 2 * stage::halfCone(light->innerSpotAngle), 0};
        records.push_back({light->object()->position(), light->range, light->object()->forward(),
                           spot   ? 2u
                           : area ? 3u
                                  : 1u,
                           box.min(), 0, box.max(), 0, spot ? cone : Vector3(), 0});
        // The first box replaces `all`, so that what an empty `Bounds` holds does not stretch the
        // grid.
        all = records.size() == 1 ? box : all.with(box);
    }
    m_LightFiniteCount = int(records.size());
    m_LightBoundMin = all.min();
    m_LightBoundMax = all.max();
    return records;
}

// Estimates the cells for each light and lays the stretches end to end, each offset being the sum
// of the counts before it. `total` is the room for all of them, `largest` the biggest single
// count.
std::vector<LightGrid::Range> LightGrid::CalculatGridOffsetCount(const std::vector<LightDataGrid>& lights,
                                                                 std::int64_t& total, std::int64_t& largest) const {
    std::vector<Range> ranges;
    total = largest = 0;
    const float diagonal = length(m_LightGridSize);
    for (const LightDataGrid& light : lights) {
        const Vector3 extent = light.max - light.min;
        // A box of whole cells also touches those before and behind it.
        const Int3 cells = MathUtil::CeilToInt(extent / m_LightGridSize) + Int3{2, 2, 2};
        // In double, as the product of three ints could overflow.
        const double box = double(cells.x) * cells.y * cells.z;
        // The part of the box that the ball or the cone fills, and half a cell more all round.
        const float range = light.attenuation, angle = light.dimension.x;
        // A third of pi times the cubed range, as a share of the box; the factors below make it a
        // ball or a cone with a round end. For a ball that is 4 * pi / 3 / 8, about 0.52. With
        // range 10 and cells of side 1, widening makes it about 0.67, and of 22 * 22 * 22 = 10648
        // cells about 7153 are counted.
        float part = range * range * range * stage::pi / 3 / (extent.x * extent.y * extent.z);
        const auto widened = [&](float by) { return std::pow(diagonal / 2 * by / range + 1, 3.f); };
        if (light.type == 1) part *= 4 * widened(1);
        // Moving a cone's sides out by some distance moves its tip back by that distance over the
        // sine of the half angle; the added 1 is for the round end.
        if (light.type == 2) part *= 2 * (1 - std::cos(angle / 2)) * widened(1 / std::sin(angle / 2) + 1);
        // Written as a negation so that a share that is not a number, as from a box without
        // volume, also takes the whole box.
        const auto count = std::int64_t(std::ceil(light.type == 3 || !(part < 1) ? box : box * part));
        // The caps keep the casts within 32 bits. They only take effect when `total` is over the
        // limit, where `fitSize` tries again unless a single cell is left.
        ranges.push_back({std::int32_t(std::min(total, mostEntries)), std::int32_t(std::min(count, mostEntries)), 0});
        total += count;
        largest = std::max(largest, count);
    }
    return ranges;
}

void LightGrid::setSize(float density) {
    const auto cells = [&](float size) { return std::max(1, stage::toInt(std::ceil(size / density))); };
    const Vector3 size = lightBoundSize();
    m_LightGridDimension = {cells(size.x), cells(size.y), cells(size.z)};
    // Cells fill the bounds exactly and so are at most `density` wide, perhaps differently along
    // each axis: a side of 10 with a density of 3 gives 4 cells of 2.5.
    m_LightGridSize = size * MathUtil::Invert(m_LightGridDimension);
}

std::vector<LightGrid::Range> LightGrid::fitSize(const std::vector<LightDataGrid>& lights, float density,
                                                 std::int64_t& total, std::int64_t& largest) {
    // The step also runs after `continue`, so each new try has larger cells even if the limit was
    // missed by very little. Eight times too many cells give a factor of 2 and then 1.1, together
    // 2.2.
    for (;; density *= 1.1f) {
        setSize(density);
        const double excess =
            double(m_LightGridDimension.x) * m_LightGridDimension.y * m_LightGridDimension.z / mostCells;
        if (excess > 1) {
            density *= float(std::cbrt(excess));
            continue;
        }
        std::vector<Range> ranges = CalculatGridOffsetCount(lights, total, largest);
        // A single cell cannot get any coarser, so its ranges are taken whatever `total` is.
        if (total <= mostEntries || cellCount() == 1) return ranges;
        density *= float(std::cbrt(double(total) / mostEntries));
    }
}

stage::Routine<> LightGrid::CreateLightGrid(stage::Asset<stage::ComputeShader> shader,
                                            std::vector<stage::Ref<stage::Light>> lights, float density) {
    // The negated test also turns away a density that is not a number.
    if (!(density > 0)) throw stage::ArgumentError("a light grid needs cells of some size");
    const std::vector<LightDataGrid> records = FillLightData(lights);
    co_yield 0.1f;
    // With no finite lights no kernel runs, but both buffers still exist for `SetShaderParams` to
    // bind.
    if (records.empty()) {
        m_LightGridDimension = {1, 1, 1};
        m_LightGridIndirectBuffer = stage::makeAsset<stage::GpuBuffer>(1, 8);
        m_LightGridBuffer = stage::makeAsset<stage::GpuBuffer>(1, 4);
        co_yield 1;
        co_return;
    }

    std::int64_t total = 0, largest = 0;
    const std::vector<Range> ranges = fitSize(records, density, total, largest);
    const Int3 n = m_LightGridDimension;
    stage::log("Build LightGrid: GridDimension:{0}. Grid Count All Lights: {1}, Max Grid Count Per Light: {2}",
               stage::format("({0}, {1}, {2})", n.x, n.y, n.z), total, largest);
    // At least one element, since a count may be 0 and a GPU buffer cannot be empty.
    const auto buffer = [](std::int64_t count, int bytes) {
        return stage::makeAsset<stage::GpuBuffer>(int(std::max<std::int64_t>(count, 1)), bytes);
    };
    const Buffer lamps = buffer(m_LightFiniteCount, sizeof(LightDataGrid)), reached = buffer(total, 4),
                 rangeBuffer = buffer(std::int64_t(ranges.size()), sizeof(Range));
    m_LightGridIndirectBuffer = buffer(cellCount(), 8);
    lamps->set(std::span(records));
    rangeBuffer->set(std::span(ranges));
    co_yield 0.2f;

    shader->set("_LightBoundMin", MathUtil::ToVector4(m_LightBoundMin));
    shader->set("_LightBoundMax", MathUtil::ToVector4(m_LightBoundMax));
    shader->set("_LightGridSize", MathUtil::ToVector4(m_LightGridSize));
    shader->set("_LightGridDimension", MathUtil::ToVector4(n));
    shader->set("_LightOffset", 0);
    shader->set("_LightCount", m_LightFiniteCount);
    // Buffers are bound per kernel, so both kernels need this before their dispatch.
    const auto bind = [&](int kernel) {
        shader->setBuffer(kernel, "_GridPerLightBuffer", reached);
        shader->setBuffer(kernel, "_GridOffsetCountPerLightBuffer", rangeBuffer);
        shader->setBuffer(kernel, "_LightGridIndirectBuffer", m_LightGridIndirectBuffer);
        shader->setBuffer(kernel, "_LightDataBuffer", lamps);
    };
    const int build = shader->kernel("LightGridBuild");
    const Int3 group = shader->groupSize(build);
    bind(build);
    shader->dispatch(build, groups(n.x, group.x), groups(n.y, group.y), groups(n.z, group.z));
    co_yield 0.6f;
    co_yield 0.6f; // the device gets a frame

    struct Cell {
        std::int32_t offset, count;
    };
    auto cells = m_LightGridIndirectBuffer->get<Cell>(0, m_LightGridIndirectBuffer->count());
    int sum = 0;
    for (Cell& cell : cells) {
        // A running sum: counts of 2, 0 and 3 give offsets 0 and 2 to the first and the last cell,
        // and a `sum` of 5. An empty cell keeps the offset it was read with.
        if (cell.count) cell.offset = sum;
        sum += cell.count;
    }
    m_LightGridIndirectBuffer->set(std::span<const Cell>(cells));
    stage::log("Build LightGrid: ValidLightGridCount:{0}", sum);
    co_yield 0.7f;

    // Sized by the counts that were read back, while `reached` had to be sized by the estimate
    // before the build.
    m_LightGridBuffer = buffer(sum, 4);
    const int compact = shader->kernel("LightGridCompact");
    bind(compact);
    shader->setBuffer(compact, "_LightGridBuffer", m_LightGridBuffer);
    shader->setBuffer(compact, "_LightCountPerGridBuffer", buffer(cellCount(), 4));
    shader->set("_LightInfiniteCount", m_LightInfiniteCount);
    shader->set("_LightFiniteCount", m_LightFiniteCount);
    // Runs over the whole estimated room in `reached`, not over `sum`.
    shader->dispatch(compact, groups(total, shader->groupSize(compact).x));
    co_yield 1;

    shader->forgetResources(); // what only the building needed
    co_yield 1;
}

void LightGrid::SetShaderParams(TracingShader& shader) const {
    shader.Set("_LightGridIndirectBuffer", m_LightGridIndirectBuffer);
    shader.Set("_LightGridBuffer", m_LightGridBuffer);
    shader.Set("_LightBoundMin", MathUtil::ToVector4(m_LightBoundMin));
    shader.Set("_LightBoundMax", MathUtil::ToVector4(m_LightBoundMax));
    shader.Set("_LightInfiniteCount", m_LightInfiniteCount);
    shader.Set("_LightFiniteCount", m_LightFiniteCount);
    shader.Set("_LightGridDimension", m_LightGridDimension);
}

// May be called again, as the destructor does, because each buffer is forgotten once destroyed.
void LightGrid::Release() {
    for (Buffer* buffer : {&m_LightGridBuffer, &m_LightGridIndirectBuffer}) {
        if (*buffer) (*buffer)->destroy();
        *buffer = nullptr;
    }
}

} // namespace PathTracing
