// Work beside the frames, and its way back to the main thread.
#pragma once
#include "stage/core/error.h"
#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <variant>

namespace stage {

// From any thread. Actions run between frames, in order, each in a guard.
void toMainThread(std::function<void()> action);
// The frame's side: runs what was posted until now.
void deliverPosted();

// Work that was given to `background` or `inTurn`. One without work is done and has no result.
template <class Result> class Task {
public:
    Task() = default;

    bool done() const { return !m_state || m_state->done; }
    // Waits for the end and gives the result, once, or throws what the work threw.
    Result get() {
        const std::shared_ptr<State> state = std::exchange(m_state, nullptr);
        if (!state) throw Error("the task has no result");
        state->done.wait(false);
        if (state->error) std::rethrow_exception(state->error);
        if constexpr (!std::is_void_v<Result>) return std::move(*state->result);
    }
    // Work that has begun goes on to its end.
    void cancel() { m_state = nullptr; }

private:
    template <class Work> friend auto background(Work work);
    template <class Work> friend auto inTurn(Work work);
    struct State {
        std::atomic<bool> done = false;
        std::optional<std::conditional_t<std::is_void_v<Result>, std::monostate, Result>> result;
        std::exception_ptr error;

        void run(auto& work) {
            try {
                if constexpr (std::is_void_v<Result>)
                    work();
                else
                    result.emplace(work());
            } catch (...) { error = std::current_exception(); }
            done = true;
            done.notify_all();
        }
    };

    std::shared_ptr<State> m_state;
};

// What it throws goes to the log.
void runOnWorker(std::function<void()> work);
void runInTurn(std::function<void()> work); // one after the other

// What the work throws is thrown by the task's `get`.
template <class Work> [[nodiscard]] auto background(Work work) {
    Task<decltype(work())> task;
    task.m_state = std::make_shared<typename decltype(task)::State>();
    runOnWorker([state = task.m_state, work = std::move(work)]() mutable { state->run(work); });
    return task;
}

// The same for much work that can wait: only one thread does it, as the picture needs the other processors. What nobody
// wants any more when its turn comes is left out.
template <class Work> [[nodiscard]] auto inTurn(Work work) {
    Task<decltype(work())> task;
    task.m_state = std::make_shared<typename decltype(task)::State>();
    runInTurn([wanted = std::weak_ptr(task.m_state), work = std::move(work)]() mutable {
        if (const auto state = wanted.lock()) state->run(work);
    });
    return task;
}

} // namespace stage
