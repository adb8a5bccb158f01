// Which properties of shaders may read their textures from arrays, and how large those are.
#pragma once
#include "render_host/materials/material_param_set.h"
#include "stage/core/describe.h"
#include "stage/graphics/formats.h"

namespace graphics {

struct ShaderTextureArrayConfig {
    std::string shader, textureParamName;

    DESCRIBE(ShaderTextureArrayConfig, shader, textureParamName)
};

struct TextureArrayKeyConfig {
    int width = 0, height = 0;
    int filterMode = 2, wrapMode = 0; // numbers of stage::Filter and stage::Wrap
    bool linear = false;
    std::string usageName;
    bool CustomSlices = false; // as many as the materials need
    int maxSlice = 1;          // else
    bool sharedTextureArray = true;
    std::vector<ShaderTextureArrayConfig> shaderTextureArrayConfigs;

    DESCRIBE(TextureArrayKeyConfig, width, height, filterMode, wrapMode, linear, usageName, CustomSlices, maxSlice,
             sharedTextureArray, shaderTextureArrayConfigs)

    int slicesFor(const std::vector<render_host::MaterialParamSet>& sets) const;
};

struct TextureArrayConfig {
    std::vector<TextureArrayKeyConfig> textureArrayKeys;

    DESCRIBE(TextureArrayConfig, textureArrayKeys)
};

// How many slices each array takes for these materials.
std::vector<std::int32_t> CalculateTextureArraySlices(const std::vector<render_host::MaterialParamSet>& sets);
// Makes the arrays that are not there yet, each with white for what has no texture. Those whose slices nobody has
// counted are as the configuration says. Without a configuration there are none.
void CreateBatchTextureArrays(const std::vector<std::int32_t>& slices = {});

} // namespace graphics
