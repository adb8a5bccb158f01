// Games that merge, group and change things in any order, with any numbers. The seed names the game.
#include "native/engine/builders/merged.h"
#include "support/random_play.h"
#include "world_picture.h"

using namespace stage;
using namespace standin;

namespace {

// Each value comes from one generator in the order of the calls, so an added or removed draw turns
// every later step of a seed into another game.
class RandomScenery : public WorldPicture, public testing::WithParamInterface<int>, protected RandomPlay {
protected:
    RandomScenery() { random.seed(unsigned(GetParam())); }

    int number() {
        // Doubled entries are drawn twice as often: 0 and 1 come up in two of twelve cases each.
        // Small numbers make calls meet the same ids again, while -1 and 1000 lie at the edges.
        static constexpr int numbers[] = {-1, 0, 0, 1, 1, 2, 3, 4, 5, 8, 64, 1000};
        return pick(numbers);
    }
    float size() {
        // Serves for places, sizes, distances and colors alike, so negative, huge and NaN values
        // reach all of them.
        static constexpr float sizes[] = {-1, 0, 0.25f, 0.5f, 1, 1, 2, 7, 1e9f, NAN};
        return pick(sizes);
    }
    // Yields the spaces 1 to 3 only, which are the ones the end of the test reverts; a wider range
    // here needs a wider one there.
    sGuid space() { return {std::uint32_t(below(3)) + 1, 0, 0, 0}; }
    Text property() {
        static constexpr Text names[] = {"_MainTex", "_MainColor", "_Smoothness", "_Cull", "_Nothing", ""};
        return pick(names);
    }
    Text shader() { return below(5) ? "Vorko/Scene/Base" : "Vorko/Scene/Plant"; }
    standin::Texture painting(bool forArrays) {
        static constexpr unsigned sides[] = {1, 4, 16, 32, 128};
        const unsigned side = pick(sides);
        return painted(side, std::vector(side * side, fromHsv({float(below(9)) / 9, 1, 1})), forArrays);
    }

    void texture() {
        const int id = number();
        int sources[4];
        float rects[4][4];
        // Two of the five cases create a picture, so that releasing, adding and packing often find
        // one under the few ids in use.
        switch (below(5)) {
        case 0:
            return call.releaseTexture(api, id);
        case 1:
        case 2:
            call.createTexture(api, createTexture(engine, painting(below(4))), id);
            return;
        case 3:
            // The size ranges from 4 to 512 whatever the picture is. One with a side of 16 goes
            // with 4 * 16 = 64, which comes up only for a shift by 4.
            call.addTextureToTextureArray(api, id, 4 << below(8), property(), shader());
            return;
        default:
            for (int i = 0; i < 4; ++i) {
                sources[i] = number();
                // Each of the four arrays holds one value of the rectangle for all sources, so i
                // picks the source and not the array.
                for (auto& rect : rects) rect[i] = size();
            }
            call.packTexture(api, id, sources, rects[0], rects[1], rects[2], rects[3], 4, 4 << below(4));
        }
    }

