/*
 * Keeps a mesh in memory as one tightly packed byte array for each vertex channel, beside a list
 * of indices that sub-meshes take ranges of. Setters convert into these arrays, raise the version
 * and mark the copy on the device as outdated; nothing is uploaded here. The vertex count comes
 * first: `setPositions`, `setVertexCount` or `setVertices` fix it, and the other channels must
 * match it. Once the copy in memory is dropped, what needs it throws until `clear` starts the mesh
 * anew.
 */
#include "stage/graphics/mesh.h"
#include "stage/core/text.h"
#include "stage/graphics/half.h"
#include "stage/graphics/internal/memory_list.h"
#include "stage/graphics/internal/on_gpu.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

int sizeOf(VertexFormat format) {
    return format == VertexFormat::float32 ? 4 : format == VertexFormat::float16 ? 2 : 1;
}

// Bytes stand for 0 to 1, so 51 reads as 0.2.
float readNumber(const std::uint8_t* at, VertexFormat format) {
    if (format == VertexFormat::unorm8) return float(*at) / 255;
    if (format == VertexFormat::float16) return halfToFloat(ByteReader({at, 2}).read<std::uint16_t>());
    return ByteReader({at, 4}).read<float>();
}

} // namespace

Mesh::Mesh() { MemoryList::instance().meshes.insert(this); }
// The list holds plain pointers, so a mesh must leave it before its memory goes.
Mesh::~Mesh() { MemoryList::instance().meshes.erase(this); }

// Versions and the device's copy are not taken over; the twin starts with its own.
Asset<Mesh> Mesh::copy() const {
    requireCopy();
    auto twin = makeAsset<Mesh>();
    twin->name = name;
    twin->m_bounds = m_bounds;
    twin->bindPoses = bindPoses;
    twin->m_vertexCount = m_vertexCount;
    twin->m_channels = m_channels;
    twin->m_indices = m_indices;
    twin->m_indexEnd = m_indexEnd;
    twin->m_subMeshes = m_subMeshes;
    return twin;
}

// Without padding: three numbers of 16 bits take 6 bytes.
std::size_t Mesh::Channel::stride() const { return std::size_t(dimension) * sizeOf(format); }

void Mesh::changed() {
    ++m_version;
    // There may be no copy on the device yet, and then there is nothing to mark.
    if (m_onGpu) m_onGpu->current = false;
}

void Mesh::indicesChanged() {
    ++m_indexVersion;
    // One past the highest index, or 0 without indices: 0, 1, 2, 2, 1, 3 gives 4. `setVertexCount`
    // refuses to go below it. It has to be found again after each change of `m_indices`.
    m_indexEnd = m_indices.empty() ? 0 : std::size_t(*std::ranges::max_element(m_indices)) + 1;
    changed();
}

void Mesh::requireCopy() const {
    if (m_copyDropped) throw NotSupported("the mesh '" + name + "' keeps no copy in memory");
}

// Vertices

VertexChannel Mesh::uvChannel(int channel) {
    if (channel < 0 || channel > 4) throw IndexError(format("a mesh has no uv channel {0}", channel));
    // Relies on the uv channels following one another in the enum.
    return VertexChannel(int(VertexChannel::uv0) + channel);
}

void Mesh::setChannel(VertexChannel channel, VertexFormat format, int dimension, const void* data, std::size_t count) {
    requireCopy();
    // No values at all are allowed for any vertex count and empty the channel.
    if (count && count != std::size_t(m_vertexCount))
        throw ArgumentError(
            stage::format("{0} values for the {1} vertices of the mesh '{2}'", count, m_vertexCount, name));
    Channel& filled = m_channels[int(channel)];
    filled.format = format;
    filled.dimension = dimension;
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    filled.bytes.assign(bytes, bytes + count * filled.stride());
    changed();
}

void Mesh::setVertexCount(int count) {
    requireCopy();
    // The sign is tested first, since a negative count would turn into a huge one in the cast.
    if (count < 0 || m_indexEnd > std::size_t(count))
        throw ArgumentError(format("{0} vertices are too few for the indices of the mesh '{1}'", count, name));
    m_vertexCount = count;
    // Channels that are in use keep their values and get zeros for new vertices; empty ones stay
    // empty, which is how a missing channel is known.
    for (Channel& channel : m_channels)
        if (!channel.bytes.empty()) channel.bytes.resize(count * channel.stride());
    changed();
}

