// Puts the values of the engine's materials where a shader looks for them: into a material or a renderer's block.
#pragma once
#include "bindings/render/material_parameters.h"
#include "stage/graphics/property_block.h"

namespace render_host {

struct MaterialKey;

// Some numbers are switches of the shader, too. Only those who agree in them can share a material.
void takeSwitches(MaterialKey& key, const std::vector<engine::MaterialParameter>& parameters);

// A picture or cube map of the texture table, or none.
stage::Asset<stage::Texture> textureOf(engine::TextureId id);

// For numbers, vectors and colours. What to do with textures and curves, the caller decides.
struct WriteValue {
    stage::PropertyBlock& to;
    stage::PropertyId property;

    void operator()(const auto& value) const {
        if constexpr (requires { to.set(property, value); }) to.set(property, value);
    }
};

} // namespace render_host
