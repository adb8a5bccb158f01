// What scrolls: under the finger, on its own, and with cells that are used again.
#include "stage/ui/control_factory.h"
#include "stage/ui/fitters.h"
#include "stage/ui/recycling_list.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

namespace {

// Drives one scroll view by calling its handlers directly, without fingers or an event system. The
// content is 100 longer than the view, so a test that needs a longer way sets the size itself and
// steps once before it relies on the new bounds.
class ScrollTest : public UiTest {
protected:
    // In steps of a frame, upwards.
    void drag(float by, int frames) {
        // The handlers are called in the order of a real press. A frame follows each move, so that
        // the view sees the content move over time and can work out a speed: drag(10, 5) brings
        // the pointer from 20 to 70 and the content 50 further, while a negative step pulls
        // towards the start.
        PointerData data;
        data.position = {100, 20};
        view->onBeforeDrag(data);
        view->onBeginDrag(data);
        for (int i = 0; i < frames; ++i) {
            data.position.y += by;
            view->onDrag(data);
            step();
        }
        view->onEndDrag(data);
    }
    int framesUntilRest() {
        int frames = 0;
        // Capped, so that a view that never rests gives 1000 and fails a comparison instead of
        // hanging the test.
        for (; frames < 1000 && (view->velocity().x != 0 || view->velocity().y != 0); ++frames) step();
        return frames;
    }

    const Ref<ScrollView> view = makeScrollView(canvas->object()); // 200 x 200, with 300 inside
};

// Puts a recycling list on the object of the inherited view. That works because the base class,
// and with it the view, is made before the members here.
class ListTest : public ScrollTest {
protected:
    struct Cell : RecyclingCell {
        int refreshed = 0;
        void refresh() override { ++refreshed; }
    };

    ListTest() {
        // The functions read count and size through this when they are called, so a test changes
        // the members and then reloads, without setting a new source. With asked it can tell
        // whether the list wanted cells.
        list->setSource({[this] { return count; }, [this](int) { return size; },
                         [this](int, int) {
                             ++asked;
                             return list->reuse(cellTemplate.get());
                         }});
        cellTemplate->add<Cell>();
    }
    // Every place in the view has its cell, at its place.
    void expectCells(int first, int last) {
        const auto cells = list->activeCells();
        // Has to be an ASSERT, since the loop below takes as many cells as were expected and would
        // read past the end of a shorter list.
        ASSERT_EQ(int(cells.size()), last - first + 1);
        for (int i = 0; i <= last - first; ++i) {
            const auto& cell = cells[std::size_t(i)];
            // The remainder serves loops, where last may run past the end: with 10 items, places 8
            // to 14 hold the items 8, 9, 0, 1, 2, 3 and 4.
            EXPECT_EQ(cell->dataIndex, (first + i) % count);
            EXPECT_TRUE(cell->active && cell->object()->active());
            made.insert(cell.get());
        }
    }

    const std::shared_ptr<SceneObject> cellTemplate = newTemplate("cell");
    const Ref<RecyclingList> list = view->object()->add<RecyclingList>();
    int count = 1000, asked = 0;
    float size = 30;
    std::set<RecyclingCell*> made;
};

} // namespace

TEST_F(ScrollTest, AFlingComesToRest) {
    view->content->setSizeDelta({0, 5000});
    std::vector<Vector2> told;
    step();
    // The place is told as a share of the way, counted from the far end: 1 is the start of the
    // content and 0 its end, while the anchored position grows from 0 at the start.
    EXPECT_EQ(view->position().y, 1);
    view->valueChanged.add([&](Vector2 position) { told.push_back(position); });
    drag(10, 5);
    EXPECT_NEAR(view->content->anchoredPosition().y, 50, 0.01f);
    EXPECT_GT(view->velocity().y, 100);
    const int frames = framesUntilRest();
    EXPECT_GT(frames, 20);
    EXPECT_LT(frames, 500);
    EXPECT_EQ(view->velocity().y, 0);
    EXPECT_GT(view->content->anchoredPosition().y, 100);
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(told.back().y, view->position().y);
    EXPECT_NEAR(view->bar(Axis::vertical)->value(), view->position().y, 1e-5f);
    // Once it rests, neither further frames nor setting the place it already has may tell the
    // listeners anything; two views that follow each other rely on that.
    const auto calls = told.size();
    step(3);
    view->setPosition(view->position());
    EXPECT_EQ(told.size(), calls);
    view->bar(Axis::vertical)->setValue(0);
    EXPECT_NEAR(view->position().y, 0, 1e-5f);
}

TEST_F(ScrollTest, ComesBackFromBeyondItsEnds) {
    step();
    for (const auto movement : {ScrollMovement::elastic, ScrollMovement::clamped, ScrollMovement::unrestricted}) {
        SCOPED_TRACE(int(movement));
        view->movement = movement;
        view->setPosition({0, 1});
        drag(-40, 1);
        const float beyond = view->content->anchoredPosition().y;
        // Pulled 40 beyond the start in a single frame, an elastic view yields about half of it, a
        // clamped one nothing and an unrestricted one the whole way.
        EXPECT_NEAR(beyond,
                    movement == ScrollMovement::elastic   ? -19.8f
                    : movement == ScrollMovement::clamped ? 0
                                                          : -40,
                    0.1f);
        framesUntilRest();
        step(60);
        // An unrestricted view has no end to come back to and is left out here, but it has to lose
        // its speed like the others. The 60 frames before this show that the place holds after the
        // speed has gone.
        if (movement != ScrollMovement::unrestricted) EXPECT_NEAR(view->content->anchoredPosition().y, 0, 0.01f);
        EXPECT_EQ(view->velocity().y, 0);
    }
}

// As a window does that pops up.
TEST_F(ScrollTest, KeepsItsPlaceWhileItIsScaledToNothing) {
    view->content->setSizeDelta({0, 5000});
    step();
    view->setPosition({0, 0.5f});
    const Vector2 place = view->content->anchoredPosition();
    // A scale of 0 cannot be inverted, so bounds taken through the view's transform are of no use
    // meanwhile. Half of the way of 4800 is 2400, and that has to stay exactly the same, also in
    // the frames after the scale is back.
    for (const Vector3& scale : {Vector3{0, 0, 0}, Vector3{1, 0, 0}, Vector3::one}) {
        view->object()->setLocalScale(scale);
        step(3);
        EXPECT_EQ(view->content->anchoredPosition(), place);
    }
}

