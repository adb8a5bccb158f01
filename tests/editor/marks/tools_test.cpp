// The cube of views, curves, the editor's own handles, and the stores of debug shapes.
#include "bindings/audio_voxel_gizmo/classes.h"
#include "editor/marks/debug_curve_renderer.h"
#include "editor/marks/debug_drawer.h"
#include "editor/marks/gizmo_drawer.h"
#include "editor/marks/primitive_gizmos.h"
#include "foundation/round_line_renderer.h"
#include "marks_test.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/scene/resources.h"
#include "stage/scene/scenes.h"
#include "stage/ui/text.h"

using namespace stage;
using editor::OrientationGizmo;

namespace {

// The cube of views

struct Orientation : MarksTest {
    // Fixes the screen's size, on which middle depends, and asks for the cube in ways that must
    // fail before the one that works. It ends with a turned camera and the pointer on the cube.
    Orientation() {
        platform.screen.resize({1000, 600});
        camera->target = nullptr;
        // Both a missing prefab and one without the right content end in the same log line.
        for (const std::string wrong : {"Prefabs/Missing", "Prefabs/Gizmo/Cube"}) { // the second is something else
            drawer.showOrientationGizmo(nullptr, wrong.c_str(), {}, {0, 0, 0, 1});
            EXPECT_TRUE(said("Failed to find prefab at <" + wrong + ">"));
        }
        drawer.showOrientationGizmo(nullptr, "Prefabs/Gizmo/OrientationGizmo", {0, 100, 0}, {0, 0, 0, 1});
        drawer.showOrientationGizmo(nullptr, "Prefabs/Gizmo/OrientationGizmo", {}, {0, 0, 0, 1}); // the first stays
        gizmo = findComponent<OrientationGizmo>();
        look(Quaternion::euler(30, 30, 0));
    }
    // Moves the pointer back to the cube as well, so a test can click right after it.
    void look(const Quaternion& rotation) {
        camera->object()->setRotation(rotation);
        point(middle);
    }
    void point(Vector2 place) {
        platform.input.movePointer(place);
        step(2);
    }
    // Where the engine is asked to look.
    OrientationGizmo::View asked() {
        // Stays all zero when no command arrives, which is no rotation at all.
        Quaternion rotation{0, 0, 0, 0};
        // Puts a recorder in place of the engine's method, so the test sees the rotation that
        // would have been sent.
        engine->set(engine->get(nullptr, "ssMirelApi._instance").as<void*>(), "sendCommandMainCameraRotation",
                    [&](const standin::Arguments& given) {
                        const auto q = given[0].as<standin::sQuaternion>();
                        rotation = {q.x, q.y, q.z, q.w};
                        return standin::Value();
                    });
        // The command leaves with the manager's update and not with the click, so the recorder has
        // to be in place before this line.
        manager->sandboxUpdate();
        return OrientationGizmo::viewOf(rotation);
    }

