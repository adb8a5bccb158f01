// What pictures must not take from each other, or from themselves: targets, depth, lists of what is drawn.
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/draw_queue.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/gpu_buffer.h"
#include "stage/graphics/kept_instances.h"
#include "stage/graphics/lod_group.h"
#include "stage/scene/resources.h"
#include "support/print_maths.h"
#include "support/small_picture.h"

using namespace stage;

namespace {

constexpr Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1}, white = Color::white;

// Runs for all cameras.
void addPass(int event, std::function<void(CommandList&, const CameraTurn&)> execute) {
    struct Pass : RenderPass {
        std::function<void(CommandList&, const CameraTurn&)> run;
        void execute(CommandList& list, const CameraTurn& turn) override { run(list, turn); }
    };
    // The one pass is added again at each camera's turn, so the function has to tell cameras apart
    // by turn.camera where that matters.
    struct Feature : RendererFeature {
        std::shared_ptr<Pass> pass = std::make_shared<Pass>();
        void addPasses(CameraTurn& turn) override { turn.add(pass); }
    };
    const auto feature = std::make_shared<Feature>();
    feature->pass->event = event;
    feature->pass->run = std::move(execute);
    // This replaces the whole list of the first renderer's features, so a second call would take
    // the pass of the first one away.
    pipelineRenderers()[0].features = {feature};
}

} // namespace

TEST_F(SmallPicture, drawsThingsAtOnceWhoseBlocksHoldTheSame) {
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    const Asset<Texture> textures[] = {Texture::white(), Texture::grey()};
    for (int i = 0; i < 8; ++i) {
        const auto renderer = place("Box", {float(i % 4) / 2 - 0.75f, 0, 0}, white);
        renderer->setSharedMaterial(material);
        PropertyBlock block;
        // Just the texture splits the eight boxes: even ones get white, odd ones grey, which makes
        // two batches. Colour and emission differ within a batch and have to travel with each
        // instance.
        block.set("_MainTex", textures[i % 2]);
        block.set("_MainColor", i < 4 ? red : green);
        block.set("_EmissionIntensity", float(i));
        renderer->setBlock(block);
    }
    step();
    EXPECT_EQ(frameStats().all.batches, 2);
    // Draw calls count the things drawn, not the batches they were drawn in.
    EXPECT_EQ(frameStats().all.drawCalls, 8);
}

TEST_F(SmallPicture, drawsAMaterialAgainAfterOneThatShowsNothing) {
    const auto first = flat({-0.5f, -0.5f, 0}, red), hidden = flat({0.5f, -0.5f, 0}, blue),
               again = flat({0.5f, 0.5f, 0}, white);
    again->setSharedMaterial(first->sharedMaterial());
    // With its passes off, hidden keeps its place in the order but has nothing to draw. It comes
    // between two uses of one material, so a renderer that remembers the last material must not be
    // misled by it.
    for (const ShaderPass& pass : hidden->sharedMaterial()->shader()->passes)
        hidden->sharedMaterial()->setPassOn(pass.name, false);
    hidden->setSortingOrder(1);
    again->setSortingOrder(2);
    step();
    EXPECT_EQ(pixels()[0], red);
    EXPECT_EQ(pixels()[15], red);
}

TEST_F(SmallPicture, addsAlphaUp) {
    const auto renderer = place("Box", {}, {1, 1, 1, 0.5f});
    // The colour's alpha is 0.5, but a surface that does not blend has to leave 1 in the target.
    EXPECT_EQ(shown().a, 1) << "opaque is opaque";
    const auto glass = place("Box", {0, 0, -1}, {1, 1, 1, 0.5f});
    glass->sharedMaterial()->set("_SrcBlend", 5);
    glass->sharedMaterial()->set("_DstBlend", 10);
    glass->sharedMaterial()->setQueue(3000);
    // Glass over opaque ground gives 0.5 + 1 * (1 - 0.5) = 1. Were its alpha weighted by itself,
    // as colours are, the sum would be 0.25 + 0.5 = 0.75.
    EXPECT_EQ(shown().a, 1);
    renderer->object()->setActive(false);
    // Over an empty background the same sum is 0.5 + 0; weighted by itself, it would be 0.25.
    EXPECT_NEAR(shown().a, 0.5f, 0.01f);
}

