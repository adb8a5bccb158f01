// What whoever starts a routine, a delayed call or a tween can ask of it later.
#pragma once
#include <memory>

namespace stage {

struct Stoppable {
    bool ended = false;

    virtual ~Stoppable() = default;
    virtual void end() { ended = true; }
};

// It may outlive both the task and its owner.
class Running {
public:
    Running() = default;
    explicit Running(std::weak_ptr<Stoppable> task) : m_task(std::move(task)) {}

    explicit operator bool() const {
        const auto task = m_task.lock();
        return task && !task->ended;
    }
    // It never goes on. A routine that stops itself still reaches its next wait.
    void stop() {
        if (const auto task = m_task.lock()) task->end();
    }

private:
    std::weak_ptr<Stoppable> m_task;
};

} // namespace stage
