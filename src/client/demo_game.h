// Plays one of the engine's demo worlds as soon as a player is signed in. A hub of games would ask for the same.
#pragma once
#include "host/sandbox_events.h"
#include "stage/core/event.h"
#include "stage/scene/script.h"

namespace client {

// None where the engine has none. Without an engine a not-found error.
std::vector<std::string> demoWorlds();

class DemoGame : public stage::Script {
public:
    std::string world;
    stage::Event<const std::string&> reached; // each station of the way, in a few words

    bool playing() const { return m_playing; }
    const std::string& failure() const { return m_failure; } // why the world will not come; empty while it may

    void onStart() override;

private:
    void load();
    void play(const host::SandboxEventLoadGameSuccess& event);
    void shown(const host::SandboxEventPlayGameSuccess& event);
    void fail(std::string reason);

    bool m_playing = false;
    std::string m_failure;
};

} // namespace client