    void group() {
        const int id = number();
        // Room for 64 vectors of four. The calls below ask for at most 63, which is 252 floats, so
        // they stay inside whatever count is drawn.
        float values[64 * 4];
        for (float& value : values) value = size();
        switch (below(9)) {
        case 0: {
            void* const look = createMaterial(engine, {.shader = shader()});
            call.createStaticMeshInstance(api, id, number(), look, number(), below(2),
                                          {size(), size(), size(), size()});
            return;
        }
        case 1:
        case 2:
            // Twenty draws from forty numbers repeat some, so instances that are already taken are
            // asked for again.
            for (int i = 0; i < 20; ++i)
                call.addStaticMeshInstanceData(api, id, below(40), {size(), size(), size()}, {0, 0, 0, 1}, {1, 1, 1});
            return;
        case 3:
            return call.removeStaticMeshInstanceData(api, id, below(40));
        case 4: {
            std::vector<ClusterItem> items;
            std::vector<Matrix4> places;
            // Counts down to 0 inclusively, so there is at least one item, and the first node and
            // place that are pointed to below exist.
            for (int i = below(40); i >= 0; --i) {
                const Vector3 at{size(), size(), size()};
                items.push_back({at, {at, Vector3::one}});
                places.push_back(Matrix4::trs(at, {}, {size(), 1, 1}));
            }
            ClusterTree tree = clusterTree(items, number());
            if (!below(4)) pick(tree.nodes), tree.nodes[0].lastThing = number();
            // One call in four names a random start of the bottom level; the counts of nodes and
            // places are those of the vectors passed.
            return call.setInstanceClusterTree(api, id, &tree.nodes[0].firstThing, tree.order.data(), places[0].at,
                                               int(tree.nodes.size()), int(places.size()),
                                               below(4) ? tree.bottomLevelStart : number(), tree.leafLevelStart, 9);
        }
        case 5:
            return call.setInstancingMaterialParamVectors(api, id, below(40), property(), below(64), values);
        case 6:
            return call.setInstancingMaterialParamTextureIndices(api, id, below(40), property(), below(64), values,
                                                                 values);
        case 7:
            return call.setInstancingMaterialTexture(api, id, number(), property(), shader());
        default:
            // Half of these cases change the mesh, a quarter the distances of the levels, and a
            // quarter remove the group, so that groups live long enough to collect changes.
            if (below(2)) return call.setInstancingMesh(api, id, number());
            if (below(2)) return call.setInstancingLOD(api, id, {size(), size(), size(), size()});
            call.removeStaticMeshInstance(api, id);
        }
    }

    void batch(const std::vector<const Thing*>& things) {
        const int id = number(), level = below(3);
        // About half of the things take part, and shapes are those among them with a shape of the
        // engine's own. Either list can be empty.
        std::vector<const Thing*> some, shapes;
        std::vector<int> ids;
        for (const Thing* const thing : things)
            if (below(2)) {
                some.push_back(thing);
                if (!thing->get("shape").empty()) shapes.push_back(thing);
            }
        float values[64 * 4];
        for (float& value : values) value = size();
        merging::Vertices mesh;
        switch (below(12)) {
        case 0:
            // Merging by the engine is left out when no shape was drawn, while the other cases go
            // ahead with empty lists.
            if (!shapes.empty()) mergeByEngine(engine, shapes);
            return;
        case 9:
            for (const Thing* const thing : some) ids.push_back(thing->id());
            call.createStaticBatchMeshObject(api, int(ids.size()), ids.data(), below(4));
            return;
        case 10:
            for (const Thing* const thing : shapes) mesh.add(call, api, *thing, below(32));
            return call.updateStaticBatchBakeMesh(api, id, int(mesh.parts.size()), mesh.positions.data(),
                                                  mesh.uvs.data(), mesh.normals.data(), mesh.colors.data(),
                                                  mesh.parts.data(), int(mesh.indices.size()), mesh.indices.data(),
                                                  below(2), 0, 0, level);
        case 1:
        case 2:
            // Nobody waits for the packing here, so later turns may rebuild from, merge into or
            // revert what is still under way.
            mergeByUs(engine, space(), some, kept);
            return;
        case 3:
            rebuild(engine, space(), kept);
            return;
        case 4:
        case 5:
            return call.revertBatch(api, space());
        case 6:
            return call.unpackStaticBatchMesh(api, id);
        case 7:
            return call.setStaticBatchBakeParams(api, id, level, below(32), property(), values, below(7));
        case 8:
            // The call takes no count of ids, so the list always has 32.
            for (int i = 0; i < 32; ++i) ids.push_back(number());
            return call.setStaticBatchBakeTextures(api, id, level, below(32), property(), ids.data());
        default:
            call.setStaticBatchObjectVisible(api, id, below(2));
        }
    }

