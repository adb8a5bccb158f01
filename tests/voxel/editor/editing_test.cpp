// The editor as its user has it: mouse and keyboard on a map.
#include "editor_test.h"
#include "stage/core/random.h"
#include "stage/graphics/image_codec.h"
#include "stage/physics/ray_cast.h"
#include <fstream>

using stage::Int3;
using stage::Key;

namespace {

// Adds views from the front and pictures to the common fixture, whose `pointAt` looks straight
// down and so cannot reach the side of a wall.
struct Editing : EditorTest {
    // From the front, so that the pointer is over it.
    void lookAtWall(Int3 spot) {
        // Six before the map's edge, looking along z. The pointer is not moved: it has to be in
        // the middle of the screen, where `pointAt` leaves it. The z of `spot` plays no part; the
        // first thing on the line through x and y is hit.
        camera->object()->setPlacement({float(spot.x), float(spot.y), -6}, {});
        step();
    }
    // Into the folder that SCREENS names.
    void savePicture(const std::string& name) {
        // Without the variable nothing is drawn or written, so ordinary runs save the time.
        const char* const folder = std::getenv("SCREENS");
        if (!folder) return;
        // The fixture's camera draws no layer at all, which would give an empty picture. The mask
        // stays changed for the rest of the test.
        camera->cullingMask = ~0u;
        step(30);
        std::ofstream(folder + ("/" + name + ".png"), std::ios::binary)
            << stage::textOf(stage::toPng(*stage::captureScreen()));
    }
};

} // namespace

// The map begins with grass on its floor, and a block of rock from (2, 1, 2) to (4, 3, 4).

TEST_F(Editing, AClickPutsASpotBeforeTheFaceAndCanBeTakenBack) {
    // Slots are chosen by number key, and the fixture has bricks in the third. The spot under the
    // pointer is floor at height 0, so the new one belongs at height 1.
    hit(Key('3')); // bricks
    ASSERT_EQ(&editor->CurrentState(), &editor->spotAddingState);
    pointAt({8, 0, 1});
    click();
    EXPECT_EQ(typeAt({8, 1, 1}), type("Brick1"));
    EXPECT_EQ(typeAt({8, 2, 1}), -1);
    hit(Key('z'));
    press(Key::leftAlt);
    platform.input.press(Key::leftButton); // all in one frame
    platform.input.release(Key::leftButton);
    release(Key::leftAlt);
    step();
    EXPECT_EQ(typeAt({8, 1, 1}), -1) << "that one was for the camera";
    // Works only because the click with Alt put nothing down: a new change would have taken the
    // place of the one to be redone.
    hit(Key('y'));

    press(Key::leftButton);
    pointAt({9, 0, 1});
    release(Key::leftButton);
    EXPECT_EQ(typeAt({9, 1, 1}), -1) << "pressed on one spot, released over another";

    // Takes back the brick at (8, 1, 1), which shows that the press and release on different spots
    // left no step of their own in the history.
    hit(Key('z'));
    EXPECT_EQ(typeAt({8, 1, 1}), -1);
    hit(Key('y'));
    EXPECT_EQ(typeAt({8, 1, 1}), type("Brick1"));
    hit(Key('y')); // there is nothing more
    // The key of the slot in hand puts it down again.
    hit(Key('3'));
    EXPECT_EQ(&editor->CurrentState(), &editor->defaultState);
    click();
    EXPECT_EQ(typeAt({8, 2, 1}), -1);
}

// The history belongs to one map. The rock is put exactly where the brick was on the map before,
// so a step left over would remove it.
TEST_F(Editing, NothingIsTakenBackOnAnotherMap) {
    hit(Key('3'));
    pointAt({3, 3, 3});
    click();
    core->LoadVoxelMap();
    core->GetCurrentVoxelMap()->EnableSpot({3, 4, 3}, type("Rock1"));
    hit(Key('z'));
    EXPECT_EQ(typeAt({3, 4, 3}), type("Rock1"));
}

TEST_F(Editing, ABlockThatGaveWayComesBack) {
    hit(Key('3'));
    // The spot around the camera is itself the target here, so the brick takes the place of the
    // rock and is not put beside it. Undoing must then bring the rock back, not leave a hole.
    camera->object()->setPosition({3, 2, 3}); // inside of the rock
    click();
    EXPECT_EQ(typeAt({3, 2, 3}), type("Brick1"));
    hit(Key('z'));
    EXPECT_EQ(typeAt({3, 2, 3}), type("Rock1"));
    hit(Key('y'));
    EXPECT_EQ(typeAt({3, 2, 3}), type("Brick1"));
}

