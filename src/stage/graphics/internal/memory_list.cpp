#include "stage/graphics/internal/memory_list.h"
#include "stage/graphics/internal/on_gpu.h"

namespace stage {

MemoryList& MemoryList::instance() {
    static MemoryList& list = *new MemoryList; // assets may go after everything else
    return list;
}

std::vector<MemoryUse> MemoryList::uses() {
    std::vector<MemoryUse> uses;
    textures.each([&](const Texture& texture) {
        const bool target = texture.m_onGpuOnly;
        const MemoryKind kind = target                                 ? MemoryKind::renderTarget
                                : texture.kind() == TextureKind::array ? MemoryKind::textureArray
                                                                       : MemoryKind::texture;
        std::size_t bytes = texture.m_bytes.size();
        if (texture.m_onGpu) {
            bytes += texture.format() ? texture.description().bytes() : 0;
            // Depth takes four bytes a pixel.
            if (texture.m_onGpu->depth || !texture.format())
                bytes += std::size_t(4) * texture.width() * texture.height();
        }
        uses.push_back({kind, texture.name, bytes});
    });
    meshes.each([&](const Mesh& mesh) {
        std::size_t bytes = mesh.m_indices.size() * sizeof mesh.m_indices[0];
        for (const Mesh::Channel& channel : mesh.m_channels) bytes += channel.bytes.size();
        uses.push_back({MemoryKind::mesh, mesh.name,
                        bytes + (mesh.m_onGpu ? mesh.m_onGpu->vertexBytes + mesh.m_onGpu->indexBytes : 0)});
    });
    return uses;
}

std::vector<MemoryUse> memoryUses() { return MemoryList::instance().uses(); }

} // namespace stage
