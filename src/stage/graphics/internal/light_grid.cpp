/*
 * Sorts the lights of a view into a coarse grid of cells and puts the result into two buffer
 * textures for shaders. The box round the lights of limited range is cut into cubes, then the grid
 * is walked twice: once to count the lights of each cell, once to write their numbers to the
 * places those counts give. Both walks have to visit the same pairs, or the lists would run into
 * each other.
 */
#include "stage/graphics/internal/light_grid.h"
#include <algorithm>

namespace stage {
namespace {

template <class T> LightGrid::Buffer bufferOf(std::vector<T> content, GLenum format) {
    if (content.empty()) content.emplace_back(); // no buffer is empty
    LightGrid::Buffer buffer{GlName::buffer(), GlName::texture(GL_TEXTURE_BUFFER)};
    glNamedBufferStorage(buffer.memory, GLsizeiptr(content.size() * sizeof(T)), content.data(), 0);
    glTextureBuffer(buffer.texture, format, buffer.memory);
    return buffer;
}

// Boxes of equal size round all lights that reach only so far, and one more for the world outside.
class Cells {
public:
    Cells(const std::vector<LightRecord>& lights, int first) : m_lights(lights), m_first(first) {
        Vector3 low = Vector3::one * infinity, high = -low;
        for (std::size_t i = first; i < lights.size(); ++i) {
            low = min(low, at(i) - reach(i));
            high = max(high, at(i) + reach(i));
        }
        if (low.x > high.x) return;
        constexpr float most = 16; // along the longest side
        start = low;
        const Vector3 size = high - low;
        side = std::max({size.x, size.y, size.z}) / most;
        // With a box of 32 x 8 x 16 the side is 2 and the counts are 17, 5 and 9: the added cell
        // takes the points that lie right on the far edge.
        count = {toInt(size.x / side) + 1, toInt(size.y / side) + 1, toInt(size.z / side) + 1};
    }

    int outside() const { return count.x * count.y * count.z; }

    // Every cell with every light that reaches into it.
    void each(auto visit) const {
        // `<=` takes in the cell for the world outside too, whose list holds these lights and no
        // others.
        for (std::size_t light = 0; light < m_first; ++light)
            for (int cell = 0; cell <= outside(); ++cell) visit(cell, std::uint32_t(light));
        for (std::size_t light = m_first; light < m_lights.size(); ++light) {
            const Int3 low = cellAt(at(light) - reach(light)), high = cellAt(at(light) + reach(light));
            for (int z = low.z; z <= high.z; ++z)
                for (int y = low.y; y <= high.y; ++y)
                    for (int x = low.x; x <= high.x; ++x) {
                        const Vector3 corner = start + Vector3{float(x), float(y), float(z)} * side;
                        const Vector3 nearest = max(corner, min(corner + Vector3::one * side, at(light)));
                        // The block of cells round a light has corners that its range does not
                        // touch; the point of the cell nearest to the light tells.
                        if (distance(nearest, at(light)) <= m_lights[light].direction.w)
                            visit((z * count.y + y) * count.x + x, std::uint32_t(light));
                    }
        }
    }

    Vector3 start;
    float side = 1;
    Int3 count;

private:
    Vector3 at(std::size_t light) const { return m_lights[light].position.xyz(); }
    Vector3 reach(std::size_t light) const { return Vector3::one * m_lights[light].direction.w; }
    Int3 cellAt(const Vector3& point) const {
        const Vector3 cell = (point - start) / side;
        const auto inside = [](float cell, int count) { return std::clamp(toInt(cell), 0, count - 1); };
        return {inside(cell.x, count.x), inside(cell.y, count.y), inside(cell.z, count.z)};
    }

    const std::vector<LightRecord>& m_lights;
    const std::size_t m_first;
};

} // namespace

LightGrid::LightGrid(std::vector<LightRecord> all, int everywhere) : records(std::move(all)) {
    const Cells grid(records, everywhere);
    const int count = grid.outside() + 1;
    std::vector<std::uint32_t> content(count + 1);
    grid.each([&](int cell, std::uint32_t) { ++content[cell + 1]; });
    content[0] = std::uint32_t(count) + 1;
    // Counts become beginnings: with three cells that hold 1, 0 and 2 lights, {4, 1, 0, 2} turns
    // into {4, 5, 5, 7}. So cell 2 has entries 5 and 6, and the last number is the whole length.
    for (int i = 0; i < count; ++i) content[i + 1] += content[i];
    std::vector<std::uint32_t> next = content;
    content.resize(content[count]);
    grid.each([&](int cell, std::uint32_t light) { content[next[cell]++] = light; });

    start = {grid.start.x, grid.start.y, grid.start.z, 0};
    scale = Vector4{1, 1, 1, 0} / grid.side;
    cells = {float(grid.count.x), float(grid.count.y), float(grid.count.z), float(grid.outside())};
    lights = bufferOf(records, GL_RGBA32UI);
    lists = bufferOf(std::move(content), GL_R32UI);
}

} // namespace stage
