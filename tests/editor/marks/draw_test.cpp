// Lines, boxes, frames and edges.
#include "bindings/convert.h"
#include "editor/marks/draw_utility.h"
#include "editor/marks/gizmo_drawer.h"
#include "editor/marks/wire_frames.h"
#include "marks_test.h"
#include "settings/runtime_value.h"
#include "stage/graphics/frame_draws.h"

using namespace stage;
using standin::record;
using standin::World;

namespace {

using enum standin::eGizmoType;

// Looks straight ahead without perspective, so x and y from -1 to 1 fill the picture and a line
// between them crosses all of its columns.
struct Marks : MarksTest {
    Marks() {
        camera->object()->setPlacement({0, 0, -5}, {});
        camera->orthographic = true;
        camera->orthographicSize = 1;
    }
    // Pixels that are mostly of this colour.
    int count(const Color& color) {
        // Takes a new picture for each call, so two counts in a row look at two frames. Marks that
        // last for one frame are gone in the second.
        int all = 0;
        for (const Color& pixel : picture()) all += dot(pixel - color, pixel - color) < 0.1f;
        return all;
    }
    // Goes through the call the engine itself uses, not through DrawUtility.
    void line(Vector3 from, Vector3 to, const Color& color) {
        host.debugDrawLine(nullptr, record(from), record(to), 1, {color.r, color.g, color.b});
    }

