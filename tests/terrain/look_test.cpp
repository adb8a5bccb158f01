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
        material->setKeywords({"BRUSH_MARKER_ON"});
        EXPECT_LT(shown().g, 0.01f);
        EXPECT_GT(shown().r, 0.5f);
        stage::destroy(box->object());
    }
    EXPECT_THAT(log.lines, testing::IsEmpty());
}

} // namespace
