// What serves the editor, or will: its camera, voxel objects, and which piece fits which neighbours.
#include "editor_test.h"
#include "support/temporary_folder.h"
#include "voxel/editor/procedural_generation.h"
#include "voxel/editor/voxel_objects.h"
#include "voxel/map/folder_info.h"
#include "voxel/map/grass_manager.h"
#include "voxel/map/level_generator.h"
#include <sstream>

using testing::IsEmpty;
using namespace voxel;
using stage::Key;
using stage::Vector3;

namespace {

// The base fixture is built before this body runs, so the core is already there to carry the two
// managers. The tests then reach them through their Instance().
struct EditorTools : EditorTest {
    EditorTools() {
        core->object()->add<GrassManager>();
        core->object()->add<VoxelObjectManager>();
    }
    Vector3 eye() const { return camera->object()->position(); }
};

} // namespace

TEST_F(EditorTools, TheCameraFliesDragsZoomsAndTurns) {
    // Unturned, the camera looks along z, so a move ahead shows in z alone and can be checked by
    // number.
    camera->object()->setPlacement({0, 5, 0}, {});
    platform.input.turnWheel(3);
    step();
    EXPECT_EQ(eye(), Vector3({0, 5, 1})) << "one step, however far the wheel was turned";
    platform.input.movePointer({-5, 0});
    platform.input.turnWheel(3);
    step();
    EXPECT_EQ(eye(), Vector3({0, 5, 1})) << "outside the window";
    platform.input.movePointer({100, 100});

    press(Key::rightButton);
    press(Key('w'));
    EXPECT_NEAR(eye().z, 1.1f, 1e-4f);
    // The key w is still down, so this frame adds 0.4 where the last one added 0.1: shift makes
    // the flight four times as fast.
    press(Key::leftShift);
    EXPECT_NEAR(eye().z, 1.5f, 1e-4f);
    press(Key('q')), press(Key('e')); // together they lead down
    EXPECT_LT(eye().y, 5);
    platform.input.movePointer({100, 200});
    step();
    EXPECT_LT(camera->object()->forward().y, 1.01f);
    EXPECT_GT(camera->object()->forward().y, 0.1f) << "looks up where the pointer goes up";
    platform.input.letGo();
    step();

    hit(Key('2'));
    for (const Key turns : {Key::leftAlt, Key::rightShift}) {
        pointAt({3, 3, 3});
        const float away = distance(eye(), {3, 3, 3});
        press(turns), press(Key::leftButton);
        // Ten frames with the button down and the pointer still would be enough for a box to
        // begin, if the editor took the press for its own.
        step(10);
        EXPECT_EQ(&editor->CurrentState(), &editor->spotAddingState) << "draws no box meanwhile";
        // No frame runs between this move and the release, so the turn has to take in a move that
        // arrives together with the end of the drag.
        platform.input.movePointer({700, 300});
        release(Key::leftButton);
        EXPECT_NE(eye(), Vector3({3, 20, 3}));
        EXPECT_NEAR(distance(eye(), {3, 3, 3}), away, 1e-3f) << "round the spot under the pointer";
        // The dot product of two unit vectors is 1 when they point the same way, so the camera
        // still faces the spot it went round.
        EXPECT_NEAR(dot(camera->object()->forward(), normalized(Vector3{3, 3, 3} - eye())), 1, 1e-4f);
        release(turns);
    }
}

TEST_F(EditorTools, TheMiddleButtonTakesTheMapAlongWithThePointer) {
    platform.input.movePointer({640, 360});
    for (const float height : {5.f, 30.f}) {
        // Looking down at 45 degrees from (6, h, 6 - h), the line of sight meets height 0 at (6,
        // 0, 6), for 5 as for 30. Only the distance differs, and with it how far the camera must
        // travel for the same drag.
        camera->object()->setPlacement({6, height, 6 - height}, stage::Quaternion::euler(45, 0, 0));
        step();
        const Vector3 point = editor->GetRaycastResult().impact_position;
        press(Key::middleButton);
        platform.input.movePointer({700, 500});
        release(Key::middleButton);
        // The world point that was under the pointer before the drag is projected again and must
        // lie where the pointer ended, within a tenth of a pixel.
        const Vector3 now = camera->worldToScreen(point);
        EXPECT_NEAR(now.x, 700, 0.1f) << height;
        EXPECT_NEAR(now.y, 500, 0.1f) << height;
        // The next height has to start its drag from the same place on the screen.
        platform.input.movePointer({640, 360});
    }
}

