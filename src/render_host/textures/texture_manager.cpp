/*
 * Keeps one texture array for each registered shared key, and remembers which key a shader's
 * property reads. A key has to be registered first; the pointer handed back then stands for it in
 * all later calls. AddTexture copies a texture into the key's array and writes the place into the
 * texture, and CopyTextureFromTextureArray goes the other way. Arrays of a single owner lie in a
 * map of their own, by id and key, where lookups of shared arrays do not find them.
 */
#include "render_host/textures/texture_manager.h"
#include "stage/core/log.h"
#include "stage/graphics/material.h"
#include "stage/graphics/shader_globals.h"
#include <algorithm>
#include <bit>

namespace render_host {
namespace {

// A missing entry gives a default value, null for pointers, and unlike operator[] adds nothing to
// the map. The result is a copy, so an array that was found lives at least as long as the caller
// holds it.
auto find(const auto& map, const auto& key) {
    const auto found = map.find(key);
    return found == map.end() ? typename std::decay_t<decltype(map)>::mapped_type() : found->second;
}

} // namespace

// Keys

TextureManager::Key TextureManager::RegisterTextureKey(const TextureArrayKey& key, int maxSlice) {
    const auto known = std::ranges::find(m_textureArrayKeys, key);
    if (known != m_textureArrayKeys.end()) return &*known;
    // Growing a deque at its end leaves its elements where they are, so the pointers given out as
    // keys stay valid. A vector could move them.
    const Key added = &m_textureArrayKeys.emplace_back(key);
    // A key that is not shared gets no array here: CreateNonSharedTextureArray makes one for each
    // owner.
    if (key.sharedTextureArray) textureArrays[added] = std::make_shared<VRPTextureArray>(key, maxSlice);
    return added;
}

// Taking the larger side makes the comparison mean "fits into" for the size and "equals" for the
// rest. Against a key of 1024, a wanted width of 256 becomes 1024 and matches, while 2048 stays
// 2048 and does not. Keys without a shared array are passed over.
TextureManager::Key TextureManager::GetTextureArrayKey(const TextureArrayKey& wanted) const {
    for (const TextureArrayKey& key : m_textureArrayKeys) {
        TextureArrayKey same = wanted;
        same.width = std::max(wanted.width, key.width);
        same.height = std::max(wanted.height, key.height);
        same.sharedTextureArray = true;
        if (same == key && arrayOf(&key)) return &key;
    }
    return nullptr;
}

TextureManager::Key TextureManager::GetTextureArrayKey(const std::string& shader, const std::string& property) const {
    return find(shaderTextureArrayKey, Pair(shader, property));
}

void TextureManager::RegisterShaderTextureArrayKey(const std::string& shader, const std::string& property, Key key) {
    shaderTextureArrayKey[{shader, property}] = key;
}

void TextureManager::RegisterShaderTextureArrayKey(stage::Material& material, const std::string& property, Key key,
                                                   bool globalTexture) {
    if (!material.shader()) return;
    RegisterShaderTextureArrayKey(material.shader()->name, property, key);
    // The pair stays registered even when the key has no shared array; then the shader is just
    // given nothing to read.
    if (const Texture array = GetTextureArray(key))
        (globalTexture ? stage::globalProperties() : material).set(property + "Array", array);
}

TextureManager::Array TextureManager::arrayOf(Key key) const { return find(textureArrays, key); }
TextureManager::Texture TextureManager::GetTextureArray(Key key) const {
    const Array array = arrayOf(key);
    return array ? array->TextureArray() : nullptr;
}

// Shared arrays

int TextureManager::AddTexture(VRPTexture& texture, Key key) {
    const Array array = arrayOf(key);
    // Moving to another key: the pixels may exist only in the old array, so they are fetched while
    // the texture still knows its place there.
    if (texture.key && texture.key != key) CopyTextureFromTextureArray(texture);
    texture.Reset();
    if (!array) return -1;
    const auto [slice, slot, uvOffsetScale] = array->AddTexture(texture);
    if (slice < 0) return -1;
    texture.key = key;
    texture.textureArrayIndex = slice;
    texture.textureAtlasSlot = slot;
    texture.uvOffsetScale = uvOffsetScale;
    // Only now are the pixels in the array, so the texture's own copy can go. After a failed add
    // it is kept, as both returns of -1 come earlier.
    if (texture.autoDeleteMirelTexture && texture.texture) {
        texture.texture->destroy();
        texture.texture = nullptr;
    }
    return slice;
}

bool TextureManager::EnsureInArray(VRPTexture& texture, Key key) {
    if (texture.textureArrayIndex < 0) AddTexture(texture, key);
    // Without the test of the key, a null key would match a texture that lies nowhere, whose key
    // is null too.
    return key && texture.key == key;
}

bool TextureManager::CanAddTexture(const VRPTexture& texture, Key key) const {
    const Array array = arrayOf(key);
    return array && array->CanAddTexture(texture);
}

bool TextureManager::CanAddTexture(const VRPTexture& texture, const std::string& shader,
                                   const std::string& property) const {
    const Key key = GetTextureArrayKey(shader, property);
    // No key means that nothing has to be added, and a texture with a place needs no second one,
    // so neither has to pass the checks below.
    if (!key || texture.textureArrayIndex >= 0) return true;
    const stage::TextureDescription& own = texture.description;
    if (std::min(own.width, own.height) < TextureMinimumSize) return false;
    if (own.format != key->textureFormat) {
        stage::logWarning("texture format {0} dose not match the array format {1}", own.format->name,
                          key->textureFormat->name);
        return false;
    }
    return CanAddTexture(texture, key);
}

bool TextureManager::CanAddTextures(std::vector<const VRPTexture*>& textures, const std::string& shader,
                                    const std::string& property) const {
    // A list of one follows the rules of the single check, which passes when no key is registered.
    // For any other number, a missing array means false.
    if (textures.size() == 1) return CanAddTexture(*textures[0], shader, property);
    const Key key = GetTextureArrayKey(shader, property);
    const Array array = arrayOf(key);
    if (!array) return false;
    std::erase_if(textures, [](const VRPTexture* texture) { return texture->textureArrayIndex >= 0; });
    return std::ranges::all_of(textures,
                               [](const VRPTexture* texture) {
                                   return std::min(texture->description.width, texture->description.height) >=
                                          TextureMinimumSize;
                               }) &&
           array->CanAddTextures(textures);
}

void TextureManager::RemoveTexture(VRPTexture& texture) {
    // The array is found through the texture's key, so this has to come before the reset.
    if (const Array array = arrayOf(texture.key)) array->RemoveTexture(texture);
    texture.Reset();
}

void TextureManager::CopyTextureFromTextureArray(VRPTexture& texture) const {
    const Array array = arrayOf(texture.key);
    // Nothing to do for a texture that has no place or still has its own pixels.
    if (texture.textureArrayIndex < 0 || texture.texture || !array) return;
    stage::TextureDescription description = texture.description;
    description.width = std::min(description.width, texture.key->width);
    description.height = std::min(description.height, texture.key->height);
    // With a width of 256 and blocks of 4, 256 / 4 is 64, whose bit width is 7: the levels from
    // 256 down to 4.
    if (texture.textureAtlasSlot >= 0) // those smaller than a block are not there
        description.levels = std::min(description.levels,
                                      int(std::bit_width(unsigned(description.width / description.format->blockSide))));
    const auto copied = stage::makeAsset<stage::Texture>(description, stage::CpuCopy::drop);
    copied->name =
        stage::format("Texture_{0}_{1}x{2}", description.format->name, description.width, description.height);
    copied->wrap = texture.wrap;
    copied->filter = texture.filter;
    array->CopyOut({texture.textureArrayIndex, texture.textureAtlasSlot, texture.uvOffsetScale}, copied);
    texture.SetMirelTexture(copied);
}

// Defaults

TextureManager::Texture TextureManager::GetShaderDefaultMirelTexture(const std::string& property,
                                                                     const std::string& shader) const {
    return find(shaderDefaultMirelTexture, Pair(shader, property));
}

VRPTexture* TextureManager::AddDefaultTextureToArray(const Texture& texture, const std::string& property,
                                                     const std::string& shader) {
    if (VRPTexture* const known = GetShaderDefaultTexture(property, shader)) return known;
    const Key key = GetTextureArrayKey(shader, property);
    if (!key || !texture) return nullptr;
    // Properties that share a default texture and a key share one entry, and so one place in the
    // array. Map nodes do not move, so the address stored below holds until the entry is erased.
    const auto [entry, added] = shaderDefaultKeyTextures.try_emplace({texture.hash(), key}, -1, texture);
    if (added) AddTexture(entry->second, key);
    return shaderDefaultTextures[{shader, property}] = &entry->second;
}

VRPTexture* TextureManager::GetShaderDefaultTexture(const std::string& property, const std::string& shader) const {
    return find(shaderDefaultTextures, Pair(shader, property));
}

// Arrays of one owner

TextureManager::Array TextureManager::CreateNonSharedTextureArray(int id, Key key, int maxSlices) {
    Array& array = m_nonSharedTextureArrays[{id, key}];
    // An array that is large enough is reused with what it contains. A larger one starts empty,
    // and the former lives on only while others hold it. The key must not be null when an array is
    // made.
    if (!array || array->TextureArray()->slices() < maxSlices)
        array = std::make_shared<VRPTextureArray>(*key, maxSlices);
    return array;
}

TextureManager::Array TextureManager::GetNonSharedTextureArray(int id, Key key) const {
    return find(m_nonSharedTextureArrays, std::pair(id, key));
}

std::vector<TextureManager::Array> TextureManager::GetAllNonSharedTextureArray(int id) const {
    std::vector<Array> arrays;
    for (const auto& [owner, array] : m_nonSharedTextureArrays)
        if (owner.first == id) arrays.push_back(array);
    return arrays;
}

// The place is only returned, not written into the texture as the shared AddTexture does, so the
// caller has to keep it.
VRPTextureArray::Place TextureManager::AddTextureToNonShared(int id, VRPTexture& texture, const std::string& shader,
                                                             const std::string& property) {
    const Array array = GetNonSharedTextureArray(id, GetTextureArrayKey(shader, property));
    return array ? array->AddTexture(texture) : VRPTextureArray::Place();
}

// Drops this manager's hold only. The array's texture is destroyed when the last holder lets go.
void TextureManager::ReleaseNonSharedTextureArray(int id) {
    std::erase_if(m_nonSharedTextureArrays, [id](const auto& entry) { return entry.first.first == id; });
}

void TextureManager::ClearTextureArraySlices(int id) {
    for (const Array& array : GetAllNonSharedTextureArray(id)) array->ClearAllSlices();
}

// For a known id, both the texture and autoDelete are ignored. The reference stays good while the
// entry exists, even when the map grows.
VRPTexture& TextureManager::GenerateVRPTexture(int id, const Texture& texture, bool autoDelete) {
    const auto [entry, added] = m_textures.try_emplace(id, id, texture);
    if (added) entry->second.autoDeleteMirelTexture = autoDelete;
    return entry->second;
}

void TextureManager::Release() {
    textureArrays.clear();
    // These are bare pointers into shaderDefaultKeyTextures, so the two maps have to be emptied
    // together.
    shaderDefaultTextures.clear();
    shaderDefaultKeyTextures.clear();
}

} // namespace render_host
