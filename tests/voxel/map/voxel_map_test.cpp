/*
 * Drives the map display inside the test engine, from the native map to the objects, meshes and
 * ray hits that come of it. A test gives spot types their look with show, fills and attaches a
 * map, and lets frames pass with step, since chunks are queued and built over several frames;
 * waiting counts those still to come and shown lists the objects on view. Several numbers rest on
 * chunks 8 cells wide, so that cell 20 lies in chunk 2.
 */
#include "native/engine/builders/material.h"
#include "native/engine/builders/voxels.h"
#include "render_host/start.h"
#include "settings/setting.h"
#include "stage/core/random.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/physics/ray_cast.h"
#include "support/test_engine.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/spot_definitions.h"
#include "voxel_test.h"

using namespace testing;
using stage::Vector3;

using VoxelMapTest = VoxelTest;

namespace {

std::vector<std::string> childrenOf(const char* path) {
    std::vector<std::string> names;
    for (const auto& child : stage::findObject(path)->children()) names.push_back(child->name);
    return names;
}

} // namespace

TEST_F(VoxelMapTest, ShowsOneChunkAFrameAndThenLetsGoOfTheMap) {
    const auto map = newMap(24);
    fill(map, {1, 1, 1}, {20, 2, 20}, ground);
    show(ground, square());
    attach(map);
    EXPECT_EQ(waiting(), 0); // they are asked for in the next frame
    step();
    // The frame just stepped has already built one chunk, hence the one on top. Cells 1 to 20
    // touch chunks 0 to 2 along x and z, so there are at least 3 * 3 = 9.
    const int all = waiting() + 1;
    EXPECT_GE(all, 9);
    for (int built = 1; built < all; ++built) {
        EXPECT_EQ(shown().size(), std::size_t(built));
        step();
    }
    EXPECT_EQ(waiting(), 0);
    EXPECT_EQ(shown().size(), std::size_t(all));

    fill(map, {1, 1, 1}, {20, 2, 20}, none); // to see this, the engine attaches it anew
    step(3);
    EXPECT_EQ(shown().size(), std::size_t(all));
    detach();
    EXPECT_THAT(shown(), IsEmpty());
}

TEST_F(VoxelMapTest, AChunkThatChangesAgainAndAgainHoldsUpNoOthers) {
    const auto map = newMap(40);
    fill(map, {0, 0, 0}, {39, 0, 39}, ground);
    show(ground, square());
    show(fence, square());
    attach(map);
    step();
    const int all = waiting() + 1;
    // Cell 16 is the first of chunk 2 and borders on chunk 1, in x and in z. As many frames pass
    // as there were chunks, one built in each: if the changing ones went first every time, the
    // others would still be waiting afterwards.
    for (int i = 0; i < all; ++i) {
        fill(map, {16, 1, 16}, {16, 1, 16}, i % 2 ? none : ground); // four of them meet there
        step();
    }
    fill(map, {38, 1, 38}, {38, 1, 38}, fence);
    // Left to do are at most the four chunks round the changing spot and the one with cell 38, 38
    // / 8 = 4: five, within six frames.
    step(6);
    EXPECT_EQ(waiting(), 0);
}

TEST_F(VoxelMapTest, AnEditorOpensMapsOneAfterTheOther) {
    const auto core = stage::findComponent<voxel::VoxelCore>();
    const auto definitions = stage::findComponent<voxel::SpotDefinitions>();
    definitions->AddSpotDefinition();
    definitions->spotDefinitions.back()->spotDefinitionName = "Grass1";
    show(0, square());
    core->InitVoxelCore();
    for (int i = 0; i < 3; ++i) {
        core->LoadVoxelMap();
        step(3);
        EXPECT_THAT(shown(), Not(IsEmpty()));
        EXPECT_THAT(childrenOf("Art"), ElementsAre("VoxelMapRoot"));
        core->DisposeVoxelMaps();
        step();
        EXPECT_THAT(shown(), IsEmpty());
    }
}

