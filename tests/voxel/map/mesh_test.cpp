/*
 * Checks how piece meshes are found, joined and shown. The first tests take single steps: reading
 * piece names, sharing normals, simplifying meshes and turning masks. The others use the fixture,
 * which offers a map, a scene and a log: they register meshes or templates for a type, fill spots,
 * attach the map and look at the objects or draws that come out. Settings such as the render mode
 * or whether meshes are kept are made before the map is attached, since they decide what gets
 * built.
 */
#include "settings/setting.h"
#include "stage/graphics/frame_draws.h"
#include "stage/scene/copy.h"
#include "voxel/map/bit_mask.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/mesh_clean_up.h"
#include "voxel/map/mesh_combine.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/map/string_utils.h"
#include "voxel/map/upper_face_mesh_generator.h"
#include "voxel/map/voxel_edge_line_renderer.h"
#include "voxel_test.h"

using namespace testing;
using stage::Vector3;
using voxel::NormalSolver::VertexKey;

using VoxelMeshTest = VoxelTest;

namespace {

// Looks up, from (0, 0, 0) on, with so many squares a side. Each has vertices of its own.
stage::Asset<stage::Mesh> floorOf(int side, float slope = 0) {
    const auto mesh = stage::makeAsset<stage::Mesh>();
    std::vector<Vector3> positions;
    std::vector<stage::Vector2> uv;
    std::vector<std::uint32_t> indices;
    for (int x = 0; x < side; ++x)
        for (int z = 0; z < side; ++z) {
            const auto first = std::uint32_t(positions.size());
            // Goes round the square so that the triangles 0 1 2 and 0 2 3 both face up.
            for (const auto& [right, far] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
                const float atX = float(x + right), atZ = float(z + far);
                // With a slope the floor folds along its middle: for side 8 and slope -0.5 the
                // height is -2 at x = 0, 0 at x = 4 and -2 again at x = 8.
                positions.push_back({atX, slope * std::abs(atX - float(side / 2)), atZ});
                // The texture coordinates follow the position evenly, so they can be worked out
                // again for whatever vertices a simplified mesh keeps.
                uv.push_back({atX / 4, atZ / 4});
            }
            for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(first + corner);
        }
    mesh->setPositions(positions);
    mesh->setNormals(std::vector(positions.size(), Vector3::up));
    mesh->setTangents(std::vector(positions.size(), stage::Vector4{1, 0, 0, 1}));
    mesh->setUv(0, uv);
    mesh->setTriangles(indices);
    return mesh;
}

// Half the upward part of each cross product is the triangle's area as seen from above. A slope
// doesn't change it, and a triangle that faces down is subtracted, so a flipped one shows up as a
// loss.
float areaOf(const stage::Mesh& mesh) {
    const auto positions = mesh.positions();
    const auto indices = mesh.indices();
    float area = 0;
    for (std::size_t i = 0; i < indices.size(); i += 3) {
        const Vector3 first = positions[indices[i]];
        area += cross(positions[indices[i + 1]] - first, positions[indices[i + 2]] - first).y / 2;
    }
    return area;
}

} // namespace

