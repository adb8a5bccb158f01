/*
 * Compares pictures of groups, which draw many copies of a mesh together, with pictures of worlds
 * built or changed another way, so no stored image is needed. The first tests describe their
 * copies to crowd inside pictureOf, which builds and releases a whole world for one picture. The
 * later ones make the engine's calls themselves: they create a group, hand it a tree of clusters
 * with places, set values and take pictures, then remove the group before its material and the
 * world go. The switch for the kernel sits in one shared instance and is set before the groups it
 * concerns are made.
 */
#include "graphics/instancing/hierarchical_instancing.h"
#include "graphics/instancing/texture_array_config.h"
#include "stage/graphics/frame_stats.h"
#include "world_picture.h"
#include <random>

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

class Groups : public WorldPicture {
protected:
    static standin::Mesh tree() { return {{turnedShape({{0, 1.2f}, {0.4f, 0.4f}, {0.12f, 0.4f}, {0.12f, 0}}, 6)}, {}}; }

    // The generator is local and starts from 5 on each call, so equal counts give equal forests
    // and the compared pictures show the same copies.
    static std::vector<Copy> forest(int trees) {
        std::minstd_rand random(5);
        const auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
        std::vector<Copy> copies;
        // About three in ten get a negative x size, which mirrors them and reverses the winding of
        // their triangles: a factor of 1.5 then gives {-1.5, 1.5, 1.5}.
        for (int i = 0; i < trees; ++i)
            copies.push_back({{any(-5, 5), 0, any(-5, 5)},
                              any(0, 360),
                              Vector3{any(0, 1) < 0.3f ? -1.f : 1.f, 1, 1} * any(0.8f, 1.6f),
                              {any(0.2f, 1), any(0.2f, 1), 0.2f}});
        return copies;
    }

    // With a floor that shows their shadows.
    std::vector<Color> pictureOf(const std::function<void(World&)>& fill) {
        // The world lasts for one picture and is released before the return, so two pictures
        // differ only by what fill adds to the floor.
        World world(engine);
        world.shape(kShapeBox, "floor", Color::white).at({0, -0.5f, 0}).size({30, 1, 30});
        fill(world);
        world.show();
        auto seen = picture();
        world.release();
        return seen;
    }
};

TEST_F(Groups, LookLikeAsManyObjects) {
    for (const int trees : {1, 5, 200}) {
        const auto single = pictureOf([&](World& world) {
            const auto& mesh = world.mesh(tree());
            for (const auto& [place, turn, size, color] : forest(trees))
                world.instance(mesh, "tree", color).at(place).turned({0, turn, 0}).size(size);
        });
        const auto together =
            pictureOf([&](World& world) { world.crowd(world.mesh(tree()), 1.3f, "trees", forest(trees)); });
        EXPECT_LT(difference(single, together), 0.001) << trees;
        // Guards the comparison above, which two pictures without a single tree would pass as
        // well.
        EXPECT_GT(difference(together, pictureOf([](World&) {})), 0.003) << trees;
    }
}

TEST_F(Groups, LookTheSameWhenAKernelChoosesWhatIsSeen) {
    auto& all = graphics::HierarchicalInstancedData::instance();
    auto copies = forest(200);
    // No copy is mirrored from here on, so the whole forest has one winding; the last part of the
    // test turns all of them round.
    for (Copy& copy : copies) copy.size.x = std::abs(copy.size.x);
    // Without reach the mesh has one level. With it, a second level of the same shape is added, so
    // the picture must stay the same whichever level is chosen for a tree.
    for (const std::vector<float>& reach : {std::vector<float>{}, {11, 99}}) {
        const auto seen = [&](bool byKernel) {
            all.m_bGPUDriven = byKernel;
            auto shown = pictureOf([&](World& world) {
                auto near = tree(), far = tree();
                if (!reach.empty()) near.levels.push_back(far.levels[0]);
                world.crowd(world.mesh(near), 1.3f, "trees", copies, reach);
            });
            // Taken back at once, since the instance outlives the world and the next picture may
            // be one without the kernel.
            all.m_bGPUDriven = false;
            return std::pair(shown, frameStats().all.drawCalls);
        };
        const auto [plain, instances] = seen(false);
        const auto [chosen, draws] = seen(true);
        EXPECT_LT(difference(plain, chosen), 0.001);
        EXPECT_LT(draws, instances / 4) << "nobody but the kernel counts them";
    }
    for (Copy& copy : copies) copy.size.x *= -1; // more than it can do at once
    all.m_bGPUDriven = true;
    // Asks only that the mirrored trees appear at all, by comparing with the bare floor, and not
    // that they match another picture.
    EXPECT_GT(difference(pictureOf([](World&) {}),
                         pictureOf([&](World& world) { world.crowd(world.mesh(tree()), 1.3f, "trees", copies); })),
              0.01);
}