TEST_F(Editing, HoldingTheButtonFillsABox) {
    hit(Key('2'));
    pointAt({7, 0, 1});
    press(Key::leftButton);
    // Ten frames of holding turn the press into a long one, and a click's tool into a box.
    step(10);
    ASSERT_EQ(&editor->CurrentState(), &editor->multiSpotAddingState);
    pointAt({9, 0, 2});
    release(Key::leftButton);
    const int rock = type("Rock1"), grass = type("Grass1");
    // Looks one spot beyond the box on all sides: of the 5 x 4 checked, the 3 x 2 from (7, 1) to
    // (9, 2) are rock.
    for (int x = 6; x <= 10; ++x)
        for (int z = 0; z <= 3; ++z)
            EXPECT_EQ(typeAt({x, 1, z}), x >= 7 && x <= 9 && z >= 1 && z <= 2 ? rock : -1) << x << ", " << z;

    // Over another one, half of it.
    hit(Key('1'));
    // Begins on free floor and ends over the rock of the first box. Both spots lie at height 1, so
    // one is new and the other replaced.
    pointAt({8, 0, 3});
    press(Key::leftButton);
    step(10);
    pointAt({8, 0, 2});
    release(Key::leftButton);
    EXPECT_EQ(typeAt({8, 1, 2}), grass);
    // One step takes back the whole box, and each spot gets what it had: rock at z = 2, nothing at
    // z = 3.
    hit(Key('z'));
    EXPECT_EQ(typeAt({8, 1, 2}), rock) << "what was there before";
    EXPECT_EQ(typeAt({8, 1, 3}), -1);
    hit(Key('z'));
    EXPECT_EQ(typeAt({8, 1, 2}), -1);
    // Two steps forward again, in their first order, so the grass comes last and wins.
    hit(Key('y'));
    hit(Key('y'));
    EXPECT_EQ(typeAt({8, 1, 2}), grass);
}

TEST_F(Editing, ABoxBeginsWhereTheButtonWentDown) {
    // The order matters: the second round erases the row that the first has laid, at the same
    // spots.
    for (const auto& [tool, expected] : {std::pair(Key('2'), type("Rock1")), {Key('`'), -1}}) {
        hit(tool);
        pointAt({8, 0, 9});
        press(Key::leftButton);
        pointAt({10, 0, 9}); // at once, before it is a long press
        step(10);
        release(Key::leftButton);
        // Puts the tool down, so that the next round starts with nothing in hand.
        hit(tool);
        for (int x = 8; x <= 10; ++x) EXPECT_EQ(typeAt({x, 1, 9}), expected) << x;
    }
}

TEST_F(Editing, TheSpaceBarGivesABoxItsHeight) {
    hit(Key('2'));
    pointAt({8, 0, 8});
    press(Key::leftButton);
    step(10);
    // From here on the pointer sets the height and no longer the floor plan. Looking at height 3
    // gives a column from 1 to 3, still at z = 8, where it began.
    hit(Key::space);
    camera->object()->setPlacement({8, 3, -6}, {}); // from the front
    step();
    release(Key::leftButton);
    EXPECT_EQ(typeAt({8, 3, 8}), type("Rock1"));
    EXPECT_EQ(typeAt({8, 4, 8}), -1);
    EXPECT_EQ(typeAt({8, 3, 7}), -1);
}

TEST_F(Editing, ErasesSpotsAndBoxes) {
    hit(Key('`'));
    ASSERT_EQ(&editor->CurrentState(), &editor->spotRemovingState);
    // The top of the rock. The spot under the pointer goes, while adding would take the one before
    // its face.
    pointAt({3, 3, 3});
    click();
    EXPECT_EQ(typeAt({3, 3, 3}), -1);
    EXPECT_NE(typeAt({3, 2, 3}), -1);
    hit(Key('z')); // cannot be taken back
    EXPECT_EQ(typeAt({3, 3, 3}), -1);

    // From corner to corner over the top layer, with the hole from the click in its middle; a spot
    // that is empty already must not stop the box.
    pointAt({2, 3, 2});
    press(Key::leftButton);
    step(10);
    pointAt({4, 3, 4});
    release(Key::leftButton);
    for (int x = 2; x <= 4; ++x)
        for (int z = 2; z <= 4; ++z) EXPECT_EQ(typeAt({x, 3, z}), -1);
    // The box stays one layer high: the rock below it is untouched.
    EXPECT_NE(typeAt({2, 2, 2}), -1);
    hit(Key('`'));
    EXPECT_EQ(&editor->CurrentState(), &editor->defaultState);
}

