/*
 * Plays an editor's hand on new terrain and checks which voxels change and which record calls
 * reach the engine. The tests choose tool, brush and target through the engine's callbacks, move
 * and press a simulated pointer and run frames by hand. Then they read voxel weights back through
 * the volume handle, or take the calls that came since they last asked. Timing matters: the ground
 * has to be generated before a stroke, and a press begins a recording one frame before the first
 * change. The last tests work directly on the mode table, the plane, the brush shape and the
 * picking.
 */
#include "settings/runtime_value.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/start.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "support/random_play.h"
#include "terrain/editing/picking.h"
#include "terrain_test.h"
#include <numeric>

namespace {

using namespace terrain;
using stage::Vector3;
using testing::ElementsAre;
using testing::IsEmpty;

// An editor looks down on the middle of new ground.
class TerrainEditing : public TerrainTest {
protected:
    // The camera hangs at height 30 and looks straight down, so a pointer at the middle meets the
    // ground near x 0.2, z 0.2. That is why the tests look at voxel {0, 0, 0}. OnlyPlayer is set
    // for each test, because the setting lives outside the fixture and PlayersNeverEdit turns it
    // on.
    TerrainEditing() {
        settings::setting().OnlyPlayer = false;
        const auto camera = stage::newObject("camera");
        camera->tag = "MainCamera";
        camera->add<stage::Camera>();
        camera->setPlacement({0.2f, 30, 0.2f}, stage::Quaternion::euler(90, 0, 0));
        // The first size is the height and the second the width, as the boxes in
        // TheEngineHearsOfAllThatAStrokeChanges show.
        general.editorTerrainBrush(nullptr, 3, 3, 1);
    }
    // One picture: the step comes first, then the update of the behaviours. Waiting with step()
    // alone, as isReady does below, leaves out this second call.
    void frame() {
        step();
        foundation::SandboxBehaviourManager::Instance().Update();
    }
    // Adds up the eight weights of a voxel: 255 is full ground, 0 is air. The int that the sum
    // starts with keeps it from wrapping at 256. The handle is looked up anew at each call, so
    // ground that was generated later is the ground that is read.
    int sumAt(Vector3i voxel) const {
        std::uint8_t weights[8];
        TerrafelDLL::GetVoxel(volumes.at("setVolumeHandle"), voxel, weights);
        return std::accumulate(std::begin(weights), std::end(weights), 0);
    }
    // Returns the record calls since it was last asked, in the order they came, and then forgets
    // all calls, so tests also call it just to start afresh. The text is cut after the first dot,
    // which leaves the arguments to compare. A call on anything but the present component gets
    // "former " in front, which tells the end of a stroke on an old map from one on the new map.
    std::vector<std::string> strokeCalls() {
        std::vector<std::string> found;
        for (const standin::Call& each : engine->calls())
            for (const char* wanted : {"beginRecord", "recordPreOp", "recordAfterOp", "applyVoxelWriting", "endRecord"})
                if (each.name.ends_with(wanted))
                    found.push_back((each.object == component ? "" : "former ") +
                                    each.text.substr(each.text.find('.') + 1));
        engine->forgetCalls();
        return found;
    }