TEST(VoxelNames, TellWhichPieceIsMeant) {
    // An empty meshId marks a name that must be refused. The number has to follow an underscore
    // and may be followed by one more with a single letter; spaces round the number are dropped.
    const struct {
        const char *name, *meshId;
        int number;
        char subtype;
    } cases[] = {
        {"Wall_007", "7", 7, 0}, {"Wall_3_b", "3_b", 3, 'b'}, {"a_b_ 12 ", "12", 12, 0}, {"Wall_-4", "-4", -4, 0},
        {"Wall", "", -1, 0},     {"Wall_x", "", -1, 0},       {"Wall_3_bc", "", -1, 0},  {"7", "", -1, 0},
        {"_", "", -1, 0}};
    for (const auto& [name, meshId, number, subtype] : cases) {
        // These start with values that no case expects, which shows that a refused name also
        // overwrites them: with an empty id, -1 and 0.
        std::string id = "former";
        int found = 5;
        char letter = 'z';
        EXPECT_EQ(voxel::StringUtils::TryParseMeshID(name, id), *meshId != 0) << name;
        EXPECT_EQ(voxel::StringUtils::TryParsePrefabIDAndSubtypeID(name, found, letter), *meshId != 0) << name;
        EXPECT_THAT(std::tuple(id, found, letter), FieldsAre(meshId, number, subtype)) << name;
    }
    // The brackets may be there or not, as the next line shows, but too few numbers or a word
    // among them throws.
    EXPECT_EQ(voxel::StringUtils::StringToVector3("(1.5, 2, -3)"), Vector3(1.5f, 2, -3));
    EXPECT_EQ(voxel::StringUtils::StringToQuaternion("0,0,1,0"), (stage::Quaternion{0, 0, 1, 0}));
    for (const char* bad : {"", "(1, 2)", "1, x, 3", "("})
        EXPECT_THROW(voxel::StringUtils::StringToVector3(bad), stage::FormatError) << bad;
}

TEST(VoxelNormals, AreSharedWherePiecesMeet) {
    EXPECT_EQ(VertexKey({1.001f, 0.125f, 0.375f}), VertexKey({1.004f, 0.12f, 0.38f}));
    EXPECT_FALSE(VertexKey({1.004f, 0, 0}) == VertexKey({1.006f, 0, 0}));

    const auto floor = floorOf(1);
    const auto wall = stage::Matrix4::trs({1, 0, 0}, stage::Quaternion::euler(0, 0, -90)); // looks along x
    // The wall hangs down from the floor's edge at x = 1, so the two meet at (1, 0, 0) and (1, 0,
    // 1).
    const stage::MeshPart parts[] = {{floor}, {floor, 0, wall}};
    const auto shared = voxel::NormalSolver::RecalculateNormals(parts);
    const auto normalAt = [&](const Vector3& place) { return shared.find(VertexKey(place)); };
    // Corners count as often as triangles use them: here twice each, there once.
    ASSERT_TRUE(normalAt({1, 0, 1}));
    // Here the floor's normal counts twice and the wall's once, so the sum (1, 2, 0) is scaled to
    // about (0.45, 0.89, 0). That is why both limits below are 0.4.
    EXPECT_NEAR(length(*normalAt({1, 0, 1})), 1, 1e-5);
    EXPECT_GT(normalAt({1, 0, 1})->x, 0.4f);
    EXPECT_GT(normalAt({1, 0, 1})->y, 0.4f);
    EXPECT_FALSE(normalAt({0, 0, 0})); // its own alone

    // The same floor mirrored in height looks down, so the normals cancel out. The result has to
    // be a zero vector and not the outcome of a division by a length of 0.
    const stage::MeshPart opposite[] = {{floor}, {floor, 0, stage::Matrix4::trs({}, {}, {1, -1, 1})}};
    EXPECT_EQ(*voxel::NormalSolver::RecalculateNormals(opposite).find(VertexKey({0, 0, 0})), Vector3());
}

TEST(VoxelCleanUp, KeepsTheOutlineAndTheLook) {
    // A flat floor of side 8 needs no more than the 32 points of its outline; the ridge is allowed
    // one more.
    const struct {
        const char* what;
        int side;
        float slope;
        int atMost;
    } cases[] = {{"flat", 8, 0, 4 * 8}, {"with a ridge", 8, -0.5f, 4 * 8 + 1}, {"a single square", 1, 0, 4}};
    for (const auto& [what, side, slope, atMost] : cases) {
        SCOPED_TRACE(what);
        const auto mesh = floorOf(side, slope);
        const float area = areaOf(*mesh);
        // Joins equal vertices within the mesh itself, so 256 become 81 for side 8. The
        // simplifying below works on that result and returns a mesh of its own.
        voxel::removeOverlapedVertex(*mesh, "floor");
        EXPECT_EQ(mesh->vertexCount(), (side + 1) * (side + 1));
        const auto simple = voxel::simplifyMesh(*mesh, "floor");
        EXPECT_LE(simple->vertexCount(), atMost);
        EXPECT_FLOAT_EQ(areaOf(*simple), area);
        EXPECT_EQ(simple->bounds(), mesh->bounds());
        const auto positions = simple->positions();
        const auto uv = simple->uv(0);
        for (std::size_t i = 0; i < positions.size(); ++i)
            EXPECT_EQ(uv[i], stage::Vector2(positions[i].x / 4, positions[i].z / 4));
    }
}

