/*
 * Brings meshes, textures and buffers into graphics memory when they are first used, and again
 * when they have changed. The `of` functions are the way in: they make the device's side of an
 * asset if there is none, and for meshes and textures upload only while `current` is false. Where
 * an asset's copy in main memory is to be dropped, that happens after its upload. Buffers have no
 * such copy: they begin as zeros, are written and read in place, and may share one memory among
 * several parts.
 */
#include "stage/graphics/internal/on_gpu.h"
#include "stage/core/text.h"
#include "stage/graphics/internal/frame_counting.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

GLenum typeOf(VertexFormat format) {
    return format == VertexFormat::float32   ? GL_FLOAT
           : format == VertexFormat::float16 ? GL_HALF_FLOAT
                                             : GL_UNSIGNED_BYTE;
}

// Up to the next multiple of 16: 36 becomes 48, while 48 stays.
std::size_t aligned(std::size_t offset) { return (offset + 15) / 16 * 16; }

// Appends them; quads become two triangles each.
template <class Index>
void addDrawn(std::vector<Index>& drawn, std::span<const std::uint32_t> indices, const SubMesh& part, int vertices) {
    // What came by the raw road may point anywhere.
    const auto safe = [last = std::uint32_t(std::max(vertices, 1) - 1)](std::uint32_t index) {
        // With 4 vertices an index of 9 becomes 3; with none, every index becomes 0.
        return Index(std::min(index, last));
    };
    const auto own = indices.subspan(part.indexStart, part.indexCount);
    if (part.topology == Topology::quads) {
        // Corners 4 to 7 become 4, 5, 6 and 4, 6, 7. What is left over at the end and makes no
        // whole quad is not drawn: 10 indices give two quads.
        for (std::size_t i = 0; i + 3 < own.size(); i += 4)
            for (const int corner : {0, 1, 2, 0, 2, 3}) drawn.push_back(safe(own[i + corner]));
    } else {
        for (const std::uint32_t index : own) drawn.push_back(safe(index));
    }
}

} // namespace

// Meshes

// Quads are split.
GLenum modeOf(Topology topology) {
    return topology == Topology::lines ? GL_LINES : topology == Topology::points ? GL_POINTS : GL_TRIANGLES;
}

const MeshOnGpu& MeshOnGpu::of(Mesh& mesh) {
    needGl();
    if (!mesh.m_onGpu) mesh.m_onGpu = std::make_unique<MeshOnGpu>();
    MeshOnGpu& self = *mesh.m_onGpu;
    if (!self.current) {
        FrameStats& stats = countedStats();
        // Those of a mesh without a copy are there already.
        if (!mesh.m_copyDropped || !self.vertexBytes || mesh.has(VertexChannel::position)) {
            // Before the indices, as this makes the vertex array to which they are tied.
            self.uploadVertices(mesh);
            ++stats.vertexBufferUploads;
            stats.vertexBufferUploadBytes += self.vertexBytes;
        }
        // They are cut to the vertices there are.
        if (self.m_indexVersion != mesh.m_indexVersion || self.m_vertexCount != mesh.m_vertexCount) {
            self.uploadIndices(mesh);
            ++stats.indexBufferUploads;
            stats.indexBufferUploadBytes += self.indexBytes;
        }
        self.current = true;
    }
    // Stands outside the block above, so the copy can go even when nothing had to be uploaded this
    // time. Once the indices are empty, later calls pass by.
    if (mesh.m_copyDropped && !mesh.m_indices.empty()) {
        for (Mesh::Channel& channel : mesh.m_channels) channel.bytes = Bytes(); // `{}` would keep the memory
        mesh.m_indices = std::vector<std::uint32_t>();
    }
    return self;
}

// Keeps the buffer while the content fills between a quarter and all of it. Say the first content
// has 1000 bytes, and so has the buffer; 1200 then need a new one of 1800, in which 1700 fit as
// well, but 400 are below its quarter of 450 and get a new one of 600.
bool MeshOnGpu::Memory::makeRoom(std::size_t bytes) {
    if (buffer && bytes <= size && bytes >= size / 4) {
        // Lets the driver put other memory behind the same name, instead of waiting for draws that
        // still read the old content.
        glInvalidateBufferData(buffer);
        return false;
    }
    size = std::max<std::size_t>(buffer ? bytes * 3 / 2 : bytes, 16); // one that has changed may well grow again
    buffer = GlName::buffer();
    // Storage made this way cannot change its size, hence a new buffer for growth. Without the
    // flag `glNamedBufferSubData` would be refused.
    glNamedBufferStorage(buffer, GLsizeiptr(size), nullptr, GL_DYNAMIC_STORAGE_BIT);
    return true;
}

