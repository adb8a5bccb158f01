#include "editor_test.h"
#include "native/engine/builders/spot_shapes.h"
#include "render_host/materials/material_manager.h"
#include "stage/physics/ray_cast.h"
#include "stage/scene/layers.h"
#include "stage/scene/resources.h"
#include "stage/ui/control_factory.h"
#include "stage/ui/layout_group.h"
#include "voxel/editor/voxel_objects.h"
#include "voxel/map/folder_info.h"
#include "voxel/map/grass_manager.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/mesh_stores.h"

using namespace stage;
using namespace voxel;

namespace {

using Object = Ref<SceneObject>;

// ---- Cells, from folders

Asset<Mesh> meshFrom(const standin::MeshLevel& level) {
    const auto vectors = [](const std::vector<float>& numbers) {
        std::vector<Vector3> all(numbers.size() / 3);
        std::memcpy(static_cast<void*>(all.data()), numbers.data(), numbers.size() * sizeof(float));
        return all;
    };
    const auto mesh = makeAsset<Mesh>();
    mesh->setPositions(vectors(level.positions));
    mesh->setNormals(vectors(level.normals));
    mesh->setTriangles(std::vector<std::uint32_t>(level.indices.begin(), level.indices.end()));
    return mesh;
}

Asset<Sprite> plainSprite(const Color& color) {
    const auto texture = makeAsset<Texture>(4, 4);
    texture->setPixels(std::vector(16, color));
    return makeAsset<Sprite>(texture);
}

Asset<Material> material(const char* shader, const Color& color) {
    const auto made = makeAsset<Material>(Shader::find(shader));
    made->name = shader;
    made->set("_MainColor", color);
    return made;
}

void addPiece(const std::string& folder, const std::string& name, const standin::MeshLevel& shape,
              const Asset<Material>& look) {
    addAsset(typeid(Template), folder + "/" + name, [name, shape, look] {
        const auto root = newTemplate(name);
        root->add<MeshHolder>()->setSharedMesh(meshFrom(shape));
        root->add<MeshRenderer>()->setSharedMaterial(look);
        return std::make_shared<Template>(root);
    });
}

Asset<SpotDefinition> kind(const std::string& category, const std::string& name, const Color& color,
                           const Asset<Material>& look) {
    const std::string folder = "Voxel/" + category + "/" + name;
    for (unsigned mask = 1; mask < 255; ++mask)
        addPiece(folder, "Corner_" + std::to_string(mask), standin::cornerPiece(mask), look);
    const auto definition = makeAsset<SpotDefinition>();
    definition->spotDefinitionName = name;
    definition->thumbnail = plainSprite(color);
    definition->resourceFolder = toJson(FolderInfo{name, "Assets/Resources/" + folder}).write();
    return definition;
}

Asset<SpotDefinition> fence() {
    const auto look = material("Vorko/Scene/Base", {0.5f, 0.33f, 0.2f, 1});
    const auto addPieces = [&](const std::string& subtype, float tall) {
        for (const int sides : {0, 1, 3, 5, 7, 15}) { // on which it goes on: 1 north, 2 east, 4 south, 8 west
            const auto reach = [&](int side) { return sides & side ? 0.5f : 0.04f; };
            std::vector<std::pair<Vector3, Vector3>> parts{{{-0.08f, -0.5f, -0.08f}, {0.08f, tall, 0.08f}}};
            for (const float y : {-0.1f, 0.2f}) {
                parts.push_back({{-reach(8), y, -0.04f}, {reach(2), y + 0.1f, 0.04f}});
                parts.push_back({{-0.04f, y, -reach(4)}, {0.04f, y + 0.1f, reach(1)}});
            }
            addPiece("Voxel/Ornament/Fence1", "Fence_" + std::to_string(sides) + subtype, standin::boxes(parts), look);
        }
    };
    addPieces("", 0.4f);
    addPieces("_A", 0.8f);
    const auto definition = makeAsset<SpotDefinition>();
    definition->spotDefinitionName = "Fence1";
    definition->resourceFolder = R"({"guid": "fence", "path": "Assets/Resources/Voxel/Ornament/Fence1"})";
    definition->spotDefinitionType = SpotDefinitionType::CENTER;
    definition->thumbnail = plainSprite({0.5f, 0.33f, 0.2f, 1});
    definition->subtypeThumbnails = {loadAsset<Sprite>("Textures/Ui/Circle"), loadAsset<Sprite>("Textures/Ui/Circle")};
    return definition;
}

// ---- Things on the screen

void placeAt(const Object& object, Vector2 anchor, Vector2 pivot, Vector2 position, Vector2 size) {
    const auto rect = object->component<RectTransform>();
    rect->setAnchor(anchor);
    rect->setPivot(pivot);
    rect->setAnchoredPosition(position);
    rect->setSizeDelta(size);
}

Asset<Template> templateOf(const std::string& name, const std::function<void(const Object&)>& fill) {
    const auto root = newTemplate(name);
    fill(root.get());
    return makeAsset<Template>(root);
}

Ref<Image> picture(const char* name, const Object& parent, const char* sprite, Vector2 position, Vector2 size,
                   const Color& color = Color::white) {
    const auto image = makeImage(parent);
    image->object()->name = name;
    image->setType(ImageType::sliced);
    if (*sprite) image->setSprite(loadAsset<Sprite>(sprite));
    image->setColor(color);
    placeAt(image->object(), {0.5f, 0.5f}, {0.5f, 0.5f}, position, size);
    return image;
}

Ref<Text> words(const Object& parent, Vector2 position, Vector2 size, const char* content = "") {
    const auto text = makeText(parent);
    text->setText(content);
    text->set(&TextSettings::anchor, TextAnchor::middleCenter);
    placeAt(text->object(), {0.5f, 0.5f}, {0.5f, 0.5f}, position, size);
    return text;
}

constexpr const char* plain = "Textures/builtin_images/Background";
constexpr const char* disc = "Textures/Ui/Circle";
constexpr Color highlight{1, 0.8f, 0.25f, 1};

} // namespace

