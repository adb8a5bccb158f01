/*
 * Turns the extras of an imported glTF material into a material. GenerateMaterial takes the first
 * base it can get: a copy of the named asset, a new material with the named shader, or the
 * default. It then lays the parameters over that base through apply, and chooses the way of
 * blending last, because a parameter may have changed the values this choice reads.
 */
#include "graphics/characters/avatar_material_generator.h"
#include "render_host/materials/material_manager.h"
#include "stage/scene/resources.h"

namespace graphics {
namespace {

// Text becomes a texture, a list a colour or vector, a number stays one. A value of another kind
// leaves the property as the base material had it.
void apply(stage::Material& material, const std::string& name, const stage::Json& value,
           const AvatarMaterialGenerator::FindTexture& find) {
    using enum stage::Json::Kind;
    const auto* property = material.shader()->property(name);
    if (value.kind() == String) {
        // Colours have white for their standard; the others are normals and measures.
        const bool measures = property && property->texture != "white";
        // Normals and measures are plain numbers, which a conversion from sRGB would bend. A
        // property the shader does not know counts as a colour.
        const auto space = measures ? stage::ColorSpace::linear : stage::ColorSpace::srgb;
        if (const auto texture = find(value.as<std::string>(), space)) material.set(name, texture);
    } else if (value.kind() == Array) {
        // Short lists are filled up: [1, 0.5] becomes 1, 0.5, 0, 1.
        const auto part = [&](int i) { return value[i].present() ? value[i].as<float>() : i == 3 ? 1.f : 0.f; };
        if (property && property->kind == stage::PropertyKind::color)
            material.set(name, stage::Color{part(0), part(1), part(2), part(3)});
        else
            material.set(name, stage::Vector4{part(0), part(1), part(2), part(3)});
    } else if (value.kind() == Number) {
        material.set(name, value.as<float>());
    }
}

} // namespace

AvatarMaterialGenerator::Material AvatarMaterialGenerator::GetDefaultMaterial() const {
    return GetMaterialByShader("Vorko/Scene/Base");
}

AvatarMaterialGenerator::Material AvatarMaterialGenerator::GetMaterialByShader(const std::string& shaderName) {
    const auto shader = stage::Shader::find(shaderName);
    return shader ? stage::makeAsset<stage::Material>(shader) : nullptr;
}

AvatarMaterialGenerator::Material AvatarMaterialGenerator::GenerateMaterial(const std::string& name,
                                                                            const stage::Json& extras,
                                                                            const FindTexture& find) const {
    const auto named = [&](const char* member) {
        const stage::Json& text = extras[member];
        return text.kind() == stage::Json::Kind::String ? text.as<std::string>() : "";
    };
    const std::string asset = named("material");
    const Material known = asset.empty() ? nullptr : stage::loadAsset<stage::Material>(asset);
    // It must be a copy, or the parameters would change the asset for others who use it.
    Material material = known && known->shader() ? known->copy() : GetMaterialByShader(named("shader"));
    if (!material) material = GetDefaultMaterial();
    material->name = name;
    if (const stage::Json& parameters = extras["parameters"]; parameters.kind() == stage::Json::Kind::Object)
        for (const auto& [property, value] : parameters.members()) apply(*material, property, value, find);

    // Cutting out goes before blending: with _AlphaTest at 1, an alpha of 0.5 in _MainColor does
    // not make the material transparent.
    if (material->number("_AlphaTest") == 1)
        render_host::MaterialManager::SetTransparentCutout(*material);
    else if (material->color("_MainColor").a < 1)
        render_host::MaterialManager::SetTransparent(*material);
    return material;
}

} // namespace graphics
