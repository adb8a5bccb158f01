// What lies under a finger.
#include "../instancing/world_picture.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

// Asks the engine's call what it finds at a place of the world, as the camera shows it. The answer
// is the number of a thing, or -1 where there is none.
struct Picking : WorldPicture {
    // The place is projected to the screen first, so whatever stands before it on that line is
    // found instead. With ignore false the list of ignored things has no effect.
    int at(const Vector3& place, bool ignore = true, int space = 0) {
        const Vector3 point = camera->worldToScreen(place);
        return call.getSelectObjectID(nullptr, {point.x, point.y, 0}, ignore, space);
    }
};

TEST_F(Picking, FindsTheNearestThing) {
    World world(engine);
    std::vector<const Thing*> boxes;
    for (int i = 0; i < 300; ++i)
        boxes.push_back(&world.shape(kShapeBox, "box", Color::white).at({float(i % 20) - 10, 0, float(i) / 20}));
    auto& front = world.shape(kShapeSphere, "front", Color::white).at({0, 2, -4});
    const auto& plate = world.mesh({{turnedShape({{0, 0}, {0.5f, 0}}, 8)}, {}});
    world.crowd(plate, 1, "crowd", {{{-3, 3, -4}}, {{3, 3, -4}, 0, {-1, 1, 1}}});
    // Near its middle only the first level reaches up to y = 6, and only the second reaches 1.5 to
    // the side. The two questions below use this to tell which of them is picked.
    const MeshLevel tall = turnedShape({{0.7f, 4}, {0.7f, 0}}, 8), thick = turnedShape({{2, 1}, {2, 0}}, 5);
    auto& steps =
        world.instance(world.mesh({{tall, thick}, {}}), "steps", Color::white).at({-7, 2, -2}).levels({0.2f, 0});
    world.show();
    picture();

    // Picking draws into a target of its own, so the one that was active must be back afterwards.
    const auto before = RenderTarget::active();
    // The boxes have consecutive numbers, so the distance from the first number is the index. With
    // a first number of 1 this is box 257, at x = 7 and z = 12.85.
    const Thing& far = *boxes[258 - std::size_t(boxes[0]->id())];
    EXPECT_EQ(far.id(), 258); // more than one byte
    // The other boxes may stand before the far one, so they are taken out of the way.
    for (const Thing* box : boxes)
        if (box != &far) call.updateIgnoredObjects(nullptr, box->id());
    EXPECT_EQ(at(far.pose().place), 258);
    EXPECT_EQ(at({0, 2, -4}), front.id());
    EXPECT_EQ(at({0, 40, 20}), -1) << "the sky";
    EXPECT_EQ(at({-7, 5, -2}), steps.id());
    EXPECT_NE(at({-5.5f, 2.5f, -2}), steps.id()) << "a level that is not shown";
    EXPECT_EQ(at({0, 2, -4}, true, 2), -1) << "another space";
    EXPECT_EQ(RenderTarget::active(), before);

    // -1 empties the list of ignored things instead of adding to it.
    call.updateIgnoredObjects(nullptr, -1);
    EXPECT_EQ(at({0, 2, -4}), front.id());
    call.updateIgnoredObjects(nullptr, front.id());
    EXPECT_NE(at({0, 2, -4}), front.id());
    EXPECT_EQ(at({0, 2, -4}, false), front.id());

    // Single ones of a group have numbers of their own.
    const int left = at({-3, 3, -4}), right = at({3, 3, -4});
    // The two have the numbers 0 and 1, in an order that the test leaves open. Mirroring turns the
    // faces of the second around, and it must be found all the same.
    EXPECT_EQ(left + right, 0 + 1) << left << ", and the mirrored one " << right;
    const Vector3 point = camera->worldToScreen({3, 3, -4});
    const auto& gizmos = engine->callbacks().sMirelGizmoRenderApi;
    EXPECT_EQ(gizmos.getSelectQuadID(nullptr, {point.x, point.y, 0}), right);
    world.release();
}

