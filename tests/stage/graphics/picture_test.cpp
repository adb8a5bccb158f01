// Whole pictures, drawn and read back.
#include "stage/graphics/additional_data.h"
#include "stage/graphics/builtin_meshes.h"
#include "stage/graphics/debug_view.h"
#include "stage/graphics/draw_queue.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/kept_instances.h"
#include "stage/graphics/lod_group.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/shader_globals.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/scene/scenes.h"
#include "support/print_maths.h"
#include "support/random_play.h"
#include "support/small_picture.h"

using namespace stage;

namespace {

// The last one is a pixel that nothing was drawn to: its alpha is 0 as well, unlike that of black.
constexpr Color red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1}, white = Color::white, nothing{0, 0, 0, 0};

} // namespace

// The 16 pixels run from left to right and from the bottom up: 0 and 3 are the lower corners, 12
// and 15 the upper ones.
TEST_F(SmallPicture, hasItsCornersWhereTheyBelong) {
    flat({-0.5f, -0.5f, 0}, red);
    flat({0.5f, -0.5f, 0}, green);
    flat({-0.5f, 0.5f, 0}, blue);
    flat({0.5f, 0.5f, 0}, {1, 0.2f, 0.6f});
    step();
    const auto seen = pixels();
    EXPECT_EQ(seen[0], red);
    EXPECT_EQ(seen[3], green);
    EXPECT_EQ(seen[12], blue);
    EXPECT_NEAR(seen[15].g, 0.2f, 0.01f);

    // Only what lies inside of both, in the texture's own order of channels.
    Texture part({.width = 2, .height = 2, .format = TextureFormat::ARGB32});
    // Of the area from (3, 3) on, only the pixel (3, 3) is in the picture. It lands at (1, 1), and
    // the others keep their zeros. Alpha comes first, then 1, 0.2 and 0.6 as 255, 51 and 153.
    part.readPixels({3, 3, 4, 4}, 1, 1);
    EXPECT_EQ(Bytes(part.bytes().begin(), part.bytes().end()),
              (Bytes{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 255, 255, 51, 153}));
    // Here three of the four pixels lie left of or below the picture. The one inside, (0, 0),
    // keeps its offset and so arrives at (1, 1).
    part.readPixels({-1, -1, 2, 2}, 0, 0);
    EXPECT_EQ(part.pixel(1, 1), red);
}

TEST(Pictures, startAtTheTopInFilesAndAtTheBottomHere) {
    // Above red and green, below blue and white.
    const Bytes file =
        fromBase64("iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAEklEQVR4nGP4z8DAAMIM/4EAAB/uBfsL2WiLAAAAA"
                   "ElFTkSuQmCC");
    // Made with one pixel, it must take on the size of the file: four pixels are compared below.
    Texture texture(1, 1);
    ASSERT_TRUE(loadImage(texture, file));
    EXPECT_EQ(texture.pixels(), (std::vector<Color>{blue, white, red, green}));
    Texture again(1, 1);
    // Writing has to turn the rows round again, or the second reading would give them upside down.
    ASSERT_TRUE(loadImage(again, toPng(texture)));
    EXPECT_EQ(again.pixels(), texture.pixels());
}

// Each step sets a value that ranks higher than the last one and expects it to win, then takes
// them away again in turn.
TEST_F(SmallPicture, takesValuesFromBlockThenMaterialThenAll) {
    const auto renderer = flat({}, white);
    renderer->object()->setLocalScale({2, 2, 1});
    // A fresh material of the same shader has no colour of its own, so the shader's default and
    // then the global value can show through.
    const auto plain = makeAsset<Material>(renderer->sharedMaterial()->shader());
    renderer->setSharedMaterial(plain);
    EXPECT_EQ(shown(), white);
    globalProperties().set("_MainColor", blue);
    EXPECT_EQ(shown(), blue);
    plain->set("_MainColor", green);
    EXPECT_EQ(shown(), green);

    PropertyBlock block;
    block.set("_MainColor", red);
    renderer->setBlock(block);
    // Changes only the local block. The renderer still shows red until the block is set again, so
    // it holds a copy.
    block.set("_MainColor", white);
    EXPECT_EQ(shown(), red);
    renderer->setBlock(block);
    EXPECT_EQ(shown(), white);

    const auto texture = makeAsset<Texture>(1, 1);
    texture->setPixel(0, 0, green);
    block.set("_MainTex", texture);
    renderer->setBlock(block);
    EXPECT_EQ(shown(), green);
    texture->destroy();
    // A texture that has been destroyed counts as none, and the block's white remains.
    EXPECT_EQ(shown(), white);

    renderer->setBlock({});
    plain->set("_MainColor", blue);
    EXPECT_EQ(shown(), blue);
    // Global values outlast the test and would colour what later ones draw.
    globalProperties().clear();
}

TEST_F(SmallPicture, showsClockwiseTrianglesAndTheNearerOne) {
    const auto renderer = flat({}, red);
    auto triangle = makeAsset<Mesh>();
    // One triangle larger than the square, so that it covers it entirely. In the order 0, 1, 2 it
    // runs clockwise for the camera.
    triangle->setPositions(std::vector<Vector3>{{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}});
    triangle->setTriangles(std::vector<std::uint32_t>{0, 1, 2});
    const auto holder = renderer->object()->component<MeshHolder>();
    holder->setSharedMesh(triangle);
    EXPECT_EQ(shown(), red);
    // The same corners the other way round show the back, which is culled by default.
    triangle->setTriangles(std::vector<std::uint32_t>{0, 2, 1});
    EXPECT_EQ(shown(), nothing);
    PropertyBlock bothSides;
    // With culling off even the back is drawn, which shows that only the winding had hidden it.
    bothSides.set("_Cull", 0);
    renderer->setBlock(bothSides);
    EXPECT_EQ(shown(), red);
    renderer->setBlock({});
    renderer->object()->setLocalScale({-1, 1, 1}); // mirrored, it still shows the same side
    // A negative scale turns the winding round on the screen. The renderer has to make up for
    // that, or the back would appear here.
    EXPECT_EQ(shown(), nothing);
    triangle->setTriangles(std::vector<std::uint32_t>{0, 1, 2});
    EXPECT_EQ(shown(), red);

    // The camera looks along +z, so a smaller z is nearer and a larger one lies behind.
    const auto nearer = flat({0, 0, -1}, green);
    EXPECT_EQ(shown(), green);
    nearer->object()->setPosition({0, 0, 2});
    EXPECT_EQ(shown(), red);
    triangle->destroy();
    // A destroyed mesh draws nothing and uncovers what is behind it; the same goes for a destroyed
    // material below.
    EXPECT_EQ(shown(), green);
    nearer->sharedMaterial()->destroy();
    EXPECT_EQ(shown(), nothing);
}