EditorTest::EditorTest() {
    const auto object = newObject("events");
    events = object->add<EventSystem>();
    object->add<InputModule>();
    canvas->object()->add<GraphicRaycaster>();
    platform.screen.resize({1280, 720});
    step();
    addLevel();
    addPanels();
    addPrefabPanel();
    addCursor();
    camera->object()->add<CameraController>();
    camera->cullingMask = 0; // drawing it takes longest by far
    step(2);
    library->OnTerrainCategoryButtonClicked();
}

void EditorTest::addLevel() {
    newObject("Art");
    const auto level = newObject("VoxelLevel");
    level->setActive(false);
    const auto generator = level->add<levelGenerator>();
    generator->width = width;
    generator->height = height;
    core = level->add<VoxelCore>();
    constexpr Color rock{0.6f, 0.57f, 0.53f, 1}, brick{0.72f, 0.36f, 0.27f, 1};
    level->add<SpotDefinitions>()->spotDefinitions = {
        kind("Terrain", "Grass1", {0.45f, 0.65f, 0.28f, 1}, material("Vorko/Scene/Voxel/GrassGround", Color::white)),
        kind("Terrain", "Rock1", rock, material("Vorko/Scene/Voxel/Base", rock)),
        kind("Building", "Brick1", brick, material("Vorko/Scene/Voxel/Base", brick)), fence()};
    level->add<CenterMeshes>();
    level->add<cornerMeshes>();
    level->add<GrassManager>();
    level->add<VoxelObjectManager>();
    level->setActive(true);
}

