/*
 * Feeds Input with raw reports of fingers, keys, pointer and text, and checks what each frame
 * shows of them. Reports only queue up; advance() starts a frame and takes from the queue as much
 * as can be shown without hiding a change. A finger's beginning and end therefore get frames of
 * their own, while moves are merged. The left button doubles as finger 0, so both go through the
 * same rules. Tests of the screen, the clock or a locked pointer put a Platform of their own in
 * use and restore the former one afterwards.
 */
#include "stage/core/text.h"
#include "stage/device/input.h"
#include "stage/device/platform.h"
#include "support/print_maths.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::IsEmpty;

namespace {

// A finger's sample of this frame, as "phase x dx".
std::string shown(const Input& input, int finger = 0) {
    for (const Touch& touch : input.touches())
        if (touch.fingerId == finger)
            return format("{0} {1} {2}", int(touch.phase), touch.position.x, touch.deltaPosition.x);
    return "none";
}

} // namespace

TEST(Input, FingersBeginMoveRestAndEndInFramesOfTheirOwn) {
    Input input;
    const auto at = [](float x, TouchPhase phase, int finger = 0) {
        return Touch{.position = {x, 5}, .phase = phase, .fingerId = finger};
    };
    const auto step = [&] {
        input.advance(0.1f);
        return shown(input);
    };

    input.touch(at(10, TouchPhase::began));
    // The move came before any frame had seen the beginning, so it waits for the second frame and
    // appears there as a movement of 2.
    input.touch(at(12, TouchPhase::moved));
    EXPECT_EQ(shown(input), "none") << "reports are seen from the next frame on";
    EXPECT_EQ(step(), "0 10 0") << "where it went down, not where it has got to since";
    EXPECT_EQ(step(), "1 12 2");
    EXPECT_EQ(step(), "2 12 0");
    input.touch(at(15, TouchPhase::moved));
    // Two moves between frames become one: the last position, 20, and the whole way from 12, which
    // is 8.
    input.touch(at(20, TouchPhase::moved));
    input.touch(at(7, TouchPhase::began, 4));
    EXPECT_EQ(step(), "1 20 8");
    EXPECT_EQ(shown(input, 4), "0 7 0");
    input.touch(at(21, TouchPhase::ended));
    // End, new beginning and cancellation are three changes of one finger and so take three
    // frames. Finger 4 just rests meanwhile.
    input.touch(at(50, TouchPhase::began)); // again at once
    input.touch(at(51, TouchPhase::cancelled));
    EXPECT_EQ(step(), "3 21 1");
    EXPECT_EQ(step(), "0 50 0");
    EXPECT_EQ(step(), "4 51 1");
    EXPECT_EQ(step(), "none");
    EXPECT_EQ(shown(input, 4), "2 7 0");
}

// One thumb steers, while the other one taps so often that each of its taps has to wait for a frame.
TEST(Input, NoFingerKeepsBackAnother) {
    Input input;
    // An empty Touch is finger 0 going down at the origin, since began is the default phase.
    input.touch({});
    for (int frame = 0; frame < 30; ++frame) {
        // This adds two changes a frame for finger 1 while only one can be shown, so its queue
        // grows all the time. A queue shared by all fingers would delay the thumb more and more.
        for (const TouchPhase phase : {TouchPhase::began, TouchPhase::ended})
            input.touch({.position = {float(frame), 0}, .phase = phase, .fingerId = 1});
        input.press(Key('w'));
        input.release(Key('w'));
        input.touch({.position = {float(frame), 0}, .phase = TouchPhase::moved});
        input.advance(0.1f);
        // The thumb must show the position reported just before this frame. In frame 0 it is still
        // going down.
        if (frame > 0) EXPECT_TRUE(shown(input).starts_with(format("1 {0} ", frame)));
    }
}

