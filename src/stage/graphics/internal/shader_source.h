// What the graphics device gets of a shader file: programs, one for each pass, level and set of keywords that was drawn
// with, and values.
#pragma once
#include "stage/graphics/internal/program.h"
#include "stage/graphics/material.h"
#include <map>
#include <memory>

namespace stage {

// A shader's numbers in slots of four floats, colours made linear.
struct ShaderValues {
    std::vector<Vector4> uniforms, instance;
    std::uint64_t version = 0; // changes with the content
};

class ShaderSource {
public:
    explicit ShaderSource(std::string text) : m_text(std::move(text)) {}

    // For the declared ones among the keywords of the material and of all, and for the buffers that block and material
    // bring. Null for text that does not compile, which is logged once.
    const Program* program(const Material& material, int pass, const PropertyBlock* block = nullptr);
    // Global values, else the declared ones.
    const ShaderValues& standard(const Shader& shader);

private:
    std::string m_text;
    std::map<std::tuple<int, int, std::uint64_t>, std::unique_ptr<Program>> m_programs;
    ShaderValues m_standard;
    std::uint64_t m_globalVersion = ~0ull;
};

// What a material came to when it was last used.
struct MaterialValues : ShaderValues {
    std::uint64_t materialVersion = 0, standardVersion = 0;

    // Of a material with a shader.
    static const MaterialValues& of(const Material& material);
};

// Writes the block's values over those that are there.
void overlay(const Shader& shader, const PropertyBlock& block, std::vector<Vector4>& uniforms,
             std::vector<Vector4>& instance);

} // namespace stage
