/*
 * Builds the GLSL for one variant of a shader and keeps the linked program. program() gathers what
 * sets variants apart, namely pass, detail level and a mask of switches, and looks them up. For a
 * new one it joins the switches, a prelude that declares the properties, the file's parts for the
 * stage and a main function. Prelude and entry have to agree on names and slots, because the entry
 * reads from the instance buffer what the prelude has declared.
 */
#include "stage/graphics/internal/shader_source.h"
#include "stage/core/log.h"
#include "stage/core/text.h"
#include "stage/graphics/internal/on_gpu.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/shader_globals.h"
#include <algorithm>

namespace stage {
namespace {

// A slot has room for four floats. A whole number has the place of the second one.
std::string declaration(const ShaderProperty& property, const std::string& name) {
    const std::string length = std::to_string(property.standard.size());
    switch (property.kind) {
    case PropertyKind::integer:
        return "int " + name;
    case PropertyKind::number:
        return "float " + name;
    case PropertyKind::matrix:
        return "mat4 " + name;
    // In std140 each element of a float array takes up 16 bytes, so every number fills a slot of
    // its own.
    case PropertyKind::numbers:
        return "float " + name + "[" + length + "]";
    case PropertyKind::vectors:
        return "vec4 " + name + "[" + length + "]";
    default:
        return "vec4 " + name;
    }
}

// From the slot that lies so far behind the instance's first.
std::string readInstance(const ShaderProperty& property, int slot) {
    // The integer lies in the second component, and its bits are taken as they are, without a
    // conversion to float.
    if (property.kind == PropertyKind::integer) return format("int(texelFetch(instances, at + {0}).y)", slot);
    return format("floatsAt(instances, at + {0})", slot) + (property.kind == PropertyKind::number ? ".x" : "");
}

// What stands before the file's own text.
std::string prelude(const Shader& shader, GLenum stage) {
    const bool vertex = stage == GL_VERTEX_SHADER;
    // The same declarations leave the vertex stage and enter the fragment stage. They are flat
    // because they hold for a whole instance, and integers cannot be interpolated.
    const std::string passed = std::string("flat ") + (vertex ? "out " : "in ");
    std::string uniforms, instance, samplers;
    for (const ShaderProperty& property : shader.properties) {
        const std::string name(property.id.name());
        if (property.kind == PropertyKind::texture) {
            samplers += "uniform " + property.sampler + " " + name + ";\n";
        } else if (property.kind == PropertyKind::buffer) {
            // Gets no declaration here; program() announces a bound buffer by a HAS switch
            // instead.
            continue;
        } else if (property.perInstance) {
            instance += passed + declaration(property, name) + ";\n";
        } else {
            // A slot has 16 bytes: a number in slot 3 lies at 48, an integer there at 52, its
            // second component.
            const int offset = property.slot * 16 + (property.kind == PropertyKind::integer ? 4 : 0);
            uniforms += format("    layout(offset = {0}) {1};\n", offset, declaration(property, name));
        }
    }
    std::string text = (vertex ? "#define VERTEX\n" : "#define FRAGMENT\n") + samplers + instance;
    // GLSL does not allow a block without members.
    if (!uniforms.empty())
        text +=
            format("layout(std140, binding = {0}) uniform Properties {{\n", int(propertiesBinding)) + uniforms + "};\n";
    text += passed + "uint litBy;\n#ifdef _DEBUG_VIEW\n" + passed + "uint thing;\n#endif\n";
    // Software renderers read a texture several times as fast as a buffer of storage.
    for (const auto& [name, unit] :
         {std::pair("lightLists", lightListsUnit), {"lights", lightsUnit}, {"instances", instancesUnit}})
        text += format("layout(binding = {0}) uniform usamplerBuffer {1};\n", int(unit), name);
    if (vertex)
        text += format("layout(std430, binding = {0}) readonly buffer Order {{ uint order[]; }};\n"
                       "mat4 objectToWorld;\n",
                       int(orderBinding));
    text += withIncludes("#include \"view.glsl\"\n");
    // Lets the compiler count from the file's own first line, as if nothing stood before it.
    return text + "#line 1\n";
}

// What stands behind it.
std::string entry(const Shader& shader, GLenum stage) {
    // The vertex stage finds its instance through the order buffer. A record begins with four
    // slots for the matrix, whose spare fourth numbers hold litBy and the count of parts, and the
    // shader's own slots follow. With 3 of those a record is 7 slots long, so part 2 begins 14
    // behind the first. The part's number is rounded and kept within the count.
    if (stage == GL_FRAGMENT_SHADER) return "\nvoid main() { fragment(); }\n";
    // Of a merged mesh, each part has a record of its own: uv0 has its number.
    std::string text = "\nvoid main() {\n"
                       "    int at = int(order[min(gl_InstanceID, order.length() - 1)]);\n"
                       "    uint parts = texelFetch(instances, at + 1).w;\n"
                       "    if (parts > 0u) at += int(min(uint(max(uv0.z, 0) + 0.5), parts)) * " +
                       std::to_string(4 + shader.instanceSlots) +
                       ";\n"
                       "    objectToWorld = mat4(vec4(floatsAt(instances, at).xyz, 0), "
                       "vec4(floatsAt(instances, at + 1).xyz, 0), vec4(floatsAt(instances, at + 2).xyz, 0), "
                       "vec4(floatsAt(instances, at + 3).xyz, 1));\n"
                       "    litBy = texelFetch(instances, at).w;\n"
                       "#ifdef _DEBUG_VIEW\n"
                       "    thing = uint(at);\n"
                       "#endif\n";
    // Behind the four slots of the matrix: a property in slot 2 is read from at + 6. This comes
    // before vertex(), which may use the values.
    for (const ShaderProperty& property : shader.properties)
        if (property.perInstance && property.kind != PropertyKind::texture)
            text += format("    {0} = {1};\n", property.id.name(), readInstance(property, 4 + property.slot));
    return text + "    vertex();\n}\n";
}

// The parts of the text that belong to a stage; those titled "[both]" belong to all.
std::string partsFor(std::string_view text, std::string_view stage) {
    std::string parts;
    // Text before the first title belongs to no stage.
    bool wanted = false;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n')), title = trimmed(line);
        text.remove_prefix(std::min(text.size(), line.size() + 1));
        // Any line in square brackets counts as a title, so shader code must not have such a line.
        // Both brackets are there, so the name can be cut out even if it is empty.
        if (title.starts_with('[') && title.ends_with(']')) {
            const std::string_view name = title.substr(1, title.size() - 2);
            wanted = name == stage || name == "both";
        } else if (wanted) {
            parts += line;
        }
        parts += '\n'; // so that errors name the line
    }
    return parts;
}

// Whether what lies behind shows through it.
bool blends(const Material& material, const PropertyBlock* block) {
    static const PropertyId source = "_SrcBlend", destination = "_DstBlend";
    // A value in the block goes before the material's, as it does in drawing.
    const auto factor = [&](PropertyId id) {
        return block && !block->own(id).slots.empty() ? block->integer(id) : material.integer(id);
    };
    // One and zero mean that the new colour simply replaces the old.
    return factor(source) != 1 || factor(destination) != 0;
}

// Whether it shows what a camera has drawn.
bool showsMultiplied(const Material& material, const PropertyBlock* block) {
    static const PropertyId picture = "_MainTex";
    // A texture set in the block hides the material's even if it is null; then nothing is shown
    // and the answer is no.
    const Asset<Texture>* shown = block ? block->ownTexture(picture) : nullptr;
    if (!shown) shown = material.ownTexture(picture);
    return shown && *shown && TextureOnGpu::of(**shown).multiplied;
}

} // namespace