// Channels lie one after another in a single buffer, each from a multiple of 16. The sum below and
// the offsets further down have to be reckoned alike, or the last channel would not fit.
void MeshOnGpu::uploadVertices(const Mesh& mesh) {
    const DriverTime driver;
    vertexBytes = 0;
    for (const Mesh::Channel& channel : mesh.m_channels) vertexBytes = aligned(vertexBytes + channel.bytes.size());
    // No channel has this dimension, so each one counts as moved below and is tied to the new
    // buffer, or turned off if it is empty.
    if (vertices.makeRoom(vertexBytes)) m_places.fill({.dimension = -1}); // all anew
    if (!vertexArray) vertexArray = GlName::vertexArray();
    std::size_t offset = 0;
    for (int i = 0; i < vertexChannels; ++i) {
        const Mesh::Channel& channel = mesh.m_channels[i];
        const Place place = channel.bytes.empty() ? Place() : Place{offset, channel.format, channel.dimension};
        // Stores the new place and compares it with the one before. Content that changes in the
        // same layout thus costs a copy, but no new setup of the vertex array.
        const bool moved = place != std::exchange(m_places[i], place);
        if (channel.bytes.empty()) {
            if (moved) glDisableVertexArrayAttrib(vertexArray, i);
            continue;
        }
        glNamedBufferSubData(vertices.buffer, GLintptr(offset), GLsizeiptr(channel.bytes.size()), channel.bytes.data());
        // With 3 vertices, positions of three floats take 36 bytes, so the next channel begins at
        // 48.
        offset = aligned(offset + channel.bytes.size());
        if (!moved) continue;
        glVertexArrayVertexBuffer(vertexArray, i, vertices.buffer, GLintptr(place.offset), GLsizei(channel.stride()));
        // Bytes are read as 0 to 1, the float formats as they are.
        glVertexArrayAttribFormat(vertexArray, i, channel.dimension, typeOf(channel.format),
                                  channel.format == VertexFormat::unorm8, 0);
        glVertexArrayAttribBinding(vertexArray, i, i);
        glEnableVertexArrayAttrib(vertexArray, i);
    }
}

void MeshOnGpu::uploadIndices(const Mesh& mesh) {
    // The argument's value means nothing: it only tells which type of index to build.
    const auto fill = [&]<class Index>(Index) {
        std::vector<Index> all;
        all.reserve(mesh.m_indices.size());
        parts.clear();
        for (const SubMesh& part : mesh.m_subMeshes) {
            const std::size_t start = all.size();
            addDrawn(all, mesh.m_indices, part, mesh.m_vertexCount);
            // The count is in indices, the offset in bytes: behind 6 short indices a part begins
            // at byte 12. The count is taken from the list drawn, where 4 corners of a quad have
            // become 6.
            parts.push_back({modeOf(part.topology), int(all.size() - start), start * sizeof(Index)});
        }
        const DriverTime driver;
        indexBytes = all.size() * sizeof(Index);
        indices.makeRoom(indexBytes);
        glNamedBufferSubData(indices.buffer, 0, GLsizeiptr(indexBytes), all.data());
    };
    // The last index here is at most 65534, so it fits into 16 bits, and 65535, which OpenGL can
    // take as the sign to restart a strip, does not come up.
    if (mesh.m_vertexCount <= 65535) {
        indexType = GL_UNSIGNED_SHORT;
        fill(std::uint16_t());
    } else {
        indexType = GL_UNSIGNED_INT;
        fill(std::uint32_t());
    }
    // Set each time, as `makeRoom` may have put another buffer in place of the one the vertex
    // array knew.
    glVertexArrayElementBuffer(vertexArray, indices.buffer);
    m_indexVersion = mesh.m_indexVersion;
    m_vertexCount = mesh.m_vertexCount;
}

// Textures

