// How surfaces are drawn. A shader is a text file below assets/shaders: a head of data, then GLSL for each stage.
//
//     shader     Vorko/Scene/Base                     more than one line: more than one name
//     queue      2000, RenderType Opaque              and other tags
//     keywords   _ALPHATEST_ON _STATIC_BATCH
//     levels     500 700                              LEVEL is the highest that `shaderDetail` allows, or 0
//     instance   color _MainColor = 1 1 1 1           may differ between objects that are drawn together
//     texture2D  _MainTex = white                     also 2DArray, 3D, Cube; brings _MainTex_ST, scale and offset
//     floats     _Weights = 16                        a list and its length; also vectors
//     buffer     _Lines                               declared in the GLSL, by this name; HAS_Lines when there is one
//     uses       lighting.glsl                        another file's declarations and GLSL, both before its own GLSL
//     pass       lit: cull=_Cull blend=_SrcBlend,_DstBlend depthWrite=_ZWrite depthTest=4
//     pass       mask: stencil=_Stencil stencilTest=8 stencilPass=2      see `ShaderPass`
//     [vertex]
//     ...
//
// What is declared twice, such as by a file that it uses, is as it was declared first.
#pragma once
#include "stage/graphics/property_block.h"
#include <optional>
#include <string>

namespace stage {

enum class PropertyKind { integer, number, vector, color, matrix, numbers, vectors, texture, buffer };

struct ShaderProperty {
    PropertyId id;
    PropertyKind kind = PropertyKind::number;
    std::vector<Vector4> standard{}; // the declared value; a list's length
    std::string texture{};           // what stands in for a missing one: white, black, red, bump, else grey
    std::string sampler{};           // GLSL's name for the texture's kind
    bool perInstance = false;
    int slot = 0; // among those of the instance or the shader
};

// A number, or the property that holds it.
struct StateValue {
    float number = 0;
    std::optional<PropertyId> property{};
};

// The shader file names the values as they are named here, but for `blend=source,destination`.
struct ShaderPass {
    std::string name;
    StateValue cull{2}, depthTest{4}, depthWrite{1}, source{1}, destination{0}, colorMask{15};
    StateValue edges{0}; // 1: of triangles, the edges alone

    // 8 bits a pixel, in targets of more than 16 bits of depth. The test compares the reference with what is there,
    // both cut to the read mask, by the numbers of the depth test. What then becomes of the bits of the write mask,
    // where the test fails, where only that of the depth does, and where both pass: 0 keep, 1 zero, 2 the reference, 3
    // and 4 one more and one less up to the ends, 5 inverted, 6 and 7 one more and one less all round.
    //
    // Whoever marks pixels has bits of its own: 128 what no decal touches, 64 outlines, 32 the sight view, and the
    // lower five count the masks of the UI.
    StateValue stencil{0}, stencilRead{255}, stencilWrite{255}, stencilTest{8};
    StateValue stencilFail{0}, stencilDepthFail{0}, stencilPass{0};
};

// The text behind one or more shaders, and what was compiled from it.
class ShaderSource;

struct ShaderHead {
    int queue = 2000;
    std::vector<std::pair<std::string, std::string>> tags;
    std::vector<std::string> keywords;
    std::vector<int> levels;
    std::vector<ShaderProperty> properties;
    std::vector<ShaderPass> passes;
    int uniformSlots = 0, instanceSlots = 0;

    const ShaderProperty* property(PropertyId id) const;
    std::string_view tag(std::string_view name) const; // "" when missing
    int pass(std::string_view name) const;             // -1 when missing
};

class Shader : public SharedAsset, public ShaderHead {
public:
    // None when there is no shader of that name.
    static Asset<Shader> find(std::string_view name);

    const std::string name;
    const std::shared_ptr<ShaderSource> source;

    Shader(std::string name, ShaderHead head, std::shared_ptr<ShaderSource> source)
        : ShaderHead(std::move(head))
        , name(std::move(name))
        , source(std::move(source)) {}
};

// Of the text of a shader file, one for each of its names. A head that cannot be read is a format error.
std::vector<Asset<Shader>> readShaders(std::string_view text);

} // namespace stage
