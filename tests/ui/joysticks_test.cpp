// The joysticks that have no widget around them.
#include "stage/ui/button.h"
#include "support/print_maths.h"
#include "support/ui.h"
#include "ui/sandbox/joystick.h"
#include "ui/vorko/vorko_ui_joystick.h"
#include <gmock/gmock.h>

namespace {

using stage::PointerData;
using stage::Vector2;
using testing::ElementsAre;

// The tests either call the handlers of a joystick directly, with positions from at(), or send
// touches through the event system with finger(). With the parts made by add(), the radius is 30,
// so a finger 15 from the middle gives a direction of 0.5.
class Joysticks : public TouchTest {
protected:
    // In the lower left corner, with a background of 60 x 60 around (50, 50).
    template <class Joystick, class... Arguments> stage::Ref<Joystick> add(Arguments... arguments) {
        const auto base = image("joystick", {0, 0, 100, 100}, canvas->object());
        const auto joystick = base->object()->template add<Joystick>(arguments...);
        const auto part = [](const char* name, float side, const stage::Ref<stage::SceneObject>& parent) {
            const auto part = stage::newObject(name, parent)->template add<stage::Image>();
            part->rect().setSizeDelta({side, side});
            part->rect().setAnchoredPosition({});
            return &part->rect();
        };
        joystick->background = part("background", 60, base->object());
        joystick->handle = part("handle", 20, joystick->background->object());
        // Only joysticks derived from ui::Joystick have an arrow. For the others this must be `if
        // constexpr`, as the assignment would not compile.
        if constexpr (std::is_base_of_v<ui::Joystick, Joystick>)
            joystick->arrow = part("arrow", 10, joystick->background->object());
        step();
        // The sandbox behaviours are updated by their own manager, so the joystick has been
        // through one update before a test touches it.
        foundation::SandboxBehaviourManager::Instance().Update();
        return joystick;
    }
    static PointerData at(Vector2 position) {
        PointerData data;
        data.position = position;
        return data;
    }
    static Vector2 place(const ui::JoystickParts& joystick) { return joystick.background->object()->position().xy(); }
};

TEST_F(Joysticks, OfTheVorkoUiReachTheirRim) {
    const auto joystick = add<ui::VorkoUIFixedJoystick>();
    // The negative value counts by its size: a finger at 53 is 3 / 30 = 0.1 from the middle, less
    // than 0.2, and is heard as 0, 0.
    joystick->setDeadZone(-0.2f);
    std::vector<float> heard;
    joystick->m_OnDrag.add([&](float x, float y) { heard.insert(heard.end(), {x, y}); });
    joystick->m_OnPointerUp.add([&](float x, float y) { heard.insert(heard.end(), {x, y}); });
    auto data = at({80, 50});
    joystick->onPointerDown(data);
    for (const Vector2 finger : {Vector2{50, 200}, {53, 50}}) {
        data = at(finger);
        joystick->onDrag(data);
    }
    // Three pairs: the press itself is already told as a drag, then 150 upwards, five times the
    // radius, is cut to 1, then comes the dead zone.
    EXPECT_THAT(heard, ElementsAre(1, 0, 0, 1, 0, 0));
    data = at({35, 50});
    joystick->onDrag(data);
    EXPECT_EQ(joystick->handle->anchoredPosition(), Vector2(-15, 0));
    heard.clear();
    joystick->onPointerUp(data);
    // The release tells the direction held last, -15 / 30, and only then does the joystick go back
    // to zero.
    EXPECT_THAT(heard, ElementsAre(-0.5f, 0)) << "as it was";
    EXPECT_EQ(joystick->Direction(), Vector2());
}

TEST_F(Joysticks, OfTheVorkoUiSnapToEightWays) {
    const auto joystick = add<ui::VorkoUIFixedJoystick>();
    joystick->snapX = joystick->snapY = true;
    auto data = at({50, 50});
    joystick->onPointerDown(data);
    // The angle runs clockwise from straight up, hence the sine for x and the cosine for y. The
    // finger is 20 from the middle, well within the rim, and still whole numbers are expected.
    const auto seen = [&](float clockwise) {
        const float angle = clockwise * stage::degree;
        data = at({50 + 20 * std::sin(angle), 50 + 20 * std::cos(angle)});
        joystick->onDrag(data);
        return Vector2(joystick->Horizontal(), joystick->Vertical());
    };
    EXPECT_EQ(seen(10), Vector2(0, 1));
    // Eight ways are 45 degrees apart with borders halfway: 10 is below 22.5 and counts as up, 30
    // is above it and counts as diagonal. A diagonal is 1 on both axes, not shortened to the
    // length of 1.
    EXPECT_EQ(seen(30), Vector2(1, 1));
    EXPECT_EQ(seen(100), Vector2(1, 0));
    EXPECT_EQ(seen(-150), Vector2(-1, -1));
    EXPECT_EQ(seen(170), Vector2(0, -1));
}

TEST_F(Joysticks, OfTheVorkoUiMayComeToTheFinger) {
    const auto joystick = add<ui::VorkoUIVariableJoystick>(ui::JoystickType::Dynamic);
    EXPECT_FALSE(joystick->background->object()->active());
    auto data = at({70, 40});
    joystick->onPointerDown(data);
    EXPECT_TRUE(joystick->background->object()->active());
    EXPECT_EQ(place(*joystick), Vector2(70, 40));
    data.position.x = 130; // twice the radius away
    joystick->onDrag(data);
    // The finger is 60 from the middle and the radius is 30, so the background moves by the 30
    // that are too much, from 70 to 100. The direction stays at the full 1.
    EXPECT_EQ(place(*joystick), Vector2(100, 40)) << "it is pulled along";
    EXPECT_EQ(joystick->Direction(), Vector2(1, 0));
    joystick->onPointerUp(data);
    EXPECT_FALSE(joystick->background->object()->active());
}

TEST_F(Joysticks, OfTheVorkoUiComeToTheFingerOnAnyArea) {
    for (const bool stretched : {false, true})
        for (const float scale : {1.0f, 0.5f}) {
            SCOPED_TRACE(stage::format("stretched {0}, scale {1}", stretched, scale));
            const auto joystick = add<ui::VorkoUIVariableJoystick>(ui::JoystickType::Floating);
            const auto area = joystick->object()->component<stage::RectTransform>();
            if (stretched) area->stretch();
            joystick->object()->setLocalScale({scale, scale, 1});
            auto data = at({70, 40});
            joystick->onPointerDown(data);
            EXPECT_EQ(place(*joystick), Vector2(70, 40));
            EXPECT_EQ(joystick->Direction(), Vector2());
            // The radius shrinks with the scale, so the way of the finger does too: 15 of 30, or
            // 7.5 of 15, is a half in both cases. The handle has to lie right under the finger,
            // however the area is anchored.
            data.position.x += 15 * scale;
            joystick->onDrag(data);
            EXPECT_FLOAT_EQ(joystick->Direction().x, 0.5f);
            EXPECT_EQ(joystick->handle->object()->position().xy(), data.position);
        }
}

TEST_F(Joysticks, OfTheVorkoUiMayFillTheirArea) {
    const auto joystick = add<ui::VorkoUIFixedJoystick>();
    // The background now takes the size of its parent, 100 x 100, so the radius is 50 and a finger
    // 25 from the middle gives a half.
    joystick->background->stretch();
    auto data = at({75, 50});
    joystick->onPointerDown(data);
    EXPECT_EQ(joystick->Direction(), Vector2(0.5f, 0));
}

TEST_F(Joysticks, OfTheVorkoUiBelongToTheFingerThatHoldsThem) {
    for (const auto type : {ui::JoystickType::Fixed, ui::JoystickType::Floating}) {
        const auto joystick = add<ui::VorkoUIVariableJoystick>(type);
        auto first = at({50, 50}), other = at({90, 50});
        // A different id is what makes this a second finger. Its press, drag and release must
        // change neither the direction nor the place, and only the release of the first one ends
        // the hold.
        other.id = 5;
        joystick->onPointerDown(first);
        first.position.x += 30;
        joystick->onDrag(first);
        const Vector2 background = place(*joystick);
        joystick->onPointerDown(other);
        joystick->onDrag(other);
        joystick->onPointerUp(other);
        EXPECT_EQ(joystick->Direction(), Vector2(1, 0));
        EXPECT_EQ(place(*joystick), background);
        EXPECT_TRUE(joystick->background->object()->active());
        joystick->onPointerUp(first);
        EXPECT_EQ(joystick->Direction(), Vector2());
    }
}

TEST_F(Joysticks, OfTheVorkoUiLetGoWhenTheAppComesBack) {
    const auto joystick = add<ui::VorkoUIFixedJoystick>();
    for (const int id : {0, 5}) { // any finger may hold it then
        platform.input.touch({.position = {80, 50}, .fingerId = id});
        step();
        system->step();
        EXPECT_EQ(joystick->Direction(), Vector2(1, 0));
        // No end of the touch is sent by the test, so the joystick has to let go because of the
        // lost focus alone. Otherwise it would go on steering with a finger that may be long gone.
        app.setFocused(false);
        step();
        app.setFocused(true);
        step();
        system->step();
        EXPECT_EQ(joystick->Direction(), Vector2());
    }
}

TEST_F(Joysticks, OfTheVorkoUiFollowTheThumbThatLiesThereWhenTheyAreShown) {
    for (const auto type : {ui::JoystickType::Fixed, ui::JoystickType::Floating}) {
        const auto joystick = add<ui::VorkoUIVariableJoystick>(type);
        finger({50, 50}, stage::TouchPhase::began);
        // The finger is down before the joystick is hidden and shown again, so the joystick gets
        // to know it only by its moves.
        for (const bool shown : {false, true}) {
            joystick->object()->setActive(shown);
            step();
        }
        finger({51, 50}, stage::TouchPhase::moved);
        finger({66, 50}, stage::TouchPhase::moved);
        // The fixed one measures from its own middle at 50, which makes 16 / 30. The floating one
        // settles where it first notices the finger, at 51, which leaves 15 / 30.
        EXPECT_FLOAT_EQ(joystick->Direction().x, type == ui::JoystickType::Fixed ? 16 / 30.f : 0.5f);
        EXPECT_TRUE(joystick->background->object()->active());
        finger({66, 50}, stage::TouchPhase::ended);
        // Without this, the joystick of the next round would share its place and its touches with
        // the old one.
        stage::destroy(joystick->object());
    }
}

TEST_F(Joysticks, OfTheVorkoUiLeaveAFingerAloneThatHasPressedAButtonOnThem) {
    const auto joystick = add<ui::VorkoUIFixedJoystick>();
    image("jump", {10, 10, 20, 20}, joystick->object())->object()->add<stage::Button>();
    finger({20, 20}, stage::TouchPhase::began);
    // The finger leaves the button, which ends at 30, but it still belongs to the button that it
    // pressed. A new finger on the free area steers as usual.
    finger({40, 20}, stage::TouchPhase::moved);
    finger({40, 20}, stage::TouchPhase::ended);
    EXPECT_EQ(joystick->Direction(), Vector2());
    finger({50, 50}, stage::TouchPhase::began);
    finger({65, 50}, stage::TouchPhase::moved);
    EXPECT_EQ(joystick->Direction(), Vector2(0.5f, 0));
}

TEST_F(Joysticks, AFloatingOneShowsOnTheLeftOnly) {
    const auto joystick = add<ui::FloatingJoystick>();
    const auto background = joystick->background->object();
    EXPECT_FALSE(background->active());
    auto data = at({30, 60});
    joystick->onPointerDown(data);
    EXPECT_TRUE(background->active());
    EXPECT_EQ(place(*joystick), Vector2(30, 60));
    joystick->onPointerUp(data);
    EXPECT_FALSE(background->active());
    // Just the side is different from the press before, and the background stays hidden.
    data.position = {101, 60};
    joystick->onPointerDown(data);
    EXPECT_FALSE(background->active());
}

} // namespace
