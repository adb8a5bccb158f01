// What meshes, textures and buffers have in the graphics memory once they have been used there.
#pragma once
#include "stage/graphics/gpu_buffer.h"
#include "stage/graphics/internal/gl.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/render_target.h"

namespace stage {

GLenum modeOf(Topology topology);

struct MeshOnGpu {
    struct Part {
        GLenum mode;
        int count;
        std::size_t offset;
    };

    // Meshes that are filled anew in each frame go on using their memory. OpenGL keeps the order: what was drawn before
    // still shows what was there then.
    struct Memory {
        GlName buffer;
        std::size_t size = 0;

        // For new content; what was there is lost. Answers whether it is other memory than before.
        bool makeRoom(std::size_t bytes);
    };

    Memory vertices, indices;
    GlName vertexArray;
    GLenum indexType = 0;
    std::vector<Part> parts;
    std::size_t vertexBytes = 0, indexBytes = 0;
    bool current = false;

    // Takes over what has changed.
    static const MeshOnGpu& of(Mesh& mesh);

private:
    // Where the vertex array looks for a channel.
    struct Place {
        std::size_t offset = 0;
        VertexFormat format{};
        int dimension = 0;
        bool operator==(const Place&) const = default;
    };

    void uploadVertices(const Mesh& mesh);
    void uploadIndices(const Mesh& mesh);

    std::array<Place, vertexChannels> m_places;
    // Of the indices that are there.
    std::uint32_t m_indexVersion = 0;
    int m_vertexCount = 0;
};

struct TextureOnGpu {
    GlName texture;
    bool current = false;
    std::uint32_t lastFrame = 0; // in which it was used

    // Of render targets. With several samples to a pixel the texture holds what `resolve` made of them.
    GlName depth, samples, plain;
    bool unresolved = false;
    bool multiplied = false; // its colours, with their opacity: cameras leave them so, films do not

    static TextureOnGpu& of(Texture& texture);
    static GLenum targetOf(const Texture& texture);
    void resolve(const Texture& texture);
    // As kernels write it: without conversion to sRGB.
    GLuint writable(const Texture& texture);
    void uploadPart(const Texture& texture, int level, int x, int y, int width, int height, BytesView pixels);

private:
    void upload(Texture& texture);
    void allocate(const RenderTarget& target);
};

struct BufferOnGpu {
    GlName buffer;

    static GLuint of(const GpuBuffer& buffer);
    // For a shader to read.
    static void bind(GLenum target, int unit, const GpuBuffer& buffer);
};

} // namespace stage