void EditorTest::addCursor() {
    const auto plane = newObject("box edit");
    plane->tag = cursorMovement::multiSpotEditColliderTagName;
    plane->layer = layerNumber("Voxel");
    plane->add<BoxCollider>();
    plane->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
    const auto glass = [](const Color& color) {
        const auto look = material("Vorko/Scene/Base", color);
        render_host::MaterialManager::SetTransparent(*look);
        return look;
    };
    const auto renderer = plane->add<MeshRenderer>();
    renderer->setSharedMaterial(glass({0.5f, 0.7f, 1, 0.15f}));
    plane->setActive(false);

    const auto cursor = newObject("Cursor", newObject("Editor"));
    cursor->setActive(false);
    cursor->add<RectTransform>();
    cursor->add<Canvas>()->setMode(CanvasMode::world);
    cursor->add<GraphicRaycaster>();
    editor = cursor->add<cursorMovement>();
    editor->multiSpotEditCollider = renderer;
    editor->outlinePrefab = templateOf("Outline", [&](const Object& root) {
        root->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
        root->add<MeshRenderer>()->setSharedMaterial(glass(Color::white));
    });
    editor->removeButton = picture("erase", canvas->object(), plain, {580, 316}, {84, 48});
    words(editor->removeButton->object(), {}, {84, 24}, "Erase");
    editor->defaultRemoveModeSprite = loadAsset<Sprite>(plain);
    editor->activeRemoveModeSprite = plainSprite(highlight);
    editor->dottedLines = picture("erasing", canvas->object(), plain, {0, 345}, {1280, 8});
    editor->dottedLines->object()->setActive(false);
    for (int face = 0; face < 6; ++face) {
        const Int3 way = directionOf(eCursorButtonType(face));
        const Vector3 out{float(way.x), float(way.y), float(way.z)};
        const auto side = picture("face", cursor, "", {}, {1, 1}, {1, 1, 1, 0.12f})->object();
        side->layer = layerNumber("WorldUI"); // not what covers the map
        side->setLocalPosition(out / 2);
        side->setLocalRotation(Quaternion::euler(way.y ? 90 : 0, way.x ? 90 : 0, 0));
        const auto button = side->add<CursorButtonBehavior>();
        button->buttonType = eCursorButtonType(face);
        editor->cursorButtons.push_back(button);
    }
    cursor->setActive(true);
}

