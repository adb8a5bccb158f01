// A player who does anything at any time, while others write to him and the network comes and goes. Afterwards he must
// find his way back to the page of games, and play. The number names the player.
#include "app/shell/native_dialog_helper.h"
#include "app/social/notifications.h"
#include "app/social/quit_dialogs.h"
#include "hub.h"
#include "quality/device_quality_mgr.h"
#include "render_host/objects/rendering_object.h"
#include "stage/net/http.h"
#include "support/log_recorder.h"
#include "support/random_play.h"
#include <gmock/gmock.h>

namespace {

using enum records::InviteType;

// Drives the client with input drawn at random: act() picks one deed, which may touch the screen,
// press back, cut the network or send a message from another player. comeToRest() ends whatever is
// still going on and answers the open questions until the hub is free again. The parameter seeds
// each run, so one that failed can be played again by its number.
class RandomFingers : public Hub, public testing::WithParamInterface<unsigned>, protected RandomPlay {
protected:
    RandomFingers() {
        random.seed(GetParam());
        // With seeds 1 to 3, the first and the third play on a phone with a notch, the second on
        // one without.
        if (GetParam() % 2) guest->phone->handset->addNotch();
        // The old handler is copied into the capture before the new one takes its place, so this
        // one wraps it and does not call itself. It reads online at each request, so act() can cut
        // the network in the midst of a game.
        platform.network = [this, backend = platform.network](const stage::HttpRequest& request, auto answer) {
            online ? backend(request, answer) : answer({.failure = "There is no network."});
        };
    }

    // Keeps the order that a real finger keeps: one that is up can only begin, one that is down
    // moves or ends with even chances. The place is drawn anew each time, so a move may leap
    // across the screen.
    void touch(int finger, stage::Vector2 place) {
        const auto phase = !down[finger] ? stage::TouchPhase::began
                           : below(2)    ? stage::TouchPhase::moved
                                         : stage::TouchPhase::ended;
        down[finger] = phase != stage::TouchPhase::ended;
        platform.input.touch({.position = place, .phase = phase, .fingerId = finger});
    }
    void touchAnything() {
        const stage::Int2 screen = platform.screen.size();
        touch(below(3), {float(below(std::size_t(screen.x))), float(below(std::size_t(screen.y)))});
    }
    void tapAControl() {
        const auto controls = stage::findComponents<stage::Selectable>();
        if (controls.empty()) return;
        // Corners 0 and 2 lie opposite each other, so half their sum is the middle: (100, 40) and
        // (300, 80) give (200, 60).
        const auto corners = pick(controls)->rect().worldCorners();
        const stage::Vector2 middle = ((corners[0] + corners[2]) / 2).xy();
        // Finger 3 is none of those in down, so a tap can come while touchAnything() still holds
        // others on the screen.
        platform.input.touch({.position = middle, .fingerId = 3});
        platform.input.touch({.position = middle, .phase = stage::TouchPhase::ended, .fingerId = 3});
    }
    void pressBack() {
        platform.input.press(stage::Key::escape);
        platform.input.release(stage::Key::escape);
    }
    void putAside(bool aside) {
        app.setFocused(!aside);
        app.setPaused(aside);
    }
    void hearOfOthers() {
        client::People& people = backend.people;
        // Both are drawn before the case is chosen, even where a case needs neither.
        const std::string &friendId = pick(people.all).id, &game = pick(guest->phone->games).id;
        switch (below(5)) {
        case 0:
            return people.invite(
                pick(std::array{TEAM_INVITATION, ROOM_INVITATION, SQUAD_ROOM_INVITATION, HOMESTEAD_INVITATION}),
                friendId, game);
        case 1:
            return people.wantInSquad(friendId, 1 + below(4));
        case 2:
            return people.joinSquad(1 + below(4), game, friendId);
        case 3:
            return people.leaveSquad();
        default:
            return people.say("Maya: Who turns the sails?");
        }
    }
    // Games may want anything of the phone, at any time.
    void wantOfPhone() {
        const auto& host = engine->callbacks().ssMirelApi;
        void* const api = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
        switch (below(4)) {
        case 0:
            return app::NativeDialogHelper::showPlayerDialog(pick(backend.people.all).id);
        case 1:
            return host.requireMicrophonePermission(api);
        case 2:
            // The last argument runs from 0 to 29, so a knock without any length comes up, too.
            return host.playConstant(api, 1, 0.5f, float(below(30)));
        default:
            // Only the first bytes of a PNG, with no image behind them.
            return app::SandboxSDK::Instance()->save2Album(1, stage::asBytes("\x89PNG"), "picture");
        }
    }
    void changeSettings() {
        guest->phone->speak(pick(std::array{"en", "zh_CN"}));
        quality::DeviceQualityMgr::Instance().setQualityLevel(quality::QualityLevel(below(5)), below(2));
    }