    const standin::ssMirelApiCallbacks& general = engine->callbacks().ssMirelApi;
    const stage::Vector2 middle{640, 360};
};

TEST_F(TerrainEditing, AStrokeDigsWhereThePointerIsAndIsRecorded) {
    show(entity());
    for (int i = 0; i < 4; ++i) frame();
    ASSERT_FALSE(TerrainManager::Instance()->isGenerating());
    general.editorSelectGizmoMode(nullptr, 32);
    EXPECT_EQ(TerrainManager::Instance()->Operation(), eTerrainOperation::kSubtract);
    general.editorTerrainPlaneLock(nullptr, false);
    platform.input.movePointer(middle);
    frame();
    float hit[3];
    general.editorTerrainHitPos(nullptr, hit);
    EXPECT_NEAR(hit[1], 0.5f, 0.02f);
    strokeCalls();

    EXPECT_EQ(sumAt({0, 0, 0}), 255);
    platform.input.press(stage::Key::leftButton);
    frame();
    // The frame of the press only opens the recording, and the ground changes in the next one. So
    // the other tests run two frames after a press before they look for a change.
    EXPECT_THAT(strokeCalls(), ElementsAre("beginRecord"));
    frame();
    EXPECT_EQ(sumAt({0, 0, 0}), 0);
    EXPECT_EQ(sumAt({8, 0, 0}), 255);
    // Both records name the same box, low corner first, and the writing follows them. With width 3
    // the box reaches 3 + 2 = 5 to each side. With height 3 it reaches 3 + 1 = 4 up and down from
    // y 1, so from -3 to 5.
    EXPECT_THAT(strokeCalls(),
                ElementsAre("recordPreOp -5 -3 -5 5 5 5 1", "recordAfterOp -5 -3 -5 5 5 5 1", "applyVoxelWriting"));
    frame();
    EXPECT_THAT(strokeCalls(), IsEmpty()) << "a hand that rests digs no deeper";
    platform.input.release(stage::Key::leftButton);
    frame();
    EXPECT_THAT(strokeCalls(), ElementsAre("endRecord"));
}

TEST_F(TerrainEditing, AFastStrokeIsOneLine) {
    show(entity());
    for (int i = 0; i < 4; ++i) frame();
    // Draws from the middle to middle + way in one leap. The two frames after the press are for
    // the beginning and the first dab. The whole way then falls into a single frame, so the voxels
    // on it change only if the stroke fills the line by itself.
    const auto stroke = [&](int mode, stage::Vector2 way) {
        general.editorSelectGizmoMode(nullptr, mode);
        platform.input.movePointer(middle);
        frame();
        platform.input.press(stage::Key::leftButton);
        for (int i = 0; i < 2; ++i) frame();
        platform.input.movePointer(middle + way);
        frame();
        platform.input.release(stage::Key::leftButton);
        frame();
    };
    general.editorTerrainPlaneLock(nullptr, false);
    stroke(32, {250, 0});
    // A single dab with this brush leaves x 8 full, as the test before shows, so an empty row up
    // to 12 needs the dabs in between.
    for (int x = 0; x <= 12; ++x) EXPECT_EQ(sumAt({x, 0, 0}), 0) << x;

    // Up into the air, with a flat box.
    stage::Camera::main()->object()->setPlacement({-12, 6, -18}, stage::Quaternion::euler(20, 0, 0));
    // The plane gives the pointer something to hit above the ground.
    general.editorTerrainPlaneLock(nullptr, true);
    // Height 1 and width 6. One dab of so flat a box cannot fill y 1 to 7, so gaps between the
    // dabs would show as sums of 127 or less.
    general.editorTerrainBrush(nullptr, 1, 6, 1);
    general.editorTerrainBrushShape(nullptr, int(eBrushShape::kCube));
    stroke(16, {0, 300});
    for (int y = 1; y <= 7; ++y) EXPECT_GT(sumAt({-12, y, -6}), 127) << y;
}

// Balls are as high as they are wide, whatever height the brush has.
TEST_F(TerrainEditing, TheEngineHearsOfAllThatAStrokeChanges) {
    show(entity());
    for (int i = 0; i < 4; ++i) frame();
    general.editorTerrainPlaneLock(nullptr, false);
    general.editorTerrainBrush(nullptr, 1, 5, 0); // and leaves the ground as it is for the next one
    platform.input.movePointer(middle);
    constexpr int subtract = 32, smooth = 512;
    const struct {
        int mode;
        eBrushShape shape;
        const char* box;
    } cases[] = {{subtract, eBrushShape::kCube, "-7 -1 -7 7 3 7 1"},
                 {smooth, eBrushShape::kCube, "-7 -5 -7 7 7 7 1"},
                 {subtract, eBrushShape::kSphere, "-7 -5 -7 7 7 7 1"}};
    // Width 5 gives 5 + 2 = 7 to each side in all cases. Height 1 gives 1 + 1 = 2 up and down from
    // y 1 for the box that digs, so -1 to 3. Smoothing and the ball reach 5 + 1 = 6 instead, so -5
    // to 7. The record has to hold the larger box, or changed voxels would be missing from it.
    for (const auto& [mode, shape, box] : cases) {
        general.editorSelectGizmoMode(nullptr, mode);
        general.editorTerrainBrushShape(nullptr, int(shape));
        frame();
        strokeCalls();
        platform.input.press(stage::Key::leftButton);
        for (int i = 0; i < 2; ++i) frame();
        EXPECT_THAT(strokeCalls(), testing::Contains("recordPreOp " + std::string(box))) << mode << ' ' << int(shape);
        platform.input.release(stage::Key::leftButton);
        frame();
    }
}

TEST_F(TerrainEditing, TheBrushLeavesNoMarkOnWhatIsNotEdited) {
    stage::startGraphics(app); // for materials
    const auto shown = show(entity());
    for (int i = 0; i < 4; ++i) frame();
    general.editorSelectGizmoMode(nullptr, 32);
    const auto isMarked = [&](const auto& of) {
        const auto& keywords = of->object()->template component<VolumeRenderer>()->material()->keywords();
        return std::ranges::count(keywords, "BRUSH_MARKER_ON") > 0;
    };
    const auto ground = shown->componentBelow<TerrainVolume>();
    const auto water = shown->componentBelow<TerrainWaterVolume>();
    // In the first round both volumes are visible. In the second the one that is switched to is
    // hidden, first the water and then the ground, and the marker still has to go from the one
    // that is left.
    for (const bool hidden : {false, true}) {
        general.editorTerrainSolidActive(nullptr, true);
        general.editorTerrainWaterActive(nullptr, !hidden);
        general.editorTerrainSolid(nullptr, true);
        frame();
        EXPECT_TRUE(isMarked(ground));
        general.editorTerrainSolid(nullptr, false);
        frame();
        EXPECT_FALSE(isMarked(ground)) << hidden;
        general.editorTerrainWaterActive(nullptr, true);
        frame();
        EXPECT_TRUE(isMarked(water));
        general.editorTerrainSolidActive(nullptr, !hidden);
        general.editorTerrainSolid(nullptr, true);
        frame();
        EXPECT_FALSE(isMarked(water)) << hidden;
    }
}

// At ten pictures a second the last way and the release come in one.
TEST_F(TerrainEditing, AStrokeGoesAsFarAsTheHand) {
    show(entity());
    for (int i = 0; i < 4; ++i) frame();
    general.editorSelectGizmoMode(nullptr, 32);
    // Counts the writings of one stroke whose last move and release fall into the same frame. With
    // one frame after the press the recording has only been opened, so all dabs are made in that
    // final frame. Earlier calls are dropped before the press, so the first and last call belong
    // to this stroke.
    const auto dabs = [&](stage::Vector2 way, int framesBefore = 1) {
        platform.input.movePointer(middle);
        frame();
        strokeCalls();
        platform.input.press(stage::Key::leftButton);
        while (framesBefore-- > 0) frame();
        platform.input.movePointer(middle + way);
        platform.input.release(stage::Key::leftButton);
        frame();
        const auto calls = strokeCalls();
        EXPECT_EQ(calls.front(), "beginRecord");
        EXPECT_EQ(calls.back(), "endRecord");
        return std::ranges::count(calls, "applyVoxelWriting");
    };
    // Once with the pointer on the ground and once on the plane. A stroke without a way has to dab
    // exactly once, even at the place where the stroke before it ended: the last place must not be
    // carried over, or the new stroke would count as resting.
    for (const bool lock : {false, true}) {
        general.editorTerrainPlaneLock(nullptr, lock);
        EXPECT_GT(dabs({250, 0}), 1);
        for (int i = 0; i < 2; ++i) EXPECT_EQ(dabs({}), 1) << "also where the last one was";
    }
    for (int x = 0; x <= 12; ++x) EXPECT_EQ(sumAt({x, 0, 0}), 0) << x;
    stage::Camera::main()->object()->setPlacement({-12, 6, -18}, stage::Quaternion::euler(20, 0, 0));
    // The lock is still on from the loop. Nine frames of holding and the one with the release make
    // a single dab, also in a slanting view.
    EXPECT_EQ(dabs({}, 9), 1) << "a hand that rests";
}

// What is held then begins the next one.
TEST_F(TerrainEditing, AStrokeEndsWithItsToolItsMapAndTheEditing) {
    show(entity());
    const auto tool = [&](int mode) { general.editorSelectGizmoMode(nullptr, mode); };
    // Hands over the handles that are in use already, so it is the call itself that ends the
    // stroke and not a different volume.
    const auto undo = [&] {
        general.editorUpdateVolume(nullptr, int(volumes["setVolumeHandle"]), int(volumes["setVolumeWaterHandle"]));
    };
    const auto isReady = [&] { step(4); };
    // The change comes in the middle of a stroke, and calls is what the engine hears in the next
    // frame. Two entries mean that the held button begins a new stroke at once. One means that
    // nothing can be edited until back has run. With another map the component is already the new
    // one, so the end is told as a former one.
    struct Case {
        const char* what;
        std::function<void()> change, back;
        std::vector<std::string> calls;
    } const cases[] = {
        {"another tool", [&] { tool(16); }, [] {}, {"endRecord", "beginRecord"}},
        {"no tool", [&] { tool(0); }, [&] { tool(32); }, {"endRecord"}},
        {"water", [&] { general.editorTerrainSolid(nullptr, false); }, [] {}, {"endRecord", "beginRecord"}},
        {"hidden ground",
         [&] { general.editorTerrainSolidActive(nullptr, false); },
         [&] { general.editorTerrainSolidActive(nullptr, true); },
         {"endRecord"}},
        {"a game",
         [] { settings::runtimeValue().setRunning(true); },
         [] { settings::runtimeValue().setRunning(false); },
         {"endRecord"}},
        {"an undo", undo, isReady, {"endRecord"}},
        {"an app that was away",
         [&] { platform.input.letGo(); },
         [&] { platform.input.press(stage::Key::leftButton); },
         {"endRecord"}},
        {"another map", [&] { show(entity(), 2); }, isReady, {"former endRecord"}},
    };
    for (const auto& [what, change, back, calls] : cases) {
        SCOPED_TRACE(what);
        // The cases before may have left tool 16 or the water selected, so both are set anew.
        tool(32);
        general.editorTerrainSolid(nullptr, true);
        platform.input.movePointer(middle);
        for (int i = 0; i < 4; ++i) frame();
        strokeCalls();
        platform.input.press(stage::Key::leftButton);
        for (int i = 0; i < 2; ++i) frame();
        EXPECT_EQ(strokeCalls().front(), "beginRecord");

        change();
        // The pointer moves in the same frame as the change. A stroke that took over the old place
        // would dab all along these 200 pixels, which the count of one below rules out.
        platform.input.movePointer(middle + stage::Vector2{0, 200});
        frame();
        EXPECT_EQ(strokeCalls(), calls);
        back();
        frame();
        platform.input.release(stage::Key::leftButton);
        frame();
        auto next = strokeCalls();
        // Where two calls were expected, the new stroke has already told its beginning above, and
        // only its dab and its end are left.
        if (calls.size() == 1) { EXPECT_EQ(next.front(), "beginRecord"); }
        EXPECT_EQ(std::ranges::count(next, "applyVoxelWriting"), 1) << "no trench from where the last one was";
        EXPECT_EQ(next.back(), "endRecord");
    }
}

TEST_F(TerrainEditing, PlayersNeverEdit) {
    // Replaces what the fixture has set, and does so before the ground is shown. The steps below
    // begin a stroke in the other tests, so the silence is due to this setting.
    settings::setting().OnlyPlayer = true;
    show(entity());
    for (int i = 0; i < 4; ++i) frame();
    general.editorSelectGizmoMode(nullptr, 32);
    platform.input.movePointer(middle);
    platform.input.press(stage::Key::leftButton);
    strokeCalls();
    for (int i = 0; i < 3; ++i) frame();
    EXPECT_THAT(strokeCalls(), IsEmpty());
}

// With brushes of any size, some of them larger than the ground, or with sizes that are none.
TEST_F(TerrainEditing, EditorsMayDoWhatTheyLike) {
    show(entity());
    RandomPlay random(52);
    // A float of 1e30 or NAN has no defined conversion to int, and 0 and -2 leave a brush without
    // any inside.
    const float sizes[] = {0, 3, 7.5f, -2, 1e30f, NAN};
    // Nothing is compared within the loop; it is enough that all calls return. Only two of the
    // eight choices run a frame, so several settings, presses and releases can pile up before one
    // is handled.
    for (int i = 0; i < 1500; ++i) {
        switch (random.below(8)) {
        case 0:
            general.editorSelectGizmoMode(nullptr, 1 << random.below(12));
            break;
        case 1:
            general.editorTerrainBrush(nullptr, random.pick(sizes), random.pick(sizes), random.pick(sizes));
            break;
        case 2:
            general.editorTerrainBrushShape(nullptr, random.below(5) - 1);
            break;
        case 3:
            // Gives -1 to 8, one past either end of the eight weights that a voxel has.
            general.editorTerrainMaterial(nullptr, random.below(10) - 1);
            break;
        case 4:
            general.editorTerrainPlaneLock(nullptr, random.below(2));
            general.editorTerrainSolid(nullptr, random.below(2));
            break;
        case 5:
            random.below(2) ? platform.input.press(stage::Key::leftButton)
                            : platform.input.release(stage::Key::leftButton);
            break;
        default:
            platform.input.movePointer({float(random.below(1400)), float(random.below(800))});
            frame();
        }
    }

    // New ground can be dug as ever.
    platform.input.release(stage::Key::leftButton);
    for (int i = 0; i < 20; ++i) frame(); // the last taps come one by one
    // The play may have dug up the ground and left the settings anywhere, so those that the stroke
    // below depends on are made anew. sumAt() then reads the new volume, as its handle has been
    // told by that time.
    general.editorTerrainClear(nullptr);
    general.editorTerrainGenerate(nullptr, 40, 20, 20);
    general.editorTerrainSolid(nullptr, true);
    general.editorTerrainPlaneLock(nullptr, false);
    general.editorTerrainBrush(nullptr, 3, 3, 1);
    general.editorTerrainBrushShape(nullptr, 0);
    general.editorTerrainMaterial(nullptr, 0);
    general.editorSelectGizmoMode(nullptr, 32);
    platform.input.movePointer(middle);
    for (int i = 0; i < 4; ++i) frame();
    EXPECT_EQ(sumAt({0, 0, 0}), 255);
    platform.input.press(stage::Key::leftButton);
    for (int i = 0; i < 2; ++i) frame();
    EXPECT_EQ(sumAt({0, 0, 0}), 0);
}

TEST_F(TerrainEditing, ModesSelectOperations) {
    const auto manager = TerrainManager::Instance();
    // A mode is a set of bits, of which just one may be set: 24 is 8 and 16 together and selects
    // 0, neither 1 nor 2. Modes without an operation here, such as 4 and 2048, give 0 as well.
    for (const auto& [mode, operation] :
         {std::pair{0, 0}, {4, 0}, {8, 1}, {16, 2}, {64, 4}, {1024, 8}, {2048, 0}, {24, 0}}) {
        manager->updateGizmoMode(mode);
        EXPECT_EQ(int(manager->Operation()), operation) << mode;
    }
}

TEST_F(TerrainEditing, ThePlaneSnapsToSidesAndCells) {
    const auto lock =
        stage::copy(stage::Ref(stage::loadAsset<stage::Template>("PlaneLock")->root.get()))->component<PlaneLock>();
    const Object object = lock->object();
    EXPECT_EQ(object->childCount(), 21) << "the grid, and the line that it was copied from";
    // From where the camera looks down at the plane.
    const auto look = [](float x, float y) { return stage::Quaternion::euler(x, y, 0); };
    // Across the plane the grid goes to a multiple of 5 towards zero: 12.7 becomes 10, -12.7
    // becomes -10 and 4.9 becomes 0. Along the normal the fraction is dropped and 1.5 added: 3.2
    // gives 4.5 and -3.2 gives -1.5. A view of 80 degrees still counts as straight down, so its
    // normal is exactly up.
    const struct {
        stage::Quaternion from;
        Vector3 at, normal, place;
    } rows[] = {
        {look(90, 0), {12.7f, 3.2f, -12.7f}, {0, 1, 0}, {10, 4.5f, -10}},
        {look(90, 0), {4.9f, -3.2f, 0}, {0, 1, 0}, {0, -1.5f, 0}},
        {look(80, 0), {5, 0.5f, 5}, {0, 1, 0}, {5, 1.5f, 5}},
    };
    for (const auto& row : rows) {
        lock->SetPlanePosition(row.from * Vector3::forward, row.at, row.from);
        EXPECT_EQ(lock->normal(), row.normal);
        EXPECT_LT(distance(object->position(), row.place), 0.01f)
            << object->position().x << ' ' << object->position().y;
        // Only the object snaps to the grid; the point stays where it was given.
        EXPECT_EQ(lock->point(), row.at);
    }
    // The line starts at height 5 and falls by 1 for each 1 it goes along x. It meets the plane at
    // height 2 after 3, so x is 1 + 3 = 4.
    EXPECT_EQ(PlaneLock::GetIntersectWithLineAndPlane({1, 5, 0}, {1, -1, 0}, Vector3::up, {0, 2, 0}), Vector3(4, 2, 0));
}

TEST_F(TerrainEditing, TheBrushShapeHasASize) {
    // One renderer serves all three shapes in turn, so Show() also has to hide the child of the
    // shape before, or more than one would be active. The height of 4 counts for the box alone:
    // the ball is 10 high, and the cylinder gets 5.
    const auto shape = stage::newObject("brushShape")->add<BrushShapeRenderer>();
    for (const auto& [type, size] : {std::pair{eBrushShape::kSphere, Vector3{10, 10, 10}},
                                     {eBrushShape::kCube, {10, 4, 10}},
                                     {eBrushShape::kCylinder, {10, 5, 10}}}) {
        shape->m_shapeType = type;
        shape->Show(nullptr);
        shape->SetSize(10, 4);
        int shown = 0;
        for (const Object& child : shape->object()->children())
            if (child->active()) {
                ++shown;
                EXPECT_EQ(child->localScale(), size);
            }
        EXPECT_EQ(shown, 1);
    }
}

TEST_F(TerrainEditing, PicksWarnOnlyWhenTheyAreFar) {
    const auto ground = volume(show(entity()));
    log.lines.clear();
    // The surface at 0.5 is 199.5 below the start of the ray, within both distances, so both picks
    // hit and only the distance asked for decides about the warning.
    const stage::Ray down{{1, 200, 1}, -Vector3::up};
    EXPECT_EQ(Picking::PickSurface(*ground, down, 300)->worldSpacePos.x, 1);
    EXPECT_THAT(log.lines, IsEmpty());
    EXPECT_TRUE(Picking::PickSurface(*ground, down, 10001));
    EXPECT_THAT(log.lines, ElementsAre(testing::HasSubstr("Provided picking distance of 10001is very large")));
    const auto handle = ground->data()->volumeHandle();
    ground->data()->setVolumeHandle(std::nullopt);
    EXPECT_FALSE(Picking::PickSurface(*ground, down, 300));
    ground->data()->setVolumeHandle(handle); // or nobody closes it, and later tests find it over memory that is gone
}

} // namespace
