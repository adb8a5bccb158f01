// The state behind the scene: its roots, who takes part in which pass, what waits, and what is still to be freed.
#pragma once
#include "stage/scene/scene_object.h"
#include "stage/scene/script.h"

namespace stage {

// A running routine, or a delayed call.
struct ScriptTask final : Stoppable {
    Routine<> routine;
    std::function<void()> action;
    Wait wait;
    std::int64_t since = 0; // the frame in which the wait began
    double due = 0;
    bool executing = false; // nothing is freed meanwhile

    void begin(Wait wait);
    bool ready(bool frameEnds) const;
    void step(const Script& owner, bool frameEnds); // goes on when its wait is over
    void go(const Script& owner);
    void end() override;
};

class World {
public:
    std::vector<std::shared_ptr<SceneObject>> roots;
    std::string loadedScene, wantedScene;
    bool closing = false; // nothing wakes any more

    void enlist(Script& script);
    void discharge(Script& script);
    void add(Script& owner, std::shared_ptr<ScriptTask> task) { m_tasks.push_back({&owner, std::move(task)}); }
    std::size_t tasks() const { return m_tasks.size(); }
    // What is destroyed lives on until the frame's end.
    void bury(std::shared_ptr<Referable> dead) { m_dead.push_back(std::move(dead)); }

    // Walks those who were there when it began, in the order in which they were switched on.
    template <class Call> void pass(Pass pass, const char* hook, Call call);
    void resumeTasks(bool frameEnds);
    void freeDead();

private:
    // A script that was switched off, or off and on again, has another turn: its old place is void.
    struct Place {
        Ref<Script> script;
        std::uint64_t turn;

        Script* get() const {
            Script* there = script.get();
            return there && there->m_turn == turn ? there : nullptr;
        }
    };
    struct Waiting {
        Ref<Script> owner;
        std::shared_ptr<ScriptTask> task;
    };

    void startNewcomers();

    std::vector<Place> m_places[int(Pass::quit) + 1];
    std::vector<Waiting> m_tasks;
    std::vector<std::shared_ptr<Referable>> m_dead;
    std::uint64_t m_lastTurn = 0;
    bool m_voidPlaces = false;
};

World& world();

template <class Call> void World::pass(Pass pass, const char* hook, Call call) {
    const std::size_t end = m_places[int(pass)].size();
    startNewcomers();
    for (std::size_t i = 0; i < end; ++i) {
        Script* const script = m_places[int(pass)][i].get();
        if (!script || !script->m_started) continue;
        guard([&] { return nameOfHook(*script, hook); }, [&] { call(*script); });
    }
}

} // namespace stage
