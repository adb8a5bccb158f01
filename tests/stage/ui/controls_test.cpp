// What controls make of values that are set, and of the player's finger.
#include "stage/ui/control_factory.h"
#include "stage/ui/fitters.h"
#include "stage/ui/recycling_list.h"
#include "stage/ui/safe_padding.h"
#include "support/print_maths.h"
#include "support/ui.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ControlsTest : public TouchTest {
protected:
    // The screen point at a part of a rectangle.
    static Vector2 pointOf(const RectTransform& rect, Vector2 part = {0.5f, 0.5f}) {
        // Corners 0 and 2 lie opposite each other, lower left and upper right. A part of {0, 0} is
        // the first and {1, 1} the second, and {0.5, 0.5} the middle. This holds for rectangles
        // that are not turned.
        const auto corners = rect.worldCorners();
        return corners[0].xy() + (corners[2] - corners[0]).xy() * part;
    }
    static PointerData at(const RectTransform& rect, Vector2 part) {
        PointerData data;
        data.position = pointOf(rect, part);
        return data;
    }

    // Most controls are made right below the canvas, so their places in the world are pixels on
    // the screen.
    const Ref<SceneObject>& root = canvas->object();
};

} // namespace

TEST_F(ControlsTest, SlidersAnnounceWhatChanges) {
    const auto slider = makeSlider(root);
    std::vector<float> told;
    slider->valueChanged.add([&](float value) { told.push_back(value); });
    // Clears the list after each comparison, so that each call sees only the news since the last
    // one.
    const auto expect = [&](float value, std::vector<float> announced) {
        EXPECT_EQ(slider->value(), value);
        EXPECT_EQ(told, announced);
        told.clear();
    };
    // The slider goes from 0 to 1, so 5 becomes 1 and it is the 1 that is announced. The 7 ends at
    // 1 as well, which is no change and no news.
    slider->setValue(5);
    expect(1, {1});
    slider->setValue(7);
    expect(1, {});
    // With 10 as its beginning and 1 as its end, the range is empty. The value waits until the end
    // is set too, and is then moved into the range once, from 1 to 10.
    slider->setMinValue(10); // above the end, for a moment
    expect(1, {});
    slider->setMaxValue(20);
    expect(10, {10});
    slider->setValue(12.6f);
    slider->setWholeNumbers(true);
    expect(13, {12.6f, 13});
    // Half of the way from 10 to 20.
    slider->setNormalizedValue(0.5f);
    expect(15, {15});
    // What is no number is ignored: clamping would not catch it, as it compares as neither smaller
    // nor larger.
    slider->setValue(std::nanf(""));
    expect(15, {});
}

TEST_F(ControlsTest, SlidersFollowTheFinger) {
    const auto slider = makeSlider(root);
    slider->setMaxValue(100);
    slider->rect().setSizeDelta({120, 20}); // 100 for the handle's way
    auto data = at(slider->rect(), {0.5f, 0.5f});
    slider->onPointerDown(data);
    EXPECT_NEAR(slider->value(), 50, 0.01f);
    slider->onPointerUp(data);
    // The distance between finger and handle is kept from the press on. Moving 20 pixels then adds
    // 20 to the 50, where a handle that jumped to the finger would end at 75.
    data.position.x += 5; // at the handle's side: it does not jump
    slider->onPointerDown(data);
    EXPECT_NEAR(slider->value(), 50, 0.01f);
    data.position.x += 20;
    slider->onDrag(data);
    EXPECT_NEAR(slider->value(), 70, 0.01f);
    auto other = at(slider->rect(), {0, 0.5f});
    // Press, drag and release of a second finger must all pass without effect. A release that
    // counted would let go of the handle under the first.
    other.id = 7;
    slider->onPointerDown(other);
    slider->onDrag(other);
    slider->onPointerUp(other);
    EXPECT_TRUE(slider->isPressed());
    EXPECT_NEAR(slider->value(), 70, 0.01f) << "it belongs to the finger that holds it";
    slider->setDirection(Direction::rightToLeft);
    // The finger is 90 pixels from the left, which is 80 of the 100 that the handle can go.
    // Counted from the right that leaves 20. It is away from the handle, so this time the handle
    // does jump.
    data = at(slider->rect(), {0.75f, 0.5f});
    slider->onPointerDown(data);
    EXPECT_NEAR(slider->value(), 20, 0.01f);
    // Switched off in the middle of a press, the slider must not follow the rest of the drag.
    slider->setInteractable(false);
    data.position.x = 0;
    slider->onDrag(data);
    EXPECT_NEAR(slider->value(), 20, 0.01f);
}

