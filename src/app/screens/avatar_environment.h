// The fog and the light that an imported avatar scene brings along.
#pragma once
#include "graphics/characters/gltf_importer.h"
#include "stage/core/describe.h"
#include "stage/scene/script.h"

namespace app {

class AvatarGltfImporter : public stage::Script {
public:
    AvatarGltfImporter();
    static void PostPostInstantiationCallBack(const graphics::GltfImport* import,
                                              graphics::IGltfInstantiator* instantiator);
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
