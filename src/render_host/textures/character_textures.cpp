/*
 * Registers which texture array each shader property of avatars reads from. First a key is made
 * for each kind of texture, then the properties of the body and hair shaders are tied to those
 * keys. Properties with the same key share its size, colour space and wrap mode.
 */
#include "render_host/textures/character_textures.h"
#include "quality/device_quality_mgr.h"
#include "render_host/textures/texture_manager.h"

namespace render_host {

void RegisterCharacterTextureArrays40() {
    constexpr int side = 512, depth = 96;
    TextureManager& manager = TextureManager::Instance();
    // Each step of quality halves the side: at level 1, 512 becomes 256.
    const int shown = side >> quality::MipLevelForCurrentQuality();
    const auto keyOf = [&](const char* usage, bool linear, stage::Wrap wrap) {
        return manager.RegisterTextureKey({.width = shown,
                                           .height = shown,
                                           .textureFormat = validFormat,
                                           .linear = linear,
                                           .usageName = usage,
                                           .wrapMode = wrap,
                                           .sharedTextureArray = false},
                                          depth);
    };
    // Only albedo holds colours, so it alone is not linear; the others hold data that must reach
    // the shader unconverted.
    const auto albedo = keyOf("Character_Albedo", false, stage::Wrap::clamp);
    const auto normal = keyOf("Character_Normal", true, stage::Wrap::clamp);
    const auto physics = keyOf("Character_Physics", true, stage::Wrap::repeat);
    // Agrees with the normal key in all but the usage name, which alone tells them apart.
    const auto variable = keyOf("Character_Variable", true, stage::Wrap::clamp);

    const std::string body = "Vorko/Character/V4_1/Body", hair = "Vorko/Character/V4_1/Hair";
    manager.RegisterShaderTextureArrayKey(body, "_BaseMap", albedo);
    manager.RegisterShaderTextureArrayKey(body, "_NormalMap", normal);
    manager.RegisterShaderTextureArrayKey(body, "_SkinMap", normal);
    manager.RegisterShaderTextureArrayKey(body, "_VariableMap", variable);
    manager.RegisterShaderTextureArrayKey(hair, "_NormalMap", normal);
    manager.RegisterShaderTextureArrayKey(hair, "_MaskMap", normal);
    // The only property here whose textures repeat; clamped ones would smear at the edges.
    manager.RegisterShaderTextureArrayKey(hair, "_SpecShiftTex", physics);
}

} // namespace render_host