TEST_F(ControlsTest, ScrollBarsMoveByTheirHandleAndByPages) {
    const auto bar = makeScrollBar(root);
    bar->setSize(0.25f);
    auto data = at(bar->rect(), {0.9f, 0.5f});
    bar->onPointerDown(data);
    // A press beside the handle moves it by one page, its own size. The size is 0.25 and 0.75 of
    // the track is left to move in, so a page is 0.25 / 0.75 = 1/3 of the value.
    EXPECT_NEAR(bar->value(), 1 / 3.0f, 1e-5f);
    bar->setValue(0);
    data = at(bar->rect(), {0.1f, 0.5f});
    bar->onPointerDown(data);
    // The handle covers the first quarter of the track, so this press takes hold of it and moves
    // nothing.
    EXPECT_EQ(bar->value(), 0);
    // The finger has moved by 0.475 - 0.1 = 0.375 of the track, which is half of the 0.75 that is
    // free.
    data = at(bar->rect(), {0.475f, 0.5f});
    bar->onDrag(data);
    EXPECT_NEAR(bar->value(), 0.5f, 1e-5f);
    // Two steps leave only 0 and 1, and the 0.5 goes up. The handle then begins at 1 - 0.25.
    bar->setNumberOfSteps(2);
    EXPECT_EQ(bar->value(), 1);
    EXPECT_EQ(bar->handleRect()->anchorMin().x, 0.75f);
}

TEST_F(ControlsTest, KeepTheirValueWhileTheFingerHasNoPlaceOnTheirTrack) {
    const auto slider = makeSlider(root);
    const auto bar = makeScrollBar(root);
    // In each case the track vanishes between press and drag, so there is no length by which the
    // way of the finger could be divided.
    const std::pair<const char*, std::function<void(RectTransform&)>> cases[] = {
        {"no length", [](auto& rect) { rect.setSizeDelta({0, 20}); }},
        {"scaled to nothing", [](auto& rect) { rect.object()->setLocalScale({}); }},
        {"seen from its edge", [](auto& rect) { rect.object()->setLocalRotation(Quaternion::euler({0, 90, 0})); }},
    };
    for (const auto& [name, vanish] : cases) {
        SCOPED_TRACE(name);
        slider->setValue(0.25f);
        bar->setValue(0.25f);
        for (const auto& [control, handle] :
             {std::pair<Ref<Selectable>, Ref<RectTransform>>(slider, slider->handleRect()), {bar, bar->handleRect()}}) {
            RectTransform& rect = control->rect();
            const Vector2 size = rect.sizeDelta();
            // Taken from the handle, so that the press itself does not change the value: beside
            // the handle a slider jumps and a bar turns a page.
            auto data = at(*handle, {0.5f, 0.5f});
            control->onPointerDown(data);
            vanish(rect);
            data.position.x += 5;
            execute(control->object(), PointerEvent::drag, data);
            // All three are put back whichever was changed, before the finger is lifted, so that
            // the next case finds the control whole.
            rect.setSizeDelta(size);
            rect.object()->setLocalScale(Vector3::one);
            rect.object()->setLocalRotation({});
            control->onPointerUp(data);
        }
        EXPECT_EQ(slider->value(), 0.25f);
        EXPECT_EQ(bar->value(), 0.25f);
    }
}

