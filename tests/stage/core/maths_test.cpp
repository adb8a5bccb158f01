/*
 * Pins down the conventions of the maths types with worked numbers: rounding, tolerance, the order
 * of turns, the layout of matrices, clip space and colour curves. Forward is +z, right is +x and
 * up is +y, and angles are in degrees. Results are mostly compared through `expectNear` and
 * `expectSame`, which allow a small error in each component. Many cases do the same thing in two
 * ways, such as a general inverse and one built from its parts, and ask for equal results.
 */
#include "stage/core/maths.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>
#include <limits>

using namespace stage;

namespace {

constexpr float nan = std::numeric_limits<float>::quiet_NaN();

void expectNear(const Vector3& found, const Vector3& wanted, float tolerance = 1e-4f) {
    EXPECT_NEAR(found.x, wanted.x, tolerance);
    EXPECT_NEAR(found.y, wanted.y, tolerance);
    EXPECT_NEAR(found.z, wanted.z, tolerance);
}

void expectSame(const Matrix4& found, const Matrix4& wanted) {
    for (int k = 0; k < 16; ++k) EXPECT_NEAR(found.at[k], wanted.at[k], 1e-5f) << "element " << k;
}

TEST(Numbers, AreComparedAndRoundedAsEverywhere) {
    // The tolerance grows with the numbers: half a unit is nothing at a million, but 0.00001 is
    // too much at 1. Near zero hardly any remains.
    EXPECT_TRUE(approximately(1000000, 1000000.5f));
    EXPECT_FALSE(approximately(1, 1.00001f));
    EXPECT_FALSE(approximately(0, 1e-20f));
    // Halves go to the even neighbour: 2.5 to 2 and -3.5 to -4.
    EXPECT_EQ(stage::round(2.5f), 2);
    EXPECT_EQ(stage::round(-3.5), -4);
    EXPECT_EQ(toInt(-2.9f), -2);
    // A plain cast of a value out of range is undefined in C++, so `toInt` stops at the limits and
    // turns NaN into 0.
    EXPECT_EQ(toInt(3e9f), 2147483647);
    EXPECT_EQ(toInt(-infinity), -2147483647 - 1);
    EXPECT_EQ(toInt(nan), 0);
    EXPECT_EQ(toInt<std::int64_t>(1e30), std::numeric_limits<std::int64_t>::max());
    // The share 7 is cut to 1, so the result doesn't run past the end value 4.
    EXPECT_EQ(lerp(2, 4, 7), 4);
    EXPECT_FLOAT_EQ(repeat(-0.25f, 1), 0.75f);
}

TEST(Vectors, EqualWhenTooCloseToTellApart) {
    // Vectors compare with a small fixed slack: 0.000005 apart is equal, 0.00002 is not.
    EXPECT_EQ((Vector3{1, 2, 3}), (Vector3{1, 2, 3.000005f}));
    EXPECT_NE((Vector3{1, 2, 3}), (Vector3{1, 2, 3.00002f}));
    // A vector this short has no usable direction and becomes zero. Ten times longer, it gets
    // length 1.
    EXPECT_EQ(normalized(Vector3{0, 0.00001f, 0}).y, 0);
    EXPECT_EQ(normalized(Vector3{0, 0.0001f, 0}).y, 1);
    EXPECT_EQ(cross(Vector3::right, Vector3::up), Vector3::forward);
    // Seen from above, from forward to the right is clockwise.
    EXPECT_FLOAT_EQ(signedAngle(Vector3::forward, Vector3::right, Vector3::up), 90);
}

TEST(Rotations, TurnAboutZThenXThenY) {
    // Each row gives the angles and where the three axes end up. In the fourth, z first takes
    // right to up and x then takes up to forward, hence {0, 0, 1}. The other order would leave
    // right at up.
    const struct {
        Vector3 angles, right, up, forward;
    } cases[] = {
        {{90, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}},
        {{0, 90, 0}, {0, 0, -1}, {0, 1, 0}, {1, 0, 0}},
        {{0, 0, 90}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1}},
        {{90, 0, 90}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}},
        {{0, 90, 90}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
        {{90, 90, 0}, {0, 0, -1}, {1, 0, 0}, {0, -1, 0}},
        {{30, 90, 0}, {0, 0, -1}, {0.5f, 0.866025f, 0}, {0.866025f, -0.5f, 0}},
    };
    for (const auto& c : cases) {
        const Quaternion turn = Quaternion::euler(c.angles);
        expectNear(turn * Vector3::right, c.right);
        expectNear(turn * Vector3::up, c.up);
        expectNear(turn * Vector3::forward, c.forward);
        EXPECT_LT(angle(Quaternion::axes(c.right, c.up, c.forward), turn), 0.01f);
        EXPECT_LT(angle(Quaternion::look(c.forward, c.up), turn), 0.01f);
    }
}

