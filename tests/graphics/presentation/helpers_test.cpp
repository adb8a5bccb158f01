/*
 * Checks small presentation helpers that do not depend on one another: light from a colour
 * gradient, a water mesh, pooled material copies, sky settings from JSON and a switch for culling.
 * Plain values are enough for most of them. The culling check needs a camera and frames going by,
 * so it has a picture fixture.
 */
#include "graphics/presentation/disable_frustrum_culling.h"
#include "graphics/presentation/sky_param.h"
#include "graphics/presentation/spherical_harmonics_utils.h"
#include "graphics/presentation/temp_material_pool.h"
#include "graphics/presentation/water_volume.h"
#include "stage/core/json.h"
#include "support/picture.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

namespace {

using namespace graphics;
using stage::Vector3;
using stage::Vector4;
using testing::ElementsAre;

TEST(SphericalHarmonicsUtils, BakeWhatTheSidesSend) {
    const auto even = SphericalHarmonicsUtils::BakeFromGradient({1, 2, 3, 1}, {1, 2, 3, 1}, {1, 2, 3, 1});
    for (int color = 0; color < 3; ++color)
        for (int k = 0; k < 9; ++k) EXPECT_NEAR(even.at[color][k], k ? 0 : color + 1, 1e-5f);

    // The first colour comes from above and the third from below, so red and green get y terms of
    // equal size and opposite sign.
    const auto gradient = SphericalHarmonicsUtils::BakeFromGradient({1, 0, 0, 1}, {}, {0, 1, 0, 1});
    const auto params = SphericalHarmonicsUtils::SH2Params(gradient);
    EXPECT_GT(params.SHAr.y, 0.1f);
    EXPECT_FLOAT_EQ(params.SHAg.y, -params.SHAr.y);
    EXPECT_GT(gradient.towards(Vector3::up).r, gradient.towards(Vector3::up).g);
}

TEST(WaterVolume, LiesOnTopOfItsBox) {
    WaterVolume water;
    // Half of each size counts from the centre: x reaches 2, z reaches 3, and the surface lies at
    // y = 2 / 2 = 1.
    water.m_waterSize = {4, 2, 6};
    EXPECT_THAT(water.generateMesh()->positions(),
                ElementsAre(Vector3(-2, 1, -3), Vector3(2, 1, -3), Vector3(-2, 1, 3), Vector3(2, 1, 3)));
}

TEST(TempMaterialPool, KeepsAsManyAsItHolds) {
    TempMaterialPool pool(2);
    const auto origin = stage::makeAsset<stage::Material>();
    std::vector<TempMaterialPool::Material> copies;
    for (int i = 0; i < 5; ++i) copies.push_back(pool.require(origin));
    // Five copies are out but two may stay: reset destroys those from index 2 on, and the next
    // request gets the first copy again.
    pool.reset();
    EXPECT_TRUE(copies[1]);
    EXPECT_FALSE(copies[2]);
    EXPECT_EQ(pool.require(origin), copies[0]);
}

TEST(SkyParam, IsReadFromJson) {
    const auto sky = stage::Json::parse(R"({"fogEnd": 80, "envorientLight_sky": [0.5, 1, 2, 1]})").as<SkyParam>();
    EXPECT_EQ(sky.fogEnd, 80);
    EXPECT_THAT(sky.envorientLight_sky, ElementsAre(0.5f, 1, 2, 1));
}

class Culling : public PictureTest {};

TEST_F(Culling, CanBeSwitchedOff) {
    // A point is in view when each projected coordinate lies from -1 to 1.
    const auto sees = [&](const Vector3& point) {
        const Vector3 at = camera->culling().projected(point);
        return std::abs(at.x) <= 1 && std::abs(at.y) <= 1 && std::abs(at.z) <= 1;
    };
    const auto switchedOff = stage::newObject("all")->add<DisableFrustrumCulling>();
    step();
    EXPECT_TRUE(sees({0, 0, -500}));
    EXPECT_TRUE(sees({5000, 0, 3}));
    stage::destroy(switchedOff);
    step();
    EXPECT_FALSE(sees({0, 0, -500}));
}

} // namespace