TEST_F(ControlsTest, ToggleGroupsKeepOneOn) {
    const auto group = root->add<ToggleGroup>();
    std::vector<std::string> told;
    std::vector<Ref<Toggle>> toggles;
    for (const char* name : {"a", "b", "c"}) {
        const auto toggle = makeToggle(root);
        // Off before it joins the group, and before anyone listens: the group begins with none on,
        // and the list of news is empty.
        toggle->setOn(false);
        toggle->setGroup(group);
        toggle->valueChanged.add([&told, name](bool on) { told.push_back((on ? "+" : "-") + std::string(name)); });
        toggles.push_back(toggle);
    }
    const auto expect = [&](int current, std::vector<std::string> announced) {
        EXPECT_EQ(group->current(), current < 0 ? Ref<Toggle>() : toggles[std::size_t(current)]);
        EXPECT_EQ(told, announced);
        told.clear();
    };
    toggles[0]->setOn(true);
    expect(0, {"+a"});
    toggles[0]->setOn(true);
    expect(0, {});
    // The old one is announced as off before the new one is as on, so a listener sees none on for
    // a moment, but never two.
    group->turnOn(toggles[1]);
    expect(1, {"-a", "+b"});
    // While the group does not allow it, the last one cannot be switched off, and nothing is
    // announced.
    toggles[1]->setOn(false); // the last one
    expect(1, {});
    // Silent for the whole group: b goes off without news, too.
    toggles[2]->setSilently(true);
    expect(2, {});
    group->setAllowSwitchOff(true);
    PointerData data;
    toggles[2]->onPointerClick(data);
    expect(-1, {"-c"});
    EXPECT_EQ(toggles[2]->isOn(), false);
    toggles[0]->object()->setActive(false);
    // While it is inactive, it does not compete with the others, so a and b can both be on. Once
    // it returns, b has to give way. It was on already, so only -b is news.
    toggles[0]->setOn(true);
    toggles[1]->setOn(true);
    told.clear();
    toggles[0]->object()->setActive(true); // comes in as the one that is on
    expect(0, {"-b"});
}

TEST_F(ControlsTest, ButtonsAreClickedWithTheLeftWhileTheyReact) {
    const auto button = makeButton(root);
    int clicks = 0;
    button->clicked.add([&] { ++clicks; });
    PointerData data;
    button->onPointerClick(data);
    EXPECT_EQ(clicks, 1);
    // Neither a click with the right nor one while the button does not react may count, so there
    // is still one click at the end.
    data.button = PointerButton::right;
    button->onPointerClick(data);
    data.button = PointerButton::left;
    button->setInteractable(false);
    button->onPointerClick(data);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, DropdownsWaitForTheirOptions) {
    const auto dropdown = makeDropdown(root);
    std::vector<int> told;
    dropdown->valueChanged.add([&](int value) { told.push_back(value); });
    const auto caption = [&] { return dropdown->parts().captionText->text(); };
    dropdown->setOptions({});
    // There is nothing to choose from yet, but the 2 is kept. It becomes blue as soon as there are
    // three options, and nobody is told, since the value was 2 all along.
    dropdown->setValue(2);
    EXPECT_EQ(caption(), "");
    dropdown->setOptions({{"red", {}}, {"green", {}}, {"blue", {}}});
    EXPECT_EQ(caption(), "blue");
    EXPECT_THAT(told, IsEmpty());
    // 7 and -1 are moved to the nearest option, the last and the first. Only the second changes
    // the value from 2 to 0, and is told.
    dropdown->setValue(7);
    EXPECT_THAT(told, IsEmpty()) << "it is the last one already";
    dropdown->setValue(-1);
    EXPECT_EQ(caption(), "red");
    EXPECT_THAT(told, ElementsAre(0));

    PointerData data;
    dropdown->onPointerClick(data);
    ASSERT_TRUE(dropdown->isOpen());
    // The open list puts a Blocker beside the dropdown, below the same canvas. A layout that
    // counted it would push its children around whenever a list opens.
    EXPECT_EQ(laidOutChildren(canvas->rect()).size(), 1u) << "layouts take no notice";
    step();
    const auto items = dropdown->object()->find("Dropdown List")->componentsBelow<Toggle>();
    ASSERT_EQ(items.size(), 3u);
    EXPECT_TRUE(items[0]->isOn());
    EXPECT_EQ(items[1]->object()->componentBelow<Text>()->text(), "green");
    items[1]->onPointerClick(data);
    EXPECT_THAT(told, ElementsAre(0, 1));
    // Closed counts at once, while the list and the Blocker may take some steps to vanish.
    EXPECT_FALSE(dropdown->isOpen());
    step(20);
    EXPECT_FALSE(dropdown->object()->find("Dropdown List"));
    EXPECT_FALSE(root->find("Blocker"));
}

