// The order of a frame, and what is drawn for one frame only.
#include "stage/graphics/additional_data.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/frame_stats.h"
#include "stage/scene/resources.h"
#include "stage/scene/script.h"
#include "support/print_maths.h"
#include "support/small_picture.h"

using namespace stage;

namespace {

using Record = std::vector<std::string>;

// Writes down when each of its three stages is called, so a test can compare the whole sequence.
// The record is held by reference and belongs to whoever made the pass, so that owner must outlive
// the pass.
struct RecordingPass : RenderPass {
    std::string name;
    Record& record;
    bool fails;

    RecordingPass(std::string name, int event, Record& record, bool fails = false)
        : name(std::move(name))
        , record(record)
        , fails(fails) {
        // The event is a member of the base, which an initializer list here cannot name, so it is
        // assigned in the body.
        this->event = event;
    }
    void configure(CommandList&, const CameraTurn&) override { record.push_back("configure " + name); }
    void execute(CommandList& list, const CameraTurn& turn) override {
        record.push_back(name);
        // Blue must never reach the picture. A pass that succeeds takes it back with the clear
        // below, while a failing one throws with the command still in its list, so the pipeline
        // has to discard that list.
        list.clearColor({0, 0, 1});
        if (fails) throw Error("a pass that fails");
        list.clear();
        EXPECT_TRUE(turn.color);
    }
    void cleanUp(CommandList&) override { record.push_back("clean " + name); }
};

struct RecordingFeature : RendererFeature {
    Record record;
    // Added out of order on purpose. "early" has the earlier event and must move ahead of "sky",
    // while "sky" and "later" share an event and must keep the order in which they were added.
    void addPasses(CameraTurn& turn) override {
        turn.add(std::make_shared<RecordingPass>("sky", afterSky, record));
        turn.add(std::make_shared<RecordingPass>("early", beforeOpaque, record, true));
        turn.add(std::make_shared<RecordingPass>("later", afterSky, record));
    }
};

// Empties the passes of the turn before it throws. The test still expects the three passes of the
// feature ahead of it, so a failed feature must leave no trace on the turn.
struct FailingFeature : RendererFeature {
    void addPasses(CameraTurn& turn) override {
        turn.passes.clear();
        throw Error("a feature that fails");
    }
};

struct Watcher : Script {
    std::vector<bool> heard;
    void onSeen(bool seen) override { heard.push_back(seen); }
};

} // namespace

TEST_F(SmallPicture, drawsCamerasAndPassesInOrder) {
    const auto feature = std::make_shared<RecordingFeature>();
    pipelineRenderers() = {{"plain", {}}, {"recording", {feature, std::make_shared<FailingFeature>()}}};
    // Picks the second renderer, "recording", for this camera alone. The record later holds one
    // set of passes although five cameras are drawn.
    additionalData<CameraAdditionalData>(*camera)->rendererIndex = 1;

    Record order;
    // Makes a camera with the given order. With toTarget it draws into a small target of its own
    // instead of the screen, and with overlay it is marked to be laid over the others.
    const auto add = [&](std::string name, int number, bool overlay, bool toTarget) {
        const auto another = newObject(std::move(name))->add<Camera>();
        another->order = number;
        if (toTarget) another->target = makeAsset<RenderTarget>(2, 2, 16);
        if (overlay)
            additionalData<CameraAdditionalData>(*another)->renderType = CameraAdditionalData::RenderType::overlay;
        return another;
    };
    platform.screen.resize({8, 8});
    add("overlay", -5, true, false);
    add("second", 2, false, false);
    add("first", 1, false, false);
    add("target", 9, false, true);

    const auto shown = flat({}, {0, 1, 0});
    shown->object()->layer = 7;
    // At this point the camera sees only layer 9 and the green thing is on layer 7, so it would
    // stay invisible.
    camera->cullingMask = 1 << 9;
    const Callback<Camera&> begin([&](Camera& each) {
        order.push_back(each.object()->name);
        // The layer changes just as the camera begins. Green in the picture proves that culling
        // comes after this hook and takes up what it changed.
        if (&each == camera.get()) shown->object()->layer = 9;
    });
    const Callback<Camera&> end([&](Camera& each) {
        // Disabling a camera from the hook must not upset the frame under way: "second" and
        // "overlay" still follow. Only the next step has one camera fewer.
        if (each.object()->name == "first") each.setEnabled(false);
    });
    pipelineHooks().beginCamera.add(begin);
    pipelineHooks().endCamera.add(end);
    step();
    // The order number counts only within a kind of camera. "target" with 9 comes before "first"
    // with 1 because it does not draw to the screen, and "overlay" with -5 still comes last.
    EXPECT_EQ(order, (Record{"camera", "target", "first", "second", "overlay"}));
    // Each stage runs through all passes before the next stage starts. "early" throws in the
    // middle one, yet the passes after it run and it is cleaned up as well.
    EXPECT_EQ(feature->record, (Record{"configure early", "configure sky", "configure later", "early", "sky", "later",
                                       "clean early", "clean sky", "clean later"}));
    EXPECT_EQ(pixels()[5], (Color{0, 1, 0})); // the failed pass has not cleared it
    order.clear();
    step();
    EXPECT_EQ(order.size(), 4u);
    // The callbacks refer to locals of this test, so they have to leave the hooks before it ends.
    pipelineHooks().beginCamera.remove(begin);
    pipelineHooks().endCamera.remove(end);
}

