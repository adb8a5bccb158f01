// Work that comes from any thread and belongs on the main thread, or that must wait until the engine listens. Each
// manager that takes such work has a queue of its own and runs it in the engine's late update.
#pragma once
#include <functional>
#include <mutex>
#include <string_view>
#include <thread>
#include <vector>

namespace settings {

using MainThreadAction = std::function<void()>;

class MainThreadActions {
public:
    // At once on the main thread, unless it calls the engine while that is not in its late update, or lies many actions
    // deep.
    void post(MainThreadAction action, bool callsEngine);
    // Each that waits, in the order of posting. One that throws is logged under this name.
    void run(std::string_view name);
    bool isMainThread() const { return std::this_thread::get_id() == m_mainThread; }

private:
    struct Deeper {
        int& running;
        ~Deeper() { --running; }
    };
    int m_running = 0; // one inside the other, on the main thread

    const std::thread::id m_mainThread = std::this_thread::get_id(); // which makes the queue
    std::mutex m_lock;
    std::vector<MainThreadAction> m_waiting;
};

} // namespace settings
