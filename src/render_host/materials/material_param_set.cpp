/*
 * Describes a material as plain data, so that materials can be compared and merged.
 * `FromMirelMaterial` takes shader name, culling, blending and queue from a `MaterialKey`, then
 * reads one value for each property that the shader declares. `GetMaterialKey` folds shader,
 * keywords and render states, but no parameter values, into one number and keeps it in the set.
 */
#include "render_host/materials/material_param_set.h"
#include "render_host/materials/material_key.h"
#include "stage/core/text.h"
#include "stage/graphics/material.h"

namespace render_host {

ShaderVariantType MaterialParamSet::Convert(stage::PropertyKind kind) {
    switch (kind) {
    case stage::PropertyKind::color:
        return ShaderVariantType::eColor;
    case stage::PropertyKind::vector:
        return ShaderVariantType::eVector;
    case stage::PropertyKind::integer:
        return ShaderVariantType::eInt;
    case stage::PropertyKind::texture:
        return ShaderVariantType::eTexture;
    // Kinds without a case of their own are read as plain numbers.
    default:
        return ShaderVariantType::eFloat;
    }
}

MaterialParamSet MaterialParamSet::FromMirelMaterial(const stage::Material& material) {
    const auto key = render_host::MaterialKey::FromMirelMaterial(material);
    MaterialParamSet set;
    set.materialName = material.name;
    set.shaderName = key.shaderName;
    set.keywords = material.keywords();
    set.m_cullMode = key.cullMode;
    set.m_srcBlend = key.srcBlend;
    set.m_dstBlend = key.dstBlend;
    set.renderQueue = key.renderQueue;
    // Without a shader there are no declared properties to walk: `parameters` stays empty, though
    // the fields above are filled.
    if (!material.shader()) return set;
    for (const stage::ShaderProperty& property : material.shader()->properties) {
        MaterialParam& param = set.parameters.emplace_back();
        param.name = property.id.name();
        param.shaderVariantType = Convert(property.kind);
        switch (param.shaderVariantType) {
        case ShaderVariantType::eColor:
            param.colorValue = toLinear(material.color(property.id));
            break;
        case ShaderVariantType::eVector:
            param.vectorValue = material.vector(property.id);
            break;
        case ShaderVariantType::eFloat:
            param.floatValue = material.number(property.id);
            break;
        case ShaderVariantType::eInt:
            param.intValue = material.integer(property.id);
            break;
        case ShaderVariantType::eTexture:
            param.textureValue = material.texture(property.id);
            break;
        }
    }
    return set;
}

// Once a key other than 0 is kept, later changes to the fields no longer alter it. Keyword ids are
// added up, so their order makes no difference.
std::int64_t MaterialParamSet::GetMaterialKey() {
    if (keyValue) return keyValue;
    constexpr auto idOf = render_host::MaterialKey::KeywordId;
    std::uint64_t sum = 0; // may wrap
    for (const std::string& keyword : keywords) sum += idOf(keyword);
    sum += std::int32_t(idOf(shaderName)) * std::int64_t(stage::toUtf16(shaderName).size());
    // `+` binds tighter than `^`. Culling 2, blending 1 and 0 and queue 2000 give 528 ^ 2097 ^
    // 5048 = 6553, which is added to the sum.
    sum += (2 * m_cullMode + 524) ^ (m_srcBlend + 2 * m_dstBlend ^ 2096) ^ (2 * renderQueue + 1048);
    return keyValue = std::int64_t(sum);
}

} // namespace render_host