TEST_F(SmallPicture, laysOverlaysAndLatePassesOverTheFinishedPicture) {
    struct Late : RenderPass {
        Late() { event = afterFinalCopy; }
        void execute(CommandList& list, const CameraTurn&) override {
            // Limits the clear to a single pixel in the corner, so that the rest of the picture
            // can still be checked.
            list.setViewport({0, 0, 1, 1});
            list.clearColor({1, 1, 0});
        }
    };
    struct Feature : RendererFeature {
        void addPasses(CameraTurn& turn) override { turn.add(std::make_shared<Late>()); }
    };
    const auto settings = makeAsset<PipelineSettings>();
    settings->hdr = true;
    pipelineRenderers() = {{"plain", {}}, {"late", {std::make_shared<Feature>()}}};
    PipelineSettings::setActive(settings);
    additionalData<CameraAdditionalData>(*camera)->rendererIndex = 1;
    platform.screen.resize({4, 4});
    camera->target = nullptr;
    camera->background = {0, 0, 1};
    // Fills the whole screen with blue first. Without this frame, the check for black at the end
    // could not tell a cleared area from one that was never drawn.
    step();
    camera->viewport = {0, 0, 1, 0.5f}; // nobody draws above it any more
    const auto above = newObject("above")->add<Camera>();
    above->copyFrom(*camera);
    // The sky would cover the blue of the camera below if an overlay cleared its colour. The blue
    // expected at (1, 1) shows that it does not.
    above->clear = CameraClear::sky;
    above->viewport = {0, 0, 1, 1};
    above->cullingMask = 1 << 5;
    additionalData<CameraAdditionalData>(*above)->renderType = CameraAdditionalData::RenderType::overlay;
    // Only the overlay camera is limited to layer 5, by the mask 1 << 5. The red thing stands to
    // the right, so it reaches column 3 but leaves column 1 alone.
    flat({0.75f, 0, 0}, {1, 0, 0})->object()->layer = 5;

    step();
    const auto seen = captureScreen();
    EXPECT_EQ(seen->pixel(0, 0), (Color{1, 1, 0}));
    EXPECT_EQ(seen->pixel(1, 1), (Color{0, 0, 1}));
    EXPECT_EQ(seen->pixel(3, 1), (Color{1, 0, 0}));
    // Half of four rows is two, so row 3 is outside the lower camera's viewport. It must be black,
    // not the blue left from the frame before.
    EXPECT_EQ(seen->pixel(1, 3), Color::black);
}