TEST(VoxelMasks, TurnAndSwap) {
    using namespace voxel::bitMask;
    // Masks have eight bits, and what leaves at one end comes back at the other: 10000001 becomes
    // 00000011.
    EXPECT_EQ(RotateLeft(0x81, 1), 0x03);
    EXPECT_EQ(RotateRight(0x81, 1), 0xC0);
    EXPECT_EQ(RotateLeft(0x35, 8), 0x35);
    // Exchanges one bit at place 3 with one at place 7. If both are set, as in the next line,
    // nothing changes.
    EXPECT_EQ(SwapBits(0x08, 3, 7, 1), 0x80);
    EXPECT_EQ(SwapBits(0x88, 3, 7, 1), 0x88);
    // 00001010 turned six places to the right gives 00101000. Turning it two to the left would do
    // the same, but the count goes to the right.
    EXPECT_EQ(GetClockWiseBitRotationCount(0x28, 0x0A), 6);
    LogRecorder log;
    // One set bit can't become two by turning, so the answer is -1 and a line in the log.
    EXPECT_EQ(GetClockWiseBitRotationCount(0x01, 0x03), -1);
    EXPECT_EQ(log.lines.back(), "2 bitMask:1 is not a rotated version of originalBitMask:3");
}

TEST_F(VoxelMeshTest, LookUpFallsBackToWhatIsThere) {
    auto& centers = *voxel::CenterMeshes::Instance();
    centers.SetMeshConfig(fence, {{"12", {square(), {}}}, {"12_a", {nullptr, {}}}});
    // The entry for the letter exists, so it is the one returned even though it has no mesh. Only
    // a letter without an entry, like c below, falls back to the plain number.
    EXPECT_FALSE(centers.GetMeshConfig(fence, 12, 'a')->mesh);
    EXPECT_TRUE(centers.GetMeshConfig(fence, 12, 'c')->mesh);
    EXPECT_EQ(centers.GetMeshConfig(fence, 13, 0), nullptr);
    EXPECT_EQ(log.lines.back(), "0 Failed to get mesh with spotType: 2, prefabId: 13, subtypeId: ");

    auto& corners = *stage::findComponent<voxel::cornerMeshes>();
    // Ground has no meshes of its own here, so its lookup goes on to those of the base type. An id
    // that is missing there as well gives null.
    corners.baseModuleSpotType = rock;
    corners.SetSpotType(rock, {{"4", {square(), {}}}});
    EXPECT_TRUE(corners.GetMeshConfiguration(ground, "4"));
    EXPECT_EQ(corners.GetMeshConfiguration(ground, "5"), nullptr);

    const auto mesh = square();
    const auto mirrored = centers.GetOrCreateMirroredMesh(mesh);
    // The mirrored mesh is made once for each mesh and then handed out again.
    EXPECT_EQ(centers.GetOrCreateMirroredMesh(mesh), mirrored);
    EXPECT_EQ(mirrored->normals()[0], Vector3(1, 0, 0));
    EXPECT_THAT(mirrored->indices(), ElementsAre(2, 0, 1, 3, 0, 2));
}

