// Where layouts put things, and how large they make them.
#include "stage/scene/resources.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/fitters.h"
#include "stage/ui/layout_group.h"
#include "stage/ui/text.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

namespace {

class LayoutTest : public UiTest {
protected:
    LayoutTest() { area->rect().setPivot({}); }

    Ref<LayoutElement> element(float preferred, float flexible = -1) {
        const auto child = newObject("element", area->object())->add<LayoutElement>();
        for (const auto value : {&LayoutElementValues::preferredWidth, &LayoutElementValues::preferredHeight})
            child->set(value, preferred);
        for (const auto value : {&LayoutElementValues::flexibleWidth, &LayoutElementValues::flexibleHeight})
            child->set(value, flexible);
        return child;
    }
    // From the area's upper left corner, y down.
    Rect placeOf(const Ref<LayoutElement>& child) const {
        const Rect rect = child->rect().rect();
        const Vector2 corner = child->object()->localPosition().xy() + Vector2{rect.x, rect.max().y};
        return {corner.x, area->rect().size().y - corner.y, rect.width, rect.height};
    }

    const Ref<Image> area = image("area", {0, 0, 100, 50}, canvas->object());
};

} // namespace

TEST_F(LayoutTest, LinesShareTheirRoom) {
    const auto line = area->object()->add<HorizontalLayout>();
    const auto a = element(10), b = element(20, 2);
    line->setPadding({2, 4, 6, 8});
    line->set(&LineLayoutValues::spacing, 4);
    EXPECT_EQ(a->rect().size(), Vector2()) << "it waits for the frame";
    step(); // 60 are left over: 1 and 2 parts
    EXPECT_EQ(placeOf(a), Rect(2, 6, 30, 36));
    EXPECT_EQ(placeOf(b), Rect(36, 6, 60, 36));

    line->set(&LineLayoutValues::childForceExpandWidth, false);
    line->set(&LineLayoutValues::childForceExpandHeight, false);
    line->setChildAlignment(TextAnchor::lowerRight);
    b->set(&LayoutElementValues::flexibleWidth, -1);
    b->set(&LayoutElementValues::flexibleHeight, -1);
    step();
    EXPECT_EQ(placeOf(a), Rect(62, 32, 10, 10));
    EXPECT_EQ(placeOf(b), Rect(76, 22, 20, 20));

    // Too little room: from the preferred size towards the smallest.
    a->set(&LayoutElementValues::minWidth, 10);
    area->rect().setSizeDelta({30, 50});
    step();
    EXPECT_EQ(placeOf(a), Rect(2, 32, 10, 10));
    EXPECT_EQ(placeOf(b), Rect(16, 22, 10, 20));

    // Sizes of their own.
    line->set(&LineLayoutValues::childControlWidth, false);
    area->rect().setSizeDelta({100, 50});
    a->rect().setSizeDelta({40, 10});
    a->object()->setSiblingIndex(1);
    b->object()->setActive(false);
    step();
    EXPECT_EQ(placeOf(a), Rect(56, 32, 40, 10));
}

TEST_F(LayoutTest, OnlyWhatIsNewIsMeasured) {
    struct Line : Text {
        mutable int measured = 0;
        float preferredHeight() const override { return ++measured, Text::preferredHeight(); }
    };
    area->rect().setSizeDelta({100, 500});
    area->object()->add<VerticalLayout>()->set(&LineLayoutValues::childForceExpandHeight, false);
    const auto line = [&](const char* content) {
        const auto text = newObject("line", area->object())->add<Line>();
        text->set(&TextSettings::font, loadAsset<Font>("Arial.ttf"));
        text->setText(content);
        step();
        return text;
    };
    const auto first = line("first");
    line("second");
    const int measured = first->measured;
    line("third");
    line("fourth");
    EXPECT_EQ(first->measured, measured);
    const float height = first->rect().size().y;
    area->rect().setSizeDelta({20, 500});
    step();
    const float narrow = first->rect().size().y;
    EXPECT_GT(narrow, height);
    first->setText("first of all");
    step();
    EXPECT_GT(first->rect().size().y, narrow);
}

