/*
 * Copies the parameters of a material set into plain values. Both parameter readers walk the set
 * by index and add an entry for each; one leaves the value to a switch over the type, the other
 * reads three types through getters of its own. Arrays go through the same switch element by
 * element, and a visitor sorts each value into the list that fits it.
 */
#include "bindings/render/material_parameters.h"
#include "bindings/render/classes.h"

namespace engine {
namespace {

// The sub-index of a plain parameter.
constexpr int whole = -1;

// The type must be the one that the set gives for this index, as it alone picks the getter. `sub`
// is `whole` for a plain parameter and the element's position for an array.
MaterialParameter::Value valueOf(const sMaterialParamSet& set, eMaterialParamType type, int index, int sub) {
    using enum eMaterialParamType;
    // A conversion that comes back empty gives the monostate, the variant's first alternative.
    const auto orNone = [](auto range) -> MaterialParameter::Value {
        if (range) return *std::move(range);
        return {};
    };
    switch (type) {
    case kInt:
        return set.getIntByID(index, sub);
    case kFloat:
    case kRange:
        return set.getFloatByID(index, sub);
    case kBool:
        return set.getBoolByID(index, sub) ? 1.f : 0.f;
    case kVector2: {
        const sVector2 v = set.vector2ByID(index, sub);
        return stage::Vector4{v.x, v.y};
    }
    case kVector3: {
        const sVector3 v = set.vector3ByID(index, sub);
        return stage::Vector4{v.x, v.y, v.z};
    }
    case kVector4:
        return convert(set.vector4ByID(index, sub));
    case kColor:
        return convert(set.colorByID(index, sub));
    case kHDRColor:
        return convert(set.hDRColorByID(index, sub));
    case kTexture:
        return TextureId{set.getTexturePlatformIDByID(index, sub)};
    case kFloatCurve:
        return orNone(convert(set.floatCurveByID(index, sub)));
    case kColorCurve:
        return orNone(convert(set.colorCurveByID(index, sub)));
    case kUnknow:
        break;
    }
    // Also reached by a number that no case names, since the switch has no default.
    return {};
}

// Puts each kind of value into its list.
struct Append {
    MaterialArray& array;

    // A float is exact for whole numbers up to 16777216 only: 16777217 becomes 16777216.
    void operator()(std::int32_t number) const { array.numbers.push_back(float(number)); }
    void operator()(float number) const { array.numbers.push_back(number); }
    void operator()(const stage::Vector4& v) const { array.vectors.push_back(v); }
    void operator()(const stage::Color& c) const { array.vectors.push_back({c.r, c.g, c.b, c.a}); }
    void operator()(TextureId texture) const { array.textures.push_back(texture); }
    // Takes the monostate and both curve kinds. An array of such a type keeps its name and type
    // but gets no elements.
    void operator()(const auto&) const {}
};

} // namespace

std::vector<MaterialParameter> parametersOf(const sMaterialParamSet& set) {
    std::vector<MaterialParameter> parameters;
    const int count = set.paramNum();
    for (int i = 0; i < count; ++i) {
        const eMaterialParamType type = set.getParamTypeByID(i);
        parameters.push_back({set.getShaderValueNameByID(i).value_or(""), type, valueOf(set, type, i, whole)});
    }
    return parameters;
}

std::vector<MaterialParameter> parametersWithoutTemplate(const sMaterialParamSet& set) {
    std::vector<MaterialParameter> parameters;
    const int count = set.paramNum();
    for (int i = 0; i < count; ++i) {
        const eMaterialParamType type = set.getParamTypeByIDNoneTemplate(i);
        // Stays the monostate unless the type is one of the three below; the entry is added all
        // the same, so positions still match the set's.
        MaterialParameter::Value value;
        if (type == eMaterialParamType::kFloat) value = set.getFloatByIDNoneTemplate(i);
        if (type == eMaterialParamType::kColor) value = convert(set.colorByIDNoneTemplate(i));
        if (type == eMaterialParamType::kTexture) value = TextureId{set.getTexturePlatformIDByIDNoneTemplate(i)};
        parameters.push_back({set.getShaderValueNameByIDNoneTemplate(i).value_or(""), type, value});
    }
    return parameters;
}

std::vector<MaterialArray> arraysOf(const sMaterialParamSet& set) {
    std::vector<MaterialArray> arrays;
    const int count = set.arrayParamCount();
    for (int i = 0; i < count; ++i) {
        // The reference holds only until the next emplace_back, so the array is filled within this
        // round.
        MaterialArray& array = arrays.emplace_back();
        array.name = set.getShaderValueNameOfArrayParamByID(i).value_or("");
        array.type = set.getArrayParamTypeByID(i);
        const int values = set.getArrayParamValueCount(i);
        // The value's own alternative picks the list: an array of two colours gives two vectors
        // and no numbers.
        for (int j = 0; j < values; ++j) std::visit(Append{array}, valueOf(set, array.type, i, j));
    }
    return arrays;
}

} // namespace engine