TEST_F(SmallPicture, leavesRoomForGroupsAndOverlaysOfOthers) {
    platform.screen.resize({4, 4});
    camera->target = nullptr;
    camera->givesDepth = true;
    sun->shadows = LightShadows::hard;
    sun->object()->setRotation({});
    flat({0, 0, 2}, {0, 0, 1});
    Record passes;
    const Callback<GroupWork&> group([&](GroupWork& work) {
        // The hook may be called several times in a row for one pass, so repeats in a row count
        // once. A pass that came back after another would still be listed again.
        if (passes.empty() || passes.back() != work.pass) passes.emplace_back(work.pass);
        work.list.drawMesh(loadAsset<Mesh>("Models/Primitive_Box"), Matrix4(), flatMaterial({1, 0, 0}));
    });
    const Callback<CommandList&> overlay([](CommandList& list) {
        list.setViewport({0, 0, 1, 1});
        list.clearColor({0, 1, 0});
    });
    pipelineHooks().drawGroups.add(group);
    pipelineHooks().drawOverlays.add(overlay);
    step();
    pipelineHooks().drawGroups.remove(group);
    pipelineHooks().drawOverlays.remove(overlay);
    EXPECT_EQ(passes, (Record{"ForwardPrePass", "ShadowCaster", "UniversalForward"}));
    const auto seen = captureScreen();
    EXPECT_EQ(seen->pixel(0, 0), (Color{0, 1, 0}));
    // The box drawn by the hook has to win over the blue thing placed at z = 2.
    EXPECT_EQ(seen->pixel(1, 1), (Color{1, 0, 0}));
}

TEST_F(SmallPicture, tellsScriptsWhetherTheyAreSeen) {
    const auto renderer = flat({}, Color::white);
    const auto watcher = renderer->object()->add<Watcher>();
    step(2);
    EXPECT_TRUE(renderer->seen());
    renderer->object()->setPosition({50, 0, 0});
    step(2);
    // Two steps were taken in each state but only one call is expected for each, so scripts hear
    // of changes and not of every frame.
    EXPECT_EQ(watcher->heard, (std::vector{true, false}));
}

TEST_F(SmallPicture, showsMirroredThingsAmongOthersFromTheSameSide) {
    const auto wing = makeAsset<Mesh>();
    wing->setPositions(std::vector<Vector3>{{0, -1, 0}, {0, 1, 0}, {1, 0, 0}});
    wing->setTriangles(std::vector<std::uint32_t>{0, 1, 2});
    const auto material = flatMaterial(Color::white);
    // A scale of -1 in x turns the winding of the triangle round. Both placements go into one
    // call, so the facing has to be right for each instance and not just for the call as a whole.
    const std::vector placements{Matrix4(), Matrix4::trs({}, {}, {-1, 1, 1})};
    PropertyBlock block;
    // One colour for each placement, in the same order: the plain wing is red and lies at x from 0
    // to 1, the mirrored one is green and lies from -1 to 0.
    block.set("_MainColor", std::vector<Vector4>{{1, 0, 0, 1}, {0, 1, 0, 1}});
    const auto expectBoth = [&](const char* way) {
        step();
        EXPECT_EQ(pixels()[6], (Color{1, 0, 0})) << way;
        EXPECT_EQ(pixels()[5], (Color{0, 1, 0})) << way;
    };
    drawOnce({.mesh = wing, .material = material, .placements = placements, .block = block});
    expectBoth("once");
    const Callback<GroupWork&> group(
        [&](GroupWork& work) { work.list.drawInstanced(wing, 0, material, 0, placements, block); });
    // What was drawn once is gone by the next step, so the second check sees only what the list
    // draws.
    pipelineHooks().drawGroups.add(group);
    expectBoth("by a list");
    pipelineHooks().drawGroups.remove(group);
}