TEST_F(Groups, TakeDecalsAlsoWhereTheyHideWhatTakesNone) {
    const auto seen = [&](bool decal, bool stoneTakesIt) {
        return pictureOf([&](World& world) {
            const auto& bush = world.mesh({{turnedShape({{0, 1.2f}, {1.2f, 0}, {0, -1.2f}}, 12)}, {}});
            world.crowd(bush, 1.2f, "bush", {{{0, 1.6f, -1.8f}}});
            auto& stone = world.shape(kShapeBox, "stone", Color::white).at({0, 0.8f, 0}).size({1, 1, 1});
            if (!stoneTakesIt) stone.withoutDecals();
            const auto& red = world.texture(painted(8, std::vector(64, Color{1, 0, 0})));
            if (decal) world.decal("leaves", red).at({0, 1.6f, -1.8f}).size({3, 3, 3});
        });
    };
    const auto whole = seen(true, true);
    EXPECT_GT(difference(seen(false, true), whole), 0.02);
    // What the stone takes must not matter where the bush hides it, so not one pixel may change.
    EXPECT_EQ(difference(seen(true, false), whole), 0);
}

TEST_F(Groups, MoveAlsoWhenAKernelChoosesWhatIsSeen) {
    graphics::HierarchicalInstancedData::instance().m_bGPUDriven = true;
    World world(engine);
    const auto& mesh = world.mesh(tree());
    world.show();
    const auto nothing = picture();
    void* const look = createMaterial(engine, {});
    const int id = call.createStaticMeshInstance(nullptr, -1, mesh.id, look, 64, true, {1e9f, 1e9f, 1e9f, 1e9f});
    const auto seenAt = [&](const Vector3& at) {
        // The box of 99 each way holds both places, 0 and 90. Between two calls only the matrix
        // changes, so a place kept from the call before would show.
        ClusterNode node{0, 0, -1, -1, Vector3::one * -99, Vector3::one * 99};
        int first = 0;
        // Nodes go over as a pointer to their first int, so they must lie in one row with
        // firstThing foremost. The two ones are the counts of nodes and of instances.
        call.setInstanceClusterTree(nullptr, id, &node.firstThing, &first, Matrix4::trs(at, {}).at, 1, 1, 0, 0, 0);
        return difference(nothing, picture()) > 0.001;
    };
    // Going away and coming back three times also catches a place that is only taken over the
    // first time.
    for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(seenAt({90, 0, 0}));
        EXPECT_TRUE(seenAt({}));
    }
    // The group goes before the material it draws with, and both go before the world that owns the
    // mesh.
    call.removeStaticMeshInstance(nullptr, id);
    engine->destroy(look);
    world.release();
}

TEST_F(Groups, HavePicturesHoweverTheyGrow) {
    World world(engine);
    const auto& mesh = world.mesh(tree());
    const auto& bark = world.texture(painted(16, std::vector(16 * 16, Color{1, 0, 0})));
    world.show();
    void* const look = createMaterial(engine, {});
    const int id = call.createStaticMeshInstance(nullptr, -1, mesh.id, look, 64, true, {1e9f, 1e9f, 1e9f, 1e9f});
    const auto seen = [&](int trees) {
        // The last instance is included, so one tree is {0, 0}, and no tree becomes {0, -1}, a
        // node that ends before it begins.
        ClusterNode node{0, trees - 1, -1, -1, Vector3::one * -99, Vector3::one * 99};
        int first = 0;
        Matrix4 place;
        call.setInstanceClusterTree(nullptr, id, &node.firstThing, &first, place.at, trees, trees, 0, 0, 0);
        return picture();
    };
    const auto plain = seen(1);
    seen(0);
    // The picture is set while the group has no instance at all, and must still be there once it
    // grows to one.
    call.setInstancingMaterialTexture(nullptr, id, bark.id, "_MainTex", "Vorko/Scene/Base");
    EXPECT_GT(difference(plain, seen(1)), 0.001);
    call.removeStaticMeshInstance(nullptr, id);
    engine->destroy(look);
    world.release();
}