// Hands out the channel's own memory to be written in place. The change is counted here, before
// the caller writes, so the values must be in before the mesh is next used, and later writes need
// another call. The span ends with the next change of the vertex count or of this channel's size.
template <class T> std::span<T> Mesh::rewrite(VertexChannel channel) {
    requireCopy();
    constexpr bool isBytes = std::is_same_v<T, ByteColor>;
    Channel& filled = m_channels[int(channel)];
    filled.format = isBytes ? VertexFormat::unorm8 : VertexFormat::float32;
    // A `Vector3` has 12 bytes, so 3 numbers.
    filled.dimension = isBytes ? 4 : sizeof(T) / sizeof(float);
    filled.bytes.resize(m_vertexCount * sizeof(T));
    changed();
    return {reinterpret_cast<T*>(filled.bytes.data()), std::size_t(m_vertexCount)};
}
// The template's body is only in this file, so each type that others use has to be named here.
template std::span<Vector2> Mesh::rewrite(VertexChannel);
template std::span<Vector3> Mesh::rewrite(VertexChannel);
template std::span<Vector4> Mesh::rewrite(VertexChannel);
template std::span<ByteColor> Mesh::rewrite(VertexChannel);

void Mesh::setPositions(std::span<const Vector3> positions) {
    // Sets the count before the values, which would be refused otherwise. Fewer positions than the
    // indices need throw here, with the mesh unchanged.
    setVertexCount(int(positions.size()));
    setChannel(VertexChannel::position, VertexFormat::float32, 3, positions.data(), positions.size());
}
void Mesh::setNormals(std::span<const Vector3> normals) {
    setChannel(VertexChannel::normal, VertexFormat::float32, 3, normals.data(), normals.size());
}
void Mesh::setTangents(std::span<const Vector4> tangents) {
    setChannel(VertexChannel::tangent, VertexFormat::float32, 4, tangents.data(), tangents.size());
}
void Mesh::setColors(std::span<const Color> colors) {
    setChannel(VertexChannel::color, VertexFormat::float32, 4, colors.data(), colors.size());
}
void Mesh::setColors(std::span<const ByteColor> colors) {
    setChannel(VertexChannel::color, VertexFormat::unorm8, 4, colors.data(), colors.size());
}
void Mesh::setUv(int channel, std::span<const Vector2> uv) {
    setChannel(uvChannel(channel), VertexFormat::float32, 2, uv.data(), uv.size());
}
void Mesh::setUv(int channel, std::span<const Vector3> uv) {
    setChannel(uvChannel(channel), VertexFormat::float32, 3, uv.data(), uv.size());
}
void Mesh::setUv(int channel, std::span<const Vector4> uv) {
    setChannel(uvChannel(channel), VertexFormat::float32, 4, uv.data(), uv.size());
}
void Mesh::setBoneWeights(std::span<const BoneWeights> weights) {
    // Bone numbers are stored as floats, which hold whole numbers up to 2^24 exactly;
    // `boneWeights` turns them back.
    std::vector<Vector4> bones, shares;
    for (const auto& [bone, weight] : weights) {
        bones.push_back({float(bone[0]), float(bone[1]), float(bone[2]), float(bone[3])});
        shares.push_back({weight[0], weight[1], weight[2], weight[3]});
    }
    setChannel(VertexChannel::boneIndices, VertexFormat::float32, 4, bones.data(), bones.size());
    setChannel(VertexChannel::boneWeights, VertexFormat::float32, 4, shares.data(), shares.size());
}

void Mesh::setVertices(int count, std::span<const VertexAttribute> layout, BytesView interleaved) {
    requireCopy();
    // The bytes from one vertex to the next, as the sum of its parts: a position of three floats
    // and a colour of four bytes make 12 + 4 = 16, so 100 vertices need 1600 bytes.
    std::size_t stride = 0;
    for (const VertexAttribute& part : layout) {
        if (part.dimension < 1 || part.dimension > 4) throw ArgumentError("a vertex attribute has 1 to 4 numbers");
        stride += std::size_t(part.dimension) * sizeOf(part.format);
    }
    if (count < 0 || interleaved.size() < stride * count)
        throw ArgumentError(format("{0} bytes are too few for {1} vertices", interleaved.size(), count));
    // Channels that the layout doesn't name end up empty.
    auto former = std::exchange(m_channels, {}); // whoever fills it in each frame goes on using the memory
    m_vertexCount = count;
    std::size_t offset = 0;
    for (const VertexAttribute& part : layout) {
        Channel& filled = m_channels[int(part.channel)];
        filled = {part.format, part.dimension, std::move(former[int(part.channel)].bytes)};
        const std::size_t size = filled.stride();
        filled.bytes.resize(size * count);
        // Takes the parts of each vertex to their own arrays. In the layout of 16 bytes above, the
        // colour of vertex 2 comes from byte 2 * 16 + 12 = 44.
        for (int i = 0; i < count; ++i) std::memcpy(&filled.bytes[i * size], &interleaved[i * stride + offset], size);
        offset += size;
    }
    changed();
}