TEST(Input, AFingerGoesDownAfterWhatWasWrittenBefore) {
    // With the mouse the tap arrives as a button press, and the same frames are expected.
    for (const bool mouse : {false, true}) {
        Input input;
        const auto tap = [&] {
            if (mouse) {
                input.press(Key::leftButton);
                input.release(Key::leftButton);
            } else {
                for (const TouchPhase phase : {TouchPhase::began, TouchPhase::ended}) input.touch({.phase = phase});
            }
        };
        input.type("a");
        tap();
        input.type("b");
        tap();
        input.type("c");
        // Text written before a tap gets a frame ahead of it, so that it still goes to whatever
        // had the focus then. The b comes after the first tap and before the second: it may share
        // the frame in which the finger lifts, but not the one in which it goes down again.
        for (const char* expected : {"a none", " 0 0 0", "b 3 0 0", " 0 0 0", "c 3 0 0", " none"}) {
            input.advance(0.1f);
            EXPECT_EQ(input.typed() + " " + shown(input), expected);
        }
    }
}

TEST(Input, HoldsNothingAnyMoreOnceItIsLetGo) {
    Input input;
    input.touch({.position = {10, 0}, .fingerId = 4});
    input.press(Key('w'));
    input.advance(0.1f);
    input.press(Key::leftButton); // nobody has seen this one yet
    // The press that is still waiting is not dropped. It is shown as held for one frame and let go
    // in the next.
    input.letGo();
    input.advance(0.1f);
    EXPECT_TRUE(input.held(Key::leftButton));
    input.advance(0.1f);
    EXPECT_EQ(shown(input, 4), "4 10 0");
    EXPECT_EQ(shown(input), "4 0 0");
    // The button is released without reporting that it went up, and its finger ends as cancelled,
    // so letting go does not look like a finished click.
    for (const Key key : {Key::leftButton, Key('w')}) EXPECT_FALSE(input.held(key) || input.wentUp(key));
    // Finger 4 is no longer down, so its late move is ignored until it begins anew.
    input.touch({.position = {20, 0}, .phase = TouchPhase::moved, .fingerId = 4});
    input.advance(0.1f);
    EXPECT_THAT(input.touches(), IsEmpty());
}

TEST(Input, FingersAndPointerAreWhereThePictureHasThem) {
    Input input;
    input.touch({.position = {100, 0}});
    input.movePointer({60, 0});
    // The second argument scales window positions to those of the picture: 100 becomes 50 and 60
    // becomes 30.
    input.advance(0.1f, 0.5f);
    EXPECT_EQ(shown(input), "0 50 0");
    EXPECT_EQ(input.pointer(), Vector2(30, 0));
    input.advance(0.1f, 1);
    // The finger goes from 50 to 100 only because the scale changed, so it must count as resting
    // with no movement. The same holds for the pointer.
    EXPECT_EQ(shown(input), "2 100 0") << "the picture has grown below a finger that rests";
    EXPECT_EQ(input.pointer(), Vector2(60, 0));
    EXPECT_EQ(input.pointerMovement(), Vector2());
}

TEST(Input, KeysGoDownAreHeldAndGoUp) {
    Input input;
    const auto state = [&](Key key) {
        input.advance(0.1f);
        // The three flags are: went down in this frame, is held, went up in this frame.
        return format("{0} {1} {2}", int(input.wentDown(key)), int(input.held(key)), int(input.wentUp(key)));
    };
    input.press(Key('w'));
    // A second press without a release between must not count as going down again.
    input.press(Key('w')); // the keyboard repeats
    EXPECT_EQ(state(Key('w')), "1 1 0");
    EXPECT_EQ(state(Key('w')), "0 1 0");
    input.release(Key('w'));
    EXPECT_EQ(state(Key('w')), "0 0 1");
    EXPECT_EQ(state(Key('w')), "0 0 0");

    input.press(Key::escape);
    input.release(Key::escape);
    input.press(Key::escape);
    // Each change of the key gets a frame, so a double press between two frames is seen as two. In
    // the fourth frame the key is simply still held.
    for (const char* expected : {"1 1 0", "0 0 1", "1 1 0", "0 1 0"}) EXPECT_EQ(state(Key::escape), expected);
}

