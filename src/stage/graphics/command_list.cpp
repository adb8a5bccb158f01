/*
 * Writes graphics work down as closures and runs them in order when the list is executed. Names of
 * temporary targets become textures only then, so a command finds what an earlier one has taken.
 * The draws here and the blit meet in one helper, which makes instance records, splits off
 * mirrored placements and hands each pass to the shared drawing state. Target, viewport and view
 * belong to that state, not to the list, so the order of calls decides where a draw lands. An
 * exception from a command ends the run before the later ones.
 */
#include "stage/graphics/command_list.h"
#include "stage/core/text.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/internal/draw_group.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/internal/instances.h"
#include "stage/graphics/internal/picture.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"
#include <algorithm>
#include <map>

namespace stage {
namespace {

// Shared by all lists, so that a target taken in one can be found and given back in another. The
// key is the number of the property.
std::map<int, Asset<RenderTarget>>& temporaries() {
    struct Taken {
        std::map<int, Asset<RenderTarget>> targets;
    };
    return ofApp<Taken>().targets;
}

Asset<RenderTarget> targetOf(const TextureName& name) {
    if (const auto target = name.texture().as<RenderTarget>()) return target;
    throw ArgumentError("there is no such target to draw into");
}

// What to draw: a part of a mesh, or without a mesh just a number of vertices with a topology. The
// field `times` repeats each record.
struct Thing {
    Asset<Mesh> mesh;
    int subMesh = 0;
    Topology topology = Topology::triangles;
    int vertices = 0;
    int times = 1;
};

// Draws the thing at all placements, once for each wanted pass. Without a mesh or vertices, a
// material with a shader, or placements, it does nothing.
void drawNow(const Thing& thing, std::span<const Matrix4> placements, const Asset<Material>& material, int pass,
             const PropertyBlock* block) {
    if ((!thing.mesh && !thing.vertices) || !material || !material->shader() || placements.empty()) return;
    static const PropertyBlock nothing;
    const InstanceRecords records(*material, block ? *block : nothing, placements);
    std::vector<std::uint32_t> numbers[2]; // of the records; the second has what is mirrored
    // Mirrored placements turn the winding of triangles round, so they need a draw of their own.
    // Of three placements with the second mirrored, records 0 and 2 go into the first list and
    // record 1 into the second.
    for (int i = 0; i < records.count(); ++i) numbers[placements[i].mirrors()].push_back(records.at(i));
    for (const bool mirrored : {false, true}) {
        if (numbers[mirrored].empty()) continue;
        // The numbers of the records go to the GPU by way of the stream buffer; one copy serves
        // all passes of this half.
        const auto order = StreamBuffer::instance().take(numbers[mirrored].size() * sizeof(std::uint32_t));
        std::memcpy(order.memory, numbers[mirrored].data(), numbers[mirrored].size() * sizeof(std::uint32_t));
        // For pass -1 and a material with three passes this runs 0, 1, 2; for pass 2 it runs 2
        // alone.
        for (int i = pass < 0 ? 0 : pass; i < (pass < 0 ? material->passCount() : pass + 1); ++i)
            Drawing::instance().draw({.material = *material,
                                      .pass = i,
                                      .block = block,
                                      .mesh = thing.mesh.get(),
                                      .subMesh = thing.subMesh,
                                      .topology = thing.topology,
                                      .vertices = thing.vertices,
                                      .order = order,
                                      .records = int(numbers[mirrored].size()),
                                      .times = thing.times,
                                      .mirrored = mirrored});
    }
}

// Texels of 128 bits become a block each. The driver copies them only by way of a buffer.
void copyIntoBlocks(const Asset<Texture>& source, const TextureRegion& from, int columns, int rows,
                    const Asset<Texture>& target, const TextureRegion& to) {
    const DriverTime driver;
    const PixelFormat format = target->format();
    // Each source texel is one block: 16 by 8 texels with blocks of 16 bytes make 2048 bytes.
    const GLsizei size = columns * rows * format->blockBytes;
    // The size is in texels of the target and may be no multiple of a block only where it ends at
    // the level's edge. Three blocks of side 4 would cover 12 texels, but on a level 10 wide this
    // gives 10.
    const int width = std::min(columns * format->blockSide, std::max(1, target->width() >> to.level) - to.x);
    const int height = std::min(rows * format->blockSide, std::max(1, target->height() >> to.level) - to.y);
    const GLenum code = format->gl[target->space() == ColorSpace::srgb];
    const GLuint texels = readable(*source), blocks = readable(*target); // before the buffer takes part in uploads
    const GlName buffer = GlName::buffer();
    glNamedBufferStorage(buffer, size, nullptr, 0);

    glBindBuffer(GL_PIXEL_PACK_BUFFER, buffer);
    // With a pack buffer bound, the null pointer is an offset into that buffer, so the texels stay
    // on the GPU.
    glGetTextureSubImage(texels, from.level, from.x, from.y, from.slice, columns, rows, 1, source->format()->glOrder,
                         source->format()->glType, size, nullptr);
    // Unbound at once, since later reads into memory would otherwise have their pointers taken for
    // offsets. The same holds for the unpack buffer and uploads below.
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);

