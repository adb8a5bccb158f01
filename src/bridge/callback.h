// The callbacks of the engine: places for our functions, and the functions that the engine enters.
#pragma once
#include "bridge/wrapper.h"
#include <vector>

namespace engine {

// The place of one callback. The room that serves it puts its function here when it starts.
template <class> struct Callback;
template <class R, class... A> struct Callback<R(A...)> {
    using Function = Host<R> (*)(Host<A>...);

    const char* owner;
    const char* name;
    std::conditional_t<std::is_void_v<R>, int, R> answer{}; // when the function is missing or throws
    Function function = nullptr;
    std::atomic_flag missed{}; // said to be missing

    void operator=(Function served) { function = served; }
};

void reportMissing(const char* owner, const char* name);
// Logs the exception that is being handled.
void reportFailure(const char* owner, const char* name) noexcept;

// What the engine enters for the callback at `place`.
template <auto* place, class Signature> struct Entrance;
template <auto* place, class R, class... A> struct Entrance<place, R(A...)> {
    static R enter(void* caller, Wire<A>... arguments) noexcept {
        try {
            bindCaller(caller);
            if (place->function) return place->function(in<A>(arguments)...);
            if (!place->missed.test_and_set()) reportMissing(place->owner, place->name);
        } catch (...) { reportFailure(place->owner, place->name); }
        return static_cast<R>(place->answer);
    }
};

// Serves a callback that needs nothing of us.
struct Ignored {
    template <class... A> using Function = void (*)(A...);
    template <class... A> constexpr operator Function<A...>() const {
        return [](A...) {};
    }
};

struct Registration {
    const std::type_info *enter, *leave; // the engine's entries that take and drop the function
    void* function;
};

} // namespace engine