TEST_F(Groups, KeepTheValuesOfClustersThatComeBack) {
    World world(engine);
    const auto& mesh = world.mesh(tree());
    const auto& bark = world.texture(painted(16, std::vector(16 * 16, Color{1, 0.6f, 0})));
    world.show();
    void* const api = nullptr;
    void* const look = createMaterial(engine, {});
    const int id = call.createStaticMeshInstance(api, -1, mesh.id, look, 64, true, {1e9f, 1e9f, 1e9f, 1e9f});
    const auto seen = [&](int trees) { // a cluster each
        // For three trees this is a root {0, 2} with the children 1 to 3, followed by three leaves
        // of one instance each. That makes 4 nodes, with the bottom level starting at 1 and the
        // leaf level at 4, past the last node.
        std::vector<ClusterNode> nodes{{0, trees - 1, 1, trees, Vector3::one * -99, Vector3::one * 99}};
        std::vector<int> order;
        std::vector<Matrix4> places;
        for (int i = 0; i < trees; ++i) {
            nodes.push_back({i, i, -1, -1, Vector3::one * -99, Vector3::one * 99});
            order.push_back(i);
            places.push_back(Matrix4::trs({float(i) * 2 - 2, 0, 0}, {}));
        }
        call.setInstanceClusterTree(api, id, &nodes[0].firstThing, order.data(), places[0].at, trees + 1, trees, 1,
                                    trees + 1, 1);
        return picture();
    };
    seen(3);
    float color[] = {1, 0, 0, 1};
    // Colors one cluster only, that of index 2, which is the last of three and the first to vanish
    // when the group shrinks.
    call.setInstancingMaterialParamVectors(api, id, 2, "_MainColor", 1, color);
    const auto all = seen(3);
    // The order of these two lines matters: this one shrinks the group to one cluster, and the
    // next brings back the others, which must have kept their color.
    EXPECT_GT(difference(all, seen(1)), 0.001);
    EXPECT_EQ(difference(all, seen(3)), 0);

    seen(1);
    // Only one cluster is there now. The two that come back in the next picture must have the bark
    // as well, which setting it again with all three present then proves.
    call.setInstancingMaterialTexture(api, id, bark.id, "_MainTex", "Vorko/Scene/Base");
    const auto withBark = seen(3);
    call.setInstancingMaterialTexture(api, id, bark.id, "_MainTex", "Vorko/Scene/Base");
    EXPECT_EQ(difference(withBark, seen(3)), 0) << "the picture is for all of them";
    call.removeStaticMeshInstance(api, id);
    engine->destroy(look);
    world.release();
}

// The engine knows the places of pictures in an array, as they were once.
TEST_F(Groups, KeepPicturesThatGetAnotherSize) {
    graphics::CreateBatchTextureArrays();
    World world(engine);
    const auto& mesh = world.mesh(tree());
    world.show();
    void* const api = nullptr;
    const auto show = [&](int id, unsigned side, const Color& color) {
        call.createTexture(api, createTexture(engine, painted(side, std::vector(side * side, color), true)), id);
        return float(call.addTextureToTextureArray(api, id, int(4 * side), "_MainTex", "Vorko/Scene/Base"));
    };
    show(1, 16, {0, 1, 0});
    // Keeps the place that picture 2 got in its array at a side of 16; it is sent along unchanged
    // with each call below.
    float ids[] = {2}, slices[] = {show(2, 16, {1, 0, 0})};
    void* const look = createMaterial(engine, {.parameters = {{"_MainTex", eMaterialParamType::kTexture, 2}}});
    const int id = call.createStaticMeshInstance(api, -1, mesh.id, look, 64, true, {99, 99, 99, 99});
    call.updateStaticMeshInstanceMaterial(api, id, look, true);
    ClusterNode node{0, 0, -1, -1, Vector3::one * -9, Vector3::one * 9};
    int first = 0;
    Matrix4 place;
    call.setInstanceClusterTree(api, id, &node.firstThing, &first, place.at, 1, 1, 0, 0, 9);
    const auto seen = [&] {
        call.setInstancingMaterialParamTextureIndices(api, id, 0, "_MainTex", 1, slices, ids);
        return picture();
    };
    const auto red = seen();
    // Picture 2 now has a side of 8, so the place noted for it no longer fits. The group must find
    // it by its id and stay red.
    call.updateTexture(api, createTexture(engine, painted(8, std::vector(64, Color{1, 0, 0}), true)), 2, false);
    EXPECT_LT(difference(red, seen()), 0.001);
    // The id now names the green picture while the place is still that of the red one, and the id
    // has to win.
    ids[0] = 1;
    EXPECT_GT(difference(red, seen()), 0.003) << "green";
    call.removeStaticMeshInstance(api, id);
    engine->destroy(look);
    world.release();
}