TEST_F(SmallPicture, showsWhatIsDrawnOnceInOneFrame) {
    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    const auto material = flatMaterial({1, 0, 0});
    std::vector<Matrix4> placements{Matrix4::trs({}, {}, {2, 2, 1})};
    drawOnce({.mesh = box, .material = material, .placements = placements});
    // Changed after the call. The box must still reach the corner pixel at its doubled size, so
    // placements are taken at the call, whereas the green set on the next line shows that the
    // material is read when the frame is drawn.
    placements[0] = {};
    material->set("_MainColor", Color{0, 1, 0});
    EXPECT_EQ(shown(), (Color{0, 1, 0}));
    EXPECT_EQ(pixels()[0], (Color{0, 1, 0}));
    // Nothing was asked for again, so the next frame is empty.
    EXPECT_EQ(shown(), (Color{0, 0, 0, 0}));

    // An entry for each instance. None is fine too.
    placements.assign(1023, Matrix4::trs({-9, 0, 0}, {}));
    // Only the last of the 1023 instances is in view, and only it is blue. A shift of placements
    // against colours, or a lost tail, would show.
    placements[1022] = {};
    std::vector<Vector4> colors(1023);
    colors[1022] = {0, 0, 1, 1};
    PropertyBlock block;
    block.set("_MainColor", colors);
    drawOnce({.mesh = box, .material = material, .placements = placements, .block = block});
    drawOnce({.mesh = box, .material = material, .placements = {}});
    EXPECT_EQ(shown(), (Color{0, 0, 1}));

    // Corners that the shader places, four to a quad.
    static const auto corners = readShaders(R"(
        shader Corners
        pass all: cull=2
        [vertex]
        void vertex() {
            vec2 at = vec2(gl_VertexID / 2 % 2, (gl_VertexID + 1) / 2 % 2);
            gl_Position = vec4(at * 2 - 1, 0, 1);
        }
        [fragment]
        out vec4 result;
        void fragment() { result = vec4(1, 1, 0, 1); }
    )")[0];
    // There is no mesh, so the shader works from the vertex number alone: 0 to 3 give (-1, -1),
    // (-1, 1), (1, 1) and (1, -1), which go round the whole picture.
    drawOnce({.material = makeAsset<Material>(corners), .topology = Topology::quads, .vertices = 4});
    EXPECT_EQ(shown(), (Color{1, 1, 0}));
    for (const Color& pixel : pixels()) EXPECT_EQ(pixel, (Color{1, 1, 0}));
    // One quad counts as the two triangles it is drawn with.
    EXPECT_EQ(frameStats().all.triangles, 2);
}

TEST_F(SmallPicture, isShadedAtTheHighestLevelThatTheSettingsAllow) {
    // Vertices 0, 1 and 2 land on (-1, -1), (3, -1) and (-1, 3), a single triangle that covers the
    // picture. Red tells that the level is at least 500, green that it is at least 700.
    const auto shader = readShaders(R"(
        shader Levels
        levels 500 700
        pass all: cull=0
        [vertex]
        void vertex() { gl_Position = vec4(gl_VertexID % 2 * 4 - 1, gl_VertexID / 2 * 4 - 1, 0, 1); }
        [fragment]
        out vec4 result;
        void fragment() { result = vec4(LEVEL >= 500, LEVEL >= 700, 0, 1); }
    )")[0];
    // 699 falls just short of the upper level and gives red only. 300 is below both levels, and
    // the shader must still draw, in black.
    for (const auto& [detail, color] : {std::pair{700, Color{1, 1, 0}}, {300, Color::black}, {699, Color{1, 0, 0}}}) {
        PipelineSettings::inForce().shaderDetail = detail;
        drawOnce({.material = makeAsset<Material>(shader), .vertices = 3});
        EXPECT_EQ(shown(), color) << detail;
    }
}

