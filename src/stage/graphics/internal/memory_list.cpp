/*
 * Adds up what textures and meshes take, in main memory and on the device, either one by one or as
 * totals by kind. Both walk the lists of members under their locks, textures first and meshes
 * after, and reckon each asset's size from its own fields without asking the driver.
 */
#include "stage/graphics/internal/memory_list.h"
#include "stage/graphics/internal/on_gpu.h"

namespace stage {

MemoryList& MemoryList::instance() {
    static MemoryList& list = *new MemoryList; // assets may go after everything else
    return list;
}

MemoryKind MemoryList::kindOf(const Texture& texture) {
    // Asked first, so a render target with several slices is not taken for a texture array.
    if (texture.m_onGpuOnly) return MemoryKind::renderTarget;
    return texture.kind() == TextureKind::array ? MemoryKind::textureArray : MemoryKind::texture;
}

MemoryList::Bytes MemoryList::bytesOf(const Texture& texture) {
    // Capacity, not size: what the vector holds on to counts even where it is unused.
    Bytes bytes{.here = texture.m_bytes.capacity()};
    if (!texture.m_onGpu) return bytes;
    const auto* const target = dynamic_cast<const RenderTarget*>(&texture);
    bytes.onDevice = target ? std::size_t(target->description().bytes()) : texture.description().bytes();
    return bytes;
}

MemoryList::Bytes MemoryList::bytesOf(const Mesh& mesh) {
    Bytes bytes{.here = mesh.m_indices.capacity() * sizeof mesh.m_indices[0]};
    for (const Mesh::Channel& channel : mesh.m_channels) bytes.here += channel.bytes.capacity();
    // The size of the buffers, which may be more than their content: they grow with room to spare.
    if (mesh.m_onGpu) bytes.onDevice = mesh.m_onGpu->vertices.size + mesh.m_onGpu->indices.size;
    return bytes;
}

std::vector<MemoryUse> MemoryList::uses() {
    std::vector<MemoryUse> uses;
    const auto add = [&](MemoryKind kind, const std::string& name, Bytes bytes) {
        uses.push_back({kind, name, bytes.here + bytes.onDevice});
    };
    textures.each([&](const Texture& texture) { add(kindOf(texture), texture.name, bytesOf(texture)); });
    meshes.each([&](const Mesh& mesh) { add(MemoryKind::mesh, mesh.name, bytesOf(mesh)); });
    return uses;
}

MemoryTotals MemoryList::totals() {
    MemoryTotals totals;
    const auto add = [&](MemoryTotals::Total& total, Bytes bytes) {
        ++total.count;
        total.bytes += bytes.here + bytes.onDevice;
        totals.deviceBytes += bytes.onDevice;
    };
    textures.each([&](const Texture& texture) {
        const MemoryKind kind = kindOf(texture);
        add(kind == MemoryKind::renderTarget   ? totals.renderTargets
            : kind == MemoryKind::textureArray ? totals.textureArrays
                                               : totals.textures,
            bytesOf(texture));
    });
    meshes.each([&](const Mesh& mesh) {
        add(totals.meshes, bytesOf(mesh));
        if (!mesh.m_onGpu) return;
        // These bytes are in `meshes` already, so the vertex buffers are a share of that total and
        // not to be added to it.
        ++totals.vertexBuffers.count;
        totals.vertexBuffers.bytes += mesh.m_onGpu->vertices.size;
    });
    return totals;
}

std::vector<MemoryUse> memoryUses() { return MemoryList::instance().uses(); }
MemoryTotals memoryTotals() { return MemoryList::instance().totals(); }

} // namespace stage
