// The demo's people, who write to somebody that plays himself. The number names what chance makes of them.
#include "app/social/game_quit_menu.h"
#include "app/social/notifications.h"
#include "client/demo/company.h"
#include "hub.h"
#include "settings/runtime_value.h"
#include <gmock/gmock.h>

namespace {

using client::People;
using testing::IsEmpty;
using testing::StartsWith;

// The parameter seeds the chance behind what people do, so a test runs through several fixed
// courses of events. What it expects has to hold for all of them, hence ranges of times and counts
// instead of exact ones.
class Company : public Hub, public testing::WithParamInterface<int> {
protected:
    Company() {
        client::addCompany(guest->phone)->chance = stage::Random(std::uint64_t(GetParam()));
        engine->leaveWorldsEmpty();
        EXPECT_EQ(enter("windmill"), "");
    }

    // The time counts from the start of the watch, not from that of the app.
    struct Sign {
        double time;
        std::string what;
    };
    // What others want of the player within that time. Invitations get a no.
    std::vector<Sign> signsOfLife(double seconds) {
        // Looks at the app once after every app.step(1) and compares with what was there before
        // it. Two chat lines in one step therefore give one sign, with the last of them.
        std::vector<Sign> signs;
        const double start = platform.clock.time;
        const auto note = [&](const std::string& what) { signs.push_back({platform.clock.time - start, what}); };
        std::string lines = chat().text();
        while (platform.clock.time < start + seconds) {
            const bool wasWanted = app::GameQuitMenu::m_isInvited();
            app.step(1);
            // exchange hands back the old text while lines already holds the new one. The last
            // line is noted: from "A: x\nB: y" it is "B: y", and without a line break rfind gives
            // npos, which plus 1 is 0, so the whole text.
            if (std::exchange(lines, chat().text()) != lines) note(lines.substr(lines.rfind('\n') + 1));
            // An invitation to a squad may stay for many steps, so it counts in the step in which
            // it appears.
            if (app::GameQuitMenu::m_isInvited() && !wasWanted) note("squad");
            if (const auto invitation = stage::findComponent<app::NotificationDialog>()) {
                note("invitation");
                // Without the refusal the same dialog would be found, and noted, again in the next
                // step.
                invitation->OnNopeGame({});
            }
        }
        return signs;
    }
    static std::vector<std::string> whatOf(const std::vector<Sign>& signs) {
        std::vector<std::string> all;
        for (const Sign& sign : signs) all.push_back(sign.what);
        return all;
    }
    client::Chat& chat() const { return *guest->phone->chat; }
};

TEST_P(Company, ComesNowAndThen) {
    const auto signs = signsOfLife(2400);
    ASSERT_FALSE(signs.empty());
    EXPECT_GT(signs[0].time, 45);
    EXPECT_LT(signs[0].time, 90);
    // That is 6 to 19 signs, or on average one in about 126 to 400 seconds.
    EXPECT_GT(signs.size(), 5u);
    EXPECT_LT(signs.size(), 20u);
    for (std::size_t i = 1; i < signs.size(); ++i)
        EXPECT_GE(signs[i].time - signs[i - 1].time, 5) << signs[i - 1].what << " / " << signs[i].what;
}

// People keep quiet while the menu is open and while the chat is, and come back once both are
// gone.
TEST_P(Company, LetsThePlayerDoWhatHeDoes) {
    app::UIMenu::instance()->triggerMenu();
    // In ComesNowAndThen the first sign is there before 90, so 400 without one is no accident.
    EXPECT_THAT(signsOfLife(400), IsEmpty());
    app::UIMenu::instance()->triggerMenu();
    step(2);
    tap(&chat().button()->rect());
    // No line break at the end: the words stay in the field, unsent, and the chat stays open.
    platform.input.type("Wait, I");
    step(2);
    EXPECT_THAT(signsOfLife(400), IsEmpty());
    EXPECT_TRUE(chat().isOpen());
    for (int times = 0; times < 2; ++times) guest->phone->goBack(), step(2); // the keyboard, then the chat
    EXPECT_FALSE(chat().isOpen());

    tap(&chat().button()->rect());
    app::UIMenu::instance()->triggerMenu(); // over the chat
    step(2);
    guest->phone->goBack();
    step(2);
    EXPECT_FALSE(stage::findComponent<app::GameQuitMenu>());
    // One step back was enough for the people to be heard again, although the chat had been opened
    // before the menu. A chat that still counted as open would keep them silent here.
    EXPECT_FALSE(signsOfLife(400).empty());
}

TEST_P(Company, AnswersWhatThePlayerWritesAndWants) {
    step(3);
    tap(&chat().button()->rect());
    // Both line breaks come in one piece of input, and still two lines have to be sent, with
    // nothing left in the field.
    platform.input.type("Hello, you!\nNice here.\n"); // in a long frame
    step(3);
    EXPECT_EQ(chat().text(), "Player: Hello, you!\nPlayer: Nice here.");
    EXPECT_EQ(chat().field()->text(), "");
    EXPECT_TRUE(chat().field()->editing());
    // Two lines written together get one answer, not two.
    EXPECT_EQ(signsOfLife(10).size(), 1u);
    guest->phone->goBack(), guest->phone->goBack();

    People& people = backend.people;
    // Finds without a check, so the id has to be that of somebody in people.all.
    const auto person = [&](const char* id) -> client::Person& {
        return *std::ranges::find(people.all, id, &client::Person::id);
    };
    // The backend is asked directly, as if the client had sent these requests. One line from each
    // of two people has to follow, in whichever order chance gives, and no other sign beside them.
    people.answer("inviteMembers", stage::Json::parse(R"({"input": {"userIDList": ["12"]}})"));
    people.answer("sendFriendRequest", stage::Json::parse(R"({"targetUserID": "20"})"));
    EXPECT_THAT(whatOf(signsOfLife(25)), testing::UnorderedElementsAre(StartsWith("Priya: "), StartsWith("Mateo: ")));
    EXPECT_EQ(people.gameOf(person("12")), "windmill");
    EXPECT_TRUE(person("20").isFriend);

    tap(&chat().button()->rect());
    // He leaves before the answer is due, so it is still pending when the next game begins.
    platform.input.type("See you!\n");
    step(2);
    guest->phone->goBack(), guest->phone->goBack();
    leave();
    EXPECT_EQ(enter("market"), "");
    step();
    EXPECT_EQ(chat().text(), "") << "what was said stays in its game";
    EXPECT_THAT(signsOfLife(8), IsEmpty()) << "and nobody answers it here";
}

TEST_F(Hub, ShowsTheChatInItsPlaceFromTheFirstPicture) {
    client::addCompany(guest->phone);
    engine->leaveWorldsEmpty();
    EXPECT_EQ(enter("windmill"), "");
    const auto placeOf = [](const stage::Ref<stage::Button>& button) {
        return button->object()->component<stage::RectTransform>()->anchoredPosition();
    };
    const auto button = guest->phone->chat->button();
    // stepUntil looks before it steps, so the place is compared in the very frame in which the
    // button first shows. A button that moved there one frame later would fail.
    EXPECT_TRUE(stepUntil([&] { return button->object()->active(); }, 3));
    EXPECT_LT(distance(placeOf(button), placeOf(app::UIMenu::instance()->chatPanelButton)), 0.01f);
}

TEST_F(Hub, ShowsTheEndOfALongTalkWithRoomForAnAnswer) {
    client::addCompany(guest->phone);
    engine->leaveWorldsEmpty();
    EXPECT_EQ(enter("windmill"), "");
    step();
    client::Chat& chat = *guest->phone->chat;
    std::string words, letters, emoji;
    // Three kinds of long text, 80 times each: one with spaces to break at, one with none, and one
    // whose signs consist of several code points that belong together.
    for (int i = 0; i < 80; ++i) words += "some words", letters += "abcdefghij", emoji += "🌊👨‍👩‍👧x";
    for (const std::string& line : {words, letters, emoji}) {
        chat.close();
        chat.add("Mira: " + line);
        chat.add("Mateo: What?");
        chat.button()->clicked();
        for (const stage::Int2 size : {stage::Int2{640, 360}, {360, 640}, {780, 360}}) {
            // Cut by bytes: the first two emoji take four each, so eight end between two code
            // points.
            SCOPED_TRACE(stage::format("{0} x {1}: {2}", size.x, size.y, line.substr(0, 8)));
            platform.screen.resize(size);
            step(3);
            const auto panel = chat.field()->object()->parent()->component<stage::RectTransform>();
            const float bottom = panel->worldCorners()[0].y;
            // The panel has to start in the lowest eighth of the screen: below 45 at a height of
            // 360, below 80 at 640.
            EXPECT_TRUE(bottom >= 0 && bottom < float(size.y) / 8) << bottom;
            EXPECT_THAT(chat.text(), testing::EndsWith("\nMateo: What?"));
        }
    }
}

TEST_F(Hub, ShowsTheGamesAsSoonAsOneHasEndedAndNoChatOnThem) {
    client::addCompany(guest->phone);
    engine->leaveWorldsEmpty();
    EXPECT_EQ(enter("windmill"), "");
    constexpr int playing = 9;
    engine->post(standin::PlayEvent{playing});
    step(5);
    EXPECT_TRUE(guest->plays()) << "it has only begun anew";
    guest->leave();
    ASSERT_TRUE(stepUntil([] { return !settings::runtimeValue().isRunning(); }));
    // The first look comes before any further step, in the frame in which the game has ended. A
    // single frame with the wrong view or with the chat would be caught.
    for (int frame = 0; frame < 5; ++frame, step()) {
        SCOPED_TRACE(frame);
        EXPECT_EQ(guest->phone->page->view(), client::HubPage::View::games);
        EXPECT_FALSE(guest->phone->chat->button()->object()->active());
    }
    EXPECT_TRUE(inHub());
}

TEST_P(Company, GoesHomeAfterAVisitHoweverOftenItWasWanted) {
    People& people = backend.people;
    // Hides the fixture's guest: in this test the name means person 20, who comes to visit.
    const client::Person& guest = *std::ranges::find(people.all, "20", &client::Person::id);
    // Kept as a copy, as plays() gives another game during the visit.
    const std::string home = guest.plays();
    // The same id twice. If the second invitation noted windmill as the place to return to, he
    // would stay there for good.
    people.answer("inviteMembers", stage::Json::parse(R"({"input": {"userIDList": ["20", "20"]}})"));
    signsOfLife(25);
    EXPECT_EQ(guest.plays(), "windmill");
    signsOfLife(800);
    EXPECT_EQ(guest.plays(), home);
}

TEST_P(Company, KeepsWhoPlaysAlongWhenOthersComeOrAreFriends) {
    People& people = backend.people;
    // Asks the backend as the menu of a game would. The order of the list is not relied on, so it
    // is compared unordered.
    const auto players = [&] {
        std::vector<std::string> ids;
        const stage::Json all = people.answer("userListInGame", stage::Json::parse(R"({"gameID": "windmill"})"));
        for (const stage::Json& each : all.items()) ids.push_back(client::textOf(each["userID"]));
        return ids;
    };
    auto expected = players();
    // Takes somebody who plays here already, so the list must not be empty. Becoming a friend may
    // neither remove nor double him, and the newcomer may not take anyone's place.
    people.answer("sendFriendRequest", stage::Json::object({{"targetUserID", expected.back()}}));
    people.answer("inviteMembers", stage::Json::parse(R"({"input": {"userIDList": ["12"]}})"));
    signsOfLife(25);
    expected.push_back("12");
    EXPECT_THAT(players(), testing::UnorderedElementsAreArray(expected));
}

TEST_P(Company, StaysAwayForLongOnceRefused) {
    People& people = backend.people;
    for (const client::Person& each : people.all) {
        // These two are not refused, so there is still somebody to be heard from below.
        if (each.id == "1" || each.id == "4") continue;
        people.wantInSquad(each.id, 2);
        // The squad is named after the one who invites: for person 12 it is squad-of-12.
        people.answer("squadRejectInvite", stage::Json::object({{"squadID", "squad-of-" + each.id}}));
    }
    const auto signs = whatOf(signsOfLife(1700));
    EXPECT_FALSE(signs.empty());
    for (const std::string& sign : signs) EXPECT_TRUE(sign == "squad" || sign.starts_with("陈雨桐: ")) << sign;
}

// The upper end is left out: the seeds are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Seeds, Company, testing::Range(1, 4));

} // namespace