TEST_F(EditorTools, TheCameraTurnsAsFarAsThePointerMoves) {
    press(Key::rightButton);
    // Moves the pointer by 20 pixels, runs one frame of the given length and returns the angle
    // between the old and the new line of sight.
    const auto turnIn = [this](double frame) {
        const Vector3 before = camera->object()->forward();
        platform.input.movePointer(platform.input.pointer() + stage::Vector2{20, 0});
        // Steps the app itself, since the fixture's step() takes no frame length.
        app.step(frame);
        return angle(before, camera->object()->forward());
    };
    const float quick = turnIn(0.01);
    // Without this, a camera that doesn't turn at all would pass the comparison below.
    EXPECT_GT(quick, 1);
    // This frame is thirty times as long, so a turn multiplied by frame time would come out thirty
    // times as wide.
    EXPECT_NEAR(turnIn(0.3), quick, 0.01f) << "however few pictures there are";
}

TEST_F(EditorTools, VoxelObjectsAreMadeWrittenAndRead) {
    // Grass objects are numbered from 1 in the order of this list. With two entries, 1 and 2 are
    // taken and 0 and 3 refused; the lowest 32-bit number is refused too, though subtracting 1
    // from it would overflow.
    const auto& grass = GrassManager::Instance();
    for (const char* name : {"tuft", "bush"})
        grass->grassList.push_back(stage::makeAsset<stage::Template>(stage::newTemplate(name)));
    const auto& objects = VoxelObjectManager::Instance();
    ASSERT_TRUE(objects->CreateVoxelObject(7, "VoxelObject_Grass_1", {1, 0.5f, -2}, {}));
    ASSERT_TRUE(objects->CreateVoxelObject(7, "VoxelObject_Grass_2", {}, {}));
    for (const char* number : {"3", "0", "-2147483648"})
        EXPECT_FALSE(objects->CreateVoxelObject(7, "VoxelObject_Grass_" + std::string(number), {}, {}));
    EXPECT_FALSE(objects->CreateVoxelObject(7, "Lantern", {}, {}));
    EXPECT_TRUE(grass->GetGrassSpotIDs().contains(7));

    std::stringstream text;
    levelGenerator::instance()->WriteVoxelObjects(text);
    EXPECT_EQ(text.str(), "2\n"
                          "7^VoxelObject_Grass_1^(1.0000, 0.5000, -2.0000)/(0.0000, 0.0000, 0.0000, 1.0000)\n"
                          "7^VoxelObject_Grass_2^(0.0000, 0.0000, 0.0000)/(0.0000, 0.0000, 0.0000, 1.0000)\n");
    int spot = 0;
    std::string type;
    Vector3 position;
    stage::Quaternion rotation;
    // The failed call still uses up its line, so the next one reads the first object.
    EXPECT_FALSE(VoxelObjectManager::TryParseVoxelObject(text, spot, type, position, rotation)); // the count
    EXPECT_TRUE(VoxelObjectManager::TryParseVoxelObject(text, spot, type, position, rotation));
    EXPECT_EQ(spot, 7);
    EXPECT_EQ(type, "VoxelObject_Grass_1");
    EXPECT_EQ(position, Vector3({1, 0.5f, -2}));
    // The carriage return before the line's end must not spoil the last number, and numbers
    // without decimals are read as well.
    std::istringstream fromWindows("8^VoxelObject_Grass_2^(1, 2, 3)/(0, 0, 0, 1)\r\n");
    EXPECT_TRUE(VoxelObjectManager::TryParseVoxelObject(fromWindows, spot, type, position, rotation));
    EXPECT_EQ(rotation, stage::Quaternion());
    // A line without the separators gives false, but one that has them and holds a bad number
    // throws.
    std::istringstream damaged("x^y^(1, 2, 3)/(0, 0, 0, 1)");
    EXPECT_THROW(VoxelObjectManager::TryParseVoxelObject(damaged, spot, type, position, rotation), stage::FormatError);

    // The list now holds types 1, 2 and 2. Deleting the type of its first entry leaves the two
    // others, so entry 0 is then a 2.
    objects->CreateVoxelObject(7, "VoxelObject_Grass_2", {}, {});
    // The name is taken from an entry that this call removes. If it is handed over by reference,
    // it must not be read after that entry is gone.
    objects->DeleteVoxelObjectsOfType(7, objects->GetVoxelObjectsDict().at(7)[0].GetVoxelObjectType());
    EXPECT_EQ(objects->GetVoxelObjectsCount(), 2);
    EXPECT_EQ(objects->GetVoxelObjectsDict().at(7)[0].GetVoxelObjectType(), "VoxelObject_Grass_2");
}