TEST_F(VoxelMapTest, MirroredPiecesFollowTheirMesh) {
    const auto mesh = square();
    auto& pieces = *voxel::CenterMeshes::Instance();
    const auto mirrored = pieces.GetOrCreateMirroredMesh(mesh);
    EXPECT_EQ(pieces.GetOrCreateMirroredMesh(mesh), mirrored);
    // The mirrored mesh is kept from call to call, so it has to follow a change of its source, or
    // 3 would not come back as -3.
    mesh->setPositions(std::vector(4, Vector3(3, 0, 0)));
    EXPECT_EQ(pieces.GetOrCreateMirroredMesh(mesh)->positions()[0], Vector3(-3, 0, 0));
}

TEST_F(VoxelMapTest, APieceWithoutItsMaterialCostsNoOther) {
    render_host::startRenderHost(app);
    TestEngine engine;
    std::vector<standin::VoxelMeshConfig> pieces(3);
    const char* const names[] = {"piece_0", "piece_1", "piece_2"};
    for (int i = 0; i < 3; ++i) {
        pieces[i].spotMeshName = names[i];
        pieces[i].meshes = {7};
        // Only the middle piece lacks its material: a loader that stops at the first failure would
        // lose piece 2 as well, and one that drops the whole definition would lose piece 0.
        pieces[i].materials = {i == 1 ? nullptr : standin::createMaterial(engine, {})};
    }
    void* const definition =
        standin::createVoxelSpotDefinition(engine, fence, standin::eVoxelSpotDefinitionType::CENTER, pieces);
    voxel::sVoxelRenderDelegate::loadVoxelSpotDefinition(engine::sVoxelSpotDefinition(definition));
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(voxel::CenterMeshes::Instance()->GetMeshConfig(fence, i, 0) != nullptr, i != 1) << i;
}

TEST_F(VoxelMapTest, TakesAwayAllMapsAtOnce) {
    const auto first = newMap(16), second = newMap(16);
    for (const auto& map : {first, second}) {
        fill(map, {1, 1, 1}, {14, 1, 14}, ground);
        attach(map);
        // Cells 1 to 14 lie in chunks 0 and 1 both ways, which makes four chunks a map. Two frames
        // for each leave some in the queue, so detach has to empty that as well as take the
        // objects away.
        step(2);
    }
    EXPECT_EQ(childrenOf("Art").size(), 3u); // and the level's own root
    EXPECT_GT(waiting(), 0);
    detach();
    EXPECT_THAT(childrenOf("Art"), ElementsAre("VoxelMapRoot"));
    EXPECT_EQ(waiting(), 0);
    detach();
    step();
    EXPECT_THAT(log.lines, Not(Contains(HasSubstr("destroyed object"))));
}

TEST_F(VoxelMapTest, LeavesOutWhatCannotBeDrawn) {
    const auto unreadable = square();
    unreadable->dropCopy();
    const auto twoParts = square();
    twoParts->setSubMeshCount(2);
    twoParts->setTriangles(std::vector<std::uint32_t>{0, 1, 2}, 1);
    const struct {
        const char* what;
        int type;
        stage::Asset<stage::Mesh> mesh;
        // What the tested piece alone should show: one object for each sub-mesh that has a
        // material. Ground simply goes without what is left over on either side, while a fence
        // with one material too many shows nothing.
        std::size_t materials, objects;
    } cases[] = {
        {"a mesh without a copy in memory", ground, unreadable, 1, 0},
        {"no mesh", ground, nullptr, 1, 0},
        {"more materials than sub-meshes", ground, square(), 2, 1},
        {"fewer", ground, twoParts, 1, 1},
        {"as many", ground, twoParts, 2, 2},
        {"more, for a piece in a cell", fence, square(), 2, 0},
        {"as many, for a piece in a cell", fence, twoParts, 2, 2},
    };
    for (const auto& [what, type, mesh, materials, objects] : cases) {
        SCOPED_TRACE(what);
        const auto map = newMap(4);
        fill(map, {1, 1, 1}, {1, 1, 1}, type);
        // The rock must show in each case, as the 1 in objects + 1, so that a bad piece costs only
        // itself.
        fill(map, {3, 1, 3}, {3, 1, 3}, rock);
        show(rock, square());
        std::vector<Material> own;
        while (own.size() < materials) own.push_back(stage::makeAsset<stage::Material>());
        show(type, mesh, own);
        attach(map);
        step(2);
        EXPECT_EQ(shown().size(), objects + 1);
        detach();
    }
}

