/*
 * Takes a player into one world without a tap and notes how far it came. Each step starts the next
 * from an event: signing in leads to load(), the loaded game to play(), the played one to shown().
 * An error on the way, or too long a wait, goes to fail().
 */
#include "client/demo_game.h"
#include "app/backend/login_manager.h"
#include "app/play/player_hub_manager.h"
#include "bridge/native_library.h"
#include "engine_api/records.h"
#include "host/sandbox_manager.h"

namespace client {

using host::SandboxManager;

std::vector<std::string> demoWorlds() {
    std::vector<std::string> worlds;
    // The array ends with a null pointer. The names are copied into strings of their own.
    for (auto name = bridge::Entry("demoWorlds").call<native::TextArray>(); *name; ++name) worlds.emplace_back(*name);
    return worlds;
}

void DemoGame::onStart() {
    // Being static, it can be used in the lambda, which runs long after onStart() has returned.
    static constexpr double patience = 20;
    after(patience, [this] {
        if (!m_playing) fail(stage::format("nothing came for {0} seconds", patience));
    });

    app::PlayerHubManager::Instance()->onEndFlowEvent.add([this] { reached("the engine and its files are ready"); });
    app::LoginManager::Instance()->loginBase->onPostLogin.add({this, &DemoGame::load});
    const auto host = SandboxManager::instance();
    host->loadGameSuccessHandler.add({this, &DemoGame::play});
    host->playGameSuccessHandler.add({this, &DemoGame::shown});
    host->loadGameFailedHandler.add([this](const auto&) { fail("the engine could not load it"); });
    host->preloadFailedHandler.add([this](const auto&) { fail("the engine could not load what it needs"); });
    host->playGameFailedHandler.add([this](const auto&) { fail("the engine could not play it"); });
}

void DemoGame::load() {
    reached("a player is signed in");
    records::GameInfo game;
    // The world's name serves as all three.
    game.id = game.name = game.assetID = world;
    SandboxManager::instance()->PostLoadGame(std::move(game), false);
}

// Not before it is loaded: of two requests the engine hears that to play first.
void DemoGame::play(const host::SandboxEventLoadGameSuccess&) {
    reached(stage::format("the world \"{0}\" is loaded", world));
    records::PlayerHubRoomInfo room;
    room.roomID = "demo";
    const auto host = SandboxManager::instance();
    host->PostPlayGame(*host->gameInfo, std::move(room));
}

void DemoGame::shown(const host::SandboxEventPlayGameSuccess&) {
    m_playing = true;
    reached("it is played");
}

void DemoGame::fail(std::string reason) {
    // Only the first reason is kept: when loading fails, the wait that runs out later does not
    // hide it.
    if (m_failure.empty()) m_failure = std::move(reason);
}

} // namespace client