TEST_F(Editing, APressThatEndsBesideTheMapLeavesNothingBehind) {
    hit(Key('2'));
    pointAt({8, 0, 1});
    press(Key::leftButton);
    // Still looking down, but far beside the map, so the release meets no spot at all.
    camera->object()->setPosition({100, 20, 100});
    release(Key::leftButton);
    // Longer than a long press takes. Had the press not been forgotten, a box would begin now.
    step(20);
    EXPECT_EQ(&editor->CurrentState(), &editor->spotAddingState);
    pointAt({8, 0, 1});
    EXPECT_EQ(typeAt({8, 1, 1}), -1);
}

TEST_F(Editing, SubtypesAreChosenWithTheSlot) {
    // The fourth slot holds the fence. The key goes round its subtypes: A, B, none, and A again.
    hit(Key('4'));
    const char letters[] = {'A', 'B', '\0', 'A'};
    for (const char letter : letters) {
        hit(Key('v'));
        EXPECT_EQ(toolbar->GetSubtypeId(), letter);
    }
    // Another slot starts without a subtype; the one chosen for the fence does not carry over.
    hit(Key('1'));
    EXPECT_EQ(toolbar->GetSubtypeId(), '\0');
    hit(Key('v')); // has none
    EXPECT_EQ(toolbar->GetSubtypeId(), '\0');

    hit(Key('4'));
    pointAt({8, 0, 1});
    toolbar->subtypeImageIndex = 64; // beyond what a character with a sign holds
    click();
    // Which subtype comes out is left open; what counts is that the click still puts something
    // there.
    EXPECT_NE(typeAt({8, 1, 1}), -1);
    hit(Key('1'));

    // Index 6 is key 7. It now holds grass like the first slot, which is in hand, and its key puts
    // the grass down: types are compared, not buttons.
    toolbar->toolButtons[6]->RestoreTypeSettings("Grass1");
    hit(Key('7')); // what is in hand already
    EXPECT_EQ(&editor->CurrentState(), &editor->defaultState);
    EXPECT_EQ(toolbar->curSelectedToolButton, nullptr);
}

TEST_F(Editing, AFenceGoesRoundACorner) {
    hit(Key('4'));
    // Three posts in the shape of an L, so the one at (8, 1) has neighbours in two directions.
    for (const Int3& spot : {Int3{7, 0, 1}, {8, 0, 1}, {8, 0, 2}}) {
        pointAt(spot);
        click();
    }
    step(5);
    // Falls from height 7 and gives the height of what it meets. Halfway between two posts that is
    // a rail above 1; where there is no neighbour it is the floor.
    const auto heightAt = [](float x, float z) { return stage::castRay({{x, 7, z}, {0, -1, 0}})->point.y; };
    EXPECT_GT(heightAt(7.5f, 1), 1);
    EXPECT_GT(heightAt(8, 1.5f), 1);
    EXPECT_LT(heightAt(7, 1.5f), 1) << "the ground";
}

TEST_F(Editing, WhatIsOnTheScreenCoversTheMap) {
    hit(Key('2'));
    pointAt({7, 0, 11});
    platform.input.movePointer({470, 50});
    step();
    ASSERT_TRUE(editor->GetRaycastResult().did_impact);
    // Noted before the click, because the map does lie under the pointer here: only the toolbar in
    // front of it keeps the click from building.
    const Int3 behind = editor->GetRaycastResult().impact_tile_coords.ToVector3Int();
    click();
    EXPECT_EQ(editor->currentSpotType, "Brick1") << "the third slot";
    EXPECT_EQ(typeAt(behind + Int3{0, 1, 0}), -1);
    // Holding the button must not get through either and begin a box on the map behind.
    press(Key::leftButton);
    step(10);
    EXPECT_EQ(&editor->CurrentState(), &editor->spotAddingState);
}

