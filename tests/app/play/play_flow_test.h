// The whole way from a tap in the hub to the game and back: the first scene with a signed-in player, a stand-in engine
// and the demo's backend. What the client asks of them and tells the host shell is written down in order.
#pragma once
#include "app/backend/ping_manager.h"
#include "app/backend/start.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/start.h"
#include "app/screens/custom_teleport_loading_image.h"
#include "app/social/message_manager.h"
#include "app/social/web/ui_login.h"
#include "client/demo/backend.h"
#include "host/sandbox_test.h"
#include "render_host/textures/platform_texture_container.h"
#include "stage/net/http.h"

class PlayFlowTest : public SandboxTest {
protected:
    PlayFlowTest() {
        ::app::startBackend(app);
        ::app::startPlay(app);
        platform.clock.setRealTime(1000);
        backend.rooms.games = {{.id = "hill", .title = "Hill", .players = 2},
                               {.id = "cave", .title = "Cave"}, // its room has to be opened first
                               {.id = "boat", .title = "Boat", .players = 3, .seats = 3}};
        record();
        engine->leaveWorldsEmpty();
        startScene();
        shell.send("msg_native_init",
                   R"({"serverConfig":"{\"backend\":{\"apiSvr\":\"https://a.example/graphql\"}}","appLanguage":"en"})");
        step(3);
        shell.send("msg_native_login", R"({"token":"key","userInfo":{"userID":"ann","name":"Ann"},"svrInfo":{}})");
        step(3);
        engine->forgetCalls();
        // News of others and the network's quality are no part of it.
        ::app::MessageManager::Instance()->stopAll();
        ::app::UiLogin::Instance()->m_pingManager->OnLogout();
        backend.requests.clear();
        story();
    }

    // The player taps on a game in the hub.
    void tap(const std::string& message, const std::string& game, const std::string& more = {}) const {
        shell.send("msg_native_" + message, R"({"gameInfo":{"id":")" + game + R"(","assetID":")" + game +
                                                R"(-map","assetInfo":{"archiveVersion":94}})" + more + "}");
    }
    void tapTeamGame(const char* game) const { tap("play_team_game", game); }
    void tapSquadGame(const char* game) const { tap("play_squad", game, R"(,"squadID":"s1")"); }
    // The player answers a dialog of the host shell, or leaves with the back key.
    void leave() const { engine->askToLeave(); }

    // All others come to the flow as events.
    template <class Event> static void ask(const std::function<void(Event&)>& fill = {}) {
        const auto event = std::make_shared<Event>();
        if (fill) fill(*event);
        machine().receiveEvent(event);
    }
    template <class Event> static void play(const char* id) {
        ask<Event>([id](Event& event) { event.gameInfo = client::Game{.id = id}.info(); });
    }
    static records::RoomInfo room(const char* id) {
        const records::GameInfo game = client::Game{.id = id}.info();
        records::RoomGameInfo played;
        played.gameID = game.id;
        played.assetID = game.assetID;
        return {stage::format("{0}-room", id), played};
    }
    static void join(const char* id) {
        ask<records::PlayGameWithRoomInfoEvent>([id](auto& event) { event.roomInfo = room(id); });
    }
    static void accept(const char* id) {
        ask<records::PlayInvitationGameEvent>([id](auto& event) {
            event.inviteList.emplace().roomID = room(id).roomID;
            event.inviteList->roomGameInfo.emplace().gameID = room(id).gameID;
            event.inviteList->roomGameInfo->assetID = room(id).assetID;
        });
    }
    static void cancel() { ask<records::CancelEvent>(); }

    // The engine shows a picture until the player is in another game.
    static void showTeleportImage() {
        const auto picture = stage::makeAsset<stage::Texture>(32, 16);
        picture->apply();
        render_host::PlatformTextureContainer::Instance().setTexture(-1, picture);
        foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kChangeTeleportImage, {1, -1});
    }
    static const stage::Ref<stage::SceneObject>& teleportImage() {
        return stage::findComponent<::app::CustomTeleportLoadingImage>()->CustomBgObject;
    }

    // Real time goes along.
    void wait(double seconds) {
        constexpr double frame = 0.05;
        for (const double end = platform.clock.time + seconds; platform.clock.time < end;) {
            platform.clock.setRealTime(platform.clock.realTime() + frame);
            app.step(frame);
            for (const auto& call : engine->calls())
                if (call.name == "quitCurrentGame") m_story.push_back("engine quitCurrentGame");
            engine->forgetCalls();
        }
    }
    // What happened since it was asked last.
    std::vector<std::string> story() { return std::exchange(m_story, {}); }
    // The same: the last thing that the host shell heard.
    std::string lastOfShell() {
        std::string last;
        for (const std::string& line : story())
            if (line.starts_with("shell ")) last = line;
        return last;
    }

    static ::app::PlayerHubManager& hub() { return *::app::PlayerHubManager::Instance(); }
    static ::app::PlayerHubPlayGame& machine() { return dynamic_cast<::app::PlayerHubPlayGame&>(*hub().playGameSM); }
    static ::app::ePlayGameStateEnum state() { return machine().currentState->stateEnum; }

    client::Backend& backend = client::playBackend(app);
    std::string engineGame; // that it was asked for last

private:
    void record() {
        platform.network = [this, network = platform.network](const stage::HttpRequest& request, auto answer) {
            network(request, answer);
            m_story.push_back("backend " + backend.requests.back());
        };
        engine->shell([this](const stage::Bytes& message) {
            const auto told = messageText(message);
            const auto json = stage::Json::parse(told.substr(told.find('{')));
            std::string line = "shell " + json["type"].as<std::string>();
            for (const char* text : {"code", "value"}) // of a dialog, of an error
                if (const auto& said = json["param"][text]; said.present() && line != "shell MsgGameRunning")
                    line += " " + said.as<std::string>();
            if (line != "shell MsgReportPlayIndeed") m_story.push_back(line); // reports are no part of it
        });
        // Of the messages only what the client thought of itself.
        engine->set(nullptr, "receiveFlatbuffer", [this](const standin::Arguments& arguments) {
            const auto sent = messageText({arguments[0].as<const unsigned char*>(), arguments[1].as<unsigned>()});
            if (sent.starts_with("sAsync")) m_story.push_back("engine " + sent.substr(0, sent.find(' ')));
            return nullptr;
        });
        for (const char* name : {"postLoadGame", "postPlayGameInRoom", "launchLocalGame", "cancelPlayGame"})
            engine->set(nullptr, name, [this, name](const standin::Arguments& arguments) {
                if (!arguments.empty()) engineGame = arguments[0].as<std::string>();
                m_story.push_back(std::string("engine ") + name + (arguments.empty() ? "" : " " + engineGame));
                return nullptr;
            });
    }

    std::vector<std::string> m_story;
};