    // One instance for the whole process: what a test leaves in it is still there for the next
    // one.
    editor::DrawUtility& draw = editor::DrawUtility::Instance();
};

constexpr Color green{0, 1, 0}, almostBlack{0.004f, 0, 0};

TEST_F(Marks, LinesHaveTheirOwnColors) {
    // If one colour won for all lines, the first or the last, one of the two orders would leave no
    // green at all.
    for (const bool darkFirst : {true, false}) {
        line({-1, 0.5f, 0}, {1, 0.5f, 0}, darkFirst ? almostBlack : green);
        line({-1, -0.5f, 0}, {1, -0.5f, 0}, darkFirst ? green : almostBlack);
        // Turns the collected lines into draws before the first picture, so that they can be
        // counted.
        draw.Draw();
        EXPECT_EQ(frameDraws().size(), 2) << "one draw for each colour";
        EXPECT_GE(count(green), side);
        EXPECT_EQ(count(green), 0) << "for one frame";
    }
    // A line without length and one with an end that is no number must leave no pixels.
    line({}, {}, green);
    line({}, {NAN, 0, 0}, green);
    EXPECT_EQ(count(green), 0);
}

TEST_F(Marks, ListsOfLinesAreWhole) {
    // Nine numbers are three whole points. Eight leave the third point without its z, so that list
    // is refused with a message.
    float points[] = {0, 0, 0, 1, 0, 0, 0, 0, 0}, colors[] = {0, 1, 0};
    host.newDebugDrawLine(nullptr, points, 9, colors, 3);
    // Draws the list before the log is read, so complaints from drawing count too.
    picture();
    EXPECT_TRUE(log.lines.empty());
    host.newDebugDrawLine(nullptr, points, 8, colors, 3);
    EXPECT_TRUE(said("8 numbers are no list of vectors"));
}

TEST_F(Marks, BoxesStayUntilTheyAreCleared) {
    const auto object = newObject("box");
    // Boxes belong to the guid they were drawn for: clearing with the same mesh and material but
    // another guid must not touch them.
    const engine::sGuid one{1, 0, 0, 0}, other{2, 0, 0, 0};
    draw.DrawFrameBound(*object, one, 0);
    EXPECT_GT(count({0, 1, 0.59f}), side) << "edges";
    draw.ClearMeshInstance(draw.lineMesh(), draw.boundMaterial(), other);
    EXPECT_GT(count({0, 1, 0.59f}), side);
    draw.ClearMeshInstance(draw.lineMesh(), draw.boundMaterial(), one);
    const auto empty = picture();

    draw.DrawCubeBound(*object, one, 9);
    // The second box is drawn at x = 5, outside the visible -1 to 1. The first has to stay where
    // the object stood when it was drawn, or the picture would be empty.
    object->setPosition({5, 0, 0});
    draw.DrawCubeBound(*object, other, 0);
    const auto boxed = picture();
    EXPECT_GT(difference(empty, boxed), 0.2);
    EXPECT_EQ(difference(boxed, picture()), 0);
    // Takes away the box that is out of sight, so nothing may change. Only clearing the first one
    // gives the empty picture back.
    draw.ClearCubeBound(other);
    EXPECT_EQ(difference(boxed, picture()), 0);
    draw.ClearCubeBound(one);
    EXPECT_EQ(difference(empty, picture()), 0);
}

TEST_F(Marks, GhostsShowForAFrame) {
    World world(engine);
    auto board = standin::flatSquare();
    // A mesh without texture coordinates, which the ghost has to do without.
    board.uvs[0].clear();
    const auto& mesh = world.mesh({{board}, {}});
    world.show();
    const auto empty = picture();
    // The square lies flat, and the turn by -90 degrees about x sets it upright before the camera.
    call.drawPhantomMesh(nullptr, mesh.id, 0, {0, 0, 0}, record(Quaternion::euler(-90, 0, 0)), {1, 1, 1}, 0.5f, 0);
    const auto shown = picture();
    EXPECT_GT(difference(empty, shown), 0.05);
    // The pixel in the middle of the picture.
    EXPECT_GT(shown[side * side / 2 + side / 2].b, 0.6f) << "bright, whatever its texture coordinates";
    EXPECT_EQ(difference(empty, picture()), 0);
    // No mesh has the id 77, so neither call may draw anything.
    call.drawPhantomMesh(nullptr, 77, 0, {0, 0, 0}, {0, 0, 0, 1}, {1, 1, 1}, 0.5f, 0);
    call.drawWaterGizmo(nullptr, 77, {}, {}, {});
    EXPECT_EQ(difference(empty, picture()), 0);
    world.release();
}

// Edges

TEST_F(Marks, EdgesLieOnThingsAsTheyStand) {
    World world(engine);
    // Black on a black ground: what changes in the pictures are the edges, not the ball.
    auto& ball = world.shape(standin::ePrimitiveShape::kShapeSphere, "ball", Color::black).at({-0.5f, 0, 0});
    const auto edges = [&] { return editor::WireFrames::Instance().seenBy(*camera).size(); };
    const Gizmo mark = gizmo(kWireFrame);
    // The mark comes before its thing. The id 1 is a forecast that the assertion below confirms,
    // and the edges have to appear by themselves once the ball is shown.
    call.createGizmoWireFrame(nullptr, mark.guid, 0, 1);
    EXPECT_EQ(edges(), 0) << "not there yet";
    world.show();
    ASSERT_EQ(ball.id(), 1);
    const auto marked = picture();
    EXPECT_EQ(edges(), 1);

    // Edges take their place and size from the ball, so the sizes sent for the gizmo must neither
    // stretch them nor add new ones.
    for (int i = 1; i <= 100; ++i)
        call.updateBoundGizmo(nullptr, mark.id, 0, int(kWireFrame), {}, {0, 0, 0, 1}, {float(i), 1, 1});
    // The same guid, layer and thing as before: this replaces the mark instead of adding a second.
    call.createGizmoWireFrame(nullptr, mark.guid, 0, 1);
    EXPECT_EQ(edges(), 1) << "after a hundred sizes and a second mark";
    EXPECT_EQ(difference(marked, picture()), 0);
    ball.at({0.5f, 0, 0});
    world.step();
    EXPECT_GT(difference(marked, picture()), 0.1);

    // Another layer makes a second set of edges for the same thing and guid.
    call.createGizmoWireFrame(nullptr, mark.guid, 5, 1);
    EXPECT_EQ(edges(), 2);
    // Clears bit 5, so this camera no longer sees that layer. The mask stays for the rest of the
    // test, and the counts below leave layer 5 out.
    camera->cullingMask = ~(1u << 5);
    EXPECT_EQ(edges(), 1);
    // A merged thing is no longer drawn by itself, but its edges have to stay.
    render_host::setMerged(ball.id(), this, true);
    EXPECT_EQ(edges(), 1) << "its scenery shows it";
    render_host::setMerged(ball.id(), this, false);
    // Switches all edges off without forgetting them: the later count of 2 still includes the
    // ball. It has to be on again at the end because the instance is shared.
    editor::WireFrames::Instance().enableWireFrame(false);
    EXPECT_EQ(edges(), 0);
    editor::WireFrames::Instance().enableWireFrame(true);

    const auto single = newObject("one of a group");
    single->add<MeshHolder>()->setSharedMesh(draw.lineMesh());
    single->add<MeshRenderer>();
    // Starts inactive, and its edges count all the same once it is added.
    single->setActive(false);
    editor::WireFrames::Instance().addWireFrameObject(single, 0);
    EXPECT_EQ(edges(), 2);
    // Nothing has the id 99, yet even this mark has to put the single object away.
    call.createGizmoWireFrame(nullptr, gizmo(kWireFrame).guid, 0, 99);
    EXPECT_FALSE(single->active()) << "another mark took its place";

    call.deleteGizmo(nullptr, mark.guid, mark.id);
    EXPECT_EQ(edges(), 0);
    world.release();
}

TEST_F(Marks, EdgesEndWithTheirThing) {
    const auto edges = [this] { return editor::WireFrames::Instance().seenBy(*camera).size(); };
    const Gizmo mark = gizmo(kWireFrame);
    // The box of the second world gets the id 1 again. The mark was never deleted, so if it
    // outlived the first box, the second one would wear its edges unasked.
    for (const std::size_t marked : {1, 0}) {
        World world(engine);
        const auto& box = world.shape(standin::ePrimitiveShape::kShapeBox, "box", Color::white);
        world.show();
        ASSERT_EQ(box.id(), 1);
        if (marked) call.createGizmoWireFrame(nullptr, mark.guid, 0, box.id());
        EXPECT_EQ(edges(), marked);
        world.release();
    }
}

// Somebody whose one bone moves him to the side.
TEST_F(Marks, EdgesBendWithBones) {
    // The avatar's function below reads this by reference, so a new value moves the bone at the
    // next step.
    float place = 0.5f;
    World world(engine);
    auto& avatar = world.avatar("one", [&](float, World::Bones& bones) { bones[0] = Matrix4::trs({place, 0, 0}, {}); });
    standin::MeshLevel level = standin::turnedShape({{0, 0.2f}, {0.2f, 0}, {0, -0.2f}}, 4);
    // Positions are plain numbers, three for each vertex. Each vertex gets four bones and then
    // four weights, here all of its weight on bone 0.
    for (std::size_t i = 0; i < level.positions.size() / 3; ++i)
        level.skin.insert(level.skin.end(), {0, 0, 0, 0, 1, 0, 0, 0});
    const auto& mesh = world.mesh({{level}, {{"bone", -1, engine::convert(Matrix4())}}, true});
    auto& part = world.avatarPart(avatar, mesh, {{}, {2, 2, 2}}, "Vorko/Character/V4_1/Body");
    world.show();
    // Counts the pixels that differ in one half of the picture: i % side is the column, and
    // columns from side / 2 on are the right half.
    const auto changed = [&](bool right, const std::vector<Color>& a, const std::vector<Color>& b) {
        int count = 0;
        for (int i = 0; i < side * side; ++i)
            count += (i % side >= side / 2) == right && !(a[std::size_t(i)] == b[std::size_t(i)]);
        return count;
    };
    for (const bool right : {true, false}) {
        // The shape reaches 0.2 to each side, so at 0.5 it covers 0.3 to 0.7 and stays within one
        // half. Edges that ignored the bone would lie around 0 and change both halves.
        place = right ? 0.5f : -0.5f;
        world.step();
        const auto plain = picture();
        call.createGizmoWireFrame(nullptr, {1, 0, 0, 0}, 0, part.id());
        const auto marked = picture();
        EXPECT_GT(changed(right, plain, marked), 10);
        EXPECT_EQ(changed(!right, plain, marked), 0);
        // Otherwise the plain picture of the next round would already contain edges.
        editor::WireFrames::Instance().ClearWireFrame({1, 0, 0, 0});
    }
    world.release();
}

TEST_F(Marks, BoxesOfClustersShowWhenAsked) {
    World world(engine);
    const auto& mesh = world.mesh({{standin::turnedShape({{0, 0.5f}, {0.5f, -0.5f}}, 8)}, {}});
    world.show();
    // The mesh is not red, so red pixels come from the box around the cluster.
    const auto red = [this] {
        int all = 0;
        for (const Color& pixel : picture()) all += pixel.r > 0.4f && pixel.g < 0.1f;
        return all;
    };
    const int group = standin::showGroup(engine, mesh.id, 1, {}, {{}, {{0.5f, 0, 0}}}, {});
    for (const bool shown : {true, false}) {
        call.enableInstancingClusterDisplay(nullptr, group, shown);
        EXPECT_EQ(red() > 50, shown);
    }
    call.removeStaticMeshInstance(nullptr, group);
    world.release();
}

// A group draws its instances itself: an object takes the place of the chosen one.
TEST_F(Marks, OneOfAGroupHasAnOutline) {
    World world(engine);
    const auto& mesh = world.mesh({{standin::turnedShape({{0, 0.5f}, {0.5f, -0.5f}}, 8)}, {}});
    world.show();
    const int group = standin::showGroup(engine, mesh.id, 1, {}, {{}, {{2, 0, 0}}}, {});
    const auto plain = picture();
    // Marks instance 0 of the group and tells how much the picture changed. It is used again after
    // hiding, since a hidden outline has to come back.
    const auto mark = [&] {
        call.createGizmoWireFrameInstancingObj(nullptr, group, 0, 0, {}, {0, 0, 0, 1}, {1, 1, 1});
        return difference(plain, picture());
    };
    EXPECT_GT(mark(), 0.01);
    call.hideGizmoWireFrameInstancingObj(nullptr, group, 0);
    EXPECT_EQ(difference(plain, picture()), 0);
    EXPECT_GT(mark(), 0.01);
    // Once the group is gone, hiding finds nothing to hide and marking must not bring an outline
    // back. Nothing else is in the world, so every pixel is black.
    call.removeStaticMeshInstance(nullptr, group);
    call.hideGizmoWireFrameInstancingObj(nullptr, group, 0);
    call.createGizmoWireFrameInstancingObj(nullptr, group, 0, 0, {}, {0, 0, 0, 1}, {1, 1, 1});
    EXPECT_TRUE(std::ranges::all_of(picture(), [](const Color& pixel) { return pixel == Color::black; }));
    world.release();
}

// What the engine draws in each step

TEST_F(Marks, ShapesOfTheEngineLastAFrame) {
    // The table of functions through which the engine draws its own gizmos.
    const auto& drawer = engine->callbacks().sMirelGizmoRenderApi;
    // Each quad is six numbers, a position and a colour, and its id comes from the other list.
    float quads[] = {1, 2, 3, 1, 0, 0, 4, 5, 6, 0, 1, 0}, icon[] = {7, 8, 9}, shapes[26] = {};
    int ids[] = {11, 12}, name = int(standin::eGizmoIconNameId::kCamera_s), priorities[] = {-1, 5};
    drawer.drawGizmoQuad(nullptr, quads, ids, 2);
    drawer.drawGizmoIcon(nullptr, icon, &name, ids, 1);
    drawer.drawGizmoLine(nullptr, shapes, 2);
    drawer.drawGizmoWireCircle(nullptr, shapes, 2);
    drawer.drawGizmoWireCube(nullptr, shapes, priorities, 2); // there are no such priorities
    // Tries both ends, 0 and 4, and the values just past them.
    for (const int priority : {-1, 0, 4, 5}) drawer.drawSingleWireCube(nullptr, {}, {}, {}, {}, priority);
    // Shapes are collected first and shown with the next picture. Until then there are none to ask
    // for.
    EXPECT_FALSE(drawer.hasQuadsDrawing(nullptr));
    picture();
    EXPECT_TRUE(drawer.hasQuadsDrawing(nullptr));
    const auto& shown = editor::GizmoDrawer::Instance();
    ASSERT_EQ(shown.getQuads().size(), 2);
    // The second quad begins at the seventh number.
    EXPECT_EQ(shown.getQuads()[1].pos, (Vector3{4, 5, 6}));
    EXPECT_EQ(shown.getQuads()[1].color, green);
    EXPECT_EQ(shown.getQuads()[1].selectId, 12);
    EXPECT_EQ(shown.getIcons()[0].nameId, engine::eGizmoIconNameId::kCamera_s);
    EXPECT_EQ(shown.getQuadsScale(), Vector3::one * (12.f / side));
    // Nothing was drawn since the last picture, so this one empties the lists.
    picture();
    EXPECT_FALSE(drawer.hasQuadsDrawing(nullptr));
}

} // namespace
