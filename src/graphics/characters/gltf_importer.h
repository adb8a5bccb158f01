// Makes objects of glTF files: avatars and the scenes around them. So far only tests have such files.
#pragma once
#include "graphics/characters/avatar_material_generator.h"
#include "stage/scene/scene_object.h"
#include <optional>

namespace graphics {

// A file that has been imported, as far as it matters to others, and who knows the objects of its nodes.
struct GltfImport {
    std::optional<int> defaultScene;
    std::vector<stage::Json> sceneExtras; // of each scene; not present without any
};
class IGltfInstantiator {
public:
    virtual ~IGltfInstantiator() = default;
    virtual void AddEnvironment(int node, const stage::Ref<stage::SceneObject>& environment) = 0;
};
struct GltfImporterSettings {
    std::shared_ptr<const AvatarMaterialGenerator> defaultMaterialGenerator =
        std::make_shared<AvatarMaterialGenerator>();
    std::function<void(const GltfImport*, IGltfInstantiator*)> onInstantiated;
};

// The file's default scene, or its first, below an object of its own. A file that is damaged, or needs what this cannot
// read, is a format error, and leaves nothing.
stage::Ref<stage::SceneObject> importGltf(const std::string& path);

} // namespace graphics