TEST_F(ScrollTest, GlidesTheSameWayHoweverFewPicturesThereAre) {
    step();
    for (const auto movement : {ScrollMovement::elastic, ScrollMovement::clamped})
        for (const float room : {5000.f, 500.f}) { // that it comes to rest in, and that it is flung against the end of
            SCOPED_TRACE(format("{0}, {1}", int(movement), room));
            view->movement = movement;
            view->content->setSizeDelta({0, room});
            std::vector<float> ways[2];
            for (const int rate : {50, 5}) {
                view->setPosition({0, 1});
                view->setVelocity({0, 3000});
                for (int i = 0; i < 20; ++i) {
                    // Both rates are sampled every 0.2 seconds: ten frames of 0.02 at a rate of
                    // 50, one frame of 0.2 at a rate of 5. Twenty samples make 4 seconds, and the
                    // two ways may differ by one unit at each of them, not just at the end.
                    for (int frames = 0; frames < rate / 5; ++frames) app.step(1.0 / rate);
                    ways[rate == 5].push_back(view->content->anchoredPosition().y);
                }
            }
            for (std::size_t i = 0; i < 20; ++i) EXPECT_NEAR(ways[1][i], ways[0][i], 1) << i;
        }
}

TEST_F(ScrollTest, GivesBackWhatItsBarsHaveTaken) {
    const auto& bar = view->bar(Axis::vertical);
    view->viewport->setOffsetMax({-5, 0});
    // The viewport's own edge is at -5. Only the expanding mode may move it: to -14 beside a bar,
    // to 0 without one. The other modes have to bring the -5 back, so the view must remember it
    // while it expands.
    const auto expect = [&](BarVisibility visibility, bool shown, float edge) {
        view->setBarVisibility(Axis::vertical, visibility);
        step();
        EXPECT_EQ(bar->object()->active(), shown);
        EXPECT_EQ(view->viewport->offsetMax().x, edge);
    };
    using enum BarVisibility;
    for (const bool hidden : {false, true}) { // by the game
        // Whether the game shows the bar is a choice of its own. The hiding modes override it
        // while they are on, and permanent has to restore it, which is why it is expected to give
        // !hidden again and again.
        bar->object()->setActive(!hidden);
        expect(autoHideAndExpandViewport, true, -14);
        expect(autoHide, true, -5);
        expect(permanent, !hidden, -5);
        // 100 fits into the 200 of the view, so the bar is not needed. The 300 set at the end of
        // the round makes the next one start with a bar again.
        view->content->setSizeDelta({0, 100});
        expect(autoHideAndExpandViewport, false, 0);
        expect(permanent, !hidden, -5);
        view->content->setSizeDelta({0, 300});
    }
    // A hidden window, scrolled before the game shows it.
    bar->object()->setActive(true);
    expect(autoHide, true, -5);
    for (const bool shown : {false, true}) {
        // Window and bar are switched off and on without a frame between them, and the view is
        // scrolled in both states. The view must not take the bar's state from the hidden moment
        // for the game's choice, or permanent would leave the bar hidden afterwards.
        for (const auto& each : {view->object(), bar->object()}) each->setActive(shown);
        view->setPosition({0, shown ? 1.f : 0.f});
    }
    expect(permanent, true, -5);
}

// 200 units of 5000 are seen, from 1000 on.
TEST_F(ScrollTest, TheWheelGoesAsFarAsElsewhere) {
    // The sensitivity is no plain factor: at 1 a notch goes 50 units, at 30 it goes 30. Parts of a
    // notch count in proportion. In the last case 30 notches would go 1500 back, but only 1000 lie
    // before the place, so it ends at the start.
    const struct {
        float sensitivity, notches, way;
    } cases[] = {{1, -1, 50}, {1, 3, -150}, {1, -0.25f, 12.5f}, {30, -2, 60}, {0, -5, 0}, {1, 30, -1000}};
    view->content->setSizeDelta({0, 5000});
    step();
    PointerData mouse;
    for (const auto& [sensitivity, notches, way] : cases) {
        view->content->setAnchoredPosition({0, 1000});
        view->sensitivity = sensitivity;
        mouse.scroll = {0, notches};
        view->onScroll(mouse);
        EXPECT_NEAR(view->content->anchoredPosition().y, 1000 + way, 0.01f) << notches << " at " << sensitivity;
    }
    // A list in it that fits leaves it the wheel.
    const auto inner = makeScrollView(view->content->object());
    inner->content->setSizeDelta({0, 100});
    step();
    mouse.scroll = {0, -1};
    inner->onScroll(mouse);
    // The last case left the outer view at its start with a sensitivity of 1, so the one notch
    // that the inner view passes on brings it to 50.
    EXPECT_NEAR(view->content->anchoredPosition().y, 50, 0.01f);
}