TEST_F(SmallPicture, keepsNoMemoryThatNobodyNeeds) {
    const auto bytesOf = [](std::string_view name) {
        const auto uses = memoryUses();
        const auto use = std::ranges::find(uses, name, &MemoryUse::name);
        // A name that is not listed counts as no memory.
        return use == uses.end() ? 0 : use->bytes;
    };
    constexpr std::size_t bytes = 256 * 256 * 4;
    const auto texture = makeAsset<Texture>(256, 256);
    texture->name = "uploaded";
    texture->apply(Texture::LowerLevels::leave, CpuCopy::drop);
    // A copy, so that dropping its data does not touch the loaded mesh that others share.
    const auto mesh = loadAsset<Mesh>("Models/Primitive_Sphere")->copy();
    mesh->name = "drawn";
    const std::size_t before = bytesOf("drawn");
    mesh->dropCopy();
    const auto renderer = flat({}, Color::white);
    renderer->object()->component<MeshHolder>()->setSharedMesh(mesh);
    renderer->sharedMaterial()->set("_MainTex", texture);
    step();
    // Exactly 256 * 256 * 4 = 262144 bytes: a copy kept in main memory or room for lower levels
    // would add to it.
    EXPECT_EQ(bytesOf("uploaded"), bytes) << "on the device alone";
    // Keeping the dropped copy next to the uploaded one would come to about twice the size, well
    // beyond the quarter allowed here.
    EXPECT_LT(bytesOf("drawn"), before * 5 / 4);

    const auto target = RenderTarget::temporary({.width = 256, .height = 256});
    for (int frame = 0; frame < 20; ++frame) {
        RenderTarget::giveBack(target);
        // Every round ends with the target on loan again, so the next one can give it back. The
        // last loan is returned after the loop.
        EXPECT_EQ(RenderTarget::temporary({.width = 256, .height = 256}), target) << "it is used in each frame";
        step();
    }
    RenderTarget::giveBack(target);
    step(20);
    // After twenty frames without use the pool has let go, and the handle in this test is the only
    // one left.
    EXPECT_EQ(target.holders(), 1);

    const int others = memoryTotals().renderTargets.count;
    // A hundred different sizes, so none can be reused, and no step in between. The pool must
    // therefore limit itself within a frame and not only by age.
    for (int side = 4000; side < 4100; ++side)
        RenderTarget::giveBack(RenderTarget::temporary({.width = side, .height = side}));
    EXPECT_LT(memoryTotals().renderTargets.count, others + 10) << "cameras may have many sizes in one frame";
}

TEST_F(SmallPicture, countsWhatAFrameTook) {
    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    const auto material = flatMaterial(), other = flatMaterial();
    // Three things share one material and two the other, which makes two batches of five draws in
    // total. At 12 triangles a box, that gives 60.
    for (int i = 0; i < 5; ++i) flat({}, Color::white)->setSharedMaterial(i < 3 ? material : other);
    step();
    const FrameStats& stats = frameStats();
    EXPECT_EQ(stats.all.batches, 2);
    EXPECT_EQ(stats.all.drawCalls, 5);
    EXPECT_EQ(stats.all.triangles, 60);
    EXPECT_EQ(stats.all.vertices, 5 * box->vertexCount());
    EXPECT_EQ(stats.instanced.batches, 2);
    EXPECT_EQ(stats.usedTextures, 1);
    EXPECT_EQ(stats.usedTextureBytes, 4u);

    const auto uses = memoryUses();
    const auto mesh = std::find_if(uses.begin(), uses.end(), [](const MemoryUse& use) { return use.name == "Box"; });
    ASSERT_NE(mesh, uses.end());
    EXPECT_EQ(mesh->kind, MemoryKind::mesh);
    EXPECT_GT(mesh->bytes, 24u * 12 * 2); // on both sides

    EXPECT_GT(stats.stepTime, stats.frameTime);
    const MemoryTotals totals = memoryTotals();
    // The binding names every member in order of declaration, so a member added to the totals
    // stops this from compiling until it is named here too.
    const auto& [textures, arrays, targets, meshes, buffers, device] = totals;
    // The list has one entry for each texture, array, target and mesh. Buffers appear only in the
    // totals.
    EXPECT_EQ(std::size_t(textures.count + arrays.count + targets.count + meshes.count), uses.size());
    EXPECT_GE(buffers.count, 1);
    EXPECT_GE(buffers.bytes, 24u * 12);
    EXPECT_LT(device, textures.bytes + arrays.bytes + targets.bytes + meshes.bytes);
}