TEST_F(SmallPicture, givesBackANumberWrittenAsAColour) {
    // Target and texture are both linear, so no sRGB curve changes the values on their way and
    // each byte returns exactly.
    camera->target = makeAsset<RenderTarget>(
        RenderTargetDescription{.width = 4, .height = 4, .depthBits = 24, .space = ColorSpace::linear});
    const auto renderer = flat({}, white);
    renderer->object()->setLocalScale({2, 2, 1});
    PropertyBlock block;
    block.set("_MainColor", Vector4{0x12, 0x34, 0x56, 0x78} / 255);
    renderer->setBlock(block);
    step();
    RenderTarget::setActive(camera->target);
    Texture read({.width = 1, .height = 1, .format = TextureFormat::ARGB32, .space = ColorSpace::linear});
    read.readPixels({1, 1, 1, 1});
    // ARGB32 stores alpha first, hence 0x78 before the other three.
    EXPECT_EQ(Bytes(read.bytes().begin(), read.bytes().end()), (Bytes{0x78, 0x12, 0x34, 0x56}));
}

TEST_F(SmallPicture, bendsMeshesWithTheirBones) {
    auto mesh = makeAsset<Mesh>();
    mesh->setPositions(std::vector<Vector3>{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
    mesh->setIndices(std::vector<std::uint32_t>{0, 1, 2, 3}, Topology::quads);
    // The first two corners follow bone 0 alone and the last two bone 1 alone, so each bone moves
    // one edge of the square.
    const BoneWeights left{{0, 0, 0, 0}, {1, 0, 0, 0}}, right{{1, 0, 0, 0}, {1, 0, 0, 0}};
    mesh->setBoneWeights(std::vector<BoneWeights>{left, left, right, right});
    mesh->bindPoses.resize(2);
    const auto renderer = newObject("skin")->add<SkinnedRenderer>();
    const auto one = newObject("one"), two = newObject("two");
    renderer->setSharedMesh(mesh);
    renderer->setBones({one, two});
    renderer->setSharedMaterial(flatMaterial(red));
    step();
    // Pixel 7 is the right end of the second row, pixel 4 its left end.
    EXPECT_EQ(pixels()[7], red);
    two->setPosition({-1, 0, 0}); // the right edge moves to the middle
    step();
    EXPECT_EQ(pixels()[7], nothing);
    EXPECT_EQ(pixels()[4], red);
    // Corners at x = -1 moved by a bone at x = -1 would reach -2. The bounds allow for it, though
    // no corner on that side follows this bone.
    EXPECT_EQ(renderer->bounds().min().x, -2) << "it may reach as far as its bones";
}

// Though mesh and bones have changed as often as those before them.
TEST_F(SmallPicture, bendsWhatAFigureGetsAtRest) {
    // A new mesh whose bind pose shifts it by x. Each call makes the same number of changes, so a
    // count of changes cannot tell two of them apart.
    const auto meshAt = [](float x) {
        const auto mesh = makeAsset<Mesh>();
        mesh->setPositions(std::vector<Vector3>{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        mesh->setIndices(std::vector<std::uint32_t>{0, 1, 2, 3}, Topology::quads);
        mesh->setBoneWeights(std::vector(4, BoneWeights{{}, {1}}));
        mesh->bindPoses = {Matrix4::trs({x, 0, 0}, {})};
        return mesh;
    };
    const auto boneAt = [](float x) {
        const auto bone = newObject("bone");
        bone->setPosition({x, 0, 0});
        return bone;
    };
    const auto renderer = newObject("skin")->add<SkinnedRenderer>();
    renderer->setSharedMaterial(flatMaterial(red));
    renderer->setSharedMesh(meshAt(9));
    renderer->setBones({boneAt(0.1f)});
    // The shift of 9 and the bone's 0.1 add up, which puts the square far outside of the picture.
    EXPECT_EQ(shown(), nothing);
    renderer->setSharedMesh(meshAt(0));
    // Must be bent anew for the other mesh: now only the bone's 0.1 is left. The exchange of the
    // bone below moves it out again.
    EXPECT_EQ(shown(), red);
    renderer->setBones({boneAt(9)});
    EXPECT_EQ(shown(), nothing);
}

// A level is shown from its height upwards, as a part of the picture's height; below the last one
// nothing is.
TEST_F(SmallPicture, choosesLevelsOfDetailByHeight) {
    const auto fine = flat({}, red), coarse = flat({}, green);
    const auto group = newObject("group")->add<LodGroup>();
    group->size = 2;
    group->setLevels({{0.5f, {fine}}, {0.1f, {coarse}}});
    EXPECT_EQ(shown(), red); // as high as the picture
    camera->orthographicSize = 4;
    // A size of 2 in a picture 8 units high is 0.25, which lies between 0.5 and 0.1.
    EXPECT_EQ(group->levelFor(*camera), 1);
    camera->orthographicSize = 20;
    // 2 of 40 units is 0.05, less than the last level asks for.
    EXPECT_EQ(shown(), nothing);
    camera->orthographicSize = 1;
    group->setLevels({{2, {fine}}, {1, {coarse}}});
    // The height is exactly 1 again: too little for the first level, and just enough for the
    // second, as the limit itself counts.
    EXPECT_EQ(shown(), green);
    group->setEnabled(false);
    // Without its group each renderer stands for itself. Both are in the same place, so the coarse
    // one has to go for the fine one to be seen.
    coarse->object()->setActive(false);
    EXPECT_EQ(shown(), red);

    camera->orthographic = false;
    camera->fieldOfView = 60;
    group->object()->setPosition({0, 0, 5});
    // With perspective, 2 / (2 * 10 * tan 30°) is 0.1732 at a distance of 10.
    EXPECT_NEAR(group->relativeHeight(*camera), 0.1732f, 1e-4f);
}

// A wall of 16 blocks, each small enough to tempt a renderer into leaving it out, which would tear
// a hole into the whole.
TEST_F(SmallPicture, showsSmallThingsHoweverLittleDetailIsWanted) {
    PipelineSettings::inForce().detail = 0.5f;
    camera->target = makeAsset<RenderTarget>(256, 256, 24);
    const float side = 0.25f;
    std::vector<Ref<MeshRenderer>> wall;
    for (const float x : {-1.5f, -0.5f, 0.5f, 1.5f})
        for (const float y : {-1.5f, -0.5f, 0.5f, 1.5f}) {
            // Blocks of 0.25 at distances of 0.25 touch each other and form a square with sides of
            // 1.
            wall.push_back(flat(Vector3{x, y, 0} * side, red));
            wall.back()->object()->setLocalScale(Vector3::one * side);
        }
    const auto expectWall = [&](const char* why) {
        step();
        EXPECT_EQ(copyOf(camera->target)->pixel(128, 128), red) << why;
    };
    // Without perspective the distance does not change the size, so it must not count against the
    // blocks.
    camera->object()->setPosition({0, 0, -500});
    expectWall("orthographic");
    camera->orthographic = false;
    // With one degree the view is about 8.7 units high at this distance, so a block still covers
    // some 7 of 256 pixels.
    camera->fieldOfView = 1;
    expectWall("zoomed");
    camera->fieldOfView = 60;
    // Now the view is about 69 units high: a block has 0.9 of a pixel, but the wall nearly 4.
    camera->object()->setPosition({0, 0, -60});
    expectWall("each block smaller than a pixel");
    // Empty bounds say nothing about the size and must not be taken for a size of zero.
    for (const auto& block : wall) block->object()->component<MeshHolder>()->ownMesh()->setBounds({});
    expectWall("nobody has said how large it is");
}

TEST_F(SmallPicture, isShadedBySmallThingsOfGroupsHoweverLittleDetailIsWanted) {
    sun->object()->setRotation(Quaternion::euler(0, 45, 0)); // from the left, past the camera
    place("Box", {0, 0, 2}, white)->object()->setLocalScale({4, 4, 1});
    const Color bright = shown();
    // Stands left of the picture. Light at 45 degrees moves 1.5 to the right on its way to the
    // wall's front at z = 1.5, so the shadow falls around (-0.25, -0.25).
    const auto small =
        std::make_shared<KeptInstances>(std::vector{Matrix4::trs({-1.75f, -0.25f, 0}, {}, {0.6f, 0.6f, 0.1f})});
    const Callback<GroupWork&> group([&](GroupWork& work) {
        // Drawn for shadows only, so what changes in the picture can only be the shadow.
        if (work.pass == "ShadowCaster")
            work.list.drawKept(loadAsset<Mesh>("Models/Primitive_Box"), 0, flatMaterial(), 0, {small});
    });
    pipelineHooks().drawGroups.add(group);
    sun->shadows = LightShadows::hard;
    PipelineSettings& settings = PipelineSettings::inForce();
    settings.shadowCascades = 1;
    settings.shadowMapSize = 512;
    settings.detail = 0.5f;
    EXPECT_LT(shown().r, bright.r - 0.3f);
    // The hook refers to locals of this test and is shared by all pictures, so it must go before
    // they do.
    pipelineHooks().drawGroups.remove(group);
}

// The camera stands in the middle of six boxes, and each face must show the colour of the box on
// its side.
TEST_F(SmallPicture, drawsCubesAsShadersLookThemUp) {
    camera->orthographic = false;
    camera->object()->setPosition({});
    camera->target = nullptr;
    // In the order of the faces: +X, -X, +Y, -Y, +Z, -Z. The index is used as the face below.
    const std::pair<Vector3, Color> sides[] = {{{3, 0, 0}, red},    {{-3, 0, 0}, green},    {{0, 3, 0}, blue},
                                               {{0, -3, 0}, white}, {{0, 0, 3}, {1, 1, 0}}, {{0, 0, -3}, {0, 1, 1}}};
    for (const auto& [at, color] : sides) flat(at, color)->object()->setLocalScale({3, 3, 3});
    // Small and off the middle, it shows which way round a face is; the plain colours could not.
    flat({1.2f, 0.9f, 0.9f}, {1, 0, 1})->object()->setLocalScale({0.2f, 0.2f, 0.2f}); // in front of +X, above
    const auto cube = makeAsset<Texture>(TextureDescription{.width = 8, .height = 8, .kind = TextureKind::cube});
    ASSERT_TRUE(camera->renderToCube(cube));
    // Four bytes per texel in rows of eight. Alpha is set to 1 here and thus not compared.
    const auto at = [&](int face, int x, int y) {
        const BytesView bytes = cube->bytes(0, face).subspan((y * 8 + x) * 4, 4);
        return Color{float(bytes[0]), float(bytes[1]), float(bytes[2]), 255} / 255;
    };
    for (int face = 0; face < 6; ++face) EXPECT_EQ(at(face, 4, 4), sides[face].second) << face;
    // The box is at 0.9 / 1.2 = 0.75 of the way to both edges, so it covers the corner texel.
    EXPECT_EQ(at(0, 0, 0), (Color{1, 0, 1})); // z rises to the left, y downwards
    // A texture that is no cube is refused by the result, not by an exception.
    EXPECT_FALSE(camera->renderToCube(makeAsset<Texture>(8, 8)));
}

// They are kept, and mirrored for good.
TEST_F(SmallPicture, drawsCubesWithoutAidsForTheViewer) {
    // Both a feature and its pass. On the screen it would paint everything blue, so a cube drawn
    // with it could not be overlooked.
    struct Fog : RendererFeature, RenderPass {
        void addPasses(CameraTurn& turn) override { turn.add(std::make_shared<Fog>()); }
        void execute(CommandList& list, const CameraTurn&) override { list.clearColor(blue); }
    };
    place("Box", {0, 0, 0}, white);
    const auto cube = makeAsset<Texture>(TextureDescription{.width = 8, .height = 8, .kind = TextureKind::cube});
    const auto drawn = [&] {
        camera->renderToCube(cube);
        return Bytes(cube->bytes().begin(), cube->bytes().end());
    };
    const Bytes plain = drawn();
    pipelineRenderers()[0].features.push_back(std::make_shared<Fog>());
    EXPECT_EQ(drawn(), plain);
    setDebugMode(DebugMode::albedo);
    EXPECT_EQ(drawn(), plain);
    // The mode is left out while the cube is drawn, yet must be in force afterwards.
    EXPECT_EQ(debugMode(), DebugMode::albedo);
    // The mode is shared by all pictures and would show in later tests.
    setDebugMode(DebugMode::none);
}

TEST_F(SmallPicture, isLitAndShadedByWhatItDoesNotShow) {
    sun->object()->setRotation(Quaternion::euler(0, 45, 0)); // from the left, past the camera
    place("Box", {0, 0, 2}, white)->object()->setLocalScale({4, 4, 1});
    // Outside of the picture, which ends at x = -1. Its shadow falls 1.5 further to the right,
    // into the second column.
    place("Box", {-1.75f, 0, 0}, white)->object()->setLocalScale({0.6f, 4, 0.1f});
    // Takes the sun away from everything, so only the ambient light is left to compare with.
    sun->cullingMask = 0;
    const Color dark = shown();
    EXPECT_NEAR(dark.b, environment().ambientColor.b, 0.01f);
    sun->cullingMask = ~0u;
    const Color bright = shown();
    EXPECT_GT(bright.r, dark.r + 0.3f);
    sun->shadows = LightShadows::hard;
    // Full shadow must be exactly as dark as having no sun, while pixel 7, beside the shadow,
    // stays as bright as before.
    EXPECT_EQ(shown(), dark);
    EXPECT_EQ(pixels()[7], bright);
    for (const float distance : {0.f, 50.f}) { // a game's own counts, whatever the quality
        // One of the two distances is 0 while the other is 50. The shadow follows the
        // environment's, so the pipeline's must not override it.
        PipelineSettings::inForce().setShadowDistance(50 - distance);
        environment().shadowDistance = distance;
        EXPECT_EQ(shown(), distance > 0 ? dark : bright);
    }

    const auto lamp = newObject("lamp")->add<Light>();
    // One unit before the wall, opposite pixel 11. With a range of 1.2 it reaches that one, but
    // not the pixel of shown(), which is 1.5 away.
    lamp->object()->setPosition({0.75f, 0.25f, 0.5f});
    lamp->color = red;
    lamp->range = 1.2f;
    EXPECT_EQ(shown(), dark);
    EXPECT_GT(pixels()[11].r, bright.r);
    // A red lamp may add to red only.
    EXPECT_EQ(pixels()[11].g, bright.g);

    environment().fog = true;
    environment().fogColor = green;
    // The wall is well beyond this distance, so nothing of its own colour is left.
    environment().fogEnd = 1;
    EXPECT_EQ(shown(), green);
}

TEST_F(SmallPicture, keepsItsSunOnceThatWasHidden) {
    const auto first = environment().activeSun(), second = newObject("as bright")->add<Light>();
    second->type = LightType::directional;
    second->intensity = first->intensity;
    for (const bool on : {false, true}) {
        first->object()->setActive(on);
        // Of two suns equally bright the earlier one wins once it is back, so the choice does not
        // depend on which was used last.
        EXPECT_EQ(environment().activeSun(), on ? first : second);
    }
}

// A wall, and a lamp to the left with something beside it: turned so that its shadow falls to all six sides.
TEST_F(SmallPicture, isShadedFromLamps) {
    environment().ambientMode = AmbientMode::color;
    // Without any other light a shadow is exactly black and can be compared as such.
    environment().ambientColor = Color::black;
    sun->setEnabled(false);
    const auto all = newObject("all");
    // Everything hangs on one object, the camera too. However it turns, the picture must stay the
    // same while the lamp's shadow falls another way in the world.
    camera->object()->setParent(all, Keep::localPlacement);
    place("Box", {0, 0, 2}, white)->object()->setParent(all, Keep::localPlacement);
    // The camera was attached first, so child 1 is the wall.
    all->child(1)->setLocalScale({4, 4, 1});
    const auto screen = place("Box", {0.5f, 0, 0}, white);
    screen->object()->setParent(all, Keep::localPlacement);
    // Seen from the lamp at x = 0.25, its 0.2 to 0.8 widen to about 0.1 to 1.6 on the wall: pixel
    // 7 is in the shadow, pixel 4 is not.
    screen->object()->setLocalScale({0.6f, 4, 0.1f});
    const auto lamp = newObject("lamp", all)->add<Light>();
    lamp->object()->setLocalPosition({0.25f, 0, -1});
    lamp->range = 20;
    lamp->intensity = 9;
    lamp->spotAngle = 120;
    // It only casts its shadow; drawn itself, it would cover the pixels that are compared.
    screen->setShadowCasting(ShadowCasting::only);
    for (const LightType type : {LightType::point, LightType::spot})
        for (const Vector3& turn : {Vector3{}, {0, 90, 0}, {0, 180, 0}, {0, 270, 0}, {90, 0, 0}, {-90, 0, 0}}) {
            SCOPED_TRACE(testing::Message() << int(type) << " turned by " << turn.x << ", " << turn.y);
            all->setRotation(Quaternion::euler(turn));
            lamp->type = type;
            lamp->shadows = LightShadows::none;
            step();
            const auto bright = pixels();
            lamp->shadows = LightShadows::soft;
            step();
            const auto shaded = pixels();
            EXPECT_GT(bright[7].r, 0.3f);
            EXPECT_EQ(shaded[4], bright[4]);
            EXPECT_EQ(shaded[7], Color::black);
        }
    // With no lamp allowed a shadow, the same pixel is lit again, though the lamp still asks for
    // one.
    PipelineSettings::inForce().lampShadows = 0;
    EXPECT_GT((step(), pixels()[7].r), 0.3f);
}

TEST_F(SmallPicture, isLitByLampsThatFadeAsTheySay) {
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = Color::black;
    sun->setEnabled(false);
    // Its front is at z = 0, so the lamp's distance from the pixel that is read is just the number
    // passed to lightFrom().
    place("Box", {0, 0, 0.5f}, white)->object()->setLocalScale({4, 4, 1});
    const auto lamp = newObject("lamp")->add<Light>();
    lamp->range = 8;
    const auto shape = additionalData<LightAdditionalData>(*lamp);
    const auto lightFrom = [&](float away) {
        lamp->object()->setPosition({-0.25f, -0.25f, -away}); // before the pixel that is read
        // Brought back to linear light, where halves and quarters can be compared.
        return toLinear(shown().r);
    };
    lamp->intensity = 0.5f;
    // Twice the distance gives a quarter of the light.
    EXPECT_NEAR(lightFrom(2), lightFrom(1) / 4, 0.01f) << "with the square";
    shape->useInverseSquareFallOff = false;
    // The light expected is a part of the full one, with a range of 8. Exponent 1 falls evenly: 1
    // - 2/8 = 0.75 at 2. Exponent 2 squares that: 0.25 at 4. Negative exponents and radii count as
    // 0, and beyond the range it is dark whatever the exponent.
    const struct {
        float exponent, radius, away, light;
    } rows[] = {{1, 0, 2, 0.75f}, {1, 0, 6, 0.25f}, {2, 0, 4, 0.25f}, {0, 0, 6, 1},    {1, 4, 2, 0.5f},
                {-3, 0, 6, 1},    {1, 0, 9, 0},     {0, 0, 9, 0},     {1, 0, 4, 0.5f}, {1, -5, 4, 0.5f}};
    for (const auto& row : rows) {
        shape->falloffExponent = row.exponent;
        shape->sourceRadius = row.radius;
        // Halved, because the lamp has an intensity of 0.5.
        EXPECT_NEAR(lightFrom(row.away), row.light / 2, 0.01f)
            << row.away << " away, to the power of " << row.exponent << ", radius " << row.radius;
    }
}

// Whatever games make of their lamps: light is never taken away, and those that are right still shine.
TEST_F(SmallPicture, isNeverDarkenedByLamps) {
    environment().ambientMode = AmbientMode::color;
    environment().ambientColor = {0.2f, 0.2f, 0.2f};
    sun->object()->setRotation({});
    // Dim light on purpose: were the wall at full white, a loss of light could go unnoticed.
    sun->intensity = 0.1f;
    const auto wall = place("Box", {0, 0, 0.5f}, white);
    wall->object()->setLocalScale({4, 4, 1});
    wall->sharedMaterial()->set("_Smoothness", 0.5f);
    const auto good = newObject("lamp")->add<Light>();
    good->object()->setPosition({0, 0, -1});
    good->intensity = 0.1f;
    // What the wall gets from the sun and the good lamp alone. The other lamps may add to it, but
    // not take from it.
    const float lit = shown().r;
    PipelineSettings::inForce().lampShadows = 4;

    // A fixed start makes each run the same, so the number of a failing round leads back to the
    // same lamps.
    RandomPlay random(5);
    const auto number = [&] {
        const float all[] = {0, 1, 2, 0.3f, -1, NAN, infinity, -infinity, 1e30f, 1e-30f};
        // Three times in four one of the first four, plain values, else any of the ten. If all
        // were wild, few lamps would be left that shine at all.
        return random.below(4) ? all[random.below(4)] : random.pick(all);
    };
    std::vector<Ref<Light>> lamps;
    for (int i = 0; i < 30; ++i) lamps.push_back(newObject("any")->add<Light>());
    for (int round = 0; round < 60; ++round) {
        for (const auto& lamp : lamps) {
            lamp->object()->setPosition({number(), number(), -number()});
            lamp->object()->setRotation(Quaternion::euler(number(), number(), number()));
            lamp->type = LightType(random.below(4));
            lamp->shadows = LightShadows(random.below(3));
            lamp->color = {number(), number(), number()};
            for (float* value :
                 {&lamp->intensity, &lamp->range, &lamp->spotAngle, &lamp->innerSpotAngle, &lamp->shadowStrength,
                  &lamp->shadowBias, &lamp->shadowNormalBias, &lamp->shadowNearPlane})
                *value = number();
            const auto shape = additionalData<LightAdditionalData>(*lamp);
            shape->useInverseSquareFallOff = random.below(2);
            for (float* value : {&shape->falloffExponent, &shape->sourceRadius, &shape->specularIntensity})
                *value = number();
        }
        // A pixel that is not a number fails here too, as comparing it gives false.
        ASSERT_GE(shown().r, lit - 0.01f) << "round " << round;
    }
}

TEST_F(SmallPicture, isShadedLessByWhatFades) {
    sun->object()->setRotation(Quaternion::euler(0, 45, 0));
    sun->shadows = LightShadows::soft;
    place("Box", {0, 0, 2}, white)->object()->setLocalScale({4, 4, 1});
    // As a solid box first; then the same box is made to fade, and its shadow must become lighter.
    const auto veil = place("Box", {-1.75f, 0, 0}, white);
    veil->object()->setLocalScale({0.6f, 4, 0.1f});
    for (const char* shader :
         {"Vorko/Scene/Base", "Vorko/Scene/Voxel/Base", "Vorko/Character/V4_1/Body", "Vorko/Character/V4_1/Hair"}) {
        SCOPED_TRACE(shader);
        const auto material = makeAsset<Material>(Shader::find(shader));
        veil->setSharedMaterial(material);
        const Color dark = shown();
        // The two blend factors, the queue and the transparency together make the material fade,
        // while it still writes depth.
        material->set("_SrcBlend", 5);
        material->set("_DstBlend", 10);
        material->setQueue(3000);
        material->set("_Transparency", 0.5f);
        const float thin = shown().r;
        material->set("_ZWrite", 0); // glass
        const float none = shown().r;
        // Half a shadow has to differ clearly from both the full one and none.
        EXPECT_GT(thin, dark.r + 0.1f);
        EXPECT_LT(thin, none - 0.1f);
        // Back to what cast a thin shadow, so that only the camera's setting can take it away
        // below.
        material->set("_ZWrite", 1);
        auto& shadows = additionalData<CameraAdditionalData>(*camera)->m_TransparentShadow;
        shadows = CameraAdditionalData::TransparentShadow::Off;
        EXPECT_EQ(shown().r, none);
        // A reference into the camera's own data: without this the next shader would start with
        // such shadows off.
        shadows = CameraAdditionalData::TransparentShadow::UsePipelineSettings;
    }
}

// Whatever a tier can even out, there are no spots.
TEST_F(SmallPicture, isShadedEvenlyByGlass) {
    // The light comes straight on and the pane covers the whole wall, so every pixel should be
    // shaded alike.
    sun->object()->setRotation({});
    place("Box", {0, 0, 2}, white)->object()->setLocalScale({4, 4, 1});
    const auto pane = place("Box", {0, 0, 0}, white);
    pane->object()->setLocalScale({4, 4, 0.1f});
    // Leaves the pane itself out of the picture; only what it does to the light is compared.
    pane->setShadowCasting(ShadowCasting::only);
    const auto glass = pane->sharedMaterial();
    for (const auto& [name, value] : {std::pair{"_SrcBlend", 5}, {"_DstBlend", 10}}) glass->set(name, value);
    glass->setQueue(3000);
    glass->set("_Transparency", 0.55f);
    // Three levels of detail with hard and soft shadows each, as every one of them may shade in
    // another way.
    for (const int detail : {300, 500, 700})
        for (const LightShadows kind : {LightShadows::hard, LightShadows::soft}) {
            PipelineSettings::inForce().shaderDetail = detail;
            sun->shadows = kind;
            step();
            const auto seen = pixels();
            // Compared with the first pixel, not with a given brightness: how dark the shadow is
            // may differ, but not from place to place.
            for (const Color& pixel : seen) EXPECT_NEAR(pixel.r, seen[0].r, 0.02f) << detail << ", " << int(kind);
        }
}

TEST_F(SmallPicture, hasNoStripesWhereTheBiasIsLeftToThePipeline) {
    sun->object()->setRotation(Quaternion::euler(50, 50, 0));
    // With no bias at all the wall shades itself in places, because its own depth in the shadow
    // map is too coarse for slanting light.
    sun->shadowBias = sun->shadowNormalBias = 0;
    place("Box", {0, 0, 2}, white)->object()->setLocalScale({4, 4, 1});
    // Taken before shadows are switched on, as the measure for what is lit.
    const Color lit = shown();
    sun->shadows = LightShadows::soft;
    // Counts the pixels darker than without shadows. Nothing else stands in the light, so each is
    // a wrong one.
    const auto shaded = [&] {
        step();
        return std::ranges::count_if(pixels(), [&](const Color& pixel) { return pixel.r < lit.r - 0.02f; });
    };
    additionalData<LightAdditionalData>(*sun)->m_UsePipelineSettings = false;
    // Shows first that the stripes would be there, or the 0 below would prove nothing.
    EXPECT_GT(shaded(), 0) << "its own is none";
    additionalData<LightAdditionalData>(*sun)->m_UsePipelineSettings = true;
    EXPECT_EQ(shaded(), 0);
}

// In whichever order its triangles, its parts and its materials come.
TEST_F(SmallPicture, showsNoInsideOfWhatFades) {
    // Black with a glow of the given colour, so light does not matter and each colour tells which
    // surface is seen.
    const auto fading = [](const Color& color) {
        const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
        for (const auto& [name, value] : {std::pair{"_SrcBlend", 5}, {"_DstBlend", 10}}) material->set(name, value);
        material->setQueue(3000);
        material->set("_MainColor", Color::black);
        material->set("_EmissionColor", color);
        material->set("_Transparency", 0.5f);
        return material;
    };
    // Two squares, the far one first.
    const auto mesh = makeAsset<Mesh>();
    std::vector<Vector3> corners;
    // Corners 0 to 3 make the far square and 4 to 7 the near one, so in the order of the mesh the
    // far one comes first.
    for (const float z : {1.f, -1.f})
        for (const Vector2 corner : {Vector2{-2, -2}, {-2, 2}, {2, 2}, {2, -2}})
            corners.push_back({corner.x, corner.y, z});
    mesh->setPositions(corners);
    mesh->setNormals(std::vector(8, Vector3{0, 0, -1}));
    mesh->setSubMeshCount(2);
    mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3}, 0);
    mesh->setTriangles(std::vector<std::uint32_t>{4, 5, 6, 4, 6, 7}, 1);
    const auto thing = place("Box", {}, white);
    thing->object()->component<MeshHolder>()->setSharedMesh(mesh);
    // The far part is red and the near one green. Any red in the result is the inside showing
    // through.
    thing->setSharedMaterials({fading(red), fading(green)});
    const Color alone = shown();
    EXPECT_GT(alone.g, 0.5f);
    EXPECT_EQ(alone.r, 0);

    // But where its front is clear, as between leaves.
    const auto clear = fading(green);
    const auto nothing = makeAsset<Texture>(1, 1);
    nothing->setPixel(0, 0, Color::clear);
    nothing->apply();
    clear->set("_MainTex", nothing);
    // The index of the part that has the near square. Triangles and materials are swapped
    // together, so the clear one stays in front in both rounds.
    for (const int front : {1, 0}) {
        mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3}, 1 - front);
        mesh->setTriangles(std::vector<std::uint32_t>{4, 5, 6, 4, 6, 7}, front);
        thing->setSharedMaterials({front ? fading(red) : clear, front ? clear : fading(red)});
        EXPECT_GT(shown().r, 0.5f) << front;
    }

    // Both squares in one part now, with the far triangles first: the picture must not change.
    mesh->setSubMeshCount(1);
    mesh->setTriangles(std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7});
    thing->setSharedMaterials({fading(green)});
    EXPECT_EQ(shown(), alone);

    // What stands behind it shows, though both are alike.
    const auto behind = place("Box", {0, 0, 3}, white);
    behind->object()->setLocalScale({4, 4, 1});
    // The same material on another object: only the inside of the thing itself may be hidden, not
    // whatever shares its material.
    behind->setSharedMaterial(thing->sharedMaterial());
    EXPECT_GT(shown().g, alone.g + 0.05f);
}

