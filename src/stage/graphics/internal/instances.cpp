/*
 * Keeps the records of all instances in one array of slots, with a copy in a GL buffer that
 * shaders read. An InstanceRecords owns a range of it, a placement and the instance values of its
 * shader for each record. Writing changes only our copy and widens one changed span; asking for
 * the buffer or texture uploads that span. Ranges that are given back serve later records of the
 * same total size, but wait while any Hold lives.
 */
#include "stage/graphics/internal/instances.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/internal/shader_source.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <unordered_map>

namespace stage {
namespace {

constexpr std::uint32_t placementSlots = 4;

// The buffer and our copy of it.
struct Store {
    // One slot is there from the start, so no range begins at 0.
    std::vector<Vector4> slots{1};
    // Ranges are neither split nor joined: 3 records of 6 slots leave a range of 18, which only a
    // request for 18 takes again.
    std::unordered_map<std::uint32_t, std::vector<std::uint32_t>> free; // by size
    struct Gone {
        std::uint32_t size, start;
    };
    std::vector<Gone> gone; // free when nobody holds them
    int holds = 0;
    // From the first changed slot to the one after the last; equal when nothing changed.
    std::uint32_t changedFrom = 0, changedTo = 0;
    GlName buffer, texture;
    std::size_t bufferSlots = 0;

    std::uint32_t take(std::uint32_t size) {
        auto& spare = free[size];
        if (!spare.empty()) {
            const std::uint32_t start = spare.back();
            spare.pop_back();
            return start;
        }
        const auto start = std::uint32_t(slots.size());
        slots.resize(slots.size() + size);
        // Without this, `write` could find its bits already in our copy, skip them, and the buffer
        // would never get them.
        change(start, start + size); // the buffer has anything there
        return start;
    }
    void change(std::uint32_t from, std::uint32_t to) {
        // One span covers all changes: 10 to 12 and then 40 to 44 give 10 to 44, and what lies
        // between is sent along.
        changedFrom = changedFrom == changedTo ? from : std::min(changedFrom, from);
        changedTo = std::max(changedTo, to);
    }
    // The same bits need no upload: that would wait for the draws which still read the buffer.
    void write(std::uint32_t from, const void* content, std::size_t count) {
        // The count is checked first, since `from` may be just past the last slot when a shader
        // has no instance values.
        if (count == 0 || std::memcmp(&slots[from], content, count * sizeof(Vector4)) == 0) return;
        std::memcpy(static_cast<void*>(&slots[from]), content, count * sizeof(Vector4));
        change(from, from + std::uint32_t(count));
    }
    GLuint upload() {
        if (changedFrom == changedTo) return buffer;
        const DriverTime driver;
        if (bufferSlots < slots.size()) {
            // The storage cannot grow, so a larger buffer and texture replace the old ones and get
            // everything again. Names fetched before this are stale. Taking the capacity of the
            // vector, at least 4096 slots, keeps this rare.
            bufferSlots = std::max<std::size_t>(slots.capacity(), 4096);
            buffer = GlName::buffer();
            glNamedBufferStorage(buffer, GLsizeiptr(bufferSlots * sizeof(Vector4)), nullptr, GL_DYNAMIC_STORAGE_BIT);
            texture = GlName::texture(GL_TEXTURE_BUFFER);
            // Read as integers, so that bits which are no sensible floats arrive unaltered.
            glTextureBuffer(texture, GL_RGBA32UI, buffer);
            changedFrom = 0;
            changedTo = std::uint32_t(slots.size());
        }
        glNamedBufferSubData(buffer, GLintptr(changedFrom * sizeof(Vector4)),
                             GLsizeiptr((changedTo - changedFrom) * sizeof(Vector4)), &slots[changedFrom]);
        changedFrom = changedTo = 0;
        return buffer;
    }
};
// Renderers may outlive statics.
Store& store() {
    static Store& store = *new Store;
    return store;
}

} // namespace

InstanceRecords::InstanceRecords(const Material& material, int count)
    : m_slots(placementSlots + std::uint32_t(material.shader()->instanceSlots))
    , m_count(count) {
    m_start = store().take(m_slots * std::uint32_t(count));
}

InstanceRecords::InstanceRecords(const Material& material, const PropertyBlock& block,
                                 std::span<const Matrix4> placements, LitBy light)
    : InstanceRecords(material, int(placements.size())) {
    write(material, block, placements, light);
}

// Needs a placement for each record, and a shader with no more instance slots than the one the
// range was sized for.
void InstanceRecords::write(const Material& material, const PropertyBlock& block, std::span<const Matrix4> placements,
                            LitBy light, bool areParts) {
    const Shader& shader = *material.shader();
    const ShaderValues& under = MaterialValues::of(material);
    std::vector<Vector4> uniforms = under.uniforms, values = under.instance;
    overlay(shader, block, uniforms, values);
    for (int i = 0; i < m_count; ++i) {
        for (const ShaderProperty& property : shader.properties) {
            const auto list = property.perInstance && i ? block.own(property.id).slots : std::span<const Vector4>();
            // `values` carries over from record to record. With a list of 3 values and 5 records,
            // the last two keep the third value.
            if (std::size_t(i) < list.size()) values[property.slot] = list[i];
        }
        // With parts, the first record tells how many follow it: of 5 records it bears 4, the
        // others 0.
        write(i, placements[i], light, values, areParts && i == 0 ? m_count - 1 : 0);
    }
}

// The old range goes to `other`, whose destructor gives it back.
InstanceRecords& InstanceRecords::operator=(InstanceRecords&& other) noexcept {
    std::swap(m_start, other.m_start);
    std::swap(m_slots, other.m_slots);
    std::swap(m_count, other.m_count);
    return *this;
}

InstanceRecords::~InstanceRecords() {
    if (!m_count) return;
    // Must be the same product as in the constructor, since ranges are found again by their size.
    const std::uint32_t size = m_slots * std::uint32_t(m_count);
    if (store().holds)
        store().gone.push_back({size, m_start});
    else
        store().free[size].push_back(m_start);
}

InstanceRecords::Hold::Hold() { ++store().holds; }
InstanceRecords::Hold::~Hold() {
    Store& all = store();
    // Holds may overlap; only the end of the last one frees the waiting ranges.
    if (--all.holds) return;
    for (const auto& [size, start] : all.gone) all.free[size].push_back(start);
    all.gone.clear();
}

void InstanceRecords::write(int index, const Matrix4& placement, LitBy light, std::span<const Vector4> values,
                            int parts) {
    Matrix4 head = placement; // whose last row has room
    // The bits are kept, not the number: 4 parts are stored as the integer 4, not as 4.0, and must
    // be read back as an integer.
    head(3, 0) = std::bit_cast<float>(light.bits());
    head(3, 1) = std::bit_cast<float>(parts);
    store().write(at(index), head.at, placementSlots);
    store().write(at(index) + placementSlots, values.data(), values.size());
}

GLuint InstanceRecords::buffer() { return store().upload(); }
GLuint InstanceRecords::texture() {
    // First, because it may replace the texture.
    store().upload();
    return store().texture;
}

} // namespace stage
