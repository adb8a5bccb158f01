// Work that comes from any thread and belongs on the main thread, or that must wait until the engine listens. Each
// manager that takes such work has a queue of its own and runs it in the engine's late update.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "settings/answers.h"
#include <deque>
#include <functional>
#include <mutex>
#include <string_view>
#include <thread>

namespace settings {

using MainThreadAction = std::function<void()>;

// What an action changes, or tells: one property of one thing. None: nobody else does the same.
struct ActionSubject {
    const void* property = nullptr;
    int id = 0;
    bool operator==(const ActionSubject&) const = default;
};

class MainThreadActions {
public:
    // At once on the main thread, unless it calls the engine while that is not in its late update, or is an answer that
    // has to wait. Of those only the latest on a subject counts, or they would become ever more.
    void post(MainThreadAction action, bool callsEngine, ActionSubject subject = {});
    // Each that waits, in the order of posting. One that throws is logged under this name.
    void run(std::string_view name);
    // What waits is for a game that has ended, and the next one gives the same numbers to its own things.
    void forget();
    bool isMainThread() const { return std::this_thread::get_id() == m_mainThread; }

private:
    struct Waiting {
        ActionSubject subject; // of answers
        MainThreadAction action;
    };

    Answers m_answers; // on the main thread alone

    const std::thread::id m_mainThread = std::this_thread::get_id(); // which makes the queue
    std::mutex m_lock;
    std::deque<Waiting> m_waiting;
};

// The base of such managers: `class VorkoUIManager : public MainThreadManager<VorkoUIManager>`.
template <class Manager> class MainThreadManager : public foundation::BehaviourSingleton<Manager> {
public:
    // From any thread; see `MainThreadActions::post`.
    static void postMainThreadAction(MainThreadAction action, bool callsEngine = true, ActionSubject subject = {}) {
        waiting().post(std::move(action), callsEngine, subject);
    }
    static void forgetMainThreadActions() { waiting().forget(); }
    static bool isMainThread() { return waiting().isMainThread(); }
    static void rememberMainThread() { waiting(); } // the one that calls, before any other thread posts

    void onEnable() override {
        foundation::SandboxBehaviourManager::Instance().RegisterUpdate({this, &MainThreadManager::SandboxUpdate});
    }
    void onDisable() override {
        foundation::SandboxBehaviourManager::Instance().UnregisterUpdate({this, &MainThreadManager::SandboxUpdate});
    }
    void SandboxUpdate() { waiting().run(stage::typeName(typeid(Manager))); }

private:
    struct Waiting : MainThreadActions {};
    static Waiting& waiting() { return stage::ofApp<Waiting>(); }
};

} // namespace settings