TEST_F(SmallPicture, goesOnWhenAPositionIsNoNumber) {
    // A distance that is not a number compares false with everything, which can upset the order of
    // all that is sorted with it.
    for (const char* shader : {"Vorko/Scene/Base", "UI/UIDefault"})
        for (int i = 0; i < 40; ++i) {
            const auto lost = place("Box", {NAN, i % 3 ? infinity : 0, i % 2 ? NAN : float(i)}, white);
            lost->setSharedMaterial(makeAsset<Material>(Shader::find(shader)));
        }
    // The one sound object among them must still be drawn.
    flat({}, red)->object()->setLocalScale({4, 4, 1});
    EXPECT_EQ(shown(), red);
}

TEST_F(SmallPicture, smoothsEdgesWithSeveralSamples) {
    camera->target = makeAsset<RenderTarget>(
        RenderTargetDescription{.width = 4, .height = 4, .depthBits = 24, .space = ColorSpace::linear, .samples = 4});
    // From -0.75 to 0.75, while the outer pixels reach from 0.5 to 1: half of their samples are
    // hit.
    flat({}, white)->object()->setLocalScale({1.5f, 4, 1}); // covers half of the outer pixels
    step();
    const auto seen = pixels();
    EXPECT_EQ(seen[5], white);
    // The target is linear, so half the samples are 0.5 and not a brighter sRGB value.
    EXPECT_NEAR(seen[4].r, 0.5f, 0.01f);
}