// Wherever it is anchored, and whichever side the bar lies at.
TEST_F(ScrollTest, LetsAWindowGrowThatLiesOnTheView) {
    constexpr Vector2 low{0, 0}, middle{0.5f, 0.5f}, high{1, 1};
    for (const auto& [anchorMin, anchorMax] : {std::pair{low, high}, {middle, middle}, {high, high}, {low, middle}})
        for (const Axis axis : {Axis::horizontal, Axis::vertical})
            for (const bool atStart : {true, false}) {
                SCOPED_TRACE(format("anchors {0} to {1}, axis {2}, {3}", anchorMin.x, anchorMax.x, int(axis), atStart));
                const Axis side = axis == Axis::horizontal ? Axis::vertical : Axis::horizontal;
                // Hides the fixture's view on purpose of the loop: each combination starts with a
                // new one, and the fixture's own is used only after the loops.
                const auto view = makeScrollView(canvas->object());
                for (const Axis each : {axis, side}) view->setBarVisibility(each, BarVisibility::permanent);
                RectTransform &bar = view->bar(axis)->rect(), &window = *view->viewport;
                bar.setAnchor(atStart ? low : high);
                bar.setPivot(atStart ? low : high);
                bar.setAnchoredPosition({});
                bar.setSizeDelta({10, 10});
                window.setAnchorMin(anchorMin);
                window.setAnchorMax(anchorMax);
                // Offsets count from the anchors, so the anchor's share of the 200 is taken off to
                // have the window lie from 20 to 180 in each case. With an upper anchor of 0.5,
                // 180 becomes an offset of 80.
                window.setOffsetMin(Vector2{20, 20} - anchorMin * 200);
                window.setOffsetMax(Vector2{180, 180} - anchorMax * 200);
                const auto expect = [&](float start, float end) {
                    step(2);
                    // The local position counts from the middle of the view. Adding the window's
                    // own lower corner and then 100 gives its distance from the view's lower left
                    // corner, whatever the anchors are.
                    const Vector2 at = window.object()->localPosition().xy() + window.rect().min() + Vector2{100, 100};
                    EXPECT_NEAR(along(at, side), start, 0.01f);
                    EXPECT_NEAR(along(at + window.size(), side), end, 0.01f);
                    EXPECT_NEAR(along(at, axis), 20, 0.01f);
                    EXPECT_NEAR(along(window.size(), axis), 160, 0.01f);
                };
                view->setBarVisibility(axis, BarVisibility::autoHideAndExpandViewport);
                view->content->setSizeDelta({500, 500});
                // The bar is 10 thick and the window keeps 6 away from it: 16 at the start, or 200
                // - 10 - 6 = 184 at the end. The opposite edge keeps its 20 or 180, and so does
                // the whole other axis, although its permanent bar is shown.
                atStart ? expect(16, 180) : expect(20, 184);
                view->content->setSizeDelta({-100, 50});
                // Now the content fits and the bar goes, so the window reaches the view's edge on
                // that side, at 0 or 200.
                atStart ? expect(0, 180) : expect(20, 200);
                // Taking the window away from the view has to give it back its own edges, 20 and
                // 180, and they must still be the ones that count when it is handed over again.
                view->viewport = nullptr;
                expect(20, 180);
                view->viewport = &window;
                view->setBarVisibility(axis, BarVisibility::permanent);
                expect(20, 180);
            }

    // Here the viewport is the view itself. Making room for bars would change the size from which
    // that room is reckoned, so it has to be left as it is.
    view->viewport = &view->rect();
    step(2);
    EXPECT_EQ(view->rect().size(), Vector2(200, 200)) << "it does not lie on itself";
}

TEST_F(ScrollTest, HasNoBarThatOnlyAnotherBarNeeds) {
    RectTransform& content = *view->content;
    // Anchored to a point, the content is as large as its size says. Stretched, it would change
    // with the viewport, and the cases below would not mean what they say.
    content.setAnchor({0, 1});
    const auto expect = [&](Vector2 size, bool across, bool upright) {
        content.setSizeDelta(size);
        step(2);
        EXPECT_EQ(view->bar(Axis::horizontal)->object()->activeSelf(), across) << size.x;
        EXPECT_EQ(view->bar(Axis::vertical)->object()->activeSelf(), upright) << size.y;
    };
    // A bar leaves 186 of the 200. 195 fits without bars, but not beside one, so two bars could
    // each be the other's only reason. At 195 x 300 the upright bar is needed, and then the other
    // one is too. The first case is repeated after that to see that both go again.
    expect({195, 195}, false, false);
    expect({195, 300}, true, true);
    expect({195, 195}, false, false);
    expect({150, 300}, false, true);
    expect({300, 150}, true, false);
}

// It fits only beside the bar.
TEST_F(ScrollTest, StandsStillAroundAPictureThatGrowsWithItsWindow) {
    view->setBar(Axis::horizontal, {});
    const auto fitter = view->content->object()->add<AspectFitter>();
    fitter->setMode(AspectMode::widthControlsHeight);
    // At a width of 200 the picture is 205 high and needs the bar. Beside the bar it is 186 wide
    // and about 191 high and does not need it. Judged anew each frame, the bar would come and go
    // forever, so it has to stay.
    fitter->setRatio(200 / 205.f);
    step(3);
    EXPECT_LT(view->content->size().y, 200);
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(view->viewport->size(), Vector2(186, 200));
        EXPECT_TRUE(view->bar(Axis::vertical)->object()->activeSelf());
        step();
    }
    // At this ratio the picture is 100 high even at the full width, so nothing speaks for the bar
    // any more and the 14 units come back.
    fitter->setRatio(2);
    step(2);
    EXPECT_EQ(view->viewport->size(), Vector2(200, 200));
}

TEST_F(ListTest, UsesItsCellsAgain) {
    list->reload();
    expectCells(0, 6);
    for (int i = 1; i <= 100; ++i) {
        list->setPosition(float(i) * 290);
        // 199 stands for the last unit that is seen. At 290 the view ends at 489, so the items 9
        // to 16 are there: eight, one more than at 0, and hence the limit of 8 below. Each step of
        // 290 is longer than the view.
        const int first = i * 290 / 30, last = (i * 290 + 199) / 30;
        expectCells(first, last);
        EXPECT_EQ(list->firstIndex(), first);
    }
    EXPECT_LE(made.size(), 8u) << "no more than fit";

    const auto cell = list->activeCells()[0].as<Cell>();
    EXPECT_EQ(cell->refreshed, 0);
    const int before = asked;
    // Refreshing tells the cells that are there to renew themselves and must not ask the source
    // for others, so asked stays as it was.
    list->refresh();
    EXPECT_EQ(cell->refreshed, 1);
    EXPECT_EQ(asked, before);

    list->jumpTo(500, {});
    EXPECT_EQ(list->position(), 15000);
    // A jump of 300 units in ten frames. After six it should be near 15180; the limits leave room
    // for a frame more or less. Afterwards it has to be exactly at 510 * 30.
    list->jumpTo(510, {.ease = Ease::linear, .seconds = 10 * float(frame)});
    step(6);
    EXPECT_GT(list->position(), 15100);
    EXPECT_LT(list->position(), 15250);
    step(10);
    EXPECT_EQ(list->position(), 15300);

    // Items without any size leave nothing to see: no cells, and -1 instead of a first index.
    size = 0;
    list->reload();
    EXPECT_TRUE(list->activeCells().empty());
    EXPECT_EQ(list->firstIndex(), -1);
}

