/*
 * Carries out draws on OpenGL and remembers what is set, to spare the driver repeated work. The
 * setters for target, viewport, view and lights change OpenGL and `m_aim` together, so that
 * `setAim` can bring back an earlier state. `draw` calls `bind`, which finds the program, lays the
 * block's values over the material's, and sets pass state, textures, buffers and uniforms; then it
 * binds the record numbers and `drawShape` issues the call. A caller that changes only mesh and
 * records can ask to skip `bind`, which is granted if the last one left `m_repeatable` set.
 */
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/debug_view.h"
#include "stage/graphics/gpu.h"
#include "stage/graphics/internal/frame_counting.h"
#include "stage/graphics/internal/instances.h"
#include "stage/graphics/shader_globals.h"
#include <algorithm>
#include <malloc.h>
#include <map>
#include <utility>

namespace stage {
namespace {

// The kind of texture that a sampler reads, and whether it compares depths.
struct SamplerKind {
    TextureKind kind = TextureKind::flat;
    bool shadow = false, whole = false;

    // A type that is not listed counts as a flat texture of ordinary numbers without comparison.
    explicit SamplerKind(GLenum type) {
        switch (type) {
        case GL_SAMPLER_2D_SHADOW:
            shadow = true;
            break;
        case GL_SAMPLER_2D_ARRAY_SHADOW:
            shadow = true;
            [[fallthrough]];
        case GL_SAMPLER_2D_ARRAY:
            kind = TextureKind::array;
            break;
        case GL_SAMPLER_3D:
            kind = TextureKind::volume;
            break;
        case GL_SAMPLER_CUBE:
            kind = TextureKind::cube;
            break;
        case GL_SAMPLER_CUBE_MAP_ARRAY:
            kind = TextureKind::cubes;
            break;
        case GL_SAMPLER_CUBE_MAP_ARRAY_SHADOW:
            shadow = true;
            kind = TextureKind::cubes;
            break;
        case GL_UNSIGNED_INT_SAMPLER_2D:
            whole = true;
            break;
        case GL_UNSIGNED_INT_SAMPLER_3D:
            whole = true;
            kind = TextureKind::volume;
            break;
        }
    }
    bool fits(const Texture& texture) const {
        // OpenGL leaves undefined what a sampler for fractions reads from whole numbers, and the
        // other way round, so such a texture has to be replaced.
        return texture.kind() == kind && whole == texture.format().wholeNumbers();
    }
};

Asset<Texture> standardTexture(std::string_view name) {
    if (name == "white") return Texture::white();
    if (name == "black") return Texture::black();
    if (name == "red") return Texture::red();
    if (name == "bump") return Texture::flatNormal();
    // A name that is not listed gives grey.
    return Texture::grey();
}

// One pixel of the default's colour, of the kind that the sampler wants.
Asset<Texture> standIn(std::string_view name, const SamplerKind& wanted) {
    if (wanted.kind == TextureKind::flat && !wanted.whole && !wanted.shadow) return standardTexture(name);
    const Asset<Texture> color = standardTexture(name);
    static std::map<std::tuple<const Texture*, TextureKind, bool, bool>, Asset<Texture>> made;
    // A reference into the map: assigning to it below is what keeps the new texture for the next
    // time.
    Asset<Texture>& texture = made[{color.get(), wanted.kind, wanted.whole, wanted.shadow}];
    if (texture) return texture;
    if (wanted.shadow) {
        const auto target =
            makeAsset<RenderTarget>(RenderTargetDescription{.depthBits = 16,
                                                            .format = GraphicsFormat::none,
                                                            .kind = wanted.kind,
                                                            .slices = wanted.kind == TextureKind::cubes ? 6 : 1});
        // The samplers compare with "less or equal", so against a depth of 1 every test passes and
        // nothing lies in shadow.
        const float far = 1;
        glClearTexImage(TextureOnGpu::of(*target).texture, 0, GL_DEPTH_COMPONENT, GL_FLOAT, &far);
        return texture = target;
    }
    TextureDescription description{.kind = wanted.kind, .slices = wanted.kind == TextureKind::cubes ? 6 : 1};
    if (wanted.whole) description.format = GraphicsFormat::RGBA8Integer;
    texture = makeAsset<Texture>(description);
    // Every slice needs the pixel, for a cube all six faces.
    if (!wanted.whole)
        for (int slice = 0; slice < texture->slices(); ++slice) texture->setBytes(color->bytes(), 0, slice);
    return texture;
}

GLuint samplerFor(const Texture& texture, int anisotropy, bool shadow) {
    const bool levels = texture.levels() > 1;
    // Whole numbers cannot be blended: with a linear filter OpenGL treats such a texture as
    // incomplete.
    const Filter filter = texture.format().wholeNumbers() ? Filter::point : texture.filter;
    static std::map<std::tuple<Wrap, Filter, int, bool, bool>, GlName> made;
    // Textures with the same settings share one sampler, and one texture can be read with
    // comparison here and without it there, since the settings are not part of the texture.
    GlName& sampler = made[{texture.wrap, filter, anisotropy, levels, shadow}];
    if (sampler) return sampler;

    GLuint name;
    glCreateSamplers(1, &name);
    sampler = GlName(GlKind::sampler, name);
    const GLint wraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT, GL_MIRROR_CLAMP_TO_EDGE};
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glSamplerParameteri(name, side, wraps[std::clamp(int(texture.wrap), 0, 3)]);
    const bool point = filter == Filter::point;
    glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER, point ? GL_NEAREST : GL_LINEAR);
    // Without further levels the filter must not ask for them. With them, point takes the nearest
    // level, trilinear blends two, and the rest blends pixels inside of the nearest one.
    const GLint small = !levels                       ? point ? GL_NEAREST : GL_LINEAR
                        : point                       ? GL_NEAREST_MIPMAP_NEAREST
                        : filter == Filter::trilinear ? GL_LINEAR_MIPMAP_LINEAR
                                                      : GL_LINEAR_MIPMAP_NEAREST;
    glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, small);
    if (anisotropy > 1) glSamplerParameterf(name, 0x84FE /* anisotropy */, float(std::min(anisotropy, 16)));
    if (shadow) {
        glSamplerParameteri(name, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glSamplerParameteri(name, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
    return sampler;
}

GLenum blendFactor(int number) {
    constexpr GLenum factors[] = {GL_ZERO,
                                  GL_ONE,
                                  GL_SRC_COLOR,
                                  GL_ONE_MINUS_SRC_COLOR,
                                  GL_DST_COLOR,
                                  GL_SRC_ALPHA,
                                  GL_ONE_MINUS_DST_COLOR,
                                  GL_DST_ALPHA,
                                  GL_ONE_MINUS_DST_ALPHA,
                                  GL_SRC_ALPHA_SATURATE,
                                  GL_ONE_MINUS_SRC_ALPHA};
    // The number is the place in the table: 5 is GL_SRC_ALPHA, 10 is GL_ONE_MINUS_SRC_ALPHA.
    // Others count as GL_ONE.
    return number >= 0 && number < int(std::size(factors)) ? factors[number] : GL_ONE;
}

GLenum comparison(int number) {
    constexpr GLenum tests[] = {GL_NEVER, GL_LESS, GL_EQUAL, GL_LEQUAL, GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
    // Counted from 1, so 4 is GL_LEQUAL; 0 and numbers beyond 8 give that too.
    return number >= 1 && number <= 8 ? tests[number - 1] : GL_LEQUAL;
}

GLenum stencilChange(int number) {
    constexpr GLenum changes[] = {GL_KEEP, GL_ZERO,   GL_REPLACE,   GL_INCR,
                                  GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
    return number >= 0 && number < int(std::size(changes)) ? changes[number] : GL_KEEP;
}

void countUsed(Texture& texture) {
    FrameStats& stats = countedStats();
    // The exchange notes this frame and returns the one before it, so a texture bound ten times in
    // a frame counts once.
    if (std::exchange(TextureOnGpu::of(texture).lastFrame, stats.number) == stats.number) return;
    ++stats.usedTextures;
    stats.usedTextureBytes += texture.description().bytes();
}

// Triangles share vertices: they have more corners than there are.
void countDraw(GLenum mode, int corners, std::int64_t vertices, int instances) {
    FrameStats& stats = countedStats();
    // A cube of 36 corners and 24 vertices with 10 instances adds one batch, 10 draw calls, 240
    // vertices and 120 triangles. Other shapes than separate triangles add no triangles.
    const auto count = [&](FrameStats::Draws& draws) {
        ++draws.batches;
        draws.drawCalls += instances;
        draws.vertices += vertices * instances;
        if (mode == GL_TRIANGLES) draws.triangles += std::int64_t(corners / 3) * instances;
    };
    count(stats.all);
    if (instances > 1) count(stats.instanced);
}

// A target without colour is its own depth.
GLuint depthOf(RenderTarget& target) {
    const TextureOnGpu& onGpu = TextureOnGpu::of(target);
    return target.format() ? onGpu.depth : onGpu.texture;
}

} // namespace

GLuint readable(Texture& texture) {
    TextureOnGpu& onGpu = TextureOnGpu::of(texture);
    onGpu.resolve(texture);
    return onGpu.texture;
}

void copyDepth(RenderTarget& from, RenderTarget& to, const Rect& part, bool stencil) {
    const GLuint source = depthOf(from), target = depthOf(to);
    if (!source || !target) return;
    const DriverTime driver;
    ++countedStats().targetChanges;
    const GlName reads = GlName::framebuffer(), writes = GlName::framebuffer();
    glNamedFramebufferTexture(reads, GL_DEPTH_STENCIL_ATTACHMENT, source, 0);
    glNamedFramebufferTexture(writes, GL_DEPTH_STENCIL_ATTACHMENT, target, 0);
    // All of the source is stretched over the part. OpenGL allows no filter but the nearest for
    // depth and stencil.
    glBlitNamedFramebuffer(reads, writes, 0, 0, from.width(), from.height(), toInt(part.x), toInt(part.y),
                           toInt(part.max().x), toInt(part.max().y),
                           GL_DEPTH_BUFFER_BIT | (stencil ? GL_STENCIL_BUFFER_BIT : 0), GL_NEAREST);
}

Drawing::Drawing()
    : m_framebuffer(GlName::framebuffer())
    , m_noMesh(GlName::vertexArray())
    , m_onProcessor(drawsOnProcessor(reinterpret_cast<const char*>(glGetString(GL_RENDERER)))) {
    // Such a driver takes and gives back many megabytes for each picture: as the system has to empty them each time,
    // that took a third of this thread's time.
    if (m_onProcessor) {
        ::mallopt(M_MMAP_THRESHOLD, 32 << 20);
        ::mallopt(M_TRIM_THRESHOLD, 512 << 20);
    }
    // Stays bound: `setTarget` only exchanges what is attached to it.
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    glEnable(GL_DEPTH_TEST); // off would also keep depth from being written
    glEnable(GL_STENCIL_TEST);
    // What shaders read of a channel that the mesh lacks.
    glVertexAttrib4f(int(VertexChannel::normal), 0, 0, -1, 0);
    glVertexAttrib4f(int(VertexChannel::tangent), 1, 0, 0, 1);
    glVertexAttrib4f(int(VertexChannel::color), 1, 1, 1, 1);
    glVertexAttrib4f(int(VertexChannel::boneWeights), 0, 0, 0, 0);
}

Drawing& Drawing::instance() {
    // Comes first, since the constructor already makes OpenGL objects.
    needGl();
    static Drawing& drawing = *new Drawing; // outlives everything that may draw
    return drawing;
}

// Target

void Drawing::setTarget(const TargetPart& color, const Asset<RenderTarget>& depth) {
    const DriverTime driver;
    ++countedStats().targetChanges;
    ++m_state;
    m_aim.color = color;
    m_aim.depth = depth;
    const Asset<RenderTarget>& target = color.target;
    const auto attach = [this](GLenum point, GLuint texture, int level, int slice, bool slices) {
        if (slices)
            glNamedFramebufferTextureLayer(m_framebuffer, point, texture, level, slice);
        else
            glNamedFramebufferTexture(m_framebuffer, point, texture, level);
    };
    const bool drawsColor = target && target->format();
    GLuint colorName = 0, depthName = 0;
    bool stencil = false;
    if (drawsColor) {
        TextureOnGpu& onGpu = TextureOnGpu::of(*target);
        // With several samples the drawing goes to a name of its own, and the texture is out of
        // date until it is resolved. The mark makes `readable` do that.
        colorName = onGpu.samples ? onGpu.samples : onGpu.texture;
        onGpu.unresolved = bool(onGpu.samples);
    }
    // A name of 0 detaches the colour of the last target. Slices are named only for targets that
    // have them; a flat one is attached as a whole.
    attach(GL_COLOR_ATTACHMENT0, colorName, colorName ? color.level : 0, color.slice,
           drawsColor && target->kind() != TextureKind::flat);

    const bool isDepth = target && !drawsColor;
    // A target without colour takes the place of the depth, and the `depth` passed in is then not
    // attached.
    if (const Asset<RenderTarget>& own = isDepth ? target : depth) {
        depthName = depthOf(*own);
        stencil = own->depthBits() > 16;
    }
    // Both are detached first: a depth of 16 bits fills only the depth point, and the last
    // target's stencil would stay beside it.
    glNamedFramebufferTexture(m_framebuffer, GL_DEPTH_STENCIL_ATTACHMENT, 0, 0);
    if (depthName)
        attach(stencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, depthName, isDepth ? color.level : 0,
               color.slice, isDepth && target->kind() != TextureKind::flat);
    glNamedFramebufferDrawBuffer(m_framebuffer, drawsColor ? GL_COLOR_ATTACHMENT0 : GL_NONE);

    // The viewport covers the whole level: level 3 of a target 1024 wide is 128 wide, and no side
    // goes below 1. So a viewport of one's own has to be set after the target.
    const Texture* sized = target ? static_cast<Texture*>(target.get()) : depth.get();
    if (sized)
        setViewport(0, 0, std::max(1, sized->width() >> color.level), std::max(1, sized->height() >> color.level));
}

void Drawing::setViewport(int x, int y, int width, int height) {
    ++m_state;
    m_aim.viewport = {float(x), float(y), float(width), float(height)};
    // OpenGL refuses negative sizes and would keep the old viewport, so they become 0.
    glViewport(x, y, std::max(width, 0), std::max(height, 0));
    glScissor(x, y, std::max(width, 0), std::max(height, 0));
}

void Drawing::clear(const Color* color, const float* depth) {
    const DriverTime driver;
    // The masks count for clearing too, and the viewport bounds it.
    m_passState.reset();
    // Clearing heeds the scissor box but not the viewport; `setViewport` keeps both the same.
    glEnable(GL_SCISSOR_TEST);
    if (color && m_aim.color.target && m_aim.color.target->format()) {
        glColorMask(true, true, true, true);
        if (m_aim.color.target->format().wholeNumbers()) {
            // Whole-number targets need their own call, and their values are taken as they are,
            // without conversion to linear light.
            const GLuint whole[] = {GLuint(color->r), GLuint(color->g), GLuint(color->b), GLuint(color->a)};
            glClearBufferuiv(GL_COLOR, 0, whole);
        } else {
            const Color linear = toLinear(*color);
            glClearBufferfv(GL_COLOR, 0, &linear.r);
        }
    }
    if (depth) {
        glDepthMask(true);
        glStencilMask(~0u);
        // Clears the stencil to 0 along with the depth, which is why its mask is opened too.
        glClearBufferfi(GL_DEPTH_STENCIL, 0, *depth, 0);
    }
    // Left on, it would go on cutting draws and copies to this box.
    glDisable(GL_SCISSOR_TEST);
}

void Drawing::setView(const ViewConstants& view) {
    ++m_state;
    m_aim.view = view;
    // Each view gets a piece of its own, so that draws issued before it can still read theirs.
    const auto piece = StreamBuffer::instance().take(sizeof view);
    std::memcpy(piece.memory, &view, sizeof view);
    glBindBufferRange(GL_UNIFORM_BUFFER, viewBinding, piece.buffer, GLintptr(piece.offset), sizeof view);
}

void Drawing::setView(const Matrix4& view, const Matrix4& projection) {
    ViewConstants changed = m_aim.view;
    changed.view = view;
    changed.projection = projection;
    // The inverse takes the origin of view space back to the world, and that is where the viewer
    // stands. The other constants stay as they were.
    const Vector3 viewer = view.inverse().point({});
    changed.viewer = {viewer.x, viewer.y, viewer.z, 1};
    setView(changed);
}

void Drawing::setLights(std::shared_ptr<const LightGrid> lights) {
    ++m_state;
    // Held here, so that the textures live as long as they may be read. The grid must not be null,
    // which `setAim` checks before it calls.
    m_aim.lights = std::move(lights);
    glBindTextureUnit(lightsUnit, m_aim.lights->lights.texture);
    glBindTextureUnit(lightListsUnit, m_aim.lights->lists.texture);
}

void Drawing::setAim(const Aim& aim) {
    // Sets the viewport to the whole level, so the wanted one follows. `aim` has to be a copy and
    // not `m_aim` itself, whose viewport is overwritten here.
    setTarget(aim.color, aim.depth);
    const Rect& part = aim.viewport;
    setViewport(toInt(part.x), toInt(part.y), toInt(part.width), toInt(part.height));
    setView(aim.view);
    if (aim.lights) setLights(aim.lights);
}

// Draws

// A picture of itself shows what has been drawn so far. More will be: one with several samples must be resolved again.
GLuint Drawing::readable(Texture& texture) {
    const GLuint name = stage::readable(texture);
    // Only the colour of the current target needs care: OpenGL leaves undefined what a draw reads
    // from the texture that it draws into.
    if (&texture != m_aim.color.target.get() || !texture.format()) return name;
    // The next draw has to see this one's result, so it must go through `bind` again.
    m_repeatable = false;
    TextureOnGpu& onGpu = TextureOnGpu::of(texture);
    onGpu.unresolved = bool(onGpu.samples);
    // With several samples the resolved texture is not the one being drawn into and can be read
    // directly.
    if (onGpu.samples || texture.kind() != TextureKind::flat || texture.levels() > 1) return name;
    RenderTargetDescription description = m_aim.color.target->description();
    // Only colour is copied, so the copy does without depth.
    description.depthBits = 0;
    const DriverTime driver;
    const auto copy = RenderTarget::temporary(description);
    const GLuint copied = TextureOnGpu::of(*copy).texture;
    glCopyImageSubData(name, GL_TEXTURE_2D, 0, 0, 0, 0, copied, GL_TEXTURE_2D, 0, 0, 0, 0, texture.width(),
                       texture.height(), 1);
    RenderTarget::giveBack(copy); // nobody takes it before the draw
    return copied;
}

void Drawing::bindNames(const Program& program, const PropertyBlock* block, const PropertyBlock* values,
                        const Shader* shader, const std::function<int(PropertyId)>& imageLevels) {
    // Looks in the block, then the material, then the globals; the first that has an entry wins.
    const auto find = [&](auto own, PropertyId id) {
        decltype((values->*own)(id)) found = nullptr;
        for (const PropertyBlock* level : {block, values, &std::as_const(globalProperties())})
            if (level && !found) found = (level->*own)(id);
        return found;
    };
    for (const Program::Slot& slot : program.textures) {
        const SamplerKind wanted(slot.type);
        const Asset<Texture>* found = find(&PropertyBlock::ownTexture, slot.id);
        Asset<Texture> texture = found ? *found : nullptr;
        // Each sampler gets a texture that suits it, so neither a missing texture nor one of the
        // wrong kind stops the draw.
        if (!texture || !wanted.fits(*texture)) {
            const ShaderProperty* property = shader ? shader->property(slot.id) : nullptr;
            texture = standIn(property ? std::string_view(property->texture) : "", wanted);
        }
        // This is the member and not the free function, as the texture may be the current target.
        glBindTextureUnit(slot.unit, readable(*texture));
        countUsed(*texture);
        // On the processor it takes as long as the texture is stretched: for a triangle seen from its edge, for ever.
        const int anisotropy = m_onProcessor ? 1 : texture->anisotropy;
        glBindSampler(slot.unit, samplerFor(*texture, anisotropy, wanted.shadow));
    }
    for (const Program::Slot& slot : program.images) {
        const Asset<Texture>* found = find(&PropertyBlock::ownTexture, slot.id);
        if (!found || !*found) continue;
        Texture& texture = **found;
        const int picture = imageLevels ? imageLevels(slot.id) : 0;
        // All layers are bound, so that a shader can write a whole array or volume; without
        // `imageLevels` it is level 0.
        glBindImageTexture(slot.unit, TextureOnGpu::of(texture).writable(texture), picture, true, 0, GL_READ_WRITE,
                           texture.format()->gl[0]);
    }
    const auto bindBuffers = [&](const std::vector<Program::Slot>& slots, GLenum target) {
        for (const Program::Slot& slot : slots) {
            const Asset<GpuBuffer>* found = find(&PropertyBlock::ownBuffer, slot.id);
            if (found && *found)
                BufferOnGpu::bind(target, slot.unit, **found);
            else
                glBindBufferBase(target, slot.unit, 0);
        }
    };
    bindBuffers(program.buffers, GL_SHADER_STORAGE_BUFFER);
    bindBuffers(program.constants, GL_UNIFORM_BUFFER);
}

void Drawing::setState(const Shader& shader, std::span<const Vector4> uniforms, const DrawCall& call) {
    const ShaderPass& pass = shader.passes[call.pass];
    const auto read = [&](const StateValue& value) {
        const ShaderProperty* property = value.property ? shader.property(*value.property) : nullptr;
        // A state can follow a property, but only one that has a default and is the same for all
        // instances, as one draw has one state. Otherwise the fixed number holds.
        const bool uniform = property && !property->perInstance && !property->standard.empty();
        return toInt(uniform ? uniforms[property->slot].x : value.number);
    };
    // Surfaces of the world may be shown as edges, or as so many layers.
    const DebugMode debug = debugMode();
    // Passes that write no colour, such as those for depth alone, keep their usual state, as do
    // shaders without the keyword.
    const bool surface =
        debug != DebugMode::none && read(pass.colorMask) != 0 && std::ranges::count(shader.keywords, "_DEBUG_VIEW") > 0;
    // Layers add up with factors of one and pass every depth test, so that hidden ones count too.
    const bool layers = surface && debug == DebugMode::overdraw;
    const int cull = read(pass.cull), mask = read(pass.colorMask);
    // Mirroring turns the order of corners around, and doing it twice undoes that. A mirrored
    // thing in a plain view has its front counterclockwise; in a mirrored view it is clockwise
    // again.
    const bool viewMirrors = m_aim.view.view.mirrors() != m_aim.view.projection.mirrors();
    const PassState wanted{
        .culled = GLenum(call.twoSided || (cull != 1 && cull != 2) ? 0
                         : cull == 1                               ? GL_FRONT
                                                                   : GL_BACK),
        .front = GLenum(call.mirrored != viewMirrors ? GL_CCW : GL_CW),
        .fill = GLenum(read(pass.edges) || (surface && debug == DebugMode::wireframe) ? GL_LINE : GL_FILL),
        .depthTest = layers ? GL_ALWAYS : comparison(read(pass.depthTest)),
        .depthWrite = read(pass.depthWrite) != 0 && !call.depthIsThere,
        .stencilTest = comparison(read(pass.stencilTest)),
        .stencil = read(pass.stencil),
        .stencilRead = GLuint(read(pass.stencilRead)),
        .stencilWrite = GLuint(read(pass.stencilWrite)),
        .stencilFail = stencilChange(read(pass.stencilFail)),
        .stencilDepthFail = stencilChange(read(pass.stencilDepthFail)),
        .stencilPass = stencilChange(read(pass.stencilPass)),
        .source = blendFactor(layers ? 1 : read(pass.source)),
        .destination = blendFactor(layers ? 1 : read(pass.destination)),
        .colorMask = mask,
    };
    // This holds only while nobody else changes these settings: `clear` does, and so forgets the
    // state.
    if (m_passState == wanted) return;
    m_passState = wanted;

    const auto enable = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
    enable(GL_CULL_FACE, wanted.culled != 0);
    if (wanted.culled) glCullFace(wanted.culled);
    glFrontFace(wanted.front);
    glPolygonMode(GL_FRONT_AND_BACK, wanted.fill);
    glDepthFunc(wanted.depthTest);
    glDepthMask(wanted.depthWrite);
    glStencilFunc(wanted.stencilTest, wanted.stencil, wanted.stencilRead);
    glStencilOp(wanted.stencilFail, wanted.stencilDepthFail, wanted.stencilPass);
    glStencilMask(wanted.stencilWrite);
    // One and zero would just replace the colour, so blending is off, and alpha is then replaced
    // as well.
    enable(GL_BLEND, wanted.source != GL_ONE || wanted.destination != GL_ZERO);
    // Alpha tells how much of what lies behind the picture is covered, and that only grows.
    glBlendFuncSeparate(wanted.source, wanted.destination, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // Bits from the lowest: red, green, blue, alpha. 15 writes everything, 7 leaves alpha alone.
    glColorMask(mask & 1, mask & 2, mask & 4, mask & 8);
}

// The corners of numbered quads as triangles.
void Drawing::needQuads(int count) {
    if (count <= m_quads) return;
    // Begins with 1024 quads, so that small draws do not make a new buffer each time a little more
    // is needed.
    m_quads = std::max(count, 1024);
    std::vector<std::uint32_t> corners;
    // Quad 1 has the vertices 4 to 7 and becomes 4, 5, 6 and 4, 6, 7.
    for (std::uint32_t quad = 0; quad < std::uint32_t(m_quads); ++quad)
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) corners.push_back(quad * 4 + corner);
    m_quadCorners = GlName::buffer();
    glNamedBufferStorage(m_quadCorners, GLsizeiptr(corners.size() * sizeof corners[0]), corners.data(), 0);
    // The vertex array refers to one particular buffer, so the new one has to be attached again.
    glVertexArrayElementBuffer(m_noMesh, m_quadCorners);
}

// A driver that draws on the processor works out all corners on this thread, and the others begin with the pixels once
// a picture is complete. So they get it in pieces, each when they are done with the last: a small piece covers few
// parts of the picture, and leaves most of them without work.
void Drawing::beginEarly() {
    constexpr std::chrono::milliseconds least{1};
    const auto now = std::chrono::steady_clock::now();
    if (!m_onProcessor || now - m_begun < least) return;
    // Asks without waiting. If the last piece is still being worked on, this one goes on growing
    // until a later draw asks again.
    if (m_piece && glClientWaitSync(m_piece, 0, 0) == GL_TIMEOUT_EXPIRED) return;
    // The new fence marks the end of this piece, and the flush sends both on their way. At first
    // there is no old fence, and deleting none is allowed.
    glDeleteSync(std::exchange(m_piece, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0)));
    glFlush();
    m_begun = now;
}

void Drawing::draw(const DrawCall& call, bool again) {
    // `again` promises that everything but mesh and records is as in the last draw. If that bind
    // failed, wrote to memory or read its own target, it is done anew.
    if (!(again && m_repeatable) && !bind(call)) return;
    // The record numbers come from a buffer of the caller's or from the piece that arranging has
    // filled.
    if (call.chosen)
        BufferOnGpu::bind(GL_SHADER_STORAGE_BUFFER, orderBinding, *call.chosen);
    else
        glBindBufferRange(GL_SHADER_STORAGE_BUFFER, orderBinding, call.order.buffer, GLintptr(call.order.offset),
                          GLsizeiptr(call.records * sizeof(std::uint32_t)));
    drawShape(call);
    beginEarly();
    // What shaders write to images and buffers is not seen by later commands on its own, so the
    // next draw has to wait for it.
    if (m_writes) glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

// Everything but mesh and records.
bool Drawing::bind(const DrawCall& call) {
    // Stays false on each early return, so a failed bind cannot be repeated.
    m_repeatable = false;
    const Shader* shader = call.material.shader().get();
    if (!shader || call.pass < 0 || call.pass >= int(shader->passes.size()) || call.records < 1 || call.times < 1)
        return false;
    const Program* program = shader->source->program(call.material, call.pass, call.block);
    if (!program) return false;

    const ShaderValues* values = &MaterialValues::of(call.material);
    if (call.block && !call.block->empty()) {
        // The block's values go over a copy, because the material's own serve other draws. `m_own`
        // is a member, so its memory is used again.
        m_own = *values;
        overlay(*shader, *call.block, m_own.uniforms, m_own.instance);
        values = &m_own;
    }
    m_writes = !program->images.empty() || !program->buffers.empty();
    // Has to come before `bindNames`, which takes it back when the shader reads the current
    // target.
    m_repeatable = !m_writes;
    glUseProgram(program->name);
    setState(*shader, values->uniforms, call);
    bindNames(*program, call.block, &call.material, shader);
    if (!values->uniforms.empty()) {
        const std::span uniforms(values->uniforms);
        const auto piece = StreamBuffer::instance().take(uniforms.size_bytes());
        std::memcpy(piece.memory, uniforms.data(), uniforms.size_bytes());
        glBindBufferRange(GL_UNIFORM_BUFFER, propertiesBinding, piece.buffer, GLintptr(piece.offset),
                          GLsizeiptr(uniforms.size_bytes()));
    }
    glBindTextureUnit(instancesUnit, InstanceRecords::texture());
    ++countedStats().setPassCalls;
    return true;
}

void Drawing::drawShape(const DrawCall& call) {
    // Each record is drawn `times` times: 3 records drawn twice are 6 instances.
    const int instances = call.records * call.times;
    if (call.mesh) {
        const MeshOnGpu& mesh = MeshOnGpu::of(*call.mesh);
        if (call.subMesh < 0 || call.subMesh >= int(mesh.parts.size())) return;
        const MeshOnGpu::Part& part = mesh.parts[call.subMesh];
        const int vertices = call.mesh->subMesh(call.subMesh).vertexCount;
        glBindVertexArray(mesh.vertexArray);
        const DriverTime driver;
        if (call.arguments) {
            const GLuint indices[] = {GLuint(part.count)};
            // OpenGL wants the first index here and not bytes: an offset of 600 is index 300 with
            // short indices and 150 with long ones.
            const GLuint start[] = {GLuint(part.offset / (mesh.indexType == GL_UNSIGNED_SHORT ? 2 : 4)), 0, 0};
            const GLuint buffer = BufferOnGpu::of(*call.arguments);
            // A command has five numbers, 20 bytes, so argument 2 begins at byte 40.
            const GLintptr at = call.argument * 5 * GLintptr(sizeof(GLuint));
            // Index count, then first index, base vertex and base instance are written around the
            // second number. That is the instance count, which is left as it stands in the buffer.
            glNamedBufferSubData(buffer, at, sizeof indices, indices);
            glNamedBufferSubData(buffer, at + 2 * GLintptr(sizeof(GLuint)), sizeof start, start);
            glBindBuffer(GL_DRAW_INDIRECT_BUFFER, buffer);
            glDrawElementsIndirect(part.mode, mesh.indexType, reinterpret_cast<const void*>(at));
            return countDraw(part.mode, part.count, vertices, 1); // nobody knows how many they are
        }
        // Unlike above, the offset is in bytes here.
        glDrawElementsInstanced(part.mode, part.count, mesh.indexType, reinterpret_cast<const void*>(part.offset),
                                instances);
        return countDraw(part.mode, part.count, vertices, instances);
    }
    // This one has no vertices, only the corners of quads, so the shader has to work out positions
    // from the vertex number.
    glBindVertexArray(m_noMesh);
    const GLenum mode = modeOf(call.topology);
    const bool quads = call.topology == Topology::quads;
    // 8 vertices are 2 quads and so 12 corners; vertices left over from a division by 4 are not
    // drawn.
    const int corners = quads ? call.vertices / 4 * 6 : call.vertices;
    const DriverTime driver;
    if (quads) {
        needQuads(call.vertices / 4);
        glDrawElementsInstanced(mode, corners, GL_UNSIGNED_INT, nullptr, instances);
    } else {
        glDrawArraysInstanced(mode, 0, corners, instances);
    }
    // Counts the vertices that were asked for, not the corners, which name some of them twice.
    countDraw(mode, corners, call.vertices, instances);
}

} // namespace stage