// A shortcut, and a click that is for the camera. At ten pictures a second all of it comes in one frame.
TEST(Input, WhatGoesDownIsSeenWithWhatWasHeld) {
    for (const auto& [key, with] : {std::pair{Key('v'), Key::leftControl}, {Key::leftButton, Key::leftAlt}})
        for (const bool isFirst : {true, false}) {
            Input input;
            // The modifier is already down in an earlier frame. Then the key's press and both
            // releases arrive together, in either order of release.
            input.press(with);
            input.advance(0.1f);
            input.press(key);
            input.release(isFirst ? key : with);
            input.release(isFirst ? with : key);
            input.advance(0.1f);
            // Both releases must wait for the next frame. If the modifier's were applied at once,
            // the shortcut would be seen as a plain key.
            EXPECT_TRUE(input.wentDown(key) && input.held(with));
            input.advance(0.1f);
            EXPECT_TRUE(input.wentUp(key) && input.wentUp(with));
        }
}

TEST(Input, TypedTextKeepsItsOrder) {
    Input input;
    input.type("a");
    // The backspace stays in the text as a character, so its place between the letters is kept.
    input.type("好\b");
    input.type("c");
    for (const char* expected : {"a好\bc", ""}) {
        input.advance(0.1f);
        EXPECT_EQ(input.typed(), expected);
    }
}

// Copy, paste and arrows find all that was written before them, and nothing that comes after.
TEST(Input, KeysOfAnEditWaitForWhatIsWritten) {
    const struct {
        std::optional<Key> with;
        Key key;
        std::vector<std::string> typed; // in each frame
        // The index of the frame in which the key is seen going down.
        int seenIn;
    } cases[] = {
        {Key::leftControl, Key('v'), {"ab", "", "c"}, 1},
        {{}, Key::left, {"ab", "", "c"}, 1},
        {Key::leftShift, Key('c'), {"abc", "", ""}, 0}, // it writes
    };
    // With Ctrl+V the three frames show "ab", then the key alone, then "c", so the paste lands
    // between them. The left arrow behaves alike without a modifier. Shift+C is not an editing
    // key, so nothing has to wait and everything falls into frame 0.
    for (const auto& [with, key, typed, seenIn] : cases) {
        Input input;
        if (with) input.press(*with);
        input.advance(0.1f);
        input.type("ab");
        input.press(key);
        input.type("c");
        for (int frame = 0; frame < 3; ++frame) {
            input.advance(0.1f);
            EXPECT_EQ(input.typed(), typed[std::size_t(frame)]) << int(key) << " " << frame;
            EXPECT_EQ(input.wentDown(key), frame == seenIn) << int(key) << " " << frame;
        }
    }
}

TEST(Input, ALockedPointerMovesInTheMiddle) {
    Platform platform;
    Platform& former = usePlatform(platform);
    Input& input = platform.input;
    input.movePointer({10, 10});
    input.advance(0.1f);
    platform.screen.pointerImage.locked = true;
    // One frame for the lock to take effect, so that the jump to the middle is not measured as
    // movement.
    input.advance(0.1f);
    for (int frame = 0; frame < 2; ++frame) {
        EXPECT_EQ(input.pointer(), Vector2(640, 360));
        // The pointer counts from the middle, 640 and 360, so this report is a movement of 5 and
        // -10. The second round gives the same again, because the pointer was put back to the
        // middle in between.
        input.movePointer({645, 350});
        input.advance(0.1f);
        EXPECT_EQ(input.pointerMovement(), Vector2(5, -10));
    }
    usePlatform(former);
}