TEST_F(ControlsTest, DropdownsKeepTheirValueThoughTheirItemsAreAGroup) {
    const auto dropdown = makeDropdown(root);
    // The rows of the list are made after this template, so each of them would come up on and in a
    // group that allows one. The switching this causes while the list opens must not be taken for
    // a choice.
    const auto item = dropdown->parts().listTemplate->object()->componentBelow<Toggle>(true);
    item->setGroup(root->add<ToggleGroup>());
    item->setSilently(true);
    dropdown->setOptions({{"red", {}}, {"green", {}}, {"blue", {}}});
    dropdown->setValue(1);
    dropdown->open();
    EXPECT_TRUE(dropdown->isOpen());
    EXPECT_EQ(dropdown->value(), 1);
    const auto items = dropdown->object()->find("Dropdown List")->componentsBelow<Toggle>();
    for (int i = 0; i < 3; ++i) EXPECT_EQ(items[std::size_t(i)]->isOn(), i == 1);
    PointerData data;
    items[1]->onPointerClick(data);
    EXPECT_FALSE(dropdown->isOpen()) << "the current choice is one, too";
    EXPECT_EQ(dropdown->value(), 1);
    dropdown->open();
    dropdown->object()->find("Dropdown List")->componentsBelow<Toggle>()[2]->onPointerClick(data);
    EXPECT_EQ(dropdown->value(), 2);
}

// 30 units high, with a list of up to 150.
TEST_F(ControlsTest, DropdownsOpenToWhereThereIsMoreRoom) {
    // The dropdown reaches 15 units up and down from its middle, and the list begins 2 units away.
    // In the first case its top is at 200 - 15 - 2 = 183 and its end 150 lower, at 33. Where
    // neither side has room for 150, the larger side is used and the list is cut at the edge of
    // the screen. At three times the size the gap is 6 pixels: 420 - 45 - 6 = 369.
    struct {
        Int2 screen;
        float middle;   // of the dropdown, in pixels from below
        float scale;    // of its page
        float from, to; // where the list is seen
    } const cases[] = {
        {{800, 400}, 200, 1, 33, 183},  // as it was made
        {{800, 400}, 100, 1, 117, 267}, // upwards
        {{800, 200}, 120, 1, 0, 103},   // with too little room on both sides
        {{800, 200}, 80, 1, 97, 200},   // and upwards
        {{400, 800}, 420, 3, 0, 369},   // on a page three times as large
        {{400, 800}, 380, 3, 431, 800}, // and upwards
    };
    const auto page = newObject("page", root)->add<RectTransform>();
    const auto dropdown = makeDropdown(page->object());
    dropdown->setOptions(std::vector<DropdownOption>(20));
    dropdown->setValue(13);
    for (const auto& [screen, middle, scale, from, to] : cases) {
        platform.screen.resize(screen);
        // The canvas has to take the new size of the screen before the dropdown is placed by its
        // middle.
        step();
        page->object()->setLocalScale({scale, scale, 1});
        // Places count from the middle of the screen in units of the page. For 420 of 800 pixels
        // at three times the size it is (420 - 400) / 3.
        dropdown->rect().setAnchoredPosition({0, (middle - float(screen.y) / 2) / scale});
        dropdown->open();
        const auto list = dropdown->object()->find("Dropdown List");
        const auto seen = [](const SceneObject& part) {
            const auto corners = part.component<RectTransform>()->worldCorners();
            return std::pair(corners[0].y, corners[1].y);
        };
        EXPECT_NEAR(seen(*list).first, from, 0.01f);
        EXPECT_NEAR(seen(*list).second, to, 0.01f);
        EXPECT_EQ(list->component<RectTransform>()->size().x, dropdown->rect().size().x);
        const auto expectSeen = [&](const char* row) {
            const auto [low, high] = seen(*list->find("Viewport/Content")->find(row));
            EXPECT_TRUE(low >= from && high <= to) << row << " from " << low << " to " << high;
        };
        // The list opens scrolled to the current choice, also where it is cut. Position 1 is its
        // top, where the first row has to be seen.
        expectSeen("Item 13");
        list->component<ScrollView>()->setPosition(Axis::vertical, 1);
        expectSeen("Item 0");
        dropdown->close();
    }

    canvas->setMode(CanvasMode::world); // a sign as small as the dropdown
    canvas->rect().setSizeDelta({160, 30});
    dropdown->rect().setAnchoredPosition({});
    dropdown->open();
    // In the world there is no edge of a screen to cut the list at, and the small canvas must not
    // be taken for one.
    EXPECT_EQ(dropdown->object()->find("Dropdown List")->component<RectTransform>()->size().y, 150);
}

