/*
 * Checks that the renderer gives its lines closed rings, colours and a width during a frame, and
 * leaves them empty while one of the three is missing.
 */
#include "foundation/round_line_renderer.h"
#include "support/app.h"
#include "support/print_maths.h"

using namespace stage;
using foundation::RoundLineRenderer;

namespace {

using RoundLineRendererTest = AppTest;

TEST_F(RoundLineRendererTest, DrawsThreeRings) {
    const auto rings = newObject("rings")->add<RoundLineRenderer>();
    const Color red{1, 0, 0}, white{1, 1, 1};
    rings->m_Material = makeAsset<Material>();
    rings->m_LineX = newObject("x", rings->object())->add<LineRenderer>();
    rings->m_LineY = newObject("y", rings->object())->add<LineRenderer>();
    step();
    EXPECT_TRUE(rings->m_LineX->points.empty()); // one is missing

    const auto whole = newObject("rings")->add<RoundLineRenderer>();
    whole->m_Material = rings->m_Material;
    whole->m_LineX = rings->m_LineX;
    whole->m_LineY = rings->m_LineY;
    // The lines stay children of the first object; whole reaches them through its fields, not its
    // hierarchy.
    whole->m_LineZ = newObject("z", rings->object())->add<LineRenderer>();
    step();
    const auto& points = whole->m_LineY->points;
    ASSERT_EQ(points.size(), 31u);
    EXPECT_EQ(points[0], Vector3(0, 0, 1));
    // 31 points make 30 segments, because the last repeats the first to close the ring.
    EXPECT_EQ(points[0], points[30]);
    EXPECT_EQ(whole->m_LineX->sharedMaterial()->color("_Color"), red);
    whole->UpdateColor(white, red, red);
    EXPECT_EQ(whole->m_LineX->sharedMaterial()->color("_Color"), white);

    whole->object()->setLocalScale({2, 2, 2});
    step();
    // The scale goes into the line width, while the points keep their radius of 1.
    EXPECT_FLOAT_EQ(whole->m_LineZ->widthMultiplier, 0.02f);
    EXPECT_EQ(points[0], Vector3(0, 0, 1));
}

} // namespace