TEST(Input, TheLeftButtonIsAFingerToo) {
    Input input;
    input.movePointer({10, 10});
    input.turnWheel(2);
    input.advance(0.1f);
    EXPECT_THAT(input.touches(), IsEmpty());
    EXPECT_EQ(input.wheel(), 2);
    input.press(Key::leftButton);
    // The right button makes no finger; it must not disturb finger 0 either.
    input.press(Key::rightButton);
    input.movePointer({14, 10});
    input.release(Key::leftButton);
    input.movePointer({30, 10});
    // Pointer and finger wait together. The press is shown at 10, the release at 14 where it
    // happened, and the later move to 30 only once the finger is gone.
    for (const auto& [finger, pointer] : {std::pair("0 10 0", 10), {"3 14 4", 14}, {"none", 30}}) {
        input.advance(0.1f);
        EXPECT_EQ(shown(input), finger);
        EXPECT_EQ(input.pointer(), Vector2(pointer, 10));
    }
    // The wheel's turn belongs to the frame that first saw it and is not carried on.
    EXPECT_EQ(input.wheel(), 0);
}

// As phones do: by when and where fingers go down, however many there are and whenever a frame sees them.
TEST(Input, CountsTapsOnOneSpot) {
    struct Tap {
        double time;
        float x;
        int count, finger = 0;
        // Negative means that the finger lifts where it went down.
        float liftedAt = -1;
    };
    const std::pair<const char*, std::vector<Tap>> cases[] = {
        {"one after the other", {{1, 50, 1}, {1.2, 60, 2}, {1.5, 55, 3}, {2, 55, 1}}},
        {"too slow", {{1, 50, 1}, {1.5, 50, 1}}},
        {"elsewhere", {{1, 50, 1}, {1.1, 400, 1}, {1.2, 50, 2}, {1.3, 400, 2}}},
        {"with two fingers in turn", {{1, 50, 1, 0}, {1.1, 50, 2, 1}, {1.2, 50, 3, 0}}},
        {"swipes", {{1, 50, 1, 0, 400}, {1.2, 50, 1, 0, 400}, {1.4, 50, 1}, {1.6, 50, 2}}},
    };
    Platform platform;
    Platform& former = usePlatform(platform);
    // A pause of 0.3 seconds still continues a count and one of 0.5 starts anew. 50 and 60 are one
    // spot, but 50 and 400 are two with counts of their own, so the third tap there is number 2.
    // Which finger taps does not matter. A swipe from 50 to 400 does not add up with what follows:
    // the tap at 1.4 is 1 again, and the one at 1.6 is 2.
    for (const auto& [what, taps] : cases)
        for (const bool mouse : {false, true})
            for (const bool late : {false, true}) { // all of them are seen after the last one
                SCOPED_TRACE(format("{0}, mouse {1}, late {2}", what, mouse, late));
                // The mouse can only be finger 0, so the case with two fingers is left out for it.
                if (mouse && taps[1].finger) continue;
                Input input;
                std::vector<int> counts, expected;
                std::map<int, int> ofFinger;
                const auto step = [&] {
                    input.advance(0.02f);
                    for (const Touch& touch : input.touches())
                        if (touch.phase == TouchPhase::began)
                            counts.push_back(ofFinger[touch.fingerId] = touch.tapCount);
                        else
                            EXPECT_EQ(touch.tapCount, ofFinger[touch.fingerId]) << "it stays so";
                };
                for (const Tap& tap : taps) {
                    // Set before the reports, because the moment of the report counts. In the late
                    // runs every frame comes after the last tap, and times taken from frames would
                    // merge the pauses.
                    platform.clock.setRealTime(tap.time);
                    expected.push_back(tap.count);
                    const float end = tap.liftedAt < 0 ? tap.x : tap.liftedAt;
                    if (mouse) {
                        input.movePointer({tap.x, 0});
                        input.press(Key::leftButton);
                        input.movePointer({end, 0});
                        input.release(Key::leftButton);
                    } else {
                        input.touch({.position = {tap.x, 0}, .fingerId = tap.finger});
                        input.touch({.position = {end, 0}, .phase = TouchPhase::ended, .fingerId = tap.finger});
                    }
                    // Four frames are enough for a tap to begin and end.
                    for (int frame = 0; frame < 4 && !late; ++frame) step();
                }
                // In the late runs up to four taps are still waiting, with two changes each, so 20
                // frames empty the queue.
                for (int frame = 0; frame < 20; ++frame) step();
                EXPECT_EQ(counts, expected);
            }
    usePlatform(former);
}