// Games choose the numbers.
TEST_F(Groups, BearWhatTheyCannotShow) {
    World world(engine);
    const auto& mesh = world.mesh(tree());
    world.show();
    void* const api = nullptr;
    void* const look = createMaterial(engine, {});
    constexpr sVector4 far{1e9f, 1e9f, 1e9f, 1e9f};
    // Neither a mesh of id -1 nor a missing material makes a group; the answer is -1 both times.
    EXPECT_EQ(call.createStaticMeshInstance(api, -1, -1, look, 64, true, far), -1);
    EXPECT_EQ(call.createStaticMeshInstance(api, -1, mesh.id, nullptr, 64, true, far), -1);
    const int id = call.createStaticMeshInstance(api, -1, mesh.id, look, 9999, true, far);
    EXPECT_EQ(call.createStaticMeshInstance(api, id, mesh.id, look, 64, true, far), id) << "the one of that id";
    const int next = call.createStaticMeshInstance(api, -1, mesh.id, look, 64, true, far);
    // The refused calls came earlier and the repeated one lies between, so this shows that asking
    // again for a taken id uses up no new one.
    EXPECT_EQ(next, id + 1);

    const auto add = [&](int instance) {
        return call.addStaticMeshInstanceData(api, id, instance, {}, {0, 0, 0, 1}, {1, 1, 1});
    };
    EXPECT_EQ(add(7), 7);
    EXPECT_EQ(add(7), -1) << "it is taken";
    EXPECT_EQ(add(8), 8);
    call.removeStaticMeshInstanceData(api, id, 7); // the tree may still know both

    // The group has an instance but no tree yet, so this is the picture of a world in which it
    // shows nothing, and the measure for all that follow.
    const auto seen = picture();
    float values[8] = {1, 0, 0, 1, 0, 1, 0, 1};
    const auto setAll = [&](int group) {
        // One index before the first, the first itself, and one far beyond. With a count of two,
        // the call at -1 also reaches into index 0.
        for (const int at : {-1, 0, 99}) {
            call.setInstancingMaterialParamFloats(api, group, at, "_Smoothness", 2, values);
            call.setInstancingMaterialParamVectors(api, group, at, "_MainColor", 2, values);
            call.setInstancingMaterialParamTextureIndices(api, group, at, "_MainTex", 2, values, values);
            call.setInstancingMaterialParamVectors(api, group, at, "_MainColor", 0, values);
        }
        call.setInstancingMaterialTexture(api, group, 99, "_MainTex", "Vorko/Scene/Base");
        call.setInstancingMesh(api, group, 99);
        call.updateStaticMeshInstanceMaterial(api, group, nullptr, true);
    };
    setAll(id); // before there is a tree
    EXPECT_EQ(picture(), seen);

    const stage::Matrix4 places[2] = {{}, Matrix4::trs({2, 0, 0}, {})};
    const auto show = [&](std::vector<ClusterNode> nodes, int bottom, int leaves, std::vector<int> order) {
        call.setInstanceClusterTree(api, id, reinterpret_cast<int*>(nodes.data()), order.data(),
                                    const_cast<float*>(places[0].at), int(nodes.size()), int(order.size()), bottom,
                                    leaves, 0);
        // As the values are set after the tree and before the picture, the cases below that expect
        // something to be seen also demand that a mesh of 99 and a null material leave the group
        // drawable.
        setAll(id);
        return picture() != seen;
    };
    const Vector3 low{-9, -9, -9}, high{9, 9, 9};
    EXPECT_FALSE(show({}, 0, 0, {})) << "no node";
    EXPECT_TRUE(show({{0, 1, -1, -1, low, high}}, 0, 0, {0, 1})) << "the only one";
    EXPECT_TRUE(show({{0, 99, 0, 0, low, high}}, -5, 77, {0, 1})) << "its own child, and far too many instances";
    // The second node begins at -3 and has senseless children, and 99 names neither of the two
    // places. Still, order[0] = 1 leads to the place at x 2, so something must be seen.
    EXPECT_TRUE(show({{0, 1, 1, 2, low, high}, {-3, 0, 9, -9, low, high}, {1, 1, -1, -1, low, high}}, 1, 3, {1, 99}));
    EXPECT_FALSE(show({{5, 2, -1, -1, low, high}}, 0, 1, {0, 1})) << "it ends before it begins";
    for (const int group : {-1, 99}) setAll(group);
    // The same id twice, since a second removal must do no harm to the group after it.
    for (const int group : {id, id, next, 99}) call.removeStaticMeshInstance(api, group);
    EXPECT_EQ(picture(), seen);
    engine->destroy(look);
    world.release();
}

} // namespace
