/*
 * Checks the small helpers around path tracing one by one: rounding and packing of numbers, tests
 * of boxes, planes and triangles, measured work, compression over several frames, and the cutting
 * of paths. The tests share no state. Those of measured work and of compression need a running
 * app, and the former sets the platform's clock by hand so that its counts are exact.
 */
#include "graphics/path_tracing/intersection.h"
#include "graphics/path_tracing/math_util.h"
#include "graphics/path_tracing/misc_util.h"
#include "stage/core/compress.h"
#include "stage/core/random.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace PathTracing;
using namespace MathUtil;

TEST(MathUtil, RoundsToPowersAndMultiples) {
    EXPECT_EQ(CeilPowerOf2(64), 64);
    EXPECT_EQ(CeilPowerOf2(65), 128);
    EXPECT_EQ(FloorPowerOf2(65), 64);
    // For 64, which is 2 to the power of 6, the answer is one more than the exponent, and even 0
    // gives 1.
    EXPECT_EQ(IndexPowerOf2(64), 7);
    EXPECT_EQ(IndexPowerOf2(0), 1);
    // RoundBy tells how many fours are needed, 3 for 10, while CeilOf gives the multiple itself,
    // 12. A number that is a multiple already stays.
    EXPECT_EQ(RoundBy(10, 4), 3);
    EXPECT_EQ(CeilOf(10, 4), 12);
    EXPECT_EQ(CeilOf(12, 4), 12);
}

TEST(MathUtil, PacksLightIntoAWord) {
    // Red lies in the low 11 bits, green in the next 11 and blue in the top 10. A 1 is 0x3C0 in 11
    // bits and 0x1E0 in 10, which together make 0x781E03C0. Negative light becomes 0, and 70000
    // becomes the largest finite number, one below the pattern of infinity.
    const std::pair<Color, std::uint32_t> cases[] = {
        {{1, 1, 1}, 0x781E03C0}, {{-1, 0, 0}, 0}, {{70000, 0, 0}, 0x7BF}, {{stage::infinity, 0, 0}, 0x7C0}};
    for (const auto& [color, packed] : cases) EXPECT_EQ(EncodeR11G11B10(color), packed) << color.r;
    // Each pattern below that of infinity must come back unchanged, also the tiny ones without a
    // leading one.
    for (std::uint32_t packed = 0; packed < 0x7C0; ++packed) EXPECT_EQ(PackFloat11(UnpackFloat11(packed)), packed);
    for (std::uint32_t packed = 0; packed < 0x3E0; ++packed) EXPECT_EQ(PackFloat10(UnpackFloat10(packed)), packed);
    EXPECT_EQ(PackFloat11(1 + 1.f / 128), 0x3C0u) << "halfway goes to the even neighbour";
    // Steps above 1 are 1/64 wide. 3/128 lies between the first and the second of them and goes to
    // the second, whose last bit is 0.
    EXPECT_EQ(PackFloat11(1 + 3.f / 128), 0x3C2u);
    EXPECT_TRUE(std::isnan(UnpackFloat11(PackFloat11(NAN))));

    // The range ends at 8, which fills both the colour and the multiplier in alpha. Black keeps a
    // multiplier of 6/255 instead of 0.
    EXPECT_EQ(EncodeRGBM({8, 0, 0}), (Color{1, 0, 0, 1}));
    EXPECT_EQ(EncodeRGBM(Color::black), (Color{0, 0, 0, 6.f / 255}));
    const Color bright{3, 0.5f, 7};
    EXPECT_LT(distance(DecodeRGBM(EncodeRGBM(bright)), bright), 1e-5f);
    // 0.5 * 255 is 127.5 and is rounded up to 128; -1 is cut to 0.
    EXPECT_EQ(DecodeRGBA8UNorm(EncodeRGBA8UNorm({2, 0.5f, -1, 1})), (Color{1, 128 / 255.f, 0, 1}));
}

TEST(MathUtil, TellsBoxesInsideOnAndBeyondPlanes) {
    const stage::Plane planes[] = {{Vector3::up, 0}, {-Vector3::right, 4}}; // above the ground, left of x = 4
    using enum TestPlanesResults;
    EXPECT_EQ(TestPlanesAABBFast(planes, {0, 1, 0}, {1, 2, 1}, true), Inside);
    EXPECT_EQ(TestPlanesAABBFast(planes, {3, 1, 0}, {5, 2, 1}, true), Intersect);
    // Without the last argument a box that straddles x = 4 passes for one inside; only one wholly
    // beyond a plane is told apart.
    EXPECT_EQ(TestPlanesAABBFast(planes, {3, 1, 0}, {5, 2, 1}, false), Inside);
    EXPECT_EQ(TestPlanesAABBFast(planes, {0, -2, 0}, {1, -1, 1}, true), Outside);
}

