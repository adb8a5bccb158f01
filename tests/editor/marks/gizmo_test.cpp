// Handles and signs that the engine keeps in the world.
#include "bindings/audio_voxel_gizmo/classes.h"
#include "editor/marks/gizmo_manager.h"
#include "editor/marks/gizmo_parts.h"
#include "foundation/round_line_renderer.h"
#include "graphics/outline/editing_soft_outline.h"
#include "marks_test.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/scene/scenes.h"
#include "stage/ui/event_system.h"
#include "stage/ui/image.h"
#include "stage/ui/input_module.h"
#include "support/random_play.h"

using namespace stage;
using standin::record;

namespace {

using enum standin::eGizmoType;
using render_host::Object;

constexpr Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1}, yellow{1, 0.92156863f, 0.015686275f};
// The same colour, mostly transparent, as planes and quarter rings wear it.
constexpr Color thin(const Color& color) { return {color.r, color.g, color.b, 0.16f}; }

// Reads the colour from the material in use, so the tests see what is drawn and not what was asked
// for.
struct Gizmos : MarksTest {
    static Color colorOf(const Gizmo& gizmo) {
        return objectOf(gizmo)->componentBelow<Renderer>(true)->sharedMaterial()->color("_Color");
    }
};

TEST_F(Gizmos, AreYellowWhenTouched) {
    // Colours go by number: 0 red, 1 green, 2 blue, 3 yellow, 4 white. A ring arrow given 4 falls
    // back to thin red. In the last row halving yellow halves its alpha too, and the added 0.5
    // brings that back to 1.
    const struct {
        Type type;
        int color;
        Color plain, touched;
    } rows[] = {
        {kTranslateArrow, 1, green, yellow},
        {kCube, 4, Color::white, yellow},
        {kTranslatePlane, 2, thin(blue), thin(yellow)},
        {kRotateQuarterRing, 0, thin(red), yellow},
        {kRotateRingArrow, 4, thin(red), yellow}, // they have no white
        {kLine, 2, blue, yellow},
        {kResize, 1, {0, 0.5f, 0}, green}, // the older ones shine instead
        {kRotate, 3, yellow * 0.5f + Color{0, 0, 0, 0.5f}, yellow},
    };
    for (const auto& row : rows) {
        const Gizmo made = gizmo(row.type);
        color(made, row.color);
        EXPECT_EQ(colorOf(made), row.plain) << int(row.type);
        color(made, row.color, true);
        EXPECT_EQ(colorOf(made), row.touched) << int(row.type);
    }
    const Gizmo line = gizmo(kLine);
    // Asks for green and touched, but the last argument says that the line is not visible, and
    // that outweighs both.
    call.updateGizmoColor(nullptr, line.id, int(kLine), 1, true, false);
    EXPECT_EQ(colorOf(line), red) << "it is not visible";
    auto& gizmos = *editor::GizmoManager::Instance();
    // Handles of the same colour share one material, while lines get a new one for each call, so
    // changing one line's material leaves the others alone.
    EXPECT_EQ(gizmos.GetMaterial(1, true), gizmos.GetMaterial(1, true));
    EXPECT_NE(gizmos.GetLineMaterial(1, true, false), gizmos.GetLineMaterial(1, true, false));
}

