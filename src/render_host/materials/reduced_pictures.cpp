// Pictures made smaller on the GPU, and brought back from there.
#include "render_host/materials/material_manager.h"
#include "stage/graphics/command_list.h"

namespace render_host {

// The result stays on the GPU. The shader learns only the source's width, as `_TextureSize`.
stage::Asset<stage::RenderTarget> MaterialManager::ReduceSize(const stage::Asset<stage::Texture>& texture, int size) {
    const auto material = stage::makeAsset<stage::Material>(stage::Shader::find("Unlit/Atlas"));
    material->set("_OutSize", size);
    material->set("_TextureSize", texture->width());
    const auto target = stage::makeAsset<stage::RenderTarget>(size, size);
    target->filter = stage::Filter::point;
    stage::CommandList commands;
    commands.blit(texture, target, material);
    // The blit is only recorded until the list is executed.
    commands.execute();
    return target;
}

// Goes by way of pixels copied back from the GPU, then uploads them.
void MaterialManager::CopyRTtoTex(const stage::Asset<stage::RenderTarget>& target, stage::Texture& texture, int level) {
    texture.setPixels(stage::copyOf(target)->pixels(), level);
    // Levels below are not made anew from this one, so each can be filled by a call of its own.
    texture.apply(stage::Texture::LowerLevels::leave);
}

} // namespace render_host