// A button that grows under the finger stays where it is, unless its size is to count.
TEST_F(LayoutTest, ScaleCountsWhereItIsWanted) {
    const auto line = area->object()->add<HorizontalLayout>();
    line->set(&LineLayoutValues::childForceExpandWidth, false);
    const auto a = element(20), b = element(20);
    a->object()->setLocalScale({2, 2, 0});
    const auto middles = [&] {
        step();
        return Vector2{a->object()->localPosition().x, b->object()->localPosition().x};
    };
    EXPECT_EQ(middles(), Vector2(10, 30));
    line->set(&LineLayoutValues::childScaleWidth, true);
    EXPECT_EQ(middles(), Vector2(20, 50));
    line->set(&LineLayoutValues::childControlWidth, false);
    EXPECT_EQ(middles(), Vector2(20, 50));
}

TEST_F(LayoutTest, FittersFollowWhatLiesBelow) {
    const auto column = area->object()->add<VerticalLayout>();
    column->setPadding({1, 1, 1, 1});
    area->object()->add<SizeFitter>()->setVertical(FitMode::preferred);
    const auto a = element(10);
    rebuildLayout(&area->rect());
    EXPECT_EQ(area->rect().size(), Vector2(100, 12)) << "done at once";
    const auto b = element(20);
    step();
    EXPECT_EQ(area->rect().size(), Vector2(100, 32));
    b->set(&LayoutElementValues::ignoreLayout, true);
    step();
    EXPECT_EQ(area->rect().size(), Vector2(100, 12));

    // Below something that is no layout itself.
    const auto inner = newObject("inner", a->object())->add<AspectFitter>();
    inner->setMode(AspectMode::fitInParent);
    inner->setRatio(2);
    a->set(&LayoutElementValues::preferredHeight, 40);
    step();
    EXPECT_EQ(inner->rect().size(), Vector2(80, 40));
    inner->setMode(AspectMode::envelopeParent);
    step();
    EXPECT_EQ(inner->rect().size(), Vector2(98, 49));
}

TEST_F(LayoutTest, PicturesAskForWhatTheyShow) {
    const auto scaler = canvas->object()->add<CanvasScaler>();
    area->setSprite(makeAsset<Sprite>(makeAsset<Texture>(30, 30), SpriteValues{.border = {4, 4, 4, 4}}));
    area->object()->add<SizeFitter>()->setHorizontal(FitMode::preferred);
    const auto width = [&] { return step(), area->rect().size().x; };
    EXPECT_EQ(width(), 30);
    area->setType(ImageType::sliced);
    EXPECT_EQ(width(), 8);
    area->setPixelsPerUnitMultiplier(2);
    EXPECT_EQ(width(), 4);
    scaler->set(&CanvasScalerValues::referencePixelsPerUnit, 400);
    EXPECT_EQ(width(), 16);
}

TEST_F(LayoutTest, GridsFillTheirLines) {
    const auto grid = area->object()->add<GridLayout>();
    grid->set(&GridLayoutValues::cellSize, {30, 10});
    grid->set(&GridLayoutValues::spacing, {5, 2});
    const std::vector cells{element(0), element(0), element(0), element(0)};
    struct Case {
        const char* name;
        GridCorner corner;
        Axis axis;
        GridConstraint constraint;
        int count;
        Vector2 second, last;
    };
    const Case cases[] = {
        {"three fit", GridCorner::upperLeft, Axis::horizontal, GridConstraint::flexible, 0, {35, 0}, {0, 12}},
        {"from below", GridCorner::lowerRight, Axis::horizontal, GridConstraint::flexible, 0, {35, 12}, {70, 0}},
        {"downwards", GridCorner::upperLeft, Axis::vertical, GridConstraint::flexible, 0, {0, 12}, {0, 36}},
        {"two columns", GridCorner::upperLeft, Axis::vertical, GridConstraint::columns, 2, {0, 12}, {35, 12}},
        {"no rows", GridCorner::upperLeft, Axis::horizontal, GridConstraint::rows, 0, {35, 0}, {105, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        grid->set(&GridLayoutValues::startCorner, c.corner);
        grid->set(&GridLayoutValues::startAxis, c.axis);
        grid->set(&GridLayoutValues::constraint, c.constraint);
        grid->set(&GridLayoutValues::constraintCount, c.count);
        step();
        EXPECT_EQ(placeOf(cells[1]), Rect(c.second.x, c.second.y, 30, 10));
        EXPECT_EQ(placeOf(cells[3]), Rect(c.last.x, c.last.y, 30, 10));
    }
}