TEST_F(Editing, ABoxThatIsGivenUpLeavesNoTrace) {
    // Leaves a box under way with its height being chosen, the button still down. A failed
    // assertion here leaves the lambda, not the test.
    const auto begin = [&](Key tool) {
        hit(tool);
        pointAt({8, 0, 1});
        press(Key::leftButton);
        step(10);
        hit(Key::space);
        ASSERT_TRUE(editor->multiSpotEditCollider->object()->active());
    };
    // Looks before it lets go of the button: the traces have to vanish when the box is given up,
    // not at the release. The release then must not build.
    const auto expectNoTrace = [&] {
        EXPECT_FALSE(editor->multiSpotEditCollider->object()->active());
        EXPECT_FALSE(editor->dottedLines->object()->active());
        release(Key::leftButton);
    };
    for (const Key tool : {Key('`'), Key('3')}) {
        begin(tool);
        // Another slot in the middle of the box. The floor is checked for the eraser's sake, since
        // that is what it was over.
        hit(Key('2'));
        EXPECT_EQ(&editor->CurrentState(), &editor->spotAddingState);
        expectNoTrace();
        EXPECT_EQ(typeAt({8, 0, 1}), type("Grass1"));
        EXPECT_EQ(typeAt({8, 1, 1}), -1);
    }

    begin(Key('3'));
    // Without a map there is nothing to edit, so the tool goes as well, unlike after a change of
    // slot.
    core->DisposeVoxelMaps();
    step();
    EXPECT_EQ(&editor->CurrentState(), &editor->defaultState);
    expectNoTrace();
    core->LoadVoxelMap();
    step(2);
    EXPECT_EQ(typeAt({8, 1, 1}), -1);

    begin(Key('3'));
    // The held button is lost without a proper release. The box is given up, but the tool stays in
    // hand.
    platform.input.letGo();
    pointAt({9, 0, 1});
    EXPECT_EQ(&editor->CurrentState(), &editor->spotAddingState);
    expectNoTrace();
    EXPECT_EQ(typeAt({8, 1, 1}), -1);
    // Puts the bricks down, or `begin` with the same key in the loop below would do so instead of
    // taking them up.
    hit(Key('3'));

    for (const Key tool : {Key('3'), Key('`')}) {
        begin(tool);
        // The button is still down while the map changes; its release must neither fill nor erase
        // the old box on the new map.
        core->LoadVoxelMap(); // another one
        step();
        EXPECT_FALSE(editor->multiSpotEditCollider->object()->active());
        release(Key::leftButton);
        EXPECT_EQ(typeAt({8, 1, 1}), -1);
        EXPECT_EQ(typeAt({8, 0, 1}), type("Grass1"));
    }
}

TEST_F(Editing, ASlotTakesWhatIsPickedInTheLibrary) {
    EXPECT_EQ(toolbar->toolButtons[4]->toolType, voxel::ToolType::EMPTY) << "a type that is gone";
    step(2);
    const auto cells = library->spotLibraryPanel->componentsBelow<voxel::SpotButton>();
    ASSERT_GT(cells.size(), 1u);
    EXPECT_EQ(cells[1]->spotType, "Rock1");
    cells[1]->button->clicked();
    EXPECT_EQ(library->curSelectedSpotButton, cells[1]);
    // With a cell picked, a number key fills its slot instead of choosing it. Key 6 is index 5.
    hit(Key('6'));
    EXPECT_EQ(toolbar->toolButtons[5]->GetSpotType(), "Rock1");
    // A type stands in one slot at a time: rock moves from the second slot to the sixth.
    EXPECT_EQ(toolbar->toolButtons[1]->toolType, voxel::ToolType::EMPTY) << "it had the same";
    EXPECT_EQ(library->curSelectedSpotButton, nullptr);
    // The settings have to follow the buttons, as the toolbar is filled from them.
    EXPECT_EQ(toolbar->toolbarSettings->GetToolButtonSpotType(5), "Rock1");

    cells[0]->button->clicked();
    // The cells are used again for the other category, so the one just picked now shows bricks.
    // The choice must not pass to them.
    library->OnBuildingCategoryButtonClicked();
    step(2);
    EXPECT_EQ(library->spotLibraryPanel->componentBelow<voxel::SpotButton>()->spotType, "Brick1");
    hit(Key('7'));
    EXPECT_EQ(toolbar->toolButtons[6]->toolType, voxel::ToolType::EMPTY) << "nobody picked what its cell shows now";
    hit(Key::tab);
    EXPECT_FALSE(library->spotLibraryPanel->active());
}

