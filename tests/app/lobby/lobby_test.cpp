// The way into the lobby against the demo's backend; the test tells what the engine would.
#include "app/backend/http_request_mgr.h"
#include "app/lobby/main_city_loader.h"
#include "app/lobby/main_city_menu.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/screens_test.h"
#include "settings/runtime_value.h"
#include "stage/net/http.h"
#include "support/random_play.h"
#include <gmock/gmock.h>

namespace {

using namespace ::app;
using client::Backend;
using host::eEventType;
using testing::ElementsAre;
using enum MainCityManager::eStates;
using eGameLoadState = MainCityManager::eGameLoadState;
using Requests = std::vector<std::string>;

class LobbyTest : public ScreensTest {
protected:
    LobbyTest() {
        lobby->OnLoginSuccess();
        backend.requests.clear();
    }

    void engineSays(eEventType type, int argument = 0) { lobby->OnPlayGameEvent(type, argument, backend.rooms.lobby); }
    void engineLoads() {
        engineSays(eEventType::kDownloadGameSuccess);
        engineSays(eEventType::kLoadGameSuccess);
    }
    void begin() {
        lobby->StartMainCity();
        step(12);
    }
    Requests requests() { return std::exchange(backend.requests, {}); }
    bool loaderShows(const stage::Ref<stage::SceneObject>& part) const {
        return loader->object()->activeSelf() && part->active();
    }
    void tryAgain() const {
        ASSERT_TRUE(loaderShows(loader->m_oneButton)) << nameOf(lobby->state());
        click(loader->m_oneButton->component<stage::Button>());
    }

