/*
 * Times samples to another machine in two ways. PingProbe sends echo requests from a routine, one
 * after another; KcpPingProbe leaves its waiting to a background task and only looks whether that
 * is done. Both turn a host name into an address with addressOf and gather the milliseconds of the
 * samples that came back, from which PingResult works out its figures. Without a network they call
 * back at once with that status.
 */
#include "app/backend/ping_probe.h"
#include "settings/util.h"
#include "stage/core/background.h"
#include "stage/core/log.h"
#include "stage/net/probe.h"
#include <chrono>
#include <numeric>

namespace app {
namespace {

// The loops below count their patience in these steps: 50 checks are 5 seconds, 20 are 2, and 600
// are a minute.
constexpr double checkInterval = 0.1; // seconds

// What it was where the look-up finds nothing.
std::string addressOf(const std::string& host, const std::string& ip) {
    if (host.empty()) return ip;
    std::string found = ip;
    // The given address is already in place, so a look-up that fails within the guard leaves it
    // standing.
    stage::guard("looking up " + host, [&] {
        found = stage::lookUp(host).at(0);
        stage::log("dns {0} -> {1}", host, found);
    });
    return found;
}

} // namespace

PingResult::PingResult(Status status, std::string host, std::string ip, int count, const std::vector<int>& times)
    : status(status)
    , host(std::move(host))
    , ip(std::move(ip)) {
    if (status != OK) return;
    totalCount = count;
    lostCount = std::max(0, count - int(times.size()));
    // With all samples lost the times stay 0 and lostCount equals count; there is nothing to take
    // a minimum of or to divide by.
    if (times.empty()) return;
    const auto [least, most] = std::ranges::minmax(times);
    minTime = least;
    maxTime = most;
    // Summed in 64 bits and cut to whole milliseconds: 10, 11 and 13 make 34, and the average is
    // 11.
    avgTime = int(std::accumulate(times.begin(), times.end(), std::int64_t()) / std::int64_t(times.size()));
}

stage::Routine<> PingProbe::Do(std::string host, std::string ip, int count, PingCallback callback) {
    stage::log("ping host={0} ip={1}", host, ip);
    if (!callback) co_return;
    if (!settings::Util::CheckNetwork())
        co_return callback(PingResult(PingResult::NetworkNotReachable, host, ip, count, {}));

    if (!host.empty()) {
        // The task has its own copies, since it may still run when the routine has given up on it.
        // The given address then serves.
        auto address = stage::background([host, ip] { return addressOf(host, ip); });
        for (int checks = 50; checks > 0 && !address.done(); --checks) co_await stage::seconds(checkInterval);
        if (address.done()) ip = address.get();
    }
    std::vector<int> times;
    // Without an address no echo is sent, and all samples count as lost.
    for (int sample = 0; sample < count && !ip.empty(); ++sample) {
        stage::Echo echo(ip);
        for (int checks = 20; checks > 0 && !echo.finished(); --checks) co_await stage::seconds(checkInterval);
        // An echo that is late or has a negative time adds nothing, which makes it a lost one.
        if (echo.finished() && echo.milliseconds() >= 0) times.push_back(echo.milliseconds());
    }
    callback(PingResult(PingResult::OK, host, ip, count, times));
}

stage::Routine<> KcpPingProbe::Do(std::string host, std::string ip, int port, int count, PingCallback callback) {
    if (!callback) co_return;
    if (!settings::Util::CheckNetwork())
        co_return callback(PingResult(PingResult::NetworkNotReachable, host, ip, count, {}));

    auto probe = stage::background([=] { return Probe(host, ip, port, count); });
    for (int checks = 600; checks > 0 && !probe.done(); --checks) co_await stage::seconds(checkInterval);
    std::optional<PingResult> result;
    // What Probe throws, such as for a bad port, comes out of get; the guard then leaves the
    // result empty, as does running out of time.
    if (probe.done()) stage::guard("a network probe", [&] { result = probe.get(); });
    callback(result);
}

PingResult KcpPingProbe::Probe(const std::string& host, std::string ip, int port, int count) {
    stage::log("kcp ping host={0} ip={1}", host, ip);
    ip = addressOf(host, ip);
    std::vector<int> times;
    if (ip.empty()) return {PingResult::OK, host, ip, count, times};
    // The cast wraps round, so a port out of range no longer equals itself: 70000 would turn into
    // 4464.
    if (port != std::uint16_t(port)) throw stage::ArgumentError(stage::format("there is no port {0}", port));
    stage::UdpPeer peer(ip, std::uint16_t(port), 5);
    for (int sample = 0; sample < count; ++sample) {
        using namespace std::chrono;
        const auto start = steady_clock::now();
        // Caught for each sample, so that one failure costs only that sample and the rest are
        // still tried.
        try {
            peer.send(stage::asBytes("e"));
            peer.receive();
            times.push_back(int(duration_cast<milliseconds>(steady_clock::now() - start).count()));
        } catch (const std::exception& error) {
            stage::log("kcp ping host={0} ip={1} error: {2}", host, ip, error.what());
        }
    }
    return {PingResult::OK, host, ip, count, times};
}

} // namespace app
