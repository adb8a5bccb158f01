/*
 * Checks the mesh that BoldOutline makes of an image: where the outline and the shrunk image lie,
 * their colours, and the thickness that is kept. The helper outlined() sets size, shape and
 * thickness, then reads the mesh and measures from the image's middle, so a test may move the
 * pivot without changing the expected places.
 */
#include "stage/ui/image.h"
#include "support/app.h"
#include "support/print_maths.h"
#include "ui/sandbox/bold_outline.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;
using ui::BoldOutline;
using ui::SharpType;

namespace {

class BoldOutlineTest : public AppTest {
protected:
    // Places from the image's middle.
    std::vector<Vector2> outlined(SharpType type, Vector2 size, float thickness) {
        image->rect().setSizeDelta(size);
        outline->setSharpType(type);
        outline->setDistance({thickness, thickness});
        std::vector<Vector2> places;
        for (const UiVertex& vertex : image->mesh().stream())
            places.push_back(vertex.position.xy() - image->rect().rect().center());
        return places;
    }

    // The image has to be declared before the outline, since members are made in this order and
    // the outline is added to the image's object.
    Ref<Image> image = newObject("image")->add<Image>();
    Ref<BoldOutline> outline = image->object()->add<BoldOutline>();
};

} // namespace

TEST_F(BoldOutlineTest, StaysInsideTheImage) {
    image->rect().setPivot({0, 1});
    outline->setColor({1, 0, 0, 0.5f});
    image->setColor({0, 1, 0, 0.5f});
    const std::vector<Vector2> places = outlined(SharpType::Square, {100, 100}, 10);
    // The outline comes first, at the full half size of 50. The image follows, shrunk by the
    // thickness to 40, and so is drawn over it.
    EXPECT_THAT(places, ElementsAre(Vector2(-50, -50), Vector2(-50, 50), Vector2(50, 50), Vector2(50, 50),
                                    Vector2(50, -50), Vector2(-50, -50), Vector2(-40, -40), Vector2(-40, 40),
                                    Vector2(40, 40), Vector2(40, 40), Vector2(40, -40), Vector2(-40, -40)));
    const std::vector<UiVertex> stream = image->mesh().stream();
    // The outline's alpha is multiplied by the image's: 0.5 * 0.5 * 255 is 63.75, rounded to 64.
    EXPECT_EQ(stream[0].color, (ByteColor{255, 0, 0, 64}));
    EXPECT_EQ(stream[6].color, (ByteColor{0, 255, 0, 128}));
    EXPECT_EQ(outlined(SharpType::Sector, {100, 100}, 10), places);
}

// For the triangles: the outline, the other half of the shrunk quad, and its first half again.
TEST_F(BoldOutlineTest, KeepsTheEdgesOfTrianglesEven) {
    // The slanted sides rise 2 for each 1 across, and 0.618034 is the tangent of half that angle.
    // Dividing by it tells how far a corner moves out.
    const float base = 40 + 11 / 0.618034f;
    std::vector<Vector2> places = outlined(SharpType::EquilateralTriangle, {100, 100}, 10);
    ASSERT_EQ(places.size(), 9u);
    EXPECT_NEAR(distance(places[0], {-base, -50}), 0, 0.001f);
    EXPECT_NEAR(distance(places[1], {0, 40 + 22.36068f + 1}), 0, 0.001f);
    EXPECT_NEAR(distance(places[2], {base, -50}), 0, 0.001f);
    EXPECT_THAT(std::vector(places.begin() + 3, places.end()),
                ElementsAre(Vector2(40, 40), Vector2(40, -40), Vector2(-40, -40), Vector2(-40, -40), Vector2(-40, 40),
                            Vector2(40, 40)));

    places = outlined(SharpType::RightTriangle, {200, 100}, 10);
    ASSERT_EQ(places.size(), 9u);
    EXPECT_NEAR(distance(places[0], {-100, -50}), 0, 0.001f);
    EXPECT_NEAR(distance(places[1], {-100, 40 + 10 / 0.618034f}), 0, 0.001f);
    EXPECT_NEAR(distance(places[2], {90 + 10 / 0.236068f, -50}), 0, 0.001f);
}

TEST_F(BoldOutlineTest, CutsItsThicknessDownToWhatHasRoom) {
    // A side of 40 leaves room for 20 from each edge, so 100 is cut to 20. Six vertices are the
    // image alone, twelve include an outline.
    struct {
        Vector2 size;
        float thickness, kept;
        std::size_t vertices;
    } const cases[] = {
        {{40, 40}, 100, 20, 12},
        {{40, 40}, 0.0005f, 0.0005f, 6},
        {{0, 0}, 10, 10, 6}, // has no size yet: the thickness is still good when it gets one
        {{100, 100}, 10, 10, 12},
    };
    for (const auto& [size, thickness, kept, vertices] : cases) {
        EXPECT_EQ(outlined(SharpType::Circle, size, thickness).size(), vertices);
        EXPECT_EQ(outline->distance(), Vector2(kept, kept));
    }
}