    glBindBuffer(GL_PIXEL_UNPACK_BUFFER, buffer);
    if (TextureOnGpu::targetOf(*target) == GL_TEXTURE_2D)
        glCompressedTextureSubImage2D(blocks, to.level, to.x, to.y, width, height, code, size, nullptr);
    else
        glCompressedTextureSubImage3D(blocks, to.level, to.x, to.y, to.slice, width, height, 1, code, size, nullptr);
    glBindBuffer(GL_PIXEL_UNPACK_BUFFER, 0);
}

} // namespace

// Looks a temporary up anew on each call, so a name may be written down before its target is taken
// and follows it when it is replaced.
Asset<Texture> TextureName::texture() const {
    if (!m_temporary) return m_texture;
    const auto found = temporaries().find(m_temporary->number());
    return found == temporaries().end() ? Asset<Texture>() : found->second;
}

// Leaves the commands in place, so the list can be run again; only clear() drops them.
void CommandList::execute() const {
    needGl();
    const StreamBuffer::Hold pieces;
    for (const auto& command : m_commands) command();
}

// Target

void CommandList::setTarget(const TextureName& color, int level, int slice) { setTarget(color, color, level, slice); }

// The colour target has to exist when the command runs, or targetOf throws. A depth that is no
// render target just counts as none.
void CommandList::setTarget(const TextureName& color, const TextureName& depth, int level, int slice) {
    add([=] { Drawing::instance().setTarget({targetOf(color), level, slice}, depth.texture().as<RenderTarget>()); });
}

void CommandList::clearColor(const Color& color) {
    // The pointer goes to the closure's own copy of the colour, not to the caller's, which may be
    // gone by then. The depth below works the same way.
    add([=] { Drawing::instance().clear(&color, nullptr); });
}
void CommandList::clearDepth(float depth) {
    add([=] { Drawing::instance().clear(nullptr, &depth); });
}
void CommandList::setViewport(const Rect& pixels) {
    add([=] {
        Drawing::instance().setViewport(toInt(pixels.x), toInt(pixels.y), toInt(pixels.width), toInt(pixels.height));
    });
}
void CommandList::setView(const Matrix4& view, const Matrix4& projection) {
    add([=] { Drawing::instance().setView(view, projection); });
}

// Draws

void CommandList::drawMesh(const Asset<Mesh>& mesh, const Matrix4& placement, const Asset<Material>& material,
                           int subMesh, int pass, const PropertyBlock& block) {
    drawInstanced(mesh, subMesh, material, pass, {&placement, 1}, block);
}

