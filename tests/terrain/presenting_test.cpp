/*
 * Follows terrain volumes through their life, from show() over steps to release(), by their mesh
 * heights, mesh versions, handles and log lines. Several tests dig through the voxel library
 * directly, and the meshes have to follow in the next steps without being told. The tests on
 * levels of detail add up edges or areas of the triangles that are drawn, because a hole or an
 * overlap shows in the sum. The last two repeat or shuffle whole lives of terrains and look for
 * what remains.
 */
#include "stage/graphics/camera.h"
#include "stage/graphics/start.h"
#include "support/random_play.h"
#include "terrain/volumes/octree_node.h"
#include "terrain/volumes/terrain_volume_generator.h"
#include "terrain_test.h"

namespace {

using namespace terrain;
using stage::Vector3;
using testing::Contains;
using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

TEST_F(TerrainTest, GroundIsThereAtOnceAndWaterSoonAfter) {
    const Object object = show(entity());
    EXPECT_EQ(object->name, "Terrain");
    const auto ground = volume(object), water = volume(object, "Terrain Water Volume");
    // No step has run yet, so show() itself has made these four meshes. The water gets its own in
    // the steps below, and isGenerating() stays true until then.
    EXPECT_TRUE(ground->isMeshSyncronized());
    EXPECT_THAT(meshes(ground->object()), SizeIs(4));
    EXPECT_THAT(meshes(water->object()), IsEmpty());
    EXPECT_TRUE(TerrainManager::Instance()->isGenerating());
    EXPECT_EQ(volumes["setVolumeHandle"], ground->data()->volumeHandle());
    EXPECT_EQ(volumes["setVolumeWaterHandle"], water->data()->volumeHandle());

    step(3); // the first takes the meshes away
    EXPECT_THAT(meshes(ground->object()), SizeIs(4));
    EXPECT_THAT(meshes(water->object()), SizeIs(4));
    EXPECT_FALSE(TerrainManager::Instance()->isGenerating());
    // New ground covers the water.
    EXPECT_EQ(heights(ground->object()), std::set{0.5f});
    EXPECT_EQ(heights(water->object()), std::set{-0.5f});
}

TEST_F(TerrainTest, GroundThatCannotBeOpenedLeavesTheEngineAlone) {
    void* const hills = entity();
    // This has to come between entity() and show(): the component is there by now, and its
    // database has not been opened yet.
    engine->set(component, "memoryDataBase", nullptr);
    const Object object = show(hills);
    EXPECT_THAT(log.lines, Contains(HasSubstr("Failed to open voxel database")));
    EXPECT_EQ(engine->get(component, "size").as<int>(), 40);
    // Asked with contains(), because [] would add the very entry that must not be there.
    EXPECT_FALSE(volumes.contains("setVolumeHandle"));
    step(3);
    EXPECT_THAT(meshes(object), SizeIs(4)) << "the water's";
    EXPECT_FALSE(TerrainManager::Instance()->isGenerating());
}

TEST_F(TerrainTest, NothingIsWrittenIntoMemoryThatIsTooSmall) {
    // A side of 20 has 21 voxels, so 9261 are needed and there is room for 1000. Ground takes
    // eight bytes for each voxel and water one, so 8000 and 1000 bytes are searched below for
    // anything that was written.
    constexpr int side = 20, room = 1000; // of 21 * 21 * 21
    void* const hills = entity(side, room, room);
    const auto* memory = engine->get(component, "memoryDataBase").as<const std::uint8_t*>();
    const auto* water = engine->get(component, "waterMemoryDataBase").as<const std::uint8_t*>();
    const Object object = show(hills);
    step(3);
    EXPECT_THAT(std::span(memory, room * 8), Each(0));
    EXPECT_THAT(std::span(water, room), Each(0));
    EXPECT_THAT(meshes(object), IsEmpty());
    EXPECT_TRUE(volumes.empty());
}

TEST_F(TerrainTest, HiddenTerrainComesBackAsItWas) {
    const Object object = show(entity());
    step(3);
    const auto before = meshes(object);
    call.setObjectVisible(api, 1, false);
    step();
    // A hidden volume stays open, so its handle still answers. After release() the same call
    // throws.
    EXPECT_NO_THROW(TerrafelDLL::GetEnclosingRegion(volumes["setVolumeHandle"]));
    call.setObjectVisible(api, 1, true);
    step();
    EXPECT_EQ(meshes(object), before);
    EXPECT_TRUE(volume(object)->isMeshSyncronized());

    release();
    EXPECT_THROW(TerrafelDLL::GetEnclosingRegion(volumes["setVolumeHandle"]), TerrafelException);
}

TEST_F(TerrainTest, WhatTheEngineDigsIsShownWhereItWasDug) {
    const Object object = show(entity());
    step(3);
    std::map<stage::Mesh*, std::uint32_t> before;
    for (const auto& mesh : meshes(object)) before[mesh.get()] = mesh->version();
    // A strength of -1 digs. The brush reaches from -10 to -6 in x and z, which is within a single
    // ground mesh, so a second changed mesh would mean that more was made anew than was dug.
    TerrafelDLL::AddOrSubtractTerrainVolume(volumes["setVolumeHandle"], {{-8, 0, -8}, 2, 2, -1});
    step();
    int changed = 0;
    for (const auto& mesh : meshes(object)) changed += mesh->version() != before[mesh.get()];
    EXPECT_EQ(changed, 1);
}

TEST_F(TerrainTest, LargeEditsTakeSomeFrames) {
    const Object object = show(entity(160));
    const auto ground = volume(object);
    step();
    ASSERT_TRUE(ground->isMeshSyncronized());
    TerrafelDLL::GenerateFloor(volumes["setVolumeHandle"], -1, 1, 3, 0); // 25 meshes, of which 16 fit into a frame
    step();
    EXPECT_FALSE(ground->isMeshSyncronized());
    // After one frame 16 meshes are new and 9 are old, so both heights are there. A floor of 3 has
    // its surface at 2.5, half a voxel lower.
    EXPECT_EQ(heights(ground->object()), (std::set{0.5f, 2.5f}));
    step();
    EXPECT_TRUE(ground->isMeshSyncronized());
    EXPECT_EQ(heights(ground->object()), std::set{2.5f});
}

class LevelsOfDetail : public TerrainTest {
protected:
    // A ground that is flat at first, and somebody who looks at it.
    void showGround(int side) {
        void* const hills = entity(side);
        engine->set(component, "minimumLodLevel", 8);
        eye = stage::newObject("camera")->add<stage::Camera>()->object();
        eye->tag = "MainCamera";
        ground = volume(show(hills));
        ground->object()->component<VolumeRenderer>()->setLodThreshold(1);
    }
    // Visits the triangles that are drawn, in the world, and counts their meshes.
    std::size_t eachTriangle(auto visit) const {
        std::size_t meshes = 0;
        for (const auto& renderer : ground->object()->componentsBelow<stage::MeshRenderer>()) {
            // Renderers that are switched off hold meshes that are not drawn at present. The
            // number of the others changes with the levels, so the tests use it as proof that any
            // level has changed.
            if (!renderer->enabled()) continue;
            ++meshes;
            const auto mesh = renderer->object()->component<stage::MeshHolder>()->sharedMesh();
            std::vector<Vector3> places;
            for (const Vector3& place : mesh->positions())
                places.push_back(renderer->object()->localToWorld().point(place));
            const auto corners = mesh->indices();
            for (std::size_t i = 0; i < corners.size(); i += 3)
                visit(std::array{places[corners[i]], places[corners[i + 1]], places[corners[i + 2]]});
        }
        return meshes;
    }

