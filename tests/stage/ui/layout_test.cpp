// Where layouts put things, and how large they make them.
#include "stage/core/random.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/fitters.h"
#include "stage/ui/layout_group.h"
#include "stage/ui/text.h"
#include "support/print_maths.h"
#include "support/ui.h"
#include <algorithm>
#include <gmock/gmock.h>

using namespace stage;

namespace {

// Builds small trees of layouts under one picture, runs frames with step() and compares the places
// that come out with numbers worked out by hand. A change to a layout takes effect with the frame,
// so sizes are read after step(), or after rebuildLayout where a test cannot wait. The hand-made
// cases start from an area of 100 by 50 whose pivot is its lower left corner, which placeOf needs
// for its sums. A second fixture further down grows random trees from a seed and asks only that
// laying them out again moves nothing.
class LayoutTest : public UiTest {
protected:
    // Local positions of children count from the area's pivot. At zero that is the lower left
    // corner, which placeOf and the tests that read localPosition rely on.
    LayoutTest() { area->rect().setPivot({}); }

    // Makes a child of the area that asks for a square. A flexible value below zero counts as not
    // given, so such a child grows only where force expand gives it a part.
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
        // This rectangle lies around the child's own pivot, y up. Its left and top edges added to
        // the local position give the upper left corner, and taking that from the area's height
        // turns y downwards: a top at 44 in an area 50 high becomes 6. Scale is not counted in.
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
    // Left 2, right 4, top 6, bottom 8, which leaves 94 by 36 for the children.
    line->setPadding({2, 4, 6, 8});
    line->set(&LineLayoutValues::spacing, 4);
    EXPECT_EQ(a->rect().size(), Vector2()) << "it waits for the frame";
    step(); // 60 are left over: 1 and 2 parts
    // The 60 are 94 less the spacing of 4 and the preferred 10 and 20. Force expand counts a as
    // one part though it has no flexible width, so a gets 10 + 20 and b 20 + 40. b starts at 2 +
    // 30 + 4.
    EXPECT_EQ(placeOf(a), Rect(2, 6, 30, 36));
    EXPECT_EQ(placeOf(b), Rect(36, 6, 60, 36));

    line->set(&LineLayoutValues::childForceExpandWidth, false);
    line->set(&LineLayoutValues::childForceExpandHeight, false);
    line->setChildAlignment(TextAnchor::lowerRight);
    // Back to not given, as a flexible b would go on filling the line without force expand.
    b->set(&LayoutElementValues::flexibleWidth, -1);
    b->set(&LayoutElementValues::flexibleHeight, -1);
    step();
    // The line is 10 + 4 + 20 = 34 wide and ends at 100 - 4 = 96, so it starts at 62. Both stand
    // on the lower padding at 50 - 8 = 42.
    EXPECT_EQ(placeOf(a), Rect(62, 32, 10, 10));
    EXPECT_EQ(placeOf(b), Rect(76, 22, 20, 20));

    // Too little room: from the preferred size towards the smallest.
    a->set(&LayoutElementValues::minWidth, 10);
    area->rect().setSizeDelta({30, 50});
    step();
    // 24 are left inside the padding. The smallest line is 10 + 4 + 0 = 14, the preferred one 34,
    // so half of the difference can be granted: b gets 10 of its 20, and a keeps 10 because its
    // smallest and preferred widths agree.
    EXPECT_EQ(placeOf(a), Rect(2, 32, 10, 10));
    EXPECT_EQ(placeOf(b), Rect(16, 22, 10, 20));