TEST(Intersection, MeetsEdgesAndLeavesBoxes) {
    using namespace Intersection;
    const Ray ray{{0.5f, 0.5f, -1}, 0, Vector3::forward, 100};
    const Vector3 inverse = Invert(ray.direction);
    // The answer is the distance to where the ray enters, from z = -1 to z = 0. From within a box
    // it is the distance to the way out, and -1 stands for a miss, here of a box behind the ray.
    EXPECT_EQ(IntersectBBox(ray, inverse, {}, Vector3::one), 1);
    EXPECT_EQ(IntersectBBox({{0.5f, 0.5f, 0.5f}, 0, Vector3::forward, 100}, inverse, {}, Vector3::one), 0.5f);
    EXPECT_EQ(IntersectBBox(ray, inverse, {0, 0, -3}, {1, 1, -2}), -1);
    stage::Vector2 place;
    float away = 100;
    EXPECT_TRUE(IntersectTriangle(ray, {}, Vector3::right, Vector3::up, place, away)) << "on its edge";
    EXPECT_EQ(away, 1);
    // This ray runs along x in the plane z = 0 and so stays parallel to the triangle at z = 1.
    EXPECT_FALSE(IntersectTriangle({{}, 0, Vector3::right, 100}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}, place, away));
}

class MiscUtilTest : public AppTest {};

TEST_F(MiscUtilTest, AddsUpMeasuredWork) {
    TimeMarker marker(30);
    int items = 0;
    for (std::int64_t now = 0; items < 10; now += 1000) { // a second passes between them, which does not count
        platform.clock.setWallTime(now);
        marker.BeginMark();
        platform.clock.setWallTime(now + 10);
        ++items;
        if (marker.EndMark()) break;
    }
    // Each item takes 10 of the 30 milliseconds. After three the limit is reached but not passed;
    // the fourth makes 40, which ends the round and sets the sum back to 0.
    EXPECT_EQ(items, 4);
    EXPECT_EQ(marker.elapsed(), 0);
}

TEST_F(MiscUtilTest, PacksOverFramesAndNeverMoreThanThereIsRoomFor) {
    stage::Bytes plain(3'000'000);
    for (std::size_t i = 0; i < plain.size(); ++i) plain[i] = std::uint8_t(i * i >> 7);
    SerializedDataProxy packed, back, small;
    MiscUtil::Compress(plain, &packed, 30, true).runToEnd();
    MiscUtil::Decompress(packed.bytes(), &back, 30, true).runToEnd();
    EXPECT_TRUE(std::ranges::equal(back.bytes(), plain));
    // A target that holds bytes already offers just that room, here 1000. An empty one grows as
    // needed unless the last argument limits it, as below.
    small.data.resize(1000);
    EXPECT_THROW(MiscUtil::Decompress(packed.bytes(), &small, 30, true).runToEnd(), stage::OverflowError);
    SerializedDataProxy limited;
    EXPECT_THROW(MiscUtil::Decompress(packed.bytes(), &limited, 30, true, 100'000).runToEnd(), stage::OverflowError);

    // At once, damage is told and what came before it counts.
    stage::Bytes cut(packed.bytes().begin(), packed.bytes().begin() + packed.size / 2), part;
    const LogRecorder log;
    const int count = MiscUtil::Decompress(cut, part, true);
    // The count is that of the bytes unpacked before the data broke off, and just these are
    // compared.
    EXPECT_GT(count, 0);
    EXPECT_TRUE(std::equal(part.begin(), part.begin() + count, plain.begin()));
}

TEST(MiscUtil, CutsPaths) {
    using MiscUtil::GetRelativePath;
    EXPECT_EQ(GetRelativePath("/a/b/c.txt", "/a/"), "b/c.txt");
    // Only /a/ is shared, so the way leads up out of d and b first.
    EXPECT_EQ(GetRelativePath("/a/x/c.txt", "/a/b/d/"), "../../x/c.txt");
    std::string relative;
    // Case does not matter here, but a folder must match as a whole: /database only begins like
    // /data. A failure empties the result.
    EXPECT_TRUE(GetRelativePath("/Data/b/c.txt", "/data", relative));
    EXPECT_EQ(relative, "b/c.txt");
    EXPECT_FALSE(GetRelativePath("/database/c.txt", "/data", relative));
    EXPECT_EQ(relative, "");
    // The number tells how many folders to keep before the name; with more than there are, the
    // path stays whole.
    EXPECT_EQ(GetRelativePath("/a/b/c/d.txt", 1), "/c/d.txt");
    EXPECT_EQ(GetRelativePath("/a/b/c/d.txt", 7), "/a/b/c/d.txt");
}
