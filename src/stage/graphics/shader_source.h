// The GLSL of a shader file. For the source files of this folder only.
#pragma once
#include <string>

namespace stage {

struct ShaderSource {
    explicit ShaderSource(std::string text) : text(std::move(text)) {}

    std::string text;
};

} // namespace stage