const Program* ShaderSource::program(const Material& material, int pass, const PropertyBlock* block) {
    const Shader& shader = *material.shader();
    // Each bit stands for a switch: first the shader's keywords, then its buffers, then one for
    // blending or multiplied colours. With 3 keywords and 2 buffers these are bits 0 to 2, 3 and
    // 4, and 5. All of them have to fit into 64.
    std::uint64_t on = 0;
    for (const auto* keywords : {&material.keywords(), &globalKeywords()})
        for (const std::string& keyword : *keywords) {
            // Keywords that the shader does not list are passed over, so they cause no further
            // variants.
            const auto found = std::ranges::find(shader.keywords, keyword);
            if (found != shader.keywords.end()) on |= 1ull << (found - shader.keywords.begin());
        }
    std::string buffers;
    std::uint64_t bit = 1ull << shader.keywords.size();
    for (const ShaderProperty& property : shader.properties) {
        if (property.kind != PropertyKind::buffer) continue;
        if ((block && block->ownBuffer(property.id)) || material.ownBuffer(property.id)) {
            on |= bit;
            buffers += "#define HAS" + std::string(property.id.name()) + " 1\n";
        }
        // Moves on for unbound buffers too, so that a bit means the same buffer in every variant.
        bit <<= 1;
    }
    // Shadows are drawn several times a frame, and most things need not ask for each pixel whether they cast one, or
    // hide anything.
    const std::string& name = shader.passes[pass].name;
    if ((name == "shadow" || name == "depth") && blends(material, block)) {
        on |= bit;
        buffers += "#define BLENDS 1\n";
    }
    // Cameras have multiplied their colours with their opacity, and pages would do so once more.
    if (name == "ui" && showsMultiplied(material, block)) {
        // Can share its bit with BLENDS, since the pass is part of the key and no pass has both.
        on |= bit;
        buffers += "#define MULTIPLIED 1\n";
    }
    // The highest listed level within the setting: of 100, 200 and 400, a detail of 300 picks 200.
    // If none fits, it stays 0.
    int level = 0;
    for (const int each : shader.levels)
        if (each <= PipelineSettings::inForce().shaderDetail) level = std::max(level, each);
    // The new place starts out empty. If building fails it stays so, and later calls return null
    // at once instead of compiling again for every draw.
    const auto [place, missing] = m_programs.try_emplace({pass, level, on});
    if (!missing) return place->second.get();

    // The version has to come first in GLSL, and the switches before the prelude, which already
    // asks for some of them.
    std::string switches = format("#version 450 core\n#define PASS_{0}\n#define LEVEL {1}\n", name, level) + buffers;
    for (std::size_t i = 0; i < shader.keywords.size(); ++i)
        if (on >> i & 1) switches += "#define " + shader.keywords[i] + " 1\n";
    guard("shader " + shader.name, [&] {
        // Both stages get the same switches, so that what one passes on matches what the other
        // expects.
        const auto stage = [&](GLenum type, const char* name) {
            return Program::Stage{type, switches + prelude(shader, type) + withIncludes(partsFor(m_text, name)) +
                                            entry(shader, type)};
        };
        place->second = std::make_unique<Program>(
            std::vector{stage(GL_VERTEX_SHADER, "vertex"), stage(GL_FRAGMENT_SHADER, "fragment")}, shader.name);
    });
    return place->second.get();
}

} // namespace stage
