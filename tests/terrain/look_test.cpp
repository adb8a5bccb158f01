/*
 * Renders a box with the terrain materials into a small picture and judges them by the colours of
 * its pixels. One test switches on the brush marker and looks for its colour; the other turns the
 * box and looks for the two halves of its texture.
 */
#include "stage/scene/resources.h"
#include "support/log_recorder.h"
#include "support/small_picture.h"
#include <gmock/gmock.h>

namespace {

class TerrainLook : public SmallPicture {};

TEST_F(TerrainLook, ShowsWhereTheBrushIs) {
    const LogRecorder log;
    for (const char* name : {"Triplanar", "TerrainWater"}) {
        SCOPED_TRACE(name);
        const auto box = place("Box", {}, stage::Color::white);
        const auto material = stage::loadAsset<stage::Material>(std::string("Materials/") + name)->copy();
        material->set("BrushSettings", stage::Vector4{4, 2, 1, 0});
        material->set("BrushColor", stage::Color{1, 0, 1, 1});
        box->setSharedMaterial(material);
        EXPECT_GT(shown().g, 0.1f);
        // The brush colour has no green, so the green of the bare ground has to vanish while red
        // stays. The material is a copy, which keeps the keyword off the loaded asset.
        material->setKeywords({"BRUSH_MARKER_ON"});
        EXPECT_LT(shown().g, 0.01f);
        EXPECT_GT(shown().r, 0.5f);
        stage::destroy(box->object());
    }
    EXPECT_THAT(log.lines, testing::IsEmpty());
}

// Also where the engine has turned the ground: each side shows the picture's halves beside each other.
TEST_F(TerrainLook, KeepsItsPicturesWhenItIsTurned) {
    const auto halves = stage::makeAsset<stage::Texture>(2, 1);
    halves->setPixels(std::vector{stage::Color{1, 0, 0, 1}, stage::Color{0, 1, 0, 1}});
    halves->apply();
    const auto box = place("Box", {}, stage::Color::white);
    const auto material = stage::loadAsset<stage::Material>("Materials/Triplanar")->copy();
    for (int layer = 0; layer < 8; ++layer) material->set("_Tex" + std::to_string(layer), halves);
    material->set("_TextureSize", 1.f);
    box->setSharedMaterial(material);
    camera->object()->setPosition({0, 0, -5});
    for (const auto& turn : {stage::Vector3{}, {0, 90, 0}, {90, 0, 0}}) {
        box->object()->setRotation(stage::Quaternion::euler(turn));
        // Taken after the turn, as it depends on the box's present rotation. The matrix of the
        // round before would place the pictures as if the box had not moved.
        material->set("_World2Volume", box->object()->worldToLocal());
        step();
        const auto seen = pixels();
        EXPECT_GT(std::abs(seen[5].r - seen[6].r), 0.1f) << turn.x << ' ' << turn.y;
    }
}

} // namespace
