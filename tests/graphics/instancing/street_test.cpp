// One street, drawn in four ways.
#include "graphics/instancing/static_batch_data.h"
#include "graphics/instancing/texture_array_config.h"
#include "graphics/path_tracing/scene_manager.h"
#include "graphics/picking/selector.h"
#include "merged_picture.h"
#include "native/engine/builders/reflections.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/graphics/frame_stats.h"

using namespace stage;
using namespace standin;

namespace {

using enum ePrimitiveShape;

// Builds the street that most of these tests merge, and tells what is seen of it. A test takes the
// picture and the draws of single things first, merges them by the engine or by us, and compares.
// The Undo of a merge is what brings the single things back.
class Street : public MergedPicture {
protected:
    // Houses of painted and of built walls, with roofs, in all colours; one is the mirror image of its neighbour.
    static std::vector<const Thing*> build(World& world) {
        // The order matters to the tests, which pick by index: 0 is the way, then come walls, roof
        // and tree of each house, so 1, 2 and 3 belong to the first. That makes 16 things. The
        // pointers lead into the world and are good as long as it keeps them.
        std::vector<const Thing*> things;
        const auto add = [&](Thing& thing) -> Thing& { return things.push_back(&thing), thing; };
        const auto &brick = world.texture(bricks(rgb(0xa4614c), rgb(0xc2b2a2), 16, 8, 8, true)),
                   &tiles = world.texture(bricks(rgb(0x4c7fa4), rgb(0xe2e2d2), 8, 8, 0, true));
        constexpr float ofItsSize = 1, ofTheWorld = 2;
        add(world.shape(kShapeBox, "way", rgb(0xb0a890)).at({0, -0.5f, 0}).size({14, 1, 14}))
            .look("_MainTex", tiles)
            .look("_UVSpaceType", ofTheWorld);
        for (int i = 0; i < 5; ++i) {
            const float x = float(i) * 2.2f - 4.4f;
            // Odd houses have a negative width. A mirrored mesh turns its triangles inside out, so
            // a merge that copies the indices as they are would show the back sides.
            const Vector3 size{i % 2 ? -1.6f : 1.6f, 1.4f + 0.2f * float(i), 1.8f};
            Thing& walls = add(world.shape(kShapeBox, "walls", fromHsv({float(i) / 5, 0.3f, 1})));
            walls.at({x, size.y / 2, 1}).size(size).turned({0, float(i * 7), 0});
            // House 0 has tiles, 1 and 2 have bricks, 3 and 4 no picture, so things with and
            // without one meet in a merge.
            if (i < 3) walls.look("_MainTex", i ? brick : tiles).look("_UVSpaceType", ofItsSize);
            // Half the roof's height of 0.8 is the 0.4 that puts it on top of the walls. Its width
            // is taken from theirs with the sign, so it is mirrored along with them.
            add(world.shape(kShapeWedge, "roof", rgb(0x9a4b3c)))
                .at({x, size.y + 0.4f, 1})
                .size({size.x * 1.2f, 0.8f, 2})
                .turned({0, float(i * 7), 0});
            add(world.shape(kShapeSphere, "tree", rgb(0x5c8a4a))).at({x + 1, 0.6f, -1.5f}).size({0.7f, 1.2f, 0.7f});
        }
        return things;
    }

    struct Seen {
        std::vector<Color> picture;
        int draws;
    };
    // The braces are evaluated from left to right, so the draws are read after picture() has
    // stepped on and belong to the frame that was drawn last.
    Seen seen() {
        step(5); // merged things come one a frame
        return {picture(), int(frameStats().all.batches)};
    }

