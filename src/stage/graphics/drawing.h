// The road that everything takes to the graphics device: a target, a view, and draws with their materials. For the
// source files of this folder only.
#pragma once
#include "stage/graphics/on_gpu.h"
#include "stage/graphics/shader_source.h"
#include "stage/graphics/stream_buffer.h"

namespace stage {

// A picture inside a target.
struct TargetPart {
    Asset<RenderTarget> target;
    int level = 0;
    int slice = 0;
};

// Laid out as the block `View` in assets/shaders/view.glsl.
struct ViewConstants {
    // An instance has a bit for each light that reaches it, and one for shadows.
    static constexpr int mostLights = 16;
    static constexpr std::uint32_t receivesShadows = 1u << 31;

    Matrix4 view, projection, viewProjection;
    Vector4 viewer;      // position
    Vector4 size;        // of the picture in pixels, and 1 / size
    Vector4 time;        // scaled seconds; of the last frame
    Vector4 fog;         // start, 1 / length, 1 when on
    Vector4 fogColor;    // linear, like all light here
    Vector4 ambient[9];  // harmonics
    Vector4 reflection;  // intensity, levels
    Vector4 shadow;      // number of maps, strength, 1 when soft, the sun's number among the lights
    Vector4 shadowEnds;  // the depth up to which each map reaches
    Vector4 shadowSteps; // how far surfaces step out of their own shadow
    Matrix4 shadowMaps[4];
    struct Light {
        Vector4 position;  // w: kind as in `LightType`
        Vector4 direction; // w: range
        Vector4 color;
        Vector4 cone; // cosines of half the outer and the inner angle
    } lights[mostLights];
};

// What differs between the things that are drawn at once: four slots for the placement and the lights, then those of
// the shader.
struct Instances {
    StreamBuffer::Piece values{};
    std::size_t size = 0;
    int count = 1; // above the number of placements, the last one holds for the rest

    // A list in the block has an entry for each. The material has a shader.
    static Instances of(const Material& material, const PropertyBlock* block, std::span<const Matrix4> placements,
                        std::uint32_t lights = ~0u);
    static void write(std::uint8_t* record, const Matrix4& placement, std::uint32_t lights, const Vector4* values,
                      std::size_t slots);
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

    Instances instances{};
    bool mirrored = false, twoSided = false;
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
    const ViewConstants& view() const { return m_view; }

    void draw(const DrawCall& call);

    // Binds what a program names, from the first that has it: block, material, globals, defaults.
    void bindNames(const Program& program, const PropertyBlock* block, const PropertyBlock* values,
                   const Shader* shader);

private:
    Drawing();
    void setState(const Material& material, const ShaderPass& pass, bool mirrored, bool twoSided);
    void needQuads(int count);

    GlName m_framebuffer, m_noMesh, m_quadCorners;
    int m_quads = 0;
    Asset<RenderTarget> m_color, m_depth;
    ViewConstants m_view;
};

// The texture as shaders read it.
GLuint readable(Texture& texture);

} // namespace stage