    // Sizes of their own.
    line->set(&LineLayoutValues::childControlWidth, false);
    area->rect().setSizeDelta({100, 50});
    a->rect().setSizeDelta({40, 10});
    a->object()->setSiblingIndex(1);
    b->object()->setActive(false);
    step();
    // a keeps its own width of 40 and ends at 96. b comes first in order now, but while it is
    // inactive it takes neither width nor spacing.
    EXPECT_EQ(placeOf(a), Rect(56, 32, 40, 10));
}

TEST_F(LayoutTest, OnlyWhatIsNewIsMeasured) {
    // Counts how often the height is asked for and passes on the text's real answer, so the layout
    // works as usual. The counter is mutable because preferredHeight is const.
    struct Line : Text {
        mutable int measured = 0;
        float preferredHeight() const override { return ++measured, Text::preferredHeight(); }
    };
    area->rect().setSizeDelta({100, 500});
    // Without force expand the heights follow from the texts alone, and 500 leaves enough room
    // that none is squeezed.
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
    // From here on only other lines are added and the width stays, so the first line gives no
    // cause to be measured again.
    const int measured = first->measured;
    line("third");
    line("fourth");
    EXPECT_EQ(first->measured, measured);
    const float height = first->rect().size().y;
    // A new width is a cause: the text wraps anew and needs more height. A kept measurement would
    // fail here, as it would below, where the content changes and the width stays.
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
    // Runs a frame first, so a change made just before the call is already in the answer. The
    // pivot of a child lies in its middle, so x is the middle.
    const auto middles = [&] {
        step();
        return Vector2{a->object()->localPosition().x, b->object()->localPosition().x};
    };
    // Scale is not counted: a takes 0 to 20 and b 20 to 40, though a is drawn 40 wide.
    EXPECT_EQ(middles(), Vector2(10, 30));
    line->set(&LineLayoutValues::childScaleWidth, true);
    // Now a takes 40, which puts its middle at 20, and b reaches from 40 to 60.
    EXPECT_EQ(middles(), Vector2(20, 50));
    // The children keep the width of 20 they were last given, so nothing may move when the line
    // stops setting it.
    line->set(&LineLayoutValues::childControlWidth, false);
    EXPECT_EQ(middles(), Vector2(20, 50));
    a->object()->setLocalScale({1, 1, 0});
    EXPECT_EQ(middles(), Vector2(10, 30));
}

TEST_F(LayoutTest, FittersFollowWhatLiesBelow) {
    const auto column = area->object()->add<VerticalLayout>();
    column->setPadding({1, 1, 1, 1});
    area->object()->add<SizeFitter>()->setVertical(FitMode::preferred);
    const auto a = element(10);
    // The fitter needs the column's preferred height, which is 10 and the padding of 1 above and
    // below. The width is not fitted and stays 100.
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
    // a is 98 wide, the area less its padding, and 40 high. At a ratio of 2 the largest size that
    // fits inside is 80 by 40, while covering a takes its whole width and 98 / 2 = 49 of height.
    EXPECT_EQ(inner->rect().size(), Vector2(80, 40));
    inner->setMode(AspectMode::envelopeParent);
    step();
    EXPECT_EQ(inner->rect().size(), Vector2(98, 49));
}

TEST_F(LayoutTest, FitsWhatLayoutsIgnore) {
    area->object()->add<HorizontalLayout>();
    const auto badge = element(10);
    badge->set(&LayoutElementValues::ignoreLayout, true);
    // The row leaves an ignored child alone, so this fitter is what sets the width. Later changes
    // have to reach it although the layout above takes no part.
    badge->object()->add<SizeFitter>()->setHorizontal(FitMode::preferred);
    step();
    badge->set(&LayoutElementValues::preferredWidth, 40);
    step();
    EXPECT_EQ(badge->rect().size().x, 40);

    // With another parent.
    badge->set(&LayoutElementValues::preferredWidth, 60);
    // The parent changes between the new width and the frame, so the work that is waiting has to
    // survive the move.
    badge->object()->setParent(canvas->object(), Keep::localPlacement);
    step();
    EXPECT_EQ(badge->rect().size().x, 60);
}

TEST_F(LayoutTest, PicturesAskForWhatTheyShow) {
    const auto scaler = canvas->object()->add<CanvasScaler>();
    area->setSprite(makeAsset<Sprite>(makeAsset<Texture>(30, 30), SpriteValues{.border = {4, 4, 4, 4}}));
    area->object()->add<SizeFitter>()->setHorizontal(FitMode::preferred);
    const auto width = [&] { return step(), area->rect().size().x; };
    EXPECT_EQ(width(), 30);
    area->setType(ImageType::sliced);
    // When sliced, the picture asks only for its borders, 4 on the left and 4 on the right.
    EXPECT_EQ(width(), 8);
    area->setPixelsPerUnitMultiplier(2);
    EXPECT_EQ(width(), 4);
    scaler->set(&CanvasScalerValues::referencePixelsPerUnit, 400);
    // The borders shrink with the multiplier and grow with the canvas's reference: 8 / 2 * 4, as
    // 400 is four times what it was. The change is made on the canvas, yet it has to reach the
    // picture's fitter.
    EXPECT_EQ(width(), 16);
}

TEST_F(LayoutTest, KnowsOwnSizesBeforeItPlacesOthers) {
    const auto line = area->object()->add<VerticalLayout>();
    line->set(&LineLayoutValues::childForceExpandHeight, false);
    line->set(&LineLayoutValues::childControlHeight, false);
    const auto a = element(10), b = element(10);
    a->object()->add<SizeFitter>()->setVertical(FitMode::preferred);
    step();
    a->set(&LayoutElementValues::preferredHeight, 40);
    // One frame has to do both in this order: a grows to 40, then b is placed below it. The other
    // way round b would still lie at 10.
    step();
    EXPECT_EQ(placeOf(b).y, 40);
}

TEST_F(LayoutTest, ANewPageIsLaidOutOnce) {
    // Counts the passes and places nothing. It does not tell the axes apart, so the test looks at
    // whether the count grows and not at its value.
    struct Line : HorizontalLayout {
        int times = 0;
        void arrange(Axis /*axis*/) override { ++times; }
    };
    const auto line = area->object()->add<Line>();
    element(10)->object()->add<Text>();
    step();
    const int times = line->times;
    step();
    // Without this the comparison below would also hold if arrange had not been called at all.
    EXPECT_GT(times, 0);
    EXPECT_EQ(line->times, times);
}

// Widths are given before heights.
TEST_F(LayoutTest, WidthsMayFollowFromHeights) {
    const auto line = area->object()->add<HorizontalLayout>();
    line->set(&LineLayoutValues::childForceExpandWidth, false);
    // The row still gives heights but takes widths as they are. So the picture's width hangs on
    // the height it is given, and the grid's place hangs on that width.
    line->set(&LineLayoutValues::childControlWidth, false);
    const auto picture = element(10), grid = element(10);
    const auto fitter = picture->object()->add<AspectFitter>();
    fitter->setMode(AspectMode::heightControlsWidth);
    fitter->setRatio(0.5f);
    const auto cells = grid->object()->add<GridLayout>();
    cells->set(&GridLayoutValues::startAxis, Axis::vertical);
    cells->set(&GridLayoutValues::cellSize, {10, 10});
    std::vector<Ref<RectTransform>> all;
    for (int i = 0; i < 4; ++i) all.push_back(newObject("cell", grid->object())->add<RectTransform>());
    for (const float height : {20.f, 30.f}) {
        area->rect().setSizeDelta({100, height});
        step();
        EXPECT_EQ(placeOf(picture), Rect(0, 0, height / 2, height));
        EXPECT_EQ(placeOf(grid).x, height / 2);
        // At 20 high a column holds two cells, so the fourth is the lower one of the second
        // column, its middle 15 right and 15 down. At 30 a column holds three, and the fourth
        // heads the second column. y points up here, hence the minus.
        EXPECT_EQ(all[3]->anchoredPosition(), height > 20 ? Vector2(15, -5) : Vector2(15, -15)) << height;
    }
}

TEST_F(LayoutTest, GridsAreAsHighAsTheirWidthAsksFor) {
    const auto grid = area->object()->add<GridLayout>();
    grid->set(&GridLayoutValues::startAxis, Axis::vertical);
    grid->set(&GridLayoutValues::cellSize, {30, 10});
    for (int i = 0; i < 4; ++i) element(0);
    area->object()->add<SizeFitter>()->setVertical(FitMode::preferred);
    for (const float before : {10.f, 90.f}) {
        area->rect().setSizeDelta({100, before});
        step();
        // Three cells of 30 fit into 100, so four need two rows of 10. The height from before must
        // not count: 90 would hold all four in one column, and asking from that would give 40.
        EXPECT_EQ(area->rect().size().y, 20) << before;
    }
}

TEST_F(LayoutTest, GridsFillTheirLines) {
    const auto grid = area->object()->add<GridLayout>();
    grid->set(&GridLayoutValues::cellSize, {30, 10});
    grid->set(&GridLayoutValues::spacing, {5, 2});
    // They ask for nothing themselves, so their size has to come from the grid's cellSize.
    const std::vector cells{element(0), element(0), element(0), element(0)};
    struct Case {
        const char* name;
        GridCorner corner;
        Axis axis;
        GridConstraint constraint;
        int count;
        Vector2 second, last;
    };
    // Across, 3 * 30 + 2 * 5 fills the 100 exactly, so the fourth cell begins a second row at 12.
    // Downwards, 4 * 10 + 3 * 2 = 46 fits into 50 and the fourth lies at 36. From the lower right
    // the same block is filled backwards, beginning at 70, 12. A count of 0 works as one row,
    // which runs out of the area to 105.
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

namespace {

// Whatever a page is made of, and whatever happens to it.
class RandomLayout : public UiTest {
protected:
    // end itself must not come up, as any() and the tables in change() use the result as an index.
    int number(int end) { return random.between(0, end); }
    float size() { return float(5 * number(20)); }
    bool chance(int of) { return number(of) == 0; }
    // Needs at least one part, which is why add() enters the new one before it changes anything.
    Ref<RectTransform> any() { return rects[std::size_t(number(int(rects.size())))]; }

    // Makes a part and, on the upper three levels, one to four children for it, so a page has 4 to
    // 85 parts. The random numbers are used up in the order of the calls: one call more or less
    // changes what a seed stands for.
    void add(const Ref<SceneObject>& parent, int depth) {
        const auto object = newObject("part " + std::to_string(rects.size()), parent);
        const auto rect = object->add<RectTransform>();
        rects.push_back(rect);
        rect->setSizeDelta({size(), size()});
        if (chance(2)) {
            const auto text = object->add<Text>();
            text->set(&TextSettings::font, font);
        } else if (chance(2)) {
            object->add<Image>()->setSprite(sprite);
        }
        if (chance(4)) object->add<LayoutElement>();
        const bool holds = depth < 3;
        if (!holds && !object->component<Text>() && chance(4))
            object->add<AspectFitter>(); // a text with one would never come to rest
        else if (chance(3))
            object->add<SizeFitter>();
        if (holds && !chance(4)) {
            if (chance(4))
                object->add<GridLayout>();
            else if (chance(2))
                object->add<HorizontalLayout>();
            else
                object->add<VerticalLayout>();
        }
        for (int i = holds ? 1 + number(4) : 0; i > 0; --i) add(object, depth + 1);
        // Comes after the children, so the changes meet a part with its tree below it. Many draws
        // find no fitting component and do nothing.
        for (int i = 0; i < 15; ++i) change(*rect);
    }

    template <class T> static void in(const SceneObject& object, auto change) {
        if (const auto part = object.component<T>()) change(*part);
    }
    // One thing, if there is such a one.
    void change(RectTransform& rect) {
        SceneObject& object = *rect.object();
        switch (number(15)) {
        case 0:
            return in<Text>(object, [&](Text& text) {
                // 0 to 39 characters, from no text to the whole sentence.
                text.setText(std::string("some words that need more than one line").substr(0, std::size_t(number(40))));
            });
        case 1:
            return in<Image>(object, [&](Image& image) { image.setType(ImageType(number(4))); });
        case 2:
            return in<Image>(object, [&](Image& image) { image.setPixelsPerUnitMultiplier(float(1 + number(3))); });
        case 3:
            return in<LayoutElement>(object, [&](LayoutElement& element) {
                constexpr float LayoutElementValues::* values[] = {
                    &LayoutElementValues::minWidth,       &LayoutElementValues::minHeight,
                    &LayoutElementValues::preferredWidth, &LayoutElementValues::preferredHeight,
                    &LayoutElementValues::flexibleWidth,  &LayoutElementValues::flexibleHeight};
                // Reaches from -10 to 85, so values below zero take part too.
                element.set(values[number(6)], size() - 10);
            });
        case 4:
            return in<LayoutElement>(
                object, [&](LayoutElement& element) { element.set(&LayoutElementValues::ignoreLayout, chance(2)); });
        case 5:
            return in<SizeFitter>(object, [&](SizeFitter& fitter) {
                fitter.setHorizontal(FitMode(number(3)));
                fitter.setVertical(FitMode(number(3)));
            });
        case 6:
            return in<AspectFitter>(object, [&](AspectFitter& fitter) {
                fitter.setMode(AspectMode(number(3)));
                fitter.setRatio(0.5f * float(1 + number(4)));
            });
        case 7:
            return in<LineLayout>(object, [&](LineLayout& line) {
                constexpr bool LineLayoutValues::* values[] = {
                    &LineLayoutValues::childControlWidth,     &LineLayoutValues::childControlHeight,
                    &LineLayoutValues::childScaleWidth,       &LineLayoutValues::childScaleHeight,
                    &LineLayoutValues::childForceExpandWidth, &LineLayoutValues::childForceExpandHeight};
                line.set(values[number(6)], chance(2));
                line.set(&LineLayoutValues::spacing, float(number(5)));
            });
        case 8:
            return in<GridLayout>(object, [&](GridLayout& grid) {
                grid.set(&GridLayoutValues::cellSize, {size(), size()});
                grid.set(&GridLayoutValues::startAxis, Axis(number(2)));
                grid.set(&GridLayoutValues::constraint, GridConstraint(number(3)));
            });
        case 9:
            return in<LayoutGroup>(object, [&](LayoutGroup& group) {
                group.setChildAlignment(TextAnchor(number(9)));
                group.setPadding({number(5), number(5), number(5), number(5)});
            });
        case 10:
            return rect.setSizeDelta({size(), size()});
        case 11:
            return rect.setPivot({0.5f * float(number(3)), 0.5f * float(number(3))});
        case 12:
            return object.setLocalScale({0.5f * float(1 + number(3)), 1, 1});
        case 13:
            return chance(4) ? object.setActive(!object.activeSelf()) : object.setSiblingIndex(number(3));
        case 14:
            // A part must not land below itself. The page is not among rects, so the first part
            // stays on top and the whole tree remains below the page.
            if (const auto other = any()->object(); !other->isWithin(object))
                object.setParent(other, Keep::localPlacement);
        }
    }

    std::vector<Rect> places() const {
        std::vector<Rect> all;
        for (const auto& rect : rects) {
            // Local, so a part does not count as moved just because a parent did.
            const Vector2 at = rect->object()->localPosition().xy();
            all.push_back({at.x, at.y, rect->size().x, rect->size().y});
        }
        return all;
    }

    Random random{0};
    std::vector<Ref<RectTransform>> rects;
    const Asset<Font> font = loadAsset<Font>("Arial.ttf");
    const Asset<Sprite> sprite = makeAsset<Sprite>(Texture::white(), SpriteValues{.border = {1, 1, 1, 1}});
};

TEST_F(RandomLayout, LaidOutOnceMoreNothingMoves) {
    // The seeds that failed. Each page depends on its seed alone, so one of them can be made again
    // by itself.
    std::vector<std::uint64_t> wrong;
    for (std::uint64_t seed = 0; seed < 100; ++seed) {
        random = Random(seed);
        // The parts of the page before are destroyed, and neither any() nor places() may meet
        // them.
        rects.clear();
        const auto page = newObject("page", canvas->object());
        page->add<RectTransform>()->setSizeDelta({100, 100});
        add(page, 0);
        bool moved = false;
        for (int i = 0; i < 20 && !moved; ++i) {
            // This one frame has to settle the page completely, whatever was changed before it.
            step();
            const auto before = places();
            // Unmarked, the parts would not be laid out again and the comparison would show
            // nothing.
            for (const auto& rect : rects) markLayout(*rect);
            step();
            const auto after = places();
            const auto same = [](const Rect& a, const Rect& b) {
                // Leaves room for rounding. A value that is not a number is near to nothing, not
                // even to itself, and so counts as moved.
                const auto near = [](float a, float b) { return std::abs(a - b) < 0.01f; };
                return near(a.x, b.x) && near(a.y, b.y) && near(a.width, b.width) && near(a.height, b.height);
            };
            moved = !std::ranges::equal(before, after, same);
            change(*any());
        }
        if (moved) wrong.push_back(seed);
        destroy(page);
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

} // namespace
