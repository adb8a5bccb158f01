// A linked GLSL program and the names that it wants to be filled.
#pragma once
#include "stage/graphics/internal/gl.h"
#include "stage/graphics/property_block.h"
#include <string>
#include <vector>

namespace stage {

struct Program {
    struct Slot {
        PropertyId id;
        int unit;
        GLenum type = 0; // of a sampler
    };

    GlName name;
    std::vector<Slot> textures, images, buffers, constants;
    // Outside blocks; only kernels have them.
    struct Uniform {
        PropertyId id;
        GLenum type;
        int location, count;
    };
    std::vector<Uniform> uniforms;

    struct Stage {
        GLenum type;
        std::string text;
    };
    // `what` is named in errors; text that does not compile is a format error.
    Program(const std::vector<Stage>& stages, const std::string& what);
};

// Replaces every `#include "file"` by the file, which lies below assets/shaders.
std::string withIncludes(std::string_view text);

// Blocks that the drawing code fills itself; a shader's own begin behind them.
enum UniformBinding { viewBinding, propertiesBinding, firstConstantBinding };
enum StorageBinding { orderBinding, firstBufferBinding };
enum TextureUnit { lightListsUnit = 93, lightsUnit, instancesUnit }; // the last that every device has

} // namespace stage
