// Stands in for the chat service. Nobody writes there but whoever calls `receiveChat`.
#include "engine_api/chat.h"
#include "native/noted_calls.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

using namespace native;

namespace {

// Calls the client on a thread of its own, one message after the other.
class Service {
public:
    // When this returns, the former callback is not called any more.
    void setCallback(ChatCallback callback) {
        const std::lock_guard calling(m_calling);
        m_callback = callback;
    }
    void receive(std::uint32_t type, std::string json) {
        const std::lock_guard guard(m_lock);
        m_messages.emplace_back(type, std::move(json));
        m_news.notify_one();
    }

private:
    void work(const std::stop_token& stop) {
        for (;;) {
            std::unique_lock guard(m_lock);
            if (!m_news.wait(guard, stop, [this] { return !m_messages.empty(); })) return;
            const auto [type, json] = std::move(m_messages.front());
            m_messages.pop_front();
            guard.unlock();
            const std::lock_guard calling(m_calling);
            if (m_callback) m_callback(nullptr, type, json.c_str());
        }
    }

    std::mutex m_lock, m_calling;
    std::condition_variable_any m_news;
    std::deque<std::pair<std::uint32_t, std::string>> m_messages;
    ChatCallback m_callback = nullptr;
    std::jthread m_thread{[this](const std::stop_token& stop) { work(stop); }}; // last: it uses the others
};

Service& service() {
    static Service service;
    return service;
}

void keep(auto...) {}
void keep(ChatCallback callback) { service().setCallback(callback); }

} // namespace

#define ENGINE_FLAT(R, name, params, args)                                                                             \
    extern "C" R name params {                                                                                         \
        keep args;                                                                                                     \
        note ENGINE_JOIN((#name), args);                                                                               \
        return R();                                                                                                    \
    }
#include "engine_api/chat.def"

// Somebody writes, or something else has happened.
extern "C" void receiveChat(std::uint32_t type, const char* json) { service().receive(type, json); }