TEST_F(VoxelMapTest, BeginsWithWhatIsNearestToTheCamera) {
    show(ground, square());
    const auto firstShown = [&] {
        const auto map = newMap(40);
        // Cells 2, 20 and 36 lie in chunks 0, 2 and 4. A single frame builds one of them, so the
        // object on view tells which came first.
        for (const int at : {2, 20, 36}) fill(map, {at, 2, at}, {at, 2, at}, ground);
        attach(map);
        step();
        const std::string chunk = shown().at(0)->parent()->name;
        detach();
        return chunk;
    };
    EXPECT_EQ(firstShown(), "Chunk (2, 0, 2)"); // without a camera, the middle
    const auto camera = stage::newObject("camera");
    camera->tag = "MainCamera";
    camera->add<stage::Camera>();
    camera->setPosition({39, 2, 39});
    EXPECT_EQ(firstShown(), "Chunk (4, 0, 4)");
}

TEST_F(VoxelMapTest, SplitsWhatIsTooLargeForOneMesh) {
    const auto chunkOf = [&](int second) {
        voxel::MeshConfigurations looks;
        // The argument counts vertices beyond the square's own four, so the two looks have 30000
        // and second vertices. Together 60000 still fit one mesh, while 60001 are split in two.
        // The keys 1 and 2 are what prefabIndex picks below.
        looks["1"] = {square(30000 - 4), {material()}};
        looks["2"] = {square(second - 4), {material()}};
        stage::findComponent<voxel::cornerMeshes>()->SetSpotType(ground, std::move(looks));
        const auto core = stage::findComponent<voxel::VoxelCore>();
        voxel::Chunk chunk(core, {{0, 0, 0}, {8, 8, 8}}, stage::findObject("Art"));
        std::vector<voxel::MeshInfo> pieces(2);
        pieces[0].prefabIndex = 1;
        pieces[1].prefabIndex = 2;
        for (auto& piece : pieces) piece.transform.mirrorOrRotation90 = voxel::MirrorOrRotation90::identity;
        chunk.SetMeshInfos(pieces);
        chunk.RegenerateMesh();
        const std::size_t objects = shown().size();
        chunk.DestroyAllCombinedGameObjects();
        return objects;
    };
    const auto map = newMap(8);
    attach(map);
    EXPECT_EQ(chunkOf(30000), 1u);
    EXPECT_EQ(chunkOf(30001), 2u);
}

TEST_F(VoxelMapTest, ShowsTheOutsideOfMirroredPieces) {
    show(fence, square());
    const auto map = newMap(8);
    attach(map);
    voxel::Chunk chunk(stage::findComponent<voxel::VoxelCore>(), {{0, 0, 0}, {8, 8, 8}}, stage::findObject("Art"));
    const auto hitFrom = [](float x) { return stage::castRay({{x, 0.5f, 0.5f}, {x < 0 ? 1.f : -1.f, 0, 0}}); };
    for (const bool mirrored : {false, true}) {
        voxel::MeshInfo piece{};
        piece.spotType = fence;
        piece.requireFlip = mirrored;
        piece.transform.mirrorOrRotation90 = voxel::MirrorOrRotation90::identity;
        // Mirroring along x puts the front on the other side. The same chunk is used again, so the
        // ray from -5 in the second round also shows that the first round's piece is gone.
        if (mirrored) piece.transform.mirrorOrRotation90.x = voxel::VoxelAxis::NX;
        chunk.SetMeshInfos({piece});
        chunk.RegenerateMesh();
        const auto hit = hitFrom(mirrored ? 5 : -5);
        ASSERT_TRUE(hit);
        EXPECT_EQ(hit->normal, Vector3(mirrored ? 1 : -1, 0, 0));
        EXPECT_FALSE(hitFrom(mirrored ? -5 : 5));
    }
}

