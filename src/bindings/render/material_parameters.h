// What a material of the engine gives to its shader. A set is read within the callback that brings it.
#pragma once
#include "bindings/convert.h"
#include <string>
#include <variant>
#include <vector>

namespace engine {

class sMaterialParamSet;

// Of the render host's texture table; below 0 stands for the shader's own texture.
struct TextureId {
    std::int32_t value;
    bool operator==(const TextureId&) const = default;
};

struct MaterialParameter {
    using Value = std::variant<std::monostate, std::int32_t, float, stage::Vector4, stage::Color, TextureId,
                               stage::MinMaxCurve, stage::MinMaxGradient>;

    std::string name; // of the shader's property
    native::eMaterialParamType type;
    // Vectors are filled up with 0, a bool is 1 or 0. None for an unknown type and for a curve that says nothing.
    Value value;
};

// A list, for the property called `name` + "Array". Its type says which of the lists is filled: colours are vectors,
// all other numbers floats.
struct MaterialArray {
    std::string name;
    native::eMaterialParamType type;
    std::vector<float> numbers;
    std::vector<stage::Vector4> vectors;
    std::vector<TextureId> textures;
};

// One for each parameter of the set, in its order.
std::vector<MaterialParameter> parametersOf(const sMaterialParamSet& set);
// The same for a set without template, as avatars' heads have it: numbers, colours and textures.
std::vector<MaterialParameter> parametersWithoutTemplate(const sMaterialParamSet& set);
std::vector<MaterialArray> arraysOf(const sMaterialParamSet& set);

} // namespace engine
