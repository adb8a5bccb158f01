/*
 * Reads a glTF file and builds scene objects from it. importGltf parses the file and makes its
 * materials first, and makes objects only once both have worked, so bad content fails before the
 * scene is touched. Textures are made through a callback handed to the material generator and are
 * shared by the materials of one import. Materials and nodes are addressed by their place in the
 * file's lists, so the vectors built here keep that order.
 */
#include "graphics/characters/gltf_importer.h"
#include "graphics/characters/gltf_file.h"
#include "render_host/materials/material_manager.h"
#include "stage/core/files.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/of_app.h"

namespace graphics {
namespace {

using stage::Asset;
using stage::Json;
using Object = stage::Ref<stage::SceneObject>;

// Made when a material first asks for them.
class Textures {
public:
    explicit Textures(const GltfFile& file) : m_file(file) {}

    static std::string idOf(int number) { return "#" + std::to_string(number); }

    // An id is "#" with a place in the list, as extrasOf writes it, or one of the texture's names.
    // The first match wins, so of two textures with one name the later is reached only by number.
    // No match gives null.
    Asset<stage::Texture> find(const std::string& id, stage::ColorSpace space) {
        for (int i = 0; i < int(m_file.textures.size()); ++i)
            if (id == idOf(i) || std::ranges::count(m_file.textures[std::size_t(i)].names, id)) return made(i, space);
        return nullptr;
    }

private:
    // A small file can hold many large pictures of one colour.
    static constexpr std::int64_t mostPixels = 64 << 20;

    // Kept by number and colour space: a picture wanted in both spaces is decoded twice and counts
    // twice towards the limit.
    Asset<stage::Texture> made(int number, stage::ColorSpace space) {
        Asset<stage::Texture>& texture = m_made[{number, space}];
        if (texture) return texture;
        const GltfFile::Texture& from = m_file.textures[std::size_t(number)];
        texture = stage::makeAsset<stage::Texture>(
            stage::TextureDescription{.width = 2, .height = 2, .space = space, .levels = 0});
        if (!loadImage(*texture, from.picture))
            throw stage::FormatError(stage::format("texture {0} shows no picture", number));
        // The size is read after loading, as the texture starts at 2 by 2. The sum runs over the
        // whole import: 64 << 20 is 67108864, so four pictures of 4096 by 4096 just fit and one
        // pixel more throws. The cast keeps the product from overflowing an int.
        m_pixels += std::int64_t(texture->width()) * texture->height();
        if (m_pixels > mostPixels) throw stage::FormatError("its textures are too large");
        // Needs at least one name in the list.
        texture->name = from.names.front();
        texture->wrap = from.wrap;
        texture->filter = from.filter;
        return texture;
    }

    const GltfFile& m_file;
    std::map<std::pair<int, stage::ColorSpace>, Asset<stage::Texture>> m_made;
    std::int64_t m_pixels = 0;
};

// What the format itself says of a material, in the words of its extras. Where both speak, those count.
Json extrasOf(const GltfFile::Material& material) {
    if (material.extras["material"].present()) return material.extras; // one of ours has its look already
    const auto color = [](const stage::Color& c) { return Json::array({c.r, c.g, c.b, c.a}); };
    std::vector<Json::Member> parameters{{"_MainColor", color(material.color)},
                                         {"_EmissionColor", color(material.emission)},
                                         {"_Metallic", material.metallic},
                                         {"_Smoothness", material.smoothness}};
    // Both names get the same id, "#3" for texture 3, which find resolves.
    if (material.texture >= 0)
        for (const char* const name : {"_MainTex", "_BaseMap"})
            parameters.push_back({name, Textures::idOf(material.texture)});
    if (material.twoSided) parameters.push_back({"_Cull", 0});
    if (material.cutoff) {
        parameters.push_back({"_AlphaTest", 1});
        parameters.push_back({"_Cutoff", *material.cutoff});
    }
    // Extras that are no object, or are absent, give way to an empty one; otherwise their other
    // members are kept.
    Json extras = material.extras.kind() == Json::Kind::Object ? material.extras : Json::object();
    // These are appended last: a name that is in both stands twice in the list, with the file's
    // own value after the derived one.
    if (const Json& own = extras["parameters"]; own.kind() == Json::Kind::Object)
        parameters.insert(parameters.end(), own.members().begin(), own.members().end());
    return extras.set("parameters", Json::object(std::move(parameters)));
}

std::vector<Asset<stage::Material>> materialsOf(const GltfFile& file, const AvatarMaterialGenerator& generator) {
    Textures textures(file);
    std::vector<Asset<stage::Material>> materials;
    for (const GltfFile::Material& from : file.materials) {
        // The callback refers to the local textures, so it must not be kept beyond this function.
        materials.push_back(generator.GenerateMaterial(
            from.name, extrasOf(from), [&](const auto& id, auto space) { return textures.find(id, space); }));
        if (from.seeThrough) render_host::MaterialManager::SetTransparent(*materials.back());
    }
    return materials;
}

class Instantiator : public IGltfInstantiator {
public:
    // A parent stands before its children in the list, so its object exists when a child asks for
    // it. With parents -1, 0, 0 the first node hangs below the root and the other two below the
    // first.
    Instantiator(const GltfFile& file, std::string name) : m_file(file), m_root(stage::newObject(std::move(name))) {
        for (const GltfFile::Node& node : file.nodes) {
            const Object object = stage::newObject(node.name, node.parent < 0 ? m_root : objectOf(node.parent));
            object->setLocalPosition(node.position);
            object->setLocalRotation(node.rotation);
            object->setLocalScale(node.scale);
            m_objects.push_back(object);
        }
    }

