// Work that waits: a coroutine that goes on frame by frame (scripts run those), or step by step in its caller's hand.
//
//     Routine<> Toast::leave(float shown) {
//         co_await seconds(shown);
//         destroy(object());
//     }
//
// It does nothing until it is started. Take parameters by value, and never make a capturing lambda a coroutine: both
// would be gone at the first wait.
#pragma once
#include "stage/core/error.h"
#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace stage {

// What a routine waits for. Neither of the first two comes back in the frame in which it began.
struct Wait {
    enum Kind { nextFrame, seconds, endOfFrame, condition };
    Kind kind = nextFrame;
    double duration = 0;        // seconds, scaled
    std::function<bool()> over; // condition
};

// A started routine with those that it awaits, the innermost last.
class RoutineRun {
public:
    Wait wait;
    float progress = 0; // the last `co_yield`

    bool done() const { return m_calls.empty(); }
    // Goes on to the next wait.
    void resume();

private:
    template <class> friend class Routine;
    std::vector<std::coroutine_handle<>> m_calls;
};

class RoutinePromise {
public:
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }
    std::suspend_always yield_value(float progress) {
        run->progress = progress;
        run->wait = {};
        return {};
    }

    RoutineRun* run = nullptr;
    std::exception_ptr error;
};

template <class T> class RoutineResult : public RoutinePromise {
public:
    template <class U> void return_value(U&& value) { m_value.emplace(std::forward<U>(value)); }
    T take() {
        if (error) std::rethrow_exception(error);
        return std::move(m_value.value());
    }

private:
    std::optional<T> m_value;
};
template <> class RoutineResult<void> : public RoutinePromise {
public:
    void return_void() {}
    void take() {
        if (error) std::rethrow_exception(error);
    }
};

template <class T = void> class [[nodiscard]] Routine {
public:
    struct promise_type : RoutineResult<T> {
        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    };

    Routine() = default;
    Routine(Routine&& other) noexcept : m_frame(std::exchange(other.m_frame, nullptr)), m_run(std::move(other.m_run)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(m_frame, other.m_frame);
        std::swap(m_run, other.m_run);
        return *this;
    }
    ~Routine() {
        if (m_frame) m_frame.destroy();
    }

    explicit operator bool() const { return bool(m_frame); }
    bool done() const { return !m_frame || m_frame.done(); }
    float progress() const { return m_run ? m_run->progress : 0; }

    // Goes on to the next wait. Waits for a time count as over; one for a condition does not, as long as that is not
    // met.
    void step() {
        if (done()) return;
        RoutineRun& run = start();
        if (run.wait.kind != Wait::condition || run.wait.over()) run.resume();
        if (done() && promise().error) std::rethrow_exception(promise().error);
    }
    T runToEnd() {
        while (!done()) step();
        return result();
    }
    T result() { return promise().take(); }

    // For whoever runs it frame by frame.
    RoutineRun& start() {
        if (!m_run) {
            m_run = std::make_unique<RoutineRun>();
            call(*m_run);
        }
        return *m_run;
    }

    // Awaited by another routine it runs as a part of that one; its error comes through.
    auto operator co_await() && {
        if (m_run && !done()) throw ArgumentError("a routine that was begun by hand cannot be awaited");
        return Awaiter(std::move(*this));
    }

private:
    using Handle = std::coroutine_handle<promise_type>;

    class Awaiter {
    public:
        explicit Awaiter(Routine routine) : m_routine(std::move(routine)) {}
        bool await_ready() const { return m_routine.done(); }
        // Resumes here instead of handing over: that would grow the stack with every turn in builds without tail calls.
        template <class Promise> bool await_suspend(std::coroutine_handle<Promise> caller) {
            RoutineRun& run = *caller.promise().run;
            m_routine.call(run);
            m_routine.m_frame.resume();
            if (!m_routine.done()) return true;
            run.m_calls.pop_back();
            return false;
        }
        T await_resume() { return m_routine.result(); }

    private:
        Routine m_routine;
    };

    explicit Routine(Handle frame) : m_frame(frame) {}
    promise_type& promise() const {
        if (!m_frame) throw NullReference("there is no routine");
        return m_frame.promise();
    }
    void call(RoutineRun& run) {
        promise().run = &run;
        run.m_calls.push_back(m_frame);
    }

    Handle m_frame = nullptr;
    std::unique_ptr<RoutineRun> m_run; // of the outermost one
};

// Makes a Wait something to await.
class WaitAwaiter {
public:
    explicit WaitAwaiter(Wait wait) : m_wait(std::move(wait)) {}
    bool await_ready() const { return m_wait.kind == Wait::condition && m_wait.over(); }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> caller) {
        caller.promise().run->wait = std::move(m_wait);
    }
    void await_resume() {}

private:
    Wait m_wait;
};

inline WaitAwaiter nextFrame() { return WaitAwaiter({Wait::nextFrame, 0, {}}); }
inline WaitAwaiter seconds(double duration) { return WaitAwaiter({Wait::seconds, duration, {}}); }
// After drawing, before the picture is shown. Awaited there, it comes back at the next frame's end.
inline WaitAwaiter endOfFrame() { return WaitAwaiter({Wait::endOfFrame, 0, {}}); }
// Asked once a frame; at once when it holds already.
inline WaitAwaiter until(std::function<bool()> over) { return WaitAwaiter({Wait::condition, 0, std::move(over)}); }

// Whatever has `done` and `get` can be awaited: a background task, a request.
template <class Pending>
requires requires(Pending& pending) { pending.done(), pending.get(); }
auto operator co_await(Pending&& pending) {
    struct Awaiter : WaitAwaiter {
        Pending& pending;
        decltype(auto) await_resume() { return pending.get(); }
    };
    return Awaiter{until([&pending] { return pending.done(); }), pending};
}

} // namespace stage
