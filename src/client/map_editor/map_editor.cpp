/*
 * Puts together a scene for building maps, in which voxel scripts do the editing and this code
 * gives them the objects they refer to. addMapEditorScene registers a function that makes
 * environment, event system and camera, then leaves the rest to addMapEditor. There the level
 * comes first, because the toolbar needs its definitions, and the erase button and frame come
 * before the cursor that is given both. The sky is painted by Daylight when it starts, not while
 * the scene is put together.
 */
#include "client/map_editor/map_editor.h"
#include "client/global_ui.h"
#include "client/map_editor/panels.h"
#include "client/map_editor/spot_kinds.h"
#include "client/start_scene.h"
#include "graphics/presentation/environment_manager.h"
#include "quality/device_quality_mgr.h"
#include "render_host/materials/material_manager.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/layers.h"
#include "stage/scene/scenes.h"
#include "ui/sandbox/ui_event_proxy.h"
#include "voxel/editor/cursor_movement.h"
#include "voxel/editor/editor_camera.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/voxel_core.h"

namespace client {

using namespace stage;
using voxel::cursorMovement;

namespace {

// Gives back the definitions, so that the toolbar offers the very kinds that the map is made of.
Ref<voxel::SpotDefinitions> addLevel(int width, int height) {
    newObject("Art");
    const auto level = newObject("VoxelLevel");
    level->setActive(false); // until it is complete
    const auto generator = level->add<voxel::levelGenerator>();
    // Both sizes are narrowed to 16 bits, so neither may exceed 32767.
    generator->width = std::int16_t(width);
    generator->height = std::int16_t(height);
    level->add<voxel::VoxelCore>();
    const auto definitions = level->add<voxel::SpotDefinitions>();
    definitions->spotDefinitions = spotKinds();
    level->add<voxel::CenterMeshes>();
    level->add<voxel::cornerMeshes>();
    // By now the size, the kinds and both mesh stores are in place for whatever the scripts do
    // once they are active.
    level->setActive(true);
    return definitions;
}

// Makes a new material at each call, so a box can have its colour without tinting another. The
// alpha of the colour counts because the material is made transparent.
Asset<Material> glass(const Color& color) {
    const auto look = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    look->set("_MainColor", color);
    render_host::MaterialManager::SetTransparent(*look);
    return look;
}

Ref<MeshRenderer> addBox(const Ref<SceneObject>& object, const Color& color) {
    object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
    const auto renderer = object->add<MeshRenderer>();
    renderer->setSharedMaterial(glass(color));
    return renderer;
}

// Makes a flat box for marking many spots and a cursor of six faces, one for each way to go from a
// cell. The cursor stays inactive until the script on it has its references and all its buttons.
void addCursor(const EraseMode& eraseMode) {
    const auto plane = newObject("BoxEdit");
    plane->tag = cursorMovement::multiSpotEditColliderTagName;
    plane->layer = layerNumber("Voxel");
    plane->add<BoxCollider>();
    const auto shownPlane = addBox(plane, {0.5f, 0.7f, 1, 0.15f});
    plane->setActive(false);

    const auto cursor = newObject("Cursor", newObject("Editor"));
    cursor->setActive(false);
    cursor->add<RectTransform>();
    cursor->add<Canvas>()->setMode(CanvasMode::world);
    cursor->add<GraphicRaycaster>();
    const auto editor = cursor->add<cursorMovement>();
    editor->multiSpotEditCollider = shownPlane;
    const auto outline = newTemplate("Outline");
    addBox(outline.get(), Color::white);
    editor->outlinePrefab = makeAsset<Template>(outline);
    editor->removeButton = eraseMode.button;
    editor->dottedLines = eraseMode.frame;
    editor->defaultRemoveModeSprite = plainPlate();
    editor->activeRemoveModeSprite = chosenPlate();
    for (int face = 0; face < 6; ++face) {
        const Int3 way = voxel::directionOf(voxel::eCursorButtonType(face));
        const auto side = newObject("Face", cursor);
        side->layer = layerNumber("WorldUI"); // "UI" would cover the map
        const auto image = side->add<Image>();
        image->setColor({1, 1, 1, 0.12f});
        image->rect().setSizeDelta({1, 1});
        // The faces enclose a cube of side 1, so each lies half a unit from its middle. An image
        // is flat in x and y: the two faces along z need no turn, those along y are turned about
        // x, and those along x about y. The way (0, 1, 0) gives the position (0, 0.5, 0) and 90
        // degrees about x.
        side->setLocalPosition(Vector3{float(way.x), float(way.y), float(way.z)} / 2);
        side->setLocalRotation(Quaternion::euler(way.y ? 90 : 0, way.x ? 90 : 0, 0));
        const auto button = side->add<voxel::CursorButtonBehavior>();
        button->buttonType = voxel::eCursorButtonType(face);
        editor->cursorButtons.push_back(button);
    }
    cursor->setActive(true);
}

// By where one looks. There is no ground under the map.
Color skyAt(const Vector3& way) {
    constexpr Color high{0.36f, 0.62f, 0.9f, 1}, level{0.82f, 0.9f, 0.95f, 1}, low{0.6f, 0.76f, 0.88f, 1};
    // Only the height of the direction counts, and normalizing keeps the colours continuous from
    // one face of the sky to the next. The root makes the change quick near the horizon: a height
    // of 0.25 is already half way from level to high.
    const float up = normalized(way).y;
    return lerp(level, up > 0 ? high : low, std::sqrt(std::abs(up)));
}

// Asks wayTo for the direction through the centre of each pixel, with both coordinates between -1
// and 1. Pixel 0 of 32 gives -0.96875 and pixel 31 gives 0.96875.
Asset<Texture> skyFace(const std::function<Vector3(float right, float up)>& wayTo) {
    constexpr int side = 32;
    const auto texture = makeAsset<Texture>(side, side);
    std::vector<Color> pixels;
    const auto from = [](int pixel) { return (float(pixel) + 0.5f) * 2 / side - 1; };
    for (int i = 0; i < side * side; ++i) pixels.push_back(skyAt(wayTo(from(i % side), from(i / side))));
    texture->setPixels(pixels);
    texture->apply();
    return texture;
}

// Once the environment is there.
class Daylight : public Script {
public:
    void onStart() override {
        quality::DeviceQualityMgr::Instance().setQualityLevel(quality::MorwentBenchmark::ReadUserConfig(), false);
        const auto air = object()->component<graphics::EnvironmentManager>();
        // One texture does for all four sides, since the colour does not depend on the compass
        // direction.
        air->SkyboxFront = air->SkyboxBack = air->SkyboxLeft = air->SkyboxRight =
            skyFace([](float right, float up) { return Vector3{right, up, 1}; });
        air->SkyboxUp = skyFace([](float x, float z) { return Vector3{x, 1, z}; });
        air->SkyboxDown = skyFace([](float x, float z) { return Vector3{x, -1, z}; });
        air->UpdateSkydomeTexture(1, 0, 0, 0, 0, 0, 0); // shows these
        air->UpdateEnvironment({48, 30, 0}, 1.1f, 1, 1);
        air->UpdateEnvironmentLight({0.62f, 0.7f, 0.8f, 1}, {0.5f, 0.53f, 0.55f, 1}, {0.36f, 0.36f, 0.32f, 1});
        air->UpdateSunEnable(true);
    }
};

} // namespace

void addMapEditor(const Ref<Camera>& camera, int width, int height) {
    const auto kinds = addLevel(width, height);
    const auto canvas = addCanvas("MapEditor", aboveGames)->object();
    const EraseMode eraseMode = addEraseMode(canvas);
    addToolbar(canvas, kinds);
    // The hints go under what addLibrary gives back, so they vanish and return together with the
    // library.
    addHints(addLibrary(canvas));
    addCursor(eraseMode);
    const auto hands = camera->object()->add<voxel::CameraController>();
    hands->m_cameraSpeed = 10; // it counts for each frame, and there may be few
    hands->m_cameraRotateSensitivty = 0.4f;
}

void addMapEditorScene() {
    addScene(mapEditorScene, [] {
        constexpr int width = 24, height = 16;
        const auto environment = graphics::addEnvironment()->object();
        fitPictures(environment);
        environment->add<Daylight>();
        ui::addEventSystem();
        const auto camera = newObject("Camera")->add<Camera>();
        camera->object()->tag = "MainCamera";
        camera->object()->setPlacement({5, 13, -12}, Quaternion::euler(36, 18, 0));
        addMapEditor(camera, width, height);
    });
}

} // namespace client
