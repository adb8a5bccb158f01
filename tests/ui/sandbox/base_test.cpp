#include "native/engine/builders/controls.h"
#include "sandbox_ui_test.h"
#include "stage/graphics/frame_stats.h"
#include "stage/ui/canvas.h"
#include "stage/ui/image.h"
#include "ui/notch_screen_manager.h"
#include <unordered_set>

namespace {

using namespace engine;
using stage::Color;
using standin::Thing;
using testing::ElementsAre;
using ui::UiRuntime;

class SandboxUi : public SandboxUiTest {
protected:
    Thing& empty(std::string name) {
        return world.widget(kType_cUiEmptyNodeObject, kType_sUiEmptyNodeComponent, std::move(name));
    }
    // Picks the calls whose name ends with the given one and cuts off the text up to and including
    // that name. The space before the first argument stays, so a call with the arguments 0 and 0
    // gives " 0 0".
    std::vector<std::string> callsOf(std::string_view name) {
        std::vector<std::string> found;
        for (const auto& each : engine->calls())
            if (each.name.ends_with(name)) found.push_back(each.text.substr(each.text.find(name) + name.size()));
        return found;
    }
    // The object must have a parent, since its name is read without a test for null. A widget with
    // nowhere to go meets this too: it hangs below an object called NoParent.
    static std::string parent(const ui::Object& object) { return object->parent()->name; }
};

// An entity's parent in the world and its object's parent differ in places. The instance between
// child and grandchild gets no level of its own, so grandchild hangs directly below child, while a
// page inside another widget or a widget in a plain group ends up below NoParent.
TEST_F(SandboxUi, EachEntityGoesBelowItsParentsWidget) {
    auto& page = standin::page(world);
    auto& child = empty("child").on(page);
    auto& instance = world.widget(kType_cInstanceObject, kType_sUiBaseComponent, "instance").on(child);
    auto& grandchild = empty("grandchild").on(instance);
    auto& sign = standin::sign(world, {100, 50});
    auto& inner = standin::page(world, "inner").on(child);
    auto& lost = empty("lost").on(world.group("folder"));
    auto& inPanel = empty("in panel").on(standin::panel(world, page, {}, eScrollBarType::Vertical, 200));
    world.show();

    EXPECT_EQ(parent(object(page)), "UiScreenRoot");
    // A page's object holds a panel as its first child, and the page's widgets hang below that
    // panel. The panel carries the scale that fits the page to the screen, so a widget placed
    // beside it would miss that scale.
    EXPECT_EQ(object(child)->parent(), object(page)->child(0)) << "below the panel, not the canvas";
    EXPECT_EQ(object(grandchild)->parent(), object(child)) << "what only holds an instance is left out";
    EXPECT_EQ(parent(object(sign)), "UiSurfaceRoot");
    EXPECT_EQ(parent(object(inner)), "NoParent");
    EXPECT_EQ(parent(object(lost)), "NoParent");
    EXPECT_EQ(parent(object(inPanel)), "Panel") << "what its panel scrolls";

    // The parent is set before the call because updateUiParent is given just the id of the widget
    // and has to look the parent up itself.
    lost.on(sign);
    call.updateUiParent(api, idOf(lost));
    EXPECT_EQ(object(lost)->parent(), object(sign));
}

TEST_F(SandboxUi, PartsOfAControlComeBeforeWhatGamesPutIntoIt) {
    auto& page = standin::page(world);
    const auto twoIn = [&](Thing& parent) { return std::pair(&empty("a").on(parent), &empty("b").on(parent)); };
    // The number of objects a control has below it for its own use, which take the first sibling
    // indices. What a game adds is counted from there.
    struct Case {
        std::pair<Thing*, Thing*> children;
        int parts;
    };
    const Case cases[] = {{twoIn(standin::joystick(world, page, {}, Color::white)), 2},
                          {twoIn(standin::button(world, page, {}, "", Color::white)), 1},
                          {twoIn(standin::picture(world, page, {}, Color::white)), 0}};
    world.show();
    for (const auto& [children, parts] : cases) {
        const auto [a, b] = children;
        // Putting b before a must give b the index right after the control's own parts, and a the
        // next: 2 and 3 in a joystick, 1 and 2 in a button, 0 and 1 in a picture.
        int order[] = {idOf(*b), idOf(*a)};
        call.updateMutilSibilingIndex(api, 2, order);
        EXPECT_EQ(object(*b)->siblingIndex(), parts);
        EXPECT_EQ(object(*a)->siblingIndex(), parts + 1);
    }
}

TEST_F(SandboxUi, APageKeepsClearOfTheNotchHoweverFewPixelsAreDrawn) {
    auto& page = standin::page(world).set("_shapedScreenAdaptation", eShapedScreenAdaptation::kCrop);
    world.show();
    // The notch is told once, in pixels of the full screen, before the scale changes. At scale 0.5
    // its 200 pixels must therefore shrink to 100 and the right edge from 2000 to 1000, with no
    // second message about the notch.
    ui::NotchScreenManager::Instance()->OnNotchSizeChanged(R"({"left": 200, "top": 0, "right": 0, "bottom": 0})");
    for (const float scale : {1.f, 0.5f}) {
        platform.screen.setScale(scale);
        step();
        frame();
        const auto corners = widget(page)->rootObject()->component<stage::RectTransform>()->worldCorners();
        EXPECT_EQ(corners[0].x, 200 * scale);
        EXPECT_EQ(corners[2].x, 2000 * scale);
    }
}

TEST_F(SandboxUi, APageIsArrangedAgainOnlyWhenSomethingChanges) {
    // Counts how often a canvas pass enters the object it is added to, which makes the arranging
    // visible from outside.
    struct Arranged : stage::UiComponent {
        int times = 0;
        void enterObject(stage::CanvasState&) override { ++times; }
    };
    auto& page = standin::page(world);
    auto& picture = standin::picture(world, page, {10, 20, 30, 40}, Color::white);
    world.show();
    const auto arranged = object(picture)->add<Arranged>();
    // The count starts at zero for each call, so that a result covers its own frames and nothing
    // from before.
    const auto timesIn = [&](int frames) {
        arranged->times = 0;
        while (frames-- > 0) frame();
        return arranged->times;
    };
    // Showing the world and adding the counter are changes themselves, so the first frames do
    // arrange. After that three idle frames must give 0, and one change of scale must give exactly
    // 1 over three frames, not one for each.
    EXPECT_GT(timesIn(3), 0);
    EXPECT_EQ(timesIn(3), 0);
    object(picture)->setLocalScale({2, 1, 0});
    EXPECT_EQ(timesIn(3), 1);
}

// A batch is worked through in order and returns 1 if it reached its end. Simple values such as
// the fill amount are applied at once, but the parts of a place are gathered and applied together
// at the end, so a batch that breaks off leaves the widget where it was.
TEST_F(SandboxUi, AnUnknownPropertyEndsItsBatch) {
    auto& picture = standin::picture(world, standin::page(world), {10, 20, 30, 40}, Color{1, 1, 1, 1});
    world.show();
    const auto image = object(picture)->component<stage::Image>();
    const auto batch = [&](std::vector<int> ids) {
        return call.updateUiPropertiesAccordingly(api, idOf(picture), ids.data(), int(ids.size()));
    };
    static constexpr const char* names[] = {"m_fillAmount", "m_offset", "m_pivot", "m_noSuchThing"};
    int asked = 0;
    // The ids index straight into names, so a batch may use 0 to 3 here. Each question is counted,
    // which shows later whether the names are remembered.
    picture.set("api_getPropName", [&](const standin::Arguments& id) { return ++asked, names[id[0].as<int>()]; });
    picture.set("_fillAmount", 0.5f).frame({100, 20, 30, 40});

    // Id 3 has a name that no property answers to, so the batch stops there: 0, 1 and 3 are asked
    // for, which makes three questions, and 2 is not reached.
    EXPECT_EQ(batch({0, 1, 3, 2}), 0);
    EXPECT_EQ(image->fillAmount(), 0.5f);
    EXPECT_EQ(image->rect().anchoredPosition().x, 10) << "places wait for the end of the batch";
    EXPECT_EQ(asked, 3);
    // The offset from the broken batch must not linger. A good batch with the pivot alone leaves x
    // at 10, and x becomes 100 only when the offset is named again in a batch that ends well.
    EXPECT_EQ(batch({2}), 1);
    EXPECT_EQ(image->rect().anchoredPosition().x, 10);
    EXPECT_EQ(batch({0, 1, 2}), 1);
    EXPECT_EQ(image->rect().anchoredPosition().x, 100);
    EXPECT_EQ(asked, 4) << "once for each property of a class";

    // One coordinate that is not a number spoils the whole place: the valid size of 50 by 50 is
    // dropped with it and 30 by 40 stays. The batch still counts as done.
    picture.frame({NAN, 20, 50, 50});
    EXPECT_EQ(batch({1}), 1);
    EXPECT_EQ(image->rect().sizeDelta(), stage::Vector2(30, 40)) << "no place at all";
    EXPECT_EQ(call.updateUiPropertiesAccordingly(api, 77, nullptr, 0), 0);
}

TEST_F(SandboxUi, AWidgetMaySortItselfAndTellWhereItIs) {
    auto& picture = standin::picture(world, standin::page(world), {0, 0, 1000, 1000}, Color{1, 1, 1, 1});
    world.show();
    frame();
    picture.set("_overrideOrder", true).set("api_getOrder", 7);
    world.changed(picture, {"m_overrideOrder"});
    // This handle turns empty when its component is removed. It is kept from here on so that the
    // last check can tell removal from a canvas that merely stopped overriding.
    const auto canvas = object(picture)->component<stage::Canvas>();
    ASSERT_TRUE(canvas);
    EXPECT_EQ(canvas->sortingOrder(), 7);
    EXPECT_TRUE(canvas->overrideSorting());
    picture.set("_overrideOrder", false);
    world.changed(picture, {"m_overrideOrder"});
    EXPECT_FALSE(canvas);

    // The place is told in shares of the screen. At 2000 by 1000, a widget of 1000 by 1000 takes
    // half the width and the full height, hence 0.5 and 1.
    call.updateUiGlobalRect(api, idOf(picture));
    EXPECT_THAT(callsOf("api_setGlobalOffset"), ElementsAre(" 0 0"));
    EXPECT_THAT(callsOf("api_setGlobalSize"), ElementsAre(" 0.5 1"));
}

TEST_F(SandboxUi, PagesFitTheScreenAndLieInTheEnginesOrder) {
    auto& upper = standin::page(world, "upper").set("api_getOrder", 5);
    auto& lower = standin::page(world, "lower").set("api_getOrder", 3);
    world.show();
    struct Case {
        eScreenOrientation orientation;
        stage::Int2 screen;
        float scale;
    };
    using enum eScreenOrientation;
    // The scales follow from a page of 2000 by 1000, or 1000 by 2000 in portrait, that has to fit
    // both ways. At 2400 by 1080 the ratios are 1.2 and 1.08 and the smaller wins; at 1920 by 1080
    // they are 0.96 and 1.08, which gives 0.96.
    for (const auto& [orientation, screen, scale] :
         {Case{kLandscapeSensor, {2400, 1080}, 1.08f}, Case{kLandscapeSensor, {1920, 1080}, 0.96f},
          Case{kPortrait, {1080, 2400}, 1.08f}, Case{kPortrait, {1080, 1920}, 0.96f}}) {
        platform.screen.resize(screen);
        call.updateScreenOrientation(api, orientation);
        frame();
        const auto panel = object(upper)->child(0);
        EXPECT_FLOAT_EQ(panel->localScale().x, scale);
        // Although the scale leaves one direction too short, the panel must still reach from the
        // origin to the far corner, so its size has to grow by what the scale does not cover.
        const auto corners = panel->component<stage::RectTransform>()->worldCorners();
        EXPECT_EQ(corners[0], stage::Vector3());
        EXPECT_NEAR(corners[2].x, screen.x, 0.01f);
        EXPECT_NEAR(corners[2].y, screen.y, 0.01f);
    }
    const auto order = [&](Thing& page) { return object(page)->component<stage::Canvas>()->sortingOrder(); };
    // The engine's orders are turned into ranks: 3 and 5 become 1 and 2. When lower goes up to 9,
    // it takes rank 2 and upper falls back to 1, once the list is marked dirty and a frame has
    // passed.
    EXPECT_EQ(std::pair(order(lower), order(upper)), std::pair(1, 2));
    lower.set("api_getOrder", 9);
    call.setUiCanvasListAsDirty(api);
    frame();
    EXPECT_EQ(std::pair(order(lower), order(upper)), std::pair(2, 1));
}

TEST_F(SandboxUi, ASignIsHiddenByWhatStandsBeforeItUnlessItLiesOnTop) {
    auto& sign = standin::sign(world, {500, 250}).set("_alwaysOnTop", true);
    auto& picture = standin::picture(world, sign, {0, 0, 500, 250}, Color{1, 1, 1, 1});
    world.show();
    // The material is fetched anew on each call, since a change of the sign may give the picture
    // another one.
    const auto depthTest = [&] { return object(picture)->component<stage::Image>()->material()->integer("_ZTest"); };
    constexpr int always = 8, lessOrEqual = 4;
    EXPECT_EQ(depthTest(), always);
    sign.set("_alwaysOnTop", false);
    world.changed(sign, {"m_alwaysOnTop"});
    EXPECT_EQ(depthTest(), lessOrEqual);
    // A sign's size is counted in units of which 250 make one unit of the world, so 500 by 250
    // comes out as 2 by 1.
    const auto corners = object(sign)->component<stage::RectTransform>()->worldCorners();
    EXPECT_EQ(corners[2] - corners[0], stage::Vector3(2, 1, 0));
}

// Pictures on a sign that lies on top use one common material until one of them gets parameters.
// That one then needs a material of its own which keeps the depth test of the sign, while the
// common one stays untouched for the others.
TEST_F(SandboxUi, SignsOnTopShareAMaterialWhileNothingIsSaidOfIt) {
    auto& sign = standin::sign(world, {500, 250}).set("_alwaysOnTop", true);
    auto& first = standin::picture(world, sign, {0, 0, 100, 100}, Color::white);
    auto& second = standin::picture(world, sign, {0, 0, 100, 100}, Color::white);
    world.show();
    const auto material = [&](const Thing& thing) { return object(thing)->component<stage::Image>()->material(); };
    // Held from before the change, so that the comparisons below are about the very same material
    // and not one that looks alike.
    const auto shared = material(first);
    EXPECT_EQ(shared, material(second));
    standin::Material look{.shader = shared->shader()->name};
    look.parameters.push_back({"_FaceDilate", eMaterialParamType::kFloat, 0.5f});
    call.updateMaterialParamSetForUI(api, idOf(first), standin::createMaterial(engine, look, first.entity));
    EXPECT_EQ(material(first)->number("_FaceDilate"), 0.5f);
    EXPECT_EQ(material(first)->integer("_ZTest"), 8);
    EXPECT_EQ(material(second), shared);
    EXPECT_EQ(shared->number("_FaceDilate"), 0);

    sign.set("_alwaysOnTop", false);
    world.changed(sign, {"m_alwaysOnTop"});
    EXPECT_EQ(material(second), stage::Graphic::defaultMaterial());
}

TEST_F(SandboxUi, WhatStandsBelowAReleasedWidgetWaitsForAnotherParent) {
    auto& page = standin::page(world);
    const stage::Rect place{0, 0, 100, 100};
    // Each pair is a widget that will be released and a label below it. The kinds differ in how
    // their children hang, so each has to let its child go in its own way.
    std::vector<std::pair<Thing*, Thing*>> families;
    for (Thing* const above :
         {&standin::picture(world, page, place, Color::white),
          &standin::button(world, page, place, "", Color::white).set("_enableShowArea", true),
          &standin::panel(world, page, place, eScrollBarType::Vertical, 200), &empty("node").on(page)})
        families.emplace_back(above, &standin::label(world, *above, place, "below", 20, Color::black));
    world.show();
    for (const auto& [above, below] : families) {
        // Taken before the release and used up to the end: the label's own object has to survive
        // and move, rather than be destroyed and made again.
        const auto shown = object(*below);
        release(*above);
        ASSERT_TRUE(shown);
        EXPECT_EQ(parent(shown), "NoParent");
        below->on(page);
        call.updateUiParent(api, idOf(*below));
        EXPECT_EQ(shown->parent(), object(page)->child(0));
    }
}

TEST_F(SandboxUi, AWidgetWithAnOrderOfItsOwnKeepsItsSizeWhileItWaits) {
    auto& page = standin::page(world);
    auto& above = standin::picture(world, page, {0, 0, 100, 100}, Color::white);
    const auto ordered = [&](Thing& parent) {
        return &standin::picture(world, parent, {10, 10, 30, 20}, Color::white).set("_overrideOrder", true);
    };
    Thing& group = world.group("not shown yet");
    // Three ways to be without a parent: the widget above is released, there was none from the
    // start because a group has no widget, or the widget is moved from a page to such a group.
    Thing* const waiting[] = {ordered(above), ordered(group), ordered(page)};
    world.show();
    release(above);
    waiting[2]->on(group);
    call.updateUiParent(api, idOf(*waiting[2]));
    // A frame passes first, so that a canvas standing alone has had its chance to change the
    // rectangle or the scale. It is asked both while the widget waits and after it has a parent
    // again.
    const auto isItself = [&](Thing& thing) {
        frame();
        const auto rect = object(thing)->component<stage::RectTransform>();
        EXPECT_EQ(rect->size(), stage::Vector2(30, 20));
        EXPECT_EQ(object(thing)->localScale().xy(), stage::Vector2(1, 1));
    };
    for (Thing* const thing : waiting) {
        EXPECT_EQ(parent(object(*thing)), "NoParent");
        isItself(*thing);
        thing->on(page);
        call.updateUiParent(api, idOf(*thing));
        isItself(*thing);
        EXPECT_TRUE(object(*thing)->component<stage::Canvas>()->overrideSorting());
    }
}

TEST_F(SandboxUi, AWidgetMayBeClosedWithinWhatItTells) {
    auto& page = standin::page(world);
    const stage::Rect place{0, 0, 100, 100};
    const auto closes = [&](Thing& thing, const char* told) {
        // The widget is released while its own notification is still running, so the code that
        // sent the notification returns into a widget that is already gone and must not touch it.
        thing.set(told, [&](const standin::Arguments&) { return release(thing), standin::Value(); });
    };
    auto& label = standin::label(world, page, place, "text", 20, Color::black);
    closes(label, "notifyTextPreferredSizeChanged");
    auto& video = standin::video(world, page, place, "http://example.com/clip.mp4");
    closes(video, "urlLegal");
    Thing* open = nullptr;
    // This list closes while it asks for its first cell and still gets a picture back, which has
    // to live on the page because the list is gone. The next list closes one step later, when it
    // tells of a cell it has received.
    open = &standin::list(
        world, page, place, 10, 20,
        [&](const Thing& list) -> Thing& { return release(list), standin::picture(world, page, {}, Color::white); },
        [](Thing&, int) {});
    auto& filled = standin::list(
        world, page, place, 10, 20,
        [&](const Thing& list) -> Thing& { return standin::picture(world, list, {}, Color::white); },
        [](Thing&, int) {});
    closes(filled, "notifyGetCellView");
    // Recording starts before the world is shown, because some of these notifications may already
    // arrive during show().
    const LogRecorder log;
    world.show();
    for (int i = 0; i < 3; ++i) frame();
    for (const Thing* const thing : {&label, &video, static_cast<Thing*>(open), &filled}) EXPECT_FALSE(widget(*thing));
    EXPECT_THAT(log.lines, testing::IsEmpty());
}

TEST_F(SandboxUi, OpeningAndClosingLeavesNothingBehind) {
    using Counts = std::vector<std::size_t>;
    const auto counts = [] {
        // A set, because graphics may share a material and each material should count once.
        std::unordered_set<stage::Asset<stage::Material>> materials;
        for (const auto& graphic : stage::findComponents<stage::Graphic>(true)) materials.insert(graphic->material());
        return Counts{stage::findComponents<stage::Component>(true).size(), materials.size(),
                      stage::memoryUses().size()};
    };
    const stage::Rect place{0, 0, 100, 100};
    const auto kiosk = [&](standin::World& game) {
        auto& page = standin::page(game);
        auto& box = game.shape(ePrimitiveShape::kShapeBox, "box", Color::white);
        for (const Thing* const parent : {&page, &standin::sign(game, {10, 10})}) {
            standin::picture(game, *parent, place, Color::white).set("_overrideOrder", true);
            standin::label(game, *parent, place, "text", 20, Color{});
            standin::figure(game, *parent, place, eUiFigureShape::kCircle, Color{}, Color{}, 1);
            standin::button(game, *parent, place, "press", Color::white).set("_enableShowArea", true);
            standin::inputField(game, *parent, place, "write", Color::black);
            standin::joystick(game, *parent, place, Color::white);
            standin::panel(game, *parent, place, eScrollBarType::Vertical, 200);
            standin::meshView(game, *parent, place, game.camera(), {&box});
            standin::monitor(game, *parent, place, box, 3);
            standin::video(game, *parent, place, "http://example.com/clip.mp4");
        }
        standin::list(
            game, page, place, 10, 20,
            [&](const Thing& list) -> Thing& { return standin::picture(game, list, {}, Color::white); },
            [](Thing&, int) {});
    };
    Counts afterTwo;
    // The first two rounds may leave things behind for later use, so the level after the second is
    // the measure. The other eighteen must not add to it.
    for (int round = 1; round <= 20; ++round) {
        standin::World game(engine);
        kiosk(game);
        game.show();
        frame();
        frame();
        game.release();
        // The world is released before this frame, so that whatever is put off until a frame has
        // passed is done before the counting.
        frame();
        if (round == 2) afterTwo = counts();
    }
    EXPECT_EQ(counts(), afterTwo) << "components, materials, textures and meshes";
    EXPECT_FALSE(UiRuntime::getControl(1));
}

} // namespace
