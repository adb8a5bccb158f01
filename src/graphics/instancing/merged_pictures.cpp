/*
 * Splits the things of a merged mesh by whether their pictures can be read from a texture array or
 * need a material of their own. A caller gives the triangles and thing numbers first, then the
 * pictures of each property, and last has the result shown on a renderer. Between these calls
 * m_apart holds, by property, the textures that found no place in an array, and the last step
 * turns them into sub-meshes.
 */
#include "graphics/instancing/merged_pictures.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_manager.h"
#include "render_host/textures/texture_places.h"
#include <algorithm>

namespace graphics {

void MergedPictures::setMesh(std::vector<std::uint32_t> triangles, std::span<const stage::Vector3> uv) {
    m_triangles = std::move(triangles);
    m_things.clear();
    // The number comes as a float, so it is rounded to the nearest: 1.9999 and 2 both give 2, and
    // negative ones become 0.
    for (const stage::Vector3& each : uv) m_things.push_back(std::uint32_t(std::max(stage::toInt(each.z + 0.5f), 0)));
}

void MergedPictures::set(stage::PropertyBlock& block, stage::Material& material, const std::string& name,
                         std::span<render_host::VRPTexture* const> pictures) {
    const auto own = [](const render_host::VRPTexture& picture) {
        return render_host::PlatformTextureContainer::Instance().findTexture(picture.platformId);
    };
    const std::string shader = material.shader() ? material.shader()->name : "";
    render_host::TextureManager& arrays = render_host::TextureManager::Instance();
    const render_host::TextureManager::Key key = arrays.GetTextureArrayKey(shader, name);
    // Without an array for the property, or an index property in the material, one texture serves
    // all things, and m_apart gets no entry.
    if (!key || !material.has(name + "Index")) {
        for (const render_host::VRPTexture* const picture : pictures)
            if (const auto texture = picture ? own(*picture) : nullptr) return block.set(name, texture);
        return;
    }
    arrays.RegisterShaderTextureArrayKey(material, name, key, false);
    material.setKeyword("_TEXTUREMODE_TEXTUREARRAY", true);
    const render_host::VRPTexture* const standard = arrays.GetShaderDefaultTexture(name, shader);
    auto& apart = m_apart[name];
    apart.clear();
    render_host::TexturePlaces places;
    for (render_host::VRPTexture* const picture : pictures) {
        // A thing without a picture counts as fitting, so it is never drawn apart. The array is
        // asked to take a picture after the look has been compared, not before.
        const bool fits = !picture || (picture->looksTheSameIn(*key) && arrays.EnsureInArray(*picture, key));
        apart.push_back(fits ? nullptr : own(*picture));
        if (const auto* const shown = picture ? picture : standard; shown && fits)
            places.add(float(shown->textureArrayIndex), shown->uvOffsetScale, key);
        else
            places.add(-1); // the shader reads the material's own
    }
    places.write(block, name);
}

void MergedPictures::show(stage::MeshRenderer& renderer, const stage::Asset<stage::Material>& material) const {
    std::vector<stage::Asset<stage::Material>> materials{material};
    std::vector<std::size_t> partOf(1); // for each thing
    for (const auto& [name, pictures] : m_apart) {
        // Parts split further with each property. If things 0 and 1 share picture A of the first
        // property, both go to part 1. If thing 1 alone has B of the second, its key {1, B} makes
        // part 2, a copy of material 1 with B added.
        std::map<std::pair<std::size_t, std::size_t>, std::size_t> parts; // by the former one and the picture
        partOf.resize(std::max(partOf.size(), pictures.size()));
        for (std::size_t thing = 0; thing < pictures.size(); ++thing) {
            if (!pictures[thing]) continue;
            const auto [part, added] = parts.try_emplace({partOf[thing], pictures[thing].hash()}, materials.size());
            if (added) {
                materials.push_back(materials[partOf[thing]]->copy());
                materials.back()->set(name, pictures[thing]);
            }
            partOf[thing] = part->second;
        }
    }
    const auto mesh = renderer.mesh();
    const std::size_t count = materials.size();
    renderer.setSharedMaterials(std::move(materials));
    // One material on a mesh with one sub-mesh needs no new indices. A mesh with several is still
    // written again, as one.
    if (!mesh || (count == 1 && mesh->subMeshCount() == 1)) return;

    std::vector<std::vector<std::uint32_t>> triangles(count);
    for (std::size_t i = 0; i + 2 < m_triangles.size(); i += 3) {
        // The first vertex of a triangle decides for all three. Numbers past the end of the list
        // take the part of the last thing.
        auto& part = triangles[partOf[std::min<std::size_t>(m_things[m_triangles[i]], partOf.size() - 1)]];
        part.insert(part.end(), &m_triangles[i], &m_triangles[i] + 3);
    }
    std::vector<std::uint32_t> all;
    std::vector<stage::SubMesh> subMeshes;
    for (const auto& part : triangles) {
        // Indices are regrouped but keep counting from the start of the mesh, so each sub-mesh
        // spans all its vertices.
        subMeshes.push_back(
            {.indexStart = int(all.size()), .indexCount = int(part.size()), .vertexCount = mesh->vertexCount()});
        all.insert(all.end(), part.begin(), part.end());
    }
    mesh->setRawIndices(all, subMeshes);
}

} // namespace graphics
