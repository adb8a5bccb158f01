/*
 * Sorts lamps into a grid of cells and asks a small compute kernel which lamps are listed at a
 * point. The tests add lamps, build the grid, then ask: the kernel finds the point's cell from the
 * bounds and dimension that the grid hands over, and its answer is read back as positions in the
 * list of lamps. That order matters, since a lamp changed after a build is known to the grid only
 * after the next one. Mostly the tests demand that no lamp reaching a point is left out; some also
 * demand that the lists stay short.
 */
#include "graphics/path_tracing/light_grid.h"
#include "graphics/path_tracing/math_util.h"
#include "stage/core/random.h"
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace PathTracing;
using namespace stage;

namespace {

// Tells how many lamps are listed at a point, and which.
constexpr const char* question = R"(
kernel Ask
[code]
layout(std430) readonly buffer _LightGridIndirectBuffer { ivec2 cells[]; };
layout(std430) readonly buffer _LightGridBuffer { int lists[]; };
layout(std430) writeonly buffer _Told { int told[]; };
uniform vec3 _LightBoundMin;
uniform vec3 _LightBoundMax;
uniform ivec3 _LightGridDimension;
uniform vec3 _Point;

void Ask() {
    ivec3 cell = ivec3((_Point - _LightBoundMin) / (_LightBoundMax - _LightBoundMin) * _LightGridDimension);
    ivec2 list = cells[cell.x + _LightGridDimension.x * (cell.y + _LightGridDimension.y * cell.z)];
    told[0] = list.y;
    for (int i = 0; i < list.y; ++i) told[1 + i] = lists[list.x + i];
}
)";

// The position of a lamp in lights is the number under which the grid lists it, so tests can say
// which lamp they expect by the order in which they added it.
class LightGrids : public AppTest {
protected:
    LightGrids() { startGraphics(app); }

    // The angle is that of the whole cone in degrees, so a spot lights what lies within half of it
    // from its axis.
    Ref<Light> add(LightType type, const Vector3& at, float range, float angle = 30) {
        const auto light = newObject("light")->add<Light>();
        light->object()->setPosition(at);
        light->type = type;
        light->range = range;
        light->spotAngle = angle;
        lights.push_back(light);
        return light;
    }
    // The build can be spread over steps; here it runs to its end at once, so the grid is complete
    // before it is asked.
    void build(float density) {
        grid.CreateLightGrid(loadAsset<ComputeShader>("shaders/light_grid"), lights, density).runToEnd();
    }
    // The kernel writes the count first and the lamps' numbers after it. With 200 places of 4
    // bytes there is room for 199 lamps, more than the tests here add. The point must lie within
    // the bounds of the grid, as the kernel does not check the cell that it computes.
    std::vector<int> listedAt(const Vector3& point) {
        TracingShader shader(makeAsset<ComputeShader>("question", question));
        shader.InitSetter("Ask");
        grid.SetShaderParams(shader);
        const auto told = makeAsset<GpuBuffer>(200, 4);
        shader.Set("_Told", told);
        shader.Set("_Point", MathUtil::ToVector4(point, 0));
        shader.Dispatch(1);
        auto numbers = told->get<std::int32_t>(0, 200);
        const int count = numbers[0];
        return {numbers.begin() + 1, numbers.begin() + 1 + count};
    }

    std::vector<Ref<Light>> lights;
    LightGrid grid;
};

} // namespace

TEST_F(LightGrids, KnowAllLampsThatReachAPlace) {
    Random chance(5);
    const auto place = [&](float size) {
        return Vector3{chance.between(-size, size), chance.between(-size, size), chance.between(-size, size)};
    };
    // A directional lamp has no place, so it counts as infinite. It takes number 0, which is why
    // the search below begins at 1.
    add(LightType::directional, {}, 0);
    for (int i = 0; i < 60; ++i) {
        // Each third lamp is a spot: 20 spots and 40 points.
        const auto lamp = add(i % 3 ? LightType::point : LightType::spot, place(8), chance.between(0.3f, 5.f),
                              chance.between(20.f, 150.f));
        lamp->object()->setRotation(Quaternion::look(place(1)));
    }
    build(0.7f);
    EXPECT_EQ(grid.infiniteCount(), 1);
    int met = 0;
    for (int i = 0; i < 150; ++i) {
        const Vector3 point = place(8);
        const std::vector<int> listed = listedAt(point);
        for (std::size_t k = 1; k < lights.size(); ++k) {
            const SceneObject& lamp = *lights[k]->object();
            const Vector3 way = point - lamp.position();
            // The same rule worked out directly: nearer than the range and, for a spot, within
            // half its angle from the way it looks.
            const bool lit = length(way) < lights[k]->range && (lights[k]->type == LightType::point ||
                                                                angle(way, lamp.forward()) < lights[k]->spotAngle / 2);
            met += lit;
            if (lit) EXPECT_NE(std::ranges::find(listed, int(k)), listed.end()) << k << " is missing";
        }
        EXPECT_LT(listed.size(), 30u) << "then it would save nothing";
    }
    // Were the points hardly ever lit, the check above would prove little.
    EXPECT_GT(met, 100);
}