TEST(ProceduralGeneration, APieceServesAllTurnsOfItsMask) {
    ProceduralGenerationData data;
    // A quarter turn moves a mask by two of its eight bits. 0b11 gives four masks, 0b01010101
    // turns into itself and gives one, and 0b1100 is already a turn of the first: five in all.
    data.prefabID2BitMask = {{1, 0b11}, {2, 0b01010101}, {3, 0b1100}};
    data.Init();
    EXPECT_EQ(data.configurationData.size(), 5u);
    EXPECT_EQ(data.GetSceneConfigData(0b110000)->rotationNum, 2);
    EXPECT_EQ(data.GetSceneConfigData(0b1100)->baseOrderByte, 0b11) << "the first one stays";
    EXPECT_EQ(data.GetSceneConfigData(0b1), nullptr);

    ProceduralGenerationData doors;
    doors.centerType = CenterType::ROLL_UP_DOORS;
    // Doors are mirrored instead of turned: bits 3 and 7 change places. 0b1000 therefore also
    // gives 0b10000000, while 0b1 has neither bit and stays single, which makes three.
    doors.prefabID2BitMask = {{1, 0b1}, {2, 0b1000}};
    doors.Init();
    EXPECT_EQ(doors.configurationData.size(), 3u);
    EXPECT_TRUE(doors.GetSceneConfigData(0b10000000)->requireFlip);
    // The masks are still there from the first call, so for doors Init() can run only once on the
    // same data.
    EXPECT_THROW(doors.Init(), stage::KeyTaken);

    EXPECT_EQ(SpotRegion("Grass1", {{1, 4, 2}, {0, 3, 9}}).GetMinY(), 3);
}

TEST_F(AppTest, AMovedFolderIsFoundByItsId) {
    const TemporaryFolder folder;
    platform.facts.persistentFolder = folder.path();
    stage::writeText(folder / "folder_changes.txt", "other Assets/Resources/X\nf1 Assets/Resources/New place\n");
    stage::addAsset(typeid(stage::TextAsset), "New place/a",
                    [] { return std::make_shared<stage::TextAsset>("found"); });
    // Builds the JSON in which a folder is stored. The id is f1 each time and only the path
    // varies.
    const auto load = [](const char* path) {
        return StringExtensions::LoadFolder<stage::TextAsset>(R"({"guid": "f1", "path": ")" + std::string(path) +
                                                              "\"}");
    };
    ASSERT_EQ(load("Assets/Resources/Old place").size(), 1u);
    EXPECT_EQ(load("Assets/Resources/Inner/Resources/New place")[0]->text, "found");
    // Without a Resources folder in the path nothing is loaded, even though the id is listed among
    // the moved ones.
    EXPECT_THAT(load("Assets/New place"), IsEmpty());
    // The slash before the last folder is kept; a path without a slash leaves nothing.
    EXPECT_EQ(StringExtensions::WithoutLastFolder("a/b/c"), "a/b/");
    EXPECT_EQ(StringExtensions::WithoutLastFolder("a"), "");
}