// Fills `into` from the vertex `first` on and converts where the stored format differs. If the
// mesh lacks the channel, `into` keeps what it held.
template <class T> void Mesh::read(VertexChannel channel, int first, std::span<T> into) const {
    requireCopy();
    // `first` is checked before the subtraction, which therefore can't go below zero.
    if (first < 0 || first > m_vertexCount || into.size() > std::size_t(m_vertexCount - first))
        throw IndexError(format("the mesh '{0}' has no {1} vertices from {2} on", name, into.size(), first));
    const Channel& source = m_channels[int(channel)];
    if (source.bytes.empty()) return;
    constexpr int wanted = sizeof(T) / sizeof(float);
    const std::size_t stride = source.stride();
    const std::uint8_t* from = source.bytes.data() + first * stride;
    // Same layout on both sides, so all values are copied at once.
    if (source.format == VertexFormat::float32 && source.dimension == wanted) {
        std::memcpy(static_cast<void*>(into.data()), from, into.size_bytes());
        return;
    }
    // What is stored beyond the wanted numbers is dropped, and what is missing keeps the defaults
    // below: 0, but 1 for the alpha of colours. A colour stored as three numbers so reads as
    // opaque.
    const int size = sizeOf(source.format), parts = std::min(wanted, source.dimension);
    for (T& value : into) {
        float numbers[4] = {0, 0, 0, channel == VertexChannel::color ? 1.f : 0.f};
        if (source.format == VertexFormat::float32)
            std::memcpy(numbers, from, std::size_t(parts) * sizeof(float));
        else
            for (int part = 0; part < parts; ++part) numbers[part] = readNumber(from + part * size, source.format);
        std::memcpy(static_cast<void*>(&value), numbers, sizeof(T));
        from += stride;
    }
}
template void Mesh::read(VertexChannel, int, std::span<Vector2>) const;
template void Mesh::read(VertexChannel, int, std::span<Vector3>) const;
template void Mesh::read(VertexChannel, int, std::span<Vector4>) const;
template void Mesh::read(VertexChannel, int, std::span<Color>) const;

template <class T> std::vector<T> Mesh::read(VertexChannel channel) const {
    requireCopy();
    // Empty when the channel is missing, so callers can tell that from vertices that are all zero.
    std::vector<T> values(has(channel) ? m_vertexCount : 0);
    if (!values.empty()) read(channel, 0, std::span(values));
    return values;
}
template std::vector<Vector2> Mesh::read(VertexChannel) const;
template std::vector<Vector3> Mesh::read(VertexChannel) const;
template std::vector<Vector4> Mesh::read(VertexChannel) const;
template std::vector<Color> Mesh::read(VertexChannel) const;

std::vector<Vector3> Mesh::positions() const { return read<Vector3>(VertexChannel::position); }
std::vector<Vector3> Mesh::normals() const { return read<Vector3>(VertexChannel::normal); }
std::vector<Vector4> Mesh::tangents() const { return read<Vector4>(VertexChannel::tangent); }
std::vector<Color> Mesh::colors() const { return read<Color>(VertexChannel::color); }
std::vector<BoneWeights> Mesh::boneWeights() const {
    const auto bones = read<Vector4>(VertexChannel::boneIndices), shares = read<Vector4>(VertexChannel::boneWeights);
    std::vector<BoneWeights> weights;
    // Ends with the shorter list, so a mesh with only one of the two channels has no weights.
    for (std::size_t i = 0; i < std::min(bones.size(), shares.size()); ++i) {
        const Vector4 &b = bones[i], &w = shares[i];
        weights.push_back({{toInt(b.x), toInt(b.y), toInt(b.z), toInt(b.w)}, {w.x, w.y, w.z, w.w}});
    }
    return weights;
}

// Sub-meshes

const SubMesh& Mesh::subMesh(int index) const {
    if (index < 0 || index >= subMeshCount()) throw IndexError(format("'{0}' has no sub-mesh {1}", name, index));
    return m_subMeshes[index];
}