void CommandList::drawRenderer(const Ref<Renderer>& renderer, const Asset<Material>& material, int subMesh, int pass,
                               const PropertyBlock& block) {
    add([=] {
        // Pose, mesh and values are read when the command runs, not when it is written down. For a
        // renderer that is no MeshRenderer, subMesh is not used: each added part brings its own,
        // along with its placement.
        const auto drawn = renderer.as<MeshRenderer>();
        if (!drawn) {
            // One that has left the picture keeps what it last added.
            if (renderer && renderer->on() && RendererTable::instance().seenNow[renderer->m_entry])
                for (const auto& [part, placement] : renderer->m_added)
                    drawNow({part->group().mesh, part->group().key.subMesh}, {&placement, 1}, material, pass, &block);
            return;
        }
        const Matrix4 placement = drawn->object()->localToWorld();
        PropertyBlock values = material ? drawn->valuesFor(*material, subMesh) : drawn->values();
        // Set last, so that the call's values win over the renderer's. This changes only the local
        // block, not the renderer.
        values.set(block);
        drawNow({drawn->mesh(), subMesh}, {&placement, 1}, material, pass, &values);
    });
}

void CommandList::drawInstanced(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass,
                                std::span<const Matrix4> placements, const PropertyBlock& block) {
    constexpr std::size_t most = 1023;
    // Checked while writing down, so that the caller gets the error and not whoever executes the
    // list.
    if (placements.size() > most)
        throw ArgumentError(format("{0} instances are too many for one draw", placements.size()));
    // A span only looks at the caller's memory, so the placements are copied into the closure.
    add([=, placements = std::vector(placements.begin(), placements.end())] {
        if (mesh) drawNow({mesh, subMesh}, placements, material, pass, &block);
    });
}

void CommandList::drawMany(const Asset<Mesh>& mesh, int subMesh, const Asset<Material>& material, int pass, int count,
                           const PropertyBlock& block) {
    // One default placement makes one record, which is drawn count times. No list of placements is
    // needed, and the limit of drawInstanced does not apply.
    add([=] {
        const Matrix4 placement;
        if (mesh) drawNow({.mesh = mesh, .subMesh = subMesh, .times = count}, {&placement, 1}, material, pass, &block);
    });
}

void CommandList::drawVertices(const Matrix4& placement, const Asset<Material>& material, int pass, Topology topology,
                               int vertices, int count, const PropertyBlock& block) {
    // The empty mesh makes the helper go by the number of vertices; with 0 vertices nothing is
    // drawn.
    add([=] { drawNow({{}, 0, topology, vertices, count}, {&placement, 1}, material, pass, &block); });
}

// Copies

void CommandList::blit(const TextureName& source, const TextureName& target, const Asset<Material>& material, int pass,
                       const TextureRegion& to) {
    add([=] {
        // Made at the first blit that runs and kept for all later ones.
        static const auto copy = makeAsset<Material>(Shader::find("Copy"));
        Drawing& drawing = Drawing::instance();
        const Asset<Texture> from = source.texture();
        const Asset<RenderTarget> filled = targetOf(target);
        // The target takes over this mark from its source, since it now holds that source's
        // picture; without a source the mark is cleared.
        TextureOnGpu::of(*filled).multiplied = from && TextureOnGpu::of(*from).multiplied;
        drawing.setTarget({filled, to.level, to.slice}, nullptr);
        // Comes after setTarget, so that the part asked for is what holds for the draw. A negative
        // width means the whole target.
        if (to.width >= 0) drawing.setViewport(to.x, to.y, to.width, to.height);
        // Kept to be put back after the draw, so later draws still have their view. The target is
        // not put back: what follows draws into the blit's target until another is set.
        const ViewConstants before = drawing.view();
        // The mesh already reaches from -1 to 1, so default matrices leave its corners on those of
        // the picture.
        drawing.setView(Matrix4(), Matrix4());
        PropertyBlock block;
        if (from) block.set("_MainTex", from);
        const Matrix4 placement;
        // The pass counts only for a given material; the built-in copy uses its pass 0.
        drawNow({wholePictureMesh()}, {&placement, 1}, material ? material : copy, material ? pass : 0, &block);
        drawing.setView(before);
    });
}