// What a part does about its own rectangle is no news to it.
TEST_F(ControlsTest, MayLieOnTheirOwnParts) {
    const auto itself = makeScrollBar(root);
    // Three ways in which moving the handle changes the bar too: the handle is the bar itself, the
    // canvas the bar lies on, or the parent in which it stands. Answering each change of the
    // rectangle with a new one would never end.
    itself->setHandleRect(&itself->rect());
    const auto onHandle = makeScrollBar(root);
    onHandle->setHandleRect(onHandle->object()->parent()->component<RectTransform>());
    const auto below = newObject("below", root)->add<RectTransform>();
    const auto standing = makeScrollBar(below->object());
    standing->setHandleRect(below);
    SafePadding::safeArea() = [] { return Rect{20, 0, 180, 100}; };
    root->add<SafePadding>();
    for (const float size : {0.5f, 0.1f, 1.f}) {
        for (const auto& bar : {itself, onHandle, standing}) bar->setSize(size);
        below->setSizeDelta({100 * size, 20});
        // The heights are 50, 10 and 100. The last one brings the screen to the size that is
        // expected of the canvas.
        platform.screen.resize({200, toInt(100 * size)});
        step();
    }
    EXPECT_EQ(canvas->rect().size(), Vector2(200, 100)) << "a canvas covers the screen, also where it is hidden";
}

TEST_F(ControlsTest, AFingerChoosesFromTheListAndNothingBelow) {
    platform.screen.resize({400, 400});
    const auto below = makeButton(root);
    int clicks = 0;
    below->clicked.add([&] { ++clicks; });
    // Wide enough to reach out from under the dropdown and its list, so there is a place where a
    // finger touches the button and not the list.
    below->rect().setSizeDelta({400, 200});
    const auto dropdown = makeDropdown(root);
    dropdown->setOptions({{"red", {}}, {"green", {}}, {"blue", {}}});
    step();
    tap(pointOf(dropdown->rect()));
    ASSERT_TRUE(dropdown->isOpen());
    step();
    // The row is looked up after a step, once the list has been laid out. That the tap went no
    // further shows below, where there are still no clicks.
    tap(pointOf(*dropdown->object()->find("Dropdown List/Viewport/Content/Item 2")->component<RectTransform>()));
    EXPECT_EQ(dropdown->value(), 2);
    EXPECT_FALSE(dropdown->isOpen());

    tap(pointOf(dropdown->rect()));
    ASSERT_TRUE(dropdown->isOpen());
    tap(pointOf(below->rect(), {0.05f, 0.9f})); // closes the list, and does no more
    EXPECT_FALSE(dropdown->isOpen());
    EXPECT_EQ(clicks, 0);
    // With the list gone, the same place reaches the button again.
    tap(pointOf(below->rect(), {0.05f, 0.9f}));
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlsTest, AListLiesBelowAQuestion) {
    platform.screen.resize({400, 400});
    const auto dropdown = makeDropdown(root);
    dropdown->setOptions({{"red", {}}, {"green", {}}, {"blue", {}}});
    step();
    tap(pointOf(dropdown->rect()));
    ASSERT_TRUE(dropdown->isOpen());

    const auto dialogs = newObject("dialogs")->add<Canvas>();
    // Three above the canvas of the dropdown. The open list has to stay below that, or it would
    // take the tap meant for the answer.
    dialogs->setSortingOrder(canvas->sortingOrder() + 3);
    dialogs->object()->add<GraphicRaycaster>();
    const auto answer = makeButton(dialogs->object());
    int answers = 0;
    answer->clicked.add([&] { ++answers; });
    step();
    tap(pointOf(answer->rect()));
    EXPECT_EQ(answers, 1);
    // The tap went to another canvas and not past the list, so it does not close it.
    EXPECT_TRUE(dropdown->isOpen());
}

