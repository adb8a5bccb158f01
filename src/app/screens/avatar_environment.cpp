/*
 * Brings fog and ambient light from the extras of an imported glTF scene to the environment
 * manager. The importer hangs a callback into the app's import settings; for each scene that names
 * a sky node it copies the environment template, leaves the JSON text in the copy and hands it to
 * the instantiator. The copy parses that text on its first update. The template has to be
 * registered before such an import, since the callback relies on finding it.
 */
#include "app/screens/avatar_environment.h"
#include "engine_api/records/environment.h"
#include "graphics/presentation/environment_manager.h"
#include "graphics/presentation/sky_param.h"
#include "stage/scene/copy.h"
#include "stage/scene/of_app.h"
#include "stage/scene/resources.h"

namespace app {
namespace {

constexpr const char* environmentPath = "Prefabs/GLTF/EnvironmentManager";

// What is missing stays black.
stage::Color colorOf(const graphics::SkyParam::Floats& floats) {
    // With the floats 0.2 and 0.4 the colour is red 0.2, green 0.4, blue 0. Alpha is 1 whatever
    // the list holds, and further entries are ignored.
    const auto part = [&](std::size_t i) { return i < floats.size() ? floats[i] : 0; };
    return {part(0), part(1), part(2), 1};
}

native::sFogData fogOf(const graphics::SkyParam& sky) {
    const stage::Color fog = colorOf(sky.fogColor), high = colorOf(sky.heightFogColor);
    return {.fogStart = sky.fogStart,
            .fogEnd = sky.fogEnd,
            .fogColor = {fog.r, fog.g, fog.b},
            .heightFogDensity = sky.heightFogDensity,
            .heightFallOff = sky.heightFallOff,
            .heightFogOffset = sky.heightFogOffset,
            .heightFogStartRadius = sky.heightFogStartRadius,
            .heightFogFade = sky.heightFogFade,
            .heightFogEndRadius = sky.heightFogEndRadius,
            .heightFogScattering = sky.heightFogScattering,
            .heightFogScatteringIntensity = sky.heightFogScatteringIntensity,
            .heightFogColor = {high.r, high.g, high.b}};
}

} // namespace

AvatarGltfImporter::AvatarGltfImporter() {
    // These settings belong to the app and not to this script, so the callback is static and needs
    // no importer object when it runs.
    auto& importer = stage::ofApp<graphics::GltfImporterSettings>();
    importer.defaultMaterialGenerator = std::make_shared<graphics::AvatarMaterialGenerator>();
    importer.onInstantiated = PostPostInstantiationCallBack;
}

void AvatarGltfImporter::PostPostInstantiationCallBack(const graphics::GltfImport* import,
                                                       graphics::IGltfInstantiator* instantiator) {
    if (!import || !instantiator) return;
    // Without a default scene the -1 becomes a huge unsigned number, so the range check below
    // catches that case together with a scene that has no extras.
    const std::size_t scene = import->defaultScene.value_or(-1);
    if (scene >= import->sceneExtras.size()) return;
    const stage::Json& extras = import->sceneExtras[scene];
    const int node = extras["skyNodeIndex"].present() ? extras["skyNodeIndex"].as<int>() : 0;
    // A missing index counts as 0 and ends here like 0 itself, so node 0 cannot carry an
    // environment.
    if (node < 1) return;
    const stage::Json& sky = extras["environmentJson"];
    // Without the text the environment is still added; its onUpdate then finds an empty string and
    // changes nothing.
    const std::string json = sky.present() ? sky.as<std::string>() : "";
    const auto prefab = stage::loadAsset<stage::Template>(environmentPath);
    const auto environment = stage::copy(prefab->root.get());
    environment->component<AvatarEnvironment>()->json = json;
    instantiator->AddEnvironment(node, environment);
}

void AvatarEnvironment::onUpdate() {
    // The flag is set on the first update even when the text is empty, so the text has to be there
    // by then; one that is set later is not read.
    if (std::exchange(isInitial, true) || json.empty()) return;
    const auto sky = stage::Json::parse(json).as<graphics::SkyParam>();
    const auto& environment = graphics::EnvironmentManager::Instance();
    environment->UpdateFog(fogOf(sky));
    environment->UpdateEnvironmentLight(colorOf(sky.envorientLight_sky), colorOf(sky.envorientLight_equator),
                                        colorOf(sky.envorientLight_ground));
}

void addAvatarEnvironment() {
    stage::addAsset(typeid(stage::Template), environmentPath, [] {
        const auto root = stage::newTemplate("EnvironmentManager");
        root->add<AvatarEnvironment>();
        return std::make_shared<stage::Template>(root);
    });
}

} // namespace app