TEST_F(Editing, PrefabsStandInRows) {
    for (int i = 0; i < 6; ++i)
        prefabs->CreateVoxelPrefabButton(
            std::make_shared<voxel::VoxelPrefab>(voxel::VoxelPrefab{std::to_string(i), {}, {}}));
    const auto place = [&](const char* name) {
        return prefabs->GetVoxelPrefabButton(name)->object()->component<stage::RectTransform>()->anchoredPosition();
    };
    // Places go 110 to the right and 130 down. The sixth button is second in the second row, so
    // rows hold four: 60 + 110 = 170 and -60 - 130 = -190.
    EXPECT_EQ(place("0"), (stage::Vector2{60, -60}));
    EXPECT_EQ(place("5"), (stage::Vector2{170, -190}));
    prefabs->UpdatePanelSize();
    // Two rows of 130 and 10 more.
    EXPECT_EQ(prefabs->prefabsRoot->sizeDelta().y, 270);
    // Buttons are found by name, so a second one of the same name is refused.
    EXPECT_THROW(
        prefabs->CreateVoxelPrefabButton(std::make_shared<voxel::VoxelPrefab>(voxel::VoxelPrefab{"1", {}, {}})),
        stage::KeyTaken);

    // A tool in hand, to see that picking a prefab puts it down. Closing the panel then drops the
    // prefab too.
    hit(Key('2'));
    prefabs->TogglePrefabLibraryPanel();
    step();
    prefabs->GetVoxelPrefabButton("5")->object()->component<stage::Button>()->clicked();
    EXPECT_EQ(prefabs->curSelectedPrefabButton, prefabs->GetVoxelPrefabButton("5"));
    EXPECT_EQ(&editor->CurrentState(), &editor->defaultState);
    prefabs->TogglePrefabLibraryPanel();
    EXPECT_EQ(prefabs->curSelectedPrefabButton, nullptr);
}

TEST_F(Editing, AnyKeysAndClicksLeaveAMapThatCanBeEdited) {
    // Fixed seeds, so a failure can be repeated. The second round goes on with the map that the
    // first has left.
    for (unsigned seed = 1; seed <= 2; ++seed) {
        stage::Random random(seed);
        constexpr Key keys[] = {Key('1'), Key('2'), Key('4'), Key('v'),  Key('z'),
                                Key('y'), Key('`'), Key::tab, Key::space};
        log.lines.clear();
        for (int i = 0; i < 50; ++i) {
            if (random.between(0, 3) == 0) pointAt({random.between(-2, 14), 0, random.between(-2, 14)});
            if (random.between(0, 5) == 0)
                platform.input.movePointer({float(random.between(0, 1280)), float(random.between(0, 720))});
            // The upper bound is left out, or the index could pass the end of `keys`. So
            // `between(0, 2)` is 0 or 1, and half of the presses are the left button.
            const Key key = random.between(0, 2) ? Key::leftButton : keys[random.between(0, int(std::size(keys)))];
            press(key);
            if (random.between(0, 4) == 0) step(10);
            if (random.between(0, 5) == 0) library->ToggleSpotLibraryPanel();
            release(key);
        }
        // Apart from lines of these two kinds, whatever was logged on the way counts as a failure.
        for (const std::string& line : log.lines)
            EXPECT_TRUE(line.starts_with("3 ") || line.find("/SFX/UI/") != line.npos) << seed << ": " << line;
        // The round may end with any tool in hand, even bricks, which the next key would then put
        // down.
        editor->SetEditorState(editor->defaultState);
        hit(Key('3'));
        pointAt({11, 0, 11});
        const auto hitAt = editor->GetRaycastResult().impact_tile_coords.ToVector3Int();
        // The random edits may have dug the column away or filled it to the top. The highest spot
        // is at `height - 1`, so there would be no room for a brick.
        if (!editor->GetRaycastResult().did_impact || hitAt.y + 1 >= height) continue;
        click();
        EXPECT_EQ(typeAt(hitAt + Int3{0, 1, 0}), type("Brick1")) << seed;
        hit(Key('3'));
    }
}