TEST_F(SmallPicture, isLitByAllLampsThatReachIt) {
    constexpr int lamps = 40;
    sun->setEnabled(false);
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = Color::black;
    camera->target = makeAsset<RenderTarget>(lamps, 1, 24);
    place("Box", {0, 0, 1}, white)->object()->setLocalScale({lamps, 2, 1});
    // The view is one unit high and the target one pixel, so a pixel is one unit wide and belongs
    // to one lamp.
    camera->orthographicSize = 0.5f;
    for (int i = 0; i < lamps; ++i) {
        const auto lamp = newObject("lamp")->add<Light>();
        // Lamp 0 is at -19.5, the middle of pixel 0. The box's front is at z = 0.5, so a lamp is
        // 0.2 from its own pixel's middle and about 1.02 from the next one's, beyond its range of
        // 0.7.
        lamp->object()->setPosition({float(i) + 0.5f - lamps / 2, 0, 0.3f});
        lamp->range = 0.7f;
        lamp->color = i % 2 ? red : green;
        // The box is on layer 0, which a mask of 2 leaves out, so pixel 7 has to stay dark.
        lamp->cullingMask = i == 7 ? 2 : 1;
    }
    step();
    Texture read(lamps, 1);
    RenderTarget::setActive(camera->target);
    read.readPixels({0, 0, lamps, 1});
    for (int i = 0; i < lamps; ++i) {
        const Color seen = read.pixel(i, 0);
        EXPECT_EQ(seen.r > 0.5f, i % 2 && i != 7) << i;
        EXPECT_EQ(seen.g > 0.5f, i % 2 == 0) << i;
    }
}

TEST_F(SmallPicture, leavesItsDepthToCamerasThatClearNothing) {
    platform.screen.resize({4, 4});
    camera->target = nullptr;
    camera->cullingMask = 1;
    flat({}, green);
    // Red lies behind green and is seen by the second camera alone. It would cover green if the
    // depth of the first camera were lost in between.
    flat({0, 0, 2}, red)->object()->layer = 1;
    const auto above = newObject("above")->add<Camera>();
    // Copying comes first, as it would overwrite the settings that follow.
    above->copyFrom(*camera);
    above->order = 1;
    above->cullingMask = 2;
    above->clear = CameraClear::nothing;
    const auto settings = makeAsset<PipelineSettings>();
    PipelineSettings::setActive(settings);
    // The depth has to outlast the first camera's turn in both settings, whatever targets each of
    // them draws to.
    for (const bool hdr : {false, true}) {
        settings->hdr = hdr;
        step();
        EXPECT_EQ(captureScreen()->pixel(1, 1), green) << hdr;
    }
}

TEST_F(SmallPicture, keepsWhatPassesDrawBeforeAnythingElse) {
    addPass(beforeDepth, [&](CommandList& list, const CameraTurn& turn) {
        const Rect& part = turn.area;
        // The viewport limits the clear that follows to the lowest row of this camera's part; the
        // rows above keep the background.
        list.setViewport({part.x, part.y, part.width, 1});
        list.clearColor(&turn.camera == camera.get() ? red : green);
    });
    const auto right = newObject("right")->add<Camera>();
    right->copyFrom(*camera);
    camera->viewport = {0, 0, 0.5f, 1};
    right->viewport = {0.5f, 0, 0.5f, 1};
    camera->background = right->background = blue;
    step();
    const auto seen = pixels();
    // Pixels 1 and 2 lie on both sides of the border between the cameras, in the lowest row; 5 and
    // 6 are the ones above them. Blue in the lowest row would mean that a background was cleared
    // after the pass, or beyond its camera's part.
    EXPECT_EQ((std::vector{seen[1], seen[2], seen[5], seen[6]}), (std::vector{red, green, blue, blue}));
}

