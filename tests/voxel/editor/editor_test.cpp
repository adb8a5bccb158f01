/*
 * Builds the map editor on a 1280 x 720 screen, finds its parts for the tests and aims the
 * pointer. The parts exist only after `addMapEditor`, so they are looked up behind it, and the
 * toolbar gets its types before the frames that follow.
 */
#include "editor_test.h"
#include "client/map_editor/map_editor.h"
#include "stage/scene/resources.h"
#include "stage/scene/scenes.h"
#include "stage/ui/control_factory.h"

using namespace stage;
using namespace voxel;

EditorTest::EditorTest() {
    const auto object = newObject("events");
    events = object->add<EventSystem>();
    object->add<InputModule>();
    platform.screen.resize({1280, 720});
    step();
    client::addMapEditor(camera, width, height);
    core = findComponent<VoxelCore>();
    editor = findComponent<cursorMovement>();
    library = findComponent<SpotLibrary>();
    toolbar = findComponent<Toolbar>();
    toolbar->toolbarSettings->toolButtonTypes = {"Grass1", "Rock1", "Brick1", "Fence1", "gone"};
    addPrefabPanel();
    camera->cullingMask = 0; // drawing it takes longest by far
    step(2);
}

// Nothing fills it yet, so the scene has none.
void EditorTest::addPrefabPanel() {
    const auto panel = makePanel(canvas->object())->object();
    prefabs = newObject("prefabs")->add<PrefabLibrary>();
    prefabs->prefabLibraryPanel = panel;
    prefabs->prefabsRoot = panel->component<RectTransform>();
    const auto root = newTemplate("prefab");
    root->add<RectTransform>();
    const auto button = root->add<VoxelPrefabButton>();
    button->backgroundImg = root->add<Image>();
    root->add<Button>();
    button->thumbnail = makeImage(root.get());
    button->nameTxt = makeText(root.get());
    prefabs->prefabButton = makeAsset<Template>(root);
    // Closed at first, so the first toggle opens it.
    panel->setActive(false);
}

// The pointer is put in the middle of the screen and the camera 20 high above the spot. The
// topmost spot of the column is hit, whatever `spot.y` says.
void EditorTest::pointAt(Int3 spot) {
    platform.input.movePointer({640, 360});
    camera->object()->setPlacement({float(spot.x), 20, float(spot.z)}, Quaternion::euler(90, 0, 0));
    step();
}
