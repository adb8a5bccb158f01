// The client in a window, with real events of a desktop.
#include "app/screens/look.h"
#include "app/screens/screen_orientation_controller.h"
#include "app/social/quit_dialogs.h"
#include "client/global_ui.h"
#include "client/program.h"
#include "client/window.h"
#include "desk.h"
#include "hub.h"
#include "stage/graphics/pipeline.h"
#include <chrono>
#include <gtest/gtest-spi.h>
#include <iostream>
#include <thread>

namespace {

using client::HubPage;
using stage::Ref;
using stage::Vector2;

// Members are made in the order they stand in, so the desk is there when the window opens, and the
// window goes before the desk does.
struct OnADesk {
    Desk desk;
    std::unique_ptr<client::Window> window = client::Window::open(); // before anything is drawn
};

// Plays at a real window: the tests send events through the desk, and live() carries them into the
// app and its picture back out. OnADesk must stay the first base, as bases are made in order and
// Hub needs the window to be open by then.
class Player : public OnADesk, public Hub {
public:
    using Hub::app, Hub::inHub, Hub::platform;
    Player() {
        phone->lieOnDesk();
        // The window only asks for a turn; the handset carries it out.
        window->turnPhone = [this](float degrees) { phone->handset->turn(degrees); };
        EXPECT_TRUE(sees([this] { return inHub(); }));
    }
    // Hub is a test fixture, whose body is pure virtual. This empty one lets play() make a Player
    // as a plain object.
    void TestBody() override {}

    // One frame. Events are heard before the step, so the app acts on them in this frame, and the
    // window is given the picture that the step has drawn.
    void live() {
        window->listen();
        step();
        window->show();
    }
    // Events come when they like.
    bool sees(const std::function<bool()>& event) {
        // A steady clock, so that setting the machine's time neither shortens nor stretches the
        // minute.
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        // The event is asked for before each frame and once per frame. Conditions that add
        // something up, such as the notches of the wheel, rely on this.
        while (!event()) {
            if (std::chrono::steady_clock::now() > end) return false;
            live();
        }
        return true;
    }

    void pointAt(const stage::RectTransform& place, const std::string& action) {
        for (int i = 0; i < 3; ++i) live(); // it is laid out
        const auto corners = place.worldCorners();
        // Dividing by the scale turns pixels of the app's screen into units of the window.
        const Vector2 middle = ((corners[0] + corners[2]) / 2).xy() / platform.screen.scale();
        const Vector2 corner = desk.corner();
        const float height = float(desk.seen().size.y);
        // The app counts y from the bottom, the desk from the top. In a window 300 high with its
        // corner at (100, 50), the middle (200, 80) becomes (300, 50 + 300 - 80), that is (300,
        // 270). The action goes into the same command, so it happens after the move.
        desk.act(stage::format("mousemove {0} {1} {2}", int(corner.x + middle.x), int(corner.y + height - middle.y),
                               action));
    }

    // It rests in the middle of the desk.
    bool findsPointer() const {
        // The same way back, from the desk into the window, with the half for the middle of a
        // pixel. With the corner at (60, 40) and a height of 300, the place is (260.5, 99.5).
        const Vector2 corner = desk.corner(), place{320.5f - corner.x, float(desk.seen().size.y) - 240.5f + corner.y};
        return distance(platform.input.pointer() / platform.screen.scale(), place) < 0.1f;
    }

    // Returns as soon as the click is sent. Callers have to wait for the hub themselves.
    void leave() {
        desk.act("key Escape");
        EXPECT_TRUE(sees([] { return bool(stage::findComponent<app::QuitGameDialog>()); }));
        const auto question = stage::findComponent<app::QuitGameDialog>();
        pointAt(*question->m_positiveButton->object()->component<stage::RectTransform>(), "click 1");
    }