TEST_F(ControlsTest, AFingerScrollsByTheButtonsInAView) {
    platform.screen.resize({400, 400});
    const auto view = makeScrollView(root); // 200 x 200, with 300 inside
    const auto button = makeButton(view->content->object());
    int clicks = 0;
    button->clicked.add([&] { ++clicks; });
    step();
    const Vector2 start = pointOf(button->rect());
    const float before = view->content->anchoredPosition().y;
    finger(start, TouchPhase::began);
    // Three moves of 15 pixels are far enough for a drag. The view takes it over from the button,
    // whose click is then dropped.
    for (int i = 1; i <= 3; ++i) finger(start + Vector2{0, float(i) * 15}, TouchPhase::moved);
    finger(start + Vector2{0, 45}, TouchPhase::ended);
    EXPECT_GT(view->content->anchoredPosition().y, before + 20);
    EXPECT_EQ(clicks, 0);
    EXPECT_GT(view->velocity().y, 0);
    // The first tap only stops the view, which still moves from the drag, and the second one
    // clicks. The place of the button is read anew for each, as it has moved with the content.
    for (const int expected : {0, 1}) {
        tap(pointOf(button->rect()));
        EXPECT_EQ(view->velocity().y, 0) << "it stops under the finger";
        EXPECT_EQ(clicks, expected);
    }
}

// Games may send anything as a number.
TEST_F(ControlsTest, TakeAnySizeAndPlace) {
    const auto column = newObject("column", root);
    // A layout, a fitter for the size and one for the sides all work on this one rectangle, so a
    // bad number can go round between them.
    column->add<VerticalLayout>();
    column->add<SizeFitter>()->setVertical(FitMode::preferred);
    column->add<AspectFitter>()->setMode(AspectMode::fitInParent);
    const auto padding = newObject("padding", root)->add<SafePadding>();
    const auto grid = newObject("grid", padding->object())->add<GridLayout>();
    const auto list = makeScrollView(root)->object()->add<RecyclingList>();
    for (const auto& parent : {root, column, grid->object()}) {
        makeImage(parent)->setType(ImageType::tiled);
        makeButton(parent);
        makeToggle(parent);
        makeSlider(parent);
        makeInputField(parent);
        makeDropdown(parent);
        makeScrollView(parent);
    }
    step();
    // Taken once, after all controls are made, so that each round reaches the parts inside them as
    // well.
    const auto rects = root->componentsBelow<RectTransform>();
    for (const float number : {std::nanf(""), infinity, -infinity, 3e38f, -1.f, 0.f})
        for (const auto set : {&RectTransform::setSizeDelta, &RectTransform::setAnchoredPosition,
                               &RectTransform::setPivot, &RectTransform::setAnchorMax}) {
            padding->influence = number;
            padding->update();
            grid->set(&GridLayoutValues::spacing, {number, number});
            list->set(&RecyclingListValues::spacing, number);
            // Six numbers with four setters make 24 rounds, each going through all rectangles. The
            // taps make the layout and the search for what lies under the finger work with the bad
            // numbers, first in the rectangles and then in their scales.
            for (const auto& rect : rects) (*rect.*set)({number, number});
            tap({100, 50});
            for (const auto& rect : rects) rect->object()->setLocalScale({number, number, 0});
            tap({100, 50});
            for (const auto& rect : rects) {
                // Back to ordinary values before the next round, so that each begins from a state
                // in which the layouts can recover.
                rect->object()->setLocalScale({1, 1, 0});
                (*rect.*set)({0.5f, 0.5f});
            }
            step();
        }
    EXPECT_EQ(canvas->rect().worldCorners()[2], Vector3(200, 100, 0)) << "all is well again";
}