TEST(Rotations, GiveTheirAnglesBack) {
    // Angles come back from 0 up to 360, so the x of 271 is 89 upwards. 89 and 271 lie one degree
    // from the poles, where y and z begin to merge.
    for (const Vector3 angles : {Vector3{10, 20, 30}, {350, 200, 300}, {89, 1, 359}, {271, 180, 90}, {0, 0, 180}})
        expectNear(Quaternion::euler(angles).euler(), angles, 0.01f);
    // Straight down, only the sum of the two others is left.
    expectNear(Quaternion::euler(90, 50, 20).euler(), {90, 30, 0}, 0.01f);
}

TEST(Rotations, TakeTheShortWay) {
    // 350 is ten degrees to the left, so halfway is 355 and not 175. A quaternion and its negative
    // are the same turn, and the sign must not send the path the long way round.
    const Quaternion to = Quaternion::euler(0, 350, 0);
    for (const Quaternion& same : {to, Quaternion{-to.x, -to.y, -to.z, -to.w}})
        EXPECT_NEAR(slerp({}, same, 0.5f).euler().y, 355, 0.01f);
    // The hard directions: straight back, where any axis across would do, and straight up or down,
    // where the usual up gives `look` no side. Length must not matter either.
    for (const Vector3 target : {Vector3{0, 0, -1}, {0, 1, 0}, {0, -3, 0}, {1, 2, 3}}) {
        expectNear(Quaternion::between(Vector3::forward, target) * Vector3::forward, normalized(target));
        expectNear(Quaternion::look(target) * Vector3::forward, normalized(target));
    }
    // No direction gives no turn.
    EXPECT_EQ(Quaternion::look({}), Quaternion());
}

TEST(Matrices, PlaceTurnAndScale) {
    // (1, 1, 1) is scaled to (2, 3, 4) and turned to (4, 3, -2). A point then moves by (1, 2, 3)
    // to (5, 5, 1), while a vector stays.
    const Matrix4 m = Matrix4::trs({1, 2, 3}, Quaternion::euler(0, 90, 0), {2, 3, 4});
    expectNear(m.point({1, 1, 1}), {5, 5, 1});
    expectNear(m.vector({1, 1, 1}), {4, 3, -2});
    // Columns lie one after another, so the position starts at 12. The call takes row, then
    // column.
    EXPECT_EQ(m.at[12], 1);
    EXPECT_EQ(m(2, 3), 3);
    EXPECT_FALSE(m.mirrors());
    // One negative axis turns right-handed into left-handed. Two would cancel out.
    EXPECT_TRUE((m * Matrix4::trs({}, {}, {1, -1, 1})).mirrors());
}

TEST(Matrices, AreUndone) {
    const Quaternion turn = Quaternion::euler(10, 20, 30);
    // The tiny scale has a determinant of about -1e-12, which an inverse must not mistake for
    // zero.
    for (const Vector3 scale : {Vector3{2, 3, 4}, {1e-4f, -1e-4f, 1e-4f}}) {
        const Matrix4 m = Matrix4::trs({1, 2, 3}, turn, scale);
        expectSame(m * m.inverse(), {});
        expectSame(m * Matrix4::inverseTrs({1, 2, 3}, turn, scale), {});
    }
    const Matrix4 lens = Matrix4::perspective(60, 1.5f, 0.3f, 100);
    expectSame(lens * lens.inverse(), {});
}

TEST(Matrices, GiveNothingAlongAnAxisWithoutSize) {
    const Quaternion turn = Quaternion::euler(10, 20, 30);
    // Such a matrix has no true inverse. The axes without size give 0 and the others are still
    // undone.
    for (const Vector3 scale : {Vector3{2, 3, 0}, {0, 3, 0}, {0, 0, 0}}) {
        const Matrix4 wanted = Matrix4::inverseTrs({1, 2, 3}, turn, scale);
        expectSame(Matrix4::trs({1, 2, 3}, turn, scale).inverse(), wanted);
        // Lies (2, 3, 5) along the turned axes: 2 / 2 and 3 / 3 give 1, and the 5 along the flat
        // axis gives 0.
        const Vector3 local = wanted.point(Vector3{1, 2, 3} + turn * Vector3{2, 3, 5});
        expectNear(local, {scale.x == 0 ? 0.0f : 1, scale.y == 0 ? 0.0f : 1, 0});
    }
}