    static Ref<SceneObject> objectOf(const Thing& thing) { return render_host::tryGetRenderGameObject(thing.id()); }
    // Looks the object up anew each time, as a thing can get another one under the same id. The
    // thing has to have an object with a Renderer, or this fails on null.
    static bool shown(const Thing& thing) { return objectOf(thing)->component<Renderer>()->on(); }
};

TEST_F(Street, LooksTheSameHoweverItIsDrawn) {
    const Seen nothing = seen();
    World world(engine);
    const auto things = build(world);
    lightRoom(world, {0, 1.5f, 1}, {4, 3, 3}, {1, 0, 0}, {0.4f, 0, 0}, {0, 0, 1}); // some houses, in every way
    world.show();
    const Seen single = seen();
    // Makes sure that the street fills more than half of the picture; otherwise the small
    // differences allowed below would prove little.
    EXPECT_GT(difference(nothing.picture, single.picture), 0.5);
    // The merge has already been made when this is called, since its Undo is an argument. Undoing
    // at the end leaves single things for the next way.
    const auto expectSame = [&](const char* way, const Undo& undo) {
        const Seen merged = seen();
        EXPECT_LT(difference(single.picture, merged.picture), 0.01) << way;
        EXPECT_LT(merged.draws, single.draws / 2) << way;
        undo();
    };
    expectSame("by the engine", mergeByEngine(engine, things));
    expectSame("by us", merge(things, kept));
    EXPECT_EQ(kept.sources.size(), things.size());
    // Not just similar: after the undo no pixel may count as different.
    EXPECT_EQ(difference(single.picture, seen().picture), 0) << "all is as it was";

    // The things are hidden first, so whatever is seen next comes from the kept data alone. Once
    // that is undone too, the picture has to be the empty one from the start.
    for (const Thing* const thing : things) call.setObjectVisible(nullptr, thing->id(), false);
    expectSame("rebuilt", comeBack(kept));
    EXPECT_EQ(difference(nothing.picture, seen().picture), 0);
    world.release();
}

// Only some fit into texture arrays.
TEST_F(Street, KeepsThePictureOfEachThing) {
    World world(engine);
    void* const api = nullptr;
    // The same picture whether or not it is made for arrays, so that the two kinds can be
    // exchanged without a change of colours.
    const auto painted = [](int i, bool forArrays) {
        return bricks(fromHsv({float(i) / 6, 1, 1}), Color::white, 16, 8, 8, forArrays);
    };
    std::vector<const Resource*> pictures;
    std::vector<const Thing*> things;
    // Odd walls get pictures made for arrays, even ones do not, so three of the six can be merged
    // by us.
    for (int i = 0; i < 6; ++i) {
        pictures.push_back(&world.texture(painted(i, i % 2)));
        auto& wall = world.shape(kShapeBox, "wall", Color::white).look("_MainTex", *pictures.back());
        things.push_back(&wall.at({float(i) * 2 - 5, 1, 0}).size({1.5f, 2, 1}));
    }
    world.show();
    Seen single = seen();
    // Compares with single by reference, so once it is taken anew below, later calls use the new
    // picture.
    const auto expectSame = [&](const char* way) {
        EXPECT_LT(difference(single.picture, seen().picture), 0.01) << way;
    };
    const Undo unpack = mergeByEngine(engine, things);
    expectSame("by the engine");
    merging::Vertices mesh;
    // There is one entry in parts for each vertex and a box has 24, so the size before each call
    // divided by 24 is the number of the thing: 0, then 24 / 24 = 1, up to 120 / 24 = 5.
    for (const Thing* const thing : things) mesh.add(call, api, *thing, int(mesh.parts.size()) / 24);
    // Sends just the mesh of batch 0 once more. The pictures and values that were set for the
    // batch before have to outlast this.
    call.updateStaticBatchBakeMesh(api, 0, int(mesh.parts.size()), mesh.positions.data(), mesh.uvs.data(),
                                   mesh.normals.data(), mesh.colors.data(), mesh.parts.data(), int(mesh.indices.size()),
                                   mesh.indices.data(), true, 0, 0, 0);
    expectSame("with the same mesh again");
    unpack();

    const Undo part = merge(things, kept);
    expectSame("by us");
    // The three walls whose pictures do not fit go on as single things, which is why the whole
    // picture still matches.
    EXPECT_EQ(kept.sources.size(), 3u);
    part();
    // From here no picture fits into an array, while the kept data still names three that did.
    for (int i = 0; i < 6; ++i)
        call.updateTexture(api, createTexture(engine, painted(i, false)), pictures[std::size_t(i)]->id, false);
    single = seen();
    // Only the odd walls are hidden, as they are the ones the kept data brings back; the even ones
    // were not merged.
    for (int i = 1; i < 6; i += 2) call.setObjectVisible(api, things[std::size_t(i)]->id(), false);
    const Undo revert = comeBack(kept);
    expectSame("from what was merged when all fitted");
    revert();
    world.release();
}

// An array has one way for all.
TEST_F(Street, RepeatsAndSmoothsEachPictureInItsOwnWay) {
    using enum eTextureWrapMode;
    using enum eTextureFilteringMode;
    graphics::CreateBatchTextureArrays();
    void* const api = nullptr;
    camera->object()->setPlacement({0, 1, -2.6f}, {});
    std::vector<Color> colors;
    // Steps of 5 among 16 hues reach each hue once, as the two numbers share no factor, and keep
    // neighbours far apart: 0, 5, 10, 15, 4 and so on. A wrong repeat or a wrong smoothing shows
    // clearly between such colours.
    for (int i = 0; i < 16; ++i) colors.push_back(fromHsv({float(i * 5 % 16) / 16, 1, 1}));
    for (const auto& [wrap, filter] : {std::pair(kClamp, kTrilinear), {kMirror, kBilinear}, {kRepeat, kPoint}}) {
        // Filled by the first single picture of a pair, without the crowd. The round with the
        // crowd is held against the same one, so being in an array may not change how a single
        // wall looks either.
        std::vector<Color> plain;
        for (const bool inCrowd : {false, true}) {
            World world(engine);
            const Resource& picture = world.texture(painted(4, colors, true));
            engine->set(picture.object, "WrapMode", wrap);
            engine->set(picture.object, "FilteringMode", filter);
            world.show();
            // This comes before the walls are made, so that they meet a picture that is already in
            // an array.
            if (inCrowd) call.addTextureToTextureArray(api, picture.id, 16, "_MainTex", "Vorko/Scene/Base");

            constexpr float ofItsSize = 1;
            std::vector<Thing*> walls;
            for (const float x : {-0.9f, 0.9f}) {
                walls.push_back(&world.shape(kShapeBox, "wall", Color::white).at({x, 1, 0}).size({1.6f, 1.6f, 1}));
                walls.back()->look("_MainTex", picture).look("_UVSpaceType", ofItsSize);
            }
            world.showLate(*walls[0]);
            const std::vector<const Thing*> things(walls.begin(), walls.end());
            const auto expectSame = [&](const char* way) {
                const auto now = seen().picture;
                if (plain.empty()) plain = now;
                EXPECT_LT(difference(plain, now), 0.01)
                    << way << (inCrowd ? " after a crowd" : "") << ", wrap " << int(wrap) << ", filter " << int(filter);
            };
            expectSame("single");
            const Undo unpack = mergeByEngine(engine, things);
            expectSame("by the engine");
            unpack();
            const Undo revert = merge(things, kept);
            expectSame("by us");
            // Has to be asked while the merge stands, before revert().
            if (!inCrowd)
                EXPECT_EQ(render_host::PlatformTextureContainer::Instance().findAvatarTexture(picture.id)->key, nullptr)
                    << "it takes no room in the array";
            revert();
            world.release();
        }
    }
}

// Calls the engine's batch functions directly, with good and bad numbers mixed, and then checks
// what batch 0 has kept, when it is seen and what comes back after unpacking.
TEST_F(Street, ComesBackWhenItIsUnpacked) {
    World world(engine);
    const auto things = build(world);
    world.show();
    void* const api = nullptr;
    call.setObjectVisible(api, things[1]->id(), false);
    // 999 is the id of nothing, but it counts as a member all the same: the name looked up below
    // has batchNum=3.
    int first[] = {things[0]->id(), things[1]->id(), 999}, second[] = {things[2]->id()};
    EXPECT_EQ(call.createStaticBatchMeshObject(api, 3, first, 1), 0);
    EXPECT_EQ(call.createStaticBatchMeshObject(api, 1, second, 3), 1);
    EXPECT_FALSE(shown(*things[0]));

    // Three vertices, whose places also serve as their normals. The last part number, 7, is beyond
    // the three members of the batch, and the last index in wrong, 3, is beyond the last vertex,
    // 2.
    float corners[] = {0, 0, 0, 0, 1, 0, 1, 0, 0}, spots[6] = {}, parts[] = {0, 1, 7};
    int colors[] = {int(0x80FF0000), -1, -1}, triangle[] = {0, 1, 2}, wrong[] = {0, 1, 3};
    // Batches 0 and 1 exist, 5 does not, and the levels include some that do not fit. Nothing is
    // checked in the loop; the calls just have to return and leave batch 0 in order.
    for (const int batch : {0, 1, 5})
        for (const int level : {0, 2, 9, -1})
            for (int* const indices : {triangle, wrong}) {
                call.updateStaticBatchBakeMesh(api, batch, 3, corners, spots, corners, colors, parts, 3, indices, true,
                                               0, 1, level);
                // Two parts of up to five floats each are read, so there have to be ten.
                float values[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
                for (const int size : {-1, 0, 1, 3, 5})
                    call.setStaticBatchBakeParams(api, batch, level, 2, "_MainColor", values, size);
                int textures[] = {-1, 999};
                call.setStaticBatchBakeTextures(api, batch, level, 2, "_MainTex", textures);
                call.updateStaticBatchUVParam(api, batch, level, 1, 1, 90, 0, 0);
            }
    const auto batch = findObject("Base__objId_0_batchNum=3_emissionEnable");
    ASSERT_TRUE(batch);
    const auto renderer = batch->component<MeshRenderer>();
    // The last size was 5, so the second part starts at the sixth float: {1, 2, 3, 4} and {6, 7,
    // 8, 9}. The fifth float of each part has no place in a vector and is dropped.
    EXPECT_EQ(renderer->block().vectors("_MainColor"), (std::vector<Vector4>{{1, 2, 3, 4}, {6, 7, 8, 9}}));
    // A batch that is hidden but casts stays switched on and draws its shadow alone. It is off
    // only when it is neither seen nor casts.
    const auto expectSeen = [&](bool seen, bool casts) {
        EXPECT_EQ(renderer->on(), seen || casts);
        EXPECT_EQ(renderer->shadowCasting(), !casts ? ShadowCasting::off
                                             : seen ? ShadowCasting::on
                                                    : ShadowCasting::only);
    };
    expectSeen(true, true);
    // Going through false, true and false again tries the changes in both directions. Visibility
    // is set before the mesh is updated, so an update that forgot it would be noticed.
    for (const bool seen : {false, true, false})
        for (const bool casts : {false, true, false}) {
            call.setStaticBatchObjectVisible(api, 0, seen);
            call.updateStaticBatchBakeMesh(api, 0, 3, corners, spots, corners, colors, parts, 3, triangle, casts, 0, 1,
                                           0);
            expectSeen(seen, casts);
        }
    step();

    call.unpackBakedCombineMeshes(api);
    EXPECT_TRUE(shown(*things[0]));
    EXPECT_FALSE(shown(*things[1])) << "it was hidden before";
    EXPECT_FALSE(batch);
    // The number is 0 again, although 0 and 1 were given out before the unpacking.
    EXPECT_EQ(call.createStaticBatchMeshObject(api, 0, first, 1), 0) << "they are counted anew";
    call.unpackStaticBatchMesh(api, 0);
    // There is no batch 77; asking for it must do no harm, just as unpacking an empty one.
    call.unpackStaticBatchMesh(api, 77);
    world.release();
}

// What is merged is hidden, and nothing else.
TEST_F(Street, StaysWhereItCannotBeMerged) {
    World world(engine);
    auto things = build(world);
    const auto& statue = world.mesh({{turnedShape({{0, 2}, {0.5f, 0}}, 5)}, {}}); // which keeps no copy
    things.push_back(&world.instance(statue, "statue").at({0, 0, -2}));
    world.show();
    // The Undo is dropped on purpose of the test's path: the merge stands until revertBatch takes
    // it back.
    merge(things, kept);
    step(5);
    EXPECT_FALSE(shown(*things[0]));
    EXPECT_TRUE(shown(*things.back()));
    EXPECT_EQ(kept.sources.size(), things.size() - 1);

    // Bytes that are none show nothing.
    unsigned char garbage[] = {1, 2, 3};
    // Uses the same space as the merge before, so the wait below is for the moment when one
    // StaticSpace is left of the two.
    call.startBatchByBuffer(nullptr, space, garbage, 3, nullptr, 0);
    until([] { return findComponents<graphics::StaticSpace>().size() == 1; });
    call.startBatchByBuffer(nullptr, space, nullptr, 0, nullptr, 0);
    call.revertBatch(nullptr, space);
    EXPECT_TRUE(shown(*things[0]));
    // Nothing is left to revert here, and the call has to bear that.
    call.revertBatch(nullptr, space);
    world.release();
}

// A merge takes away their own pictures, and nothing else.
TEST_F(Street, LeavesThingsToTheirGame) {
    World world(engine);
    void* const api = nullptr;
    const auto things = build(world);
    world.show();
    const auto &house = *things[1], &hidden = *things[2], &replaced = *things[3];
    // A child of the house. It has to stay active during the merge, so merging may switch off the
    // renderer of the house but not its object.
    const auto sign = newObject("sign", objectOf(house));
    const Vector3 onHouse = camera->worldToScreen(house.pose().place);
    const auto pick = [&] {
        return graphics::Selector::objectAt({onHouse.x, onHouse.y}, render_host::eSpace::WorldSpace, {});
    };
    EXPECT_EQ(pick(), house.id());
    for (const bool ours : {false, true}) {
        // Culls each thing but the house, which has to stay pickable for the comparison.
        for (const Thing* const thing : things) call.updateObjectCulled(api, thing->id(), thing != &house, true);
        const Undo undo = ours ? merge(things, kept) : mergeByEngine(engine, things);
        step(5);
        if (ours) EXPECT_EQ(kept.sources.size(), things.size()) << "also those that were culled";
        EXPECT_FALSE(shown(house));
        EXPECT_TRUE(sign->active());
        EXPECT_EQ(pick(), -1);

        // While the merge stands, the game hides one thing, and releases another and makes it
        // again with the same id and guid. The undo has to follow these later wishes and not what
        // it found when merging.
        call.setObjectVisible(api, hidden.id(), false);
        call.releaseObject(api, {}, replaced.id());
        call.createBasicPrimitive(api, replaced.guid(), replaced.id(), kShapeBox, {}, {0, 0, 0, 1}, {1, 1, 1});
        EXPECT_TRUE(shown(replaced)) << "it is new";
        call.setObjectVisible(api, replaced.id(), false);
        undo();
        EXPECT_TRUE(shown(house));
        EXPECT_FALSE(shown(hidden));
        EXPECT_FALSE(shown(replaced));
        // Shows both again, so that the second round starts from the same state as the first.
        for (const Thing* const thing : {&hidden, &replaced}) call.setObjectVisible(api, thing->id(), true);
        EXPECT_TRUE(shown(hidden));
    }
    world.release();
}

TEST_F(Street, StandsInBakedLightHoweverItIsDrawn) {
    PathTracing::addLightmapResources();
    PathTracing::addSceneExtractor();
    World world(engine);
    const auto things = build(world);
    world.show();
    call.setObjectVisible(nullptr, things[1]->id(), false);
    // Prepares a scene from nothing at each call and counts its renderers, so the numbers before
    // and after a merge can be compared.
    const auto traced = [] {
        const auto manager = PathTracing::SceneManager::Create();
        manager->SetResourceAndExtractor(PathTracing::VolumetricLightmapResource::Resource(),
                                         loadAsset<PathTracing::SceneExtractor>("Settings/SceneExtractor"));
        manager->PrepareScene(false);
        return manager->Renderers.size();
    };
    const std::size_t single = traced();
    EXPECT_GE(single, things.size() - 1);
    for (const bool ours : {false, true}) {
        const Undo undo = ours ? merge(things, kept) : mergeByEngine(engine, things);
        step(5);
        EXPECT_FALSE(shown(*things[0]));
        // The count would change if merged things were left out for being hidden, or if the merged
        // mesh were added to them.
        EXPECT_EQ(traced(), single);
        undo();
    }
    world.release();
}

// The engine may have lost what it has kept, or wants it for changed things.
TEST_F(Street, CanBeMergedAgain) {
    World world(engine);
    const auto things = build(world);
    world.show();
    // The Undo of this merge is thrown away, so it still stands when the next one begins. The
    // things are then already hidden, and still the second merge has to give the same data.
    const int draws = [&] { return merge(things, kept), seen().draws; }();
    BakedScenery again;
    const Undo undo = merge(things, again);
    EXPECT_EQ(seen().draws, draws) << "it is there once";
    EXPECT_EQ(again.data, kept.data);
    undo();
    EXPECT_TRUE(shown(*things[0]));
    world.release();
}

// Packing many things takes longer than packing two, and the engine keeps what it hears last.
TEST_F(Street, IsKeptAsItWasMergedLast) {
    World world(engine);
    const auto things = build(world);
    world.show();
    // The last argument asks for the data alone, with nothing shown. The second request has less
    // to do and could be ready first, so the larger one must not overwrite it afterwards.
    mergeByUs(engine, space, things, kept, true);
    mergeByUs(engine, space, {things[0], things[1]}, kept, true);
    until([] { return findComponents<graphics::StaticSpace>().empty(); });
    EXPECT_EQ(kept.sources.size(), 2u);
    world.release();
}

// What was kept at an earlier visit stays when the place gets more things.
TEST_F(Street, GrowsAfterItWasKept) {
    World world(engine);
    const auto things = build(world);
    // The cut after eight things goes through the third house: its walls are among the old, its
    // roof and tree among the new.
    const std::vector<const Thing*> old(things.begin(), things.begin() + 8), more(things.begin() + 8, things.end());
    world.show();
    const Seen single = seen();
    const Undo former = merge(old, kept);
    step(5);
    former();
    // As at a later visit: the old things are hidden and come back from the kept data, while the
    // rest are merged on their own.
    for (const Thing* const thing : old) call.setObjectVisible(nullptr, thing->id(), false);
    comeBack(kept);
    BakedScenery added;
    const Undo undo = merge(more, added);
    const Seen both = seen();
    EXPECT_LT(difference(single.picture, both.picture), 0.01);
    // Brings back the same data a second time, which has to replace the first and not join it.
    comeBack(kept);
    EXPECT_EQ(seen().draws, both.draws) << "it is there once";
    undo();
    world.release();
}

// While it is unpacked, the game goes on.
TEST_F(Street, ComesBackAsTheGameWantsItMeanwhile) {
    World world(engine);
    const auto things = build(world);
    world.show();
    const Undo first = merge(things, kept);
    const int draws = seen().draws;
    first();
    const Seen single = seen();

    BakedScenery again;
    // Two rebuilds and a merge for one space follow each other without a wait. The later request
    // has to win, and after its undo neither rebuild may turn up.
    rebuild(engine, space, kept);
    rebuild(engine, space, kept);
    const Undo second = merge(things, again);
    until(isAllThere);
    EXPECT_EQ(seen().draws, draws) << "only the last of three is there";
    second();
    EXPECT_EQ(seen().draws, single.draws);

    again = {};
    mergeByUs(engine, space, things, again, true);
    until([&] { return !again.data.empty(); });
    EXPECT_EQ(again.data, kept.data);
    EXPECT_EQ(seen().draws, single.draws);
    EXPECT_TRUE(findComponents<graphics::StaticSpace>().empty()) << "it has nothing to show";

    // Undone in the same breath, before a frame has passed.
    rebuild(engine, space, kept)();
    again = {};
    mergeByUs(engine, space, things, again)();
    const sGuid elsewhere{5, 6, 7, 8};
    BakedScenery others;
    mergeByUs(engine, elsewhere, things, others);
    // The merge elsewhere was asked for later, so its arrival shows that there was time enough for
    // the one that was taken back. Without this wait an empty result would mean nothing.
    until([&] { return !others.data.empty(); });
    EXPECT_TRUE(again.data.empty()) << "what was taken back is not kept";
    call.revertBatch(nullptr, elsewhere);
    EXPECT_EQ(difference(single.picture, seen().picture), 0);

    mergeByUs(engine, space, things, again);
    world.release(); // the game is left
    step(5);
    EXPECT_TRUE(again.data.empty());
    call.revertBatch(nullptr, space);
}

} // namespace