    // Apart from the constructor because a bone may stand later in the list than the mesh it
    // bends, so all objects must exist. Call it once: each call adds components anew.
    void show(const std::vector<Asset<stage::Material>>& materials, const Asset<stage::Material>& standard) const {
        for (std::size_t i = 0; i < m_objects.size(); ++i) {
            const GltfFile::Node& node = m_file.nodes[i];
            if (!node.mesh) continue;
            std::vector<Asset<stage::Material>> looks;
            for (const int look : node.materials) looks.push_back(look < 0 ? standard : materials[std::size_t(look)]);
            rendererOf(node, m_objects[i])->setSharedMaterials(std::move(looks));
        }
    }

    // One that the scene does not have is the whole.
    void AddEnvironment(int node, const Object& environment) override {
        // The number is the one in the file, not the place in the list. If the scene holds nodes
        // 4, 7 and 9, then 7 is found at place 1, and 5 falls back to the root.
        const auto found = std::ranges::find(m_file.nodes, node, &GltfFile::Node::number);
        environment->setParent(found == m_file.nodes.end() ? m_root : objectOf(int(found - m_file.nodes.begin())),
                               stage::Keep::localPlacement);
    }

    const Object& root() const { return m_root; }

private:
    const Object& objectOf(int place) const { return m_objects[std::size_t(place)]; }

    stage::Ref<stage::Renderer> rendererOf(const GltfFile::Node& node, const Object& object) const {
        if (node.bones.empty()) {
            object->add<stage::MeshHolder>()->setSharedMesh(node.mesh);
            return object->add<stage::MeshRenderer>();
        }
        const auto renderer = object->add<stage::SkinnedRenderer>();
        renderer->setSharedMesh(node.mesh);
        std::vector<Object> bones;
        // The order is kept, since a skinned mesh refers to its bones by index.
        for (const int bone : node.bones) bones.push_back(objectOf(bone));
        renderer->setBones(std::move(bones));
        return renderer;
    }

    // Only referred to, so the file must outlive this object.
    const GltfFile& m_file;
    const Object m_root;
    std::vector<Object> m_objects; // of its nodes
};

} // namespace

stage::Ref<stage::SceneObject> importGltf(const std::string& path) {
    const auto& settings = stage::ofApp<GltfImporterSettings>();
    const AvatarMaterialGenerator& generator = *settings.defaultMaterialGenerator;
    // For "avatars/a.glb" this is 8, giving the folder "avatars/" and the name "a.glb". Without a
    // slash, npos + 1 wraps to 0: the folder is empty and the name is the whole path.
    const std::size_t name = path.find_last_of('/') + 1;
    // Outside the try, so a failure to read from disk keeps its own type instead of becoming a
    // format error.
    stage::Bytes content = stage::readFile(path);
    GltfFile file;
    std::vector<Asset<stage::Material>> materials;
    try {
        file = readGltf(path.substr(0, name), std::move(content));
        materials = materialsOf(file, generator);
    } catch (const std::exception& failure) {
        throw stage::FormatError(stage::format("{0} cannot be read: {1}", path, failure.what()));
    }

    Instantiator scene(file, path.substr(name));
    scene.show(materials, generator.GetDefaultMaterial());
    const GltfImport import{file.defaultScene, file.sceneExtras};
    // Both pointers are to locals here, so the handler must not keep them after it returns.
    stage::guard("what follows an import", [&] {
        if (settings.onInstantiated) settings.onInstantiated(&import, &scene);
    });
    return scene.root();
}

} // namespace graphics
