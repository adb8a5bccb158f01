// The meshes of pictures, and what effects make of them.
#include "stage/core/text.h"
#include "stage/ui/image.h"
#include "stage/ui/mesh_effect.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

namespace {

// 100 x 50 units, from its lower left corner on.
class ImageTest : public UiTest {
protected:
    ImageTest() { image->setSprite(makeAsset<Sprite>(makeAsset<Texture>(30, 30), SpriteValues{})); }

    void setBorder(const Vector4& border) {
        image->setSprite(makeAsset<Sprite>(makeAsset<Texture>(30, 30), SpriteValues{.border = border}));
    }
    // Whether a triangle of the mesh lies over the point. Only those that run clockwise count, as
    // the point has to be on the right of each edge or on it. From (0, 0) to (0, 1) the point (1,
    // 0) gives -1, which is inside.
    bool covers(Vector2 point) const {
        const auto stream = image->mesh().stream();
        for (std::size_t i = 0; i < stream.size(); i += 3) {
            bool inside = true;
            for (int k = 0; k < 3; ++k) {
                const Vector2 a = stream[i + k].position.xy(), b = stream[i + (k + 1) % 3].position.xy();
                inside &= (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x) <= 0;
            }
            const Vector3 ab = stream[i + 1].position - stream[i].position,
                          ac = stream[i + 2].position - stream[i].position;
            // A triangle that has shrunk to a point gives zero for every edge and would seem to
            // cover everything, so those without an area are left out.
            if (inside && cross(ab, ac).z != 0) return true;
        }
        return false;
    }

    // The helper of the base class needs its full name here, because this member hides it.
    Ref<Image> image = UiTest::image("image", {0, 0, 100, 50}, canvas->object());
};

TEST_F(ImageTest, isOneQuadAsAStreamOfTwoTriangles) {
    const auto stream = image->mesh().stream();
    // Lower left, upper left, upper right, then on to lower right and back: both triangles run
    // clockwise.
    const Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 1}, {1, 0}, {0, 0}};
    ASSERT_EQ(stream.size(), 6);
    for (int i = 0; i < 6; ++i) {
        EXPECT_EQ(stream[i].position.xy(), corners[i] * Vector2(100, 50));
        EXPECT_EQ(Vector2(stream[i].uv0.x, stream[i].uv0.y), corners[i]);
    }
    image->setPreserveAspect(true);
    // The sprite is square, so it becomes 50 x 50 in a place of 100 x 50. A corner at 50 shows
    // that it keeps to the left.
    EXPECT_EQ(image->mesh().vertices[2].position.xy(), Vector2(50, 50));
    // From 1 on, 4 pixels reach to 5, beyond a texture that is 4 wide.
    EXPECT_THROW(Sprite(makeAsset<Texture>(4, 4), Rect(1, 1, 4, 1)), ArgumentError);
}

TEST_F(ImageTest, fillsFromWhereItIsTold) {
    using enum FillMethod;
    // Points in the eight directions from the middle, clockwise from the top.
    constexpr Vector2 points[] = {{55, 45}, {90, 35}, {90, 15}, {55, 5}, {45, 5}, {10, 15}, {10, 35}, {45, 45}};
    struct Case {
        FillMethod method;
        int origin;
        bool clockwise;
        float amount;
        // A digit for each of the points above, in their order.
        std::string covered;
    };
    // With 0.3 of the width from the left, all up to x = 30 is filled, which holds only the sixth
    // and seventh point: 00000110. With 0.625 of a circle from the top it is the first five. A
    // method that does not exist fills everything.
    for (const Case& each : {Case{horizontal, 0, true, 0.3f, "00000110"},
                             {horizontal, 1, true, 0.3f, "01100000"},
                             {vertical, 0, true, 0.5f, "00111100"},
                             {vertical, 1, true, 0.5f, "11000011"},
                             {radial90, 0, true, 0.5f, "10000111"},
                             {radial90, 0, false, 0.5f, "01111000"},
                             {radial180, 0, true, 0.5f, "00001111"},
                             {radial180, 1, false, 0.5f, "00111100"},
                             {radial360, 0, true, 0.25f, "00001100"},
                             {radial360, 2, true, 0.625f, "11111000"},
                             {radial360, 1, false, 0.25f, "11000000"},
                             {radial360, 3, true, 0, "00000000"},
                             {radial360, 3, true, 1, "11111111"},
                             {FillMethod(9), 3, true, 0.5f, "11111111"}}) {
        image->setType(ImageType::filled);
        image->setFillMethod(each.method);
        image->setFillOrigin(each.origin);
        image->setFillClockwise(each.clockwise);
        image->setFillAmount(each.amount);
        std::string covered;
        for (const Vector2 point : points) covered += covers(point) ? '1' : '0';
        EXPECT_EQ(covered, each.covered) << format("method {0}, origin {1}, clockwise {2}, amount {3}",
                                                   int(each.method), each.origin, each.clockwise, each.amount);
    }
}