TEST_F(VoxelMapTest, TakesNoMoreRoomForEachGame) {
    const auto things = [] {
        std::size_t objects = 0;
        for (const auto& root : stage::rootObjects())
            objects += root->componentsBelow<stage::Component>(true).size() + root->children().size();
        return objects + stage::memoryUses().size();
    };
    std::vector<std::size_t> after;
    for (int game = 0; game < 20; ++game) {
        const auto pieces = square(), rails = square();
        show(ground, pieces);
        show(fence, rails);
        const auto map = newMap(16);
        fill(map, {1, 1, 1}, {14, 1, 14}, ground);
        fill(map, {1, 2, 1}, {14, 2, 1}, fence);
        attach(map);
        step(6);
        // This leaves a mirrored copy of rails with CenterMeshes, which outlasts the game; it has
        // to go once rails is destroyed, or the count would grow with each round.
        voxel::CenterMeshes::Instance()->GetOrCreateMirroredMesh(rails);
        detach();
        for (const auto& mesh : {pieces, rails}) mesh->destroy(); // as the engine releases them
        step();
        after.push_back(things());
    }
    // The first game may set up things that stay for good, so the second is the measure.
    EXPECT_EQ(after.back(), after[1]);
}

// The engine attaches, changes and frees its maps at any time.
TEST_F(VoxelMapTest, LivesThroughWhateverTheEngineDoesWithItsMaps) {
    for (const std::uint64_t seed : {1, 2, 3, 4}) {
        stage::Random random(seed);
        std::vector<voxel::Native::Map> maps;
        show(ground, square());
        show(fence, square());
        for (int i = 0; i < 300; ++i) {
            const int what = random.between(0, 8), which = random.between(0, int(maps.size()));
            // Every branch that indexes maps comes after this one, which catches the empty list;
            // which has no valid value then and goes unused.
            if (what == 0 || maps.empty()) {
                maps.push_back(newMap(random.between(1, 30)));
            } else if (what == 1) {
                maps.erase(maps.begin() + which); // and it is freed
            } else if (what == 2) {
                attach(maps[std::size_t(which)]);
            } else if (what == 3) {
                detach();
            } else if (what == 4) {
                // Places may lie far outside, as a map can be 1 wide while x is 20, and the type
                // may be one that got no mesh.
                const stage::Int3 at{random.between(0, 30), random.between(0, 8), random.between(0, 30)};
                fill(maps[std::size_t(which)], at, at + stage::Int3{3, 1, 3}, random.between(-1, 4));
            } else {
                step();
            }
        }
        detach();
        step();
        EXPECT_THAT(shown(), IsEmpty());
        EXPECT_THAT(childrenOf("Art"), ElementsAre("VoxelMapRoot"));
    }
    // Severity 3 is plain information; an error would begin with 0 and a warning with 2.
    for (const std::string& line : log.lines) EXPECT_TRUE(line.starts_with("3 ")) << line;
}