TEST_F(LightGrids, KnowSmallLampsAndWideConesToTheirEnds) {
    add(LightType::point, {}, 0.3f);
    add(LightType::spot, {2, 0, 0}, 0.4f, 60);
    add(LightType::spot, {-5, 0, 0}, 2, 170)->object()->setRotation(Quaternion::look({1, 1, 0}));
    build(0.05f);
    // The point is 1.9 from lamp 2, whose range is 2, and 45 degrees off its axis, where the cone
    // reaches to 85.
    EXPECT_THAT(listedAt({-3.1f, 0, 0}), testing::Contains(2));
    for (const float angle : {180.f, 200.f, 360.f}) {
        lights[2]->spotAngle = angle; // drawn like one of 179 degrees
        build(0.05f);
        EXPECT_THAT(listedAt({-3.1f, 0, 0}), testing::ElementsAre(2));
        EXPECT_THAT(listedAt({0, 0, 0}), testing::ElementsAre(0));
    }
    Random chance(6);
    for (int i = 0; i < 100; ++i) {
        // With z at 2 before normalizing, the directions stay within about 35 degrees of forward,
        // so some fall outside the 30 degrees of the second lamp's half cone and are skipped
        // below.
        const Vector3 way = normalized(Vector3{chance.between(-1.f, 1.f), chance.between(-1.f, 1.f), 2});
        EXPECT_THAT(listedAt(way * chance.between(0.f, 0.29f)), testing::Contains(0));
        if (angle(way, Vector3::forward) < 29)
            EXPECT_THAT(listedAt(Vector3{2, 0, 0} + way * chance.between(0.f, 0.39f)), testing::Contains(1));
    }
}

TEST_F(LightGrids, KnowNarrowConesWhereverTheyPoint) {
    Random chance(7);
    const auto part = [&] { return chance.between(-1.f, 1.f); };
    for (int i = 0; i < 80; ++i)
        add(LightType::spot, Vector3{part(), part(), part()} * 9, chance.between(0.5f, 9.f), chance.between(1.f, 25.f))
            ->object()
            ->setRotation(Quaternion::look({part(), part(), part()}));
    build(0.5f);
    for (int i = 0; i < 80; ++i)
        for (const float away : {0.1f, 0.3f, 0.5f, 0.7f, 0.9f}) {
            // Points on the axis are in the cone however narrow it is, from near its tip to near
            // its end.
            const SceneObject& lamp = *lights[i]->object();
            EXPECT_THAT(listedAt(lamp.position() + lamp.forward() * lights[i]->range * away), testing::Contains(i));
        }
}

// They touch the next cells on all sides.
TEST_F(LightGrids, KnowLampsOfOneCellOnItsCorners) {
    add(LightType::point, {}, 4);
    // A block of three lamps each way, 4 apart. For i = 14 the place is (2, 1, 1) * 4 = (8, 4, 4),
    // and the wide lamp added first makes its number 15.
    for (int i = 0; i < 27; ++i) add(LightType::point, Vector3(i % 3, i / 3 % 3, i / 9) * 4, 1);
    build(1);
    for (int i = 1; i < 28; ++i)
        for (int corner = 0; corner < 8; ++corner) {
            // The three bits of corner choose the signs: 5 gives (0.5, -0.5, 0.5). That is about
            // 0.87 from the lamp, within its range of 1.
            const Vector3 way = Vector3(corner & 1, corner >> 1 & 1, corner >> 2) - Vector3::one / 2;
            EXPECT_THAT(listedAt(lights[i]->object()->position() + way), testing::Contains(i)) << corner;
        }
}

TEST_F(LightGrids, BecomeCoarserWhereThereWouldBeTooManyCells) {
    for (int i = 0; i < 40; ++i) add(LightType::point, {float(i), 0, 0}, 2000);
    build(0.1f);
    EXPECT_LT(MathUtil::Max(grid.dimension()), 200) << "each of the lamps reaches nearly all of them";
    EXPECT_EQ(listedAt({0, 0, 0}).size(), 40u);
}