GLenum TextureOnGpu::targetOf(const Texture& texture) {
    switch (texture.kind()) {
    case TextureKind::array:
        return GL_TEXTURE_2D_ARRAY;
    case TextureKind::volume:
        return GL_TEXTURE_3D;
    case TextureKind::cube:
        return GL_TEXTURE_CUBE_MAP;
    case TextureKind::cubes:
        return GL_TEXTURE_CUBE_MAP_ARRAY;
    default:
        return GL_TEXTURE_2D;
    }
}

TextureOnGpu& TextureOnGpu::of(Texture& texture) {
    needGl();
    if (!texture.m_onGpu) texture.m_onGpu = std::make_unique<TextureOnGpu>();
    TextureOnGpu& self = *texture.m_onGpu;
    if (self.current) return self;
    if (const auto* target = dynamic_cast<const RenderTarget*>(&texture))
        self.allocate(*target);
    else
        self.upload(texture);
    // Last, so that a texture for which there was no room is tried again at its next use.
    self.current = true;
    return self;
}

namespace {

GlName storage(const Texture& texture, GLenum format) {
    const GLenum target = TextureOnGpu::targetOf(texture);
    GlName name = GlName::texture(target);
    // For a cube this one call makes all six faces; the other kinds need their number of slices.
    if (target == GL_TEXTURE_2D || target == GL_TEXTURE_CUBE_MAP)
        glTextureStorage2D(name, texture.levels(), format, texture.width(), texture.height());
    else
        glTextureStorage3D(name, texture.levels(), format, texture.width(), texture.height(), texture.slices());
    // One that the device has no room for would read as zeros.
    GLint width = 0;
    glGetTextureLevelParameteriv(name, 0, GL_TEXTURE_WIDTH, &width);
    if (width == 0)
        throw ArgumentError(stage::format("the device has no room for a texture of {0} x {1} x {2} pixels",
                                          texture.width(), texture.height(), texture.slices()));
    return name;
}

// This format is some thirty times slower to read than plain pixels, so it is kept decoded.
bool keptDecoded(PixelFormat format) { return format == TextureFormat::BC7; }

GLenum storedFormat(const Texture& texture) {
    const PixelFormat format = keptDecoded(texture.format()) ? TextureFormat::RGBA32 : texture.format();
    // The first code is for linear values, the second for sRGB.
    return format->gl[texture.space() == ColorSpace::srgb];
}

// Lets the device decode: the blocks go into a texture for the moment and come back as four bytes
// a pixel, so 8 x 8 pixels are 256 bytes. The linear code is used whatever the texture's space, so
// the values come back unconverted; the storage they go to later says how they are read.
Bytes decoded(PixelFormat format, BytesView blocks, int width, int height) {
    const GlName coded = GlName::texture(GL_TEXTURE_2D);
    glTextureStorage2D(coded, 1, format->gl[0], width, height);
    glCompressedTextureSubImage2D(coded, 0, 0, 0, width, height, format->gl[0], GLsizei(blocks.size()), blocks.data());
    Bytes pixels(std::size_t(width) * height * 4);
    glGetTextureImage(coded, 0, GL_RGBA, GL_UNSIGNED_BYTE, GLsizei(pixels.size()), pixels.data());
    return pixels;
}

} // namespace