void Mesh::setSubMeshCount(int count) {
    requireCopy();
    if (count < 0) throw ArgumentError("a mesh cannot have fewer than no sub-meshes");
    SubMesh empty;
    // New sub-meshes begin at the end of the indices. When the count shrinks, the indices of those
    // removed stay in the list until `setIndices` lays it out anew.
    empty.indexStart = int(m_indices.size());
    m_subMeshes.resize(count, empty);
    indicesChanged();
}

void Mesh::setIndices(std::span<const std::uint32_t> indices, Topology topology, int subMesh) {
    // Works on a copy, so an index that is refused below leaves the sub-mesh as it was.
    SubMesh changedPart = this->subMesh(subMesh);
    for (const std::uint32_t index : indices)
        if (index >= std::uint32_t(m_vertexCount))
            throw ArgumentError(
                format("index {0} is past the {1} vertices of the mesh '{2}'", index, m_vertexCount, name));
    changedPart.topology = topology;
    changedPart.firstVertex = changedPart.vertexCount = 0;
    if (!indices.empty()) {
        // The range of vertices in use: indices 5, 7 and 6 give first vertex 5 and a count of 3.
        const auto [lowest, highest] = std::minmax_element(indices.begin(), indices.end());
        changedPart.firstVertex = int(*lowest);
        changedPart.vertexCount = int(*highest - *lowest) + 1;
    }

    // Laid out anew, since sub-meshes may share their indices.
    std::vector<std::uint32_t> all;
    for (int i = 0; i < subMeshCount(); ++i) {
        // Each old list is read before its sub-mesh gets a new start, and `m_indices` is replaced
        // only after the loop, as the old ranges still refer to it. Two sub-meshes that shared six
        // indices have six each afterwards.
        const auto list = i == subMesh ? std::vector(indices.begin(), indices.end()) : this->indices(i);
        SubMesh& part = m_subMeshes[i];
        if (i == subMesh) part = changedPart;
        part.indexStart = int(all.size());
        part.indexCount = int(list.size());
        all.insert(all.end(), list.begin(), list.end());
    }
    m_indices = std::move(all);
    recalculateBounds();
    indicesChanged();
}

void Mesh::setRawIndices(std::span<const std::uint32_t> indices, std::span<const SubMesh> subMeshes) {
    // Checks all ranges before anything is assigned. The sum is made as `size_t`, since two large
    // ints could overflow. Bounds and vertex ranges are taken as the caller gives them, where
    // `setIndices` works them out.
    for (const SubMesh& part : subMeshes)
        if (part.indexStart < 0 || part.indexCount < 0 || part.firstVertex < 0 || part.vertexCount < 0 ||
            std::size_t(part.indexStart) + part.indexCount > indices.size())
            throw ArgumentError("a sub-mesh lies past the indices of the mesh '" + name + "'");
    m_indices.assign(indices.begin(), indices.end());
    m_subMeshes.assign(subMeshes.begin(), subMeshes.end());
    indicesChanged();
}

std::vector<std::uint32_t> Mesh::indices(int subMesh) const {
    requireCopy();
    const SubMesh& part = this->subMesh(subMesh);
    const auto start = m_indices.begin() + part.indexStart;
    return {start, start + part.indexCount};
}

std::vector<std::uint32_t> Mesh::indices() const {
    requireCopy();
    return m_indices;
}

void Mesh::setBounds(const Bounds& bounds) {
    m_bounds = bounds;
    // Raises the version alone: vertices and indices are the same, so the device's copy stays
    // current.
    ++m_version;
}

void Mesh::recalculateBounds() {
    const auto points = positions();
    // Without positions the box is the default one, as there is no first point to start from.
    if (points.empty()) return setBounds({});
    Vector3 low = points[0], high = points[0];
    for (const Vector3& point : points) {
        low = min(low, point);
        high = max(high, point);
    }
    setBounds(Bounds::between(low, high));
}

void Mesh::clear() {
    // The empty mesh counts as having its copy again, so that it can be filled.
    m_copyDropped = false;
    m_vertexCount = 0;
    m_channels = {};
    m_indices.clear();
    // One sub-mesh remains, so `setIndices` works on number 0 without `setSubMeshCount`.
    m_subMeshes.assign(1, {});
    m_bounds = {};
    bindPoses.clear();
    // Also sets `m_indexEnd` back to 0; otherwise the old indices would still limit the vertex
    // count.
    indicesChanged();
}

void Mesh::release() {
    clear();
    // `clear` empties the vector but keeps its memory; assigning a new one lets that go as well.
    m_indices = std::vector<std::uint32_t>();
    m_onGpu.reset();
}

} // namespace stage