TEST_F(Gizmos, ComeAndGoByTheirIds) {
    // Counted before anything is made, to see at the end what is left over.
    const auto objects = rootObjects().size();
    const Gizmo text = gizmo(kRotateRingText, {}, {0, 90, 0}, {5, 5, 5}), cube = gizmo(kCube, {1, 2, 3}, {0, 90, 0});
    // A text takes neither the turn nor the size it was made with, unlike the cube, which takes
    // its place.
    EXPECT_EQ(objectOf(text)->localScale(), Vector3::one);
    EXPECT_EQ(objectOf(text)->rotation(), Quaternion());
    EXPECT_EQ(objectOf(cube)->position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(objectOf(cube)->component<render_host::SandboxObjectManager>()->objectGuid.m_data0, cube.guid.m_data0);

    void* const plain = standin::createEntity(engine, standin::kType_cGizmoEx, "no gizmo");
    call.createGizmo(nullptr, plain, 5, nullptr, int(kCube), 0, {}, {}, {});
    // An entity that cannot be used as a gizmo must not leave an object registered under its id.
    EXPECT_FALSE(render_host::tryGetRenderObject(5));
    const auto before = rootObjects().size();
    // The first gizmo keeps the id, and the refused one must not leave an object in the scene.
    call.createGizmo(nullptr, cube.entity, cube.id, nullptr, int(kCube), 0, {}, {}, {});
    EXPECT_EQ(rootObjects().size(), before) << "the id is taken";

    // A handle that turns false once its object is destroyed.
    const Object shown = objectOf(cube);
    // Chosen before it is deleted: the outline's list must let go of it too. The second deletion
    // finds nothing and does nothing.
    call.showSelectionOutline(nullptr, cube.id, {}, 0, true, true, true);
    for (int twice = 0; twice < 2; ++twice) call.deleteGizmo(nullptr, cube.guid, cube.id);
    EXPECT_FALSE(shown);
    EXPECT_FALSE(render_host::tryGetRenderObject(cube.id));
    EXPECT_TRUE(graphics::editingSoftOutline().m_drawObjs.empty()) << "the next one of that id was not chosen";
    call.deleteGizmo(nullptr, text.guid, text.id);
    EXPECT_LE(rootObjects().size(), objects + 2) << "but for the canvas and who released them";
    settings::setting().IsElectronEditor = true;
    EXPECT_EQ(objectOf(gizmo(kStartPortal))->childCount(), 0) << "that editor has its own figure";
}

TEST_F(Gizmos, ShowWhatTheEngineMeasures) {
    const Gizmo ring = gizmo(kRotateRing);
    // The angles come as 2 and 0.5 and are stored in rising order, so a turn backwards shows the
    // same arc as one forwards.
    call.updateRotateRing(nullptr, ring.id, 2, 0.5f);
    const auto material = objectOf(ring)->component<Renderer>()->sharedMaterial();
    EXPECT_EQ(material->number("_RadiansFrom"), 0.5f);
    EXPECT_EQ(material->number("_RadiansTo"), 2);

    const Gizmo progress = gizmo(kProgressBar);
    // For a progress bar the first of the two sizes is how much of the ring is filled.
    call.updateGizmoSize2D(nullptr, progress.id, int(kProgressBar), {}, {}, 0.3f, 0);
    EXPECT_EQ(objectOf(progress)->find("ProgressBar/Ring")->component<Image>()->fillAmount(), 0.3f);

    platform.screen.resize({800, 600});
    // Lets the canvas take on the new screen size before anything is placed on it.
    step();
    const Gizmo frame = gizmo(kSelectFrame);
    // The frame starts at the given point and reaches 200 to the right and 100 up: 10 + 200 = 210
    // and 20 + 100 = 120. The depth of 30 is dropped.
    call.updateGizmoSize2D(nullptr, frame.id, int(kSelectFrame), {10, 20, 30}, {0, 0}, 200, 100);
    const auto rect = objectOf(frame)->component<RectTransform>();
    EXPECT_EQ(rect->worldCorners()[0], (Vector3{10, 20, 0}));
    EXPECT_EQ(rect->worldCorners()[2], (Vector3{210, 120, 0}));

    const Gizmo text = gizmo(kRotateRingText);
    // Without a text component the call has to be ignored.
    call.updateTextGizmo(nullptr, text.entity, text.id, {0.9f, 0.9f, 0}); // it has no text yet
    standin::addComponent(engine, text.entity, standin::kType_sUITextGizmoComponent);
    engine->set(engine->get(text.entity, "_sUITextGizmoComponent").as<void*>(), "_textstr", "45°");
    // The place is a share of the screen, counted from its middle: (0.5 - 0.5) * 800 = 0 and (0.75
    // - 0.5) * 600 = 150. The depth is kept as it is.
    call.updateTextGizmo(nullptr, text.entity, text.id, {0.5f, 0.75f, 3});
    EXPECT_EQ(objectOf(text)->component<editor::GizmoUIText>()->m_Text->text(), "45°");
    EXPECT_EQ(objectOf(text)->component<RectTransform>()->anchoredPosition3D(), (Vector3{0, 150, 3}));

    const Gizmo line = gizmo(kLine);
    call.updateLineGizmo(nullptr, line.id, {1, 0, 0}, {2, 0, 0}, 0.1f, 0.3f, true, 4, false);
    const auto shown = objectOf(line)->component<LineRenderer>();
    EXPECT_EQ(shown->points[1], (Vector3{2, 0, 0}));
    // The width runs evenly from 0.1 to 0.3, which makes 0.2 halfway.
    EXPECT_FLOAT_EQ(shown->widthCurve.at(0.5f), 0.2f);
    EXPECT_FALSE(shown->useWorldSpace);
}

TEST_F(Gizmos, FrameWhatIsChosen) {
    const Object canvas = editor::GizmoManager::Instance()->getCanvas()->object();
    // Showing it twice must make one frame, not two.
    for (int twice = 0; twice < 2; ++twice) call.showBoxSelectFrame(nullptr, true);
    // Two opposite corners: 110 - 10 = 100 wide and 70 - 20 = 50 high.
    call.updateBoxSelectFrame(nullptr, {10, 20}, {110, 70});
    ASSERT_EQ(canvas->childCount(), 1);
    EXPECT_EQ(canvas->child(0)->component<RectTransform>()->size(), (Vector2{100, 50}));
    call.showBoxSelectFrame(nullptr, false);
    EXPECT_EQ(canvas->childCount(), 0);
}

TEST_F(Gizmos, ShowWhereFiguresCanWalk) {
    const Gizmo ways = gizmo(kNavMesh);
    float corners[] = {0, 0, 0, 0, 0, 1, 1, 0, 0};
    int triangle[] = {0, 1, 2}, areas[] = {1, 2, 3};
    // The 9 counts numbers, not corners: three for each corner make three vertices.
    call.updateGizmoMeshInfo(nullptr, ways.id, int(kNavMesh), corners, triangle, areas, 9, 3);
    const auto holder = objectOf(ways)->component<MeshHolder>();
    EXPECT_EQ(holder->sharedMesh()->vertexCount(), 3);
    EXPECT_NEAR(holder->sharedMesh()->colors()[2].g, 0.753f, 0.01f);
    // An empty update takes the mesh away instead of leaving the old ways visible.
    call.updateGizmoMeshInfo(nullptr, ways.id, int(kNavMesh), nullptr, nullptr, nullptr, 0, 0);
    EXPECT_FALSE(holder->sharedMesh());
    const Gizmo cube = gizmo(kCube);
    // The call is meant for walkable ground, so a cube keeps its own mesh, which has more than
    // three vertices.
    call.updateGizmoMeshInfo(nullptr, cube.id, int(kCube), corners, triangle, areas, 9, 3);
    EXPECT_GT(objectOf(cube)->component<MeshHolder>()->sharedMesh()->vertexCount(), 3) << "no ways";
    // Here the type is wrong for the object. Cubes share one mesh, so removing it on the word of
    // the caller would empty every other cube, as a newly made one would show.
    call.updateGizmoMeshInfo(nullptr, cube.id, int(kNavMesh), nullptr, nullptr, nullptr, 0, 0);
    EXPECT_TRUE(objectOf(gizmo(kCube))->component<MeshHolder>()->sharedMesh()) << "others share it";
}

TEST_F(Gizmos, ShowHowFarSomethingHasTurned) {
    const auto empty = picture();
    const Gizmo ring = gizmo(kRotateRing);
    // Sets the two angles and tells how much of the picture the arc then covers.
    const auto seen = [&](float from, float to) {
        call.updateRotateRing(nullptr, ring.id, from, to);
        return difference(empty, picture());
    };
    EXPECT_EQ(difference(empty, picture()), 0) << "not yet";
    // A quarter turn backwards from 2, the measure for the full circle below.
    const double quarter = seen(2, 2 - pi / 2);
    EXPECT_GT(quarter, 0);
    EXPECT_EQ(seen(2, 2), 0) << "it is back";
    // A full circle is four quarters. Asking for more than three leaves room for uneven pixels.
    EXPECT_GT(seen(0, 2 * pi), 3 * quarter);
}

TEST_F(Gizmos, AreFoundBelowAPointer) {
    // Looks at the origin from the side and from above, so that flat handles are not seen edge on
    // unless a row turns them that way.
    camera->object()->setPlacement({2, 2, -4}, Quaternion::look({-2, -2, 4}));
    const auto empty = picture();
    constexpr Vector3 edgeOn{45, 90, 0}; // towards the camera
    const struct {
        Type type;
        Vector3 turn{};
    } rows[] = {{kTranslate},
                {kRotate},
                {kRotate, edgeOn},
                {kResize},
                {kGroupCenter},
                {kStartPortal},
                {kTranslateArrow},
                {kTranslatePlane},
                {kRotateQuarterRing},
                {kRotateQuarterRing, edgeOn},
                {kRotateRingArrow},
                {kCube},
                {kMirror}};
    for (const auto& [type, turn] : rows) {
        const Gizmo made = gizmo(type, {}, turn, Vector3::one * 3);
        // The search below asks for this space, so the gizmo has to be in it to be found.
        call.setObjectSpace(nullptr, made.id, int(render_host::eSpace::GizmoSpace));
        const auto shown = picture();
        int seen = 0, found = 0;
        // Every seventh pixel is enough and saves most of the searches.
        for (int i = 0; i < side * side; i += 7) {
            // Pixels that look as they did without the gizmo do not belong to it.
            if (empty[std::size_t(i)] == shown[std::size_t(i)]) continue;
            ++seen;
            // Asks at the middle of the pixel: column i % side and row i / side, each plus a half.
            found += call.getSelectObjectID(nullptr, {float(i % side) + 0.5f, float(i / side) + 0.5f, 0}, false,
                                            int(render_host::eSpace::GizmoSpace)) == made.id;
        }
        // Not every visible pixel has to answer, but more than half of them do.
        EXPECT_GT(found, seen / 2) << int(type);
        // Keeps a row from passing on one or two stray pixels.
        EXPECT_GT(seen, 3) << int(type);
        // The next row compares with the same empty picture, so nothing may remain.
        call.deleteGizmo(nullptr, made.guid, made.id);
    }
}

TEST_F(Gizmos, HideWithTheirLayer) {
    const auto empty = picture();
    const Gizmo portal = gizmo(kStartPortal);
    EXPECT_GT(difference(empty, picture()), 0);
    camera->cullingMask = ~(1u << 9);
    // Moves the portal to layer 9, the one the camera has just stopped showing.
    call.updateBoundGizmo(nullptr, portal.id, 9, int(kStartPortal), {}, {0, 0, 0, 1}, {1, 1, 1});
    EXPECT_EQ(difference(empty, picture()), 0);
}

TEST_F(Gizmos, TellTheEngineOfClicksOnIcons) {
    platform.screen.resize({400, 400});
    // Draws to the screen instead of a picture, so that pointer positions and the camera's view
    // belong together.
    camera->target = nullptr;
    const Object events = newObject("events");
    const auto system = events->add<EventSystem>();
    events->add<InputModule>();
    // Straight ahead of the camera and therefore in the middle of the screen, where the pointer
    // goes.
    const Vector3 place = camera->object()->position() + camera->object()->forward() * 5;
    const auto clicked = [&] {
        // Otherwise the click on an earlier icon would still be found.
        engine->forgetCalls();
        platform.input.movePointer({200, 200});
        // The order matters: the pointer is seen over the icon first, then the press, and the
        // steps after the loop handle the release, which completes the click.
        for (const bool down : {true, false}) {
            step();
            system->step();
            down ? platform.input.press(Key::leftButton) : platform.input.release(Key::leftButton);
        }
        step();
        system->step();
        return std::ranges::any_of(engine->calls(), [](const auto& call) {
            return call.text.find("sendGizmoIconClicked") != std::string::npos;
        });
    };
    for (const Type type : {kIconSpotLight, kIconBaseParticle, kIconSurfaceUI, kElectronStartPortal}) {
        const Gizmo icon = gizmo(type, place, {25, 0, 0});
        // The portal of the other editor is in the list to show that it does not send clicks.
        EXPECT_EQ(clicked(), type != kElectronStartPortal) << int(type);
        call.deleteGizmo(nullptr, icon.guid, icon.id);
    }
}

// Any calls in any order, also for ids that are gone or of other kinds.
TEST_F(Gizmos, BearRandomEditors) {
    for (unsigned seed = 0; seed < 8; ++seed) {
        // The seed fixes the whole sequence, so a failure can be repeated from the number in its
        // message.
        RandomPlay random(seed);
        // One in nine is no number at all, the others are whole ones from -3 to 3.
        const auto number = [&] { return random.below(9) == 0 ? NAN : float(random.below(7)) - 3; };
        const auto vector = [&] { return record(Vector3{number(), number(), number()}); };
        const auto& drawer = engine->callbacks().sMirelGizmoRenderApi;
        // Starts with one gizmo so that there is always something to pick. Deleted ones stay in
        // the list, which is how later calls reach ids that are gone.
        std::vector<Gizmo> made{gizmo(kCube)};
        for (int i = 0; i < 150; ++i) {
            const Gizmo& one = random.pick(made);
            // Two times in three the gizmo's true type, otherwise one that may belong to another
            // kind or to none.
            const int type = random.below(3) ? int(one.type) : random.below(40);
            switch (random.below(14)) {
            case 0:
                made.push_back(gizmo(Type(random.below(38)), {number(), number(), 0}, {}, {number(), 1, 1}));
                break;
            case 1:
                call.deleteGizmo(nullptr, one.guid, one.id);
                break;
            case 2:
                // Colours from -2 to 6, so also some below and above the known 0 to 4.
                call.updateGizmoColor(nullptr, one.id, type, random.below(9) - 2, random.below(2), random.below(2));
                break;
            case 3:
                call.updateBoundGizmo(nullptr, one.id, random.below(32), type, vector(), {0, 0, 0, 1}, vector());
                break;
            case 4:
                call.updateGizmoSize2D(nullptr, one.id, type, vector(), {number(), number()}, number(), number());
                break;
            case 5:
                call.updateLineGizmo(nullptr, one.id, vector(), vector(), number(), number(), true, 1, random.below(2));
                break;
            case 6:
                call.createGizmoWireFrame(nullptr, one.guid, random.below(32),
                                          random.below(2) ? one.id : random.below(9));
                break;
            case 7:
                call.showSelectionOutline(nullptr, one.id, {}, 1, true, true, true);
                call.updateRotateRing(nullptr, one.id, number(), number());
                break;
            case 8:
                host.debugDrawLine(nullptr, vector(), vector(), 1, vector());
                picture();
                break;
            case 9: {
                // Between none and three corners. The last index runs from -1 to 2, so it can be
                // negative or point past the corners there are.
                std::vector<float> corners(std::size_t(3 * random.below(4)));
                std::ranges::generate(corners, number);
                int triangle[] = {0, 1, random.below(4) - 1}, areas[3] = {};
                call.updateGizmoMeshInfo(nullptr, one.id, type, corners.data(), triangle, areas, int(corners.size()),
                                         random.below(4));
                break;
            }
            case 10:
                call.releaseObject(nullptr, one.guid, one.id);
                break;
            case 11: {
                float numbers[26];
                std::ranges::generate(numbers, number);
                // From -2 to 17, used both as ids and as names or priorities.
                int ids[] = {random.below(20) - 2, random.below(20) - 2};
                drawer.drawGizmoIcon(nullptr, numbers, ids, ids, random.below(3));
                drawer.drawGizmoQuad(nullptr, numbers, ids, random.below(3));
                drawer.drawGizmoWireCube(nullptr, numbers, ids, random.below(3));
                call.debugDrawCurve(nullptr, random.below(14), numbers, random.below(7), numbers);
                break;
            }
            case 12:
                // Games stop and start in between, as the marks have to bear both.
                if (random.below(4) == 0) host.stopGame(nullptr);
                settings::runtimeValue().setRunning(random.below(2));
                drawer.showOrientationGizmo(nullptr, "Prefabs/Gizmo/OrientationGizmo", vector(), {0, 0, 0, 1});
                platform.input.movePointer({float(random.below(200)), float(random.below(200))});
                drawer.handleMouseUp(nullptr);
                break;
            case 13:
                call.updateTextGizmo(nullptr, one.entity, one.id, vector());
                // Hovers from any gizmo to the first, which may be gone or even the same one.
                host.gizmoHover(nullptr, one.entity, one.id, made[0].entity, made[0].id);
                break;
            }
        }
        // Many of these are already gone, and deleting them again must do no harm.
        for (const Gizmo& each : made) call.deleteGizmo(nullptr, each.guid, each.id);
        host.stopGame(nullptr);
        picture();
        // Every object a gizmo was registered with has to be gone by now, whatever order the calls
        // came in.
        EXPECT_TRUE(render_host::RenderObjects().empty());
        // Messages about indices past the corners are the right answer to the random triangles.
        // Any other line is a failure.
        std::erase_if(log.lines, [](const std::string& line) { return line.find(" is past the ") != line.npos; });
        // The message is only put together when the check fails, so an empty log is never asked
        // for its first line.
        EXPECT_TRUE(log.lines.empty()) << seed << ": " << log.lines[0];
    }
}

} // namespace