TEST_F(ListTest, HasPlacesForAnyNumberOfEqualItems) {
    count = std::numeric_limits<int>::max();
    const auto source = [&](float each) {
        // The size does not depend on the index, and equal says so. Asking for more than two
        // thousand million sizes one by one would take far too long.
        return RecyclingList::Source{.count = [this] { return count; },
                                     .size = [each](int) { return each; },
                                     .cell = [this](int, int) { return list->reuse(cellTemplate.get()); },
                                     .equal = true};
    };
    list->setSource(source(30));
    list->reload();
    expectCells(0, 6);
    list->jumpTo(1000, {});
    EXPECT_EQ(list->position(), 30000);
    expectCells(1000, 1006);
    list->set(&RecyclingListValues::loop, true);
    // One past the last index. 30 units for each item make about 6.4e10, where neighbouring floats
    // are 4096 apart, so the test asks only that there are cells and not which.
    list->jumpTo(count, {});
    step();
    EXPECT_FALSE(list->activeCells().empty());

    // Some 200 million items of this size would fit into the view. The list has to stop at a
    // bearable number of cells.
    list->setSource(source(1e-6f));
    list->reload();
    EXPECT_LE(list->activeCells().size(), 1000u) << "nobody could see them";
}

TEST_F(ListTest, LoopsAndSnaps) {
    count = 10;
    list->set(&RecyclingListValues::loop, true);
    list->set(&RecyclingListValues::snapping, {.on = true, .speed = 10, .seconds = 5 * float(frame)});
    list->reload();
    step(20);
    EXPECT_EQ(list->firstIndex(), 0) << "it stays where it was put";
    for (int i = 0; i < 20; ++i) { // backwards, over the start
        // 120 units back each time, 2400 in all, which is eight rounds of the 300 that ten items
        // take. The cells have to follow in order in each round.
        drag(-15, 8);
        const int first = list->firstIndex();
        expectCells(first, first + int(list->activeCells().size()) - 1);
    }
    framesUntilRest();
    PointerData press;
    list->onBeforeDrag(press);
    // A press that comes while the list snaps still counts as a click, unlike one that ends a
    // jump, for which the list clears this flag.
    EXPECT_TRUE(press.clicks) << "it goes on to the middle of a cell";
    view->onBeginDrag(press); // across, which only interrupts it
    step();
    view->onEndDrag(press);
    step(20);
    const auto cells = list->activeCells();
    const float middle = list->position() + 100;
    // 100 is half of the view. At a position of 35, say, the middle is at 135, which is 15 into
    // the item from 120 to 150.
    EXPECT_NEAR(std::fmod(middle, size), size / 2, 0.01f) << "the middle of a cell lies in the middle";
}

namespace {

// A list that is one large button, below up to three fingers.
class TouchedListTest : public TouchTest {
protected:
    TouchedListTest() {
        // Without ends and without a way across, the content goes exactly as far as the finger
        // makes it go, so the tests can compare plain distances.
        view->horizontal = false;
        view->movement = ScrollMovement::unrestricted;
        const auto item = image("item", {0, 0, 200, 2000}, view->object());
        view->content = &item->rect();
        item->object()->add<Button>()->clicked.add([this] { ++clicks; });
    }

    void touch(float height, TouchPhase phase, int finger = 0) {
        platform.input.touch({.position = {100, height}, .phase = phase, .fingerId = finger});
    }
    // What the fingers have done since the last frame; answers how far the list has gone.
    float next(double seconds = frame) {
        app.step(seconds);
        system->step();
        return view->content->anchoredPosition().y;
    }
    // Upwards within a tenth of a second, on a phone that draws so many pictures a second.
    void flick(float way, int rate) {
        constexpr int reports = 12;
        touch(10, TouchPhase::began);
        for (int i = 1; i <= reports; ++i) {
            touch(10 + way * float(i) / reports, TouchPhase::moved);
            // Twelve reports in a tenth of a second are 120 a second. A frame is drawn after 2 of
            // them at a rate of 60, after 4 at 30 and after 12 at 10, so the rate has to divide
            // 120.
            if (i % (10 * reports / rate) == 0) next(1.0 / rate);
        }
        touch(10 + way, TouchPhase::ended);
        next(1.0 / rate);
    }

    const Ref<ScrollView> view = image("list", {0, 0, 200, 100}, canvas->object())->object()->add<ScrollView>();
    int clicks = 0;
};

} // namespace

TEST_F(TouchedListTest, FollowsASwipeHoweverFewFramesItTakes) {
    using enum TouchPhase;
    float way = 0;
    for (const int frames : {1, 2, 3}) {
        SCOPED_TRACE(frames);
        touch(10, began);
        if (frames > 2) next();
        touch(40, moved);
        touch(70, moved);
        if (frames > 1) next();
        touch(80, ended);
        next();
        // Stopped before the next frame of the scene can let it glide, so that only the finger's
        // own way from 10 to 80 is measured.
        view->stop();
        // The view stands still, so both calls of next give the same place and their order does
        // not matter. One is the end of this round's way; the other is stored as the start for the
        // following round.
        EXPECT_EQ(next() - std::exchange(way, next()), 70);
        view->stop();
    }
    EXPECT_EQ(clicks, 0);
}

TEST_F(TouchedListTest, GlidesAsFarHoweverSlowThePhoneIs) {
    std::vector<float> ways;
    for (const int rate : {60, 30, 10}) {
        view->content->setAnchoredPosition({});
        flick(60, rate);
        // Ten seconds at any of the rates, enough for the glide to end, which the speed of 0
        // confirms. The ways may differ by 15 percent, as a slow phone sees the same flick in far
        // fewer steps.
        for (int i = 0; i < 10 * rate; ++i) next(1.0 / rate);
        EXPECT_EQ(view->velocity().y, 0);
        ways.push_back(next());
    }
    EXPECT_GT(ways[0], 200);
    for (const float way : ways) EXPECT_NEAR(way, ways[0], ways[0] * 0.15f);
}

TEST_F(TouchedListTest, NeverLeapsUnderASlowFinger) {
    platform.screen.setDpi(480);
    touch(20, TouchPhase::began);
    float way = next(), longest = 0;
    for (int i = 1; i <= 60; ++i) {
        touch(20 + float(i), TouchPhase::moved);
        longest = std::max(longest, next() - way);
        way = next();
    }
    // At 480 dpi a finger has to move about 30 pixels before it drags. The view goes on from there
    // instead of catching up, so of the 60 units about 30 are left. A swipe that is past that
    // limit at its first report is followed in full.
    EXPECT_GT(way, 25);
    EXPECT_LE(longest, 1.01f);
    EXPECT_LT(view->velocity().y, 100);
}