// From the ground to the fence, by mouse and keys alone.
TEST_F(Editing, AHouseIsBuilt) {
    // Indices count from 0 and keys from 1: these are keys 5, 6 and 7.
    for (const auto& [slot, kind] : {std::pair(4, "Roof1"), {5, "Door1"}, {6, "Window1"}})
        toolbar->toolButtons[std::size_t(slot)]->RestoreTypeSettings(kind);
    // `from` and `to` are the spots underneath, so the box begins one above them. With `from.y` =
    // 0 and a height of 3 it fills 1 to 3, and looking at 0 + 3 gives its top.
    const auto fill = [&](Key tool, Int3 from, Int3 to, int height = 1) {
        hit(tool);
        pointAt(from);
        press(Key::leftButton);
        step(10);
        pointAt(to);
        if (height > 1) {
            hit(Key::space);
            lookAtWall({to.x, from.y + height, 0});
        }
        release(Key::leftButton);
        // Otherwise a second call with the same tool, as for the two layers of the roof, would put
        // it down at the start.
        hit(tool); // puts it down
    };
    fill(Key('3'), {8, 0, 5}, {11, 0, 8}, 3);
    // The roof stands on what was built before: the walls end at 3, so its layers come to lie at 4
    // and 5.
    fill(Key('5'), {8, 3, 5}, {11, 3, 8});
    fill(Key('5'), {9, 4, 6}, {10, 4, 7});
    hit(Key('6'));
    // Seen from the front, the wall's face is at z = 5, so the door goes before it to z = 4.
    lookAtWall({9, 1, 5});
    click();
    hit(Key('7'));
    lookAtWall({11, 2, 5});
    click();
    // The fence comes last: at z = 2 and height 1 it would stand between the camera and the place
    // for the door.
    fill(Key('4'), {8, 0, 2}, {11, 0, 2});

    const std::pair<Int3, const char*> parts[] = {{{8, 3, 8}, "Brick1"},   {{11, 4, 5}, "Roof1"},
                                                  {{10, 5, 7}, "Roof1"},   {{9, 1, 4}, "Door1"},
                                                  {{11, 2, 4}, "Window1"}, {{10, 1, 2}, "Fence1"}};
    for (const auto& [at, kind] : parts) EXPECT_EQ(typeAt(at), type(kind)) << kind;
    camera->object()->setPlacement({5, 7, -4}, stage::Quaternion::euler(28, 25, 0));
    toolbar->toolButtons[8]->RestoreTypeSettings("Tree1");
    hit(Key('9'));
    for (const Int3& at : {Int3{2, 0, 9}, {6, 0, 2}, {10, 0, 0}}) {
        pointAt(at);
        click();
        hit(Key('v'));
    }
    camera->object()->setPlacement({5, 7, -6}, stage::Quaternion::euler(28, 15, 0));
    savePicture("house");
}

// Edges are rounded, and most are narrower than a pixel.
TEST_F(Editing, EdgesOfBlocksAreNoRowsOfDots) {
    constexpr int width = 640, height = 360;
    camera->object()->setPlacement({1, 13, -10}, stage::Quaternion::euler(40, 18, 0));
    camera->target = stage::makeAsset<stage::RenderTarget>(width, height, 24);
    // The fixture's camera draws nothing; here the picture itself is examined.
    camera->cullingMask = ~0u;
    camera->render();
    const auto pixels = copyOf(camera->target)->pixels();
    // The eight neighbours as steps in the flat array. The loop leaves out the first and last
    // rows, so that none of the steps leads out of it.
    constexpr std::array around{-width - 1, -width, 1 - width, -1, 1, width - 1, width, width + 1};
    // A dot is a pixel with at least seven of its eight neighbours clearly brighter. In an
    // unbroken dark line each pixel has two dark neighbours, so at most six are brighter and it
    // does not count.
    int dots = 0;
    for (int i = width + 1; i < width * (height - 1) - 1; ++i)
        dots += std::ranges::count_if(around, [&](int way) { return pixels[i + way].g > pixels[i].g + 0.05f; }) > 6;
    EXPECT_LT(dots, 5);
}

TEST_F(Editing, ABoxHalfDrawn) {
    // Makes a picture to look at and checks nothing, so it is skipped where no folder is named.
    if (!std::getenv("SCREENS")) GTEST_SKIP();
    hit(Key('3'));
    pointAt({7, 0, 2});
    press(Key::leftButton);
    step(10);
    pointAt({10, 0, 6});
    camera->object()->setPlacement({1, 11, -9}, stage::Quaternion::euler(38, 22, 0));
    // The slanted view moves the map under the pointer. The middle of the spot's upper face, half
    // a spot above its centre, is therefore projected to find where the pointer must go. The
    // button stays down, so the box is still being drawn.
    const stage::Vector3 onScreen = camera->worldToScreen({10, 0.5f, 6});
    platform.input.movePointer({onScreen.x, onScreen.y});
    savePicture("box");
}
