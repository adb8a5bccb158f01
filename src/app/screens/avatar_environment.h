// The fog and the light that an imported avatar scene brings along. Nothing here imports scenes: whoever does calls
// what is set as `onInstantiated`.
#pragma once
#include "graphics/characters/avatar_material_generator.h"
#include "stage/core/describe.h"
#include "stage/core/json.h"
#include "stage/scene/script.h"

namespace app {

// A glTF file, as far as it matters here, and who makes objects of its nodes.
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
    std::shared_ptr<const graphics::AvatarMaterialGenerator> defaultMaterialGenerator;
    std::function<void(const GltfImport*, IGltfInstantiator*)> onInstantiated;
};

class AvatarGltfImporter : public stage::Script {
public:
    AvatarGltfImporter();
    static void PostPostInstantiationCallBack(const GltfImport* import, IGltfInstantiator* instantiator);
};

// Applies it once.
class AvatarEnvironment : public stage::Script {
public:
    std::string json;

    void onUpdate() override;

private:
    bool isInitial = false;

    DESCRIBE(AvatarEnvironment, json)
};

void addAvatarEnvironment();

} // namespace app