void TextureOnGpu::upload(Texture& texture) {
    if (!this->texture) this->texture = storage(texture, storedFormat(texture));
    // The storage is there all the same, for someone else to fill.
    if (texture.m_bytes.empty()) return;
    const PixelFormat format = texture.format();
    const GLenum target = targetOf(texture);
    // Lower levels that are made from the first need not be uploaded.
    const int levels = texture.m_makeLowerLevels ? 1 : texture.levels();
    for (int level = 0; level < levels; ++level) {
        // A volume of 16 slices has 4 at level 2, and never less than one; arrays and cubes have
        // all their slices at every level.
        const int slices = texture.isVolume() ? std::max(1, texture.slices() >> level) : texture.slices();
        for (int slice = 0; slice < slices; ++slice) {
            const auto part = texture.picture(level, slice);
            BytesView bytes = BytesView(texture.m_bytes).subspan(part.at, part.bytes);
            Bytes plain;
            PixelFormat stored = format;
            if (keptDecoded(format)) {
                // `bytes` is only a view, so `plain` has to hold the decoded pixels until they are
                // uploaded.
                bytes = plain = decoded(format, bytes, part.width, part.height);
                stored = TextureFormat::RGBA32;
            }
            const DriverTime driver;
            const auto size = GLsizei(bytes.size());
            if (stored.compressed()) {
                const GLenum code = storedFormat(texture);
                if (target == GL_TEXTURE_2D)
                    glCompressedTextureSubImage2D(this->texture, level, 0, 0, part.width, part.height, code, size,
                                                  bytes.data());
                else
                    glCompressedTextureSubImage3D(this->texture, level, 0, 0, slice, part.width, part.height, 1, code,
                                                  size, bytes.data());
            } else if (target == GL_TEXTURE_2D) {
                glTextureSubImage2D(this->texture, level, 0, 0, part.width, part.height, stored->glOrder,
                                    stored->glType, bytes.data());
            } else {
                glTextureSubImage3D(this->texture, level, 0, 0, slice, part.width, part.height, 1, stored->glOrder,
                                    stored->glType, bytes.data());
            }
        }
    }
    // After the loops, since it reads level 0 of every slice.
    if (texture.m_makeLowerLevels) glGenerateTextureMipmap(this->texture);
    if (texture.m_copyDropped) texture.m_bytes = Bytes(); // `{}` would keep the memory
}

// Makes no storage, so the texture must have been through `of` before. Of a texture with slices it
// writes the first one only.
void TextureOnGpu::uploadPart(const Texture& texture, int level, int x, int y, int width, int height,
                              BytesView pixels) {
    needGl();
    const DriverTime driver;
    const PixelFormat format = texture.format();
    if (targetOf(texture) == GL_TEXTURE_2D)
        glTextureSubImage2D(this->texture, level, x, y, width, height, format->glOrder, format->glType, pixels.data());
    else
        glTextureSubImage3D(this->texture, level, x, y, 0, width, height, 1, format->glOrder, format->glType,
                            pixels.data());
    if (texture.m_makeLowerLevels && level == 0) glGenerateTextureMipmap(this->texture);
}

void TextureOnGpu::allocate(const RenderTarget& target) {
    const RenderTargetDescription& wanted = target.description();
    // 24 and 32 bits both get 24 with a stencil, 16 and fewer get 16 without.
    const GLenum depthFormat = wanted.depthBits > 16 ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16;
    const int width = target.width(), height = target.height();
    // A target without a colour format is depth alone: its texture then holds the depth, and
    // neither samples nor a second depth are made below.
    texture = storage(target, wanted.format ? storedFormat(target) : depthFormat);
    if (wanted.samples > 1 && wanted.format) {
        samples = GlName::texture(GL_TEXTURE_2D_MULTISAMPLE);
        // Any number above 1 gives four samples. Depth has to have as many as the colours, or
        // OpenGL would not draw to the two together.
        glTextureStorage2DMultisample(samples, 4, storedFormat(target), width, height, true);
    }
    if (wanted.depthBits <= 0 || !wanted.format) return;
    depth = GlName::texture(samples ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D);
    if (samples)
        glTextureStorage2DMultisample(depth, 4, depthFormat, width, height, true);
    else
        glTextureStorage2D(depth, 1, depthFormat, width, height);
}

