// The colours of an avatar's head: what its material set lays over each other is drawn once and packed.
#include "bindings/render/classes.h"
#include "bindings/render/material_parameters.h"
#include "graphics/characters/character_callbacks.h"
#include "graphics/characters/runtime_texture_compress.h"
#include "quality/device_quality_mgr.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/core/log.h"

namespace graphics {
namespace {

// Marks the textures cooked here, so that blendTexture can tell its own earlier result from a
// texture that someone else keeps under the same id.
constexpr const char* characterCookTexName = "cookCharacterHeadTexture";

} // namespace

// Gives back the id it was handed, or -1 if it refuses, in which case the texture under that id
// stays as it was. Cooking again under the same id replaces the earlier result.
int CharacterCallbacks::blendTexture(int textureId, engine::sMaterialParamSet set, int width, int height) {
    if (textureId == -1 || !set) {
        stage::logError("can't find material parameters or textureId doesnt exsited!");
        return -1;
    }
    auto& textures = render_host::PlatformTextureContainer::Instance();
    const auto former = textures.findTexture(textureId);
    if (former && former->name != characterCookTexName) {
        stage::logError("Same textureID with more than one texture!Please check!");
        return -1;
    }
    // Each step halves both sides: 2048 by 1024 at 2 becomes 512 by 256.
    const int smaller = quality::MipLevelForCurrentQuality();
    const auto target = stage::makeAsset<stage::RenderTarget>(
        stage::RenderTarget::affordable({.width = width >> smaller, .height = height >> smaller, .levels = 0}));
    target->name = stage::format("BlendTex-{0}", textureId);

    const auto material = stage::makeAsset<stage::Material>(stage::Shader::find("Morwent/Character/CookFaceBaseColor"));
    stage::CommandList list;
    list.setTarget(target);
    for (const auto& [name, type, value] : parametersWithoutTemplate(set)) {
        if (const auto* number = std::get_if<float>(&value)) material->set(name, *number);
        if (const auto* color = std::get_if<stage::Color>(&value)) material->set(name, *color);
        // An id without a texture is passed over, so the material keeps what it had under that
        // name.
        if (const auto* id = std::get_if<engine::TextureId>(&value))
            if (const auto texture = textures.findTexture(id->value)) material->set(name, texture);
    }
    list.blit(stage::Texture::white(), target, material);
    // The smaller levels are drawn from the largest, so this must follow the blit.
    list.makeLevels(target);
    // Takes the list before it is executed, so whatever it records there runs after the drawing.
    const auto cooked = RuntimeTextureCompress::CompressTexture(target, former, list);
    cooked->name = characterCookTexName;
    list.execute();
    textures.setTexture(textureId, cooked);
    return textureId;
}

} // namespace graphics
