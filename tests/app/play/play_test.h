// The play flow in the first scene, between a stand-in engine and a backend that answers when the test says so.
#pragma once
#include "app/backend/login_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "bridge/sandbox_dll.h"
#include "host/sandbox_test.h"
#include "stage/net/http.h"

// Nothing is answered by itself: each request waits in questions until the test calls answer,
// refuse or lose for it.
class PlayTest : public SandboxTest, protected app::IPlayGameObserver {
protected:
    PlayTest() {
        platform.clock.setRealTime(1000);
        // Set before the scene starts, so that requests made during the start and the login are
        // caught as well.
        platform.network = [this](const stage::HttpRequest& request, auto answer) {
            const std::string query = stage::Json::parse(stage::asText(request.body))["query"].as<std::string>();
            // Cuts out the first field of the query: "mutation { leaveGameV1(x: 1) { code } }"
            // gives "leaveGameV1". Line breaks after the brace are skipped too.
            const std::size_t name = query.find_first_not_of(" \n", query.find('{') + 1);
            asked.push_back(query.substr(name, query.find_first_of("({ ", name) - name));
            questions.push_back({asked.back(), query, std::move(answer)});
        };
        startScene();
        engine::SandboxDLL::setPlayGameCallback([](int event, int argument, const char* game) {
            host::SandboxManager::instance()->OnPlayGameCallback(event, argument, game);
        });
        app::GraphQuery::setApiSvr("https://api.example.com/graph");
        app::LoginManager::Instance()->loginBase->onPostLogin();
        machine().RegisterObserver(this);
        // Forgets the names from the start, but their questions stay open. If a test asks for the
        // same name again, answer() serves the one from the start first.
        asked.clear();
    }

    static app::PlayerHubPlayGame& machine() {
        // Throws if another kind of state machine is installed.
        return dynamic_cast<app::PlayerHubPlayGame&>(*app::PlayerHubManager::Instance()->playGameSM);
    }
    static app::ePlayGameStateEnum state() { return machine().currentState->stateEnum; }

    template <class Event> static std::shared_ptr<Event> event() { return std::make_shared<Event>(); }
    static records::GameInfo game(const char* id) {
        records::GameInfo game;
        game.id = id;
        game.assetID = stage::format("asset of {0}", id);
        return game;
    }

    // What the backend says to the oldest question of that name: the value under its key, or an error.
    void answer(std::string_view name, std::string_view value, std::string_view more = "") {
        // The text in more follows the value directly and needs its own comma: name "a", value "1"
        // and more ",\"b\":2" give {"data":{"a":1,"b":2}}.
        reply(name, stage::format(R"({{"data":{{"{0}":{1}{2}}}}})", name, value, more));
    }
    void refuse(std::string_view name, std::string_view extensions = R"({"errcode":1006})") {
        reply(name, stage::format(R"({{"errors":[{{"message":"no","extensions":{0}}}]}})", extensions));
    }
    // Reports a failed connection, where refuse() delivers a proper reply that contains errors.
    void lose(std::string_view name) { take(name).answer({.failure = "no way"}), step(); }
    std::string question(std::string_view name) { return find(name)->text; }

    // Real time goes along.
    void pass(double seconds) {
        // Moves real time by one frame before each step, and ends once the clock's scene time has
        // advanced by the given seconds.
        for (const double end = platform.clock.time + seconds; platform.clock.time < end;) {
            platform.clock.setRealTime(platform.clock.realTime() + frame);
            step();
        }
    }

    std::vector<std::string> asked; // names, in order
    std::string seen;               // by the host shell

private:
    struct Question {
        std::string name, text;
        std::function<void(const stage::HttpResult&)> answer;
    };
    std::vector<Question>::iterator find(std::string_view name) {
        const auto found = std::find_if(questions.begin(), questions.end(), [&](auto& one) { return one.name == name; });
        // A question that was not asked ends the test here with its name.
        if (found == questions.end()) throw stage::NotFound(stage::format("nobody asks for {0}", name));
        return found;
    }
    Question take(std::string_view name) {
        const auto found = find(name);
        // Copied and erased before the answer is given, because the answer may trigger new
        // requests, which are added to the same vector.
        const Question taken = *found;
        questions.erase(found);
        return taken;
    }
    void reply(std::string_view name, std::string_view body) {
        stage::HttpResult result{.status = 200};
        stage::append(result.body, stage::asBytes(body));
        take(name).answer(result);
        step();
    }

    void CloseNativeInvitationPlayGame() override { seen += "invitation over;"; }
    void CloseNativePlayGame() override { seen += "home;"; }
    void CloseNativePlayGameStayInGameDetail() override { seen += "stop;"; }
    // Notes "start;" whether the engine is to be shown or hidden.
    void ShowEngine(bool) override { seen += "start;"; }

    std::vector<Question> questions;
};