    // Of thirteen numbers, messages and touches have two each and taps on controls the last three,
    // 10 to 12. The rest have one each.
    void act() {
        switch (below(13)) {
        case 0:
            return pressBack();
        case 1:
            return guest->phone->handset->turn(pick(std::array{-180.f, -90.f, 20.f, 90.f}));
        case 2:
            return putAside(below(2));
        case 3:
            // Only 0 cuts the network, so it is there after two of three draws.
            online = below(3);
            return;
        case 4:
        case 5:
            return hearOfOthers();
        case 6:
            return changeSettings();
        case 7:
            return wantOfPhone();
        case 8:
        case 9:
            return touchAnything();
        default:
            return tapAControl();
        }
    }

    // Must start with the network back and the app in front, or the steps below would not bring
    // things to an end. Each of the ten rounds lets 40 times 0.2, that is 8 seconds, pass and then
    // answers one thing at most, as one answer may uncover the next question. At rest in the hub,
    // a round presses nothing.
    void comeToRest() {
        online = true;
        putAside(false);
        for (int finger = 0; finger < 3; ++finger)
            if (down[finger]) platform.input.touch({.phase = stage::TouchPhase::cancelled, .fingerId = finger});
        for (int tries = 0; tries < 10; ++tries) {
            for (int i = 0; i < 40; ++i) app.step(0.2); // longer than any message stays
            for (const auto& invitation : stage::findComponents<app::NotificationDialog>()) invitation->OnNopeGame({});
            // The phone's own question goes first, then the one about leaving the game. Back is
            // pressed only where neither is open.
            if (const auto allow = guest->phone->wishes->allow())
                tap(&allow->rect());
            else if (const auto question = stage::findComponent<app::QuitGameDialog>())
                tap(&question->m_positiveButton->rect());
            else if (!inHub() || guest->phone->page->messageButton() || guest->phone->card->isShown())
                pressBack();
        }
    }

    bool down[3]{}, online = true;
};

TEST_P(RandomFingers, FindTheirWayBack) {
    EXPECT_EQ(enter("windmill"), "");
    leave();
    comeToRest();
    // Begins after the first visit, so the check at the end reads only lines written from here on.
    const LogRecorder log;
    // Counted after a visit to a game and a rest, the same state in which it is compared at the
    // end. Counted earlier, it would miss what a first game leaves for good.
    const std::size_t shown = stage::findComponents<stage::Graphic>().size();
    EXPECT_EQ(enter("kiosk"), "");
    step(2);
    tap(&stage::findComponent<stage::InputField>()->rect());
    EXPECT_TRUE(guest->phone->keyboard->isShown());
    for (int frame = 0; frame < 200; ++frame) {
        // None, one or two deeds fall between two frames. With frames of 0.02 to 0.3 seconds, the
        // 200 of them last between 4 and 60 seconds.
        for (int acts = below(3); acts > 0; --acts) act();
        app.step(pick(std::array{0.02, 0.1, 0.3}));
    }
    comeToRest();
    EXPECT_TRUE(inHub());
    EXPECT_EQ(stage::findComponents<stage::Graphic>().size(), shown) << "something lies over the page";
    EXPECT_TRUE(render_host::RenderObjects().empty());
    EXPECT_EQ(enter("windmill"), "");
    leave();
    for (const std::string& line : log.lines) EXPECT_TRUE(std::isdigit(line[0])) << line; // else an exception
}

// The end of the range is left out: the seeds are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomFingers, testing::Range(1u, 4u));

} // namespace
