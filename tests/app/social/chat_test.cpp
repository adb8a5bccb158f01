// Lines from the chat service's own thread, in the game and in the engine.
#include "app/screens/screen_orientation_controller.h"
#include "app/social/message_preview.h"
#include "app/social/ui_menu.h"
#include "host/sandbox_manager.h"
#include "social_test.h"
#include "stage/ui/event_system.h"
#include <thread>

using namespace app;
using testing::ElementsAre;

namespace {

class Chat : public SocialTest {
protected:
    Chat() {
        run(true);
        platform.facts.platform = stage::PlatformKind::iOS;
        step(2);
        IMManager::Instance()->Connect();
    }

    // game_extra is text that holds JSON of its own, hence the inner write(). The id has 64 bits,
    // because one of the lines below goes beyond 32.
    static std::string line(std::int64_t id, const char* sender, const char* content, int type = 1) {
        return stage::Json::object({{"id", id},
                                    {"msg_type", 1},
                                    {"content_type", type},
                                    {"content", content},
                                    {"game_extra", stage::Json::object({{"strID", sender}}).write()}})
            .write();
    }
    // Comes in through the chat library's entry, found by its name, and not by a call to
    // IMManager, so the way from the service into the game is tested as well.
    static void receive(std::uint32_t type, const std::string& json) {
        static constinit bridge::Entry entry{engine::ChatService::library, "receiveChat"};
        entry.call<void>(type, json.c_str());
    }
    static std::vector<std::string> shown() {
        std::vector<std::string> shown;
        for (const auto& line : MessagePreview::instance()->m_content->componentsBelow<MessageItem>())
            shown.push_back(line->m_text->text());
        return shown;
    }
    // Yields before each frame to give the other thread a chance to run. After 2000 frames it
    // gives up, and the last look at the condition still counts what the final frame brought.
    bool stepUntil(const std::function<bool()>& over) {
        for (int i = 0; i < 2000 && !over(); ++i) {
            std::this_thread::yield();
            step();
        }
        return over();
    }
};

} // namespace

TEST_F(Chat, ReachesGameAndEngineFromAThreadOfItsOwn) {
    engine->forgetCalls();
    // Six messages go in and five lines come out: what is no JSON is dropped and does not hold up
    // the rest.
    receive(1, "no JSON");
    receive(1, line(7, "2", "hello \xF0\x9F\x98\x80"));
    receive(1, line(8, "2", "", IMManager::msg_voice));
    receive(1, line(9, "1", "it is me"));
    // 2 to the 50th does not fit into 32 bits. The next id is 10 again, and the lines still stand
    // in the order they came in, not in that of their ids.
    receive(1, line(std::int64_t(1) << 50, "2", "to the squad"));
    receive(1, line(10, "2", "welcome", IMManager::msg_system));
    ASSERT_TRUE(stepUntil([] { return shown().size() == 5; }));
    EXPECT_THAT(shown(), ElementsAre("hello [emoji]", "[voice]", "it is me", "to the squad", "welcome"));
    step(2);
    std::vector<std::string> told;
    for (const auto& call : engine->calls())
        if (call.name == "getMessageFromIM") told.push_back(call.text);
    // Three of the five lines go on to the engine; the player's own and the one to the squad are
    // not among them.
    EXPECT_THAT(told, ElementsAre(testing::HasSubstr("hello [emoji]"), testing::HasSubstr("[voice]"),
                                  testing::HasSubstr("system")));
}

TEST_F(Chat, KeepsTheLastFiftyLinesOfItsGame) {
    const auto preview = MessagePreview::instance();
    for (int i = 1; i <= 60; ++i)
        preview->AddNewMessage("", stage::format("{0}", i) + std::string(std::size_t(i) * 3, 'w'), 1, false);
    EXPECT_EQ(shown().size(), 50u);
    EXPECT_TRUE(shown()[0].starts_with("11w"));
    float height = 0;
    for (const auto& line : preview->m_content->componentsBelow<MessageItem>()) height += line->getHeight();
    // Were the height of a dropped line still counted, the content would be taller than its fifty
    // lines.
    EXPECT_FLOAT_EQ(preview->m_content->component<stage::RectTransform>()->size().y, height);
    // The second tap comes 3 s after the first and starts the wait anew: 3 s later the background
    // is still there, 2.1 s after that it is gone. So it closes between 3 and 5.1 s after the last
    // tap.
    preview->OnAreaClicked();
    step(int(3 / frame));
    preview->OnAreaClicked();
    step(int(3 / frame));
    EXPECT_TRUE(preview->m_background->activeSelf());
    step(int(2.1 / frame));
    EXPECT_FALSE(preview->m_background->activeSelf());

    const auto menu = app::UIMenu::instance();
    const auto width = [&] { return menu->chatPanelButton->object()->component<stage::RectTransform>()->size().x; };
    const float before = width();
    for (int time = 0; time < 2; ++time) preview->OnHideButtonClicked();
    EXPECT_EQ(width(), 2 * before);
    menu->chatRootExtendButton->clicked();
    EXPECT_EQ(width(), before);
    preview->OnHideButtonClicked();
    run(false);
    step(2);
    EXPECT_TRUE(shown().empty());
    run(true);
    step(2);
    EXPECT_EQ(width(), before) << "nothing is folded away in the next game";
    preview->OnHideButtonClicked();
    preview->AddNewMessage("", "hello", 1, false); // the first line of a game brings it back
    EXPECT_TRUE(preview->m_previewArea->activeSelf());
    EXPECT_EQ(width(), before);
}