TEST_F(SmallPicture, drawsARendererAsAPassWants) {
    // A triangle's edges alone, in a colour that the renderer knows nothing of.
    const auto edges = makeAsset<Material>(readShaders(R"(
        shader     Edges
        instance   color _MainColor = 1 1 1 1
        pass       flat: cull=0 edges=1
        [vertex]
        void vertex() { gl_Position = inPicture(wayTo(position)); }
        [fragment]
        out vec4 result;
        void fragment() { result = _MainColor; }
    )")[0]);
    const auto box = flat({}, white);
    box->object()->component<MeshHolder>()->setSharedMesh(wholePictureMesh());
    // A little smaller than the picture, so that the outer edges fall inside it and not on its
    // border.
    box->object()->setLocalScale({0.9f, 0.9f, 1});
    box->setShadowCasting(ShadowCasting::only); // nobody else draws it
    // The pass refers to this block, so what is set in it later shows in the next picture. While
    // it is empty, the renderer's own block gives the colour.
    PropertyBlock block;
    addPass(afterOpaque, [&](CommandList& list, const CameraTurn&) { list.drawRenderer(box, edges, 0, 0, block); });
    PropertyBlock own;
    own.set("_MainColor", green);
    box->setBlock(own);
    step();
    EXPECT_EQ(pixels()[0], green);
    EXPECT_NE(pixels()[5], pixels()[6]); // one of them lies on the diagonal
    block.set("_MainColor", red);
    step();
    EXPECT_EQ(pixels()[0], red);
    // The pass's block wins for that draw, but must not be written into the renderer's own.
    EXPECT_EQ(box->block().color("_MainColor"), green);
}

TEST_F(SmallPicture, showsWhatAPassAsksForInLaterPictures) {
    addPass(beforeOpaque, [&](CommandList&, const CameraTurn& turn) {
        if (&turn.camera == camera.get()) return;
        // These requests arrive while the first camera's picture is being drawn, and are enough to
        // make a list grow under it. They name no camera, so the main one, whose turn is later,
        // shows them.
        for (int i = 0; i < 50; ++i)
            drawOnce({.mesh = loadAsset<Mesh>("Models/Primitive_Box"), .material = flatMaterial(red)});
    });
    const auto first = newObject("first")->add<Camera>();
    first->copyFrom(*camera);
    first->order = -1;
    first->target = makeAsset<RenderTarget>(4, 4, 24);
    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    // This one is for the first camera alone, so the main picture must not show blue.
    drawOnce({.mesh = box, .material = flatMaterial(blue), .times = 2, .camera = first});
    EXPECT_EQ(shown(), red);
    // The first camera's picture is looked at through the main camera, without drawing anew. It
    // has to be blue: the red boxes were asked for too late for it.
    camera->target = first->target;
    EXPECT_EQ(pixels()[5], blue);
    // Its pass callback was what asked for the red boxes. Without it nothing is asked for, and
    // requests of the former frame must be gone.
    first->setEnabled(false);
    EXPECT_EQ(shown(), (Color{0, 0, 0, 0}));
}

TEST_F(SmallPicture, canShowItself) {
    // A target with several samples has to be resolved before it can be read as a plain texture,
    // so both kinds are tried.
    for (const int samples : {1, 4}) {
        SCOPED_TRACE(samples);
        camera->target = makeAsset<RenderTarget>(
            RenderTargetDescription{.width = 4, .height = 4, .depthBits = 24, .samples = samples});
        camera->background = green;
        const auto screen = flat({-0.5f, -0.5f, 0}, white), later = flat({0.5f, 0.5f, 0}, red);
        // The quad reads the target that it is drawn into, so it needs a copy of what was there
        // before it.
        screen->sharedMaterial()->set("_MainTex", Asset<Texture>(camera->target));
        // Drawn after the screen, so it has to land in the target itself and not in the copy.
        later->sharedMaterial()->setQueue(2100);
        step();
        EXPECT_EQ(pixels()[0], green);
        EXPECT_EQ(pixels()[15], red);

        // What comes right after it with the same material shows it, too.
        const auto earlier = flat({0.5f, -0.5f, 0}, blue), next = flat({-0.5f, 0.5f, 0}, white);
        earlier->sharedMaterial()->setQueue(1900);
        next->setSharedMaterial(screen->sharedMaterial());
        // A mesh of its own keeps it from being drawn in one batch with the screen.
        next->object()->component<MeshHolder>()->ownMesh();
        step();
        EXPECT_EQ(pixels()[0], green);
        // Next is white itself, so blue can only come from the earlier quad, by way of the picture
        // that it shows.
        EXPECT_GT(pixels()[8].b, 0.1f);
        // The fixture is the same in the next round, where quads left over would cover the new
        // ones.
        for (const auto& renderer : {screen, later, earlier, next}) destroy(renderer->object());
    }
}

TEST_F(SmallPicture, staysWholeWhenARendererHasAnotherPictureDrawn) {
    struct Mirror : Renderer {
        Ref<Camera> eye;
        Bounds bounds() const override { return {{}, Vector3::one}; }
        void draw(DrawQueue& queue) const override {
            // This draws a whole picture while the outer one is still collecting what to draw, so
            // lists that both use would lose or mix their entries.
            eye->render();
            queue.add(loadAsset<Mesh>("Models/Primitive_Box"), 0, sharedMaterial(), object()->localToWorld());
        }
    };
    const auto material = flatMaterial(red);
    const auto add = [&](const Vector3& at) {
        const auto renderer = flat(at, white);
        renderer->setSharedMaterial(material);
        return renderer;
    };
    add({-0.5f, -0.5f, 0});
    const auto mirror = newObject("mirror")->add<Mirror>();
    mirror->object()->setPosition({0.5f, -0.5f, 0});
    mirror->eye = newObject("eye")->add<Camera>();
    mirror->eye->copyFrom(*camera);
    mirror->eye->target = makeAsset<RenderTarget>(4, 4, 24);
    // A quad one unit high fills 1/2000 of this view, far below the level's 0.1, so the eye hides
    // the detailed one. The outer picture must not take over that choice.
    mirror->eye->orthographicSize = 1000; // too far away for the level
    // Switched off, it draws just when the mirror asks for it.
    mirror->eye->setEnabled(false);
    const auto shown = flatMaterial(white);
    shown->set("_MainTex", Asset<Texture>(mirror->eye->target));
    mirror->setSharedMaterial(shown);
    add({-0.5f, 0.5f, 0});
    const auto detailed = add({0.5f, 0.5f, 0});
    newObject("group")->add<LodGroup>()->setLevels({{0.1f, {detailed}}});
    step();
    const auto seen = pixels();
    for (const int pixel : {0, 12, 15}) EXPECT_EQ(seen[pixel], red) << pixel;
}

TEST_F(SmallPicture, goesOnWhereAnotherPictureWasDrawnInBetween) {
    const auto eye = newObject("eye")->add<Camera>();
    eye->copyFrom(*camera);
    // Another size than the main target, so a viewport that is not put back would show.
    eye->target = makeAsset<RenderTarget>(16, 16, 24);
    eye->object()->setPosition({100, 0, 0});
    eye->setEnabled(false);
    const Callback<GroupWork&> group([&](GroupWork& work) {
        // The eye's own picture comes through this hook, too; without the return, it would start
        // itself again without end.
        if (&work.camera == eye.get()) return;
        eye->render();
        // Recorded after the other picture, this has to land in the main camera's target, with its
        // view and viewport.
        work.list.drawMesh(loadAsset<Mesh>("Models/Primitive_Box"), Matrix4(), flatMaterial(green));
    });
    pipelineHooks().drawGroups.add(group);
    EXPECT_EQ(shown(), green);
    pipelineHooks().drawGroups.remove(group);
}

// Four quarters of a plane that are one mesh, and the colour of each in a list.
TEST_F(SmallPicture, givesEachPartOfAMergedMeshItsOwnValues) {
    const auto merged = makeAsset<Mesh>();
    std::vector<Vector3> corners, spots;
    std::vector<std::uint32_t> triangles;
    for (std::uint32_t part = 0; part < 4; ++part) {
        for (const Vector3& corner : {Vector3{-1, -1, 0}, {-1, 0, 0}, {0, 0, 0}, {0, -1, 0}}) {
            corners.push_back(corner + Vector3{float(part % 2), part < 2 ? 0.f : 1.f, 0});
            // The third number of the texture coordinate is the part's index, by which a part
            // finds its entry in the list of colours.
            spots.push_back({0, 0, float(part)});
        }
        for (const std::uint32_t i : {0, 1, 2, 0, 2, 3}) triangles.push_back(part * 4 + i);
    }
    merged->setPositions(corners);
    merged->setUv(0, spots);
    merged->setTriangles(triangles);
    const auto renderer = flat({}, white);
    renderer->object()->component<MeshHolder>()->setSharedMesh(merged);
    const auto showColors = [&](std::initializer_list<Color> colors) {
        std::vector<Vector4> list;
        for (const Color& color : colors) list.push_back({color.r, color.g, color.b, 1});
        PropertyBlock block;
        block.set("_MainColor", list);
        renderer->setBlock(block);
        step();
        const auto seen = pixels();
        // The corner pixels stand for parts 0 to 3 in this order: part 1 is moved by one to the
        // right, part 2 by one up, part 3 by both.
        return std::vector{seen[0], seen[3], seen[12], seen[15]};
    };
    EXPECT_EQ(showColors({red, green, blue, white}), (std::vector{red, green, blue, white}));
    // Parts 2 and 3 have no entry in a list of two and take its last one, green, not the blue and
    // white left from the call before.
    EXPECT_EQ(showColors({blue, green}), (std::vector{blue, green, green, green})) << "none reads what others wrote";

    // The parts change places.
    renderer->setPartPlacements({Matrix4::trs({1, 1, 0}, {}), {}, {}, Matrix4::trs({-1, -1, 0}, {})});
    EXPECT_EQ(showColors({red, green, blue, white}), (std::vector{white, green, blue, red}));
}

TEST_F(SmallPicture, keepsTheInstancesOfGroups) {
    const auto mesh = loadAsset<Mesh>("Models/Primitive_Box");
    const auto material = flatMaterial(white);
    const auto at = [](float x, float y) { return Matrix4::trs({x, y, 0}, {}, {0.9f, 0.9f, 1}); };
    // The negative width turns the order of the corners around, so it cannot share a batch with
    // the others.
    const auto mirrored = Matrix4::trs({-0.5f, 0.5f, 0}, {}, {-0.9f, 0.9f, 1});
    const auto below = std::make_shared<KeptInstances>(std::vector{at(-0.5f, -0.5f), at(0.5f, -0.5f)}),
               above = std::make_shared<KeptInstances>(std::vector{mirrored, at(0.5f, 0.5f)});
    // One colour for each instance of this group; the other group sets none and follows the
    // material.
    below->block.set("_MainColor", std::vector<Vector4>{{1, 0, 0, 1}, {0, 1, 0, 1}});
    const Callback<GroupWork&> group([&](GroupWork& work) {
        if (work.pass == "UniversalForward") work.list.drawKept(mesh, 0, material, 0, {below, above});
    });
    pipelineHooks().drawGroups.add(group);
    const auto corners = [&] {
        step();
        const auto seen = pixels();
        return std::vector{seen[0], seen[3], seen[12], seen[15]};
    };
    EXPECT_EQ(corners(), (std::vector{red, green, white, white}));
    // Four instances of two groups make two batches: the three that are not mirrored go together,
    // though just two of them bring colours.
    EXPECT_EQ(frameStats().all.batches, 2) << "the mirrored one has its front on the other side";
    material->set("_MainColor", blue);
    EXPECT_EQ(corners(), (std::vector{red, green, blue, blue}));
    // The block is changed after the group was drawn, so nothing made from its former content may
    // be used again. Black times the material's blue is black.
    above->block.set("_MainTex", Texture::black());
    EXPECT_EQ(corners(), (std::vector{red, green, Color::black, Color::black}));
    pipelineHooks().drawGroups.remove(group);
}

TEST_F(SmallPicture, waitsForDrawsThatWriteBuffers) {
    const auto shader = [](const std::string& name, const std::string& fragment) {
        return makeAsset<Material>(readShaders("shader " + name + R"(
            pass all: cull=0 depthTest=8
            [vertex]
            void vertex() { gl_Position = vec4(position.xy, 0, 1); }
            [fragment]
            layout(std430) buffer _Lines { vec4 lines[]; };
            out vec4 result;
            int at(vec2 point) { return int(point.y) * 256 + int(point.x); }
            void fragment() { )" + fragment + " }")[0]);
    };
    camera->target = makeAsset<RenderTarget>(256, 256, 24);
    // One entry of 16 bytes, a vec4, for each pixel of the target.
    const auto lines = makeAsset<GpuBuffer>(256 * 256, 16);
    // Pixel (0, 0) writes the entry of pixel (255, 255) and the other way round. What a pixel
    // reads thus comes from a far one of the draw before, and is missing if the second draw does
    // not wait.
    const auto write = shader("Write", "lines[at(256 - gl_FragCoord.xy)] = vec4(0, 1, 0, 1); result = vec4(0);");
    const auto read = shader("Read", "result = lines[at(gl_FragCoord.xy)];");
    for (const auto& material : {write, read}) material->set("_Lines", lines);
    addPass(beforeTransparent, [&](CommandList& list, const CameraTurn&) {
        for (const auto& material : {write, read}) list.drawMesh(wholePictureMesh(), Matrix4(), material);
    });
    EXPECT_EQ(shown(), green);
}
