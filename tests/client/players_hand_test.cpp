// A player in a game: he turns the view, walks about, and touches things.
#include "app/social/game_quit_menu.h"
#include "app/social/ui_menu.h"
#include "graphics/characters/character_mesh_component.h"
#include "host/host_callbacks.h"
#include "hub.h"
#include "stage/effects/strip_renderers.h"
#include "stage/graphics/camera.h"
#include "stage/scene/scenes.h"
#include "stage/ui/text.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

namespace {

using enum stage::TouchPhase;
using stage::Key, stage::Vector2, stage::Vector3;

// Plays through the client's worlds as a player would, with fingers, keys and the wheel on a tiny
// screen, and judges the outcome by where the camera stands and looks and by what texts, lines and
// renderers the scene holds. A test enters a world, sends input through the helpers here, lets
// time pass in fixed steps and leaves again. Input goes into the shared platform and takes effect
// as the app is stepped, so a look at the scene belongs after a step. Positions are copied before
// an action, so that they can be compared afterwards.
class PlayersHand : public Hub {
protected:
    PlayersHand() { platform.screen.resize({64, 36}); } // quickly drawn

    // Places are parts of the screen, with y growing upwards: {0.5, 0.5} on 64 by 36 is pixel {32,
    // 18}, which is then divided by the screen's scale. The step at the end gives this phase a
    // frame of its own, before the next one arrives.
    void finger(stage::TouchPhase phase, Vector2 part, int id = 0) {
        const stage::Int2 screen = platform.screen.size();
        const Vector2 place{part.x * float(screen.x), part.y * float(screen.y)};
        platform.input.touch({.position = place / platform.screen.scale(), .phase = phase, .fingerId = id});
        step();
    }
    // Counts down in tenths, and rounding can add a step: ten subtractions from 1 leave about
    // 1e-16, which is still above zero, so live(1) steps eleven times. Limits in the tests have to
    // leave room for that.
    void live(double seconds) {
        for (; seconds > 0; seconds -= 0.1) app.step(0.1);
    }
    // Five even moves, so from 0.4 to 0.6 the finger passes 0.44, 0.48, 0.52 and 0.56. The second
    // after the release lets the view come to rest before anybody measures it.
    void drag(Vector2 from, Vector2 to, int id = 0) {
        finger(began, from, id);
        for (int i = 1; i <= 5; ++i) finger(moved, lerp(from, to, float(i) / 5), id);
        finger(ended, to, id);
        live(1);
    }
    // Takes the camera half round; it does not swing on.
    void turnRound() {
        // Counts on 150 degrees for a drag as long as the screen is high. Half round is thus 1.2
        // heights, and 1.2 * 36 / 64 = 0.675 of the width, from 0.15 to 0.825. The finger then
        // rests for a second before it lifts, so that no speed is left at the release.
        const float half = 180 / 150.f * float(platform.screen.size().y) / float(platform.screen.size().x);
        finger(began, {0.15f, 0.7f});
        finger(moved, {0.15f + half, 0.7f});
        live(1);
        finger(ended, {0.15f + half, 0.7f});
        live(1);
    }
    // Hides the tap of Hub, which takes a pointer to a rectangle; for buttons the tests therefore
    // write Hub::tap in full.
    void tap(Vector2 place) {
        finger(began, place);
        finger(ended, place);
        step(3);
    }
    // The second after the release is part of the result: what is measured next is where he has
    // come to a stand, not where he was when the key went up.
    void hold(Key key, double seconds) {
        platform.input.press(key);
        live(seconds);
        platform.input.release(key);
        live(1);
    }
    // Of which only the shadows are there.
    template <class Shown = stage::Renderer> static int undrawn() {
        // Shown picks the objects and their Renderer gives the answer, so that
        // undrawn<CharacterMeshComponent>() counts hidden characters alone. An object with a Shown
        // must also have a Renderer, for the pointer is used unasked.
        return int(std::ranges::count(stage::findComponents<Shown>(), stage::ShadowCasting::only, [](const auto& each) {
            return each->object()->template component<stage::Renderer>()->shadowCasting();
        }));
    }
    static const stage::SceneObject& eye() { return *stage::Camera::main()->object(); }
    // Finds the first text with exactly these words, or gives an empty reference. Callers that go
    // on to its rect() rely on the text being there.
    static stage::Ref<stage::Text> text(std::string_view words) {
        for (const auto& text : stage::findComponents<stage::Text>())
            if (text->text() == words) return text;
        return {};
    }
    static bool says(std::string_view words) { return bool(text(words)); }
};

TEST_F(PlayersHand, TurnsTheView) {
    EXPECT_EQ(enter("sunroom"), "");
    const Vector3 place = eye().position(), ahead = eye().forward();
    live(0.5);
    EXPECT_EQ(eye().position(), place) << "nobody has touched it";
    drag({0.4f, 0.5f}, {0.6f, 0.5f});
    // The angle has a sign, so a turn of the right size in the wrong direction fails too.
    EXPECT_GT(signedAngle(ahead, eye().forward(), Vector3::up), 20);
    const Vector3 dragged = eye().forward();
    // No moved phase lies between the two, so the whole turn has to come from the place where the
    // finger lifts.
    finger(began, {0.4f, 0.5f});
    finger(ended, {0.6f, 0.5f});
    live(1);
    EXPECT_GT(angle(dragged, eye().forward()), 20) << "a quick swipe on a slow phone";
    const float away = length(eye().position());
    platform.input.turnWheel(5);
    live(1);
    // Measured from the origin of the world: the wheel has to bring the camera at least three
    // tenths of the way closer to it.
    EXPECT_LT(length(eye().position()), 0.7f * away);
    const Vector3 before = eye().forward();
    hold(Key::left, 0.6);
    EXPECT_GT(angle(before, eye().forward()), 20);
    // Pulls the camera outwards and turns it at the same time, with the drag ending at heights
    // from 0.3 to 0.55, so that it is pressed against different sides of the room and tilted both
    // down and up.
    for (int i = 0; i < 6; ++i) {
        platform.input.turnWheel(-9);
        drag({0.5f, 0.5f}, {0.9f, 0.3f + 0.05f * float(i)});
        const Vector3 now = eye().position();
        EXPECT_TRUE(std::abs(now.x) < 3 && now.y > 0 && now.y < 3 && std::abs(now.z) < 3.5f)
            << testing::PrintToString(now) << " is outside the room";
    }
    leave();
}

// The game leads him up to the fountain, or lets him look on, until he turns by himself.
TEST_F(PlayersHand, TurnsTheViewWhereTheGameHasPlacedHim) {
    for (const char* const game : {"courtyard", "autumn"}) {
        EXPECT_EQ(enter(game), "");
        live(1);
        const Vector3 before = eye().position(), ahead = eye().forward();
        platform.input.turnWheel(3);
        live(1);
        const Vector3 place = eye().position();
        // Only the part of the way that lies along the old view counts, so a camera that slips
        // sideways or backwards does not pass for one that has come closer.
        EXPECT_GT(dot(place - before, ahead), 0.5f) << game;
        // A further second without input: the wheel has moved the camera once and must not leave
        // it drifting.
        live(1);
        EXPECT_LT(distance(eye().position(), place), 0.1f) << game << " takes him on";
        drag({0.6f, 0.6f}, {0.8f, 0.6f});
        EXPECT_GT(angle(ahead, eye().forward()), 20) << game;
        leave();
    }
}

TEST_F(PlayersHand, LeadsSomebodyWhomWallsStop) {
    EXPECT_EQ(enter("market"), "");
    hold(Key::up, 9); // the camera goes behind him
    const Vector3 before = eye().position();
    EXPECT_GT(before.z, 0) << "he has gone up to the houses";
    EXPECT_LT(before.z, 10);
    // The same key for another second hardly moves the camera, which shows that something stopped
    // him, and not that the time was too short.
    hold(Key::up, 1);
    EXPECT_LT(distance(eye().position(), before), 1) << "and stands before them";

    // The finger lands in the middle of the stick and is pulled down, then stays there without
    // further moves; he has to keep walking for as long as it is held.
    finger(began, {0.11f, 0.2f}); // the joystick
    finger(moved, {0.11f, 0.05f});
    live(2);
    finger(ended, {0.11f, 0.05f});
    EXPECT_LT(eye().position().z, before.z - 2);
    hold(Key::down, 15);
    EXPECT_GT(eye().position().y, 2) << "his head fills the picture at the edge of the place";
    leave();
}

// What the player leads stays in the picture, whatever is behind it.
TEST_F(PlayersHand, SeesPastWhatHidesHim) {
    // The first visit ends while things are hidden. The second one shows that none of this is
    // carried over into a world entered anew.
    for (int visit = 0; visit < 2; ++visit) {
        EXPECT_EQ(enter("fair"), "");
        EXPECT_EQ(undrawn(), 0) << "all is there again";
        hold(Key::up, 3); // to who sells balloons
        EXPECT_EQ(undrawn(), 0);
        const Vector3 before = eye().position();
        turnRound();
        // The camera circles round him, so after half a turn it stands on his other side, and a
        // large distance proves that it went round and did not just turn on the spot.
        EXPECT_GT(distance(eye().position(), before), 8);
        EXPECT_GT(undrawn(), 10) << "he and his balloons are between them";
        leave();
    }
}

TEST_F(PlayersHand, SeesPastTheTreesOfAForest) {
    EXPECT_EQ(enter("forest"), "");
    hold(Key::right, 1);
    platform.input.press(Key::up);
    float farthest = 0;
    // Eight seconds of walking, with the camera checked before each step, since a single bad frame
    // would already be seen.
    for (int i = 0; i < 80; ++i, app.step(0.1)) {
        const auto camera = stage::Camera::main();
        farthest = std::max(farthest, camera->near);
        // The two lower corners of the near plane. Pushing that plane out cuts away the trees in
        // front of him, but once a corner sinks below y = 0 it cuts the ground away as well.
        for (const float side : {0.f, 1.f})
            ASSERT_GT(camera->viewportToWorld({side, 0, camera->near}).y, 0) << "the ground has a hole";
    }
    platform.input.release(Key::up);
    // Without this the loop would also pass if the near plane had stayed where it was and no tree
    // had been cut away.
    EXPECT_GT(farthest, 1);
    leave();
}

TEST_F(PlayersHand, SeesWhatHeSeesWithHisBackToAHouse) {
    EXPECT_EQ(enter("windmill"), "");
    hold(Key::up, 6);
    EXPECT_EQ(undrawn(), 0);
    const Vector3 ahead = eye().forward();
    turnRound(); // the mill is behind him
    EXPECT_GT(angle(ahead, eye().forward()), 150);
    // Asks for characters alone, as a hidden wall of the mill would not show that his own head is
    // out of the way.
    EXPECT_GT(undrawn<graphics::CharacterMeshComponent>(), 0) << "his head would fill the picture";
    EXPECT_NEAR(eye().forward().y, ahead.y, 0.01f) << "he looks up or down by himself";
    leave();
}

TEST_F(PlayersHand, IsNotPushedByPassersBy) {
    for (const char* const game : {"street", "market"}) {
        EXPECT_EQ(enter(game), "");
        hold(Key::left, 1.5);
        hold(Key::up, 2);
        const Vector3 before = eye().position();
        // Fifteen seconds without any input. The walk afterwards shows that he was free to move
        // all the while, and so had not simply got stuck.
        live(15); // somebody comes along
        EXPECT_LT(distance(eye().position(), before), 0.1f) << game;
        hold(Key::down, 1);
        EXPECT_GT(distance(eye().position(), before), 1) << game;
        leave();
    }
}

TEST_F(PlayersHand, HoldsAThingUntilHeLetsGo) {
    EXPECT_EQ(enter("autumn"), "");
    const auto lines = stage::findComponents<stage::LineRenderer>();
    // The cord is recognised by having two points, and its last one is where the kite hangs. The
    // iterator points into lines, which therefore has to live as long as kite() is called.
    const auto cord = std::ranges::find(lines, 2u, [](const auto& line) { return line->points.size(); });
    ASSERT_NE(cord, lines.end());
    step(2);
    const auto kite = [&] { return (*cord)->points.back(); };
    const Vector3 place = kite(), look = eye().forward();
    finger(began, {0.36f, 0.8f});
    for (int i = 1; i <= 5; ++i) finger(moved, {0.36f + 0.05f * float(i), 0.8f});
    live(1);
    EXPECT_GT(kite().x, place.x + 2);
    // Exactly equal, not nearly: a finger that has caught the kite must not turn the view at all.
    EXPECT_EQ(eye().forward(), look);
    finger(ended, {0.61f, 0.8f});
    live(5);
    EXPECT_LT(distance(kite(), place), 1.5f) << "the wind has it again";
    leave();
}

// From above, the maze lies on its side.
TEST_F(PlayersHand, LeadsAsTheCameraOfTheGameSeesIt) {
    EXPECT_EQ(enter("maze"), "");
    hold(Key::up, 1);
    const Vector3 there = eye().position();
    // Taps twice in the middle, which changes between the view from above and the usual one. The
    // second added to the clock keeps these taps apart from those of the last call, which would
    // otherwise bear the same time.
    const auto look = [this] {
        platform.clock.setRealTime(platform.clock.realTime() + 1); // and stands still: a busy machine taps too slowly
        for (const auto phase : {began, ended, began, ended}) finger(phase, {0.5f, 0.5f});
        live(1);
    };
    look();
    EXPECT_GT(eye().position().y, there.y + 10);
    hold(Key::right, 1);
    look();
    // Right in the picture from above is towards smaller z in the world. So z has to fall while x
    // stays nearly the same; steering by the usual camera would show up in x.
    EXPECT_LT(eye().position().z, there.z - 1.5f);
    EXPECT_NEAR(eye().position().x, there.x, 0.7f);
    leave();
}

TEST_F(PlayersHand, ObeysTheJoystickOfTheGame) {
    EXPECT_EQ(enter("kiosk"), "");
    finger(began, {0.875f, 0.19f});
    finger(moved, {0.875f, 0.3f});
    live(2);
    const Vector3 before = eye().position();
    EXPECT_LT(before.y, 4) << "it has not come down to him";
    // The finger has not been lifted, so this is a change of direction in one touch. Only after
    // the release does the camera have to come to rest.
    finger(moved, {0.98f, 0.19f});
    live(2);
    finger(ended, {0.98f, 0.19f});
    live(1);
    EXPECT_GT(distance(eye().position(), before), 1);
    const Vector3 after = eye().position();
    live(1);
    EXPECT_LT(distance(eye().position(), after), 0.1f) << "nobody holds it any more";
    leave();
}

TEST_F(PlayersHand, TouchesWhatNoPageHides) {
    constexpr const char* words = "Oranges! Four for twelve coins";
    constexpr Vector2 stall{0.29f, 0.22f};
    EXPECT_EQ(enter("market"), "");
    Hub::tap(&app::UIMenu::instance()->menuButton->rect());
    const auto menu = app::GameQuitMenu::instance();
    ASSERT_TRUE(menu);
    const Vector3 place = eye().position();
    // Tap and drag both land on the open menu and have to stop there. The same tap after closing
    // it makes the stall speak, which proves that the place was right and the silence came from
    // the menu.
    tap(stall);
    drag({0.4f, 0.5f}, {0.6f, 0.5f});
    EXPECT_FALSE(says(words));
    EXPECT_EQ(eye().position(), place) << "the menu lies over it";
    Hub::tap(&menu->m_closeButton->rect());
    tap(stall);
    EXPECT_TRUE(says(words));
    leave();
}

TEST_F(PlayersHand, ReadsAllThatIsSaidAtTheEdgeOfThePicture) {
    EXPECT_EQ(enter("market"), "");
    tap({0.29f, 0.22f});
    const auto texts = stage::findComponents<stage::Text>();
    const auto words =
        std::ranges::find(texts, "Oranges! Four for twelve coins", [](const auto& each) { return each->text(); });
    ASSERT_NE(words, texts.end());
    // The text sits inside the bubble, so the edge to watch is that of its parent.
    const auto bubble = (*words)->object()->parent()->component<stage::RectTransform>();
    const float edge = float(platform.screen.size().x);
    float farthest = 0;
    finger(began, {0.9f, 0.7f});
    for (int i = 1; i <= 40; ++i) { // until the stall is behind him
        finger(moved, {0.9f - 0.02f * float(i), 0.7f});
        // Corner 2 is the upper right one. Values from 1e4 on are left out, as they tell of a
        // bubble put far away and not of one at the edge.
        if (const float right = bubble->worldCorners()[2].x; right < 1e4f) farthest = std::max(farthest, right);
    }
    finger(ended, {0.1f, 0.7f});
    EXPECT_LE(farthest, edge);
    // On a screen 64 wide the bubble has to get beyond 63 but not beyond 64. Without the lower
    // limit, one that stayed in the middle would pass as well.
    EXPECT_GT(farthest, edge - 1) << "it has not come there";
    leave();
}

TEST_F(PlayersHand, PointsToABusAndTakesIt) {
    EXPECT_EQ(enter("lane"), "");
    step(2);
    // Opening and closing the menu counts as touching something, so the bus that comes round in
    // the next 29 seconds must leave him behind.
    Hub::tap(&app::UIMenu::instance()->menuButton->rect());
    app::GameQuitMenu::instance()->OnClose();
    app.step(17); // until the timetable has come round once
    app.step(12);
    EXPECT_EQ(guest->phone->game()->id, "lane") << "he still looks round";
    tap({0.2f, 0.5f});
    app.step(12);
    live(1);
    EXPECT_EQ(guest->phone->game()->id, "lane") << "the last bus takes only those along who touch nothing";
    tap({0.5f, 0.4f});
    // The id is read only while the guest plays, and the wait ends in a game other than the lane.
    EXPECT_TRUE(stepUntil([this] { return guest->plays() && guest->phone->game()->id != "lane"; }, 3000));
    EXPECT_EQ(guest->phone->game()->id, "regatta") << "the harbour stood there";
    leave();
}

TEST_F(PlayersHand, StepsUpToTheTimetableAndBack) {
    EXPECT_EQ(enter("lane"), "");
    const Vector3 lane = eye().position();
    // Three units away from where he began means that he has stepped up. The steps below go there
    // and back by taps as well as by keys.
    const auto isThere = [&] { return distance(eye().position(), lane) > 3; };
    constexpr Vector2 ground{0.2f, 0.2f}, beside{0.95f, 0.5f};
    tap(ground);
    live(1.5);
    EXPECT_TRUE(isThere());
    hold(Key::down, 0.2);
    EXPECT_FALSE(isThere());
    hold(Key::up, 0.2);
    EXPECT_TRUE(isThere());
    tap(beside);
    live(1.5);
    EXPECT_FALSE(isThere());
    tap(ground);
    live(1.5);
    EXPECT_TRUE(isThere());
    leave();
}

TEST_F(PlayersHand, IsServedWhereHeStandsBeforeTheKiosk) {
    EXPECT_EQ(enter("kiosk"), "");
    // The text is looked up once and kept. Its lower left corner lies above the bottom of the
    // screen while he is served, and below it when the order has slid out of the picture.
    const auto isServed = [order = text("Order")] { return order->rect().worldCorners()[0].y > 0; };
    EXPECT_TRUE(isServed());
    hold(Key::down, 0.6);
    EXPECT_TRUE(isServed());
    // Pressed by hand instead of with hold(), so that the first look happens while he is still
    // walking and the second when he stands.
    platform.input.press(Key::down);
    live(3);
    EXPECT_FALSE(isServed()) << "he walks past";
    platform.input.release(Key::down);
    live(1);
    EXPECT_FALSE(isServed()) << "he is far away";
    // Projects a point of the kiosk into the picture and turns the pixels back into parts, as
    // tap() wants them. This finds it from wherever he has walked to.
    const Vector3 kiosk = stage::Camera::main()->worldToScreen({2.5f, 1.4f, 0});
    tap({kiosk.x / float(platform.screen.size().x), kiosk.y / float(platform.screen.size().y)});
    live(1);
    EXPECT_TRUE(isServed());
    hold(Key::left, 0.2);
    EXPECT_FALSE(isServed());
    leave();
}

// Whether he steers or not.
TEST_F(PlayersHand, SailsRoundTheBuoysAmongOthers) {
    EXPECT_EQ(enter("regatta"), "");
    host::HostCallbacks::enableRenderUpdate(false); // nobody looks
    step(2);
    const auto boats = stage::findAllNamed("hull"), buoys = stage::findAllNamed("buoy");
    // The arrays below have room for three, and the boats are compared in a ring, so another
    // number must end the test here.
    ASSERT_EQ(boats.size(), 3);
    const Vector3 middle = (buoys[0]->position() + buoys[1]->position()) / 2;
    // Takes three points along each hull, at -1, 0 and 1 on its right axis, and returns the least
    // of the nine distances. Middles alone would miss a bow that runs into a side.
    const auto apart = [](const stage::SceneObject& a, const stage::SceneObject& b) {
        float least = 100;
        for (const float bow : {-1, 0, 1})
            for (const float other : {-1, 0, 1})
                least = std::min(least, distance(a.position() + a.right() * bow, b.position() + b.right() * other));
        return least;
    };
    // Adds up the angle each boat covers round the middle in each tenth of a second; short steps
    // are needed because an angle between two directions does not tell whole rounds. Going back
    // subtracts. With 720, 800 and 1080 degrees the result is 2.
    const auto rounds = [&](double seconds) { // of whoever has made the fewest
        std::array<float, 3> degrees{};
        for (; seconds > 0; seconds -= 0.1) {
            std::array<Vector3, 3> before;
            std::ranges::transform(boats, before.begin(), [](const auto& boat) { return boat->position(); });
            app.step(0.1);
            for (std::size_t i = 0; i < boats.size(); ++i) {
                degrees[i] += signedAngle(before[i] - middle, boats[i]->position() - middle, Vector3::up);
                EXPECT_GT(apart(*boats[i], *boats[(i + 1) % 3]), 0.9f) << "one sails through another";
            }
        }
        return std::ranges::min(degrees) / 360;
    };
    EXPECT_NEAR(rounds(5), 0, 0.05f) << "at anchor";
    Hub::tap(&text("Set sail")->rect());
    EXPECT_GT(rounds(60), 2);
    platform.input.press(Key::left);
    // The number of rounds does not matter while he steers, but the check for collisions inside
    // runs all the same.
    rounds(20);
    platform.input.release(Key::left);
    EXPECT_GT(rounds(60), 2);
    Hub::tap(&text("Drop anchor")->rect());
    EXPECT_NEAR(rounds(5), 0, 0.05f);
    leave();
}

TEST_F(PlayersHand, PutsOutALighthouse) {
    EXPECT_EQ(enter("lighthouse"), "");
    // The same spot twice: the first tap puts the light out, the second brings it back, and the
    // order of the answers shows which is which.
    for (const char* const answer : {"Hey! Who has put out the light?", "Thank you! Now they find home"}) {
        tap({0.62f, 0.6f});
        EXPECT_TRUE(says(answer));
        live(1);
    }
    leave();
}

// However often it is tapped, there and beside it.
TEST_F(PlayersHand, HasAVillageBuildWhereItHasRoom) {
    EXPECT_EQ(enter("hill_village"), "");
    const auto houses = [] { return stage::findAllTagged("VoxelMap").size(); };
    // Gives the village time to put up what it begins with, as houses still to come would spoil
    // the count.
    live(8);
    const std::size_t before = houses();
    constexpr Vector2 plan{0.69f, 0.31f}, roof{0.4f, 0.4f};
    tap(roof);
    EXPECT_TRUE(says("No free meadow here"));
    live(3);
    EXPECT_EQ(houses(), before);
    // Asks for more houses, not for three: the repeated taps must do no harm, but need not each
    // build one.
    for (int i = 0; i < 3; ++i) tap(plan);
    live(3);
    EXPECT_GT(houses(), before);
    leave();
}

TEST_F(PlayersHand, BeginsWithAPageOfTheGame) {
    EXPECT_EQ(enter("fair"), "");
    const Vector3 place = eye().position();
    live(0.5);
    EXPECT_EQ(eye().position(), place);
    tap({0.355f, 0.09f}); // something in the bag
    live(2);
    EXPECT_GT(distance(eye().position(), place), 0.5f) << "the camera follows her who carries it";
    leave();
}

} // namespace