TEST_F(Chat, EndsWithItsGameThoughTheNextOneBeginsAtOnce) {
    MessagePreview::instance()->AddNewMessage("", "hello", 1, false);
    // No frame passes between the two calls, so the lines must go with the change itself and not
    // with a later look at whether a game runs.
    run(false);
    run(true);
    EXPECT_TRUE(shown().empty());
}

TEST_F(Chat, LeavesTheGameWhatItDoesNotCover) {
    const auto preview = MessagePreview::instance();
    const auto takes = [&](stage::Vector2 place) {
        return std::ranges::any_of(stage::EventSystem::current()->raycast(place), [&](const auto& hit) {
            return hit.object->template componentAbove<MessagePreview>() == preview;
        });
    };
    const auto cornersOf = [](const stage::Component& part) {
        return part.object()->component<stage::RectTransform>()->worldCorners();
    };
    for (const stage::Int2 screen : {stage::Int2{320, 180}, {180, 390}, {180, 200}}) {
        platform.screen.resize(screen);
        preview->ClearMessages();
        preview->AddNewMessage("", "hello", 1, false);
        step(2);
        const auto line = preview->m_content->componentBelow<MessageItem>();
        const auto corners = cornersOf(*line);
        // Corners 0 and 2 lie opposite each other. A step of one whole size from the middle ends
        // half a line outside the edge, at the right, above and below, where touches belong to the
        // game.
        const stage::Vector2 middle = (corners[0] + corners[2]).xy() / 2, size = (corners[2] - corners[0]).xy();
        EXPECT_TRUE(takes(middle));
        for (const auto phase : {stage::TouchPhase::began, stage::TouchPhase::ended}) {
            platform.input.touch({.position = middle, .phase = phase});
            step();
        }
        EXPECT_TRUE(preview->m_background->active()) << "he wants to read back";
        preview->OnScreenMaskButtonClicked();
        for (const stage::Vector2 way : {stage::Vector2{1, 0}, {0, 1}, {0, -1}})
            EXPECT_FALSE(takes(middle + way * size)) << way.x << way.y;

        // A word of 200 letters has no space to break at, and must still end within the screen.
        preview->AddNewMessage("", std::string(200, 'w'), 1, false);
        step(2);
        for (const auto& shown : preview->m_content->componentsBelow<MessageItem>())
            EXPECT_LE(cornersOf(*shown)[2].x, float(screen.x));
    }
}

TEST_F(Chat, GivesTheScreenBackAsTheGameWantsIt) {
    using enum stage::Orientation;
    using enum host::eScreenOrientation;
    using enum stage::PlatformKind;
    const struct {
        stage::PlatformKind phone;
        host::eScreenOrientation wanted;
        const char* chat;
        stage::Orientation closed, turned; // once the phone is held the other way round
    } cases[]{
        {iOS, kSensor, "Portrait", landscapeLeft, landscapeLeft}, // it turns by itself there
        {desktop, kPortrait, "Portrait", portrait, portrait},
        {desktop, kLandscapeRight, "Portrait", landscapeRight, landscapeRight},
        {desktop, kLandscapeSensor, "Portrait", landscapeLeft, landscapeRight},
        {desktop, kLandscapeSensor, "LandscapeRight", landscapeLeft, landscapeRight},
        {desktop, kSensor, "Portrait", landscapeLeft, landscapeRight},
    };
    const auto hold = [&](stage::Orientation held) {
        platform.screen.hold(held);
        step(3);
        return platform.screen.orientation();
    };
    for (const auto& [phone, wanted, chat, closed, turned] : cases) {
        SCOPED_TRACE(int(wanted));
        platform.facts.platform = phone;
        ScreenOrientationController::Instance()->SetLandscapeOrientation(); // on the way in
        host::SandboxManager::instance()->playGameSuccessHandler(
            {host::eEventType::kPlayGameSuccess, "game", int(wanted)});
        hold(landscapeRight);
        // The phone is turned to the left while the chat is open. With kLandscapeSensor and a chat
        // that asked for LandscapeRight, the screen must be landscapeLeft after closing, so
        // neither the chat's wish nor the hold from before remains.
        IMManager::screenRotate(chat);
        hold(landscapeLeft);
        IMManager::callbackHandler(IMManager::callback_closeUI, "{}");
        EXPECT_EQ(hold(landscapeLeft), closed);
        EXPECT_EQ(hold(landscapeRight), turned);
    }
}