    // The whole picture, in all of the window.
    bool isShown() {
        const Desk::Picture shown = desk.seen();
        const auto drawn = stage::captureScreen();
        // Compares the proportions without dividing: 520 by 300 and 1040 by 600 agree, as both
        // products are 312000. The sizes themselves may differ.
        if (shown.size.x * drawn->height() != shown.size.y * drawn->width()) return false;
        double difference = 0;
        constexpr int steps = 16;
        for (int y = 0; y < steps; ++y)
            for (int x = 0; x < steps; ++x) {
                // The middle of one of 16 equal parts: for a size of 320, number 0 gives 10 and
                // number 15 gives 310. It stays inside the picture, and the same numbers meet the
                // same spot in pictures of different sizes.
                const auto at = [&](int number, int size) { return (2 * number + 1) * size / (2 * steps); };
                const stage::Color
                    a = drawn->pixel(at(x, drawn->width()), at(y, drawn->height())),
                    b = shown.pixels[std::size_t(at(y, shown.size.y) * shown.size.x + at(x, shown.size.x))];
                difference += std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b);
            }
        // The mean over 256 points, each adding up to 3 between black and white. Eight such points
        // make 24 of the 25.6 allowed and still pass, nine do not. This leaves room for scaling
        // and rounding, but not for a missing part.
        return difference / (steps * steps) < 0.1;
    }

    // Set after both bases are made and before the constructor's body, which uses it.
    Ref<client::HostShell> phone = guest->phone;
};

// The graphics of this process have no window: who looks into one gets a process of his own, which says why it failed.
// Nobody looks there for leaks: the desktop's libraries have some.
void play(void (*game)(Player&)) {
    // In this style the child starts the test program anew and runs this one test up to here,
    // instead of going on from a copy of a process that may have threads.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    EXPECT_EXIT(
        {
            testing::TestPartResultArray failures;
            {
                using Failures = testing::ScopedFakeTestPartResultReporter;
                const Failures reporter(Failures::INTERCEPT_ALL_THREADS, &failures);
                Player player;
                try {
                    // Expectations that fail in here are collected by the reporter and written to
                    // the error stream afterwards. Their number is the exit status, so only a run
                    // with none passes.
                    game(player);
                } catch (const std::exception& error) { ADD_FAILURE() << error.what(); }
            }
            for (int i = 0; i < failures.size(); ++i) std::cerr << "FAILED " << failures.GetTestPartResult(i);
            std::_Exit(failures.size());
        },
        testing::ExitedWithCode(0), "");
}

TEST(WindowDeathTest, AClickOpensAGameAndEscapeLeavesIt) {
    play([](Player& player) {
        const auto& phone = player.phone;
        EXPECT_TRUE(player.sees([&] { return player.isShown(); }));
        player.pointAt(phone->page->card("windmill")->rect(), "click 1");
        EXPECT_TRUE(player.sees([&] { return phone->plays(); }));
        // The message lies over a running game, so the first Escape takes away the message only.
        // The one in leave() then brings up the question.
        phone->page->showMessage([] { return "News"; }, [] { return "Wind"; });
        player.desk.act("key Escape");
        EXPECT_TRUE(player.sees([&] { return !phone->page->messageButton(); }));
        EXPECT_TRUE(phone->plays()) << "one step at a time";
        player.leave();
        EXPECT_TRUE(player.sees([&] { return player.inHub(); }));
    });
}

// Where a game lets the player turn the phone, its window turns, too, and is where it was afterwards.
TEST(WindowDeathTest, TheWindowTurnsWithThePhone) {
    play([](Player& player) {
        // Corner and size together, so the check at the end notices a window that came back in
        // another place as well as one that stayed turned.
        const auto place = [&] { return std::pair(player.desk.corner(), player.desk.seen().size); };
        const auto before = place();
        EXPECT_GT(before.second.x, before.second.y);
        player.phone->begin("windmill");
        EXPECT_TRUE(player.sees([&] { return player.phone->plays(); }));
        app::ScreenOrientationController::Instance()->SetScreenOrientation(host::eScreenOrientation::kSensor);
        // Nothing to wait for tells when the new orientation has been taken up, so two frames are
        // given to it before the key.
        player.live();
        player.live();
        player.desk.act("key F9");
        const auto stands = [&] { return player.desk.seen().size.x < player.desk.seen().size.y; };
        EXPECT_TRUE(player.sees([&] { return stands() && player.isShown(); }));
        player.leave();
        EXPECT_TRUE(player.sees([&] { return player.inHub() && place() == before && player.isShown(); }));
    });
}