void CommandList::copy(const TextureName& source, const TextureRegion& from, const TextureName& target,
                       const TextureRegion& to) {
    add([=] {
        const Asset<Texture> here = source.texture(), there = target.texture();
        if (!here || !there) throw ArgumentError("there is no such texture to copy");
        const DriverTime driver;
        // A negative size means the whole source level: a width of 256 at level 2 gives 64, and
        // never less than 1. The size in the target's region is not read.
        const int width = from.width < 0 ? std::max(1, here->width() >> from.level) : from.width;
        const int height = from.height < 0 ? std::max(1, here->height() >> from.level) : from.height;
        // For an uncompressed format blockBytes is the size of one texel, so 16 means 128 bits.
        // Such texels each hold a finished block, and nothing is compressed here.
        if (there->format().compressed() && !here->format().compressed() && here->format()->blockBytes == 16)
            return copyIntoBlocks(here, from, width, height, there, to);
        glCopyImageSubData(readable(*here), TextureOnGpu::targetOf(*here), from.level, from.x, from.y, from.slice,
                           readable(*there), TextureOnGpu::targetOf(*there), to.level, to.x, to.y, to.slice, width,
                           height, 1);
    });
}

void CommandList::makeLevels(const TextureName& texture) {
    add([=] {
        const DriverTime driver;
        if (const auto found = texture.texture()) glGenerateTextureMipmap(readable(*found));
    });
}

// State

void CommandList::setTexture(const Asset<ComputeShader>& shader, int kernel, PropertyId id, const TextureName& texture,
                             int level) {
    // The texture is looked up when the command runs, so a temporary taken earlier in the list is
    // found. The setting stays with the shader afterwards, for dispatches outside this list too.
    add([=] { shader->setTexture(kernel, id, texture.texture(), level); });
}
void CommandList::setBuffer(const Asset<ComputeShader>& shader, int kernel, PropertyId id,
                            const Asset<GpuBuffer>& buffer) {
    add([=] { shader->setBuffer(kernel, id, buffer); });
}
void CommandList::dispatch(const Asset<ComputeShader>& shader, int kernel, int groupsX, int groupsY, int groupsZ) {
    add([=] { shader->dispatch(kernel, groupsX, groupsY, groupsZ); });
}

void CommandList::takeTemporary(PropertyId name, const RenderTargetDescription& description) {
    add([=] {
        // The first use of a name makes an empty entry here; later uses find the old target, which
        // is given back before the entry takes the new one.
        Asset<RenderTarget>& place = temporaries()[name.number()];
        RenderTarget::giveBack(place);
        place = RenderTarget::temporary(description);
        globalProperties().set(name, Asset<Texture>(place));
    });
}

void CommandList::giveBackTemporary(PropertyId name) {
    add([=] {
        const auto found = temporaries().find(name.number());
        if (found == temporaries().end()) return;
        RenderTarget::giveBack(found->second);
        temporaries().erase(found);
        // Empties the global name too, or shaders would go on reading a target that is no longer
        // held under it.
        globalProperties().set(name, Asset<Texture>());
    });
}

void CommandList::beginScope(std::string_view name) {
    // Copies the name, as the caller's text may be gone when the list runs. Each scope needs its
    // endScope, since the driver keeps them as a stack.
    add([name = std::string(name)] {
        glPushDebugGroup(GL_DEBUG_SOURCE_APPLICATION, 0, GLsizei(name.size()), name.data());
    });
}
void CommandList::endScope() {
    add([] { glPopDebugGroup(); });
}

} // namespace stage