TEST_F(ImageTest, keepsBordersAndTiles) {
    setBorder({10, 5, 10, 5});
    image->setType(ImageType::sliced);
    ASSERT_EQ(image->mesh().vertices.size(), 9 * 4);
    // Nine parts of four corners each: the fifth is the middle, and its third corner is the upper
    // right one. It lies at 100 - 10 and 50 - 5, and in the sprite at 20 and 25 of 30 pixels.
    const UiVertex& inner = image->mesh().vertices[4 * 4 + 2]; // the upper right corner of the middle
    EXPECT_EQ(inner.position, Vector3(90, 45, 0));
    EXPECT_EQ(inner.uv0, Vector4(20 / 30.f, 25 / 30.f, 0, 0));
    image->setFillCenter(false);
    EXPECT_FALSE(covers({50, 25}));
    image->rect().setSizeDelta({10, 50});
    // Borders of 10 and 10 need 20 units where there are 10, so each shrinks by half.
    EXPECT_EQ(image->mesh().vertices[2].position.x, 5) << "there is no room for both borders";

    setBorder({});
    image->setFillCenter(true);
    image->setType(ImageType::tiled);
    image->rect().setSizeDelta({75, 30});
    // 75 units hold two and a half tiles of 30. The third is cut, and so its texture coordinate
    // ends at 0.5.
    ASSERT_EQ(image->mesh().vertices.size(), 3 * 4);
    EXPECT_EQ(image->mesh().vertices.back().position, Vector3(75, 0, 0));
    EXPECT_EQ(image->mesh().vertices.back().uv0, Vector4(0.5f, 0, 0, 0));
    image->rect().setSizeDelta({30'000, 60});
    // 1000 tiles in each of two rows, which the limit below must not touch.
    EXPECT_EQ(image->mesh().vertices.size(), 1000 * 2 * 4) << "a path may be long";
    image->rect().setSizeDelta({30 * 400, 30 * 400});
    // 400 x 400 tiles would be wanted, and about 100 x 100 are made. The tolerance of 201 tiles is
    // what one more row and column would add.
    EXPECT_NEAR(double(image->mesh().vertices.size()), 4 * 100 * 100, 4 * 201) << "there is an end to it";
    // A multiplier of zero leaves no sensible size for a tile, and the limit has to hold even so.
    image->setPixelsPerUnitMultiplier(0);
    image->rect().setSizeDelta({1e9f, 1e9f});
    EXPECT_LE(image->mesh().vertices.size(), 4 * 101 * 101);
}

TEST_F(ImageTest, drawsShadowsBehindItself) {
    image->setColor({1, 0, 0, 0.5f});
    const auto outline = image->object()->add<Outline>();
    outline->setColor({0, 0, 1, 0.5f});
    outline->setDistance({2, 3});
    const auto& vertices = image->mesh().vertices;
    // Four copies for the outline and then the picture itself, which has to come last to lie on
    // top. It starts at the corner with number 16.
    ASSERT_EQ(vertices.size(), 5 * 4);
    EXPECT_EQ(vertices[0].position, Vector3(2, 3, 0));
    // The alphas are multiplied: 0.5 * 0.5 * 255 is 63.75, rounded to 64.
    EXPECT_EQ(vertices[0].color, (ByteColor{0, 0, 255, 64}));
    EXPECT_EQ(vertices[16].position, Vector3());
    EXPECT_EQ(vertices[16].color, (ByteColor{255, 0, 0, 128}));
    outline->setEnabled(false);
    EXPECT_EQ(image->mesh().vertices.size(), 4);
}

} // namespace