TEST(WindowDeathTest, LettersOfAllKindsArriveInAField) {
    play([](Player& player) {
        // On a canvas one above the games, so nothing of a game or of the hub lies over the field
        // and catches the click.
        const auto field = app::look::inputField("Field", client::addCanvas("Page", client::aboveGames + 1)->object());
        field->rect().stretch();
        const auto expect = [&](const std::string& text) {
            // The result is dropped on purpose: after a minute in vain, the next line fails and
            // shows the text that was there instead.
            player.sees([&] { return field->text() == text; });
            EXPECT_EQ(field->text(), text);
        };
        player.pointAt(field->rect(), "click 1");
        // The field asks the platform for a keyboard while it is edited, and this request is what
        // shows that the click has arrived.
        EXPECT_TRUE(player.sees([&] { return bool(player.platform.services.keyboard); }));
        EXPECT_FALSE(player.phone->keyboard->isShown()) << "there is a real one";
        player.desk.act("type Robin雨é");
        expect("Robin雨é");
        // Left steps back over the é, so BackSpace takes the 雨 before it and leaves "Robiné".
        player.desk.act("key Left BackSpace Return");
        expect("Robiné");
        EXPECT_TRUE(player.sees([&] { return !player.platform.services.keyboard; })) << "return ends the edit";
        player.pointAt(field->rect(), "click 1 key ctrl+a ctrl+x");
        expect("");
        // The program that cut the text has to hand it over when another asks, so it must go on
        // living while the desk waits.
        EXPECT_EQ(player.desk.paste([&] { player.live(); }), "Robiné");
        player.desk.copy("桐 7");
        // The pasted text has to land between the two letters, in the order of the keys, even if
        // it arrives later than they do.
        player.desk.act("key x ctrl+v y");
        expect("x桐 7y");
        // Doubled letters, many of them within three frames: each press counts, even where the
        // same key goes down twice between two frames.
        player.desk.act("type eellee");
        for (int i = 0; i < 3; ++i) player.live();
        EXPECT_EQ(field->text(), "x桐 7yeellee") << "where frames are few, too";
        player.desk.act("keydown Left");
        EXPECT_TRUE(player.sees([&] { return field->selectionFocus() == 0; })) << "for as long as it is held";
        using enum stage::Key;
        const stage::Input& input = player.platform.input;
        EXPECT_TRUE(player.sees([&] { return input.stateOf(left) == stage::KeyState::held; }));
        // No frame is lived during this second, so the release is heard only after it. Repeats for
        // that time must not be made up for once End has been pressed.
        std::this_thread::sleep_for(std::chrono::seconds(1)); // a long frame
        player.desk.act("keyup Left key End");
        for (int i = 0; i < 10; ++i) player.live();
        // The five characters of "x桐 7y" and six more letters make 11, the end of the text.
        EXPECT_EQ(field->selectionFocus(), 11) << "and no longer";
        player.platform.input.compose("yu");
        field->finishEdit();
        player.live();
        EXPECT_EQ(player.platform.input.composed(), "") << "it would stand in the next field";
    });
}

TEST(WindowDeathTest, TheMouseHasAWheelAndTwoFingers) {
    play([](Player& player) {
        const stage::Input& input = player.platform.input;
        float notches = 0;
        // Button 5 turns the wheel down and button 4 up: three times -1 and once +1 make -2.
        player.desk.act("mousemove 300 200 click --repeat 3 5 click 4");
        // The wheel tells only what came in this frame, so the frames are added up.
        EXPECT_TRUE(player.sees([&] { return (notches += input.wheel()) == -2; })) << notches;
        // With ctrl held, the mouse makes two fingers that mirror each other about the middle of
        // the screen. On 640 by 480, one at (10, 20) has the other at (630, 460), so their sum is
        // the size of the screen wherever the mouse is.
        player.desk.act("keydown ctrl mousedown 1 mousemove 310 220");
        const auto fingers = [&] {
            const auto& touches = input.touches();
            // Zero stands for "not yet" and can't be mistaken for the sum, as a screen has a size.
            if (touches.size() != 2 || touches[1].phase != stage::TouchPhase::moved) return Vector2();
            return touches[0].position + touches[1].position;
        };
        const stage::Int2 size = player.platform.screen.size();
        EXPECT_TRUE(player.sees([&] { return fingers() == Vector2(float(size.x), float(size.y)); }));
        player.desk.act("keyup ctrl mouseup 1");
        EXPECT_TRUE(player.sees([&] { return input.touches().empty(); }));
    });
}

