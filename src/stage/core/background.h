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

// Work that was given to `background`. One without work is done and has no result.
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
    // The work itself goes on to its end.
    void cancel() { m_state = nullptr; }

private:
    template <class Work> friend auto background(Work work);
    struct State {
        std::atomic<bool> done = false;
        std::optional<std::conditional_t<std::is_void_v<Result>, std::monostate, Result>> result;
        std::exception_ptr error;
    };

    std::shared_ptr<State> m_state;
};

// What it throws goes to the log.
void runOnWorker(std::function<void()> work);

// What the work throws is thrown by the task's `get`.
template <class Work> [[nodiscard]] auto background(Work work) {
    using Result = decltype(work());
    Task<Result> task;
    task.m_state = std::make_shared<typename Task<Result>::State>();
    runOnWorker([state = task.m_state, work = std::move(work)]() mutable {
        try {
            if constexpr (std::is_void_v<Result>)
                work();
            else
                state->result.emplace(work());
        } catch (...) { state->error = std::current_exception(); }
        state->done = true;
        state->done.notify_all();
    });
    return task;
}

} // namespace stage