    Backend& backend = stage::ofApp<Backend>();
    const stage::Ref<MainCityManager> lobby = addMainCity(app::GlobalGameobject::MenuCanvas()->object());
    const stage::Ref<MainCityLoader> loader = lobby->m_mainCityLoader;
};

TEST_F(LobbyTest, IsEnteredOnceItIsLoadedAndJoinedInEitherOrder) {
    const stage::Ref<stage::SceneObject> menu = lobby->m_mainCityMenu->object();
    for (const bool loadedFirst : {false, true}) {
        if (loadedFirst) backend.treat("joinMainCity", {.delay = 20 * frame});
        begin();
        EXPECT_EQ(requests(), (loadedFirst ? Requests{"mainCity", "playMainCity", "joinMainCity"}
                                           : Requests{"teamInfo", "mainCity", "playMainCity", "joinMainCity"}));
        EXPECT_EQ(lobby->state(), loadedFirst ? kJoinRequest : kJoinRequestSuccess);
        EXPECT_TRUE(loader->object()->activeSelf());
        engineLoads();
        step(20);
        EXPECT_EQ(lobby->gameLoadState(), eGameLoadState::kLoadingSuccess);
        EXPECT_EQ(lobby->state(), kPendingPlayMainCity);
        EXPECT_EQ(backend.rooms.seat(), backend.rooms.lobby);

        engineSays(eEventType::kPlayGameSuccess);
        EXPECT_EQ(lobby->state(), kPlaying);
        settings::runtimeValue().setRunning(true);
        EXPECT_TRUE(menu->activeSelf() && !loader->object()->activeSelf());
        settings::runtimeValue().setRunning(false);
        engineSays(eEventType::kQuitGame);
        EXPECT_EQ(lobby->state(), kStop);
        EXPECT_FALSE(menu->activeSelf() || loader->object()->activeSelf());
    }
}

TEST_F(LobbyTest, APlayerLeavesTheGameThatHeIsStillIn) {
    records::PlayTeamGameInput other;
    other.gameID = "windmill";
    other.privacy = records::PrivacyInfoWithEnum();
    GraphQuery::SendRequest<records::CommonPayload>(GraphQuery::CreatePlayTeamGame(other, ""), {});
    step(2);
    ASSERT_EQ(backend.rooms.seat(), "windmill");
    requests();
    begin();
    step(12);
    EXPECT_THAT(requests(), ElementsAre("teamInfo", "mainCity", "playMainCity", "joinMainCity", "leaveGameV1",
                                        "playMainCity", "joinMainCity"));
    EXPECT_EQ(lobby->state(), kJoinRequestSuccess);

    // It cannot be left: he may try again.
    lobby->OnLogout();
    backend.treat("joinMainCity", {.error = 1007});
    backend.treat("leaveGameV1", {.error = 500});
    begin();
    engineLoads();
    EXPECT_EQ(lobby->message, "This request is refused.");
    tryAgain();
    step(2);
    EXPECT_EQ(lobby->state(), kPendingPlayMainCity);
}

TEST_F(LobbyTest, TryingAgainGoesOnFromWhatFailed) {
    begin();
    lobby->OnLogout(); // the team is known
    requests();
    const struct {
        const char* request;
        Backend::Treatment treatment;
        std::string says;
        Requests again;
    } failures[] = {
        {"mainCity", {.cutOff = true}, "The network cannot be reached.", {"mainCity", "playMainCity", "joinMainCity"}},
        {"mainCity", {.error = 1003}, "This request is refused.", {"mainCity", "playMainCity", "joinMainCity"}},
        {"playMainCity",
         {.error = 1003},
         "The main city has no room for you now. This request is refused.",
         {"playMainCity", "joinMainCity"}},
        {"joinMainCity", {.error = 1003}, "This request is refused.", {"joinMainCity"}},
        {"joinMainCity", {.cutOff = true}, "The connection was cut off.", {"joinMainCity"}},
    };
    for (const auto& failure : failures) {
        SCOPED_TRACE(failure.says);
        backend.treat(failure.request, failure.treatment);
        begin();
        engineLoads();
        EXPECT_EQ(lobby->state(), kRetry);
        EXPECT_EQ(loader->m_tips->text(), failure.says);
        EXPECT_TRUE(loaderShows(loader->m_tips->object()));
        requests();
        tryAgain();
        step(12);
        EXPECT_EQ(requests(), failure.again);
        engineLoads();
        EXPECT_EQ(lobby->state(), kPendingPlayMainCity);
        EXPECT_FALSE(loaderShows(loader->m_oneButton));
        lobby->OnLogout();
    }
}

TEST_F(LobbyTest, AFailingServerIsNotAskedAgain) {
    backend.treat("mainCity", {.error = 500});
    begin();
    requests();
    tryAgain();
    step(5);
    EXPECT_EQ(lobby->state(), kIdle);
    EXPECT_THAT(requests(), ElementsAre());
}

TEST_F(LobbyTest, AfterThreeTriesThereIsNoRoom) {
    for (int i = 0; i < MainCityManager::MAX_TRY_TIMES; ++i) backend.treat("playMainCity", {.error = 1003});
    begin();
    engineLoads();
    for (const std::size_t sent : {1, 1, 0, 2}) {
        requests();
        tryAgain();
        step(5);
        EXPECT_EQ(requests().size(), sent);
    }
    EXPECT_EQ(lobby->state(), kPendingPlayMainCity);
}

TEST_F(LobbyTest, TheGameIsLoadedAgainWhenThatFailed) {
    begin();
    for (const eEventType failure :
         {eEventType::kDownloadGameFailed, eEventType::kLoadGameFailed, eEventType::kPlayGameFailed}) {
        engineSays(eEventType::kDownloadGame, 80);
        engineSays(failure);
        EXPECT_EQ(lobby->state(), kRetry);
        step(2);
        tryAgain();
        step(12);
        EXPECT_EQ(lobby->gameLoadState(), eGameLoadState::kDownloading);
        EXPECT_EQ(lobby->downloadProgress, 0);
        EXPECT_EQ(loader->m_gameLoadTipes->text(), "Loading the game");
        EXPECT_EQ(lobby->state(), kJoinRequestSuccess);
    }
}

TEST_F(LobbyTest, IsLoadedAnewWhenItBecomesAnotherGame) {
    begin();
    engineLoads();
    step();
    lobby->StartMainCity();
    step(12);
    EXPECT_EQ(lobby->state(), kPendingPlayMainCity) << "it is the same";
    backend.rooms.lobby = "fair";
    begin();
    EXPECT_EQ(lobby->gameLoadState(), eGameLoadState::kDownloading);
    lobby->OnPlayGameEvent(eEventType::kLoadGameSuccess, 0, "market");
    EXPECT_EQ(lobby->state(), kJoinRequestSuccess) << "that was the former one";
    engineLoads();
    EXPECT_EQ(lobby->state(), kPendingPlayMainCity);
}

TEST_F(LobbyTest, GivesWayToTheGameOfTheTeam) {
    platform.network = [network = platform.network](const stage::HttpRequest& request, auto answer) {
        if (stage::asText(request.body).find("teamInfo") == std::string_view::npos) return network(request, answer);
        stage::HttpResult result{.status = 200};
        stage::append(
            result.body,
            stage::asBytes(R"({"data":{"teamInfo":{"gameInfo":{"gameID":"g1"},"roomInfo":{"roomID":"r"}}}})"));
        answer(result);
    };
    std::string heard;
    lobby->onReplaceGame.add([&](const records::PlayGameInfo& play) { heard += *play.gameInfo->gameID; });
    begin();
    EXPECT_EQ(heard, "g1");
    EXPECT_THAT(requests(), ElementsAre());
    EXPECT_FALSE(loader->object()->activeSelf());
}

TEST_F(LobbyTest, ALogoutEndsTheWay) {
    for (const int frames : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}) {
        lobby->OnLoginSuccess();
        lobby->StartMainCity();
        step(frames);
        lobby->OnLogout();
        requests();
        step(10);
        engineLoads();
        EXPECT_THAT(requests(), ElementsAre()) << frames;
        EXPECT_EQ(lobby->state(), kIdle);
        EXPECT_EQ(lobby->gameLoadState(), eGameLoadState::kIdle);
        EXPECT_FALSE(loader->object()->activeSelf());
    }
}

