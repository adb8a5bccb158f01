/*
 * Copies an object's listed textures into arrays of its own and tells the shader where each one
 * lies. The constructor clears the object's earlier slices; `write` is then called for each list
 * and finds or makes the array for its key. The array's size is reckoned from all lists with that
 * key, so each of them asks for the same number of slices.
 */
#include "render_host/materials/texture_lists.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_manager.h"
#include "render_host/textures/texture_places.h"
#include "stage/core/log.h"
#include <algorithm>
#include <set>

namespace render_host {
namespace {

constexpr int places = 20; // the lengths of the shaders' lists

// An unknown id falls back to the shader's default for the property, which may be missing too.
VRPTexture* textureOf(engine::TextureId id, const std::string& property, const std::string& shader) {
    VRPTexture* const texture = PlatformTextureContainer::Instance().findAvatarTexture(id.value);
    return texture ? texture : TextureManager::Instance().GetShaderDefaultTexture(property, shader);
}

// For all lists that share the key.
int CalculateTextureArrayMaxSlice(const std::vector<engine::MaterialArray>& arrays, const std::string& shader,
                                  TextureManager::Key key) {
    // Grouped by longer side; the inner set counts a texture once, however many lists name it.
    std::map<int, std::set<const VRPTexture*>> bySide;
    for (const auto& array : arrays)
        if (TextureManager::Instance().GetTextureArrayKey(shader, array.name) == key)
            for (const engine::TextureId id : array.textures)
                if (const VRPTexture* const texture = textureOf(id, array.name, shader))
                    bySide[std::max(texture->description.width, texture->description.height)].insert(texture);
    int slices = 0;
    for (const auto& [side, textures] : bySide) {
        // With a key of 1024 x 1024, five textures of side 512 fit four to a slice and need (5 +
        // 3) / 4 = 2 slices; one of side 1024 adds a third. A side larger than the array would
        // give 0 in a slice, hence the minimum of 1.
        const int inSlice = std::max(1, key->width / side * (key->height / side));
        slices += (int(textures.size()) + inSlice - 1) / inSlice;
    }
    return slices;
}

} // namespace

// `arrays` is kept by reference and must outlive this object.
TextureLists::TextureLists(int objectId, std::string shader, const std::vector<engine::MaterialArray>& arrays)
    : m_objectId(objectId)
    , m_shader(std::move(shader))
    , m_arrays(arrays) {
    TextureManager::Instance().ClearTextureArraySlices(objectId);
}

bool TextureLists::write(const engine::MaterialArray& list, stage::PropertyBlock& to) const {
    TextureManager& manager = TextureManager::Instance();
    const TextureManager::Key key = manager.GetTextureArrayKey(m_shader, list.name);
    if (!key) return false;
    const auto array =
        manager.CreateNonSharedTextureArray(m_objectId, key, CalculateTextureArrayMaxSlice(m_arrays, m_shader, key));
    array->TextureArray()->name =
        stage::format("{0}_width_{1}_{2}_{3}", m_objectId, key->width, key->textureFormat->name, key->usageName);

    TexturePlaces found;
    // Each place gets an entry, so that entry i belongs to texture i. Places past the end of the
    // list get -1, as do textures that can't be found; textures beyond the twentieth are not
    // written.
    for (std::size_t i = 0; i < std::size_t(places); ++i) {
        if (i >= list.textures.size()) {
            found.add(-1);
        } else if (VRPTexture* const texture = textureOf(list.textures[i], list.name, m_shader)) {
            manager.CopyTextureFromTextureArray(*texture); // it may be left in a shared one alone
            const auto place = manager.AddTextureToNonShared(m_objectId, *texture, m_shader, list.name);
            found.add(float(place.slice), place.uvOffsetScale, key);
        } else {
            found.add(-1);
            stage::log("didn't get valued texture at shader {0}, param: {1}", m_shader, list.name);
        }
    }
    to.set(list.name + "Array", array->TextureArray());
    found.write(to, list.name);
    return true;
}

} // namespace render_host
