// A world of the stand-in, as the player sees it.
#include "graphics/presentation/environment_manager.h"
#include "graphics/start.h"
#include "native/engine/builders/world.h"
#include "render_host/materials/material_block_component.h"
#include "render_host/objects/utils.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/image_codec.h"
#include "support/log_recorder.h"
#include "support/small_picture.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

namespace {

using render_host::sMirelRenderApi;
using namespace testing;

// Derives from SmallPicture and not from RenderHostTest, because these tests look at the drawn
// pixels. It therefore has to start the host and the presentation itself, and also makes the
// shared materials and meshes and an environment before the first step.
class TexturedWorld : public SmallPicture {
protected:
    TexturedWorld() {
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
        sMirelRenderApi::createMatAndMesh();
        graphics::addEnvironment();
        step();
    }

    TestEngine engine;
    // Members are constructed before the constructor's body runs, so the log also holds whatever
    // the start writes.
    LogRecorder log;
};

// Two units wide and high, with the picture on it.
standin::MeshLevel square() {
    standin::MeshLevel level;
    level.positions = {-1, -1, 0, 1, -1, 0, -1, 1, 0, 1, 1, 0};
    // Both triangles run clockwise for a viewer who has x to the right and y upwards, which is how
    // the camera sees the square.
    level.indices = {0, 2, 1, 1, 2, 3};
    // The uvs follow the order of the positions, so (0, 0) lies at the lower left and (1, 1) at
    // the upper right.
    level.uvs[0] = {0, 0, 1, 0, 0, 1, 1, 1};
    return level;
}

TEST_F(TexturedWorld, KnowsWhatIsSeen) {
    standin::World world(engine);
    world.shape(native::ePrimitiveShape::kShapeBox, "box", stage::Color::white);
    world.show();
    const auto& call = engine->callbacks().sMirelRenderApi;
    // The box is the first object of this world, and its id is 1.
    const auto look = render_host::Utils::getComponent<render_host::MaterialBlockComponent>(1);
    // Going back to true at the end shows that hiding can be undone.
    for (const bool visible : {true, false, true}) {
        call.setObjectVisible(nullptr, 1, visible);
        step();
        EXPECT_EQ(look->matParamSet.isVisible, visible);
    }
    world.release();
}

TEST_F(TexturedWorld, ShowsEachCornerOfAPictureInItsPlace) {
    stage::Texture corners(2, 2);
    corners.setPixels(std::vector<stage::Color>{{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 1, 1, 1}});
    standin::World world(engine);
    const auto& picture = world.texture({native::eTextureFormat::kPNG, 2, 2, {stage::toPng(corners)}});
    // Without point filtering the four texels would blend into each other and the corners would
    // not keep their pure colours.
    engine->set(picture.object, "FilteringMode", native::eTextureFilteringMode::kPoint);
    const auto& mesh = world.mesh({{square()}, {}});
    world.instance(mesh, "poster").look("_MainTex", picture);
    world.show();
    step();

    const auto seen = pixels();
    // Names the channels above 0.3, so white reads "rgb". The picture is four pixels wide and high
    // with its first row at the bottom, which makes 0, 3, 12 and 15 its corners.
    const auto brightest = [&](int pixel) {
        const stage::Color& color = seen[pixel];
        return std::string(color.r > 0.3f ? "r" : "") + (color.g > 0.3f ? "g" : "") + (color.b > 0.3f ? "b" : "");
    };
    EXPECT_EQ(brightest(0), "r");
    EXPECT_EQ(brightest(3), "g");
    EXPECT_EQ(brightest(12), "b");
    EXPECT_EQ(brightest(15), "rgb");

    world.release();
    EXPECT_FALSE(render_host::findMesh(mesh.id));
    EXPECT_FALSE(render_host::PlatformTextureContainer::Instance().findTexture(picture.id));
    // Nothing is refused, though some of it may not be built.
    EXPECT_THAT(log.lines, Each(AnyOf(StartsWith("3 "), HasSubstr("which nobody serves"))));
}

TEST_F(TexturedWorld, LaysPicturesOnWhatTakesThem) {
    stage::Texture halves(2, 1);
    halves.setPixels(std::vector<stage::Color>{{1, 0, 0, 1}, {0, 1, 0, 1}});
    standin::World world(engine);
    const auto& picture = world.texture({native::eTextureFormat::kPNG, 2, 1, {stage::toPng(halves)}});
    engine->set(picture.object, "FilteringMode", native::eTextureFilteringMode::kPoint);
    auto& wall = world.shape(native::ePrimitiveShape::kShapeBox, "wall", stage::Color::white).size({2, 2, 1});
    // The wall's front is at z = -0.5. The decal reaches from -0.75 to -0.25 in depth and so
    // encloses that face, and it covers y from 0 to 1, the upper half.
    auto& mark = world.decal("mark", picture).at({0, 0.5f, -0.5f}).size({2, 1, 0.5f}).set("_sortingOrder", 7);
    // This box spans z from -6 to -4 and takes no decals. Having the camera inside it must not
    // disturb the mark on the wall.
    world.shape(native::ePrimitiveShape::kShapeBox, "round the camera", stage::Color::white)
        .at({0, 0, -5})
        .size({4, 4, 2})
        .withoutDecals();
    world.show();
    step();

    const auto seen = [&] {
        step();
        std::string row[2];
        const auto all = pixels();
        // A pixel counts as red or green only if that channel leads by 0.2, so the white wall
        // gives a dot. The 16 pixels form two strings of 8, each holding two rows of the picture,
        // and a row across the decal reads "rrgg".
        for (int i = 0; i < 16; ++i)
            row[i / 8] += all[i].r > all[i].g + 0.2f ? 'r' : all[i].g > all[i].r + 0.2f ? 'g' : '.';
        return row[1] + " " + row[0]; // the upper half first
    };
    EXPECT_EQ(seen(), "rrggrrgg ........");
    const auto object = render_host::assertiveGetRenderGameObject(mark.id());
    EXPECT_EQ(object->component<stage::Renderer>()->sortingOrder(), 7);
    // The wall refuses decals, so the mark vanishes though it still exists. Allowing them again
    // brings it back.
    sMirelRenderApi::toggleReceiveDecal(wall.id(), false);
    EXPECT_EQ(seen(), "........ ........");
    sMirelRenderApi::toggleReceiveDecal(wall.id(), true);
    EXPECT_EQ(seen(), "rrggrrgg ........");

    world.release();
    EXPECT_FALSE(object);
}

TEST_F(TexturedWorld, DrawsNothingForADecalThatIsOutOfSight) {
    standin::World world(engine);
    world.shape(native::ePrimitiveShape::kShapeBox, "wall", stage::Color::white);
    // At z = -50 the decal is behind the camera, which looks at the wall from the -z side.
    world.decal("mark", world.texture({native::eTextureFormat::kPNG, 1, 1, {stage::toPng(stage::Texture(1, 1))}}))
        .at({0, 0, -50});
    world.show();
    step(2);
    EXPECT_EQ(stage::frameStats().all.batches, 1) << "the wall alone";
    world.release();
}

TEST_F(TexturedWorld, TakesACoarserMeshForWhatLooksSmall) {
    standin::World world(engine);
    world.instance(world.mesh({{square(), square()}, {}}), "poster").levels({0.5f, 0.1f});
    world.show();
    const auto level = [&] { return sMirelRenderApi::getMeshObjectCurrentLODLevel(1); };
    EXPECT_EQ(level(), 0);
    // The view is now 8 units high and the square is 2, so it fills 2 / 8 = 0.25 of it. That is
    // below 0.5 but above 0.1, which selects level 1.
    camera->orthographicSize = 4;
    EXPECT_EQ(level(), 1);
    world.release();
}

} // namespace