// Does nothing unless `unresolved` was set, so it may be called before each use. The copy between
// two framebuffers made for the moment turns the samples of each pixel into one colour; both sides
// have the same size, as OpenGL demands here.
void TextureOnGpu::resolve(const Texture& texture) {
    if (!unresolved) return;
    unresolved = false;
    const DriverTime driver;
    const GlName from = GlName::framebuffer(), to = GlName::framebuffer();
    glNamedFramebufferTexture(from, GL_COLOR_ATTACHMENT0, samples, 0);
    glNamedFramebufferTexture(to, GL_COLOR_ATTACHMENT0, this->texture, 0);
    glBlitNamedFramebuffer(from, to, 0, 0, texture.width(), texture.height(), 0, 0, texture.width(), texture.height(),
                           GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

GLuint TextureOnGpu::writable(const Texture& texture) {
    // Nothing to convert: the texture is linear, or its format has the same code for both spaces.
    if (texture.space() == ColorSpace::linear || texture.format()->gl[0] == texture.format()->gl[1])
        return this->texture;
    if (!plain) {
        GLuint name;
        // Not `GlName::texture`: a view needs a name that has no target yet.
        glGenTextures(1, &name);
        plain = GlName(GlKind::texture, name);
        // A volume has a single layer, however deep it is, and a cube has one for each face.
        const int layers = texture.kind() == TextureKind::cube ? 6 : texture.isVolume() ? 1 : texture.slices();
        glTextureView(name, targetOf(texture), this->texture, texture.format()->gl[0], 0, texture.levels(), 0, layers);
    }
    return plain;
}

// Buffers

GLuint BufferOnGpu::of(const GpuBuffer& buffer) {
    needGl();
    if (!buffer.m_onGpu) {
        buffer.m_onGpu = std::make_shared<BufferOnGpu>();
        buffer.m_onGpu->buffer = GlName::buffer();
        // What a shader reads before anything was written is zero.
        const Bytes zeros(std::size_t(buffer.count()) * buffer.elementBytes());
        glNamedBufferStorage(buffer.m_onGpu->buffer, GLsizeiptr(zeros.size()), zeros.data(), GL_DYNAMIC_STORAGE_BIT);
    }
    return buffer.m_onGpu->buffer;
}

void BufferOnGpu::bind(GLenum target, int unit, const GpuBuffer& buffer) {
    // OpenGL wants the start of a range to be a multiple of the device's alignment, which limits
    // where a part that is bound may begin.
    glBindBufferRange(target, GLuint(unit), of(buffer), GLintptr(buffer.m_start),
                      GLsizeiptr(buffer.count()) * buffer.elementBytes());
}

GpuBuffer::GpuBuffer(int count, int elementBytes, Use use) : m_count(count), m_elementBytes(elementBytes), m_use(use) {
    if (count < 1 || elementBytes < 1) throw ArgumentError("a buffer needs elements");
    if (use == Use::constant && elementBytes != 16)
        throw ArgumentError("the elements of a constant buffer have 16 bytes");
}

GpuBuffer::~GpuBuffer() = default;

void GpuBuffer::release() { m_onGpu.reset(); }

Asset<GpuBuffer> GpuBuffer::part(int first, int count) const {
    // Written so that no sum can overflow: of 10 elements, 3 from the 8th on fail, as 3 is more
    // than 10 - 8.
    if (first < 0 || count > m_count - first) throw ArgumentError("this part lies past the buffer's end");
    // The memory has to be there before it is shared, or whole and part would each make their own.
    BufferOnGpu::of(*this);
    const auto part = makeAsset<GpuBuffer>(count, m_elementBytes, m_use);
    // Counted from the beginning of the memory, so a part of a part works too.
    part->m_start = m_start + std::size_t(first) * m_elementBytes;
    part->m_onGpu = m_onGpu;
    return part;
}

// Exchanges the memory, not the content, so nothing is copied. Parts taken before stay with the
// memory they were taken from.
void GpuBuffer::swap(GpuBuffer& other) {
    if (m_count != other.m_count || m_elementBytes != other.m_elementBytes)
        throw ArgumentError("buffers of different sizes cannot be swapped");
    std::swap(m_start, other.m_start);
    std::swap(m_onGpu, other.m_onGpu);
}

void GpuBuffer::setBytes(BytesView bytes, std::size_t offset) {
    const std::size_t size = std::size_t(m_count) * m_elementBytes;
    // The offset is compared first: the difference has no sign and would wrap round if the offset
    // were larger.
    if (offset > size || bytes.size() > size - offset) throw ArgumentError("these bytes lie past the buffer's end");
    if (!bytes.empty())
        glNamedBufferSubData(BufferOnGpu::of(*this), GLintptr(m_start + offset), GLsizeiptr(bytes.size()),
                             bytes.data());
}

Bytes GpuBuffer::bytes(std::size_t offset, std::size_t count) const {
    const std::size_t size = std::size_t(m_count) * m_elementBytes;
    if (offset > size || count > size - offset) throw ArgumentError("these bytes lie past the buffer's end");
    Bytes bytes(count);
    if (count) {
        const GLuint buffer = BufferOnGpu::of(*this);
        // Without it, what shaders have just written might not show in the bytes read back.
        glMemoryBarrier(GL_BUFFER_UPDATE_BARRIER_BIT);
        glGetNamedBufferSubData(buffer, GLintptr(m_start + offset), GLsizeiptr(count), bytes.data());
    }
    return bytes;
}

} // namespace stage
