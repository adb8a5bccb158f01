// An HTTP server on this machine, for tests of what goes over real sockets.
#pragma once
#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

struct ssl_ctx_st;

// Serves each connection on a thread of its own, request by request, until the client hangs up or an answer has the
// header "Connection: close".
class LoopbackServer {
public:
    // Gets a request's head and body as they came, and gives the bytes to send back; none hangs up.
    using Answer = std::function<std::string(const std::string& request)>;
    enum class Security { none, selfSigned };

    explicit LoopbackServer(Answer answer, Security security = Security::none);
    ~LoopbackServer();

    std::string address(const std::string& path) const;
    int connections() const { return m_connections; } // since the start
    void waitUntilAllHungUp() const;

    static std::string reply(int status, const std::string& body);

private:
    void accept();
    void serve(int socket);

    Answer m_answer;
    ssl_ctx_st* m_tls = nullptr;
    int m_listener;
    int m_port;
    std::atomic<int> m_connections = 0;
    std::atomic<int> m_open = 0;
    std::mutex m_mutex;
    std::vector<int> m_sockets; // the open ones
    std::vector<std::thread> m_threads;
    std::thread m_accepting;
};