TEST_F(TouchedListTest, FollowsTheFingerAgainAfterItWasHidden) {
    touch(10, TouchPhase::began);
    next();
    touch(40, TouchPhase::moved);
    EXPECT_EQ(next(), 30);
    for (const bool shown : {false, true}) view->object()->setActive(shown);
    for (const float height : {50, 60}) touch(height, TouchPhase::moved), next();
    // 30 from before, and 10 from 50 to 60. The first report after the view was hidden only sets a
    // new start; counted from 40, the way would be 50.
    EXPECT_EQ(next(), 40) << "from where the finger was then";
}

TEST_F(TouchedListTest, IsFreeForAnyFingerAfterTheAppWasAway) {
    touch(10, TouchPhase::began);
    next();
    touch(40, TouchPhase::moved);
    next();
    // The first finger's end is never reported. If the view still waited for it, the second finger
    // would be taken for a further one and ignored. Instead its 30 are added to the 30 of the
    // first.
    app.setFocused(false);
    app.setFocused(true);
    next();
    view->stop();
    touch(10, TouchPhase::began, 1);
    next();
    touch(40, TouchPhase::moved, 1);
    EXPECT_EQ(next(), 60);
    EXPECT_EQ(clicks, 0);
}

TEST_F(TouchedListTest, IsOnlyStoppedByATapWhileItGlides) {
    view->setVelocity({0, 500});
    // The first tap finds the list gliding and only stops it, without a click or a selection. The
    // second finds it at rest and presses the button.
    for (const int expected : {0, 1}) {
        tap({100, 50});
        EXPECT_EQ(view->velocity().y, 0);
        EXPECT_EQ(clicks, expected);
        EXPECT_EQ(bool(system->selected()), expected == 1);
    }
}

TEST_F(TouchedListTest, KnowsATapOnAnyScreen) {
    // Each pair lies closely around a limit: about 10 pixels at 0 dpi and about 30 at 480. The
    // scale of 0.5 repeats the pair at 480 with the same results, since the limit is in the
    // device's pixels and not in units of the canvas.
    const struct {
        float dpi, scale, slip; // in the device's pixels
        bool isTap;
    } cases[] = {{0, 1, 9, true},     {0, 1, 11, false},     {480, 1, 28, true},
                 {480, 1, 32, false}, {480, 0.5f, 28, true}, {480, 0.5f, 32, false}};
    for (const auto& [dpi, scale, slip, isTap] : cases) {
        SCOPED_TRACE(format("{0} pixels at {1} dpi, scale {2}", slip, dpi, scale));
        platform.screen.setDpi(dpi);
        platform.screen.setScale(scale);
        view->content->setAnchoredPosition({});
        clicks = 0;
        for (const auto& [height, phase] : {std::pair(20.0f, TouchPhase::began), {20 + slip, TouchPhase::moved}}) {
            touch(height, phase);
            next();
        }
        touch(20 + slip, TouchPhase::ended);
        next();
        view->stop();
        EXPECT_EQ(clicks == 1, isTap);
    }
}

TEST_F(TouchedListTest, KnowsATapWhereItIsAButtonItself) {
    view->object()->add<Button>()->clicked.add([this] { ++clicks; });
    // The button in the content would take the press first, so it is switched off to let the press
    // reach the one on the view.
    view->content->object()->component<Button>()->setEnabled(false);
    for (const auto& [slip, expected] : {std::pair(3.0f, 1), {30.0f, 0}}) {
        clicks = 0;
        touch(20, TouchPhase::began);
        next();
        touch(20 + slip, TouchPhase::moved);
        next();
        touch(20 + slip, TouchPhase::ended);
        // Exactly one of both happens: a slip of 3 clicks and leaves the content at 0, while a
        // slip of 30 moves it and does not click.
        EXPECT_EQ(next() > 0, expected == 0);
        EXPECT_EQ(clicks, expected);
    }
}

TEST_F(TouchedListTest, FollowsOneFingerAndThenTheOther) {
    using enum TouchPhase;
    touch(20, began);
    next();
    touch(50, moved);
    EXPECT_EQ(next(), 30);
    touch(60, began, 1);
    next();
    touch(90, moved, 1);
    EXPECT_EQ(next(), 30) << "it has another one";
    touch(55, moved);
    EXPECT_EQ(next(), 35);
    touch(55, ended);
    next();
    // Had the view been let go with the first finger, it would glide in these frames. It stays at
    // 35 because the second finger has taken over.
    step(5);
    EXPECT_EQ(next(), 35) << "the other one holds it";
    touch(95, moved, 1);
    // The second finger counts from 90, where it was when it took over, and not from 60, where it
    // came down: 35 + 5.
    EXPECT_EQ(next(), 40);
    touch(95, ended, 1);
    next();
    EXPECT_EQ(clicks, 0);
    EXPECT_FALSE(view->dragging());
}

TEST_F(TouchedListTest, ObeysItsBarAlsoWhileItGlides) {
    const auto list = makeScrollView(canvas->object());
    list->content->setSizeDelta({0, 5000});
    step();
    list->setVelocity({0, 500});
    const auto& bar = list->bar(Axis::vertical);
    // Touches the middle of the handle. Elsewhere a touch on a gliding list merely stops it, but
    // the bar has to take hold at once.
    platform.input.touch({.position = bar->handleRect()->object()->localToWorld().point({}).xy()});
    next();
    EXPECT_TRUE(bar->isPressed());
}

TEST_F(TouchedListTest, IsNotPressedWhileAnotherFingerDragsIt) {
    for (const bool inertia : {true, false}) {
        view->inertia = inertia;
        touch(20, TouchPhase::began);
        next();
        touch(50, TouchPhase::moved);
        next();
        // The second finger taps the button while the first still drags the content below it. That
        // must not click, with or without inertia, so the rule cannot depend on the view having a
        // speed to glide with.
        for (const TouchPhase phase : {TouchPhase::began, TouchPhase::ended}) touch(60, phase, 1), next();
        touch(50, TouchPhase::ended);
        next();
        view->stop();
        EXPECT_EQ(clicks, 0);
    }
}

