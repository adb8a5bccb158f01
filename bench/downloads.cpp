// How much memory a download takes: for 256 MB at most 1.5 times as much as for 1 MB.
#include "app/downloads/http_down_task.h"
#include "stage/core/files.h"
#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr int megabyte = 1 << 20;

// Sends one body over one connection, a megabyte at a time.
class Server {
public:
    explicit Server(int megabytes) : m_listener(::socket(AF_INET, SOCK_STREAM, 0)) {
        // Port 0 lets the system choose a free one, and getsockname then tells which. The socket
        // already listens when the address is made, so a client may connect before the thread
        // accepts.
        sockaddr_in place{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof place;
        ::bind(m_listener, reinterpret_cast<sockaddr*>(&place), size);
        ::listen(m_listener, 1);
        ::getsockname(m_listener, reinterpret_cast<sockaddr*>(&place), &size);
        address = stage::format("http://127.0.0.1:{0}/file", int(ntohs(place.sin_port)));
        // Started last, when the listener and the address are ready.
        m_thread = std::thread([this, megabytes] { serve(megabytes); });
    }
    // The thread is joined first, since it still needs the listener. It ends only after one client
    // has connected and been served, so each server needs exactly one download.
    ~Server() {
        m_thread.join();
        ::close(m_listener);
    }

    std::string address;

private:
    void serve(int megabytes) const {
        const int client = ::accept(m_listener, nullptr, nullptr);
        char request[4096];
        ::recv(client, request, sizeof request, 0);
        const auto send = [&](std::string_view text) {
            while (!text.empty()) text.remove_prefix(std::size_t(::send(client, text.data(), text.size(), 0)));
        };
        // Multiplied in 64 bits, as 2048 megabytes would already overflow an int.
        send(stage::format("HTTP/1.1 200 x\r\nContent-Length: {0}\r\n\r\n", std::int64_t(megabytes) * megabyte));
        // One piece is sent again and again. The server shares the process whose memory is
        // measured, so it must not take more for a larger body.
        const std::string piece(megabyte, 'x');
        for (int i = 0; i < megabytes; ++i) send(piece);
        ::close(client);
    }

    const int m_listener;
    std::thread m_thread;
};

// On Linux, writing 5 here sets the peak of resident memory back to what is in use now. The file
// is closed, and so written, at the end of the statement.
void forgetPeak() { std::ofstream("/proc/self/clear_refs") << 5; }
// VmHWM is the peak of resident memory in kB, so 51200 gives 50. Without such a line the result is
// 0.
double peakInMegabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
    return 0;
}

void peakMemoryOfADownload(benchmark::State& state) {
    // The process id keeps runs side by side from writing to the same file.
    const std::string path = std::filesystem::temp_directory_path() / stage::format("download-{0}", ::getpid());
    const int megabytes = int(state.range());
    // Without this, the peak of an earlier benchmark would still count for this one.
    forgetPeak();
    for (auto _ : state) {
        const Server server(megabytes);
        app::HttpDownTask({server.address, path, std::int64_t(megabytes) * megabyte}, 60).fetch();
    }
    state.counters["MB"] = peakInMegabytes();
    // Removed, so that the next size does not find this file in its place.
    stage::removeFile(path);
}
BENCHMARK(peakMemoryOfADownload)->ArgName("megabytes")->Arg(1)->Arg(256)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