TEST_F(SmallPicture, handsItsDepthToLaterPasses) {
    // Paints the depth over the whole picture as grey. The default texture is white, so white
    // means either the farthest depth or no depth texture.
    struct ShowDepth : RenderPass {
        Asset<Material> material = makeAsset<Material>(readShaders(R"(
            shader Depth
            texture2D _CameraDepthTexture = white
            pass show: cull=0 depthTest=8
            [vertex]
            void vertex() { gl_Position = vec4(position.xy, 0, 1); }
            [fragment]
            out vec4 result;
            void fragment() { result = vec4(texelFetch(_CameraDepthTexture, ivec2(gl_FragCoord.xy), 0).rrr, 1); }
        )")[0]);
        void execute(CommandList& list, const CameraTurn&) override {
            list.drawMesh(wholePictureMesh(), Matrix4(), material);
        }
    };
    struct Feature : RendererFeature {
        void addPasses(CameraTurn& turn) override { turn.add(std::make_shared<ShowDepth>()); }
    };
    // Replaces the first renderer's features, so the pass runs for both cameras below.
    pipelineRenderers()[0].features = {std::make_shared<Feature>()};
    camera->givesDepth = true;
    // From 0 to 10 without perspective, depth is simply the distance divided by 10.
    camera->near = 0;
    camera->far = 10;
    camera->target = makeAsset<RenderTarget>(
        RenderTargetDescription{.width = 4, .height = 4, .depthBits = 24, .space = ColorSpace::linear});
    const auto box = place("Box", {0, 0, 0.5f}, white);
    step();
    EXPECT_NEAR(pixels()[5].r, 0.5f, 0.01f); // half-way
    // The box ends at 0.5, before the middle of the corner pixel, so the farthest depth is seen
    // there.
    EXPECT_EQ(pixels()[0], white);

    // Now it covers the corners as well. The depth there is no longer white, so white below can
    // only mean that there is none.
    box->object()->setLocalScale({2, 2, 1});
    const auto later = newObject("later")->add<Camera>();
    later->copyFrom(*camera);
    // Draws after the first camera and into the same target, so a depth left bound by that one
    // would show.
    later->order = 1;
    later->givesDepth = false;
    step();
    EXPECT_EQ(pixels()[0], white) << "it has no depth, not that of the other camera";
}

TEST_F(SmallPicture, sortsTransparentThingsByPointAndBias) {
    // Every veil is drawn in the same place and differs only in the point and bias it is sorted
    // by.
    struct Veil : Renderer {
        Vector3 point;
        float bias = 0;
        Bounds bounds() const override { return {object()->position(), Vector3::one / 2}; }
        Vector3 sortPoint() const override { return point; }
        float sortBias() const override { return bias; }
        void draw(DrawQueue& queue) const override {
            queue.add(loadAsset<Mesh>("Models/Primitive_Box"), 0, sharedMaterial(), object()->localToWorld());
        }
    };
    const auto veil = [&](const Color& color) {
        const auto renderer = newObject("veil")->add<Veil>();
        const auto material = makeAsset<Material>(Shader::find("UI/UIDefault"));
        // The depth test lets everything pass, so what was drawn last is seen: the picture shows
        // the order.
        material->set("_ZTest", 8);
        material->set("_Color", color);
        renderer->setSharedMaterial(material);
        return renderer;
    };
    const auto one = veil(red), other = veil(green);
    // With equal points the one added later is drawn later.
    EXPECT_EQ(shown(), green);
    // Farther from the camera, so it is drawn first and covered by the red one.
    other->point = {0, 0, 1};
    EXPECT_EQ(shown(), red);
    // A bias counts like distance: 0 + 2 is farther than 1, and red goes first again.
    one->bias = 2;
    EXPECT_EQ(shown(), green);
}

// The parts of a map may all have their origin in its middle.
TEST_F(SmallPicture, sortsTransparentThingsByTheirMiddles) {
    // Puts the surface at one depth and the object's origin at another, by moving the corners by
    // the difference between them.
    const auto pane = [&](float depth, float origin, const Color& color) {
        const auto renderer = flat({0, 0, origin}, color);
        // A copy, as the mesh may be shared with the other panes.
        const auto mesh = renderer->mesh()->copy();
        auto positions = mesh->positions();
        for (Vector3& position : positions) position.z += depth - origin;
        mesh->setPositions(positions);
        // The middle comes from the bounds, which would otherwise still fit the old corners.
        mesh->recalculateBounds();
        renderer->object()->component<MeshHolder>()->setSharedMesh(mesh);
        const auto material = makeAsset<Material>(Shader::find("UI/UIDefault"));
        material->set("_ZTest", 8);
        material->set("_Color", color);
        renderer->setSharedMaterial(material);
    };
    pane(0, 0, red);
    pane(2, 0, green);
    // Both have their origin at 0, so only the middles tell that green is farther and goes first.
    EXPECT_EQ(shown(), red);
    // By its origin at 3 it would be the farthest and be covered; by its middle at -1 it is the
    // nearest.
    pane(-1, 3, blue);
    EXPECT_EQ(shown(), blue);
}

// The pass compares 5 with what is stored, but only through the bit 4. The mask must write before
// the red square tests, which the queues 2000 and 2001 ensure.
TEST_F(SmallPicture, drawsWhereTheStencilLets) {
    static const auto shader = readShaders(R"(
        shader Stencil
        instance color _MainColor = 1 1 1 1
        int _Test = 8
        int _Pass = 0
        int _Write = 255
        int _Color = 15
        pass all: stencil=5 stencilRead=4 stencilWrite=_Write stencilTest=_Test stencilPass=_Pass depthTest=8 colorMask=_Color
        [vertex]
        void vertex() { gl_Position = inPicture(wayTo(position)); }
        [fragment]
        out vec4 result;
        void fragment() { result = _MainColor; }
    )")[0];
    const auto add = [&](const Vector3& at, const Color& color, int queue) {
        const auto renderer = flat(at, color);
        const auto material = makeAsset<Material>(shader);
        material->set("_MainColor", color);
        material->setQueue(queue);
        renderer->setSharedMaterial(material);
        return renderer;
    };
    // Covers the left half of the middle rows, which is why the second row is expected half red
    // and half empty.
    const auto mask = add({-0.5f, 0, 0}, white, 2000);
    // Writes no colour, so that it leaves its mark in the stencil alone.
    mask->sharedMaterial()->set("_Color", 0);
    mask->sharedMaterial()->set("_Pass", 2);
    const auto masked = add({}, red, 2001);
    masked->object()->setLocalScale({2, 2, 1});
    masked->sharedMaterial()->set("_Test", 3); // equal
    const std::vector<Color> inside{red, red, nothing, nothing};
    step();
    auto seen = pixels();
    EXPECT_EQ(std::vector(seen.begin() + 4, seen.begin() + 8), inside);
    // Of the 5 only the bit 1 is now stored. Read through 4 that is 0 and not 4, so the red square
    // fails everywhere.
    mask->sharedMaterial()->set("_Write", 1); // not the bit that is read
    EXPECT_EQ(shown(), nothing);
}

// The scene refers to itself in several ways: a group to its level, a skin to its bone. The copy
// has to refer to its own ones.
TEST_F(SmallPicture, isTheSameOfACopiedScene) {
    const auto whole = newObject("whole");
    sun->color = {1, 0.5f, 0.5f};
    sun->object()->setRotation({});
    const auto box = place("Box", {-0.5f, -0.5f, 0}, white), level = place("Box", {0.5f, -0.5f, 0}, green);
    PropertyBlock block;
    block.set("_MainColor", blue);
    box->setBlock(block);
    const auto group = newObject("group")->add<LodGroup>();
    group->setLevels({{100, {level}}}); // never shown

    const auto skin = newObject("skin")->add<SkinnedRenderer>();
    const auto mesh = loadAsset<Mesh>("Models/Primitive_Box")->copy();
    // All corners follow the one bone, so the skin appears at the bone's place in the upper right.
    mesh->setBoneWeights(std::vector(mesh->vertexCount(), BoneWeights{{}, {1}}));
    mesh->bindPoses.resize(1);
    skin->setSharedMesh(mesh);
    skin->setSharedMaterial(flatMaterial(red));
    const auto bone = newObject("bone");
    bone->setPosition({0.5f, 0.5f, 0});
    skin->setBones({bone});
    // Camera and sun go beneath it as well, so that the copy is a complete scene.
    for (const auto& root : rootObjects())
        if (root != whole) root->setParent(whole, Keep::worldPlacement);
    step();
    const auto before = pixels();
    EXPECT_EQ(before[15], red);
    // Hidden by the group. Should the copied group still point to the old level, the new one would
    // appear here.
    EXPECT_EQ(before[3], nothing);
    EXPECT_GT(before[0].b, 0.2f);

    copy(whole);
    const auto target = camera->target;
    // With the original gone, anything in the copy that still leans on it cannot draw as before.
    destroy(whole);
    // The camera of the fixture was destroyed too, so the copied one takes its place for reading
    // pixels.
    camera = Camera::main();
    EXPECT_EQ(camera->target, target);
    step();
    EXPECT_EQ(pixels(), before);
}

// What pictures remember of renderers must never differ from what they would find out anew.
TEST_F(SmallPicture, staysRightThroughAnyChanges) {
    RandomPlay random(7);
    const auto number = [&] { return float(random.below(100)) / 50 - 1; };
    float depth = 0;
    const auto anywhere = [&] { // no two are equally near
        // Steps of 0.618034, wrapped at 1, spread without repeating soon: 0.618, 0.236, 0.854.
        // Equal depths would leave it open which thing is seen.
        depth = repeat(depth + 0.618034f, 1);
        return Vector3{number(), number(), depth};
    };
    const auto color = [&] { return fromHsv({float(random.below(12)) / 12, 1, 1}); };
    const char* meshes[] = {"Box", "Sphere", "Wedge"};
    std::vector<Asset<Material>> materials;
    // Few materials for many things, so that one change to a material touches several renderers at
    // once.
    for (int i = 0; i < 3; ++i) materials.push_back(flatMaterial(color()));
    std::vector<Ref<MeshRenderer>> things;
    const auto parent = newObject("parent");

    // Each changes one thing that a picture may have remembered: placement, mirroring, layer,
    // parents, materials, meshes or blocks. New kinds of change that renderers remember belong
    // here too.
    const std::function<void(Ref<MeshRenderer>&)> changes[] = {
        [&](auto& thing) { thing->object()->setPosition(anywhere()); },
        [&](auto& thing) { thing->object()->setLocalScale({number(), number(), 1}); },
        [&](auto& thing) { thing->object()->setActive(!thing->object()->activeSelf()); },
        [&](auto& thing) { thing->object()->layer = random.below(2); },
        [&](auto& thing) { thing->object()->setParent(random.below(2) ? parent : nullptr, Keep::worldPlacement); },
        [&](auto&) { parent->setPosition({number() / 4, 0, 0}); },
        [&](auto& thing) { thing->setSharedMaterials({random.pick(materials), random.pick(materials)}); },
        [&](auto& thing) { thing->setSharedMaterial(random.pick(materials)); },
        [&](auto&) { random.pick(materials)->set("_MainColor", color()); },
        [&](auto&) { random.pick(materials)->setQueue(random.below(2) ? 2000 : 3000); },
        [&](auto& thing) { thing->ownMaterial()->set("_MainColor", color()); },
        [&](auto& thing) {
            // A mesh given by name, so several things may share it.
            thing->object()->template component<MeshHolder>()->setSharedMesh(
                loadAsset<Mesh>(std::string("Models/Primitive_") + random.pick(meshes)));
        },
        [&](auto& thing) {
            // Often only part of the values is set, and sometimes none, so values of the former
            // block must vanish.
            PropertyBlock block;
            if (random.below(3)) block.set("_MainColor", color());
            if (!random.below(3)) block.set("_Cull", random.below(3));
            if (!random.below(4)) block.set("_MainTex", Texture::grey());
            thing->setBlock(block);
        },
        [&](auto& thing) {
            // The reference is to the slot in the list, so the new renderer replaces the destroyed
            // one there.
            destroy(thing->object());
            thing = flat(anywhere(), color());
        },
    };
    for (int i = 0; i < 8; ++i) things.push_back(flat(anywhere(), color()));
    // Shows layer 0 only, so the change of layer hides a thing or brings it back.
    camera->cullingMask = 1;
    for (int round = 0; round < 150; ++round) {
        // Three changes before one picture, so that they also meet in combination; the same thing
        // may be picked twice.
        for (int i = 0; i < 3; ++i) random.pick(changes)(things[std::size_t(random.below(things.size()))]);
        step();
        const auto remembered = pixels();
        for (const auto& thing : things) {
            // Switching off and on and setting the same materials again makes the renderer start
            // afresh without altering what it should show.
            thing->setEnabled(false);
            thing->setEnabled(true);
            thing->setSharedMaterials(thing->sharedMaterials());
        }
        step();
        // Stops at the first difference, as later rounds build on the same scene.
        ASSERT_EQ(remembered, pixels()) << "round " << round;
    }
}
