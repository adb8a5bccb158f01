// Avatars are dressed from lists of textures, which lie in arrays of their own.
#pragma once

namespace render_host {

// Names the shader properties that read such lists. Who has none for a part shows what the shader has for a missing
// one.
void RegisterCharacterTextureArrays40();

} // namespace render_host
