// Material sets with all their values: for the sky, for voxels and for merged meshes.
#include "bindings/render/classes.h"
#include "render_host/materials/material_manager.h"
#include "render_host/materials/write_value.h"
#include "render_host/textures/texture_manager.h"
#include "stage/core/log.h"

namespace render_host {
namespace {

// Visits one parameter value and files it in the field that fits its type. Numbers and curves set
// no type, since ConvertToVRPMaterialParam has already put eFloat there.
struct Describe {
    MaterialParam& param;

    void operator()(const stage::Vector4& vector) const {
        param.shaderVariantType = ShaderVariantType::eVector;
        param.vectorValue = vector;
    }
    void operator()(const stage::Color& color) const {
        param.shaderVariantType = ShaderVariantType::eColor;
        param.colorValue = toLinear(color);
    }
    void operator()(engine::TextureId texture) const {
        param.shaderVariantType = ShaderVariantType::eTexture;
        param.textureValue = textureOf(texture);
    }
    // A curve is reduced to one number, its upper constant.
    void operator()(const stage::MinMaxCurve& curve) const { param.floatValue = curve.constantMax; }
    // Takes what no overload above matches: an int 3 becomes 3.0, while a value that is no number
    // leaves floatValue as it was.
    void operator()(const auto& other) const {
        if constexpr (std::is_arithmetic_v<std::decay_t<decltype(other)>>) param.floatValue = float(other);
    }
};

} // namespace

MaterialManager::Material MaterialManager::GetMaterialFromParameterSet_BuildIn(const Set& set) {
    const std::string shader = set.shaderName().value_or("");
    // Without the shader the caller gets an empty material, whereas convertMaterial falls back to
    // a copy of the default one.
    if (!stage::Shader::find(shader)) return {};
    const Material material = GetMaterialByShader(set);
    for (const auto& [name, type, value] : parametersOf(set)) {
        if (!material->has(name)) continue;
        if (const auto* id = std::get_if<engine::TextureId>(&value)) {
            auto texture = textureOf(*id);
            // The default is looked up by parameter name and shader; OnInitialize registers one
            // for _Tex of Skybox/Cubemap. If there is none either, the material keeps what it has
            // and the error is logged.
            if (!texture) texture = TextureManager::Instance().GetShaderDefaultMirelTexture(name, shader);
            if (texture)
                material->set(name, texture);
            else
                stage::logError("shader [{0}] texture param [{1}] has no default texture!", shader, name);
        } else {
            std::visit(WriteValue{*material, name}, value);
        }
    }
    return material;
}

// Makes a new material at each call, since CreateMaterial does not cache. The values written below
// belong to one user and would show on others if the material were shared by key.
MaterialManager::Material MaterialManager::convertMaterial(const Set& set) {
    const Material material = CreateMaterial(MaterialKey::FromMaterialParamSet(set));
    for (const auto& [name, type, value] : parametersOf(set)) {
        if (const auto* id = std::get_if<engine::TextureId>(&value)) {
            if (const auto texture = textureOf(*id)) material->set(name, texture);
        } else {
            std::visit(WriteValue{*material, name}, value);
        }
    }
    return material;
}

MaterialParamSet MaterialManager::ConvertToVRPMaterialParam(const Set& set) {
    MaterialParamSet record;
    record.shaderName = set.shaderName().value_or("");
    record.m_cullMode = set.cullMode();
    record.m_dstBlend = set.dstBlend();
    record.m_srcBlend = set.srcBlend();
    for (unsigned i = 0; i < set.keywordNum(); ++i)
        record.keywords.push_back(set.getKeywordByIndex(i).keyword().value_or(""));
    // Read from a material because the set's own queue may be 0 or below, which leaves the choice
    // to the shader.
    record.renderQueue = Instance().GetMaterialByShader(set)->queue();
    for (const auto& [name, type, value] : parametersOf(set)) {
        MaterialParam& param = record.parameters.emplace_back();
        param.name = name;
        param.shaderVariantType = ShaderVariantType::eFloat;
        std::visit(Describe{param}, value);
    }
    return record;
}

} // namespace render_host