TEST_F(VoxelMeshTest, TakesTemplatesFromTheFolderOfADefinition) {
    // Registers a template whose mesh sits in a child called `part`, or in the root itself if
    // there is none. The offset (1, 2, 3) is there to be found again in the part's matrix.
    const auto add = [](const std::string& name, const char* part, const stage::Asset<stage::Mesh>& mesh) {
        stage::addAsset(typeid(stage::Template), "Spots/Ground/" + name, [=] {
            const auto root = stage::newTemplate(name);
            const auto object = part ? stage::newObject(part, root.get()) : stage::Ref(root.get());
            object->setLocalPosition({1, 2, 3});
            object->add<stage::MeshHolder>()->setSharedMesh(mesh);
            object->add<stage::MeshRenderer>()->setSharedMaterial(material());
            return std::make_shared<stage::Template>(root);
        });
    };
    voxel::SpotDefinition definition;
    definition.resourceFolder = R"({"guid": "1", "path": "Assets/Resources/Spots/Ground"})";
    // The template's name gives the piece its number, 4, and the part's name gives the mesh its
    // id, 9. The two are looked up separately below.
    add("Corner_4", "Part_9", square());
    add("Corner_5_b", nullptr, nullptr);
    add("Unnamed", nullptr, square());

    auto& corners = *stage::findComponent<voxel::cornerMeshes>();
    corners.LoadCornerPrefabs(ground, definition);
    const auto* const parts = corners.TryGetPrefabInfos(ground, 4, 0);
    ASSERT_TRUE(parts);
    ASSERT_EQ(parts->size(), 1u);
    EXPECT_EQ(parts->at(0).meshID, "9");
    EXPECT_EQ(parts->at(0).GetTRSMatrix().point({}), Vector3(1, 2, 3));
    EXPECT_TRUE(corners.GetMeshConfiguration(ground, "9"));
    // A piece without a mesh is still known, with an empty list of parts. Asked for without its
    // letter it isn't known at all, so the fallback doesn't lead from the plain number to a
    // letter.
    EXPECT_TRUE(corners.TryGetPrefabInfos(ground, 5, 'b')->empty());
    EXPECT_FALSE(corners.TryGetPrefabInfos(ground, 5, 0));
    EXPECT_THAT(log.lines, Contains("0 Prefab: 'Unnamed' has invalid naming convention!"));

    auto& centers = *voxel::CenterMeshes::Instance();
    // Center pieces are read from the template's root. Corner_4 has its mesh in a child and is
    // therefore reported, while this one has it where it is looked for.
    add("Corner_6", nullptr, square());
    centers.LoadCenterPrefabs(fence, definition);
    EXPECT_TRUE(centers.GetMeshConfig(fence, 6, 0));
    EXPECT_THAT(log.lines, Contains("0 Prefab: Corner_4 failed to get MeshFilter component."));
    // Several templates of the folder carry this material, but the list has it once.
    EXPECT_THAT(*centers.TryGetMaterialsBySpotType(fence), ElementsAre(material()));
}

// What an editor's scene has beyond a player's.
TEST_F(VoxelMeshTest, KeepsMeshesInAnEditor) {
    settings::setting().OnlyPlayer = false;
    const auto map = newMap(8);
    fill(map, {1, 1, 1}, {5, 1, 5}, ground);
    show(ground, square());
    attach(map);
    // The map hears of edits a frame after they were made, so one frame would be too few.
    step(2);
    const auto object = shown().at(0);
    const auto mesh = object->component<stage::MeshHolder>()->sharedMesh();
    EXPECT_TRUE(mesh->readable());
    // A copied object gets a mesh of its own with the same content, so changing one leaves the
    // other as it was.
    const auto twin = stage::copy(object)->component<stage::MeshHolder>()->sharedMesh();
    EXPECT_FALSE(twin == mesh);
    EXPECT_EQ(twin->vertexCount(), mesh->vertexCount());
    EXPECT_EQ(twin->bounds(), mesh->bounds());
}

TEST_F(VoxelMeshTest, KeepsThoseOfPlayersForWhoeverReadsThem) {
    show(ground, square());
    for (const bool kept : {false, true}) {
        // Has to be set before the map is attached, as the meshes are built in the steps after
        // that.
        stage::ofApp<voxel::KeptMeshes>().all = kept;
        const auto map = newMap(8);
        fill(map, {1, 1, 1}, {5, 1, 5}, ground);
        attach(map);
        step(2);
        EXPECT_EQ(shown().at(0)->component<stage::MeshHolder>()->sharedMesh()->readable(), kept);
        // Without this, the objects of the first round would still be in the scene when the second
        // one looks at them.
        detach();
    }
}

