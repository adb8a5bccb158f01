// Shining balls in a room of four colours: mirrors.png beside the test program, before and after the engine has kept
// what they mirror.
#include "native/engine/builders/reflections.h"
#include "render_host/lights/reflection_probe_utility.h"
#include "render_host/objects/utils.h"
#include "render_host_test.h"
#include "stage/core/compress.h"
#include "stage/core/files.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/read_back.h"
#include "stage/graphics/reflection_probe.h"
#include "stage/graphics/start.h"
#include "support/random_play.h"

namespace {

using namespace render_host;
using stage::Color, stage::Vector3;
using standin::rgb;
namespace Cubes = render_host::ReflectionProbeUtility;

// Graphics start in the constructor of the derived class, when the base has already set up app.
class ReflectionsOfGames : public RenderHostTest {
protected:
    ReflectionsOfGames() { stage::startGraphics(app); }
};

// A closed box of 10 by 6 by 10 around the origin, each wall in its own colour, so that a mirrored
// colour tells its direction. The camera stands just before the blue wall at z = -5 and looks away
// from it: blue in the picture comes from a reflection.
void room(standin::World& world) {
    using enum engine::ePrimitiveShape;
    const struct {
        Vector3 at, size;
        Color color;
    } walls[] = {{{0, 0, 5}, {10, 6, 0.2f}, rgb(0xc8402e)},   {{0, 0, -5}, {10, 6, 0.2f}, rgb(0x2f7fc0)},
                 {{5, 0, 0}, {0.2f, 6, 10}, rgb(0xe0b030)},   {{-5, 0, 0}, {0.2f, 6, 10}, rgb(0x3f9a54)},
                 {{0, -3, 0}, {10, 0.2f, 10}, rgb(0xb8b2a6)}, {{0, 3, 0}, {10, 0.2f, 10}, rgb(0xf2efe6)}};
    for (const auto& [at, size, color] : walls) world.shape(kShapeBox, "wall", color).at(at).size(size);
    for (const float x : {-2.f, 2.f})
        world.shape(kShapeBox, "shelf", rgb(0x5b4636)).at({x, 1, 4.6f}).size({2, 0.3f, 0.6f});
    // From a perfect mirror through two duller metals to a smooth ball that is not metal, so one
    // picture shows how roughness and metal change the reflection.
    const struct {
        float x, smoothness, metallic;
        Color color;
    } balls[] = {{-2.7f, 1, 1, rgb(0xffffff)},
                 {-0.9f, 0.75f, 1, rgb(0xf0c070)},
                 {0.9f, 0.4f, 1, rgb(0xffffff)},
                 {2.7f, 1, 0, rgb(0x30303a)}};
    for (const auto& ball : balls)
        world.shape(kShapeSphere, "ball", ball.color)
            .at({ball.x, -0.6f, 1.5f})
            .size({1.7f, 1.7f, 1.7f})
            .look("_Smoothness", ball.smoothness)
            .look("_Metallic", ball.metallic);
    world.light(engine::eLightType::kPoint, "lamp", rgb(0xfff0d8), 9, 14).at({0, 2.4f, 0});
    world.camera().at({0, 0.2f, -4.6f}).facing({0, -0.4f, 2});
}

TEST_F(ReflectionsOfGames, AreTheSameAfterTheyWereStored) {
    // The pixel positions checked at the end count on this size.
    platform.screen.resize({640, 360});
    const auto sheet = stage::makeAsset<stage::RenderTarget>(640, 360 * 3);
    // Draws a frame, copies it into the sheet and returns the pixels of the screen. Row 0 goes to
    // height 720, row 1 to 360 and row 2 to 0.
    const auto show = [&](int row) {
        step();
        stage::CommandList list;
        list.blit(stage::screenTarget(), sheet, {}, 0, {0, 360 * (2 - row), 640, 360});
        list.execute();
        return stage::captureScreen()->pixels();
    };
    standin::World first(engine);
    standin::Reflections taken(first, {0, -0.2f, 0}, {10, 6, 10});
    room(first);
    first.show();
    const auto plain = show(0);
    taken.bake();
    const auto baked = show(1);
    // The bytes must be fetched while the first world still exists; the second one gets nothing
    // else from it.
    const standin::Bytes cube = taken.cube();
    first.release();

    standin::World second(engine);
    standin::Reflections kept(second, {0, -0.2f, 0}, {10, 6, 10});
    // Given before the world is shown, and no bake follows, so what the balls mirror in the third
    // picture comes from the kept bytes.
    kept.keep(cube);
    room(second);
    second.show();
    const auto stored = show(2);
    stage::writeFile(stage::programFolder() + "/mirrors.png", stage::toPng(*stage::copyOf(sheet)));
    second.release();
    EXPECT_TRUE(stored == baked);

    // The mirror shows the blue wall behind the viewer; the wall itself mirrors nothing.
    const auto at = [](int x, int y) { return std::size_t(y) * 640 + std::size_t(x); };
    EXPECT_GT(baked[at(130, 150)].b, baked[at(130, 150)].r + 0.1f);
    EXPECT_EQ(baked[at(320, 320)], plain[at(320, 320)]);
}

TEST_F(ReflectionsOfGames, ShowAlsoWhatThePlayerDoesNotSee) {
    standin::World world(engine);
    standin::Reflections taken(world, {}, {10, 6, 10}, 32);
    const auto& thing =
        world.shape(engine::ePrimitiveShape::kShapeBox, "wall", rgb(0xc8402e)).at({0, 0, 5}).size({9, 6, 1});
    world.show();
    taken.bake();
    // The cube with the wall in plain sight, against which both later bakes are measured.
    const standin::Bytes whole = taken.cube();
    const auto& wall = *tryGetRenderGameObject(thing.id())->component<stage::Renderer>();
    // First the wall is culled for the player and keeps just its shadow; then culling is undone
    // and the wall is merged, which turns its renderer off.
    for (const bool merged : {false, true}) {
        for (const auto& [id, entry] : RenderObjects()) {
            call.updateObjectCulled(api, id, merged, true);
            // The fixture's address marks who did the merging.
            setMerged(id, this, merged);
        }
        taken.bake();
        EXPECT_TRUE(taken.cube() == whole) << (merged ? "merged" : "culled");
        // The bake must show the wall for its own pictures and put it back afterwards. Culled, it
        // is on but casts shadows only; merged, it is off with normal shadows.
        EXPECT_EQ(wall.shadowCasting(), merged ? stage::ShadowCasting::on : stage::ShadowCasting::only);
        EXPECT_EQ(wall.on(), !merged) << "for the player, all is as before";
    }
    world.release();
}

TEST_F(ReflectionsOfGames, BakedAgainTheyKeepTheirCube) {
    standin::World world(engine);
    standin::Reflections taken(world, {}, {10, 6, 10}, 20);
    world.show();
    // The reflections were added first and so have id 1.
    const auto probe = Utils::getComponent<stage::ReflectionProbe>(1);
    taken.bake();
    const auto cube = probe->customTexture();
    // The side is a power of two: a wish for 20 gives 16.
    EXPECT_EQ(cube->width(), 16);
    taken.bake();
    // At the same size a new bake draws into the cube that is there. A change to 8 needs another
    // cube, and the old one has to be destroyed with it.
    EXPECT_EQ(probe->customTexture(), cube);
    probe->resolution = 8;
    taken.bake();
    EXPECT_EQ(probe->customTexture()->width(), 8);
    EXPECT_FALSE(cube) << "it is gone";
    const auto last = probe->customTexture();
    world.release();
    // The cube belongs to the probe and does not outlive its world, even if a handle is still
    // held.
    EXPECT_FALSE(last);

    standin::World next(engine);
    standin::Reflections none(next, {}, {10, 6, 10});
    next.show();
    EXPECT_FALSE(Utils::getComponent<stage::ReflectionProbe>(1)->texture()) << "a used object forgets its last game";
    next.release();
}

TEST_F(ReflectionsOfGames, AreStoredPixelByPixel) {
    // 1 has a single level, 2 is the smallest with a chain, 8 has several.
    for (const int side : {1, 2, 8}) {
        const Cubes::Cube cube = Cubes::makeCube(side);
        stage::Bytes plain;
        // The stored form: the side, then for each of six faces the number of its bytes and its
        // levels from large to small. For side 2 a face has (4 + 1) * 4 = 20 bytes.
        stage::append(plain, side);
        for (int face = 0; face < 6; ++face) {
            stage::Bytes pixels;
            for (int level = 0; level < cube->levels(); ++level) {
                stage::Bytes part(std::size_t(side >> level) * (side >> level) * 4);
                // Wraps at 256. The shares of face and level make a swapped face or level show.
                for (std::size_t i = 0; i < part.size(); ++i) part[i] = std::uint8_t(i * 7 + face * 40 + level);
                cube->setBytes(part, level, face);
                for (std::size_t i = 0; i < part.size(); i += 4)
                    for (const int channel : {3, 0, 1, 2}) pixels.push_back(part[i + channel]); // alpha is the first
            }
            stage::append(plain, int(pixels.size()));
            stage::append(plain, pixels);
        }
        const stage::Bytes packed = Cubes::ConvertToByte(*cube);
        EXPECT_EQ(stage::decompress(packed, stage::Wrapping::none, 1 << 20), plain);
        const Cubes::Cube read = Cubes::ConvertFromByte(packed);
        EXPECT_EQ(stage::bytesOnDevice(*read), stage::bytesOnDevice(*cube));
    }
}

// They come with games.
TEST_F(ReflectionsOfGames, DamagedBytesGiveNoCube) {
    // Packs the numbers properly with some bytes behind them, so that unpacking works and the
    // refusal has to come from what the numbers say.
    const auto packed = [](std::initializer_list<int> numbers, std::size_t more) {
        stage::Bytes bytes;
        for (const int number : numbers) stage::append(bytes, number);
        bytes.resize(bytes.size() + more);
        return stage::compress(bytes, stage::Wrapping::none);
    };
    stage::Bytes cut = Cubes::ConvertToByte(*Cubes::makeCube(16));
    cut.resize(cut.size() / 2);
    // No bytes, bytes that are not packed, and a stream that ends halfway; then sides of 0, -4,
    // 2048 and 1 << 30; then face lengths that are huge, longer than the 10 bytes present, or
    // negative. Each has to end in FormatError, the one error callers need to expect.
    for (const stage::Bytes& bytes :
         {stage::Bytes(), stage::Bytes{1, 2, 3}, cut, packed({0}, 100), packed({-4}, 100), packed({2048}, 100),
          packed({1 << 30}, 100), packed({2, 1 << 30}, 100), packed({2, 20}, 10), packed({2, -1}, 100)})
        EXPECT_THROW(Cubes::ConvertFromByte(bytes), stage::FormatError);

    standin::World world(engine);
    standin::Reflections damaged(world, {}, {10, 6, 10}, 8);
    // In a world the same bytes must not stop the show: the probe starts without them and can
    // still be baked.
    damaged.keep(cut);
    world.show();
    damaged.bake();
    EXPECT_TRUE(Utils::getComponent<stage::ReflectionProbe>(1)->texture()) << "it can be baked anew";
    world.release();
}

TEST_F(ReflectionsOfGames, LeaveNothingBehind) {
    platform.screen.resize({16, 16});
    RandomPlay random(5);
    std::size_t afterFour = 0;
    for (int game = 1; game <= 8; ++game) {
        standin::World world(engine);
        // A deque leaves its elements where they are when it grows, so a room keeps its address
        // while others are added.
        std::deque<standin::Reflections> rooms;
        for (int i = 0; i < 3; ++i) {
            // Negative, zero, no power of two, and far more than any cube could have.
            constexpr int resolutions[] = {-7, 0, 1, 5, 16, 64, 100'000'000};
            // One room in four, on average, has a side of NaN; the others have 0 to 19, and 0 is a
            // room without width.
            const float side = random.below(4) ? float(random.below(20)) : NAN;
            rooms.emplace_back(world, Vector3{float(random.below(9)), 0, 0}, Vector3{side, 6, 9},
                               random.pick(resolutions));
            constexpr float strengths[] = {NAN, INFINITY, -1, 0, 0.5f, 1e30f};
            const float strength = random.pick(strengths);
            lightRoom(world, {float(random.below(9)), 0, 0}, {side, strength, 9}, Color::white * strength,
                      {strength, 1, 0}, Color::black);
        }
        world.shape(engine::ePrimitiveShape::kShapeSphere, "ball", Color::white).look("_Metallic", 1);
        world.camera().at({0, 0, -4});
        world.show();
        for (int turn = 0; turn < 6; ++turn) {
            // Six bakes for three rooms, so at least one room is baked again.
            rooms[std::size_t(random.below(3))].bake();
            step();
        }
        world.release();
        step();
        EXPECT_TRUE(stage::ReflectionProbe::all().empty());
        // The first four games fill pools and caches, so counting starts after them. One use left
        // behind by each game would make four more by the eighth, above the two allowed.
        if (game == 4) afterFour = stage::memoryUses().size();
    }
    EXPECT_LE(stage::memoryUses().size(), afterFour + 2); // the last pictures differ
}

} // namespace