    // The levels depend on where this camera is, so tests move it to make them change.
    Object eye;
    stage::Ref<Volume> ground;
};

// Somebody digs and builds while he walks about. Ground is closed when each side of a triangle is a side of another as
// well, the other way round; but for those at its border. So all of them add up to nothing.
TEST_F(LevelsOfDetail, MeetWithoutAHoleInAnyFrame) {
    constexpr int side = 140;
    showGround(side);
    RandomPlay random(7);
    const auto near = [&] { return float(random.below(31) - 15); };
    const auto numberOf = [](const Vector3& place) {
        std::uint64_t number = 1;
        // Coordinates count in steps of 1/256, so corners of neighbouring meshes have to agree
        // that closely. Each one is mixed into the number made from those before it, so the same
        // values in another order give another number.
        for (const float part : {place.x, place.y, place.z})
            number = (number ^ std::uint64_t(std::int64_t(part * 256))) * 0x9E3779B97F4A7C15 ^ number >> 29;
        return number;
    };
    std::set<std::size_t> counts;
    for (int frame = 0; frame < 30; ++frame) {
        // Walks from x -80, z -60 to x 36, z 27, so the eye begins outside the ground, which ends
        // at 70.
        const Vector3 at{float(frame) * 4 - 80, near(), float(frame) * 3 - 60};
        eye->setPosition(at);
        TerrafelDLL::AddOrSubtractTerrainVolume(
            volumes["setVolumeHandle"], {{at.x + near(), 0, at.z + near()}, 5, 5, random.below(2) ? 1.f : -1.f});
        step();
        std::uint64_t open = 0;
        counts.insert(eachTriangle([&](const std::array<Vector3, 3>& corners) {
            for (int i = 0; i < 3; ++i) {
                const Vector3 &a = corners[i], &b = corners[(i + 1) % 3];
                // Leaves out an edge when both its ends lie on the same border, at 70 or -70,
                // where no neighbour can close it.
                if ((a.x == b.x && std::abs(a.x) == side / 2) || (a.z == b.z && std::abs(a.z) == side / 2)) continue;
                const std::uint64_t from = numberOf(a), to = numberOf(b);
                // With from and to exchanged this gives the same value with the opposite sign, so
                // an edge that is used once each way adds nothing. An edge without its partner, or
                // with one that runs the same way, leaves a remainder. Unsigned numbers wrap, so
                // large products cancel exactly as well.
                open += from * (to >> 32) - to * (from >> 32);
            }
        }));
        ASSERT_EQ(open, 0) << "frame " << frame;
    }
    // If one level were drawn throughout, the sums above would say nothing about the seams between
    // levels.
    EXPECT_GT(counts.size(), 2) << "no level has changed";
}

// So much changes that it takes some frames, and meanwhile the eye is somewhere else. Seen from above, there is ground
// everywhere, and just once.
TEST_F(LevelsOfDetail, LeaveNothingOutWhileMeshesAreMade) {
    constexpr int side = 190;
    showGround(side);
    eye->setPosition({-90, 0, -90});
    step(2);
    TerrafelDLL::GenerateFloor(volumes["setVolumeHandle"], -9, 1, -4, 0);
    int frames = 0;
    std::set<std::size_t> counts;
    do {
        eye->setPosition({float(frames) * 30 - 60, 0, 0});
        step();
        double area = 0;
        counts.insert(eachTriangle([&](const std::array<Vector3, 3>& corners) {
            // Half the y of the cross product is the area of the triangle as seen from above. The
            // whole has to be 190 * 190 = 36100: a hole makes it less, ground drawn on two levels
            // makes it more, and upright walls add nothing.
            area += cross(corners[1] - corners[0], corners[2] - corners[0]).y / 2;
        }));
        ASSERT_EQ(area, side * side) << "frame " << frames;
    } while (++frames < 6);
    EXPECT_TRUE(ground->isMeshSyncronized());
    EXPECT_GT(counts.size(), 1) << "no level has changed";
}

TEST_F(LevelsOfDetail, FollowSomebodyWhileAGameDigsAllTheTime) {
    showGround(140);
    eye->setPosition({-70, 0, -70});
    step(2);
    // The two steps with the eye at the opposite corner have left this corner far away and coarse.
    // The digging at -6 then brings new work in each of the four frames, and the finer meshes here
    // must get their turn all the same.
    eye->setPosition({65, 0, 65});
    for (int frame = 0; frame < 4; ++frame) { // where many nodes meet
        TerrafelDLL::AddOrSubtractTerrainVolume(volumes["setVolumeHandle"],
                                                {{-6, 0, -6}, 5, 5, frame % 2 ? 1.f : -1.f});
        step();
    }
    double area = 0;
    eachTriangle([&](const std::array<Vector3, 3>& corners) {
        if (distance(corners[0], eye->position()) < 9)
            area = std::max<double>(area, length(cross(corners[1] - corners[0], corners[2] - corners[0])) / 2);
    });
    // Half of a cell that is one wide: 1 * 1 / 2. Cells two wide would give triangles of 2.
    EXPECT_EQ(area, 0.5) << "it is as coarse as it was from far away";
}

TEST_F(TerrainTest, AVolumeThatTheEngineDeletedIsToldOnce) {
    const Object object = show(entity());
    step(3);
    const unsigned handle = volumes["setVolumeHandle"];
    // The terrain is not told of this and comes upon a dead handle in its next steps. Three of
    // them may add just one line to the log, not one each.
    TerrafelDLL::DeleteVolume(handle, false, true);
    log.lines.clear();
    step(3);
    EXPECT_THAT(log.lines, SizeIs(1));

    // Another takes its place, also in a game.
    const auto other =
        TerrafelDLL::NewEmptyTerrainVolume({{-8, -8, -8}, {8, 8, 8}}, "other", WritePermissions::ReadWrite, 32);
    // A floor of 4 has its surface at 3.5. The first ground was at 0.5, so the height tells which
    // volume is shown.
    TerrafelDLL::GenerateFloor(other, -1, 1, 4, 0);
    engine->callbacks().ssMirelApi.editorUpdateVolume(nullptr, int(other), int(volumes["setVolumeWaterHandle"]));
    step(3);
    const Object ground = volume(object)->object();
    EXPECT_EQ(heights(ground), std::set{3.5f});
    step();
    const auto renderers = ground->componentsBelow<stage::MeshRenderer>();
    EXPECT_TRUE(std::ranges::any_of(renderers, [](const auto& each) { return each->enabled(); }));
}

TEST_F(TerrainTest, NothingStaysBehind) {
    stage::startGraphics(app); // for materials
    // Keeps the meshes and materials of all rounds until the end, so that their holders can still
    // be counted. The one holder that is allowed then is this vector.
    std::vector<stage::Asset<stage::SharedAsset>> assets;
    const auto objects = [] { return stage::findComponents<stage::Component>(true).size(); };
    const auto once = [&] {
        const Object object = show(entity());
        step(3);
        EXPECT_GT(render_host::RenderManager::Instance()->TerrainBlockCount(), 8);
        for (const auto& holder : object->componentsBelow<stage::MeshHolder>(true))
            assets.push_back(holder->sharedMesh());
        for (const auto& renderer : object->componentsBelow<VolumeRenderer>()) assets.push_back(renderer->material());
        release();
        step();
    };
    // Two rounds run before the objects are counted, so whatever is made once and kept is already
    // among them. The 18 that follow may add nothing.
    once();
    once();
    const auto before = objects();
    for (int i = 0; i < 18; ++i) once();
    EXPECT_EQ(objects(), before);
    EXPECT_EQ(render_host::RenderManager::Instance()->TerrainBlockCount(), 0);
    EXPECT_THAT(assets, Each(testing::Property(&stage::Asset<stage::SharedAsset>::holders, 1)));
}

// Two terrains, shown, hidden, changed and released in any order, also by an editor.
TEST_F(TerrainTest, GamesMayDoWhatTheyLike) {
    stage::startGraphics(app);
    for (unsigned seed = 1; seed <= 24; ++seed) {
        // Odd seeds play as a game and even ones as an editor.
        settings::setting().OnlyPlayer = seed % 2;
        RandomPlay random(seed);
        const auto& general = engine->callbacks().ssMirelApi;
        std::map<int, void*> shown;
        for (int i = 0; i < 150; ++i) {
            const int id = 1 + random.below(2), number = random.below(41) - 4;
            switch (random.below(12)) {
            case 0:
            case 1:
                // A terrain that is shown already is left as it is, so an id is never shown twice
                // without a release in between.
                if (!shown.try_emplace(id).second) break;
                // Dividing and multiplying by 2 makes the side even: -4 gives 4, 7 gives 14 and 36
                // gives 44.
                shown[id] = entity(8 + number / 2 * 2);
                engine->set(component, "minimumLodLevel", number);
                show(shown[id], id);
                break;
            case 2:
                if (shown.erase(id)) release(id);
                break;
            case 3:
                call.setObjectVisible(api, id, number % 2);
                break;
            case 4:
                if (!shown.empty()) general.editorTerrainGenerate(nullptr, 4, 2, 2);
                break;
            case 5:
                general.editorTerrainClear(nullptr);
                break;
            case 6:
                general.initTerrainUsingMaterial(nullptr, number, -number);
                break;
            case 7:
                general.editorTerrainSolidActive(nullptr, number % 2);
                general.editorTerrainWaterActive(nullptr, number % 3);
                break;
            case 8:
                TerrainManager::isRunning(number % 2);
                break;
            case 9:
                // Before any volume has been told, [] gives 0 here, and number need not be the
                // handle of any water.
                general.editorUpdateVolume(nullptr, int(volumes["setVolumeHandle"]), number);
                break;
            default:
                foundation::SandboxBehaviourManager::Instance().Update();
                step();
            }
        }
        // The play can end with terrains still shown. Once they are released, a single step has to
        // bring the block count to 0, whatever came before.
        for (const auto& [id, entity] : shown) release(id);
        step();
        EXPECT_EQ(render_host::RenderManager::Instance()->TerrainBlockCount(), 0);
    }
}

} // namespace