TEST_F(VoxelMeshTest, SimplifiesAndDropsPartsOfAChunk) {
    settings::setting().OnlyPlayer = false;
    const auto map = newMap(8);
    attach(map);
    const auto other = stage::makeAsset<stage::Material>();
    show(ground, floorOf(2));
    show(rock, floorOf(1), {other});
    voxel::Chunk chunk(stage::findComponent<voxel::VoxelCore>(), {{0, 0, 0}, {8, 8, 8}}, stage::findObject("Art"));
    std::vector<voxel::MeshInfo> pieces;
    // Three floors of 2 by 2 side by side make one of 6 by 2. The rock above them has another
    // material and so gets an object of its own.
    for (const float x : {0, 2, 4})
        pieces.push_back({ground, 1, 0, 0, 0, {{x, 0, 0}, voxel::MirrorOrRotation90::identity}});
    pieces.push_back({rock, 1, 0, 0, 0, {{0, 1, 0}, voxel::MirrorOrRotation90::identity}});
    chunk.SetMeshInfos(pieces);
    chunk.RegenerateMesh();
    ASSERT_EQ(shown().size(), 2u);
    const auto meshOf = [](std::size_t object) {
        return shown()[object]->component<stage::MeshHolder>()->sharedMesh();
    };
    const float area = areaOf(*meshOf(0));
    // Three pieces of four squares with four vertices each, 48, as joining alone merges nothing.
    // The full grid of 7 by 3 has 21 points, so ending below that takes more than merging equal
    // ones.
    EXPECT_EQ(meshOf(0)->vertexCount(), 3 * 4 * 4);
    chunk.SimplifyChunkMeshes();
    EXPECT_LT(meshOf(0)->vertexCount(), 7 * 3); // the points of the grid
    EXPECT_FLOAT_EQ(areaOf(*meshOf(0)), area);

    // The second material belongs to no object and is simply passed over.
    chunk.DestroyDirtyCombinedGameObjects({other, stage::makeAsset<stage::Material>()});
    EXPECT_EQ(shown().size(), 1u);
    EXPECT_EQ(shown()[0]->component<stage::MeshRenderer>()->sharedMaterial(), material());
}

TEST_F(VoxelMeshTest, DrawsInstancesOfThePartsOfCornerTemplates) {
    stage::findComponent<voxel::levelGenerator>()->renderMode = voxel::VoxelRenderMode::Instanced;
    stage::addAsset(typeid(stage::Template), "Spots/Rock/Corner_1", [] {
        const auto root = stage::newTemplate("Corner_1");
        root->add<stage::MeshHolder>()->setSharedMesh(square());
        root->add<stage::MeshRenderer>()->setSharedMaterial(material());
        return std::make_shared<stage::Template>(root);
    });
    voxel::SpotDefinition definition;
    definition.resourceFolder = R"({"guid": "2", "path": "Resources/Spots/Rock"})";
    stage::findComponent<voxel::cornerMeshes>()->LoadCornerPrefabs(rock, definition);

    const auto map = newMap(8);
    fill(map, {1, 1, 1}, {1, 1, 1}, rock); // one piece, turned into each of eight corners
    const auto core = stage::findComponent<voxel::VoxelCore>();
    core->SetCurrentVoxelMap(std::make_shared<voxel::VoxelMap>(core, map->get()));
    // Drops what earlier frames have drawn, so that the list holds the draws of this one update.
    stage::frameDraws().clear();
    core->onUpdate();
    ASSERT_EQ(stage::frameDraws().size(), 1u);
    const stage::FrameDraw& draw = stage::frameDraws()[0];
    EXPECT_EQ(draw.material, material());
    ASSERT_EQ(draw.placements.size(), 8u);
    // Piece 1 is made for a spot half a step below its point on each axis. Wherever a placement
    // has turned it, that place must come out as the filled spot (1, 1, 1).
    for (const stage::Matrix4& place : draw.placements)
        EXPECT_EQ(place.point(Vector3::one / -2), Vector3::one) << "the piece is made for a spot on that side";
    // The pieces stand at 0.5 and 1.5 on each axis, so they lie 1 apart, and the bounds reach 1
    // further in all.
    EXPECT_EQ(draw.bounds->size(), Vector3(2, 2, 2));
    EXPECT_THAT(shown(), IsEmpty());
}

