// The first scene with a player at the hub, and the demo's backend. What the play-game flow asks of backend and engine
// and tells the host shell is written down in order.
#pragma once
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/start.h"
#include "bindings/host_api/classes.h"
#include "client/demo/backend.h"
#include "host/sandbox_test.h"
#include "stage/net/http.h"

class PlayFlowTest : public SandboxTest {
protected:
    PlayFlowTest() {
        ::app::startPlay(app);
        backend.rooms.games = {{.id = "hill", .title = "Hill", .players = 2},
                               {.id = "cave", .title = "Cave"},
                               {.id = "boat", .title = "Boat", .players = 3, .seats = 3}};
        startScene();
        shell.send("msg_native_init",
                   R"({"serverConfig":"{\"backend\":{\"apiSvr\":\"https://a.example/graphql\"}}","appLanguage":"en"})");
        step(3);
        record();
    }

    // The player taps on a game in the hub.
    void tap(const char* message, const std::string& gameId, const std::string& more = {}) {
        shell.send(message, R"({"gameInfo":{"id":")" + gameId + R"(","assetID":")" + gameId +
                                R"(-map","assetInfo":{"archiveVersion":94}})" + more + "}");
    }
    void tapTeamGame(const char* gameId) { tap("msg_native_play_team_game", gameId); }
    // The player answers a dialog of the host shell, or leaves with the back key.
    void leave() { engine->askToLeave(); }

    void wait(double seconds) { step(int(seconds / frame)); }
    // What happened since it was asked last.
    std::vector<std::string> story() { return std::exchange(m_story, {}); }

    static ::app::PlayerHubManager& hub() { return *::app::PlayerHubManager::Instance(); }
    static ::app::PlayerHubPlayGame& machine() { return dynamic_cast<::app::PlayerHubPlayGame&>(*hub().playGameSM); }

    client::Backend& backend = client::playBackend(app);

private:
    void record() {
        platform.network = [this, network = platform.network](const stage::HttpRequest& request, auto answer) {
            network(request, answer);
            m_story.push_back("backend " + backend.requests.back());
        };
        engine->shell([this](const stage::Bytes& message) {
            const std::string text = messageText(message);
            m_story.push_back("shell " + text.substr(text.find('{')));
        });
        void* const api = engine::ssMirelApi::_instance().__Instance();
        for (const char* name : {"receiveFlatbuffer", "postLoadGame", "postPlayGameInRoom", "launchLocalGame",
                                 "postLANReconnectPlayGame", "cancelPlayGame", "quitCurrentGame"})
            engine->set(name == std::string("quitCurrentGame") ? api : nullptr, name,
                        [this, name](const standin::Arguments& arguments) {
                            note(name, arguments);
                            return nullptr;
                        });
    }
    // Of the messages only those that the client thought of itself.
    void note(const std::string& entry, const standin::Arguments& arguments) {
        std::string what = entry;
        if (entry == "receiveFlatbuffer") {
            what = messageText({arguments[0].as<const unsigned char*>(), arguments[1].as<unsigned>()});
            if (!what.starts_with("sAsync")) return;
        } else if (!arguments.empty())
            what += " " + arguments[0].as<std::string>();
        m_story.push_back("engine " + what);
    }

    std::vector<std::string> m_story;
};
