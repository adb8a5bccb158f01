// The road that everything takes to the graphics device: a target, a view, and draws with their materials.
#pragma once
#include "stage/graphics/internal/light_grid.h"
#include "stage/graphics/internal/on_gpu.h"
#include "stage/graphics/internal/shader_source.h"
#include "stage/graphics/internal/stream_buffer.h"
#include <chrono>
#include <functional>
#include <optional>

namespace stage {

// A picture inside a target.
struct TargetPart {
    Asset<RenderTarget> target;
    int level = 0;
    int slice = 0;
};

// Inside the box, surfaces mirror this cube, and may have a light of their own from all sides.
struct ReflectionBox {
    Vector4 middle;     // w: number of the cube, or -1
    Vector4 reach;      // half its size; w: how far outside it still shows, ever less
    Vector4 eye;        // where the cube was taken; w: 1 when things are as far away as the box
    Vector4 light;      // x: how bright the cube is; y: 1 when there is a light of its own
    Vector4 ambient[9]; // that one
};

// Laid out as the block `View` in assets/shaders/view.glsl.
struct ViewConstants {
    Matrix4 view, projection;
    Vector4 viewer;      // position
    Vector4 size;        // of the picture in pixels, and 1 / size
    Vector4 time;        // scaled seconds; of the last frame
    Vector4 fog;         // start, 1 / length, 1 when on
    Vector4 fogColor;    // linear, like all light here
    Vector4 ambient[9];  // harmonics
    Vector4 shadow;      // number of maps, strength, 1 when soft, the sun's number among the lights
    Vector4 shadowEnds;  // the depth up to which each map reaches
    Vector4 shadowSteps; // how far surfaces step out of their own shadow
    Matrix4 shadowMaps[4];
    Vector4 lightStart, lightScale, lightCells; // see `LightGrid`
    Vector4 reflections;                        // number of boxes, brightness of the cube 0 outside of them or -1
    ReflectionBox reflectionBoxes[8];
    LightRecord sun; // the first of the lights, if it shines
};

// What is drawn into, how it is looked at, and in which light.
struct Aim {
    TargetPart color{};
    Asset<RenderTarget> depth{};
    Rect viewport{};
    ViewConstants view{};
    std::shared_ptr<const LightGrid> lights{};
};

struct DrawCall {
    const Material& material;
    int pass = 0;
    const PropertyBlock* block = nullptr;

    // Part of a mesh, or no mesh at all.
    Mesh* mesh = nullptr;
    int subMesh = 0;
    Topology topology = Topology::triangles;
    int vertices = 0;

    // Numbers of the records of its instances, as 32 bits each. Above 1 time, the shader tells those of the last apart.
    StreamBuffer::Piece order{};
    int records = 1, times = 1;
    // Or a kernel has chosen them: their numbers, and arguments with how many there are, see `CommandList::drawChosen`.
    const GpuBuffer *chosen = nullptr, *arguments = nullptr;
    int argument = 0;
    bool mirrored = false, twoSided = false;
    bool depthIsThere = false; // another pass has written it

    bool bindsLike(const DrawCall& other) const {
        const bool noValues = (!block || block->empty()) && (!other.block || other.block->empty());
        return &material == &other.material && pass == other.pass && noValues && mirrored == other.mirrored &&
               twoSided == other.twoSided && depthIsThere == other.depthIsThere;
    }
};

class Drawing {
public:
    static Drawing& instance();

    // Colour or depth may be missing; depth may be that of another target.
    void setTarget(const TargetPart& color, const Asset<RenderTarget>& depth);
    void setViewport(int x, int y, int width, int height);
    void clear(const Color* color, const float* depth);
    void setView(const ViewConstants& view);
    void setView(const Matrix4& view, const Matrix4& projection); // the rest stays
    const ViewConstants& view() const { return m_aim.view; }
    void setLights(std::shared_ptr<const LightGrid> lights);
    // All of the above.
    Aim aim() const { return m_aim; }
    void setAim(const Aim& aim);
    // Another number whenever any of it was set: whoever finds the number that he left need not set it again.
    std::uint64_t state() const { return m_state; }

    // `again`: right after a call that this one `bindsLike`.
    void draw(const DrawCall& call, bool again = false);

    // Binds what a program names, from the first that has it: block, material, globals, defaults. Images, which it may
    // write, are the top level of their texture unless told otherwise.
    void bindNames(const Program& program, const PropertyBlock* block, const PropertyBlock* values,
                   const Shader* shader, const std::function<int(PropertyId)>& imageLevels = {});

private:
    Drawing();
    bool bind(const DrawCall& call);
    GLuint readable(Texture& texture);
    void setState(const Shader& shader, std::span<const Vector4> uniforms, const DrawCall& call);
    void drawShape(const DrawCall& call);
    void needQuads(int count);
    void beginEarly();

    // What a pass says beside its program.
    struct PassState {
        GLenum culled, front, fill; // 0: draws both sides
        GLenum depthTest;
        bool depthWrite;
        GLenum stencilTest;
        GLint stencil;
        GLuint stencilRead, stencilWrite;
        GLenum stencilFail, stencilDepthFail, stencilPass;
        GLenum source, destination;
        int colorMask;

        bool operator==(const PassState&) const = default;
    };

    GlName m_framebuffer, m_noMesh, m_quadCorners;
    int m_quads = 0;
    const bool m_onProcessor;
    std::chrono::steady_clock::time_point m_begun; // what was asked for until then
    GLsync m_piece = nullptr;                      // signals that its pixels are there
    Aim m_aim;
    std::uint64_t m_state = 1; // 0: nobody has left it so
    ShaderValues m_own;        // of a call with a block; its memory serves the next one
    // Of what was bound last.
    std::optional<PassState> m_passState;
    bool m_writes = false;     // images or buffers
    bool m_repeatable = false; // it holds for further calls
};

// The texture as shaders read it.
GLuint readable(Texture& texture);

// The part is stretched where it must. With the stencil, a driver that draws on the processor may copy both on this
// thread, and wait for all it has to draw.
void copyDepth(RenderTarget& from, RenderTarget& to, const Rect& part, bool stencil);

} // namespace stage