TEST_F(VoxelMeshTest, LaysFacesOnBuildings) {
    constexpr std::string_view buildings = R"([{"name": "house", "spot_definition_type": {"Center": "Building"}},
        {"name": "stairs", "spot_definition_type": {"Center": "Stairs"}}])";
    const auto map = voxel::Native::new_voxel_map(5, 5, {8, 8, 8}, buildings.data(), unsigned(buildings.size()));
    // Two houses side by side at height 3. The stairs next to them are no building, and the house
    // at height 2 lies lower; neither gets a face.
    fill(map, {1, 3, 2}, {2, 3, 2}, 0);
    fill(map, {3, 3, 2}, {3, 3, 2}, 1);
    fill(map, {1, 2, 4}, {1, 2, 4}, 0);
    attach(map);
    const auto faces = stage::findObject("VoxelLevel")->add<voxel::UpperFaceMeshGenerator>();
    // Before onStart() has run there is nothing to put the faces on, so the call just logs and
    // returns.
    faces->GenerateUpperFaceMesh();
    EXPECT_EQ(log.lines.back(), "0 Failed to find upper face mesh!");
    faces->onStart();
    faces->GenerateUpperFaceMesh();
    const auto shownFaces = stage::findObject("/Art/UpperFaceMesh");
    ASSERT_TRUE(shownFaces);
    const auto mesh = shownFaces->component<stage::MeshHolder>()->sharedMesh();
    // One square of four vertices for each of the two upper houses.
    EXPECT_EQ(mesh->vertexCount(), 8);
    // The spots reach half a step beyond their centres, so the top is at 3.5; the faces lie 0.001
    // above it.
    EXPECT_EQ(mesh->bounds(), stage::Bounds::between({0.5f, 3.501f, 1.5f}, {2.5f, 3.501f, 2.5f}));
    EXPECT_EQ(mesh->normals()[0], Vector3::up);
}

TEST_F(VoxelMeshTest, EdgeLinesFollowTheLevelUntilTheyGo) {
    const auto& dirty = stage::findComponent<voxel::levelGenerator>()->onVoxelEdgeLineDirty;
    const auto object = stage::newObject("lines");
    object->add<voxel::VoxelEdgeLineRenderer>();
    // The renderer begins to listen in its first frame and not when it is added.
    step();
    EXPECT_EQ(dirty.listeners().size(), 1u);
    stage::findComponent<voxel::levelGenerator>()->onVoxelEdgeLineDirty();
    EXPECT_EQ(log.lines.back(), "3 Voxel edge line renderer updated!");
    stage::destroy(object);
    // The event belongs to the generator, which outlives the renderer. A listener left behind
    // would be called for an object that is gone.
    EXPECT_TRUE(dirty.empty());
}

TEST_F(VoxelMeshTest, LevelCountsCellsAndPointsBetweenThem) {
    const auto level = stage::findComponent<voxel::levelGenerator>();
    // Five cells a side: 4 + 4 * 5 + 9 * 25 = 249. Points number one more a side, so the same
    // coordinate gives 4 + 4 * 6 + 9 * 36 = 352.
    EXPECT_EQ(level->GetSpotIdByCoords({4, 9, 4}), 249);
    EXPECT_EQ(level->GetVPointIdByCoords({4, 9, 4}), 352);
    EXPECT_EQ(level->GetChunkCoordBySpotCoord({13, 5, 6}), (stage::Int3{2, 0, 1}));
    EXPECT_EQ(level->GetChunkCoordByVPointCoord({13, 5, 6}), (stage::Int3{1, 0, 0}));
    // Cells run from 0 to 4, so 5 is the first one outside.
    EXPECT_FALSE(level->IsInBounds({5, 0, 0}));
    EXPECT_EQ(level->GetVoxelMapRoot()->parent()->name, "Art");
}