// A strip of goods in a page of them.
TEST_F(TouchedListTest, IsStoppedTogetherWithAListWithinIt) {
    const auto strip = image("strip", {0, 0, 200, 2000}, view->content->object())->object()->add<ScrollView>();
    const auto goods = image("goods", {0, 0, 5000, 2000}, strip->object());
    strip->content = &goods->rect();
    strip->movement = ScrollMovement::unrestricted;
    strip->vertical = false;
    goods->object()->add<Button>()->clicked.add([this] { ++clicks; });
    constexpr Vector2 rests, across{-500, 0}, upwards{0, 500};
    // One of the two gliding is enough to turn the tap into a mere stop of both. Only when page
    // and strip rest does it click.
    const struct {
        Vector2 page, strip;
        int clicks;
    } cases[] = {{upwards, rests, 0}, {rests, across, 0}, {upwards, across, 0}, {rests, rests, 1}};
    for (const auto& [pageSpeed, stripSpeed, expected] : cases) {
        clicks = 0;
        view->content->setAnchoredPosition({});
        view->setVelocity(pageSpeed);
        strip->setVelocity(stripSpeed);
        tap({100, 50});
        EXPECT_EQ(view->velocity(), rests);
        EXPECT_EQ(strip->velocity(), rests);
        EXPECT_EQ(clicks, expected);

        view->setVelocity(pageSpeed);
        strip->setVelocity(stripSpeed);
        touch(50, TouchPhase::began);
        next();
        // Read after the touch has come down, so that whatever the lists glided in that frame does
        // not count.
        const float page = view->content->anchoredPosition().y, before = strip->content->anchoredPosition().x;
        platform.input.touch({.position = {50, 80}, .phase = TouchPhase::moved});
        // The finger goes 50 to the left and 30 up. The strip takes the way across in each case.
        // The page follows the 30 only if it was gliding when it was touched; otherwise the swipe
        // belongs to the strip alone.
        EXPECT_FLOAT_EQ(next() - page, pageSpeed == rests ? 0 : 30) << "what was flung is dragged on";
        EXPECT_EQ(strip->content->anchoredPosition().x, before - 50) << "the swipe is the strip's, as ever";
        platform.input.touch({.position = {50, 80}, .phase = TouchPhase::ended});
        next();
        view->stop();
        strip->stop();
    }

    // As a list in the page that goes the same way, it stays.
    strip->horizontal = false;
    strip->vertical = true;
    view->content->setAnchoredPosition({});
    view->setVelocity(upwards);
    touch(20, TouchPhase::began);
    const float page = next(), before = strip->content->anchoredPosition().y;
    touch(50, TouchPhase::moved);
    EXPECT_FLOAT_EQ(next() - page, 30);
    // Now both go up and down. The page was caught gliding and keeps the finger, so the strip must
    // not move as well, or the goods would go twice as far as the finger.
    EXPECT_EQ(strip->content->anchoredPosition().y, before);
}

// Games seldom say that a page only goes up and down.
TEST_F(TouchedListTest, LeavesSwipesToAStripThatGoesWhereItCannot) {
    // The page allows the way across, but its content is as wide as itself and it is clamped, so
    // it cannot go there. Although it was gliding, the 60 units across have to reach the strip.
    view->horizontal = true;
    view->movement = ScrollMovement::clamped;
    const auto strip = image("strip", {0, 0, 200, 2000}, view->content->object())->object()->add<ScrollView>();
    strip->content = &image("goods", {0, 0, 5000, 2000}, strip->object())->rect();
    view->setVelocity({0, 500});
    touch(50, TouchPhase::began);
    next();
    platform.input.touch({.position = {40, 50}, .phase = TouchPhase::moved});
    next();
    EXPECT_EQ(strip->content->anchoredPosition().x, -60);
}

TEST_F(ListTest, GlidesOnWhenItIsLoadedAnewAndBesideAListThatFollowsIt) {
    list->reload();
    const auto other = makeScrollView(canvas->object());
    other->content->setSizeDelta({0, 500}); // where the way back is never quite 0
    view->valueChanged.add([&](Vector2 place) { other->setPosition(Axis::vertical, place.y); });
    // Each list sets the other from its listener. Going to and fro between ways of such different
    // length, a place comes back slightly changed by rounding. Taken for a new place, it would end
    // the glide or set off the next call, so a tiny difference has to count as none.
    other->valueChanged.add([&](Vector2 place) { view->setPosition(Axis::vertical, place.y); });
    view->setVelocity({0, 1000});
    for (int i = 0; i < 10; ++i) {
        step();
        // Loading anew at the place where it is must not cost the list its speed either.
        list->reload(list->position());
    }
    EXPECT_GT(view->velocity().y, 500);
    EXPECT_GT(list->position(), 100);
    EXPECT_NEAR(other->position().y, view->position().y, 1e-4f);
}

TEST_F(ListTest, StaysBelowTheFingerThatPullsItBeyondItsStartWhenACellComes) {
    list->reload();
    drag(-40, 1);
    const float place = list->position();
    EXPECT_LT(place, -10);
    ++count;
    // Given a place, the list keeps it even before its start, where the finger holds it, though
    // there is one item more. Without a place, reload goes to 0.
    list->reload(place);
    EXPECT_EQ(list->position(), place);
    list->reload();
    EXPECT_EQ(list->position(), 0);
}

// A game may divide by 0 until it knows the size of something.
TEST_F(ListTest, IsThereAgainAfterASizeThatWasNoNumber) {
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    list->reload();
    step();
    // For each of these 200 is the value that changes nothing: the usual height, a scale of 1, no
    // spacing, position 0, the start of the way at 1, and no movement. So set(200) takes back what
    // the wrong value did.
    const std::function<void(float)> sizes[] = {
        [&](float size) { view->rect().setSizeDelta({200, size}); },
        [&](float size) { view->object()->setLocalScale({1, size / 200, 1}); },
        [&](float size) { list->set(&RecyclingListValues::spacing, size - 200); },
        [&](float size) { list->setPosition(size - 200); },
        [&](float size) { view->setPosition(Axis::vertical, size / 200); },
        [&](float size) { view->scrollBy(Axis::vertical, size - 200); },
    };
    for (const auto& set : sizes)
        for (const float wrong : {none, infinity, -infinity}) {
            SCOPED_TRACE(format("{0}. with {1}", &set - sizes, wrong));
            set(wrong);
            step(2);
            set(200);
            step(2);
            list->setPosition(0);
            expectCells(0, 6);
            // Not a number is unequal to everything, itself included, so this also fails if a
            // trace of it is left on either axis.
            EXPECT_EQ(view->content->anchoredPosition(), Vector2());
        }
}