TEST_F(LobbyTest, TheLoaderTellsHowFarTheDownloadIs) {
    begin();
    engineSays(eEventType::kDownloadGame, 37);
    step();
    EXPECT_FLOAT_EQ(loader->m_downloadProgress->value(), 0.37f);
    EXPECT_EQ(loader->m_downloadingTip->text(), "Downloading 37%");
}

TEST_F(LobbyTest, TheBackgroundCoversEveryScreen) {
    begin();
    for (const stage::Int2 size : {stage::Int2{1560, 720}, {720, 1560}, {1024, 768}, {2400, 1080}}) {
        platform.screen.resize(size);
        step(2);
        const auto corners = loader->m_bgRaw->rect().worldCorners(),
                   screen = loader->object()->component<stage::RectTransform>()->worldCorners();
        constexpr float edge = 0.01f;
        EXPECT_TRUE(corners[0].x <= screen[0].x + edge && corners[0].y <= screen[0].y + edge);
        EXPECT_TRUE(corners[2].x >= screen[2].x - edge && corners[2].y >= screen[2].y - edge);
    }
}

// A player who never waits, an engine and a backend that fail. When they behave again, he gets in.
class RandomWay : public LobbyTest, public testing::WithParamInterface<unsigned>, protected RandomPlay {
protected:
    RandomWay() : RandomPlay(GetParam()) {}

    void act() {
        switch (below(6)) {
        case 0:
            lobby->OnLogout();
            lobby->OnLoginSuccess();
            break;
        case 1:
            lobby->StartMainCity();
            break;
        case 2:
            backend.treat(pick({"teamInfo", "mainCity", "playMainCity", "joinMainCity", "leaveGameV1"}),
                          pick<Backend::Treatment>(
                              {{.delay = 0.2}, {.lost = true}, {.cutOff = true}, {.error = 1007}, {.error = 500}}));
            break;
        case 3:
            click(loader->m_oneButton->component<stage::Button>());
            break;
        default:
            engineSays(eEventType(below(12)), below(101));
            break;
        }
    }
    void expectOneMind() const {
        const bool waits = lobby->state() != kPlaying && lobby->state() != kStop && lobby->state() != kIdle;
        if (waits) EXPECT_TRUE(loader->object()->activeSelf()) << nameOf(lobby->state());
        if (loader->object()->activeSelf())
            EXPECT_EQ(loader->m_oneButton->activeSelf(), lobby->state() == kRetry) << nameOf(lobby->state());
        EXPECT_FALSE(loader->m_oneButton->activeSelf() && loader->m_textLoading->object()->activeSelf());
    }
};

TEST_P(RandomWay, LeadsIntoTheLobbyInTheEnd) {
    for (int round = 0; round < 60; ++round) {
        for (int i = 0; i < 15; ++i) {
            act();
            expectOneMind();
            step(below(4));
        }
        backend.treatWell();
        engineSays(eEventType::kQuitGame); // it may have said that he plays before he had a seat
        for (int i = 0; i < 10 && lobby->state() != kPlaying; ++i) {
            for (double waited = 0; waited <= ::app::HttpRequestMgr::timeOut; waited += 0.5) app.step(0.5);
            if (lobby->state() == kIdle || lobby->state() == kStop) lobby->StartMainCity();
            if (lobby->state() == kRetry) tryAgain();
            step(20);
            if (lobby->gameLoadState() != eGameLoadState::kLoadingSuccess) engineLoads();
            if (lobby->state() == kPendingPlayMainCity) engineSays(eEventType::kPlayGameSuccess);
        }
        ASSERT_EQ(lobby->state(), kPlaying) << nameOf(lobby->gameLoadState());
        ASSERT_EQ(backend.rooms.seat(), backend.rooms.lobby);
        expectOneMind();
        if (HasFailure()) return;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomWay, testing::Range(1u, 5u));

} // namespace