TEST_F(Picking, IgnoresNothingThatComesAfter) {
    // The order matters: the first round ignores number 1 and ends its world, and the box of the
    // second round gets the same number but must be found.
    for (const bool ignored : {true, false}) {
        World world(engine);
        const auto& box = world.shape(kShapeBox, "box", Color::white);
        world.show();
        ASSERT_EQ(box.id(), 1);
        if (ignored) call.updateIgnoredObjects(nullptr, 1);
        EXPECT_EQ(at({}), ignored ? -1 : 1);
        world.release();
    }
}

// Back sides are found only where the picture shows them.
TEST_F(Picking, LooksOutOfWhatTheCameraStandsIn) {
    // The hall and the tower surround the camera and turn only their back sides to it, so the eye
    // passes through them to the far box. The tent surrounds it too, but a swaying material shows
    // both sides, so the tent is found until it is ignored.
    World world(engine);
    auto& hall = world.shape(kShapeBox, "hall", Color::white).at({0, 5, -9}).size({6, 6, 6});
    world.crowd(world.mesh({{turnedShape({{0, 2}, {2, 2}, {2, -2}, {0, -2}}, 8)}, {}}), 2, "tower", {{{0, 5, -9}}});
    auto& far = world.shape(kShapeBox, "far", Color::white).at({0, 0, 2});
    auto& tent = world.shape(kShapeBox, "tent", Color::white).at({0, 5, -9}).size({9, 9, 9}).sways();
    world.show();
    picture();
    EXPECT_EQ(at({0, 0, 2}), tent.id());
    call.updateIgnoredObjects(nullptr, tent.id());
    EXPECT_EQ(at({0, 0, 2}), far.id()) << "the hall is " << hall.id();
    world.release();
}

// Groups come with numbers of the game.
TEST_F(Picking, FindsNothingOfAGroupThatShowsNothing) {
    World world(engine);
    const auto& mesh = world.mesh({{turnedShape({{0, 1}, {2, 0}, {0, -1}}, 8)}, {}});
    world.show();
    const auto empty = picture();
    void* const api = nullptr;
    void* const look = createMaterial(engine, {});
    const int id = call.createStaticMeshInstance(api, -1, mesh.id, look, 64, true, {99, 99, 99, 99});
    // A single node that covers thing 0 and has no children. Its box is that of the mesh, 2 to
    // each side and 1 up and down.
    ClusterNode node{0, 0, -1, -1, {-2, -1, -2}, {2, 1, 2}};
    int first = 0;
    Matrix4 place;
    // The engine gets plain pointers to node, first and place, so these have to outlive the call.
    // A count of 0 leaves the group with nothing to show.
    const auto setTree = [&](int nodes) {
        call.setInstanceClusterTree(api, id, &node.firstThing, &first, place.at, nodes, nodes, 0, 0, 9);
    };
    setTree(1);
    // The group is drawn as soon as it has a tree, but a pick needs an instance to name. Only
    // after 7 is added is there an answer.
    EXPECT_GT(difference(empty, picture()), 0.01);
    EXPECT_EQ(at({}), -1) << "it has no instances yet";
    call.addStaticMeshInstanceData(api, id, 7, {}, {0, 0, 0, 1}, {1, 1, 1});
    setTree(1);
    EXPECT_EQ(at({}), 7);
    call.setInstancingObjectVisible(api, id, false);
    EXPECT_EQ(at({}), -1);
    call.setInstancingObjectVisible(api, id, true);
    EXPECT_EQ(at({}), 7);
    // An empty tree takes the group out of both the pick and the picture, while the instance
    // itself was not removed.
    setTree(0);
    EXPECT_EQ(at({}), -1);
    EXPECT_EQ(difference(empty, picture()), 0);
    // The group goes before the material that it was made with.
    call.removeStaticMeshInstance(api, id);
    engine->destroy(look);
    world.release();
}

} // namespace
