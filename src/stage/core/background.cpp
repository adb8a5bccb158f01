#include "stage/core/background.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <openssl/crypto.h>
#include <thread>
#include <vector>

namespace stage {
namespace {

struct Posted {
    std::mutex mutex;
    std::vector<std::function<void()>> actions;
};
// Never destroyed: a worker may still add to it when the program ends.
Posted& posted() {
    static Posted& posted = *new Posted;
    return posted;
}

// Work may block for long, on a download or another program. So none ever waits for a free thread.
class Workers {
public:
    // OpenSSL cleans up when the program ends. Begun before the workers, it does so after them.
    Workers() { OPENSSL_init_crypto(OPENSSL_INIT_ADD_ALL_DIGESTS, nullptr); }

    void run(std::function<void()> work) {
        const std::lock_guard lock(m_mutex);
        m_work.push_back(std::move(work));
        if (m_work.size() > m_idle) {
            ++m_threads;
            std::thread([this] { serve(); }).detach();
        } else {
            m_changed.notify_one();
        }
    }

    // Lets them come to their end, but not for ever: one may be waiting for the main thread, which is here.
    void end() {
        std::unique_lock lock(m_mutex);
        m_ending = true;
        m_changed.notify_all();
        m_changed.wait_for(lock, std::chrono::seconds(1), [this] { return m_threads == 0; });
    }

private:
    void serve() {
        std::unique_lock lock(m_mutex);
        for (;;) {
            ++m_idle;
            m_changed.wait(lock, [this] { return !m_work.empty() || m_ending; });
            --m_idle;
            if (m_work.empty()) break;
            std::function<void()> work = std::move(m_work.front());
            m_work.pop_front();
            lock.unlock();
            guard("work beside the frames", work);
            work = nullptr;
            lock.lock();
        }
        OPENSSL_thread_stop(); // else only when the thread is gone, and nobody waits for that
        --m_threads;
        m_changed.notify_all();
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<std::function<void()>> m_work;
    std::size_t m_threads = 0, m_idle = 0;
    bool m_ending = false;
};

} // namespace

void toMainThread(std::function<void()> action) {
    const std::lock_guard lock(posted().mutex);
    posted().actions.push_back(std::move(action));
}

void deliverPosted() {
    std::vector<std::function<void()>> actions;
    {
        const std::lock_guard lock(posted().mutex);
        actions.swap(posted().actions);
    }
    for (const std::function<void()>& action : actions) guard("posted action", action);
}

void runOnWorker(std::function<void()> work) {
    static Workers& workers = *new Workers; // some may outlive the program's other statics
    static const struct AtExit {
        ~AtExit() { workers.end(); }
    } atExit;
    workers.run(std::move(work));
}

} // namespace stage