// No motion tells where it is then, and the next click goes there.
TEST(WindowDeathTest, ThePointerRestsWhileTheWindowChanges) {
    play([](Player& player) {
        EXPECT_TRUE(player.sees([&] { return player.findsPointer(); })) << "the window opened below it";
        for (const char* change : {"windowsize 520 300", "windowmove 60 40"}) {
            // The second change comes on top of the first. Both move the window under a pointer
            // that stays put, so its place in the window is a new one each time.
            player.desk.act(std::string("search --name Sandbox ") + change);
            EXPECT_TRUE(player.sees([&] { return player.findsPointer(); })) << change;
        }
    });
}

TEST(WindowDeathTest, ThePointerIsAsAGameWantsIt) {
    play([](Player& player) {
        auto& pointer = player.platform.screen.pointerImage;
        const auto hand = stage::makeAsset<stage::Texture>(24, 16);
        hand->setPixels(std::vector(24 * 16, stage::Color{1, 0, 0, 1}));
        hand->setPixel(3, 15, {0, 0, 1, 1}); // in the upper row
        hand->apply();
        pointer.image = hand;
        pointer.hotSpot = {5, 6};
        // The size tells the new picture from the pointer that was there before.
        EXPECT_TRUE(player.sees([&] { return player.desk.pointer().size == stage::Int2{24, 16}; }));
        const Desk::Pointer shown = player.desk.pointer();
        EXPECT_EQ(shown.hotSpot, (stage::Int2{5, 6}));
        // Four bytes in the order alpha, red, green, blue, with the upper row first: the blue
        // pixel from row 15 of the texture is now in row 0. Index 24 + 3 is the one below it,
        // which is red.
        EXPECT_EQ(shown.picture[3], 0xff0000ffu);
        EXPECT_EQ(shown.picture[24 + 3], 0xffff0000u);

        pointer.locked = true;
        // This leap and the two frames after it come before the counting, so they don't add to the
        // movement below.
        player.desk.act("mousemove 200 200");
        player.live();
        player.live();
        Vector2 moved;
        const stage::Input& input = player.platform.input;
        // Thirty times (20, 10) is (600, 300), and -300 where y goes up. From 200, a free pointer
        // would be stopped by the right edge of the desk, so the whole sum arrives only if a
        // locked one is not held up there.
        for (int i = 0; i < 30; ++i) player.desk.act("mousemove_relative 20 10");
        EXPECT_TRUE(player.sees([&] { return (moved += input.pointerMovement()) == Vector2(600, -300); })) << moved.x;
        const stage::Int2 size = player.platform.screen.size();
        EXPECT_EQ(input.pointer(), Vector2(float(size.x) / 2, float(size.y) / 2));
    });
}

// An app that nobody sees rests.
TEST(WindowDeathTest, RestsWhileItIsHidden) {
    play([](Player& player) {
        player.desk.hideWindow(true);
        EXPECT_TRUE(player.sees([&] { return player.app.paused(); }));
        player.desk.hideWindow(false);
        EXPECT_TRUE(player.sees([&] { return !player.app.paused(); }));
    });
}

TEST(Window, NeedsAScreen) {
    // The names lead to no screen, and open() has to answer with nothing instead of ending the
    // program.
    for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY"}) ::setenv(name, "none", 1);
    EXPECT_FALSE(client::Window::open());
    for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY"}) ::unsetenv(name);
}

// runProgram() keeps its thread until the window is closed, so a second thread has to close it.
// That one waits for the first picture, as there is no window before, and is joined while the desk
// it uses still exists.
TEST(WindowDeathTest, TheProgramEndsWithItsWindow) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    EXPECT_EXIT(
        {
            int status = 1;
            {
                const Desk desk;
                const TemporaryFolder folder;
                stage::Platform platform;
                platform.facts = stage::DeviceFacts::ofThisMachine("window-test");
                platform.facts.persistentFolder = folder / "storage";
                std::thread player([&] {
                    while (desk.seen().pixels.empty()) std::this_thread::yield();
                    desk.closeWindow();
                });
                status = client::runProgram(platform, {"--world", "windmill"});
                player.join();
            }
            std::_Exit(status);
        },
        testing::ExitedWithCode(0), "");
}

} // namespace