void EditorTest::addPanels() {
    const auto bar = picture("Toolbar", canvas->object(), plain, {0, -316}, {800, 84}, {0.12f, 0.14f, 0.18f, 0.85f});
    bar->object()->setActive(false);
    toolbar = bar->object()->add<Toolbar>();
    toolbar->defaultBackgroundSprite = toolbar->defaultSubtypeSprite = loadAsset<Sprite>(plain);
    toolbar->activeBackgroundSprite = toolbar->selectedSubtypeSprite = plainSprite(highlight);
    toolbar->defaultVoxelSprite = loadAsset<Sprite>(disc);
    toolbar->toolbarSettings = makeAsset<ToolbarSettings>();
    toolbar->toolbarSettings->toolButtonTypes = {"Grass1", "Rock1", "Brick1", "Fence1", "gone"};
    toolbar->spotDefinitions = core->object()->component<SpotDefinitions>();
    const auto slot = [](const Object& root) {
        root->add<RectTransform>()->setSizeDelta({68, 68});
        const auto background = root->add<Image>();
        background->setSprite(loadAsset<Sprite>(plain));
        background->setType(ImageType::sliced);
        root->add<Button>();
    };
    toolbar->toolButtonPrefab = templateOf("slot", [&](const Object& root) {
        slot(root);
        const auto button = root->add<ToolButton>();
        button->thumbnail = picture("thumbnail", root, disc, {0, 6}, {40, 40});
        button->buttonIndexText = words(root, {0, -22}, {60, 20});
    });
    toolbar->toggleSpotTypeLibraryButtonPrefab = templateOf("library", [&](const Object& root) {
        slot(root);
        words(root, {}, {60, 20}, "Library");
    });
    const auto layout = bar->object()->add<GridLayout>();
    layout->set(&GridLayoutValues::cellSize, {68, 68});
    layout->set(&GridLayoutValues::spacing, {8, 8});
    layout->setChildAlignment(TextAnchor::middleCenter);
    const auto subtypes = picture("subtypes", canvas->object(), plain, {}, {100, 28}, {0.12f, 0.14f, 0.18f, 0.85f});
    toolbar->subtypePanel = subtypes->object();
    for (int i = 0; i < 3; ++i)
        toolbar->subtypeImages.push_back(
            picture("subtype", subtypes->object(), plain, {float(i - 1) * 30, 0}, {20, 20}));
    subtypes->object()->setActive(false);
    bar->object()->setActive(true);

    const auto panel =
        picture("SpotLibrary", canvas->object(), plain, {-490, 60}, {280, 560}, {0.12f, 0.14f, 0.18f, 0.85f});
    library = newObject("library")->add<SpotLibrary>();
    library->spotLibraryPanel = panel->object();
    library->librarySlotDefaultBackgroundSprite = loadAsset<Sprite>(plain);
    library->librarySlotSelectedBackgroundSprite = plainSprite(highlight);
    const auto category = [&](const char* name, float x) {
        const auto image = picture(name, panel->object(), plain, {x, 255}, {84, 30});
        words(panel->object(), {x, 255}, {84, 30}, name)->setColor(Color::white);
        return image;
    };
    library->terrainCategoryImage = category("Terrain", -90);
    library->ornamentCategoryImage = category("Ornament", 0);
    library->buildingCategoryImage = category("Building", 90);
    const auto view = makeScrollView(panel->object())->object();
    placeAt(view, {0.5f, 0.5f}, {0.5f, 0.5f}, {0, -20}, {270, 500});
    view->component<Image>()->setColor({1, 1, 1, 0.1f});
    view->add<RecyclingList>();
    const auto grid = view->add<SpotTypeLibraryGridAdapter>();
    library->spotTypeLibraryGridAdapter = grid;
    grid->rowTemplate = templateOf("row", [](const Object& root) {
        root->add<RectTransform>()->setSizeDelta({260, 120});
        root->add<SpotButtonRow>();
        for (const float x : {-65.f, 65.f}) {
            const auto cell = picture("cell", root, plain, {x, 0}, {120, 110});
            const auto button = cell->object()->add<SpotButton>();
            button->backgroundImg = cell;
            button->button = cell->object()->add<Button>();
            button->thumbnail = picture("thumbnail", cell->object(), disc, {0, 10}, {60, 60});
            button->spotTypeTxt = words(cell->object(), {0, -40}, {110, 24});
        }
    });
}

void EditorTest::addPrefabPanel() {
    const auto panel =
        picture("PrefabLibrary", canvas->object(), plain, {460, 60}, {340, 400}, {0.12f, 0.14f, 0.18f, 0.85f});
    prefabs = newObject("prefabs")->add<PrefabLibrary>();
    prefabs->prefabLibraryPanel = panel->object();
    prefabs->prefabsRoot = panel->object()->component<RectTransform>();
    prefabs->prefabButton = templateOf("prefab", [](const Object& root) {
        root->add<RectTransform>()->setSizeDelta({100, 120});
        const auto button = root->add<VoxelPrefabButton>();
        button->backgroundImg = root->add<Image>();
        root->add<Button>();
        button->thumbnail = picture("thumbnail", root, disc, {0, 10}, {60, 60});
        button->nameTxt = words(root, {0, -44}, {96, 24});
    });
    panel->object()->setActive(false);
}

void EditorTest::pointAt(Int3 spot) {
    platform.input.movePointer({640, 360});
    camera->object()->setPlacement({float(spot.x), 20, float(spot.z)}, Quaternion::euler(90, 0, 0));
    step();
}