    // On the 1000 by 600 screen of the constructor this is (905, 527.5). A change of size there
    // must be made here too.
    static constexpr Vector2 middle{1000 - 95, 600 - 72.5f};
    const standin::sMirelGizmoRenderApiCallbacks& drawer = engine->callbacks().sMirelGizmoRenderApi;
    Ref<OrientationGizmo> gizmo;
};

// Follows one state through its switches. Running hides the axes, separating brings them back
// although the game still runs, and the mode for editing the UI hides them again.
TEST_F(Orientation, ShowsWhileSomebodyEdits) {
    const auto& axes = gizmo->gizmoRootTransform;
    EXPECT_TRUE(axes->active());
    EXPECT_TRUE(gizmo->cube->active());
    // Far from the cube: it disappears, and a released button is reported as not handled.
    point({10, 10});
    EXPECT_FALSE(gizmo->cube->active());
    EXPECT_FALSE(drawer.handleMouseUp(nullptr));
    settings::runtimeValue().setRunning(true);
    step();
    EXPECT_FALSE(axes->active());
    settings::runtimeValue().isSeparating = true;
    step();
    EXPECT_TRUE(axes->active());
    settings::runtimeValue().isUiEditorMode = true;
    step();
    EXPECT_FALSE(axes->active());
}

TEST_F(Orientation, TurnsTheCameraToASide) {
    using enum OrientationGizmo::View;
    for (const auto view : {Top, Bottom, Left, Right, Front, Back}) {
        const Quaternion wanted = OrientationGizmo::orientationOf(view);
        // Three degrees off in two directions, so viewOf has to find the nearest side and cannot
        // rely on an exact match.
        look(wanted * Quaternion::euler(3, 3, 0)); // the cube's side is in the middle
        EXPECT_EQ(OrientationGizmo::viewOf(camera->object()->rotation()), view);
        // A quaternion with all four signs turned is the same rotation, so it must give the same
        // view.
        const Quaternion other{-wanted.x, -wanted.y, -wanted.z, -wanted.w};
        EXPECT_EQ(OrientationGizmo::viewOf(other), view);
        // look() left the pointer on the cube, so this counts as a click on the side that faces
        // the camera.
        EXPECT_TRUE(drawer.handleMouseUp(nullptr)) << view;
        EXPECT_EQ(asked(), view);
    }
    // Too far from every side for neighbours to be offered, so the first button is hidden.
    look(Quaternion::euler(40, 40, 0));
    EXPECT_FALSE(gizmo->buttons[0]->object()->active()) << "no side is near";
}

// The four names depend on the view that is faced, and their order is the order of the buttons.
TEST_F(Orientation, NamesTheNeighboursOfAView) {
    look(OrientationGizmo::orientationOf(OrientationGizmo::Bottom));
    std::string names;
    for (const auto& button : gizmo->buttons) names += button->object()->componentBelow<Text>()->text() + " ";
    EXPECT_EQ(names, "Back Right Front Left ");
    // Seen from below, the button that reads Right asks for the view Left. The test holds this
    // pair as it is.
    gizmo->buttons[1]->clicked();
    EXPECT_EQ(asked(), OrientationGizmo::Left);
}

// Curves

TEST_F(MarksTest, CurvesFillTheirBoxes) {
    // Counts are derived from the lengths: two numbers for a sample, four for a key. Samples end
    // up in theirs() and keys in ours().
    const auto draw = [&](std::vector<float> samples, std::vector<float> keys) {
        call.debugDrawCurve(nullptr, int(samples.size() / 2), samples.data(), int(keys.size() / 4), keys.data());
        return editor::DebugCurveRenderer::Instance();
    };
    // Times 0 to 2 become 41 points, 10 apart, from x = 20 to 420. The samples' values run from 2
    // to 4 and their box from y = 240 to 440, so the value 3, halfway to the second sample, is at
    // 340. The keys have a box of their own: their highest value, 3, is at its top, 220.
    const auto view = draw({0, 2, 1, 4, 2, 3}, {0, 1, 0, 0, 1, 3, 0, 0, 2, 2, 0, 0});
    ASSERT_EQ(view->theirs().size(), 41);
    ASSERT_EQ(view->ours().size(), 41);
    EXPECT_EQ(view->theirs()[0], (Vector2{20, 240}));
    EXPECT_EQ(view->theirs()[10], (Vector2{120, 340})) << "straight between samples";
    EXPECT_EQ(view->theirs()[20], (Vector2{220, 440}));
    EXPECT_EQ(view->ours()[20], (Vector2{220, 220}));
    // A single key has no range to be scaled by, so it goes to the middle of its box.
    draw({0, 1}, {5, 7, 0, 0});
    ASSERT_EQ(view->ours().size(), 1);
    EXPECT_EQ(view->ours()[0], (Vector2{220, 120}));
    // Empty input replaces the earlier curves and does not leave them standing.
    draw({}, {});
    EXPECT_TRUE(view->ours().empty() && view->theirs().empty());
}

// Handles of the editor's own

TEST_F(MarksTest, OwnHandlesHaveMasks) {
    using namespace editor;
    // With 0x1000 in the number the colour stays whole. Without it every part is halved, alpha
    // too: green 1 becomes 0.5 with alpha 0.5.
    EXPECT_EQ(PrimitiveGizmos::unlitMaterial({0, 1, 0}, 0x1001)->color("_Color"), (Color{0, 1, 0, 1}));
    EXPECT_EQ(PrimitiveGizmos::unlitMaterial({0, 1, 0}, 1)->color("_Color"), (Color{0, 0.5f, 0, 0.5f}));
    // Type 0 makes no object, and each of the other eleven has to make one at the given place.
    for (int type = 0; type < 12; ++type) {
        const auto object = PrimitiveGizmos::CreateGizmo("mine", {1, 2, 3}, engine::eGizmoType(type), 2);
        ASSERT_EQ(bool(object), type != 0);
        if (object) EXPECT_EQ(object->position(), (Vector3{1, 2, 3}));
    }
    PrimitiveGizmos::UpdateAudioSourceGizmoColor(PrimitiveGizmos::CreateGroupCenter({}), 0);

    const auto cube = PrimitiveGizmos::CreateCube("cube", {}, {1, 0, 0, 0.5f});
    PrimitiveGizmos::UpdateMeshType(cube, MeshType::Cone);
    // None changes nothing, so the cone set just before is still there.
    PrimitiveGizmos::UpdateMeshType(cube, MeshType::None);
    EXPECT_EQ(cube->component<MeshHolder>()->sharedMesh(), loadAsset<Mesh>("Models/Primitive_Cone"));
    EXPECT_TRUE(PrimitiveGizmos::CreateMeshObject("mesh", {})->component<MeshObject>());
}

TEST_F(MarksTest, HoveredHandlesAreRepainted) {
    const Gizmo one = gizmo(Type::kTranslateArrow), icon = gizmo(Type::kTranslateArrow);
    // The colour number is read from this entity's part, while the object to paint is found by the
    // id, here that of another mark.
    void* const entity = standin::createEntity(engine, standin::kType_cGizmo, "handle");
    void* const part = standin::addComponent(engine, entity, standin::kType_sGizmoComponent);
    const auto painted = [&] { return objectOf(one)->componentBelow<Renderer>()->sharedMaterial()->color("_Color"); };
    const auto& pointer = platform.screen.pointerImage;
    engine->set(part, "_ColorInt", 0x1002);
    // The first pair is what the pointer leaves and the second is what it enters. Nothing is left
    // here, so only the entered handle is painted and the pointer gets a picture.
    host.gizmoHover(nullptr, nullptr, 0, entity, one.id);
    EXPECT_EQ(painted(), (Color{0, 0, 1, 1}));
    EXPECT_TRUE(pointer.image);
    engine->set(part, "_ColorInt", 7);
    // Number 7 has no colour, so the handle keeps the blue it had.
    host.gizmoHover(nullptr, entity, one.id, icon.entity, icon.id);
    EXPECT_EQ(painted(), (Color{0, 0, 1, 1})) << "no colour of that number";
    engine->set(part, "_ColorInt", 2);
    // Leaving for nothing paints the halved colour of number 2 and takes the pointer's picture
    // away.
    host.gizmoHover(nullptr, entity, one.id, nullptr, 0);
    EXPECT_EQ(painted(), (Color{0, 0, 0.5f, 0.5f}));
    EXPECT_FALSE(pointer.image);
}

TEST_F(MarksTest, RingsHaveMarksUntilTheyAreHidden) {
    using editor::PrimitiveGizmos::getGapArray;
    // A full turn in steps of pi / 4 has 8 marks. A step of 1 gives 0, 1, 2 and 3 on one half and
    // their mirror images on the other, seven in all, so the fifth is 2 * pi - 3.
    EXPECT_EQ(getGapArray(pi / 4).size(), 8);
    EXPECT_EQ(getGapArray(1).size(), 7);
    EXPECT_FLOAT_EQ(getGapArray(1)[4], 2 * pi - 3);
    // A step above pi, zero, below zero or not a number leaves a single angle.
    for (const float none : {4.f, 0.f, -1.f, NAN}) EXPECT_EQ(getGapArray(none).size(), 1) << none;

    const auto marks = [](const render_host::Object& object) {
        return std::ranges::count_if(object->children(), [](const auto& child) { return child->name == "gapLine"; });
    };
    render_host::Object ring;
    const auto show = [&](bool gaps, float size) {
        // The ring is handed back in each time, so later calls change the object that the first
        // one made.
        ring = editor::PrimitiveGizmos::UpdateGizmoLine(ring, {2, 2, 2}, {1, 0, 0}, {}, gaps, size, 2, 0);
        return marks(ring);
    };
    EXPECT_EQ(show(true, pi / 4), 8);
    // Marks that exist are not laid out again for a new step, though pi / 2 would need only 4.
    // Hiding them removes them, and the next show then makes 4.
    EXPECT_EQ(show(true, pi / 2), 8) << "as they were";
    EXPECT_EQ(show(false, pi / 2), 0);
    EXPECT_EQ(show(true, pi / 2), 4);
    // The first mark is at angle 0, so it lies along x and runs inwards from 3 to 2.4.
    const auto mark = ring->find("gapLine")->component<LineRenderer>();
    EXPECT_EQ(mark->points[0], (Vector3{3, 0, 0}));
    EXPECT_EQ(mark->points[1], (Vector3{2.4f, 0, 0}));
}

// Debug shapes

template <class Store> int roomOf(Store store) {
    // Adds one shape more than there is room for. The last must be dropped, so the count stays at
    // the capacity.
    for (int i = 0; i < Store::capacity + 1; ++i) store.Add({});
    return store.count();
}

TEST_F(MarksTest, StoresOfShapesCanBeDrawn) {
    EXPECT_EQ(editor::GenerateCircle(0)->vertexCount(), 6);
    EXPECT_EQ(editor::GenerateCircle(2)->subMesh(0).indexCount, 36);
    // Twelve edges with two ends each: the cube is made of lines, not of triangles.
    EXPECT_EQ(editor::GenerateCube()->subMesh(0).indexCount, 24);
    EXPECT_EQ(roomOf(editor::PrimitiveData(nullptr)), 16000);
    EXPECT_EQ(roomOf(editor::BillBordData(nullptr)), 512);
    EXPECT_EQ(roomOf(editor::LineData()), 2096800);

    constexpr int side = 256, camera = int(engine::eGizmoIconNameId::kCamera_s);
    // A white picture lets the icon's own colour come through unchanged.
    addAsset(typeid(Texture), "Textures/icon/camera02", [=] {
        const auto white = std::make_shared<Texture>(side, side);
        white->setPixels(std::vector<Color>(side * side, Color::white));
        return white;
    });

    editor::LineData lines;
    editor::PrimitiveData cubes(loadAsset<Mesh>("Models/Primitive_Box"));
    editor::BillBordData icons(wholePictureMesh());
    const auto material = makeAsset<Material>(Shader::find("Hidden/DebugDrawer"));
    const auto target = makeAsset<RenderTarget>(8, 8);
    // Draws one store on black and reads row 4 of the 8 by 8 target. With no view set, places run
    // from -1 to 1 across it, so column 2 has its middle at -0.375 and column 6 at 0.625, one in
    // each half.
    const auto pixel = [&](auto& store, int x) {
        CommandList list;
        list.setTarget(target);
        list.clearColor(Color::black);
        list.setView({}, {});
        store.Draw(list, material);
        list.execute();
        return copyOf(target)->pixels()[std::size_t(4 * 8 + x)];
    };
    constexpr Color red{1, 0, 0}, green{0, 1, 0};
    EXPECT_EQ(pixel(lines, 2), Color::black);
    // Row 4 of 8 has its middle at -1 + 4.5 / 4 = 0.125.
    const float y = 0.125f; // through the middle of the row
    lines.Add({red, {-1, y, 0, 1}, {0, y, 0, 1}});
    lines.Add({green, {0, y, 0, 1}, {1, y, 0, 1}});
    EXPECT_EQ(pixel(lines, 2), red);
    EXPECT_EQ(pixel(lines, 6), green);
    cubes.Add({red, Matrix4::trs({-0.5f, 0, 0}, {}), 1});
    cubes.Add({green, Matrix4::trs({0.5f, 0, 0}, {}), 1});
    EXPECT_EQ(pixel(cubes, 2), red);
    EXPECT_EQ(pixel(cubes, 6), green);
    cubes.Reset();
    EXPECT_EQ(pixel(cubes, 6), Color::black);
    // An icon without a picture must draw nothing, even though it was added like the other.
    for (const int icon : {camera, camera - 1}) { // that one has no picture
        icons.Reset();
        icons.Add({Matrix4::trs({0.5f, 0, 0}, {}, Vector3::one * 0.5f), icon, 1, 0, green});
        EXPECT_EQ(pixel(icons, 6), icon == camera ? green : Color::black);
    }

    // Both pictures below are taken with the feature in place, so this checks that its pass runs
    // and gives the same result from step to step.
    pipelineRenderers()[0].features.push_back(std::make_shared<editor::DebugDrawRendererFeature>());
    const auto before = picture();
    EXPECT_EQ(difference(before, picture()), 0);
}

} // namespace