// Who edits a map sees what somebody sees who opens it then.
TEST_F(VoxelMapTest, ShowsEditsAsIfTheMapWereNew) {
    const auto core = stage::findComponent<voxel::VoxelCore>();
    const auto verticesByChunk = [] {
        std::map<std::string, int> vertices;
        for (const auto& object : shown())
            vertices[object->parent()->name] += object->component<stage::MeshHolder>()->sharedMesh()->vertexCount();
        return vertices;
    };
    show(ground, square());
    show(fence, square());
    for (const std::uint64_t seed : {1, 2, 3}) {
        stage::Random random(seed);
        const auto map = newMap(20);
        // edited works on the native map that map owns, so its edits are in what is saved below,
        // and map has to stay alive as long as edited is used.
        const auto edited = std::make_shared<voxel::VoxelMap>(core, map->get());
        core->SetCurrentVoxelMap(edited);
        for (int i = 0; i < 200; ++i) {
            const stage::Int3 at{random.between(0, 20), random.between(0, 8), random.between(0, 20)};
            edited->EnableSpot(at, random.between(0, 2) ? ground : fence);
            if (random.between(0, 5) == 0) step();
        }
        // x and z run to 8, one cell past chunk 0, because spots there can reach across the
        // border. The last i, 647, gives 8, 7, 8.
        for (int i = 0; i < 9 * 8 * 9; ++i)
            edited->DisableSpot({i % 9, i / 9 % 8, i / 9 / 8}); // a chunk and its border
        // Edits are sent with a frame, so waiting may still be 0 before the first step; asking
        // first could end the loop too early.
        do step();
        while (waiting());
        const auto seen = verticesByChunk();
        EXPECT_FALSE(seen.contains("Chunk (0, 0, 0)"));
        detach();
        const stage::Bytes stored = voxel::Native::save_voxel_map(map).ToByteArray();
        const auto opened = voxel::Native::load_voxel_map(stored.data(), unsigned(stored.size()), types.data(),
                                                          unsigned(types.size()), {8, 8, 8});
        attach(opened);
        do step();
        while (waiting());
        EXPECT_EQ(seen, verticesByChunk()) << seed;
        detach();
    }
}

TEST_F(VoxelMapTest, SendsTheLastEditOfEachSpotOnceAFrame) {
    const auto core = stage::findComponent<voxel::VoxelCore>();
    const auto definitions = stage::findComponent<voxel::SpotDefinitions>();
    for (const char* name : {"Grass1", "Rock1"}) {
        definitions->AddSpotDefinition();
        definitions->spotDefinitions.back()->spotDefinitionName = name;
    }
    // Set before the map is made: width 8 leaves x 0 to 7, so the edit at x 8 below is refused,
    // and logged at once, ahead of the next frame.
    stage::findComponent<voxel::levelGenerator>()->width = 8;
    core->InitVoxelCore();
    core->LoadVoxelMap();
    voxel::VoxelMap& map = *core->GetCurrentVoxelMap();
    EXPECT_EQ(map.GetSpotTypeBySpotCoord({0, 0, 0}), -1); // not before the frame is over
    step();
    EXPECT_EQ(map.GetSpotTypeBySpotCoord({0, 0, 0}), 0);
    EXPECT_EQ(map.GetSpotTypeBySpotCoord({7, 3, 7}), 1);

    // Two edits of one spot within a frame, in both orders: on then off must end empty, off then
    // on must end as type 1.
    map.EnableSpot({1, 5, 1}, 1);
    map.DisableSpot({1, 5, 1});
    map.DisableSpot({0, 0, 0});
    map.EnableSpot({0, 0, 0}, 1);
    map.EnableSpot({8, 0, 0}, 1);
    EXPECT_EQ(log.lines.back(), "0 Failed to EnabledSpot(): spot coord is out of bounds!");
    step();
    EXPECT_FALSE(map.IsSpotEnabled({1, 5, 1}));
    EXPECT_EQ(map.GetSpotTypeBySpotCoord({0, 0, 0}), 1);

    const auto hit = map.Raycast({0, 20, 0}, {0, -1, 0}, 500, -1, false);
    EXPECT_TRUE(hit.did_impact);
    EXPECT_EQ(hit.impact_tile_coords.ToVector3Int(), (stage::Int3{0, 0, 0}));
}