    void* const api = nullptr;
    // A member and not a local of batch, since packing fills it during later frames and a rebuild
    // in another turn reads it.
    BakedScenery kept;
};

TEST_P(RandomScenery, LeavesNothingToTheNextGame) {
    // A plain scene of twelve things in two rows, drawn before and after the random game in a
    // world of its own; it draws no random number, so both pictures should be equal.
    const auto nextGame = [&] {
        World world(engine);
        const auto& mesh = world.mesh({{turnedShape({{0, 2}, {0.5f, 0}}, 5)}, {}});
        for (int i = 0; i < 12; ++i)
            world.instance(mesh, "thing", Color::white).at({float(i % 6) * 2 - 5, 0, float(i / 6)});
        world.show();
        auto seen = WorldPicture::picture();
        world.release();
        return seen;
    };
    const auto untouched = nextGame();
    const auto empty = WorldPicture::picture();
    {
        World world(engine);
        std::vector<const Thing*> things;
        const Resource* const textures[] = {&world.texture(painting(true)), &world.texture(painting(true)),
                                            &world.texture(painting(false))};
        const auto& mesh = world.mesh({{turnedShape({{0, 2}, {0.5f, 0}}, 5)}, {}});
        void* const skeleton = createMesh(engine, {{}, {{"bone", -1, {}}}});
        for (int i = 0; i < 8; ++i) things.push_back(&world.instance(mesh, "thing", Color::white).at({float(i), 1, 0}));
        for (int i = 0; i < 24; ++i) {
            auto& thing = world.shape(ePrimitiveShape(below(5)), "thing", fromHsv({float(i) / 24, 1, 1}));
            // About a third are mirrored, so merges meet both windings. The 24 things stand in
            // four rows of six, at z -3, -1, 1 and 3.
            thing.at({float(i % 6) * 2 - 5, 0, float(i / 6) * 2 - 3}).size({below(3) ? 1.f : -1.f, 1, 1});
            if (below(2)) thing.look("_MainTex", *pick(textures));
            things.push_back(&thing);
        }
        world.show();
        for (int turn = 0; turn < 150; ++turn) {
            // A single draw decides the turn: three in ten each for pictures, groups and batches,
            // and one in ten for a single object.
            const int what = below(10);
            if (what < 3) texture();
            if (what >= 3 && what < 6) group();
            if (what >= 6 && what < 9) batch(things);
            if (what == 9) {
                const int id = pick(things)->id();
                const int how = below(8);
                if (how < 3) call.setObjectVisible(api, id, below(2));
                if (how >= 3 && how < 6) call.updateObjectCulled(api, id, below(2), below(2));
                // The object may go while merges, groups of calls and later turns still name it,
                // as things keeps it in the list.
                if (how == 6) call.releaseObject(api, {}, id);
                if (how == 7) call.initAnimation(api, id, skeleton, number());
            }
            // A frame follows only about one turn in three, so several changes often pile up
            // before any of them is drawn.
            if (!below(3)) step();
        }
        call.unpackBakedCombineMeshes(api);
        // Goes round the three spaces a hundred times each, as one space may have been merged into
        // again and again.
        for (std::uint32_t i = 0; i < 300; ++i) call.revertBatch(api, {i % 3 + 1, 0, 0, 0});
        for (int id = 0; id < 60; ++id) call.removeStaticMeshInstance(api, id);
        // Covers -1 to 1000, the whole range of number(), whether or not a picture has that id.
        for (int id = -1; id < 1001; ++id) call.releaseTexture(api, id);
        world.release();
    }
    // The empty picture finds things that are still drawn; the next game then finds leftovers that
    // only show once something new is drawn. Both allow no difference at all.
    EXPECT_EQ(difference(empty, WorldPicture::picture()), 0);
    EXPECT_EQ(difference(untouched, nextGame()), 0);
}

// The end of the range is left out, so the seeds are 1 to 6.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomScenery, testing::Range(1, 7));

} // namespace