TEST(Matrices, ShowWhatLiesBeforeTheCamera) {
    // View space looks along -z, so a point 10 before the camera gets z = -10.
    const Matrix4 view = Matrix4::view({0, 0, -10}, {});
    expectNear(view.point({1, 2, 0}), {1, 2, -10});
    // At 90 degrees the view is as high as it is deep on either side of the middle, and twice as
    // wide. So (2, 1) at depth 1 is the corner of the near plane, which has z = -1, and the far
    // one has 1.
    const Matrix4 lens = Matrix4::perspective(90, 2, 1, 100);
    expectNear(lens.projected({2, 1, -1}), {1, 1, -1});
    expectNear(lens.projected({0, 0, -100}), {0, 0, 1});
    expectNear(Matrix4::orthographic(0, 4, 0, 2, 1, 5).projected({4, 0, -5}), {1, -1, 1});

    // The camera stands at z = -10, so at z = 0 it sees 20 to each side. A box from 19 to 23
    // reaches in and one from 26 on doesn't. The near plane lies at z = -9 and the far one at 90.
    const Frustum seen = Frustum::of(lens * view);
    EXPECT_TRUE(seen.sees({{0, 0, 0}, {1, 1, 1}}));
    EXPECT_TRUE(seen.sees({{21, 0, 0}, {2, 2, 2}}));
    EXPECT_FALSE(seen.sees({{28, 0, 0}, {2, 2, 2}}));
    EXPECT_FALSE(seen.sees({{0, 0, -12}, {1, 1, 1}}));
    EXPECT_FALSE(seen.sees({{0, 0, 95}, {1, 1, 1}}));
    // Left, then near.
    EXPECT_GT(seen.planes[0].normal.x, 0);
    // Normals point inwards, so the near plane faces forward.
    EXPECT_EQ(seen.planes[4].normal, Vector3::forward);
}

TEST(Boxes, AreHitFromOutsideAndInside) {
    const Bounds box = Bounds::between({-1, -1, 4}, {1, 1, 6});
    EXPECT_FLOAT_EQ(hit(Ray{{0, 0, 0}, Vector3::forward}, box), 4);
    // Starting inside counts as a hit at 0, while a box behind or beside the ray gives infinity.
    EXPECT_EQ(hit(Ray{{0, 0, 5}, Vector3::up}, box), 0);
    EXPECT_EQ(hit(Ray{{0, 0, 7}, Vector3::forward}, box), infinity);
    EXPECT_EQ(hit(Ray{{1.5f, 0, 0}, Vector3::forward}, box), infinity);
    // The result counts in lengths of the direction: 4 units down with a direction of length 2
    // give 2.
    EXPECT_FLOAT_EQ(hit(Ray{{0, 5, 0}, {0, -2, 0}}, Plane::through({0, 1, 0}, Vector3::up)), 2);
    EXPECT_EQ(hit(Ray{{0, 5, 0}, Vector3::up}, Plane::through({0, 1, 0}, Vector3::up)), infinity);
    // The new box encloses the turned one, so x and z grow to cos 45 + sin 45 = 1.41421.
    const Bounds turned = Matrix4::trs({1, 0, 0}, Quaternion::euler(0, 45, 0)) * Bounds{{}, {1, 1, 1}};
    expectNear(turned.extents, {1.41421f, 1, 1.41421f});
}

TEST(Colors, KeepTheirBrightness) {
    EXPECT_NEAR(toLinear(0.5f), 0.21404f, 1e-5f);
    // Covers the straight foot of the sRGB curve with 0.01, values above 1, and a grey, which has
    // no hue. HSV carries no alpha, so that comes back as 1.
    for (const Color& color : {Color{0.2f, 0.5f, 0.01f, 0.5f}, {4, 0.5f, 3, 1}, {0.3f, 0.3f, 0.3f, 1}, {0, 0, 2, 1}}) {
        EXPECT_EQ(toSrgb(toLinear(color)), color);
        EXPECT_EQ(fromHsv(toHsv(color)), (Color{color.r, color.g, color.b}));
    }
    expectNear(toHsv({0, 1, 0}), {1 / 3.0f, 1, 1});
}

} // namespace