// Else it would go back after each notch.
TEST_F(ListTest, SnapsOnceTheWheelRests) {
    size = 200;
    list->set(&RecyclingListValues::snapping, {.on = true, .speed = 10});
    list->reload();
    PointerData mouse;
    mouse.scroll = {0, -1};
    for (int i = 0; i < 3; ++i) {
        view->onScroll(mouse);
        app.step(0.1);
    }
    // Three notches of 50 with 0.1 seconds after each. Nothing may have pulled the list back in
    // between.
    EXPECT_EQ(list->position(), 150);
    for (int i = 0; i < 20; ++i) app.step(0.1);
    // At 150 the middle of the view is at 250, within the second cell, which lies from 200 to 400.
    // Its middle is reached at 200.
    EXPECT_EQ(list->position(), 200);
}

TEST_F(ListTest, StaysWhereAGameBringsItThoughItWasFlung) {
    list->reload();
    view->setVelocity({0, 500});
    // Even a jump to the place where it already is has to end the fling, which would otherwise
    // carry it away in the following frames.
    list->jumpTo(0, {});
    step(10);
    EXPECT_EQ(list->position(), 0);
}

TEST_F(ListTest, GoesWhereAGameBringsItWhileItIsHidden) {
    list->reload();
    for (const auto& [to, seconds] : {std::pair(500, 0.f), {700, 0.5f}}) {
        view->object()->setActive(false);
        list->jumpTo(to, {.ease = Ease::linear, .seconds = seconds});
        view->object()->setActive(true);
        step();
        // A jump asked for while nothing is seen has no movement to show: after one frame the list
        // is at its goal, also where half a second was given.
        EXPECT_EQ(list->position(), size * float(to));
    }
}

