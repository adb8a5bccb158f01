// The stand-in engine's control side, for tests and demo worlds: makes engine objects, says what entries answer, calls
// our side as the engine would, and tells what was called. Reached through the entry `standinControl`.
#pragma once
#include "engine_api/records.h"
#include "native/engine/value.h"
#include <algorithm>
#include <atomic>

namespace standin {

using namespace native;

// What has crossed the boundary one way since somebody took the figures, counted on any thread.
struct Traffic {
    std::int64_t calls = 0, bytes = 0, largest = 0;

    // A call, or no call but a list that one takes along.
    void count(std::size_t size, int calls = 1) { add({calls, std::int64_t(size), std::int64_t(size)}); }
    void add(const Traffic& more) {
        std::atomic_ref(calls).fetch_add(more.calls, std::memory_order_relaxed);
        std::atomic_ref(bytes).fetch_add(more.bytes, std::memory_order_relaxed);
        const std::atomic_ref most(largest);
        if (more.largest > most.load(std::memory_order_relaxed)) most.store(more.largest, std::memory_order_relaxed);
    }
    Traffic take() {
        return {std::atomic_ref(calls).exchange(0), std::atomic_ref(bytes).exchange(0),
                std::atomic_ref(largest).exchange(0)};
    }
};

// One function of our side, as it was registered. Called without one it answers 0.
template <class> struct Callback;
template <class R, class... A> struct Callback<R(A...)> {
    // Engine objects are given by address.
    template <class T>
    using Given = std::conditional_t<std::is_pointer_v<T> && std::is_class_v<std::remove_pointer_t<T>>, void*, T>;

    typename Pointer<R(A...)>::type function = nullptr;
    mutable Traffic traffic; // but the lists, which are counted by whoever sends them
    R operator()(void* caller, Given<A>... arguments) const {
        if (!function) return R();
        traffic.count((std::size_t() + ... + sizeOf(arguments)));
        return function(caller, static_cast<A>(arguments)...);
    }

private:
    static std::size_t sizeOf(Text text) { return text ? std::strlen(text) : 0; }
    template <class T> static std::size_t sizeOf(const T&) { return sizeof(T); }
};

#define ENGINE_CLASS(Name, Base) struct Name##Callbacks {
// clang-format off
#define ENGINE_END };
// clang-format on
#define ENGINE_CALLBACK(R, name, params, answer) Callback<R params> name;
#include "engine_api/with_callbacks.def"

struct Callbacks {
#define ENGINE_CLASS(Name, Base) Name##Callbacks Name;
#include "engine_api/with_callbacks.def"
};

struct Call {
    std::string name; // "login", "sendCommandTouch", "sVorkoUIToggleComponent.registerBindingDelegate_mirel_set_isOn"
    void* object;
    Arguments arguments;
    std::string text; // all of it in a line: "login token 7 none 1"
};

// Under this name an object says how much memory its functions hold.
inline constexpr const char* heldBytes = "held bytes";

// One event of a game's way to the player: downloaded, loaded, running ...
struct PlayEvent {
    int code, argument = 0;
    std::string gameId = {};
};

class Control {
public:
    // Leaves the engine as if the library had just been loaded.
    virtual void restart() = 0;

    // An engine object of any class that has a list; null for others. One that has an owner ends with it.
    virtual void* create(eSandboxType type, void* owner = nullptr) = 0;
    virtual void destroy(void* object) = 0;

    // What a member answers, under the name that our wrappers give it: "_fieldOfView". With the class before it,
    // "sTransform._worldScale", it counts for the member of that class alone. Without an object: static members with
    // their class ("sBindingApi.instance"), plain entries by their name.
    virtual void set(void* object, std::string name, Value value) = 0;
    // What was set under that very name; a function is asked, without arguments.
    virtual Value get(void* object, const std::string& name) = 0;

    virtual Callbacks& callbacks() = 0;

    // What our side gets in the next step. Play events come one a step, once our side has given a function for them.
    virtual void post(Bytes message) = 0;
    virtual void post(PlayEvent event) = 0;
    // The next request of that name ("postLoadGame", "sAsyncPrepareGame") gets these events in place of its own.
    virtual void answer(std::string request, std::vector<PlayEvent> events) = 0;
    // As the back button does, or a player who answers a dialog of the host shell.
    virtual void askToLeave() = 0;
    // From now on the engine takes so long to leave a game; it is one at first.
    virtual void leaveGamesIn(int steps) = 0;
    // Games bring no world to look at: for tests that play many.
    virtual void leaveWorldsEmpty() = 0;
    // A script of the game logs a line: 0 here, 1 on the server, 2 in the editor. The levels are 2 for information, 3
    // for warnings and 4 for errors.
    virtual void logScript(int terminal, int level, std::string line) = 0;
    // The host shell gets the messages that our side has for it, at once and on the same thread.
    virtual void shell(std::function<void(const Bytes&)> receiver) = 0;

    // All calls but plain reads, oldest first; of a long run the last ones.
    virtual std::vector<Call> calls() = 0;
    virtual void forgetCalls() = 0;

    virtual int liveBlocks() = 0;
    virtual int destructions(eSandboxType type) = 0;

protected:
    ~Control() = default;
};

// The host shell says how long a frame takes. Where there is none, tests count the steps.
inline double secondsOfFrame(Control& engine) {
    const Value seconds = engine.get(nullptr, "secondsOfFrame");
    return seconds.none() ? 1. / 60 : seconds.as<double>();
}

// In whose name the engine calls a renderer.
inline void* renderApi(Control& engine) { return engine.get(nullptr, "sMirelRenderApi.instance").as<void*>(); }

} // namespace standin