TEST_F(ListTest, IsWhereItWasGoingWhenItsWindowOpensAgain) {
    list->set(&RecyclingListValues::snapping, {.on = true, .speed = 10});
    list->reload();
    const auto reopen = [&] {
        step(5);
        for (const bool open : {false, true}) view->object()->setActive(open);
        step();
    };
    list->jumpTo(500, {.ease = Ease::linear, .seconds = 10});
    reopen();
    // Only a few frames of the ten seconds have passed when the window closes. Closing it finishes
    // the jump instead of leaving the list halfway.
    EXPECT_EQ(list->position(), 15'000);
    view->scrollBy(Axis::vertical, 22);
    reopen();
    // From 15000 the wheel's 22 lead to 15022, so the middle of the view is at 15122, in the item
    // from 15120 to 15150. Its middle at 15135 needs the position 15035.
    EXPECT_EQ(list->position(), 15'035) << "the middle of a cell lies in the middle";
}

TEST_F(ListTest, GoesOnToItsItemWhenOthersComeMeanwhile) {
    list->set(&RecyclingListValues::snapping, {.on = true, .speed = 10});
    list->reload();
    step();
    const auto add = [&] {
        step(5);
        ++count;
        // Reloads at a place halfway along the movement. The list has to keep the goal it had, for
        // a jump as well as for snapping, and not settle where it was loaded.
        list->reload(list->position());
        step(50);
    };
    list->jumpTo(500, {.ease = Ease::linear, .seconds = 0.5f});
    add();
    EXPECT_EQ(list->position(), 15'000);
    view->scrollBy(Axis::vertical, 22);
    add();
    EXPECT_EQ(list->position(), 15'035);
}

// Phones draw no frame quite as long as the last.
TEST_F(ListTest, KnowsTheItemOnWhichItRests) {
    size = 40; // five of them fill the view
    list->set(&RecyclingListValues::snapping, {.on = true, .speed = 10});
    list->reload(20'000);
    const auto rest = [&] {
        // Frames of 11 to 23 milliseconds, about a second in all, which is more than the 0.3 that
        // the jumps take.
        for (int i = 0; i < 60; ++i) app.step(0.011 + 0.002 * (i % 7));
    };
    for (int i = 0; i < 50; ++i) {
        view->scrollBy(Axis::vertical, float(i * 37 % 101 - 50));
        rest();
        // Five items of 40 fill the view exactly, so it rests on the edge between two of them. A
        // position that rounding leaves a hair below the edge would give the item before, which is
        // why the nearest one is expected.
        EXPECT_EQ(list->firstIndex(), std::lround(list->position() / size));
        list->jumpTo(500 + i * 7, {.ease = Ease::inOutQuad, .seconds = 0.3f});
        rest();
        EXPECT_EQ(list->firstIndex(), 500 + i * 7);
    }
}

TEST_F(ListTest, ObeysAJumpThatItsOwnMovementBrings) {
    list->reload();
    list->jumpTo(20, {.ease = Ease::linear, .seconds = 0.19f});
    bool arrived = false;
    view->valueChanged.add([&](Vector2) {
        // The listener is called from within the list's own step, as the first jump arrives. The
        // second jump must not be overwritten when that step ends. The flag keeps the listener
        // from jumping again each time it is told.
        if (list->position() == 600 && !std::exchange(arrived, true)) list->jumpTo(500, {});
    });
    step(30);
    EXPECT_EQ(list->position(), 15'000);
}

TEST_F(ListTest, EndsAJumpWhenItIsPressed) {
    list->reload();
    list->jumpTo(500, {.ease = Ease::linear, .seconds = 10});
    step(10);
    PointerData press;
    view->onBeforeDrag(press);
    // View and list lie on the same object and both get the press. It is the list that ends its
    // jump and takes the click from the press.
    list->onBeforeDrag(press);
    EXPECT_FALSE(press.clicks);
    const float place = list->position();
    step(10);
    EXPECT_EQ(list->position(), place);
}

// Loops

class LoopTest : public ListTest {
protected:
    LoopTest() {
        count = 10;
        list->set(&RecyclingListValues::loop, true);
        list->reload();
    }
    // What lies so far from the view's start: an item's index, and how much of it lies before that place.
    std::pair<int, float> shown(float place = 0) const {
        for (const auto& cell : list->activeCells()) {
            // Heights count upwards, so the cell's upper edge is negated and the way the container
            // has gone is taken off. At a position of 100 the fourth cell starts at 90 - 100 =
            // -10, which gives item 3 with 10 of it hidden.
            const float start = -cell->rect().offsetMax().y - list->container()->anchoredPosition().y;
            if (start <= place && start + size > place) return {cell->dataIndex, place - start};
        }
        // No cell covers the place. As only size counts and not the spacing, a place in the gap
        // between two cells ends here too.
        return {-1, 0};
    }
};

TEST_F(LoopTest, ShowsTheSameItemsWhateverBecomesOfTheLoop) {
    using What = std::function<void()>;
    const auto loops = [&](bool on) { return [=, this] { list->set(&RecyclingListValues::loop, on); }; };
    const auto has = [&](int items) { return [=, this] { count = items, list->reload(list->position()); }; };
    const std::pair<const char*, What> changes[] = {
        {"stops", loops(false)}, {"begins", loops(true)}, {"more items", has(23)}, {"fewer", has(12)}};
    list->jumpTo(3, {});
    // 3 * 30 + 10 = 100: ten units of item 3 are hidden. The changes then build on one another,
    // and the list may shift its position for each of them as long as the same part of the same
    // item stays there.
    list->setPosition(list->position() + 10);
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        EXPECT_EQ(shown(), std::pair(3, 10.f));
        change();
        step();
        EXPECT_EQ(shown(), std::pair(3, 10.f));
    }
    view->setVelocity({0, 500});
    has(17)();
    EXPECT_EQ(view->velocity().y, 500) << "it glides on";
    const float before = shown().second;
    drag(5, 2);
    has(30)();
    // The glide gave the list no frame before the drag, so the 10 are still hidden and the drag
    // adds 10: 20 of 30, still in item 3.
    EXPECT_EQ(shown(), std::pair(3, before + 10));
}

TEST_F(LoopTest, JumpsToAnyItemFromAnywhere) {
    list->set(&RecyclingListValues::spacing, 5);
    for (const int items : {1, 3, 7}) {
        count = items;
        list->reload();
        for (int from = 0; from < items; ++from)
            for (int to = 0; to < items; ++to)
                for (const float seconds : {0.f, 5 * float(frame)}) {
                    // Without counting the spacing, the jump ends at the item's own start and not
                    // in the gap before it, where shown would find nothing. The 20 units that
                    // follow make the second jump begin within an item.
                    list->jumpTo(from, {.countsSpacing = false});
                    list->setPosition(list->position() + 20);
                    list->jumpTo(to, {.countsSpacing = false, .ease = Ease::linear, .seconds = seconds});
                    step(8);
                    EXPECT_EQ(shown(), std::pair(to, 0.f)) << from << " of " << items;
                }
    }
}

TEST_F(LoopTest, GoesOnToItsItemWhateverIsLoadedMeanwhile) {
    // More items, fewer, and longer ones. The goals stay below 7, so that they still exist in the
    // shortest loop.
    for (const auto& [items, length] : {std::pair(23, 30.f), {7, 30.f}, {10, 40.f}})
        for (const auto& [from, to] : {std::pair(0, 5), {0, 6}, {6, 0}, {3, 5}}) {
            count = 10;
            size = 30;
            list->reload();
            list->jumpTo(from, {});
            list->jumpTo(to, {.ease = Ease::linear, .seconds = 0.5f});
            step(10);
            count = items;
            size = length;
            list->reload(list->position());
            step(20);
            EXPECT_EQ(shown(), std::pair(to, 0.f)) << from << ", " << items;
        }
}

TEST_F(LoopTest, HasNeitherGapNorEnd) {
    list->set(&RecyclingListValues::padding, {.top = 50});
    list->reload();
    step(3);
    // The first item starts at 50. Before it lies item 9 from 20 on, and item 8 from -10 to 20, so
    // 10 of that one are hidden.
    EXPECT_EQ(shown(), std::pair(8, 10.f)) << "the last ones lie before the first";
    for (const auto movement : {ScrollMovement::elastic, ScrollMovement::clamped})
        for (const float speed : {20'000.f, -20'000.f}) {
            view->movement = movement;
            view->setVelocity({0, speed});
            for (int i = 0; i < 30; ++i) {
                step();
                for (const float place : {0.f, 100.f, 199.f}) EXPECT_GE(shown(place).first, 0) << place;
            }
            // At 20000 units a second the list passes the 300 of a round some 67 times. Its speed
            // may only fade: an end would have stopped it or turned its sign.
            EXPECT_GT(view->velocity().y / speed, 0.2f);
        }
}

TEST_F(ListTest, StandsStillWhenItBecomesLongerThoughItSnaps) {
    list->set(&RecyclingListValues::snapping, {.on = true, .speed = 10, .seconds = 5 * float(frame)});
    list->reload(100);
    for (const int items : {100, 2000}) {
        step(20);
        EXPECT_EQ(list->position(), 100);
        count = items;
        list->reload(list->position());
    }
    step(20);
    EXPECT_EQ(list->position(), 100);
    view->scrollBy(Axis::vertical, 40);
    step(20);
    // At 100 the view's middle is at 200, not the middle of an item, yet the list stays there as
    // long as only its length changes. The 40 units bring the middle to 240, where the item up to
    // 270 starts; its middle at 255 needs the position 155.
    EXPECT_EQ(list->position(), 155) << "it was moved";
    list->set(&RecyclingListValues::direction, Axis::horizontal);
    view->rect().setSizeDelta({320, 100});
    step(20);
    EXPECT_EQ(list->position(), 0) << "it goes another way";
}

TEST_F(ListTest, LaysItemsThatOverlapInTheirOrder) {
    // An item of 30 starts every 20 units, so each covers part of its neighbour, and the order
    // among the siblings decides which lies on top. The places go forwards and backwards, so that
    // cells join at either end.
    list->set(&RecyclingListValues::spacing, -10);
    list->reload();
    for (const float place : {500.f, 560.f, 490.f, 470.f, 900.f, 0.f}) {
        list->setPosition(place);
        const auto cells = list->activeCells();
        for (std::size_t i = 1; i < cells.size(); ++i)
            EXPECT_LT(cells[i - 1]->object()->siblingIndex(), cells[i]->object()->siblingIndex()) << place;
    }
}
